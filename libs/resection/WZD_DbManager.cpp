#include "app/AppConfig.h"
#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/JobHelper.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "job/NewPoint.h"
#include "job/SightedPoint.h"
#include "job/Transaction.h"
#include "measure/Backsight.h"
#include "measure/Setup.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WZD {
namespace {
using PositionT = SDI::PositionC;
using VariantT = ODM::DbVariantC;
template <class... Values>
void LogStep(const char* format, Values... values) {
  UTLEx::ThisAppC::Log().Write(LOG::Info, format, values...);
}
constexpr double HALF_SECOND = 0.5 / 86400;

StringC FreeName(ODM::DbDatabaseC& job, const StringC& name) {
  constexpr int longest = ODM::DbAbstractPointC::MAX_POINT_ID_SIZE, kept = 13;
  StringC free = name;
  for (unsigned n = 1; job.FindPoint(free).IsValid(); ++n) {
    const StringC end(StrFormatA("_%x", n));
    free = name.Left(std::min(kept, longest - end.GetLength())) + end;
  }
  return free;
}

// A measured position shows under a name that has nothing better: that of its control point. A measured one would have
// it in the mean on which the station rests.
StringC NameMeasured(ODM::DbDatabaseC& job, const StringC& name, const ODM::DbTechnicalPointRefC& source) {
  if (source.IsValid())
    return source->GetCoordinateClass() < PositionT::CC_Averaged ? source->GetPointId() : FreeName(job, name);
  const ODM::DbAbstractPointRefC point = job.FindPoint(name);
  if (point.IsNull()) return name;
  for (const auto& record : point->GetTechnicalPoints().Select())  // sights of this station, or of others
    if (record->GetCoordinateClass() != PositionT::CC_Null &&
        (!ODM::IsOfFreeStation(record) || record->GetCoordinateClass() < PositionT::CC_Measured))
      return FreeName(job, name);
  return name;
}

ODM::DbCodeDescriptorRefC FindOrCreateCode(ODM::DbDatabaseC& job, const StringC& name) {
  ODM::DbCodeKindFilterC ofPoints(ODM::DbCodeDescriptorC::POINT_CODES);
  const ODM::DbCodeDescriptorFilterListC filter{&ofPoints};
  for (const auto& code : ODM::DbCodeDescriptorExtentC(job).Select(&filter))
    if (code->GetName() == name) return code;
  const auto code = job.Create<ODM::DbCodeDescriptorC>();
  code->SetName(name);
  code->SetCodeKind(ODM::DbCodeDescriptorC::CK_Point);
  return code;
}

int CodeOf(unsigned usage) {
  switch (usage) {
    case U_Both:
      return 1;
    case U_Position:
    case U_HzOnly:
    case U_DistOnly:
      return 2;
    case U_Height:
      return 4;
    default:
      return 3;
  }
}
}

DbManager::DbManager(ResectionResultsModel* model, const RecordS& record)
    : m_model(model), m_resection(model->GetResection()), m_record(record) {}
DbManager::~DbManager() = default;
ODM::DbAbstractPointRefC DbManager::GetNamedPoint(size_t target) const {
  const PointsS& points = m_points[target];
  return (points.source.IsValid() ? points.source : points.computed)->GetAbstractPoint();
}
void DbManager::CompleteTargetPoint(size_t, SDI::PositionC&, double&) {}
void DbManager::OnStored(const ODM::DbApplicationRefC&, const ODM::DbTPSInstrumentSetupRefC&) {}

