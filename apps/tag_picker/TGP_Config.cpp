#include "TGP_Config.h"

#include "TGP_Texts.h"
#include "app/Controls.h"
#include "app/SettingsPage.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/TabbedDialog.h"

namespace TGP {
namespace {
enum LineT { L_Decimals = 1, L_Choose, L_Device, L_File, L_MenuKind };
constexpr int MAX_DECIMALS = 6;

std::unique_ptr<ABL::SettingsPageC> MakePage(ConfigModelC& config) {
  using FileLineT = GUIEx::FileComboLineCtrlC;
  using DeviceLineT = ABL::MemoryDeviceCtrlC;
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* choose = page->AddCheck(
      Text(P_TGP_CHOOSE_FILE), [&config] { return !config.useDefaultFile; },
      [&config](bool checked) { config.useDefaultFile = !checked; });
  choose->SetId(L_Choose);
  auto* device = page->AddOwnLine(
      HostText(HOST_Device), std::make_unique<DeviceLineT>(),
      [&config](DeviceLineT& line) {
        if (config.device) line.SetSelectedMemDevice(config.device);
      },
      [&config](DeviceLineT& line) { config.device = line.GetSelectedMemDevice(); });
  device->SetId(L_Device);
  auto* file = page->AddOwnLine(
      Text(P_TGP_OCF_FILE), std::make_unique<FileLineT>(),
      [&config, device](FileLineT& line) {
        line.GetModel()->SetDevice(device->GetSelectedMemDevice());
        line.RefreshFileList();
        if (!config.fileName.IsEmpty()) line.GetComboBoxDynInputCtrl()->SetSelectedStr(config.fileName);
      },
      [&config](FileLineT& line) { config.fileName = IO::Path::GetFileName(line.GetModel()->GetPathToFile()); });
  file->SetId(L_File);
  file->GetModel()->SetFolder(IO::F_Codes);
  file->GetModel()->SetFilter(L"*.ocf");
  file->GetModel()->SetTitle(Text(T_TGP_CODE_FILES));
  file->SetDeviceCtrl(device);
  for (GUI::BaseCtrlC* line : std::initializer_list<GUI::BaseCtrlC*>{device, file})
    page->ShowWhile(line, [=] { return choose->IsChecked(); });
  QTN_ASSERT(page->Group(choose, file));

  ABL::SettingsPageC::ChoicesT decimals;
  for (int n = 1; n <= MAX_DECIMALS; ++n)
    decimals.emplace_back(n, StringC(std::to_wstring(n)) + L" " + Text(n == 1 ? V_TGP_DECIMAL : V_TGP_DECIMALS));
  page->AddChoice(Text(P_TGP_INPUT_REAL_DECIMALS), decimals, config.decimals)->SetId(L_Decimals);
  page->AddChoice(Text(P_TGP_MENU_KIND),
                  {{MENU_Graphical, Text(V_TGP_MENU_GRAPHICAL)}, {MENU_Standard, Text(V_TGP_MENU_STANDARD)}},
                  config.menuKind)
      ->SetId(L_MenuKind);
  QTN_ASSERT(page->Group(L_Decimals, L_MenuKind));
  return page;
}
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(TGP_APP_ID);
  SetName(Text(T_TGP_APPLICATION_NAME));
  SetCaption(Text(T_TGP_APPLICATION_NAME));
  SetArchiveKey(0);
  SetArchiveVersion(4);
  Keep(startNext.menu);
  Keep(startNext.selection);
  Keep(decimals, 1, MAX_DECIMALS);
  Keep(menuKind, MENU_Standard, MENU_Graphical);
  Keep(useDefaultFile);
  Keep(device);
  Keep(fileName);
}

StringC ConfigModelC::GetPathToFile() const {
  const StringC folder = IO::Utils::GetFolderPath(device, IO::F_Codes);
  if (folder.IsEmpty() || !IO::Path::IsValidFileName(fileName)) return {};
  const StringC path = IO::Path::Combine(folder, fileName);
  return IO::File::Exists(path) ? path : StringC();
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(TGP_APP_ID) {
  if (!Open(config, Text(T_TGP_APPLICATION_NAME))) return;
  GetTabbedDialog()->AddPage(MakePage(*config), Text(TT_TGP_CFG_MAIN));
}
}
