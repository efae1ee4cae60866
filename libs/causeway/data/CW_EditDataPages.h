#pragma once
#include "base/Std.h"
#include "causeway/data/CW_EditData.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "gui/TableDialog.h"
#include "map/MapCtrl.h"

// Pages over an EditDataModelC. They follow it.
namespace CW {
// All lines of the layer, also those that are left out
class EditDataLayerDialogC : public GUI::TableDialogC {
 public:
  explicit EditDataLayerDialogC(EditDataModelC&);
  void RefreshControls() override;
  void OnF4Pressed() override;  // the marked line becomes the centreline
  void OnF5Pressed() override;  // is used, or left out
  void OnSHF4Pressed() override;
  void OnSHF5Pressed() override;

 private:
  void OfferCentreline();
  EditDataModelC& m_model;
  GUI::ListMultiColCtrlC* m_list;
  OBS::ObserverC m_modelObserver{[this](int, int) { RefreshControls(); }};
  OBS::ObserverC m_listObserver{[this](int, int) { OfferCentreline(); }};
};

// Where the centreline starts. F4 takes back what was changed earlier
class EditDataCentrelineDialogC : public GUI::StandardDialogC {
 public:
  EditDataCentrelineDialogC(EditDataModelC&, const StringC& centrelineCaption);
  void RefreshControls() override;
  void OnF4Pressed() override;

 private:
  void OnStartChanged(int event, int);
  EditDataModelC& m_model;
  GUI::ComboLineCtrlC *m_centreline, *m_start, *m_end;
  OBS::ObserverC m_modelObserver{[this](int, int) { RefreshControls(); }};
  OBS::ObserverC m_startObserver{this, &EditDataCentrelineDialogC::OnStartChanged};
};

// The lines in a map, those in use selected. A tap changes that
class EditDataMapDialogC : public GSV::GeospatialViewDialogC {
 public:
  explicit EditDataMapDialogC(EditDataModelC&);
  void RefreshControls() override;

 private:
  void OnSelection(int id, int type);
  EditDataModelC& m_model;
  OBS::ObserverC m_modelObserver{[this](int, int) { RefreshControls(); }};
  OBS::ObserverC m_selectionObserver{this, &EditDataMapDialogC::OnSelection};
};
}