bool DbManager::Store() {
  m_error.reset();
  const ABL::JobHelperRefC holder;
  m_job = holder.GetDatabase();
  ODM::DbTransactionC transaction(m_job);
  try {
    if (!m_job) throw ODM::DbErrorC(ODM::DbErrorC::EC_Closed, "There is no measuring job");
    const ODM::DbAccessBracketC bracket(*m_job);
    ABL::TellWhatStays([&] {
      transaction.Begin();
      Write();
      transaction.Commit();
    });
  } catch (const ODM::DbErrorC& error) {
    m_error = error;
  } catch (const std::exception& error) {
    m_error.emplace(ODM::DbErrorC::EC_Aborted, error.what());
  }
  if (m_error) {
    transaction.HandleError(*m_error);
    UTLEx::ThisAppC::Log().Write(LOG::Error, "The station is not stored: %d - %.240s", m_error->GetErrorCode(),
                                 m_error->what());
    return false;
  }
  for (size_t i = 0; i < m_points.size(); ++i) {
    m_resection->Targets()->Get(i)->SetTechPointSource(m_points[i].source);
    m_resection->Targets()->Get(i)->SetTechPointComputed(m_points[i].computed);
    m_resection->Targets()->Get(i)->GetImages().Clear();
  }
  m_model->GetSetupImages().Clear();  // they have their station now
  m_model->GetUnlinkedImages().Clear();
  return true;
}

void DbManager::Write() {
  const size_t count = m_resection->Targets()->Count();
  if (count == 0) throw ODM::DbErrorC(ODM::DbErrorC::EC_NotFound, "The station has no targets");
  m_now = BSS::ClockC::Instance().Now();
  m_points.assign(count, {});
  m_copied = m_moved = 0;
  if (TBL::STP::CurrentRecordsC::GetCalibration().IsValid())
    LogStep("Updated instrument and calibration in current meas job");
  CreateApplication();
  CreateStation();
  const auto inForce = TBL::STP::CurrentRecordsC::GetCorrection();
  m_corrections.clear();
  if (const auto corrections = m_model->GetNewCorrections())
    CreateCorrection(*corrections);
  else
    m_corrections.push_back(inForce);
  for (size_t i = 0; i < count; ++i) {
    CreatePoints(i);
    CreateMeasurement(i);
    CreatePointResult(i);
  }
  LogStep("Target source points created: %d modified: %d.", m_copied, m_moved);
  LogStep("Targets points created.");
  LogStep("TPS measurements created.");
  StoreResults();
  TBL::STP::NoteCoordinates(m_setup);
  for (size_t i = 0; i < count; ++i) LinkImages(m_resection->Targets()->Get(i)->GetImages(), m_points[i].computed);
  LinkImages(m_model->GetSetupImages(), m_setup->GetStationPoint());
  LinkImages(m_model->GetUnlinkedImages(), {});
  OnStored(m_application, m_setup);
}

void DbManager::CreateApplication() {
  SDI::VersionC version;
  ABL::AppConfigModelC::ReadAppVersion(int(m_record.appId), version);
  const bool helmert = m_resection->Results()->IsHelmert();
  ODM::DbApplicationC application(m_record.name, ODM::DbApplicationC::AK_TPS,
                                  helmert ? ODM::DbApplicationC::AT_Helmert : ODM::DbApplicationC::AT_FreeStation,
                                  version.GetNumber());
  double first = m_now;
  for (size_t i = 0; i < m_points.size(); ++i)
    if (const double time = m_resection->Targets()->Get(i)->GetMeasurement().GetTime(); time > 0)
      first = std::min(first, time);
  application.SetTime(first - HALF_SECOND);
  application.SetModificationTime(m_now);
  m_application = m_job->Add(application);
  m_application->SetInstrument(TBL::STP::CurrentRecordsC::GetInstrument());
  LogStep("Application created.");
}

ODM::DbTechnicalPointRefC DbManager::CreatePoint(const StringC& id, const SDI::PositionC& position, double time) {
  if (id.IsEmpty()) throw ODM::DbErrorC(ODM::DbErrorC::EC_Constraint, "A point has no name");
  const auto point = ODM::CreateTechnicalPoint(*m_job, id, position, time);
  point->SetApplication(m_application);
  return point;
}

