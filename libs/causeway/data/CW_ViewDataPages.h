#pragma once
#include "base/Std.h"
#include "causeway/data/CW_ViewDataModel.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "gui/TableDialog.h"

// Pages over a ViewDataModelC. They follow it.
namespace CW {
// The chainage that is looked at, on the ground. One that comes several times is asked for; what the user doesn't
// settle leaves the former one.
class ViewChainageLineC : public GUI::ComboLineCtrlC {
 public:
  explicit ViewChainageLineC(ViewDataModelC&);
  void RefreshControl();
  bool FinishEdit() override;

 private:
  void OnCtrlChanged(int event, int);
  ViewDataModelC& m_model;
  bool m_isRefused = false;
  OBS::ObserverC m_inputObserver{this, &ViewChainageLineC::OnCtrlChanged};
};

// Easting, northing and height as lines of a page, in the order that the user has chosen. Unknown ones are empty
struct PlaceLinesS {
  GUI::ComboLineCtrlC *easting, *northing, *height;
  void Show(const GMP::Point3DC&) const;
};
PlaceLinesS AddPlaceLines(GUI::StandardDialogC&);

// One line of the section: its place, and its direction, radius and type in plan or (F5) in the profile
class ViewDataLineInfoDialogC : public GUI::StandardDialogC {
 public:
  explicit ViewDataLineInfoDialogC(ViewDataModelC&);
  void RefreshControls() override;
  void OnF5Pressed() override;

 private:
  void ShowCaptions();
  void OnLineChosen(int event, int);
  ViewDataModelC& m_model;
  bool m_showsPlan = true;
  GUI::ComboLineCtrlC *m_lineName, *m_tangent, *m_radius, *m_type, *m_offset;
  PlaceLinesS m_place;
  ViewChainageLineC* m_chainage;
  OBS::ObserverC m_modelObserver{[this](int, int) { RefreshControls(); }};
  OBS::ObserverC m_lineObserver{this, &ViewDataLineInfoDialogC::OnLineChosen};
};

// All lines of the section. The marked one is the selected one everywhere
class ViewDataLinesDialogC : public GUI::TableDialogC {
 public:
  explicit ViewDataLinesDialogC(ViewDataModelC&);
  void RefreshControls() override;

 private:
  void OnListChanged(int event, int);
  ViewDataModelC& m_model;
  GUI::ListMultiColCtrlC* m_list;
  OBS::ObserverC m_modelObserver{[this](int, int) { RefreshControls(); }};
  OBS::ObserverC m_listObserver{this, &ViewDataLinesDialogC::OnListChanged};
};

// For lines that only show something. Undefined, or an empty text: the line is empty
void ShowValue(GUI::ComboLineCtrlC&, const RCL::DoubleC&);
void ShowSegmentType(GUI::ComboLineCtrlC&, int elementType);

// The page that was in front when a screen closed: the next one opens on it, until the program ends
enum DataScreenT { SCR_View, SCR_Segment, SCR_Edit, SCR_Count };
int& GetLastPage(DataScreenT);
}
