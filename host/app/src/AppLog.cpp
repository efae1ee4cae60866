#include <fstream>

#include "ABL_Texts.h"
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "app/Controls.h"
#include "base/Clock.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/TestHost.h"
#include "base/Xsl.h"
#include "geometry/Cvt.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/SimpleCtrls.h"
#include "gui/ValueText.h"
#include "job/Application.h"
#include "job/JobXml.h"
#include "job/Measurement.h"
#include "job/Points.h"

namespace ABL {
namespace {
constexpr int XML_WRITTEN = 8001;
constexpr const char* BACKSIGHT_ID = "BacksightId";  // of a setup whose backsight is no point of the job

std::string RealText(const ODM::DbVariantC& value) {
  const bool isLength = value.GetUnit() == ODM::DbVariantC::U_Length;
  if (!isLength && value.GetUnit() != ODM::DbVariantC::U_Angle) return StrFormatA("%.6f", value.GetReal());
  using LineT = GUI::ComboLineCtrlC;
  return GUI::Value2String(value.GetReal(), isLength ? LineT::IC_Distance : LineT::IC_Angle, true).ToUtf8();
}
std::string FieldText(const ODM::DbVariantC& value) {
  using VariantT = ODM::DbVariantC;
  switch (value.GetValueType()) {
    case VariantT::VT_None:
      return {};
    case VariantT::VT_Float:
    case VariantT::VT_Real:
      return RealText(value);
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

void Add(std::string& text, unsigned caption, const StringC& value) {
  text += HostText(caption).ToUtf8() + ": " + value.ToUtf8() + "\n";
}
StringC Length(double value) { return GUI::Value2String(value, GUI::ComboLineCtrlC::IC_Distance, true); }
void AddPlace(std::string& text, SDI::PositionC place) {
  if (!CVT::TryToLocalGrid(place, place)) return;  // satellites have measured it, and the job has no grid
  Add(text, HOST_Easting, Length(place.GetOrd2()));
  Add(text, HOST_Northing, Length(place.GetOrd1()));
  if (place.GetNumOfDimensions() == 3) Add(text, HOST_Height, Length(place.GetOrd3()));
}

bool IsSetup(const ODM::DbApplicationRefC& record) {
  constexpr uint32_t firstSetup = 10071, lastSetup = 10080;  // kinds of records
  return record->GetApplType() >= firstSetup && record->GetApplType() <= lastSetup;
}

// Station, instrument height, and the direction that orients it.
std::string SetupText(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& record) {
  const auto setup = record->GetInstrumentSetup();
  if (!setup.IsValid()) return {};
  std::string text;
  const SDI::TPSSetupDataC& station = setup->GetSetupData();
  Add(text, HOST_StationId, station.GetStationId());
  AddPlace(text, station.GetStationPosition());
  Add(text, HOST_InstrumentHeight, Length(station.GetInstrumentHeight()));
  const auto backsight = setup->GetBacksightPoint();
  ODM::DbVariantC named;
  if (backsight.IsValid())
    Add(text, HOST_BacksightId, backsight->GetPointId());
  else if (record->GetResults() && record->GetResults()->GetField(BACKSIGHT_ID, named))
    Add(text, HOST_BacksightId, named.GetString());
  else
    return text;
  const ODM::SortC<ODM::DbTPSMeasurementC> newest(true, 0);
  for (const auto& measurement : ODM::ExtentC<ODM::DbTPSMeasurementC>(job).Select(nullptr, &newest)) {
    if (!(measurement->GetApplication() == record)) continue;
    const double azimuth = measurement->GetMeasData().GetAzimuth();
    Add(text, HOST_Azimuth, GUI::Value2String(azimuth, GUI::ComboLineCtrlC::IC_Azimuth, true));
    break;
  }
  return text;
}

// Until when the log tells of this run of an app.
double& GetToldUntil(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& record) {
  static auto& told = *new std::map<std::pair<std::string, uint32_t>, double>;
  static const bool reset = (BSS::TestHostC::AtReset([] { told.clear(); }), true);
  (void)reset;
  return told[{job.GetInfo().GetDatabaseName(), record->GetUniqueId()}];
}

std::string PointsText(const ODM::DbApplicationRefC& record, double after) {
  std::string text;
  for (const auto& point : record->GetTechnicalPoints().Select()) {
    const SDI::PositionC position = point->GetPosition();
    const bool hasPlace =
        position.GetNumOfDimensions() >= 2 && position.GetCoordinateClass() != SDI::PositionC::CC_Null;
    if (!hasPlace || point->GetTime() <= after) continue;
    Add(text, HOST_PointId, point->GetPointId());
    AddPlace(text, position);
  }
  return text;
}

std::string PlainText(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& record) {
  const double now = BSS::ClockC::Instance().Now();
  std::string text = record->GetName().ToUtf8() + "\n" + GUI::Date2String(now, true).ToUtf8() + " " +
                     GUI::Time2String(now).ToUtf8() + "\n" + job.GetJob()->GetName().ToUtf8() + "\n" +
                     (IsSetup(record) ? SetupText(job, record) : PointsText(record, GetToldUntil(job, record)));
  const ODM::DbGenericResultC* results = record->GetResults();
  std::string name;
  ODM::DbVariantC value;
  for (bool more = results && results->First(name, value); more; more = results->Next(name, value)) {
    if (name != BACKSIGHT_ID) text += name + ": " + FieldText(value) + "\n";
  }
  return text + "\n";
}

// What the stylesheet of the user makes of the job; nothing when one of the steps fails.
std::optional<std::string> StyledText(ODM::DbDatabaseC& job, const StringC& format) {
  StringC styles, temp, error;
  const auto device = AppSystemInfoC::GetDefaultDevice();
  auto* sensor = CPI::SensorC::GetInstance();
  if (!sensor->GetPath(device, CPI::ftStylesheets, styles) || !sensor->GetPath(device, CPI::ftTemp, temp)) return {};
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

bool Append(const AppConfigModelC& config, ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& record) {
  StringC folder, file = config.GetLogFile();
  file.ReplaceInvalidFileChars();
  const auto device = AppSystemInfoC::Instance()->GetJobDevice(AppSystemInfoC::JM_MeasJob);
  if (record.IsValid()) job = record->GetDatabase();  // the user may have chosen another one since
  if (!job || !record.IsValid() || file.IsEmpty() ||
      !CPI::SensorC::GetInstance()->GetPath(device ? device : AppSystemInfoC::GetDefaultDevice(), CPI::ftUserAscii,
                                            folder)) {
    return false;
  }
  try {
    const auto text =
        config.GetLogFormat().IsEmpty() ? PlainText(*job, record) : StyledText(*job, config.GetLogFormat());
    std::ofstream log((folder + file).ToPath(), std::ios::app | std::ios::binary);
    if (!text || !log || !log.write(text->data(), std::streamsize(text->size())).flush()) return false;
    GetToldUntil(*job, record) = BSS::ClockC::Instance().Now();
    return true;
  } catch (const ODM::DbErrorC& error) {
    LOG::ChannelC::Get("Jobs").Write(LOG::Error, "The log cannot be written: %s", error.what());
    return false;
  }
}
}

namespace {
// A log that is to be written needs a name: it is too late for one when the app is left.
class LogFileLineC final : public GUI::ComboLineCtrlC {
 public:
  explicit LogFileLineC(const GUI::CheckBoxCtrlC& write) : ComboLineCtrlC(IC_String), m_write(write) {}
  ResultT ValidateInput(bool silent) override {
    SetEmptyAllowed(!m_write.IsChecked());
    return ComboLineCtrlC::ValidateInput(silent);
  }

 private:
  const GUI::CheckBoxCtrlC& m_write;
};
}

AppConfigLogPageC::AppConfigLogPageC(AppConfigModelC* config) : m_config(config) {
  auto write = std::make_unique<GUI::CheckBoxCtrlC>();
  write->SetText(Text(TXT_WriteLog));
  m_write = AddCtrl(std::move(write));
  auto file = std::make_unique<LogFileLineC>(*m_write);
  file->SetCaption(HostText(HOST_FileName));
  file->SetEmptyAllowed(true);
  file->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  m_file = AddCtrl(std::move(file));
  auto format = std::make_unique<FileComboLineCtrlC>();
  format->SetFolder(AppSystemInfoC::GetDefaultDevice(), CPI::ftStylesheets);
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
  if (!config.GetWriteLog() || Append(config, job, record)) return true;
  GUI::ShowInfo(Text(TXT_LogNotWritten));
  return false;
}
}
