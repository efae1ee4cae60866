#pragma once
#include "QRB_Model.h"
#include "map/MapCtrl.h"

namespace QRB {
class ResultControllerC : public GUI::TabbedControllerC {  // what the four points gave
 public:
  explicit ResultControllerC(CoronaModelC*);
  ~ResultControllerC() override;
  void OnShown() override;
  void OnF1Pressed() override;

 private:
  void ShowResults();
  Ptr<CoronaModelC> m_model;
  GSV::GeospatialViewCtrlC* m_map;
};
}
