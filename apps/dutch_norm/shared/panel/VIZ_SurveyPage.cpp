#include "panel/VIZ_SurveyPage.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "gui/Message.h"
#include "job/VIZ_QvbCodesHelper.h"

namespace VIZ {
namespace {
constexpr GUI::Key KEY_Up = 0x01000013;
}

BaseSurveyDialogC::BaseSurveyDialogC(BaseSurveyModelC* common, ABL::SurveyModelC* survey)
    : m_common(common), m_survey(survey) {}
BaseSurveyModelC* BaseSurveyDialogC::GetCommonModel() const { return m_common.p; }
int BaseSurveyDialogC::GetCtrlAboveLineCode() const { return CTRL_PointId; }

std::unique_ptr<GUI::ComboLineCtrlC> BaseSurveyDialogC::CreateHostCtrl(int id, int kind, const StringC& caption) {
  auto line = ABL::ControlFactoryContainerC::Instance()->Create(kind, m_survey.p);
  if (!QTN_ASSERT(line)) return line;
  line->SetId(id);
  if (!caption.IsEmpty()) line->SetCaption(caption);
  return line;
}
std::unique_ptr<GUI::ComboLineCtrlC> BaseSurveyDialogC::CreateOutput(int id, int kind, const StringC& caption) {
  auto line = std::make_unique<LineC>(kind);
  line->SetId(id);
  line->SetCaption(caption);
  line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  return line;
}

std::unique_ptr<GUI::ComboLineCtrlC> BaseSurveyDialogC::CreateCtrl(CtrlT id) {
  if (id == CTRL_PointId) return CreateHostCtrl(id, ABL::LINE_POINT_ID);
  if (id == CTRL_ClassCode) return CreateOutput(id, LineC::IC_String, Text(P_VIZ_CLASSCODE));
  auto line = std::make_unique<LineC>(LineC::IC_ComboBox);
  line->SetId(id);
  line->SetCaption(Text(P_VIZ_LINECODE));
  for (int code = LC_Begin; code <= LC_None; ++code)
    line->GetComboBoxInputCtrl()->AddItem(StringC::Formatted(L"%d %s", code, GetDescription(LineCodeT(code))), code);
  m_onLineCode.Attach(line->GetSubject());
  return line;
}

void BaseSurveyDialogC::RefreshControls() {
  DialogC::RefreshControls();
  if (auto* code = GetCtrlAs<LineC>(CTRL_ClassCode)) code->GetStringInputCtrl()->SetString(m_common->GetClassCode());
  if (auto* line = GetCtrlAs<LineC>(CTRL_LineCode))
    line->GetComboBoxInputCtrl()->SetSelectedId(m_common->GetLineCode());
}

void BaseSurveyDialogC::OnLineCode(int event, int) {
  if (event == GUI::CE_SelectionChanged)
    m_common->SetLineCode(LineCodeT(GetCtrlAs<LineC>(CTRL_LineCode)->GetComboBoxInputCtrl()->GetSelectedId()));
}

bool BaseSurveyDialogC::OnKeyPress(GUI::Key key) {
  auto* line = GetCtrlAs<LineC>(CTRL_LineCode);
  if (!line || !line->HasFocus()) return DialogC::OnKeyPress(key);
  if (m_selector.ProcessKey(*line->GetComboBoxInputCtrl(), key)) {
    OnLineCode(GUI::CE_SelectionChanged, CTRL_LineCode);
    return false;
  }
  if (key != KEY_Up) return DialogC::OnKeyPress(key);
  SetChildFocus(GetCtrlAboveLineCode());
  return false;
}

void TellOtherCode(const BaseSurveyModelC& common, const ODM::DbTechnicalPointRefC& point) {
  constexpr int otherCode = 8011;
  const StringC code = QvbCodesHelperC::GetPointCode(point);
  if (code != common.GetClassCode())
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, otherCode, VIZ_APP_ID, M_VIZ_CODE_MISMATCH,
                     GUI::MessageDialogC::MBR_Ok, -1, point->GetPointId(), code);
}
}
