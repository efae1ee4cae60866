#include "hidden/VIZ_HiddenPtResult.h"

#include "app/Points.h"
#include "base/HostTexts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "brannlib/survey/screen/ABLEx_SurveyPointAveraging.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/VIZ_QvbCodesHelper.h"
#include "panel/VIZ_SurveyPage.h"

namespace VIZ {
namespace {
constexpr int CTL_Average = 1, DLG_ClassCode = 3;

class ResultPageC : public BaseSurveyDialogC {
 public:
  explicit ResultPageC(BaseSurveyModelC* common) : BaseSurveyDialogC(common, common->GetActiveSurveyModel()) {
    GUI::LayoutC* const lines = SetLayout(std::make_unique<GUI::LayoutC>(3));
    for (const CtrlT ctrl : {CTRL_PointId, CTRL_ClassCode, CTRL_LineCode}) lines->Add(CreateCtrl(ctrl));
  }
};
}

HiddenPtResultControllerC::HiddenPtResultControllerC(HiddenPtModelC* model)
    : m_model(model),
      m_classCode(model->GetCommonModel()->GetClassCode()),
      m_lineCode(model->GetCommonModel()->GetLineCode()) {
  SetTextApplId(VIZ_APP_ID);
  model->GetCommonModel()->SetLineCode(LC_Point);
  GetTabbedDialog()->SetTitle(Text(T_VIZ_HIDDENPT_RESULT));
  GetTabbedDialog()->AddPage(std::make_unique<ResultPageC>(model->GetCommonModel()), HostText(HOST_Results));
  m_map = GetTabbedDialog()->SetMapCtrl(std::make_unique<GSV::GeospatialViewCtrlC>());
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*m_map));
  Draw();
  m_map->ZoomToAppData();
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK4, Text(K_VIZ_CLASSCODE), this);
}

void HiddenPtResultControllerC::Draw() {
  GSV::AppDataManagerI& drawing = *m_map->GetViewAppDataManager(GSV::GSV_Plan);
  drawing.RemoveAll();
  const auto& positions = m_model->GetPositions();
  const GMP::Point3DC hidden = GMP::ToPoint(positions.front());
  drawing.AddPoint(hidden, GSV::SYM_EstimatedPoint, HostText(HOST_HiddenPoint), 0);
  for (size_t i = 1; i < positions.size(); ++i)
    drawing.AddArrow({GMP::ToPoint(positions[i]), hidden}, GSV::LS_Solid, GSV::AHP_End, "black");
}

// Another app may have moved the points that it was found from.
void HiddenPtResultControllerC::OnReturned() {
  TabbedControllerC::OnReturned();
  const StringC problem = m_model->ComputeAgain();
  if (problem.IsEmpty()) return Draw();
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, problem);
  Close(GUI::EC_KEY_ESC);
}

void HiddenPtResultControllerC::OnControllerClosed(int result) {
  m_model->GetCommonModel()->ChooseClassCode(m_classCode);
  m_model->GetCommonModel()->SetLineCode(m_lineCode);
  TabbedControllerC::OnControllerClosed(result);
}

void HiddenPtResultControllerC::GoOnWithLine() {
  BaseSurveyModelC& common = *m_model->GetCommonModel();
  if (common.GetLineCode() == LC_Point || common.GetLineCode() == LC_None) return;
  QvbCodesHelperC(&common).KeepChoice();
  common.SelectNextLineCode(common.GetLineCode());
  m_lineCode = common.GetLineCode();
  m_classCode = common.GetClassCode();
  common.KeepClassCode();
}

void HiddenPtResultControllerC::OnF1Pressed() {
  GetTabbedDialog()->UpdateData();
  const ODM::DbTechnicalPointRefC point = m_model->Store();
  if (point.IsNull()) return;
  GoOnWithLine();
  GUI::ShowInfo(HostText(HOST_PointStored, point->GetPointId()));
  ABL::LinesAreasManagerC::Instance()->TellShapeOf(point);
  ABLEx::SurveyPointAveraging::PlayPointStoredPrompt();
  TellOtherCode(*m_model->GetCommonModel(), point);
  ABLEx::SurveyPointAveraging averaging;
  averaging.CheckPoint(point, point->GetDatabase());
  if (averaging.GetResult())
    QTN_ASSERT(Run(CTL_Average, [&] { return averaging.CreateEditor(); }));
  else
    Close(GUI::EC_KEY_CONT);
}
void HiddenPtResultControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result != GUI::EC_KEY_QUIT) Close(GUI::EC_KEY_CONT);  // the point is in the job, whatever was done with its mean
}

void HiddenPtResultControllerC::OnF4Pressed() {
  QTN_ASSERT(AddDialog(DLG_ClassCode, std::make_unique<LineClassSelectionDialogC>(m_model->GetCommonModel())) &&
             SetActiveDialog(DLG_ClassCode, true));
}
void HiddenPtResultControllerC::OnActiveDialogClosed(int id, int result) {
  TabbedControllerC::OnActiveDialogClosed(id, result);
  if (id != DLG_ClassCode) return;
  if (result == GUI::EC_KEY_CONT)
    m_model->GetCommonModel()->ChooseClassCode(
        static_cast<LineClassSelectionDialogC*>(GetDialog(id))->GetSelectedCode());
  RemoveDialog(id);
  GetTabbedDialog()->RefreshControls();
}
}
