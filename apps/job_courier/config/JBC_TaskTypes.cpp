#include "config/JBC_TaskTypes.h"

#include "app/SettingsPage.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"
#include "model/JBC_Messages.h"

namespace JBC {
namespace {
// A page with a key that brings the defaults back.
class TypePage : public ABL::SettingsPageC {
 public:
  explicit TypePage(std::function<void()> reset) : m_reset(std::move(reset)) {
    SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
  }
  void OnF5Pressed() override {
    m_reset();
    RefreshControls();
  }

 private:
  const std::function<void()> m_reset;
};

class TaskCfgController : public GUI::TabbedControllerC {
 public:
  TaskCfgController(TaskTypesC& types, const TaskCfg& type)
      : m_types(types), m_type(type), m_defaults(TaskTypesC::GetDefaults(type.Id)) {
    SetTextApplId(JBC_APP_ID);
    SetTitle(Text(T_JBC_REQUEST_TYPE_FRM, StringC(std::to_wstring(type.Id))));
    GetTabbedDialog()->AddPage(MakeGeneralPage(), HostText(HOST_General));
    GetTabbedDialog()->AddPage(MakeReportPage(), Text(TT_JBC_CFG_REPORTS));
    GetTabbedDialog()->AddPage(MakeSignPage(), Text(TT_JBC_CFG_SIGNATURES));
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override {
    GetTabbedDialog()->UpdateData();
    if (m_types.Replace(m_type)) Close(GUI::EC_KEY_CONT);
  }

 private:
  std::unique_ptr<TypePage> MakeGeneralPage() {
    auto page = std::make_unique<TypePage>([this] { m_type.Options = m_defaults.Options; });
    for (const auto& [option, text] : {std::pair(TaskCfg::TO_CreateDxf, P_JBC_CREATE_DXF),
                                       {TaskCfg::TO_CreateArea, P_JBC_CREATE_AREA},
                                       {TaskCfg::TO_AttachRawJob, P_JBC_ATTACH_JOB}})
      page->AddCheck(
          Text(text), [this, bit = option] { return m_type.Options.test(bit); },
          [this, bit = option](bool isOn) { m_type.Options.set(bit, isOn); });
    return page;
  }
  std::unique_ptr<TypePage> MakeSignPage() {
    auto page = std::make_unique<TypePage>([this] { m_type.ReqSign = m_defaults.ReqSign; });
    page->AddRemark(Text(L_JBC_SIGNATURES));
    for (size_t i = 0; i < m_type.ReqSign.size(); ++i)
      page->AddCheck(GetAttachmentLabel(AK_Signature1 + int(i)), m_type.ReqSign[i]);
    return page;
  }
  std::unique_ptr<TypePage> MakeReportPage() {
    auto page = std::make_unique<TypePage>([this] { m_type.Report = m_defaults.Report; });
    for (size_t i = 0; i < m_type.Report.size(); ++i) AddReport(*page, m_type.Report[i], REPORT_KINDS[i]);
    page->AddRemark(Text(L_JBC_REPORTS));
    return page;
  }
  // A tick, and the style sheet that counts while it is set.
  static void AddReport(TypePage& page, StringC& entry, int kind) {
    const auto getName = [&entry] {
      bool isUsed = false;
      StringC name;
      return ParseReportEntry(entry, isUsed, name) ? name : StringC();
    };
    auto* use = page.AddCheck(
        GetAttachmentLabel(kind), [&entry] { return IsReportUsed(entry); },
        [&entry, getName](bool isUsed) { entry = FormatReportEntry(isUsed, getName()); });
    auto files = std::make_unique<GUIEx::FileComboLineCtrlC>();
    files->GetModel()->SetDevicesAvailable(ABL::AppSystemInfoC::eLocalMemory);
    files->GetModel()->SetFolder(IO::F_Stylesheets);
    files->GetModel()->SetFilter(L"*.xsl");
    files->GetModel()->SetTitle(Text(T_JBC_STYLESHEETS));
    auto* line = page.AddOwnLine(
        Text(P_JBC_STYLESHEET), std::move(files),
        [getName](GUIEx::FileComboLineCtrlC& shown) {
          GUI::ComboBoxDynCtrlC& box = *shown.GetComboBoxDynInputCtrl();
          if (!box.SetSelectedStr(getName())) box.SetText(getName());
        },
        [&entry, use](GUIEx::FileComboLineCtrlC& shown) {
          entry = FormatReportEntry(use->IsChecked(), shown.GetComboBoxDynInputCtrl()->GetSelectedStr());
        });
    page.EnableWhile(line, [use] { return use->IsChecked(); });
  }

  TaskTypesC& m_types;
  TaskCfg m_type;
  const TaskCfg m_defaults;
};
}

TaskCfgTableController::TaskCfgTableController(TaskTypesC& types)
    : m_types(types), m_rows(types.GetAll()), m_list(&m_rows) {
  SetTextApplId(JBC_APP_ID);
  SetTitle(Text(T_JBC_REQUEST_TYPE));
  m_list.Reset();
  const auto getCells = [this] { return std::vector<StringC>{m_list.GetElement().Name, m_list.GetElementStr()}; };
  AddDialog(DLG_TaskCfgTable,
            std::make_unique<TaskTablePage>(
                m_list, TaskTablePage::LayoutS{.titles = {HostText(HOST_Name), Text(MD_JBC_REQUEST_TYPE)},
                                               .views = {{0, 1}},
                                               .getCells = getCells,
                                               .hasIcons = false}),
            true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
}

void TaskCfgTableController::OnF3Pressed() {
  if (m_rows.empty()) return;
  QTN_ASSERT(
      Run(CTL_CfgTaskEdit, [this] { return std::make_unique<TaskCfgController>(m_types, m_list.GetElement()); }));
}

void TaskCfgTableController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  m_rows = m_types.GetAll();
}
}
