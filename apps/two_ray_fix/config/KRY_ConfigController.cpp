#include "config/KRY_ConfigController.h"

#include "KRY_Texts.h"
#include "gui/TabbedDialog.h"

namespace KRY {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum ParameterT { ID_TwoFaces = 1, ID_UseToleranceAngle, ID_HzTolerance, ID_VtTolerance };
enum ToleranceT { ID_UseTolerances = 1, ID_Position, ID_Height, ID_WarningGlancing, ID_GlancingAngle };
}

ConfigPageC::ConfigPageC(Ptr<ConfigModelC> config)
    : m_config(std::move(config)), m_boxes([this](int, int) { EnableLines(); }) {}

void ConfigPageC::AddBox(int id, const StringC& text, int parent) {
  auto* box = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  box->SetId(id);
  box->SetText(text);
  m_boxes.Attach(box->GetSubject());
  if (parent) m_parents.emplace_back(id, parent);
}

GUI::EditValueCtrlC& ConfigPageC::AddNumber(int id, int kind, const StringC& caption, int parent) {
  auto* line = AddCtrl(std::make_unique<LineC>(kind));
  line->SetId(id);
  line->SetCaption(caption);
  m_parents.emplace_back(id, parent);
  return *line->GetValueInputCtrl();
}

void ConfigPageC::SetBox(int id, bool ticked) { GetCtrlAs<GUI::CheckBoxCtrlC>(id)->SetChecked(ticked); }
bool ConfigPageC::GetBox(int id) const { return GetCtrlAs<GUI::CheckBoxCtrlC>(id)->IsChecked(); }
void ConfigPageC::SetNumber(int id, double value) { GetCtrlAs<LineC>(id)->GetValueInputCtrl()->SetValue(value); }
double ConfigPageC::GetNumber(int id) const { return GetCtrlAs<LineC>(id)->GetValueInputCtrl()->GetValue(); }

void ConfigPageC::EnableLines() {
  for (const auto& [id, parent] : m_parents) GetCtrl(id)->SetEnabled(GetCtrl(parent)->IsEnabled() && GetBox(parent));
}

CnfParametersDialogC::CnfParametersDialogC(Ptr<ConfigModelC> config) : ConfigPageC(std::move(config)) {
  AddBox(ID_TwoFaces, Text(P_KRY_TWO_FACES));
  AddBox(ID_UseToleranceAngle, Text(P_KRY_USE_TOLERANCE_ANGLE), ID_TwoFaces);
  AddNumber(ID_HzTolerance, LineC::IC_Angle, Text(P_KRY_HZ_TOLERANCE), ID_UseToleranceAngle);
  AddNumber(ID_VtTolerance, LineC::IC_Angle, Text(P_KRY_VT_TOLERANCE), ID_UseToleranceAngle);
  QTN_ASSERT(Group(ID_TwoFaces, ID_VtTolerance));
}

void CnfParametersDialogC::RefreshControls() {
  ConfigPageC::RefreshControls();
  SetBox(ID_TwoFaces, m_config->twoFaces);
  SetBox(ID_UseToleranceAngle, m_config->useToleranceAngle);
  SetNumber(ID_HzTolerance, m_config->hzTolerance);
  SetNumber(ID_VtTolerance, m_config->vtTolerance);
  EnableLines();
}

void CnfParametersDialogC::UpdateData() {
  ConfigPageC::UpdateData();
  m_config->twoFaces = GetBox(ID_TwoFaces);
  m_config->useToleranceAngle = GetBox(ID_UseToleranceAngle);
  m_config->hzTolerance = GetNumber(ID_HzTolerance);
  m_config->vtTolerance = GetNumber(ID_VtTolerance);
}

CnfTolerancesDialogC::CnfTolerancesDialogC(Ptr<ConfigModelC> config) : ConfigPageC(std::move(config)) {
  AddBox(ID_UseTolerances, Text(P_KRY_USE_TOLERANCES));
  const auto addLength = [this](int id, TextTokenT caption) {
    AddNumber(id, LineC::IC_Distance, Text(caption), ID_UseTolerances)
        .SetRangeStd(ACCURACY_RANGE.min, ACCURACY_RANGE.max);
  };
  addLength(ID_Position, P_KRY_POSITION_ACCURACY);
  addLength(ID_Height, P_KRY_HEIGHT_ACCURACY);
  AddBox(ID_WarningGlancing, Text(P_KRY_WARNING_GLANCING));
  AddNumber(ID_GlancingAngle, LineC::IC_Angle, Text(P_KRY_GLANCING), ID_WarningGlancing)
      .SetRangeStd(GLANCING_RANGE.min, GLANCING_RANGE.max);
  QTN_ASSERT(Group(ID_UseTolerances, ID_Height) && Group(ID_WarningGlancing, ID_GlancingAngle));
}

void CnfTolerancesDialogC::RefreshControls() {
  ConfigPageC::RefreshControls();
  SetBox(ID_UseTolerances, m_config->useTolerances);
  SetNumber(ID_Position, m_config->positionTolerance);
  SetNumber(ID_Height, m_config->heightTolerance);
  SetBox(ID_WarningGlancing, m_config->warningGlancing);
  SetNumber(ID_GlancingAngle, m_config->glancingAngle);
  EnableLines();
}

void CnfTolerancesDialogC::UpdateData() {
  ConfigPageC::UpdateData();
  const auto tolerances = [this] {
    return std::tuple(m_config->useTolerances, m_config->positionTolerance, m_config->heightTolerance);
  };
  const auto former = tolerances();
  m_config->useTolerances = GetBox(ID_UseTolerances);
  m_config->positionTolerance = GetNumber(ID_Position);
  m_config->heightTolerance = GetNumber(ID_Height);
  m_config->warningGlancing = GetBox(ID_WarningGlancing);
  m_config->glancingAngle = GetNumber(ID_GlancingAngle);
  if (tolerances() != former) m_config->GetNotifier().Notify(EV_TolerancesChanged);
}

ConfigControllerC::ConfigControllerC(GUI::ApplicationC* application, Ptr<ConfigModelC> config)
    : AppConfigControllerC(application, AT_TwoRayFix), m_config(std::move(config)) {
  QTN_ASSERT(SetModel(m_config.Get()));
  if (!m_config->IsConfigLoaded()) QTN_ASSERT(LoadConfigData());
  GetTabbedDialog()->AddPage(std::make_unique<CnfParametersDialogC>(m_config), Text(TT_KRY_PARAMETERS));
  GetTabbedDialog()->AddPage(std::make_unique<CnfTolerancesDialogC>(m_config), Text(TT_KRY_TOLERANCES));
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(m_config.Get()), HostText(5808));
  SetFunctionKey(GUI::FK1, HostText(4977), this);
  SetFunctionKey(GUI::SHFK1, HostText(NO_TEXT), nullptr, false);
}

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  if (archive)
    m_config->Read(*archive);
  else
    m_config->SetDefaults();
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (archive) m_config->Write(*archive);
}
}
