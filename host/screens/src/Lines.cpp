#include "Lines.h"

namespace ABL::Screens {
bool Validate(GUI::StandardDialogC& dialog) {
  GUI::BaseCtrlC* wrong = nullptr;
  const auto result = dialog.ValidateInput(wrong);
  if (result == GUI::InputValidationC::VR_Ok) return true;
  if (result == GUI::InputValidationC::VR_Empty) dialog.SetMessageText(HostText(HTX_ValueMissing));
  if (wrong) wrong->SetFocus();
  return false;
}
}
