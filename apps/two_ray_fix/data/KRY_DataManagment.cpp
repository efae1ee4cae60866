#include "data/KRY_DataManagment.h"

#include "KRY_Texts.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "data/KRY_EditDataManagment.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"
#include "map/KRY_MapView.h"
#include "measure/SubControllers.h"
#include "measure/TblMeasurement.h"

namespace KRY {
namespace {
enum SubControllerT { CTL_EditPoint = 1, CTL_PositTelescope = 2 };
enum ColumnT {
  CI_PointId,
  CI_NumMeasures,
  CI_Time,
  CI_Date,
  CI_SigmaPosit,
  CI_SigmaHeight,
  CI_Easting,
  CI_Northing,
  CI_Height
};
enum MessageT { MSG_DeletePoint = 8627, MSG_ObserveNext = 8632 };
constexpr unsigned ARCHIVE_View = 1;
constexpr int LENGTH = 9;

std::array<int, 3> GetPlaceColumns() {
  const auto [first, second] = GUI::InPlanOrder(CI_Easting, CI_Northing);
  return {first, second, CI_Height};
}
}

DataManagmentTableDlgC::DataManagmentTableDlgC(TwoRayFixModelC& model)
    : TableDlgC(ARCHIVE_View,
                {{CI_PointId, HostText(HOST_Point)},
                 {CI_NumMeasures, Text(O_KRY_NUM_MEASURES)},
                 {CI_Date, HostText(HOST_Date)},
                 {CI_Time, HostText(HOST_Time)},
                 {CI_SigmaPosit, Text(O_KRY_SIGMA_POSIT)},
                 {CI_SigmaHeight, Text(O_KRY_SIGMA_HEIGHT)},
                 {CI_Easting, HostText(HOST_Easting)},
                 {CI_Northing, HostText(HOST_Northing)},
                 {CI_Height, HostText(HOST_Height)}},
                {{CI_NumMeasures, CI_SigmaPosit, CI_SigmaHeight}, GetPlaceColumns(), {CI_Date, CI_Time, -1}}),
      m_model(model),
      m_selection([this](int event, int) {
        if (event == GUI::EV_TableSelection) OnSelection();
      }) {
  m_selection.Attach(GetList().GetSubject());
  if (TPI::HasMotors() || !TPI::Sensor()->IsConnected()) SetFunctionKey(GUI::FK2, HostText(HOST_TurnTo), this);
  SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this);
}

void DataManagmentTableDlgC::RefreshControls() {
  const auto& points = m_model.GetIntersectContainer().GetPoints();
  std::vector<int> rows;
  for (size_t i = 0; i < points.size(); ++i)
    if (!points[i].observations.empty()) rows.push_back(int(i));
  const IntersectInfoC* current = m_model.GetCurrent();
  Fill(rows, current ? int(current - points.data()) : GetList().GetSelectedId(), [this](int rowId) { FillRow(rowId); });
  OnSelection();
  TableDlgC::RefreshControls();
}

void DataManagmentTableDlgC::FillRow(int rowId) {
  const IntersectInfoC& point = m_model.GetIntersectContainer().GetPoints()[size_t(rowId)];
  const bool hasPlan = point.TestStatus(ST_Position);
  const auto deviation = [&](int dimension) {
    double value = 0;
    return point.position.GetQuality().GetCQ(dimension, value) ? value : GMP::NaN();
  };
  SetCell(CI_PointId, rowId, point.pointId);
  SetCell(CI_NumMeasures, rowId, StringC::Formatted(L"%d", point.observations.size()));
  SetCell(CI_Date, rowId, GUI::Date2String(point.time));
  SetCell(CI_Time, rowId, GUI::Time2String(point.time));
  SetCell(CI_SigmaPosit, rowId, ToText(deviation(2), LENGTH));
  SetCell(CI_SigmaHeight, rowId, ToText(deviation(1), LENGTH));
  SetCell(CI_Easting, rowId, ToText(hasPlan ? point.position.GetOrd2() : GMP::NaN(), LENGTH));
  SetCell(CI_Northing, rowId, ToText(hasPlan ? point.position.GetOrd1() : GMP::NaN(), LENGTH));
  SetCell(CI_Height, rowId, ToText(point.TestStatus(ST_Height) ? point.position.GetOrd3() : GMP::NaN(), LENGTH));
}

void DataManagmentTableDlgC::OnSelection() {
  const auto& points = m_model.GetIntersectContainer().GetPoints();
  const int selected = GetList().GetSelectedId();
  const bool isPoint = !GetList().IsListEmpty() && selected >= 0 && size_t(selected) < points.size();
  m_model.GetIntersectContainer().SetCurrent(isPoint ? points[size_t(selected)].pointId : StringC());
  const IntersectInfoC* current = m_model.GetCurrent();
  EnableFunctionKey(GUI::FK2, current && current->TestStatus(ST_Position));
  EnableFunctionKey(GUI::FK4, current);
  if (GUI::ControllerC* screen = GetController()) screen->EnableFunctionKey(GUI::FK3, current);
  RefreshFunctionKeys();
}

void DataManagmentTableDlgC::OnF2Pressed() {
  const IntersectInfoC* point = m_model.GetCurrent();
  double hz = 0, v = 0;
  if (!point || !TBL::MeasurementC::CheckSensor(true) || !TBLEx::DirectionToPoint(point->position, 0, hz, v)) return;
  auto telescope = std::make_unique<TBL::PositTelescopeControllerC>();
  if (std::isfinite(v))
    telescope->SetAngles(hz, v);
  else
    telescope->SetHz(hz);
  GUI::ControllerC& screen = *GetController();
  if (QTN_ASSERT(screen.AddController(CTL_PositTelescope, std::move(telescope))))
    QTN_ASSERT(screen.SetActiveController(CTL_PositTelescope, true));
}

void DataManagmentTableDlgC::OnF4Pressed() {
  const IntersectInfoC* point = m_model.GetCurrent();
  if (!point) return;
  const StringC id = point->pointId;
  if (GUI::Ask(MSG_DeletePoint, Text(M_KRY_DELETE_POINT_AND_OBS, id)) && m_model.DeletePoint(id)) RefreshControls();
}

DataManagmentTabbedControllerC::DataManagmentTabbedControllerC(TwoRayFixModelC& model) : m_model(model) {
  SetTextApplId(KRY_APP_ID);
  SetTitle(Text(T_KRY_INTERSECTED_POINTS));
  m_table = GetTabbedDialog()->AddPage(std::make_unique<DataManagmentTableDlgC>(model), HostText(HOST_Points));
  GetTabbedDialog()->AddPage(std::make_unique<MapViewDlgC>(model), HostText(HOST_Map));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
}

void DataManagmentTabbedControllerC::OnReturned() {
  TabbedControllerC::OnReturned();
  m_table->RefreshControls();
}

void DataManagmentTabbedControllerC::OnF1Pressed() {
  const IntersectInfoC* point = m_model.GetCurrent();
  if (point && GUI::Ask(MSG_ObserveNext, Text(M_KRY_MEASURE_OBSERVATION, point->pointId)))
    m_model.SetPointId(point->pointId);
  Close(GUI::EC_KEY_CONT);
}

void DataManagmentTabbedControllerC::OnF3Pressed() {
  if (!m_model.GetCurrent()) return;
  if (QTN_ASSERT(AddController(CTL_EditPoint, std::make_unique<EditDataManagmentTabbedControllerC>(m_model))))
    QTN_ASSERT(SetActiveController(CTL_EditPoint, true));
}

void DataManagmentTabbedControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
