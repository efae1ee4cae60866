#include "FAR_Menu.h"
#include "FAR_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "measure/Setup.h"
#include "survey/FAR_MeasureSet.h"

namespace FAR {
// Measures pairs of sets to the targets of a station, and writes their means.
class Application : public ABL::StandardAppC {
 public:
  Application() : StandardAppC(FAR_APP_ID) {
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
    // Each target has its reflector.
    AddActivateListener(std::make_unique<TBLEx::OwnMeasConfigC>(TBLEx::MeasConfigGuardC::Measuring));
  }
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override {
    m_firstFace.TurnBack();
    StandardAppC::OnApplicationClosed(result);
  }
  bool ConfirmClose(bool esc) override { return StandardAppC::ConfirmClose(esc) && m_model->ConfirmLeaving(); }

 protected:
  bool HoldsJob() const override { return m_model->HasOpenPair() || m_model->HasResults(); }
  void OnJobEdited() override { m_model->ReadIds(); }

 private:
  enum { CTL_MainMenu = 1, CTL_Survey };
  void ShowMenu();
  void StartSurvey();
  void Finish();
  const GUI::LockSetupCmdExecuteC m_noSetup;
  const TBLEx::FirstFaceC m_firstFace;
  Ptr<AppModel> m_model;
  bool m_isFinished = false;  // the last pair is measured, its means are in no file yet
};

void Application::OnInitApplication() {
  m_model = Ptr<AppModel>(new AppModel);
  StandardAppC::OnInitApplication();
  ShowMenu();
}

void Application::ShowMenu() {
  QTN_ASSERT(Run(CTL_MainMenu, [this] { return std::make_unique<MenuController>(*m_model); }));
}

// The head of a station tells its air, which the instrument knows.
void Application::StartSurvey() {
  constexpr int message = 8009, fewest = 3;
  if (!TBL::MeasurementC::CheckSensor(true)) {
    using StateC = ABL::SystemStateC;
    if (StateC::Instance()->Query(StateC::MS_Tps)) TBL::STP::SetupHelperC::DoubtStation();  // it will be levelled anew
    return ShowMenu();
  }
  const std::vector<TargetT>& targets = m_model->GetTargets();
  const bool canFindThem = m_model->CountKnownTargets() >= fewest &&
                           std::all_of(targets.begin(), targets.end(), [](const TargetT& t) { return t->IsAimed(); });
  const bool isBegun = m_model->IsSameStation() && (m_model->GetSetCount() > 0 || m_model->HasMeasures());
  const bool isMoved = canFindThem && !isBegun && !GUI::Ask(message, Text(M_FAR_AIM_WITH_ANGLES));
  if (!m_model->ApplyStation(isMoved)) return ShowMenu();
  QTN_ASSERT(Run(CTL_Survey, [this] { return std::make_unique<MeasureSetController>(*m_model); }));
}

// A file that could not be written is tried again with the next start.
void Application::Finish() {
  m_isFinished = m_model->HasResults() && !m_model->WriteMeoFile();
  if (m_isFinished) return;
  if (m_model->IsSameStation()) m_model->ResetAll();  // else the next one is entered already
  RemoveController(CTL_Survey);
}

void Application::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_Survey) {
    if (result == GUI::EC_KEY_CONT) Finish();
    return ShowMenu();
  }
  if (result != GUI::EC_KEY_CONT) return void(Close(result));
  if (m_isFinished) {
    Finish();
    if (m_isFinished || m_model->GetTargets().empty()) return ShowMenu();
  }
  m_model->IsReadyToMeasure() ? StartSurvey() : ShowMenu();
}
}

BRANN_APP(FAR::Application, 15046, "FAR_SetOfAngles")
