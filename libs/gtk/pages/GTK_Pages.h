#pragma once
#include "gtk/pages/GTK_ReferenceComboLine.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "map/MapCtrl.h"

namespace GTK {
// The lines of the model's job, perhaps also of the control data; the selected one is highlighted.
std::unique_ptr<GSV::GeospatialViewCtrlC> MakeMap(const GtkModelC&, bool withControlData);
// The page behind a reference line: its list and a map.
class GtkReferenceSelectionControllerC : public GUI::TabbedControllerC {
 public:
  GtkReferenceSelectionControllerC(GtkModelC*, GtkReferencesListIteratorC&, bool import);
  void SetUserFunctionKey(const StringC& text, std::function<void()> action);  // F4: builds the chosen line, then calls
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnListEvent(int event, int value);
  void OnMapEvent(int id, int type);
  void UpdateKeys();
  bool HasControlData() const;
  Ptr<GtkModelC> m_model;
  GtkReferencesListIteratorC& m_rows;
  bool m_isImport;
  StringC m_before;  // the row that was chosen when the page opened
  std::function<void()> m_userAction;
  GUI::ListDynCtrlC* m_list = nullptr;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  OBS::ObserverC m_listObserver{this, &GtkReferenceSelectionControllerC::OnListEvent};
  OBS::ObserverC m_mapObserver{this, &GtkReferenceSelectionControllerC::OnMapEvent};
};

// Takes a line from another job or from road files and stores it into the model's import job.
class GtkImportControllerC : public GUI::ControllerC {
 public:
  explicit GtkImportControllerC(GtkModelC* app);
  ~GtkImportControllerC() override;
  void OnInitController() override;
  void OnF1Pressed() override;
  const ODM::DbFeatureRefC& GetStored() const { return m_stored; }  // the last one; null: none
  const ImportChoiceS& GetChoice() const;

 private:
  class ImportPageC* m_page = nullptr;
  Ptr<GtkModelC> m_app, m_model;
  ODM::DbFeatureRefC m_stored;
  OBS::ObserverC m_modelObserver;
};
}
