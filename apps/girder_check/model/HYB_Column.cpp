#include "model/HYB_Column.h"

#include "app/Helpers.h"
#include "geometry/Mat.h"
#include "job/KeptPoint.h"

namespace HYB {
namespace {
constexpr double SAME_PLACE = 0.01;

// Is one place measured twice? Then the shape would be another one.
bool HasTwice(const std::vector<Point>& points) {
  for (size_t i = 0; i < points.size(); ++i)
    for (size_t j = 0; j < i; ++j)
      if (points[i].Distance2DTo(points[j]) < SAME_PLACE) return true;
  return false;
}

Column::MeanValue GetMean(const std::vector<double>& values) {
  const std::vector<double> weights(values.size(), 1);
  double mean, deviation, single, low, high;
  const bool isComputed = values.size() > 1 && std::none_of(values.begin(), values.end(), GMP::IsNAN) &&
                          MAT::WeightedMean(int(values.size()), values.data(), weights.data(), nullptr, mean, deviation,
                                            single, low, high) == MAT::MAT_Ok;
  return isComputed ? Column::MeanValue{mean, deviation, single} : Column::MeanValue{};
}

std::vector<double> Collect(const std::vector<Point>& points, double Point::*coordinate) {
  std::vector<double> values;
  for (const Point& point : points) values.push_back(point.*coordinate);
  return values;
}
double Average(const std::vector<double>& values) {
  return std::accumulate(values.begin(), values.end(), 0.) / double(values.size());
}
Point GetCentroid(const std::vector<Point>& points) {
  return {Average(Collect(points, &Point::x)), Average(Collect(points, &Point::y)), GMP::NaN()};
}

// To the right of the way from one point to the other, as long as this way.
Point GetRightOf(const Point& from, const Point& to) { return {to.y - from.y, from.x - to.x, 0}; }
Point Move(const Point& point, const Point& way, double part) {
  return {point.x + way.x * part, point.y + way.y * part, point.z};
}
}

Point ReadPoint(const ODM::DbTechnicalPointRefC& point) {
  GMP::Point3DC place;
  if (!point.IsValid() || !ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false)) return {};
  return ToPoint(place);
}

// ---- the points of a column

ODM::DbTechnicalPointRefC Column::GetTechPoint() const { return Type == MT_Design ? CenterDesign : CenterMeasured; }
void Column::TakeStoredName() {
  if (CenterMeasured.IsValid()) Name = CenterMeasured->GetPointId();
}
Column::PointsT* Column::GetMeasuredPoints() {
  return Type == MT_Corners ? &Corners : Type == MT_Flanges ? &Flanges : nullptr;
}
const Column::PointsT* Column::GetMeasuredPoints() const { return const_cast<Column*>(this)->GetMeasuredPoints(); }
size_t Column::GetPointCount() const { return GetMeasuredPoints() ? GetMeasuredPoints()->size() : 0; }
bool Column::IsComplete() const { return Corners.size() >= MOST_CORNERS || Flanges.size() >= MOST_FLANGES; }
Point Column::GetCenterDesignPt() const { return ReadPoint(CenterDesign); }

SDI::QualityC Column::GetQuality() const {
  SDI::QualityC quality;
  if (Type == MT_Design) return CenterDesign.IsValid() ? CenterDesign->GetPosition().GetQuality() : quality;
  if (!GetMeasuredPoints()) return quality;
  // which bit says that a value is there
  constexpr std::array<unsigned, 6> valid{SDI::QualityC::QV_First,  SDI::QualityC::QV_First,  SDI::QualityC::QV_First,
                                          SDI::QualityC::QV_Second, SDI::QualityC::QV_Second, SDI::QualityC::QV_Height};
  std::array<double, 6> sums{};
  for (const auto& point : *GetMeasuredPoints()) {
    if (!point.IsValid()) continue;
    const SDI::QualityC& one = point->GetPosition().GetQuality();
    for (size_t i = 0; i < sums.size(); ++i)
      if (one.GetValidFlags() & valid[i]) sums[i] += one.GetCovariance()[i] * one.GetCovariance()[i];
  }
  for (double& sum : sums) sum = std::sqrt(sum);
  quality.SetCovariance(sums, SDI::QualityC::QV_First | SDI::QualityC::QV_Second | SDI::QualityC::QV_Height);
  return quality;
}

// ---- the centre

void Column::Clear() {
  m_subType = MST_None;
  m_center = {};
  m_corners.clear();
  m_axisA = m_axisB = {};
  m_statisticX = m_statisticY = m_statisticHt = {};
}

