#include "config/KRY_ConfigController.h"

#include "KRY_Texts.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "gui/TabbedDialog.h"

namespace KRY {
namespace {
using BoxC = GUIEx::CheckBoxContainerCtrl;
using LineC = GUI::ComboLineCtrlC;
enum ParameterT { ID_TwoFaces = 1, ID_UseToleranceAngle, ID_HzTolerance, ID_VtTolerance };
enum ToleranceT { ID_UseTolerances = 1, ID_Position, ID_Height, ID_WarningGlancing, ID_GlancingAngle };

std::unique_ptr<BoxC> MakeBox(int id, TextTokenT text) {
  auto box = std::make_unique<BoxC>();
  box->SetId(id);
  box->SetText(Text(text));
  return box;
}
GUI::EditValueCtrlC& AddNumber(BoxC& box, int id, int kind, TextTokenT caption) {
  LineC& line = *box.AddChild(std::make_unique<LineC>(kind));
  line.SetId(id);
  line.SetCaption(Text(caption));
  return *line.GetValueInputCtrl();
}

GUI::CheckBoxCtrlC& Box(const GUI::DialogC& page, int id) { return *page.GetCtrlAs<GUI::CheckBoxCtrlC>(id); }
GUI::EditValueCtrlC& Number(const GUI::DialogC& page, int id) {
  return *page.GetCtrlAs<LineC>(id)->GetValueInputCtrl();
}
}

CnfParametersDialogC::CnfParametersDialogC(Ptr<ConfigModelC> config) : m_config(std::move(config)) {
  BoxC& twoFaces = *KeepCtrl(MakeBox(ID_TwoFaces, P_KRY_TWO_FACES));
  BoxC& compare = *twoFaces.AddChild(MakeBox(ID_UseToleranceAngle, P_KRY_USE_TOLERANCE_ANGLE));
  AddNumber(compare, ID_HzTolerance, LineC::IC_Angle, P_KRY_HZ_TOLERANCE);
  AddNumber(compare, ID_VtTolerance, LineC::IC_Angle, P_KRY_VT_TOLERANCE);
  QTN_ASSERT(twoFaces.AddToDialog(this, true));
}

void CnfParametersDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  Box(*this, ID_UseToleranceAngle).SetChecked(m_config->useToleranceAngle);
  Box(*this, ID_TwoFaces).SetChecked(m_config->twoFaces);
  Number(*this, ID_HzTolerance).SetValue(m_config->hzTolerance);
  Number(*this, ID_VtTolerance).SetValue(m_config->vtTolerance);
}

void CnfParametersDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_config->twoFaces = Box(*this, ID_TwoFaces).IsChecked();
  m_config->useToleranceAngle = Box(*this, ID_UseToleranceAngle).IsChecked();
  m_config->hzTolerance = Number(*this, ID_HzTolerance).GetValue();
  m_config->vtTolerance = Number(*this, ID_VtTolerance).GetValue();
}

CnfTolerancesDialogC::CnfTolerancesDialogC(Ptr<ConfigModelC> config) : m_config(std::move(config)) {
  const auto [shortest, longest] = ACCURACY_RANGE;
  BoxC& accuracy = *KeepCtrl(MakeBox(ID_UseTolerances, P_KRY_USE_TOLERANCES));
  AddNumber(accuracy, ID_Position, LineC::IC_Distance, P_KRY_POSITION_ACCURACY).SetRangeStd(shortest, longest);
  AddNumber(accuracy, ID_Height, LineC::IC_Distance, P_KRY_HEIGHT_ACCURACY).SetRangeStd(shortest, longest);
  BoxC& glancing = *KeepCtrl(MakeBox(ID_WarningGlancing, P_KRY_WARNING_GLANCING));
  AddNumber(glancing, ID_GlancingAngle, LineC::IC_Angle, P_KRY_GLANCING)
      .SetRangeStd(GLANCING_RANGE.min, GLANCING_RANGE.max);
  QTN_ASSERT(accuracy.AddToDialog(this, true) && glancing.AddToDialog(this, true));
}

void CnfTolerancesDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  Box(*this, ID_UseTolerances).SetChecked(m_config->useTolerances);
  Number(*this, ID_Position).SetValue(m_config->positionTolerance);
  Number(*this, ID_Height).SetValue(m_config->heightTolerance);
  Box(*this, ID_WarningGlancing).SetChecked(m_config->warningGlancing);
  Number(*this, ID_GlancingAngle).SetValue(m_config->glancingAngle);
}

void CnfTolerancesDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  const auto tolerances = [this] {
    return std::tuple(m_config->useTolerances, m_config->positionTolerance, m_config->heightTolerance);
  };
  const auto former = tolerances();
  m_config->useTolerances = Box(*this, ID_UseTolerances).IsChecked();
  m_config->positionTolerance = Number(*this, ID_Position).GetValue();
  m_config->heightTolerance = Number(*this, ID_Height).GetValue();
  m_config->warningGlancing = Box(*this, ID_WarningGlancing).IsChecked();
  m_config->glancingAngle = Number(*this, ID_GlancingAngle).GetValue();
  if (tolerances() != former) m_config->GetNotifier().Notify(EV_TolerancesChanged);
}

ConfigControllerC::ConfigControllerC(GUI::ApplicationC* application, Ptr<ConfigModelC> config)
    : AppConfigControllerC(application, KRY_APP_ID), m_config(std::move(config)) {
  if (!Open(m_config.Get(), HostText(HOST_Settings))) return;
  GetTabbedDialog()->AddPage(std::make_unique<CnfParametersDialogC>(m_config), Text(TT_KRY_PARAMETERS));
  GetTabbedDialog()->AddPage(std::make_unique<CnfTolerancesDialogC>(m_config), Text(TT_KRY_TOLERANCES));
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(m_config.Get()), HostText(HOST_Log));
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
