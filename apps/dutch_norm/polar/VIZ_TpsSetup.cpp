#include "VIZ_TpsSetup.h"

#include "VIZ_Factories.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "gui/AppMgnt.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "measure/Setup.h"
#include "measure/TblMeasurement.h"

namespace VIZ::TPS {
namespace {
constexpr int DLG_SetupReminder = 1, CTRL_Choice = 1;
enum ControllerT { CTL_CheckBacksight = 1, CTL_QuickSetup };
enum ChoiceT { C_Continue, C_CheckBacksight, C_QuickSetup, C_NewSetup };

// The choices, each over what it needs to be known of the station in force.
class DialogC : public GUI::StandardDialogC {
 public:
  DialogC() {
    SetTitle(Text(T_VIZ_SETUP));
    AddChoice(C_QuickSetup, Text(P_VIZ_QUICK_SETUP))->SetSelected(true);
    GUI::CtrlC* const goesOn = AddChoice(C_Continue, HostText(HOST_ContinueWithTheCurrentSetup));
    m_station = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, HostText(HOST_StationId));
    m_height = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, HostText(HOST_InstrumentHeight));
    Group(goesOn, m_height);
    GUI::CtrlC* const check = AddChoice(C_CheckBacksight, HostText(HOST_CheckTheBacksight));
    m_backsight = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, HostText(HOST_BacksightId));
    Group(check, m_backsight);
    AddChoice(C_NewSetup, HostText(HOST_NewSetup));
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    TPI::InstrumentSetupC station;
    if (!station.Get()) return;
    m_station->GetStringInputCtrl()->SetString(TBL::STP::SetupHelperC::GetStationId());
    m_height->GetValueInputCtrl()->SetValue(station.GetInstrumentHeight());
    const StringC backsight = station.GetBacksightId();
    m_backsight->GetStringInputCtrl()->SetString(TBLEx::IsBacksight(backsight) ? backsight : StringC());
  }
  int GetChoice() const { return GetCtrlAs<GUI::RadioButtonCtrlC>(CTRL_Choice)->GetSelectedSibling(); }

 private:
  GUI::RadioButtonCtrlC* AddChoice(ChoiceT value, const StringC& text) {
    auto* button = AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(text, value));
    if (!GetCtrl(CTRL_Choice)) button->SetId(CTRL_Choice);
    return button;
  }
  GUI::ComboLineCtrlC *m_station, *m_height, *m_backsight;
};
}

SetupControllerC::SetupControllerC() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  QTN_ASSERT(AddDialog(DLG_SetupReminder, std::make_unique<DialogC>(), true));
  m_onSystemState.Attach(ABL::SystemStateC::Instance()->GetSubject());
}

void SetupControllerC::OnF1Pressed() {
  const int choice = static_cast<DialogC*>(GetDialog(DLG_SetupReminder))->GetChoice();
  if (!TBL::MeasurementC::CheckSensor(true)) return;
  switch (choice) {
    case C_Continue:
      return Accept();
    case C_CheckBacksight:
      QTN_ASSERT(Run(CTL_CheckBacksight, [this] {
        auto check = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_CHECK_BACKSIGHT);
        if (check) check->SetFunctionKey(GUI::FK6, HostText(HOST_Continue), this);
        return check;
      }));
      return;
    case C_QuickSetup:
      return RunQuickSetup();
    case C_NewSetup:
      return RunNewSetup();
  }
}

// The user has seen that the backsight fits.
void SetupControllerC::OnF6Pressed() {
  if (GUI::ControllerC* check = GetController(CTL_CheckBacksight)) check->Close(GUI::EC_KEY_CONT, true);
}

void SetupControllerC::RunQuickSetup() {
  constexpr int calledByOtherApp = 1;
  auto setup = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_QUICK_SETUP);
  auto* values = setup ? dynamic_cast<ABL::DataExchangeC*>(setup->GetModel()) : nullptr;
  if (!values) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_VIZ_NO_QUICK_SETUP));
    return;
  }
  values->Set("dDefInstHgt", 0.0);
  values->Set("eRunningMode", calledByOtherApp);
  values->Set("strPointCodeName", Text(P_VIZ_CLASSCODE));
  QTN_ASSERT(AddController(CTL_QuickSetup, std::move(setup)) && SetActiveController(CTL_QuickSetup, true));
}

// The station in force stays as it is until the user has accepted another one.
void SetupControllerC::RunNewSetup() {
  m_former.Get();
  if (QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_START_NEW_SETUP)))
    m_onSetupApp.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
}
void SetupControllerC::OnSetupAppClosed(int, int commandId) {
  if (commandId != ABL::CMD_FUNC_START_NEW_SETUP) return;
  m_onSetupApp.Detach();
  TPI::InstrumentSetupC now;
  if (now.Get() && now.GetTime() != m_former.GetTime()) Accept();
}

void SetupControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT) Accept();
}

void SetupControllerC::OnShown() {
  GetDialog(DLG_SetupReminder)->RefreshControls();
  OnSystemState(0, 0);
}
void SetupControllerC::OnSystemState(int, int) {
  if (ABL::QuerySystemState() && IsActive()) Close(EC_GoOnWithGps);
}

void SetupControllerC::Accept() {
  TBL::STP::SetupHelperC::AcceptStation();
  Close(GUI::EC_KEY_CONT);
}
}
