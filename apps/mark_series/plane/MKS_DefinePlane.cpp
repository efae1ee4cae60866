#include "plane/MKS_DefinePlane.h"

#include "MKS_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SettingsPage.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "map/AppData.h"
#include "measure/TblMeasurement.h"
#include "screens/PointLines.h"

namespace MKS {
namespace {
enum { CTL_Survey = 1 };
constexpr const char* COLOUR = "#f7931e";
}

// Tells which of its two lines has the focus.
class DefineVertPlaneControllerC::InputPageC : public ABL::SettingsPageC {
 public:
  InputPageC(VerticalPlaneC& plane, std::function<void(int index)> focused) : m_focused(std::move(focused)) {
    using LineT = ABL::DataManagementPointCtrlC;
    for (const int i : {0, 1})
      m_lines.at(size_t(i)) = AddOwnLine(
          Text(i == 0 ? P_MKS_PLANE_1ST_POINT : P_MKS_PLANE_2ND_POINT), std::make_unique<LineT>(ABL::GetMeasJob()),
          [&plane, i](LineT& line) { line.SetPointRef(plane.GetPoint(i)); },
          [&plane, i](LineT& line) { plane.SetPoint(i, line.GetPointRef()); });
    for (GUI::BaseCtrlC* line : m_lines) m_onLine.Attach(line->GetSubject());
    AddRemark(Text(L_MKS_VERTICAL_PLANE_DEFINITION));
  }
  void OnChildFocusGot(int id) override {
    SettingsPageC::OnChildFocusGot(id);
    m_focused(id - 1);
  }
  void Focus(int index) { m_lines.at(size_t(index))->SetFocus(); }

 private:
  void OnLine(int event, int) {  // the map shows the wall as soon as both lines do
    if (event == GUI::CE_SelectionChanged || event == GUI::CE_EditEnd) UpdateData();
  }
  std::function<void(int)> m_focused;
  std::array<ABL::DataManagementPointCtrlC*, 2> m_lines;
  OBS::ObserverC m_onLine{this, &InputPageC::OnLine};
};

DefineVertPlaneControllerC::DefineVertPlaneControllerC(VerticalPlaneC& plane) : m_plane(plane) {
  SetTextApplId(MKS_APP_ID);
  SetTitle(Text(T_MKS_DEFINE_VERTICAL_PLANE));
  if (!m_plane.GetPoint(0).IsValid() && !m_plane.GetPoint(1).IsValid()) m_plane.Load();
  auto page = std::make_unique<InputPageC>(m_plane, [this](int index) { m_next = index; });
  m_page = page.get();
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_MKS_INPUT));
  m_map = GetTabbedDialog()->SetMapCtrl(std::make_unique<GSV::GeospatialViewCtrlC>());
  ABLEx::SetUpSurveyMap(*m_map, {.Job = ABL::GetMeasJob(), .Selectable = GSV::ObjectTypeSetC{GSV::OT_Point}});
  m_map->GetSelection()->SetMultiSelectionMode(false);
  m_onSelection.Attach(m_map->GetSelection()->GetSubject());
  m_onPlane.Attach(m_plane.GetSubject());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK5, Text(K_MKS_MEASURE), this);
  Draw();
}

void DefineVertPlaneControllerC::TakePoint(const ODM::DbTechnicalPointRefC& point) {
  m_plane.SetPoint(m_next, point);
  m_next = 1 - m_next;
  m_page->RefreshControls();
  m_page->Focus(m_next);
}

void DefineVertPlaneControllerC::OnMapSelection(int, int) {
  const auto item = m_map->GetSelection()->GetItem(GSV::OT_Point, 0);
  if (!item.GetDatabase()) return;
  TakePoint(item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId()));
  GUI::ShowInfo(Text(m_next == 1 ? I_MKS_SELECT_2ND_POINT : I_MKS_SELECT_1ST_POINT));
}

// Flags at the chosen points. The line between them, and on it the wall as an upright rectangle, as high as it is long,
// with the direction that it faces.
void DefineVertPlaneControllerC::Draw() {
  GSV::AppDataManagerI* layer = m_map->GetViewAppDataManager(GSV::GSV_Plan);
  if (!QTN_ASSERT(layer)) return;
  layer->RemoveAll();
  for (const int i : {0, 1}) {
    GMP::Point3DC place;
    if (ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(m_plane.GetPoint(i), place, false))
      layer->AddPoint(place, GSV::SYM_Flag, {}, GSV::ADF_None);
  }
  if (!m_plane.Create()) return;
  const SDI::PositionC &first = m_plane.GetEnd(0), &second = m_plane.GetEnd(1);
  layer->AddLine(GSV::CoordPntVecT(GMP::ToPoint(first), GMP::ToPoint(second)), GSV::LS_Solid, COLOUR,
                 GSV::ADF_Emphasised);
  const double length = m_plane.Project(second).station;
  const auto known = [](double height) { return height > SDI::NO_HEIGHT ? height : 0; };
  const double foot = std::min(known(first.GetOrd3()), known(second.GetOrd3()));
  const auto corner = [&](double station, double offset, double height) {
    return GMP::ToPoint(m_plane.GetPosition({station, offset}, height));
  };
  const std::array corners = {corner(0, 0, foot), corner(length, 0, foot), corner(length, 0, foot + length),
                              corner(0, 0, foot + length)};
  for (size_t i = 0; i < corners.size(); ++i)
    layer->AddLine(GSV::CoordPntVecT(corners[i], corners[(i + 1) % corners.size()]), GSV::LS_Solid, COLOUR,
                   GSV::ADF_None);
  layer->AddArrow(
      GSV::CoordPntVecT(corner(length / 2, 0, foot + length / 2), corner(length / 2, length / 4, foot + length / 2)),
      GSV::LS_Solid, GSV::AHP_End, COLOUR);
}

void DefineVertPlaneControllerC::OnF1Pressed() {
  m_page->UpdateData();
  if (!m_plane.Create()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, Text(M_MKS_UNABLE_CREATE_PLANE));
    return;
  }
  m_plane.Store();
  Close(GUI::EC_KEY_CONT);
}

void DefineVertPlaneControllerC::OnF5Pressed() {
  m_page->UpdateData();
  auto survey = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_MEASURE_TPS_POINTS);
  auto* model = survey ? dynamic_cast<TBL::SurveyModelC*>(survey->GetModel()) : nullptr;
  if (!QTN_ASSERT(model)) return;
  model->SetOptions(model->GetOptions() | ABL::SO_OnePoint);
  AddController(CTL_Survey, std::move(survey), true);
}

void DefineVertPlaneControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_Survey) return;
  const auto* model = dynamic_cast<TBL::SurveyModelC*>(GetController(id)->GetModel());
  const auto point = model ? model->GetStoredPoint() : ODM::DbTechnicalPointRefC();
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT && point.IsValid()) TakePoint(point);
}
}
