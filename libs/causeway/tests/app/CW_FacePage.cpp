#include "CW_FacePage.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/lines/CW_InputLines.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
FacePageC::FacePageC()
    : m_model(dynamic_cast<CWT::StakeModelC&>(*ConfigContainerC::Instance()->GetActiveSetoutModel())) {
  m_model.SetBool(MVI_ApplyDefOff, true), m_model.SetBool(CWT::SI_UseDiagram, true);
  m_model.SetLong(CWT::SI_Diagram, CWT::SD_WholeProfile);
  AddCtrl(std::make_unique<DefStaComboLineC>())->RefreshControl();
  AddCtrl(std::make_unique<DistanceInComboLineC>(GUI::ComboLineCtrlC::IC_Distance, CWT::SI_Interval, DT_Grid,
                                                 Text(P_CWT_FACE_INTERVAL)))
      ->RefreshControl();
  m_points = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  m_points->SetCaption(Text(P_CWT_FACE_POINT));
  m_choiceObserver.Attach(m_points->GetSubject());
  m_listObserver.Attach(m_model.GetShotDiagram().GetSubject());
  ShowPoints();
}

void FacePageC::ShowPoints() {
  CWT::ShotDiagramContainerC& diagram = m_model.GetShotDiagram();
  GUI::ComboBoxCtrlC& box = *m_points->GetComboBoxInputCtrl();
  box.RemoveAllItems();
  for (size_t i = 0; const auto point = diagram.GetPoint(i); ++i) box.AddItem(point->Name, int(point->Id));
  if (const auto point = diagram.GetCurrentPoint()) box.SetSelectedId(int(point->Id));
}
void FacePageC::OnPointChosen(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  m_model.GetShotDiagram().SelectPointById(uint32_t(m_points->GetComboBoxInputCtrl()->GetSelectedId()));
  const auto* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  if (const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer())) layer->UpdateDefinedStation();
}

FaceControllerC::FaceControllerC() {
  auto page = std::make_unique<FacePageC>();
  page->SetTitle(Text(T_CWT_STAKE_FACE_TOK));
  page->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  AddDialog(1, std::move(page));
}
}
