#pragma once
#include "app/Helpers.h"
#include "base/Std.h"
#include "map/MapCtrl.h"
#include "measure/GblMeasurement.h"
#include "measure/SubControllers.h"
#include "measure/TblMeasurement.h"
#include "stakeout/Model.h"

namespace ODM {
class KeptPointC;
}

namespace STO {
// The hooks through which a map on a stake-out's pages reports. Base: nothing.
class MapViewControllerC : public GUI::ControllerC {
 public:
  virtual void OnModelDataChanged(int item, int value);  // an event of the model: StakeModelEventT or another one
  virtual void OnGsvItemSelected(int id, int type);      // the user tapped an object; type: GSV::ObjectTypeT
  virtual void RefreshTrackPos();                        // after new results
  virtual void OnMapShown(int, int);
};
class StakeoutDialogC;
class StakePageDialogC;

// Guides the user to one stake point after the other and stores what he measures there. An app derives from the form of
// its sensor, TpsStakeoutControllerC or GpsStakeoutControllerC, and overrides the hooks that it needs; nearly every
// override calls the base. An empty one leaves a working stake-out too.
//
// Its life:
//
// 1. The constructor. GetModel() is there at its end. An app with a dialog of its own makes it now, with the
//    controller and its model: AddDialog(DLG_STAKEOUT), SetActiveDialog(DLG_STAKEOUT, false), EnableQuickCode. The
//    dialog has its map.
// 2. OnInitController. Before the base an app adds its settings as CTL_CONFIG, sets named values of the model and
//    makes the data managers of the map. The base makes dialog and settings when they are the host's, opens the jobs
//    and builds the pages. After it the app may draw into the map.
// 3. OnControllerActivated, when the stake-out is chosen, never because a child has closed. The base starts to
//    measure and calls InitStakePoint (the first time), UpdateGraphics, UpdateGraphicsOrientation,
//    PrepareApplicationRecord, CalcResults and RefreshResultControls. After it the app sets its own stake point and
//    keys.
// 4. OnActiveControllerClosed. The base takes over changed settings, and goes on to the next point after
//    CTL_PointAveraging. Other children are the app's to remove.
// 5. OnControllerClosed stops measuring and closes the jobs. 1: on, also after a change of the measuring system; 2:
//    back; 3: quit.
//
// Each new position runs OnMeasPosChanged: CalcResults, RefreshTrackPos, RefreshResultControls, HandleBeepNearPoint.
class StakeoutControllerC : public MapViewControllerC {
 public:
  StakeoutControllerC();
  ~StakeoutControllerC() override;
  StakeoutModelC* GetStakeModel();

  // ---- Hooks: the stake point

  // At the first activation. Base: the first of the ABL::SelectionItemsC with which the stake-out was made, else of
  // what is to be staked.
  virtual void InitStakePoint();
  // After a store and on the key F5. Base: when the settings want it the nearest one that is neither staked nor passed
  // over by that key, else StakePageDialogC::IncrementPointId. False: there is none, which is no error.
  virtual bool SelectNextPoint();
  // Base: the nearest in plan; skipStaked: of those that are open.
  virtual bool FindClosestStakePoint(const SDI::PositionC&, bool skipStaked, ODM::DbTechnicalPointRefC&);
  virtual StringC NamePeg();     // the next point to store, as the settings say. "": it gets a running id
  virtual void OnNearClicked();  // the user wants the closest point
  virtual void TakeFromMap(const ODM::DbTechnicalPointRefC&);  // a tapped one; of a peg its design point

  // None: a stake-out has stored it as a result, an instrument stands on it, or another one needs it as much.
  enum StakeNeedT { SN_None, SN_Staked, SN_Measured, SN_Design };
  StakeNeedT GetStakeNeed(const ODM::DbTechnicalPointRefC&, StakeNeedT ofOther = SN_None) const;
  bool IsOpen(const ODM::DbTechnicalPointRefC&) const;  // not staked, nor passed over by the key F5
  // A point of the measuring job that a stake-out has stored, today or earlier.
  static bool IsResult(const ODM::DbTechnicalPointC&);
  // The design point as it is now, also when it was deleted and typed anew. A peg that bears its id is none: false.
  static bool FindDesign(ODM::KeptPointC&);
  // What the settings call the peg of a design point. "": it gets a running id. A measured point keeps its id to
  // itself: else the peg would overwrite it, or move it to the mean of both. Of a long id the end stays, where points
  // differ.
  static StringC GetPegId(const ConfigModelC&, const ODM::DbTechnicalPointRefC& design, const StringC& designId);

