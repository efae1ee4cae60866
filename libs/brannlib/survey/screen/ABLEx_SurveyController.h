#pragma once
#include "base/Std.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "brannlib/survey/screen/ABLEx_StorePoint.h"
#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"
#include "gui/TabbedController.h"
#include "measure/GblMeasurement.h"
#include "measure/TblMeasurement.h"

namespace ABLEx {
// What an app says of its survey screen; the rest has these defaults.
struct SurveySetupT {
  int AppId = 0;
  // The application record of a run, and the kind of the points that belong to it.
  StringC RecordName = {};
  uint32_t Version = 0;  // 0: that of the app
  int ResultKind = 80;
  // Ids of the sub-controllers for the tools menu and the averaged point.
  int ToolsId = 2, AverageId = 3;
  std::vector<int> Tools = {};  // entries of the tools menu, in their order; none: no SHIFT+F6
  bool Masks = true, CodingPage = true;
  unsigned StartFlags = TBL::MSF_SetupReminder;  // of the total station's screen
  TBLEx::MeasKeysC::OptionsT TpsKeys = {};
  GBLEx::MeasKeysC::OptionsT GnssKeys = {};
};

// A survey screen without its instrument: pages, keys, ids and the way of a point into the job. TpsSurveyT and
// GpsSurveyT add the instrument. An app derives from one of them and overrides the hooks that it needs; every base body
// is complete.
class SurveyControllerC : public GUI::TabbedControllerC {
 public:
  explicit SurveyControllerC(const SurveySetupT&);
  virtual ABL::SurveyModelC* GetSurveyModel() const = 0;  // the templates answer it by the type of their instrument
  virtual ABL::IdGeneratorC* GetIdGenerator() = 0;
  SurveyTabbedDialog* GetSurveyDialog() const;
  GSV::GeospatialViewCtrlC* GetMapCtrl() const;

 protected:
  // ---- Hooks while the screen is built

  virtual std::unique_ptr<SurveyTabbedDialog> CreateSurveyDialog();
  virtual void AddOwnPages(SurveyTabbedDialog&);  // they stand before the masks
  virtual std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap();
  virtual void TakeReference(const ODM::DbApplicationRefC&);  // the record of this run
  void BeginRun();                                            // what is stored from now on belongs to another one

  // ---- Hooks on the way of a point into the job, in this order. False ends the way; the user knows why.

  // Each new distance or epoch, and once more right before a store. Without coordinates: the last one no longer counts.
  virtual void UpdateCurrentPoint(const SDI::PositionC&, bool storing);
  // Nothing has happened yet: the app's rules, questions.
  virtual bool CheckStore();
  // A record is reserved, nothing is written: compute with it, ask, replace position or measurement of the survey
  // model.
  virtual bool OnStorePrepared(ABL::MeasResultsC&);
  // Inside the write of the point: the app's records. No questions here.
  virtual bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&);
  virtual void OnStored(ABL::MeasResultsC&);  // after the commit

  // ---- Hooks while the screen is used

  // Titles, own keys, own page: after activation, return, each store and change of state.
  virtual void RefreshSurveyScreen();
  // An entry of the app's own in the tools menu, from 6 on. Before each show.
  virtual void RefreshTool(class ToolsMenuControllerC&, int id);
  // The user goes back and nothing is measured. False: the screen stays, one point was taken back.
  virtual bool OnBack();
  // A page still shows the quick code of a point that was not stored: the next shot is for that one. Base false.
  virtual bool ShowsQuickCode() const;

  // ---- A point is under way from the key that begins it until it is stored or dropped

  bool IsPointUnderWay() const;
  bool HasToWait() const;                           // for it: the user has been told
  void ForNextPoint(std::function<void()> choose);  // at once, or when that point is done

  // What the app still shows of it goes: while the next one is measured it would be read for that one's.
  void DropStoredPoint();

 public:
  // ---- What the screen does with the calls of the framework; an override calls it

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnSHF2Pressed() override;
  void OnSHF3Pressed() override;
  void OnSHF5Pressed() override;
  void OnSHF6Pressed() override;

 private:
  friend class SurveyPartC;
  void TakeRecord();
  void RefreshScreen();
  StoreStepsT GetStoreSteps();
  void OnPosition(int, int);
  void OnDialogNotice(int event, int);
  SurveySetupT m_setup;
  class SurveyPartC* m_part = nullptr;
  std::vector<std::function<void()>> m_choices;  // for the next point
  ODM::DbApplicationRefC m_record;
  bool m_isOpen = false, m_isStoring = false, m_hasPoint = false;
  OBS::ObserverC m_positions{this, &SurveyControllerC::OnPosition},
      m_dialogNotices{this, &SurveyControllerC::OnDialogNotice};
};

// The instrument of a survey screen. The templates below hold it; apps don't need it.
class SurveyPartC {
 public:
  virtual ~SurveyPartC();
  SurveyPartC(const SurveyPartC&) = delete;
  SurveyPartC& operator=(const SurveyPartC&) = delete;
  bool Store();  // StorePoint with the hooks of the screen
  void ShowAverage();
  void CloseAfterOnePoint();  // only when the survey model asks for it, and not over an open page

 protected:
  explicit SurveyPartC(SurveyControllerC& screen);
  void LayOwnKeys(bool ready);
  void DropQuickCode();
  void RefreshTool(ToolsMenuControllerC&, int id);
  const SurveySetupT& GetSetup() const;
  SurveyControllerC& m_screen;

