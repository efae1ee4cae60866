#include "columns/HYB_DataManagementColumn.h"

#include "HYB_Texts.h"
#include "base/HostTexts.h"
#include "columns/HYB_ColumnCentreMeas.h"
#include "columns/HYB_ColumnLine.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "model/HYB_AppDbResults.h"

namespace HYB {
namespace {
using LineT = GUI::ComboLineCtrlC;
enum { CTL_Measure = 1 };
enum { OVERWRITE_No = 1, OVERWRITE_Yes = 2 };

// How many points were measured, and how well they agree.
void ShowMeasured(const GUI::TabbedDialogC& pages, const Column& column) {
  for (const auto& [caption, value] : {std::pair(P_HYB_CORNERS_COUNT, double(column.GetPointCount())),
                                       {P_HYB_STD_X, column.GetCenterStatisticX().StdDev},
                                       {P_HYB_STD_Y, column.GetCenterStatisticY().StdDev},
                                       {P_HYB_STD_Z, column.GetCenterStatisticHt().StdDev}})
    if (LineT* line = FindLine(pages, Text(caption)))
      value >= 0 ? line->GetValueInputCtrl()->SetValue(value) : line->GetValueInputCtrl()->SetEmpty();
}

// Behind the quality. The place of a measured column is not typed.
void AddColumnLines(GUI::TabbedDialogC& pages, const Column& column) {
  auto* page = dynamic_cast<GUI::StandardDialogC*>(pages.GetPage(0));
  LineT* quality = QTN_ASSERT(page) ? FindLine(*page, HostText(HOST_Quality3D)) : nullptr;
  auto* next = quality ? dynamic_cast<GUI::CtrlC*>(quality->GetNextSibling()) : nullptr;
  if (!QTN_ASSERT(next)) return;
  for (const auto text : {HOST_Easting, HOST_Northing, HOST_Height})
    if (LineT* place = FindLine(*page, HostText(text))) place->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  const auto add = [&](TextTokenT caption, int kind) {
    auto* line = page->InsertBeforeCtrl(next, std::make_unique<LineT>(kind));
    line->SetCaption(Text(caption));
    line->SetEmptyAllowed(true);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    return line;
  };
  LineT* first = add(P_HYB_CORNERS_COUNT, LineT::IC_Int);
  if (column.Type == Column::MT_Corners) {
    add(P_HYB_STD_X, LineT::IC_Distance);
    add(P_HYB_STD_Y, LineT::IC_Distance);
  }
  page->Group(first, add(P_HYB_STD_Z, LineT::IC_Distance));
  ShowMeasured(pages, column);
}

// The names go on from the column that was stored last.
StringC ProposeName(const AppModel& model) {
  const ColumnsT& columns = model.GetMeasuredColumns();
  const auto last = std::max_element(columns.begin(), columns.end(), [](const ColumnPtrT& a, const ColumnPtrT& b) {
    return a->CenterMeasured.GetUniqueId() < b->CenterMeasured.GetUniqueId();
  });
  const auto id = MakePtr<ABL::PointIdModelC>();
  ABL::IdGeneratorC ids(ABL::IdGeneratorC::GK_Design, id.Get(), model.GetMeasJob());
  ids.StartFrom(last == columns.end() ? StringC(L"C1") : (*last)->Name);
  StringC name;
  ids.GetNextPointId(name);
  return name;
}

SDI::PositionC MakePosition(const Column& column) {
  using PositionT = SDI::PositionC;
  auto position = GMP::ToPosition(column.GetCenter().ToGMP());
  position.SetInstrumentGroup(PositionT::IG_TPS);
  position.SetCoordinateSourcePos(PositionT::CSRC_Computed);
  position.SetCoordinateSourceHgt(PositionT::CSRC_Computed);
  position.SetCoordinateClass(PositionT::CC_Control);
  position.SetCoordinateSubClass(PositionT::CSC_User);
  position.SetQuality(column.GetQuality());
  return position;
}
}

// ---- a new centre

ColumnNewController::ColumnNewController(AppModel& model, ColumnPtrT column, const ODM::DbApplicationRefC& application,
                                         const Column::PointsT& outdated)
    : DMPointNewControllerC(new ABL::DMPointNewModelC(model.GetMeasJob())),
      m_model(model),
      m_column(std::move(column)),
      m_application(application),
      m_outdated(outdated) {
  const StringC name = m_column->IsEmpty() ? ProposeName(model) : m_column->Name;
  dynamic_cast<ABL::DMPointNewModelC&>(*GetModel()).GetPoint()->SetPointId(name, false);
  SetPosition(MakePosition(*m_column));
}

void ColumnNewController::OnInitController() {
  DMPointNewControllerC::OnInitController();
  SetTitle(Text(T_HYB_STORE_COLUMN));
  AddColumnLines(*GetTabbedDialog(), *m_column);
}

// Another app may have corrected the measured points: the centre is another one then. Without one of them, too.
void ColumnNewController::OnReturned() {
  DMPointNewControllerC::OnReturned();
  m_model.ReadJobs();
  const Column::PointsT& points = *m_column->GetMeasuredPoints();
  if (!std::all_of(points.begin(), points.end(), [](const auto& point) { return point.IsValid(); }) ||
      !m_model.MatchAndCalculate(*m_column))
    return void(Close(GUI::EC_KEY_ESC));
  SetPosition(MakePosition(*m_column));
  ShowMeasured(*GetTabbedDialog(), *m_column);
  const StringC former = m_column->Name;
  m_column->TakeStoredName();
  GUI::ComboLineCtrlC* id = FindLine(*GetTabbedDialog(), HostText(HOST_PointId));
  if (id && id->GetStringInputCtrl()->GetString() == former) id->GetStringInputCtrl()->SetString(m_column->Name);
}

int ColumnNewController::ConfirmOverwrite(const StringC& name) {
  const auto existing = dynamic_cast<ABL::DMPointNewModelC&>(*GetModel()).GetTechPointToOverwrite();
  if (!IsColumnCenter(existing)) {
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, name);
    return OVERWRITE_No;
  }
  return GUI::Ask(0, Text(M_HYB_WRN_OVERWRITE_COLUMN, name)) ? OVERWRITE_Yes : OVERWRITE_No;
}

