#include <Eigen/Dense>

#include "coordinates/Factors.h"
#include "coordinates/System.h"
#include "geometry/Types.h"

namespace CVT {
using SDI::CrsC, SDI::PositionC;

namespace {
// A place seen from both datums; each side is computed when it is asked for.
class PlaceC {
 public:
  PlaceC(const SystemC& system, const PositionC& p) : m_system(system), m_hasHeight(p.GetNumOfDimensions() == 3) {
    const CrsC& crs = p.GetCRS();
    const bool isGrid = crs.GetSystemKind() == CrsC::CS_Grid, isLocal = isGrid || crs.GetDatumKind() != CrsC::GD_WGS84;
    GeodeticT place;
    if (crs.GetSystemKind() == CrsC::CS_Cartesian) {
      place = system.ToGeodetic({p.GetOrd1(), p.GetOrd2(), p.GetOrd3()}, isLocal);
    } else {
      place = isGrid ? system.FromGrid({p.GetOrd1(), p.GetOrd2()}) : GeodeticT{p.GetOrd1(), p.GetOrd2(), 0};
      const bool isJobHeight =
          crs.GetHeightKind() == CrsC::HK_Orthometric || (isGrid && crs.GetHeightKind() == CrsC::HK_Undefined);
      if (m_hasHeight)
        place = isJobHeight ? system.Lift(place, isLocal, p.GetOrd3()) : GeodeticT{place.lat, place.lon, p.GetOrd3()};
      if (m_hasHeight && isJobHeight) m_jobHeight = p.GetOrd3();
    }
    (isLocal ? m_local : m_wgs84) = place;
  }
  const GeodeticT& Local() {
    if (!m_local) m_local = m_system.ToLocal(*m_wgs84);
    return *m_local;
  }
  const GeodeticT& Wgs84() {
    if (!m_wgs84) m_wgs84 = m_system.ToWgs84(*m_local);
    return *m_wgs84;
  }
  double JobHeight() {
    if (!m_jobHeight) m_jobHeight = m_system.GetJobHeight(Wgs84());
    return *m_jobHeight;
  }
  bool HasHeight() const { return m_hasHeight; }

