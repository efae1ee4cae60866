#include "stakeout/MKS_Selection.h"

#include "MKS_Texts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "stakeout/Controller.h"

namespace MKS {
namespace {
enum { DLG_Page = 1, CTL_Configuration = 1 };

class MethodC : public ABL::AppConfigModelC {
 public:
  MethodC() {
    SetApplicationId(MKS_APP_ID);
    SetArchiveKey(3);
    SetArchiveVersion(1);
    Keep(Method, SM_3DPosition, SM_PlaneVertical);
  }
  StakeMethodT Method = SM_3DPosition;
};
}

StakeMethodT LoadMethod() {
  MethodC stored;
  stored.Load();
  return stored.Method;
}

SelectionMenuControllerC::SelectionMenuControllerC(MarkingS& marking) : m_marking(marking) {
  auto menu = std::make_unique<GUI::BitmapTextSelectDialogC>(1, Text(V_MKS_STAKEOUT_METHOD));
  menu->SetTitle(Text(T_MKS_TITLE));
  const auto picture = [](const wchar_t* name) { return GUI::GetAppResourceUrl(MKS_APP_ID, name); };
  menu->AddItem(Text(V_MKS_SM_3D_POSITION), Text(L_MKS_SM_3D_POSITION_DES), picture(L"GSP/Points3D.svg"),
                SM_3DPosition);
  menu->AddItem(Text(V_MKS_SM_PLANE_HORIZONTAL), Text(L_MKS_SM_PLANE_HORIZONTAL_DES),
                picture(L"GSP/HorizontalPlane.svg"), SM_PlaneHorizontal);
  menu->AddItem(Text(V_MKS_SM_PLANE_VERTICAL), Text(L_MKS_SM_PLANE_VERTICAL_DES), picture(L"GSP/VerticalPlane.svg"),
                SM_PlaneVertical);
  menu->SetSelectedId(marking.method);
  m_menu = AddDialog(DLG_Page, std::move(menu));
  SetActiveDialog(DLG_Page, false);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_Settings), this);
}

void SelectionMenuControllerC::OnF2Pressed() {
  QTN_ASSERT(Run(CTL_Configuration, [this] { return std::make_unique<ConfigControllerC>(m_marking.config); }));
}
void SelectionMenuControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

void SelectionMenuControllerC::OnF1Pressed() {
  MethodC chosen;
  chosen.Load();
  chosen.Method = m_marking.method = StakeMethodT(m_menu->GetSelectedId());
  chosen.Store();
  Close(GUI::EC_KEY_CONT);
}

SelectionPointsControllerC::SelectionPointsControllerC(MarkingS& marking) : m_marking(marking) {
  ODM::DbDatabaseC* job = m_job.Open(ABL::JobHelperC::JUT_DataJob);
  std::erase_if(marking.selected, [job](ODM::KeptPointC& point) {
    return !STO::StakeoutControllerC::FindDesign(point) || point.Get()->GetDatabase() != job;
  });
  m_map = AddDialog(DLG_Page, std::make_unique<GSV::GeospatialViewDialogC>());
  SetActiveDialog(DLG_Page, false);
  m_map->SetTitle(Text(T_MKS_SELECT_POINT_TO_STAKE));
  ABLEx::SetUpSurveyMap(*m_map->GetGsvCtrl(), {.Job = job, .Selectable = GSV::ObjectTypeSetC{GSV::OT_Point}});
  // Marks lie where their design points are tapped.
  std::vector<GSV::UniqueObjectIdT> marks;
  if (job)
    for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select())
      if (STO::StakeoutControllerC::IsResult(*point)) marks.push_back({job, GSV::OT_Point, point.GetUniqueId()});
  m_map->GetGsvCtrl()->HideObjects(marks);
  m_map->GetSelection()->SetMultiSelectionMode(true);
  for (const auto& point : marking.selected) m_map->GetSelection()->SelectPoint(job, point.Get().GetUniqueId());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void SelectionPointsControllerC::OnF1Pressed() {
  m_marking.selected.clear();
  const GSV::SelectionC& selection = *m_map->GetSelection();
  for (int i = 0; i < selection.GetCount(GSV::OT_Point); ++i) {
    const auto tapped = selection.GetItem(GSV::OT_Point, i);
    const auto point = tapped.GetDatabase()->Get<ODM::DbTechnicalPointC>(tapped.GetUniqueId());
    if (point.IsValid()) m_marking.selected.emplace_back(point);  // else it was deleted in front
  }
  Close(GUI::EC_KEY_CONT);
}
}
