#include "report/WPX_ExportMenu.h"

#include "WPX_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Platform.h"
#include "cloud/WPX_ManualUpload.h"
#include "gui/Message.h"
#include "report/WPX_ReportController.h"

namespace WPX {
namespace {
enum { CTL_Upload = 401, CTL_Report = 402, ENTRY_FormatFile = 403, DLG_ExportMenu = 101 };
}

ExportMenuCtl::ExportMenuCtl(AppModel& model) : m_model(model) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_EXPORT_JOB));
  auto* menu = AddDialog(DLG_ExportMenu, std::make_unique<GUIEx::RadioButtonMenuDialog>(), true);
  menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_EXPORT_INFO));
  menu->AddItem(Text(P_WPX_EXPORT_TO_VIGIL), CTL_Upload);
  menu->AddItem(Text(P_WPX_EXPORT_XSL), CTL_Report);
  menu->AddItem(Text(P_WPX_EXPORT_PRF), ENTRY_FormatFile);
  m_onMenu.Attach(menu->GetSubject());
}

void ExportMenuCtl::OnMenu(int event, int entry) {
  if (event != GUIEx::MENU_Confirmed) return;
  auto& commands = *ABL::CommandFactoryContainerC::Instance();
  if (entry == ENTRY_FormatFile) return void(QTN_ASSERT(commands.ExecuteCommand(ABL::CMD_EXPORT_FORMAT_FILE)));
  if (entry == CTL_Upload && !PLT::IsOnline()) {
    if (GUI::ShowHostMessage(MESSAGE_NoInternet) == GUI::MessageDialogC::MBR_Yes)
      QTN_ASSERT(commands.ExecuteCommand(ABL::CMD_INTERNET));
    return;
  }
  QTN_ASSERT(Run(entry, [&]() -> std::unique_ptr<GUI::ControllerC> {
    if (entry == CTL_Upload) return std::make_unique<UploadController>(m_model);
    return std::make_unique<ReportController>(m_model);
  }));
}

void ExportMenuCtl::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
