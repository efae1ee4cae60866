#include "export/content/EXP_CommonFunctions.h"

#include "app/Helpers.h"
#include "export/landxml/EXPT_LevelLines.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"

namespace EXP {
bool CommonFunctionsC::IsLevelStation(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid() || point->GetCoordinateClass() != SDI::PositionC::CC_Adjusted) return false;
  const ODM::DbApplicationRefC line = point->GetApplication();
  return line.IsValid() && line->GetApplType() == EXPT::LEVELLING_APP;
}

bool CommonFunctionsC::GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC& ref, GMP::Point3DC& point) {
  point.SetEmpty();
  const bool hasPlan = ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(ref, point, false) && !IsLevelStation(ref);
  point.SetSpatialReference(GMP::SpatialReferenceC::GetActive());
  return hasPlan;
}

bool CommonFunctionsC::ConvertPoint3DCToLocalGrid(ODM::DbDatabaseC* job, const GMP::Point3DC& in, GMP::Point3DC& out) {
  GMP::Point3DC local;
  const bool isConverted = job && in.GetID() > 0 &&
                           GetPoint3dFromTechPointRef(job->Get<ODM::DbTechnicalPointC>(uint32_t(in.GetID())), local);
  out = isConverted ? local : in;
  return isConverted;
}

Ptr<GMP::CircularArcC> CommonFunctionsC::ConvertArcToLocalGrid(ODM::DbDatabaseC* job, const GMP::CircularArcC& arc) {
  Ptr<GMP::CircularArcC> local = PtrCast<GMP::CircularArcC>(arc.Clone());
  if (local->MapPoints([job](GMP::Point3DC& point) { return ConvertPoint3DCToLocalGrid(job, point, point); }) >= 0)
    local->SetSpatialReference(GMP::SpatialReferenceC::GetActive());
  return local;
}

Ptr<GMP::SegmentC> CommonFunctionsC::ToLocalGrid(ODM::DbDatabaseC* job, const Ptr<GMP::SegmentC>& segment) {
  const auto& reference = segment->GetSpatialReference();
  if (!reference || reference->IsLocal()) return segment;
  if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get())) return ConvertArcToLocalGrid(job, *arc);
  Ptr<GMP::SegmentC> local = PtrCast<GMP::SegmentC>(segment->Clone());
  local->MapPoints([job](GMP::Point3DC& point) { return ConvertPoint3DCToLocalGrid(job, point, point); });
  return local;
}

// Of a path that begins at that distance along the line
static void AddChords(const GMP::Polyline3DC& line, const GMP::PathC& path, double start, GMP::PolycurveC& chords) {
  constexpr double tolerance = 0.005, shortest = 1e-4;
  std::set<double> distances;
  GMP::Point3DCollectionC joints;
  GMP::Point3DC place, last, onProfile;
  QTN_ASSERT(line.GetProfile()->Densify(tolerance, joints) >= 0);
  for (int i = 0; i < joints.GetPointCount() && joints.GetPoint(i, place) >= 0; ++i)
    if (place.GetX() > start && place.GetX() < start + path.GetLength()) distances.insert(place.GetX());
  Ptr<GMP::SegmentC> segment;
  double from = start;
  for (int i = 0; path.GetSegment(i, segment) >= 0; from += segment->GetLength(), ++i) {
    const int count = segment->Densify(tolerance, joints) >= 0 ? joints.GetPointCount() - 1 : 1;
    for (int k = 0; k <= count; ++k) distances.insert(from + segment->GetLength() * k / count);
  }
  double former = -HUGE_VAL;
  for (const double distance : distances) {
    if (distance - former < shortest || path.ComputePointAlongCurve(distance - start, 0, place) < 0) continue;
    if (line.ComputePointAlongCurve(distance, 0, onProfile) >= 0) place.SetZ(onProfile.GetZ());
    if (last.HasPlan()) chords.AddSegment(GMP::LineC(last, place));
    last = place, former = distance;
  }
}

std::vector<Ptr<GMP::PolycurveC>> GetParts(const GMP::PolycurveC& curve, bool isArea, bool withHeights) {
  const auto* line = withHeights && !isArea ? dynamic_cast<const GMP::Polyline3DC*>(&curve) : nullptr;
  const bool hasProfile = line && !line->GetProfile()->IsEmpty();
  double start = 0;
  std::vector<Ptr<GMP::PolycurveC>> parts;
  Ptr<GMP::PolycurveC> open = new GMP::Area2DC;
  Ptr<GMP::PathC> path;
  for (int i = 0; i < curve.GetPathCount() && curve.GetPath(i, path) >= 0; ++i) {
    const Ptr<GMP::PolycurveC> part = isArea ? static_cast<GMP::PolycurveC*>(new GMP::Area2DC) : new GMP::Polyline3DC;
    if (hasProfile)
      AddChords(*line, *path, start, *part);
    else
      part->AddPath(*path);
    start += path->GetLength();
    if (isArea && !part->IsClosed())
      open->AddPath(*path);
    else
      parts.push_back(part);
  }
  if (!open->IsEmpty()) parts.push_back(open);
  return parts;
}

namespace {
constexpr double SAME_PLACE = 1e-4;  // metres; as the curves join their segments
constexpr double AT_END = 1e-6;

VertexT ToVertex(const GMP::VertexC& place) { return {place.GetX(), place.GetY(), place.GetZ()}; }
bool IsSamePlace(const VertexT& a, const VertexT& b) { return std::hypot(a.x - b.x, a.y - b.y) < SAME_PLACE; }
}

