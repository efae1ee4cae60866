#include "TGP_Config.h"

#include "TGP_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "gui/TabbedDialog.h"

namespace TGP {
namespace {
enum LineT { L_Decimals = 1, L_Choose, L_Device, L_File, L_MenuKind };
constexpr unsigned VERSION = 4;
GUI::ComboBoxCtrlC& Choice(const GUI::DialogC& dialog, int id) {
  return *dialog.GetCtrlAs<GUI::ComboLineCtrlC>(id)->GetComboBoxInputCtrl();
}
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(TGP_APP_ID);
  SetName(Text(T_TGP_APPLICATION_NAME));
  SetCaption(Text(T_TGP_APPLICATION_NAME));
  SetArchiveKey(0);
  SetArchiveVersion(VERSION);
}
ConfigModelC::~ConfigModelC() = default;

StringC ConfigModelC::GetPathToFile() const {
  const StringC folder = IO::Utils::GetFolderPath(device, IO::F_Codes);
  if (folder.IsEmpty() || !IO::Path::IsValidFileName(fileName)) return {};
  const StringC path = IO::Path::Combine(folder, fileName);
  return IO::File::Exists(path) ? path : StringC();
}
bool ConfigModelC::StoreConfigData() { return ConfigControllerC(nullptr, this).StoreConfigData(); }

ConfigDialogC::ConfigDialogC(ConfigModelC* config) : m_config(config) {
  m_choose = KeepCtrl(std::make_unique<GUIEx::CheckBoxContainerCtrl>());
  m_choose->SetId(L_Choose);
  m_choose->SetText(Text(P_TGP_CHOOSE_FILE));
  m_device = m_choose->AddChild(std::make_unique<ABL::MemoryDeviceCtrlC>());
  m_device->SetId(L_Device);
  m_device->SetCaption(HostText(HOST_Device));
  m_file = m_choose->AddChild(std::make_unique<GUIEx::FileComboLineCtrlC>());
  m_file->SetId(L_File);
  m_file->SetCaption(Text(P_TGP_OCF_FILE));
  m_file->GetModel()->SetFolder(IO::F_Codes);
  m_file->GetModel()->SetFilter(L"*.ocf");
  m_file->GetModel()->SetTitle(Text(T_TGP_CODE_FILES));
  m_file->SetDeviceCtrl(m_device);
  QTN_ASSERT(m_choose->AddToDialog(this, true));

  const auto add = [this](LineT id, TextTokenT caption) {
    auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
    line->SetId(id);
    line->SetCaption(Text(caption));
    return line->GetComboBoxInputCtrl();
  };
  auto* decimals = add(L_Decimals, P_TGP_INPUT_REAL_DECIMALS);
  for (int n = 1; n <= 6; ++n)
    decimals->AddItem(StringC(std::to_wstring(n)) + L" " + Text(n == 1 ? V_TGP_DECIMAL : V_TGP_DECIMALS), n);
  auto* kind = add(L_MenuKind, P_TGP_MENU_KIND);
  kind->AddItem(Text(V_TGP_MENU_GRAPHICAL), MENU_Graphical);
  kind->AddItem(Text(V_TGP_MENU_STANDARD), MENU_Standard);
  QTN_ASSERT(Group(L_Decimals, L_MenuKind));
}

void ConfigDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  Choice(*this, L_Decimals).SetSelectedId(m_config->decimals);
  Choice(*this, L_MenuKind).SetSelectedId(m_config->menuKind);
  if (m_config->device) m_device->SetSelectedMemDevice(m_config->device);
  m_file->GetModel()->SetDevice(m_device->GetSelectedMemDevice());
  m_file->RefreshFileList();
  if (!m_config->fileName.IsEmpty()) m_file->GetComboBoxDynInputCtrl()->SetSelectedStr(m_config->fileName);
  m_choose->SetChecked(!m_config->useDefaultFile);
}

void ConfigDialogC::UpdateData() {
  StandardDialogC::UpdateData();
  m_config->decimals = Choice(*this, L_Decimals).GetSelectedId();
  m_config->menuKind = Choice(*this, L_MenuKind).GetSelectedId();
  m_config->useDefaultFile = !m_choose->IsChecked();
  m_config->device = m_device->GetSelectedMemDevice();
  m_config->fileName = IO::Path::GetFileName(m_file->GetModel()->GetPathToFile());
}

ConfigControllerC::ConfigControllerC(GUI::ApplicationC* application, ConfigModelC* config)
    : AppConfigControllerC(application, TGP_APP_ID) {
  if (!Open(config, Text(T_TGP_APPLICATION_NAME))) return;
  GetTabbedDialog()->AddPage(std::make_unique<ConfigDialogC>(config), Text(TT_TGP_CFG_MAIN));
}

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  ConfigModelC& config = GetConfig();
  if (key != 0 || (archive && config.GetStoredVersion() != VERSION)) return;
  if (!archive) {
    config.startNext = {};
    return;
  }
  int decimals = 0, kind = 0, device = 0;
  archive->Read(config.startNext.menu);
  archive->Read(config.startNext.selection);
  if (archive->Read(decimals) && decimals >= 1 && decimals <= 6) config.decimals = decimals;
  if (archive->Read(kind)) config.menuKind = kind == MENU_Standard ? MENU_Standard : MENU_Graphical;
  archive->Read(config.useDefaultFile);
  if (archive->Read(device)) config.device = ABL::AppSystemInfoC::eDevicesT(device);
  archive->Read(config.fileName);
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (key != 0 || !archive) return;
  const ConfigModelC& config = GetConfig();
  archive->Write(config.startNext.menu);
  archive->Write(config.startNext.selection);
  archive->Write(config.decimals);
  archive->Write(config.menuKind);
  archive->Write(config.useDefaultFile);
  archive->Write(int(config.device));
  archive->Write(config.fileName);
}
}
