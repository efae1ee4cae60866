#include "Lines.h"

#include "app/AppSystemInfo.h"
#include "app/Controls.h"
#include "app/Helpers.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "gui/Complaint.h"
#include "screens/PointLines.h"

namespace ABL::Screens {
FileComboLineCtrlC* AddFileLine(GUI::StandardDialogC& page, const StringC& caption, int folderType,
                                const StringC& pattern) {
  auto line = std::make_unique<FileComboLineCtrlC>();
  line->SetFolder(AppSystemInfoC::GetDefaultDevice(), folderType);
  line->SetPattern(pattern);
  line->SetCaption(caption);
  return page.AddCtrl(std::move(line));
}

bool FindPlace(GUI::StandardDialogC& page, PointSelectionCtrlC& line, SDI::PositionC& place) {
  const auto point = line.GetPointRef();
  if (DBCommonFunctionsC::GetPosition(point, place) && CVT::TryToLocalGrid(place, place)) return true;
  const StringC id = line.GetPointId();
  GUI::Complain(page, id.IsEmpty()      ? HostText(HOST_EnterValueFor, line.GetCaption())
                      : point.IsValid() ? Text(TXT_NoCoordinates, id)
                                        : Text(TXT_NoSuchPoint, id));
  line.SetFocus();
  return false;
}

void TellNoFile(GUI::StandardDialogC& page, const StringC& pattern, const std::filesystem::path& folder) {
  StringC root, text;
  CPI::SensorC::GetInstance()->GetPath(AppSystemInfoC::GetDefaultDevice(), CPI::ftRoot, root);
  text.Format(Text(TXT_NoFile), pattern,
              StringC::FromPath((folder / "").lexically_relative(root.ToPath()).parent_path()));
  page.SetMessageText(text);
}
void TellNoFile(GUI::StandardDialogC& page, const FileComboLineCtrlC& files, int folderType) {
  if (!files.GetFilePath().IsEmpty()) return page.SetMessageText({});
  StringC folder;
  CPI::SensorC::GetInstance()->GetPath(AppSystemInfoC::GetDefaultDevice(), folderType, folder);
  TellNoFile(page, files.GetPattern(), folder.ToPath());
}
}
