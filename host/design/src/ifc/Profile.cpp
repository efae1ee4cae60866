/*
 * Turns a profile entity of a STEP file into rings of points, with lengths and angles brought to
 * the program's units. Profiles drawn freely get their rings from CurveReaderC, which follows the
 * references from curve to curve. Profiles given by numbers are looked up in a table that tells
 * what each value means; MakeOutlines builds sharp corners with radii from them, and MakeRing
 * rounds these into rings. Composite, derived and open profiles get a type but no rings. At the
 * end one bad ring empties them all, so rings are either complete or not there.
 */
#include "ifc/Profile.h"

namespace IFC {
namespace {
// Keys of ProfileS::parameters, shared by the kinds of profile: P_Fillet means the same table
// entry for I, L, T, U and Z. The numbers follow from the order, so a new entry in the middle
// shifts those behind it.
enum ParameterT {
  P_Radius,
  P_WallThickness,
  P_SemiAxis1,
  P_SemiAxis2,
  P_XDim,
  P_YDim,
  P_InnerFillet,
  P_OuterFillet,
  P_Rounding,
  P_BottomXDim,
  P_TopXDim,
  P_TopXOffset,
  P_Depth,
  P_Width,
  P_Girth,
  P_InternalFillet,
  P_OverallDepth,
  P_OverallWidth,
  P_FlangeThickness,
  P_Fillet,
  P_Thickness,
  P_EdgeRadius,
  P_LegSlope,
  P_GravityX,
  P_GravityY,
  P_FlangeWidth,
  P_WebThickness,
  P_FlangeEdge,
  P_WebEdge,
  P_WebSlope,
  P_FlangeSlope,
  P_TopFlangeWidth,
  P_TopFlangeThickness,
  P_TopFlangeFillet
};
// Goes into ProfileS::type. The first four come from branches of ReadProfile that read no
// parameters; the others reach MakeOutlines, which needs a case for each of them.
enum TypeT {
  T_ArbitraryClosed,
  T_ArbitraryOpen,
  T_Composite,
  T_Derived,
  T_AsymmetricI,
  T_Circle,
  T_CircleHollow,
  T_Ellipse,
  T_Rectangle,
  T_RectangleHollow,
  T_RectangleRounded,
  T_Trapezium,
  T_C,
  T_I,
  T_L,
  T_T,
  T_U,
  T_Z
};
struct KindS {
  TypeT type;
  std::vector<int> parameters;  // in the order of the file, behind type, name and position; -1: not told on
};
const std::map<std::string, KindS>& GetKinds() {
  static const std::map<std::string, KindS> kinds{
      {"IFCCIRCLEPROFILEDEF", {T_Circle, {P_Radius}}},
      {"IFCCIRCLEHOLLOWPROFILEDEF", {T_CircleHollow, {P_Radius, P_WallThickness}}},
      {"IFCELLIPSEPROFILEDEF", {T_Ellipse, {P_SemiAxis1, P_SemiAxis2}}},
      {"IFCRECTANGLEPROFILEDEF", {T_Rectangle, {P_XDim, P_YDim}}},
      {"IFCRECTANGLEHOLLOWPROFILEDEF",
       {T_RectangleHollow, {P_XDim, P_YDim, P_WallThickness, P_InnerFillet, P_OuterFillet}}},
      {"IFCROUNDEDRECTANGLEPROFILEDEF", {T_RectangleRounded, {P_XDim, P_YDim, P_Rounding}}},
      {"IFCTRAPEZIUMPROFILEDEF", {T_Trapezium, {P_BottomXDim, P_TopXDim, P_YDim, P_TopXOffset}}},
      {"IFCCSHAPEPROFILEDEF", {T_C, {P_Depth, P_Width, P_WallThickness, P_Girth, P_InternalFillet}}},
      {"IFCISHAPEPROFILEDEF",
       {T_I,
        {P_OverallWidth, P_OverallDepth, P_WebThickness, P_FlangeThickness, P_Fillet, P_FlangeEdge, P_FlangeSlope}}},
      {"IFCLSHAPEPROFILEDEF", {T_L, {P_Depth, P_Width, P_Thickness, P_Fillet, P_EdgeRadius, P_LegSlope}}},
      {"IFCTSHAPEPROFILEDEF",
       {T_T,
        {P_Depth, P_FlangeWidth, P_WebThickness, P_FlangeThickness, P_Fillet, P_FlangeEdge, P_WebEdge, P_WebSlope,
         P_FlangeSlope}}},
      {"IFCUSHAPEPROFILEDEF",
       {T_U, {P_Depth, P_FlangeWidth, P_WebThickness, P_FlangeThickness, P_Fillet, P_EdgeRadius, P_FlangeSlope}}},
      {"IFCZSHAPEPROFILEDEF",
       {T_Z, {P_Depth, P_FlangeWidth, P_WebThickness, P_FlangeThickness, P_Fillet, P_EdgeRadius}}},
  };
  return kinds;
}
// Two editions of the format order these differently; the elder one has fewer values.
KindS GetAsymmetricI(size_t count) {
  // Counts all values of the entity, with the three in front. Of 12 values, 3 to 10 are the eight
  // parameters listed and the last stays unread; only a longer entity has an edge radius and a
  // slope at 11 and 12.
  constexpr size_t elder = 12;
  if (count <= elder) {
    return {T_AsymmetricI,
            {P_OverallWidth, P_OverallDepth, P_WebThickness, P_FlangeThickness, P_Fillet, P_TopFlangeWidth,
             P_TopFlangeThickness, P_TopFlangeFillet}};
  }
  return {T_AsymmetricI,
          {P_OverallWidth, P_OverallDepth, P_WebThickness, P_FlangeThickness, P_Fillet, P_TopFlangeWidth,
           P_TopFlangeThickness, P_TopFlangeFillet, P_FlangeEdge, P_FlangeSlope}};
}

// Follows a curve through the file and gives its points in the program's length unit. Read chooses
// by the type of the entity, and only composite curves call it again for their parts. An empty
// ring means failure and is handed up, so that no curve comes out with a gap. It keeps references,
// so step and units must outlive it.
class CurveReaderC {
 public:
  CurveReaderC(const StepC& step, const UnitsS& units) : m_step(step), m_units(units) {}
  // The points of a closed or open curve; empty when it is of a kind that can't be made
  RingT Read(const EntityS& curve, int depth = 0) const {
    // Ends the recursion when a composite curve contains itself, directly or through others.
    constexpr int deepest = 20;
    if (depth > deepest) return {};
    if (curve.type == "IFCPOLYLINE") return ReadPoints(curve[0]);
    if (curve.type == "IFCCOMPOSITECURVE") return ReadComposite(curve, depth);
    if (curve.type == "IFCTRIMMEDCURVE") return ReadTrimmed(curve);
    if (curve.type == "IFCINDEXEDPOLYCURVE") return ReadIndexed(curve);
    // The start comes again as the last point; ReadProfile takes it off for closed profiles.
    if (curve.type == "IFCCIRCLE") return MakeArc(curve, 0, 2 * std::numbers::pi);
    return {};
  }
  PointT ReadPoint(const EntityS& point) const {
    return {point[0][0].number * m_units.length, point[0][1].number * m_units.length};
  }
  // Without an axis the system isn't turned. The direction needn't have length 1, as atan2 only
  // uses the ratio.
  double ReadAngle(const EntityS& axis) const { return axis ? std::atan2(axis[0][1].number, axis[0][0].number) : 0; }

