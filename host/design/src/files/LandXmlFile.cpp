#include "files/LandXmlFile.h"

#include "files/Numbers.h"

namespace RCL {
// Lengths may stand before their unit, so it is looked for first. 0: there is none.
double LandXmlFileC::FindUnit(const std::filesystem::path& path) {
  struct FoundS {
    std::string name;
  };
  XML::ReaderC reader(StringC::FromPath(path));
  for (const char* tag : {"P", "F", "CrossSect", "CgPoint"}) reader.TakeEach(tag, [](const ElementT&, std::any&) {});
  reader.TakeEach("Units", [&](const ElementT& units, std::any&) {
    if (const auto system = reader.FirstChild(*units)) throw FoundS{GetAttribute(system, "linearUnit")};
  });
  try {
    reader.ReadRoot();
    return 0;
  } catch (const FoundS& unit) {
    const std::map<std::string, double> metres{{"meter", 1}, {"foot", 0.3048}, {"USSurveyFoot", 1200.0 / 3937}};
    const auto found = metres.find(unit.name);
    if (found == metres.end()) throw BadFileS{"Lengths in \"" + unit.name + "\" can't be read"};
    return found->second;
  }
}

LandXmlFileC::ElementT LandXmlFileC::Open() {
  Collect<CgPointS>("CgPoint", [this](const ElementT& e, auto& points) { TakePoint(e, points); });
  m_reader.SetDefault([]() -> XML::XMLDocObjectC* { return new XML::AnyXMLDocObjectC; });
  const auto root = m_reader.ReadRoot();
  if (!root) throw BadFileS{"The file is damaged or cut off: " + m_reader.GetError().ToUtf8()};
  if (root->GetTag() != "LandXML") throw BadFileS{"The file is no LandXML"};
  const std::string version = GetAttribute(root, "version");
  if (version != "1.0" && version != "1.1" && version != "1.2")
    throw BadFileS{"LandXML version " + version + " is not known"};
  if (m_unit == 0) throw BadFileS{"The file names no units"};
  ForEach(root, {"CgPoints"}, [&](const ElementT& e) { ReadPoints(e); });
  return root;
}

void LandXmlFileC::ForEach(const ElementT& parent, const TakeT& take) {
  for (auto child = m_reader.FirstChild(*parent); child; child = m_reader.NextChild(*parent)) take(child);
}
void LandXmlFileC::ForEach(const ElementT& parent, const std::vector<std::string_view>& way, const TakeT& take) {
  if (way.empty()) return take(parent);
  ForEach(parent, [&](const ElementT& e) {
    if (e->GetTag() == way.front()) ForEach(e, {way.begin() + 1, way.end()}, take);
  });
}
std::string LandXmlFileC::GetAttribute(const ElementT& element, const char* name) {
  const StringC* text = element->GetAttribute(name);
  return text ? text->ToUtf8() : std::string();
}
StringC LandXmlFileC::GetName(const ElementT& element, const wchar_t* otherwise) {
  const StringC* name = element->GetAttribute("name");
  return name && !name->IsEmpty() ? *name : StringC(otherwise);
}
double LandXmlFileC::GetLength(const ElementT& element, const char* name, double missing) const {
  const std::string text = GetAttribute(element, name);
  double value = 0;
  if (text.empty()) return missing;
  if (!ReadNumber(text, value) || std::isnan(value)) throw BadFileS{"\"" + text + "\" is no number"};
  return value * m_unit;
}
std::vector<double> LandXmlFileC::GetNumbers(const ElementT& element, size_t least) const {
  std::vector<double> numbers;
  if (!ReadNumbers(element->GetText().ToUtf8(), numbers) || numbers.size() < least)
    throw BadFileS{"Bad numbers in " + element->GetTag() + ": " + element->GetText().Left(40).ToUtf8()};
  for (double& number : numbers) {
    if (std::abs(number * m_unit) > FARTHEST)
      throw BadFileS{"Numbers too large in " + element->GetTag() + ": " + StrFormatA("%g", number)};
    number *= m_unit;
  }
  return numbers;
}

// --- points: northing, easting, height

static GMP::Point3DC MakePoint(const std::vector<double>& n) {
  return GMP::Point3DC(n[1], n[0], n.size() > 2 ? n[2] : GMP::NaN());
}

// A job writes all positions of a point: one under its name, which is the oID, the others as "name@number". In older
// files the oID is the number.
static int GetNameLength(const StringC& name, const StringC& id) {
  const int at = name.ReverseFind(L'@');
  return at > 0 && !id.IsEmpty() && (id == name.Left(at) || id == name.Mid(at + 1)) ? at : name.GetLength();
}

void LandXmlFileC::TakePoint(const ElementT& e, std::vector<CgPointS>& points) const {
  const StringC name = GetName(e, L"");
  if (name.IsEmpty()) {
    if (!e->GetText().IsEmpty()) points.emplace_back();  // else it names one that stands elsewhere
    return;
  }
  const std::string role = GetAttribute(e, "role");
  const int rank = role == "control point" ? 0 : role == "calculated" ? 1 : role == "measured" ? 3 : 2;
  const int length = GetNameLength(name, StringC::FromUtf8(GetAttribute(e, "oID")));
  const GMP::Point3DC place = e->GetText().IsEmpty() ? GMP::Point3DC() : MakePoint(GetNumbers(e, 2));
  points.push_back({name, StringC::FromUtf8(GetAttribute(e, "code")), length, rank, place});
}

void LandXmlFileC::ReadPoints(const ElementT& points) {
  for (const CgPointS& point : GetList<CgPointS>(points)) {
    if (!point.place.HasPlan()) continue;
    const auto [known, isNew] = m_points.try_emplace(point.name.ToUtf8(), point.place);
    if (!isNew && MAT::GetPlanDistance(known->second, point.place) > ROUNDING) m_ambiguous.insert(known->first);
    known->second = point.place;
  }
  ForEach(points, {"CgPoints"}, [&](const ElementT& e) { ReadPoints(e); });
}
GMP::Point3DC LandXmlFileC::ReadPoint(const ElementT& element) const {
  const auto point = m_points.find(GetAttribute(element, "pntRef"));
  const bool isNamed =
      point != m_points.end() && !(m_ambiguous.contains(point->first) && GetNumbers(element, 0).size() > 1);
  return MakeEnd(isNamed ? point->second : MakePoint(GetNumbers(element, 2)), isNamed ? point->first : std::string());
}

// --- lines

void LandXmlFileC::ReadGeometry(const ElementT& geometry, PlanS::LineS& line) {
  std::vector<double> partStarts;
  ForEach(geometry, [&](const ElementT& e) {
    std::map<std::string, GMP::Point3DC> points;
    std::vector<GMP::Point3DC> inner;
    ForEach(e, [&](const ElementT& p) {
      const std::string tag = p->GetTag();
      if (tag == "Start" || tag == "End" || tag == "Center") points[tag] = ReadPoint(p);
      if (tag == "PntList2D" || tag == "PntList3D") inner = ReadList(p, tag == "PntList3D" ? 3 : 2);
    });
    const std::string tag = e->GetTag();
    if (tag != "Line" && tag != "Curve" && tag != "Spiral" && tag != "IrregularLine") {
      if (tag != "Feature") m_leftOut = tag + " is not known";
      return;
    }
    if (!points.contains("Start") || !points.contains("End")) throw BadFileS{"A " + tag + " without its ends"};
    GMP::Point3DC from = points["Start"], to = points["End"];
    if (MAT::GetPlanDistance(from, to) < SHORTEST && tag != "Curve" && inner.empty())
      return;  // else it may lead around
    const int parts = line.line->GetPathCount();
    if (const auto* last = line.line->GetToPoint(); last && MAT::GetPlanDistance(from, *last) < ROUNDING) from = *last;
    const auto segment = MakeSegment(e, from, to, points["Center"], inner);
    if (!segment) return;
    if (line.line->AddSegment(*segment) != 0)
      throw BadFileS{"A " + tag + " of " + line.name.ToUtf8() + " can't be computed"};
    if (line.line->GetPathCount() != parts) partStarts.push_back(GetLength(e, "staStart", GMP::NaN()));
  });
  if (partStarts.size() > 1) line.chainage.partStarts = partStarts;
}

std::vector<GMP::Point3DC> LandXmlFileC::ReadList(const ElementT& element, size_t size) const {
  const auto numbers = GetNumbers(element, 0);
  std::vector<GMP::Point3DC> points;
  if (numbers.size() % size != 0) throw BadFileS{"A list of points is cut off"};
  for (size_t i = 0; i < numbers.size(); i += size)
    points.emplace_back(numbers[i + 1], numbers[i], size == 3 ? numbers[i + 2] : GMP::NaN());
  return points;
}

Ptr<GMP::SegmentC> LandXmlFileC::MakeSegment(const ElementT& e, const GMP::Point3DC& from, const GMP::Point3DC& to,
                                             const GMP::Point3DC& centre, const std::vector<GMP::Point3DC>& inner) {
  const std::string tag = e->GetTag();
  if (tag == "Line") return MakePtr<GMP::LineC>(from, to);
  const std::string rotation = GetAttribute(e, "rot");
  const bool isClockwise = rotation == "cw";
  if (tag != "IrregularLine" && !isClockwise && rotation != "ccw")
    throw BadFileS{"A " + tag + " that turns neither \"cw\" nor \"ccw\": \"" + rotation + "\""};
  if (tag == "Curve") {
    auto arc = MakePtr<GMP::CircularArcC>();
    if (!centre.HasPlan() || arc->Create(from, to, centre, isClockwise, 4 * ROUNDING) != 0)
      throw BadFileS{"A curve whose ends don't fit its centre"};
    return arc->GetLength() < SHORTEST ? nullptr : arc;
  }
  if (tag == "Spiral") return MakeSpiral(e, from, to, isClockwise);
  auto curve = MakePtr<GMP::MultipointCurveC>();
  curve->SetFromPoint(from), curve->SetToPoint(to);
  for (GMP::Point3DC point : inner) {                                          // the list may hold the ends too
    if (point.GetZ() == 0 && std::isnan(from.GetZ())) point.SetZ(GMP::NaN());  // so a job writes a line without heights
    if (MAT::GetPlanDistance(point, from) >= SHORTEST && MAT::GetPlanDistance(point, to) >= SHORTEST)
      curve->AddPoints(1, &point);
  }
  return curve;
}

Ptr<GMP::SegmentC> LandXmlFileC::MakeSpiral(const ElementT& e, const GMP::Point3DC& from, const GMP::Point3DC& to,
                                            bool isClockwise) {
  const std::map<std::string, GMP::TransitionCurveC::LawT> laws{{"clothoid", GMP::TransitionCurveC::TCL_Clothoid},
                                                                {"bloss", GMP::TransitionCurveC::TCL_Bloss},
                                                                {"cubic", GMP::TransitionCurveC::TCL_Cubic}};
  const std::string type = GetAttribute(e, "spiType");
  const auto law = laws.find(type);
  if (law == laws.end()) return m_leftOut = "spirals of type " + type + " are not known", nullptr;
  const auto radius = [&](const char* name) {
    const double value = GetLength(e, name, GMP::NaN());  // INF or 0: straight
    return std::isfinite(value) && value != 0 ? value : GMP::NaN();
  };
  auto curve = MakePtr<GMP::TransitionCurveC>();
  if (curve->Create(from, to, radius("radiusStart"), radius("radiusEnd"), GetLength(e, "length", 0), isClockwise,
                    4 * ROUNDING, law->second) != 0) {
    throw BadFileS{"A spiral whose ends don't fit its length and radii"};
  }
  return curve;
}
}