  // ---- Hooks: computing

  virtual void OnMeasPosChanged(int event, int arg);
  virtual bool IsUpdateAllowed();  // may the results follow a new position now? Base: not during a store
  // May run at any time. Base: the measured position in the local grid against the stake position, with its height from
  // the terrain model and the offset of the settings; the differences go into the model. Without a measurement or a
  // stake point they are not valid, and nothing is told.
  virtual void CalcResults();
  virtual bool UsesDtmHeight();  // base: as the settings say
  // The height of the terrain model at the place, into the position. False outside the model; with `report` the user is
  // told.
  virtual bool RetrieveDtmLevel(SDI::PositionC&, bool report);

  // ---- Hooks: the store, in this order. A step that fails ends it; what is stored by then stays

  // Base: the record of this stake-out in the job, to which the stored points belong. Also at the activation.
  virtual void PrepareApplicationRecord();
  // Nothing is written yet. False: the point is not stored. Base: a difference greater than its limit is shown, and the
  // user decides.
  virtual bool CheckDifferences();
  virtual bool StorePointResults(
      const ODM::DbPointResultRefC&);  // the point is stored. Base: its differences, beside it
  virtual bool UpdateStakePoint();     // base: the stake point gets the status "staked"

  // ---- Hooks: what the user sees and hears

  virtual void OnStakeoutConfigChanged(int event,
                                       int arg);           // a setting has changed: ConfigEventT or an event of the app
  virtual void RefreshResultControls();                    // after each computation. Base: the pages
  virtual void HandleBeepNearPoint();                      // likewise. Base: beeps as the settings say
  virtual void UpdateGraphics(GSV::GeospatialViewCtrlC*);  // base: stake mode, limits, bull's eye
  // Base: what the picture is turned to. A reference that cannot be read gives way to north, and the user is told.
  // OR_App is the app's: its line into StakeCalculatorC::SetAlignment, then SetOrientationMode(OM_Alignment).
  virtual void UpdateGraphicsOrientation();
  virtual StringC GetStakeName();        // what the picture calls the stake point. Base: its id
  virtual bool RetrieveOriLine() const;  // the named line of the settings into the model
  virtual void SetDlgPageActive(int page);

  // ---- Parts

  GSV::GeospatialViewCtrlC* GetGsvCtrl();         // of DLG_STAKEOUT; null without a host dialog
  MAT::StakeCalculatorC* GetStakeCalculator();    // of that map's navigation view; never null
  StakeoutDialogC* GetStakeDialog();              // null when the app has another one
  StakePageDialogC* GetStakePage();               // likewise
  GUI::DialogC* GetStakeDlgPage();                // the same page
  virtual ODM::DbDatabaseC* GetStakeJob();        // the job with the design points
  std::vector<ODM::DbDatabaseC*> GetStakeJobs();  // it, or all control-data jobs
  // Whether the user chooses among the points of all of them. Base: unless the app has named its job.
  virtual bool UsesControlJobs() const;
  // Not owned. Without one the coordinate system of the measuring job counts.
  void SetGridConverter(ABL::GridConverterC*);
  ABL::GridConverterC* GetGridConverter();

  // ---- For apps

