#include "data/KRY_EditDataManagment.h"

#include "KRY_Texts.h"
#include "gui/Complaint.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "map/KRY_MapView.h"
#include "measure/IdGenerator.h"

namespace KRY {
namespace {
using BoxC = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
enum LineT { ID_PointId = 1, ID_Count, ID_Easting, ID_Northing, ID_Height, ID_SigmaPosition, ID_SigmaHeight };
enum ColumnT { CI_SetupID, CI_Use, CI_ResidualHz, CI_ResidualVt, CI_AdjstHz, CI_AdjstVt, CI_AngleHz, CI_AngleVt };
enum MessageT { MSG_DeleteObservation = 8626, MSG_MoveObservation = 8628, MSG_ObservationExists = 8629 };
constexpr unsigned ARCHIVE_View = 2;
constexpr int VIEW_Use = 2, DLG_EDIT_OBS = 5;

GUI::EditStringCtrlC& AddPointIdLine(GUI::StandardDialogC& dialog) {
  LineC& line = *dialog.AddCtrl(std::make_unique<LineC>(LineC::IC_String));
  line.SetId(ID_PointId);
  line.SetCaption(HostText(HOST_PointId));
  auto& input = *line.GetStringInputCtrl();
  input.SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
  input.SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  return input;
}
}

// ---- coordinates

CoordinatesDlgC::CoordinatesDlgC(TwoRayFixModelC& model) : m_model(model) {
  AddPointIdLine(*this);
  GUI::AddOutput(*this, LineC::IC_Int, Text(P_KRY_NUM_MEASURES))->SetId(ID_Count);
  const auto [first, second] =
      GUI::InPlanOrder(std::pair(ID_Easting, HOST_Easting), std::pair(ID_Northing, HOST_Northing));
  for (const auto& [id, caption] : {first, second, std::pair(ID_Height, HOST_Height)})
    GUI::AddOutput(*this, LineC::IC_Distance, HostText(caption))->SetId(id);
  GUI::AddOutput(*this, LineC::IC_Distance, Text(P_KRY_SIGMA_POSIT))->SetId(ID_SigmaPosition);
  GUI::AddOutput(*this, LineC::IC_Distance, Text(P_KRY_SIGMA_HEIGHT))->SetId(ID_SigmaHeight);
  QTN_ASSERT(Group(ID_PointId, ID_Count) && Group(first.first, ID_Height) && Group(ID_SigmaPosition, ID_SigmaHeight));
}

void CoordinatesDlgC::SetNumber(int line, double value) {
  GUI::EditValueCtrlC& input = *GetCtrlAs<LineC>(line)->GetValueInputCtrl();
  if (std::isfinite(value))
    input.SetValue(value);
  else
    input.SetEmpty();
}

void CoordinatesDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const IntersectInfoC* point = m_model.GetCurrent();
  if (!point) return;
  const auto deviation = [&](int dimension) {
    double value = 0;
    return point->position.GetQuality().GetCQ(dimension, value) ? value : GMP::NaN();
  };
  const bool hasPlan = point->TestStatus(ST_Position), hasHeight = point->TestStatus(ST_Height);
  if (auto* id = GetCtrlAs<LineC>(ID_PointId); !id->IsChanged())  // else it is typed
    id->GetStringInputCtrl()->SetString(point->pointId);
  SetNumber(ID_Count, double(point->observations.size()));
  SetNumber(ID_Easting, hasPlan ? point->position.GetOrd2() : GMP::NaN());
  SetNumber(ID_Northing, hasPlan ? point->position.GetOrd1() : GMP::NaN());
  SetNumber(ID_Height, hasHeight ? point->position.GetOrd3() : GMP::NaN());
  SetNumber(ID_SigmaPosition, deviation(2));
  SetNumber(ID_SigmaHeight, deviation(1));
}

bool CoordinatesDlgC::Rename() {
  const IntersectInfoC* point = m_model.GetCurrent();
  const StringC newId = GetCtrlAs<LineC>(ID_PointId)->GetStringInputCtrl()->GetString();
  if (!point || newId == point->pointId) return true;
  if (newId.IsEmpty()) {
    GUI::Complain(*this, HostText(HOST_ValueMissing));
    return false;
  }
  const StringC formerId = point->pointId;
  return m_model.RenamePoint(formerId, newId);
}

