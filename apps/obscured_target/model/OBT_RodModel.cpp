#include "model/OBT_RodModel.h"

#include "OBT_Texts.h"
#include "app/Deletion.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "base/Archive.h"
#include "geometry/Mat.h"

namespace OBT {
namespace {
constexpr unsigned ARCHIVE_KEY = 101, ARCHIVE_VERSION = 1;
// Reflectors are wider than this: two measurements nearer to each other hit the same one.
constexpr double SMALLEST_DISTANCE = 0.02;

struct PairC {
  PlaceC hidden;
  double dist, error, scale, azimuth, errorNorth, errorEast, errorHeight;
};

// lengthToA: from a to the hidden point, distAB: from a to b, both nominal and in the direction from a to b
std::optional<PairC> ComputePair(const PlaceC& a, const PlaceC& b, double lengthToA, double distAB) {
  PairC pair;
  pair.dist = Distance(a, b);
  if (!(pair.dist >= SMALLEST_DISTANCE) || distAB <= 0) return {};
  const double north = (b.north - a.north) / pair.dist, east = (b.east - a.east) / pair.dist,
               height = (b.height - a.height) / pair.dist;
  pair.hidden = {a.north + north * lengthToA, a.east + east * lengthToA, a.height + height * lengthToA};
  pair.error = pair.dist - distAB;
  pair.scale = pair.dist / distAB;
  pair.errorNorth = north * pair.error;
  pair.errorEast = east * pair.error;
  pair.errorHeight = height * pair.error;
  pair.azimuth = std::atan2(east, north);
  MAT::AdjustAngle(pair.azimuth);
  return pair;
}

double Mean(double a, double b, double c) { return (a + b + c) / 3; }
double StandardDeviation(double a, double b, double c) {
  const double mean = Mean(a, b, c);
  return std::sqrt(((a - mean) * (a - mean) + (b - mean) * (b - mean) + (c - mean) * (c - mean)) / 2);
}
}

bool PlaceC::IsValid() const { return std::isfinite(north) && std::isfinite(east) && std::isfinite(height); }

double Distance(const PlaceC& a, const PlaceC& b) {
  return std::hypot(b.north - a.north, b.east - a.east, b.height - a.height);
}

void RodPointC::Reset() {
  name.Empty();
  polar = {};
  place = {};
  measurement.Reset();
}

bool RodPointC::DeleteMeasurementFromDatabase() {
  ABL::JobHelperC job;
  if (!job.Open(ABL::JobHelperC::JUT_MeasJob) || measurement.IsNull()) return false;
  const bool isDeleted = ABL::WriteToJob(job.GetDatabase(), [&] {
    if (measurement.IsInDB()) {
      const ODM::DbTechnicalPointRefC point = measurement->GetResultTechPoint();
      measurement.Delete();
      ABL::DeletePoint(point, ABL::DeletionT::Yes);  // a mean with an earlier one goes, too
    }
    return true;
  });
  if (isDeleted) measurement.Reset();
  return isDeleted;
}

RodC::RodC() : m_hidden(new RodPointC) {}

void RodC::Reset() {
  m_points.clear();
  nominal = {};
  result = {};
  m_hidden->Reset();
}

Ptr<RodPointC> RodC::GetPoint(size_t index) const { return index < m_points.size() ? m_points[index] : nullptr; }
Ptr<RodPointC> RodC::GetLastPoint() const { return m_points.empty() ? nullptr : m_points.back(); }

void RodC::SetPoint(size_t index, const RodPointC& source) {
  while (m_points.size() <= index) m_points.push_back(new RodPointC);
  RodPointC& point = *m_points[index];
  point.place = source.place;
  point.name = source.name;
  point.polar = source.polar;
}

bool RodC::DeletePoint(size_t index) {
  if (index >= m_points.size()) return false;
  m_points.erase(m_points.begin() + index);
  return true;
}

RodStateT ComputeRod(RodC& rod) {
  const Ptr<RodPointC> r1 = rod.GetPoint(0), r2 = rod.GetPoint(1), r3 = rod.GetPoint(2);
  if (!r1 || !r2 || !r1->IsValid() || !r2->IsValid()) return RodStateT::Incomplete;
  const RodGeometryC& nominal = rod.nominal;
  const auto pair12 = ComputePair(r1->place, r2->place, nominal.length, nominal.r1r2);
  if (!pair12) return RodStateT::SameReflector;

  RodResultC result;
  result.distR1R2 = pair12->dist;
  result.errorR1R2 = pair12->error;
  result.azimuth = pair12->azimuth;
  PlaceC& hidden = rod.GetHiddenPoint().place;
  if (r3 && r3->IsValid()) {
    const auto pair13 = ComputePair(r1->place, r3->place, nominal.length, nominal.r1r3);
    const auto pair32 = ComputePair(r3->place, r2->place, nominal.length - nominal.r1r3, nominal.r1r2 - nominal.r1r3);
    if (!pair13 || !pair32) return RodStateT::SameReflector;
    result.distR1R3 = pair13->dist;
    result.errorR1R3 = pair13->error;
    result.distR3R2 = pair32->dist;
    result.errorR3R2 = pair32->error;
    result.distanceError = StandardDeviation(pair12->error, pair13->error, pair32->error);
    result.scale = Mean(pair12->scale, pair13->scale, pair32->scale);
    const auto each = [&](auto function, double PlaceC::*part) {
      return function(pair12->hidden.*part, pair13->hidden.*part, pair32->hidden.*part);
    };
    result.qualityNorth = each(StandardDeviation, &PlaceC::north);
    result.qualityEast = each(StandardDeviation, &PlaceC::east);
    result.qualityHeight = each(StandardDeviation, &PlaceC::height);
    hidden = {each(Mean, &PlaceC::north), each(Mean, &PlaceC::east), each(Mean, &PlaceC::height)};
  } else {
    result.distanceError = pair12->error;
    result.scale = pair12->scale;
    result.qualityNorth = pair12->errorNorth;
    result.qualityEast = pair12->errorEast;
    result.qualityHeight = pair12->errorHeight;
    hidden = pair12->hidden;
  }
  rod.result = result;
  return RodStateT::Computed;
}

RodContainerC::RodContainerC() : m_auxiliary(new RodC) { Reset(); }

void RodContainerC::Reset() {
  m_current = 0;
  m_rods.clear();
  m_auxiliary->Reset();
  Ptr<RodC> rod = new RodC;
  rod->AddPoint(new RodPointC);
  AddRod(rod);
}

Ptr<RodC> RodContainerC::GetRod(size_t index) const { return index < m_rods.size() ? m_rods[index] : nullptr; }

bool RodContainerC::DeleteRod(size_t index) {
  if (index >= m_rods.size()) return false;
  m_rods.erase(m_rods.begin() + index);
  return true;
}

Ptr<RodPointC> RodContainerC::GetLastMeasuredPoint() const {
  for (auto rod = m_rods.rbegin(); rod != m_rods.rend(); ++rod)
    if (Ptr<RodPointC> point = (*rod)->GetLastPoint()) return point;
  return nullptr;
}

bool RodContainerC::DelAuxPointsFromDatabase(const StringC* id) {
  bool all = true;
  for (const Ptr<RodC>& rod : m_rods) {
    for (size_t i = 0; i < rod->GetPointCount(); ++i) {
      const Ptr<RodPointC> spPt = rod->GetPoint(i);
      if (!spPt->measurement.IsNull() && (!id || spPt->name == *id))
        all &= QTN_ASSERT(spPt->DeleteMeasurementFromDatabase());
    }
  }
  return all;
}

AuxiliaryRodC::AuxiliaryRodC() { Load(); }

bool AuxiliaryRodC::Load() {
  CPI::ConfigSetArchiveC archive(OBT_APP_ID, ARCHIVE_KEY);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != ARCHIVE_VERSION) return false;
  return archive.Read(length) && archive.Read(toFirst);
}

bool AuxiliaryRodC::Save() const {
  CPI::ConfigSetArchiveC archive(OBT_APP_ID, ARCHIVE_KEY);
  return archive.SetVersionNumber(ARCHIVE_VERSION) && archive.Write(length) && archive.Write(toFirst) &&
         archive.Store();
}
}
