#include "FAR_Menu.h"

#include "FAR_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "gui/Message.h"
#include "targets/FAR_DefineSet.h"
#include "targets/FAR_TargetsFromFile.h"

namespace FAR {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum ItemT { MNI_Files = 1, MNI_Corrections, MNI_Station, MNI_Targets, MNI_Tolerances };
enum { DLG_Menu = 99 };
enum { CTL_SetupRlx = 1, CTL_Atmospheric, CTL_Station, CTL_DefineSetFromFile = 5, CTL_DefineSet, CTL_Tolerances };
enum { KEY_RlxFile = 2, KEY_MeoFile = 3 };

std::unique_ptr<ABL::SettingsPageC> MakeStationPage(AppModel& model) {
  constexpr int longestName = 8;
  constexpr double highest = 9999;
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddText(HostText(HOST_StationId), longestName, model.Station.Id)->SetEmptyAllowed(false);
  auto height = std::make_unique<TBLEx::InstrumentHeightCtrl>(page.get());
  const StringC caption = height->GetCaption();
  page->AddOwnLine(
      caption, std::move(height),
      [&model](LineC& line) { line.GetValueInputCtrl()->SetValue(model.Station.InstrumentHeight); },
      [&model](LineC& line) { model.Station.InstrumentHeight = line.GetValueInputCtrl()->GetValue(); });
  auto* wantsElevation = page->AddCheck(Text(P_FAR_USE_ELEVATION), model.Station.UseElevation);
  auto* elevation = page->AddLength(HostText(HOST_Height), -highest, highest, model.Station.Elevation);
  page->ShowWhile(elevation, [=] { return wantsElevation->IsChecked(); });
  page->AddOwnLine(
      HostText(HOST_Date), std::make_unique<LineC>(LineC::IC_Date),
      [&model](LineC& line) { line.GetValueInputCtrl()->SetValue(model.Station.Date); },
      [&model](LineC& line) { model.Station.Date = line.GetValueInputCtrl()->GetValue(); });
  return page;
}

std::unique_ptr<ABL::SettingsPageC> MakeTolerancesPage(AppModel& model) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddNumber(LineC::IC_Angle, Text(P_FAR_TOL_HZ), 0, 1, model.ToleranceHz);
  page->AddNumber(LineC::IC_Angle, Text(P_FAR_TOL_VT), 0, 1, model.ToleranceVt);
  page->AddLength(Text(P_FAR_TOL_DIST), 0, 1, model.ToleranceDist);
  return page;
}
}

// ---- one page

MenuItemController::MenuItemController(const StringC& title, std::unique_ptr<ABL::SettingsPageC> page)
    : m_page(AddDialog(1, std::move(page), true)) {
  SetTitle(title);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void MenuItemController::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  m_page->UpdateData();
  Close(GUI::EC_KEY_CONT);
}

// ---- files

SetupRlxController::SetupRlxController(AppModel& model)
    : MenuItemController(Text(T_FAR_FILES), std::make_unique<ABL::SettingsPageC>()), m_model(model) {
  m_target = m_page->AddChoice(
      Text(P_FAR_REC_DEVICE),
      {{AppModel::RD_Memory, Text(V_FAR_MEMORY_DEVICE)}, {AppModel::RD_RS232, Text(V_FAR_RS232)}}, model.RecDevice);
  m_rlxFile = AddFile(Text(P_FAR_RLX_FILE), Text(T_FAR_RLX_FILES), IO::F_Rlx, L"*.rlx", KEY_RlxFile, m_rlxDevice);
  m_meoFile = AddFile(Text(P_FAR_MEO_FILE), Text(T_FAR_MEO_FILES), IO::F_Data, L"*.meo", KEY_MeoFile, m_meoDevice);
  m_onTarget.Attach(m_target->GetSubject());
  m_page->RefreshControls();
  ShowKeys();
}

GUIEx::FileComboLineCtrlC* SetupRlxController::AddFile(const StringC& caption, const StringC& title, unsigned folder,
                                                       const wchar_t* pattern, int key, LineC*& device) {
  auto* memory = m_page->AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  memory->SetCaption(HostText(HOST_Device));
  device = memory;
  auto* file = m_page->AddCtrl(std::make_unique<GUIEx::FileComboLineCtrlC>());
  file->SetCaption(caption);
  GUIEx::FileComboModelC& files = *file->GetModel();
  files.SetFolder(folder);
  files.SetFilter(pattern);
  files.SetTitle(title);
  files.SetOption(GUIEx::FileComboModelC::FO_New);
  file->SetDeviceCtrl(memory);
  file->SetPersistenceKey(key, FAR_APP_ID);
  file->SetEmptyAllowed(true);
  file->RefreshFileList();
  QTN_ASSERT(m_page->Group(memory, file));
  return file;
}

