#include "zones/LYT_ZoneSource.h"

#include "app/JobHelper.h"
#include "base/Cpi.h"
#include "base/SafeFile.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_Files.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "job/Values.h"

namespace LYT {
namespace {
constexpr uint64_t LARGEST_FILE = 512 << 20;
constexpr double DEGREE = ZETA::PI / 180;

// Numbers and texts of a file, one after the other; past its end all fail.
class BytesC {
 public:
  explicit BytesC(std::string_view bytes) : m_bytes(bytes) {}
  template <class T>
  bool Take(T& value) {
    if (m_bytes.size() < sizeof value) return false;
    std::memcpy(&value, m_bytes.data(), sizeof value);
    m_bytes.remove_prefix(sizeof value);
    return true;
  }
  bool Take(std::string& text, size_t length) {  // up to a zero, which need not be there
    if (m_bytes.size() < length) return false;
    text = m_bytes.substr(0, length);
    text.resize(std::min(text.size(), text.find('\0')));
    m_bytes.remove_prefix(length);
    return true;
  }
  size_t GetLeft() const { return m_bytes.size(); }

 private:
  std::string_view m_bytes;
};

bool IsOnEarth(const ZETA::Vector2T& p) { return std::abs(p.x) <= 180 && std::abs(p.y) <= 90; }

// One record of a zone list: circles, a row of corridors or a polygon.
bool ReadListRecord(BytesC& bytes, ZoneSourceS& source) {
  std::string shape, datum, name;
  double distance = 0;
  int16_t count = 0;
  if (!bytes.Take(shape, 4) || !bytes.Take(datum, 4) || !bytes.Take(name, 40) || !bytes.Take(distance) ||
      !bytes.Take(count) || datum != "WG84" || count < 0 || bytes.GetLeft() < size_t(count) * 16 ||
      !(distance >= 0 && distance < 1e6))
    return false;
  RingT places(size_t(count), ZETA::Vector2T{});
  for (ZETA::Vector2T& place : places)
    if (!bytes.Take(place.y) || !bytes.Take(place.x) || !IsOnEarth(place)) return false;
  source.vertices += places.size();
  const auto add = [&](ZoneKindT kind, RingT ring) {
    SourceZoneS zone{kind, StringC::Formatted(L"%d", source.zones.size()), StringC(name), distance, {}, {}};
    zone.rings.push_back(std::move(ring));
    source.zones.push_back(std::move(zone));
  };
  if (shape == "CIRC") {
    for (const ZETA::Vector2T& place : places) add(ZK_Circle, {place});
  } else if (shape == "RECT") {
    for (size_t i = 1; i < places.size(); ++i) add(ZK_Rectangle, {places[i - 1], places[i]});
  } else if (shape == "POLY") {
    if (!places.empty()) places.pop_back();  // closes the ring
    if (places.size() >= 3) add(ZK_Polygon, std::move(places));
  } else {
    return false;
  }
  return true;
}

bool IsCircle(const GMP::PolycurveC& curve) {
  const GMP::CircularArcC* first = nullptr;
  Ptr<GMP::SegmentC> segment, kept;
  for (int i = 0; i < curve.GetSegmentCount(); ++i) {
    curve.GetSegment(i, segment);
    const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.p);
    if (!arc) return false;
    if (!first) kept = segment, first = arc;
    if (std::abs(std::abs(arc->GetRadius()) - std::abs(first->GetRadius())) > 0.001 ||
        MAT::GetPlanDistance(arc->GetCentrePoint(), first->GetCentrePoint()) > 0.001)
      return false;
  }
  return first;
}

// Units of lengths in which shapefiles are read.
const std::map<int, int> UNITS = {{0, 0}, {1, 4}, {3, 3}, {5, 1}, {6, 2}};

// Metres of one unit; 0: not this one.
double GetUnitLength(int distanceUnit) {
  const auto unit = UNITS.find(distanceUnit);
  return unit == UNITS.end() ? 0 : ZETA::ConvertLength(1, unit->second, 0);
}

using PlaceFnT = std::function<bool(ZETA::Vector2T&)>;

bool FromWgs84(const CVT::ConverterC& converter, ZETA::Vector2T& place) {
  using C = SDI::CrsC;
  SDI::PositionC position;
  position.GetCRS() = C(C::CS_Geodetic, C::GD_WGS84, C::HK_Ellipsoidal);
  position.SetCoordinates({place.y * DEGREE, place.x * DEGREE, 0});
  try {
    converter.ToLocalGrid(position);
  } catch (const CVT::ErrorC&) {
    return false;
  }
  const GMP::Point3DC grid = GMP::ToPoint(position);
  place = {grid.GetX(), grid.GetY()};
  return grid.HasPlan();
}

// From the source into the grid of the working job.
PlaceFnT MakeConversion(const ZoneSourceS& source) {
  if (source.type == ZFT_Job) return [](ZETA::Vector2T&) { return true; };
  if (source.type == ZFT_ZoneList)
    return [converter = CVT::ConverterC()](ZETA::Vector2T& place) { return FromWgs84(converter, place); };
  return [unit = GetUnitLength(source.unit)](ZETA::Vector2T& place) {
    place.x *= unit, place.y *= unit;
    return unit > 0;
  };
}

ZoneResultT AddZone(const SourceZoneS& from, const PlaceFnT& toGrid, ZoneCacheWriterC& cache) {
  ZoneC zone{from.kind, from.name, from.description, from.curve};
  RingsT rings = from.rings;
  for (RingT& ring : rings)
    if (!std::all_of(ring.begin(), ring.end(), toGrid)) return ZR_NotConverted;
  const auto add = [&](const RingsT& shape) { return MakeOutline(shape, zone.outline) && cache.Add(zone); };
  bool done = false;
  if (rings.empty()) {
    done = cache.Add(zone);
  } else if (from.kind == ZK_Circle) {
    done = from.distance == 0 || (MakeCircle(rings[0][0], from.distance, zone.outline) && cache.Add(zone));
  } else if (from.kind == ZK_Rectangle) {
    const RingT corridor = MakeCorridor(rings[0][0], rings[0][1], from.distance);
    done = corridor.empty() || from.distance == 0 || add({corridor});
  } else if (from.distance == 0) {
    done = add(rings);
  } else {
    const std::vector<RingsT> widened = Widen(rings[0], from.distance);
    if (widened.empty()) return ZR_NotConverted;
    done = std::all_of(widened.begin(), widened.end(), add);
    zone.kind = ZK_InnerPolygon;
    done = done && add(rings);
  }
  return done ? ZR_Ok : ZR_NotWritten;
}
}

