#include "measure/WPX_SetupMenu.h"

#include "WPX_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "editors/WPX_SetEditor.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace WPX {
namespace {
enum EntryT { E_Manual = 1, E_Edit, E_Measure };
enum { CTL_ResectionConfig = 101, CTL_ResectionSurvey = 102 };
}

SetupMenuCtl::SetupMenuCtl(AppModel& model)
    : m_model(model), m_menu(AddDialog(52, std::make_unique<GUIEx::RadioButtonMenuDialog>(), true)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_SETUP));
  m_menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_SETUP_INFO));
  m_menu->AddItem(Text(P_WPX_SETUP_MANUAL), E_Manual);
  m_menu->AddItem(Text(P_WPX_RESECTION_AUTO), E_Edit);
  m_menu->AddItem(Text(P_WPX_SETUP_MEAS), E_Measure);
  m_next = GUI::AddOutput(*m_menu, GUI::ComboLineCtrlC::IC_String, Text(P_WPX_NEXT_SETUP));
  m_menu->SelectItem(E_Edit);
  m_onMenu.Attach(m_menu->GetSubject());
  m_set->LoadLatest();
  Refresh();
}

void SetupMenuCtl::OnControllerActivated() {
  ControllerC::OnControllerActivated();
  TellDeleted(*m_set->GetSet());
}

void SetupMenuCtl::OnReturned() {
  ControllerC::OnReturned();
  FollowAndTell(*m_set->GetSet());
  Refresh();
}

void SetupMenuCtl::Refresh() {
  const ResectionSet& set = *m_set->GetResectionSet();
  m_menu->EnableItem(E_Measure, !set.Positions.empty() && int(set.Positions.size()) >= set.MinReflectors);
  const bool isPlanned = set.ScheduleMethod == Time::FT_Scheduled && !set.Positions.empty();
  m_next->SetHidden(!isPlanned);
  if (isPlanned)
    m_next->GetStringInputCtrl()->SetString(FormatUtcAsLocal(
        GetNextStartUtc(set.SchStart, ParseFixId(set.SchRecurrenceCfg), BSS::ClockC::Instance().NowUtc())));
}

void SetupMenuCtl::OnMenu(int event, int entry) {
  if (event != GUIEx::MENU_Confirmed) return;
  if (entry == E_Manual) return StartManualSetup();
  if (entry == E_Edit) {
    QTN_ASSERT(Run(CTL_ResectionConfig, [this] { return std::make_unique<ResectionSetEditorCtl>(m_set.Get()); }));
    return;
  }
  m_set->GetResectionSet()->ShowResults = true;
  m_model.SetActiveSet(m_set->GetResectionSet());
  QTN_ASSERT(Run(CTL_ResectionSurvey, [this] { return CreateResectionMeas(m_model, {.StartNow = true}); }));
}

void SetupMenuCtl::StartManualSetup() {
  m_former.Get();
  if (ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_START_NEW_SETUP))
    m_onSetup.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
}

void SetupMenuCtl::OnManualSetup(int, int commandId) {
  if (commandId != ABL::CMD_FUNC_START_NEW_SETUP) return;
  m_onSetup.Detach();
  TPI::InstrumentSetupC now;
  if (now.Get() && !now.IsSameStation(m_former)) Close(GUI::EC_KEY_CONT);
}

void SetupMenuCtl::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_ResectionConfig && result != GUI::EC_KEY_CONT)
    m_set->LoadLatest();  // without what was typed
  else if (id == CTL_ResectionConfig && m_set->GetResectionSet()->ScheduleMethod == Time::FT_Scheduled)
    GUI::ShowInfo(Text(I_WPX_STATIONWIZARD_ACTIVATED));
  Refresh();
}
}