  void SetManualStakeout(bool);  // the app gives the stake position; the base never chooses a point
  void SetFirstStakePoint(const ABL::SelectionItemsC::ItemT&);  // in place of the selection
  // What was stored last, for the next stake-out to go on from. None: nothing yet.
  std::optional<SDI::PositionC> GetLastPoint() const;
  void SetLastPoint(const std::optional<SDI::PositionC>&);
  // Of the other instrument's stake-out: the settings are each one's own, but the task goes on.
  void TakeHeights(StakeoutModelC& former);
  // Now, or as soon as it has its first point: the total station may have to be set up before.
  void WhenBegun(std::function<void()>);
  void RenewPegId();  // as NamePeg wants it by now, unless it was typed
  // A point of a job into the model, with its code, its place in the grid and the next id to store.
  void TakeStakePoint(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC*, const StringC& id);
  bool SelectClosestPoint();  // to the position, else to what was stored last. False: none
  // All that follows a new position: after anything that moved. What is shown may follow the telescope; CalcResults
  // alone takes the position as it was measured.
  void RecomputeAndRefresh();
  bool IsStoring() const;
  bool GetMeasured(SDI::PositionC&);  // in the local grid; false without a position that can be converted
  // Azimuth between two positions. False: they lie together.
  bool ComputeAimBearing(const SDI::PositionC& from, const SDI::PositionC& to, double&);
  // The compass of the antenna turns the picture.
  bool IsHeadingToBeConsidered() const;
  bool GetHeading(double&);
  bool UsesTestData() const;  // a fixed place is staked out: the named value "StkPos"
  // References of the picture into the calculator: the point stored last (true: the position measured now is it), the
  // named point of the settings.
  bool RetrieveLastPoint(bool stored);
  bool RetrieveKnownPoint();
  void BeepNearPoint(bool on, int intervalMs);  // until the next call
  void EnableQuickCode(OBS::SubjectC*);         // StakeoutDialogC::GetQuickCodeSubject()

  // ---- Calls of the framework

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool Close(int result, bool validate = false) override;  // during a store: right after it
  void OnModelDataChanged(int item, int value) override;
  void OnGsvItemSelected(int id, int type) override;  // a tapped point of a job becomes the stake point
  void RefreshTrackPos() override;                    // the line from the position to the stake point
  void OnMapShown(int, int) override;
  void OnF5Pressed() override;
  void OnSHF1Pressed() override;
  void OnSHF2Pressed() override;
  void OnSHF4Pressed() override;  // forward becomes back
  void OnSHF6Pressed() override;

 protected:
  friend class StakeoutDialogC;
  friend class StakePageDialogC;
  void SetUp(StakeoutModelC*, bool hostDialog, bool hostConfig);
  bool StoreStaked();    // the whole store in its order
  void SetCommonKeys();  // next point, settings, quit

  // ---- What the forms know of the measuring base that they inherit beside this class

  bool HasTelescope() const;
  virtual bool IsBusy() = 0;
  virtual bool NeedsSecondFace() { return false; }
  virtual bool ArmResults() = 0;
  virtual void EndMeasurement() = 0;
  virtual void RefuseMeasurement() {}  // CheckDifferences said no
  // Also while the instrument is away for a moment. False: there is none, as with satellites.
  virtual bool GetStation(GMP::Point3DC&) const { return false; }
  // The measured position as if the reflector had turned with the telescope since. None: the results stay.
  virtual std::optional<SDI::PositionC> GetTurned() { return {}; }
  virtual void AutoPositTelescope() {}      // to a new stake point
  virtual bool IsSightToStore() const = 0;  // one is under way: a point that is chosen now is the next one
  virtual bool TakeNextPoint();             // that was chosen so. False: none was
  virtual void HandlePointAveraging() = 0;
  virtual ABL::MeasResultsC* GetStoreResults() = 0;
  virtual ABL::IdGeneratorC* GetStoreIds() = 0;
  virtual ODM::DbApplicationRefC MakeApplication() = 0;
  virtual std::unique_ptr<StakeoutDialogC> MakeDialog() = 0;
  virtual std::unique_ptr<GUI::ControllerC> MakeConfig() = 0;
  virtual void StartMeasuring() = 0;
  virtual void EndMeasuring(int result) = 0;

  SDI::PositionC GetTarget();  // the stake position at the height that counts

