#include "MMR_Model.h"

namespace MMR {
MmrModelC::MmrModelC() : m_survey(new TBL::SurveyModelC) {
  TPI::InstrumentSetupC setup;
  if (setup.Get()) instrumentHeight = setup.GetInstrumentHeight();
}

MmrModelC::~MmrModelC() = default;
}
