#include "KNM_Model.h"

namespace KNM {
FastSetupModelC::FastSetupModelC() : m_survey(new TBL::SurveyModelC), m_config(new ConfigModelC) {
  ReadSetup();
  if (m_setup.GetSetupMethod() == TPI::InstrumentSetupC::SM_KnownAzimuth) m_strOrientationId = m_setup.GetBacksightId();
}

bool FastSetupModelC::ReadSetup() {
  const TPI::InstrumentSetupC former = m_setup;
  if (!m_setup.Get() || m_setup.IsSameStation(former)) return false;
  if (m_strStationId == former.GetStationId()) m_strStationId = m_setup.GetStationId();
  if (m_fInstrumentHgt == former.GetInstrumentHeight()) m_fInstrumentHgt = m_setup.GetInstrumentHeight();
  return true;
}

void FastSetupModelC::ReadDataExchange() {
  Get("dDefInstHgt", m_dDefInstHgt);
  if (Get("eRunningMode", m_eRunningMode) && m_eRunningMode == RM_External) Get("strPointCodeName", m_strPointCodeName);
}
}
