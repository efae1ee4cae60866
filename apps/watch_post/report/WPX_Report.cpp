#include "report/WPX_Report.h"

#include <numeric>

#include "WPX_Texts.h"
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "brannlib/run/GUIEx_SleepTimer.h"
#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Filters.h"
#include "report/WPX_QvbToXml.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
namespace {
constexpr int ANGLE_DECIMALS = 11;

void WritePlace(IO::XmlStreamWriterC& xml, const GMPEx::Point& place) {
  xml.WriteAttribute("e", place.x).WriteAttribute("n", place.y).WriteAttribute("h", place.z);
}

std::vector<size_t> CountUp(size_t count) {
  std::vector<size_t> numbers(count);
  std::iota(numbers.begin(), numbers.end(), 0);
  return numbers;
}
}

struct Report::StepsC : GUIEx::ProgressManager {
  using ProgressManager::ProgressManager;
};

Report::Report(ResultsT results) : m_results(std::move(results)) {}

TickedS Report::GetTicked(const ResultsModel& results) const {
  return m_ticked ? *m_ticked
                  : TickedS{CountUp(results.GetPositionResults().size()), CountUp(results.GetSegmentResults().size())};
}

uint64_t Report::CalculateSize() const {
  uint64_t size = 512550;
  for (const auto& results : m_results) {
    const uint64_t cycles = results->GetCycles().size(), segments = results->GetSegmentResults().size();
    size += cycles * results->GetPositionResults().size() * 445;
    if (segments) size += (cycles * 55 + 100) * segments + 160;
  }
  return size;
}

// What was asked for. Where that is open, from the first cycle, or to the last one.
TimeRange Report::GetPeriod() const {
  constexpr double open = std::numeric_limits<double>::max();
  TimeRange period{open, 0};
  for (const auto& results : m_results) {
    if (results->GetCycles().empty()) continue;
    const TimeRange& wanted = results->GetDateTimeRange();
    period.Start = std::min(period.Start, wanted.Start > 0 ? wanted.Start : results->GetCycles().front().Start);
    period.End = std::max(period.End, wanted.End < open ? wanted.End : results->GetCycles().back().End);
  }
  return period;
}

bool Report::Write(const StringC& path, GUIEx::ProgressI* progress) {
  m_error.Empty();
  const UTLEx::ScopedTimer timer("The report");
  try {
    StepsC steps(progress);
    uint64_t count = 0;
    for (const auto& results : m_results) count += results->GetCycles().size() * results->GetPositionResults().size();
    steps.SetMaximum(count * 3 / 2 + 1);
    IO::XmlStreamWriterC xml(path);
    if (!WriteAll(xml, steps)) return false;  // without its end the file never takes its place
    xml.Close();
    return true;
  } catch (const ODM::DbErrorC& error) {
    m_error = error.GetText();
  } catch (const IO::IOException& error) {
    m_error = error.Message;
  }
  UTLEx::ThisAppC::Log().Write(LOG::Error, "Report: %s", m_error);
  return false;
}

bool Report::WriteAll(IO::XmlStreamWriterC& xml, StepsC& steps) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) throw IO::IOException(L"Report", Text(M_WPX_UNHANDLING_ERROR));
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(WPX_APP_ID, version));
  QvbToXml records(*job, xml, m_withMeasurements);
  xml.WriteHeader().StartElement("WatchPost");
  xml.WriteAttribute("xmlns", "urn:WatchPost-2.00").WriteAttribute("xmlVersion", "2.00");
  xml.WriteAttribute("appVersion", version.GetText(0));
  records.WriteJobInfo();
  xml.EndElement();
  records.WriteUnitConfig();
  xml.EndElement();
  for (const auto& results : m_results) WriteSet(xml, records, *results);
  for (const auto& results : m_results)
    if (!WriteResults(xml, records, *results, steps)) return false;
  UsePeriod(records, *job);
  using SectionT = void (QvbToXml::*)();
  std::vector<SectionT> sections{&QvbToXml::WriteApplicationsUsed, &QvbToXml::WriteTechnicalPointsUsed,
                                 &QvbToXml::WriteInstrumentSetupsUsed, &QvbToXml::WritePointResultsUsed};
  if (m_withMeasurements)
    sections.insert(sections.end(), {&QvbToXml::WriteTpsMeasurementsUsed, &QvbToXml::WriteTpsCorrectionsUsed});
  sections.insert(sections.end(), {&QvbToXml::WriteInstrumentsInfo, &QvbToXml::WriteTpsCalibrations});
  for (const SectionT section : sections) {
    (records.*section)();
    xml.EndElement();
    if (steps.GetProgress() && steps.GetProgress()->IsAborted()) return false;
  }
  return true;
}

