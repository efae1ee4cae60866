/*
 * Turns a design written as text into features of a job, so that tests can state their input
 * briefly. FillDesign hands each line to FillerC::Take inside one transaction. Element words such
 * as straight or arc extend the line that is open; a statement word first closes it and writes it
 * to the job, after which parallel and layer find it by name. So a name has to be defined before
 * it is used. Terrain is collected by name and written last, in Finish, which must run before the
 * commit.
 */
#include "FillDesign.h"

#include "design/Surface.h"
#include "design/Writer.h"
#include "geometry/Mat.h"
#include "geometry/Plane.h"
#include "job/Transaction.h"
#include "line/Axis.h"

namespace RCL {
namespace {
using WordsT = std::istringstream;

// The direction is in radians, anticlockwise from the x axis, unlike the azimuths in the text.
// Elements move this point on before they create their segment, so the next one starts where the
// last ended.
struct PlanS {  // where the line has got to
  double x = 0, y = 0, direction = 0;
  GMP::Point3DC GetPoint() const { return GMP::Point3DC(x, y); }
  // Finds the end of a transition curve by small steps, 3 mm each for a length of 60 m. A step
  // follows the heading at its middle: the curvature at a quarter of the step, times half a step,
  // is the exact change up to there when curvature is linear, as in a clothoid. Curvature is
  // subtracted because it is positive to the right while angles grow to the left.
  void Advance(double length, const std::function<double(double)>& curvature) {  // positive to the right
    const int steps = 20000;
    const double step = length / steps;
    for (int i = 0; i < steps; ++i) {
      const double middle = direction - curvature((i + 0.25) * step) * step / 2;
      x += step * std::cos(middle), y += step * std::sin(middle);
      direction -= curvature((i + 0.5) * step) * step;
    }
  }
};

class FillerC {
 public:
  explicit FillerC(ODM::DbDatabaseC& job) : m_job(job), m_writer(job) {}

  bool Take(const std::string& text) {
    WordsT words(text.substr(0, text.find('#')));
    std::string word;
    if (!(words >> word)) return true;
    // Elements leave the line open; any other word, even an unknown one, closes it.
    if (auto element = m_elements.find(word); element != m_elements.end()) return (this->*element->second)(words);
    StoreLine();
    const auto statement = m_statements.find(word);
    return statement != m_statements.end() && (this->*statement->second)(words);
  }
  bool Finish() {
    StoreLine();
    // Terrain waits until here because several face and points statements may add to the same
    // name.
    for (const auto& [name, terrain] : m_terrains) m_writer.AddTerrain(StringC(name), terrain);
    return true;
  }

 private:
  using CallT = bool (FillerC::*)(WordsT&);
  static bool Expect(WordsT& words, const char* expected) {
    std::string word;
    return words >> word && word == expected;
  }
  bool AddSegment(const GMP::SegmentC& segment) { return m_line && m_line->AddSegment(segment) == 0; }

