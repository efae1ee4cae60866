#pragma once
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "design/Nearest.h"
#include "gui/Model.h"
#include "job/KeptPoint.h"
#include "model/HYB_AppConfigModel.h"
#include "model/HYB_Column.h"

namespace HYB {
// What the user can do; the numbers are kept with his last choice.
enum TaskT {
  CM_MeasureColumns = 1,
  CM_ColumnPositionAtBase,
  CM_ColumnLevelAtBase,
  CM_ColumnSpacing,
  CM_ColumnAlignmentGenerally,
  CM_ColumnAlignmentPerimeter,
  CM_BuildingLength,
  CM_ColumnInclinationGenerallyE,
  CM_ColumnInclinationPortalFrame,
  CM_StakeBolts,
  CM_DistToPlane
};

// Which columns a line offers.
enum SourceT {
  SRC_Stored,    // measured columns
  SRC_Measured,  // the same, and points that were measured for a check
  SRC_Design,
  SRC_DesignAndMeasured,
  SRC_Single  // every measured point as a column, then those of SRC_DesignAndMeasured
};

// What all screens share: the jobs, their columns, and the inputs and results of the check that runs. Its subject tells
// ME_Columns.
class AppModel : public GUI::GModelC {
 public:
  enum ItemT {
    MI_Task = 3,
    MI_UseDesignLine = 5,
    MI_LineName,
    MI_ColumnName1,
    MI_ColumnName2,
    MI_ColumnName3,
    MI_Delta1,
    MI_Delta2,
    MI_Delta3,
    MI_Delta4,
    MI_Easting,
    MI_Northing,
    MI_Height,
    MI_Tolerance1,
    MI_Tolerance2,
    MI_DesignHeight,
    MI_Tolerance3,
    // Of the measured point on line or plane; the point itself stays in MI_Easting to MI_Height.
    MI_FootEasting,
    MI_FootNorthing,
    MI_FootHeight,
    MI_DesignLine,  // ODM::FeatureNoteS of the one in MI_LineName
    MI_Point1,      // ODM::KeptPointC of the column in MI_ColumnName1
    MI_Point2,
    MI_Point3
  };
  enum EventT { ME_Columns = 3001 };  // the lists are others now: find what was chosen again, by its point

  explicit AppModel(Ptr<AppConfigModel>);
  AppConfigModel& GetConfigModel() const { return *m_config; }

  // ---- Items

  TaskT GetTask() const;
  double GetNumber(int item) const;  // NaN: empty
  void SetNumber(int item, double);  // NaN empties it
  StringC GetText(int item) const;   // of an item, "" when it is empty
  bool IsDesignLineUsed() const;
  void SetResultsEmpty(const std::vector<int>& butFor = {});  // all numbers but these

  // ---- Jobs

  bool PrepareJobs();  // for another task
  // Opens the jobs as the user has chosen them, and reads all columns. Each page does so when it is in front again, and
  // whoever has changed some. What the check works on is found again.
  // Nothing is done while neither has changed.
  bool ReadJobs();
  ODM::DbDatabaseC* GetMeasJob() const { return m_measJob.GetDatabase(); }
  ODM::DbDatabaseC* GetDataJob() const { return m_dataJob.GetDatabase(); }  // the measuring job when there is no other
  StringC GetDataJobName() const { return m_dataJob.GetJobName(); }
  ODM::DbDatabaseC* GetJobOf(const Column&) const;

  // ---- Columns, by name

  const ColumnsT& GetMeasuredColumns() const { return m_measured; }
  // The object stays; its rows are others after ME_Columns.
  const ColumnsT& GetColumns(SourceT);
  ColumnsT LoadColsSingle() const;  // the measuring job's points, each as a column
  // Known points of the design that are no columns, because only those with a code are. Maps hide them.
  const std::vector<uint32_t>& GetOtherDesignPoints() const { return m_others; }

  // The design point nearest in plan within 1 m; null: none. Measured and stored columns are matched alike. Where the
  // storeys of a column have a point each, that of the storey counts.
  ODM::DbTechnicalPointRefC FindDesignPoint(const Point&) const;
  // Finds the design point of a column and computes it. False: no centre.
  bool MatchAndCalculate(Column&, const Point* next = nullptr) const;

  // Its points in the job, in the caller's write, except what other columns use. False: one has to stay.
  bool DeletePoints(const Column&, const Column::PointsT&) const;
  bool DeleteColumn(const ColumnPtrT&);  // with all its points, or not at all. False: the user knows why
  ColumnPtrT TakePoint(const ODM::DbTechnicalPointRefC&);  // a point measured for a check, which can be chosen there

  // ---- The check that runs

  ColumnsT TaskColumns;                      // what is chosen, in its order
  ColumnPtrT GetTaskColumn(size_t n) const;  // from 1; never null, an empty column when there is none
  void SetTaskColumns(const ColumnsT&);      // and what they are into the items
  // The one that settings remember; of another design that of its name. Null: it is gone.
  ColumnPtrT FindKept(SourceT, const StringC& note, const StringC& name);

 private:
  bool ReadDesign(), ReadMeasured();
  void FindTaskColumns();  // in new lists
  void FillColumns(SourceT);
  ODM::DbCodeDescriptorRefC FindCode() const;  // that columns have in the design; null: all points are columns
  const Ptr<AppConfigModel> m_config;
  ABL::JobHelperC m_measJob, m_dataJob;
  bool m_isStale = true;  // since the jobs were read
  OBS::ObserverC m_onJobs{[this](int, int) { m_isStale = true; }};
  std::vector<ODM::KeptPointC> m_points;  // measured for a check
  ColumnsT m_measured, m_design, m_singles;
  struct OfferS {
    ColumnsT columns;
    bool isStale = true;
  };
  std::array<OfferS, SRC_Single + 1> m_offers;
  std::vector<uint32_t> m_others;
  std::vector<uint32_t> m_places;  // of m_design, in the order of the index
  std::optional<QTN::BoxIndexC> m_designIndex;
};

// Where a column stands in lists and on maps: which job, and the id of its point there. It outlives new lists.
StringC GetUniqueText(const AppModel&, const Column&);
ColumnPtrT FindAgain(const ColumnsT&, Column& former);  // the same one in a new list; null: it is gone
}
