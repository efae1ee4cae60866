#include "WZD_AppModel.h"

#include "geometry/Mat.h"

namespace WZD {
namespace {
constexpr double SAME_PRISM = 0.15;
constexpr double PLAN = 0.1, PLAN_WITH_SCALE = 0.5, HEIGHT = 0.1;
constexpr double REGION_ANGLE = ZETA::PI / 200, REGION_DISTANCE = 10;

double GetDistance(const SDI::PositionC& a, const SDI::PositionC& b) {
  const bool haveHeights = a.GetNumOfDimensions() == 3 && b.GetNumOfDimensions() == 3;
  return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2(),
                    haveHeights ? a.GetOrd3() - b.GetOrd3() : 0.0);
}
}

AppModel::AppModel(Ptr<AppConfigModel> config) : m_config(std::move(config)) {
  SetSurveyModel(new TBL::SurveyModelC);
  // Prisms are compared by their heights too, so the station from which they are measured needs one.
  if (TPI::InstrumentSetupC station = GetSurveyModel()->GetSetup();
      station.GetStationPosition().GetNumOfDimensions() < 3) {
    station.SetStationId({});
    station.SetStationPosition(SDI::PositionC::InGrid(0, 0, 0));
    GetSurveyModel()->SetSetup(station);
  }
  SetResection(&m_computation);
  SetWeightingRobust(false);
}

// ---- prisms

unsigned AppModel::GetNextNumber() const {
  long last = 0;
  if (!m_reflectors.empty()) QTN_ASSERT(m_reflectors.back()->GetName().ToLong(last));
  return unsigned(last) + 1;
}

std::shared_ptr<Reflector> AppModel::AddReflector(const TPI::MeasDataC& sight, const SDI::PositionC& measured) {
  const auto reflector = Reflector::Create();
  reflector->SetName(StringC::Formatted(L"%u", GetNextNumber()));
  reflector->SetObservation(sight, measured);
  m_reflectors.push_back(reflector);
  ShowReflectors();
  return reflector;
}

void AppModel::RemoveLastReflector() {
  if (!QTN_ASSERT(!m_reflectors.empty())) return;
  if (DbImageCollection& images = m_reflectors.back()->GetImages(); images.Count() > 0) images.DeleteAll();
  m_reflectors.pop_back();
  ShowReflectors();
}

void AppModel::DeleteImages() {
  DbImageCollection all;
  for (const auto& reflector : m_reflectors) all.AppendAll(reflector->GetImages());
  all.AppendAll(GetUnlinkedImages());
  if (all.Count() > 0) all.DeleteAll();
}

void AppModel::ShowReflectors() {
  m_targets.clear();
  m_computation.Targets()->Clear();
  for (const auto& reflector : m_reflectors) m_computation.Targets()->Add(reflector);
}

bool AppModel::IsAlreadyMeasured(const SDI::PositionC& position) const {
  return std::any_of(m_reflectors.begin(), m_reflectors.end(), [&](const auto& reflector) {
    return GetDistance(reflector->GetMeasuredPoint(), position) < SAME_PRISM;
  });
}
bool AppModel::IsNearFirstReflector(const SDI::PositionC& position) const {
  return !m_reflectors.empty() && GetDistance(m_reflectors.front()->GetMeasuredPoint(), position) < SAME_PRISM;
}

// ---- the station

void AppModel::SetSight(Reflector& reflector, const SDI::TPSMeasDataC& sight) const {
  SDI::PositionC measured = reflector.GetMeasuredPoint();
  MAT::PolarPoint(measured, GetSurveyModel()->GetSetup().GetStationPosition(), sight, 0, GetInstrumentHeight());
  reflector.SetObservation(sight, measured);
}

// The scale may have been corrected between two prisms.
void AppModel::ReduceDistances() {
  TPI::CorrectionsC corrections;
  if (!corrections.Get()) return;
  for (const auto& reflector : m_reflectors) {
    SDI::TPSMeasDataC sight = reflector->GetMeasurement();
    if (!sight.IsSlopeDistValid() || !sight.IsVerticalAngleValid()) continue;
    double distance, rise;
    MAT::ReduceDistance(sight.GetSlopeDist(), sight.GetVAngle(), corrections, distance, rise);
    sight.SetHorizontalDist(distance);
    SetSight(*reflector, sight);
  }
  UpdateCurrentScale();
}