 private:
  friend class SurveyControllerC;
  virtual bool IsUnderWay() const = 0;
  virtual bool StoreWith(StoreStepsT&) = 0;
  virtual void Activate() = 0;
  virtual void Deactivate(int result) = 0;
  virtual void Press(int key) = 0;
  virtual void MeasureOrStore() = 0;
  virtual bool OnDialogClosed(int id, int result) = 0;
  virtual bool StopOnBack() = 0;
  virtual bool MayQuit() = 0;  // what runs goes on: a page in front may still say no
  virtual ABL::MeasResultsC& GetResults() = 0;
  virtual ODM::DbApplicationRefC CreateRecord() = 0;
  virtual GUI::ControllerC* ShowTools(GUI::ControllerC* menu) = 0;
  virtual std::unique_ptr<GUI::ControllerC> CreateAverage() = 0;
};

class TpsPartC final : public SurveyPartC {
 public:
  TpsPartC(SurveyControllerC&, TBL::MeasurementC&);

  TBLEx::MeasKeysC& GetKeys() { return m_keys; }

  void Layout(TBL::SurveyStateT);
  bool MeasurePoint();  // the base's ExecuteAll

 private:
  bool IsUnderWay() const override { return m_measurement.IsMeasuringPoint(); }
  bool StoreWith(StoreStepsT&) override;
  void Activate() override;
  void Deactivate(int) override;
  void Press(int) override;
  void MeasureOrStore() override;
  bool OnDialogClosed(int, int) override;
  bool StopOnBack() override;
  bool MayQuit() override;
  ABL::MeasResultsC& GetResults() override;
  ODM::DbApplicationRefC CreateRecord() override;
  GUI::ControllerC* ShowTools(GUI::ControllerC*) override;
  std::unique_ptr<GUI::ControllerC> CreateAverage() override;
  TBL::MeasurementC& m_measurement;
  TBLEx::MeasKeysC m_keys;
};

class GpsPartC final : public SurveyPartC {
 public:
  GpsPartC(SurveyControllerC&, GBL::MeasurementC&);

  GBLEx::MeasKeysC& GetKeys() { return m_keys; }

  void Layout(GBL::SurveyStateT);

 private:
  bool IsUnderWay() const override { return m_measurement.GetMeasState() != GBL::SS_Ready; }
  bool StoreWith(StoreStepsT&) override;
  void Activate() override;
  void Deactivate(int) override;
  void Press(int) override;
  void MeasureOrStore() override;
  bool OnDialogClosed(int, int) override;
  bool StopOnBack() override;
  bool MayQuit() override;
  ABL::MeasResultsC& GetResults() override;
  ODM::DbApplicationRefC CreateRecord() override;
  GUI::ControllerC* ShowTools(GUI::ControllerC*) override;
  std::unique_ptr<GUI::ControllerC> CreateAverage() override;
  GBL::MeasurementC& m_measurement;
  GBLEx::MeasKeysC m_keys;
};
}

namespace TBLEx {
// A complete survey screen for the total station. CommonT: what an app has in common for both instruments.
template <class CommonT = ABLEx::SurveyControllerC>
class TpsSurveyT : public CommonT, public TBL::MeasurementC {
 public:
  using CommonT::CommonT;

  TBL::SurveyModelC* GetSurveyModel() const override { return TBL::MeasurementC::GetSurveyModel(); }
  ABL::IdGeneratorC* GetIdGenerator() override { return TBL::MeasurementC::GetIdGenerator(); }

  MeasKeysC& GetKeys() { return m_part.GetKeys(); }

  void UpdateDisplay(TBL::SurveyStateT state) override { m_part.Layout(state); }

  bool ExecuteAll() override { return m_part.MeasurePoint(); }

  bool Store() override { return m_part.Store(); }

  void HandlePointAveraging() override { m_part.ShowAverage(); }

  void OnDistMeasMethodEvent(int event, int operation) override {
    TBL::MeasurementC::OnDistMeasMethodEvent(event, operation);
    if (event == ABL::OE_Start && !IsDistanceMeasured()) this->DropStoredPoint();
  }

  void OnTargetPointMeasFinished(int result) override {
    if (result == TBL::MR_Ok) return m_part.CloseAfterOnePoint();
    if (!IsDistanceMeasured()) GetSurveyModel()->SetQuickCode({});  // it was for this target alone
    TBL::MeasurementC::OnTargetPointMeasFinished(result);
  }

 private:
  ABLEx::TpsPartC m_part{*this, *this};
};

// The same with a survey model and one extra page from outside.
class TpsSurveyControllerC : public TpsSurveyT<> {
 public:
  TpsSurveyControllerC(int appId, const StringC& name, uint32_t version, Ptr<TBL::SurveyModelC>,
                       std::unique_ptr<GSV::GeospatialViewCtrlC> extraPage);
  GSV::GeospatialViewCtrlC* GetExtraPage() const;  // also GetMapCtrl

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;

 private:
  std::unique_ptr<GSV::GeospatialViewCtrlC> m_newPage;
  GSV::GeospatialViewCtrlC* m_extraPage;
};
}

namespace GBLEx {
// A complete survey screen for the satellite receiver.
template <class CommonT = ABLEx::SurveyControllerC>
class GpsSurveyT : public CommonT, public GBL::MeasurementC {
 public:
  using CommonT::CommonT;

  GBL::SurveyModelC* GetSurveyModel() const override { return GBL::MeasurementC::GetSurveyModel(); }
  ABL::IdGeneratorC* GetIdGenerator() override { return GBL::MeasurementC::GetIdGenerator(); }

  MeasKeysC& GetKeys() { return m_part.GetKeys(); }

  void UpdateDisplay(GBL::SurveyStateT state) override { m_part.Layout(state); }

  bool Store() override { return m_part.Store(); }

  void HandlePointAveraging() override { m_part.ShowAverage(); }

 private:
  ABLEx::GpsPartC m_part{*this, *this};
};
}