// ---- observations

ObservationsTableDlgC::ObservationsTableDlgC(TwoRayFixModelC& model)
    : TableDlgC(ARCHIVE_View,
                {{CI_SetupID, Text(O_KRY_SETUPID)},
                 {CI_Use, Text(O_KRY_USE)},
                 {CI_ResidualHz, Text(O_KRY_RESIDUAL_HZ)},
                 {CI_ResidualVt, Text(O_KRY_RESIDUAL_VT)},
                 {CI_AdjstHz, Text(O_KRY_ADJUSTED_HZ)},
                 {CI_AdjstVt, Text(O_KRY_ADJUSTED_VT)},
                 {CI_AngleHz, Text(O_KRY_ANGLE_HZ)},
                 {CI_AngleVt, Text(O_KRY_ANGLE_VT)}},
                {{CI_AngleHz, CI_AngleVt, -1}, {CI_AdjstHz, CI_AdjstVt, -1}, {CI_Use, CI_ResidualHz, CI_ResidualVt}}),
      m_model(model) {
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this);
  SetFunctionKey(GUI::SHFK4, Text(K_KRY_USE_HZ), this);
  SetFunctionKey(GUI::SHFK5, Text(K_KRY_USE_VT), this);
}

void ObservationsTableDlgC::RefreshControls() {
  if (const IntersectInfoC* point = m_model.GetCurrent()) {
    std::vector<int> rows(point->observations.size());
    std::iota(rows.begin(), rows.end(), 0);
    Fill(rows, GetList().GetSelectedId(), [&](int rowId) { FillRow(point->observations[size_t(rowId)], rowId); });
  }
  TableDlgC::RefreshControls();
}

void ObservationsTableDlgC::FillRow(const ObservationDataC& observation, int rowId) {
  const auto set = [&](int column, bool used, double angle) {
    SetCell(column, rowId, ToText(used ? angle : GMP::NaN(), LineC::IC_Angle));
  };
  const bool hz = observation.useHz, vt = observation.useVt;
  const ObservationResultC& result = observation.result;
  SetCell(CI_SetupID, rowId, observation.setupId);
  SetCell(CI_Use, rowId, StringC(hz ? L"Hz" : L"-") + L"/" + (vt ? L"Vt" : L"-"));
  set(CI_ResidualHz, hz, result.hzResidual);
  set(CI_ResidualVt, vt, result.vtResidual);
  set(CI_AdjstHz, hz, result.hzAdjusted);
  set(CI_AdjstVt, vt, result.vtAdjusted);
  set(CI_AngleHz, hz, observation.measurement.GetHzAngle());
  set(CI_AngleVt, vt, observation.measurement.GetVAngle());
}

const ObservationDataC* ObservationsTableDlgC::GetSelected() {
  const IntersectInfoC* point = m_model.GetCurrent();
  const size_t row = size_t(GetList().GetSelectedId());
  return point && row < point->observations.size() ? &point->observations[row] : nullptr;
}

void ObservationsTableDlgC::SwitchUse(bool ObservationDataC::*angle) {
  if (!GetSelected()) return;
  const size_t row = size_t(GetList().GetSelectedId());
  if (m_model.SwitchUse(StringC(m_model.GetCurrent()->pointId), row, angle)) GetList().SetColSelection(VIEW_Use);
}

void ObservationsTableDlgC::OnF4Pressed() {
  const ObservationDataC* observation = GetSelected();
  if (!observation) return;
  const StringC pointId = m_model.GetCurrent()->pointId;
  const size_t row = size_t(GetList().GetSelectedId());
  if (GUI::Ask(MSG_DeleteObservation, Text(M_KRY_DELETE_OBSERVATION, observation->setupId, pointId)))
    m_model.DeleteObservation(pointId, row);
}

void ObservationsTableDlgC::OnF3Pressed() {
  if (!GetSelected()) return;
  GUI::ControllerC& screen = *GetController();
  const size_t row = size_t(GetList().GetSelectedId());
  if (QTN_ASSERT(screen.AddDialog(DLG_EDIT_OBS, std::make_unique<EditObservationDlgC>(m_model, row))))
    QTN_ASSERT(screen.SetActiveDialog(DLG_EDIT_OBS, true));
}