// Over the results the user may have corrected the instrument height and chosen what each target counts for.
void AppModel::TakeUsersChanges() {
  for (const auto& reflector : m_reflectors) {
    const auto target = m_targets.find(reflector.get());
    if (target == m_targets.end()) continue;
    SetSight(*reflector, target->second->GetMeasurement());
    reflector->SetUsage(target->second->GetWantedUsage());
  }
}

bool AppModel::IsUsed(const std::shared_ptr<ResectionTarget>& target) {
  const ResectionTargetList& used = *m_computation.Targets();
  for (size_t i = 0; i < used.Count(); ++i)
    if (used.Get(i) == target) return true;
  return false;
}

TechnicalPointSearcher::ResultT AppModel::LocateReflectors(ODM::DbDatabaseC* job, GUIEx::ProgressI* progress) {
  TakeUsersChanges();
  ReduceDistances();
  m_searcher.SetFilterControlPoints(m_config->FilterControlPoints);
  const bool withScale = m_config->CalculateScaleFromObs;
  m_searcher.SetSearchingTolerances(withScale ? PLAN_WITH_SCALE : PLAN, HEIGHT);
  const auto result = m_searcher.Search(m_reflectors, job, progress);
  if (result != TechnicalPointSearcher::SR_Found) return result;

  std::erase_if(m_targets, [this](const auto& former) { return IsUsed(former.second); });  // the user removed the rest
  m_computation.Targets()->Clear();
  for (const auto& target : m_searcher.GetTargets()) {
    const auto reflector = std::find_if(m_reflectors.begin(), m_reflectors.end(),
                                        [&](const auto& r) { return r->GetName() == target->GetName(); });
    if (!QTN_ASSERT(reflector != m_reflectors.end())) continue;
    target->SetName(target->GetTechPointSource()->GetPointId());
    if (!m_targets.contains(reflector->get())) m_computation.Targets()->Add(target);
    m_targets[reflector->get()] = target;
  }
  return result;
}

void AppModel::Calculate() {
  SetUseHelmert(m_config->UseHelmert);
  const double position = m_config->GetPositionTolerance(), height = m_config->GetHeightTolerance();
  SetTolerances(m_config->GetOrientationTolerance(), position, height);
  // Wide limits accept the station; a control point that is off is marked all the same.
  m_computation.SetCenteringAccuracy(std::min(position, AppConfigModel::DEFAULT_POSITION_TOLERANCE),
                                     std::min(height, AppConfigModel::DEFAULT_HEIGHT_TOLERANCE));
  m_computation.SetCalculateScale(m_config->CalculateScaleFromObs);
  m_computation.SetHeightWeighting(m_config->HeightWeight == AppConfigModel::HHW_InverseDistance ? 0 : 1);
  m_computation.SetSetupOld(GetSurveyModel()->GetSetup());
  if (TPI::CorrectionsC corrections; corrections.Get()) m_computation.SetTpsCorrection(corrections);
  CalculateResection();
}

void AppModel::KeepMatchedReflectors() {
  std::erase_if(m_reflectors, [this](const auto& reflector) {
    const auto found = m_targets.find(reflector.get());
    if (found != m_targets.end() && IsUsed(found->second)) return false;
    GetUnlinkedImages().AppendAll(reflector->GetImages());
    return true;
  });
  TakeUsersChanges();
  ShowReflectors();
}

// ---- searches

bool AppModel::AddReflectorsToSFFilter() const {
  TPI::PrismSearchConfigC search;
  if (!search.Get()) return false;
  auto& regions = search.GetRegions();
  regions.clear();
  const auto add = [&](TPI::PrismSearchConfigC::RegionC region) {
    region.hz += m_computation.GetOrientationCorrection();
    QTN_ASSERT(MAT::AdjustAngle(region.hz));
    regions[uint32_t(regions.size()) + 1] = region;
  };
  for (const auto& region : m_scanned) add(region);
  for (const auto& reflector : m_reflectors) {
    SDI::TPSMeasDataC sight = reflector->GetMeasurement();
    MAT::ConvertToFace1(sight);
    add({sight.GetHzAngle(), sight.GetVAngle(), sight.GetSlopeDist(), REGION_ANGLE, REGION_ANGLE, REGION_DISTANCE,
         reflector->GetName()});
  }
  search.EnableExclusionRegions(true);
  return search.Activate();
}
}
