#include "report/WPX_Sending.h"

#include "WPX_Texts.h"
#include "app/AppSystemInfo.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "brannlib/files/IO_StyleSheet.h"
#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_Space.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"
#include "measure/WPX_MeasurementEngine.h"
#include "model/WPX_ReportChoice.h"
#include "report/WPX_Report.h"
#include "results/WPX_ActivityLog.h"
#include "schedule/WPX_TransferTimes.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
namespace {
using M = AppModel;
constexpr uint64_t RESERVE = 100 << 20;  // stays free for the measurements

struct StampS {
  int year, month, day, hour, minute;
  double second;
  explicit StampS(double local) { ZETA::MjdToCalendar(local, year, month, day, hour, minute, second); }
};

StringC GetJobName() {
  const auto* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  return IO::Path::NormalizeFileName(job ? job->GetJobName() : StringC());
}

StringC GetStylesheetPath(const StringC& name) {
  return IO::Path::Combine(IO::Utils::GetFolderPath(ABL::AppSystemInfoC::eLocalMemory, IO::F_Stylesheets),
                           IO::Path::GetFileName(name));
}

bool Fail(const std::string& service, const StringC& why) {
  UTLEx::ThisAppC::Log().Write(LOG::Error, "Report for %s: %s", service, why);
  ActivityLog::Write(service, UR_Failed, why);
  return false;
}

// The file that goes out. Empty: it could not be made, and the error tells why.
StringC WriteReportFile(const M& model, const Report::ResultsT& results, const StringC& sheet, const wchar_t* ending,
                        StringC& error, GUIEx::ProgressI* progress = nullptr) {
  const StringC folder = ActivityLog::GetFolder(), xml = IO::Path::Combine(folder, MakeExportFileName(L"xml"));
  Report report(results);
  report.SetExportTpsObs(model.IsExportingReadings());
  if (!UTLEx::CmdCheckFreeSpace(xml, RESERVE + report.CalculateSize() * 5 / 2, false).Execute()) {
    error = HostText(HOST_DeviceNearlyFull, long(RESERVE >> 10));
    return {};
  }
  IO::StyleSheetInfo info;
  const StringC sheetPath = GetStylesheetPath(sheet);
  error = IO::ReadStyleSheetInfo(sheetPath, info);
  if (!error.IsEmpty()) return {};
  if (!report.Write(xml, progress)) {
    error = report.GetError();
    return {};
  }
  const StringC extension = info.fileExt.IsEmpty() ? StringC(L"xml") : IO::Path::NormalizeFileName(info.fileExt);
  const StringC out = IO::Path::Combine(
      folder, sheet == SHEET_Vigil ? MakeTextFileName()
                                   : IO::Path::GetFileNameWithoutExtension(xml) + ending + L"." + extension);
  const StringC work = out + L"~";
  error = IO::TransformXml(xml, sheetPath, work);
  IO::File::Delete(xml);
  if (error.IsEmpty() && IO::File::Move(work, out)) return out;
  IO::File::Delete(work);
  if (error.IsEmpty()) error = Text(M_WPX_EXCEPTION_IO);
  return {};
}

std::shared_ptr<ResultsModel> GetUnsentResults(const M& model, const TransferS& last) {
  auto results = std::make_shared<ResultsModel>(model.GetMonitoringSet());
  if (last.LastCycle)
    results->SetLastCycleBefore(last.LastCycle);
  else
    results->SetDateTimeRange({last.Time, std::numeric_limits<double>::max()});
  return results;
}

// The columns themselves, without a stylesheet. Empty: the error tells why.
StringC WriteColumns(const std::function<void(const StringC& path)>& write, StringC& error) {
  const StringC file = IO::Path::Combine(ActivityLog::GetFolder(), MakeTextFileName());
  try {
    write(file);
    return file;
  } catch (const IO::IOException& failure) {
    error = failure.Message;
    return {};
  }
}

StringC WriteAlarmPage(const M& model, uint32_t cycleId, StringC& error) try {
  auto results = std::make_shared<ResultsModel>(model.GetMonitoringSet());
  results->SetLastCycleBefore(cycleId - 1);
  if (results->CalculateAll() == ResultsModel::E_Ok)
    return WriteReportFile(model, {results}, ReportChoiceS::Parse(model.GetText(M::MI_MailAlertReportStr)).Sheet, L"_W",
                           error);
  error = Text(M_WPX_UNHANDLING_ERROR);
  return {};
} catch (const ODM::DbErrorC& failure) {
  error = failure.GetText();
  return {};
}

// One mail for a cycle in which something moved too far. It leaves even when its page cannot be made.
bool SendAlarm(M& model, const CycleResultS& cycle) {
  StringC error, file;
  if (cycle.CycleId != ODM::NULL_ID) {
    file = WriteAlarmPage(model, cycle.CycleId, error);
    if (file.IsEmpty()) Fail(SERVICE_Mail, error);
  }
  if (file.IsEmpty())
    file =
        WriteColumns([&](const StringC& path) { WriteAlarmTextFile(path, *model.GetMonitoringSet(), cycle); }, error);
  if (file.IsEmpty()) return Fail(SERVICE_Mail, error);
  return model.GetUploader().Enqueue({.Service = SERVICE_Mail,
                                      .File = file,
                                      .Metadata = {{"Subject", Text(L_WPX_S2M_MAIL_SUBJECT_TOLERANCE)}},
                                      .IsAlarm = true}) ||
         Fail(SERVICE_Mail, Text(M_WPX_EXCEPTION_IO));
}

// Nothing that fails here may end the run.
bool Try(const std::string& service, const std::function<bool()>& send) {
  try {
    return send();
  } catch (const std::exception& error) {
    return Fail(service, StringC(error.what()));
  }
}
}

