#include "sets/WPX_SetDefaults.h"

#include "WPX_Texts.h"
#include "base/Archive.h"

namespace WPX {
namespace {
enum ArchiveKeyT { KEY_Monitoring = 5, KEY_Resection = 6 };
constexpr unsigned VERSION_Monitoring = 4, VERSION_Resection = 3;

// Calls the function for each value, in the order of the archive.
template <class F>
void VisitMonitoring(MonitoringSet& set, F&& f) {
  TPI::MeasConfigC& config = set.MeasConfig;
  int visibility = config.GetATRVisibility(), mode = config.GetEDMMode(), kind = config.GetEDMKind(),
      atr = config.GetATRMode(), count = config.GetAvgNumber();
  f(set.Blunder), f(set.BackupOn), f(set.AsSolid), f(visibility), f(set.MeasErrorTimeout), f(mode), f(kind);
  f(set.PositToLast), f(set.ShowMeasErrors), f(set.StoreMeasPoint), f(set.UseBlunder), f(set.UseTwoFaces);
  f(set.SleepOn), f(set.SleepSeconds), f(set.AlignmentAz), f(atr), f(set.AtrFovReduct), f(count);
  f(set.Segments.Creation), f(set.Segments.Prefix);
  config.SetEDMKind(kind);
  config.SetEDMMode(mode);
  config.SetATRMode(atr);
  config.SetATRVisibility(visibility);
  config.SetAvgNumber(count);
}

template <class F>
void VisitResection(ResectionSet& set, F&& f) {
  f(set.Method), f(set.UseTwoFaces), f(set.ScheduleMethod), f(set.SchStart), f(set.SchRecurrenceCfg), f(set.CQ_On);
  f(set.MinReflectors), f(set.ShowResults), f(set.TolHeight), f(set.TolOri), f(set.TolPos), f(set.CalcScale);
}

bool Open(CPI::ConfigSetArchiveC& archive, unsigned version) {
  unsigned long stored = 0;
  return archive.Open() && archive.GetVersionNumber(&stored) && stored >= version;
}
}

MonitoringSet LoadMonitoringSetConfig() {
  MonitoringSet set;
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, KEY_Monitoring);
  if (Open(archive, VERSION_Monitoring)) VisitMonitoring(set, [&](auto& value) { archive.Read(value); });
  if (set.Segments.Creation == SegmentDefinition::SC_Selected) set.Segments.Creation = SegmentDefinition::SC_None;
  return set;
}

bool StoreMonitoringSetConfig(const MonitoringSet& set) {
  MonitoringSet values = set;
  values.AsSolid = set.AsSolid && set.PositToLast;
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, KEY_Monitoring);
  archive.SetVersionNumber(VERSION_Monitoring);
  VisitMonitoring(values, [&](const auto& value) { archive.Write(value); });
  return QTN_ASSERT(archive.Store());
}

ResectionSet LoadResectionSetConfig(JobPlaceT* job) {
  ResectionSet set;
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, KEY_Resection);
  if (!Open(archive, VERSION_Resection)) return set;
  VisitResection(set, [&](auto& value) { archive.Read(value); });
  if (job) archive.Read(job->Device) && archive.Read(job->Name);
  return set;
}

bool StoreResectionSetConfig(const ResectionSet& set) {
  ResectionSet values = set;
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, KEY_Resection);
  archive.SetVersionNumber(VERSION_Resection);
  VisitResection(values, [&](const auto& value) { archive.Write(value); });
  const auto* system = ABL::AppSystemInfoC::Instance();
  const auto* job = system->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  archive.Write(unsigned(system->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob)));
  archive.Write(job ? StringC::FromUtf8(job->GetDatabaseName()) : StringC());
  return QTN_ASSERT(archive.Store());
}
}
