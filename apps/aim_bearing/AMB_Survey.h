#pragma once
#include "AMB_AppModel.h"
#include "brannlib/survey/map/ABLEx_SurveyFollower.h"

namespace AMB {
class GsvCanvasC {  // one line in a map; each drawing replaces the last
 public:
  void SetGsvCtrl(GSV::GeospatialViewCtrlC*);
  void DrawDirection(const GMPEx::Point&, double azimuth);  // 5 m long. Azimuth below 0: no line
  void DrawLine(const GMPEx::Point&, const GMPEx::Point&);

 private:
  GSV::AppDataManagerI* m_layer = nullptr;
};

// While the orientation point is measured: the azimuth to where the reflector or the rover is now.
class SurveyModC : public ABLEx::SurveyFollowerC {
 public:
  SurveyModC(GUI::ControllerC* survey, AppModelC*);

 protected:
  void OnReady() override;
  void OnPosition() override;

 private:
  Ptr<AppModelC> m_model;
  GsvCanvasC m_canvas;
};
}
