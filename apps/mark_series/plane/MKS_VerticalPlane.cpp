#include "plane/MKS_VerticalPlane.h"

#include "MKS_Texts.h"
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "geometry/Cvt.h"

namespace MKS {
namespace {

class StoredPointsC : public ABL::AppConfigModelC {
 public:
  StoredPointsC() {
    SetApplicationId(MKS_APP_ID);
    SetArchiveKey(4);
    SetArchiveVersion(1);
    for (size_t i = 0; i < 2; ++i) {
      Keep(Ids[i], 0, INT_MAX);
      Keep(Points[i]);
    }
    Load();
  }
  std::array<int, 2> Ids{};
  std::array<StringC, 2> Points;  // ODM::KeptPointC, in older archives the job of the id
};
}

void VerticalPlaneC::SetPoint(int index, const ODM::DbTechnicalPointRefC& point) {
  if (GetPoint(index) == point) return;
  m_points[size_t(index)] = point;
  m_changed.Notify(index);
}

bool VerticalPlaneC::Create() {
  SDI::PositionC first, second;
  const ODM::DbTechnicalPointRefC &from = m_points[0].Find(), &to = m_points[1].Find();
  return from.IsValid() && to.IsValid() && CVT::TryToLocalGrid(from->GetPosition(), first) &&
         CVT::TryToLocalGrid(to->GetPosition(), second) && Create(first, second);
}

bool VerticalPlaneC::Create(const SDI::PositionC& first, const SDI::PositionC& second) {
  constexpr double samePlace = 1e-4;
  const double north = second.GetOrd1() - first.GetOrd1(), east = second.GetOrd2() - first.GetOrd2();
  const double length = std::hypot(north, east);
  if (first.GetNumOfDimensions() < 2 || second.GetNumOfDimensions() < 2 || length < samePlace) return false;
  m_ends = {first, second};
  m_north = north / length;
  m_east = east / length;
  return true;
}

VerticalPlaneC::PlaceS VerticalPlaneC::Project(const SDI::PositionC& p) const {
  const double north = p.GetOrd1() - m_ends[0].GetOrd1(), east = p.GetOrd2() - m_ends[0].GetOrd2();
  return {north * m_north + east * m_east, east * m_north - north * m_east};
}

SDI::PositionC VerticalPlaneC::GetPosition(const PlaceS& place, double height) const {
  SDI::PositionC p = m_ends[0];
  p.SetCoordinates({m_ends[0].GetOrd1() + place.station * m_north - place.offset * m_east,
                    m_ends[0].GetOrd2() + place.station * m_east + place.offset * m_north, height});
  return p;
}

void VerticalPlaneC::Load() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const StoredPointsC stored;
  for (size_t i = 0; job && i < 2; ++i) {
    const bool isOfOlder = stored.Points[i] == StringC::FromUtf8(job->GetInfo().GetDatabaseName());
    m_points[i] = isOfOlder ? ODM::KeptPointC(job->Get<ODM::DbTechnicalPointC>(uint32_t(stored.Ids[i])))
                            : ODM::KeptPointC(*job, stored.Points[i]);
  }
}

bool VerticalPlaneC::Store() {
  StoredPointsC stored;
  for (size_t i = 0; i < 2; ++i) {
    stored.Ids[i] = int(m_points[i].Get().GetUniqueId());
    stored.Points[i] = m_points[i].ToText();
  }
  return stored.Store();
}
}