  bool Job(WordsT& words) {
    std::string kind;
    words >> kind;
    const std::map<std::string, int> kinds{{"road", 1}, {"rail", 2}, {"tunnel", 3}, {"dtm", 7}};
    const auto found = kinds.find(kind);
    if (found == kinds.end()) return false;
    m_job.GetJob()->SetKind(found->second);
    if (found->second != 7) m_job.GetJob()->SetSubKind(ODM::DbJobC::SubKindT(found->second));
    return true;
  }
  bool Line(WordsT& words) {
    double azimuth = 0, station = 0;
    if (!(words >> m_name) || !Expect(words, "at") || !(words >> m_at.x >> m_at.y) || !Expect(words, "azimuth") ||
        !(words >> azimuth) || !Expect(words, "station") || !(words >> station)) {
      return false;
    }
    // Azimuths run clockwise from north with 400 gon to the circle, this angle anticlockwise from
    // east: 0 becomes π/2, 50 becomes π/4 and 100 becomes 0.
    m_at.direction = std::numbers::pi * (0.5 - azimuth / 200);
    m_line = MakePtr<GMP::Polyline3DC>();
    m_chainage = {station, {}, {}};
    return true;
  }
  // Runs before each statement and once at the end, so it must do nothing when no line is open.
  // Resetting m_line keeps the line from being written twice.
  void StoreLine() {
    if (!m_line) return;
    m_lines[m_name] = m_writer.AddLine(StringC(m_name), m_line, &m_chainage);
    m_line.Reset();
  }
  bool Straight(WordsT& words) {
    double length = 0;
    if (!(words >> length)) return false;
    const auto from = m_at.GetPoint();
    m_at.x += length * std::cos(m_at.direction), m_at.y += length * std::sin(m_at.direction);
    return AddSegment(GMP::LineC(from, m_at.GetPoint()));
  }
  bool Gap(WordsT& words) {
    double length = 0;
    words >> length;
    m_at.x += length * std::cos(m_at.direction), m_at.y += length * std::sin(m_at.direction);
    // A length that can't be read is 0 and fails here too.
    return length > 0;
  }
  bool Arc(WordsT& words) {
    double length = 0, radius = 0;
    if (!(words >> length) || !Expect(words, "radius") || !(words >> radius)) return false;
    const auto from = m_at.GetPoint();
    const double d = m_at.direction;
    // The centre lies at a right angle to the direction, to the right for a positive radius and to
    // the left for a negative one. From (0, 0) heading east with radius 100 it is (0, -100); after
    // 157.08 m the direction is -π/2 and the end (100, -100).
    const GMP::Point3DC centre(m_at.x + radius * std::sin(d), m_at.y - radius * std::cos(d));
    m_at.direction -= length / radius;
    m_at.x = centre.GetX() - radius * std::sin(m_at.direction),
    m_at.y = centre.GetY() + radius * std::cos(m_at.direction);
    GMP::CircularArcC arc;
    return arc.Create(from, m_at.GetPoint(), centre, radius > 0) == 0 && AddSegment(arc);
  }
  bool Turn(WordsT& words) {  // a corner
    double gon = 0;
    words >> gon;
    m_at.direction -= gon / 200 * std::numbers::pi;
    return bool(words);
  }
  // The text doesn't give the end point, so Advance finds it from the curvature, and Create then
  // gets both ends and the length. "from" runs the same law backwards. For clothoid 60 to 300 the
  // heading turns right by 60 / (2 · 300) = 0.1 radians.
  bool Transition(WordsT& words, GMP::TransitionCurveC::LawT law) {
    double length = 0, radius = 0;
    std::string way;
    if (!(words >> length >> way >> radius) || (way != "to" && way != "from")) return false;
    const auto from = m_at.GetPoint();
    m_at.Advance(length, [&](double at) {
      double t = at / length;
      // Curvature sets in and levels off gently: a quarter of the way along it has reached 0.15625
      // of its final value, where a clothoid has 0.25.
      if (law == GMP::TransitionCurveC::TCL_Bloss) t = t * t * (3 - 2 * t);
      return (way == "to" ? t : 1 - t) / radius;
    });
    GMP::TransitionCurveC curve;
    // NaN stands for the radius at the end that joins the straight, where there is no curvature.
    const double none = GMP::NaN();
    return curve.Create(from, m_at.GetPoint(), way == "to" ? none : radius, way == "to" ? radius : none, length,
                        radius > 0, 0.005, law) == 0 &&
           AddSegment(curve);
  }
  bool Clothoid(WordsT& words) { return Transition(words, GMP::TransitionCurveC::TCL_Clothoid); }
  bool Bloss(WordsT& words) { return Transition(words, GMP::TransitionCurveC::TCL_Bloss); }
  bool Equation(WordsT& words) {
    double back = 0, ahead = 0;
    if (!Expect(words, "back") || !(words >> back) || !Expect(words, "ahead") || !(words >> ahead)) return false;
    // Stored in tenths of a millimetre, so 1200 becomes 12000000 and int32_t ends near 214748 m.
    // Ahead comes first here, though the text has back first.
    m_chainage.equations.push_back({int32_t(std::lround(ahead * 1e4)), int32_t(std::lround(back * 1e4))});
    return true;
  }
  // The points are where the gradients meet; a curve length rounds the point before it, half to
  // each side. With 0 412, 150 415 curve 60 and 545 409 the gradients are 0.02 and -0.0152. The
  // parabola then runs from 120 to 180 with the radius 60 / -0.0352 = -1705, negative on a crest.
  bool Profile(WordsT& words) {
    struct PointS {
      double x, y, curve;
    };
    std::vector<PointS> points;
    for (std::string word; words >> word;) {
      if (word == "curve") {
        if (points.empty() || !(words >> points.back().curve)) return false;
        continue;
      }
      points.push_back({std::stod(word), 0, 0});
      if (!(words >> points.back().y)) return false;
    }
    GMP::Point3DC from(points.at(0).x, points[0].y);
    for (size_t i = 1; i < points.size(); ++i) {
      const auto& p = points[i];
      const double before = (p.y - points[i - 1].y) / (p.x - points[i - 1].x), half = p.curve / 2;
      const GMP::Point3DC tangent(p.x - half, p.y - half * before);
      // Where two parabolas meet there is no straight between them, and a segment without length
      // is left out.
      if (tangent.GetX() > from.GetX() + 1e-9) m_line->GetProfile()->AddSegment(GMP::LineC(from, tangent));
      from = tangent;
      if (half == 0 || i + 1 == points.size()) continue;
      const double behind = (points[i + 1].y - p.y) / (points[i + 1].x - p.x);
      const GMP::Point3DC end(p.x + half, p.y + half * behind);
      GMP::Parabola2C parabola;
      if (parabola.Create(from, end, p.curve / (behind - before)) != 0) return false;
      m_line->GetProfile()->AddSegment(parabola);
      from = end;
    }
    return true;
  }

