#include "app/AppSystemInfo.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "base/SafeFile.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"

namespace GUIEx {
namespace {
constexpr unsigned ALL_DEVICES = 25, SELECTION_VERSION = 1;
constexpr std::array<unsigned, 3> CYCLE = {CPI::deviceLocalMemory, CPI::deviceSDCard, CPI::deviceUSB};

bool IsPresent(unsigned device) { return device != 0 && (CPI::Sensor()->GetPresentDevices() & device) == device; }
}

FileComboModelC::FileComboModelC(unsigned visibleDevices, unsigned device)
    : m_eDevicesAvailables(visibleDevices ? visibleDevices : ALL_DEVICES),
      m_eDevice(device ? device : static_cast<unsigned>(ABL::AppSystemInfoC::GetDefaultDevice())) {
  QTN_ASSERT(!(visibleDevices & ABL::AppSystemInfoC::eSystemMemory));
  m_eDevicesAvailables &= ~unsigned(ABL::AppSystemInfoC::eSystemMemory);
}

void FileComboModelC::SetOption(int option, bool on) {
  if (QTN_ASSERT(option >= 0 && option < int(m_nOptions.size()))) m_nOptions.set(static_cast<std::size_t>(option), on);
}
bool FileComboModelC::HasOption(int option) const {
  return option >= 0 && option < int(m_nOptions.size()) && m_nOptions[static_cast<std::size_t>(option)];
}

// ---- where

void FileComboModelC::SetDevicesAvailable(unsigned devices) {
  m_eDevicesAvailables = devices;
  if (!(devices & m_eDevice)) SetDevice(NextDevice());
}
unsigned FileComboModelC::GetDevicesAvailable() const { return m_eDevicesAvailables; }
unsigned FileComboModelC::GetDevice() const { return m_eDevice; }

bool FileComboModelC::SetDevice(unsigned device, bool refresh) {
  const bool ok = QTN_ASSERT(m_eDevicesAvailables & device) && IsPresent(device);
  m_eDevice = ok ? device : unsigned(CPI::deviceLocalMemory);
  if (refresh) Relist();
  ShowDevice();
  return ok;
}

unsigned FileComboModelC::NextDevice() const {
  const auto now = std::find(CYCLE.begin(), CYCLE.end(), m_eDevice);
  const std::size_t start = now == CYCLE.end() ? CYCLE.size() - 1 : static_cast<std::size_t>(now - CYCLE.begin());
  for (std::size_t step = 1; step <= CYCLE.size(); ++step) {
    const unsigned device = CYCLE[(start + step) % CYCLE.size()];
    if ((m_eDevicesAvailables & device) && IsPresent(device)) return device;
  }
  return QTN_REPORT("false"), 0;
}

bool FileComboModelC::SelectNextDevice() {
  const unsigned next = NextDevice();
  if (next == 0) return false;
  m_eDevice = next;  // a device line follows when the choice is confirmed
  Relist();
  return true;
}

void FileComboModelC::SetExternalDeviceCtrl(ABL::MemoryDeviceCtrlC* ctrl) { m_pExternalDeviceCtrl = ctrl; }
void FileComboModelC::ShowDevice() const {
  if (m_pExternalDeviceCtrl)
    m_pExternalDeviceCtrl->SetSelectedMemDevice(static_cast<ABL::AppSystemInfoC::eDevicesT>(m_eDevice));
}

void FileComboModelC::SetFolder(unsigned kind) {
  m_eDirectory = kind;
  m_subfolder.Empty();
  Relist();
}
unsigned FileComboModelC::GetFolder() const { return m_eDirectory; }
void FileComboModelC::SetSubfolder(const StringC& folder) {
  m_subfolder = folder;
  Relist();
}

StringC FileComboModelC::ComposePath() const {
  if (m_subfolder.IsEmpty()) return IO::Utils::GetFolderPath(m_eDevice, m_eDirectory);
  const StringC root = IO::Utils::GetFolderPath(m_eDevice, IO::F_Root), folder = IO::Path::Combine(root, m_subfolder);
  return !root.IsEmpty() && IO::Directory::CreateDirectory(folder) ? IO::Path::Combine(folder, L"/") : StringC();
}

// ---- which files

void FileComboModelC::SetFilter(const StringC& pattern) {
  m_sFilter = pattern;
  Relist();
}
StringC FileComboModelC::GetFilter() const { return m_sFilter; }
void FileComboModelC::SetPrefix(const StringC& prefix) {
  m_prefix = prefix;
  Relist();
}
void FileComboModelC::SetFileSet(const StringC& extensions, bool deletedToo) {
  m_set = extensions;
  m_deletesSet = deletedToo;
  Relist();
}
void FileComboModelC::SetShowExtension(bool shown) {
  m_showExtension = shown;
  Relist();
}
void FileComboModelC::SetNoneEntry(bool offered) {
  m_noneEntry = offered;
  Relist();
}

FileListIteratorC* FileComboModelC::GetListIterator() {
  if (!m_pFileListIterator) {
    m_pFileListIterator = std::make_unique<FileListIteratorC>(StringC(), StringC());
    Relist();
    m_pFileListIterator->SelectNone();  // as the line shows it
  }
  return m_pFileListIterator.get();
}

void FileComboModelC::Relist() {
  if (!m_pFileListIterator) return;
  FileListIteratorC& list = *m_pFileListIterator;
  list.SetFolder(ComposePath());
  list.SetFilter(m_sFilter);
  list.m_prefix = m_prefix;
  list.m_set = m_set;
  list.m_deletesSet = m_deletesSet;
  list.m_showExtension = m_showExtension;
  list.m_noneEntry = m_noneEntry;
  list.Refresh(true);
  if (HasOption(FO_NoneSelected)) list.SelectNone();
}

bool FileComboModelC::IsFileListEmpty() const {
  return !m_pFileListIterator || m_pFileListIterator->IsEmpty() || m_pFileListIterator->IsNoneSelected() ||
         m_pFileListIterator->GetElement().Filename.IsEmpty();
}

StringC FileComboModelC::GetPathToFile() const {
  return IsFileListEmpty()
             ? StringC()
             : IO::Path::Combine(m_pFileListIterator->m_folder, m_pFileListIterator->GetElement().Filename);
}

bool FileComboModelC::SelectFile(const StringC& name) {
  FileListIteratorC* list = GetListIterator();
  const bool found = (m_noneEntry || !name.IsEmpty()) && list->SearchUnique(name);
  list->SelectNone(!found);
  return found;
}

// ---- what the page shows

void FileComboModelC::SetTitle(const StringC& title) { m_sTitle = title; }
StringC FileComboModelC::GetTitle() const { return m_sTitle; }
void FileComboModelC::SetNewTitle(const StringC& title) { m_newTitle = title; }
StringC FileComboModelC::GetNewTitle() const { return m_newTitle.IsEmpty() ? m_sTitle : m_newTitle; }
void FileComboModelC::SetInfoText(const StringC& text) { m_infoText = text; }
StringC FileComboModelC::GetInfoText() const { return m_infoText; }
void FileComboModelC::SetNewFilename(const StringC& name) { m_sNewFilename = name; }
StringC FileComboModelC::GetNewFilename() const { return m_sNewFilename; }
void FileComboModelC::OfferCopy(bool offered) { m_copy = offered; }
bool FileComboModelC::IsCopyOffered() const { return m_copy; }

// ---- new files

void FileComboModelC::SetNewFileHandler(std::function<bool(const StringC&)> handler) { m_newFile = std::move(handler); }

bool FileComboModelC::AppendPatternExtension(StringC& name) const {
  const StringC extension = IO::Path::GetExtension(m_sFilter), own = IO::Path::GetExtension(name);
  if (extension.IsEmpty() || extension.FindOneOf(L"*?") >= 0) return false;
  const bool isFixed = HasOption(FO_New) || HasOption(FO_FilterExtension);
  if (isFixed ? own.Compare(extension, false) == 0 : BSS::HasExtension(name.ToPath())) return false;
  name.TrimRight(L".");
  name += extension;
  return true;
}

bool FileComboModelC::ValidateNewFileName(StringC& name) {
  if (name.IsEmpty()) {
    GUI::ShowHostMessage(MESSAGE_MustNotBeEmpty, 0, HostText(HOST_FileName));
    return false;
  }
  AppendPatternExtension(name);
  const bool prefixed = name.Left(m_prefix.GetLength()).Compare(m_prefix, false) == 0;
  if (prefixed && IO::Path::IsValidFileName(name)) return true;
  GUI::ShowHostMessage(MESSAGE_BadFileName, 0, name);
  return false;
}

bool FileComboModelC::ConfirmOverwrite(const StringC& name) {
  const StringC path = IO::Path::Combine(ComposePath(), name);
  if (!IO::File::Exists(path) || IO::File::GetSize(path) == 0) return true;
  if (!HasOption(FO_AskOverwrite)) {
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, name);
    return false;
  }
  return GUI::Ask(HOST_AskOverwrite, HostText(HOST_AskOverwrite, name), GUI::MessageDialogC::MT_Warning);
}

