#include "config/JBC_AppConfig.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SettingsPage.h"
#include "config/JBC_AdminLock.h"
#include "config/JBC_TaskTypes.h"
#include "gui/TabbedDialog.h"
#include "model/JBC_Messages.h"
#include "service/JBC_Commands.h"

namespace JBC {
namespace {
using M = AppModel;
constexpr int LONGEST_NAME = 30, LONGEST_ADDRESS = 160;

GUI::ComboLineCtrlC* AddItem(ABL::SettingsPageC& page, M& model, const StringC& caption, int length, int item) {
  return page.AddText(
      caption, length, [&model, item] { return model.GetText(item); },
      [&model, item](const StringC& text) { model.SetItemVal(item, text); });
}
GUI::CheckBoxCtrlC* AddTick(ABL::SettingsPageC& page, M& model, const StringC& text, int item) {
  return page.AddCheck(
      text, [&model, item] { return model.IsOn(item); }, [&model, item](bool isOn) { model.SetItemVal(item, isOn); });
}

class PlotDeskUserPage : public ABL::SettingsPageC {
 public:
  PlotDeskUserPage(M& model, std::function<void()> openServer, std::function<void()> openTypes)
      : m_model(model), m_openServer(std::move(openServer)), m_openTypes(std::move(openTypes)) {
    AddRemark(Text(L_JBC_LOGIN_CREDENTIALS));
    m_user = AddItem(*this, model, HostText(HOST_User), LONGEST_NAME, M::MI_PlotDeskUser);
    m_password = AddItem(*this, model, HostText(HOST_Password), LONGEST_NAME, M::MI_PlotDeskPass);
    m_password->GetStringInputCtrl()->SetHiddenText(true);
    Group(m_user, m_password);
    SetFunctionKey(GUI::FK3, Text(K_JBC_CHECK_LOGIN), this);
    SetFunctionKey(GUI::FK5, Text(K_JBC_AREST_URL), this);
    SetFunctionKey(GUI::SHFK5, Text(K_JBC_ADMIN), this);
  }
  // With what stands on the page; nothing is stored.
  void OnF3Pressed() override {
    ServiceS service = m_model.GetService();
    service.user = m_user->GetStringInputCtrl()->GetString();
    service.password = m_password->GetStringInputCtrl()->GetString();
    RunAndTell(Text(L_JBC_CONNECTING), [&](PlotDesk& desk) { return desk.CheckCredentials(service); });
  }
  void OnF5Pressed() override { m_openServer(); }
  void OnSHF5Pressed() override { m_openTypes(); }

 private:
  M& m_model;
  const std::function<void()> m_openServer, m_openTypes;
  GUI::ComboLineCtrlC *m_user, *m_password;
};

std::unique_ptr<ABL::SettingsPageC> MakeCoordinateSystemPage(M& model) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddRemark(Text(L_JBC_COORD_SYS));
  auto* use = AddTick(*page, model, Text(P_JBC_USE_COORD_SYS), M::MI_UseCrSys);
  auto* system = page->AddOwnLine(
      HostText(HOST_CoordinateSystem), ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_COORDINATE_SYSTEM),
      [&model](GUI::ComboLineCtrlC& line) {
        GUI::ComboBoxDynCtrlC& box = *line.GetComboBoxDynInputCtrl();
        const StringC name = model.GetText(M::MI_DefaultCrSec);
        if (!name.IsEmpty() && !box.SetSelectedStr(name)) box.SetText(name);  // it is not there now
      },
      [&model, use](GUI::ComboLineCtrlC& line) {
        const StringC name = line.GetComboBoxDynInputCtrl()->GetSelectedStr();
        if (use->IsChecked()) model.SetItemVal(M::MI_DefaultCrSec, name == HostText(HOST_None) ? StringC() : name);
      });
  page->EnableWhile(system, [use] { return use->IsChecked(); });
  return page;
}

class PlotDeskServerController : public GUI::ControllerC {
 public:
  explicit PlotDeskServerController(M& model) : m_model(model) {
    SetTextApplId(JBC_APP_ID);
    SetTitle(HostText(HOST_Configuration));
    auto page = std::make_unique<ABL::SettingsPageC>();
    page->AddRemark(Text(L_JBC_SERVER));
    m_server = AddItem(*page, model, HostText(HOST_Server), LONGEST_ADDRESS, M::MI_PlotServer);
    m_path = AddItem(*page, model, Text(P_JBC_APIREST_PATH), LONGEST_ADDRESS, M::MI_PlotUrl);
    m_isSecure = AddTick(*page, model, Text(P_JBC_USE_HTTPS), M::MI_PlotUseHttps);
    AddItem(*page, model, Text(P_JBC_SECURITY_TOKEN), LONGEST_NAME, M::MI_SecurityToken)
        ->GetStringInputCtrl()
        ->SetHiddenText(true);
    m_page = AddDialog(1, std::move(page), true);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
  }
  void OnF1Pressed() override {
    if (!m_isSecure->IsChecked() && !IsThisDevice(m_server->GetStringInputCtrl()->GetString())) {
      Refuse(M_JBC_NOT_SECURE);
      return;
    }
    m_page->UpdateData();
    m_model.SaveServerSettings();
    Close(GUI::EC_KEY_CONT);
  }
  void OnF5Pressed() override {
    const ServiceContractS standard = ReadServiceContract();
    if (!Ask(M_JBC_SET_DEFAULT_SERVER_FRM, standard.server + standard.path)) return;
    m_server->GetStringInputCtrl()->SetString(standard.server);
    m_path->GetStringInputCtrl()->SetString(standard.path);
    m_isSecure->SetChecked(true);
  }

 private:
  M& m_model;
  ABL::SettingsPageC* m_page;
  GUI::ComboLineCtrlC *m_server, *m_path;
  GUI::CheckBoxCtrlC* m_isSecure;
};
}

AppConfigController::AppConfigController(AppModel& model) : m_model(model) {
  SetTextApplId(JBC_APP_ID);
  SetTitle(Text(T_JBC_SETTINGS));
  const auto openServer = [this] {
    QTN_ASSERT(Run(CTL_CfgPlotDeskServer, [this] { return std::make_unique<PlotDeskServerController>(m_model); }));
  };
  const auto openTypes = [this] {
    QTN_ASSERT(Run(CTL_AdminLock, [] { return std::make_unique<AdminLockController>(); }));
  };
  GetTabbedDialog()->AddPage(std::make_unique<PlotDeskUserPage>(model, openServer, openTypes), Text(TT_JBC_CFG_LOGIN));
  GetTabbedDialog()->AddPage(MakeCoordinateSystemPage(model), HostText(HOST_CoordinateSystem));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void AppConfigController::OnF1Pressed() {
  const StringC former = m_model.GetText(M::MI_PlotDeskUser);
  GetTabbedDialog()->UpdateData();
  m_model.SaveCredentials();
  m_model.SaveServerSettings();
  if (!(m_model.GetText(M::MI_PlotDeskUser) == former)) m_model.OnUserChanged();
  Close(GUI::EC_KEY_CONT);
}

void AppConfigController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_AdminLock && result == GUI::EC_KEY_CONT)
    QTN_ASSERT(
        Run(CTL_CfgTaskTable, [this] { return std::make_unique<TaskCfgTableController>(m_model.GetTaskTypes()); }));
}
}
