#pragma once
#include "SCREENS_Texts.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/ValueText.h"

namespace SDI {
class PositionC;
}
namespace ABL {
class FileComboLineCtrlC;
class PointSelectionCtrlC;
}

namespace ABL::Screens {
using LineT = GUI::ComboLineCtrlC;

inline StringC ShowLength(double metres) { return GUI::Value2String(metres, LineT::IC_Distance, true); }

// A line at the end of the dialog.
inline LineT* AddLine(GUI::StandardDialogC& dialog, int id, const StringC& caption, int kind, bool mayBeEmpty = false) {
  auto line = std::make_unique<LineT>(kind);
  line->SetId(id);
  line->SetCaption(caption);
  line->SetEmptyAllowed(mayBeEmpty);
  return dialog.AddCtrl(std::move(line));
}
inline GUI::CheckBoxCtrlC* AddCheck(GUI::StandardDialogC& dialog, int id, const StringC& text) {
  auto box = std::make_unique<GUI::CheckBoxCtrlC>();
  box->SetId(id);
  box->SetText(text);
  return dialog.AddCtrl(std::move(box));
}

// The files of one kind in a folder of the default device.
FileComboLineCtrlC* AddFileLine(GUI::StandardDialogC&, const StringC& caption, int folderType, const StringC& pattern);

// The coordinates of the point in a line, in the grid of the job. False after it has told what is wrong with it.
bool FindPlace(GUI::StandardDialogC&, PointSelectionCtrlC&, SDI::PositionC&);

// At the foot of a page whose list of files is empty: which ones are looked for ("*.xml"), and where.
void TellNoFile(GUI::StandardDialogC&, const StringC& pattern, const std::filesystem::path& folder);
void TellNoFile(GUI::StandardDialogC&, const FileComboLineCtrlC&, int folderType);  // empties it when there is one
}
