#include "model/HYB_AppModel.h"

#include "HYB_Texts.h"
#include "app/Deletion.h"
#include "app/Points.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "model/HYB_AppDbResults.h"

namespace HYB {
namespace {
constexpr double FARTHEST_DESIGN = 1, SAME_COLUMN = 0.1;
using PointT = ODM::DbTechnicalPointC;

// Shorter names first, so that 9 comes before 10.
void SortByName(ColumnsT& columns) {
  std::stable_sort(columns.begin(), columns.end(), [](const ColumnPtrT& a, const ColumnPtrT& b) {
    return a->Name.GetLength() != b->Name.GetLength() ? a->Name.GetLength() < b->Name.GetLength() : a->Name < b->Name;
  });
}

ColumnPtrT MakeColumn(Column::MeasureType type, const ODM::DbTechnicalPointRefC& point) {
  const auto column = std::make_shared<Column>();
  column->Type = type;
  (type == Column::MT_Design ? column->CenterDesign : column->CenterMeasured) = point;
  column->Name = (type == Column::MT_Design ? L"#" : L"") + point->GetPointId();
  column->Calculate();
  return column;
}

bool Read(ODM::DbDatabaseC* job, const std::function<void(ODM::DbDatabaseC&)>& work) {
  if (!QTN_ASSERT(job)) return false;
  try {
    work(*job);
    return true;
  } catch (const ODM::DbErrorC& error) {
    ABL::TransactionManagerC(job).HandleError(error);
    return false;
  }
}

std::set<uint32_t> FindOwnApplications(ODM::DbDatabaseC& job) {
  ODM::DbApplicationTypeFilterC ofApp({HYB_APP_ID});
  const ODM::DbApplicationFilterListC filters{&ofApp};
  std::set<uint32_t> ids;
  for (const auto& record : ODM::DbApplicationExtentC(job).Select(&filters)) ids.insert(record.GetUniqueId());
  return ids;
}
}

AppModel::AppModel(Ptr<AppConfigModel> config) : m_config(std::move(config)) {
  QTN_ASSERT(AddItem(MI_Task, VT_ULong) && AddItem(MI_UseDesignLine, VT_Boolean));
  for (const int text :
       {MI_LineName, MI_ColumnName1, MI_ColumnName2, MI_ColumnName3, MI_DesignLine, MI_Point1, MI_Point2, MI_Point3})
    QTN_ASSERT(AddItem(text, VT_WString));
  for (int number = MI_Delta1; number <= MI_FootHeight; ++number) QTN_ASSERT(AddItem(number, VT_Real));
  SetItemVal(MI_Task, CM_ColumnPositionAtBase);
  SetItemVal(MI_UseDesignLine, true);
}

// ---- items

TaskT AppModel::GetTask() const {
  TaskT task = CM_ColumnPositionAtBase;
  GetItemVal(MI_Task, task);
  return task;
}
double AppModel::GetNumber(int item) const {
  double value = GMP::NaN();
  GetItemVal(item, value);
  return value;
}
void AppModel::SetNumber(int item, double value) { std::isnan(value) ? SetItemEmpty(item) : SetItemVal(item, value); }
StringC AppModel::GetText(int item) const {
  StringC text;
  GetItemVal(item, text);
  return text;
}
bool AppModel::IsDesignLineUsed() const {
  bool isUsed = false;
  GetItemVal(MI_UseDesignLine, isUsed);
  return isUsed;
}
void AppModel::SetResultsEmpty(const std::vector<int>& butFor) {
  for (int number = MI_Delta1; number <= MI_FootHeight; ++number)
    if (std::find(butFor.begin(), butFor.end(), number) == butFor.end()) SetItemEmpty(number);
}

// ---- jobs

bool AppModel::PrepareJobs() {
  m_points.clear();
  TaskColumns.clear();
  m_isStale = true;  // the settings may be others
  const bool isRead = ReadJobs();
  if (isRead && m_config->HasCode() && FindCode().IsNull())
    GUI::ShowInfo(Text(M_HYB_CODE_UNKNOWN, m_config->CenterCode.c_str()));
  return isRead;
}

bool AppModel::ReadJobs() {
  const Ptr<ODM::DbDatabaseC> measJob = GetMeasJob(), dataJob = GetDataJob();
  const bool isOpen = m_measJob.Open(ABL::JobHelperC::JUT_MeasJob) && m_dataJob.Open(ABL::JobHelperC::JUT_DataJob);
  if (isOpen && !m_isStale && measJob == GetMeasJob() && dataJob == GetDataJob()) return true;
  const bool isRead = isOpen && ReadDesign() && ReadMeasured();
  m_isStale = !isRead;
  for (ODM::DbDatabaseC* job : {GetMeasJob(), GetDataJob()})
    if (job) m_onJobs.Attach(job->GetSubject());
  for (OfferS& offer : m_offers) offer.isStale = true;
  Notify(ME_Columns);
  FindTaskColumns();
  return isRead;
}

// One that was deleted keeps its name: it may be typed anew later.
void AppModel::FindTaskColumns() {
  ColumnsT chosen;
  for (const ColumnPtrT& former : TaskColumns) {
    if (const ColumnPtrT found = FindAgain(GetColumns(SRC_Single), *former)) {
      chosen.push_back(found);
      continue;
    }
    const auto& gone = chosen.emplace_back(std::make_shared<Column>());
    gone->Type = former->Type;
    gone->Name = former->Name;
    gone->Kept = former->Kept;
  }
  SetTaskColumns(chosen);
}

ODM::DbDatabaseC* AppModel::GetJobOf(const Column& column) const {
  return column.Type == Column::MT_Design ? GetDataJob() : GetMeasJob();
}

ODM::DbCodeDescriptorRefC AppModel::FindCode() const {
  ABL::CodesIteratorC codes;
  const bool isFound =
      m_config->HasCode() && codes.SetDatabase(GetDataJob()) && codes.Search(m_config->CenterCode, false);
  return isFound ? codes.GetCode() : ODM::DbCodeDescriptorRefC();
}

// Points that the user's filter hides are no columns, and none that this app has made.
bool AppModel::ReadDesign() {
  m_design.clear();
  m_others.clear();
  const bool isRead = Read(GetDataJob(), [&](ODM::DbDatabaseC& job) {
    ODM::DbTechPointStatusFilterC present(0, PointT::TS_Deleted | PointT::TS_Filtered);
    ODM::DbTechPointCoordinateClassFilterC known(SDI::PositionC::CCF_Control);
    ODM::DbTechnicalPointFilterListC filters{&present, &known};
    const ODM::DbTechnicalPointFilterListC all{&present, &known};
    std::optional<ODM::DbTechPointCodeFilterC> ofCode;
    if (const auto code = FindCode(); code.IsValid()) filters.Add(&ofCode.emplace(code));
    const std::set<uint32_t> own = FindOwnApplications(job);
    for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters)) {
      if (point.IsNull() || own.contains(point->GetApplication().GetUniqueId())) continue;
      m_design.push_back(MakeColumn(Column::MT_Design, point));
    }
    if (!ofCode) return;
    std::set<uint32_t> columns;
    for (const ColumnPtrT& column : m_design) columns.insert(column->CenterDesign.GetUniqueId());
    for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&all))
      if (!columns.contains(point.GetUniqueId()) && !own.contains(point->GetApplication().GetUniqueId()))
        m_others.push_back(point.GetUniqueId());
  });
  SortByName(m_design);
  std::vector<QTN::BoxS> boxes;
  m_places.clear();
  for (size_t i = 0; i < m_design.size(); ++i) {
    const Point& at = m_design[i]->GetCenter();
    if (!HasPlan(at)) continue;
    boxes.emplace_back().Add({at.x, at.y, 0});
    m_places.push_back(uint32_t(i));
  }
  m_designIndex.emplace(boxes);
  UTLEx::ThisAppC::Log().Write(LOG::Info, "Design columns: %d", int(m_design.size()));
  return isRead;
}

