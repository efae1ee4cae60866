#pragma once
#include "base/Std.h"
#include "job/Points.h"

namespace ODMEx {
// results record of a point found through others; ODM::ReadHiddenPoint reads it
class HiddenPointResultAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  enum MethodT { HP_Bearing = 0, HP_BackBearing = 1, HP_TwoDistances = 2 };

  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  // null: "TPS HiddenPoint" or "GPS HiddenPoint" by the active system
  static ODM::DbApplicationRefC CreateApplication(ODM::DbDatabaseC*, MethodT, const wchar_t* name = nullptr);
  using RefT = ODM::DbTechnicalPointRefC;
  void SetAuxPoint(const RefT&);
  void SetBearing(double);
  void SetHorizDist(double);
  void SetAuxPoint1(const RefT&);
  void SetAuxPoint2(const RefT&);
  void SetHorizDist1(double);
  void SetHorizDist2(double);
  void SetLocation(int);
  // 0 right, 1 left of the line 1 -> 2. A missing number is 0
  RefT GetAuxPoint() const;
  RefT GetAuxPoint1() const;
  RefT GetAuxPoint2() const;
  double GetBearing() const;
  double GetHorizDist() const;
  double GetHorizDist1() const;
  double GetHorizDist2() const;
  int GetLocation() const;

 private:
  ODM::DbVariantC Read(const char* field) const;
  void StoreReal(const char* field, double, int unit, const char* kind);
};
}
