#pragma once
#include "base/Std.h"
#include "stakeout/Controller.h"
#include "gui/TabbedDialog.h"
#include "gui/StandardDialog.h"
#include "screens/PointLines.h"

namespace STO {
class StakeoutDialogC : public GUI::TabbedDialogC { public:
  virtual void OnMapItemSelected(int, int);                 // forwards to OnGsvItemSelected
  virtual void UpdateMapSelection();                        // marks the stake point in the map; empty in SwiftMark
  virtual std::unique_ptr<GUI::StandardDialogC> CreateStakePage();   // once, from OnInitDialog
  virtual std::unique_ptr<GUI::StandardDialogC> CreateDisplayPage(); // only when the constructor's flag is true
  virtual void SetDialogTitle();                            // every activation; apps override or empty it
  // operations
  GSV::GeospatialViewCtrlC* GetGsvCtrl();  OBS::SubjectC* GetQuickCodeSubject();  GUI::ModelC* GetModel();  StakeoutControllerC* GetStakeController(); };
namespace TPS { class TpsStakeoutDialogC : public StakeoutDialogC { public: TpsStakeoutDialogC(TpsStakeoutControllerC*, TpsStakeoutModelC*, bool displayPage); }; }
namespace GPS { class GpsStakeoutDialogC : public StakeoutDialogC { public: GpsStakeoutDialogC(GpsStakeoutControllerC*, StoGpsStakeoutModelC*, bool displayPage); }; }
}

namespace STO {
class StakePageDialogC : public GUI::StandardDialogC { public:
  virtual void SelectPointId(const StringC&);  virtual void SelectPointRef(const ODM::DbTechnicalPointRefC&);  virtual void RefreshPointList();
  virtual ABL::PointSelectionCtrlC* GetDmPointCtrl();       // null with a manual id
  virtual bool IncrementPointId();                          // false at the end of the list; MarkFeed and MarkSeries wrap
  virtual void OnPointIdChanged(int event, int arg);        // the one way a new stake point enters: (1, 0)
  virtual void OnStakeoutModelChanged(int event, int arg);  // 5011: BuildDialog
  virtual void ShowStakeInfoLine(bool);  virtual void OnCoordOrderChanged(int, int);
  virtual void OnHeightChanged(int event, int id);          // 5 editing begins, 6 value taken
  virtual void BuildDialog();                               // at activation and on 5011; makes all controls anew
  virtual void ReplacePtIdControl();  virtual void OnMessageLine(int, int);  virtual bool DecrementPointId();  virtual void UpdateCtrlStates();
  // operations
  ABL::PointSelectionCtrlC* GetPtIdCtrl();  GUI::ComboLineCtrlC* GetHtCtrl();
  GUI::ComboLineCtrlC* GetManPtIdCtrl() const;  GUI::ComboLineCtrlC* GetDesignPointCodeCtrl() const;  // : SwiftMark supplies its own
  void SetManPtIdCtrl(GUI::ComboLineCtrlC*);  void SetDesignPointCodeCtrl(GUI::ComboLineCtrlC*);
  void SetManPtId(bool);  StakeoutControllerC* GetStakeController(); };
namespace TPS { class TpsStakePageDialogC : public StakePageDialogC { public: TpsStakePageDialogC(int textAppId, TpsStakeoutControllerC*, TpsStakeoutModelC*); }; }   // has the reflector height (control 421)
namespace GPS { class GpsStakePageDialogC : public StakePageDialogC { public: GpsStakePageDialogC(int textAppId, GpsStakeoutControllerC*, StoGpsStakeoutModelC*);
  GUI::ComboLineCtrlC* GetHaCtrl();  virtual void OnAntennaHeightChanged(int, int); }; }     // control 340
}