bool FileComboModelC::CreateNewFile(const StringC& name) {
  if (m_newFile && !m_newFile(name)) return false;
  if (!IO::File::Create(IO::Path::Combine(ComposePath(), name))) {
    GUI::ShowHostMessage(HOST_FileNotWritten);
    return false;
  }
  Relist();
  return SelectFile(name);
}

bool FileComboModelC::CopyToLocalMemory() {
  if (IsFileListEmpty() || m_eDevice == CPI::deviceLocalMemory) return false;
  const std::vector<StringC> files = m_pFileListIterator->GetCurrentFiles();
  const unsigned from = std::exchange(m_eDevice, unsigned(CPI::deviceLocalMemory));
  const StringC target = ComposePath();
  m_eDevice = from;
  StringC former;  // those that give way
  for (const StringC& file : files) {
    const StringC name = IO::Path::GetFileName(file);
    if (IO::File::Exists(IO::Path::Combine(target, name))) former += (former.IsEmpty() ? L"" : L", ") + name;
  }
  if (!former.IsEmpty() &&
      !GUI::Ask(HOST_AskOverwrite, HostText(HOST_AskOverwrite, former), GUI::MessageDialogC::MT_Warning))
    return false;
  for (const StringC& file : files) {
    const StringC name = IO::Path::GetFileName(file);
    if (IO::File::Copy(file, IO::Path::Combine(target, name), true)) continue;
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, HOST_FileNotWritten, name + L"\n" + HostText(HOST_FileNotWritten));
    return false;
  }
  GUI::ShowInfo(HostText(HOST_FileCopied, m_pFileListIterator->GetElementStr()));
  return true;
}

