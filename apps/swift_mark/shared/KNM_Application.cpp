#include "KNM_Application.h"

#include "KNM_Factories.h"
#include "base/HostTexts.h"
#include "brannlib/run/BRANN_App.h"
#include "config/KNM_SensorConfig.h"
#include "gui/Message.h"

namespace KNM {
namespace {
bool UsesGps() { return ABL::SystemStateC::Instance()->Query1(); }
ControllerFactoryI* GetFactory(bool gps) {
  const ControllerFactoryContainerC& all = *ControllerFactoryContainerC::Instance();
  return gps ? all.GetGpsFactory() : all.GetTpsFactory();
}
}

ControllerFactoryI::~ControllerFactoryI() = default;
ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  static auto& factories = *new ControllerFactoryContainerC;  // the modules register once, the app may start often
  return &factories;
}

SwiftMarkApplC::SwiftMarkApplC()
    : m_stakeouts(this, CTL_StakeoutGps, CTL_StakeoutTps),
      m_definitions(this, CTL_StakeDefinitionGps, CTL_StakeDefinitionTps) {
  SetApplId(KNM_APP_ID);
}
SwiftMarkApplC::~SwiftMarkApplC() = default;

void SwiftMarkApplC::OnInitApplication() {
  m_model = new SwiftMarkModelC;
  m_model->LoadWorkingState();
  CreateConfig();
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  ApplicationC::OnInitApplication();
  RunStep(false);
}

void SwiftMarkApplC::CreateConfig() {
  for (const bool gps : {true, false}) {
    ControllerFactoryI* factory = GetFactory(gps);
    if (factory) AddController(gps ? CTL_ConfigGps : CTL_ConfigTps, factory->CreateConfigController(this), false);
  }
}
ConfigModelC* SwiftMarkApplC::GetConfig(int controllerId) const {
  const GUI::ControllerC* settings = GetController(controllerId);
  return settings ? dynamic_cast<ConfigModelC*>(settings->GetModel()) : nullptr;
}

bool SwiftMarkApplC::UseSensor() {
  ConfigModelC* config = GetConfig(UsesGps() ? CTL_ConfigGps : CTL_ConfigTps);
  if (config) m_model->SetConfigModel(config);
  return config;
}

void SwiftMarkApplC::RunStep(bool stakeout) {
  const bool gps = UsesGps();
  if (!UseSensor()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(gps ? M_KNM_NO_GPS_MODULE : M_KNM_NO_TPS_MODULE));
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  const int id =
      stakeout ? (gps ? CTL_StakeoutGps : CTL_StakeoutTps) : (gps ? CTL_StakeDefinitionGps : CTL_StakeDefinitionTps);
  QTN_ASSERT(Run(id, [&] {
    return stakeout ? GetFactory(gps)->CreateStakeoutController(this)
                    : GetFactory(gps)->CreateStakeDefinitionController(this);
  }));
}

void SwiftMarkApplC::OnSHF1Pressed() {
  const int id = UsesGps() ? CTL_ConfigGps : CTL_ConfigTps;
  if (GetController(id) && GetActiveControllerID() != id) SetActiveController(id, true);
}

// What both sensors mean alike holds for the other one too.
void SwiftMarkApplC::TakeSettings(int closedId) {
  const ConfigModelC* changed = GetConfig(closedId);
  ConfigModelC* other = GetConfig(closedId == CTL_ConfigGps ? CTL_ConfigTps : CTL_ConfigGps);
  if (changed && other) MergeConfigChange(*changed, *other);
}

void SwiftMarkApplC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) {
    Close(result);
    return;
  }
  if (id == CTL_ConfigGps || id == CTL_ConfigTps) {
    if (result == GUI::EC_KEY_CONT) TakeSettings(id);
    return;
  }
  const bool isStakeout = id == CTL_StakeoutGps || id == CTL_StakeoutTps;
  const bool isOtherSensor = (isStakeout ? m_stakeouts : m_definitions).IsMeasSysChange(id, result);
  RemoveController(id);  // each step begins with what holds then
  if (isOtherSensor)
    RunStep(isStakeout);
  else if (isStakeout)
    RunStep(false);
  else if (result == GUI::EC_KEY_CONT)
    RunStep(true);
  else
    Close(GUI::EC_KEY_ESC);
}

void SwiftMarkApplC::OnApplicationClosed(int result) {
  QTN_ASSERT(StoreApplConfigData());
  ApplicationC::OnApplicationClosed(result);
}
}

BRANN_APP(KNM::SwiftMarkApplC, 16026, "SwiftMark")
