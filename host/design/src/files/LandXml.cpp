#include <unordered_map>

#include "design/Layer.h"
#include "files/Heights.h"
#include "files/LandXmlFile.h"
#include "files/Numbers.h"
#include "files/Sections.h"

namespace RCL {
namespace {
// Alignments with their cross sections, and terrain
class LandXmlC : LandXmlFileC {
 public:
  LandXmlC(const std::filesystem::path& path, PlanS& plan, bool isTunnel)
      : LandXmlFileC(path), m_plan(plan), m_surfaces(plan, m_names, isTunnel) {}

  void Read() {
    Collect<PlaceS>("P", [this](const ElementT& e, auto& places) { TakePlace(e, places); });
    Collect<uint32_t>("F", [this](const ElementT& e, auto& faces) { TakeFace(e, faces); });
    Collect<SectionS>("CrossSect", [this](const ElementT& e, auto& all) { all.push_back(TakeSection(e)); });
    const auto root = Open();
    ForEach(root, {"Alignments", "Alignment"}, [&](const ElementT& e) { m_names.all.insert(GetRoad(e)); });
    ForEach(root, {"Alignments", "Alignment", "CrossSects"}, [&](const ElementT&) { ++m_names.roads; });
    ForEach(root, {"Alignments", "Alignment"}, [&](const ElementT& e) { ReadAlignment(e); });
    ForEach(root, {"Surfaces", "Surface"}, [&](const ElementT& e) { ReadSurface(e); });
  }

 private:
  // --- alignments

