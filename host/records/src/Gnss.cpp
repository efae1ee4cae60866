#include "records/Gnss.h"

namespace SDI {
bool GPSMeasDataC::GetDOPs(DopsT& dops) const {
  if (m_has & H_Dops) dops = m_dops;
  return m_has & H_Dops;
}
void GPSMeasDataC::SetDOPs(const DopsT& dops) { m_dops = dops, m_has |= H_Dops; }

bool GPSMeasDataC::GetSatInfo(unsigned& available, unsigned& used) const {
  if (m_has < H_FirstSystem) return false;
  available = used = 0;
  for (const auto& s : m_satellites) available += s.available, used += s.used;
  return true;
}
bool GPSMeasDataC::GetSatInfo(SystemT system, uint8_t& available, uint8_t& used) const {
  if (!(m_has & H_FirstSystem << system)) return false;
  available = uint8_t(m_satellites[system].available), used = uint8_t(m_satellites[system].used);
  return true;
}
void GPSMeasDataC::SetSatInfo(SystemT system, uint8_t available, uint8_t used) {
  m_satellites[system] = {available, used};
  m_has |= H_FirstSystem << system;
}

bool GPSMeasDataC::GetAntennaHeight(double& height) const {
  if (m_has & H_AntennaHeight) height = m_antennaHeight;
  return m_has & H_AntennaHeight;
}
void GPSMeasDataC::SetAntennaHeight(double height) { m_antennaHeight = height, m_has |= H_AntennaHeight; }

bool GPSMeasDataC::GetReference(unsigned i, uint16_t& refId, uint32_t& recordId) const {
  if (i >= m_references.size()) return false;
  refId = uint16_t(m_references[i].id), recordId = m_references[i].record;
  return true;
}
void GPSMeasDataC::SetReference(unsigned i, uint16_t refId, uint32_t recordId) {
  if (i >= m_references.size()) SetReferenceCount(i + 1);
  if (QTN_ASSERT(i < m_references.size())) m_references[i] = {refId, recordId};
}

void GPSMeasDataC::SetRtkInfo(const RtkInfoT* info) {
  m_rtk = info ? *info : RtkInfoT{};
  m_has = info ? m_has | H_Rtk : m_has & ~H_Rtk;
}
}
