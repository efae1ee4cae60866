#include "base/Xml.h"
#include "design/Layer.h"
#include "files/Names.h"
#include "files/Numbers.h"
#include "files/Plan.h"
#include "job/Points.h"
#include "line/Axis.h"

namespace RCL {
namespace {
using ElementT = Ptr<XML::XMLDocObjectC>;
constexpr double SHORTEST = 1e-3;  // metres: what is below is joined to its neighbour
constexpr double UPRIGHT = 1e-5;   // points of a section that lie above each other, as exactly as offsets are written
constexpr double ROUNDING = 5e-3;  // ends in a file meet as well as its decimals allow

constexpr size_t MOST_STEPS = 1000000;  // chords between cross sections: 300 MB

struct BadFileS {
  std::string reason;
};

class LandXmlC {
 public:
  LandXmlC(const std::filesystem::path& path, PlanS& plan, bool isTunnel = false)
      : m_reader(StringC::FromPath(path)), m_plan(plan), m_isTunnel(isTunnel) {}

  void Read() {
    m_reader.TakeEach("P", [this](const ElementT& p, std::any& list) { TakePlace(p, In<PlacesS>(list)); });
    m_reader.TakeEach("F", [this](const ElementT& f, std::any& list) { TakeFace(f, In<FacesS>(list)); });
    m_reader.TakeEach("CrossSect", [this](const ElementT& section, std::any& list) {
      In<std::vector<SectionS>>(list).push_back(TakeSection(section));
    });
    const auto root = Open();
    std::set<std::string> roads;
    ForEach(root, [&](const ElementT& alignments) {
      ForEach(alignments, [&](const ElementT& alignment) {
        if (alignment->GetTag() == "Alignment") roads.insert(GetRoad(alignment).ToUtf8());
        ForEach(alignment, [&](const ElementT& e) { m_names.roads += e->GetTag() == "CrossSects"; });
      });
    });
    if (roads.size() > 1) m_names.sharedStart = GetSharedStart(*roads.begin(), *roads.rbegin());
    ForEach(root, [&](const ElementT& e) {
      if (e->GetTag() == "Alignments")
        ForEach(e, [&](const ElementT& a) {
          if (a->GetTag() == "Alignment") ReadAlignment(a);
        });
      if (e->GetTag() == "Surfaces")
        ForEach(e, [&](const ElementT& s) {
          if (s->GetTag() == "Surface") ReadSurface(s);
        });
    });
  }

  void Read(SurveyS& survey) {
    m_survey = &survey;
    for (const char* tag : {"P", "F", "CrossSect"}) m_reader.TakeEach(tag, [](const ElementT&, std::any&) {});
    const auto root = Open();
    ForEach(root, [&survey](const ElementT& e) {
      if (e->GetTag() == "CoordinateSystem") survey.coordSystem = GetName(e, L"");
    });
    if (survey.coordSystem == L"None") survey.coordSystem = {};  // so a job without one says it
    ReadJobPart(root);
    ReadSurvey(root);
    const auto tell = [&survey](int count, const char* what) {
      if (count > 0) survey.warnings.push_back(std::to_string(count) + what);
    };
    std::erase_if(m_unplaced, [this](const StringC& name) { return m_taken.contains(name); });
    tell(int(m_unplaced.size()), " points have no coordinates in the grid and are left out");
    tell(m_longNames, " points are left out: their names have more than 16 characters");
    constexpr size_t longest = 100;
    std::string twins;
    for (const StringC& name : m_twins)
      if (twins.size() < longest) twins += (twins.empty() ? ": " : ", ") + name.ToUtf8();
    tell(int(m_twins.size()), (" names stand for several points, of which the last one counts" + twins).c_str());
  }

