#include "AZF_AzimuthFixGUI.h"
#include "AZF_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/run/BRANN_App.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace AZF {
namespace {
constexpr int CTL_AzimuthFix = 1, FIRST_BUT_SURVEY = ABL::APP_STAKEOUT;

int GetFrontAppId() {
  const GUI::ApplicationC* front = GUI::AppMgntC::Instance()->GetActiveApp();
  return front ? front->GetApplId() : 0;
}

bool HasStation() {  // else the user is told
  TPI::InstrumentSetupC setup;
  if (setup.Get() && !setup.GetStationId().IsEmpty()) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_AZF_NO_STATION));
  return false;
}
}

// Orients the total station on its present station: the target gets the azimuth that the user enters.
class AzimuthFixApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  explicit AzimuthFixApplicationC(bool azimuth0 = false);
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 private:
  bool CloseOtherApp(AzimuthFixModelC&);  // false: something runs that must not be disturbed

  const bool m_azimuth0;
  const int m_beneath;  // app in front when this one was made; 0: none
};

// The same with the azimuth 0, without a question.
struct Azimuth0ApplicationC : AzimuthFixApplicationC {
  Azimuth0ApplicationC() : AzimuthFixApplicationC(true) {}
};

AzimuthFixApplicationC::AzimuthFixApplicationC(bool azimuth0) : m_azimuth0(azimuth0), m_beneath(GetFrontAppId()) {
  SetApplId(AZF_APP_ID);
}

// The survey makes room and comes back afterwards. Any other app keeps the instrument.
bool AzimuthFixApplicationC::CloseOtherApp(AzimuthFixModelC& model) {
  GUI::AppMgntC& apps = *GUI::AppMgntC::Instance();
  if (apps.GetCount() <= 1) return true;
  GUI::ApplicationC* other = apps.GetCount(FIRST_BUT_SURVEY, ABL::APP_LAST) > 1 ? nullptr : apps.GetApp(m_beneath);
  if (!other || !other->Close(GUI::EC_KEY_QUIT)) return false;
  model.m_vecAppsRunning.push_back(m_beneath);
  return true;
}

void AzimuthFixApplicationC::OnInitApplication() {
  auto* pModel = new AzimuthFixModelC;
  QTN_ASSERT(SetModel(pModel));
  if (m_azimuth0) QTN_ASSERT(pModel->SetItemVal(AzimuthFixModelC::MI_AZI0, true));
  bool canRun = CloseOtherApp(*pModel);
  if (!canRun) ABL::TellToCloseApps(AZF_APP_ID);
  canRun = canRun && TBL::MeasurementC::CheckSensor(true) && HasStation();
  QTN_ASSERT(pModel->SetItemVal(AzimuthFixModelC::MI_CANRUN, canRun));
  AddController(CTL_AzimuthFix, std::make_unique<AzimuthFixControllerC>(pModel), false);
  SetActiveController(CTL_AzimuthFix, false);
  ApplicationC::OnInitApplication();
}

void AzimuthFixApplicationC::OnActiveControllerClosed(int, int) { Close(-1); }

void AzimuthFixApplicationC::OnApplicationClosed(int result) {
  ApplicationC::OnApplicationClosed(result);
  auto* pModel = dynamic_cast<AzimuthFixModelC*>(GetModel());
  for (; pModel && !pModel->m_vecAppsRunning.empty(); pModel->m_vecAppsRunning.pop_back())
    QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(pModel->m_vecAppsRunning.back()));
}
}

BRANN_APP(AZF::AzimuthFixApplicationC, 15025, "AzimuthFix")
BRANN_START(AZF::Azimuth0ApplicationC, 15027)
