#include "gui/Turn.h"

#include "Frame.h"

namespace GUI {
void RunUntil(const std::function<bool()>& done) { FrameC::Get().RunUntil(done); }
int RunModal(BaseDialogC& dialog) { return FrameC::Get().RunModal(dialog); }

void ProcessEvents(int ms) {
  BSS::ClockC& clock = BSS::ClockC::Instance();
  bool over = false;
  BSS::TimerC end;
  OBS::ObserverC onEnd([&over](int, int) { over = true; });
  onEnd.Attach(end.GetSubject());
  end.Start(ms, false);
  const BSS::ClockTimeT until = clock.Tick() + std::chrono::milliseconds(ms);
  RunUntil([&] {
    BSS::EventQueueC& queue = BSS::EventQueueC::Ui();
    while (!over && clock.IsManual())  // nobody else moves that clock while this handler waits
      if (!queue.RunOne()) clock.AdvanceTo(std::min(until, queue.GetNextTimer().value_or(until)));
    return over;
  });
}
}
