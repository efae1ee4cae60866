#pragma once
#include "base/Std.h"
#include "geometry/Cvt.h"
#include "job/Records.h"

namespace ODM {
// Parameters of a projection or transformation: metres, radians, scale factors. Values stand in the order of the
// accessors.
class DbParamC {
 public:
  virtual ~DbParamC() = default;

  int GetKind() const { return m_kind; }

  const std::vector<double>& GetValues() const { return m_values; }
  // missing ones are 0, further ones dropped
  void SetValues(std::vector<double>);

 protected:
  DbParamC(int kind, size_t count) : m_kind(kind), m_values(count) {}

  int m_kind;
  std::vector<double> m_values;
};

class DbProjectionParamC : public DbParamC {
 protected:
  using DbParamC::DbParamC;
};

class DbTransformationParamC : public DbParamC {
 protected:
  using DbParamC::DbParamC;
};

#define VIREO_VALUE(TYPE, NAME, INDEX)                                  \
  TYPE Get##NAME() const { return static_cast<TYPE>(m_values[INDEX]); } \
  void Set##NAME(TYPE v) { m_values[INDEX] = v; }

class DbTransverseMercatorPrjParamC : public DbProjectionParamC {
 public:
  DbTransverseMercatorPrjParamC() : DbProjectionParamC(1, 6) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
  VIREO_VALUE(double, ZoneWidth, 4)
  VIREO_VALUE(double, Scale, 5)
};

class DbUtmPrjParamC : public DbProjectionParamC {
 public:
  DbUtmPrjParamC() : DbProjectionParamC(2, 2) {}
  VIREO_VALUE(int, Hemisphere, 0)
  VIREO_VALUE(int, ZoneNumber, 1)
};

class DbLambertPrjParamC : public DbProjectionParamC {
 public:
  DbLambertPrjParamC() : DbProjectionParamC(3, 6) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
  VIREO_VALUE(double, Scale, 4)
  VIREO_VALUE(double, Phi, 5)
};

class DbCustomizedPrjParamC : public DbProjectionParamC {
 public:
  DbCustomizedPrjParamC() : DbProjectionParamC(4, 1) {}
  VIREO_VALUE(int, Number, 0)
};

class DbObliqueMercatorPrjParamC : public DbProjectionParamC {
 public:
  DbObliqueMercatorPrjParamC() : DbProjectionParamC(5, 7) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
  VIREO_VALUE(double, Angle, 4)
  VIREO_VALUE(int, AngleChoice, 5)
  VIREO_VALUE(double, Scale, 6)
};

class DbCassiniSoldnerPrjParamC : public DbProjectionParamC {
 public:
  DbCassiniSoldnerPrjParamC() : DbProjectionParamC(6, 4) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
};

class DbMercatorPrjParamC : public DbProjectionParamC {
 public:
  DbMercatorPrjParamC() : DbProjectionParamC(7, 3) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
};

class DbLambert2PrjParamC : public DbProjectionParamC {
 public:
  DbLambert2PrjParamC() : DbProjectionParamC(8, 6) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
  VIREO_VALUE(double, Phi1, 4)
  VIREO_VALUE(double, Phi2, 5)
};

class DbPolarStereographicPrjParamC : public DbProjectionParamC {
 public:
  DbPolarStereographicPrjParamC() : DbProjectionParamC(9, 5) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
  VIREO_VALUE(double, Scale, 4)
};

class DbRectifiedSkewedOrthoPrjParamC : public DbProjectionParamC {
 public:
  DbRectifiedSkewedOrthoPrjParamC() : DbProjectionParamC(10, 8) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
  VIREO_VALUE(double, Angle, 4)
  VIREO_VALUE(int, AngleChoice, 5)
  VIREO_VALUE(double, Scale, 6)
  VIREO_VALUE(int, Rectify, 7)
};

class DbDoubleStereographicPrjParamC : public DbProjectionParamC {
 public:
  DbDoubleStereographicPrjParamC() : DbProjectionParamC(11, 5) {}
  VIREO_VALUE(double, FalseEasting, 0)
  VIREO_VALUE(double, FalseNorthing, 1)
  VIREO_VALUE(double, Lambda0, 2)
  VIREO_VALUE(double, Phi0, 3)
  VIREO_VALUE(double, Scale, 4)
};

class DbHelmert3dTrfParamC : public DbTransformationParamC {
 public:
  DbHelmert3dTrfParamC() : DbTransformationParamC(1, 12) {}
  VIREO_VALUE(int, Model, 0)
  VIREO_VALUE(int, HeightKind, 1)
  VIREO_VALUE(double, RotationX, 2)
  VIREO_VALUE(double, RotationY, 3)
  VIREO_VALUE(double, RotationZ, 4)
  VIREO_VALUE(double, RotationOriginX, 5)
  VIREO_VALUE(double, RotationOriginY, 6)
  VIREO_VALUE(double, RotationOriginZ, 7)
  VIREO_VALUE(double, ShiftX, 8)
  VIREO_VALUE(double, ShiftY, 9)
  VIREO_VALUE(double, ShiftZ, 10)
  VIREO_VALUE(double, Scale, 11)
};

class DbHelmert2dTrfParamC : public DbTransformationParamC {
 public:
  DbHelmert2dTrfParamC() : DbTransformationParamC(2, 7) {}
  VIREO_VALUE(int, Model, 0)
  VIREO_VALUE(double, Rotation, 1)
  VIREO_VALUE(double, RotationOriginX, 2)
  VIREO_VALUE(double, RotationOriginY, 3)
  VIREO_VALUE(double, ShiftX, 4)
  VIREO_VALUE(double, ShiftY, 5)
  VIREO_VALUE(double, Scale, 6)
};

class DbAffine2dTrfParamC : public DbTransformationParamC {
 public:
  DbAffine2dTrfParamC() : DbTransformationParamC(3, 8) {}
  VIREO_VALUE(double, A0, 0)
  VIREO_VALUE(double, A1, 1)
  VIREO_VALUE(double, A2, 2)
  VIREO_VALUE(double, B0, 3)
  VIREO_VALUE(double, B1, 4)
  VIREO_VALUE(double, B2, 5)
  VIREO_VALUE(double, X0, 6)
  VIREO_VALUE(double, Y0, 7)
};

class DbApprox1dTrfParamC : public DbTransformationParamC {
 public:
  DbApprox1dTrfParamC() : DbTransformationParamC(4, 6) {}
  VIREO_VALUE(double, A, 0)
  VIREO_VALUE(double, B, 1)
  VIREO_VALUE(double, C, 2)
  VIREO_VALUE(double, X0, 3)
  VIREO_VALUE(double, Y0, 4)
  VIREO_VALUE(int, HeightKind, 5)
};

class DbHybrid3dTrfParamC : public DbTransformationParamC {
 public:
  DbHybrid3dTrfParamC() : DbTransformationParamC(5, 1) {}
  VIREO_VALUE(int, HeightKind, 0)

