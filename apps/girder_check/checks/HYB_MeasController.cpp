#include "checks/HYB_MeasController.h"

#include "base/HostTexts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "gui/Menu.h"
#include "gui/Message.h"

namespace HYB {
namespace {
// What the user enters stays for the next time, unless it belongs to a column.
GUIEx::GModelPersistence KeepInputs(const CheckT& check) {
  constexpr unsigned key = 104;
  GUIEx::GModelPersistence archive(HYB_APP_ID, key, GUIEx::GModelPersistence::InConfigurationSet);
  for (const CheckT::InputT& input : check.Inputs)
    if (!input.FollowsColumn) archive.AddItem(input.Item);
  return archive;
}
}

MeasController::MeasController(const CheckT& check, AppModel& model)
    : TpsSurveyT({.AppId = HYB_APP_ID, .RecordName = check.Record}), m_model(model), m_command(check, model, m_canvas) {
  if (!check.Inputs.empty()) KeepInputs(check).Load(&model);
}

void MeasController::StoreInputs() {
  if (!m_command.GetCheck().Inputs.empty()) QTN_ASSERT(KeepInputs(m_command.GetCheck()).Store(&m_model));
}
void MeasController::OnControllerClosed(int result) {
  StoreInputs();
  TpsSurveyT::OnControllerClosed(result);
}

void MeasController::OnReturned() {
  m_model.ReadJobs();
  ShowJobs(*GetMapCtrl(), m_model);
  if (!m_tapped.GetId().IsEmpty()) m_measured = ReadPoint(m_tapped.Find());
  Recalculate();
  TpsSurveyT::OnReturned();
}

// ---- the screen

void MeasController::AddOwnPages(ABLEx::SurveyTabbedDialog& pages) {
  const CheckT& check = m_command.GetCheck();
  const auto changed = [this](ResultsPage::ChangeT what) {
    what == ResultsPage::CHANGE_Columns ? ForNextPoint([this] { TakeColumns(); }) : Recalculate();
  };
  m_page = pages.AddPage(std::make_unique<ResultsPage>(check, m_model, check.How == HOW_Measure, changed),
                         HostText(HOST_Results),
                         GUI::GetAppResourceUrl(HYB_APP_ID, L"TabIcons/SurveyProjection_$SCALEFACTOR$.png"));
}

std::unique_ptr<GSV::GeospatialViewCtrlC> MeasController::CreateMap() {
  const CheckT& check = m_command.GetCheck();
  auto map = MakeSurveyMap(m_model, check.CanBeTapped ? GSV::ObjectTypeSetC{GSV::OT_Point} : GSV::ObjectTypeSetC());
  if (check.How == HOW_Measure) map->AddView(GSV::GSV_Navigation);
  m_canvas.Attach(*map);
  m_canvas.DrawColumns(m_model.GetMeasuredColumns());
  map->GetSelection()->SetMultiSelectionMode(false);  // the point that is tapped again is the one that counts
  if (check.CanBeTapped) m_onTap.Attach(map->GetSelection()->GetSubject());
  check.How == HOW_Measure ? TakeColumns() : Recalculate();
  return map;
}

void MeasController::RefreshSurveyScreen() { SetTitle(Text(m_command.GetCheck().ResultTitle)); }

void MeasController::TakeColumns() {
  m_model.SetTaskColumns(m_page->GetColumns());
  m_canvas.SelectColumns(m_model, m_model.TaskColumns);
  Recalculate();
}

// ---- points

void MeasController::Recalculate() {
  const ColumnPtrT column = m_model.GetTaskColumn(1);
  const StringC now = StringC::Formatted(L"%s %f", GetUniqueText(m_model, *column), column->GetCenter().z);
  if (std::exchange(m_enteredFor, now) != now)
    for (const CheckT::InputT& input : m_command.GetCheck().Inputs)
      if (input.FollowsColumn) m_model.SetItemEmpty(input.Item);
  m_command.Reset();
  m_model.SetNumber(AppModel::MI_Easting, m_measured.x);
  m_model.SetNumber(AppModel::MI_Northing, m_measured.y);
  m_model.SetNumber(AppModel::MI_Height, m_measured.z);
  m_isComputed = m_command.Run();
  m_page->RefreshControls();
}

void MeasController::TakePoint(const Point& point) {
  m_measured = point;
  Recalculate();
}
void MeasController::UpdateCurrentPoint(const SDI::PositionC& position, bool) {
  m_tapped = {};
  TakePoint(Point(position));
}

// A point of the job counts as measured, but is there already: nothing is left to store.
void MeasController::OnTap(int, int kind) {
  const GSV::SelectionC& selection = *GetMapCtrl()->GetSelection();
  const int count = selection.GetCount(GSV::OT_Point);
  m_tapped = {};
  if (kind != GSV::OT_Point || count == 0) return TakePoint({});
  const GSV::ItemT tapped = selection.GetItem(GSV::OT_Point, count - 1);
  TPI::Sensor()->ResetDistance();
  m_tapped = tapped.GetDatabase()->Get<ODM::DbTechnicalPointC>(tapped.GetUniqueId());
  TakePoint(ReadPoint(m_tapped.Get()));
}

bool MeasController::CheckStore() {
  if (m_isComputed) return m_command.ConfirmStore();
  const bool lacksHeight =
      m_command.GetCheck().Task != CM_ColumnAlignmentPerimeter && HasPlan(m_measured) && std::isnan(m_measured.z);
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, lacksHeight ? Text(M_HYB_NO_HEIGHT) : HostText(HOST_ValueMissing));
  return false;
}
bool MeasController::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point,
                                        const ODM::DbApplicationRefC& application) {
  return m_command.StoreAt(point, application);
}
void MeasController::OnStored(ABL::MeasResultsC& results) {
  const auto& lines = m_command.GetCheck().Layout;
  const auto result = std::ranges::find(lines, int(AppModel::MI_Delta1), &CheckT::LineT::Item);
  if (result != lines.end()) results.TellResult(Text(result->Caption), m_model.GetNumber(AppModel::MI_Delta1));
  StoreInputs();  // the power may go before the screen closes
  TakePoint({});
}
}
