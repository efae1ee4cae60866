#include "survey/OBT_SurveyDialogs.h"

#include "OBT_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/AppMgnt.h"

namespace OBT {
SurveyTabbedDlgC::SurveyTabbedDlgC(OBTModelC* model) : m_quickCodes(model, this) {}

void SurveyTabbedDlgC::OnDialogActivated() {
  TabbedDialogC::OnDialogActivated();
  m_quickCodes.Activate();
}

bool SurveyTabbedDlgC::OnKeyPress(GUI::Key key) {
  bool passOn = true;
  if (m_quickCodes.IsActive() && !GUI::AppMgntC::Instance()->IsInputBlocked() && m_quickCodes.HandleKey(key, passOn))
    m_notifier.Notify(0);
  return passOn && TabbedDialogC::OnKeyPress(key);
}

namespace {
constexpr int SURVEY_PAGE = 1, SETTLE_MS = 200;
}

HptSurveyPageDialogC::HptSurveyPageDialogC(OBTModelC* poObtModel)
    : m_model(*poObtModel),
      m_timerEvent([this](int, int) { ShowPointId(); }),
      m_rodLengthEvents(this, &HptSurveyPageDialogC::OnRodLength),
      m_configEvents(this, &HptSurveyPageDialogC::OnConfigEvent) {
  SetId(SURVEY_PAGE);
  const auto addLine = [&](int kind, int id) {
    auto* line = GUIEx::AddHostLine(*this, kind, &m_model);
    if (QTN_ASSERT(line)) line->SetId(id);
    return line;
  };
  m_pointId = addLine(ABL::LINE_POINT_ID, 1);
  m_rodLength = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance));
  m_rodLength->SetCaption(Text(P_OBT_ROD_LENGTH));
  m_rodLength->GetDistanceInputCtrl()->SetRangeStd(0, 100);
  m_rodLengthEvents.Attach(m_rodLength->GetSubject());
  GUI::CtrlC* m_poHz = addLine(ABL::LINE_HZ, 2);
  addLine(ABL::LINE_V, 3);
  addLine(ABL::LINE_SLOPE_DISTANCE, 4);
  GUI::CtrlC* m_pHtDiff = addLine(ABL::LINE_HEIGHT_DIFFERENCE, 5);
  QTN_ASSERT(Group(m_poHz, m_pHtDiff));
  m_configEvents.Attach(m_model.GetConfigModel().GetConfigSubject());
  m_timerEvent.Attach(m_timer.GetSubject());
}

void HptSurveyPageDialogC::OnDialogActivated() {
  ShowPointId();
  StandardDialogC::OnDialogActivated();
  RefreshPointIdSoon();
}

void HptSurveyPageDialogC::RefreshPointIdSoon() { m_timer.Start(SETTLE_MS, false); }

void HptSurveyPageDialogC::ShowPointId() {
  if (m_pointId) m_pointId->SetCaption(Text(P_OBT_AUXPTID));
}

void HptSurveyPageDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const double length = m_model.GetConfigModel().rod.length;
  if (length > 0)
    m_rodLength->GetDistanceInputCtrl()->SetValue(length);
  else
    m_rodLength->GetDistanceInputCtrl()->SetEmpty();
}

void HptSurveyPageDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  const GUI::EditValueCtrlC& input = *m_rodLength->GetDistanceInputCtrl();
  m_model.GetConfigModel().rod.length = input.IsEmpty() ? 0 : input.GetValue();
}

void HptSurveyPageDialogC::OnRodLength(int event, int) {
  if (event != GUI::CE_EditEnd) return;
  UpdateData();
  m_model.GetConfigModel().Store();  // tells when it fails
}

void HptSurveyPageDialogC::OnConfigEvent(int event, int) {
  if (event == CFG_Confirmed) RefreshControls();
}
}
