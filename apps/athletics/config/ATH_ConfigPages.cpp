#include "ATH_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SettingsPage.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pages/GUIEx_InterfaceCfg.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "config/ATH_Config.h"
#include "gui/ComboBox.h"
#include "gui/TabbedDialog.h"

namespace ATH {
namespace {
using LineT = GUI::ComboLineCtrlC;
constexpr int CID_ConfigAdvancedCtrl = 1;
constexpr std::array<TextTokenT, EV_PoleVault> s_events = {P_ATH_THROW_DISCUS,    P_ATH_THROW_HAMMER,
                                                           P_ATH_THROW_SHOT_PUTT, P_ATH_THROW_JAVELIN,
                                                           P_ATH_LONG_JUMP,       P_ATH_POLE_VAULT};

// Three stars in a row open what the judges of a competition shall not change.
class LogPageC : public ABL::SettingsPageC {
 public:
  LogPageC(AppConfigModelC& m, std::function<void()> openAdvanced) : m_openAdvanced(std::move(openAdvanced)) {
    auto* isWritten = AddCheck(Text(L_ATH_CFG_WRITELOG), m.IsLogWritten);
    if (!IO::File::Exists(m.GetLogFilePath())) IO::File::Create(m.GetLogFilePath());
    using FileT = GUIEx::FileComboLineCtrlC;
    auto file = std::make_unique<FileT>();
    GUIEx::FileComboModelC& files = *file->GetModel();
    files.SetTitle(Text(T_ATH_LOG_FILE));
    files.SetDevicesAvailable(CPI::deviceLocalMemory);
    files.SetDevice(CPI::deviceLocalMemory, false);
    files.SetFolder(IO::F_Data);
    files.SetNewFilename(L"Athletics");
    files.SetFilter(L"*.log");
    files.SetOption(GUIEx::FileComboModelC::FO_New);
    files.SetOption(GUIEx::FileComboModelC::FO_AskOverwrite);
    auto* line = AddOwnLine(
        Text(L_ATH_CFG_FILENAME), std::move(file),
        [&m](FileT& l) {
          l.RefreshFileList();
          l.GetComboBoxDynInputCtrl()->SetSelectedStr(m.LogFileName, true);
        },
        [&m](FileT& l) {
          const StringC path = l.GetModel()->GetPathToFile();
          if (!path.IsEmpty()) m.LogFileName = IO::Path::GetFileName(path);
        });
    EnableWhile(line, [isWritten] { return isWritten->IsChecked(); });
  }
  bool OnKeyPress(GUI::Key key) override {
    if (key != '*') {
      m_stars = 0;
      return SettingsPageC::OnKeyPress(key);
    }
    if (++m_stars == 3) {
      m_stars = 0;
      m_openAdvanced();
    }
    return false;
  }

 private:
  std::function<void()> m_openAdvanced;
  int m_stars = 0;
};

// F5 puts the value of the rules into the line with the focus.
class EventPageC : public ABL::SettingsPageC {
 public:
  EventPageC() { SetFunctionKey(GUI::FK5, HostText(HOST_Default), this); }
  void OnChildFocusGot(int id) override {
    SettingsPageC::OnChildFocusGot(id);
    m_focused = id;
  }