void DbManager::CreateStation() {
  TPI::InstrumentSetupC& setup = m_resection->GetSetupComputed();
  setup.SetStationId(FreeName(*m_job, setup.GetStationId()));
  setup.SetTime(m_now);
  const auto station = CreatePoint(setup.GetStationId(), setup.GetStationPosition(), m_now);
  if (const StringC code = m_model->GetPointCode(); !code.IsEmpty())
    m_job->Add(ODM::DbCodeInstanceC(FindOrCreateCode(*m_job, code)))->SetOwner(station);
  LogStep(" Station point %S created.", setup.GetStationId());

  m_setup = m_job->Create<ODM::DbTPSInstrumentSetupC>();
  m_setup->SetSetupData(setup);
  m_setup->SetTime(m_now);
  m_setup->SetStationPoint(station);
  m_setup->SetInstrument(TBL::STP::CurrentRecordsC::GetInstrument());
  m_application->SetInstrumentSetup(m_setup);
  LogStep("Instrument Setup created.");
}

// Null: the user has deleted it.
ODM::DbTechnicalPointRefC DbManager::TakeKnownPoint(const ResectionTarget& target) {
  const ODM::DbTechnicalPointRefC source = target.GetTechPointSource();
  if (source.IsValid() && source->GetDatabase() == m_job) return source;
  if (target.IsKnownPointDeleted()) return {};

  const int from = m_resection->Results()->IsHelmert() ? PositionT::CSRC_Helmert : PositionT::CSRC_Resection;
  ABL::GivenPointS given{{}, target.GetName(), target.GetControlPoint(), m_application};
  if (source.IsValid()) given.giver = source->GetDatabase()->GetInfo().GetJobName(), given.id = source->GetPointId();
  given.place.SetCoordinateSubClass(PositionT::CSC_TPS);
  given.place.SetInstrumentGroup(PositionT::IG_TPS);
  given.place.SetCoordinateSourcePos(from);
  given.place.SetCoordinateSourceHgt(from);
  TBL::STP::SetupHelperC::TakeOwnHeight(given.id, given.place);  // on which the station rests
  const auto known = ABL::PutGiven(*m_job, given);
  if (!(known->GetApplication() == m_application)) return known;  // as it was
  known->SetTime(m_now);
  ++(known.GetUniqueId() > m_application.GetUniqueId() ? m_copied : m_moved);
  return known;
}

void DbManager::LinkImages(const DbImageCollection& images, const ODM::DbTechnicalPointRefC& owner) {
  for (const ODM::DbImgImageRefC& image : images.GetAll()) {
    if (!image.IsValid() || image->GetDatabase() != m_job) continue;
    image->SetInstrumentSetup(m_setup);
    image->SetHzDirection(m_model->GetNewDirection(image->GetHzDirection()));
    if (owner.IsNull()) continue;
    const auto link = m_job->Create<ODM::DbImgImageInstanceC>();
    link->SetImage(image);
    link->SetOwner(owner);
  }
}

SDI::QualityC DbManager::Turn(SDI::QualityC quality) const {
  const double turn = m_resection->GetOrientationCorrection(), s = std::sin(turn), c = std::cos(turn);
  const auto [nn, ne, nh, ee, eh, hh] = quality.GetCovariance();
  quality.SetCovariance({c * c * nn - 2 * s * c * ne + s * s * ee, s * c * (nn - ee) + (c * c - s * s) * ne,
                         c * nh - s * eh, s * s * nn + 2 * s * c * ne + c * c * ee, s * nh + c * eh, hh},
                        quality.GetValidFlags());
  return quality;
}

