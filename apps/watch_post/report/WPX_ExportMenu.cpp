#include "report/WPX_ExportMenu.h"

#include "WPX_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "report/WPX_ReportController.h"

namespace WPX {
namespace {
enum { CTL_Report = 402, ENTRY_FormatFile = 403, DLG_ExportMenu = 101, EVENT_Confirmed = 2004 };
}

ExportMenuCtl::ExportMenuCtl(AppModel& model) : m_model(model) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_EXPORT_JOB));
  auto* menu = AddDialog(DLG_ExportMenu, std::make_unique<GUIEx::RadioButtonMenuDialog>(), true);
  menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_EXPORT_INFO));
  menu->AddItem(Text(P_WPX_EXPORT_XSL), CTL_Report);
  menu->AddItem(Text(P_WPX_EXPORT_PRF), ENTRY_FormatFile);
  menu->SelectItem(CTL_Report);
  m_onMenu.Attach(menu->GetSubject());
}

void ExportMenuCtl::OnMenu(int event, int entry) {
  if (event != EVENT_Confirmed) return;
  if (entry == ENTRY_FormatFile)
    QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_EXPORT_FORMAT_FILE));
  else
    QTN_ASSERT(Run(entry, [this] { return std::make_unique<ReportController>(m_model); }));
}

void ExportMenuCtl::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
