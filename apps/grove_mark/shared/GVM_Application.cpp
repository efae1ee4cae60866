#include "GVM_Application.h"

#include "GVM_Factories.h"
#include "app/Jobs.h"
#include "brannlib/run/BRANN_App.h"
#include "define/GVM_DefineGrid.h"
#include "define/GVM_DefineRefLine.h"
#include "gui/Message.h"
#include "stakeout/GVM_StakeoutCommon.h"

namespace GVM {
namespace {
bool UsesGps() { return ABL::SystemStateC::Instance()->Query1(); }
bool HasSensorModule() {
  const ControllerFactoryContainerC& factories = *ControllerFactoryContainerC::Instance();
  return UsesGps() ? factories.GetGpsFactory() : factories.GetTpsFactory();
}
}

ControllerFactoryI::~ControllerFactoryI() = default;
ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  static auto& factories = *new ControllerFactoryContainerC;  // the modules register once, the app may start often
  return &factories;
}

GroveMarkApplicationC::~GroveMarkApplicationC() {
  if (m_model) ModelManagerC::Cleanup();  // a start that was refused has no model, and the running app keeps its own
}

void GroveMarkApplicationC::OnInitApplication() {
  m_model = new GroveMarkModelC;
  QTN_ASSERT(ModelManagerC::Instance()->AddModel(m_model.p));
  StandardAppC::OnInitApplication();
  if (!HasSensorModule()) {
    TellMissingModule();
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  ShowStep(ABL::JobSpaceSettingsC().IsNeeded() ? CTL_JobSpace : CTL_DefineRefLine);
}

void GroveMarkApplicationC::TellMissingModule() {
  const TextTokenT text = UsesGps() ? M_GVM_NO_GPS_MODULE : M_GVM_NO_TPS_MODULE;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(text));
}

std::unique_ptr<GUI::ControllerC> GroveMarkApplicationC::CreateStep(int id) {
  const ControllerFactoryContainerC& factories = *ControllerFactoryContainerC::Instance();
  switch (id) {
    case CTL_JobSpace: {
      auto jobs = std::make_unique<ABL::JobSpaceControllerC>(ABL::APP_STAKEOUT);
      jobs->SetTitle(Text(T_GVM_TITLE));
      return jobs;
    }
    case CTL_DefineRefLine:
      return std::make_unique<DefineRefLineControllerC>(m_model.p);
    case CTL_DefineGrid:
      return std::make_unique<DefineGridControllerC>(m_model.p);
    case CTL_StakeoutGps:
      return factories.GetGpsFactory()->CreateStakeoutController();
    case CTL_StakeoutTps:
      return factories.GetTpsFactory()->CreateStakeoutController();
    default:
      return nullptr;
  }
}

void GroveMarkApplicationC::ShowStep(int id) {
  QTN_ASSERT(Run(id, [=, this] { return CreateStep(id); }));
}

void GroveMarkApplicationC::RunStakeout() {
  const int stakeout = m_oCtrlSelector.GetGnssTpsCtrl(CTL_StakeoutTps);
  if (HasSensorModule()) return ShowStep(stakeout);
  ShowStep(CTL_DefineGrid);  // first: without a page in front the app would end
  TellMissingModule();
}

void GroveMarkApplicationC::ChangeInstrument(int formerStakeout) {
  const ModelManagerC& models = *ModelManagerC::Instance();
  RunStakeout();
  auto* stakeout = dynamic_cast<STO::StakeoutControllerC*>(GetActiveController());
  auto* former = dynamic_cast<STO::StakeoutModelC*>(formerStakeout == CTL_StakeoutGps ? models.GetGpsStakeoutModel()
                                                                                      : models.GetTpsStakeoutModel());
  if (stakeout && former) stakeout->TakeHeights(*former);
}

void GroveMarkApplicationC::OnJobEdited() {
  if (auto* stakeout = dynamic_cast<StakeoutCommonC*>(GetActiveController())) stakeout->FollowReferenceLine();
}

void GroveMarkApplicationC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool isNext = result == GUI::EC_KEY_CONT;
  RemoveController(id);  // each step begins with what holds then
  switch (id) {
    case CTL_JobSpace:
      if (isNext)
        ShowStep(CTL_DefineRefLine);
      else
        Close(result);
      break;
    case CTL_DefineRefLine:
      if (isNext)
        ShowStep(CTL_DefineGrid);
      else if (ABL::JobSpaceSettingsC().IsNeeded())
        ShowStep(CTL_JobSpace);
      else
        Close(result);
      break;
    case CTL_DefineGrid:
      if (isNext)
        RunStakeout();
      else
        ShowStep(CTL_DefineRefLine);
      break;
    case CTL_StakeoutGps:
    case CTL_StakeoutTps:
      if (m_oCtrlSelector.IsMeasSysChange(id, result))
        ChangeInstrument(id);
      else
        ShowStep(CTL_DefineGrid);
      break;
  }
}
}

BRANN_APP(GVM::GroveMarkApplicationC, 15049, "GroveMark")
