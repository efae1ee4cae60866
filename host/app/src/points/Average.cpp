#include "app/Average.h"

#include "app/AppSystemInfo.h"
#include "app/Points.h"
#include "geometry/Cvt.h"
#include "job/Filters.h"
#include "job/Transaction.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
enum AveragingT { AM_Mean = 0, AM_Differences = 1, AM_Off = 2, AM_Weighted = 3 };

constexpr double UNKNOWN_QUALITY = 0.01;

struct SampleS {
  SDI::PositionC position;
  double weight = 1, heightWeight = 1;
};

double WeightOf(const SDI::PositionC& position, int dimension) {
  double cq = 0;
  return position.GetQuality().GetCQ(dimension, cq) && cq > 0 ? 1 / (cq * cq) : 1 / (UNKNOWN_QUALITY * UNKNOWN_QUALITY);
}

// Sums about the first position keep the last digits of large coordinates.
SDI::CoordinatePointC GetMean(const std::vector<SampleS>& samples) {
  const SDI::PositionC& first = samples.front().position;
  double north = 0, east = 0, height = 0, weight = 0, heightWeight = 0;
  for (const SampleS& s : samples) {
    north += s.weight * (s.position.GetOrd1() - first.GetOrd1());
    east += s.weight * (s.position.GetOrd2() - first.GetOrd2());
    weight += s.weight;
    if (s.position.GetNumOfDimensions() < 3) continue;
    height += s.heightWeight * s.position.GetOrd3();
    heightWeight += s.heightWeight;
  }
  return {first.GetOrd1() + north / weight, first.GetOrd2() + east / weight,
          heightWeight > 0 ? height / heightWeight : SDI::NO_HEIGHT};
}

// Variances in the order of QualityC.
using CovarianceT = std::array<double, 6>;
enum { XX, XY, YY = 3, ZZ = 5 };

CovarianceT GetCovariance(const SDI::PositionC& position) {
  const SDI::QualityC& quality = position.GetQuality();
  CovarianceT c = quality.GetCovariance();
  for (double& value : c) value *= quality.GetScale() * quality.GetScale();
  constexpr double unknown = UNKNOWN_QUALITY * UNKNOWN_QUALITY;
  double cq = 0;
  if (!quality.GetCQ(2, cq)) c[XX] = c[YY] = unknown / 2, c[XY] = 0;
  if (!quality.GetCQ(1, cq)) c[ZZ] = unknown;
  return c;
}

// What the measurements promise of their mean, or what their spread shows of it: whichever is worse, in plan and in
// height.
SDI::QualityC GetQualityOfMean(const std::vector<SampleS>& samples, const SDI::CoordinatePointC& mean) {
  CovarianceT promised{}, shown{};
  double sum = 0, heightSum = 0;
  int heights = 0;
  for (const SampleS& s : samples) {
    const CovarianceT own = GetCovariance(s.position);
    const double north = s.position.GetOrd1() - mean.GetOrd1(), east = s.position.GetOrd2() - mean.GetOrd2();
    for (int i : {XX, XY, YY}) promised[i] += s.weight * s.weight * own[i];
    shown[XX] += s.weight * north * north;
    shown[XY] += s.weight * north * east;
    shown[YY] += s.weight * east * east;
    sum += s.weight;
    if (s.position.GetNumOfDimensions() < 3) continue;
    promised[ZZ] += s.heightWeight * s.heightWeight * own[ZZ];
    shown[ZZ] += s.heightWeight * std::pow(s.position.GetOrd3() - mean.GetOrd3(), 2);
    heightSum += s.heightWeight;
    ++heights;
  }
  for (int i : {XX, XY, YY}) {
    promised[i] /= sum * sum;
    shown[i] /= sum * std::max(1.0, double(samples.size()) - 1);
  }
  CovarianceT worse = shown[XX] + shown[YY] > promised[XX] + promised[YY] ? shown : promised;
  worse[ZZ] = heights ? promised[ZZ] / (heightSum * heightSum) : 0;
  if (heights > 1) worse[ZZ] = std::max(worse[ZZ], shown[ZZ] / (heightSum * (heights - 1)));
  using QualityT = SDI::QualityC;
  QualityT quality;
  quality.SetCovariance(worse, QualityT::QV_First | QualityT::QV_Second | (heights ? QualityT::QV_Height : 0));
  return quality;
}
}

bool StandsByItself(const PointT& point) {
  const ODM::DbApplicationRefC application = point->GetApplication();
  return application.IsValid() && (application->GetStatus() & ODM::DbApplicationC::AS_KeepsPositions);
}
bool StaysWhenOverwritten(const PointT& point) {
  const ODM::DbApplicationRefC application = point->GetApplication();
  return application.IsValid() && (application->GetInstrumentSetup().IsValid() ||
                                   point->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly);
}