ZoneResultT ReadZoneList(const StringC& path, ZoneSourceS& source) {
  source = {ZFT_ZoneList, path};
  source.time = IO::File::GetLastWriteTime(path);
  source.failedFile = path;
  if (IO::File::GetSize(path) > LARGEST_FILE) return ZR_TooBig;
  const auto content = BSS::ReadFile(path.ToPath());
  if (!content) return ZR_NotOpened;
  BytesC bytes(*content);
  std::string magic, description;
  std::array<double, 4> extent;  // what it says; the places themselves count
  if (!bytes.Take(magic, 4) || magic != "ZNLS" || !bytes.Take(description, 38) || !bytes.Take(extent))
    return ZR_Damaged;
  source.description = StringC(description);
  while (bytes.GetLeft() > 0) {
    if (!ReadListRecord(bytes, source)) return ZR_Damaged;
    if (source.zones.size() > MAX_ZONES) return ZR_TooBig;
  }
  source.records = unsigned(source.zones.size());
  return source.zones.empty() ? ZR_NoZones : ZR_Ok;
}

ZoneResultT ReadJobAreas(ODM::DbDatabaseC& job, ZoneSourceS& source) {
  source = {ZFT_Job, job.GetJob()->GetName()};
  source.failedFile = source.path;
  source.description = job.GetJob()->GetDescription();
  try {
    ODM::DbFeatureKindFilterC areas(ODM::DbFeatureC::AREAS);
    ODM::DbFeatureStatusFilterC notDeleted(0, ODM::DbFeatureC::DELETED);
    const ODM::DbFeatureFilterListC filter{&areas, &notDeleted};
    const Ptr<GMP::SpatialReferenceC> grid = GMP::SpatialReferenceC::GetActive();
    for (const auto& area : ODM::DbFeatureExtentC(job).Select(&filter)) {
      const Ptr<GMP::GeometryBaseC> shape = area->GetGeometry();
      auto* curve = dynamic_cast<GMP::PolycurveC*>(shape.p);
      if (shape && !curve) return ZR_Damaged;
      if (!curve || curve->IsEmpty() || (curve->GetSegmentCount() == 1 && !curve->IsClosed())) {
        source.hasBegunAreas = true;
        continue;
      }
      // what was measured with satellites has latitudes and longitudes
      if (curve->Project(grid, *CVT::GetActiveDefinition()) < 0) return ZR_NotConverted;
      SourceZoneS zone;
      zone.name = area->GetName();
      const auto codes = QVB::ReadCodes(area);
      if (!codes.empty()) zone.description = codes.front().name;
      if (IsCircle(*curve)) zone.kind = ZK_Circle;
      zone.curve = *curve;
      source.zones.push_back(std::move(zone));
      if (source.zones.size() > MAX_ZONES) return ZR_TooBig;
    }
  } catch (const ODM::DbErrorC&) {
    return ZR_Damaged;
  }
  source.records = unsigned(source.zones.size());
  return ZR_Ok;  // the first area may still be measured
}

