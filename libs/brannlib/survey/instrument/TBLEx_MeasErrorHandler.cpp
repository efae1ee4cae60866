#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "gui/Message.h"
#include "gui/Unattended.h"

namespace TBLEx {
namespace {
using namespace TBL;

// Whether the box that closes meanwhile was left with its cancel key, also by Escape.
class CancelWatchC {
 public:
  CancelWatchC() { m_onClosed.Attach(GUI::MessageClosedSubject()); }
  bool WasCancelled() const { return m_cancelled; }

 private:
  void OnClosed(int, int, const BSS::TSK::MsgPtr& message) {
    const auto* info = dynamic_cast<const GUI::MessageInfoC*>(message.get());
    if (!info) return;
    const StringC cancel = HostText(HOST_Cancel);
    const auto& keys = info->captions;
    const bool escape = info->pressed >= int(keys.size());
    m_cancelled = escape ? std::find(keys.begin(), keys.end(), cancel) != keys.end() : keys[info->pressed] == cancel;
  }
  bool m_cancelled = false;
  OBS::ObserverC m_onClosed{this, &CancelWatchC::OnClosed};
};
}

MeasErrorHandlerC::MeasErrorHandlerC(GUI::ControllerC* owner) : TBL::MeasErrorHandlerC(owner) {}
MeasErrorHandlerC::~MeasErrorHandlerC() {
  *m_alive = false;
  MeasErrorHandlerC::Reset();
}

void MeasErrorHandlerC::IgnoreSources(std::initializer_list<int> sources) { m_ignored = sources; }
void MeasErrorHandlerC::SetMessageTime(int seconds) { m_messageTime = seconds; }
void MeasErrorHandlerC::SetTiltQuestion(int seconds) { m_tiltTime = seconds; }
bool MeasErrorHandlerC::IsRepeatWanted() const { return m_isRepeatWanted; }
OBS::SubjectC& MeasErrorHandlerC::GetErrorSubject() { return m_errors; }

int MeasErrorHandlerC::HandleMeasError(int error, int source, int detail) {
  const auto alive = m_alive;
  m_errors.Notify(error, source);
  if (!*alive || error <= TPI::ME_Void || m_ignored.count(source)) return HK_ErrorIgnored;
  if (error >= TPI::ME_AngleGeneral && error <= TPI::ME_InclineMeasFail) return ShowTilt();
  m_isRepeatWanted = true;
  if (m_messageTime == 0) return HK_ErrorIgnored;

  BSS::TimerC timer;
  bool isTimeUp = false;
  OBS::ObserverC onTime([&](int, int) {
    isTimeUp = true;
    if (*alive) Reset();
  });
  onTime.Attach(timer.GetSubject());
  std::optional<GUI::UnattendedC> longer;  // else a box that nobody answers closes before its time is up
  if (m_messageTime > 0) {
    timer.Start(m_messageTime * 1000, false);
    if (GUI::UnattendedC::IsActive()) longer.emplace(m_messageTime + 1);
  }
  const CancelWatchC watch;
  const int answer = TBL::MeasErrorHandlerC::HandleMeasError(error, source, detail);
  if (*alive)
    m_isRepeatWanted = answer == HK_Repeat || (answer == HK_ErrorMsgOk && (isTimeUp || !watch.WasCancelled()));
  return answer;
}

int MeasErrorHandlerC::ShowTilt() {
  if (m_tiltBox) return HK_ErrorInProcess;
  if (m_tiltTime == 0) return HK_ErrorIgnored;
  const auto level = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_LEVEL);
  const auto box = m_tiltBox = std::make_shared<GUI::MessageDialogC>();
  box->SetType(GUI::MessageDialogC::MT_Error, MESSAGE_AnglesNotMeasured);
  box->SetText(GUI::GetHostMessage(MESSAGE_AnglesNotMeasured, 0));
  if (level) box->SetFunctionKey(GUI::FK1, level->GetTitle(), nullptr);
  box->SetFunctionKey(GUI::FK4, HostText(HOST_Continue), nullptr);
  if (m_tiltTime > 0) box->SetAutoClose(m_tiltTime);
  const auto alive = m_alive;
  const int key = box->DoModal();
  if (!*alive) return HK_ErrorMsgOk;
  m_tiltBox = nullptr;
  m_isLevelWanted = key == GUI::FK1;
  m_isRepeatWanted = true;
  return HK_ErrorMsgOk;
}

std::unique_ptr<GUI::ControllerC> MeasErrorHandlerC::CreateLevelController() {
  if (!std::exchange(m_isLevelWanted, false)) return nullptr;
  return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_LEVEL);
}

void MeasErrorHandlerC::Deactivate(int key) {
  TBL::MeasErrorHandlerC::Deactivate(key);
  Reset();
}
void MeasErrorHandlerC::Reset() {
  if (m_tiltBox) m_tiltBox->Close(GUI::MessageDialogC::MBR_TimeOut);
  TBL::MeasErrorHandlerC::Reset();
}
}