void AverageHelperC::SetPointId(const StringC& id) { m_pointId = id; }
void AverageHelperC::SetDatabase(ODM::DbDatabaseC* job) { m_job = job; }
void AverageHelperC::SetNewPoint(const ODM::DbTechnicalPointRefC& point) { m_newPoint = point; }
unsigned AverageHelperC::GetCount(int which) const { return which == 0 ? m_found : m_used; }
bool AverageHelperC::IsOutOfLimit() const { return m_outOfLimit; }
ODM::DbTechnicalPointRefC AverageHelperC::GetAveragedPoint() const { return m_averaged; }

int AverageHelperC::GetMode() const {
  ODM::DbDatabaseC* job = m_job ? m_job : GetMeasJob();
  return job ? job->GetJob()->GetMeasSettings()->GetAveragingMode() : int(AM_Off);
}

namespace {
bool IsDeleted(const PointT& point) { return point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted; }

// What a mean is made of.
struct MeasuredS {
  std::vector<SampleS> samples;
  unsigned found = 0;  // also those that are left out
  PointT mean;         // as it was
  PointT levelled;     // the newest: its height counts, not that of the measurements
};

MeasuredS FindMeasured(const ODM::DbAbstractPointRefC& point, bool isWeighted) {
  MeasuredS all;
  for (const auto& one : point->GetTechnicalPoints().Select()) {
    if (one.IsNull()) continue;
    if (one->GetCoordinateClass() == SDI::PositionC::CC_Averaged) all.mean = one;
    if (one->GetCoordinateClass() != SDI::PositionC::CC_Measured || StandsByItself(one)) continue;
    if (one->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly) {
      const bool isNewer = all.levelled.IsNull() || one->GetTime() >= all.levelled->GetTime();
      if (isNewer && !IsDeleted(one)) all.levelled = one;
      continue;
    }
    ++all.found;
    SDI::PositionC grid;
    if (IsDeleted(one) || !CVT::TryToLocalGrid(one->GetPosition(), grid) || grid.GetNumOfDimensions() < 2) continue;
    all.samples.push_back({grid, isWeighted ? WeightOf(grid, 2) : 1, isWeighted ? WeightOf(grid, 1) : 1});
  }
  return all;
}

bool LieApart(const std::vector<SampleS>& samples, const SDI::CoordinatePointC& compared) {
  double planLimit = 0.05, heightLimit = 0.075;
  AppSystemInfoC::Instance()->GetAverageLimits(planLimit, heightLimit);
  return std::ranges::any_of(samples, [&](const SampleS& s) {
    const SDI::PositionC& p = s.position;
    const bool hasHeights = p.GetNumOfDimensions() == 3 && compared.GetOrd3() > SDI::NO_HEIGHT;
    return std::hypot(p.GetOrd1() - compared.GetOrd1(), p.GetOrd2() - compared.GetOrd2()) > planLimit ||
           (hasHeights && std::abs(p.GetOrd3() - compared.GetOrd3()) > heightLimit);
  });
}
}

bool AverageHelperC::AreMeasurementsApart() const {
  ODM::DbDatabaseC* job = m_job ? m_job : GetMeasJob();
  const auto point = job ? job->FindPoint(m_pointId) : ODM::DbAbstractPointRefC();
  if (point.IsNull()) return false;
  const MeasuredS measured = FindMeasured(point, GetMode() == AM_Weighted);
  return !measured.samples.empty() && LieApart(measured.samples, GetMean(measured.samples));
}