void SetupRlxController::ShowKeys() {
  const bool isSerial = m_target->GetComboBoxInputCtrl()->GetSelectedId() == AppModel::RD_RS232;
  for (LineC* line : {m_rlxDevice, static_cast<LineC*>(m_rlxFile)})
    line->SetCtrlState(isSerial ? LineC::CS_Disabled : LineC::CS_ReadWrite);
  if (isSerial)
    SetFunctionKey(GUI::FK3, HostText(HOST_Settings), this);
  else
    RemoveFunctionKey(GUI::FK3);
  RefreshFunctionKeys();
}

void SetupRlxController::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  m_model.RlxPath = m_rlxFile->GetModel()->GetPathToFile();
  m_model.MeoPath = m_meoFile->GetModel()->GetPathToFile();
  m_rlxFile->StoreLastSelection();
  m_meoFile->StoreLastSelection();
  MenuItemController::OnF1Pressed();
}
void SetupRlxController::OnF3Pressed() {
  QTN_ASSERT(Run(ABL::CTL_ID_RLX_OUTPUT,
                 [] { return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_ID_RLX_OUTPUT); }));
}
void SetupRlxController::OnActiveControllerClosed(int id, int result) {
  MenuItemController::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

// ---- the menu

MenuController::MenuController(AppModel& model) : m_model(model) {}

void MenuController::OnInitController() {
  SetTitle(Text(T_FAR_PARAMETERS));
  m_menu = AddDialog(DLG_Menu, std::make_unique<GUIEx::MenuDialog>(FAR_APP_ID));
  m_menu->AddItem(Text(P_FAR_MNU_FILES), MNI_Files);
  m_menu->AddItem(Text(P_FAR_MNU_CORRECTIONS), MNI_Corrections);
  m_menu->AddItem(Text(P_FAR_MNU_STATION), MNI_Station);
  m_menu->AddItem(Text(P_FAR_MNU_TARGETS), MNI_Targets);
  m_menu->AddItem(Text(P_FAR_MNU_TOLERANCES), MNI_Tolerances);
  m_onMenu.Attach(m_menu->GetEventSubject());
  SetFunctionKey(GUI::FK5, HostText(HOST_Start), this);
  QTN_ASSERT(SetActiveDialog(DLG_Menu, false));
  ControllerC::OnInitController();
}

void MenuController::OnF5Pressed() { Close(GUI::EC_KEY_CONT); }

// The quit key asks the app.
bool MenuController::ConfirmClose(bool esc) {
  return ControllerC::ConfirmClose(esc) && (!esc || m_model.ConfirmLeaving());
}

void MenuController::Open(int item) {
  constexpr int message = 8008;
  static constexpr int pages[] = {0, CTL_SetupRlx, CTL_Atmospheric, CTL_Station, 0, CTL_Tolerances};
  const int id = item != MNI_Targets                                ? pages[item]
                 : GUI::Ask(message, Text(M_FAR_TARGETS_FROM_FILE)) ? CTL_DefineSetFromFile
                                                                    : CTL_DefineSet;
  QTN_ASSERT(Run(id, [=, this] { return CreatePage(id); }));
}

std::unique_ptr<GUI::ControllerC> MenuController::CreatePage(int id) {
  switch (id) {
    case CTL_SetupRlx:
      return std::make_unique<SetupRlxController>(m_model);
    case CTL_Atmospheric:
      return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_ATMOSPHERE);
    case CTL_Station:
      return std::make_unique<MenuItemController>(Text(T_FAR_STATION), MakeStationPage(m_model));
    case CTL_DefineSetFromFile:
      return std::make_unique<DefineSetFromFileController>(m_model);
    case CTL_DefineSet:
      return std::make_unique<DefineSetController>(m_model);
    default:
      return std::make_unique<MenuItemController>(Text(T_FAR_TOLERANCES), MakeTolerancesPage(m_model));
  }
}

void MenuController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result != GUI::EC_KEY_CONT) return;
  m_model.Store();
  if (id == CTL_Station) m_model.CorrectStation();
  if (id != CTL_Tolerances) m_menu->SelectItem(m_menu->GetSelectedItemId() + 1);
}
}