bool AppModel::ReadMeasured() {
  m_measured.clear();
  const bool isRead = Read(GetMeasJob(), [&](ODM::DbDatabaseC& job) { m_measured = LoadColumns(job); });
  auto& log = UTLEx::ThisAppC::Log();
  for (const ColumnPtrT& column : m_measured) {
    const bool isFound = MatchAndCalculate(*column);
    // Two corners lead to it by their design, which may be another one now.
    if (!isFound || (column->Corners.size() == 2 && !column->IsCorrected)) column->TakeStoredCenter();
    log.Write(LOG::Detail, "Column: %s DesignPt: %s", column->Name,
              column->CenterDesign.IsValid() ? column->CenterDesign->GetPointId() : StringC(L"----"));
  }
  log.Write(LOG::Info, "Measured columns: %d", int(m_measured.size()));
  SortByName(m_measured);
  m_singles.clear();
  for (ODM::KeptPointC& point : m_points)
    if (point.Find().IsValid()) MatchAndCalculate(*m_singles.emplace_back(MakeColumn(Column::MT_Single, point.Get())));
  return isRead;
}

// Of a point that was measured more than once the mean counts.
ColumnsT AppModel::LoadColsSingle() const {
  ColumnsT columns;
  Read(GetMeasJob(), [&](ODM::DbDatabaseC& job) {
    std::set<uint32_t> haveMean;
    for (const unsigned kind : {SDI::PositionC::CCF_Averaged, SDI::PositionC::CCF_Measured}) {
      ODM::DbTechPointStatusFilterC present(0, PointT::TS_Deleted);
      ODM::DbTechPointCoordinateClassFilterC ofKind(kind);
      const ODM::DbTechnicalPointFilterListC filters{&present, &ofKind};
      for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters)) {
        if (point.IsNull() || haveMean.contains(point->GetAbstractPoint().GetUniqueId())) continue;
        if (kind == SDI::PositionC::CCF_Averaged) haveMean.insert(point->GetAbstractPoint().GetUniqueId());
        columns.push_back(MakeColumn(Column::MT_Single, point));
      }
    }
  });
  SortByName(columns);
  return columns;
}

