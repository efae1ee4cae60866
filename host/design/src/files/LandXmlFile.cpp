#include "files/LandXmlFile.h"

#include "files/Numbers.h"

namespace RCL {
LandXmlFileC::ElementT LandXmlFileC::Open() {
  m_reader.TakeEach("CgPoint", [](const ElementT& p, std::any& list) { TakePoint(p, In<CgPointsS>(list)); });
  m_reader.SetDefault([]() -> XML::XMLDocObjectC* { return new XML::AnyXMLDocObjectC; });
  const auto root = m_reader.ReadRoot();
  if (!root) throw BadFileS{"The file is damaged or cut off: " + m_reader.GetError().ToUtf8()};
  if (root->GetTag() != "LandXML") throw BadFileS{"The file is no LandXML"};
  const std::string version = GetAttribute(root, "version");
  if (version != "1.0" && version != "1.1" && version != "1.2")
    throw BadFileS{"LandXML version " + version + " is not known"};
  ForEach(root, [&](const ElementT& e) {
    if (e->GetTag() == "Units") ReadUnits(e);
  });
  if (m_unit == 0) throw BadFileS{"The file names no units"};
  ForEach(root, [&](const ElementT& e) {
    if (e->GetTag() == "CgPoints") ReadPoints(e);
  });
  return root;
}

void LandXmlFileC::ForEach(const ElementT& parent, const std::function<void(const ElementT&)>& take) {
  for (auto child = m_reader.FirstChild(*parent); child; child = m_reader.NextChild(*parent)) take(child);
}
std::string LandXmlFileC::GetAttribute(const ElementT& element, const char* name) {
  const StringC* text = element->GetAttribute(name);
  return text ? text->ToUtf8() : std::string();
}
StringC LandXmlFileC::GetName(const ElementT& element, const wchar_t* otherwise) {
  const StringC* name = element->GetAttribute("name");
  return name && !name->IsEmpty() ? *name : StringC(otherwise);
}
double LandXmlFileC::GetPlainLength(const ElementT& element, const char* name, double missing) {
  const std::string text = GetAttribute(element, name);
  double value = 0;
  if (text.empty()) return missing;
  if (!ReadNumber(text, value) || std::isnan(value)) throw BadFileS{"\"" + text + "\" is no number"};
  return value;
}
double LandXmlFileC::GetLength(const ElementT& element, const char* name, double missing) const {
  const double value = GetPlainLength(element, name, GMP::NaN());
  return std::isnan(value) ? missing : value * m_unit;
}
std::vector<double> LandXmlFileC::GetPlainNumbers(const ElementT& element, size_t least) {
  std::vector<double> numbers;
  if (!ReadNumbers(element->GetText().ToUtf8(), numbers) || numbers.size() < least) {
    throw BadFileS{"Bad numbers in " + element->GetTag() + ": " + element->GetText().Left(40).ToUtf8()};
  }
  return numbers;
}
double LandXmlFileC::InMetres(double number, std::string_view tag) const {
  if (std::abs(number * m_unit) > FARTHEST)
    throw BadFileS{"Numbers too large in " + std::string(tag) + ": " + StrFormatA("%g", number)};
  return number * m_unit;
}
std::vector<double> LandXmlFileC::GetNumbers(const ElementT& element, size_t least) const {
  std::vector<double> numbers = GetPlainNumbers(element, least);
  for (double& number : numbers) number = InMetres(number, element->GetTag());
  return numbers;
}

void LandXmlFileC::ReadUnits(const ElementT& units) {
  ForEach(units, [&](const ElementT& system) {
    const std::string unit = GetAttribute(system, "linearUnit");
    if (unit == "meter")
      m_unit = 1;
    else if (unit == "foot")
      m_unit = 0.3048;
    else if (unit == "USSurveyFoot")
      m_unit = 1200.0 / 3937;
    else
      throw BadFileS{"Lengths in \"" + unit + "\" can't be read"};
  });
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

void LandXmlFileC::TakePoint(const ElementT& e, CgPointsS& points) {
  const StringC name = GetName(e, L"");
  if (name.IsEmpty()) {  // without a place it names one that stands elsewhere
    points.nameless += !e->GetText().IsEmpty();
    return;
  }
  const std::string role = GetAttribute(e, "role");
  const int rank = role == "control point" ? 0 : role == "calculated" ? 1 : role == "measured" ? 3 : 2;
  const int length = GetNameLength(name, StringC::FromUtf8(GetAttribute(e, "oID")));
  CgPointsS::PointS point{name, StringC::FromUtf8(GetAttribute(e, "code")), length, rank, {}, 0};
  try {
    const auto numbers = e->GetText().IsEmpty() ? std::vector<double>() : GetPlainNumbers(e, 2);
    point.numbers = int(std::min(numbers.size(), point.place.size()));
    std::copy_n(numbers.begin(), point.numbers, point.place.begin());
    points.all.push_back(point);
  } catch (const BadFileS& bad) {
    if (points.fault.empty()) points.fault = bad.reason;
  }
}
GMP::Point3DC LandXmlFileC::GetPlace(const CgPointsS::PointS& point) const {
  std::vector<double> numbers(point.place.begin(), point.place.begin() + point.numbers);
  for (double& number : numbers) number = InMetres(number, "CgPoint");
  return MakePoint(numbers);
}

void LandXmlFileC::ReadPoints(const ElementT& points) {
  const auto& list = In<CgPointsS>(m_reader.GetKept(*points));
  if (!list.fault.empty()) throw BadFileS{list.fault};
  for (const auto& point : list.all) {
    if (point.numbers == 0) continue;
    const GMP::Point3DC place = GetPlace(point);
    const auto [known, isNew] = m_points.try_emplace(point.name.ToUtf8(), place);
    if (!isNew && GetSpan(known->second, place) > ROUNDING) m_ambiguous.insert(known->first);
    known->second = place;
  }
  ForEach(points, [&](const ElementT& e) {
    if (e->GetTag() == "CgPoints") ReadPoints(e);
  });
}
GMP::Point3DC LandXmlFileC::ReadPoint(const ElementT& element) const {
  const auto point = m_points.find(GetAttribute(element, "pntRef"));
  const bool isNamed =
      point != m_points.end() && !(m_ambiguous.contains(point->first) && GetPlainNumbers(element, 0).size() > 1);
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
    if (GetSpan(from, to) < SHORTEST && tag != "Curve" && inner.empty()) return;  // else it may lead around
    const int parts = line.line->GetPathCount();
    if (const auto* last = line.line->GetToPoint(); last && GetSpan(from, *last) < ROUNDING) from = *last;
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
    if (GetSpan(point, from) >= SHORTEST && GetSpan(point, to) >= SHORTEST) curve->AddPoints(1, &point);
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
