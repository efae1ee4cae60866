#pragma once
#include "map/MapCtrl.h"
#include "model/KRY_Model.h"

namespace KRY {
enum class ShownT { AllPoints, CurrentPoint };

// Draws stations, rays and points into a map and follows the model. Lives as long as the map control.
class IntersectionDrawingC {
 public:
  IntersectionDrawingC(GSV::GeospatialViewCtrlC&, TwoRayFixModelC&, ShownT);
  void Redraw();

 private:
  void Draw(const IntersectInfoC&);

  GSV::GeospatialViewCtrlC& m_map;
  TwoRayFixModelC& m_model;
  const ShownT m_shown;
  OBS::ObserverC m_modelEvents;
};

class SurveyMapCtrlC : public GSV::GeospatialViewCtrlC {  // beside the survey pages
 public:
  explicit SurveyMapCtrlC(TwoRayFixModelC&);

 private:
  IntersectionDrawingC m_drawing;
};

class MapViewDlgC : public GSV::GeospatialViewDialogC {  // page with the current point
 public:
  explicit MapViewDlgC(TwoRayFixModelC&);
  void OnShow() override;

 private:
  TwoRayFixModelC& m_model;
  StringC m_shownId;
  IntersectionDrawingC m_drawing;
};
}
