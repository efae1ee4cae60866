#include "WZD_AppModel.h"

#include "app/AppSystemInfo.h"
#include "geometry/Mat.h"

namespace WZD {
namespace {
constexpr double SAME_PRISM = 0.15;
constexpr double PLAN = 0.1, PLAN_WITH_SCALE = 0.5, HEIGHT = 0.1;
constexpr double BY_CHANCE = 0.02;  // what fits by chance is mostly off by more
constexpr double REGION_ANGLE = ZETA::PI / 200, REGION_DISTANCE = 10;

double GetDistance(const SDI::PositionC& a, const SDI::PositionC& b) {
  const bool haveHeights = a.GetNumOfDimensions() == 3 && b.GetNumOfDimensions() == 3;
  return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2(),
                    haveHeights ? a.GetOrd3() - b.GetOrd3() : 0.0);
}

using MarksT = std::vector<std::shared_ptr<ResectionTarget>>;
// The places may differ: perhaps one is an older copy.
bool HaveCommonMark(const MarksT& a, const MarksT& b) {
  return std::ranges::any_of(a, [&b](const auto& mark) {
    return std::ranges::any_of(b, [&mark](const auto& other) {
      return MAT::GetPlanDistance(mark->GetControlPoint(), other->GetControlPoint()) < SAME_PRISM;
    });
  });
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

unsigned AppModel::GetNextNumber() const { return m_reflectors.empty() ? 1 : m_reflectors.rbegin()->first + 1; }

std::shared_ptr<Reflector> AppModel::AddReflector(const TPI::MeasDataC& sight, const SDI::PositionC& measured,
                                                  bool byHand) {
  const auto reflector = Reflector::Create();
  const unsigned number = GetNextNumber();
  reflector->SetName(StringC::Formatted(L"%u", number));
  reflector->SetObservation(sight, measured);
  m_reflectors[number] = reflector;
  if (byHand) m_byHand.insert(reflector);
  ShowReflectors();
  return reflector;
}

void AppModel::RemoveLastReflector() {
  if (!QTN_ASSERT(!m_reflectors.empty())) return;
  const auto last = std::prev(m_reflectors.end());
  if (DbImageCollection& images = last->second->GetImages(); images.Count() > 0) images.DeleteAll();
  m_reflectors.erase(last);
  ShowReflectors();
}

void AppModel::DeleteImages() {
  DbImageCollection all;
  for (const auto& [number, reflector] : m_reflectors) all.AppendAll(reflector->GetImages());
  all.AppendAll(GetUnlinkedImages());
  if (all.Count() > 0) all.DeleteAll();
}

void AppModel::ReleaseImages() {
  for (const auto& [number, reflector] : m_reflectors) {
    if (IsTarget(reflector)) continue;
    GetUnlinkedImages().AppendAll(reflector->GetImages());
    reflector->GetImages().Clear();
  }
}

void AppModel::ShowReflectors() {
  m_found.clear();
  m_computation.Targets()->Clear();
  for (const auto& [number, reflector] : m_reflectors) m_computation.Targets()->Add(reflector);
}

bool AppModel::IsAlreadyMeasured(const SDI::PositionC& position) const {
  return std::any_of(m_reflectors.begin(), m_reflectors.end(), [&](const auto& reflector) {
    return GetDistance(reflector.second->GetMeasuredPoint(), position) < SAME_PRISM;
  });
}
bool AppModel::IsNearFirstReflector(const SDI::PositionC& position) const {
  return !m_reflectors.empty() && GetDistance(m_reflectors.begin()->second->GetMeasuredPoint(), position) < SAME_PRISM;
}

// ---- the station

// The instrument height and the scale may have been corrected since the prisms were measured.
void AppModel::ReduceSights() {
  TPI::CorrectionsC corrections;
  const bool isKnown = corrections.Get();
  for (const auto& [number, reflector] : m_reflectors) {
    SDI::TPSMeasDataC sight = reflector->GetMeasurement();
    if (isKnown && sight.IsSlopeDistValid() && sight.IsVerticalAngleValid())
      ReduceSight(sight, corrections, GetInstrumentHeight());
    SDI::PositionC measured = reflector->GetMeasuredPoint();
    MAT::PolarPoint(measured, GetSurveyModel()->GetSetup().GetStationPosition(), sight, 0, GetInstrumentHeight());
    reflector->SetObservation(sight, measured);
  }
  UpdateCurrentScale();
}

bool AppModel::IsTarget(const std::shared_ptr<Reflector>& reflector) {
  const ResectionTargetList& targets = *m_computation.Targets();
  for (size_t i = 0; i < targets.Count(); ++i)
    if (targets.Get(i) == reflector) return true;
  return false;
}

TechnicalPointSearcher::ResultT AppModel::LocateReflectors(std::vector<ODM::DbDatabaseC*> jobs,
                                                           GUIEx::ProgressI* progress) {
  ReduceSights();
  m_searcher.SetFilterControlPoints(m_config->FilterControlPoints);
  const bool withScale = m_config->CalculateScaleFromObs;
  m_searcher.SetSearchingTolerances(withScale ? PLAN_WITH_SCALE : PLAN, HEIGHT);
  std::vector<std::shared_ptr<Reflector>> reflectors;
  for (const auto& [number, reflector] : m_reflectors) reflectors.push_back(reflector);

  const ODM::DbDatabaseC* beside = nullptr;
  if (ODM::DbDatabaseC* own = ABL::GetMeasJob(); std::ranges::find(jobs, own) == jobs.end())
    beside = jobs.emplace_back(own);

  MarksT best;
  double misfit = 0;
  bool isDoubtful = false;  // another job has those two elsewhere, and fits as well
  // What was measured before the station had coordinates counts when no job knows the prisms otherwise.
  for (const bool withOffMap : {false, true}) {
    m_searcher.SetWithOffMap(withOffMap);
    for (ODM::DbDatabaseC* job : jobs) {
      if (withOffMap && job == beside) continue;
      const auto result = m_searcher.Search(reflectors, job, progress);
      if (result == TechnicalPointSearcher::SR_Cancelled || result == TechnicalPointSearcher::SR_DbError) return result;
      const MarksT& found = m_searcher.GetTargets();
      const double error = m_searcher.GetMisfit();
      if (HaveCommonMark(found, best) && (job == beside || found.size() <= best.size())) continue;
      if (found.size() == 2 && error > BY_CHANCE && (job == beside || reflectors.size() > 2)) continue;
      const bool isBetter = error < misfit - BY_CHANCE;
      if (job == beside && best.size() > 2 && !isBetter) continue;  // three prisms don't fit by chance
      if (found.size() + isBetter > best.size()) {
        best = found;
        misfit = error;
        isDoubtful = false;
      } else if (found.size() == 2 && best.size() == 2 && error < misfit + BY_CHANCE) {
        isDoubtful = true;
      }
    }
    if (!best.empty()) break;
  }
  if (best.empty() || isDoubtful) return TechnicalPointSearcher::SR_None;

  std::erase_if(m_found, [this](const auto& reflector) { return IsTarget(reflector); });
  m_computation.Targets()->Clear();
  for (const auto& known : best) {
    const auto reflector = std::find_if(reflectors.begin(), reflectors.end(), [&](const auto& r) {
      return r->GetMeasuredPoint() == known->GetMeasuredPoint();
    });
    if (!QTN_ASSERT(reflector != reflectors.end())) continue;
    (*reflector)->SetName(known->GetTechPointSource()->GetPointId());
    (*reflector)->SetTechPointSource(known->GetTechPointSource());
    (*reflector)->SetControlPoint(known->GetControlPoint());
    (*reflector)->AdjustUsage(ResectionTarget::PT_All);
    if (m_found.insert(*reflector).second) m_computation.Targets()->Add(*reflector);
  }
  return TechnicalPointSearcher::SR_Found;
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

ResectionTargetList AppModel::GetTargetsByHand() {
  ResectionTargetList byHand;
  const ResectionTargetList& targets = *m_computation.Targets();
  for (size_t i = 0; i < targets.Count(); ++i)
    if (m_byHand.contains(targets.Get(i))) byHand.Add(targets.Get(i));
  return byHand;
}

void AppModel::KeepMatchedReflectors() {
  ReleaseImages();
  std::erase_if(m_reflectors, [this](const auto& reflector) { return !IsTarget(reflector.second); });
  ReduceSights();
  ShowReflectors();
}

// ---- searches

bool AppModel::SetSFFilter() const {
  TPI::PrismSearchConfigC search;
  if (!search.Get()) return false;
  auto& regions = search.GetRegions();
  regions.clear();
  search.EnableExclusionRegions(m_config->AddTargetsToSFFilter);
  if (!m_config->AddTargetsToSFFilter) return search.Activate();
  const auto add = [&](TPI::PrismSearchConfigC::RegionC region) {
    region.hz += m_computation.GetOrientationCorrection();
    QTN_ASSERT(MAT::AdjustAngle(region.hz));
    regions[uint32_t(regions.size()) + 1] = region;
  };
  for (const auto& region : m_scanned) add(region);
  for (const auto& [number, reflector] : m_reflectors) {
    SDI::TPSMeasDataC sight = reflector->GetMeasurement();
    MAT::ConvertToFace1(sight);
    add({sight.GetHzAngle(), sight.GetVAngle(), sight.GetSlopeDist(), REGION_ANGLE, REGION_ANGLE, REGION_DISTANCE,
         reflector->GetName()});
  }
  return search.Activate();
}
}
