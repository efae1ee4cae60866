#pragma once
#include "gui/Model.h"
#include "measure/SurveyModel.h"

namespace AZF {
class AzimuthFixModelC : public GUI::GModelC {
 public:
  enum ItemT { MI_CANRUN = 1, MI_AZI0 = 2, MI_ORI = 3 };  // may measure; azimuth 0 without a question; the azimuth
  AzimuthFixModelC();
  ~AzimuthFixModelC() override;

  std::vector<int> m_vecAppsRunning;  // closed at the start, started again at the end
  Ptr<TBL::SurveyModelC> m_pSurveyModel;
};
}
