#include "AZF_AzimuthFixGUI.h"
#include "AZF_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/Codes.h"
#include "job/Values.h"

namespace AZF {
namespace {
constexpr int FIRST_BUT_SURVEY = ABL::APP_STAKEOUT;

int GetFrontAppId() {
  const GUI::ApplicationC* front = GUI::AppMgntC::Instance()->GetActiveApp();
  return front ? front->GetApplId() : 0;
}

TBL::SurveyModelC* GetSurvey() {
  auto* survey = dynamic_cast<GUI::ModelHandlerC*>(GUI::AppMgntC::Instance()->GetApp(ABL::CMD_SURVEY));
  return survey ? dynamic_cast<TBL::SurveyModelC*>(survey->GetModel()) : nullptr;
}

// What the user has entered for the next point. The survey that comes back has it again.
class NextPointC {
 public:
  void Keep() {
    const TBL::SurveyModelC* survey = GetSurvey();
    if (!survey) return;
    m_job = ABL::GetMeasJob();
    auto* lines = ABL::LinesAreasManagerC::Instance();
    lines->KeepOpenForApp(ABL::CMD_SURVEY);
    m_lines = lines->GetOfApp(ABL::CMD_SURVEY);
    m_id = survey->GetPointId();
    m_idMode = survey->GetPointIdMode();
    m_isProposal = m_idMode == ABL::PointIdModelC::PI_Running && m_job && m_job->FindPoint(m_id).IsNull();
    m_code = survey->GetCode();
    for (int i = 0; i < NOTES; ++i) m_notes[i] = survey->GetAnnotation(i);
    m_values = survey->GetCodeValues();
  }
  void GiveBack() const {
    TBL::SurveyModelC* survey = GetSurvey();
    if (!survey || m_job != ABL::GetMeasJob()) return;
    ABL::LinesAreasManagerC::Instance()->GiveToApp(ABL::CMD_SURVEY, m_lines);
    if (m_id.IsEmpty()) return;
    survey->SetPointIdMode(m_idMode);
    const bool isTaken = m_isProposal && !m_job->FindPoint(m_id).IsNull();  // by an app in front
    if (!isTaken && survey->GetPointId() != m_id) survey->SetPointId(m_id);
    if (m_code.IsValid()) survey->SetCode(m_code);
    survey->SetCodeValues(m_values);
    for (int i = 0; i < NOTES; ++i) survey->SetAnnotation(i, m_notes[i]);
  }

 private:
  static constexpr int NOTES = 4;
  Ptr<ODM::DbDatabaseC> m_job;  // open, so that code and lines are still good
  StringC m_id;
  int m_idMode = 0;
  bool m_isProposal = false;
  ODM::DbCodeDescriptorRefC m_code;
  std::vector<QVB::AttributeT> m_values;
  std::array<StringC, NOTES> m_notes;
  std::vector<ODM::DbFeatureRefC> m_lines;  // that the survey was measuring
};

bool HasStation() {  // else the user is told
  TPI::InstrumentSetupC setup;
  if (setup.Get() && !setup.GetStationId().IsEmpty()) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_AZF_NO_STATION));
  return false;
}
}

// Orients the total station on its present station: the target gets the azimuth that the user enters.
class AzimuthFixApplicationC : public ABL::StandardAppC {
 public:
  explicit AzimuthFixApplicationC(bool azimuth0 = false)
      : StandardAppC(AZF_APP_ID), m_azimuth0(azimuth0), m_beneath(GetFrontAppId()) {}
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateMain() override;
  bool GoesOnInOtherJob() const override { return true; }  // the azimuth belongs to the station

 private:
  bool CloseOtherApp(AzimuthFixModelC&);  // false: something runs that must not be disturbed

  const bool m_azimuth0;
  const int m_beneath;  // app in front when this one was made; 0: none
  NextPointC m_nextPoint;
};

// The same with the azimuth 0, without a question.
struct Azimuth0ApplicationC : AzimuthFixApplicationC {
  Azimuth0ApplicationC() : AzimuthFixApplicationC(true) {}
};

// The survey makes room and comes back afterwards, unless a mean is under way there. Any other app keeps the
// instrument, and a list stays as it is.
bool AzimuthFixApplicationC::CloseOtherApp(AzimuthFixModelC& model) {
  GUI::AppMgntC& apps = *GUI::AppMgntC::Instance();
  if (apps.GetCount(FIRST_BUT_SURVEY, ABL::APP_LAST) > 1) return false;
  GUI::ApplicationC* survey = m_beneath == ABL::CMD_SURVEY ? apps.GetApp(m_beneath) : nullptr;
  if (!survey) return true;
  const TBL::SurveyModelC* measured = GetSurvey();
  if (measured && measured->GetMeasState() == TBL::SS_Averaging) return false;
  m_nextPoint.Keep();
  if (!survey->Close(GUI::EC_KEY_QUIT)) return false;
  model.m_vecAppsRunning.push_back(m_beneath);
  return true;
}

AzimuthFixApplicationC::ScreenT AzimuthFixApplicationC::CreateMain() {
  auto* pModel = new AzimuthFixModelC;
  QTN_ASSERT(SetModel(pModel));
  if (m_azimuth0) QTN_ASSERT(pModel->SetItemVal(AzimuthFixModelC::MI_AZI0, true));
  bool canRun = TBL::MeasurementC::CheckSensor(true) && HasStation();  // else a survey by satellites goes on
  if (canRun && !CloseOtherApp(*pModel)) {
    ABL::TellToCloseApps(GetApplId());
    canRun = false;
  }
  QTN_ASSERT(pModel->SetItemVal(AzimuthFixModelC::MI_CANRUN, canRun));
  return std::make_unique<AzimuthFixControllerC>(pModel);
}

void AzimuthFixApplicationC::OnApplicationClosed(int result) {
  StandardAppC::OnApplicationClosed(result);
  auto* pModel = dynamic_cast<AzimuthFixModelC*>(GetModel());
  for (; pModel && !pModel->m_vecAppsRunning.empty(); pModel->m_vecAppsRunning.pop_back())
    QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(pModel->m_vecAppsRunning.back()));
  m_nextPoint.GiveBack();
}
}

BRANN_APP(AZF::AzimuthFixApplicationC, 15025, "AzimuthFix")
BRANN_START(AZF::Azimuth0ApplicationC, 15027)
