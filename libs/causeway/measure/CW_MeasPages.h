#pragma once
#include "base/Std.h"
#include "causeway/lines/CW_InputLines.h"
#include "gui/StandardDialog.h"

// The pages of the measuring screen. They show the active set-out model and follow it.
namespace CW {
bool IsSlopeSetout(int setoutType);

class BaseMeasDialogC : public GUI::StandardDialogC {
 public:
  void RefreshControls() override;

 protected:
  explicit BaseMeasDialogC(int dialogId);
  // Null in, null out
  template <class LineT>
  LineT* AddLine(std::unique_ptr<LineT> line) {
    LineT* const added = AddCtrl(std::move(line));
    if (added) m_refresh.push_back([added] { added->RefreshControl(); });
    return added;
  }
  GUI::ComboLineCtrlC* AddHostLine(int kind);  // of the survey model; ABL::HostLineT
  virtual void UpdateControlStates();          // which lines there are now; base: nothing

 private:
  void OnRoadConfigChanged(int, int);
  std::vector<std::function<void()>> m_refresh;
  OBS::ObserverC m_configObserver{this, &BaseMeasDialogC::OnRoadConfigChanged};
};

// Point, target height, and what is staked: chainage, increment, height
class RoadGeneralMeasDialogC : public BaseMeasDialogC {
 public:
  static constexpr int ID = 20;
  RoadGeneralMeasDialogC();
  // A peg is staked: its chainage is given. Beside a catch point its height is, too
  void SetPegMode(bool isAtCatchPoint, bool isReference);

 protected:
  void UpdateControlStates() override;

 private:
  DefStaComboLineC* m_chainage = nullptr;
  DefStaIncComboLineC* m_increment = nullptr;
  RoadComboLineC *m_designHeight, *m_manualHeight, *m_catchPointHeight;
  bool m_isCatchPoint = false, m_isReference = false;
};

// Offsets of the stake
class RoadOffsetsMeasDialogC : public BaseMeasDialogC {
 public:
  static constexpr int ID = 21;
  RoadOffsetsMeasDialogC();

 protected:
  void UpdateControlStates() override;

 private:
  enum LineT {
    OL_PointId,
    OL_Chainage,
    OL_Apply,
    OL_Offset,
    OL_Height,
    OL_UseOffset,
    OL_Mirror,
    OL_UseAngle,
    OL_Angle,
    OL_Apply2nd,
    OL_Offset2nd,
    OL_Height2nd,
    OL_Count
  };
  static std::vector<LineT> GetLines(int setoutType);
  GUI::BaseCtrlC* CreateLine(LineT);
  void OnSetoutModelChanged(int item, int);
  std::array<GUI::BaseCtrlC*, OL_Count> m_lines{};
  OBS::ObserverC m_modelObserver{this, &RoadOffsetsMeasDialogC::OnSetoutModelChanged};
};

// The values that the user has chosen for this kind of set-out
class RoadInfoMeasDialogC : public BaseMeasDialogC {
 public:
  static constexpr int ID = 22;
  RoadInfoMeasDialogC();

 private:
  void BuildDisplay();
  GUI::ComboLineCtrlC* AddInfoLine(int item, unsigned applId);
  void OnChanged(int event, int);
  std::vector<GUI::ComboLineCtrlC*> m_lines;
  OBS::ObserverC m_observer{this, &RoadInfoMeasDialogC::OnChanged};
};
}
