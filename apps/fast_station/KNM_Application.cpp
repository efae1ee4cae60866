#include "KNM_JobSelection.h"
#include "KNM_Setup.h"
#include "KNM_Texts.h"
#include "app/HostNumbers.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace KNM {
namespace {
enum ControllerT { CTL_Setup = 1, CTL_JobSelection = 2 };
}

// Job, station, then the survey.
class FastStationAppC : public ABL::StandardAppC {
 public:
  FastStationAppC() : StandardAppC(KNM_APP_ID) {
    QTN_ASSERT(ModelHandlerC::SetModel(m_model.Get()));
    m_model->GetConfigModel().Load();
    m_closedApps.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  }

  void OnInitApplication() override {
    StandardAppC::OnInitApplication();
    QTN_ASSERT(Run(CTL_JobSelection, [this] { return std::make_unique<JobSelectionControllerC>(m_model.Get()); }));
    if (GUI::AppMgntC::Instance()->GetCount(ABL::APP_FIRST, ABL::APP_LAST) < 2) return;  // this one alone
    ABL::TellToCloseApps(KNM_APP_ID);
    Close(GUI::EC_KEY_ESC);
  }

  void OnActiveControllerClosed(int id, int result) override {
    StandardAppC::OnActiveControllerClosed(id, result);
    if (result == GUI::EC_KEY_QUIT) return;
    if (id == CTL_JobSelection) {
      if (result == GUI::EC_KEY_ESC)
        Close(result);
      else
        QTN_ASSERT(Run(CTL_Setup, [this] { return std::make_unique<SetupControllerC>(m_model.Get()); }));
    } else if (id == CTL_Setup) {
      RemoveController(CTL_Setup);
      m_handsOver = result == GUI::EC_KEY_CONT;
      if (!m_handsOver)
        QTN_ASSERT(SetActiveController(CTL_JobSelection, true));
      else if (!QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_SURVEY)))
        Close(result);
    }
  }

 private:
  // A survey that the user has opened above the half-entered station leads back to it.
  void OnOtherApplicationClosed(int appId, int) {
    if (appId == ABL::CMD_SURVEY && m_handsOver) Close(GUI::EC_KEY_CONT);
  }
  bool m_handsOver = false;  // the station is set, and its survey runs
  Ptr<FastSetupModelC> m_model{new FastSetupModelC};
  OBS::ObserverC m_closedApps{this, &FastStationAppC::OnOtherApplicationClosed};
};

// The next station begins when the survey from this one, which covers the app, is closed.
struct TesterC : ABL::DefaultExecuteTesterC {
  bool CanExecute() const override {
    const auto* apps = GUI::AppMgntC::Instance();
    const bool isCovered = apps->IsRunning(KNM_APP_ID) && apps->IsRunning(ABL::CMD_SURVEY);
    if (isCovered && !IsQuiet()) ABL::TellToCloseApps(KNM_APP_ID);
    return !isCovered && DefaultExecuteTesterC::CanExecute();
  }
};
}

BRANN_APP(KNM::FastStationAppC, 15029, "FastStation", KNM::TesterC)