  DbTransformationRefC GetLocationTransformation() const { return m_location; }
  void SetLocationTransformation(const DbTransformationRefC& v) { m_location = v; }

  DbTransformationRefC GetHeightTransformation() const { return m_height; }
  void SetHeightTransformation(const DbTransformationRefC& v) { m_height = v; }

 private:
  DbTransformationRefC m_location, m_height;
};

class DbAffineCol3dTrfParamC : public DbTransformationParamC {
 public:
  DbAffineCol3dTrfParamC() : DbTransformationParamC(6, 17) {}
  VIREO_VALUE(double, A11, 0)
  VIREO_VALUE(double, A12, 1)
  VIREO_VALUE(double, A21, 2)
  VIREO_VALUE(double, A22, 3)
  VIREO_VALUE(double, A31, 4)
  VIREO_VALUE(double, A32, 5)
  VIREO_VALUE(double, Lambda, 6)
  VIREO_VALUE(double, Phi, 7)
  VIREO_VALUE(double, X0, 8)
  VIREO_VALUE(double, Y0, 9)
  VIREO_VALUE(double, Z0, 10)
  VIREO_VALUE(double, CharacteristicDistance, 11)
  VIREO_VALUE(double, SigmaXY, 12)
  VIREO_VALUE(double, SigmaZ, 13)
  VIREO_VALUE(int, ObservationCount, 14)
  VIREO_VALUE(int, PositionCount, 15)
  VIREO_VALUE(int, HeightKind, 16)
};

#undef VIREO_VALUE

// The coordinate system of a job. Of several the first one counts.
class DbTransformationSetC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  // CVT::CoordSystemDefC::KindT
  int GetSystemType() const { return m_type; }
  void SetSystemType(int v) { Change(m_type, v); }

