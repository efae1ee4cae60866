#include "sections/SAU_Section.h"

#include "causeway/business/CW_Business.h"
#include "model/SAU_AppModel.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
// --- one section

ZETA::Matrix4C Section::GetTransformation() const {
  constexpr double upright = 0.9;
  const Point hint = std::abs(normal.z) < upright ? Point{0, 0, 1} : Point{0, 1, 0};
  Point right = Cross(normal, hint);
  right = 1 / Length(right) * right;
  const Point up = Cross(right, normal);
  ZETA::Matrix4C matrix;
  const auto setRow = [&](int row, const Point& axis, double shift) {
    const double values[] = {axis.x, axis.y, axis.z, shift - Dot(axis, origin)};
    std::copy(std::begin(values), std::end(values), matrix.m[row]);
  };
  setRow(0, right, 0);
  setRow(1, -1 * normal, 1);
  setRow(2, up, 0);
  return matrix;
}

ProjectionData Section::Project(const Point& point, const QTN::DeviationRulesS& rules) const {
  if (!reference) return {};
  ProjectionData data = QTN::ComputeDeviation(*reference, point, rules);
  if (!data.IsValid() || !std::isnan(data[ProjectionData::S_Chainage])) return data;
  const Point local = GetTransformation().Apply(point);
  data[ProjectionData::S_Chainage] = chainage;
  data[ProjectionData::S_OffsetHz] = local.x;
  data[ProjectionData::S_OffsetVt] = local.z;
  return data;
}

std::vector<double> GetStations(double start, double end, double interval) {
  constexpr double sameStation = 1e-4;
  std::vector<double> stations;
  if (!(interval > 0) || !(end >= start)) return stations;
  for (size_t k = 0; start + double(k) * interval < end - sameStation; ++k)
    stations.push_back(start + double(k) * interval);
  stations.push_back(end);
  return stations;
}

// --- all of them

SectionsModel::SectionsModel() {
  for (const int item : {MI_SecStartDist, MI_SecEndDist, MI_SecInterval}) QTN_ASSERT(AddItem(item, VT_Real));
  for (const int item : {MI_SecCenterline, MI_SecLayer}) QTN_ASSERT(AddItem(item, VT_WString));
  QTN_ASSERT(AddItem(MI_SecRemoveEmpty, VT_Boolean));
  for (int item = MI_DistDiff; item <= MI_OffsetVt; ++item) QTN_ASSERT(AddItem(item, VT_Real));
  SetItemVal(MI_SecStartDist, 0.0);
  SetItemVal(MI_SecEndDist, 30.0);
  SetItemVal(MI_SecInterval, 10.0);
  SetItemVal(MI_SecRemoveEmpty, true);
}

bool SectionsModel::TakeAxis(std::shared_ptr<ReferenceI> straight) {
  Point from, to;
  if (!straight->GetAxis(from, to)) return false;
  m_straight = std::move(straight);
  return true;
}
bool SectionsModel::HasAxis() const { return Line || m_straight; }
std::pair<Point, Point> SectionsModel::GetStraight() const {
  std::pair<Point, Point> ends;
  if (m_straight) m_straight->GetAxis(ends.first, ends.second);
  return ends;
}

std::optional<SectionsModel::LimitsS> SectionsModel::GetLimits() const {
  if (!Line) {
    const auto [from, to] = GetStraight();
    const double length = Length(to - from);
    return LimitsS{0, length, 0, length};
  }
  RCL::ChainageInfoC info;
  if (!Line->GetChainageInfo(info) || !info.GetMin().IsValid() || !info.GetMax().IsValid()) return {};
  return LimitsS{info.GetStart().GetDbl(), info.GetEnd().GetDbl(), info.GetMin().GetDbl(), info.GetMax().GetDbl()};
}

std::optional<SectionsModel::RangeS> SectionsModel::GetRange() const {
  RangeS range{};
  GetItemVal(MI_SecStartDist, range.from);
  GetItemVal(MI_SecEndDist, range.to);
  if (Line) {
    const auto limits = GetLimits();
    if (!limits) return {};
    constexpr double same = 0.0005;
    const bool isToEnd = std::abs(range.to - limits->last) < same;  // a place before an equation may have it, too
    range.from = CW::FindDistance(*Line, range.from);
    range.to = isToEnd ? Line->GetEndDistance(RCL::ALN_Horizontal).GetDbl() : CW::FindDistance(*Line, range.to);
  }
  return range.to >= range.from ? std::optional(range) : std::nullopt;
}

std::optional<Section> SectionsModel::GetPlace(double distance, bool isSloping) const {
  Section section;
  section.distance = distance;
  if (!Line) {
    section.chainage = distance;
    const auto [from, to] = GetStraight();
    section.normal = 1 / Length(to - from) * (to - from);
    section.origin = from + distance * section.normal;
    return section;
  }
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  RCL::ChainageC chainage;
  if (!Line->Compute3D(distance, 0.0, 0.0, info, place) || !Line->GetChainage(chainage, distance)) return {};
  const GMP::Point3DC& at = place->GetPoint();
  const double azimuth = place->GetAzimuth().GetDbl();
  if (!std::isfinite(at.GetX() + at.GetY() + azimuth)) return {};  // a gap
  section.chainage = chainage.GetValue().GetDbl();
  section.origin = ToPoint(at);
  section.normal = {std::sin(azimuth), std::cos(azimuth), 0};
  const double zenith = isSloping ? place->GetZenithAngle().GetDbl() : GMP::NaN();
  if (std::isfinite(zenith))
    section.normal = {std::sin(zenith) * section.normal.x, std::sin(zenith) * section.normal.y, std::cos(zenith)};
  return section;
}

std::vector<Point> SectionsModel::GetAxis() const {
  constexpr double chords = 1000;
  if (!Line) return {GetStraight().first, GetStraight().second};
  std::vector<Point> points;
  const auto range = GetRange();
  for (const double distance :
       range ? GetStations(range->from, range->to, (range->to - range->from) / chords) : std::vector<double>()) {
    if (const auto place = GetPlace(distance, false)) points.push_back(place->origin);
  }
  return points;
}
}
