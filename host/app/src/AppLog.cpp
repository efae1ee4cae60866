#include <fstream>

#include "ABL_Texts.h"
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "app/Controls.h"
#include "base/Clock.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/Xsl.h"
#include "gui/Progress.h"
#include "gui/SimpleCtrls.h"
#include "gui/ValueText.h"
#include "job/Application.h"
#include "job/JobXml.h"
#include "job/Measurement.h"
#include "job/Points.h"

namespace ABL {
namespace {
constexpr int DATA_FOLDER = 1, STYLE_FOLDER = 4, TEMP_FOLDER = 9;
constexpr int XML_WRITTEN = 8001;

std::string FieldText(const ODM::DbVariantC& value) {
  using VariantT = ODM::DbVariantC;
  switch (value.GetValueType()) {
    case VariantT::VT_None:
      return {};
    case VariantT::VT_Float:
    case VariantT::VT_Real:
      return StrFormatA("%.6f", value.GetReal());
    case VariantT::VT_WString:
      return value.GetString().ToUtf8();
    case VariantT::VT_ASCIIString:
      return value.GetASCIIString();
    case VariantT::VT_Boolean:
      return value.GetBoolean() ? "yes" : "no";
    case VariantT::VT_TechPointRef: {
      const auto point = value.GetTechPointRef();
      return point.IsValid() ? point->GetPointId().ToUtf8() : std::string();
    }
    default:
      return std::to_string(value.GetLong());
  }
}

// Station, instrument height, and the direction that orients it.
std::string SetupText(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& record) {
  constexpr uint32_t firstSetup = 10071, lastSetup = 10080;  // kinds of records
  const auto setup = record->GetInstrumentSetup();
  if (record->GetApplType() < firstSetup || record->GetApplType() > lastSetup || !setup.IsValid()) return {};
  std::string text;
  const auto add = [&](unsigned caption, const StringC& value) {
    text += HostText(caption).ToUtf8() + ": " + value.ToUtf8() + "\n";
  };
  const auto length = [](double value) { return GUI::Value2String(value, GUI::ComboLineCtrlC::IC_Distance, true); };
  const SDI::TPSSetupDataC& station = setup->GetSetupData();
  const SDI::PositionC& position = station.GetStationPosition();
  add(HOST_StationId, station.GetStationId());
  add(HOST_Easting, length(position.GetOrd2()));
  add(HOST_Northing, length(position.GetOrd1()));
  if (position.GetNumOfDimensions() == 3) add(HOST_Height, length(position.GetOrd3()));
  add(HOST_InstrumentHeight, length(station.GetInstrumentHeight()));
  if (const auto backsight = setup->GetBacksightPoint(); backsight.IsValid())
    add(HOST_BacksightId, backsight->GetPointId());
  const ODM::SortC<ODM::DbTPSMeasurementC> newest(true, 0);
  for (const auto& measurement : ODM::ExtentC<ODM::DbTPSMeasurementC>(job).Select(nullptr, &newest)) {
    if (!(measurement->GetApplication() == record)) continue;
    const double azimuth = measurement->GetMeasData().GetAzimuth();
    add(HOST_Azimuth, GUI::Value2String(azimuth, GUI::ComboLineCtrlC::IC_Azimuth, true));
    break;
  }
  return text;
}

std::string PlainText(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& record) {
  const double now = BSS::ClockC::Instance().Now();
  std::string text = record->GetName().ToUtf8() + "\n" + GUI::Date2String(now, true).ToUtf8() + " " +
                     GUI::Time2String(now).ToUtf8() + "\n" + job.GetJob()->GetName().ToUtf8() + "\n" +
                     SetupText(job, record);
  const ODM::DbGenericResultC* results = record->GetResults();
  std::string name;
  ODM::DbVariantC value;
  for (bool more = results && results->First(name, value); more; more = results->Next(name, value)) {
    text += name + ": " + FieldText(value) + "\n";
  }
  return text + "\n";
}

// What the stylesheet of the user makes of the job; nothing when one of the steps fails.
std::optional<std::string> StyledText(ODM::DbDatabaseC& job, const StringC& format) {
  StringC styles, temp, error;
  const auto device = AppSystemInfoC::GetDefaultDevice();
  auto* sensor = CPI::SensorC::GetInstance();
  if (!sensor->GetPath(device, STYLE_FOLDER, styles) || !sensor->GetPath(device, TEMP_FOLDER, temp)) return {};
  StringC stylesheetName = format;
  stylesheetName.ReplaceInvalidFileChars();
  const auto xml = (temp + StringC(L"log.xml")).ToPath(), out = (temp + StringC(L"log.txt")).ToPath();
  std::optional<std::string> text;
  QVB::Qvb2XmlConfigC config;
  config.database = &job;
  config.file = xml;
  if (QVB::WriteJobXml(config) == XML_WRITTEN) {
    const auto document = XML::DomC::Load(StringC::FromPath(xml), error);
    const auto stylesheet = XML::DomC::Load(styles + stylesheetName, error);
    if (document && stylesheet &&
        document->Transform(*stylesheet, StringC::FromPath(out), error, GUI::AskUserToGoOn())) {
      std::ostringstream content;
      content << std::ifstream(out, std::ios::binary).rdbuf();
      text = content.str();
    }
  }
  if (!text) LOG::ChannelC::Get("Jobs").Write(LOG::Error, "%s cannot format the log: %s", format, error);
  std::error_code ignored;
  std::filesystem::remove(xml, ignored);
  std::filesystem::remove(out, ignored);
  return text;
}
}

AppConfigLogPageC::AppConfigLogPageC(AppConfigModelC* config) : m_config(config) {
  auto write = std::make_unique<GUI::CheckBoxCtrlC>();
  write->SetText(Text(TXT_WriteLog));
  m_write = AddCtrl(std::move(write));
  auto file = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String);
  file->SetCaption(HostText(HOST_FileName));
  file->SetEmptyAllowed(true);
  file->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  m_file = AddCtrl(std::move(file));
  auto format = std::make_unique<FileComboLineCtrlC>();
  format->SetFolder(AppSystemInfoC::GetDefaultDevice(), STYLE_FOLDER);
  format->SetPattern(L"*.xsl");
  format->SetCaption(Text(TXT_LogFormat));
  format->SetEmptyAllowed(true);
  m_format = AddCtrl(std::move(format));
  RefreshControls();
}
void AppConfigLogPageC::RefreshControls() {
  if (!m_config) return;
  m_write->SetChecked(m_config->GetWriteLog() != 0);
  m_file->GetStringInputCtrl()->SetString(m_config->GetLogFile());
  auto* format = m_format->GetComboBoxDynInputCtrl();
  if (!format->SetSelectedStr(m_config->GetLogFormat())) format->SetNoneSelected(true);
}
void AppConfigLogPageC::UpdateData() {
  if (!m_config) return;
  m_config->SetWriteLog(m_write->IsChecked());
  m_config->SetLogFile(m_file->GetStringInputCtrl()->GetString());
  const auto* format = m_format->GetComboBoxDynInputCtrl();
  m_config->SetLogFormat(format->IsNoneSelected() ? StringC() : format->GetSelectedStr());
}

bool AppLogWriterC::Write(const AppConfigModelC& config, ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& record) {
  if (!config.GetWriteLog()) return true;
  StringC folder, file = config.GetLogFile();
  file.ReplaceInvalidFileChars();
  const auto device = AppSystemInfoC::Instance()->GetJobDevice(AppSystemInfoC::JM_MeasJob);
  if (!job || !record.IsValid() || file.IsEmpty() ||
      !CPI::SensorC::GetInstance()->GetPath(device ? device : AppSystemInfoC::GetDefaultDevice(), DATA_FOLDER,
                                            folder)) {
    return false;
  }
  try {
    const auto text =
        config.GetLogFormat().IsEmpty() ? PlainText(*job, record) : StyledText(*job, config.GetLogFormat());
    std::ofstream log((folder + file).ToPath(), std::ios::app | std::ios::binary);
    return text && log && log.write(text->data(), std::streamsize(text->size())).flush();
  } catch (const ODM::DbErrorC& error) {
    LOG::ChannelC::Get("Jobs").Write(LOG::Error, "The log cannot be written: %s", error.what());
    return false;
  }
}
}
