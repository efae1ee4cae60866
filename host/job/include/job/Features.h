#pragma once
#include "base/Std.h"
#include "job/Records.h"
#include "records/Media.h"
#include "geometry/Types.h"

namespace ODM {
class DbFeatureC : public DbObjectC {          // status bit 128: deleted
 public:
  enum KindT { FK_RoadLayer=2, FK_TerrainModel=3, FK_Line=4, FK_Line3D=5, FK_Area=6, FK_Area3D=7 };
  StringC GetName() const;  int GetFeatureKind() const;
  void SetName(const StringC&);  void SetFeatureKind(int);
  bool IsClosed() const;                             // kind 6 or 7, or a geometry that ends where it began
  Ptr<GMP::GeometryBaseC> GetGeometry() const;  void SetGeometry(const Ptr<GMP::GeometryBaseC>&);
  const SDI::DisplayAttributesC& GetDisplayAttributes() const;  void SetDisplayAttributes(const SDI::DisplayAttributesC&);
  DbApplicationRefC GetApplication() const;
  void SetApplication(const DbApplicationRefC&);
  SetC<DbCodeInstanceC> GetCodeInstances() const;
  SetC<DbLayerMemberC> GetLayerMemberships() const;  // GetLayer(), GetRole(), SetRole(): bits 4 centreline, 8 left out by the user, 16 reference only; 0 plain line
  std::vector<std::byte> GetBlob(const char* name) const;  void SetBlob(const char* name, const std::vector<std::byte>&);
  DbGenericResultC* GetGenericResult(const char* typeName="", bool create=false);  // "GtkAccessor", "StationShiftAccessor", "" ...
};
struct DbRoadSuperElevationC : DbObjectC { explicit DbRoadSuperElevationC(const DbRoadSuperElevationRefC&); double GetChainage() const; uint32_t GetFeatureId() const;
  double GetSlopeLeft() const, GetSlopeRight() const, GetPivotOffset() const, GetPivotHeight() const;
  void SetSlopeLeft(double);  void SetSlopeRight(double);  void SetPivotOffset(double);  void SetPivotHeight(double);
};
}
