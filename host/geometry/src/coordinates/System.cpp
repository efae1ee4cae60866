#include "coordinates/System.h"

#include <proj.h>

#include "base/Cpi.h"
#include "base/SafeFile.h"
#include "coordinates/Transform.h"

namespace CVT {
namespace {
// One context a thread, without network: a grid that isn't on the device is an error and never fetched or passed over.
PJ_CONTEXT* Context() {
  struct OwnedT {
    OwnedT() {
      proj_context_set_enable_network(context, 0);
      proj_log_level(context, PJ_LOG_NONE);
    }
    ~OwnedT() { proj_context_destroy(context); }
    PJ_CONTEXT* context = proj_context_create();
  };
  static thread_local OwnedT owned;
  return owned.context;
}

std::string Degrees(double radians) { return StrFormatA("%.15g", radians * 180 / std::numbers::pi); }
std::string Number(double v) { return StrFormatA("%.17g", v); }

struct CustomT {
  int number;
  const char* name;
  const char* parameters;
};
constexpr CustomT CUSTOM[] =
    {  // number in the record of a job: a national projection with fixed constants; null: PROJ has none
        {1, "Swiss", "somerc lat_0=46.952405555556 lon_0=7.439583333333 k_0=1 x_0=600000 y_0=200000"},
        {2, "New Zealand", "nzmg"},
        {3, "Malayan RSO",
         "omerc lat_0=4 lonc=102.25 alpha=323.0257905 gamma=323.130102361111 k=0.99984 x_0=804670.24 y_0=0 no_uoff"},
        {4, "Hungarian", "somerc lat_0=47.144393722222 lon_0=19.048571777778 k_0=0.99993 x_0=650000 y_0=200000"},
        {6, "Dutch", "sterea lat_0=52.156160555556 lon_0=5.387638888889 k=0.9999079 x_0=155000 y_0=463000"},
        {7, "Finnish KKJ", "tmerc lat_0=0 lon_0=27 k=1 x_0=3500000 y_0=0"},
        {8, "Swiss 95", "somerc lat_0=46.952405555556 lon_0=7.439583333333 k_0=1 x_0=2600000 y_0=1200000"},
        {9, "Danish", nullptr},
        {10, "Danish", nullptr},
        {11, "Danish", nullptr},
        {12, "Krovak", "krovak lat_0=49.5 lon_0=24.833333333333 alpha=30.288139722222 k=0.9999"},
        {13, "ST70", "sterea lat_0=46 lon_0=25 k=0.99975 x_0=500000 y_0=500000"},
        {14, "S34", nullptr},
        {15, "S34", nullptr},
        {16, "S34", nullptr},
        {17, "S-JTSK", "krovak lat_0=49.5 lon_0=24.833333333333 alpha=30.288139722222 k=0.9999"}};

std::string CustomParameters(int number) {
  for (const CustomT& c : CUSTOM) {
    if (c.number != number) continue;
    if (!c.parameters) throw ErrorC(40, std::string("The ") + c.name + " projection is not available");
    return c.parameters;
  }
  throw ErrorC(40, StrFormatA("National projection %d is not available", number));
}

std::string ParametersOf(const ProjectionC& p) {
  enum KindT {
    TransverseMercator = 1,
    Utm,
    Lambert1,
    Customised,
    ObliqueMercator,
    CassiniSoldner,
    Mercator,
    Lambert2,
    PolarStereographic,
    RectifiedSkew,
    DoubleStereographic,
    None
  };
  constexpr size_t counts[] = {0, 6, 2, 6, 1, 7, 4, 3, 6, 5, 8, 5, 0};
  const std::string name = StringC(p.name).ToUtf8();
  if (p.kind < TransverseMercator || p.kind >= None) throw ErrorC(40, "Projection " + name + " makes no grid");
  const auto& v = p.values;
  if (v.size() < counts[p.kind] || !std::all_of(v.begin(), v.end(), [](double d) { return std::isfinite(d); }))
    throw ErrorC(11, "Projection " + name + " is incomplete");
  if (p.kind == Utm && !(v[1] >= 1 && v[1] <= 60)) throw ErrorC(11, "There is no such UTM zone");
  if (p.kind == Utm) return StrFormatA("utm zone=%d%s", int(v[1]), v[0] != 0 ? " south" : "");
  if (p.kind == Customised) return CustomParameters(int(std::clamp(v[0], 0.0, 100.0)));

  const std::string origin = " x_0=" + Number(v[0]) + " y_0=" + Number(v[1]) +
                             (p.kind == ObliqueMercator || p.kind == RectifiedSkew ? " lonc=" : " lon_0=") +
                             Degrees(v[2]);
  const auto lat0 = [&] { return " lat_0=" + Degrees(v[3]); };
  const auto scale = [&](size_t i) { return " k_0=" + Number(v[i]); };
  switch (p.kind) {
    case TransverseMercator:
      return "tmerc" + origin + lat0() + scale(5);
    case Lambert1:
      return "lcc" + origin + lat0() + " lat_1=" + Degrees(v[5]) + scale(4);
    case Lambert2:
      return "lcc" + origin + lat0() + " lat_1=" + Degrees(v[4]) + " lat_2=" + Degrees(v[5]);
    case CassiniSoldner:
      return "cass" + origin + lat0();
    case Mercator:
      return "merc" + origin;
    case PolarStereographic:
      return "stere" + origin + (v[3] < 0 ? " lat_0=-90" : " lat_0=90") + scale(4);
    case DoubleStereographic:
      return "sterea" + origin + lat0() + scale(4);
    default:
      break;
  }
  const std::string oblique =
      "omerc" + origin + lat0() + (v[5] != 0 ? " alpha=" : " gamma=") + Degrees(v[4]) + scale(6);
  if (p.kind == ObliqueMercator) return oblique;
  return oblique + " no_uoff" + (v[7] != 0 ? "" : " no_rot");
}

std::string OnEllipsoid(const EllipsoidC& e) { return " a=" + Number(e.a) + " b=" + Number(e.a * (1 - e.f)); }

// The origin of a one-step system without a projection: a transverse Mercator at the rotation origin of its
// transformation.
ProjectionC ProjectAtRotationOrigin(CoordSystemDefC& d) {
  double lat = 0, lon = 0;
  for (auto* t : {&d.datum, &d.projected, &d.local}) {
    if (!*t) continue;
    TransformationC& plan = (*t)->kind == 5 ? (*t)->parts.at(0) : **t;
    if (plan.kind == 1) {
      const double x = plan.values[5], y = plan.values[6], z = plan.values[7];
      lon = std::atan2(y, x), lat = std::atan2(z, std::hypot(x, y));  // the geocentric latitude is as good an origin
    } else if (plan.kind == 2) {
      lon = std::exchange(plan.values[2], 0), lat = std::exchange(plan.values[3], 0);  // in its grid that place is 0, 0
    } else {
      continue;
    }
    break;
  }
  if (std::abs(lat) > std::numbers::pi / 2 || std::abs(lon) > 2 * std::numbers::pi)
    throw ErrorC(11, "The rotation origin of the one-step system is no place on earth");
  return {L"", 1, {0, 0, lon, lat, 0, 1}};
}
}

SystemC& SystemC::For(const std::shared_ptr<const CoordSystemDefC>& definition) {
  struct EntryT {
    std::shared_ptr<const CoordSystemDefC> definition;
    std::string text;
    std::shared_ptr<SystemC> system;
  };
  constexpr size_t most = 8;
  Context();  // made first, so that it outlives what it made
  static thread_local std::vector<EntryT> kept;
  for (const EntryT& e : kept)
    if (e.definition == definition) return *e.system;
  const std::string text = Describe(*definition);
  for (EntryT& e : kept)
    if (e.text == text) return e.definition = definition, *e.system;
  auto made = std::make_shared<SystemC>(*definition);
  if (kept.size() == most) kept.erase(kept.begin());
  kept.push_back({definition, text, made});
  return *made;
}

SystemC::OperationT SystemC::Make(const std::string& parameters, int code, const std::wstring& name) {
  OperationT operation(proj_create(Context(), ("proj=" + parameters).c_str()), [](PJ* p) { proj_destroy(p); });
  if (!operation) {
    const char* reason = proj_context_errno_string(Context(), proj_context_errno(Context()));
    throw ErrorC(code, StringC(name).ToUtf8() + ": " + (reason ? reason : "not usable"));
  }
  return operation;
}
std::filesystem::path FindGridFile(const std::filesystem::path& path) {
  const std::filesystem::path name = path.filename();
  if (name.empty() || name == "." || name == ".." || name == "null" || name.native().front() == '@') return {};
  std::vector<unsigned> devices{CPI::deviceLocalMemory, CPI::deviceSDCard, CPI::deviceUSB};
  std::stable_partition(devices.begin(), devices.end(), [&path](unsigned device) {
    StringC root;
    return CPI::Sensor()->GetPath(device, CPI::ftRoot, root) && BSS::LiesIn(path.parent_path(), root.ToPath());
  });
  for (const unsigned device : devices)
    for (const int folder : {CPI::ftGeoid, CPI::ftCoordSystems, CPI::ftUserAscii, CPI::ftPointRelatedDB, CPI::ftRoot}) {
      StringC found;
      std::error_code error;
      if (CPI::Sensor()->GetPath(device, folder, found) &&
          std::filesystem::is_regular_file(found.ToPath() / name, error))
        return found.ToPath() / name;
    }
  proj_log_level(PJ_DEFAULT_CTX, PJ_LOG_NONE);  // it tries the name as every kind of grid
  return proj_grid_info(name.c_str()).filename;
}

SystemC::OperationT SystemC::MakeGrid(const char* kind, const GridModelC& model, int code) {
  const std::string file = FindGridFile(model.file).string();
  if (file.empty() || file.find_first_of("\",") != std::string::npos)  // marks of a list
    throw ErrorC(code, "There is no grid file \"" + model.file.filename().string() + '"');
  // PROJ makes room for a whole row, whatever the head of the file says, and aborts in a grid of a single row.
  constexpr int longestRow = 1 << 20;
  const PJ_GRID_INFO grid = proj_grid_info(file.c_str());
  if (grid.n_lon > longestRow || grid.n_lon == 1 || grid.n_lat == 1)
    throw ErrorC(code, "The grid file \"" + model.file.filename().string() + "\" is damaged");
  return Make(std::string(kind) + " grids=\"" + file + "\"", code,
              model.name.empty() ? StringC::FromUtf8(file).str() : model.name);
}
std::array<double, 3> SystemC::Run(const OperationT& operation, bool forward, std::array<double, 3> in, int outside) {
  proj_errno_reset(operation.get());
  const PJ_COORD out = proj_trans(operation.get(), forward ? PJ_FWD : PJ_INV, proj_coord(in[0], in[1], in[2], 0));
  const int error = proj_errno(operation.get());
  if (error != 0 || !std::isfinite(out.xyz.x) || !std::isfinite(out.xyz.y) || !std::isfinite(out.xyz.z)) {
    const char* reason = error ? proj_context_errno_string(Context(), error) : nullptr;
    throw ErrorC(outside, reason ? reason : "The position can't be converted");
  }
  return {out.xyz.x, out.xyz.y, out.xyz.z};
}

SystemC::SystemC(const CoordSystemDefC& definition)
    : m_definition(definition),
      m_wgs84(Make("cart" + OnEllipsoid({}), 30, L"WGS 84")),
      m_ellipsoid(nullptr, nullptr),
      m_projection(nullptr, nullptr),
      m_geoid(nullptr, nullptr),
      m_shift(nullptr, nullptr) {
  CoordSystemDefC& d = m_definition;
  if (d.kind == CoordSystemDefC::CST_None) throw ErrorC(12, "The job has no coordinate system");
  for (const auto* t : {&d.datum, &d.projected, &d.local})
    if (*t) CheckTransformation(**t);
  if (d.datum && d.datum->kind != 1)
    throw ErrorC(20, "Transformation " + StringC(d.datum->name).ToUtf8() + " is none between datums");
  if (d.kind == CoordSystemDefC::CST_OneStep && !d.projection) {
    d.projection = ProjectAtRotationOrigin(d);
    d.ellipsoid = EllipsoidC();
  }
  if (!d.ellipsoid) d.ellipsoid = EllipsoidC();
  if (!(d.ellipsoid->a > 0) || !(d.ellipsoid->f >= 0 && d.ellipsoid->f < 0.5))
    throw ErrorC(30, "Ellipsoid " + StringC(d.ellipsoid->name).ToUtf8() + " is not usable");
  m_ellipsoid = Make("cart" + OnEllipsoid(*d.ellipsoid), 30, d.ellipsoid->name);
  if (d.projection && d.kind != CoordSystemDefC::CST_WGS84)
    m_projection = Make(ParametersOf(*d.projection) + OnEllipsoid(*d.ellipsoid), 40, d.projection->name);
  if (d.geoid) m_geoid = MakeGrid("vgridshift multiplier=1", *d.geoid, 60);
  if (d.gridShift) {
    constexpr int cartesian = 1, grid = 3;
    if (d.gridShift->kind == cartesian || d.gridShift->kind == grid)
      throw ErrorC(70, "Grid shift models other than in latitude and longitude can't be read");
    m_shift = MakeGrid("hgridshift", *d.gridShift, 70);
  }
}
SystemC::~SystemC() = default;

CartesianT SystemC::ToCartesian(const GeodeticT& p, bool isLocal) const {
  const auto out = Run(isLocal ? m_ellipsoid : m_wgs84, true, {p.lon, p.lat, p.height}, 30);
  return {out[0], out[1], out[2]};
}
GeodeticT SystemC::ToGeodetic(const CartesianT& p, bool isLocal) const {
  const auto out = Run(isLocal ? m_ellipsoid : m_wgs84, false, {p.x, p.y, p.z}, 30);
  return {out[1], out[0], out[2]};
}

// Published grids lead from the old national datum to the new one, and straight from latitude to latitude when there is
// no datum transformation.
GeodeticT SystemC::ToLocal(const GeodeticT& wgs84) const {
  GeodeticT p = wgs84;
  if (m_definition.datum)
    p = ToGeodetic(TurnDatum(*m_definition.datum, ToCartesian(p, false), true), true);
  else if (!m_shift)
    p = ToGeodetic(ToCartesian(p, false), true);
  if (!m_shift) return p;
  const auto shifted = Run(m_shift, false, {p.lon, p.lat, 0}, 71);
  return {shifted[1], shifted[0], p.height};
}
GeodeticT SystemC::ToWgs84(const GeodeticT& local) const {
  GeodeticT p = local;
  if (m_shift) {
    const auto shifted = Run(m_shift, true, {p.lon, p.lat, 0}, 71);
    p = {shifted[1], shifted[0], p.height};
  }
  if (m_definition.datum) return ToGeodetic(TurnDatum(*m_definition.datum, ToCartesian(p, true), false), false);
  return m_shift ? p : ToGeodetic(ToCartesian(p, true), false);
}

GridT SystemC::ToGrid(const GeodeticT& local) const {
  if (!m_projection) throw ErrorC(40, "The coordinate system has no projection");
  const auto out = Run(m_projection, true, {local.lon, local.lat, 0}, 21);
  GridT p{out[1], out[0]};
  for (const auto* t : {&m_definition.projected, &m_definition.local})
    if (*t) p = MovePlan(**t, p, true);
  return p;
}
GeodeticT SystemC::FromGrid(const GridT& grid) const {
  if (!m_projection) throw ErrorC(40, "The coordinate system has no projection");
  GridT p = grid;
  for (const auto* t : {&m_definition.local, &m_definition.projected})
    if (*t) p = MovePlan(**t, p, false);
  const auto out = Run(m_projection, false, {p.east, p.north, 0}, 21);
  return {out[1], out[0], 0};
}

NorthT SystemC::GetNorth(const GeodeticT& local) const {
  constexpr double step = 1e-5;  // some 60 m to either side
  const GridT south = ToGrid({local.lat - step, local.lon, 0}), north = ToGrid({local.lat + step, local.lon, 0});
  const double e2 = m_definition.ellipsoid->f * (2 - m_definition.ellipsoid->f),
               w2 = 1 - e2 * std::pow(std::sin(local.lat), 2);
  const double radius = m_definition.ellipsoid->a * (1 - e2) / std::pow(w2, 1.5);  // of the meridian
  const double dn = north.north - south.north, de = north.east - south.east;
  return {std::atan2(de, dn), std::hypot(dn, de) / (2 * step * radius)};
}
double SystemC::GetMeanRadius(double lat) const {  // sqrt(M N)
  const double e2 = m_definition.ellipsoid->f * (2 - m_definition.ellipsoid->f);
  return m_definition.ellipsoid->a * std::sqrt(1 - e2) / (1 - e2 * std::pow(std::sin(lat), 2));
}

bool SystemC::HasJobHeight() const {
  const auto lifts = [](const auto& t) { return t && ChangesHeight(*t); };
  return m_geoid || m_definition.datum || lifts(m_definition.projected) || lifts(m_definition.local);
}
bool SystemC::KeepsHeight() const {
  const EllipsoidC wgs84;
  return !HasJobHeight() && m_definition.ellipsoid->a == wgs84.a && m_definition.ellipsoid->f == wgs84.f;
}
double SystemC::GetJobHeight(const GeodeticT& wgs84) const {
  const auto lifts = [](const auto& t) { return t && ChangesHeight(*t); };
  const bool isLifted = m_projection && (lifts(m_definition.projected) || lifts(m_definition.local));
  GeodeticT local{};
  if (!m_geoid || isLifted) local = ToLocal(wgs84);
  double height = m_geoid ? wgs84.height - Run(m_geoid, true, {wgs84.lon, wgs84.lat, 0}, 61)[2] : local.height;
  if (!isLifted) return height;
  const auto projected = Run(m_projection, true, {local.lon, local.lat, 0}, 21);
  GridT p{projected[1], projected[0]};
  for (const auto* t : {&m_definition.projected, &m_definition.local}) {
    if (!*t) continue;
    height = LiftHeight(**t, p, height);
    p = MovePlan(**t, p, true);
  }
  return height;
}
GeodeticT SystemC::Lift(GeodeticT p, bool isLocal, double jobHeight) const {
  p.height = jobHeight;
  for (int round = 0; round < 10;
       ++round) {  // the height above the ellipsoid moves the place by less than a thousandth of itself
    const double missing = jobHeight - GetJobHeight(isLocal ? ToWgs84(p) : p);
    if (std::abs(missing) < 1e-7) break;
    p.height += missing;
  }
  return p;
}
}