bool AverageHelperC::CalculateAverage(bool& bOutOfLimit) {
  m_found = m_used = 0;
  m_outOfLimit = bOutOfLimit = false;
  ODM::DbDatabaseC* job = m_job ? m_job : GetMeasJob();
  const int mode = GetMode();
  if (!job || mode == AM_Off) return false;
  const auto point = job->FindPoint(m_pointId);
  if (point.IsNull()) return false;

  const MeasuredS measured = FindMeasured(point, mode == AM_Weighted);
  if (!measured.mean.IsNull()) m_averaged = measured.mean;
  m_found = measured.found;
  m_used = unsigned(measured.samples.size());
  if (m_used < (m_averaged.IsValid() || measured.levelled.IsValid() ? 1 : 2)) return false;

  const SDI::PositionC& first = measured.samples.front().position;
  const SDI::CoordinatePointC mean = GetMean(measured.samples);
  m_outOfLimit = bOutOfLimit = LieApart(measured.samples, mode == AM_Differences ? first.GetCoordinates() : mean);
  if (mode == AM_Differences) return true;

  SDI::PositionC average = first;
  average.SetCoordinates({mean.GetOrd1(), mean.GetOrd2(),
                          measured.levelled.IsValid() ? measured.levelled->GetPosition().GetOrd3() : mean.GetOrd3()});
  average.SetQuality(GetQualityOfMean(measured.samples, mean));
  average.SetCoordinateClass(SDI::PositionC::CC_Averaged);
  ODM::DbTransactionC guard(job);
  try {
    guard.Begin();
    if (!m_averaged.IsValid()) {
      m_averaged = job->Create<ODM::DbTechnicalPointC>();
      JobRolesC::Instance().CountEdit();  // the point lies elsewhere now, though the job has only got records
    }
    m_averaged->SetPosition(average);
    m_averaged->SetCoordinateClass(SDI::PositionC::CC_Averaged);
    m_averaged->SetAbstractPoint(point);
    if (m_newPoint.IsValid()) m_averaged->SetTime(m_newPoint->GetTime());
    guard.Commit();
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    return false;
  }
  return true;
}

namespace {
bool IsInGrid(const PointT& point) { return point->GetPosition().GetCRS().GetSystemKind() == SDI::CrsC::CS_Grid; }

// Without a coordinate system satellites give no place in the grid. The mean waits for one among them, and keeps its
// notes and corners. False: there is no such measurement.
bool WaitForCoordSystem(PointT& mean) {
  std::vector<SampleS> samples;
  for (const auto& one : mean->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    const SDI::PositionC& position = one->GetPosition();
    if (one->GetCoordinateClass() != SDI::PositionC::CC_Measured || IsInGrid(one) || IsDeleted(one) ||
        position.GetNumOfDimensions() < 2)
      continue;
    if (samples.empty() || position.GetCRS() == samples.front().position.GetCRS()) samples.push_back({position});
  }
  if (samples.empty()) return false;
  SDI::PositionC place = samples.front().position;
  place.SetCoordinates(GetMean(samples));
  place.SetCoordinateClass(SDI::PositionC::CC_Averaged);
  mean->SetPosition(place);
  return true;
}

// Null: there is none.
PointT CalculateMean(ODM::DbDatabaseC& job, const StringC& pointId, bool isInOtherSystem) {
  AverageHelperC average;
  average.SetDatabase(&job);
  average.SetPointId(pointId);
  bool isOutOfLimit = false;
  average.CalculateAverage(isOutOfLimit);
  PointT mean = average.GetAveragedPoint();
  if (mean.IsNull() || average.GetCount(1) > 0) return mean;
  if ((isInOtherSystem || !IsInGrid(mean)) && WaitForCoordSystem(mean)) return mean;
  mean.Delete();
  return {};
}
}

void RenewMean(ODM::DbDatabaseC& job, const StringC& pointId) {
  if (job.FindTechnicalPoint(pointId, SDI::PositionC::CCF_Averaged).IsValid()) CalculateMean(job, pointId, false);
}

void RenewMeansOfSatellites(ODM::DbDatabaseC& job, bool hadSystem) {
  struct PointS {
    std::vector<PointT> measured;
    bool hasMean = false, hasSatellites = false;
  };
  std::map<StringC, PointS> points;
  ODM::DbTechPointCoordinateClassFilterC classes(SDI::PositionC::CCF_Averaged | SDI::PositionC::CCF_Measured);
  const ODM::DbTechnicalPointFilterListC filters{&classes};
  for (const auto& one : ODM::DbTechnicalPointExtentC(job).Select(&filters)) {
    if (StandsByItself(one)) continue;
    PointS& point = points[one->GetPointId()];
    const bool isMean = one->GetCoordinateClass() == SDI::PositionC::CC_Averaged;
    point.hasMean |= isMean;
    point.hasSatellites |= !IsInGrid(one);
    if (!isMean) point.measured.push_back(one);
  }
  ODM::DbTransactionC guard(&job);
  guard.Begin();
  for (const auto& [id, point] : points) {
    const bool isWanted = point.hasMean || (!hadSystem && point.measured.size() > 1);
    if (!isWanted || !point.hasSatellites) continue;
    const PointT mean = CalculateMean(job, id, true);
    if (point.hasMean || !mean.IsValid()) continue;
    mean->SetTime(point.measured.back()->GetTime());
    LinesAreasManagerC::MoveCorners(point.measured, mean);
  }
  guard.Commit();
}
}
