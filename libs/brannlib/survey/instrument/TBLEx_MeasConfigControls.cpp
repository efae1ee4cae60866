#include "brannlib/survey/instrument/TBLEx_MeasConfigControls.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace TBLEx {
namespace {
using DataT = TPI::MeasDataC;
enum ReflectorT { REFLECTOR_None = 1, REFLECTOR_Round = 2, REFLECTOR_360 = 3 };

uint32_t GetCapabilities() {
  TPI::InstrumentInfoC instrument;
  return instrument.Get() ? instrument.GetCapabilities() : 0;
}
void Show(GUI::BaseCtrlC* ctrl, bool shown) {
  if (ctrl) ctrl->SetHidden(!shown);
}
}

void SilentSurveyModel::SetMeasConfig(const TPI::MeasConfigC& config, bool, bool) {
  TBL::SurveyModelC::SetMeasConfig(config, false, false);
}

MeasConfigControlsHandler::MeasConfigControlsHandler() : m_model(new SilentSurveyModel) {
  m_onConfig.Attach(m_model->GetSubject());
}

const TPI::MeasConfigC& MeasConfigControlsHandler::GetMeasConfig() const { return m_model->GetMeasConfig(); }

void MeasConfigControlsHandler::Edit(const std::function<void(TPI::MeasConfigC&)>& change) {
  TPI::MeasConfigC config = GetMeasConfig();
  change(config);
  m_model->SetMeasConfig(config, false, false);
}

// ---- the lines

std::unique_ptr<GUI::ComboLineCtrlC> MeasConfigControlsHandler::CreateLine(int kind, int id,
                                                                           GUI::ComboLineCtrlC*& kept) {
  auto line = ABL::ControlFactoryContainerC::Instance()->Create(kind, m_model.p);
  if (!QTN_ASSERT(line)) return nullptr;
  line->SetId(id);
  kept = line.get();
  return line;
}
std::unique_ptr<GUI::ComboLineCtrlC> MeasConfigControlsHandler::CreateReflectorCtrl(int id) {
  return CreateLine(ABL::LINE_REFLECTOR, id, m_reflector);
}
std::unique_ptr<GUI::ComboLineCtrlC> MeasConfigControlsHandler::CreateReflectorHeightCtrl(int id) {
  return CreateLine(ABL::LINE_REFLECTOR_HEIGHT, id, m_height);
}
std::unique_ptr<GUI::ComboLineCtrlC> MeasConfigControlsHandler::CreateEdmModeCtrl(int id) {
  auto line = CreateLine(ABL::LINE_DISTANCE_MODE, id, m_edmMode);
  HideMarkedEdmModes();
  return line;
}
std::unique_ptr<GUI::ComboLineCtrlC> MeasConfigControlsHandler::CreateEdmAvgNrCtrl(int id) {
  auto line = CreateLine(ABL::LINE_AVERAGED_DISTANCES, id, m_avgNr);
  Show(line.get(), GetMeasConfig().GetEDMMode() == DataT::EM_Averaging);
  return line;
}

// It has its entries from the model, but a choice changes more than the aiming.
std::unique_ptr<GUI::ComboLineCtrlC> MeasConfigControlsHandler::CreateAtrModeCtrl(int id) {
  auto line = CreateLine(ABL::LINE_AIMING, id, m_atrMode);
  if (!line) return nullptr;
  if (auto* bound = dynamic_cast<GUI::ModelHandlerC*>(line.get())) bound->SetModel(nullptr);
  m_onAtrMode.Attach(line->GetSubject());
  return line;
}

std::unique_ptr<GUI::BaseCtrlC> MeasConfigControlsHandler::CreateAtrVisibilityCtrl(int id) {
  const uint32_t capabilities = GetCapabilities();
  if (capabilities & (TPI::CAP_Aiming | TPI::CAP_Lock)) return CreateLine(ABL::LINE_VISIBILITY, id, m_visibility);
  if (!(capabilities & TPI::CAP_LowVisibility)) return nullptr;
  auto box = std::make_unique<GUI::CheckBoxCtrlC>();
  box->SetText(HostText(HOST_LowVisibility));
  box->SetId(id);
  m_lowVisibility = box.get();
  m_onLowVisibility.Attach(box->GetSubject());
  return box;
}

std::unique_ptr<GUI::CheckBoxCtrlC> MeasConfigControlsHandler::CreateOptionCheckBox(int id) {
  auto box = std::make_unique<GUI::CheckBoxCtrlC>();
  box->SetText(HostText(HOST_NarrowFieldOfView));
  box->SetId(id);
  box->SetHidden(true);
  box->SetChecked(m_option);
  m_optionBox = box.get();
  return box;
}

