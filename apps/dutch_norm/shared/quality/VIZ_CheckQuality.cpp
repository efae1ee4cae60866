#include "quality/VIZ_CheckQuality.h"

#include "VIZ_Texts.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/HostTexts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "config/VIZ_Config.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"
#include "screens/DataManagement.h"

namespace VIZ {
namespace {
using GradeT = AveragedPointS::GradeT;
enum { CTL_Config = 1, CTL_EditPoint };
enum ColumnT {
  C_Name = 1,
  C_PlanQuality,
  C_HeightQuality,
  C_PlanGrade,
  C_HeightGrade,
  C_Easting,
  C_Northing,
  C_Height,
  C_Date,
  C_Time
};

// To a tenth of a millimetre, so that a quality of just the limit is within it.
GradeT GetGrade(double quality, double warning, double error) {
  const auto exceeds = [quality](double limit) { return std::llround(quality * 1e4) > std::llround(limit * 1e4); };
  if (!std::isfinite(quality)) return AveragedPointS::G_Unknown;
  return exceeds(error)     ? AveragedPointS::G_Error
         : exceeds(warning) ? AveragedPointS::G_Warning
                            : AveragedPointS::G_Good;
}
StringC Describe(GradeT grade, TextTokenT warning, TextTokenT error) {
  switch (grade) {
    case AveragedPointS::G_Good:
      return {};
    case AveragedPointS::G_Warning:
      return Text(warning);
    case AveragedPointS::G_Error:
      return Text(error);
    case AveragedPointS::G_Unknown:
      return Text(I_VIZ_QUALITY_UNKNOWN);
  }
  return {};
}

void TellNoPoint() { GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoSuchPoint, 0)); }
}

std::vector<AveragedPointS> ReadAveragedPoints(ODM::DbDatabaseC& job, const ToleranceModelC& limits) {
  ABL::DMPointFilterSettingC filter;
  filter.SetPointMode(ABL::PM_All);
  filter.SetClassMask(SDI::PositionC::CCF_Averaged);
  filter.PassOverJobFilter();
  ABL::PointListIteratorC all(&job, filter);
  std::vector<AveragedPointS> points;
  if (all.IsEmpty()) return points;
  all.Reset();
  do {
    AveragedPointS entry;
    entry.point = all.GetPointRef();
    if (!entry.point.IsValid()) continue;
    entry.id = entry.point->GetPointId();
    ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(entry.point, entry.place, false);
    const SDI::QualityC quality = entry.point->GetPosition().GetQuality();
    constexpr int height = 1, plan = 2;
    if (!quality.GetCQ(plan, entry.plan)) entry.plan = NAN;
    if (!quality.GetCQ(height, entry.height)) entry.height = NAN;
    entry.planGrade = GetGrade(entry.plan, limits.PosMin, limits.PosMax);
    entry.heightGrade = GetGrade(entry.height, limits.HeightMin, limits.HeightMax);
    points.push_back(std::move(entry));
  } while (all.Advance());
  return points;
}

CheckQualityControllerC::CheckQualityControllerC(ODM::DbDatabaseC* job) : m_job(job), m_limits(new ToleranceModelC) {
  SetTextApplId(VIZ_APP_ID);
  GetTabbedDialog()->SetTitle(Text(T_VIZ_CQ_TITLE_FORMAT, job ? job->GetJob()->GetName() : StringC()));
  AddTable();
  m_map = GetTabbedDialog()->SetMapCtrl(std::make_unique<GSV::GeospatialViewCtrlC>());
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*m_map, {.Job = job, .Selectable = GSV::ObjectTypeSetC{GSV::OT_AppData}}));
  m_map->SetVisibleTypes({GSV::OT_AppData});
  SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this);
  SetFunctionKey(GUI::SHFK5, Text(K_VIZ_CQ_TOLERANCES), this);
}

void CheckQualityControllerC::AddTable() {
  auto page = std::make_unique<GUI::TableDialogC>();
  m_table = page->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  const std::pair<ColumnT, StringC> columns[] = {{C_Name, HostText(HOST_Point)},
                                                 {C_Easting, HostText(HOST_Easting)},
                                                 {C_Northing, HostText(HOST_Northing)},
                                                 {C_Height, HostText(HOST_Height)},
                                                 {C_Time, HostText(HOST_Time)},
                                                 {C_Date, HostText(HOST_Date)},
                                                 {C_PlanQuality, Text(DM_VIZ_POSITION_QUALITY)},
                                                 {C_HeightQuality, Text(DM_VIZ_HEIGHT_QUALITY)},
                                                 {C_PlanGrade, {}},
                                                 {C_HeightGrade, {}}};
  for (const auto& [id, title] : columns) m_table->AddCol(title, id);
  m_table->AddColSelection(C_Name, C_PlanQuality, C_HeightQuality, C_HeightGrade, C_PlanGrade);
  m_table->AddColSelection(C_Name, C_Time, C_Date, C_HeightGrade, C_PlanGrade);
  const auto [first, second] = GUI::InPlanOrder(C_Easting, C_Northing);
  m_table->AddColSelection(C_Name, first, second, C_Height);
  m_table->SetColSelection(0);
  m_onTable.Attach(m_table->GetSubject());
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_VIZ_CQ_POINTS));
}