const ColumnsT& AppModel::GetColumns(SourceT source) {
  if (source == SRC_Stored) return m_measured;
  if (source == SRC_Design) return m_design;
  OfferS& offer = m_offers[source];
  if (std::exchange(offer.isStale, false)) FillColumns(source);
  return offer.columns;
}

void AppModel::FillColumns(SourceT source) {
  ColumnsT& columns = m_offers[source].columns;
  const auto append = [&](const ColumnsT& more) { columns.insert(columns.end(), more.begin(), more.end()); };
  columns = source == SRC_Single ? LoadColsSingle() : ColumnsT();
  if (source != SRC_Measured) append(m_design);
  append(m_measured);
  if (source != SRC_Single) append(m_singles);
}

// ---- design points

ODM::DbTechnicalPointRefC AppModel::FindDesignPoint(const Point& at) const {
  if (!HasPlan(at) || !m_designIndex) return {};
  std::optional<uint32_t> nearest;
  double reached = FARTHEST_DESIGN * FARTHEST_DESIGN;
  m_designIndex->FindNearest({at.x, at.y, 0}, [&](uint32_t box) {
    const uint32_t place = m_places[box];
    const double distance = at.Distance2DTo(m_design[place]->GetCenter()), square = distance * distance;
    if (square < reached || (square == reached && (!nearest || place < *nearest))) {
      reached = square;
      nearest = place;
    }
    return reached;
  });
  if (!nearest) return {};
  const Point found = m_design[*nearest]->GetCenter();
  double rise = std::abs(found.z - at.z);
  m_designIndex->FindNearest({found.x, found.y, 0}, [&](uint32_t box) {
    const Point& storey = m_design[m_places[box]]->GetCenter();
    if (storey.Distance2DTo(found) < SAME_COLUMN && std::abs(storey.z - at.z) < rise) {
      rise = std::abs(storey.z - at.z);
      nearest = m_places[box];
    }
    return SAME_COLUMN * SAME_COLUMN;
  });
  return m_design[*nearest]->CenterDesign;
}

// The measured points lead to a first design point. Two corners need it for their centre, which then has the last word.
bool AppModel::MatchAndCalculate(Column& column, const Point* next) const {
  std::vector<Point> points;
  if (const Column::PointsT* measured = column.GetMeasuredPoints())
    for (const auto& point : *measured) points.push_back(ReadPoint(point));
  if (next) points.push_back(*next);
  Point middle = ReadPoint(column.CenterMeasured);
  if (!points.empty()) {
    middle = {0, 0, GMP::NaN()};
    for (const Point& point : points) {
      middle.x += point.x / double(points.size());
      middle.y += point.y / double(points.size());
    }
  }
  if (points.size() == 2 && column.Type == Column::MT_Corners) {  // those of one side have the design beside them, too
    const auto miss = [this](const Point& centre) {
      return std::fmin(centre.Distance2DTo(ReadPoint(FindDesignPoint(centre))), FARTHEST_DESIGN);
    };
    const Point &from = points[0], &to = points[1];
    const double x = (to.y - from.y) / 2, y = (from.x - to.x) / 2;
    const Point left{middle.x - x, middle.y - y, middle.z}, right{middle.x + x, middle.y + y, middle.z};
    const double length = from.Distance2DTo(to), more = miss(left) - miss(right);
    const Point& beside = more > 0 ? right : left;
    if (3 * std::abs(more) > length && 12 * (miss(middle) - miss(beside)) > length) middle = beside;
  }
  column.CenterDesign = FindDesignPoint(middle);
  if (!column.Calculate(next)) return false;
  const auto design = FindDesignPoint(column.GetCenter());
  if (design == column.CenterDesign) return true;
  column.CenterDesign = design;
  return column.Calculate(next);
}

