#include "define/GVM_DefineRefLine.h"

#include "base/HostTexts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "stakeout/GVM_GridMapHelper.h"

namespace GVM {
namespace {

std::unique_ptr<ABL::PointSelectionCtrlC> MakePointLine(GroveMarkModelC& model) {
  if (ABL::ControlDataC::Instance()->IsUsed()) return std::make_unique<ABL::CdatPointSelectionCtrlC>();
  return std::make_unique<ABL::DataManagementPointCtrlC>(model.GetStoringDatabase());
}
}

DefineRefLineControllerC::DefineRefLineControllerC(GroveMarkModelC* model) : m_model(*model) {
  QTN_ASSERT(SetModel(model));
  m_model.LoadRefLine();
}

void DefineRefLineControllerC::OnInitController() {
  SetTitle(Text(T_GVM_DEFINE_REFLINE));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  auto input = std::make_unique<DefineRefLineInputDlgC>(m_model);
  m_input = input.get();
  GetTabbedDialog()->AddPage(std::move(input), Text(TT_GVM_INPUT_PAGE));
  GetTabbedDialog()->AddPage(std::make_unique<DefineRefLineViewDialogC>(m_model), HostText(HOST_Map));
  TabbedControllerC::OnInitController();
}

void DefineRefLineControllerC::OnF1Pressed() {
  switch (m_model.GetData()->m_oRefLine.Create()) {
    case ReferenceLineC::RL_NotBuilt:
      if (m_input->HasUnknownPoint()) {
        GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
        return;
      }
      GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, Text(M_GVM_CREATE_REFLINE_FAILS));
      return;
    case ReferenceLineC::RL_NotConverted:
      GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, HostText(HOST_NotConverted));
      return;
    case ReferenceLineC::RL_Ok:
      QTN_ASSERT(m_model.StoreRefLine());
      Close(GUI::EC_KEY_CONT);
  }
}

DefineRefLineInputDlgC::DefineRefLineInputDlgC(GroveMarkModelC& model) : m_refLine(model.GetData()->m_oRefLine) {
  constexpr TextTokenT CAPTIONS[] = {P_GVM_REFLINE_FIRST_POINT, P_GVM_REFLINE_SECOND_POINT};
  for (size_t i = 0; i < m_points.size(); ++i) {
    m_points[i] = AddCtrl(MakePointLine(model));
    m_points[i]->SetId(int(i) + 1);
    m_points[i]->SetCaption(Text(CAPTIONS[i]));
    m_points[i]->SetEmptyAllowed(true);
    m_onValue.Attach(m_points[i]->GetSubject());
  }
  Group(m_points[0], m_points[1]);
  AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_GVM_DEFINE_REFLINE_INFO));
  m_onRefLine.Attach(m_refLine.GetSubject());
}

void DefineRefLineInputDlgC::RefreshControls() {
  for (int i = 0; i < 2; ++i) m_points[size_t(i)]->SetPointRef(m_refLine.GetPoint(i));
}

bool DefineRefLineInputDlgC::HasUnknownPoint() {
  const auto unknown = std::ranges::find_if(
      m_points, [](auto* line) { return !line->GetPointId().IsEmpty() && !line->GetPointRef().IsValid(); });
  if (unknown == m_points.end()) return false;
  (*unknown)->SetFocus();
  return true;
}

void DefineRefLineInputDlgC::OnChildFocusGot(int ctrlId) {
  if (ctrlId == 1 || ctrlId == 2) m_refLine.SetCurrentPointIndex(ctrlId - 1);
}

void DefineRefLineInputDlgC::OnValueChanged(int event, int ctrlId) {
  const int index = ctrlId - 1;
  if (event == GUI::CE_SelectionChanged || event == GUI::CE_SelectionTaken)
    m_refLine.SetPoint(index, m_points[size_t(index)]->GetPointRef());
  if (event == GUI::CE_SelectionTaken) {  // on to the other point
    m_refLine.SetCurrentPointIndex(1 - index);
    m_refLine.GetSubject().Notify(ReferenceLineC::EV_PointWanted, 1 - index);
  }
}

void DefineRefLineInputDlgC::OnRefLineChanged(int event, int index) {
  if (event == ReferenceLineC::EV_PointTapped) RefreshControls();
  if (event == ReferenceLineC::EV_PointWanted) m_points[size_t(index)]->SetFocus();
}

DefineRefLineViewDialogC::DefineRefLineViewDialogC(GroveMarkModelC& model) : m_refLine(model.GetData()->m_oRefLine) {
  GSV::GeospatialViewCtrlC& map = *GetGsvCtrl();
  QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(map, ABL::JobHelperRefC(), model.GetDataJobs()));
  GetSelection()->SetSelectableTypes({GSV::OT_Point});
  ABLEx::GsvTool(&map).AddStandardContextMenu();
  m_onSelection.Attach(GetSelection()->GetSubject());
}

void DefineRefLineViewDialogC::OnShow() {
  GeospatialViewDialogC::OnShow();
  SelectPoints();
  Redraw();
}

void DefineRefLineViewDialogC::OnMapSelectionChanged(int id, int type) {
  if (type != GSV::OT_Point) return;
  const GSV::ItemT last = GetSelection()->GetItem(GetSelection()->GetItemCount() - 1);
  const int index = m_refLine.GetCurrentPointIndex(), other = 1 - index;
  ODM::DbTechnicalPointRefC tapped = m_refLine.GetPoint(m_refLine.GetPoint(0).GetUniqueId() == uint32_t(id) ? 0 : 1);
  if (last.GetDatabase() && last.GetUniqueId() == uint32_t(id)) {
    tapped = last.GetDatabase()->Get<ODM::DbTechnicalPointC>(last.GetUniqueId());
  } else if (tapped.IsNull() || tapped == m_tapped || (index == 1 && tapped == m_refLine.GetPoint(0))) {
    SelectPoints();  // the line has it, and it was tapped a second time
    return;
  }
  m_refLine.SetPoint(index, m_tapped = tapped);
  m_refLine.SetCurrentPointIndex(other);
  m_refLine.GetSubject().Notify(ReferenceLineC::EV_PointTapped, index);
  m_refLine.GetSubject().Notify(ReferenceLineC::EV_PointWanted, other);
  GUI::ShowInfo(Text(other == 0 ? I_GVM_SELECT_FIRST_POINT : I_GVM_SELECT_SECOND_POINT));
  SelectPoints();
  Redraw();
}

void DefineRefLineViewDialogC::SelectPoints() {
  GetSelection()->Clear();
  for (const int i : {0, 1}) {
    const ODM::DbTechnicalPointRefC& point = m_refLine.GetPoint(i);
    if (point.IsValid()) GetSelection()->SelectPoint(point->GetDatabase(), point.GetUniqueId());
  }
}

void DefineRefLineViewDialogC::Redraw() {
  GSV::AppDataManagerI& drawing = *GetGsvCtrl()->GetViewAppDataManager(GSV::GSV_Plan);
  drawing.RemoveAll();
  std::vector<int> items;
  if (m_refLine.Create() == ReferenceLineC::RL_Ok) DrawLine(drawing, m_refLine.GetGeometry(), items);
}
}