  static StringC GetRoad(const ElementT& alignment) { return GetName(alignment, L"Alignment"); }
  void ReadAlignment(const ElementT& element) {
    PlanS::LineS line{m_names.MakeRoadName(GetRoad(element)), MakePtr<GMP::Polyline3DC>(), {}};
    const double start = GetLength(element, "staStart", 0);
    if (!(std::abs(start) < FARTHEST)) throw BadFileS{line.name.ToUtf8() + " begins at an impossible station"};
    line.chainage.start = start;
    m_leftOut.clear();
    ForEach(element, {"CoordGeom"}, [&](const ElementT& e) { ReadGeometry(e, line); });
    ForEach(element, {"StaEquation"}, [&](const ElementT& e) { ReadEquation(e, line.chainage); });
    const std::string name = line.name.ToUtf8();
    if (!m_leftOut.empty()) return m_plan.warnings.push_back(name + " is left out: " + m_leftOut), void();
    if (line.line->IsEmpty()) return m_plan.warnings.push_back(name + " has no geometry"), void();
    std::vector<std::vector<SectionS>> sections;
    std::vector<ElementT> profiles;
    ForEach(element, {"CrossSects"}, [&](const ElementT& e) {
      auto& all = sections.emplace_back(std::move(GetList<SectionS>(e)));
      std::ranges::stable_sort(all, {}, [](const auto& s) { return std::isnan(s.station) ? 0 : s.station; });
    });
    ForEach(element, {"Profile", "ProfAlign"}, [&](const ElementT& e) { profiles.push_back(e); });
    // A road's heights are those of its profile. A kerb may have them in its points
    if (!profiles.empty() || !HasHeights(*line.line)) DropHeights(*line.line);
    std::vector<PlanS::LineS> further;
    if (profiles.size() > 1)
      std::ranges::stable_sort(profiles, {}, [&](const ElementT& e) { return GetGap(e, line, sections); });
    for (const auto& profile : profiles) AddProfile(profile, line, further);
    const size_t centreline = m_plan.lines.size();
    m_plan.lines.push_back(line);
    const size_t layers = m_plan.layers.size();
    for (const auto& list : sections) m_surfaces.Add(list, centreline, GetRoad(element));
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
  // How far all cross sections lie from the profile: those of a road far from the ground as it is, and from what runs
  // beside it or ends before them.
  double GetGap(const ElementT& align, const PlanS::LineS& line, const std::vector<std::vector<SectionS>>& sections) {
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
      for (const SectionS& section : list) {
        Ptr<Polyline3DInfoI> info;
        Ptr<Compute3DResultC> place;
        axis.Compute3D(section.station - line.chainage.start.GetDbl(), 0.0, 0.0, info, place);
        double gap = most;
        for (const auto& surface : section.surfaces)
          for (const auto& p : surface.points)
            if (place) gap = std::fmin(gap, std::abs(p.height - place->GetPoint().GetZ()) + aside * std::abs(p.offset));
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
    PlanS::LineS other{MakeAxisName(line.name, name), MakePtr<GMP::Polyline3DC>(*line.line), line.chainage};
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

  // --- cross sections

  static std::string GetCode(const ElementT& point) {
    std::string code;
    for (const char* name : {"code", "desc", "name"})  // as the program that wrote it likes it
      if (code.empty()) code = GetAttribute(point, name);
    return code;
  }
  SectionS TakeSection(const ElementT& element) {
    SectionS section{GetLength(element, "sta", GMP::NaN()), {}, {}};
    try {
      ForEach(element, {"DesignCrossSectSurf"}, [&](const ElementT& e) {
        auto& surface = section.surfaces.emplace_back();
        surface.name = GetName(e, L"");
        surface.isClosed = GetAttribute(e, "closedArea") == "true";
        ForEach(e, {"CrossSectPnt"}, [&](const ElementT& point) {
          const std::string format = GetAttribute(point, "dataFormat"), code = GetCode(point);
          const bool hasPlace =
              (format.empty() || format == "Offset Elevation") && !(code.empty() && point->GetText().IsEmpty());
          const auto numbers = hasPlace ? GetNumbers(point, 2) : std::vector<double>(2);
          surface.points.push_back({code.empty() ? "Point" : code, hasPlace, numbers[0], numbers[1]});
        });
      });
    } catch (const BadFileS& bad) {
      section.fault = bad.reason;
    }
    return section;
  }

  // --- surfaces

  struct PlaceS {
    uint32_t id;
    double northing, easting, height;
  };
  static constexpr uint32_t END = UINT32_MAX, FIRST_OTHER_ID = 1u << 31;

  // Nearly all ids are numbers. The others get one.
  uint32_t GetId(const std::string& text) {
    uint32_t id = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), id);
    const bool isPlain = error == std::errc() && end == text.data() + text.size() && (text[0] != '0' || id == 0);
    if (isPlain && text.size() < 10) return id;
    return m_otherIds.try_emplace(text, FIRST_OTHER_ID + uint32_t(m_otherIds.size())).first->second;
  }
  void TakePlace(const ElementT& element, std::vector<PlaceS>& places) {
    const auto numbers = GetNumbers(element, 3);
    places.push_back({GetId(GetAttribute(element, "id")), numbers[0], numbers[1], numbers[2]});
  }
  void TakeFace(const ElementT& element, std::vector<uint32_t>& faces) {  // the ids of its corners, and END
    if (GetAttribute(element, "i") == "1") return;                        // not part of the surface
    std::istringstream ids(element->GetText().ToUtf8());
    for (std::string id; ids >> id;) faces.push_back(GetId(id));
    faces.push_back(END);
  }
  static void AddPlaces(std::vector<PlaceS> list, std::vector<PlaceS>& places) {
    if (places.empty())
      places = std::move(list);
    else
      places.insert(places.end(), list.begin(), list.end());
    std::ranges::stable_sort(places, {}, &PlaceS::id);
  }
  // The answer counts those without an area, which are left out.
  static int AddFaces(const std::vector<uint32_t>& faces, const std::vector<PlaceS>& places, const std::string& surface,
                      GMP::TerrainModelC& terrain) {
    const std::string face = "A face of " + surface;
    const auto find = [&](uint32_t id) {  // of two with one id the last
      const auto behind = std::ranges::upper_bound(places, id, {}, &PlaceS::id);
      if (behind == places.begin() || std::prev(behind)->id != id)
        throw BadFileS{face + " names a point that is not there"};
      const PlaceS& place = *std::prev(behind);
      return GMP::Point3DC(place.easting, place.northing, place.height);
    };
    int flat = 0;
    for (auto corner = faces.begin(); corner != faces.end(); ++corner) {
      const auto end = std::find(corner, faces.end(), END);
      const auto count = end - corner;
      if (count != 3 && count != 4) throw BadFileS{face + " has " + std::to_string(count) + " corners"};
      const GMP::Point3DC first = find(corner[0]), third = find(corner[2]);
      if (terrain.AddTriangle(GMP::TriangleC(first, find(corner[1]), third)) != 0) ++flat;
      if (count == 4 && terrain.AddTriangle(GMP::TriangleC(first, third, find(corner[3]))) != 0) ++flat;
      corner = end;
    }
    return flat;
  }

  void ReadSurface(const ElementT& element) {
    const StringC name = GetName(element, L"Surface");
    ForEach(element, {"Definition"}, [&](const ElementT& definition) {
      std::vector<PlaceS> places;
      auto terrain = MakePtr<GMP::TerrainModelC>();
      int flat = 0;
      ForEach(definition, [&](const ElementT& list) {
        if (list->GetTag() == "Pnts") AddPlaces(std::move(GetList<PlaceS>(list)), places);
        if (list->GetTag() == "Faces") flat += AddFaces(GetList<uint32_t>(list), places, name.ToUtf8(), *terrain);
      });
      if (flat > 0)
        m_plan.warnings.push_back(name.ToUtf8() + ": " + std::to_string(flat) + " triangles without area are left out");
      if (terrain->GetTriangleCount() > 0)
        m_plan.terrains.emplace_back(name, terrain);
      else
        m_plan.warnings.push_back(name.ToUtf8() + " has no triangles");
    });
  }

  PlanS& m_plan;
  std::unordered_map<std::string, uint32_t> m_otherIds;  // of a surface's points
  std::string m_profile;                                 // the name of the present line's first
  RoadNamesS m_names;
  RoadSurfacesC m_surfaces;
};
}

PlanS ReadLandXml(const std::filesystem::path& path, bool isTunnel) {
  PlanS plan;
  LandXmlC(path, plan, isTunnel).Read();
  return plan;
}
}
