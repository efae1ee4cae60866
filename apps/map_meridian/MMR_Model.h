#pragma once
#include "app/AppConfig.h"
#include "measure/SurveyModel.h"

namespace MMR {
enum SetupTypeT { SETUP_KnownPoint = 0, SETUP_TrueNorth = 1, SETUP_MagneticNorth = 2, SETUP_Resection = 3 };

class MmrModelC : public GUI::GModelC {  // what the setups enter; the inverse stores it with its results
 public:
  MmrModelC();
  ~MmrModelC() override;
  TBL::SurveyModelC* GetSurveyModel() const { return m_survey.Get(); }

  int setupType = SETUP_KnownPoint;
  ODM::DbTechnicalPointRefC station;
  double instrumentHeight = 0;
  // radians; true direction = magnetic direction + declination = grid azimuth + meridian convergence. NaN: not entered
  double azimuth = 0, trueDirection = NAN, magneticDirection = NAN, declination = 0;

 private:
  Ptr<TBL::SurveyModelC> m_survey;
};
}
