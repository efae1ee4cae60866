#include "system/Menus.h"

#include "Show.h"
#include "app/HostNumbers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "gui/Message.h"
#include "gui/Script.h"
#include "measure/Sensor.h"
#include "measure/Setup.h"
#include "screens/MainMenu.h"

namespace ABL {
namespace Screens {
namespace {
enum { DLG_Entries = 1 };
}
StringC NeedsJob() { return GetMeasJob() ? StringC() : HostText(HOST_ChooseJobFirst); }
void AskForStation(const CVT::CoordSystemDefC& former) {
  TPI::InstrumentSetupC station;
  if (!station.Get() || station.GetStationId().IsEmpty() || TBL::STP::SetupHelperC::IsStationOfJob()) return;
  const StringC id = TBL::STP::SetupHelperC::DescribeStation();
  const CVT::CoordSystemDefC& now = *CVT::GetActiveDefinition();
  const bool isOther = !former.IsEmpty() && !now.IsEmpty() && former.name != now.name;
  const int answer = isOther ? GUI::ShowHostText(MESSAGE_AskKeepStation, Text(TXT_StationOfOtherSystem, id,
                                                                              StringC(former.name), StringC(now.name)))
                             : GUI::ShowHostMessage(MESSAGE_AskKeepStation, 0, id);
  if (answer == GUI::MessageDialogC::MBR_No)
    QTN_ASSERT(station.Clear());
  else if (answer == GUI::MessageDialogC::MBR_Yes)  // else the next survey asks
    TBL::STP::SetupHelperC::AcceptStation();
}
void TellJobNotMade(const StringC& name, unsigned deviceMask) {
  DatabaseListIteratorC jobs(deviceMask);
  GUI::ShowHostMessage(!jobs.IsEmpty() && jobs.Search(name, false) ? MESSAGE_ExistsAlready : MESSAGE_JobNotMade, 0,
                       name);
}
MenuC::MenuC(const StringC& title, std::vector<EntryT> entries) : m_entries(std::move(entries)) {
  SetTitle(title);
  auto* menu = AddDialog(DLG_Entries, std::make_unique<GUI::GraphMenuDialogC>());
  for (size_t i = 0; i < m_entries.size(); ++i) menu->AddItem({}, {}, m_entries[i].Name, {}, nullptr, int(i) + 1);
  m_chosen.Attach(menu->GetSubject());
}
void MenuC::OnChosen(int, int entry) {
  auto screen = m_entries.at(size_t(entry - 1)).Make();
  if (screen && AddController(entry, std::move(screen))) SetActiveController(entry, IsActive());
}
void MenuC::OnActiveControllerClosed(int id, int result) {
  GUI::ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_CONT && m_entries.at(size_t(id - 1)).IsLast) Close(result);
}
}

namespace {
using namespace Screens;
enum { DLG_Menu = 1, ENTRY_Jobs = 1, ENTRY_Settings = 2 };

// What the field software itself offers beside the apps: data, survey, stake-out, station setup, inverse, export.
constexpr int HOST_APPS[] = {CMD_DATA_MANAGEMENT, CMD_SURVEY,  CMD_STAKEOUT,  CMD_FUNC_START_NEW_SETUP,
                             CMD_INVERSE,         CMD_EXPORTS, CMD_IMPORT_XML};

[[maybe_unused]] const bool s_word = (GUI::ScriptC::AddWord("main",
                                                            [](GUI::ScriptC& script, std::string_view) {
                                                              script.Invoke([] { MainMenuC::Open(); });
                                                              return std::string();
                                                            }),
                                      true);
}

MainMenuC::MainMenuC() { SetTitle(Text(TXT_MainMenu)); }
void MainMenuC::OnInitController() {
  GUI::ControllerC::OnInitController();
  if (GetDialog(DLG_Menu)) return;
  auto* menu = AddDialog(DLG_Menu, std::make_unique<GUI::GraphMenuDialogC>());
  std::map<StringC, int> apps;
  for (const auto& app : AppLibrariesC::GetApps()) apps.emplace(AppLibrariesC::GetName(app.Id), app.Id);
  for (const int id : HOST_APPS) {
    if (CommandFactoryContainerC::Instance()->GetFactory(id)) {
      menu->AddItem({}, {}, AppLibrariesC::GetName(id), {}, nullptr, id);
    }
  }
  for (const auto& [name, id] : apps) menu->AddItem({}, {}, name, {}, nullptr, id);
  menu->AddItem({}, {}, Text(TXT_Jobs), {}, nullptr, ENTRY_Jobs);
  menu->AddItem({}, {}, HostText(HOST_Settings), {}, nullptr, ENTRY_Settings);
  m_chosen.Attach(menu->GetSubject());
}
void MainMenuC::OnChosen(int, int entry) {
  const bool isApp = entry != ENTRY_Jobs && entry != ENTRY_Settings;
  if (isApp && AppLibrariesC::NeedsJob(entry) && !HasJobInUse()) {  // what is measured would be lost
    entry = ENTRY_Jobs;
  } else if (isApp) {
    AppLibrariesC::Start(entry);
    return;
  }
  auto menu = entry == ENTRY_Jobs ? MakeJobsMenu() : MakeSettingsMenu();
  if (AddController(entry, std::move(menu))) SetActiveController(entry, IsActive());
}
void MainMenuC::OnActiveControllerClosed(int id, int result) {
  GUI::ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
bool MainMenuC::Open() { return Show(std::make_unique<MainMenuC>()); }
}
