#include "inventory/files/ATY_Merge.h"

#include "app/SettingsPage.h"
#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/UTLEx_Space.h"
#include "gui/Progress.h"
#include "gui/TableDialog.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
namespace {
enum DialogT { DLG_Options = 1, DLG_Files, DLG_Target };
enum ColumnT { COL_Name, COL_State, COL_Date, COL_Time, COL_Size };
constexpr int MAX_PREFIX = 16, MAX_TEXT = 64;

std::unique_ptr<GUI::ListMultiColCtrlC> MakeFileList(const std::vector<StringC>& files) {
  auto list = std::make_unique<GUI::ListMultiColCtrlC>();
  list->SetCheckable(true);
  list->AddCol(HostText(HOST_Name), COL_Name);
  list->AddCol({}, COL_State);
  list->AddCol(HostText(HOST_Date), COL_Date);
  list->AddCol(HostText(HOST_Time), COL_Time);
  list->AddCol(HostText(HOST_Size), COL_Size);
  list->AddColSelection(COL_Name, COL_State, COL_Date, COL_Time);
  list->AddColSelection(COL_Name, COL_State, COL_Size);
  for (int row = 0; row < int(files.size()); ++row) {
    const StringC& path = files[size_t(row)];
    const double written = IO::File::GetLastWriteTime(path);
    list->AddRow(row);
    list->SetCellText(COL_Name, row, IO::Path::GetFileNameWithoutExtension(path));
    list->SetCellText(COL_Date, row, GUI::Date2String(written));
    list->SetCellText(COL_Time, row, GUI::Time2String(written));
    list->SetCellText(COL_Size, row, StringC::Formatted(L"%d kB", IO::File::GetSize(path) / 1000 + 1));
    list->SetRowChecked(row, false);
  }
  return list;
}
}

class MergeOptionsPageC : public ABL::SettingsPageC {
 public:
  explicit MergeOptionsPageC(InventoryModelC& model) {
    SettingsS& s = model.settings;
    SetTitle(Text(T_ATY_MERGE_FILES));
    AddRemark(Text(L_ATY_SELECT_DEVICE_AND_FOLDER));
    m_folder = std::make_unique<FolderLinesC>(*this, model.GetSetup(), s.mergeFrom, Text(P_ATY_FROM_DEVICE),
                                              Text(P_ATY_FROM_FOLDER));
    auto* allow = AddCheck(Text(P_ATY_ALLOW_DUPLICATE_ITEM_ID), s.allowDuplicates);
    m_prefix = AddText(Text(P_ATY_DUPLICATE_ITEM_ID_PREFIX), MAX_PREFIX, s.duplicatePrefix);
    m_prefix->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
    m_prefix->GetStringInputCtrl()->SetKeepsBlanks();
    ShowWhile(m_prefix, [=] { return allow->IsChecked(); });
    ShowWhile(AddCheck(Text(P_ATY_UPDATE_MASTER_INVENTORY_FILE), s.updateMaster), [=] { return allow->IsChecked(); });
  }
  PlaceS GetFolder() const { return m_folder->GetPlace(); }
  void ShowPrefix() { m_prefix->SetFocus(); }

 private:
  std::unique_ptr<FolderLinesC> m_folder;
  GUI::ComboLineCtrlC* m_prefix;
};

class MergeTargetPageC : public ABL::SettingsPageC {
 public:
  explicit MergeTargetPageC(InventoryModelC& model) {
    SetTitle(Text(T_ATY_DESTINATION_FILE));
    PlaceS place = model.settings.mergeTo;
    place.name.Empty();
    m_target = std::make_unique<TargetFileC>(*this, model, place, Text(P_ATY_FILE_NAME));
    AddText(Text(P_ATY_COMPANY_NAME), MAX_TEXT, model.settings.company);
    AddText(Text(P_ATY_COMMENT_DESCRIPTION), MAX_TEXT, comment);
  }
  TargetFileC& GetTarget() { return *m_target; }
  StringC comment;

 private:
  std::unique_ptr<TargetFileC> m_target;
};

