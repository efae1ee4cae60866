#pragma once
#include "base/Std.h"
#include "gui/AppBase.h"

namespace MIG {
// For what an app does to the instrument: it holds while the screen is in front, and neither under another app nor
// after it has closed.
class WhileInFrontC : public GUI::ActivateListenerI {
 public:
  WhileInFrontC(std::function<void()> take, std::function<void()> giveBack)
      : m_take(std::move(take)), m_giveBack(std::move(giveBack)) {}
  void OnActivated() override { m_take(); }
  void OnDeactivated() override { m_giveBack(); }

 private:
  std::function<void()> m_take, m_giveBack;
};
}
