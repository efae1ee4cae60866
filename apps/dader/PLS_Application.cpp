#include "PLS_Survey.h"
#include "PLS_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace PLS {
// Records events: a point for each pulse on the receiver's event input.
class DaderApplicationC : public ABL::StandardAppC {
 public:
  DaderApplicationC() : StandardAppC(PLS_APP_ID) { QTN_ASSERT(SetModel(m_model.Get())); }

 protected:
  ScreenT CreateMain() override { return std::make_unique<SurveyControllerC>(m_model.Get()); }
  bool HoldsJob() const override { return true; }  // a signal may come at any time

 private:
  const Ptr<DaderModelC> m_model{new DaderModelC};
};
}

BRANN_APP(PLS::DaderApplicationC, 16023, "PLS_Dader")
