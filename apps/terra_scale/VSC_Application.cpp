#include "VSC_Application.h"

#include "VSC_Config.h"
#include "VSC_NewSystem.h"
#include "VSC_Selection.h"
#include "VSC_Texts.h"
#include "VSC_Transformation.h"
#include "app/Registry.h"

namespace VSC {
namespace {
enum ControllerIdT { CTL_CoordSystemSelection = 1, CTL_Transformation, CTL_NewCoordSystem, CTL_Config };
}

TerraScaleApplicationC::TerraScaleApplicationC() { SetApplId(VSC_APP_ID); }
TerraScaleApplicationC::~TerraScaleApplicationC() = default;

void TerraScaleApplicationC::OnInitApplication() {
  auto* config = new ConfigModelC;
  auto* model = new TerraScaleModelC(config);
  QTN_ASSERT(SetModel(model));
  QTN_ASSERT(AddController(CTL_Config, std::make_unique<ConfigControllerC>(this, config)));
  model->LoadLastSettings();
  Show<CoordSystemSelectionControllerC>(CTL_CoordSystemSelection);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  ApplicationC::OnInitApplication();
}

void TerraScaleApplicationC::OnSHF1Pressed() { SetActiveController(CTL_Config, true); }

template <class ControllerT>
void TerraScaleApplicationC::Show(int id) {
  if (!GetController(id))
    QTN_ASSERT(AddController(id, std::make_unique<ControllerT>(dynamic_cast<TerraScaleModelC*>(GetModel()))));
  QTN_ASSERT(SetActiveController(id, true));
}

void TerraScaleApplicationC::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_Config) return;
  const bool forward = result == GUI::EC_KEY_CONT;
  if (!forward) RemoveController(id);
  if (forward) QTN_ASSERT(dynamic_cast<TerraScaleModelC&>(*GetModel()).StoreLastSettings());
  const int next = id + (forward ? 1 : -1);
  if (result == GUI::EC_KEY_QUIT || next < CTL_CoordSystemSelection || next > CTL_NewCoordSystem) {
    Close(-1);
  } else if (next == CTL_CoordSystemSelection) {
    Show<CoordSystemSelectionControllerC>(next);
  } else if (next == CTL_Transformation) {
    Show<TransformationControllerC>(next);
  } else {
    Show<NewCoordSystemControllerC>(next);
  }
}

namespace {
const ABL::ApplicationCommandFactoryC<TerraScaleApplicationC, VSC_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start16022(int, int) {
  return ABL::RunApplication(std::make_unique<VSC::TerraScaleApplicationC>(),
                             std::make_unique<ABL::DefaultExecuteTesterC>(), VSC::VSC_APP_ID);
}
