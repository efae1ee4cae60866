#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "gui/TableDialog.h"
#include "map/MapCtrl.h"
#include "screens/DataManagement.h"

namespace ABLEx {
enum EditorModeT { EDITOR_New = 1, EDITOR_Edit = 2 };

// What happened to a point: OnChanged of the catalogue.
enum PointChangeT { CHANGE_New = 0, CHANGE_Deleted = 1, CHANGE_Edited = 2, CHANGE_Chosen = 3, CHANGE_All = 4 };

// what an app tells of its points; lives as long as the app's model
class PointCatalogueI {
 public:
  virtual ~PointCatalogueI();
  // held open by the app's own JobHelperC. Piles: data job when one is chosen, else measuring job
  virtual ODM::DbDatabaseC* GetDatabase() = 0;
  virtual std::unique_ptr<ABL::PointListIteratorC> CreateIterator() = 0;  // the filtered rows
  // after another filter or job
  virtual ABL::DMPointFilterSettingC& GetFilter() = 0;
  virtual bool Reload() = 0;
  // PC_Id 0, PC_Easting 1, PC_Northing 2, PC_Height 3; others the app's. Views in the user's coordinate
  // order
  virtual void DefineColumns(GUI::ListCtrlBaseC&) = 0;
  virtual bool FillRow(const ODM::DbTechnicalPointRefC&, GUI::ListRowC&) = 0;  // no value: text 5322
  // 1 new, 2 edit
  virtual std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const ODM::DbTechnicalPointRefC&,
                                                         ABL::PointListIteratorC*) = 0;
  virtual std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() = 0;
  // base true. Mining: the supervisor's restrictions, for editing AND deleting
  virtual bool MayCreate() const;
  virtual bool MayChange() const;
  virtual StringC GetDeleteQuestion(const StringC& id) const = 0;
  virtual bool OnDelete(const ODM::DbTechnicalPointRefC&);  // inside the guard: the app's records of the point
  // 0 new, 1 deleted, 2 changed, 3 chosen, 4 all read again: the app sends its own notices
  virtual void OnChanged(int what, uint32_t id) = 0;

  // A page of the app on a key that the table leaves free: all but F1 to F4 and SHIFT+F5.
  struct KeyS {
    int key;  // GUI::FK5
    StringC text;
    bool needsRow;  // offered while there are rows; OnChanged tells the current one as chosen before the page opens
    std::function<std::unique_ptr<GUI::ControllerC>()> open;  // null: nothing opens
    // Names the row to stand on; null keeps it. The rows are read again in any case.
    std::function<ODM::DbTechnicalPointRefC(GUI::ControllerC&, int result)> closed;
  };

  virtual std::vector<KeyS> GetKeys();  // base: none. Asked again whenever the rows may have changed
  // The page behind SHIFT+F5. Closed with EC_KEY_CONT the rows are read again. Base: null, the host's filter.
  virtual std::unique_ptr<GUI::ControllerC> CreateFilter();
};
}

namespace ABLEx {
class DataMngPointListCtrlC : public ABL::PointListCtrlBaseC {
 public:
  explicit DataMngPointListCtrlC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;
  GUI::ListIteratorC* GetIterator() override;
  void InitIterator(GUI::ListIteratorC*) override;
  ABL::PointListIteratorC& GetPoints() const;

 private:
  PointCatalogueI& m_catalogue;
  std::unique_ptr<ABL::PointListIteratorC> m_own;
  ABL::PointListIteratorC* m_points;
};

class DataMngPointTableDlgC : public GUI::TableDialogC {
 public:
  explicit DataMngPointTableDlgC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  // the current row
  DataMngPointListCtrlC& GetList() const;
  ODM::DbTechnicalPointRefC GetPoint() const;
  bool SelectPoint(const ODM::DbTechnicalPointRefC&);
  void ReadAgain();  // the rows, keeping the current one when it is still there

 private:
  DataMngPointListCtrlC* m_list;
};

class DataMngPointTableControllerC : public GUI::ControllerC {
 public:
  explicit DataMngPointTableControllerC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  // of a sub-controller that stands on the owner; false: none of the table's
  DataMngPointTableDlgC& GetTableDlg() const;
  bool TakeResult(int id, int result);
  void OnInitController() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;
  void OnSHF1Pressed() override;
  void OnSHF2Pressed() override;
  void OnSHF3Pressed() override;
  void OnSHF4Pressed() override;
  void OnSHF5Pressed() override;
  void OnSHF6Pressed() override;

 private:
  GUI::ControllerC& GetScreen();
  void Open(int id, std::unique_ptr<GUI::ControllerC>);
  void OpenPageOfApp(int key);
  void Refresh();
  void LayOutKeys();
  PointCatalogueI& m_catalogue;
  DataMngPointTableDlgC* m_dialog;
  std::vector<PointCatalogueI::KeyS> m_keys;
  OBS::ObserverC m_onList;
};

class DataManagmentMapControllerC : public GUI::ControllerC {
 public:
  explicit DataManagmentMapControllerC(PointCatalogueI&);
  GSV::SelectionC* GetSelection() const;

 private:
  GSV::GeospatialViewDialogC* m_map = nullptr;
};

// pages 0 table (5263), 1 map (4030); title: name of the job
class DataMngPointTabbedControllerC : public GUI::TabbedControllerC {
 public:
  // shared: opened from a selection line
  explicit DataMngPointTabbedControllerC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  bool UpdateTableSelectionFromMap();
  bool UpdateMapSelectionFromTable();
  DataMngPointTableDlgC* GetTableDlg() const;
  void OnInitController() override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnControllerClosed(int result) override;

 private:
  PointCatalogueI& m_catalogue;
  DataMngPointTableControllerC* m_table;
  DataManagmentMapControllerC* m_map;
};
class SelectFixPointComboBoxC;

// choice of one point (its input: SelectFixPointComboBoxC); Enter opens the same table
class SelectFixPointComboLineC : public GUI::ComboLineCtrlC {
 public:
  explicit SelectFixPointComboLineC(PointCatalogueI&);
  // false: nothing selected. Also GetSelectedPileId, SetSelectedPointRef
  bool GetSelectedPoint(ODM::DbTechnicalPointRefC&) const;
  bool SetSelectedPoint(const ODM::DbTechnicalPointRefC&);

 private:
  SelectFixPointComboBoxC* m_box;
};
}
