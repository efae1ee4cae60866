#include "measure/MeasError.h"

#include "Instrument.h"
#include "Texts.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace TBL {
namespace {
struct ActiveS {
  MeasErrorHandlerC* handler;
  const GUI::ApplicationC* app;
  bool operator==(const ActiveS&) const = default;
};
std::vector<ActiveS>& Handlers() {
  static auto* handlers = new std::vector<ActiveS>;
  return *handlers;
}
void Forget(const MeasErrorHandlerC* handler) {
  std::erase_if(Handlers(), [handler](const ActiveS& active) { return active.handler == handler; });
}
const GUI::ApplicationC* AppOf(const GUI::ControllerC* controller) {
  return controller ? controller->GetApplication() : GUI::AppMgntC::Instance()->GetActiveApp();
}

// Host message of an error; 0: a text of its own.
int MessageOf(int error) {
  static const std::map<int, int> messages{{3, 200},   {4, 250},  {5, 251},  {6, 254},  {7, 255},  {8, 256},
                                           {9, 258},   {10, 262}, {11, 274}, {12, 275}, {13, 282}, {30, 283},
                                           {31, 284},  {32, 285}, {14, 352}, {15, 352}, {16, 352}, {20, 1457},
                                           {26, 1461}, {24, 753}, {27, 701}};
  if (error == TPI::ME_ATRNoPrismFoundSmallRange)
    return TPI::InstrumentC::Instance().Has(TPI::CAP_SearchAfterAiming) ? 1454 : 1453;
  const auto it = messages.find(error);
  return it == messages.end() ? 0 : it->second;
}

StringC TextOf(int error) {
  if (error == TPI::ME_AbortedOrOccupied && !SIM::Scene().hasTps) return Text(T_NotConnected);
  static const std::map<int, unsigned> texts{{TPI::ME_AbortedOrOccupied, T_Stopped},
                                             {TPI::ME_ATRGeneral, T_AimingFailed},
                                             {TPI::ME_ATRNoPrismFoundWideRange, T_NoPrismAround},
                                             {TPI::ME_LossOfLock, T_PrismLost},
                                             {TPI::ME_LockingIn, T_LockingIn},
                                             {TPI::ME_MOTPositGeneral, T_NotTurned},
                                             {TPI::ME_MotorStopReached, T_EndOfTurn}};
  if (const auto it = texts.find(error); it != texts.end()) return Text(it->second);
  return Text(T_MeasuringError, error);
}

int Tell(int error) {
  const int message = MessageOf(error);
  if (message == 0) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, TextOf(error));
    return HK_ErrorMsgOk;
  }
  switch (GUI::ShowHostMessage(message)) {
    case GUI::MessageDialogC::MBR_Repeat:
      return HK_Repeat;
    case GUI::MessageDialogC::MBR_Ignore:
      return HK_Search;
    default:
      return HK_ErrorMsgOk;
  }
}
}

MeasErrorHandlerC::MeasErrorHandlerC(GUI::ControllerC* owner) : m_owner(owner) {}
MeasErrorHandlerC::~MeasErrorHandlerC() { Forget(this); }

int MeasErrorHandlerC::HandleMeasError(int error, int, int) {
  m_lastError = error;
  const auto open = m_open;  // the handler may be gone when the message closes
  *open = true;
  const int answer = Tell(error);
  *open = false;
  return answer;
}

void MeasErrorHandlerC::Activate(int) {
  Forget(this);
  Handlers().push_back({this, AppOf(m_owner)});
}
void MeasErrorHandlerC::Deactivate(int) { Forget(this); }

void MeasErrorHandlerC::Reset() {
  if (!std::exchange(*m_open, false)) return;
  if (auto* box = dynamic_cast<GUI::MessageDialogC*>(GUI::AppMgntC::Instance()->GetCurrentDialog()))
    box->Close(GUI::MessageDialogC::MBR_TimeOut);
}

int MeasErrorHandlerC::TakeLastError() { return std::exchange(m_lastError, int(TPI::ME_Void)); }

int MeasErrorHandlerC::Ask(int error, int source, bool tell, const GUI::ControllerC* measuring) {
  const GUI::ApplicationC* const app = AppOf(measuring);
  const std::vector<ActiveS> all = Handlers();
  for (auto it = all.rbegin(); it != all.rend(); ++it) {
    if (it->app != app || std::ranges::find(Handlers(), *it) == Handlers().end()) continue;  // another's, or gone since
    it->handler->m_lastError = error;
    if (const int answer = it->handler->HandleMeasError(error, source); answer != HK_NotHandled) return answer;
  }
  return tell ? Tell(error) : int(HK_ErrorIgnored);
}
}