void DbManager::CreatePoints(size_t i) {
  const auto target = m_resection->Targets()->Get(i);
  PointsS& points = m_points[i];
  points.source = TakeKnownPoint(*target);

  const TPI::InstrumentSetupC& setup = m_resection->GetSetupComputed();
  PositionT position;
  const MAT::ResultT result = MAT::PolarPoint(position, setup.GetStationPosition(), m_model->GetNewSight(*target), 0,
                                              setup.GetInstrumentHeight());
  const bool isComputed = result == MAT::MAT_2DSolution || result == MAT::MAT_3DSolution;
  const int from = m_resection->Results()->IsHelmert() ? PositionT::CSRC_Helmert : PositionT::CSRC_Resection;
  position.SetQuality(Turn(target->GetMeasuredPoint().GetQuality()));
  position.SetCoordinateClass(isComputed ? PositionT::CC_Measured : PositionT::CC_Null);
  position.SetCoordinateSubClass(PositionT::CSC_TPS);
  position.SetInstrumentGroup(PositionT::IG_TPS);
  position.SetCoordinateSourcePos(from);
  position.SetCoordinateSourceHgt(from);
  double time = target->GetMeasurement().GetTime() > 0 ? target->GetMeasurement().GetTime() : m_now;
  CompleteTargetPoint(i, position, time);
  points.computed = CreatePoint(NameMeasured(*m_job, target->GetName(), points.source), position, time);
}

ODM::DbTPSCorrectionRefC DbManager::CreateCorrection(const SDI::TPSCorrectionDataC& data) {
  const auto correction = m_job->Create<ODM::DbTPSCorrectionC>();
  correction->SetData(data);
  correction->SetTime(m_now);
  return m_corrections.emplace_back(correction);
}

ODM::DbTPSCorrectionRefC DbManager::GetCorrection(const ODM::DbTPSMeasurementRefC& sight) {
  const auto former = sight.IsValid() ? sight->GetCorrection() : ODM::DbTPSCorrectionRefC();
  if (former.IsNull()) return m_corrections.front();
  if (m_corrections.front().IsNull()) return former;
  const SDI::TPSCorrectionDataC air = former->GetData();
  for (const auto& known : m_corrections)
    if (known->GetData().GetPpmAtmospheric() == air.GetPpmAtmospheric()) return known;
  SDI::TPSCorrectionDataC data = m_corrections.front()->GetData();
  const auto getRest = [](const SDI::TPSCorrectionDataC& c) {
    return std::tuple(c.GetPpmProjection(), c.GetPpmHeight(), c.GetPpmIndividual(), c.GetRefractionCoefficient());
  };
  if (getRest(air) == getRest(data)) return former;
  data.SetDryTemperature(air.GetDryTemperature());
  data.SetWetTemperature(air.GetWetTemperature());
  data.SetPressure(air.GetPressure());
  data.SetPpmAtmospheric(air.GetPpmAtmospheric());
  return CreateCorrection(data);
}

void DbManager::CreateMeasurement(size_t i) {
  const SDI::TPSMeasDataC sight = m_model->GetNewSight(*m_resection->Targets()->Get(i));
  const auto measurement = m_job->Create<ODM::DbTPSMeasurementC>();
  measurement->SetMeasData(sight);
  measurement->SetTime(m_points[i].computed->GetTime());
  measurement->SetMeasKind(1);
  measurement->SetInstrumentSetup(m_setup);
  measurement->SetApplication(m_application);
  measurement->SetResultTechPoint(m_points[i].computed);
  measurement->SetCorrection(GetCorrection(m_resection->Targets()->Get(i)->GetDbRef()));
  measurement->SetCalibration(TBL::STP::CurrentRecordsC::GetCalibration());
}