 private:
  // The root of the file, once its units and points are read.
  ElementT Open() {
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

  // --- what was surveyed: points and lines, wherever they stand

  static constexpr char JOB_PART[] = "TesselLandXML";  // tells more about points and lines that stand above it
  static constexpr char LINE[] = "PlanFeature", AREA[] = "Parcel";

  void ReadSurvey(const ElementT& parent) {
    const CgPointsS points = Release<CgPointsS>(parent);
    if (!points.fault.empty()) throw BadFileS{points.fault};
    for (const auto& point : points.all) AddPoint(point);
    ForEach(parent, [&](const ElementT& e) {
      const std::string tag = e->GetTag();
      if (tag == LINE || tag == AREA)
        AddFeature(e);
      else if (tag != "Alignments" && tag != "Surfaces" && tag != "Survey" && tag != JOB_PART)
        ReadSurvey(e);
    });
  }
  void ReadJobPart(const ElementT& root) {
    ForEach(root, [&](const ElementT& part) {
      if (part->GetTag() != JOB_PART) return;
      ForEach(part, [&](const ElementT& e) {
        if (e->GetTag() == "Point") ReadPointOfJob(e);
        if (e->GetTag() == LINE || e->GetTag() == AREA) m_lineCodes[GetKey(e)].push_back(ReadCode(e));
      });
    });
  }
  // A job writes a height alone as a point at 0/0, and tells here which points these are.
  void ReadPointOfJob(const ElementT& point) {
    const std::string id = GetAttribute(point, "uniqueID");
    const std::string kind = GetAttribute(point, "class");
    if (kind == "navigated" || kind == "estimated") m_rough.insert(id);
    bool hasCode = false;
    ForEach(point, [&](const ElementT& e) {
      if (GetAttribute(e, "originalCoordSysKind") == "Vertical") m_heightsAlone.insert(id);
      if (e->GetTag() == "PointCode") hasCode = true;
      if (e->GetTag() != "Annotations") return;
      auto& texts = m_annotations[id];
      for (size_t i = 0; i < texts.size(); ++i)
        texts[i] = StringC::FromUtf8(GetAttribute(e, ("annotation" + std::to_string(i + 1)).c_str()));
    });
    if (hasCode) m_pointCodes[id] = ReadCode(point);
  }
  SurveyS::CodeS ReadCode(const ElementT& owner) {
    SurveyS::CodeS code;
    ForEach(owner, [&](const ElementT& e) {
      const std::string tag = e->GetTag();
      if (tag != "PointCode" && tag != "LineCode" && tag != "AreaCode") return;
      const auto get = [](const ElementT& from, const char* name) {
        return StringC::FromUtf8(GetAttribute(from, name));
      };
      code = {get(e, "code"), get(e, "codeDesc"), get(e, "codeGroup"), {}, ReadDisplay(e)};
      ForEach(e, [&](const ElementT& value) {
        if (value->GetTag() == "Attribute") code.values.emplace_back(get(value, "name"), get(value, "value"));
      });
    });
    return code;
  }
  static SDI::DisplayAttributesC ReadDisplay(const ElementT& code) {
    const auto& styles = SDI::DisplayAttributesC::LINE_STYLES;
    const auto style = std::ranges::find(styles, GetAttribute(code, "style"));
    SDI::DisplayAttributesC display;
    display.SetColour(std::strtoul(GetAttribute(code, "color").c_str(), nullptr, 16) & 0xFFFFFF);
    if (style != std::end(styles)) display.SetLineStyle(int(style - styles));
    return display;
  }
  static std::string GetKey(const ElementT& feature) { return feature->GetTag() + ' ' + GetAttribute(feature, "name"); }
  struct CgPointsS {
    struct PointS {
      StringC name, code;
      int length;  // of the point's own name in it: "name@number" is a further position
      int rank;    // the position that counts comes first, as in a job
      std::array<double, 3> place;
      int numbers;  // of the place; 0: none
    };
    std::vector<PointS> all;
    std::string fault;
  };
  // A job writes all positions of a point: one under its name, which is the oID, the others as "name@number". In older
  // files the oID is the number.
  static int GetNameLength(const StringC& name, const StringC& id) {
    const int at = name.ReverseFind(L'@');
    return at > 0 && !id.IsEmpty() && (id == name.Left(at) || id == name.Mid(at + 1)) ? at : name.GetLength();
  }
  static void TakePoint(const ElementT& e, CgPointsS& points) {
    const StringC name = GetName(e, L"");
    if (name.IsEmpty()) return;  // names one that stands elsewhere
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
  GMP::Point3DC GetPlace(const CgPointsS::PointS& point) const {
    std::vector<double> numbers(point.place.begin(), point.place.begin() + point.numbers);
    for (double& number : numbers) number = InMetres(number, "CgPoint");
    return MakePoint(numbers);
  }
  void AddPoint(const CgPointsS::PointS& e) {
    if (e.numbers == 0) return m_unplaced.insert(e.name.Left(e.length)), void();
    if (e.length > ODM::DbAbstractPointC::MAX_POINT_ID_SIZE) return ++m_longNames, void();
    const std::string id = e.name.ToUtf8();
    const auto code = m_pointCodes.find(id);
    SurveyS::PointS point{e.name.Left(e.length), {e.code, {}, {}, {}}, GetPlace(e), {}};
    if (code != m_pointCodes.end() && code->second.name == e.code) point.code = code->second;
    if (const auto found = m_annotations.find(id); found != m_annotations.end()) point.annotations = found->second;
    if (m_heightsAlone.contains(id)) point.place = GMP::Point3DC(GMP::NaN(), GMP::NaN(), point.place.GetZ());
    auto& points = m_survey->points;
    constexpr int last = 4;
    const TakenS taken{points.size(), m_rough.contains(id) ? last : e.rank, e.length != e.name.GetLength()};
    const auto [known, isNew] = m_taken.try_emplace(point.name, taken);
    TakenS& former = known->second;
    m_numbers[id] = int(former.index) + 1;
    const bool isTwin = !isNew && !taken.isNumbered && !former.isNumbered;
    if (isTwin) NoteTwin(point, points[former.index].place);
    if (isNew || isTwin) return points.push_back(point), void();
    if (taken.rank > former.rank) return;
    points[former.index] = point;
    former.rank = taken.rank;
  }
  void NoteTwin(const SurveyS::PointS& point, const GMP::Point3DC& former) {
    const bool isElsewhere =
        GetSpan(former, point.place) > ROUNDING || std::abs(former.GetZ() - point.place.GetZ()) > ROUNDING;
    if (isElsewhere) m_twins.insert(point.name);
  }
  void AddFeature(const ElementT& element) {
    PlanS::LineS line{GetName(element, L"Line"), MakePtr<GMP::Polyline3DC>(), {}};
    m_leftOut.clear();
    ForEach(element, [&](const ElementT& e) {
      if (e->GetTag() == "CoordGeom") ReadGeometry(e, line);
    });
    if (m_leftOut.empty() && line.line->IsEmpty()) m_leftOut = "it has no geometry";
    if (m_leftOut.empty())
      m_survey->lines.push_back({line.name, element->GetTag() == AREA, TakeCode(element), line.line});
    else
      m_survey->warnings.push_back(line.name.ToUtf8() + " is left out: " + m_leftOut);
  }

  SurveyS::CodeS TakeCode(const ElementT& feature) {  // those of one name stand in the same order in both parts
    auto& codes = m_lineCodes[GetKey(feature)];
    if (codes.empty()) return {};
    const SurveyS::CodeS code = codes.front();
    codes.pop_front();
    return code;
  }
  // Not where the corner is another position of the point than the one that is taken.
  int GetNumber(const std::string& point, const GMP::Point3DC& corner) const {
    const auto found = m_numbers.find(point);
    if (found == m_numbers.end()) return 0;
    const auto& taken = m_survey->points[size_t(found->second) - 1].place;
    return taken.GetX() == corner.GetX() && taken.GetY() == corner.GetY() ? found->second : 0;
  }

  void ForEach(const ElementT& parent, const std::function<void(const ElementT&)>& take) {
    for (auto child = m_reader.FirstChild(*parent); child; child = m_reader.NextChild(*parent)) take(child);
  }
  static std::string GetAttribute(const ElementT& element, const char* name) {
    const StringC* text = element->GetAttribute(name);
    return text ? text->ToUtf8() : std::string();
  }
  static StringC GetName(const ElementT& element, const wchar_t* otherwise) {
    const StringC* name = element->GetAttribute("name");
    return name && !name->IsEmpty() ? *name : StringC(otherwise);
  }
  static double GetPlainLength(const ElementT& element, const char* name, double missing) {
    const std::string text = GetAttribute(element, name);
    double value = 0;
    if (text.empty()) return missing;
    if (!ReadNumber(text, value) || std::isnan(value)) throw BadFileS{"\"" + text + "\" is no number"};
    return value;
  }
  double GetLength(const ElementT& element, const char* name, double missing) const {  // in metres, as `missing`
    const double value = GetPlainLength(element, name, GMP::NaN());
    return std::isnan(value) ? missing : value * m_unit;
  }
  // Numbers between an element's tags, as they stand
  static std::vector<double> GetPlainNumbers(const ElementT& element, size_t least) {
    std::vector<double> numbers;
    if (!ReadNumbers(element->GetText().ToUtf8(), numbers) || numbers.size() < least) {
      throw BadFileS{"Bad numbers in " + element->GetTag() + ": " + element->GetText().Left(40).ToUtf8()};
    }
    return numbers;
  }
  double InMetres(double number, std::string_view tag) const {
    if (std::abs(number * m_unit) > FARTHEST)
      throw BadFileS{"Numbers too large in " + std::string(tag) + ": " + StrFormatA("%g", number)};
    return number * m_unit;
  }
  std::vector<double> GetNumbers(const ElementT& element, size_t least) const {  // in metres
    std::vector<double> numbers = GetPlainNumbers(element, least);
    for (double& number : numbers) number = InMetres(number, element->GetTag());
    return numbers;
  }

  // --- what makes a file large is kept as numbers while it is read, since its units may stand behind it

  template <class T>
  static T& In(std::any& kept) {
    if (!kept.has_value()) kept.emplace<T>();
    if (T* list = std::any_cast<T>(&kept)) return *list;
    throw BadFileS{"An element holds lists of two kinds"};
  }
  template <class T>
  T Release(const ElementT& list) {
    std::any& kept = m_reader.GetKept(*list);
    T all = std::move(In<T>(kept));
    kept.reset();
    return all;
  }

  struct PlacesS {
    struct PlaceS {
      uint32_t id;
      std::array<double, 3> place;  // northing, easting, height
    };
    std::vector<PlaceS> all;
    std::string fault;  // the first one, told if the list is used
  };
  struct FacesS {
    std::vector<std::array<uint32_t, 4>> all;  // ids; NO_ID behind three
    std::string fault;
  };
  static constexpr uint32_t NO_ID = UINT32_MAX, FIRST_OTHER_ID = 1u << 31;

  // Nearly all ids are numbers. The others get one.
  uint32_t GetId(const std::string& text) {
    uint32_t id = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
    const bool isPlain = error == std::errc() && end == text.data() + text.size() && (text[0] != '0' || id == 0);
    if (isPlain && text.size() < 10) return id;
    return m_otherIds.try_emplace(text, FIRST_OTHER_ID + uint32_t(m_otherIds.size())).first->second;
  }
  void TakePlace(const ElementT& element, PlacesS& places) {
    try {
      const auto numbers = GetPlainNumbers(element, 3);
      places.all.push_back({GetId(GetAttribute(element, "id")), {numbers[0], numbers[1], numbers[2]}});
    } catch (const BadFileS& bad) {
      if (places.fault.empty()) places.fault = bad.reason;
    }
  }
  void TakeFace(const ElementT& element, FacesS& faces) {
    if (GetAttribute(element, "i") == "1") return;  // not part of the surface
    std::array<uint32_t, 4> corners;
    corners.fill(NO_ID);
    size_t count = 0;
    std::istringstream ids(element->GetText().ToUtf8());
    for (std::string id; ids >> id; ++count)
      if (count < corners.size()) corners[count] = GetId(id);
    if (count == 3 || count == 4)
      faces.all.push_back(corners);
    else if (faces.fault.empty())
      faces.fault = " has " + std::to_string(count) + " corners";
  }

  struct SectionS {
    struct PointS {
      std::string code;
      bool hasPlace;  // an offset and a height
      double offset, height;
    };
    struct SurfaceS {
      StringC name;
      bool isClosed;
      std::vector<PointS> points;
    };
    double station;
    std::vector<SurfaceS> surfaces;
    std::string fault;
  };
  // The last is the body of a course: its top is the surface, its underside one of its own.
  static void SplitBody(std::vector<SectionS::SurfaceS>& surfaces) {
    auto& ring = surfaces.back().points;
    const auto isPlace = [](const auto& p) { return p.hasPlace && !p.code.empty(); };
    if (ring.size() < 3 || !std::all_of(ring.begin(), ring.end(), isPlace)) return;
    if (ring.front().offset == ring.back().offset && ring.front().height == ring.back().height) ring.pop_back();
    double area = 0;  // above zero: the top runs from left to right
    for (size_t i = 0; i < ring.size(); ++i) {
      const auto &a = ring[i], &b = ring[(i + 1) % ring.size()];
      area += (b.offset - a.offset) * (a.height + b.height);
    }
    if (area < 0) std::reverse(ring.begin(), ring.end());
    const auto isAside = [](int side) {
      return [side](const auto& a, const auto& b) {
        return std::abs(a.offset - b.offset) < UPRIGHT ? a.height > b.height : side * a.offset > side * b.offset;
      };
    };
    std::rotate(ring.begin(), std::min_element(ring.begin(), ring.end(), isAside(-1)), ring.end());
    const auto right = std::min_element(ring.begin(), ring.end(), isAside(1));
    std::vector<SectionS::PointS> underside(right + 1, ring.end());
    if (underside.empty() || underside.front().offset < right->offset - UPRIGHT)
      underside.insert(underside.begin(), *right);
    if (underside.back().offset > ring.front().offset + UPRIGHT) underside.push_back(ring.front());
    ring.erase(right + 1, ring.end());
    surfaces.push_back({surfaces.back().name + L" below", false, underside});
  }
  static std::string GetCode(const ElementT& point) {
    std::string code;
    for (const char* name : {"code", "desc", "name"})  // as the program that wrote it likes it
      if (code.empty()) code = GetAttribute(point, name);
    return code;
  }
  SectionS TakeSection(const ElementT& element) {
    SectionS section{GMP::NaN(), {}, {}};
    try {
      section.station = GetPlainLength(element, "sta", GMP::NaN());
      ForEach(element, [&](const ElementT& e) {
        if (e->GetTag() != "DesignCrossSectSurf") return;
        auto& surface = section.surfaces.emplace_back();
        surface.name = GetName(e, L"");
        surface.isClosed = GetAttribute(e, "closedArea") == "true";
        bool isNamed = false;
        ForEach(e, [&](const ElementT& point) { isNamed = isNamed || !GetCode(point).empty(); });
        ForEach(e, [&](const ElementT& point) {
          if (point->GetTag() != "CrossSectPnt") return;
          const std::string format = GetAttribute(point, "dataFormat");
          const std::string code = isNamed ? GetCode(point) : "Point";
          const bool hasPlace =
              (format.empty() || format == "Offset Elevation") && (isNamed || !point->GetText().IsEmpty());
          const bool isRead = hasPlace && (m_isTunnel || !code.empty());
          const auto numbers = isRead ? GetPlainNumbers(point, 2) : std::vector<double>(2);
          surface.points.push_back({code, hasPlace, numbers[0], numbers[1]});
        });
        if (surface.isClosed && !m_isTunnel) SplitBody(section.surfaces);
      });
    } catch (const BadFileS& bad) {
      section.fault = bad.reason;
    }
    return section;
  }

  void ReadUnits(const ElementT& units) {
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
  void ReadPoints(const ElementT& points) {
    const auto& list = In<CgPointsS>(m_reader.GetKept(*points));
    if (!list.fault.empty()) throw BadFileS{list.fault};
    for (const auto& point : list.all)
      if (point.numbers > 0) m_points[point.name.ToUtf8()] = GetPlace(point);
    ForEach(points, [&](const ElementT& e) {
      if (e->GetTag() == "CgPoints") ReadPoints(e);
    });
  }
  GMP::Point3DC ReadPoint(const ElementT& element) const {
    const auto point = m_points.find(GetAttribute(element, "pntRef"));
    const bool isNamed = point != m_points.end();
    GMP::Point3DC place = isNamed ? point->second : MakePoint(GetNumbers(element, 2));
    if (m_survey && isNamed) place.SetID(GetNumber(point->first, place));
    // A road's heights are those of its profile. A kerb may have them in its points, a plan has zeros there
    if (!m_survey && (m_hasProfile || place.GetZ() == 0)) place.SetZ(GMP::NaN());
    return place;
  }

  // --- alignments

  static StringC GetRoad(const ElementT& alignment) { return GetName(alignment, L"Alignment"); }
  void ReadAlignment(const ElementT& element) {
    PlanS::LineS line{m_names.MakeRoadName(GetRoad(element)), MakePtr<GMP::Polyline3DC>(), {}};
    const double start = GetLength(element, "staStart", 0);
    if (!(std::abs(start) < FARTHEST)) throw BadFileS{line.name.ToUtf8() + " begins at an impossible station"};
    line.chainage.start = start;
    m_leftOut.clear();
    std::vector<ElementT> sections, profiles;
    ForEach(element, [&](const ElementT& profile) {
      if (profile->GetTag() != "Profile") return;
      ForEach(profile, [&](const ElementT& e) {
        if (e->GetTag() == "ProfAlign") profiles.push_back(e);
      });
    });
    m_hasProfile = !profiles.empty();
    ForEach(element, [&](const ElementT& e) {
      if (e->GetTag() == "CoordGeom") ReadGeometry(e, line);
      if (e->GetTag() == "StaEquation") ReadEquation(e, line.chainage);
      if (e->GetTag() == "CrossSects") sections.push_back(e);
    });
    const std::string name = line.name.ToUtf8();
    if (!m_leftOut.empty()) return m_plan.warnings.push_back(name + " is left out: " + m_leftOut), void();
    if (line.line->IsEmpty()) return m_plan.warnings.push_back(name + " has no geometry"), void();
    std::vector<PlanS::LineS> further;
    if (profiles.size() > 1)
      std::ranges::stable_sort(profiles, {}, [&](const ElementT& e) { return GetGap(e, line, sections); });
    for (const auto& profile : profiles) AddProfile(profile, line, further);
    const size_t centreline = m_plan.lines.size();
    m_plan.lines.push_back(line);
    const size_t layers = m_plan.layers.size();
    for (const auto& section : sections) ReadSections(section, centreline, start, GetRoad(element));
    if (m_plan.layers.size() == layers) m_plan.layers.push_back({line.name, {centreline}, centreline});
    for (const auto& other : further) {
      m_plan.layers.push_back({other.name, {m_plan.lines.size()}, m_plan.lines.size()});
      m_plan.lines.push_back(other);
    }
  }

  void ReadEquation(const ElementT& element, ChainageDataS& chainage) {
    const double ahead = GetLength(element, "staAhead", GMP::NaN());
    double back = GetLength(element, "staBack", GMP::NaN());
    if (std::isnan(back)) {  // it follows from the station that no equation changes
      back = GetLength(element, "staInternal", GMP::NaN());
      for (const EquationS& former : chainage.equations) back += (former.ahead - former.back) * 1e-4;
    }
    constexpr double most = 200000;  // what the stored form holds, in metres
    if (!(std::abs(ahead) < most) || !(std::abs(back) < most))
      throw BadFileS{"A station equation without its two values"};
    chainage.equations.push_back({int32_t(std::lround(ahead * 1e4)), int32_t(std::lround(back * 1e4))});
  }

  void ReadGeometry(const ElementT& geometry, PlanS::LineS& line) {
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
      if (std::hypot(to.GetX() - from.GetX(), to.GetY() - from.GetY()) < SHORTEST && tag != "Curve") return;
      const int parts = line.line->GetPathCount();
      if (const auto* last = line.line->GetToPoint()) {
        if (std::hypot(from.GetX() - last->GetX(), from.GetY() - last->GetY()) < ROUNDING) from = *last;
      }
      const auto segment = MakeSegment(e, from, to, points["Center"], inner);
      if (!segment) return;
      if (line.line->AddSegment(*segment) != 0)
        throw BadFileS{"A " + tag + " of " + line.name.ToUtf8() + " can't be computed"};
      if (line.line->GetPathCount() != parts) partStarts.push_back(GetLength(e, "staStart", GMP::NaN()));
    });
    if (partStarts.size() > 1) line.chainage.partStarts = partStarts;
  }

  std::vector<GMP::Point3DC> ReadList(const ElementT& element, size_t size) const {
    const auto numbers = GetNumbers(element, 0);
    std::vector<GMP::Point3DC> points;
    if (numbers.size() % size != 0) throw BadFileS{"A list of points is cut off"};
    const bool hasHeights = size == 3 && !m_hasProfile;
    for (size_t i = 0; i < numbers.size(); i += size)
      points.emplace_back(numbers[i + 1], numbers[i], hasHeights ? numbers[i + 2] : GMP::NaN());
    return points;
  }

  Ptr<GMP::SegmentC> MakeSegment(const ElementT& e, const GMP::Point3DC& from, const GMP::Point3DC& to,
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
    for (GMP::Point3DC point : inner) {  // the list may hold the ends too
      const auto isAt = [&](const GMP::Point3DC& end) {
        return std::hypot(point.GetX() - end.GetX(), point.GetY() - end.GetY()) < SHORTEST;
      };
      if (point.GetZ() == 0 && std::isnan(from.GetZ()))
        point.SetZ(GMP::NaN());  // so a job writes a line without heights
      if (!isAt(from) && !isAt(to)) curve->AddPoints(1, &point);
    }
    return curve;
  }

  Ptr<GMP::SegmentC> MakeSpiral(const ElementT& e, const GMP::Point3DC& from, const GMP::Point3DC& to,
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

  // How far all cross sections lie from the profile: those of a road far from the ground as it is, and from what runs
  // beside it or ends before them.
  double GetGap(const ElementT& align, const PlanS::LineS& line, const std::vector<ElementT>& sections) {
    const auto copy = MakePtr<GMP::Polyline3DC>(*line.line);
    try {
      ReadProfile(align, line, *copy->GetProfile());
    } catch (const BadFileS&) {
      return HUGE_VAL;
    }
    constexpr double most = 1, aside = 0.1;  // metres; of the offset, since a road is steeper than level
    const StringlineC axis(copy);
    double sum = 0;
    for (const auto& list : sections) {
      for (const SectionS& section : In<std::vector<SectionS>>(m_reader.GetKept(*list))) {
        Ptr<Polyline3DInfoI> info;
        Ptr<Compute3DResultC> place;
        axis.Compute3D(section.station * m_unit - line.chainage.start.GetDbl(), 0.0, 0.0, info, place);
        double gap = most;
        for (const auto& surface : section.surfaces)
          for (const auto& p : surface.points)
            if (place)
              gap = std::fmin(
                  gap, std::abs(p.height * m_unit - place->GetPoint().GetZ()) + aside * std::abs(p.offset * m_unit));
        sum += gap;
      }
    }
    return sum;
  }
  // Without sections nothing tells the design from the ground as it is: with each further profile the axis is a line of
  // its own.
  void AddProfile(const ElementT& align, PlanS::LineS& line, std::vector<PlanS::LineS>& further) {
    GMP::Polyline2DC& first = *line.line->GetProfile();
    const StringC name = GetName(align, L"Profile");
    if (first.IsEmpty()) return m_profile = name.ToUtf8(), ReadProfile(align, line, first);
    PlanS::LineS other{MakeLineName(line.name, name, 0, LONGEST_NAME).Left(LONGEST_NAME),
                       MakePtr<GMP::Polyline3DC>(*line.line), line.chainage};
    try {
      ReadProfile(align, line, *other.line->GetProfile());
      if (other.line->GetProfile()->IsEmpty()) return;
      m_plan.warnings.push_back(line.name.ToUtf8() + " has the heights of \"" + m_profile + "\", " +
                                other.name.ToUtf8() + " those of \"" + name.ToUtf8() + "\"");
      further.push_back(other);
    } catch (const BadFileS& bad) {
      m_plan.warnings.push_back(bad.reason);
    }
  }
  void ReadProfile(const ElementT& align, const PlanS::LineS& line, GMP::Polyline2DC& profile) {
    const std::string name = line.name.ToUtf8();
    const double length = line.line->GetLength(), start = line.chainage.start.GetDbl();
    std::vector<TangentPointS> points;
    ForEach(align, [&](const ElementT& e) {
      const std::string tag = e->GetTag();
      if (tag == "Feature") return;
      if (tag != "PVI" && tag != "ParaCurve" && tag != "UnsymParaCurve" && tag != "CircCurve")
        throw BadFileS{"The profile of " + name + " has a " + tag + ", which is not known"};
      const auto numbers = GetNumbers(e, 2);
      TangentPointS point{numbers[0] - start, numbers[1]};
      if (tag != "PVI") point.length = GetLength(e, "length", 0);
      if (tag == "UnsymParaCurve") {
        const double in = GetLength(e, "lengthIn", 0);
        point.length = in + GetLength(e, "lengthOut", 0);
        if (point.length > 0) point.shareBefore = in / point.length;
      }
      if (tag == "CircCurve") point.radius = std::abs(GetLength(e, "radius", 0));
      const bool isTwin = !points.empty() && std::abs(points.back().distance - point.distance) < SHORTEST &&
                          std::abs(points.back().height - point.height) < ROUNDING;
      if (!isTwin || tag != "PVI") points.push_back(point);
    });
    if (!points.empty()) {  // its ends have a height also when their stations are written with few decimals
      double &first = points.front().distance, &last = points.back().distance;
      if (first < ROUNDING) first = std::min(first, 0.0);
      if (length - last < ROUNDING) last = std::max(last, length);
    }
    if (!MakeProfile(points, profile)) throw BadFileS{"The profile of " + name + " can't be computed"};
  }

  // --- cross sections: points of one code become a line that keeps its offset and height between them

  struct SectionPointS {
    double distance, offset, rise;  // rise: above the profile, or above zero without one
  };
  class SurfaceC {  // its lines stand from left to right, those of a kerb as the sections lead over it
   public:
    struct LineS {
      std::string name;
      std::vector<SectionPointS> points;
    };
    // A section's points, from left to right
    void Add(std::vector<std::pair<std::string, SectionPointS>>& section) {
      auto next = lines.begin();
      for (auto& [name, point] : section) {
        auto [place, isNew] = m_places.try_emplace(name);
        if (isNew) place->second = lines.insert(next, {name, {}});
        place->second->points.push_back(point);
        next = std::next(place->second);
      }
    }
    std::list<LineS> lines;

   private:
    std::map<std::string, std::list<LineS>::iterator> m_places;
  };
  // Sections are written from left to right, from right to left, or outwards from the axis.
  static void SortFromLeft(std::vector<std::pair<std::string, SectionPointS>>& section) {
    const auto isLeftOf = [](const auto& a, const auto& b) { return a.second.offset < b.second.offset; };
    for (size_t first = 0, last = 0; first < section.size(); first = last) {
      const double offset = section[first].second.offset;
      while (last < section.size() && std::abs(section[last].second.offset - offset) < UPRIGHT)
        section[last++].second.offset = offset;
      const bool goesLeft = first > 0 ? isLeftOf(section[first], section[first - 1])
                                      : last < section.size() && isLeftOf(section[last], section[first]);
      if (goesLeft) std::reverse(section.begin() + long(first), section.begin() + long(last));
    }
    std::stable_sort(section.begin(), section.end(), isLeftOf);
  }

  static constexpr char POINT[] = "CrossSectPnt";
  void WarnOnce(const std::string& text) {  // not for each of a thousand sections
    if (std::ranges::find(m_plan.warnings, text) == m_plan.warnings.end()) m_plan.warnings.push_back(text);
  }

  void ReadSections(const ElementT& sections, size_t centreline, double start, const StringC& road) {
    const StringlineC axis(m_plan.lines[centreline].line);
    const auto at = [&axis](double distance, double offset) {
      Ptr<Polyline3DInfoI> info;
      Ptr<Compute3DResultC> place;
      axis.Compute3D(distance, offset, 0.0, info, place);
      return place;
    };
    const double length = axis.GetLength().GetDbl();
    std::map<std::string, SurfaceC> surfaces;
    std::map<std::string, std::vector<PlanS::ProfileS>> tunnels;
    std::vector<double> distances;
    for (const SectionS& section : Release<std::vector<SectionS>>(sections)) {
      const double written = section.station * m_unit - start, distance = std::clamp(written, 0.0, length);
      const bool isStationBad = std::isnan(section.station) && !section.fault.empty();
      if (!(std::abs(written - distance) < 4 * ROUNDING) && !isStationBad) {
        WarnOnce("Cross sections beside their alignment are left out");
        continue;
      }
      if (!section.fault.empty()) throw BadFileS{section.fault};
      if (section.surfaces.empty()) continue;  // of the ground alone
      distances.push_back(distance);
      const double level = axis.HasProfile() ? at(distance, 0)->GetPoint().GetZ() : 0;
      for (const SectionS::SurfaceS& surface : section.surfaces) {
        const std::string name = surface.name.ToUtf8();
        if (GMP::PolycurveC profile; m_isTunnel && ReadTunnelProfile(surface, level, profile)) {
          tunnels[name].push_back({name.empty() ? L"Profile" : surface.name, profile, start + distance});
          continue;
        }
        std::vector<std::pair<std::string, SectionPointS>> points;
        for (const auto& [code, hasPlace, offset, height] : surface.points) {
          if (!hasPlace || code.empty()) {
            WarnOnce("Points of cross sections without code or height are left out");
            continue;
          }
          const double across = InMetres(offset, POINT), beside = std::abs(across) < UPRIGHT ? 0 : across;
          const char* side = beside < 0 ? " L" : beside > 0 ? " R" : "";
          points.push_back({code + side, {distance, beside, InMetres(height, POINT) - level}});
        }
        if (points.empty()) continue;
        SortFromLeft(points);
        // Points of one code are counted outwards: what a section has more lies outside
        std::map<std::string, int> seen;
        const auto count = [&seen](auto& point) {
          if (const int number = ++seen[point.first]; number > 1) point.first += std::to_string(number);
        };
        const auto right =
            std::find_if(points.begin(), points.end(), [](const auto& p) { return p.second.offset >= 0; });
        std::for_each(std::make_reverse_iterator(right), points.rend(), count);
        std::for_each(right, points.end(), count);
        surfaces[name].Add(points);
      }
    }
    for (auto& [name, profiles] : tunnels) {
      if (profiles.size() == 1) {  // one for the whole tunnel
        profiles.push_back(profiles.front());
        profiles.front().chainage = start, profiles.back().chainage = start + axis.GetLength().GetDbl();
      }
      m_plan.layers.push_back({name.empty() ? m_plan.lines[centreline].name : StringC::FromUtf8(name),
                               {centreline},
                               centreline,
                               std::move(profiles)});
    }
    std::sort(distances.begin(), distances.end());
    const auto stretches = GetStretches(AxisC::Of(axis));
    const int shared = surfaces.size() > 1 ? GetSharedStart(surfaces.begin()->first, surfaces.rbegin()->first) : 0;
    constexpr int leastOfRoad = 3;  // a blank and two letters, else only a number tells the left edges from the right
    const int room = m_names.roads > 1 && surfaces.size() == 1 ? LONGEST_NAME - leastOfRoad : LONGEST_NAME;
    for (auto& [name, surface] : surfaces) {
      const StringC course = name.empty() ? m_plan.lines[centreline].name : StringC::FromUtf8(name);
      const StringC layerName = course.GetLength() > LONGEST_NAME ? course.Mid(shared) : course;
      const bool namesRoad = name.empty() || layerName.Find(road) >= 0;
      PlanS::LayerS layer{namesRoad ? layerName : m_names.AddRoad(layerName, road), {centreline}, centreline};
      for (auto& [code, points] : surface.lines) {
        const auto line = JoinSections(points, distances, stretches, axis, at);
        if (line->IsEmpty()) continue;
        // Those of two courses lie above each other: no map tells which is which
        const StringC lineName =
            MakeLineName(StringC::FromUtf8(code), surfaces.size() > 1 ? course : StringC(), shared, room);
        layer.lines.push_back(m_plan.lines.size());
        m_plan.lines.push_back({m_names.AddRoad(lineName, road), line, {start + points.front().distance, {}, {}}});
      }
      m_plan.layers.push_back(layer);
    }
  }

  // False: the points don't close
  bool ReadTunnelProfile(const SectionS::SurfaceS& surface, double level, GMP::PolycurveC& profile) const {
    std::vector<GMP::Point3DC> points;
    for (const auto& point : surface.points) {
      if (!point.hasPlace) continue;
      const GMP::Point3DC place(InMetres(point.offset, POINT), InMetres(point.height, POINT) - level);
      if (points.empty() || GetSpan(points.back(), place) >= SHORTEST) points.push_back(place);
    }
    const bool meets = points.size() > 1 && GetSpan(points.front(), points.back()) < ROUNDING;
    if (meets) points.pop_back();
    if (points.size() < 3 || (!meets && !surface.isClosed)) return false;
    for (size_t i = 0; i < points.size(); ++i)
      profile.AddSegment(GMP::LineC(points[i], points[(i + 1) % points.size()]));
    return true;
  }
  static double GetSpan(const GMP::Point3DC& a, const GMP::Point3DC& b) {
    return std::hypot(a.GetX() - b.GetX(), a.GetY() - b.GetY());
  }

  struct StretchS {  // without a corner
    double from, to;
    double step;  // so long may a chord be; 0: as long as the stretch
  };
  static std::vector<StretchS> GetStretches(const AxisC& axis) {
    constexpr double sagitta = 1e-3, shortest = 0.25;  // kerbs of a roundabout are narrow arcs
    std::vector<StretchS> stretches;
    for (const auto& [from, to] : axis.GetSmoothStretches()) {
      double curvature = 0;
      for (const double part : {0.001, 0.5, 0.999}) {
        const double distance = from + part * (to - from);
        const auto plan = axis.GetPlan(distance, false);
        const double radius = axis.GetHeight(distance, plan, false).radius;
        curvature = std::max({curvature, std::abs(plan.curvature), std::isnan(radius) ? 0 : std::abs(1 / radius)});
      }
      stretches.push_back({from, to, curvature > 1e-12 ? std::max(shortest, std::sqrt(8 * sagitta / curvature)) : 0});
    }
    return stretches;
  }
  // The ends of the chords from one section to the next. The start isn't among them.
  static std::vector<double> GetSteps(const std::vector<StretchS>& stretches, double from, double to) {
    std::vector<double> steps;
    double at = from;
    auto stretch = std::upper_bound(stretches.begin(), stretches.end(), from + SHORTEST,
                                    [](double distance, const StretchS& s) { return distance < s.to; });
    for (; stretch != stretches.end() && stretch->from < to - SHORTEST; ++stretch) {
      if (stretch->from > at + SHORTEST) steps.push_back(at = stretch->from);  // across a gap
      const double length = std::min(stretch->to, to) - at;
      const double wanted = stretch->step > 0 ? std::ceil(length / stretch->step) : 1;
      if (wanted > MOST_STEPS) throw BadFileS{"Cross sections lie too far apart"};
      const int count = std::max(1, int(wanted));
      for (int k = 1; k <= count; ++k) steps.push_back(at + k * length / count);
      at += length;
    }
    if (steps.empty() || to > at + SHORTEST) steps.push_back(to);
    steps.back() = to;
    return steps;
  }

  template <class AtT>
  Ptr<GMP::Polyline3DC> JoinSections(std::vector<SectionPointS>& points, const std::vector<double>& distances,
                                     const std::vector<StretchS>& stretches, const StringlineC& axis, const AtT& at) {
    std::sort(points.begin(), points.end(), [](const auto& a, const auto& b) { return a.distance < b.distance; });
    const auto place = [&](const SectionPointS& p) {
      const auto result = at(p.distance, p.offset);
      const double level = axis.HasProfile() ? at(p.distance, 0)->GetPoint().GetZ() : 0;
      return GMP::Point3DC(result->GetPoint().GetX(), result->GetPoint().GetY(), level + p.rise);
    };
    auto line = MakePtr<GMP::Polyline3DC>();
    for (size_t i = 1; i < points.size(); ++i) {
      const auto &a = points[i - 1], &b = points[i];
      const auto between = std::upper_bound(distances.begin(), distances.end(), a.distance + SHORTEST);
      if (between == distances.end() || *between < b.distance - SHORTEST)
        continue;  // a section without this code parts the line
      auto steps = GetSteps(stretches, a.distance, b.distance);
      if ((m_sectionSteps += steps.size()) > MOST_STEPS) throw BadFileS{"Cross sections lie too far apart"};
      steps.pop_back();
      const GMP::Point3DC from = place(a), to = place(b);
      GMP::MultipointCurveC bend;  // one element: whoever stakes the line isn't led to each of its chords
      bend.SetFromPoint(from), bend.SetToPoint(to);
      for (const double distance : steps) {
        const double t = (distance - a.distance) / (b.distance - a.distance);
        const auto between = place({distance, std::lerp(a.offset, b.offset, t), std::lerp(a.rise, b.rise, t)});
        bend.AddPoints(1, &between);
      }
      if (steps.empty())
        line->AddSegment(GMP::LineC(from, to));
      else
        line->AddSegment(bend);
    }
    return line;
  }

  // --- surfaces

  void AddPlaces(PlacesS&& list, std::vector<PlacesS::PlaceS>& places) const {
    if (!list.fault.empty()) throw BadFileS{list.fault};
    for (auto& entry : list.all)
      for (double& number : entry.place) number = InMetres(number, "P");
    if (places.empty())
      places = std::move(list.all);
    else
      places.insert(places.end(), list.all.begin(), list.all.end());
    std::stable_sort(places.begin(), places.end(), [](const auto& a, const auto& b) { return a.id < b.id; });
  }
  // The answer counts those without an area, which are left out.
  static int AddFaces(const FacesS& list, const std::vector<PlacesS::PlaceS>& places, const std::string& surface,
                      GMP::TerrainModelC& terrain) {
    const std::string face = "A face of " + surface;
    const auto find = [&](uint32_t id) {  // of two with one id the last
      const auto behind = std::upper_bound(places.begin(), places.end(), id,
                                           [](uint32_t wanted, const auto& entry) { return wanted < entry.id; });
      if (behind == places.begin() || std::prev(behind)->id != id)
        throw BadFileS{face + " names a point that is not there"};
      const auto& [northing, easting, height] = std::prev(behind)->place;
      return GMP::Point3DC(easting, northing, height);
    };
    int flat = 0;
    for (const auto& ids : list.all) {
      const GMP::Point3DC first = find(ids[0]), third = find(ids[2]);
      if (terrain.AddTriangle(GMP::TriangleC(first, find(ids[1]), third)) != 0) ++flat;
      if (ids[3] != NO_ID && terrain.AddTriangle(GMP::TriangleC(first, third, find(ids[3]))) != 0) ++flat;
    }
    if (!list.fault.empty()) throw BadFileS{face + list.fault};
    return flat;
  }

  void ReadSurface(const ElementT& element) {
    const StringC name = GetName(element, L"Surface");
    ForEach(element, [&](const ElementT& definition) {
      if (definition->GetTag() != "Definition") return;
      std::vector<PlacesS::PlaceS> places;
      auto terrain = MakePtr<GMP::TerrainModelC>();
      int flat = 0;
      ForEach(definition, [&](const ElementT& list) {
        if (list->GetTag() == "Pnts") AddPlaces(Release<PlacesS>(list), places);
        if (list->GetTag() == "Faces") flat += AddFaces(Release<FacesS>(list), places, name.ToUtf8(), *terrain);
      });
      if (flat > 0)
        m_plan.warnings.push_back(name.ToUtf8() + ": " + std::to_string(flat) + " triangles without area are left out");
      if (terrain->GetTriangleCount() > 0)
        m_plan.terrains.emplace_back(name, terrain);
      else
        m_plan.warnings.push_back(name.ToUtf8() + " has no triangles");
    });
  }

  XML::ReaderC m_reader;
  PlanS& m_plan;
  bool m_isTunnel;
  double m_unit = 0;  // metres
  std::map<std::string, GMP::Point3DC> m_points;
  std::unordered_map<std::string, uint32_t> m_otherIds;  // of a surface's points
  std::string m_leftOut;                                 // why the present line can't be taken
  bool m_hasProfile = false;                             // whether the present line has one
  std::string m_profile;                                 // the name of its first
  size_t m_sectionSteps = 0;
  RoadNamesS m_names;
  SurveyS* m_survey = nullptr;
  struct TakenS {
    size_t index;
    int rank;
    bool isNumbered;  // "name@number"
  };
  std::map<StringC, TakenS> m_taken;  // points of the survey
  // Of a job's points by their name in the file, and of its lines and areas by GetKey.
  std::set<std::string> m_heightsAlone, m_rough;
  std::map<std::string, SurveyS::CodeS> m_pointCodes;
  std::map<std::string, std::array<StringC, 4>> m_annotations;
  std::map<std::string, int> m_numbers;
  std::map<std::string, std::deque<SurveyS::CodeS>> m_lineCodes;
  std::set<StringC> m_unplaced;  // also of points whose other positions have coordinates
  int m_longNames = 0;
  std::set<StringC> m_twins;  // of points at several places
};
}

bool ReadLandXml(const std::filesystem::path& path, PlanS& plan, bool isTunnel) {
  try {
    LandXmlC(path, plan, isTunnel).Read();
    return true;
  } catch (const BadFileS& bad) {
    plan.warnings.push_back(bad.reason);
    return false;
  }
}

bool ReadSurvey(const std::filesystem::path& path, SurveyS& survey) {
  PlanS unused;
  try {
    survey = {};
    LandXmlC(path, unused).Read(survey);
    if (!survey.points.empty() || !survey.lines.empty()) return true;
    if (survey.warnings.empty()) survey.warnings.emplace_back("The file holds neither points nor lines");
  } catch (const BadFileS& bad) {
    survey.warnings.push_back(bad.reason);
  }
  return false;
}
}
