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
// What the editor of a point is for.
enum EditorModeT { EDITOR_New = 1, EDITOR_Edit = 2 };

// What happened to a point, for OnChanged. CHANGE_Chosen comes with ODM::NULL_ID when there is no choice any more.
enum PointChangeT { CHANGE_New = 0, CHANGE_Deleted = 1, CHANGE_Edited = 2, CHANGE_Chosen = 3, CHANGE_All = 4 };

// What an app tells of its points, so that the table, map, editor and import below can show and change them. Lives as
// long as the app's model.
class PointCatalogueI {
 public:
  virtual ~PointCatalogueI();
  // The job that holds them. The app keeps it open.
  virtual ODM::DbDatabaseC* GetDatabase() = 0;
  virtual StringC GetTitle();                                             // of table and map. Base: job, or filtered
  virtual StringC GetTableCaption();                                      // of the tab. Base: Points
  virtual std::unique_ptr<ABL::PointListIteratorC> CreateIterator() = 0;  // the filtered rows
  virtual ABL::DMPointFilterSettingC& GetFilter() = 0;
  virtual bool Reload() = 0;  // after another filter, or edits that OnChanged doesn't tell
  // Columns 0 id, 1 easting, 2 northing, 3 height; others are the app's. Column views in the user's order of
  // coordinates.
  virtual void DefineColumns(GUI::ListCtrlBaseC&) = 0;
  virtual bool FillRow(const ODM::DbTechnicalPointRefC&, GUI::ListRowC&) = 0;  // a value that is missing: text 5322
  // mode: EditorModeT. With a null point for a new one; the rows lead to the point before and behind.
  virtual std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const ODM::DbTechnicalPointRefC&,
                                                         ABL::PointListIteratorC*) = 0;
  virtual std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() = 0;
  virtual bool MayCreate() const;  // F2 makes a new point. Base true
  virtual bool MayChange() const;  // F4 is, and the editor lets id and place of a typed point change. Base true
  virtual StringC GetDeleteQuestion(const StringC& id) const = 0;
  // Inside the transaction: the app's records of the point. False: nothing is deleted.
  virtual bool OnDelete(const ODM::DbTechnicalPointRefC&);
  // what: PointChangeT. The app sends its own notices.
  virtual void OnChanged(int what, uint32_t id) = 0;

  // A page of the app on a key that the table leaves free: all but F1 to F4 and SHIFT+F5, and F2 without new points.
  struct KeyS {
    int key;  // GUI::FK5
    StringC text;
    // Offered while there are rows. OnChanged tells the current one as chosen before the page opens.
    bool needsRow;
    std::function<std::unique_ptr<GUI::ControllerC>()> open;  // null: nothing opens
    // Names the row to stand on; null keeps it. The rows are read again in any case.
    std::function<ODM::DbTechnicalPointRefC(GUI::ControllerC&, int result)> closed;
  };

  virtual std::vector<KeyS> GetKeys();  // base: none. Asked again whenever the rows may have changed
  // The page behind SHIFT+F5. Closed with EC_KEY_CONT the rows are read again. Base: null, the host's filter.
  virtual std::unique_ptr<GUI::ControllerC> CreateFilter();
};

// The rows of the table. shared: rows that a line has already.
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

// The dialog with the table.
class DataMngPointTableDlgC : public GUI::TableDialogC {
 public:
  explicit DataMngPointTableDlgC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  DataMngPointListCtrlC& GetList() const;
  ODM::DbTechnicalPointRefC GetPoint() const;  // of the current row
  bool SelectPoint(const ODM::DbTechnicalPointRefC&);
  void ReadAgain();  // the rows, keeping the current one when it is still there

 private:
  DataMngPointListCtrlC* m_list;
};

// The table with its keys, as a screen or as a page.
class DataMngPointTableControllerC : public GUI::ControllerC {
 public:
  explicit DataMngPointTableControllerC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  DataMngPointTableDlgC& GetTableDlg() const;
  // For the owner of the page: a screen that the table opened over it has closed. False: it was none of the table's.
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
  ODM::DbTechnicalPointRefC m_edited;  // to stand on after the return
  OBS::ObserverC m_onList;
};

// The points on a map.
class DataManagmentMapControllerC : public GUI::ControllerC {
 public:
  explicit DataManagmentMapControllerC(PointCatalogueI&);
  GSV::SelectionC* GetSelection() const;
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  GSV::GeospatialViewDialogC* m_map = nullptr;
};

// Table and map of an app's points, in step.
class DataMngPointTabbedControllerC : public GUI::TabbedControllerC {
 public:
  // shared: the list of the line that opens it.
  explicit DataMngPointTabbedControllerC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  bool UpdateTableSelectionFromMap();
  bool UpdateMapSelectionFromTable();
  DataMngPointTableDlgC* GetTableDlg() const;
  void TakeFromMap();  // leaves with the point that is selected there
  void OnInitController() override;
  void OnReturned() override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnControllerClosed(int result) override;

 private:
  PointCatalogueI& m_catalogue;
  DataMngPointTableControllerC* m_table;
  DataManagmentMapControllerC* m_map;
};
class SelectFixPointComboBoxC;

// A line that chooses one of these points; Enter opens the same table.
class SelectFixPointComboLineC : public GUI::ComboLineCtrlC {
 public:
  explicit SelectFixPointComboLineC(PointCatalogueI&);
  bool GetSelectedPoint(ODM::DbTechnicalPointRefC&) const;  // false: none is chosen
  bool SetSelectedPoint(const ODM::DbTechnicalPointRefC&);

 private:
  SelectFixPointComboBoxC* m_box;
};
}