MergeFilesControllerC::MergeFilesControllerC(InventoryModelC* model) : m_onList([this](int, int) { LayOutKeys(); }) {
  SetModel(model);
  m_options = AddDialog(DLG_Options, std::make_unique<MergeOptionsPageC>(*model), true);
  LayOutKeys();
}
bool MergeFilesControllerC::IsToBeUsed() const { return m_isToBeUsed; }
InventoryModelC& MergeFilesControllerC::GetInventoryModel() const {
  return dynamic_cast<InventoryModelC&>(*GetModel());
}
MergeRulesS MergeFilesControllerC::GetRules() const {
  const SettingsS& s = GetInventoryModel().settings;
  return {s.allowDuplicates, s.duplicatePrefix, s.allowDuplicates && s.updateMaster};
}

void MergeFilesControllerC::LayOutKeys() {
  const int page = GetActiveDialogID();
  const auto lay = [this](int key, const StringC& text, bool offered) {
    offered ? SetFunctionKey(key, text, this) : RemoveFunctionKey(key);
  };
  bool hasTicked = false;
  for (int row = 0; m_list && row < m_list->GetRowCount(); ++row) hasTicked |= m_list->IsRowChecked(row);
  lay(GUI::FK1, HostText(HOST_Back), page != DLG_Options);
  lay(GUI::FK3, HostText(HOST_All), page == DLG_Files && !m_files.empty());
  lay(GUI::FK4, Text(K_ATY_MASTER), page == DLG_Files && !m_files.empty() && GetRules().updateMaster);
  lay(GUI::FK6, page == DLG_Target ? Text(K_ATY_MERGE) : HostText(HOST_Next), page != DLG_Files || hasTicked);
  RefreshFunctionKeys();
}

void MergeFilesControllerC::OnActiveDialogClosed(int id, int result) {
  ControllerC::OnActiveDialogClosed(id, result);
  if (id == DLG_Files) {
    KeepTicks();
    RemoveDialog(id);
  }
  if (id == DLG_Target) m_target->UpdateData();
  LayOutKeys();
}

void MergeFilesControllerC::OnF6Pressed() {
  switch (GetActiveDialogID()) {
    case DLG_Options:
      ShowFiles();
      break;
    case DLG_Files:
      if (ReadSources()) ShowTarget();
      break;
    default:
      Write();
  }
}

// ---- which files

void MergeFilesControllerC::ShowFiles() {
  const PlaceS folder = m_options->GetFolder();
  if (!UTLEx::RequestDevice(folder.device)) return;
  m_options->UpdateData();
  InventoryModelC& model = GetInventoryModel();
  model.settings.mergeFrom = folder;
  if (GetRules().allowDuplicates && GetRules().prefix.IsEmpty() && !Ask(8460, M_ATY_WRN_8460)) {
    m_options->ShowPrefix();
    return;
  }
  m_files = IO::Directory::GetFiles(folder.GetFolder(model.GetSetup().folder), L"*.aty");
  m_master = -1;
  auto page = std::make_unique<GUI::TableDialogC>();
  page->SetTitle(Text(T_ATY_SELECT_FILES));
  m_list = page->SetTable(MakeFileList(m_files));
  for (int row = 0; row < m_list->GetRowCount(); ++row) {
    m_list->SetRowChecked(row, std::ranges::count(m_ticked, m_files[size_t(row)]));
    if (GetRules().updateMaster && m_files[size_t(row)] == m_masterPath) MarkMaster(row);
  }
  m_onList.Attach(m_list->GetSubject());
  QTN_ASSERT(AddDialog(DLG_Files, std::move(page), true));
  LayOutKeys();
}

// For the next time that the same files are shown.
void MergeFilesControllerC::KeepTicks() {
  m_ticked.clear();
  for (int row = 0; row < m_list->GetRowCount(); ++row)
    if (m_list->IsRowChecked(row)) m_ticked.push_back(m_files[size_t(row)]);
  m_masterPath = m_master < 0 ? StringC() : m_files[size_t(m_master)];
  m_list = nullptr;
}
void MergeFilesControllerC::MarkMaster(int row) {
  m_master = row;
  m_list->SetCellText(COL_State, row, Text(V_ATY_MASTER_FILE));
}

