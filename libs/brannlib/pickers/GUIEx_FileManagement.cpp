#include "brannlib/pickers/GUIEx_FileManagement.h"

#include <bit>

#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/GUIEx_Util.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace GUIEx {
namespace {
enum { DID_Files = 1, DID_CreateNew = 2, CID_FileManagenent = 1 };
enum { colDate, colTime, colSize, colFilename };

StringC DeviceText(unsigned device) {
  const unsigned token = device == CPI::deviceLocalMemory ? HOST_Internal
                         : device == CPI::deviceSDCard    ? HOST_SDCard
                         : device == CPI::deviceUSB       ? HOST_USBStick
                                                          : 0;
  return QTN_ASSERT(token != 0) ? HostText(token) : StringC();
}

// False: no row is chosen, and the user has read it.
bool HasChosenFile(const FileComboModelC& model) {
  if (!model.IsFileListEmpty()) return true;
  GUI::ShowInfo(HostText(HOST_EnterValueFor, HostText(HOST_File)));
  return false;
}
}

// ---- FileListCtrlC

FileListCtrlC::FileListCtrlC(FileListIteratorC* fileIterator) : m_poFileListIter(fileIterator) {
  AddCol(HostText(HOST_Name), colFilename);
  AddCol(HostText(HOST_Date), colDate);
  AddCol(HostText(HOST_Time), colTime);
  AddCol(HostText(HOST_Size), colSize);
  AttachIterator(fileIterator);
}
GUI::ListIteratorC* FileListCtrlC::GetIterator() { return m_poFileListIter; }
void FileListCtrlC::InitIterator(GUI::ListIteratorC*) {}  // it stands on the file that the line shows

bool FileListCtrlC::FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) {
  const FileInfo fileInfo = m_poFileListIter->GetElement();
  row->SetItemText(colFilename, m_poFileListIter->GetElementStr());
  if (fileInfo.Filename.IsEmpty()) return true;
  row->SetItemText(colDate, GUI::Date2String(fileInfo.CreationDateTime));
  row->SetItemText(colTime, GUI::Time2String(fileInfo.CreationDateTime));
  return row->SetItemText(colSize, FileSizeToString_IEC(fileInfo.Size, 1));
}

// ---- FileTableDialogC

FileTableDialogC::FileTableDialogC(FileComboModelC& model)
    : m_model(model), m_confirmed([this](int event, int) {
        if (event == GUI::CE_RowConfirmed && GetController()) GetController()->OnF1Pressed();
      }) {}

void FileTableDialogC::OnInitDialog() {
  m_confirmed.Attach(SetTable(std::make_unique<FileListCtrlC>(m_model.GetListIterator()))->GetSubject());
  SetMessageText(m_model.GetInfoText());
  TableDialogC::OnInitDialog();
}

// ---- NewFileDialogC

NewFileDialogC::NewFileDialogC(FileComboModelC& model) : m_model(model) {}

void NewFileDialogC::OnInitDialog() {
  SetTitle(m_model.GetNewTitle());
  m_name = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
  m_name->SetId(1);
  m_name->SetCaption(HostText(HOST_FileName));
  m_name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  m_name->GetStringInputCtrl()->SetCharsCountMax(255);
  m_name->GetStringInputCtrl()->SetString(m_model.GetNewFilename());
  StandardDialogC::OnInitDialog();
}
void NewFileDialogC::UpdateData() { m_model.SetNewFilename(m_name->GetStringInputCtrl()->GetString()); }
void NewFileDialogC::OnF1Pressed() {
  if (GetController()) GetController()->OnF1Pressed();
}

// ---- FileManagementControllerC

FileManagementControllerC::FileManagementControllerC(FileComboModelC* pModel) : m_model(pModel) {
  AddDialog(DID_Files, std::make_unique<FileTableDialogC>(*pModel));
  SetActiveDialog(DID_Files);
  ShowKeys();
}

