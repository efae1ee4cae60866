#pragma once
#include "app/Helpers.h"
#include "base/Std.h"
#include "map/MapCtrl.h"
#include "measure/GblMeasurement.h"
#include "measure/SubControllers.h"
#include "measure/TblMeasurement.h"
#include "stakeout/Model.h"

namespace STO {
// hooks: when called. Base: what it does
class MapViewControllerC : public GUI::ControllerC {
 public:
  // Model event. Base: 5011: rebuild page; 5013: move the target in map and calculator
  virtual void OnModelDataChanged(int item, int value);
  // The user tapped the map of dialog 10. Base: a job point becomes the stake point through the page
  virtual void OnGsvItemSelected(int id, int type);
  virtual void RefreshTrackPos();     // After results. Base: line from position to target in the map
  virtual void OnMapShown(int, int);  // Map page shown. Base: UpdateGraphics
};
class StakeoutDialogC;
class StakePageDialogC;

class StakeoutControllerC : public MapViewControllerC {
 public:
  virtual bool UsesDtmHeight();  // Before computing. Base: DtmUse is not 0
  // Orientation 5 or 6 set, after a change of job. Base: reads the named line into SetOriLine
  virtual bool RetrieveOriLine() const;
  // A height is needed. Base: true inside the terrain model, height set; outside, a message line when
  // report
  virtual bool RetrieveDtmLevel(SDI::PositionC&, bool report);
  // At any time, also without measurement. Base: the differences into the model. Overridden by most apps
  virtual void CalcResults();
  // In Store, before anything is written: false and nothing is. Base: asks the user when the differences are beyond the
  // limits of the settings
  virtual bool CheckDifferences();
  // In Store, after the point exists. Base: writes the stake result record
  virtual bool StorePointResults(const ODM::DbPointResultRefC&);
  // New position or angles. Base: compute and refresh, if IsUpdateAllowed
  virtual void OnMeasPosChanged(int event, int arg);
  // Configuration event. Base: 5005: orientation; 5001: UpdateGraphics; 5008, 5015: CalcResults; 5011: next
  // point id. Overridden by most apps
  virtual void OnStakeoutConfigChanged(int event, int arg);
  // After every computation. Base: stake and display pages refresh. Overridden by most apps
  virtual void RefreshResultControls();
  virtual bool UpdateStakePoint();  // In Store. Base: design point SetStatus(8, 4): staked
  // After a store, F-keys, link commands. Base: nearest unstaked (ClosestPt), else the page's next
  virtual bool SelectNextPoint();
  // After results, after stopping. Base: beeps when the chosen distance is below BeepDist, faster when
  // nearer
  virtual void HandleBeepNearPoint();
  virtual void SetDlgPageActive(int);  // A page must come to the front
  // First activation, or the stake job changed. Base: first stake point: the current ABL::SelectionItemsC,
  // else the first of the list. Empty in SwiftMark
  virtual void InitStakePoint();
  // SelectNextPoint, near key. Base: nearest in plan; skips points with status bit 8
  virtual bool FindClosestStakePoint(const SDI::PositionC&, bool skipStaked, ODM::DbTechnicalPointRefC&);
  // Activation, 5001. Base: checks, mode, bull's eye into the calculator
  virtual void UpdateGraphics(GSV::GeospatialViewCtrlC*);
  // Activation, 5005. Base: orientation into the calculator. Overridden by most apps
  virtual void UpdateGraphicsOrientation();
  // Activation, and after each store. Base: CreateApplication("Stakeout", 2 or 3, 10005, version) into the
  // measurement results, with SetStorePointResult(1) and SetResultKind(130); a role record "staked" into
  // the survey model when it has none
  virtual void PrepareApplicationRecord();
  virtual void OnPointIdModeChanged();  // Id mode changed. Base: next id by StorePtIDMethod
  // operations
  GSV::GeospatialViewCtrlC* GetGsvCtrl();       // of dialog 10; null before the dialog exists
  MAT::StakeCalculatorC* GetStakeCalculator();  // of that map's navigation view
  StakeoutModelC* GetStakeModel();
  GUI::DialogC* GetStakeDlgPage();  // page 1 when it is a StakePageDialogC, else null
  void SetManualStakeout(bool);     // the app supplies the design point; the base never picks one
  // not owned; default: measurement job's
  void SetGridConverter(ABL::GridConverterC*);
  ABL::GridConverterC* GetGridConverter();
  // false: leave the azimuth invalid
  bool ComputeAimBearing(const SDI::PositionC& from, const SDI::PositionC& to, double&);
  bool IsHeadingToBeConsidered() const;
  bool GetHeading(double&);
  bool UsesTestData() const;
  // references for orientations 2, and 3 and 4
  bool RetrieveLastPoint(bool);
  bool RetrieveKnownPoint();
  void BeepNearPoint(bool force, int);
  void EnableQuickCode(OBS::SubjectC*);  // TPS and GPS: subject of the dialog
  ABL::GridConverterC& GetConverter();   // the one that is set, else the measurement job's
  // by the names "DataJob" and "DataDevice", else the first control-data job, else the system's data job
  ODM::DbDatabaseC* GetStakeJob();
  std::vector<ODM::DbDatabaseC*> GetStakeJobs();  // that one, or all control-data jobs
  // null when the app brings its own
  StakePageDialogC* GetStakePage();
  StakeoutDialogC* GetStakeDialog();
  // into the model, with its code, grid position and the next id to store
  void TakeStakePoint(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC*, const StringC& id);
  void SetFirstStakePoint(const ABL::SelectionItemsC::ItemT&);  // instead of the current selection
  bool IsStoring() const;
  // the two keys
  bool SelectClosestPoint();
  void ReverseDirection();
  bool GetMeasured(SDI::PositionC&);  // in the local grid; false without a position that can be converted
  void RecomputeAndRefresh();         // results, map line, pages, beep: after anything that moved
  StakeoutControllerC();
  ~StakeoutControllerC() override;
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool Close(int result, bool validate = false) override;  // during a store: right after it
  void OnModelDataChanged(int item, int value) override;
  void OnGsvItemSelected(int id, int type) override;
  void RefreshTrackPos() override;
  void OnMapShown(int, int) override;
  void OnF5Pressed() override;
  void OnSHF1Pressed() override;
  void OnSHF2Pressed() override;
  void OnSHF6Pressed() override;