 private:
  void OnModelEvent(int event, int value);
  bool FollowStakePoint();  // true: the results are others now
  bool TakePointTypedAnew();
  bool PassOverPoint();
  bool FindAndChooseClosest();
  bool IsUnderTripod(const ODM::DbTechnicalPointC&) const;
  void OnQuickCode(int event, int key);
  bool IsPegIdTyped() const;  // each time, or the app gives it
  bool WriteStaked();         // the point with all that belongs to it, then on to the next one
  void GoOnAfterStore();
  void GoToNextPoint();
  void WriteLog() const;  // of the stake-out that ends, when the settings ask for one
  std::shared_ptr<struct StakeStateS> m_stake;
  OBS::ObserverC m_onModel{this, &StakeoutControllerC::OnModelEvent},
      m_onPosition{this, &StakeoutControllerC::OnMeasPosChanged},
      m_onSettings{this, &StakeoutControllerC::OnStakeoutConfigChanged},
      m_onQuickCode{this, &StakeoutControllerC::OnQuickCode};
};

namespace TPS {
// Stake-out with the total station. Before it opens it asks when there is no station, or only that of another job.
// F1 measures and stores, F2 measures, F3 stores, F4 turns to the stake point, SHIFT F3 goes back one point, SHIFT F4
// reverses the direction. The keys are set after each change of the measuring state: an app changes them after the
// base's UpdateDisplay.
class TpsStakeoutControllerC : public StakeoutControllerC,
                               public TBL::MeasurementC,
                               public TBL::ContinuousMeasurementCrossApps {
 public:
  // Null models: default ones. hostDialog: the host's dialog; false: the app adds its own as DLG_STAKEOUT. hostConfig:
  // the host's settings; false: there are none unless the app adds them as CTL_CONFIG.
  TpsStakeoutControllerC(TpsConfigModelC*, TpsStakeoutModelC*, bool hostDialog, bool hostConfig);
  TpsStakeoutModelC& GetTpsModel();  // the stake model and the survey model are one

  // Turns to a new stake point when the settings want it. With lock on it searches the prism afterwards. It never waits
  // for the end of the turn.
  void AutoPositTelescope() override;
  void TurnToPosit(bool height);  // false: the vertical angle stays
  virtual void SetMeasFunctionKeys(TBL::SurveyStateT);
  bool IsContinuousAngleUpdate();

  // ---- Calls of the framework

  bool IsUpdateAllowed() override;
  bool Store() override;
  void OnTargetPointMeasFinished(int result) override;
  void OnDistanceGone() override;  // nor do its results stay, held or not
  void HandlePointAveraging() override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF3Pressed() override;

 protected:
  bool IsBusy() override;
  bool NeedsSecondFace() override;
  bool ArmResults() override;
  void EndMeasurement() override;
  bool GetStation(GMP::Point3DC&) const override;
  std::optional<SDI::PositionC> GetTurned() override;
  bool IsSightToStore() const override;
  ABL::MeasResultsC* GetStoreResults() override;
  ABL::IdGeneratorC* GetStoreIds() override;
  ODM::DbApplicationRefC MakeApplication() override;
  std::unique_ptr<StakeoutDialogC> MakeDialog() override;
  std::unique_ptr<GUI::ControllerC> MakeConfig() override;
  void StartMeasuring() override;
  void EndMeasuring(int) override;

 private:
  void OnAngles(int, int);
  std::optional<bool> m_turnWaits;
  OBS::ObserverC m_onAngles{this, &TpsStakeoutControllerC::OnAngles};
};
}

namespace GPS {
// Stake-out with satellites. F1 begins to measure, ends it, and stores. SHIFT F3 is the key of the correction link.
class GpsStakeoutControllerC : public StakeoutControllerC, public GBL::MeasurementC, public ABL::UserCommandI {
 public:
  // As for the total station.
  GpsStakeoutControllerC(StoGpsConfigModelC*, StoGpsStakeoutModelC*, bool hostDialog, bool hostConfig);

  virtual void StakeElevation();  // the height where the pole stands becomes the design height
  virtual void SetMeasFunctionKeys(GBL::SurveyStateT);
  void UpdateReverseKey();

  // ---- Calls of the framework

  void OnNearClicked() override;
  bool Store() override;
  void HandlePointAveraging() override;
  void UpdateDisplay(GBL::SurveyStateT) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnSHF3Pressed() override;

 protected:
  bool IsBusy() override;
  bool ArmResults() override;
  void EndMeasurement() override;
  void RefuseMeasurement() override;
  bool IsSightToStore() const override;
  ABL::MeasResultsC* GetStoreResults() override;
  ABL::IdGeneratorC* GetStoreIds() override;
  ODM::DbApplicationRefC MakeApplication() override;
  std::unique_ptr<StakeoutDialogC> MakeDialog() override;
  std::unique_ptr<GUI::ControllerC> MakeConfig() override;
  void StartMeasuring() override;
  void EndMeasuring(int) override;
};
}
}
