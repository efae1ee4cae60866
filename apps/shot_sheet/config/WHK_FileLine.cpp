#include "config/WHK_FileLine.h"

#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "files/WHK_DataFolder.h"

namespace WHK {
FileLineC::FileLineC(const StringC& caption, const StringC& pattern, const StringC& title) {
  SetCaption(caption);
  GUIEx::FileComboModelC& files = *GetModel();
  files.SetTitle(title);
  files.SetFolder(IO::F_Data);
  files.SetFilter(pattern);
  FollowDevice();
}

void FileLineC::OfferNone() { GetModel()->SetNoneEntry(true); }
void FileLineC::OfferNew(const StringC& title, std::function<bool(const StringC&)> isFree) {
  GetModel()->SetOption(GUIEx::FileComboModelC::FO_New);
  GetModel()->SetNewTitle(title);
  GetModel()->SetNewFileHandler(std::move(isFree));
}

StringC FileLineC::GetFileName() {
  return GetModel()->IsFileListEmpty() ? StringC() : GetModel()->GetListIterator()->GetElement().Filename;
}
void FileLineC::SetFileName(const StringC& name) {
  GUI::ComboBoxDynCtrlC& box = *GetComboBoxDynInputCtrl();
  m_name = name;
  if (!box.SetSelectedStr(name, true)) box.SetNoneSelected(true);
}

void FileLineC::FollowDevice() {
  if (!GetComboBoxDynInputCtrl()->IsNoneSelected()) m_name = GetFileName();
  const unsigned device = DataDeviceInfoC::GetDevice();
  if (!(CPI::Sensor()->GetPresentDevices() & device)) return;
  GetModel()->SetDevicesAvailable(device);  // all files of a survey lie on one device
  GetModel()->SetDevice(device);
  RefreshFileList();
  SetFileName(m_name);
}
}
