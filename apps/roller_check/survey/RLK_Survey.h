#pragma once
#include "brannlib/survey/instrument/TBLEx_AimLoop.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "map/RLK_Map.h"

namespace RLK {
class InfoDialogDlgC : public GUI::StandardDialogC {  // layer, pass and point with their figures
 public:
  explicit InfoDialogDlgC(ModelC*);
  void RefreshControls() override;

 private:
  Ptr<ModelC> m_model;
};

// The survey of a layer: on the first level each measurement founds a place, later each place is measured once more.
class CommonSurveyControllerC : public ABLEx::SurveyControllerC {
 public:
  CommonSurveyControllerC(ModelC*, std::vector<int> tools);
  void OnControllerActivated() override;
  void OnShown() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF5Pressed() override;  // ends the level
  void OnSHF1Pressed() override;

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void RefreshSurveyScreen() override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool CheckStore() override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;

  virtual MapCtrlC::TurnToFn GetTurnTo() { return {}; }
  void CheckLevelAfterStore();
  bool IsKnownPoint() const;  // the next point has its place, and its id, already
  bool IsIdOfLayer() const;   // also on the first level, when the user has typed it
  ModelC& GetModel() const { return *m_model; }

 private:
  void UpdateTitle();
  void UpdatePointId();
  static void TellNextLevel(const SettlementC& mean);
  void BeginNextLevel();
  MapCtrlC* GetLayerMap() const { return dynamic_cast<MapCtrlC*>(GetMapCtrl()); }
  Ptr<ModelC> m_model;
  InfoDialogDlgC* m_info = nullptr;
  CurrentPointC m_storing;  // taken when the key was pressed: the instrument goes on while a question is open
  PointC m_point;
};

class TpsSurveyControllerC : public TBLEx::TpsSurveyT<CommonSurveyControllerC> {
 public:
  explicit TpsSurveyControllerC(ModelC*);
  bool Store() override;
  void OnTargetPointMeasFinished(int result) override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF4Pressed() override;

  // Turns to each place that this pass has not measured yet, measures the ground there and stores it.
  bool StartStakeoutAuto();
  void StopStakeoutAuto();

 protected:
  MapCtrlC::TurnToFn GetTurnTo() override;
  void RefreshSurveyScreen() override;
  void RefreshTool(ABLEx::ToolsMenuControllerC&, int id) override;
  bool OnBack() override;

 private:
  void AimAtNextPoint();
  PointFamilyC* SelectNextPointFamily();
  bool GetTarget(int attempt, SDI::PositionC&);
  bool IsMeasuredPointOnTarget();
  void OnAimed(TBLEx::AimLoopC::ResultT);
  TBLEx::AimLoopC m_aim;
  uint32_t m_aimedAt = 0;
  std::set<uint32_t> m_tried;
};

class GpsSurveyControllerC : public GBLEx::GpsSurveyT<CommonSurveyControllerC> {
 public:
  explicit GpsSurveyControllerC(ModelC*);
  bool Store() override;
};
}
