#include "OBT_DistanceLines.h"

#include "gui/ComboLine.h"

namespace OBT {
namespace {
constexpr double LONGEST_ROD = 100;

GUI::EditValueCtrlC* FindInput(const GUI::DialogC& dialog, int id) {
  auto* line = dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id);
  return QTN_ASSERT(line) ? line->GetDistanceInputCtrl() : nullptr;
}
}

void AddDistanceLine(GUI::StandardDialogC& dialog, int id, TextTokenT caption) {
  auto* line = dialog.AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance));
  line->SetId(id);
  line->SetCaption(Text(caption));
  line->GetDistanceInputCtrl()->SetRangeStd(0, LONGEST_ROD);
}

void ShowDistance(const GUI::DialogC& dialog, int id, double value) {
  GUI::EditValueCtrlC* input = FindInput(dialog, id);
  if (!input) return;
  if (value > 0)
    input->SetValue(value);
  else
    input->SetEmpty();
}

double ReadDistance(const GUI::DialogC& dialog, int id) {
  const GUI::EditValueCtrlC* input = FindInput(dialog, id);
  return input && !input->IsEmpty() ? input->GetValue() : 0;
}
}