 protected:
  friend class StoreGuardC;
  friend class StakeoutDialogC;
  friend class StakePageDialogC;
  void SetUp(GUI::ApplicationC*, StakeoutModelC*, bool hostDialog, bool hostConfig);
  bool StoreStaked();                          // the whole store in its order
  void SetCommonKeys();                        // next point, settings, view, quit
  GUI::ApplicationC* FindApplication() const;  // the one that was given, else the active one
  // what the forms know of the measuring base that they inherit beside this class
  virtual bool IsBusy() = 0;
  virtual bool NeedsSecondFace() = 0;
  virtual bool ArmResults() = 0;
  virtual void EndMeasurement() = 0;
  virtual bool GetStation(GMP::Point3DC&) const = 0;
  virtual void AimAtStakePoint() = 0;
  virtual bool IsUpdateWanted() = 0;
  virtual void AveragePoints() = 0;
  virtual ABL::MeasResultsC* GetStoreResults() = 0;
  virtual ABL::IdGeneratorC* GetStoreIds() = 0;
  virtual ODM::DbApplicationRefC MakeApplication() = 0;
  virtual std::unique_ptr<StakeoutDialogC> MakeDialog() = 0;
  virtual std::unique_ptr<GUI::ControllerC> MakeConfig() = 0;
  virtual void StartMeasuring() = 0;
  virtual void EndMeasuring(int result) = 0;
  virtual void ProposePointId() = 0;