// ---- remembered

void FileComboModelC::SetPersistenceKey(int key, int appId) {
  m_KeepKey = key;
  m_AppId = appId ? appId : static_cast<int>(UTLEx::ThisAppC::Id());
}
bool FileComboModelC::HasPersistenceKey() const { return m_AppId > 0 && m_KeepKey > 0; }

void FileComboModelC::StoreLastSelection() {
  if (!QTN_ASSERT(m_AppId > 0) || !QTN_ASSERT(m_KeepKey > 0) || !m_pFileListIterator) return;
  CPI::SystemArchiveC archive(static_cast<unsigned>(m_AppId), static_cast<unsigned>(m_KeepKey));
  archive.SetVersionNumber(SELECTION_VERSION);
  archive.Write(m_eDevice);
  archive.Write(m_eDirectory);
  archive.Write(IsFileListEmpty() ? StringC() : m_pFileListIterator->GetElement().Filename);
  QTN_ASSERT(archive.Store());
}

bool FileComboModelC::LoadLastSelection() {
  if (!QTN_ASSERT(m_AppId > 0) || !QTN_ASSERT(m_KeepKey > 0)) return false;
  CPI::SystemArchiveC archive(static_cast<unsigned>(m_AppId), static_cast<unsigned>(m_KeepKey));
  unsigned long version = 0;
  unsigned device = 0, folder = 0;
  StringC name;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != SELECTION_VERSION || !archive.Read(device) ||
      !archive.Read(folder) || !archive.Read(name) || name.IsEmpty())
    return false;
  const bool allowed = std::find(CYCLE.begin(), CYCLE.end(), device) != CYCLE.end() &&
                       (device & m_eDevicesAvailables) && IsPresent(device);
  if (!allowed) return false;
  if (m_subfolder.IsEmpty() && (folder == IO::F_Root || (folder >= IO::F_Codes && folder <= IO::F_TunnelJob)))
    m_eDirectory = folder;
  GetListIterator();
  SetDevice(device, true);
  return SelectFile(name);
}

void FileComboModelC::Backup() {
  m_backup = {m_eDevice, m_eDirectory, IsFileListEmpty() ? StringC() : m_pFileListIterator->GetElement().Filename};
}

void FileComboModelC::RestoreBackup() {
  if (!m_backup) return;
  const BackupT former = *std::exchange(m_backup, std::nullopt);
  m_eDirectory = former.folder;
  SetDevice(former.device, true);
  SelectFile(former.name);
}
}
