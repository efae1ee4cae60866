#include "columns/HYB_ColumnCentreMeas.h"

#include "HYB_Texts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "columns/HYB_ColumnLine.h"
#include "columns/HYB_DataManagementColumn.h"
#include "gui/Message.h"
#include "model/HYB_AppDbResults.h"

namespace HYB {
namespace {
enum { CTL_Store = 12, CTRL_Count = 1234 };
enum { CMD_DeleteCorner = 56002, CMD_DeleteFlange = 56003 };

// The point on which the menu was opened, or that is selected.
class DeleteCommand : public ABL::TapMapCommandC {
 public:
  DeleteCommand(ColumnCentreMeasController& survey, GSV::GeospatialViewCtrlC& map)
      : TapMapCommandC(&map), m_survey(survey) {}
  bool CanExecute() override { return FindPoint() != ODM::NULL_ID; }
  bool Execute() override {
    m_survey.DeletePoint(FindPoint());
    return true;
  }

 private:
  uint32_t FindPoint() const {
    std::vector<GSV::ItemT> items = GetGsv()->GetPressedItems();
    if (GetSelection()->GetCount(GSV::OT_Point) > 0) items.push_back(GetSelection()->GetItem(GSV::OT_Point, 0));
    for (const GSV::ItemT& item : items)
      if (item.GetObjectType() == GSV::OT_Point && m_survey.HasPoint(item.GetUniqueId())) return item.GetUniqueId();
    return ODM::NULL_ID;
  }
  ColumnCentreMeasController& m_survey;
};

bool Contains(const Column::PointsT& points, const ODM::DbTechnicalPointRefC& point) {
  return std::find(points.begin(), points.end(), point) != points.end();
}
void RemoveGone(Column::PointsT& points) {
  std::erase_if(points, [](const ODM::DbTechnicalPointRefC& point) { return !point.IsValid(); });
}
Column::PointsT GetStoredPoints(const AppModel& model, const Column& column) {
  for (const ColumnPtrT& stored : model.GetMeasuredColumns()) {
    const Column::PointsT* points = stored->GetMeasuredPoints();
    if (points && stored->CenterMeasured == column.CenterMeasured) return *points;
  }
  return {};
}
Column::PointsT GetOthers(Column::PointsT points, const Column::PointsT& known) {
  std::erase_if(points, [&](const ODM::DbTechnicalPointRefC& point) { return Contains(known, point); });
  return points;
}
}

ColumnCentreMeasController::ColumnCentreMeasController(AppModel& model, const Column& column, bool goesOn)
    : TpsSurveyT(
          {.AppId = HYB_APP_ID, .RecordName = column.Type == Column::MT_Flanges ? RECORD_FLANGES : RECORD_CORNERS}),
      m_model(model),
      m_column(std::make_shared<Column>(column)) {
  if (!goesOn) return;
  const Column::PointsT stored = GetStoredPoints(model, column), &now = *m_column->GetMeasuredPoints();
  m_added = GetOthers(now, stored);
  m_outdated = GetOthers(stored, now);
}

std::unique_ptr<GSV::GeospatialViewCtrlC> ColumnCentreMeasController::CreateMap() {
  auto map = MakeSurveyMap(m_model, {GSV::OT_Point});
  const bool isFlange = m_column->Type == Column::MT_Flanges;
  ABLEx::GsvTool tool(map.get());
  tool.AddSeparator();
  tool.AddContextMenuCommand(std::make_unique<DeleteCommand>(*this, *map),
                             Text(isFlange ? CM_HYB_DELETE_FLANGE : CM_HYB_DELETE_CORNER),
                             isFlange ? CMD_DeleteFlange : CMD_DeleteCorner);
  m_canvas.Attach(*map);
  ColumnsT others = m_model.GetMeasuredColumns();
  std::erase_if(others, [&](const ColumnPtrT& other) { return other->Name == m_column->Name; });
  m_canvas.DrawColumns(others);
  return map;
}

void ColumnCentreMeasController::OnControllerActivated() {
  TpsSurveyT::OnControllerActivated();
  if (HasPlan(m_column->GetCenter())) m_canvas.FitColumns({m_column});
}

// Another app may have deleted, corrected or renamed points, or the design is another one.
void ColumnCentreMeasController::OnReturned() {
  m_model.ReadJobs();
  ShowJobs(*GetMapCtrl(), m_model);
  m_column->TakeStoredName();
  RemoveGone(m_added);
  const ColumnPtrT open = LoadOpenColumn(*m_model.GetMeasJob());  // with the new one in place of one overwritten
  *m_column->GetMeasuredPoints() =
      open ? *open->GetMeasuredPoints() : GetOthers(GetStoredPoints(m_model, *m_column), m_outdated);
  m_model.MatchAndCalculate(*m_column);
  TpsSurveyT::OnReturned();
}

void ColumnCentreMeasController::TakeReference(const ODM::DbApplicationRefC& record) { m_record = record; }

// ---- the screen

void ColumnCentreMeasController::RefreshSurveyScreen() {
  SetTitle(Text(m_column->Type == Column::MT_Flanges ? T_HYB_MEAS_COLUMN_FLANGE : T_HYB_MEAS_COLUMN_CORNER));
  ShowCount();
  if (m_column->GetPointCount() > 0)
    SetFunctionKey(GUI::FK5, HostText(HOST_Finish), this);
  else
    RemoveFunctionKey(GUI::FK5);
  Draw(*m_column);
  const bool isBlocked = m_column->IsComplete();
  if (std::exchange(m_isBlocked, isBlocked) == isBlocked) return;
  GetKeys().SetBlocked(isBlocked);
  if (isBlocked && m_added.empty()) GUI::ShowInfo(Text(I_HYB_COLUMN_COMPLETE));
}

// On the user's first page, which may be built anew at any time.
void ColumnCentreMeasController::ShowCount() {
  using LineT = GUI::ComboLineCtrlC;
  auto* page = dynamic_cast<GUI::StandardDialogC*>(GetSurveyDialog()->GetPage(0));
  if (!page) return;
  auto* line = page->GetCtrlAs<LineT>(CTRL_Count);
  if (!line) {
    const LineT* id = FindLine(*page, HostText(HOST_PointId));
    auto* behindId = id ? dynamic_cast<GUI::CtrlC*>(id->GetNextSibling()) : nullptr;
    auto made = std::make_unique<LineT>(LineT::IC_Int);
    made->SetId(CTRL_Count);
    made->SetCaption(Text(P_HYB_CORNERS_COUNT));
    made->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    line = behindId ? page->InsertBeforeCtrl(behindId, std::move(made)) : page->AddCtrl(std::move(made));
  }
  if (line) line->GetValueInputCtrl()->SetValue(double(m_column->GetPointCount()));
}

void ColumnCentreMeasController::Draw(const Column& column) {
  m_canvas.ClearResults();
  if (!HasPlan(column.GetCenter())) return;
  m_canvas.DrawResultShape(column);
  m_canvas.DrawResultCenter(column, Text(V_HYB_NEW_CENTER));
}

// ---- points

void ColumnCentreMeasController::UpdateCurrentPoint(const SDI::PositionC& position, bool storing) {
  if (storing || m_column->IsComplete()) return;
  const Point shot(position);
  Column withShot = *m_column;
  Draw(m_model.MatchAndCalculate(withShot, &shot) ? withShot : *m_column);
}

// A column that has all its points takes no more.
bool ColumnCentreMeasController::CheckStore() { return !m_column->IsComplete(); }

void ColumnCentreMeasController::OnStored(ABL::MeasResultsC& results) {
  Column::PointsT& points = *m_column->GetMeasuredPoints();
  RemoveGone(m_added);  // the new point may have replaced one of them
  RemoveGone(points);
  const ODM::DbTechnicalPointRefC stored = results.GetTechPointRef();
  m_added.push_back(stored);
  if (std::none_of(points.begin(), points.end(),  // else it is one corner still, at its mean
                   [&](const auto& point) { return point->GetAbstractPoint() == stored->GetAbstractPoint(); })) {
    // A corner that is measured again takes the place of the former one, from which its column may have moved.
    const Point there = ReadPoint(stored), center = ReadPoint(m_column->CenterMeasured);
    for (const auto& former : GetOthers(points, m_added)) {
      const Point corner = ReadPoint(former);
      if (!(3 * corner.Distance2DTo(there) < corner.Distance2DTo(center)) ||
          ABL::DBCommonFunctionsC::IsUsedBySetup(former, true))
        continue;
      m_outdated.push_back(m_former[stored.GetUniqueId()] = former);
      std::erase(points, former);
    }
    points.push_back(stored);
  }
  OnPointsChanged();
}

void ColumnCentreMeasController::KeepInJob() {
  ODM::DbDatabaseC* job = m_model.GetMeasJob();
  ABL::WriteToJob(job, [&] { return KeepOpenColumn(*job, m_added.empty() ? nullptr : m_column.get()), true; });
}

void ColumnCentreMeasController::OnPointsChanged() {
  KeepInJob();
  m_model.MatchAndCalculate(*m_column);
  RefreshSurveyScreen();
  RefreshFunctionKeys();
}

bool ColumnCentreMeasController::HasPoint(uint32_t id) const {
  const Column::PointsT& points = *m_column->GetMeasuredPoints();
  return std::any_of(points.begin(), points.end(), [id](const auto& point) { return point.GetUniqueId() == id; });
}

// A point of this run goes from the job at once, one of the former column with the store of the new centre.
void ColumnCentreMeasController::DeletePoint(uint32_t id) {
  const auto point = m_model.GetMeasJob()->Get<ODM::DbTechnicalPointC>(id);
  const bool isAdded = Contains(m_added, point);
  if (!(isAdded || HasPoint(id)) || ABL::DBCommonFunctionsC::IsUsedBySetup(point, true)) return;
  if (!isAdded) {
    m_outdated.push_back(point);
    GetMapCtrl()->HideObjects({{m_model.GetMeasJob(), GSV::OT_Point, id}});
  } else if (ABL::DBCommonFunctionsC::DeleteTechPoint(m_model.GetMeasJob(), id, false) ==
             ABL::DBCommonFunctionsC::OD_DeleteSuccess) {
    std::erase(m_added, point);
    if (const auto former = m_former.extract(id)) {  // that one counts again
      std::erase(m_outdated, former.mapped());
      m_column->GetMeasuredPoints()->push_back(former.mapped());
    }
  } else {
    return;
  }
  std::erase(*m_column->GetMeasuredPoints(), point);
  OnPointsChanged();
}

// A point that has to stay in the job is not tried twice: nothing keeps the user here.
bool ColumnCentreMeasController::OnBack() {
  if (m_added.empty()) {
    KeepInJob();  // another app may have deleted them
    return true;
  }
  const size_t before = m_added.size();
  DeletePoint(m_added.back().GetUniqueId());
  if (m_added.size() < before) {
    GetIdGenerator()->StepBack();
    GetIdGenerator()->Renew();  // of a point measured once more the former measurement is still there
  } else {
    m_added.pop_back();
    KeepInJob();
  }
  return false;
}

// ---- the centre

void ColumnCentreMeasController::OnF5Pressed() {
  if (HasToWait()) return;  // it counts, too
  if (IsMeasuring()) StopMeas();
  if (!m_model.MatchAndCalculate(*m_column)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_HYB_ERR_NO_CENTER));
    return;
  }
  if (m_column->Corners.size() == 2 && m_column->CenterDesign.IsNull()) GUI::ShowInfo(Text(I_HYB_TWO_CORNERS));
  QTN_ASSERT(Run(CTL_Store,
                 [this] { return std::make_unique<ColumnNewController>(m_model, m_column, m_record, m_outdated); }));
}

void ColumnCentreMeasController::OnActiveControllerClosed(int id, int result) {
  TpsSurveyT::OnActiveControllerClosed(id, result);
  if (id != CTL_Store) return;
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT || result == GUI::EC_KEY_QUIT) Close(result);
}
}
