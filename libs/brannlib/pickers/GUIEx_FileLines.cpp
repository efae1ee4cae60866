#include "app/AppSystemInfo.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pickers/GUIEx_FileManagement.h"

namespace GUIEx {
namespace {
constexpr int LONGEST_NAME = 64;

// The box of an existing file: its list is the page.
class FileComboBoxDynCtrlC : public GUI::ComboBoxDynCtrlC {
 public:
  explicit FileComboBoxDynCtrlC(FileComboModelC& model)
      : m_model(model),
        m_page(
            model, [] {}, [this] { TakeDevice(); }, [this](int result) { OnSelectionDone(result); }) {}
  ResultT ValidateInput(bool silent) override {
    if (m_model.IsFileListEmpty() && !IsEmptyAllowed()) return VR_Empty;
    return ComboBoxDynCtrlC::ValidateInput(silent);
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return m_model.GetListIterator(); }
  void OnListCreated() override {
    if (m_model.HasPersistenceKey() && m_model.LoadLastSelection()) return;
    m_model.GetListIterator()->SelectNone();
  }
  GUI::BaseDialogC* ActivateSelection() override { return m_page.ActivateSelection(); }

 private:
  void TakeDevice() {
    m_model.GetListIterator()->SelectNone(m_model.GetListIterator()->IsEmpty());
    m_model.SetDevice(m_model.GetDevice(), false);
  }
  FileComboModelC& m_model;
  FilePageOpenerC m_page;
};
}

// ---- FileComboLineCtrlC

FileComboLineCtrlC::FileComboLineCtrlC() : m_model(MakePtr<FileComboModelC>()) {
  SetInputCtrl(std::make_unique<FileComboBoxDynCtrlC>(*m_model), IC_ComboBoxDyn);
}
FileComboModelC* FileComboLineCtrlC::GetModel() { return m_model.Get(); }

void FileComboLineCtrlC::SetDeviceCtrl(ABL::MemoryDeviceCtrlC* device) {
  m_deviceObserver.Detach();
  m_device = device;
  m_model->SetExternalDeviceCtrl(device);
  if (!device) return;
  m_deviceObserver.Attach(device->GetSubject());
  m_model->SetDevice(device->GetSelectedMemDevice());
}

void FileComboLineCtrlC::OnDevice(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  m_model->SetDevice(m_device->GetSelectedMemDevice());
  RefreshFileList();
}

void FileComboLineCtrlC::SetPersistenceKey(int key, int appId) { m_model->SetPersistenceKey(key, appId); }
void FileComboLineCtrlC::StoreLastSelection() { m_model->StoreLastSelection(); }

void FileComboLineCtrlC::RefreshFileList() {
  m_model->GetListIterator()->Refresh(true);
  GetComboBoxDynInputCtrl()->RefreshItems();
}

// ---- FileNewComboLineCtrlC

FileNewComboLineCtrlC::FileNewComboLineCtrlC() : ComboLineCtrlC(IC_String), m_model(MakePtr<FileComboModelC>()) {
  m_model->SetFolder(IO::F_Data);
  m_model->SetOption(FileComboModelC::FO_AskOverwrite);
  Input()->SetCharsCountMax(LONGEST_NAME);
  Input()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  ApplyDefaultName();
  m_page = std::make_unique<FilePageOpenerC>(
      *m_model, [this] { m_model->GetListIterator()->Search(GetFileName()); },
      [this] {
        m_model->SetDevice(m_model->GetDevice(), false);
        const FileListIteratorC* files = m_model->GetListIterator();
        if (!m_model->IsFileListEmpty() && files->GetElement().Size == 0)
          SetFileName(files->GetElement().Filename);  // never one with content by a slip of the finger
      },
      [this](int result) {
        if (result == GUI::EC_KEY_CONT) NotifyUser(GUI::CE_EditEnd);
      });
  SetSelector(m_page.get());
}
FileNewComboLineCtrlC::~FileNewComboLineCtrlC() { SetSelector(nullptr); }

GUI::EditStringCtrlC* FileNewComboLineCtrlC::Input() const {
  return const_cast<FileNewComboLineCtrlC*>(this)->GetStringInputCtrl();
}
FileComboModelC* FileNewComboLineCtrlC::GetFileModel() { return m_model.Get(); }
StringC FileNewComboLineCtrlC::GetFileName() const { return Input()->GetString(); }
void FileNewComboLineCtrlC::SetFileName(const StringC& name) {
  const StringC extension = IO::Path::GetExtension(name);
  const int room = std::max(0, LONGEST_NAME - extension.GetLength());
  const bool fits = name.GetLength() <= LONGEST_NAME;
  Input()->SetString(fits ? name : IO::Path::GetFileNameWithoutExtension(name).Left(room) + extension);
}
void FileNewComboLineCtrlC::ApplyDefaultName() { SetFileName(L"New filename"); }
StringC FileNewComboLineCtrlC::GetPathToFile() const {
  return IO::Path::Combine(m_model->ComposePath(), GetFileName());
}

bool FileNewComboLineCtrlC::AppendPatternExtension() {
  StringC name = GetFileName();
  if (name.IsEmpty() || !m_model->AppendPatternExtension(name)) return false;
  SetFileName(name);
  return true;
}

void FileNewComboLineCtrlC::OnOwnEvent(int event) {
  ComboLineCtrlC::OnOwnEvent(event);
  if (event == GUI::CE_EditEnd) AppendPatternExtension();
}

void FileNewComboLineCtrlC::SetDeviceCtrl(ABL::MemoryDeviceCtrlC* device) {
  m_deviceObserver.Detach();
  m_device = device;
  m_model->SetExternalDeviceCtrl(device);
  if (!device) return;
  m_deviceObserver.Attach(device->GetSubject());
  m_model->SetDevice(device->GetSelectedMemDevice());
  FollowFolder();
}

void FileNewComboLineCtrlC::OnDevice(int event, int) {
  if (event == GUI::CE_SelectionChanged) m_model->SetDevice(m_device->GetSelectedMemDevice());
}

void FileNewComboLineCtrlC::SetFolderCtrl(GUI::ComboLineCtrlC* pFolderCtrl) {
  m_folderObserver.Detach();
  m_uxFolder = pFolderCtrl && QTN_ASSERT(pFolderCtrl->GetInputControlType() == GUI::ComboLineCtrlC::IC_ComboBox)
                   ? pFolderCtrl
                   : nullptr;
  if (!m_uxFolder) return;
  m_folderObserver.Attach(m_uxFolder->GetSubject());
  FollowFolder();
}

void FileNewComboLineCtrlC::OnFolder(int event, int) {
  if (event == GUI::CE_SelectionChanged) FollowFolder();
}

// A job has its folder on its own device.
void FileNewComboLineCtrlC::FollowFolder() {
  if (!m_uxFolder) return;
  const int kind = m_uxFolder->GetComboBoxInputCtrl()->GetSelectedId();
  if (kind < 0) return;
  m_model->SetFolder(static_cast<unsigned>(kind));
  if (!m_device) return;
  const bool ofJob = kind >= IO::F_MeasJob && kind <= IO::F_DataJob;
  m_device->SetCtrlState(ofJob ? CS_FocusUnable : CS_ReadWrite);
  const unsigned device = ofJob ? IO::Utils::GetDeviceCPI(m_model->ComposePath()) : 0;
  if (device != 0) m_model->SetDevice(device);
}

FileNewComboLineCtrlC::ResultT FileNewComboLineCtrlC::ValidateInput(bool silent) {
  if (!silent) AppendPatternExtension();
  StringC name = GetFileName();
  if (name.IsEmpty()) return VR_Empty;
  if (silent) {
    m_model->AppendPatternExtension(name);
    return IO::Path::IsValidFileName(name) ? VR_Ok : VR_Invalid;
  }
  return m_model->ValidateNewFileName(name) && m_model->ConfirmOverwrite(name) ? VR_Ok : VR_Invalid;
}
}
