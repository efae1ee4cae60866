#include "RTK_Config.h"

#include "RTK_Texts.h"
#include "app/SettingsPage.h"

namespace RTK {
namespace {
using ConfigT = ReportConfigModelC;

// What the report says of people and equipment.
class GeneralPageC : public ABL::SettingsPageC {
 public:
  explicit GeneralPageC(ConfigT& config) {
    auto* antenna = Add(P_RTK_ANTENNA, config, &ConfigT::GetAntenna, &ConfigT::SetAntenna);
    auto* serial = Add(P_RTK_ANTENNA_SERIAL, config, &ConfigT::GetAntennaSerial, &ConfigT::SetAntennaSerial);
    auto* user = Add(P_RTK_USER, config, &ConfigT::GetUser, &ConfigT::SetUser);
    auto* surveyor = Add(P_RTK_SURVEYOR, config, &ConfigT::GetSurveyor, &ConfigT::SetSurveyor);
    Add(P_RTK_OBS_INTERVAL, config, &ConfigT::GetObsInterval, &ConfigT::SetObsInterval);
    QTN_ASSERT(Group(antenna, serial));
    QTN_ASSERT(Group(user, surveyor));
  }

 private:
  GUI::ComboLineCtrlC* Add(TextTokenT caption, ConfigT& config, StringC (ConfigT::*get)() const,
                           void (ConfigT::*set)(const StringC&)) {
    return AddText(
        Text(caption), ConfigT::MAX_TEXT_SIZE, [&config, get] { return (config.*get)(); },
        [&config, set](const StringC& text) { (config.*set)(text); });
  }
};

// One of them is always ticked.
class FormatsPageC : public ABL::SettingsPageC {
 public:
  explicit FormatsPageC(ConfigT& config) {
    m_ascii = Add(P_RTK_ASCII, config, ConfigT::F_Ascii);
    m_html = Add(P_RTK_HTML, config, ConfigT::F_Html);
  }

 private:
  GUI::CheckBoxCtrlC* Add(TextTokenT text, ConfigT& config, ConfigT::FormatT format) {
    auto* box = AddCheck(
        Text(text), [&config, format] { return (config.GetFormats() & format) != 0; },
        [&config, format](bool isOn) {
          const int others = config.GetFormats() & ~format;
          config.SetFormats(uint16_t(isOn ? others | format : others));
        });
    m_ticked.Attach(box->GetSubject());
    return box;
  }
  void OnTicked(int event, int) {
    if (event == GUI::CE_Toggled && !m_ascii->IsChecked() && !m_html->IsChecked()) m_ascii->SetChecked(true);
  }
  GUI::CheckBoxCtrlC *m_ascii = nullptr, *m_html = nullptr;
  OBS::ObserverC m_ticked{this, &FormatsPageC::OnTicked};
};
}

ReportConfigControllerC::ReportConfigControllerC(ConfigT* config) : BaseConfigControllerC(config) {
  QTN_ASSERT(AddConfigPage(1, std::make_unique<GeneralPageC>(*config), Text(TT_RTK_CFG_GENERAL)));
  QTN_ASSERT(AddConfigPage(2, std::make_unique<FormatsPageC>(*config), Text(TT_RTK_CFG_FORMATS)));
}
}