 private:
  static void Append(RingT& to, const RingT& points) {  // joints stand once
    for (const auto& p : points) {
      // Compares with the last point only, so a closed curve keeps its repeated start at the end.
      if (to.empty() || std::hypot(p.x - to.back().x, p.y - to.back().y) > 1e-6) to.push_back(p);
    }
  }
  RingT ReadPoints(const ValueS& refs) const {
    RingT points;
    for (const auto& ref : refs.items) Append(points, {ReadPoint(m_step.Get(ref))});
    return points;
  }
  RingT ReadComposite(const EntityS& curve, int depth) const {
    RingT points;
    for (const auto& ref : curve[0].items) {
      const EntityS segment = m_step.Get(ref);
      RingT part = Read(m_step.Get(segment[2]), depth + 1);
      // Leaving out just this part would join its neighbours by a straight line that the file
      // doesn't have.
      if (part.empty()) return {};
      // Parts drawn against the direction of the whole are turned round, so that their start meets
      // the end of the part before.
      if (!segment[1].IsTrue()) std::reverse(part.begin(), part.end());
      Append(points, part);
    }
    return points;
  }
  RingT MakeArc(const EntityS& circle, double from, double to) const {
    const EntityS place = m_step.Get(circle[0]);
    const PointT centre = ReadPoint(m_step.Get(place[0]));
    const double radius = circle[1].number * m_units.length, turned = ReadAngle(m_step.Get(place[1]));
    RingT points;
    const int count = CountChords(radius, to - from);
    for (int i = 0; i <= count; ++i) {
      // from and to count from the circle's own x axis, which turned brings into the profile's
      // system. With to below from the arc runs clockwise; CountChords takes the size of the angle
      // only.
      const double angle = turned + from + (to - from) * i / count;
      points.push_back({centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)});
    }
    return points;
  }
  // Ends by parameter or by point, as the file has them
  RingT ReadTrimmed(const EntityS& curve) const {
    const EntityS basis = m_step.Get(curve[0]);
    // A trim is a list that can hold a parameter, a point or both. The first item of the wanted
    // kind is taken; without one, a default value comes back, whose kind the callers check.
    const auto find = [&](const ValueS& trim, ValueS::KindT kind) {
      for (const auto& item : trim.items) {
        if (item.kind == kind) return item;
      }
      return ValueS();
    };
    const ValueS p1 = find(curve[1], ValueS::Ref), p2 = find(curve[2], ValueS::Ref);
    if (basis.type == "IFCLINE") {
      const PointT start = ReadPoint(m_step.Get(basis[0]));
      const EntityS vector = m_step.Get(basis[1]);
      const double direction = ReadAngle(m_step.Get(vector[0])), unit = vector[1].number * m_units.length;
      const auto end = [&](const ValueS& trim, const ValueS& point) {
        if (point.kind == ValueS::Ref) return ReadPoint(m_step.Get(point));
        // The parameter counts in lengths of the line's vector: 3 with a vector of length 2 and a
        // unit of 0.001 is 0.006 from the start.
        const double way = find(trim, ValueS::Typed)[0].number * unit;
        return PointT{start.x + way * std::cos(direction), start.y + way * std::sin(direction)};
      };
      return {end(curve[1], p1), end(curve[2], p2)};
    }
    if (basis.type != "IFCCIRCLE") return {};
    const EntityS place = m_step.Get(basis[0]);
    const PointT centre = ReadPoint(m_step.Get(place[0]));
    const double turned = ReadAngle(m_step.Get(place[1]));
    const auto angle = [&](const ValueS& trim, const ValueS& point) {
      const ValueS parameter = find(trim, ValueS::Typed);
      // A parameter wins over a point, unless the file prefers CARTESIAN and there is a point to
      // use.
      if (parameter.kind == ValueS::Typed && (curve[4].text != "CARTESIAN" || point.kind != ValueS::Ref))
        return parameter[0].number * m_units.angle;
      const PointT p = ReadPoint(m_step.Get(point));
      // The point gives an angle in the profile's system; turned is taken off because MakeArc adds
      // it again.
      return std::atan2(p.y - centre.y, p.x - centre.x) - turned;
    };
    const double from = angle(curve[1], p1);
    // fmod keeps the sign, so the turn may still go the wrong way round. Forward from 350 to 10
    // degrees gives -340 and, with a full circle added, 20; backward from 10 to 350 gives 340 and
    // then -20. Equal ends make a full circle, not an empty arc.
    double turn = std::fmod(angle(curve[2], p2) - from, 2 * std::numbers::pi);
    const bool isForward = curve[3].IsTrue();
    if (isForward && turn <= 0) turn += 2 * std::numbers::pi;
    if (!isForward && turn >= 0) turn -= 2 * std::numbers::pi;
    return MakeArc(basis, from, from + turn);
  }
  RingT ReadIndexed(const EntityS& curve) const {
    RingT all, points;
    for (const auto& p : m_step.Get(curve[0])[0].items)
      all.push_back({p[0].number * m_units.length, p[1].number * m_units.length});
    // Without segments the points are joined in the order of the list.
    if (curve[1].items.empty()) return Append(points, all), points;
    for (const auto& segment : curve[1].items) {
      RingT part;
      for (const auto& index : segment[0].items) {
        // Indices count from 1. Put as a negation, the test also refuses a number that is NaN.
        if (!(index.number >= 1 && index.number <= double(all.size()))) return {};
        part.push_back(all[size_t(index.number) - 1]);
      }
      // An arc has exactly three points: start, one on the way, end. The indices of other segments
      // are joined by straight lines.
      if (segment.text == "IFCARCINDEX") part = part.size() == 3 ? MakeArc(part[0], part[1], part[2]) : RingT();
      if (part.empty()) return {};
      Append(points, part);
    }
    return points;
  }
  static RingT MakeArc(const PointT& a, const PointT& b, const PointT& c) {
    // Works relative to a, so (ux, uy) leads from a to the centre of the circle through all three.
    // For (1, 0), (0, 1), (-1, 0) d is 4 and (ux, uy) is (-1, 0), which puts the centre at the
    // origin with radius 1.
    const double bx = b.x - a.x, by = b.y - a.y, cx = c.x - a.x, cy = c.y - a.y, d = 2 * (bx * cy - by * cx);
    // Three points in a line have no circle; they stay as a straight way.
    if (std::abs(d) < 1e-12) return {a, b, c};
    const double ux = (cy * (bx * bx + by * by) - by * (cx * cx + cy * cy)) / d,
                 uy = (bx * (cx * cx + cy * cy) - cx * (bx * bx + by * by)) / d;
    const double radius = std::hypot(ux, uy), from = std::atan2(-uy, -ux);
    double turn = std::atan2(cy - uy, cx - ux) - from;
    // The sign of d tells which way a, b, c run round. The turn gets the same sign, so the arc
    // passes through b and not along the other side.
    if (d > 0 && turn < 0) turn += 2 * std::numbers::pi;
    if (d < 0 && turn > 0) turn -= 2 * std::numbers::pi;
    RingT points;
    const int count = CountChords(radius, turn);
    for (int i = 0; i <= count; ++i)
      points.push_back({a.x + ux + radius * std::cos(from + turn * i / count),
                        a.y + uy + radius * std::sin(from + turn * i / count)});
    return points;
  }
  const StepC& m_step;
  const UnitsS& m_units;
};

// Where two lines of a sloping steel section meet
PointT Meet(const PointT& a, const PointT& b, const PointT& c, const PointT& d) {
  // Writes each line as a * x + b * y = c and solves the two by determinants. The lines must not
  // be parallel, as the determinant is divided by.
  const double a1 = b.y - a.y, b1 = a.x - b.x, c1 = a1 * a.x + b1 * a.y, a2 = d.y - c.y, b2 = c.x - d.x,
               c2 = a2 * c.x + b2 * c.y;
  const double determinant = a1 * b2 - a2 * b1;
  return {(c1 * b2 - c2 * b1) / determinant, (a1 * c2 - a2 * c1) / determinant};
}
RingT MakeEllipse(double a, double b) {
  RingT ring;
  // The longer half axis sets the number of chords, since it is no smaller than the radius used
  // for a circle. The loop stops before count, so the first point doesn't come again, unlike in
  // MakeArc.
  const int count = CountChords(std::max(a, b), 2 * std::numbers::pi);
  for (int i = 0; i < count; ++i)
    ring.push_back({a * std::cos(2 * std::numbers::pi * i / count), b * std::sin(2 * std::numbers::pi * i / count)});
  return ring;
}
using OutlineT = std::vector<ABL::ProfileCornerS>;
OutlineT Join(const RingT& corners, const std::vector<double>& radii = {}) {
  OutlineT outline;
  for (size_t i = 0; i < corners.size(); ++i)
    outline.push_back({corners[i].x, corners[i].y, i < radii.size() ? radii[i] : 0});
  return outline;
}
RingT MakeRing(const OutlineT& outline) {
  RingT corners;
  std::vector<double> radii;
  for (const auto& corner : outline) corners.push_back({corner.x, corner.y}), radii.push_back(corner.radius);
  // Empty when a radius is too large for its edges; ReadProfile then drops all rings of the
  // profile.
  return Round(corners, radii);
}
OutlineT MakeRectangle(double x, double y, double radius) {
  return Join({{-x / 2, -y / 2}, {x / 2, -y / 2}, {x / 2, y / 2}, {-x / 2, y / 2}}, {radius, radius, radius, radius});
}

// Outlines stand about the middle of the box around them.
std::vector<OutlineT> MakeOutlines(TypeT type, const std::map<int, double>& parameters) {
  // Values that the file leaves out count as 0 or as the replacement given, so a section without
  // fillets gets sharp corners.
  const auto get = [&](int code, double missing = 0) {
    const auto found = parameters.find(code);
    return found == parameters.end() ? missing : found->second;
  };
  // hd and hb are half of depth and flange width, because outlines are built outwards from the
  // middle.
  const double hd = get(P_Depth) / 2, tf = get(P_FlangeThickness), tw = get(P_WebThickness),
               hb = get(P_FlangeWidth) / 2, fillet = get(P_Fillet), edge = get(P_EdgeRadius);
  switch (type) {
    case T_Circle:
      return {Join(MakeEllipse(get(P_Radius), get(P_Radius)))};
    case T_CircleHollow:
      // The outer outline comes first, the hole second. Both run counter-clockwise; Triangulate
      // turns holes round itself.
      return {Join(MakeEllipse(get(P_Radius), get(P_Radius))),
              Join(MakeEllipse(get(P_Radius) - get(P_WallThickness), get(P_Radius) - get(P_WallThickness)))};
    case T_Ellipse:
      return {Join(MakeEllipse(get(P_SemiAxis1), get(P_SemiAxis2)))};
    case T_Rectangle:
      return {MakeRectangle(get(P_XDim), get(P_YDim), 0)};
    case T_RectangleRounded:
      return {MakeRectangle(get(P_XDim), get(P_YDim), get(P_Rounding))};
    case T_RectangleHollow: {
      // The wall stands on both sides: 0.2 by 0.1 with a wall of 0.01 leaves a hole of 0.18 by
      // 0.08.
      const double wall = 2 * get(P_WallThickness);
      return {MakeRectangle(get(P_XDim), get(P_YDim), get(P_OuterFillet)),
              MakeRectangle(get(P_XDim) - wall, get(P_YDim) - wall, get(P_InnerFillet))};
    }
    case T_Trapezium: {
      // The offset counts from the lower left corner: bottom 4, top 2 and offset 1 put the top
      // between -1 and 1.
      const double b = get(P_BottomXDim), h = get(P_YDim) / 2, o = get(P_TopXOffset), c = get(P_TopXDim);
      return {Join({{-b / 2, -h}, {b / 2, -h}, {o + c - b / 2, h}, {o - b / 2, h}})};
    }
    case T_C: {
      // The outer radius is the inner one plus the wall, so both arcs share a centre and the wall
      // keeps its thickness round the bend.
      const double hw = get(P_Width) / 2, t = get(P_WallThickness), g = get(P_Girth), r = get(P_InternalFillet),
                   outer = r + t;
      return {Join({{hw - t, hd - g},
                    {hw, hd - g},
                    {hw, hd},
                    {-hw, hd},
                    {-hw, -hd},
                    {hw, -hd},
                    {hw, g - hd},
                    {hw - t, g - hd},
                    {hw - t, t - hd},
                    {t - hw, t - hd},
                    {t - hw, hd - t},
                    {hw - t, hd - t}},
                   {0, 0, outer, outer, outer, outer, 0, 0, r, r, r, r})};
    }
    case T_I:
    case T_AsymmetricI: {
      if (get(P_FlangeSlope) != 0) return {};
      // w and tf belong to the lower flange. Without values of its own the upper one takes these,
      // so one list of corners serves both kinds of I.
      const double w = get(P_OverallWidth) / 2, h = get(P_OverallDepth) / 2, web = tw / 2,
                   top = get(P_TopFlangeWidth, 2 * w) / 2, tt = get(P_TopFlangeThickness, tf);
      const double rt = get(P_TopFlangeFillet, fillet), e = get(P_FlangeEdge);
      return {Join({{-w, -h},
                    {w, -h},
                    {w, tf - h},
                    {web, tf - h},
                    {web, h - tt},
                    {top, h - tt},
                    {top, h},
                    {-top, h},
                    {-top, h - tt},
                    {-web, h - tt},
                    {-web, tf - h},
                    {-w, tf - h}},
                   {0, 0, e, fillet, rt, e, 0, 0, e, rt, fillet, e})};
    }
    case T_L: {
      // Without a width both legs are as long as the depth.
      const double hw = get(P_Width, 2 * hd) / 2, t = get(P_Thickness), s = std::tan(get(P_LegSlope));
      // The thickness holds at the middle of each leg, x = 0 or y = 0; from there the inner faces
      // get thinner towards the ends and thicker towards the corner. Meet finds where the two
      // sloping faces come together.
      const PointT foot{hw, t - hd - hw * s}, top{t - hw - hd * s, hd};
      const PointT corner = Meet(foot, {t - hw, t - hd + (hw - t) * s}, top, {t - hw + (hd - t) * s, t - hd});
      return {Join({{-hw, -hd}, {hw, -hd}, foot, corner, top, {-hw, hd}}, {0, 0, edge, fillet, edge, 0})};
    }
    case T_T: {
      const double web = tw / 2, fs = std::tan(get(P_FlangeSlope)), ws = std::tan(get(P_WebSlope));
      // The flange has its thickness halfway between middle and tip, the web has its own at half
      // the depth. Only the right side is worked out; the left one repeats it with x negated,
      // which is why the radii read the same from both ends.
      const PointT tip{hb, hd - tf + hb / 2 * fs}, foot{web - hd * ws, -hd};
      const PointT corner = Meet(foot, {web + (hd - tf) * ws, hd - tf}, tip, {web, hd - tf - (hb / 2 - web) * fs});
      const double we = get(P_WebEdge), fe = get(P_FlangeEdge);
      return {Join({foot, corner, tip, {hb, hd}, {-hb, hd}, {-tip.x, tip.y}, {-corner.x, corner.y}, {-foot.x, foot.y}},
                   {we, fillet, fe, 0, 0, fe, fillet, we})};
    }
    case T_U: {
      // The flange thickness holds at x = 0. With hb 0.05, tw 0.01, tf 0.01 and a slope of 0.08,
      // k1 is 0.004 and k2 0.0032, so the flange is 0.006 thick at its tip and 0.0132 at the web.
      const double k1 = hb * std::tan(get(P_FlangeSlope)), k2 = (hb - tw) * std::tan(get(P_FlangeSlope));
      return {Join({{-hb, -hd},
                    {hb, -hd},
                    {hb, tf - hd - k1},
                    {tw - hb, tf - hd + k2},
                    {tw - hb, hd - tf - k2},
                    {hb, hd - tf + k1},
                    {hb, hd},
                    {-hb, hd}},
                   {0, 0, edge, fillet, fillet, edge, 0, 0})};
    }
    case T_Z: {
      // The web stands on the middle and each flange includes its thickness: width 0.1 and web
      // 0.01 bring the lower flange from -0.005 to 0.095 and the upper one from 0.005 to -0.095.
      const double web = tw / 2, b = 2 * hb;
      return {Join({{-web, -hd},
                    {b - web, -hd},
                    {b - web, tf - hd},
                    {web, tf - hd},
                    {web, hd},
                    {web - b, hd},
                    {web - b, hd - tf},
                    {-web, hd - tf}},
                   {0, 0, edge, fillet, 0, 0, edge, fillet})};
    }
    default:
      return {};
  }
}
}

