#pragma once
#include "app/AppSystemInfo.h"
#include "app/Points.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "map/Selection.h"
#include "measure/IdGenerator.h"

// ---- The list of points

namespace ABL {
// A table of what a job has.
class JobListCtrlC : public GUI::ListDynCtrlC {
 protected:
  void Follow(OBS::SubjectC& job);  // an app beneath may store by itself

 private:
  void DrawChanges(int, int);
  OBS::SubjectC m_changed;
  OBS::ObserverC m_onJob{[this](int event, int) {  // drawn when all have heard of it, the rows too
    if (event == 1) m_changed.Post(0);
  }};
  OBS::ObserverC m_onChanged{this, &JobListCtrlC::DrawChanges};
};

// The columns of a point list, by which rows are filled and read.
class PointListCtrlBaseC : public JobListCtrlC {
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

StringC GetClassText(int coordinateClass);  // as the column colClass shows it

// The points of a job as a table with three views: codes, coordinates, qualities. Coordinates are those of the local
// grid, in the user's units.
class PointListCtrlC : public PointListCtrlBaseC {
 public:
  // Shows the rows of an iterator that lives elsewhere. Settings may be null: no check marks.
  PointListCtrlC(ODM::DbDatabaseC*, GUI::ListIteratorC*, class DMSettingsC*);
  // With an iterator of its own, as the settings filter and sort.
  PointListCtrlC(ODM::DbDatabaseC*, const DMSettingsC&);
  void SetMultiSelect(bool);
  // The job's own: (2, id) a point was stored, (3, id) one was removed.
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

// ---- Data management: the points, lines and areas of a job

// What a data management shows.
class DMSettingsC {
 public:
  // As the user has left it: all pages, his order of the points, which is the same in all jobs.
  DMSettingsC();
  static void StoreOrder(const DMPointFilterSettingC&);
  // Of an app. pages: 1 points, 2 lines and areas, 4 map, or their sum. options: 8 gives each row a check mark.
  explicit DMSettingsC(int pages, int options = 0);

  // An app made them: what the user changes here is not kept as his own order.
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

// The job that is shown, its rows, and the point that a screen works on.
class DataManagementModelC : public GUI::ModelC {
 public:
  explicit DataManagementModelC(ODM::DbDatabaseC*);
  ODM::DbDatabaseC* GetDatabase() const;
  // The rows are made anew for it.
  void SetDatabase(ODM::DbDatabaseC*);
  DMSettingsC* GetSettings();

  // Made when it is first asked for: the job's points, as the settings filter and sort.
  GUI::ListIteratorC* GetListIterator();
  void SetListIterator(std::unique_ptr<GUI::ListIteratorC>);

  // The one that was set, else the row on which the iterator stands.
  ODM::DbTechnicalPointRefC GetSelectedPoint() const;
  void SetSelectedPoint(const ODM::DbTechnicalPointRefC&);
  ODM::DbAbstractPointRefC GetAbstractPoint() const;

  // What a screen did with the point before it closed.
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

// Shows the points, lines and map of a job, and lets the user choose, make, edit and delete points.
//
// F1 takes the current row and closes with EC_KEY_CONT; a derived class that doesn't want it says so in ConfirmClose.
// The title is set in OnInitController: who wants another one sets it later.
class DataManagementControllerC : public GUI::TabbedControllerC {
 public:
  // multi: the user may choose several points.
  DataManagementControllerC(ODM::DbDatabaseC*, const DMSettingsC&, bool multi = false);
  // Points and map alone, with the rows of the iterator.
  DataManagementControllerC(ODM::DbDatabaseC*, std::unique_ptr<PointListIteratorC>);
  DataManagementModelC* GetModel();
  GSV::SelectionC* GetMapSelection();

  void OnInitController() override;
  void OnShown() override;  // closes when it lists the measuring or the data job and that is another one now
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;    // takes the point
  void OnF2Pressed() override;    // makes one
  void OnF3Pressed() override;    // edits it
  void OnF4Pressed() override;    // deletes it, after a question
  void OnSHF5Pressed() override;  // filters the points

