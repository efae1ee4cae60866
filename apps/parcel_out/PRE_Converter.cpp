#include "PRE_Converter.h"

#include "PRE_Texts.h"
#include "PRE_Walks.h"
#include "app/AppSystemInfo.h"
#include "app/GivenPoints.h"
#include "base/Clock.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "export/content/EXP_CommonFunctions.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Transaction.h"
#include "job/Values.h"

namespace PRE {
namespace {
using PositionT = SDI::PositionC;
const unsigned WITHOUT_POSITION = PositionT::ClassToMask(PositionT::CC_Null);
}

ParcelConverterC::ParcelConverterC(EXP::BaseConfigC& run, ParcelConfigModelC& config)
    : BaseConverterC(run), m_config(config) {}

void ParcelConverterC::Reset() {
  BaseConverterC::Reset();
  m_writer = nullptr;
  m_wanted.clear();
  m_written.clear();
  m_leftOut.clear();
  m_renamed.clear();
  m_names.clear();
  m_setup.reset();
  m_stations.clear();
  m_setupStations.clear();
  m_station = nullptr;
  m_userReference.reset();
  m_baselines.clear();
  m_levelling.clear();
  m_isReferenceMissing = false;
}

StringC ParcelConverterC::GetClosingText() {
  constexpr int mostShown = 5;
  StringC names;
  int count = 0;
  for (const auto& [name, inFile] : m_renamed)
    if (++count <= mostShown) names += name + L" = " + inFile + L"\n";
  if (count > mostShown) names += L"...\n";
  const StringC renamed = names.IsEmpty() ? names : Text(M_PRE_RENAMED, names);
  return renamed + Text(M_PRE_IMPORT_COMPLETE, m_roExportConfig.GetDataInfo().GetPoints(), int(m_leftOut.size()));
}

// ---------------------------------------------------------------- the run

EXP::ResultT ParcelConverterC::CountElements() {
  const auto isOn = [this](int item) { return m_roExportConfig.IsExportItemOn(item); };
  unsigned count = 0;
  if (isOn(EXP::E_EXP_Points)) count += GnssFilterC().Count(GetJob());
  if (isOn(EXP::E_EXP_TpsMeasurements)) count += ODM::DbTPSMeasurementExtentC(GetJob()).Count();
  if (isOn(EXP::E_EXP_GpsMeasurements)) count += HiddenPointFilterC().Count(GetJob());
  m_roExportConfig.GetDataInfo().SetMaxElements(count);
  return EXP::RC_Ok;
}

EXP::ResultT ParcelConverterC::ExportData() {
  ParcelWriterC writer(NewFile());
  m_writer = &writer;
  const EXP::ResultT result = BaseConverterC::ExportData();
  m_writer = nullptr;
  if (result != EXP::RC_Ok) writer.Close();  // it goes with the run
  return result;
}

EXP::ResultT ParcelConverterC::WriteHeader() {
  m_writer->WriteSurveyHeader(m_config.GetSurveyInfo(), m_config.GetJobInfo(), BSS::ClockC::Instance().Now());
  if (!ReadPointFilter()) return EXP::RC_Database;
  CollectReferenceStations();
  CollectSetupStations();
  return m_config.UserReference.GetId().IsEmpty() ? EXP::RC_Ok : WriteUserReference();
}

bool ParcelConverterC::WriteFooter() {
  for (const LevellingT& line : m_levelling) m_writer->WriteLevelling(line.reference, line.hidden, line.reading);
  m_writer->Close();
  CollectLeftOut();
  for (const StringC& name : m_leftOut) UTLEx::ThisAppC::Log().Write(LOG::Detail, "Left out: %s", name);
  return true;
}

// ---------------------------------------------------------------- points

// A measurement counts, too, when an average or a control point hides it in the list, and when a direction alone gave
// the point no position.
bool ParcelConverterC::ReadPointFilter() {
  ABL::DMPointFilterSettingC filter = *m_config.GetPointFilterSetting();
  filter.SetPointMode(ABL::PM_All);
  filter.SetClassMask(filter.GetClassMask() | int(WITHOUT_POSITION));
  ABL::PointListIteratorC points(nullptr, filter);
  if (!points.SetDatabase(&GetJob())) return false;
  for (bool more = points.GetItemCount() > 0; more; more = points.Advance())
    m_wanted.insert(points.GetPointRef().GetUniqueId());
  return true;
}

bool ParcelConverterC::IsWanted(const PointRefT& point) const {
  return !point.IsNull() && m_wanted.contains(point.GetUniqueId());
}

void ParcelConverterC::Count(const PointRefT& point, bool isWritten) {
  if (!isWritten) return Skip();
  m_written.insert(point->GetPointId());
  m_roExportConfig.GetDataInfo().AddPoint();
}

void ParcelConverterC::Skip() { m_roExportConfig.GetDataInfo().AddUnknown(); }

// Points of the survey whose name stands nowhere in the file: found in a way that it has no record for, or hidden by a
// filter that the user may have forgotten. Control points and reference stations are there to be used, not to be
// written.
void ParcelConverterC::CollectLeftOut() {
  constexpr unsigned OF_SURVEY = PositionT::CCF_All & ~(PositionT::CCF_Control | PositionT::CCF_Reference);
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointCoordinateClassFilterC ofSurvey(OF_SURVEY | WITHOUT_POSITION);
  const ODM::DbTechnicalPointFilterListC filter{&present, &ofSurvey};
  for (const auto& point : ODM::DbTechnicalPointExtentC(GetJob()).Select(&filter)) {
    const StringC name = point.IsNull() ? StringC() : point->GetPointId();
    if (!name.IsEmpty() && !m_written.contains(name)) m_leftOut.insert(name);
  }
}

// Some letters have no room in the file, and the instrument may have stood at two places that have one id.
StringC ParcelConverterC::GetName(const StringC& id, const PositionT& position, bool isStation) {
  PositionT place;
  double limit = 0, heightLimit = 0;
  CVT::TryToLocalGrid(position, place);
  ABL::AppSystemInfoC::Instance()->GetAverageLimits(limit, heightLimit);
  const auto distance = [&](const auto& name) { return MAT::GetPlanDistance(name.second, place); };
  auto& names = m_names[id];
  const auto nearest = std::ranges::min_element(names, {}, distance);
  if (nearest != names.end() && !(isStation && distance(*nearest) > limit)) return nearest->first;

  std::wstring letters = id.str();
  for (wchar_t& letter : letters)
    if (StringC(std::wstring(1, letter)).ToAscii() == "?") letter = L'?';
  const StringC inFile = ABL::FindFreeId(letters, [&](const StringC& name) {
    if (name == id) return !names.empty();
    return GetJob().FindPoint(name).IsValid() ||
           std::ranges::any_of(m_renamed, [&](const auto& other) { return other.second == name; });
  });
  if (inFile != id) m_renamed.emplace(id, inFile);
  return names.emplace_back(inFile, place).first;
}

StringC ParcelConverterC::GetCodeInfo(const PointRefT& point) const {
  const int info = m_config.GetAdditionalCodeInfo();
  if (info == CI_None) return {};
  const QVB::CodeT code = QVB::ReadCode(point);
  return info == CI_Name ? code.name : code.description;
}

// ---------------------------------------------------------------- total station

EXP::ResultT ParcelConverterC::ExportTpsMeasurements() {
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  for (const auto& measurement : ODM::DbTPSMeasurementExtentC(GetJob()).Select()) {
    if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
    const bool isWanted = !measurement.IsNull() && IsWanted(*measurement);
    if (const PointRefT target = isWanted ? ODMEx::GetSightedPoint(*measurement) : PointRefT(); !target.IsNull())
      Count(target, WriteStation(measurement->GetInstrumentSetup()) && WriteMeasurement(*measurement, target));
    else
      Skip();
  }
  return EXP::RC_Ok;
}

// The sights that orient a station are always there, whatever the filter says of their targets: a station may have no
// others, as at the end of a traverse. Those of a levelling line connect nothing in plan.
bool ParcelConverterC::IsWanted(const ODM::DbTPSMeasurementC& measurement) const {
  const ODM::DbTPSInstrumentSetupRefC setup = measurement.GetInstrumentSetup();
  if (!setup.IsNull() && EXP::CommonFunctionsC::IsLevelStation(setup->GetStationPoint())) return false;
  const PointRefT point = measurement.GetResultTechPoint();
  if (IsWanted(point)) return true;
  const bool isDeleted = !point.IsNull() && (point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted);
  return !isDeleted && measurement.GetMeasKind() == ODMEx::MK_Orientation;
}

// A record for the station stands before the first of its measurements, and again when the instrument has moved, stands
// higher or counts its directions from elsewhere. A measurement without a setup, or from a station without a name, has
// no place in the file: nobody could say where it was made.
bool ParcelConverterC::WriteStation(const ODM::DbTPSInstrumentSetupRefC& setup) {
  if (setup.IsNull()) return false;
  const PointRefT point = setup->GetStationPoint();
  const SDI::TPSSetupDataC& data = setup->GetSetupData();
  const StringC name = point.IsNull() ? data.GetStationId() : point->GetPointId();
  if (name.IsEmpty()) return false;
  const std::tuple station(point.IsNull() ? setup.GetUniqueId() : point.GetUniqueId(), data.GetInstrumentHeight(),
                           data.GetHzOrientationCorr());
  if (std::exchange(m_setup, station) == station) return true;
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "Station %s", name);
  m_writer->WriteTpsStation(point.IsNull() ? ParcelWriterC::PointT{GetName(name, {}), {}} : GetPoint(point),
                            data.GetInstrumentHeight());
  m_written.insert(name);
  return true;
}

bool ParcelConverterC::WriteMeasurement(const ODM::DbTPSMeasurementC& measurement, const PointRefT& target) {
  m_writer->WriteTpsObservation(GetPoint(target), measurement.GetMeasData());
  if (const PointRefT point = measurement.GetResultTechPoint(); !point.IsNull()) m_written.insert(point->GetPointId());
  return true;
}
}
