#include "KNM_Model.h"

#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "measure/Setup.h"

namespace KNM {
FastSetupModelC::FastSetupModelC() : m_survey(new TBL::SurveyModelC), m_config(new ConfigModelC) {
  ReadSetup();
  const bool hasBacksight = m_setup.GetSetupMethod() == TPI::InstrumentSetupC::SM_KnownAzimuth;
  if (hasBacksight && TBLEx::IsBacksight(m_setup.GetBacksightId())) m_strOrientationId = m_setup.GetBacksightId();
}

bool FastSetupModelC::ReadSetup() {
  const TPI::InstrumentSetupC former = m_setup;
  const StringC formerId = std::exchange(m_stationId, TBL::STP::SetupHelperC::GetStationId());
  m_setup.Get();
  if (m_setup.IsSameStation(former) && m_stationId == formerId) return false;
  if (m_strStationId == formerId && m_stationId != formerId) {
    m_strStationId = m_stationId;
    m_survey->ReleaseCode();
  }
  if (m_fInstrumentHgt == former.GetInstrumentHeight()) m_fInstrumentHgt = m_setup.GetInstrumentHeight();
  return true;
}

void FastSetupModelC::ReadDataExchange() {
  Get("dDefInstHgt", m_dDefInstHgt);
  if (Get("eRunningMode", m_eRunningMode) && m_eRunningMode == RM_External) Get("strPointCodeName", m_strPointCodeName);
}
}