 protected:
  LineT* GetFocusedLine() const { return m_focused > 0 ? GetCtrlAs<LineT>(m_focused) : nullptr; }
  int m_focused = 0;
};

class CirclesPageC : public EventPageC {
 public:
  explicit CirclesPageC(AppConfigModelC& m) {
    for (int event = EV_Discus; event <= THROWS; ++event)
      AddLength(
          Text(s_events[size_t(event - 1)]), 0, 100, [&m, event] { return double(m.GetEventConfig(event).Radius); },
          [&m, event](double radius) { m.SetEventConfig(event, float(radius), 0); })
          ->GetDistanceInputCtrl()
          ->SetDecimalPlaces(RADIUS_DECIMALS);
  }
  void OnF5Pressed() override {
    constexpr std::array<double, THROWS> byTheRules = {1.25, 1.0675, 1.0675, 8};
    if (LineT* line = GetFocusedLine()) line->GetValueInputCtrl()->SetValue(byTheRules.at(size_t(m_focused - 1)));
  }
};

class RoundingPageC : public EventPageC {
 public:
  explicit RoundingPageC(AppConfigModelC& m) {
    for (int event = EV_Discus; event <= EV_PoleVault; ++event)
      AddChoice(
          Text(s_events[size_t(event - 1)]), {{1, L"0.1"}, {2, L"0.01"}, {3, L"0.001"}},
          [&m, event] { return int(m.GetEventConfig(event).Decimals); },
          [&m, event](int decimals) { m.SetEventConfig(event, 0, decimals); });
  }
  void OnF5Pressed() override {
    if (LineT* line = GetFocusedLine()) line->GetComboBoxInputCtrl()->SetSelectedId(2);
  }
};

class RecordPageC : public ABL::SettingsPageC {
 public:
  explicit RecordPageC(AppConfigModelC& m) {
    auto* sends = AddCheck(Text(P_ATH_CFG_RS232), m.IsSending);
    auto* kind = AddChoice(
        Text(P_ATH_PORT_CONNECTION_TYPE),
        {{CT_DeviceByName, Text(V_ATH_PORT_DEVICE_BY_NAME)}, {CT_Interface, Text(V_ATH_PORT_CONFIGURED_INTERFACE)}},
        m.Connection);
    auto* port = AddChoice(Text(P_ATH_INTERFACE), GUIEx::GetRemotePorts(), m.Interface);
    auto* device = AddText(Text(P_ATH_DEVICE_NAME), 32, m.DeviceName);
    auto* format = AddChoice(
        Text(P_ATH_MESSAGE_FORMAT),
        {{MF_Scoreboard, Text(V_ATH_MESSAGE_FORMAT_EVENT_VALUE)}, {MF_ResultSentence, Text(V_ATH_MESSAGE_FORMAT_FULL)}},
        m.Format);
    const auto goesTo = [=](int connection) {
      return [=] { return sends->IsChecked() && kind->GetComboBoxInputCtrl()->GetSelectedId() == connection; };
    };
    EnableWhile(kind, [sends] { return sends->IsChecked(); });
    EnableWhile(format, [sends] { return sends->IsChecked(); });
    EnableWhile(port, goesTo(CT_Interface));
    EnableWhile(device, goesTo(CT_DeviceByName));
    SetFunctionKey(GUI::FK4, Text(K_ATH_DEVCE), this);
  }
  void OnF4Pressed() override { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_INTERFACES); }
};

class ConfigAdvancedControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigAdvancedControllerC(AppConfigModelC* config) : AppConfigControllerC(ATH_APP_ID) {
    if (!Open(config, Text(T_ATH_CFG_TITLE))) return;
    GetTabbedDialog()->AddPage(std::make_unique<CirclesPageC>(*config), Text(TT_ATH_CFG_CIRCLES));
    GetTabbedDialog()->AddPage(std::make_unique<RoundingPageC>(*config), Text(TT_ATH_CFG_ROUNDING));
    GetTabbedDialog()->AddPage(std::make_unique<RecordPageC>(*config), Text(TT_ATH_CFG_RECORD));
  }
};

class ConfigStandardControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigStandardControllerC(AppConfigModelC* config) : AppConfigControllerC(ATH_APP_ID) {
    if (!Open(config, Text(T_ATH_CFG_TITLE))) return;
    const auto openAdvanced = [this, config] {
      QTN_ASSERT(Run(CID_ConfigAdvancedCtrl, [config] { return std::make_unique<ConfigAdvancedControllerC>(config); }));
    };
    GetTabbedDialog()->AddPage(std::make_unique<LogPageC>(*config, openAdvanced), HostText(HOST_Log));
  }
  void OnActiveControllerClosed(int id, int result) override {
    AppConfigControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
  }
};
}

std::unique_ptr<GUI::ControllerC> CreateConfigController(AppConfigModelC* config) {
  return std::make_unique<ConfigStandardControllerC>(config);
}
}