 private:
  void OnModelEvent(int event, int value);
  bool IsFirstPointNew();
  void OnQuickCode(int event, int key);
  void ProposeStoreId();
  void WriteLog() const;  // of the stake-out that ends, when the settings ask for one
  std::shared_ptr<struct StakeStateS> m_stake;
};

class StoreGuardC {
 public:
  explicit StoreGuardC(StakeoutControllerC&);
  ~StoreGuardC();
  StoreGuardC(const StoreGuardC&) = delete;

 private:
  // while it lives: no re-entry into Store, no recomputing from events
  std::shared_ptr<struct StakeStateS> m_stake;
};

namespace TPS {
class TpsStakeoutControllerC : public StakeoutControllerC,
                               public TBL::MeasurementC,
                               public TBL::ContinuousMeasurementCrossApps {
 public:
  TpsStakeoutControllerC(GUI::ApplicationC*, TpsConfigModelC*, TpsStakeoutModelC*, bool hostDialog, bool hostConfig);
  virtual void AutoPositTelescope();  // After a new stake point. Base: turns there, when that is on
  virtual void SetMeasFunctionKeys(TBL::SurveyStateT);
  void TurnToPosit(bool height);
  bool IsContinuousAngleUpdate();
  bool IsUpdateAllowed();
  bool Store() override;
  void OnTargetPointMeasFinished(int result) override;
  void HandlePointAveraging() override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF3Pressed() override;
  void OnSHF4Pressed() override;

 protected:
  bool IsBusy() override;
  bool NeedsSecondFace() override;
  bool ArmResults() override;
  void EndMeasurement() override;
  bool GetStation(GMP::Point3DC&) const override;
  void AimAtStakePoint() override;
  bool IsUpdateWanted() override;
  void AveragePoints() override;
  ABL::MeasResultsC* GetStoreResults() override;
  ABL::IdGeneratorC* GetStoreIds() override;
  ODM::DbApplicationRefC MakeApplication() override;
  std::unique_ptr<StakeoutDialogC> MakeDialog() override;
  std::unique_ptr<GUI::ControllerC> MakeConfig() override;
  void StartMeasuring() override;
  void EndMeasuring(int) override;
  void ProposePointId() override;

 private:
  std::optional<bool> m_turnWaits;
};
}

namespace GPS {
class GpsStakeoutControllerC : public StakeoutControllerC, public GBL::MeasurementC, public ABL::UserCommandI {
 public:
  GpsStakeoutControllerC(GUI::ApplicationC*, StoGpsConfigModelC*, StoGpsStakeoutModelC*, bool hostDialog,
                         bool hostConfig);
  virtual void OnNearClicked();   // Near key
  virtual void StakeElevation();  // Height key
  // Id mode changed. Base: next id by StorePtIDMethod. Empty in SwiftMarkSat
  virtual void UpdateStorePointId();
  virtual void SetMeasFunctionKeys(GBL::SurveyStateT);
  void UpdateReverseKey();
  bool Store() override;
  void HandlePointAveraging() override;
  void UpdateDisplay(GBL::SurveyStateT) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnSHF3Pressed() override;
  void OnSHF4Pressed() override;

 protected:
  bool IsBusy() override;
  bool NeedsSecondFace() override;
  bool ArmResults() override;
  void EndMeasurement() override;
  bool GetStation(GMP::Point3DC&) const override;
  void AimAtStakePoint() override;
  bool IsUpdateWanted() override;
  void AveragePoints() override;
  ABL::MeasResultsC* GetStoreResults() override;
  ABL::IdGeneratorC* GetStoreIds() override;
  ODM::DbApplicationRefC MakeApplication() override;
  std::unique_ptr<StakeoutDialogC> MakeDialog() override;
  std::unique_ptr<GUI::ControllerC> MakeConfig() override;
  void StartMeasuring() override;
  void EndMeasuring(int) override;
  void ProposePointId() override;
};
}
}
