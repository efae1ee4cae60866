#include "RTK_Config.h"

#include "RTK_Texts.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"

namespace RTK {
namespace {
using ConfigT = AsgConfigModelC;
enum PageT { DID_General = 1, DID_Formats };

struct TextLineT {
  TextTokenT caption;
  StringC (ConfigT::*get)() const;
  void (ConfigT::*set)(const StringC&);
};
constexpr TextLineT c_TextLines[] = {  // in the order of the stored record; the line's id is its place from 1
    {P_RTK_ANTENNA, &ConfigT::GetAntenna, &ConfigT::SetAntenna},
    {P_RTK_ANTENNA_SERIAL, &ConfigT::GetAntennaSerial, &ConfigT::SetAntennaSerial},
    {P_RTK_USER, &ConfigT::GetUser, &ConfigT::SetUser},
    {P_RTK_SURVEYOR, &ConfigT::GetSurveyor, &ConfigT::SetSurveyor},
    {P_RTK_OBS_INTERVAL, &ConfigT::GetObsInterval, &ConfigT::SetObsInterval}};

constexpr std::pair<ConfigT::FormatT, TextTokenT> c_Formats[] = {{ConfigT::F_Ascii, P_RTK_ASCII},
                                                                 {ConfigT::F_Html, P_RTK_HTML}};
}

// ---------------------------------------------------------------- controller

AsgConfigControllerC::AsgConfigControllerC(GUI::ControllerC* parent, ConfigT* config)
    : BaseConfigControllerC(parent, config) {
  SetTitle(Text(JM_RTK_APP_NAME));
  QTN_ASSERT(AddConfigPage(DID_General, std::make_unique<GeneralDlgC>(*config), Text(TT_RTK_CFG_GENERAL)));
  QTN_ASSERT(AddConfigPage(DID_Formats, std::make_unique<FormatsDlgC>(*config), Text(TT_RTK_CFG_FORMATS)));
  EnsureLoaded();
}

ConfigT& AsgConfigControllerC::GetConfig() const { return dynamic_cast<ConfigT&>(*GetModel()); }

void AsgConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  BaseConfigControllerC::UpdateModel(key, archive);
  ConfigT& config = GetConfig();
  if (!archive || int(key) != config.GetArchiveKey()) return;
  StringC text;
  for (const TextLineT& line : c_TextLines) {
    if (archive->Read(text)) (config.*line.set)(text);
  }
  uint16_t formats = 0, device = 0, folder = 0;
  if (archive->Read(formats) && formats != 0) config.SetFormats(formats);
  if (archive->Read(device)) config.SetExportDevice(ABL::AppSystemInfoC::eDevicesT(device));
  if (archive->Read(folder)) config.SetOutputFolderType(EXP::Export2DeviceDirectoryT(folder));
}

void AsgConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  BaseConfigControllerC::ReadModel(key, archive);
  const ConfigT& config = GetConfig();
  if (!archive || int(key) != config.GetArchiveKey()) return;
  for (const TextLineT& line : c_TextLines) archive->Write((config.*line.get)());
  archive->Write(config.GetFormats());
  archive->Write(uint16_t(config.GetExportDevice()));
  archive->Write(uint16_t(config.GetOutputFolderType()));
}

// ---------------------------------------------------------------- pages

void GeneralDlgC::OnInitDialog() {
  int id = 0;
  for (const TextLineT& text : c_TextLines) {
    auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
    line->SetId(++id);
    line->SetCaption(Text(text.caption));
    line->SetEmptyAllowed(true);
    QTN_ASSERT(line->GetStringInputCtrl()->SetCharsCountMax(ConfigT::MAX_TEXT_SIZE));
  }
  QTN_ASSERT(Group(1, 2));
  QTN_ASSERT(Group(3, 4));
  StandardDialogC::OnInitDialog();
}

void GeneralDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  int id = 0;
  for (const TextLineT& text : c_TextLines)
    GetCtrlAs<GUI::ComboLineCtrlC>(++id)->GetStringInputCtrl()->SetString((m_config.*text.get)());
}

void GeneralDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  int id = 0;
  for (const TextLineT& text : c_TextLines)
    (m_config.*text.set)(GetCtrlAs<GUI::ComboLineCtrlC>(++id)->GetStringInputCtrl()->GetString());
}

void FormatsDlgC::OnInitDialog() {
  for (const auto& [format, caption] : c_Formats) {
    auto* box = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    box->SetId(format);
    box->SetText(Text(caption));
    m_ticked.Attach(box->GetSubject());
  }
  StandardDialogC::OnInitDialog();
}

void FormatsDlgC::RefreshControls() {
  StandardDialogC::RefreshControls();
  for (const auto& [format, caption] : c_Formats)
    GetCtrlAs<GUI::CheckBoxCtrlC>(format)->SetChecked(m_config.GetFormats() & format);
}

uint16_t FormatsDlgC::GetTicked() const {
  unsigned formats = 0;
  for (const auto& [format, caption] : c_Formats) {
    if (GetCtrlAs<GUI::CheckBoxCtrlC>(format)->IsChecked()) formats |= format;
  }
  return uint16_t(formats);
}

void FormatsDlgC::UpdateData() {
  StandardDialogC::UpdateData();
  m_config.SetFormats(GetTicked());
}

void FormatsDlgC::OnTicked(int event, int) {
  if (event == GUI::CE_Toggled && GetTicked() == 0) GetCtrlAs<GUI::CheckBoxCtrlC>(ConfigT::F_Ascii)->SetChecked(true);
}
}
