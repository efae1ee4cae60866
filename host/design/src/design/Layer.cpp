#include "design/Layer.h"

namespace RCL {
LayerC::LayerC() = default;
LayerC::LayerC(const LayerC&) = default;
LayerC::~LayerC() = default;

uint32_t LayerC::GetUniqueId() const { return m_id; }
const StringC& LayerC::GetName() const { return m_name; }
void LayerC::SetName(const StringC& name) { m_name = name; }
uint32_t LayerC::GetCentrelineId() const { return m_centrelineId; }
bool LayerC::SetCentrelineId(uint32_t id) {
  if (id != 0 && !GetStringlineById(id)) return false;
  m_centrelineId = id;
  return true;
}
Ptr<StringlineC> LayerC::GetCentreline() const { return m_centrelineId ? GetStringlineById(m_centrelineId) : nullptr; }
size_t LayerC::GetStringlineCount(LineSetT set) const {
  const bool hasCentreline = m_centrelineId && GetStringlineById(m_centrelineId);
  return m_lines.size() - (set == LS_WithoutCentreline && hasCentreline ? 1 : 0);
}
Ptr<StringlineC> LayerC::GetStringline(size_t i, LineSetT set) const {
  for (const auto& line : m_lines) {
    if (set == LS_WithoutCentreline && m_centrelineId && line->GetUniqueId() == m_centrelineId) continue;
    if (i-- == 0) return line;
  }
  return nullptr;
}
Ptr<StringlineC> LayerC::GetStringlineById(uint32_t id) const {
  for (const auto& line : m_lines) {
    if (line->GetUniqueId() == id) return line;
  }
  return nullptr;
}
void LayerC::AddStringline(const Ptr<StringlineC>& line) {
  if (line) m_lines.push_back(line);
}
void LayerC::SetAdditional(bool isAdditional) { m_isAdditional = isAdditional; }
}
