#include "setout/MIG_MiningSurvey.h"

#include "MIG_Texts.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Menu.h"

namespace MIG {
namespace {
using MeasT = TPI::MeasDataC;
enum { CTL_Tools = 2, CTL_Average = 3, DLG_Averaging = 2 };

ABLEx::SurveySetupT MakeSetup(WorkflowT workflow) {
  ABLEx::SurveySetupT setup{.AppId = MIG_APP_ID, .RecordName = DatabaseHelperC::GetApplicationName(workflow)};
  setup.ToolsId = CTL_Tools;
  setup.AverageId = CTL_Average;
  setup.Tools = {2, 1, 3};
  setup.TpsKeys.AveragingDialog = DLG_Averaging;
  setup.Masks = setup.CodingPage = workflow == WF_Offsets;
  return setup;
}
}

// ---- a page of values

ValuesPageC::ValuesPageC(const GUI::GModelC& model, TBL::SurveyModelC& survey) : m_model(model), m_survey(survey) {}
ValuesPageC::LineT* ValuesPageC::AddHost(int kind) { return GUIEx::AddHostLine(*this, kind, &m_survey); }
ValuesPageC::LineT* ValuesPageC::AddValue(int item, const StringC& caption) {
  LineT* line = GUI::AddOutput(*this, LineT::IC_Distance, caption);
  m_values.emplace_back(line, item);
  return line;
}
void ValuesPageC::RefreshControls() {
  for (const auto& [line, item] : m_values) {
    double value = GMP::NaN();
    m_model.GetItemVal(item, value);
    line->GetValueInputCtrl()->SetValue(value);
  }
}

// ---- the survey

MiningSurveyC::MiningSurveyC(ModelC& model, const UserRestrictModelC& allowed, WorkflowT workflow)
    : TpsSurveyT(MakeSetup(workflow)), m_model(model), m_allowed(allowed) {
  SetSurveyModel(m_survey);
}

void MiningSurveyC::OnControllerActivated() {
  m_allowed.CheckMeasSettings();  // another screen may have left a tracking running
  TpsSurveyT::OnControllerActivated();
}
bool MiningSurveyC::CheckBeforeMeas() {
  m_allowed.CheckMeasSettings();
  return TpsSurveyT::CheckBeforeMeas();
}

void MiningSurveyC::UpdateDisplay(TBL::SurveyStateT state) {
  TpsSurveyT::UpdateDisplay(state);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);  // while distances keep coming, too
  RefreshFunctionKeys();
}

void MiningSurveyC::CountFromTarget(std::optional<int> edmKind) {
  TPI::MeasConfigC config;
  config.Get();
  const TPI::MeasConfigC before = config;
  if (edmKind) config.SetEDMKind(*edmKind);
  config.SetReflectorHeight(0);
  if (!(config == before)) config.Activate();
}
bool MiningSurveyC::IsReflectorless() {
  TPI::MeasConfigC config;
  return config.Get() && config.GetEDMKind() == MeasT::EK_RL;
}

std::unique_ptr<GSV::GeospatialViewCtrlC> MiningSurveyC::MakeMap(const GradeModelC* grade) {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*map));
  m_map = std::make_unique<DriveMapC>(m_model, *map, grade);
  if (const SetupT* setup = m_model.GetSetup().GetStored()) m_map->DrawLine(*setup);
  return map;
}
StringC MiningSurveyC::GetIcon(const wchar_t* name) {
  return GUI::GetAppResourceUrl(MIG_APP_ID, StringC(L"TabIcons/") + name + L"_$SCALEFACTOR$.png");
}
}
