#include "QRB_Application.h"

#include "QRB_JobSelection.h"
#include "QRB_Results.h"
#include "QRB_Survey.h"
#include "QRB_Texts.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace QRB {
namespace {
enum ControllerIdT { CTL_JobSelection = 2, CTL_Survey = 3, CTL_Results = 5 };
}

CoronaAppC::CoronaAppC() {
  SetApplId(QRB_APP_ID);
  auto* model = new CoronaModelC;
  QTN_ASSERT(SetModel(model));
  ConfigControllerC(static_cast<GUI::ApplicationC*>(this), &model->GetConfigModel());  // reads the stored settings
}
CoronaAppC::~CoronaAppC() = default;

template <class ControllerT>
void CoronaAppC::Show(int id) {
  if (!GetController(id)) QTN_ASSERT(AddController(id, std::make_unique<ControllerT>(GetCoronaModel())));
  QTN_ASSERT(SetActiveController(id, true));
}

void CoronaAppC::OnInitApplication() {
  Show<JobSelectionControllerC>(CTL_JobSelection);
  ApplicationC::OnInitApplication();
}

void CoronaAppC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  const bool forward = result == GUI::EC_KEY_CONT;
  if (result == GUI::EC_KEY_QUIT || (id == CTL_JobSelection && !forward)) {
    Close(result);
  } else if (id == CTL_JobSelection || (id == CTL_Results && !forward)) {
    if (id == CTL_Results) RemoveController(CTL_Results);
    Show<SurveyControllerC>(CTL_Survey);
  } else if (id == CTL_Survey && forward) {
    Show<ResultControllerC>(CTL_Results);
  } else {  // the next array may go into another job
    RemoveController(CTL_Survey);
    if (id == CTL_Results) RemoveController(CTL_Results);
    Show<JobSelectionControllerC>(CTL_JobSelection);
  }
}

namespace {
const UTLEx::ThisAppC s_app(QRB_APP_ID, "QRB_Corona");
const ABL::ApplicationCommandFactoryC<CoronaAppC, QRB_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15033(int, int) {
  return ABL::RunApplication(std::make_unique<QRB::CoronaAppC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             QRB::QRB_APP_ID);
}