  // how far the misfits of control points reach: 0 not at all, 1 by 1/d, 2 by 1/d^2, 3 by 1/d^1.5, 4 multiquadratic
  int GetResidualDistribution() const { return m_residuals; }
  void SetResidualDistribution(int v) { Change(m_residuals, v); }

  // ---- Parts

  DbEllipsoidRefC GetEllipsoid() const;
  void SetEllipsoid(const DbEllipsoidRefC&);

  DbProjectionRefC GetProjection() const;
  void SetProjection(const DbProjectionRefC&);

  DbGeoidModelRefC GetGeoidModel() const;
  void SetGeoidModel(const DbGeoidModelRefC&);

  DbGridShiftModelRefC GetGridShiftModel() const;
  void SetGridShiftModel(const DbGridShiftModelRefC&);

  // ---- Transformations; each may be null

  DbTransformationRefC GetDatumTransformation() const;
  void SetDatumTransformation(const DbTransformationRefC&);

  DbTransformationRefC GetProjectedTransformation() const;
  void SetProjectedTransformation(const DbTransformationRefC&);

  DbTransformationRefC GetLocalTransformation() const;
  void SetLocalTransformation(const DbTransformationRefC&);

  // All of it as values, to convert with. SetDefinition, for a record in a job, makes the parts or overwrites those
  // that have the same names
  CVT::CoordSystemDefC GetDefinition() const;
  void SetDefinition(const CVT::CoordSystemDefC&);

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  int m_type = 0, m_residuals = 0;
  uint32_t m_ellipsoid = 0, m_projection = 0, m_geoid = 0, m_gridShift = 0, m_datum = 0, m_projected = 0, m_local = 0;
};

// The job's own, to convert with; kind 0 when it has none. Its files are looked for on the job's device first.
CVT::CoordSystemDefC ReadCoordSystem(DbDatabaseC& job);
// Than the one in force: its coordinates don't count here as they are. False also when one of them has none.
bool HasOtherCoordSystem(DbDatabaseC& job);

// Copies a coordinate system with its parts, also into another job. Parts of the same name there are overwritten. Needs
// a transaction.
void CopyCoordSystem(const DbTransformationSetRefC& from, const DbTransformationSetRefC& to);

// An ellipsoid by its axis, in metres, and flattening.
class DbEllipsoidC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  double GetSemiMajorAxis() const { return m_axis; }

  double GetFlattening() const { return m_flattening; }

  CVT::EllipsoidC GetDefinition() const;
  void SetDefinition(const CVT::EllipsoidC&);

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  double m_axis = 0, m_flattening = 0;
};

// A geoid model: a file with the heights of the geoid.
class DbGeoidModelC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  StringC GetFileName() const { return m_file; }
  void SetFileName(const StringC& v) { Change(m_file, v); }

  // 2: a file
  int GetGeoidKind() const { return m_kind; }

  int GetDatumKind() const { return m_datum; }
  void SetDatumKind(int v) { Change(m_datum, v); }

  // 2 ellipsoidal, 4 vertical
  int GetSystemKind() const { return m_system; }
  void SetSystemKind(int v) { Change(m_system, v); }

  int GetHeightStatus() const { return m_heightStatus; }

  CVT::GridModelC GetDefinition() const;
  void SetDefinition(const CVT::GridModelC&);

 private:
  void Visit(ColumnsC&) override;
  StringC m_name, m_file;
  int m_kind = 2, m_datum = 0, m_system = 0, m_heightStatus = 0;
};

