#pragma once
// A coordinate system ready to compute with: everything between latitude and longitude on WGS 84 and the grid of a job.
#include "geometry/Cvt.h"

struct PJconsts;

namespace CVT {
struct GeodeticT {
  double lat, lon, height;
};  // radians, metres above the ellipsoid
struct CartesianT {
  double x, y, z;
};
struct GridT {
  double north, east;
};
struct NorthT {
  double direction, scale;
};  // azimuth in the grid of true north; grid metres for one on the ellipsoid

class SystemC {
 public:
  static SystemC& For(const std::shared_ptr<const CoordSystemDefC>&);  // one a thread and definition, kept for the next
                                                                       // call. Throws ErrorC 11, 12, 40, 50, 60, 70
  explicit SystemC(const CoordSystemDefC&);
  SystemC(const SystemC&) = delete;
  ~SystemC();

  GeodeticT ToLocal(const GeodeticT&wgs84) const, ToWgs84(const GeodeticT&local) const;
  CartesianT ToCartesian(const GeodeticT&, bool isLocal) const;
  GeodeticT ToGeodetic(const CartesianT&, bool isLocal) const;
  bool HasProjection() const { return m_projection != nullptr; }
  GridT ToGrid(const GeodeticT& local) const;  // 40 without a projection
  GeodeticT FromGrid(const GridT&) const;      // height 0
  NorthT GetNorth(const GeodeticT& local) const;
  double GetMeanRadius(double lat) const;  // of curvature, on the local ellipsoid

  bool HasJobHeight() const;  // is there a model or a transformation that leads to the height of the job?
  bool KeepsHeight() const;   // the height of the job is the one above WGS 84
  double GetJobHeight(const GeodeticT& wgs84) const;
  GeodeticT Lift(GeodeticT, bool isLocal,
                 double jobHeight) const;  // to the height above that ellipsoid at which the job's height is this

 private:
  using OperationT = std::unique_ptr<PJconsts, void (*)(PJconsts*)>;
  static OperationT Make(const std::string& parameters, int code, const std::wstring& name);
  static OperationT MakeGrid(const char* kind, const GridModelC&, int code);
  static std::array<double, 3> Run(const OperationT&, bool forward, std::array<double, 3>, int outside);

  CoordSystemDefC m_definition;
  OperationT m_wgs84, m_ellipsoid, m_projection, m_geoid, m_shift;
};
}