// ---- one observation

EditObservationDlgC::EditObservationDlgC(TwoRayFixModelC& model, size_t observation)
    : m_model(model), m_pointId(model.GetCurrent()->pointId), m_observation(observation) {
  const ObservationDataC& shown = model.GetCurrent()->observations[observation];
  SetTitle(Text(T_KRY_EDIT_OBSERVATION));
  auto* setup = GUI::AddOutput(*this, LineC::IC_String, HostText(HOST_SetupId));
  setup->GetStringInputCtrl()->SetString(shown.setupId);
  m_newId = &AddPointIdLine(*this);
  m_newId->SetString(m_pointId);
  const auto addAngle = [&](unsigned caption, bool used, double angle) {
    LineC* line = GUI::AddOutput(*this, LineC::IC_Angle, HostText(caption));
    line->GetValueInputCtrl()->SetValue(used ? angle : GMP::NaN());
    return line;
  };
  LineC* hz = addAngle(HOST_HorizontalAngle, shown.useHz, shown.measurement.GetHzAngle());
  LineC* v = addAngle(HOST_VerticalAngle, shown.useVt, shown.measurement.GetVAngle());
  QTN_ASSERT(Group(setup, GetCtrl(ID_PointId)) && Group(hz, v));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  for (const int key : {GUI::FK3, GUI::FK4, GUI::SHFK4, GUI::SHFK5})
    SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
}

void EditObservationDlgC::OnF1Pressed() {
  const StringC newId = m_newId->GetString();
  if (newId.IsEmpty()) {
    GUI::Complain(*this, HostText(HOST_ValueMissing));
    return;
  }
  if (newId == m_pointId || !GUI::Ask(MSG_MoveObservation, Text(M_KRY_RENAME_OBSERVATION, m_pointId, newId))) {
    Close(GUI::EC_KEY_ESC);
    return;
  }
  const IntersectInfoC* from = m_model.GetIntersectContainer().Find(m_pointId);
  const IntersectInfoC* to = m_model.GetIntersectContainer().Find(newId);
  if (!QTN_ASSERT(from)) return;
  const StringC setupId = from->observations[m_observation].setupId;
  if (to && to->HasObservation(setupId)) {
    GUI::ShowMessage(BoxC::MT_Warning, MSG_ObservationExists, Text(M_KRY_OBSERVATION_EXITS, setupId, newId));
    return;
  }
  if (!to && !ABL::CheckPointId(newId, ABL::SI_Any)) return;  // with a second ray that point would lie here
  Close(m_model.MoveObservation(m_pointId, m_observation, newId) ? GUI::EC_KEY_CONT : GUI::EC_KEY_ESC);
}

// ---- the screen

EditDataManagmentTabbedControllerC::EditDataManagmentTabbedControllerC(TwoRayFixModelC& model)
    : m_model(model), m_modelEvents(this, &EditDataManagmentTabbedControllerC::OnModelEvent) {
  SetTextApplId(KRY_APP_ID);
  SetTitle(model.GetCurrent()->pointId);
  m_coordinates = GetTabbedDialog()->AddPage(std::make_unique<CoordinatesDlgC>(model), HostText(HOST_Coordinates));
  GetTabbedDialog()->AddPage(std::make_unique<ObservationsTableDlgC>(model), HostText(HOST_Observations));
  GetTabbedDialog()->AddPage(std::make_unique<MapViewDlgC>(model), HostText(HOST_Map));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK3, HostText(NO_TEXT), nullptr, false);
  m_modelEvents.Attach(model.GetDataChangedNotifier());
}

void EditDataManagmentTabbedControllerC::OnModelEvent(int, int) {
  if (m_model.GetCurrent())
    GetTabbedDialog()->RefreshControls();
  else
    Close(GUI::EC_KEY_CONT);
}

void EditDataManagmentTabbedControllerC::OnActiveDialogClosed(int id, int result) {
  TabbedControllerC::OnActiveDialogClosed(id, result);
  if (id == DLG_EDIT_OBS) RemoveDialog(id);
}

void EditDataManagmentTabbedControllerC::OnF1Pressed() {
  if (m_coordinates->Rename()) Close(GUI::EC_KEY_CONT);
}
}
