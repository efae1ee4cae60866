#pragma once
#include "AMB_Survey.h"
#include "app/SystemState.h"
#include "brannlib/jobs/GUIEx_PointList.h"
#include "screens/PointLines.h"

namespace AMB {
class InfoPageC : public GUI::StandardDialogC {
 public:
  explicit InfoPageC(AppModelC*);
  void RefreshControls() override;
  ABL::DataManagementPointCtrlC& GetPointLine() { return *m_point; }
  GUI::ComboLineCtrlC& GetAzimuthLine() { return *m_azimuth; }

 private:
  Ptr<AppModelC> m_model;
  ABL::DataManagementPointCtrlC* m_point;
  GUI::ComboLineCtrlC* m_azimuth;
};

// Chooses a point, enters or measures its azimuth, stores it with the point.
class AimBearingCtrlC : public GUI::TabbedControllerC {
 public:
  explicit AimBearingCtrlC(AppModelC*);
  ~AimBearingCtrlC() override;
  void OnInitController() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;
  void OnF5Pressed() override;
  void OnSHF4Pressed() override;

 private:
  void SetFunctionKeys();
  void RunMeasController(int id);
  void OnCtrlEvent(int event, int id);
  void DrawDirection();
  bool HasTarget();  // else the user is asked for one

  AppModelC& m_model;
  InfoPageC* m_page;
  GsvCanvasC m_canvas;
  GUIEx::GsvDataManagementBinding m_mapBinding;
  ABL::MeasSysSelectorC m_selector;
  double m_azimuthBefore = -1;  // what a measurement that is given up restores
  OBS::ObserverC m_ctrlEvents{this, &AimBearingCtrlC::OnCtrlEvent},
      m_modelEvents{[this](int, int) { DrawDirection(); }};
};
}
