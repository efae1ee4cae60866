#pragma once
#include "base/Std.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "screens/PointLines.h"
#include "stakeout/Controller.h"

namespace STO {
// The pages of a stake-out: the stake page, a page with a display mask when the settings want one, and the map. An app
// derives from the form of its sensor. It has the map from its constructor on.
class StakeoutDialogC : public GUI::TabbedDialogC {
 public:
  StakeoutDialogC();
  ~StakeoutDialogC() override;

  // ---- Hooks

  virtual std::unique_ptr<GUI::StandardDialogC> CreateStakePage();    // once, from OnInitDialog
  virtual std::unique_ptr<GUI::StandardDialogC> CreateDisplayPage();  // null: none
  virtual void SetDialogTitle();                                      // at each activation
  virtual void OnMapItemSelected(int id, int type);                   // base: the controller's OnGsvItemSelected
  virtual void UpdateMapSelection();                                  // base: marks the stake point in the map

  // ---- Parts

  GSV::GeospatialViewCtrlC* GetGsvCtrl();
  OBS::SubjectC* GetQuickCodeSubject();  // for StakeoutControllerC::EnableQuickCode
  GUI::ModelC* GetModel();
  StakeoutControllerC* GetStakeController();
  void UpdateDisplayPage();  // as the settings say now

  // ---- Calls of the framework

  void OnInitDialog() override;
  void OnDialogActivated() override;
  bool OnKeyPress(GUI::Key) override;

 protected:
  void SetUp(StakeoutControllerC*, GUI::ModelC*);

 private:
  void OnMapShown(int, int);
  StakeoutControllerC* m_stakeController = nullptr;
  Ptr<GUI::ModelC> m_model;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  OBS::SubjectC m_quickCode;
  OBS::ObserverC m_onSelection{this, &StakeoutDialogC::OnMapItemSelected},
      m_onShown{this, &StakeoutDialogC::OnMapShown}, m_onHidden{[this](int, int) { RemoveFunctionKey(GUI::SHFK2); }};
};

namespace TPS {
class TpsStakeoutDialogC : public StakeoutDialogC {
 public:
  TpsStakeoutDialogC(TpsStakeoutControllerC*, TpsStakeoutModelC*);
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override;
};
}

namespace GPS {
class GpsStakeoutDialogC : public StakeoutDialogC {
 public:
  GpsStakeoutDialogC(GpsStakeoutControllerC*, StoGpsStakeoutModelC*);
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override;
};
}

// The page on which the user chooses the stake point and reads where to go. Its lines are made anew at each activation
// and whenever the layout changes, so an app adds its own in BuildDialog, after the base.
class StakePageDialogC : public GUI::StandardDialogC {
 public:
  StakePageDialogC();
  ~StakePageDialogC() override;
  StakeoutControllerC* GetStakeController();

  // ---- The stake point

  // Hook: the line shows another point, which becomes the stake point. Always (1, 0).
  virtual void OnPointIdChanged(int event, int arg);
  // These show a point and leave it there: OnPointIdChanged takes it.
  virtual void SelectPointId(const StringC&);
  virtual void SelectPointRef(const ODM::DbTechnicalPointRefC&);
  void ChoosePoint(const ODM::DbTechnicalPointRefC&);  // shows it and takes it, as when the user picks it in the line
  // The next design or control point of the list that isn't staked becomes the stake point; where none follows, the
  // next measured one, and when the user asks for it a staked one. False: there is none.
  virtual bool IncrementPointId();
  // The previous point of the list, staked or not.
  virtual bool DecrementPointId();
  // The same, and beyond one end comes the other. False: no points.
  bool StepWrapped(bool forward);
  virtual void RefreshPointList();

  // ---- Hooks: lines

  virtual void BuildDialog();
  virtual void ReplacePtIdControl();  // from BuildDialog: makes the line for the stake point
  virtual void UpdateCtrlStates();
  virtual void OnStakeoutModelChanged(int event, int arg);  // base: SME_Layout makes the lines anew
  virtual void OnCoordOrderChanged(int, int);
  virtual void OnHeightChanged(int event, int id);  // of the design height: GUI::CE_EditBegin, CE_EditEnd
  virtual void OnMessageLine(int, int);             // after new results. Base: the line below the page
  virtual void ShowStakeInfoLine(bool);

  // ---- Lines; null while the page has no such line

  virtual ABL::PointSelectionCtrlC* GetDmPointCtrl();
  ABL::PointSelectionCtrlC* GetPtIdCtrl();  // the same line
  void SetManPtId(bool);  // a line to type the stake point's id in place of it, from the next BuildDialog on
  GUI::ComboLineCtrlC* GetManPtIdCtrl() const;
  GUI::ComboLineCtrlC* GetDesignPointCodeCtrl() const;
  GUI::ComboLineCtrlC* GetHtCtrl();  // the design height

  // ---- Calls of the framework

  void OnDialogActivated() override;
  void RefreshControls() override;

 protected:
  void SetUp(int textAppId, StakeoutControllerC*, StakeoutModelC*);
  StakeoutModelC* GetStakeModel() const;
  virtual int GetTargetHeightLine() const;  // kind of the line for the reflector or antenna height
  virtual StringC GetStakeInfo() const;     // what the line below the page says. "": there is none
  GUI::ComboLineCtrlC* GetTargetHeightCtrl() const;
  GUI::ComboLineCtrlC* GetStoredIdCtrl() const;  // the id of the point to store

 private:
  template <class T>
  T* AddLine(std::unique_ptr<T>, int id, int token);
  void OnLineEvent(int event, int id);
  void AddResultLines();
  std::shared_ptr<struct StakeLinesS> m_lines;
  OBS::ObserverC m_onLine{this, &StakePageDialogC::OnLineEvent};
};

namespace TPS {
class TpsStakePageDialogC : public StakePageDialogC {
 public:
  // textAppId: whose catalogue has the captions; what it lacks comes from the host's stake-out.
  TpsStakePageDialogC(int textAppId, TpsStakeoutControllerC*, TpsStakeoutModelC*);

 protected:
  int GetTargetHeightLine() const override;
  StringC GetStakeInfo() const override;
};
}

namespace GPS {
class GpsStakePageDialogC : public StakePageDialogC {
 public:
  GpsStakePageDialogC(int textAppId, GpsStakeoutControllerC*, StoGpsStakeoutModelC*);
  GUI::ComboLineCtrlC* GetHaCtrl();  // the antenna height
  virtual void OnAntennaHeightChanged(int, int);

 protected:
  int GetTargetHeightLine() const override;
  StringC GetStakeInfo() const override;
};
}
}