void MergeFilesControllerC::OnF1Pressed() { GetDialog(GetActiveDialogID())->Close(GUI::EC_KEY_ESC); }
void MergeFilesControllerC::OnF3Pressed() {
  bool isAll = true;
  for (int row = 0; row < m_list->GetRowCount(); ++row) isAll &= m_list->IsRowChecked(row);
  for (int row = 0; row < m_list->GetRowCount(); ++row) m_list->SetRowChecked(row, !isAll || row == m_master);
  LayOutKeys();
}
void MergeFilesControllerC::OnF4Pressed() {
  const int row = m_list->GetSelectedId();
  if (row < 0) return;
  if (m_master >= 0) m_list->SetCellText(COL_State, m_master, {});
  if (m_master == row) {
    m_master = -1;
  } else {
    MarkMaster(row);
    m_list->SetRowChecked(row, true);
  }
  LayOutKeys();
}

bool MergeFilesControllerC::ReadSources() {
  if (GetRules().updateMaster && (m_master < 0 || !m_list->IsRowChecked(m_master))) return Warn(8461, M_ATY_WRN_8461);
  std::vector<MergeSourceS> sources;
  {
    const GUI::BusyC busy;
    for (int row = 0; row < m_list->GetRowCount(); ++row) {
      if (!m_list->IsRowChecked(row)) continue;
      const StringC& path = m_files[size_t(row)];
      MergeSourceS& source = sources.emplace_back();
      source.name = IO::Path::GetFileName(path);
      source.isMaster = row == m_master;
      const auto status = source.file.Read(path);
      if (status == DataFileC::OtherVersion)
        return Warn(8424, M_ATY_WRN_8425, source.name, source.file.version, StringC(DATA_FILE_VERSION));
      if (status != DataFileC::Ok) return Warn(8424, M_ATY_WRN_8424, source.name);
      if (source.file.blocks.empty()) return Warn(8426, M_ATY_WRN_8426, source.name);
      if (ODM::DbDatabaseC* job = GetInventoryModel().GetDatabase()) source.file.TakeNames(*job);
    }
    m_result = MergeFiles(sources, GetRules());
  }
  if (!m_result.duplicate.IsEmpty()) return Warn(8448, M_ATY_WRN_8448, m_result.duplicate);
  return m_result.IsDone() || Warn(8447, M_ATY_WRN_8447, m_result.code, m_result.codeFile);
}

// ---- where to

void MergeFilesControllerC::ShowTarget() {
  if (!m_target) m_target = AddDialog(DLG_Target, std::make_unique<MergeTargetPageC>(GetInventoryModel()));
  QTN_ASSERT(SetActiveDialog(DLG_Target));
  LayOutKeys();
}

void MergeFilesControllerC::Write() {
  if (!m_target->ConfirmInput()) return;
  m_target->UpdateData();
  const StringC path = m_target->GetTarget().Confirm(L"aty");
  if (path.IsEmpty()) return;
  SettingsS& settings = GetInventoryModel().settings;
  settings.mergeTo = m_target->GetTarget().GetPlace();
  const StringC name = IO::Path::GetFileName(path);
  settings.mergeTo.name = IO::Path::GetFileNameWithoutExtension(path);
  m_result.file.company = settings.company;
  m_result.file.comment = m_target->comment;
  using MessageT = GUI::MessageDialogC;
  try {
    m_result.file.Write(path);
  } catch (const IO::IOException& error) {
    GUI::ShowMessage(MessageT::MT_Error, 8453, Text(M_ATY_ERR_8453, name, error.Message));
    return;
  }
  if (m_result.prefixed > 0) GUI::ShowMessage(MessageT::MT_Info, 8462, Text(M_ATY_INFO_8462, m_result.prefixed));
  if (settings.mergeTo.folder == PlaceS::OwnFolder)
    m_isToBeUsed = Ask(8449, M_ATY_CONF_8449, m_result.items, name);
  else
    GUI::ShowMessage(MessageT::MT_Info, 8456, Text(M_ATY_INFO_8456, m_result.items, name));
  Close(GUI::EC_KEY_CONT);
}
}
