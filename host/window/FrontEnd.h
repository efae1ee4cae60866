#pragma once
#include "ScreenView.h"

namespace WND {
// Runs the host in a window. While the host has nothing to do it waits for the user here, also beneath a message box.
class FrontEndC : public GUI::FrontEndI {
 public:
  explicit FrontEndC(ScreenViewC& view);
  // Shows the main menu and over it the app that comes up with the program. Returns when the window was closed, or a
  // restart was asked for, and every app has ended.
  void Run();
  // The user closes the window: Run returns as soon as the present work has ended.
  void End();
  // Called when the host's screen or the site may look different.
  std::function<void()> onChanged;

  IdleT OnIdle(std::optional<BSS::ClockTimeT> nextTimer) override;
  void Wake() override;
  void ScreenChanged() override;
  bool DrawNow() override;

 private:
  ScreenViewC& m_view;
  bool IsOver() const;
  bool m_ended = false, m_hasBegun = false;
};
}
