#include "HVR_Texts.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "line/HVR_FirstBacksight.h"
#include "line/HVR_Survey.h"
#include "lists/HVR_SelectLine.h"

namespace HVR {
// Carries a height along a line of stations.
class HeightTraverseApplicationC : public ABL::StandardAppC {
 public:
  HeightTraverseApplicationC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(m_config.Get()); }
  bool HoldsJob() const override { return GetController(CTL_Survey) && m_model->HasNewSights(); }

 private:
  enum StepT { CTL_JobSpace = 1, CTL_SelectLine, CTL_Welcome, CTL_Edit, CTL_FirstBacksight, CTL_Survey, CTL_Config };
  void Show(int step);
  ScreenT CreateStep(int step);
  int GetNext(int step);      // 0: the app ends
  int GetPrevious(int step);  // likewise
  int GetStart();             // behind the choice of the jobs
  const Ptr<ConfigModelC> m_config{new ConfigModelC};
  const Ptr<StateC> m_state{new StateC};
  const GUI::LockSetupCmdExecuteC m_noSetup;
  const TBLEx::FirstFaceC m_firstFace;
  Ptr<ModelC> m_model;
  std::optional<LineListIteratorC> m_lines;
  bool m_wantsNewLine = false;
};

// A station that is being set up must be finished first, and so must changes of the points.
class HeightTraverseExecuteTesterC : public ABL::DefaultExecuteTesterC {
 public:
  bool CanExecute() const override {
    constexpr unsigned setups = 1 << 1;
    const GUI::AppMgntC& apps = *GUI::AppMgntC::Instance();
    if (apps.GetCountOfKinds(setups) == 0 && !apps.IsRunning(ABL::CMD_DATA_MANAGEMENT))
      return DefaultExecuteTesterC::CanExecute();
    if (!IsQuiet()) ABL::TellToCloseApps();
    return false;
  }
};

HeightTraverseApplicationC::HeightTraverseApplicationC() : StandardAppC(HVR_APP_ID) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
}

void HeightTraverseApplicationC::OnInitApplication() {
  m_config->Load();
  m_state->Load();
  m_model = Ptr<ModelC>(new ModelC(m_config, m_state));
  if (!QTN_ASSERT(m_model->GetMeasJobHelper().Open(ABL::JobHelperC::JUT_MeasJob))) return void(Close(GUI::EC_KEY_QUIT));
  m_lines.emplace(*m_model);
  if (m_lines->Search(m_state->CurrentLineId, false)) m_model->SetApplication(m_lines->GetSelectedRow()->line);
  StandardAppC::OnInitApplication();
  Show(ABL::JobSpaceSettingsC().IsNeeded() ? CTL_JobSpace : GetStart());
}

void HeightTraverseApplicationC::OnApplicationClosed(int result) {
  m_state->Store();
  m_firstFace.TurnBack();
  StandardAppC::OnApplicationClosed(result);
}

int HeightTraverseApplicationC::GetStart() { return m_lines->IsEmpty() ? CTL_Edit : CTL_Welcome; }

HeightTraverseApplicationC::ScreenT HeightTraverseApplicationC::CreateStep(int step) {
  switch (step) {
    case CTL_JobSpace: {
      constexpr int jobs = 10, firstOther = 1, lastOther = 4;  // only the data job counts here
      auto screen = std::make_unique<ABL::JobSpaceControllerC>();
      screen->SetTitle(Text(T_HVR_KNOWN_HEIGHTS));
      screen->OnInitController();
      auto* pages = dynamic_cast<GUI::TabbedDialogC*>(screen->GetDialog(jobs));
      for (int page = firstOther; pages && page <= lastOther; ++page) pages->SetTabInvisible(page);
      return screen;
    }
    case CTL_SelectLine:
      return std::make_unique<SelectLineControllerC>(*m_model, *m_lines);
    case CTL_Welcome:
      return std::make_unique<WelcomeControllerC>();
    case CTL_Edit:
      return std::make_unique<EditLineControllerC>(*m_model, *m_lines, true);
    case CTL_FirstBacksight:
      return std::make_unique<FirstBacksightControllerC>(*m_model);
    case CTL_Survey:
      return std::make_unique<SurveyControllerC>(*m_model);
    default:
      return CreateSettings();
  }
}

void HeightTraverseApplicationC::Show(int step) {
  QTN_ASSERT(Run(step, [=, this] { return CreateStep(step); }));
}

int HeightTraverseApplicationC::GetNext(int step) {
  switch (step) {
    case CTL_JobSpace:
      return GetStart();
    case CTL_Welcome:
      return m_wantsNewLine ? CTL_Edit : CTL_SelectLine;
    case CTL_Edit:
      m_model->SetApplication(m_lines->GetSelectedRow()->line);
      m_model->Propose();
      return CTL_Config;
    case CTL_Config:
      return CTL_FirstBacksight;
    case CTL_SelectLine:
      m_model->Propose();
      return m_model->IsLineEmpty() ? CTL_FirstBacksight : CTL_Survey;
    case CTL_FirstBacksight:
      return CTL_Survey;
    default:
      return CTL_SelectLine;
  }
}

int HeightTraverseApplicationC::GetPrevious(int step) {
  switch (step) {
    case CTL_JobSpace:
      return 0;
    case CTL_Welcome:
      return ABL::JobSpaceSettingsC().IsNeeded() ? CTL_JobSpace : 0;
    case CTL_Edit:
      return m_lines->IsEmpty() ? GetPrevious(CTL_Welcome) : CTL_Welcome;
    case CTL_SelectLine:
      return CTL_Welcome;
    case CTL_Survey:
      return m_model->IsLineEmpty() ? CTL_FirstBacksight : CTL_SelectLine;
    default:
      return CTL_SelectLine;
  }
}

// Each step begins with what holds then.
void HeightTraverseApplicationC::OnActiveControllerClosed(int id, int result) {
  if (const auto* welcome = dynamic_cast<WelcomeControllerC*>(GetController(id)))
    m_wantsNewLine = welcome->WantsNewLine();
  StandardAppC::OnActiveControllerClosed(id, result);
  if (id > CTL_Config || result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
  const int next = result == GUI::EC_KEY_CONT ? GetNext(id) : GetPrevious(id);
  m_state->Store();  // a sudden end must not lead to another line at the next start
  next == 0 ? void(Close(result)) : Show(next);
}
}

BRANN_APP(HVR::HeightTraverseApplicationC, 16007, "HeightTraverse", HVR::HeightTraverseExecuteTesterC)