  // Arcs stay arcs, transition curves become chords. Distances along the parallel differ, so its profile is stretched.
  bool Parallel(WordsT& words) {
    std::string name, of;
    double offset = 0, rise = 0;
    if (!(words >> name) || !Expect(words, "of") || !(words >> of >> offset >> rise) || !m_lines.contains(of))
      return false;
    const auto line = LoaderC().LoadStringline(&m_job, m_lines[of], 0);
    const auto at = [&](double distance) {
      Ptr<Polyline3DInfoI> info;
      Ptr<Compute3DResultC> result;
      line->Compute3D(distance, offset, rise, info, result);
      return result;
    };
    auto parallel = MakePtr<GMP::Polyline3DC>();
    double reached = 0;
    const auto add = [&](double from, double to) {
      const auto start = at(from + 1e-6), middle = at((from + to) / 2), end = at(to - 1e-6);
      GMP::Point3DC a = at(from)->GetPoint(), b = at(to)->GetPoint();
      const double gap = parallel->GetSegmentCount() > 0 ? MAT::GetPlanDistance(a, *parallel->GetToPoint()) : 0;
      // A gap in the line is a gap in the parallel too. The distance has to jump with it, or the
      // profile behind the gap would lie too early.
      if (gap > 1e-3) reached += gap;
      GMP::CircularArcC arc;
      double length = 0;
      if (middle->GetElementType(ALN_Horizontal) == ET_Circle && arc.Create(a, middle->GetPoint(), b) == 0) {
        parallel->AddSegment(arc), length = arc.GetLength();
      } else {
        GMP::LineC chord(a, b);
        parallel->AddSegment(chord), length = chord.GetLength();
      }
      // The profile runs over the parallel's own length. Stretching distances by s multiplies the
      // radius of a parabola by s²: where the parallel is 1 % longer, the radius grows by 2 %.
      const double scale = length / (to - from);
      const GMP::Point3DC low(reached, a.GetZ()), high(reached + length, b.GetZ());
      GMP::Parabola2C parabola;
      const double radius = middle->GetRadius(ALN_Vertical).GetDbl();
      if (line->HasProfile() && std::isfinite(radius) && parabola.Create(low, high, -radius * scale * scale) == 0) {
        parallel->GetProfile()->AddSegment(parabola);
      } else if (line->HasProfile()) {
        parallel->GetProfile()->AddSegment(GMP::LineC(low, high));
      }
      reached += length;
    };
    for (const auto& [from, to] : AxisC::Of(*line).GetSmoothStretches()) {
      const int type = at((from + to) / 2)->GetElementType(ALN_Horizontal);
      // A chord of 1.5 m leaves a circle of 300 m radius by 1.5² / (8 · 300) = 0.94 mm. A
      // transition of 60 m becomes 40 chords.
      const int parts =
          type == ET_Straight || type == ET_Circle ? 1 : int(std::ceil((to - from) / 1.5));  // sagitta below 1 mm
      for (int i = 0; i < parts; ++i) add(from + (to - from) * i / parts, from + (to - from) * (i + 1) / parts);
    }
    ChainageInfoC info;
    line->GetChainageInfo(info);
    // Only the start is passed on; equations of the line don't reach the parallel.
    const ChainageDataS chainage{info.GetStart(), {}, {}};
    m_lines[name] = m_writer.AddLine(StringC(name), parallel, &chainage);
    return true;
  }