void FileManagementControllerC::ShowKeys() {
  const StringC caption = m_model->GetTitle(), device = DeviceText(m_model->GetDevice());
  const StringC title = caption.IsEmpty() ? device : caption + L" - " + device;
  SetTitle(title);
  if (GetDialog(DID_Files)) GetDialog(DID_Files)->SetTitle(title);
  const unsigned next = std::popcount(m_model->GetDevicesAvailable()) > 1 ? m_model->NextDevice() : 0;
  const bool copies = m_model->IsCopyOffered() && m_model->GetDevice() != CPI::deviceLocalMemory;
  const auto key = [this](int number, bool shown, unsigned token) {
    shown ? SetFunctionKey(number, HostText(token), this) : RemoveFunctionKey(number);
  };
  key(GUI::FK1, true, HOST_Continue);
  key(GUI::FK2, m_model->HasOption(FileComboModelC::FO_New), HOST_New);
  key(GUI::FK3, copies || m_model->HasOption(FileComboModelC::FO_Show), copies ? HOST_Copy : HOST_View);
  key(GUI::FK4, m_model->HasOption(FileComboModelC::FO_Delete), HOST_Delete);
  if (next != 0 && next != m_model->GetDevice())
    SetFunctionKey(GUI::FK6, DeviceText(next), this);
  else
    RemoveFunctionKey(GUI::FK6);
  RefreshFunctionKeys();
}

void FileManagementControllerC::RefreshTable() {
  const auto* page = dynamic_cast<FileTableDialogC*>(GetDialog(DID_Files));
  auto* table = page ? dynamic_cast<FileListCtrlC*>(page->GetTable()) : nullptr;
  if (table) table->Refresh(false);
}

void FileManagementControllerC::OnF1Pressed() {
  if (GetActiveDialogID() == DID_CreateNew) return CreateNew();
  Close(GUI::EC_KEY_CONT);
}

void FileManagementControllerC::CreateNew() {
  GetDialog(DID_CreateNew)->UpdateData();
  StringC name = m_model->GetNewFilename();
  if (!m_model->ValidateNewFileName(name) || !m_model->ConfirmOverwrite(name) || !m_model->CreateNewFile(name)) return;
  m_model->SetNewFilename({});
  GetDialog(DID_CreateNew)->Close(GUI::EC_KEY_CONT);
}

void FileManagementControllerC::OnF2Pressed() {
  for (const int key : {GUI::FK2, GUI::FK3, GUI::FK4, GUI::FK6}) RemoveFunctionKey(key);
  AddDialog(DID_CreateNew, std::make_unique<NewFileDialogC>(*m_model));
  SetActiveDialog(DID_CreateNew, true);
}

void FileManagementControllerC::OnF3Pressed() {
  if (!HasChosenFile(*m_model)) return;
  if (m_model->IsCopyOffered() && m_model->GetDevice() != CPI::deviceLocalMemory)
    m_model->CopyToLocalMemory();
  else
    QTN_ASSERT(CPI::Sensor()->DisplayFile(m_model->GetPathToFile()));
}

void FileManagementControllerC::OnF4Pressed() {
  if (!HasChosenFile(*m_model)) return;
  FileListIteratorC* list = m_model->GetListIterator();
  StringC names;
  for (const StringC& file : list->GetDeletedFiles())
    names += (names.IsEmpty() ? StringC() : StringC(L", ")) + IO::Path::GetFileName(file);
  if (!list->IsDeletable()) {
    GUI::ShowHostMessage(MESSAGE_WriteProtected, 0, names);
    return;
  }
  if (GUI::ShowHostMessage(MESSAGE_AskDelete, 0, names) != GUI::MessageDialogC::MBR_Yes) return;
  if (!list->Delete()) GUI::ShowHostMessage(HOST_FileNotWritten);
  list->Refresh(true);
  RefreshTable();
}

void FileManagementControllerC::OnF6Pressed() {
  if (!m_model->SelectNextDevice()) return;
  ShowKeys();
  RefreshTable();
}

void FileManagementControllerC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (id != DID_CreateNew) return;
  RemoveDialog(DID_CreateNew);
  ShowKeys();
  RefreshTable();
}

// ---- FilePageOpenerC

FilePageOpenerC::FilePageOpenerC(FileComboModelC& model, std::function<void()> open, std::function<void()> taken,
                                 std::function<void(int)> done)
    : m_model(model), m_open(std::move(open)), m_taken(std::move(taken)), m_done(std::move(done)) {}

GUI::BaseDialogC* FilePageOpenerC::ActivateSelection() {
  FileListIteratorC* files = m_model.GetListIterator();
  m_model.Backup();
  files->Refresh(true);  // others may have come since
  m_open();
  if (!AddController(CID_FileManagenent, std::make_unique<FileManagementControllerC>(&m_model)) ||
      !SetActiveController(CID_FileManagenent))
    return nullptr;
  return GetController(CID_FileManagenent)->GetActiveDialog();
}

void FilePageOpenerC::OnActiveControllerClosed(int id, int result) {
  QTN_ASSERT(id == CID_FileManagenent);
  if (result == GUI::EC_KEY_CONT)
    m_taken();
  else
    m_model.RestoreBackup();
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