bool ColumnNewController::WriteRecords(const ODM::DbTechnicalPointRefC& center) {
  m_column->CenterMeasured = center;
  return StoreColumn(*m_column, m_application) && m_model.DeletePoints(*m_column, m_outdated);
}

void ColumnNewController::OnPointStored() {
  m_column->CenterMeasured = GetStoredPoint();
  m_column->Name = GetStoredPoint()->GetPointId();
  m_model.ReadJobs();
}

// ---- a stored one

ColumnEditController::ColumnEditController(AppModel& model, ColumnPtrT column)
    : DMPointEditControllerC(new ABL::DataManagementModelC(model.GetJobOf(*column))),
      m_model(model),
      m_column(std::move(column)) {
  dynamic_cast<ABL::DataManagementModelC&>(*GetModel()).SetSelectedPoint(m_column->GetTechPoint());
}

void ColumnEditController::OnInitController() {
  DMPointEditControllerC::OnInitController();
  if (!m_column->GetMeasuredPoints()) return;
  SetTitle(Text(T_HYB_STORE_COLUMN));
  AddColumnLines(*GetTabbedDialog(), *m_column);
  SetFunctionKey(GUI::FK5, HostText(HOST_Measure), this);
}

void ColumnEditController::OnF5Pressed() {
  QTN_ASSERT(Run(CTL_Measure, [this] { return std::make_unique<ColumnCentreMeasController>(m_model, *m_column); }));
}
void ColumnEditController::OnActiveControllerClosed(int id, int result) {
  DMPointEditControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_Measure) return;
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT) OnF1Pressed();  // with what was typed here
}
}