  bool Layer(WordsT& words) {
    std::string name, centreline, line;
    if (!(words >> name) || !Expect(words, "centreline") || !(words >> centreline) || !Expect(words, "lines"))
      return false;
    const auto layer = m_layers[name] = m_writer.AddLayer(StringC(name));
    bool hasCentreline = false;
    while (words >> line) {
      const bool isReference = line.front() == '(';
      if (isReference) line = line.substr(1, line.size() - 2);
      if (!m_lines.contains(line)) return false;
      hasCentreline = hasCentreline || line == centreline;
      // 4 marks the centreline, 16 a line that is there for reference only.
      m_writer.AddMember(layer, m_lines[line], (line == centreline ? 4 : 0) | (isReference ? 16 : 0));
    }
    // A centreline that isn't listed still joins the layer, as a reference. Its name is tested
    // first because [] would create an empty entry.
    if (!hasCentreline && m_lines.contains(centreline)) m_writer.AddMember(layer, m_lines[centreline], 4 | 16);
    return m_lines.contains(centreline);
  }
  bool Super(WordsT& words) {
    std::string layer;
    double chainage = 0, slope = 0, offset = 0, height = 0;
    if (!(words >> layer >> chainage) || !Expect(words, "slope") || !(words >> slope) || !Expect(words, "pivot") ||
        !(words >> offset >> height) || !m_layers.contains(layer)) {
      return false;
    }
    auto record = m_job.Create<ODM::DbRoadSuperElevationC>();
    record->SetFeature(m_layers[layer]);
    // One slope serves both sides: -0.025 is stored as -0.025 on the right and 0.025 on the left.
    record->SetChainage(chainage), record->SetSlopeLeft(-slope), record->SetSlopeRight(slope);
    record->SetPivotOffset(offset), record->SetPivotHeight(height);
    return true;
  }
  bool Section(WordsT& words) {
    std::string layer, kind;
    double chainage = 0, x = 0, y = 0;
    if (!(words >> chainage) || !Expect(words, "of") || !(words >> layer >> x >> y) || !m_layers.contains(layer))
      return false;
    GMP::PolycurveC curve;
    GMP::Point3DC from(x, y);
    while (words >> kind >> x >> y) {
      const GMP::Point3DC to(x, y);
      double radius = 0;
      GMP::CircularArcC arc;
      if (kind == "line")
        curve.AddSegment(GMP::LineC(from, to));
      else if (!Expect(words, "radius") || !(words >> radius) || arc.Create(from, to, radius, radius > 0) != 0)
        return false;
      else
        curve.AddSegment(arc);
      from = to;
    }
    m_writer.AddMember(m_layers[layer], m_writer.AddProfileLine(StringC("Profile"), curve, chainage));
    return true;
  }
  bool Points(WordsT& words) {
    std::string name;
    words >> name;
    std::vector<ZETA::Vector3T> points;
    for (ZETA::Vector3T p; words >> p.x >> p.y >> p.z;) points.push_back(p);
    QTN::Calculation3D calculation;
    QTN::Calculation3D::Surface surface;
    auto cloud = std::make_shared<QTN::Calculation3D::PointCloud>();
    cloud->SetPoints(points);
    surface.AddPointCloud(cloud);
    QTN::Calculation3D::MeshingParametersT meshing;
    QTN::Calculation3D::FilterParametersT filter;
    calculation.GetDefaults(meshing), calculation.GetDefaults(filter);
    // These have to follow GetDefaults, which fills the same structure.
    filter.minDistance = 1e6, filter.fallbackDistanceOutlier = 1e6;
    if (!QTN::isSuccess(calculation.Triangulate(surface, meshing, filter))) return false;
    std::array<ZETA::Vector3T, 3> t;
    for (uint32_t i = 0; QTN::isSuccess(surface.GetTriangle(i, t)); ++i) AddFace(name, t);
    return true;
  }
  bool Face(WordsT& words) {
    std::string name;
    std::array<ZETA::Vector3T, 3> t;
    words >> name;
    for (auto& p : t) words >> p.x >> p.y >> p.z;
    // A failed read leaves the stream failed, so one test after all nine numbers is enough.
    return words && AddFace(name, t);
  }
  bool AddFace(const std::string& name, const std::array<ZETA::Vector3T, 3>& t) {
    auto& terrain = m_terrains[name];
    if (!terrain) terrain = MakePtr<GMP::TerrainModelC>();
    const auto point = [](const ZETA::Vector3T& p) { return GMP::Point3DC(p.x, p.y, p.z); };
    return terrain->AddTriangle(GMP::TriangleC(point(t[0]), point(t[1]), point(t[2]))) == 0;
  }