void DbManager::CreatePointResult(size_t i) {
  const auto result = m_job->Create<ODM::DbPointResultC>();
  result->SetRoleName(StrFormatA("Target %d", int(i + 1)));
  result->SetApplication(m_application);
  result->SetTechnicalPoint(m_points[i].computed);
  result->SetTime(m_now);

  ODM::DbGenericResultC* record = result->GetGenericResult("SetupTarget", true);
  const ResectionResults::ResidualsS& residuals = m_resection->Results()->GetResiduals(i);
  record->SetField("_Source", VariantT(m_points[i].source));
  const std::tuple<const char*, double, VariantT::UnitT> values[] = {
      {"_DeltaHz", residuals.direction, VariantT::U_Angle},
      {"_DeltaDist", residuals.distance, VariantT::U_Length},
      {"_DeltaHt", residuals.height, VariantT::U_Length},
      {"_DeltaEast", residuals.east, VariantT::U_Length},
      {"_DeltaNorth", residuals.north, VariantT::U_Length}};
  for (const auto& [name, value, unit] : values)
    if (!std::isnan(value)) record->SetField(name, VariantT(VariantT::VT_Real, value, unit));
  record->SetField("_Usage", VariantT(VariantT::VT_Long, CodeOf(m_resection->Targets()->Get(i)->GetUsage())));

  StringC remark;
  const auto mark = [&](const StringC& text) { remark = remark.IsEmpty() ? text : remark + L" + " + text; };
  if (residuals.outlier && !std::isnan(residuals.direction)) mark(HostText(HOST_Direction));
  if (residuals.outlier && !std::isnan(residuals.distance)) mark(HostText(HOST_Distance));
  if (residuals.heightOutlier) mark(L"Ht");
  if (!remark.IsEmpty()) record->SetField("_Remark", VariantT(remark));
}

void DbManager::StoreResults() {
  const ResectionResults& results = *m_resection->Results();
  const SDI::TPSSetupDataC& setup = m_resection->GetSetupComputed();
  TBL::STP::SetupResultsC record;
  if (!record.AttachResults(m_application)) throw ODM::DbErrorC(ODM::DbErrorC::EC_NotFound, "No place for the results");
  record.SetScale(results.IsScaleComputed() ? results.GetScale() : 0);
  record.SetMethodName(results.IsHelmert()                 ? L"Helmert"
                       : m_resection->GetRobustWeighting() ? L"Robust"
                                                           : L"Least Squares");
  if (results.IsHelmert()) record.SetHelmertHeightMethod(m_resection->GetHeightWeighting());
  double plan = 0, height = 0;
  setup.GetStationPosition().GetQuality().GetCQ(2, plan);
  setup.GetStationPosition().GetQuality().GetCQ(1, height);
  record.SetTolerances(setup.GetStdDevOrientationCorr(), plan, height);
  record.StoreValue("_Observations", VariantT(VariantT::VT_Long, results.GetPositionObservationCount()));
  record.SetNumber("_OrientationCorr", m_resection->GetOrientationCorrection(), VariantT::U_Angle);
  record.StoreValue("_HeightApplied", VariantT(VariantT::VT_Long, m_model->TakesComputedHeight()));
  const ODM::DbTechnicalPointRefC known = m_resection->Targets()->Get(0)->GetTechPointSource();
  if (known.IsValid()) record.SetText("_CtrlJobName", known->GetDatabase()->GetInfo().GetJobName());
  const SDI::TPSSetupDataC& old = m_resection->GetSetupOld();
  const PositionT before = old.GetStationId().IsEmpty() ? PositionT() : old.GetStationPosition();
  if (before.GetNumOfDimensions() >= 2) {
    record.SetNumber("_PreviousNorth", before.GetOrd1(), VariantT::U_Length);
    record.SetNumber("_PreviousEast", before.GetOrd2(), VariantT::U_Length);
  }
  if (before.GetOrd3() > SDI::NO_HEIGHT) record.SetNumber("_PreviousHeight", before.GetOrd3(), VariantT::U_Length);
  for (size_t i = 0; i < m_points.size(); ++i)
    record.SetTarget(int(i + 1), m_points[i].source, m_points[i].computed,
                     CodeOf(m_resection->Targets()->Get(i)->GetUsage()));
}
}
