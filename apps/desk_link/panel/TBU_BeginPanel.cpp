#include "panel/TBU_BeginPanel.h"

#include "TBU_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Jobs.h"
#include "app/SystemState.h"
#include "base/Platform.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "job/TBU_CreateJob.h"
#include "job/TBU_DbHelper.h"
#include "job/TBU_ProjectFile.h"
#include "protocol/TBU_Communicator.h"
#include "screens/Import.h"

namespace TBU {
namespace {
constexpr int DLG_Begin = 1, CTL_CreateJob = 1, ID_Job = 2;
constexpr int MSG_Tabuloplan = 8002, MSG_NotOpened = 8004;
constexpr int START_SECONDS = 30, CONNECT_SECONDS = 2, OPEN_SECONDS = 120, CLOSE_SECONDS = 60;
using BoxT = GUI::MessageDialogC;
}

bool WaitWithBox(const StringC& text, int seconds, const std::function<void(std::function<void(bool)>)>& work) {
  struct StateS {
    BoxT* box = nullptr;
    std::optional<bool> result;
  };
  const auto state = std::make_shared<StateS>();
  work([state](bool result) {
    if (state->result) return;
    state->result = result;
    if (state->box) state->box->Close(BoxT::MBR_Ok);
  });
  if (!state->result) {
    BoxT box;
    box.SetType(BoxT::MT_Info, 0);
    box.SetText(text);
    box.SetButtons(BoxT::MBR_Cancel);
    box.SetAutoClose(seconds, BoxT::MBR_TimeOut);
    state->box = &box;
    box.DoModal();
    state->box = nullptr;
  }
  return state->result.value_or(false);
}

BeginPanelControllerC::BeginPanelControllerC(DeskLinkModelC* model) : m_model(*model) {
  SetTextApplId(TBU_APP_ID);
  auto page = std::make_unique<GUI::StandardDialogC>();
  page->SetTitle(Text(T_TBU_BEGIN_PANEL));
  m_jobLine = page->AddCtrl(GUIEx::WorkingJobLine::Create(ID_Job));
  m_follower.Attach(m_jobLine);
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_TBU_BEGIN_PANEL_INFO));
  AddDialog(DLG_Begin, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, Text(K_TBU_PROJECT), this);
  SetFunctionKey(GUI::FK4, Text(K_TBU_XML), this);
  m_onProject.Attach(m_model.GetCommunicator().GetDriverTas().GetSubject());
}

void BeginPanelControllerC::OnControllerActivated() {
  ShowKeys();
  ControllerC::OnControllerActivated();
}

void BeginPanelControllerC::OnReturned() {  // a job may have been made, imported or chosen
  auto* jobs = dynamic_cast<ABL::JobComboBoxC*>(m_jobLine->GetComboBoxDynInputCtrl());
  if (QTN_ASSERT(jobs)) jobs->SelectJobInUse(ABL::AppSystemInfoC::JM_MeasJob);
  ControllerC::OnReturned();
}

void BeginPanelControllerC::ShowKeys() {
  if (m_model.GetCommunicator().GetDriverTas().IsRegistered())
    SetFunctionKey(GUI::FK6, Text(K_TBU_TABULO), this);
  else
    RemoveFunctionKey(GUI::FK6);
  RefreshFunctionKeys();
}

void BeginPanelControllerC::OnProject(int event, int system) {
  if (event == LE_Connected || event == LE_Lost) ShowKeys();
  if (event != LE_Program || !IsActive() || m_isBusy) return;
  ABL::SystemStateC::Instance()->SetMeasSys(ABL::SystemStateC::MeasSysT(system));
  BSS::EventQueueC::Ui().Post(  // when the whole notice was read: a station may stand in it
      [this, alive = std::weak_ptr(m_alive)] {
        if (!alive.expired() && IsActive()) OnF1Pressed();
      });
}

void BeginPanelControllerC::OnF1Pressed() {
  if (std::exchange(m_isBusy, true)) return;
  const bool isOpen = GUIEx::WorkingJobLine::Apply(m_jobLine) && ConnectToTabuloplan() && OpenProject();
  m_isBusy = false;
  if (isOpen) Close(GUI::EC_KEY_CONT);
}

bool BeginPanelControllerC::ConnectToTabuloplan() {
  DriverTasC& tas = m_model.GetCommunicator().GetDriverTas();
  if (tas.IsRegistered()) return true;
  m_model.GetProjectInfo().JobName = {};  // who starts anew has no project open
  const auto connect = [&](const std::function<void(bool)>& done) {
    const auto onLink = std::make_shared<OBS::ObserverC>([done](int event, int) {
      if (event == LE_Connected) done(true);
    });
    onLink->Attach(tas.GetSubject());
    m_waiting = onLink;
    tas.ConnectNow();
  };
  bool isThere = WaitWithBox(Text(I_TBU_CONNECTING), CONNECT_SECONDS, connect);
  constexpr int started = 32;
  const StringC program = m_model.GetConfig().ProgramPath;
  if (!isThere && program.ToPath().is_absolute() && PLT::StartProgram(program, L"-tbuprojectadmin") > started)
    isThere = WaitWithBox(Text(I_TBU_CONNECTING), START_SECONDS, connect);
  m_waiting = nullptr;
  if (!isThere) GUI::ShowMessage(BoxT::MT_Error, MSG_Tabuloplan, Text(M_TBU_TABULO_FELD_SERVER_INACTIVE));
  return isThere;
}

bool BeginPanelControllerC::OpenProject() {
  DriverTasC& tas = m_model.GetCommunicator().GetDriverTas();
  StringC& openJob = m_model.GetProjectInfo().JobName;
  const StringC job = DbHelperC::GetJobName();
  if (openJob == job) return true;
  const auto wait = [&](TextTokenT text, int seconds, const std::function<void(std::function<void(bool)>)>& work) {
    const bool done = WaitWithBox(Text(text), seconds, work);
    if (!done) tas.GiveUp();
    return done;
  };
  if (WaitWithBox(Text(I_TBU_OPENING), OPEN_SECONDS, [&](auto done) { tas.AskBusy(done); })) {
    GUI::ShowMessage(BoxT::MT_Error, MSG_Tabuloplan, Text(M_TBU_TABULO_BUSY));
    tas.MaximizeDeskLink();
    return false;
  }
  const StringC file = GetJobProjectFile();
  if (file.IsEmpty()) return false;
  wait(I_TBU_CLOSING, CLOSE_SECONDS, [&](auto done) { tas.CloseProject(done); });
  openJob = {};
  if (!DbHelperC::ImportProjectPoints(file)) return false;
  tas.MaximizeDeskLink();
  if (wait(I_TBU_OPENING, OPEN_SECONDS, [&](auto done) { tas.OpenProject(file, job, done); })) {
    m_model.IsReflectorChosen = false;
    return true;
  }
  tas.Minimize();
  GUI::ShowMessage(BoxT::MT_Error, MSG_NotOpened, Text(M_TBU_UNABLE_OPEN_TABULO_JOB));
  return false;
}

void BeginPanelControllerC::OnF3Pressed() {
  QTN_ASSERT(Run(CTL_CreateJob, [] { return std::make_unique<CreateJobControllerC>(); }));
}

void BeginPanelControllerC::OnF4Pressed() { ABL::ImportJob(); }

void BeginPanelControllerC::OnF6Pressed() { ActivateDeskLinkApp(m_model); }

void BeginPanelControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
