#include "config/WHK_FileLine.h"

#include "WHK_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "files/WHK_DataFolder.h"
#include "gui/Message.h"

namespace WHK {
namespace {
constexpr int MSG_WrongExtension = 8685;
}

FileLineC::FileLineC(const StringC& caption, const StringC& pattern, const StringC& title) {
  SetCaption(caption);
  GUIEx::FileComboModelC& files = *GetModel();
  files.SetTitle(title);
  files.SetFolder(IO::F_Data);
  files.SetFilter(pattern);
  FollowDevice();
}

void FileLineC::OfferNone() { GetModel()->SetNoneEntry(true); }
void FileLineC::OfferNew(std::function<bool(const StringC&)> isFree) {
  GetModel()->SetOption(GUIEx::FileComboModelC::FO_New);
  const StringC extension = IO::Path::GetExtension(GetModel()->GetFilter());
  GetModel()->SetNewFileHandler([=, isFree = std::move(isFree)](const StringC& name) {
    if (IO::Path::GetExtension(name).Compare(extension, false) == 0) return !isFree || isFree(name);
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_WrongExtension, WHK_APP_ID, M_WHK_WRONG_EXTENSION, 2, -1,
                     extension);  // the list would not show it
    return false;
  });
}

StringC FileLineC::GetFileName() {
  return GetModel()->IsFileListEmpty() ? StringC() : GetModel()->GetListIterator()->GetElement().Filename;
}
void FileLineC::SetFileName(const StringC& name) {
  GUI::ComboBoxDynCtrlC& box = *GetComboBoxDynInputCtrl();
  if (!box.SetSelectedStr(name, true)) box.SetNoneSelected(true);
}

void FileLineC::FollowDevice() {
  const StringC chosen = GetFileName();
  const unsigned device = DataDeviceInfoC::GetDevice();
  GetModel()->SetDevicesAvailable(device);  // all files of a survey lie on one device
  GetModel()->SetDevice(device);
  RefreshFileList();
  SetFileName(chosen);
}
}
