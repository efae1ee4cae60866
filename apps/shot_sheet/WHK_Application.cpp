#include "WHK_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_TotalStationTester.h"
#include "config/WHK_ConfigController.h"
#include "gui/Message.h"
#include "measure/TblMeasurement.h"
#include "sideshots/WHK_SideShots.h"
#include "sideshots/WHK_Slalom.h"
#include "stakeout/WHK_LayoutController.h"
#include "sun/WHK_SunShots.h"
#include "traverse/WHK_CheckBacksight.h"
#include "traverse/WHK_Foresight.h"
#include "traverse/WHK_Setup.h"

namespace WHK {
namespace {
enum ControllerT {
  CID_Config = 1,
  CID_InstrumentSetup,
  CID_Layout,
  CID_SideShotSeismic,
  CID_SideShotNonSeismic,
  CID_CheckBacksight,
  CID_SunShot,
  CID_Foresight,
  CID_Slalom
};
constexpr int DID_MainMenu = 1;

// What can be done now: nothing without a station, and after the foresight the way goes on to the next one.
class MainMenuDialogC : public GUIEx::MenuDialog {
 public:
  explicit MainMenuDialogC(const SetupInfoC& setup) : MenuDialog(WHK_APP_ID), m_setup(setup) {
    SetTitle(Text(T_WHK_MAIN_MENU));
  }
  void OnInitDialog() override {
    for (const auto& [text, id] : ITEMS) AddItem(Text(text), id);
    MenuDialog::OnInitDialog();
  }
  void OnShow() override {
    const int chosen = GetSelectedItemId();
    for (const auto& [text, id] : ITEMS) IsOffered(id) ? EnableItem(id) : DisableItem(id);
    SelectItem(IsOffered(chosen) ? chosen : int(CID_InstrumentSetup));
    MenuDialog::OnShow();
  }

 private:
  bool IsOffered(int id) const {
    const bool goesOn = !m_setup.foresight.Filename.IsEmpty();
    return id == CID_InstrumentSetup || (m_setup.isDone && (!goesOn || id == CID_SunShot));
  }
  static constexpr std::pair<TextTokenT, int> ITEMS[] = {{L_WHK_MENU_INST_SETUP, CID_InstrumentSetup},
                                                         {L_WHK_FORESIGHT, CID_Foresight},
                                                         {L_WHK_CHECK_BACK, CID_CheckBacksight},
                                                         {L_WHK_MENU_LAYOUT, CID_Layout},
                                                         {L_WHK_SNAKE, CID_Slalom},
                                                         {L_WHK_SIDESHOT_SEISMIC, CID_SideShotSeismic},
                                                         {L_WHK_SIDESHOT_NON_SEISMIC, CID_SideShotNonSeismic},
                                                         {L_WHK_SUN, CID_SunShot}};
  const SetupInfoC& m_setup;
};
}

// The total station's part of a seismic survey. All that it measures goes into text files.
class SeismicApplC : public ABL::StandardAppC {
 public:
  SeismicApplC() : StandardAppC(WHK_APP_ID) {
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
    AddActivateListener(m_config->settings);
  }

  void OnInitApplication() override {
    m_noOtherSetup.emplace();
    m_onMenu.Attach(AddDialog(DID_MainMenu, std::make_unique<MainMenuDialogC>(m_config->setup))->GetEventSubject());
    StandardAppC::OnInitApplication();
    if (ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps) || TBL::MeasurementC::CheckSensor(true))
      ShowConfig(true);
    else
      Close(GUI::EC_KEY_QUIT);
  }

  void OnActiveControllerClosed(int id, int result) override {
    StandardAppC::OnActiveControllerClosed(id, result);
    if (result == GUI::EC_KEY_QUIT) return;
    if (id == CID_SunShot) Backup(false);
    RemoveController(id);
    if (id != CID_Config) return;
    if (result == GUI::EC_KEY_CONT)
      QTN_ASSERT(SetActiveDialog(DID_MainMenu));
    else
      Close(result);
  }

  void OnActiveDialogClosed(int id, int result) override {
    StandardAppC::OnActiveDialogClosed(id, result);
    if (id == DID_MainMenu && result == GUI::EC_KEY_ESC) ShowConfig(false);
  }

  void OnApplicationClosed(int result) override {
    m_config->settings.OnDeactivated();
    m_config->LoadCfgSetData();  // what is chosen and not taken over is no part of the survey
    Backup(true);
    DataDeviceInfoC::SetDevice(CPI::deviceLocalMemory);
    StandardAppC::OnApplicationClosed(result);
  }

 protected:
  bool GoesOnInOtherJob() const override { return true; }

 private:
  void Backup(bool measures) const {
    if (!m_config->BackupFiles(measures, true)) GUI::ShowInfo(Text(I_WHK_NO_BACKUP));
  }

  void ShowConfig(bool isStart) {
    QTN_ASSERT(Run(CID_Config, [=, this] { return std::make_unique<ConfigControllerC>(*m_config, isStart); }));
  }

  ScreenT CreateStep(int id) {
    switch (id) {
      case CID_InstrumentSetup:
        return std::make_unique<SetupControllerC>(*m_config);
      case CID_Layout:
        return std::make_unique<LayoutControllerC>(*m_config);
      case CID_SideShotSeismic:
        return std::make_unique<SideShotSeismicMeasControllerC>(*m_config);
      case CID_SideShotNonSeismic:
        return std::make_unique<SideShotNonSeismicMeasControllerC>(*m_config);
      case CID_CheckBacksight:
        return std::make_unique<CheckBacksightMeasControllerC>(*m_config);
      case CID_SunShot:
        return std::make_unique<SunShotControllerC>(*m_config);
      case CID_Foresight:
        return std::make_unique<ForesightControllerC>(*m_config);
      default:
        return std::make_unique<SlalomMeasControllerC>(*m_config);
    }
  }

  std::optional<GUI::LockSetupCmdExecuteC> m_noOtherSetup;
  const Ptr<ConfigModelC> m_config{new ConfigModelC};
  OBS::ObserverC m_onMenu{[this](int event, int id) {
    if (event == GUI::CE_MenuChosen) QTN_ASSERT(Run(id, [=, this] { return CreateStep(id); }));
  }};
};
}

BRANN_APP(WHK::SeismicApplC, 15016, "ShotSheet", UTLEx::NewStationTesterT<>)