ProfileS ReadProfile(const StepC& step, const EntityS& entity, const UnitsS& units) {
  // Values 0 to 2 are type, name and position. Arbitrary profiles have their outer curve at 2
  // instead.
  constexpr size_t firstParameter = 3;
  ProfileS profile;
  const CurveReaderC curves(step, units);
  const auto open = [](RingT ring) {  // the first point comes again in files
    while (ring.size() > 1 && std::hypot(ring.back().x - ring[0].x, ring.back().y - ring[0].y) < 1e-6) ring.pop_back();
    return ring;
  };
  if (entity.type == "IFCARBITRARYCLOSEDPROFILEDEF" || entity.type == "IFCARBITRARYPROFILEDEFWITHVOIDS") {
    profile.type = T_ArbitraryClosed;
    profile.rings.push_back(open(curves.Read(step.Get(entity[2]))));
    for (const auto& ref : entity[3].items) profile.rings.push_back(open(curves.Read(step.Get(ref))));
  } else if (entity.type == "IFCCOMPOSITEPROFILEDEF") {
    profile.type = T_Composite;
  } else if (entity.type == "IFCDERIVEDPROFILEDEF") {
    profile.type = T_Derived;
  } else if (entity.type == "IFCARBITRARYOPENPROFILEDEF") {
    profile.type = T_ArbitraryOpen;
  } else {
    const auto found = GetKinds().find(entity.type);
    // A type that isn't known gives a profile with nothing filled in.
    if (found == GetKinds().end() && entity.type != "IFCASYMMETRICISHAPEPROFILEDEF") return profile;
    const KindS kind = found == GetKinds().end() ? GetAsymmetricI(entity.values.size()) : found->second;
    profile.type = kind.type;
    for (size_t i = 0; i < kind.parameters.size(); ++i) {
      const ValueS& value = entity[firstParameter + i];
      const int code = kind.parameters[i];
      // Slopes are angles and take the other factor; scaled as lengths they would be wrong in tan.
      const bool isAngle = code == P_LegSlope || code == P_WebSlope || code == P_FlangeSlope;
      // Values left out get no entry at all, not a 0: MakeOutlines needs the difference to replace
      // a lacking width or upper flange.
      if (value.kind == ValueS::Number)
        profile.parameters[code] = value.number * (isAngle ? units.angle : units.length);
    }
    profile.outlines = MakeOutlines(kind.type, profile.parameters);
    std::transform(profile.outlines.begin(), profile.outlines.end(), std::back_inserter(profile.rings), MakeRing);
    // The position is only noted in x, y and angle; outlines and rings stay in the profile's own
    // system.
    const EntityS place = step.Get(entity[2]);
    if (place) {
      const PointT at = curves.ReadPoint(step.Get(place[0]));
      profile.x = at.x, profile.y = at.y;
      profile.angle = curves.ReadAngle(step.Get(place[1]));
    }
  }
  // A ring needs three corners and some area. One bad hole empties the whole profile, as leaving
  // out just the hole would make it look solid.
  const bool isMade = std::all_of(profile.rings.begin(), profile.rings.end(),
                                  [](const RingT& ring) { return ring.size() > 2 && std::abs(GetArea(ring)) > 1e-12; });
  if (!isMade) profile.rings.clear();
  return profile;
}
}