void Report::WriteSet(IO::XmlStreamWriterC& xml, QvbToXml& records, const ResultsModel& results) const {
  const MonitoringSet& set = *results.GetSet();
  records.UseApplication(set.Record);
  xml.StartElement("MonitoringSet").WriteAttribute("appId", set.Record.GetUniqueId());
  switch (results.GetReferencePoint()) {
    case ResultsModel::RM_Design:
      xml.WriteAttribute("referencePoint", "Design");
      break;
    case ResultsModel::RM_StartTimeRange:
      xml.WriteAttribute("referencePoint", "FirstInRange");
      break;
    case ResultsModel::RM_SetDefined:
      xml.WriteAttribute("hoursToReference", FormatDaysAsHours(TimeRangeToDays(set.TolRefTime)));
  }
  xml.StartElement("SetPnts");
  for (const PositionPtr& position : set.Positions) {
    records.UsePointResult(position->Record);
    xml.StartElement("SetPt").WriteAttribute("ptResId", position->Record.GetUniqueId());
    WritePlace(xml, position->Design);
    xml.EndElement();
  }
  xml.EndElement();
  if (set.Segments.Creation != SegmentDefinition::SC_None) {
    xml.StartElement("SetSegments");
    for (const SegmentPtr& segment : set.Segments.Segments) {
      if (!segment->Enabled) continue;
      xml.StartElement("SetSegment").WriteAttribute("name", segment->GetName());
      xml.WriteAttribute("ptResIdA", segment->A->Record.GetUniqueId());
      xml.WriteAttribute("ptResIdB", segment->B->Record.GetUniqueId());
      xml.WriteAttribute("length", segment->GetLength()).EndElement();
    }
    xml.EndElement();
  }
  xml.EndElement();
}