 private:
  void OnListEvent(int event, int value);
  void OnMapEvent(int id, int type);
  void SelectRowInMap();
  void RefreshList(bool reload);
  bool m_multi = false, m_isBuilt = false;
  const AppSystemInfoC::JobModeT m_role;  // of its job
  PointListCtrlC* m_list = nullptr;
  OBS::ObserverC m_listObserver{this, &DataManagementControllerC::OnListEvent},
      m_mapObserver{this, &DataManagementControllerC::OnMapEvent}, m_mapShown{[this](int, int) { SelectRowInMap(); }};
};

// ---- One point
//
// The first page of both screens is a GUI::StandardDialogC. Apps put lines of their own behind the line of the 3D
// quality (caption 5453), of which another one always follows, or at the end. The id stands in the line with caption
// 5457. A controller that was built without a model gets it by SetModel before OnInitController.

class DMPointNewModelC : public DataManagementModelC {
 public:
  using DataManagementModelC::DataManagementModelC;
  // Its id is proposed; without one the next free id of the job.
  PointIdModelC* GetPoint();
  // The point of that id and class which the user has agreed to replace. Null: none.
  ODM::DbTechnicalPointRefC GetTechPointToOverwrite() const;

 private:
  friend class DMPointNewControllerC;
  Ptr<PointIdModelC> m_id;
  ODM::DbTechnicalPointRefC m_toOverwrite;
};

// Makes a point from typed coordinates. Closes with EC_KEY_CONT when it is stored.
class DMPointNewControllerC : public GUI::TabbedControllerC {
 public:
  explicit DMPointNewControllerC(DMPointNewModelC* = nullptr);
  // Proposed to the user. What he leaves as it is keeps its quality and class.
  void SetPosition(const SDI::PositionC&);
  ODM::DbTechnicalPointRefC GetStoredPoint() const;

  void OnInitController() override;
  void OnF1Pressed() override;

 protected:
  // A point of this name and class exists. 1: the user takes another id, 2: it is overwritten.
  virtual int ConfirmOverwrite(const StringC& pointName);
  // Before the old position is replaced; GetTechPointToOverwrite is set.
  virtual void OnOverwritePoint();
  // In the write of the point: the app's records. False: nothing is stored, and the user is told. Base: true.
  virtual bool WriteRecords(const ODM::DbTechnicalPointRefC&);
  // After the commit, before the screen closes.
  virtual void OnPointStored();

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
  // 0: a point. 1: an averaged point, whose coordinates follow from its measurements.
  int GetMode() const;
  void SetMode(int);
  // Computes the average; null: one of the screen's own. Not owned.
  AverageHelperC* GetAverageHelper() const;
  void SetAverageHelper(AverageHelperC*);
  // 7: all pages. Without bit 2 the page with the measurements of an average is left out.
  int GetPages() const;
  void SetPages(int mask);

 private:
  int m_mode = 0, m_pages = 7;
  AverageHelperC* m_average = nullptr;
};

// Edits id, coordinates and code of the model's selected point; the coordinates of a measured one stay as they are. An
// averaged point has a second page: its measurements with a mark each. The average is computed anew with every mark.
class DMPointEditControllerC : public GUI::TabbedControllerC {
 public:
  // With a plain model the point itself says whether it is an average.
  explicit DMPointEditControllerC(DataManagementModelC*);
  ~DMPointEditControllerC() override;
  void OnInitController() override;
  void OnReturned() override;  // the point may be another one now, or gone
  void OnF1Pressed() override;

 private:
  class PointPageC* m_page = nullptr;
  class MeasurementsPageC* m_measurements = nullptr;
};

// ---- The filter of the points

// The active filter of a job, to look at and to change.
class DMFilterModelC : public GUI::ModelC {
 public:
  explicit DMFilterModelC(ODM::DbDatabaseC*);
  DMPointFilterSettingC* GetFilterSetting();
  // Makes the setting the job's active filter. Lists and maps hear of it.
  bool Store();

 private:
  Ptr<ODM::DbDatabaseC> m_database;
  DMPointFilterSettingC m_filter;
};

StringC GetFilteredTitle();  // of a list from which a filter keeps points away

// Lets the user change a filter. Closes with EC_KEY_CONT when he takes it; else it stays as it was.
class DMFilterControllerC : public GUI::TabbedControllerC {
 public:
  // Edits the setting in place. Without a job it is about points of the measuring job.
  explicit DMFilterControllerC(DMPointFilterSettingC*);
  // Without a setting: the job's active filter, which is stored when it is taken.
  DMFilterControllerC(ODM::DbDatabaseC*, DMPointFilterSettingC* = nullptr);
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  Ptr<ODM::DbDatabaseC> m_job;
  DMPointFilterSettingC* m_setting = nullptr;
  Ptr<DMFilterModelC> m_jobFilter;
  class FilterPageC* m_page = nullptr;
};
}
