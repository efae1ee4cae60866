#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "map/Selection.h"
#include "measure/IdGenerator.h"

namespace ABL {
class PointListCtrlBaseC : public GUI::ListDynCtrlC {
 public:
  enum {
    colName = 0,
    colCode = 1,
    colNorthing = 2,
    colEasting = 3,
    colElevation = 4,
    col3DCQ = 5,
    colClass = 6,
    colTime = 7,
    colDate = 8
  };
};

class PointListCtrlC : public PointListCtrlBaseC {
 public:
  PointListCtrlC(ODM::DbDatabaseC*, GUI::ListIteratorC*, class DMSettingsC*);
  PointListCtrlC(ODM::DbDatabaseC*, const DMSettingsC&);
  void SetMultiSelect(bool);
  // the job's own: (2, id) point stored, (3, id) removed
  OBS::SubjectC& GetDataSubject();
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;
  GUI::ListIteratorC* GetIterator() override;
  void InitIterator(GUI::ListIteratorC*) override;

 private:
  void AddColumns();
  Ptr<ODM::DbDatabaseC> m_database;
  std::unique_ptr<PointListIteratorC> m_ownPoints;
  GUI::ListIteratorC* m_points = nullptr;
  OBS::SubjectC m_noData;
};
}

namespace ABL {
// pages: 1 points, 2 lines and areas, 4 map; option 8: rows carry check marks
class DMSettingsC {
 public:
  DMSettingsC();
  explicit DMSettingsC(int pages, int options = 0);
  // true when built with arguments: the user's stored settings are then left alone
  bool GetSettingsMadeByAppl() const;
  DMPointFilterSettingC& GetFilter();
  const DMPointFilterSettingC& GetFilter() const;
  void SetFilter(const DMPointFilterSettingC&);
  bool HasPage(int page) const;
  bool HasCheckMarks() const;

 private:
  int m_pages = 7, m_options = 0;
  bool m_madeByApp = false;
  DMPointFilterSettingC m_filter;
};

class DataManagementModelC : public GUI::ModelC {
 public:
  explicit DataManagementModelC(ODM::DbDatabaseC*);
  ODM::DbDatabaseC* GetDatabase() const;
  void SetDatabase(ODM::DbDatabaseC*);
  DMSettingsC* GetSettings();
  // made on first use: the job's points by the settings
  GUI::ListIteratorC* GetListIterator();
  void SetListIterator(std::unique_ptr<GUI::ListIteratorC>);
  ODM::DbTechnicalPointRefC GetSelectedPoint() const;
  void SetSelectedPoint(const ODM::DbTechnicalPointRefC&);  // instead of the row that the iterator stands on
  ODM::DbAbstractPointRefC GetAbstractPoint() const;
  bool IsModified() const;
  void SetModified(bool);
  bool IsStored() const;
  void SetStored(bool);

 private:
  Ptr<ODM::DbDatabaseC> m_database;
  DMSettingsC m_settings;
  std::unique_ptr<GUI::ListIteratorC> m_rows;
  ODM::DbTechnicalPointRefC m_point;
  bool m_modified = false, m_stored = false;
};

// list page and map page of one job
class DataManagementControllerC : public GUI::TabbedControllerC {
 public:
  DataManagementControllerC(ODM::DbDatabaseC*, const DMSettingsC&, bool multi = false);
  DataManagementControllerC(ODM::DbDatabaseC*, std::unique_ptr<PointListIteratorC>);
  DataManagementModelC* GetModel();
  GSV::SelectionC* GetMapSelection();
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF5Pressed() override;

 private:
  void OnListEvent(int event, int value);
  void OnMapEvent(int id, int type);
  void SelectRowInMap();
  void RefreshList(bool reload);
  bool m_multi = false, m_isBuilt = false;
  PointListCtrlC* m_list = nullptr;
  OBS::ObserverC m_listObserver{this, &DataManagementControllerC::OnListEvent},
      m_mapObserver{this, &DataManagementControllerC::OnMapEvent}, m_mapShown{[this](int, int) { SelectRowInMap(); }};
};

class DMPointNewModelC : public DataManagementModelC {
 public:
  using DataManagementModelC::DataManagementModelC;
  PointIdModelC* GetPoint();
  ODM::DbTechnicalPointRefC GetTechPointToOverwrite() const;

 private:
  friend class DMPointNewControllerC;
  Ptr<PointIdModelC> m_id;
  ODM::DbTechnicalPointRefC m_toOverwrite;
};

class DMPointNewControllerC : public GUI::TabbedControllerC {
 public:
  explicit DMPointNewControllerC(DMPointNewModelC* = nullptr);
  void SetPosition(const SDI::PositionC&);
  ODM::DbTechnicalPointRefC GetStoredPoint() const;
  void OnInitController() override;
  void OnF1Pressed() override;

 protected:
  virtual int ConfirmOverwrite(const StringC& pointName);  // the id exists: 1 choose another, 2 overwrite
  virtual void OnOverwritePoint();  // before the old position is replaced; GetTechPointToOverwrite is set
  virtual void OnPointStored();     // after the commit, before closing with 1

 private:
  DMPointNewModelC* GetPointModel() const;
  bool Store();
  SDI::PositionC m_position;
  class PointPageC* m_page = nullptr;
  ODM::DbTechnicalPointRefC m_stored;
  std::unique_ptr<IdGeneratorC> m_ids;
};

class DMPointEditModelC : public DataManagementModelC {
 public:
  using DataManagementModelC::DataManagementModelC;
  void SetPoint(const ODM::DbTechnicalPointRefC&);
  // 0 a point, 1 an averaged point
  int GetMode() const;
  void SetMode(int);
  AverageHelperC* GetAverageHelper() const;
  void SetAverageHelper(AverageHelperC*);
  // 7 all; without bit 2 the measurements of an average are left out
  int GetPages() const;
  void SetPages(int mask);

 private:
  int m_mode = 0, m_pages = 7;
  AverageHelperC* m_average = nullptr;
};

class DMPointEditControllerC : public GUI::TabbedControllerC {
 public:
  explicit DMPointEditControllerC(DataManagementModelC*);
  ~DMPointEditControllerC() override;
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  class PointPageC* m_page = nullptr;
  class MeasurementsPageC* m_measurements = nullptr;
};

class DMFilterModelC : public GUI::ModelC {
 public:
  explicit DMFilterModelC(ODM::DbDatabaseC*);
  ODM::DbDatabaseC* GetDatabase() const;
  DMPointFilterSettingC* GetFilterSetting();
  // makes it the job's active filter and tells lists and maps
  bool Store();

 private:
  Ptr<ODM::DbDatabaseC> m_database;
  DMPointFilterSettingC m_filter;
};

// edits a setting in place; closes with 1 when taken, 2 leaves it as it was
class DMFilterControllerC : public GUI::TabbedControllerC {
 public:
  // without a setting: the job's active filter
  explicit DMFilterControllerC(DMPointFilterSettingC*);
  DMFilterControllerC(ODM::DbDatabaseC*, DMPointFilterSettingC* = nullptr);
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  DMPointFilterSettingC* m_setting = nullptr;
  Ptr<DMFilterModelC> m_jobFilter;
  class FilterPageC* m_page = nullptr;
};
}