 private:
  const SystemC& m_system;
  bool m_hasHeight;
  std::optional<GeodeticT> m_wgs84, m_local;
  std::optional<double> m_jobHeight;
};

// Axes of a system at a place, in columns of north, east, up: cartesian axes lean with the place, those of a grid are
// turned by its convergence.
Eigen::Matrix3d Axes(const SystemC& system, int kind, const GeodeticT& place) {
  const double sinLat = std::sin(place.lat), cosLat = std::cos(place.lat), sinLon = std::sin(place.lon),
               cosLon = std::cos(place.lon);
  Eigen::Matrix3d m = Eigen::Matrix3d::Identity();
  if (kind == CrsC::CS_Cartesian) {
    m << -sinLat * cosLon, -sinLon, cosLat * cosLon, -sinLat * sinLon, cosLon, cosLat * sinLon, cosLat, 0, sinLat;
  } else if (kind == CrsC::CS_Grid) {
    const double turn = system.GetNorth(place).direction;
    m << std::cos(turn), -std::sin(turn), 0, std::sin(turn), std::cos(turn), 0, 0, 0, 1;
  }
  return m;
}

void TurnQuality(const SystemC& system, PositionC& p, int from, int to, PlaceC& place) {
  SDI::QualityC quality = p.GetQuality();
  constexpr unsigned plan = SDI::QualityC::QV_First | SDI::QualityC::QV_Second, all = plan | SDI::QualityC::QV_Height;
  const unsigned valid = quality.GetValidFlags();
  const bool mixesHeight = from == CrsC::CS_Cartesian || to == CrsC::CS_Cartesian;
  if (from == to || valid == 0 || (!mixesHeight && (valid & plan) == 0)) return;
  const auto& c = quality.GetCovariance();
  Eigen::Matrix3d covariance;
  covariance << c[0], c[1], c[2], c[1], c[3], c[4], c[2], c[4], c[5];
  const Eigen::Matrix3d turn = Axes(system, to, place.Local()) * Axes(system, from, place.Local()).transpose();
  const Eigen::Matrix3d t = turn * covariance * turn.transpose();
  const bool isKnown =
      (valid & (mixesHeight ? all : plan)) == (mixesHeight ? all : plan);  // a part can't be turned alone
  quality.SetCovariance({t(0, 0), t(0, 1), t(0, 2), t(1, 1), t(1, 2), t(2, 2)}, isKnown       ? valid
                                                                                : mixesHeight ? 0
                                                                                              : valid & ~plan);
  p.SetQuality(quality);
}
}

ConverterC::ConverterC() : m_definition(GetActiveDefinition()) {}
ConverterC::ConverterC(const CrsC& source) : ConverterC() {
  const bool isLocalGrid = source.GetSystemKind() == CrsC::CS_Grid ||
                           (source.GetSystemKind() == CrsC::CS_Vertical && source.GetDatumKind() != CrsC::GD_WGS84);
  if (!isLocalGrid && source.GetSystemKind() != CrsC::CS_Undefined && !SystemC::For(m_definition).HasProjection())
    throw ErrorC(40, "The coordinate system has no projection");
}
void ConverterC::SetDefinition(const CoordSystemDefC& definition) {
  m_definition = std::make_shared<CoordSystemDefC>(definition);
}
const CoordSystemDefC& ConverterC::GetDefinition() const { return *m_definition; }

void ConverterC::ToLocalGrid(PositionC& p) const { Convert(p, Grid); }
void ConverterC::ToLocalGeodetic(PositionC& p) const { Convert(p, LocalGeodetic); }
void ConverterC::ToLocalCartesian(PositionC& p) const { Convert(p, LocalCartesian); }
void ConverterC::ToWgs84Geodetic(PositionC& p) const { Convert(p, Wgs84Geodetic); }
void ConverterC::ToWgs84Cartesian(PositionC& p) const { Convert(p, Wgs84Cartesian); }

void ConverterC::Convert(PositionC& p, TargetT target) const {
  const CrsC crs = p.GetCRS();
  const int system = crs.GetSystemKind();
  const bool isLocal = crs.GetDatumKind() != CrsC::GD_WGS84, toLocal = target <= LocalCartesian;
  if (p.GetNumOfDimensions() == 0) return;
  if (system == CrsC::CS_Vertical) {
    if (target == Grid && isLocal && crs.GetHeightKind() != CrsC::HK_Ellipsoidal) return;
    if (target == Grid && SystemC::For(m_definition).KeepsHeight()) {
      p.GetCRS() = CrsC(CrsC::CS_Vertical, CrsC::GD_Local, CrsC::HK_Orthometric);
      return;
    }
    throw ErrorC(12, "A height alone has no place at which it could be converted");
  }
  if (target == Grid && system == CrsC::CS_Grid) {
    if (crs.GetHeightKind() == CrsC::HK_Ellipsoidal) ConvertHeight(p, CrsC::HK_Orthometric);
    return;
  }
  const int targetSystem = target == Grid                                       ? CrsC::CS_Grid
                           : target == LocalGeodetic || target == Wgs84Geodetic ? CrsC::CS_Geodetic
                                                                                : CrsC::CS_Cartesian;
  if (system == targetSystem && isLocal == toLocal) return;

  static const auto wgs84 =
      std::make_shared<const CoordSystemDefC>(CoordSystemDefC{.kind = CoordSystemDefC::CST_WGS84});
  const bool isWithinWgs84 = !isLocal && !toLocal && crs.GetHeightKind() != CrsC::HK_Orthometric;
  const bool hasSystem = m_definition->kind != CoordSystemDefC::CST_None;
  const SystemC& converter = SystemC::For(isWithinWgs84 && !hasSystem ? wgs84 : m_definition);
  PlaceC place(converter, p);
  PositionC out = p;
  if (target == Grid) {
    const GridT grid = converter.ToGrid(place.Local());
    out.SetCoordinates({grid.north, grid.east, place.HasHeight() ? place.JobHeight() : SDI::NO_HEIGHT});
  } else {
    const GeodeticT& geodetic = toLocal ? place.Local() : place.Wgs84();
    out.SetCoordinates({geodetic.lat, geodetic.lon, place.HasHeight() ? geodetic.height : SDI::NO_HEIGHT});
    if (targetSystem == CrsC::CS_Cartesian) {
      if (!place.HasHeight()) throw ErrorC(10, "A position without height has no place in space");
      const CartesianT c = converter.ToCartesian(geodetic, toLocal);
      out.SetCoordinates({c.x, c.y, c.z});
    }
  }
  const int height = !place.HasHeight() ? CrsC::HK_Undefined
                     : target == Grid   ? CrsC::HK_Orthometric
                                        : CrsC::HK_Ellipsoidal;
  out.GetCRS() = CrsC(targetSystem, toLocal ? CrsC::GD_Local : CrsC::GD_WGS84, height);
  TurnQuality(converter, out, system, targetSystem, place);
  p = out;
}

bool ConverterC::ToOrthometric(PositionC& p) const { return ConvertHeight(p, CrsC::HK_Orthometric); }
bool ConverterC::ToEllipsoidal(PositionC& p) const { return ConvertHeight(p, CrsC::HK_Ellipsoidal); }
bool ConverterC::ToLocalHeight(PositionC& p) const { return ConvertHeight(p, CrsC::HK_Orthometric); }

bool ConverterC::ConvertHeight(PositionC& p, int heightKind) const {
  const int system = p.GetCRS().GetSystemKind();
  if (p.GetNumOfDimensions() != 3 || system == CrsC::CS_Cartesian) return false;
  if (p.GetCRS().GetHeightKind() == heightKind) return true;
  if (m_definition->kind == CoordSystemDefC::CST_None) return false;
  try {
    const SystemC& converter = SystemC::For(m_definition);
    if (!converter.HasJobHeight()) return false;
    PlaceC place(converter, p);
    const bool isLocal = system == CrsC::CS_Grid || p.GetCRS().GetDatumKind() != CrsC::GD_WGS84;
    const double ellipsoidal = isLocal ? place.Local().height : place.Wgs84().height;
    p.SetCoordinates({p.GetOrd1(), p.GetOrd2(), heightKind == CrsC::HK_Orthometric ? place.JobHeight() : ellipsoidal});
    p.GetCRS().SetHeightKind(heightKind);
    return true;
  } catch (const ErrorC& error) {
    constexpr int damaged = 11, models = 60;  // and above
    if (error.GetErrorCode() == damaged || error.GetErrorCode() >= models) throw;
    return false;
  }
}

double ConverterC::GetPointScale(double northing, double easting) const {
  const SystemC& converter = SystemC::For(m_definition);
  return converter.GetNorth(converter.FromGrid({northing, easting})).scale;
}

bool TryToLocalGrid(const PositionC& in, PositionC& out) noexcept {
  try {
    PositionC converted = in;
    ConverterC().ToLocalGrid(converted);
    out = converted;
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

double GetGridFactor(double northing, double easting, double height) {
  const auto definition = GetActiveDefinition();
  if (definition->kind == CoordSystemDefC::CST_None) return 1;
  const SystemC& converter = SystemC::For(definition);
  if (!converter.HasProjection()) return 1;
  GeodeticT place = converter.FromGrid({northing, easting});
  if (!std::isnan(height)) place = converter.Lift(place, true, height);
  const double radius = converter.GetMeanRadius(place.lat);
  return converter.GetNorth(place).scale * radius / (radius + place.height);
}
bool GetConvergence(double northing, double easting, double& gamma) {
  gamma = GMP::NaN();
  const auto definition = GetActiveDefinition();
  if (definition->kind == CoordSystemDefC::CST_None) return false;
  try {
    const SystemC& converter = SystemC::For(definition);
    if (!converter.HasProjection()) return false;
    gamma = -converter.GetNorth(converter.FromGrid({northing, easting})).direction;
    return true;
  } catch (const ErrorC&) {
    return false;
  }
}
}
