#include "Lines.h"

#include "app/AppSystemInfo.h"
#include "base/Cpi.h"

namespace ABL::Screens {
bool Validate(GUI::StandardDialogC& dialog) {
  GUI::BaseCtrlC* wrong = nullptr;
  const auto result = dialog.ValidateInput(wrong);
  if (result == GUI::InputValidationC::VR_Ok) return true;
  if (result == GUI::InputValidationC::VR_Empty) dialog.SetMessageText(HostText(HOST_ValueMissing));
  if (wrong) wrong->SetFocus();
  return false;
}

void TellNoFile(GUI::StandardDialogC& page, const StringC& pattern, const std::filesystem::path& folder) {
  constexpr int rootFolder = 0;
  StringC root, text;
  CPI::SensorC::GetInstance()->GetPath(AppSystemInfoC::GetDefaultDevice(), rootFolder, root);
  text.Format(Text(TXT_NoFile), pattern,
              StringC::FromPath((folder / "").lexically_relative(root.ToPath()).parent_path()));
  page.SetMessageText(text);
}
}
