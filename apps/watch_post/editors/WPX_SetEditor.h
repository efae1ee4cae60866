#pragma once
#include "app/SettingsPage.h"
#include "gui/TabbedController.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
class MeasConfigPage;

// What the editors of both kinds of sets have in common: settings on pages, the list of prisms behind F3. A new set is
// led through its steps: settings, prisms, whatever follows, and then it is stored.
//
// Closes with EC_KEY_CONT when the set is in the job.
class SetEditorCtl : public GUI::TabbedControllerC {
 public:
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnShown() override;
  bool ConfirmClose(bool esc) override;

 protected:
  explicit SetEditorCtl(PositionSetModel*);
  virtual bool CheckPositions() = 0;  // false: told, and nothing goes on
  virtual bool HasFurtherStep() const { return false; }
  virtual void OpenFurtherStep() {}
  virtual void PrepareStore() {}  // hook: switches off what cannot be, and tells it
  virtual void OnStored() = 0;    // new sets begin like this one
  virtual StringC GetPositionsTitle() const = 0;
  virtual bool AskToDrop() const;  // a new set with its prisms. Base: by its name

  PositionSet& GetSet() const { return *m_model->GetSet(); }
  bool TakePages();  // false: a line lacks its value, or another set has the name
  bool Store();
  virtual void ShowKeys();
  bool IsNew() const { return m_isNew; }
  const Ptr<PositionSetModel> m_model;

  enum { CTL_AddNewPoints = 411, CTL_Positions = 413, CTL_Segments = 414 };

 private:
  void OpenPositions();
  void OpenNewPositions();
  void Finish();
  bool m_isNew;
};

class MonitoringSetEditorCtl : public SetEditorCtl {
 public:
  explicit MonitoringSetEditorCtl(MonitoringModel*);
  void OnActiveControllerClosed(int id, int result) override;
  void OnF4Pressed() override;

 protected:
  bool CheckPositions() override;
  bool HasFurtherStep() const override;
  void OpenFurtherStep() override;
  void PrepareStore() override;
  void OnStored() override;
  StringC GetPositionsTitle() const override;
  void ShowKeys() override;

 private:
  MonitoringSet& GetMonitoringSet() const;
  void AddGeneralPage(MonitoringSet&);
  void AddAimingPage(MonitoringSet&);
  void AddTolerancesPage(MonitoringSet&);
  void TellIdleTolerances() const;
  OBS::ObserverC m_onSegments;
};

class ResectionSetEditorCtl : public SetEditorCtl {
 public:
  explicit ResectionSetEditorCtl(ResectionModel*);

 protected:
  bool CheckPositions() override;
  void OnStored() override;
  StringC GetPositionsTitle() const override;
  bool AskToDrop() const override;

 private:
  ResectionSet& GetResectionSet() const;
  void TakeReflector(int, int);
  OBS::ObserverC m_onSettings{this, &ResectionSetEditorCtl::TakeReflector};
};
}
