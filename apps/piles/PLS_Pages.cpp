#include "PLS_Pages.h"

namespace PLS {
namespace {
GUI::ComboLineCtrlC* Lock(GUI::ComboLineCtrlC* line) {
  line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  line->SetEmptyAllowed(true);
  return line;
}
}

GUI::ComboLineCtrlC* AddShown(ABL::SettingsPageC& page, int kind, const StringC& caption, std::function<double()> get) {
  constexpr double any = std::numeric_limits<double>::max();
  return Lock(page.AddNumber(kind, caption, -any, any, std::move(get), [](double) {}));
}
GUI::ComboLineCtrlC* AddShown(ABL::SettingsPageC& page, const StringC& caption, std::function<StringC()> get) {
  constexpr int longest = 64;
  return Lock(page.AddText(caption, longest, std::move(get), [](const StringC&) {}));
}
}