bool Report::WriteResults(IO::XmlStreamWriterC& xml, QvbToXml& records, const ResultsModel& results,
                          StepsC& steps) const {
  const MonitoringSet& set = *results.GetSet();
  const TickedS ticked = GetTicked(results);
  const TimeRange period = GetPeriod();
  xml.StartElement("MonitoringResults").WriteAttribute("setName", set.Name);
  xml.WriteAttribute("appId", set.Record.GetUniqueId());
  xml.WriteAttribute("startTime", GUIEx::TimeToIsoString(period.Start));
  xml.WriteAttribute("endTime", GUIEx::TimeToIsoString(period.End));
  xml.WriteAttribute("setCount", results.GetCycles().size());

  for (const size_t i : ticked.Segments) {
    const SegmentResults& segment = results.GetSegmentResults()[i];
    const auto& lengths = segment.StaLength;
    xml.StartElement("Segment").WriteAttribute("name", segment.Design->GetName());
    xml.WriteAttribute("setCount", lengths.Count);
    if (lengths.Count > 0) {
      xml.WriteAttribute("lengthMin", lengths.Min).WriteAttribute("lengthMax", lengths.Max);
      xml.WriteAttribute("lengthAvg", lengths.Avg).WriteAttribute("lengthSigma", lengths.Std);
      xml.WriteAttribute("refLength", segment.NullRefLength);
    }
    xml.StartElement("DataSet");
    for (const SegmentMeasure& m : segment.Measures) {
      xml.StartElement("S").WriteAttribute("ptIdA", int(m.MeasId1)).WriteAttribute("ptIdB", int(m.MeasId2));
      xml.WriteAttribute("length", m.Length);
      if (m.RefId1 != ODM::NULL_ID && m.RefId2 != ODM::NULL_ID) {
        records.UsePoint(m.RefId1);
        records.UsePoint(m.RefId2);
        xml.WriteAttribute("refPtIdA", m.RefId1).WriteAttribute("refPtIdB", m.RefId2);
        xml.WriteAttribute("refLength", m.RefLength);
      } else if (m.IsInPlan) {
        xml.WriteAttribute("refLength", m.RefLength);  // that of the set may be along the slope
      }
      xml.EndElement();
    }
    xml.EndElement().EndElement();
  }

  for (const size_t i : ticked.Positions) {
    const PositionResults& position = results.GetPositionResults()[i];
    const auto& coordinates = position.StaCoord;
    xml.StartElement("MonPt").WriteAttribute("ptResId", position.Design->Record.GetUniqueId());
    xml.WriteAttribute("name", position.Design->Name).WriteAttribute("setCount", coordinates.Count);
    for (const auto& [name, place] : {std::pair("Mean", &coordinates.Avg),
                                      {"Std", &coordinates.Std},
                                      {"Min", &coordinates.Min},
                                      {"Max", &coordinates.Max}}) {
      xml.StartElement(name);
      WritePlace(xml, *place);
      xml.EndElement();
    }
    if (!std::isnan(position.VirtualLine.Along)) {
      xml.StartElement("DisplAlg").WriteAttribute("along", position.VirtualLine.Along);
      xml.WriteAttribute("offset", position.VirtualLine.Across).EndElement();
    }
    xml.StartElement("DataSet");
    for (const Measurement& m : results.GetMeasurements(*position.Design)) {
      if (!steps.Increment()) return false;
      const PositionResults single = results.Calculate(position.Design, m);
      const GMPEx::Point moved = PositionCalculator::Displacements(single);
      const PositionRelativeData vector = PositionCalculator::DisplacementsExtended(single);
      records.UsePoint(m.PointId);
      xml.StartElement("M").WriteAttribute("ptId", int(m.PointId));
      const Measurement* reference = results.FindReferenceMeasurement(*position.Design, m);
      const uint32_t referenceId = reference ? reference->PointId : position.Design->Point.GetUniqueId();
      records.UsePoint(referenceId);
      xml.WriteAttribute("refPtId", referenceId);
      if (!std::isnan(single.VirtualLine.Along))
        xml.WriteAttribute("along", single.VirtualLine.Along).WriteAttribute("offset", single.VirtualLine.Across);
      xml.WriteAttribute("incX", moved.x).WriteAttribute("incY", moved.y).WriteAttribute("incZ", moved.z);
      xml.WriteAttribute("vecL2D", vector.Length2D).WriteAttribute("vecL3D", vector.Length3D);
      xml.WriteAttribute("vecAz", vector.Azimuth, ANGLE_DECIMALS);
      xml.WriteAttribute("vecVt", vector.Elevation, ANGLE_DECIMALS).EndElement();
    }
    xml.EndElement().EndElement();
  }
  xml.EndElement();
  return true;
}

// All that was stored in the period, and the last point before it.
void Report::UsePeriod(QvbToXml& records, ODM::DbDatabaseC& job) const {
  const TimeRange period = GetPeriod();
  const ODM::DbTechnicalPointSortCriterionC newestFirst(true, 2);
  const auto use = [&](double from, double to, bool all) {
    ODM::DbTechPointTimeRangeFilterC inTime(from, to);
    const ODM::DbTechnicalPointFilterListC filters{&inTime};
    ODM::DbTechnicalPointIteratorC it;
    ODM::DbTechnicalPointExtentC(job).Select(it, &filters, &newestFirst);
    for (bool more = it.First(); more; more = all && it.Next()) records.UsePoint(it.GetCurrent().GetUniqueId());
  };
  use(period.Start, period.End, true);
  use(0, std::nextafter(period.Start, 0), false);
}

Report::ResultsT CalculateAllSets(GUIEx::ProgressI* progress, ResultsModel::ReferencePoint reference) {
  Report::ResultsT all;
  const auto model = MakePtr<MonitoringModel>();
  for (const auto& record : model->GetRecords()) {
    if (model->LoadFromApplication(record) != PositionSetModel::E_Ok) continue;
    auto results = std::make_shared<ResultsModel>(model->GetMonitoringSet());
    results->SetReferencePoint(reference);
    const auto error = results->CalculateAll(progress);
    if (error == ResultsModel::E_Aborted) return {};
    if (error == ResultsModel::E_Ok) all.push_back(std::move(results));
  }
  return all;
}
}
