#include "panel/VIZ_BeginPanel.h"

#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/jobs/GUIEx_WorkingJob.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Message.h"
#include "job/VIZ_QvbCodesHelper.h"
#include "quality/VIZ_CheckQuality.h"

namespace VIZ {
namespace {
constexpr int DLG_Begin = 1, CTL_CheckQuality = 1, CTRL_Job = 3;

// The job of the last run: it counts when none is in use.
class ChosenJobC : public ABL::AppConfigModelC {
 public:
  ChosenJobC() {
    SetApplicationId(VIZ_APP_ID);
    SetArchiveKey(3);
    SetArchiveVersion(1);
    Keep(Device);
    Keep(Name);
  }
  int Device = ABL::AppSystemInfoC::eSDCard;
  StringC Name;
};

class BeginPanelDialogC : public GUI::StandardDialogC {
 public:
  BeginPanelDialogC() {
    SetTitle(Text(T_VIZ_MEASURE));
    m_line = AddCtrl(GUIEx::WorkingJobLine::Create(CTRL_Job));
    m_job = dynamic_cast<ABL::JobComboBoxC*>(m_line->GetComboBoxDynInputCtrl());
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_VIZ_COPYWRITE));
    SDI::VersionC version;
    if (ABL::AppConfigModelC::ReadAppVersion(VIZ_APP_ID, version)) {
      AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_VIZ_VERSION, version.GetText(0)));
    }
    if (SystemT::Instance()->CanChangeJob(SystemT::JM_MeasJob)) SelectJob();
    m_follower.Attach(m_line);
  }
  bool OpenJob() {
    if (!GUIEx::WorkingJobLine::Apply(m_line)) return false;
    ChosenJobC chosen;
    chosen.Device = SystemT::Instance()->GetJobDevice(SystemT::JM_MeasJob);
    chosen.Name = StringC::FromUtf8(SystemT::Instance()->GetJobInfo(SystemT::JM_MeasJob)->GetDatabaseName());
    chosen.Store();
    return true;
  }

 private:
  using SystemT = ABL::AppSystemInfoC;
  void SelectJob() {
    if (SystemT::Instance()->IsJobUsed(SystemT::JM_MeasJob)) return m_job->SelectJobInUse(SystemT::JM_MeasJob);
    ChosenJobC former;
    former.Load();
    if (m_job->SetSelectedJobUnique(former.Name, SystemT::eDevicesT(former.Device)))
      m_job->Apply();  // every key works on the job that is shown
  }
  GUI::ComboLineCtrlC* m_line;
  ABL::JobComboBoxC* m_job;
  GUIEx::WorkingJobFollowerC m_follower;
};
}

BeginPanelControllerC::BeginPanelControllerC(BaseSurveyModelC* common, std::function<void()> onChecked)
    : m_common(common), m_onChecked(std::move(onChecked)) {
  QTN_ASSERT(AddDialog(DLG_Begin, std::make_unique<BeginPanelDialogC>()));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, Text(K_VIZ_RUN_CQ), this);
  SetFunctionKey(GUI::FK5, HostText(HOST_Data), this);
}

void BeginPanelControllerC::OnControllerActivated() {
  QTN_ASSERT(SetActiveDialog(DLG_Begin));
  ControllerC::OnControllerActivated();
}

void BeginPanelControllerC::OnF1Pressed() {
  if (!static_cast<BeginPanelDialogC*>(GetDialog(DLG_Begin))->OpenJob()) return;
  PutCodesIntoJob();
  Close(GUI::EC_KEY_CONT);
}

// Points can be measured without the table too: they get the codes that the job has.
void BeginPanelControllerC::PutCodesIntoJob() {
  if (m_common->GetClassCodes().empty() && !m_common->ReadCodeFile())
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, VIZ_APP_ID, M_VIZ_NO_CODE_TABLE, GUI::MessageDialogC::MBR_Ok,
                     -1, BaseSurveyModelC::CODE_TABLE);
  QvbCodesHelperC codes(m_common.p);
  if (!codes.CreateLocalCodeList()) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_VIZ_CODES_NOT_STORED));
  const ODM::DbDatabaseInfoC job = ABL::GetMeasJob()->GetInfo();
  if (std::exchange(m_job, job) == job) return;  // who measures on has chosen what comes next
  m_common->SetLineCode(LC_Point);               // the other job has its own lines
  codes.GoOnWithLine();
}

void BeginPanelControllerC::OnF4Pressed() {
  if (!static_cast<BeginPanelDialogC*>(GetDialog(DLG_Begin))->OpenJob()) return;
  QTN_ASSERT(Run(CTL_CheckQuality, [] { return std::make_unique<CheckQualityControllerC>(ABL::GetMeasJob()); }));
}

void BeginPanelControllerC::OnF5Pressed() {
  if (!static_cast<BeginPanelDialogC*>(GetDialog(DLG_Begin))->OpenJob()) return;
  QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_DATA_MANAGEMENT));
}

void BeginPanelControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  m_onChecked();
  if (result == GUI::EC_KEY_QUIT) Close(result);
}
}