void CheckQualityControllerC::Load() {
  const int former = m_table->GetSelectedId();
  m_points = m_job ? ReadAveragedPoints(*m_job, *m_limits) : std::vector<AveragedPointS>();
  m_table->RemoveAllRows();
  for (const AveragedPointS& point : m_points) FillRow(point);
  if (!m_points.empty() && (former == -1 || !m_table->SetSelectedId(former)))
    m_table->SetSelectedId(int(m_points.front().point.GetUniqueId()));
  Draw();
}

void CheckQualityControllerC::FillRow(const AveragedPointS& point) {
  const int row = int(point.point.GetUniqueId());
  const auto toText = [](double metres) {
    return std::isfinite(metres) ? GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance, true) : StringC(L"-");
  };
  const std::pair<ColumnT, StringC> cells[] = {
      {C_Name, point.id},
      {C_Easting, toText(point.place.GetX())},
      {C_Northing, toText(point.place.GetY())},
      {C_Height, toText(point.place.GetZ())},
      {C_Time, GUI::Time2String(point.point->GetTime())},
      {C_Date, GUI::Date2String(point.point->GetTime())},
      {C_PlanQuality, toText(point.plan)},
      {C_HeightQuality, toText(point.height)},
      {C_PlanGrade, Describe(point.planGrade, DM_VIZ_POSITION_WARNING, DM_VIZ_POSITION_ERROR)},
      {C_HeightGrade, Describe(point.heightGrade, DM_VIZ_HEIGHT_WARNING, DM_VIZ_HEIGHT_ERROR)}};
  m_table->AddRow(row);
  for (const auto& [column, text] : cells) m_table->SetCellText(column, row, text);
}

void CheckQualityControllerC::Draw() {
  GSV::AppDataManagerI& drawing = *m_map->GetViewAppDataManager(GSV::GSV_Plan);
  drawing.BeginUpdate();
  drawing.RemoveAll();
  m_items.clear();
  for (const AveragedPointS& point : m_points) {
    m_items[point.point.GetUniqueId()] =
        drawing.AddPoint(point.place, point.IsGood() ? GSV::SYM_AveragedPoint : GSV::SYM_Flag, point.id, 0);
  }
  drawing.EndUpdate();
  OnTable(0, 0);
}

const AveragedPointS* CheckQualityControllerC::GetSelected() const {
  const int id = m_table->GetSelectedId();
  const auto found = std::find_if(m_points.begin(), m_points.end(),
                                  [id](const AveragedPointS& one) { return int(one.point.GetUniqueId()) == id; });
  return found == m_points.end() ? nullptr : &*found;
}

// The map marks the point of the current row.
void CheckQualityControllerC::OnTable(int, int) {
  const AveragedPointS* point = GetSelected();
  if (point) m_map->GetSelection()->SelectAppData(m_items[point->point.GetUniqueId()]);
}

void CheckQualityControllerC::OnF3Pressed() {
  const AveragedPointS* selected = GetSelected();
  if (!selected) return TellNoPoint();
  QTN_ASSERT(Run(CTL_EditPoint, [&] {
    const Ptr<ABL::DMPointEditModelC> model(new ABL::DMPointEditModelC(m_job));
    constexpr int averaged = 1;
    model->SetMode(averaged);
    model->SetPoint(selected->point);
    return std::make_unique<ABL::DMPointEditControllerC>(model.p);
  }));
}

// The point lies where it was measured last then.
void CheckQualityControllerC::OnF4Pressed() {
  using FunctionsT = ABL::DBCommonFunctionsC;
  const AveragedPointS* selected = GetSelected();
  if (!selected) return TellNoPoint();
  if (FunctionsT::IsUsedBySetup(selected->point, true) || !GUI::Ask(0, Text(M_VIZ_CQ_DELETE, selected->id))) return;
  const bool isDeleted = ABL::CorrectPoints(m_job, [&] {
    ABL::Replace({selected->point}, m_job->FindTechnicalPoint(selected->id, SDI::PositionC::CCF_Measured));
    return true;
  });
  if (isDeleted) m_table->RemoveRow(m_table->GetSelectedId());  // marks the one before, and Load keeps that
  Load();
}

void CheckQualityControllerC::OnSHF5Pressed() {
  QTN_ASSERT(Run(CTL_Config, [this] {
    return std::make_unique<SettingsPageControllerC>(m_limits.Get(), Text(T_VIZ_CFG_CQ_TOLERANCES),
                                                     CreateTolerancePage(*m_limits));
  }));
}

void CheckQualityControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

// The point or the limits were changed, or another app has deleted a point.
void CheckQualityControllerC::OnShown() {
  m_limits->Load();  // the settings of the app have them, too
  Load();
}
}