bool Column::Calculate(const Point* next) {
  Clear();
  const PointsT* measured = GetMeasuredPoints();
  if (!measured) {
    m_center = ReadPoint(GetTechPoint());
    return HasPlan(m_center);
  }
  std::vector<Point> points;
  for (const auto& ref : *measured)
    if (const Point point = ReadPoint(ODM::GetMeanOrSelf(ref)); HasPlan(point)) points.push_back(point);
  if (next && HasPlan(*next)) points.push_back(*next);
  return Type == MT_Flanges ? CalculateFlanges(points) : CalculateCorners(std::move(points));
}

void Column::TakeStoredCenter() { m_center = ReadPoint(CenterMeasured); }

void Column::TakeCorners(const std::vector<Point>& corners) {
  m_corners = corners;
  if (corners.size() != MOST_CORNERS) return m_corners.clear();
  SortClockwise(m_corners, m_center);
  m_axisA = {GetMiddle(m_corners[0], m_corners[1]), GetMiddle(m_corners[2], m_corners[3])};
  m_axisB = {GetMiddle(m_corners[0], m_corners[3]), GetMiddle(m_corners[2], m_corners[1])};
}

// The flanges are the middles of two opposite sides of a square.
bool Column::CalculateFlanges(const std::vector<Point>& flanges) {
  if (flanges.size() != MOST_FLANGES || HasTwice(flanges)) return false;
  const Point &from = flanges[0], &to = flanges[1], right = GetRightOf(from, to);
  m_center = GetMiddle(from, to);
  m_statisticHt = GetMean({from.z, to.z});
  TakeCorners({Move(from, right, -0.5), Move(from, right, 0.5), Move(to, right, 0.5), Move(to, right, -0.5)});
  return true;
}

// Where the shape can be computed in two ways, the centre is their mean, and the spread says how well they agree.
bool Column::CalculateCorners(std::vector<Point> corners) {
  if (HasTwice(corners)) return false;
  const std::vector<double> heights = Collect(corners, &Point::z);
  std::vector<Point> centres;
  if (corners.size() == 1) m_subType = MST_OneCorner;
  if (corners.size() == 2) {
    const Point from = corners[0], to = corners[1], right = GetRightOf(from, to), middle = GetMiddle(from, to);
    const Point design = GetCenterDesignPt();
    const double side = right.x * (design.x - middle.x) + right.y * (design.y - middle.y) < 0 ? -1 : 1;
    const Point beside = Move(middle, right, side / 2);
    if (!HasPlan(design)) {
      centres = {middle};
    } else if (design.Distance2DTo(middle) < design.Distance2DTo(beside)) {
      m_subType = MST_DiagonalCorners;
      centres = {middle};
      corners = {from, Move({middle.x, middle.y, from.z}, right, 0.5), to,
                 Move({middle.x, middle.y, to.z}, right, -0.5)};
    } else {  // the square lies on the side of the design point
      m_subType = MST_SideCorners;
      centres = {beside};
      corners = {from, to, Move(to, right, side), Move(from, right, side)};
    }
  } else if (corners.size() == 3) {
    const std::array<double, 3> sides{corners[1].Distance2DTo(corners[2]), corners[0].Distance2DTo(corners[2]),
                                      corners[0].Distance2DTo(corners[1])};
    if (GetTriangleQuality(sides[0], sides[1], sides[2]) < FLAT_TRIANGLE) return false;
    m_subType = MST_ThreeCorners;
    const size_t longest = size_t(std::max_element(sides.begin(), sides.end()) - sides.begin());
    const Point b = corners[longest], a = corners[(longest + 1) % 3], c = corners[(longest + 2) % 3];
    const auto halve = [](const Point& from, const Point& to) {
      const Point middle = GetMiddle(from, to);
      return Line{middle, Move(middle, GetRightOf(from, to), 1)};
    };
    centres = {GetMiddle(a, c), Intersect(halve(a, b), halve(b, c))};
    corners.push_back({a.x + c.x - b.x, a.y + c.y - b.y, a.z + c.z - b.z});
  } else if (corners.size() == MOST_CORNERS) {
    m_subType = MST_FourCorners;
    const Point centroid = GetCentroid(corners);
    SortClockwise(corners, centroid);
    centres = {centroid, Intersect({corners[0], corners[2]}, {corners[1], corners[3]})};
  }
  if (centres.empty()) return false;
  m_center = GetCentroid(centres);
  m_center.z = Average(heights);
  if (!HasPlan(m_center)) {
    Clear();
    return false;
  }
  m_statisticX = GetMean(Collect(centres, &Point::x));
  m_statisticY = GetMean(Collect(centres, &Point::y));
  m_statisticHt = GetMean(heights);
  TakeCorners(corners);
  return true;
}
}
