#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "job/Records.h"
#include "records/Media.h"

namespace ODM {
// A line, an area or a design object, with its shape.
class DbFeatureC : public DbObjectC {
 public:
  enum KindT { FK_RoadLayer = 2, FK_TerrainModel = 3, FK_Line = 4, FK_Line3D = 5, FK_Area = 6, FK_Area3D = 7 };
  static constexpr unsigned LINES = 1 << FK_Line | 1 << FK_Line3D, AREAS = 1 << FK_Area | 1 << FK_Area3D;  // masks
  static constexpr unsigned DELETED = 128;  // bit of the status

  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  int GetFeatureKind() const { return m_kind; }
  void SetFeatureKind(int v) { Change(m_kind, v); }

  bool IsClosed() const;  // kind 6 or 7, or a geometry that ends where it began

  // a copy; vertices that came from a point of the job stand where it is now
  Ptr<GMP::GeometryBaseC> GetGeometry() const;
  void SetGeometry(const Ptr<GMP::GeometryBaseC>&);

  const SDI::DisplayAttributesC& GetDisplayAttributes() const { return m_display; }
  void SetDisplayAttributes(const SDI::DisplayAttributesC& v) { Change(m_display, v); }

  DbApplicationRefC GetApplication() const;
  void SetApplication(const DbApplicationRefC&);

  SetC<DbCodeInstanceC> GetCodeInstances() const;
  SetC<DbLayerMemberC> GetLayerMemberships() const;

  // Data of its own under a name. Empty: there is none; setting it so removes it
  std::vector<std::byte> GetBlob(const char* name) const;
  void SetBlob(const char* name, const std::vector<std::byte>&);

  // any number of them, told apart by name
  DbGenericResultC* GetGenericResult(const char* typeName = "", bool create = false) {
    return NamedRecord(PL_Named, typeName, create);
  }
  void SetGenericResult(const DbGenericResultC* v) { SetNamedRecord(PL_Named, v); }  // a copy is kept

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  int m_kind = FK_Line;
  uint32_t m_application = 0;
  bool m_isClosed = false;  // the geometry is
  SDI::DisplayAttributesC m_display;
  std::vector<std::byte> m_geometry;
};

// How settings remember a line or an area: several may have its name, and it may get another one.
struct FeatureNoteS {
  FeatureNoteS() = default;
  explicit FeatureNoteS(const DbFeatureRefC&);
  explicit FeatureNoteS(const StringC& text);  // of ToText, or a mere name
  StringC ToText() const;
  // 3 and 2: it is this one, 1: it may be, made anew under the name, 0: another one
  int Compare(const FeatureNoteS& found) const;
  DbFeatureRefC FindIn(DbDatabaseC&, unsigned kindMask) const;

  StringC name, job;
  uint32_t id = 0;  // 0: only the name is known
  StringC made;     // when the job was
};

// A line as part of a layer.
class DbLayerMemberC : public DbObjectC {
 public:
  // bits of the role
  enum { LR_Centreline = 4, LR_LeftOut = 8 /* by the user */, LR_Reference = 16 };  // 0: a plain line

  DbFeatureRefC GetLayer() const;
  void SetLayer(const DbFeatureRefC&);

  DbFeatureRefC GetFeature() const;
  void SetFeature(const DbFeatureRefC&);

  int GetRole() const { return m_role; }
  void SetRole(int v) { Change(m_role, v); }

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_layer = 0, m_feature = 0;
  int m_role = 0;
};

// The cross slopes of a road at one chainage.
class DbRoadSuperElevationC : public DbObjectC {
 public:
  // a copy that outlives the transaction
  DbRoadSuperElevationC() = default;

  explicit DbRoadSuperElevationC(const DbRoadSuperElevationRefC& record) : DbRoadSuperElevationC(*record) {}

  double GetChainage() const { return m_chainage; }
  void SetChainage(double v) { Change(m_chainage, v); }

  void SetSlopeLeft(double v) { Change(m_slopeLeft, v); }

  double GetSlopeRight() const { return m_slopeRight; }
  void SetSlopeRight(double v) { Change(m_slopeRight, v); }

  double GetPivotOffset() const { return m_pivotOffset; }
  void SetPivotOffset(double v) { Change(m_pivotOffset, v); }

  double GetPivotHeight() const { return m_pivotHeight; }
  void SetPivotHeight(double v) { Change(m_pivotHeight, v); }

  void SetFeature(const DbFeatureRefC&);

 private:
  void Visit(ColumnsC&) override;
  uint32_t m_feature = 0;
  double m_chainage = 0, m_slopeLeft = 0, m_slopeRight = 0, m_pivotOffset = 0, m_pivotHeight = 0;
};
}
