#include "PLF_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "stream/PLF_LiveFeed.h"

namespace PLF {
// The host's survey with the total station, which sends what it measures to another device.
class LiveFeedApplicationC : public ABL::StandardAppC {
 public:
  LiveFeedApplicationC() : StandardAppC(PLF_APP_ID) {
    m_config->Load();
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  }
  void OnActiveControllerClosed(int id, int result) override {
    StandardAppC::OnActiveControllerClosed(id, result);
    if (id == CTL_Settings && result == GUI::EC_KEY_CONT) m_feed->OnConfigured();
  }

 protected:
  ScreenT CreateMain() override {
    auto survey = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_MEASURE_TPS_POINTS);
    survey->SetTitle(Text(L_PLF_APPLICATION_NAME));
    auto feed = std::make_unique<LiveFeedC>(survey.get(), m_config.Get(), this);
    m_feed = feed.get();
    survey->AddActivateListener(std::move(feed));
    return survey;
  }
  ScreenT CreateSettings() override { return CreateConfigController(m_config.Get()); }
  bool GoesOnInOtherJob() const override { return true; }  // the other device counts on it

 private:
  Ptr<PLFConfigModelC> m_config{new PLFConfigModelC};
  LiveFeedC* m_feed = nullptr;  // the survey's
};
}

BRANN_APP(PLF::LiveFeedApplicationC, 15040, "Feedline")
