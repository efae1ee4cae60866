#include "schedule/WPX_Commands.h"

#include "WPX_Texts.h"
#include "app/Restart.h"
#include "gui/Message.h"
#include "model/WPX_AppModel.h"

namespace WPX {
bool MeasureSetCmd::Execute(const ScheduleEvent&) {
  MeasurementEngineI* engine = m_model.GetEngine();
  if (!engine) return false;
  if (engine->GetState() == MeasurementEngineI::S_Measuring) return true;
  if (engine->GetState() == MeasurementEngineI::S_WaitingUser) {
    engine->FinishSet();
    return false;
  }
  engine->Start();
  return true;
}

bool MeasureResectionCmd::Execute(const ScheduleEvent&) {
  MeasurementEngineI* engine = m_model.GetEngine();
  return engine && engine->RunStationWizard();
}

bool SendPendingCmd::Execute(const ScheduleEvent&) {
  m_model.GetUploader().SendPending();
  return true;
}

bool ResetCmd::Execute(const ScheduleEvent&) {
  BSS::EventQueueC::Ui().Post([model = Ptr(&m_model), lock = m_model.GetScheduler().Lock()] {
    constexpr int secondsToRead = 30;
    using BoxT = GUI::MessageDialogC;
    // Not the box restarts the program: an alarm may cover it, and then it waits for an answer to that.
    BSS::TimerC timer;
    OBS::ObserverC onTime([&](int, int) {
      model->StoreConfig();
      ABL::RestartC::Request();
    });
    onTime.Attach(timer.GetSubject());
    timer.Start(secondsToRead * 1000, false);
    GUI::ShowMessage(BoxT::MT_Info, 0, Text(M_WPX_REBOOT_IN), BoxT::MBR_Cancel, -1, secondsToRead + 1);
  });
  return true;
}
}
