#include "TBU_Model.h"

#include "protocol/TBU_Communicator.h"

namespace TBU {
DeskLinkModelC::DeskLinkModelC() {
  m_config->Load();
  m_communicator = std::make_unique<CommunicatorC>(*this);
}
DeskLinkModelC::~DeskLinkModelC() = default;

void DeskLinkModelC::SetTpsStatus(int status, bool on, bool tells) {
  const int changed = on ? m_status | status : m_status & ~status;
  if (std::exchange(m_status, changed) != changed && tells) m_communicator->GetDriverTps().SendMessage(BuildTpsState());
}

StringC DeskLinkModelC::BuildTpsState() const {
  StringC state = L"STATE=";
  if (m_status & TS_Search) state += L"REFLECTORSEARCH;";
  if (m_status & TS_Acquired) state += L"REFLECTORACQUIRED;";
  if (m_status & TS_Laser) state += L"LASERPOINTER;";
  if (m_status & TS_GuideLight) state += L"GUIDELIGHT;";
  if (m_status & TS_Tracking) state += L"TRACKING;";
  return state;
}
}
