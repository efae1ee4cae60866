#pragma once
#include "base/Std.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "app/Points.h"
#include "measure/IdGenerator.h"
#include "map/Selection.h"

namespace ABL {
class PointListCtrlBaseC : public GUI::ListDynCtrlC {
 public: enum { colName=0, colCode=1, colNorthing=2, colEasting=3, colElevation=4, col3DCQ=5, colClass=6, colTime=7, colDate=8 }; };
class PointListCtrlC : public PointListCtrlBaseC {
 public: PointListCtrlC(ODM::DbDatabaseC*, GUI::ListIteratorC*, class DMSettingsC*);  PointListCtrlC(ODM::DbDatabaseC*, const DMSettingsC&);
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;  GUI::ListIteratorC* GetIterator() override;  void SetMultiSelect(bool);  OBS::SubjectC& GetDataSubject(); };   // the job's own: (2, id) point stored, (3, id) removed
}

namespace ABL {
class DMSettingsC { public: DMSettingsC();  explicit DMSettingsC(int pages, int options=0);   // pages: 1 points, 2 lines and areas, 4 map; option 8: rows carry check marks
   DMPointFilterSettingC& GetFilter();  void SetFilter(const DMPointFilterSettingC&);
  bool GetSettingsMadeByAppl() const; };                       // true when built with arguments: the user's stored settings are then left alone
class DataManagementModelC : public GUI::ModelC {
 public: explicit DataManagementModelC(ODM::DbDatabaseC*);  ODM::DbDatabaseC* GetDatabase() const;  void SetDatabase(ODM::DbDatabaseC*);
  DMSettingsC* GetSettings();  GUI::ListIteratorC* GetListIterator();  void SetListIterator(std::unique_ptr<GUI::ListIteratorC>);
  ODM::DbTechnicalPointRefC GetSelectedPoint() const;  ODM::DbAbstractPointRefC GetAbstractPoint() const;  bool IsModified() const;  bool IsStored() const; };
class DataManagementControllerC : public GUI::TabbedControllerC {     // list page and map page of one job
 public: DataManagementControllerC(ODM::DbDatabaseC*, const DMSettingsC&, bool multi=false);
  DataManagementControllerC(ODM::DbDatabaseC*, std::unique_ptr<PointListIteratorC>);
  DataManagementModelC* GetModel();  GSV::SelectionC* GetMapSelection(); };

class DMPointNewModelC : public DataManagementModelC { public: using DataManagementModelC::DataManagementModelC;  PointIdModelC* GetPoint();  ODM::DbTechnicalPointRefC GetTechPointToOverwrite() const;  };
class DMPointNewControllerC : public GUI::TabbedControllerC {
 public: explicit DMPointNewControllerC(DMPointNewModelC* = nullptr);  void SetPosition(const SDI::PositionC&);  ODM::DbTechnicalPointRefC GetStoredPoint() const;
 protected:
  virtual int  ConfirmOverwrite(const StringC& pointName);     // the id exists: 1 choose another, 2 overwrite
  virtual void OnOverwritePoint();                             // before the old position is replaced; GetTechPointToOverwrite is set
  virtual void OnPointStored();                                // after the commit, before closing with 1
};
class DMPointEditModelC : public DataManagementModelC { public: using DataManagementModelC::DataManagementModelC;  void SetMode(int);   // 0 a point, 1 an averaged point
  void SetAverageHelper(AverageHelperC*);  void SetPoint(const ODM::DbTechnicalPointRefC&);  void SetPages(int mask); };   // 7 all three
class DMPointEditControllerC : public GUI::TabbedControllerC { public: explicit DMPointEditControllerC(DataManagementModelC*); };
class DMFilterModelC : public GUI::ModelC { public: explicit DMFilterModelC(ODM::DbDatabaseC*);  DMPointFilterSettingC* GetFilterSetting(); };
class DMFilterControllerC : public GUI::TabbedControllerC {    // edits a setting in place; closes with 1 when taken, 2 leaves it as it was
 public: explicit DMFilterControllerC(DMPointFilterSettingC*);  DMFilterControllerC(ODM::DbDatabaseC*, DMPointFilterSettingC* = nullptr); };
}
