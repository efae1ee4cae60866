#include "QRB_JobSelection.h"
#include "QRB_Results.h"
#include "QRB_Survey.h"
#include "QRB_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace QRB {
// Surveys a microphone array: three microphones and a weather station.
class CoronaAppC : public ABL::StandardAppC {
 public:
  CoronaAppC() : StandardAppC(QRB_APP_ID) {
    m_model->GetConfigModel().Load();
    QTN_ASSERT(SetModel(m_model.Get()));
  }
  void OnInitApplication() override {
    Show<JobSelectionControllerC>(CTL_JobSelection);
    StandardAppC::OnInitApplication();
  }
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  bool LosesSights() const override { return m_model->HasPoints(); }  // until the array is complete
  void OnJobEdited() override { m_model->ReadPoints(); }

 private:
  enum ControllerIdT { CTL_JobSelection = 2, CTL_Survey = 3, CTL_Results = 5 };
  template <class ControllerT>
  void Show(int id) {
    QTN_ASSERT(Run(id, [this] { return std::make_unique<ControllerT>(m_model.Get()); }));
  }
  const Ptr<CoronaModelC> m_model{new CoronaModelC};
};

void CoronaAppC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool forward = result == GUI::EC_KEY_CONT;
  if (id == CTL_JobSelection && !forward) {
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
}

BRANN_APP(QRB::CoronaAppC, 15033, "QRB_Corona")