ZoneResultT ReadJobAreas(const ODM::DbDatabaseInfoC& info, ABL::AppSystemInfoC::eDevicesT device, ZoneSourceS& source) {
  source = {ZFT_Job, info.GetJobName()};
  source.failedFile = source.path;
  ABL::JobHelperC job, working;
  if (!job.Open(info, device)) return ZR_NotOpened;
  working.Open(ABL::JobHelperC::JUT_MeasJob);
  ODM::DbTransformationSetC zones, here;
  const bool hasSystem = job.GetJobTrfSet(zones);
  if (hasSystem != working.GetJobTrfSet(here) || (hasSystem && zones.GetName() != here.GetName()))
    return ZR_OtherSystem;
  return ReadJobAreas(*job.GetDatabase(), source);
}

StringC GetCachePath(const ZoneSourceS& source) {
  if (source.type != ZFT_Job) return source.path.Left(source.path.GetLength() - 3) + L"xnz";
  return IO::Path::Combine(IO::Utils::GetDataFolder(CPI::deviceLocalMemory, L"ShotLayout"), L"job-zones.xnz");
}

ZoneResultT MakeCacheKey(const ZoneSourceS& source, CacheKeyS& key) {
  key = {source.type, source.time, source.records, source.unit};
  const auto system = CVT::GetActiveDefinition();
  const auto nameOf = [](const auto& part) { return part ? StringC(part->name) : StringC(L"<None>"); };
  key.system = {StringC(system->name), nameOf(system->projection), nameOf(system->datum), nameOf(system->geoid)};
  for (StringC& name : key.system) name = name.Left(32);
  if (source.type == ZFT_Job) return ZR_Ok;
  RingT box;
  for (const SourceZoneS& zone : source.zones)
    for (const RingT& ring : zone.rings)
      for (const ZETA::Vector2T& p : ring) {
        if (box.empty()) box = {p, p};
        box[0] = {std::min(box[0].x, p.x), std::min(box[0].y, p.y)};
        box[1] = {std::max(box[1].x, p.x), std::max(box[1].y, p.y)};
      }
  if (box.empty()) return ZR_NoZones;
  const PlaceFnT toGrid = MakeConversion(source);
  for (size_t i = 0; i < 4; ++i) {
    ZETA::Vector2T corner{box[i % 2].x, box[i / 2].y};
    if (!toGrid(corner)) return source.type == ZFT_Shapefile ? ZR_BadUnit : ZR_NotConverted;
    key.corners[i] = {corner.x, corner.y};
  }
  return ZR_Ok;
}

bool SeemsInOtherUnit(const ZoneSourceS& source, const CacheKeyS& key, const WindowS& window) {
  if (source.type != ZFT_Shapefile) return false;
  const auto touches = [&](int unit) {
    const double scale = GetUnitLength(unit) / GetUnitLength(source.unit);
    const auto &low = key.corners[0], &high = key.corners[3];
    return WindowS{{low[0] * scale, high[0] * scale}, {low[1] * scale, high[1] * scale}}.Touches(window);
  };
  return !touches(source.unit) &&
         std::any_of(UNITS.begin(), UNITS.end(), [&](const auto& unit) { return touches(unit.first); });
}

ZoneResultT WriteCache(const ZoneSourceS& source, const CacheKeyS& key, const std::function<void(int)>& step) {
  const StringC path = GetCachePath(source);
  PruneCaches(path);
  ZoneCacheWriterC cache(path, key);
  const PlaceFnT toGrid = MakeConversion(source);
  int shown = 0;
  for (size_t i = 0; i < source.zones.size(); ++i) {
    const ZoneResultT result = AddZone(source.zones[i], toGrid, cache);
    if (result != ZR_Ok) return result;
    const int percent = int(100 * (i + 1) / source.zones.size());
    if (percent >= shown + 5) step(shown = percent);
  }
  return cache.Commit() ? ZR_Ok : ZR_NotWritten;
}
}