// A file of corrections between two datums.
class DbGridShiftModelC : public DbObjectC {
 public:
  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  StringC GetFileName() const { return m_file; }
  void SetFileName(const StringC& v) { Change(m_file, v); }

  // what it corrects: 1 cartesian, 2 geodetic, 3 grid coordinates, 4 ellipsoidal heights
  int GetModelKind() const { return m_kind; }

  CVT::GridModelC GetDefinition() const;
  void SetDefinition(const CVT::GridModelC&);

 private:
  void Visit(ColumnsC&) override;
  StringC m_name, m_file;
  int m_kind = 0;
};

// A map projection.
class DbProjectionC : public DbObjectC {
 public:
  DbProjectionC() = default;
  DbProjectionC(const DbProjectionC&);
  DbProjectionC& operator=(const DbProjectionC&);

  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  int GetProjectionKind() const { return m_kind; }

  // Of the class that belongs to the kind; null for kind 12 and unknown ones. What is changed through it is not stored:
  // SetParameter does that, and brings the kind along
  DbProjectionParamC* GetParameter() const;
  void SetParameter(const DbProjectionParamC&);

  CVT::ProjectionC GetDefinition() const;
  void SetDefinition(const CVT::ProjectionC&);

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  int m_kind = 0;
  std::vector<std::byte> m_values;
  mutable std::unique_ptr<DbProjectionParamC> m_parameter;
};

// A transformation between two datums, or of heights.
class DbTransformationC : public DbObjectC {
 public:
  DbTransformationC() = default;
  DbTransformationC(const DbTransformationC&);
  DbTransformationC& operator=(const DbTransformationC&);

  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  int GetTransformationKind() const { return m_kind; }

  // as in DbProjectionC
  DbTransformationParamC* GetParameter() const;
  void SetParameter(const DbTransformationParamC&);

  SetC<DbMatchedPointC> GetControlPoints() const;

  // with the parts of a hybrid one; SetDefinition leaves these to the caller
  CVT::TransformationC GetDefinition() const;
  void SetDefinition(const CVT::TransformationC&);

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  int m_kind = 0;
  uint32_t m_location = 0, m_height = 0;  // the parts of a hybrid one
  std::vector<std::byte> m_values;
  mutable std::unique_ptr<DbTransformationParamC> m_parameter;
};

// A control point of a transformation, with its misfit.
class DbMatchedPointC : public DbObjectC {
 public:
  StringC GetSourceName() const { return m_sourceName; }
  void SetSourceName(const StringC& v) { Change(m_sourceName, v); }

  StringC GetDestinationName() const { return m_destinationName; }
  void SetDestinationName(const StringC& v) { Change(m_destinationName, v); }

  SDI::PositionC GetSource() const { return m_source; }
  void SetSource(const SDI::PositionC& v) { Change(m_source, v); }

  SDI::PositionC GetDestination() const { return m_destination; }
  void SetDestination(const SDI::PositionC& v) { Change(m_destination, v); }

  double GetResidualEast() const { return m_residuals[0]; }
  void SetResidualEast(double v) { Change(m_residuals[0], v); }

  double GetResidualNorth() const { return m_residuals[1]; }
  void SetResidualNorth(double v) { Change(m_residuals[1], v); }

  double GetResidualHeight() const { return m_residuals[2]; }

  // bit 1: its position counts, bit 2: its height
  int GetUsage() const { return m_usage; }
  void SetUsage(int v) { Change(m_usage, v); }

  void SetTransformation(const DbTransformationRefC&);  // that it controls

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_transformation = 0;
  StringC m_sourceName, m_destinationName;
  SDI::PositionC m_source, m_destination;
  std::array<double, 3> m_residuals{};
  int m_usage = 0;
};
}
