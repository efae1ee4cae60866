#include "events/ATH_Event.h"

#include "events/ATH_HzJumps.h"
#include "events/ATH_Pole.h"
#include "events/ATH_Throw.h"
#include "gui/ComboLine.h"
#include "gui/Inputs.h"
#include "gui/SimpleCtrls.h"

namespace ATH {
namespace {
constexpr int DID_MenuDlg = 1;
}

EventControllerC::EventControllerC(AppModelC* model, MenuT menu)
    : BaseCONFControllerC(model),
      m_menu(std::move(menu)),
      m_dialog(AddDialog(DID_MenuDlg, std::make_unique<GUI::GraphMenuDialogC>(), true)) {
  m_dialog->SetTitle(m_menu.Title);
  m_onChosen.Attach(m_dialog->GetSubject());
}

void EventControllerC::OnControllerActivated() {
  TPI::MeasConfigC config;
  if (config.Get()) {  // the reflector stands on the ground, whatever the event before needed
    config.SetReflectorHeight(0);
    config.Activate();
  }
  GetAppModel().SetFoulMeasured(false);
  ShowSteps();
  BaseCONFControllerC::OnControllerActivated();
  if (GetLastStep() > m_menu.FreeSteps && AskQuestion(m_menu.Question, m_menu.QuestionNumber)) TakeSetup();
}

void EventControllerC::TakeSetup() {
  GetAppModel().SetFoulMeasured(true);
  ShowSteps();
}

void EventControllerC::OnF4Pressed() { TakeSetup(); }

void EventControllerC::ShowSteps() {
  const bool isInUse = GetAppModel().IsFoulMeasured();
  const int last = isInUse ? GetLastStep() : m_menu.FreeSteps, all = int(m_menu.Steps.size());
  for (int step = 1; step <= all; ++step) {
    const StepT& item = m_menu.Steps[size_t(step - 1)];
    const auto picture = [&](const wchar_t* end) {
      return GUI::GetAppResourceUrl(ATH_APP_ID, StringC(L"MenuIcons/") + item.Picture + end);
    };
    if (step <= last)
      m_dialog->AddItem(picture(L"_$SCALEFACTOR$.png"), picture(L"Focus_$SCALEFACTOR$.png"), Text(item.Text), {},
                        nullptr, step);
    else
      m_dialog->RemoveItem(step);
  }
  m_dialog->SetSelection(isInUse ? last : 1);
  if (!isInUse && GetLastStep() > m_menu.FreeSteps)
    SetFunctionKey(GUI::FK4, HostText(HOST_Resume), this);
  else
    RemoveFunctionKey(GUI::FK4);
  RefreshFunctionKeys();
}

void EventControllerC::Show(int step, std::unique_ptr<GUI::ControllerC> screen) {
  QTN_ASSERT(AddController(step, std::move(screen), true));
}

std::vector<GMPEx::Point> EventControllerC::GetPoints(int step) const {
  const auto* series = dynamic_cast<const MeasurePointsControllerC*>(GetController(step));
  return QTN_ASSERT(series) ? series->GetPoints() : std::vector<GMPEx::Point>();
}

void EventControllerC::OnActiveControllerClosed(int id, int result) {
  if (id <= int(m_menu.Steps.size()) && result == GUI::EC_KEY_CONT) OnStepDone(id);
  BaseCONFControllerC::OnActiveControllerClosed(id, result);
  ShowSteps();
}

SetupResultDialogC::SetupResultDialogC() {
  SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK4, {}, nullptr, false);
  SetFunctionKey(GUI::FK5, Text(K_ATH_REMEA), this);
}

void SetupResultDialogC::AddName(const StringC& caption, const StringC& name) {
  GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, caption)->GetStringInputCtrl()->SetString(name);
}

GUI::EditValueCtrlC* SetupResultDialogC::AddLength(const StringC& caption, double value) {
  auto* input = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, caption)->GetDistanceInputCtrl();
  input->SetValue(value);
  return input;
}

void SetupResultDialogC::AddRemark(TextTokenT text) {
  AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(text));
}

std::unique_ptr<GUI::ControllerC> CreateEventController(AppConfigModelC* config, int event) {
  if (event == EV_LongJump) return std::make_unique<HzJumpsControllerC>(config);
  if (event == EV_PoleVault) return std::make_unique<PoleControllerC>(config);
  return std::make_unique<ThrowControllerC>(config, event);
}
}