VertexListC::VertexListC(double tolerance) : m_tolerance(tolerance) {}
const std::vector<VertexT>& VertexListC::Get() const { return m_vertices; }

bool VertexListC::Build(ODM::DbDatabaseC* job, const GMP::PolycurveC& curve, bool bulges) {
  m_vertices.clear();
  for (int i = 0; i < curve.GetSegmentCount(); ++i) {
    Ptr<GMP::SegmentC> segment;
    if (curve.GetSegment(i, segment) >= 0 && Append(*CommonFunctionsC::ToLocalGrid(job, segment), bulges)) continue;
    m_vertices.clear();
    return false;
  }
  if (m_vertices.empty()) return false;
  const bool isClosed = curve.IsClosed() || curve.GetGeometryType() == GMP::GeometryBaseC::GT_Area2D;
  if (!isClosed) return true;
  VertexT start = m_vertices.front();
  start.bulge = 0;
  if (m_vertices.size() > 1 && IsSamePlace(m_vertices.back(), start))
    m_vertices.back() = start;
  else
    m_vertices.push_back(start);
  return true;
}

bool VertexListC::Append(const GMP::SegmentC& segment, bool bulges) {
  const GMP::Point3DC *from = segment.GetFromPoint(), *to = segment.GetToPoint();
  if (!from || !to || !from->HasPlan() || !to->HasPlan()) return false;
  if (m_vertices.empty() || !IsSamePlace(m_vertices.back(), ToVertex(*from))) m_vertices.push_back(ToVertex(*from));

  std::vector<VertexT> inner;
  if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(&segment); arc && bulges) {
    const double sweep = arc->IsClockwise() ? -arc->GetCentralAngle() : arc->GetCentralAngle();
    GMP::Point3DC middle;
    // a full circle has no bulge: two halves
    if (IsSamePlace(ToVertex(*from), ToVertex(*to)) &&
        arc->ComputePointAlongCurve(arc->GetLength() / 2, 0, middle) >= 0)
      inner.push_back(ToVertex(middle));
    const double bulge = std::tan(sweep / 4 / double(inner.size() + 1));
    m_vertices.back().bulge = bulge;
    for (VertexT& vertex : inner) vertex.bulge = bulge;
  } else if (arc) {
    if (!StrokeArc(*arc, inner)) return false;
  } else if (const auto* spline = dynamic_cast<const GMP::MultipointCurveC*>(&segment)) {
    if (!StrokeSpline(*spline, inner)) return false;
    inner.erase(inner.begin());
    inner.pop_back();
  } else if (!dynamic_cast<const GMP::LineC*>(&segment)) {  // transition curves
    GMP::Point3DCollectionC points;
    if (segment.Densify(m_tolerance, points) < 0) return false;
    GMP::Point3DC point;
    for (int i = 1; i + 1 < points.GetPointCount() && points.GetPoint(i, point) >= 0; ++i)
      inner.push_back(ToVertex(point));
  }
  m_vertices.insert(m_vertices.end(), inner.begin(), inner.end());
  m_vertices.push_back(ToVertex(*to));
  return true;
}

bool VertexListC::StrokeArc(const GMP::CircularArcC& arc, std::vector<VertexT>& inner) const {
  inner.clear();
  const double radius = std::fabs(arc.GetRadius()), length = arc.GetLength();
  if (!(radius > 0) || !(length > 0)) return false;
  if (radius < 2 * m_tolerance) return true;
  const double step = 2 * radius * std::asin(std::sqrt(8 * radius * m_tolerance) / (2 * radius));
  GMP::Point3DC point;
  for (int i = 1; i * step < length - AT_END; ++i) {
    if (arc.ComputePointAlongCurve(i * step, 0, point) < 0) return false;
    inner.push_back(ToVertex(point));
  }
  return true;
}

bool VertexListC::StrokeSpline(const GMP::MultipointCurveC& curve, std::vector<VertexT>& all) const {
  constexpr int MAX_POINTS = 100000;
  all.clear();
  if (curve.IsEmpty()) return false;
  std::vector<ZETA::Vector3T> defining, points;
  const auto add = [&](const GMP::VertexC& p) { defining.push_back({p.GetX(), p.GetY(), p.GetZ()}); };
  add(*curve.GetFromPoint());
  GMP::Point3DC inner;
  for (int i = 0; i < curve.GetPointCount() && curve.GetPoint(i, inner) >= 0; ++i) add(inner);
  add(*curve.GetToPoint());
  if (defining.size() < 3 || !ZETA::InterpolateCurve(defining, m_tolerance, MAX_POINTS, points) || points.size() < 2)
    points = defining;
  for (const ZETA::Vector3T& p : points) all.push_back({p.x, p.y, p.z});
  return true;
}

AxisT GetAxisSigns() {
  const GUI::ConfigC& user = *GUI::ConfigC::Instance();
  return {user.GetFlipEasting() ? -1.0 : 1.0, user.GetFlipNorthing() ? -1.0 : 1.0};
}

// What the user would type for one of his units: the chainage form takes a plain number in each of them.
double ToDisplayLength(double metres) {
  double unit = 1;
  return GUI::String2Value(L"1", GUI::ComboLineCtrlC::IC_Chainage, unit) && unit > 0 ? metres / unit : metres;
}
}