// ---- changes

bool AppModel::DeletePoints(const Column& column, const Column::PointsT& points) const {
  return std::all_of(points.begin(), points.end(), [&](const ODM::DbTechnicalPointRefC& point) {
    const bool isShared = std::any_of(m_measured.begin(), m_measured.end(), [&](const ColumnPtrT& other) {
      const Column::PointsT* used = other->GetMeasuredPoints();
      return !(other->CenterMeasured == column.CenterMeasured) && used &&
             std::find(used->begin(), used->end(), point) != used->end();
    });
    using FunctionsT = ABL::DBCommonFunctionsC;
    return isShared || !point.IsValid() ||
           FunctionsT::DeleteTechPoint(point->GetDatabase(), point.GetUniqueId(), false) ==
               FunctionsT::OD_DeleteSuccess;
  });
}

bool AppModel::DeleteColumn(const ColumnPtrT& column) {
  const auto center = column->GetTechPoint();
  const Column::PointsT measured = column->GetMeasuredPoints() ? *column->GetMeasuredPoints() : Column::PointsT();
  for (const auto& point : measured)
    if (point.IsValid() && ABL::DBCommonFunctionsC::IsUsedBySetup(point, true)) return false;
  if (ABL::DBCommonFunctionsC::IsUsedBySetup(center, true)) return false;
  const bool isDeleted = ABL::WriteToJob(GetJobOf(*column), [&] {
    return ABL::DeletePoint(center, ABL::DeletionT::Yes) == ABL::DBCommonFunctionsC::OD_DeleteSuccess &&
           DeletePoints(*column, measured);
  });
  if (!isDeleted) return false;
  std::erase(TaskColumns, column);
  std::erase_if(m_points, [](const ODM::KeptPointC& point) { return !point.Get().IsValid(); });
  return ReadJobs();  // others may have lost a corner
}

ColumnPtrT AppModel::TakePoint(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return nullptr;
  std::erase_if(m_points, [&](const ODM::KeptPointC& former) { return former.GetId() == point->GetPointId(); });
  m_points.emplace_back(point);
  m_isStale = true;
  ReadJobs();
  return m_singles.empty() ? nullptr : m_singles.back();
}

// ---- the check that runs

ColumnPtrT AppModel::GetTaskColumn(size_t n) const {
  return n > 0 && n <= TaskColumns.size() ? TaskColumns[n - 1] : std::make_shared<Column>();
}

void AppModel::SetTaskColumns(const ColumnsT& columns) {
  TaskColumns = columns;
  for (const ColumnPtrT& column : columns)
    if (column->Kept.GetId().IsEmpty()) column->Kept = column->GetTechPoint();
  for (size_t i = 0; i < 3; ++i) {
    const int item = MI_ColumnName1 + int(i);
    i < columns.size() ? SetItemVal(item, columns[i]->Name) : SetItemEmpty(item);
    i < columns.size() ? SetItemVal(MI_Point1 + int(i), columns[i]->Kept.ToText()) : SetItemEmpty(MI_Point1 + int(i));
  }
}

ColumnPtrT AppModel::FindKept(SourceT source, const StringC& note, const StringC& name) {
  const ODM::KeptPointC measured(*GetMeasJob(), note), design(*GetDataJob(), note);
  const bool isMeasured = measured.Get().IsValid();
  const bool isOfOtherJob = measured.GetId().IsEmpty() && design.GetId().IsEmpty();
  const ODM::DbTechnicalPointRefC& point = isMeasured ? measured.Get() : design.Get();
  for (const ColumnPtrT& column : GetColumns(source))
    if (isOfOtherJob ? column->Name == name : point.IsValid() && column->GetTechPoint() == point) return column;
  return isMeasured && point->GetCoordinateClass() >= SDI::PositionC::CC_Averaged ? TakePoint(point) : nullptr;
}

ColumnPtrT FindAgain(const ColumnsT& columns, Column& former) {
  if (former.Kept.GetId().IsEmpty()) former.Kept = former.GetTechPoint();
  const ODM::DbTechnicalPointRefC& point = former.Kept.Find();
  const auto found = std::ranges::find_if(columns, [&](const auto& column) { return column->GetTechPoint() == point; });
  return point.IsValid() && found != columns.end() ? *found : nullptr;
}

StringC GetUniqueText(const AppModel& model, const Column& column) {
  const bool isOfDataJob = model.GetJobOf(column) != model.GetMeasJob();
  return StringC::Formatted(L"%d#%d", int(isOfDataJob), int(column.GetTechPoint().GetUniqueId()));
}
}
