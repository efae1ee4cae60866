/*
 * Holds what geometries share: cloning, the spatial reference, and motions and projections, which
 * both hand a function for single points to MapPoints. The base versions of MapPoints, distance,
 * extent and reading report failure, so a type that supports one of them has to bring its own.
 */
#include "geometry/Cvt.h"
#include "geometry/Types.h"
#include "persist/Bytes.h"

namespace GMP {
Ptr<GeometryBaseC> GeometryBaseC::Clone() const { return CloneRaw(); }

const Ptr<SpatialReferenceC>& GeometryC::GetSpatialReference() const { return m_reference; }
void GeometryC::SetSpatialReference(const Ptr<SpatialReferenceC>& reference) { m_reference = reference; }
HRESULT GeometryC::GetClosestDistance(const Point3DC&, double& distance, DistanceModeT) const {
  return distance = NaN(), -1;
}
HRESULT GeometryC::GetExtent(ExtentC& extent) const { return extent = ExtentC(), -1; }
HRESULT GeometryC::MapPoints(const std::function<bool(Point3DC&)>&) { return -1; }
HRESULT GeometryC::Transform(const TransformationC& motion) {
  return MapPoints([&](Point3DC& point) { return motion.Transform(1, &point, &point) == 0; });
}

HRESULT GeometryC::Project(const Ptr<SpatialReferenceC>& target, const CVT::CoordSystemDefC& definition) {
  const auto isLocal = [](const Ptr<SpatialReferenceC>& r) { return !r || r->IsLocal(); };
  // A missing reference counts as local; between two local ones no coordinate changes, only the
  // reference.
  if (isLocal(m_reference) && isLocal(target)) return SetSpatialReference(target), 0;

  CVT::ConverterC converter;
  converter.SetDefinition(definition);
  const auto convert = [&](Point3DC& point) {
    // A point's own reference goes before that of the geometry.
    const bool wasLocal = isLocal(point.GetSpatialReference() ? point.GetSpatialReference() : m_reference);
    if (wasLocal != isLocal(target)) {
      SDI::PositionC position = ToPosition(point);
      if (!wasLocal)
        position.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Geodetic, SDI::CrsC::GD_WGS84, SDI::CrsC::HK_Ellipsoidal);
      try {
        if (wasLocal)
          converter.ToWgs84Geodetic(position);
        else
          converter.ToLocalGrid(position);
      } catch (const CVT::ErrorC&) {
        return false;
      }
      const Point3DC place = ToPoint(position);
      // Set one by one, so that the rest of the point, such as its ID, stays.
      point.SetX(place.GetX());
      point.SetY(place.GetY());
      point.SetZ(place.GetZ());
    }
    point.SetSpatialReference(target);
    return true;
  };
  // The geometry's reference changes only after its points have been mapped, as convert still
  // reads the old one.
  if (MapPoints(convert) != 0) return -1;
  SetSpatialReference(target);
  return 0;
}

int GeometryC::GetStoredType() const { return GetGeometryType(); }
void GeometryC::WriteData(ByteWriterC&) const {}
bool GeometryC::ReadData(ByteReaderC&) { return false; }
}