void TellMissingSheets(const M& model) {
  constexpr int message = 9996;
  for (const auto& [service, item] :
       {std::pair(SERVICE_Mail, M::MI_MailReportStr1), {SERVICE_Strongbox, M::MI_StrongboxReportStr}}) {
    const StringC sheet = ReportChoiceS::Parse(model.GetText(item)).Sheet;
    if (model.GetSendRate(service) != M::SR_Never && !IO::File::Exists(GetStylesheetPath(sheet)))
      GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, message, Text(M_SHEET_MISSING, sheet));
  }
}

// ---- Names

StringC MakeExportFileName(const StringC& extension) {
  const StampS t(BSS::ClockC::Instance().Now());
  return StringC::Formatted(L"%04d%02d%02d_%02d%02d%02d%02d_%s.%s", t.year, t.month, t.day, t.hour, t.minute,
                            int(t.second), int(t.second * 100) % 100, GetJobName(), extension);
}

StringC MakeTextFileName() {
  const StampS t(BSS::ClockC::Instance().Now());
  return StringC::Formatted(L"%04d%02d%02d_%02d%02d%02d_%s.txt", t.year, t.month, t.day, t.hour, t.minute,
                            int(t.second), GetJobName());
}

std::map<std::string, StringC> GetVigilMetadata() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  std::map<std::string, StringC> metadata{{"JobDateTime", GUIEx::TimeToIsoString(BSS::ClockC::Instance().Now())}};
  if (job) {
    metadata["Job"] = job->GetInfo().GetJobName();
    metadata["Creator"] = job->GetJob()->GetCreator();
  }
  return metadata;
}

// ---- Sending