// ---- values

void MeasConfigControlsHandler::RefreshControls() {
  const TPI::MeasConfigC& config = GetMeasConfig();
  const int reflector = config.GetReflector().GetType();
  HideMarkedEdmModes();
  const bool hasAtr = (GetCapabilities() & TPI::CAP_Aiming) && reflector != REFLECTOR_None;
  if (hasAtr && reflector == REFLECTOR_360 && config.GetATRMode() == DataT::AM_Lock)  // chosen for another prism
    return Edit([](TPI::MeasConfigC& edited) { edited.SetATRMode(DataT::AM_On); });
  const bool aims = hasAtr && config.GetATRMode() != DataT::AM_Off;
  if (m_atrMode) {
    auto* modes = m_atrMode->GetComboBoxInputCtrl();
    if (reflector == REFLECTOR_None || reflector == REFLECTOR_360)
      modes->RemoveItem(DataT::AM_Lock);
    else if (GetCapabilities() & TPI::CAP_Lock)
      modes->AddItem(HostText(HOST_Lock), DataT::AM_Lock);
    modes->SetSelectedId(config.GetATRMode());
  }
  SetAtrVisibility(config.GetATRVisibility());
  Show(m_avgNr, config.GetEDMMode() == DataT::EM_Averaging);
  Show(m_atrMode, hasAtr);
  Show(m_visibility, aims);
  Show(m_optionBox, aims);
}

void MeasConfigControlsHandler::TakeVisibility() {
  const int visibility = GetAtrVisibility();
  Edit([visibility](TPI::MeasConfigC& config) { config.SetATRVisibility(visibility); });
}

void MeasConfigControlsHandler::UpdateData() {
  if (m_visibility || m_lowVisibility) TakeVisibility();
  TPI::MeasConfigC inForce;
  if (!QTN_ASSERT(inForce.Get()) || !inForce.TakeOverReflectors(GetMeasConfig())) return;
  UTLEx::ThisAppC::Log().Write(LOG::Info, "New reflector/s created. Adding to the system");
  QTN_ASSERT(inForce.Activate());
}

void MeasConfigControlsHandler::CopyReflectors(const TPI::MeasConfigC& other) {
  TPI::MeasConfigC config = other;
  config.TakeOverReflectors(GetMeasConfig());
  m_model->SetMeasConfig(config, false, false);
}

void MeasConfigControlsHandler::OnAtrMode(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  const int mode = m_atrMode->GetComboBoxInputCtrl()->GetSelectedId();
  Edit([mode](TPI::MeasConfigC& config) {
    if (mode != DataT::AM_Off) {
      const bool wasFar = config.GetEDMKind() == DataT::EK_LO;
      if (config.GetReflector().GetType() == REFLECTOR_None || wasFar) config.SetEDMKind(DataT::EK_IR);
      if (wasFar) config.SetEDMMode(config.GetDefaultMode(DataT::EK_IR));
    }
    config.SetATRMode(mode);
  });
}

void MeasConfigControlsHandler::AllowEdmMode3(bool allowed) {
  if (allowed)
    m_hiddenModes.erase(DataT::EM_Tracking);
  else
    m_hiddenModes.insert(DataT::EM_Tracking);
  HideMarkedEdmModes();
}
void MeasConfigControlsHandler::HideMarkedEdmModes() {
  if (!m_edmMode) return;
  for (const int mode : m_hiddenModes) m_edmMode->GetComboBoxInputCtrl()->RemoveItem(mode);
}

int MeasConfigControlsHandler::GetAtrVisibility() const {
  if (m_visibility) return std::max(0, m_visibility->GetComboBoxInputCtrl()->GetSelectedId());
  return m_lowVisibility && m_lowVisibility->IsChecked() ? 1 : 0;
}
void MeasConfigControlsHandler::SetAtrVisibility(int visibility) {
  if (m_visibility) m_visibility->GetComboBoxInputCtrl()->SetSelectedId(visibility ? 1 : 0);
  if (m_lowVisibility) m_lowVisibility->SetChecked(visibility != 0);
}
bool MeasConfigControlsHandler::GetOption() const { return m_optionBox ? m_optionBox->IsChecked() : m_option; }
void MeasConfigControlsHandler::SetOption(bool on) {
  m_option = on;
  if (m_optionBox) m_optionBox->SetChecked(on);
}
}
