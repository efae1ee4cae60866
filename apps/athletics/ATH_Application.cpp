#include "ATH_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "events/ATH_Event.h"
#include "gui/Menu.h"
#include "measure/TblMeasurement.h"
#include "results/ATH_LogViewer.h"

namespace ATH {
// The events. F1 opens the chosen one, F5 its results.
class MainMenuControllerC : public GUI::ControllerC {
 public:
  explicit MainMenuControllerC(AppConfigModelC* config) : m_config(config) {
    struct ItemT {
      EventT event;
      TextTokenT name, description;
      const wchar_t* picture;
    };
    constexpr std::array<ItemT, EV_PoleVault> items = {
        {{EV_PoleVault, P_ATH_POLE_VAULT, H_ATH_POLE_VAULT_DES, L"polevault"},
         {EV_LongJump, P_ATH_LONG_JUMP, H_ATH_LONG_JUMP_DES, L"horizontaljumps"},
         {EV_Discus, P_ATH_THROW_DISCUS, H_ATH_THROW_DISCUS_DES, L"discus"},
         {EV_Hammer, P_ATH_THROW_HAMMER, H_ATH_THROW_HAMMER_DES, L"hammer"},
         {EV_ShotPut, P_ATH_THROW_SHOT_PUTT, H_ATH_THROW_SHOT_PUTT_DES, L"shotput"},
         {EV_Javelin, P_ATH_THROW_JAVELIN, H_ATH_THROW_JAVELIN_DES, L"javelin"}}};
    m_dialog = AddDialog(1, std::make_unique<GUI::BitmapTextSelectDialogC>(1, Text(P_ATH_EVENT)), true);
    m_dialog->SetTitle(Text(T_ATH_MAINDLG_TITLE));
    for (const ItemT& item : items)
      m_dialog->AddItem(Text(item.name), Text(item.description),
                        GUI::GetAppResourceUrl(
                            ATH_APP_ID, StringC(L"AthleticsGraphics/Stadium-") + item.picture + L"_$SCALEFACTOR$.png"),
                        item.event);
    m_dialog->SetSelectedId(config->EventChoice);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnShown() override {
    if (m_config->IsLogWritten)
      SetFunctionKey(GUI::FK5, HostText(HOST_Results), this);
    else
      RemoveFunctionKey(GUI::FK5);
  }
  // Without the total station results can be read, and that is all.
  void OnF1Pressed() override {
    m_config->EventChoice = m_dialog->GetSelectedId();
    m_config->StoreLastEvent();
    const bool isActive = ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps);
    if (!isActive && !TBL::MeasurementC::CheckSensor(true)) return;
    QTN_ASSERT(Run(CID_Event, [this] { return CreateEventController(m_config, m_config->EventChoice); }));
  }
  void OnF5Pressed() override {
    m_config->EventChoice = m_dialog->GetSelectedId();
    const Ptr<AppModelC> model(new AppModelC(m_config, m_config->EventChoice));
    QTN_ASSERT(Run(CID_LogViewer, [&] { return std::make_unique<LogViewerTableController>(*model); }));
  }
  // Each event has a menu and a setup of its own.
  void OnActiveControllerClosed(int id, int result) override {
    if (result == GUI::EC_KEY_CONT) m_config->Store();
    ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
  }

 private:
  enum { CID_Event = 2, CID_LogViewer = 6 };
  AppConfigModelC* m_config;
  GUI::BitmapTextSelectDialogC* m_dialog;
};

// Measures the marks of jumps and throws, and sends them to a scoreboard.
class ApplicationC : public ABL::StandardAppC {
 public:
  ApplicationC() : StandardAppC(ATH_APP_ID) {
    m_config->Load();
    m_config->LoadLastEvent();
    FollowDistanceFactor();
    m_onUncovered.Attach(GetSubject());
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
    AddActivateListener(std::make_unique<TBLEx::OwnMeasConfigC>(TBLEx::MeasConfigGuardC::ReflectorHeight));
  }

 protected:
  ScreenT CreateMain() override { return std::make_unique<MainMenuControllerC>(m_config.Get()); }
  ScreenT CreateSettings() override { return CreateConfigController(m_config.Get()); }
  bool GoesOnInOtherJob() const override { return true; }  // circle and board stay where they were measured

 private:
  void FollowDistanceFactor() {
    if (m_config->FollowDistanceFactor()) QTN_ASSERT(m_config->Store());
  }
  Ptr<AppConfigModelC> m_config{new AppConfigModelC};
  OBS::ObserverC m_onUncovered{[this](int, int) { FollowDistanceFactor(); }};
};
}

BRANN_APP(ATH::ApplicationC, 15008, "Athletics")