namespace {
// What the sets have measured since that were watched before this one: no report fell due for it.
Report::ResultsT GetUnsentOfOthers(const MonitoringSet& own, const TransferS& last,
                                   ResultsModel::ReferencePoint reference) {
  Report::ResultsT others;
  const auto sets = MakePtr<MonitoringModel>();
  for (const auto& record : sets->GetRecords()) {
    if (record == own.Record || sets->LoadFromApplication(record) != PositionSetModel::E_Ok) continue;
    auto results = std::make_shared<ResultsModel>(sets->GetMonitoringSet());
    results->SetLastCycleBefore(last.LastCycle);
    results->SetDateTimeRange({last.Time, std::numeric_limits<double>::max()});
    results->SetReferencePoint(reference);
    if (results->CalculateAll() == ResultsModel::E_Ok) others.push_back(std::move(results));
  }
  return others;
}

bool Send(M& model, const std::string& service, const std::shared_ptr<ResultsModel>& results,
          Report::ResultsT all = {}) {
  const ResultsModel::ErrorT failure = results->CalculateAll();
  if (failure == ResultsModel::E_Ok)
    all.insert(all.begin(), results);
  else if (failure != ResultsModel::E_NoMeasures)
    return Fail(service, Text(M_WPX_UNHANDLING_ERROR));
  if (all.empty()) return true;

  StringC sheet = SHEET_Vigil;
  Upload upload{.Service = service, .File = {}, .Metadata = {}};
  if (service == SERVICE_Vigil) {
    upload.Metadata = GetVigilMetadata();
  } else {
    const bool isMail = service == SERVICE_Mail;
    sheet = ReportChoiceS::Parse(model.GetText(isMail ? M::MI_MailReportStr1 : M::MI_StrongboxReportStr)).Sheet;
    if (isMail) upload.Metadata["Subject"] = Text(L_WPX_S2M_MAIL_SUBJECT);
  }
  StringC error;
  upload.File = service == SERVICE_Vigil && model.GetSendRate(service) == M::SR_Cycle
                    ? WriteColumns([&](const StringC& path) { WriteVigilTextFile(path, *results); }, error)
                    : WriteReportFile(model, all, sheet, service == SERVICE_Mail ? L"_R1" : L"", error);
  if (upload.File.IsEmpty()) return Fail(service, error);
  if (!model.GetUploader().Enqueue(upload)) return Fail(service, Text(M_WPX_EXCEPTION_IO));
  // Only now: what did not get into the outbox comes with the next report.
  if (all.front()->GetCycles().back().Application.IsNull()) return true;
  uint32_t last = 0;
  for (const auto& sent : all) last = std::max(last, sent->GetCycles().back().Application.GetUniqueId());
  return SetLastTransfer(service, {BSS::ClockC::Instance().Now(), last});
}

// Puts into the outbox what a service has not got yet. False: it failed, and the next time covers this one too.
bool SendResults(M& model, const std::string& service) {
  const auto set = model.GetMonitoringSet();
  if (!set) return false;
  const TransferS last = GetLastTransfer(service);
  const bool fellDue = model.GetSendRate(service) == M::SR_Scheduled;
  const auto reference = service == SERVICE_Vigil ? REFERENCE_Vigil : ResultsModel::RM_SetDefined;
  const auto results = GetUnsentResults(model, last);
  results->SetReferencePoint(reference);
  return Send(model, service, results, fellDue ? GetUnsentOfOthers(*set, last, reference) : Report::ResultsT());
}
}

bool SendResultsCmd::Execute(const ScheduleEvent& event) {
  SendResults(m_model, event.Id);
  return true;
}

bool SendAfterCycle(M& model, const CycleResultS& cycle, const MeasurementsReader& past) {
  const bool isAlarmSent =
      cycle.Alarms.empty() || !model.IsMailingAlarms() || Try(SERVICE_Mail, [&] { return SendAlarm(model, cycle); });
  const auto send = [&](const char* service) {
    if (model.GetMonitoringSet()->StoreMeasPoint) return SendResults(model, service);
    const auto results = std::make_shared<ResultsModel>(model.GetMonitoringSet());
    results->SetLastCycleOf(past);
    return Send(model, service, results);
  };
  for (const char* service : {SERVICE_Vigil, SERVICE_Mail, SERVICE_Strongbox})
    if (model.GetSendRate(service) == M::SR_Cycle) Try(service, [&] { return send(service); });
  return isAlarmSent;
}

