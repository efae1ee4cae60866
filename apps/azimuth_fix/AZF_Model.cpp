#include "AZF_Model.h"

namespace AZF {
AzimuthFixModelC::AzimuthFixModelC() : m_pSurveyModel(new TBL::SurveyModelC) {
  QTN_ASSERT(AddItem(MI_CANRUN, VT_Boolean));
  QTN_ASSERT(AddItem(MI_AZI0, VT_Boolean));
  QTN_ASSERT(AddItem(MI_ORI, VT_Real));
  QTN_ASSERT(SetItemVal(MI_CANRUN, true));
  QTN_ASSERT(SetItemVal(MI_AZI0, false));
}

AzimuthFixModelC::~AzimuthFixModelC() = default;
}
