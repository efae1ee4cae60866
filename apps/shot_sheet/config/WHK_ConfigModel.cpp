#include "config/WHK_ConfigModel.h"

#include "WHK_Texts.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "gui/Message.h"

namespace WHK {
namespace {
using BoxC = GUI::MessageDialogC;
constexpr unsigned KEY_Settings = 3, VERSION = 2;
enum MessageT { MSG_NotWritten = 8677, MSG_Unreadable = 8678, MSG_RowsSkipped = 8679 };
const StringC BACKUP_FOLDER = L"QuilletBackup";

bool CopyInPlace(const StringC& from, const StringC& to) {
  IO::ReplaceFileC target(to);
  return IO::File::Copy(from, target.GetPath()) && target.Commit();
}
}

ConfigModelC::ConfigModelC() { parameters.foot = GetUserFoot(); }

bool ConfigModelC::LoadCfgSetData() {
  CPI::ConfigSetArchiveC archive(WHK_APP_ID, KEY_Settings);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version)) return false;
  if (version < 1) return true;
  for (StringC* text : {&files.strParameters, &files.strLayout, &files.strTiePoints, &files.strTraversePoints,
                        &files.strMeasures, &files.strSunShots, &surveyor})
    archive.Read(*text);
  if (version < 2) return true;
  float height = float(reflectorHeight);
  if (archive.Read(height)) reflectorHeight = std::round(double(height) * 10000) / 10000;
  if (int16_t device = 0; archive.Read(device)) DataDeviceInfoC::SetDevice(unsigned(device));
  return true;
}

bool ConfigModelC::StoreCfgSetData() const {
  CPI::ConfigSetArchiveC archive(WHK_APP_ID, KEY_Settings);
  archive.SetVersionNumber(VERSION);
  for (const StringC* text : {&files.strParameters, &files.strLayout, &files.strTiePoints, &files.strTraversePoints,
                              &files.strMeasures, &files.strSunShots, &surveyor})
    archive.Write(*text);
  archive.Write(float(reflectorHeight));
  archive.Write(int16_t(DataDeviceInfoC::GetDevice()));
  return archive.Store();
}

bool ConfigModelC::BackupFiles(bool measures, bool sunShots) const {
  StringC local;
  if (!CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftUserAscii, local)) return false;
  const StringC folder = local + BACKUP_FOLDER;
  if (!IO::Directory::CreateDirectory(folder)) return false;
  bool isDone = true;
  const auto copy = [&](const StringC& name) {
    const StringC source = GetDataPath(name);
    if (!source.IsEmpty() && IO::File::Exists(source))
      isDone = CopyInPlace(source, IO::Path::Combine(folder, name)) && isDone;
  };
  if (measures) copy(files.strMeasures);
  if (sunShots) copy(files.strSunShots);
  return isDone;
}

StringC ConfigModelC::GetJobName() const { return IO::Path::GetFileNameWithoutExtension(files.strMeasures); }
double ConfigModelC::CountFromBacksight(double azimuth) const { return azimuth - setup.backsightAzimuth; }

StringC GetTraverseFileName(const StringC& measuresFile) {
  return measuresFile.IsEmpty() ? StringC() : IO::Path::GetFileNameWithoutExtension(measuresFile) + L".STA";
}

void TellNotWritten(const StringC& fileName) {
  GUI::ShowMessage(BoxC::MT_Error, MSG_NotWritten, WHK_APP_ID, M_WHK_FILE_NOT_WRITTEN, BoxC::MBR_Ok, -1, fileName);
}
void TellUnreadable(const StringC& fileName) {
  GUI::ShowMessage(BoxC::MT_Error, MSG_Unreadable, WHK_APP_ID, M_WHK_FILE_UNREADABLE, BoxC::MBR_Ok, -1, fileName);
}
void TellSkippedRows(const StringC& fileName, int count) {
  if (count > 0)
    GUI::ShowMessage(BoxC::MT_Warning, MSG_RowsSkipped, WHK_APP_ID, M_WHK_ROWS_SKIPPED, BoxC::MBR_Ok, -1, fileName,
                     count);
}
}
