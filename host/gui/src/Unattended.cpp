#include "gui/Unattended.h"

namespace GUI {
namespace {
std::vector<const UnattendedC*>& All() {
  static auto* all = new std::vector<const UnattendedC*>;
  return *all;
}
}

UnattendedC::UnattendedC(int seconds) : m_seconds(std::max(0, seconds)) { All().push_back(this); }
UnattendedC::~UnattendedC() { std::erase(All(), this); }
bool UnattendedC::IsActive() { return !All().empty(); }
std::optional<int> UnattendedC::GetSeconds() {
  return IsActive() ? std::optional(All().back()->m_seconds) : std::nullopt;
}
}
