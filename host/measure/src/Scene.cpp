#include "Scene.h"

#include "AtLoad.h"
#include "Instrument.h"
#include "Receiver.h"
#include "base/TestHost.h"

namespace SIM {
namespace {
using Vec = std::array<double, 3>;
Vec ToVec(const PlaceC& p) { return {p.easting, p.northing, p.height}; }
Vec Sub(const Vec& a, const Vec& b) { return {a[0] - b[0], a[1] - b[1], a[2] - b[2]}; }
double Dot(const Vec& a, const Vec& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
Vec Cross(const Vec& a, const Vec& b) {
  return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}
double Length(const Vec& a) { return std::sqrt(Dot(a, a)); }

struct PlaneS {
  Vec origin, normal;
};

// Distance along a straight ray to a triangle; nothing behind the start.
std::optional<double> Meet(const Vec& from, const Vec& direction, const TriangleC& t) {
  const Vec a = ToVec(t.corners[0]), ab = Sub(ToVec(t.corners[1]), a), ac = Sub(ToVec(t.corners[2]), a);
  const Vec p = Cross(direction, ac);
  const double det = Dot(ab, p);
  if (std::abs(det) < 1e-12) return {};
  const Vec s = Sub(from, a);
  const double u = Dot(s, p) / det;
  const Vec q = Cross(s, ab);
  const double v = Dot(direction, q) / det;
  if (u < -1e-9 || v < -1e-9 || u + v > 1 + 1e-9) return {};
  const double distance = Dot(ac, q) / det;
  return distance > 0.01 ? std::optional(distance) : std::nullopt;
}

// The bent ray meets the plane a little before or after the straight one.
double Bend(const RayC& ray, const Vec& direction, double distance, const PlaneS& plane, double refraction) {
  const double closing = Dot(direction, plane.normal);
  double bent = distance;
  for (int i = 0; i < 3; ++i)
    bent -= Dot(Sub(ToVec(PointAlong(ray, bent, refraction)), plane.origin), plane.normal) / closing;
  return std::abs(bent - distance) < 0.1 * distance ? bent : distance;  // grazing rays keep the straight answer
}

CVT::CoordSystemDefC DefaultSystem() {
  CVT::CoordSystemDefC system;
  system.name = L"Simulation";
  system.kind = CVT::CoordSystemDefC::CST_Classic;
  system.ellipsoid = CVT::EllipsoidC{L"WGS84", 6378137.0, 1 / 298.257223563};
  system.projection = CVT::ProjectionC{L"TM", 1, {0, 0, 9.0 * ZETA::PI / 180, 47.0 * ZETA::PI / 180, 0, 1}};
  return system;
}

const bool s_resets = AtLoad([] { BSS::TestHostC::AtReset([] { WorldC::Instance().Reset(); }); });
}

SceneS& Scene() {
  static SceneS* scene = [] {
    auto* s = new SceneS;
    s->system = DefaultSystem();
    return s;
  }();
  return *scene;
}

double Turned(double angle) {
  const double a = angle - 2 * ZETA::PI * std::floor(angle / (2 * ZETA::PI));
  return a < 2 * ZETA::PI ? a : 0;
}

double Between(double from, double to) {
  const double a = Turned(to - from);
  return a > ZETA::PI ? a - 2 * ZETA::PI : a;
}

PlaceC WhereIs(const MoverS& m) {
  const auto now = BSS::ClockC::Instance().Tick();
  if (now >= m.arrival) return m.target;
  const double part = double((now - m.start).count()) / double((m.arrival - m.start).count());
  const PlaceC& a = m.prism.centre;
  const auto between = [&](double x, double y) { return x + (y - x) * std::clamp(part, 0.0, 1.0); };
  return {between(a.easting, m.target.easting), between(a.northing, m.target.northing),
          between(a.height, m.target.height)};
}

PlaceC TiltingAxis(const StationC& s) {
  return {s.ground.easting, s.ground.northing, s.ground.height + s.instrumentHeight};
}

// The reduction of measured distances, solved for what is measured.
SightS SightTo(const PlaceC& from, const PlaceC& target, double refraction) {
  const double de = target.easting - from.easting, dn = target.northing - from.northing;
  const double plan = std::hypot(de, dn);
  const double v = target.height - from.height - (1 - refraction) / (2 * EARTH_RADIUS) * plan * plan;
  const double level = plan / (1 - (1 - refraction / 2) / EARTH_RADIUS * v);
  return {Turned(std::atan2(de, dn)), std::atan2(level, v), std::hypot(level, v)};
}

PlaceC PointAlong(const RayC& ray, double distance, double refraction) {
  const double v = distance * std::cos(ray.zenith), level = distance * std::sin(ray.zenith);
  const double plan = level - (1 - refraction / 2) / EARTH_RADIUS * v * level;
  return {ray.from.easting + plan * std::sin(ray.azimuth), ray.from.northing + plan * std::cos(ray.azimuth),
          ray.from.height + v + (1 - refraction) / (2 * EARTH_RADIUS) * plan * plan};
}

double Separation(const SightS& s, double azimuth, double zenith) {
  const double hz = Between(azimuth, s.azimuth);
  // haversine: exact for the small angles that matter
  const double a = std::sin((s.zenith - zenith) / 2), b = std::sin(hz / 2);
  return 2 * std::asin(std::min(1.0, std::sqrt(a * a + std::sin(s.zenith) * std::sin(zenith) * b * b)));
}

NoiseC::NoiseC(unsigned shot) {
  std::seed_seq seed{Scene().seed, shot};
  m_engine.seed(seed);
}

double NoiseC::operator()(double sigma) {
  const double deviate = m_normal(m_engine);
  return Scene().noise ? sigma * deviate : 0;
}

WorldC& WorldC::Instance() {
  static WorldC* world = new WorldC;
  return *world;
}

void WorldC::Reset() {
  Scene() = SceneS{};
  Scene().system = DefaultSystem();
  TPI::InstrumentC::Instance().Reset();
  GBL::ReceiverC::Instance().Reset();
}

void WorldC::AddPrism(const PrismC& prism) { Scene().prisms[prism.name] = {prism, prism.centre, {}, {}}; }
void WorldC::AddSurface(const TriangleC& triangle) { Scene().surfaces.push_back(triangle); }
void WorldC::SetStation(const StationC& station) { Scene().station = station; }
RoverC WorldC::GetRover() const { return Scene().rover; }

std::vector<PrismC> WorldC::GetPrisms() const {
  std::vector<PrismC> prisms;
  for (const auto& [name, mover] : Scene().prisms) {
    prisms.push_back(mover.prism);
    prisms.back().centre = WhereIs(mover);
  }
  return prisms;
}

std::optional<HitC> WorldC::Look(const RayC& ray, const EdmBeamC& beam) const {
  const SceneS& scene = Scene();
  const double refraction = scene.station.refraction;
  const Vec from = ToVec(ray.from);
  const Vec direction{std::sin(ray.zenith) * std::sin(ray.azimuth), std::sin(ray.zenith) * std::cos(ray.azimuth),
                      std::cos(ray.zenith)};
  std::optional<HitC> hit;
  PlaneS plane{};
  const auto take = [&](double distance, const PlaneS& p, uint32_t colour, bool ground) {
    if (hit && hit->distance <= distance) return;
    const double length = Length(p.normal);
    hit = HitC{distance, {}, length > 0 ? std::abs(Dot(p.normal, direction)) / length : 1, colour, ground};
    plane = p;
  };
  for (const TriangleC& t : scene.surfaces) {
    const auto distance = Meet(from, direction, t);
    if (!distance) continue;
    const Vec a = ToVec(t.corners[0]);
    take(*distance, {a, Cross(Sub(ToVec(t.corners[1]), a), Sub(ToVec(t.corners[2]), a))}, t.colour, false);
  }
  if (scene.ground && direction[2] < -1e-9 && ray.from.height > *scene.ground)
    take((*scene.ground - ray.from.height) / direction[2], {{0, 0, *scene.ground}, {0, 0, 1}}, 0x6B8E4E, true);
  if (hit) hit->distance = Bend(ray, direction, hit->distance, plane, refraction);

  for (const auto& [name, mover] : scene.prisms) {
    if (!mover.prism.visible) continue;
    const SightS s = SightTo(ray.from, WhereIs(mover), refraction);
    const double aside = Separation(s, ray.azimuth, ray.zenith) * s.distance;
    if (aside > beam.prismRadius + beam.spread * s.distance) continue;
    if (hit && hit->distance < s.distance - 0.05) continue;  // a prism on a wall stands before it
    hit = HitC{s.distance, name, 1, 0xE06020, false};
  }
  return hit;
}
}
