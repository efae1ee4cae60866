#pragma once
#include "base/Std.h"
#include "app/Points.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "gui/TableDialog.h"
#include "gui/ComboLine.h"
#include "screens/DataManagement.h"
#include "map/MapCtrl.h"

namespace ABLEx {
class PointCatalogueI {                 // what an app tells of its points; lives as long as the app's model
 public: virtual ~PointCatalogueI();
  virtual ODM::DbDatabaseC* GetDatabase() = 0;                             // held open by the app's own JobHelperC. Piles: data job when one is chosen, else measuring job
  virtual std::unique_ptr<ABL::PointListIteratorC> CreateIterator() = 0;   // the filtered rows
  virtual ABL::DMPointFilterSettingC& GetFilter() = 0;  virtual bool Reload() = 0;       // after another filter or job
  virtual void DefineColumns(GUI::ListCtrlBaseC&) = 0;                     // PC_Id 0, PC_Easting 1, PC_Northing 2, PC_Height 3; others the app's. Views in the user's coordinate order
  virtual bool FillRow(const ODM::DbTechnicalPointRefC&, GUI::ListRowC&) = 0;            // no value: text 5322
  virtual std::unique_ptr<GUI::ControllerC> CreateEditor(int mode, const ODM::DbTechnicalPointRefC&, ABL::PointListIteratorC*) = 0;   // 1 new, 2 edit
  virtual std::unique_ptr<GSV::GeospatialViewDialogC> CreateMap() = 0;
  virtual bool MayCreate() const, MayChange() const;                       // base true. Mining: the supervisor's restrictions, for editing AND deleting
  virtual StringC GetDeleteQuestion(const StringC& id) const = 0;
  virtual bool OnDelete(const ODM::DbTechnicalPointRefC&);                 // inside the guard: the app's records of the point
  virtual void OnChanged(int what, uint32_t id) = 0;                       // 0 new, 1 deleted, 2 changed, 3 chosen, 4 all read again: the app sends its own notices
};
}

namespace ABLEx {
class DataMngPointListCtrlC : public ABL::PointListCtrlBaseC { public: explicit DataMngPointListCtrlC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;  GUI::ListIteratorC* GetIterator() override;  void InitIterator(GUI::ListIteratorC*) override;
  ABL::PointListIteratorC& GetPoints() const;
 private: PointCatalogueI& m_catalogue;  std::unique_ptr<ABL::PointListIteratorC> m_own;  ABL::PointListIteratorC* m_points; };
class DataMngPointTableDlgC : public GUI::TableDialogC { public: explicit DataMngPointTableDlgC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  DataMngPointListCtrlC& GetList() const;  ODM::DbTechnicalPointRefC GetPoint() const;  bool SelectPoint(const ODM::DbTechnicalPointRefC&);     // the current row
  void ReadAgain();                            // the rows, keeping the current one when it is still there
 private: DataMngPointListCtrlC* m_list; };
class DataMngPointTableControllerC : public GUI::ControllerC { public: explicit DataMngPointTableControllerC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);
  DataMngPointTableDlgC& GetTableDlg() const;  bool TakeResult(int id, int result);        // of a sub-controller that stands on the owner; false: none of the table's
  void OnInitController() override;  void OnReturned() override;  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;  void OnF2Pressed() override;  void OnF3Pressed() override;  void OnF4Pressed() override;  void OnSHF5Pressed() override;
 private:
  GUI::ControllerC& GetScreen();  void Open(int id, std::unique_ptr<GUI::ControllerC>);  void Refresh();  void LayOutKeys();
  PointCatalogueI& m_catalogue;  DataMngPointTableDlgC* m_dialog;  OBS::ObserverC m_onList; };
class DataManagmentMapControllerC : public GUI::ControllerC { public: explicit DataManagmentMapControllerC(PointCatalogueI&);  GSV::SelectionC* GetSelection() const;
 private: GSV::GeospatialViewDialogC* m_map = nullptr; };
class DataMngPointTabbedControllerC : public GUI::TabbedControllerC {      // pages 0 table (5263), 1 map (4030); title: name of the job
 public: explicit DataMngPointTabbedControllerC(PointCatalogueI&, ABL::PointListIteratorC* shared = nullptr);   // shared: opened from a selection line
  bool UpdateTableSelectionFromMap();  bool UpdateMapSelectionFromTable();  DataMngPointTableDlgC* GetTableDlg() const;
  void OnInitController() override;  void OnTabChange(int newPage, int oldPage) override;  void OnActiveControllerClosed(int id, int result) override;  void OnControllerClosed(int result) override;
 private: PointCatalogueI& m_catalogue;  DataMngPointTableControllerC* m_table;  DataManagmentMapControllerC* m_map; };
class SelectFixPointComboBoxC;
class SelectFixPointComboLineC : public GUI::ComboLineCtrlC {              // choice of one point (its input: SelectFixPointComboBoxC); Enter opens the same table
 public: explicit SelectFixPointComboLineC(PointCatalogueI&);
  bool GetSelectedPoint(ODM::DbTechnicalPointRefC&) const;  bool SetSelectedPoint(const ODM::DbTechnicalPointRefC&);     // false: nothing selected. Also GetSelectedPileId, SetSelectedPointRef
 private: SelectFixPointComboBoxC* m_box; };
}
