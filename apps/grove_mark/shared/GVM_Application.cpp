#include "GVM_Application.h"

#include "GVM_Factories.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "define/GVM_DefineGrid.h"
#include "define/GVM_DefineRefLine.h"
#include "gui/Message.h"

namespace GVM {
namespace {
bool UsesGps() { return ABL::SystemStateC::Instance()->Query1(); }
bool HasSensorModule() {
  const ControllerFactoryContainerC& factories = *ControllerFactoryContainerC::Instance();
  return UsesGps() ? factories.GetGpsFactory() : factories.GetTpsFactory();
}
// The user may have to choose his jobs first. Where there is only one, there is nothing to choose.
bool BeginsWithJobs() { return ABL::JobSpaceSettingsC().IsUsed() && ABL::DatabaseListIteratorC().GetItemCount() > 1; }

const UTLEx::ThisAppC s_app(GVM_APP_ID);
const ABL::ApplicationCommandFactoryC<GroveMarkApplicationC, GVM_APP_ID> s_factory;
}

ControllerFactoryI::~ControllerFactoryI() = default;
ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  static auto& factories = *new ControllerFactoryContainerC;  // the modules register once, the app may start often
  return &factories;
}

GroveMarkApplicationC::GroveMarkApplicationC() : m_oCtrlSelector(this, CTL_StakeoutGps, CTL_StakeoutTps) {
  SetApplId(GVM_APP_ID);
}
GroveMarkApplicationC::~GroveMarkApplicationC() {
  if (m_model) ModelManagerC::Cleanup();  // a start that was refused has no model, and the running app keeps its own
}

void GroveMarkApplicationC::OnInitApplication() {
  m_model = new GroveMarkModelC;
  QTN_ASSERT(ModelManagerC::Instance()->AddModel(m_model.p));
  ApplicationC::OnInitApplication();
  if (!HasSensorModule()) {
    TellMissingModule();
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  QTN_ASSERT(RunController(BeginsWithJobs() ? CTL_JobSpace : CTL_DefineRefLine));
}

void GroveMarkApplicationC::TellMissingModule() {
  const TextTokenT text = UsesGps() ? M_GVM_NO_GPS_MODULE : M_GVM_NO_TPS_MODULE;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(text));
}

std::unique_ptr<GUI::ControllerC> GroveMarkApplicationC::CreateController(int id) {
  const ControllerFactoryContainerC& factories = *ControllerFactoryContainerC::Instance();
  switch (id) {
    case CTL_JobSpace: {
      auto jobs = std::make_unique<ABL::JobSpaceControllerC>(STAKEOUT_TEXTS);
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

bool GroveMarkApplicationC::RunController(int id) {
  if (!GetController(id)) QTN_ASSERT(AddController(id, CreateController(id), false));
  return SetActiveController(id, true);
}

void GroveMarkApplicationC::RunStakeout() {
  if (HasSensorModule()) {
    QTN_ASSERT(RunController(UsesGps() ? CTL_StakeoutGps : CTL_StakeoutTps));
    return;
  }
  QTN_ASSERT(RunController(CTL_DefineGrid));  // first: without a page in front the app would end
  TellMissingModule();
}

void GroveMarkApplicationC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  const bool isNext = result == GUI::EC_KEY_CONT, isBack = result == GUI::EC_KEY_ESC;
  if (!isNext && !isBack) {
    Close(result);
    return;
  }
  RemoveController(id);  // each step begins with what holds then
  switch (id) {
    case CTL_JobSpace:
      if (isNext)
        QTN_ASSERT(RunController(CTL_DefineRefLine));
      else
        Close(result);
      break;
    case CTL_DefineRefLine:
      if (isNext)
        QTN_ASSERT(RunController(CTL_DefineGrid));
      else if (BeginsWithJobs())
        QTN_ASSERT(RunController(CTL_JobSpace));
      else
        Close(result);
      break;
    case CTL_DefineGrid:
      if (isNext)
        RunStakeout();
      else
        QTN_ASSERT(RunController(CTL_DefineRefLine));
      break;
    case CTL_StakeoutGps:
    case CTL_StakeoutTps:
      if (m_oCtrlSelector.IsMeasSysChange(id, result))
        RunStakeout();
      else
        QTN_ASSERT(RunController(CTL_DefineGrid));
      break;
  }
}
}

extern "C" __attribute__((visibility("default"))) int Start15049(int, int) {
  return ABL::RunApplication(std::make_unique<GVM::GroveMarkApplicationC>(),
                             std::make_unique<ABL::DefaultExecuteTesterC>(), GVM::GVM_APP_ID);
}
