#include "KNM_Model.h"

namespace KNM {
FastSetupModelC::FastSetupModelC() : m_survey(new TBL::SurveyModelC), m_config(new ConfigModelC) {
  TPI::InstrumentSetupC setup;
  if (!setup.Get()) return;
  m_strStationId = setup.GetStationId();
  if (setup.GetSetupMethod() == TPI::InstrumentSetupC::SM_KnownAzimuth) m_strOrientationId = setup.GetBacksightId();
}

void FastSetupModelC::ReadDataExchange() {
  Get("dDefInstHgt", m_dDefInstHgt);
  if (Get("eRunningMode", m_eRunningMode) && m_eRunningMode == RM_External) Get("strPointCodeName", m_strPointCodeName);
}
}