StringC WriteVigilImportFile(const M& model, StringC& error, GUIEx::ProgressI* progress) {
  const Report::ResultsT results = CalculateAllSets(progress, REFERENCE_Vigil);
  error = results.empty() ? Text(M_WPX_NO_POINTS_TO_UPLOAD) : StringC();
  if (results.empty()) return {};
  const StringC file = WriteReportFile(model, results, SHEET_Vigil, L"", error, progress);
  const StringC amongData = IO::Path::Combine(IO::Utils::GetFolderPath(ABL::AppSystemInfoC::eLocalMemory, IO::F_Data),
                                              IO::Path::GetFileName(file));
  return !file.IsEmpty() && IO::File::Move(file, amongData) ? amongData : file;
}

// ---- The text for the server

namespace {
// Names may hold what separates the columns; the job keeps them.
StringC ToColumn(StringC name) {
  name.Replace(L",", L"_");
  name.Replace(L"*", L"_");
  return name;
}

StringC ToStamp(double local) {
  StringC stamp = GUIEx::TimeToIsoString(local).Left(19);
  stamp.Replace(L"T", L" ");
  return stamp;
}

void WriteTextFile(const StringC& path, const MonitoringSet& set, const std::vector<PlaceInCycle>& places,
                   const std::vector<StringC>& heading) {
  const bool hasAzimuth = std::ranges::any_of(
      places, [&](const PlaceInCycle& place) { return !std::isnan(set.GetAlignment(*place.Prism)); });
  IO::StreamWriterC file(path);
  file.Create();
  const auto write = [&](const StringC& line) { file.WriteString(line).WriteNewLine(); };
  for (const StringC& line : heading) write(line);
  const auto fill = [](wchar_t c, size_t count) { return StringC(std::wstring(count, c)); };
  const auto writeRow = [&](const StringC& name, const GMPEx::Point& place, double time, double azimuth) {
    // As the sheet for the server writes it.
    const StringC height = std::isnan(place.z) ? StringC(L"NaN") : StringC::Formatted(L"%.4f", place.z);
    StringC row =
        StringC::Formatted(L"%-16s,%15.4f,%15.4f,%12s,%31s", ToColumn(name), place.x, place.y, height, ToStamp(time));
    constexpr int gon = 1;
    if (hasAzimuth)
      row += StringC::Formatted(
          L",%17s", std::isnan(azimuth) ? StringC() : StringC::Formatted(L"%.4f", ZETA::ConvertAngle(azimuth, 0, gon)));
    write(row);
  };
  const size_t width = hasAzimuth ? 111 : 94;
  const StringC columns =
      L"ID                       Easting        Northing       Height  Date/Time [yyyy-MM-dd HH:mm:ss]";
  write(fill(L'=', width));
  write(fill(L' ', hasAzimuth ? 28 : 23) + L"Linear units in metres, angular units in gons.");
  write(fill(L'=', width));
  write(hasAzimuth ? columns + L"  Defined azimuth" : columns);
  write(hasAzimuth ? StringC(L"--                       -------        --------       ------  "
                             L"-------------------------------  ---------------")
                   : fill(L'-', width));

  TPI::InstrumentSetupC station;
  station.Get();
  if (const StringC id = station.GetStationId(); !id.IsEmpty()) {
    const int count = id.Find(L'#');  // the number of an automatic setup
    writeRow(count > 0 ? id.Left(count) : id, GMPEx::Point(station.GetStationPosition()), station.GetTime(),
             GMP::NaN());
  }
  for (const auto& [prism, measured] : places)
    writeRow(prism->Name, measured.Place, measured.Time, set.GetAlignment(*prism));
  file.Close();
}
}

void WriteVigilTextFile(const StringC& path, const ResultsModel& results) {
  std::vector<PlaceInCycle> places;
  for (const PositionResults& position : results.GetPositionResults())
    for (const Measurement& m : results.GetMeasurements(*position.Design)) places.push_back({position.Design, m});
  WriteTextFile(path, *results.GetSet(), places, {});
}

void WriteAlarmTextFile(const StringC& path, const MonitoringSet& set, const CycleResultS& cycle) {
  std::vector<StringC> heading{Text(M_WPX_TOLERANCES_EXCEEDED)};
  heading.insert(heading.end(), cycle.Alarms.begin(), cycle.Alarms.end());
  heading.emplace_back();
  WriteTextFile(path, set, cycle.Places, heading);
}
}
