#include "MMR_Model.h"

namespace MMR {
MmrModelC::MmrModelC() : m_survey(new TBL::SurveyModelC) {}

MmrModelC::~MmrModelC() = default;
}
