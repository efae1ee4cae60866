#pragma once
#include "base/Std.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "screens/PointLines.h"
#include "stakeout/Controller.h"

namespace STO {
class StakeoutDialogC : public GUI::TabbedDialogC {
 public:
  virtual void OnMapItemSelected(int, int);  // forwards to OnGsvItemSelected
  virtual void UpdateMapSelection();         // marks the stake point in the map; empty in SwiftMark
  virtual std::unique_ptr<GUI::StandardDialogC> CreateStakePage();  // once, from OnInitDialog
  // only when the constructor's flag is true
  virtual std::unique_ptr<GUI::StandardDialogC> CreateDisplayPage();
  virtual void SetDialogTitle();  // every activation; apps override or empty it
  // operations
  GSV::GeospatialViewCtrlC* GetGsvCtrl();
  OBS::SubjectC* GetQuickCodeSubject();
  GUI::ModelC* GetModel();
  StakeoutControllerC* GetStakeController();
  // as the settings say now
  StakeoutDialogC();
  ~StakeoutDialogC() override;
  void OnInitDialog() override;
  void OnDialogActivated() override;
  void UpdateDisplayPage();
  bool OnKeyPress(GUI::Key) override;

 protected:
  void SetUp(StakeoutControllerC*, GUI::ModelC*, bool displayPage);

 private:
  void OnMapShown(int, int);
  StakeoutControllerC* m_stakeController = nullptr;
  Ptr<GUI::ModelC> m_model;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  bool m_displayPage = false;
  OBS::SubjectC m_quickCode;
  std::unique_ptr<OBS::ObserverC> m_selectionObserver, m_shownObserver, m_hiddenObserver;
};

namespace TPS {
class TpsStakeoutDialogC : public StakeoutDialogC {
 public:
  TpsStakeoutDialogC(TpsStakeoutControllerC*, TpsStakeoutModelC*, bool displayPage);
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override;
};
}

namespace GPS {
class GpsStakeoutDialogC : public StakeoutDialogC {
 public:
  GpsStakeoutDialogC(GpsStakeoutControllerC*, StoGpsStakeoutModelC*, bool displayPage);
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override;
};
}
}

namespace STO {
class StakePageDialogC : public GUI::StandardDialogC {
 public:
  virtual void SelectPointId(const StringC&);
  virtual void SelectPointRef(const ODM::DbTechnicalPointRefC&);
  virtual void RefreshPointList();
  virtual ABL::PointSelectionCtrlC* GetDmPointCtrl();       // null with a manual id
  virtual bool IncrementPointId();                          // false at the end of the list
  virtual void OnPointIdChanged(int event, int arg);        // the one way a new stake point enters: (1, 0)
  virtual void OnStakeoutModelChanged(int event, int arg);  // 5011: BuildDialog
  virtual void ShowStakeInfoLine(bool);
  virtual void OnCoordOrderChanged(int, int);
  virtual void OnHeightChanged(int event, int id);  // 5 editing begins, 6 value taken
  virtual void BuildDialog();                       // at activation and on 5011; makes all controls anew
  virtual void ReplacePtIdControl();
  virtual void OnMessageLine(int, int);
  virtual bool DecrementPointId();
  virtual void UpdateCtrlStates();
  // operations
  // The next or the previous point of the list becomes the stake point; beyond one end comes the other. False: no
  // points.
  bool StepWrapped(bool forward);
  ABL::PointSelectionCtrlC* GetPtIdCtrl();
  GUI::ComboLineCtrlC* GetHtCtrl();
  // : SwiftMark supplies its own
  GUI::ComboLineCtrlC* GetManPtIdCtrl() const;
  GUI::ComboLineCtrlC* GetDesignPointCodeCtrl() const;
  void SetManPtIdCtrl(GUI::ComboLineCtrlC*);
  void SetDesignPointCodeCtrl(GUI::ComboLineCtrlC*);
  void SetManPtId(bool);
  StakeoutControllerC* GetStakeController();
  StakePageDialogC();
  ~StakePageDialogC() override;
  void OnDialogActivated() override;
  void RefreshControls() override;

 protected:
  void SetUp(int textAppId, StakeoutControllerC*, StakeoutModelC*);
  StakeoutModelC* GetStakeModel() const;
  virtual int GetTargetHeightLine() const;  // control number of the reflector or antenna height
  GUI::ComboLineCtrlC* GetTargetHeightCtrl() const;

 private:
  template <class T>
  T* AddLine(std::unique_ptr<T>, int id, int token);
  void OnLineEvent(int event, int id);
  void AddResultLines();
  std::shared_ptr<struct StakeLinesS> m_lines;
};

// has the reflector height (control 421)
namespace TPS {
class TpsStakePageDialogC : public StakePageDialogC {
 public:
  TpsStakePageDialogC(int textAppId, TpsStakeoutControllerC*, TpsStakeoutModelC*);

 protected:
  int GetTargetHeightLine() const override;
};
}

namespace GPS {
class GpsStakePageDialogC : public StakePageDialogC {
 public:
  GpsStakePageDialogC(int textAppId, GpsStakeoutControllerC*, StoGpsStakeoutModelC*);
  // control 340
  GUI::ComboLineCtrlC* GetHaCtrl();
  virtual void OnAntennaHeightChanged(int, int);

 protected:
  int GetTargetHeightLine() const override;
};
}
}