  // The table a word stands in decides how Take treats it: a word here works on the open line, one
  // in m_statements closes that line first.
  const std::map<std::string, CallT> m_elements{{"straight", &FillerC::Straight}, {"gap", &FillerC::Gap},
                                                {"arc", &FillerC::Arc},           {"clothoid", &FillerC::Clothoid},
                                                {"bloss", &FillerC::Bloss},       {"equation", &FillerC::Equation},
                                                {"profile", &FillerC::Profile},   {"turn", &FillerC::Turn}};
  const std::map<std::string, CallT> m_statements{{"job", &FillerC::Job},           {"line", &FillerC::Line},
                                                  {"parallel", &FillerC::Parallel}, {"layer", &FillerC::Layer},
                                                  {"super", &FillerC::Super},       {"section", &FillerC::Section},
                                                  {"points", &FillerC::Points},     {"face", &FillerC::Face}};
  ODM::DbDatabaseC& m_job;
  WriterC m_writer;
  std::string m_name;
  PlanS m_at;
  Ptr<GMP::Polyline3DC> m_line;
  ChainageDataS m_chainage;
  // Holds what has been written so far under its name in the text, for later statements to refer
  // to.
  std::map<std::string, ODM::DbFeatureRefC> m_lines, m_layers;
  std::map<std::string, Ptr<GMP::TerrainModelC>> m_terrains;
};
}

bool FillDesign(ODM::DbDatabaseC& job, std::istream& text) {
  ODM::DbTransactionC transaction(&job);
  transaction.Begin();
  FillerC filler(job);
  for (std::string line; std::getline(text, line);) {
    // The first line that isn't understood ends the work before Commit is reached.
    if (!filler.Take(line)) return false;
  }
  filler.Finish();
  transaction.Commit();
  return true;
}

Ptr<LayerC> LoadLayer(ODM::DbDatabaseC& job, const wchar_t* name) {
  // The kinds are passed as bits. With this one alone, a line of the same name is no match.
  const auto feature = job.FindFeature(name, 1u << ODM::DbFeatureC::FK_RoadLayer);
  return feature.IsNull() ? nullptr : LoaderC().LoadLayer(&job, feature);
}
Ptr<StringlineC> LoadLine(ODM::DbDatabaseC& job, const wchar_t* name, unsigned flags) {
  const auto feature = job.FindFeature(name, 1u << ODM::DbFeatureC::FK_Line3D);
  return feature.IsNull() ? nullptr : LoaderC().LoadStringline(&job, feature, flags);
}
}
