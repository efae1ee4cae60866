#pragma once
#include "gui/TabbedController.h"
#include "map/MapCtrl.h"
#include "model/GVM_Model.h"
#include "screens/PointLines.h"

namespace GVM {
class DefineRefLineInputDlgC;

// The two points of the reference line, chosen in lines or in the map. Confirming builds the line and keeps its
// definition.
class DefineRefLineControllerC : public GUI::TabbedControllerC {
 public:
  explicit DefineRefLineControllerC(GroveMarkModelC*);
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  GroveMarkModelC& m_model;
  DefineRefLineInputDlgC* m_input = nullptr;
};

class DefineRefLineInputDlgC : public GUI::StandardDialogC {
 public:
  explicit DefineRefLineInputDlgC(GroveMarkModelC&);
  void RefreshControls() override;
  void OnChildFocusGot(int ctrlId) override;
  bool HasUnknownPoint();  // an id was typed that no point has: its line gets the focus

 private:
  void OnValueChanged(int event, int ctrlId);
  void OnRefLineChanged(int event, int index);

  ReferenceLineC& m_refLine;
  std::array<ABL::PointSelectionCtrlC*, 2> m_points{};
  OBS::ObserverC m_onValue{this, &DefineRefLineInputDlgC::OnValueChanged};
  OBS::ObserverC m_onRefLine{this, &DefineRefLineInputDlgC::OnRefLineChanged};
};

class DefineRefLineViewDialogC : public GSV::GeospatialViewDialogC {
 public:
  explicit DefineRefLineViewDialogC(GroveMarkModelC&);
  void OnShow() override;

 private:
  void OnMapSelectionChanged(int id, int type);
  void SelectPoints();
  void Redraw();

  ReferenceLineC& m_refLine;
  ODM::DbTechnicalPointRefC m_tapped;  // the last one: a second tap there is one too many
  OBS::ObserverC m_onSelection{this, &DefineRefLineViewDialogC::OnMapSelectionChanged};
};
}
