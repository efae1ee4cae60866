#pragma once
#include "base/Std.h"
#include "job/Points.h"

namespace ODMEx {
class HiddenPointResultAccessorC : public ODM::DbGenericResultAccessorC {  // results record of a point found through others; ODM::ReadHiddenPoint reads it
 public: enum MethodT { HP_Bearing = 0, HP_BackBearing = 1, HP_TwoDistances = 2 };
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  static ODM::DbApplicationRefC CreateApplication(ODM::DbDatabaseC*, MethodT, const wchar_t* name = nullptr);  // null: "TPS HiddenPoint" or "GPS HiddenPoint" by the active system
  using RefT = ODM::DbTechnicalPointRefC;  void SetAuxPoint(const RefT&), SetBearing(double), SetHorizDist(double), SetAuxPoint1(const RefT&), SetAuxPoint2(const RefT&), SetHorizDist1(double), SetHorizDist2(double), SetLocation(int);
  RefT GetAuxPoint() const, GetAuxPoint1() const, GetAuxPoint2() const;  double GetBearing() const, GetHorizDist() const, GetHorizDist1() const, GetHorizDist2() const;  int GetLocation() const;  // 0 right, 1 left of the line 1 -> 2. A missing number is 0
 private: ODM::DbVariantC Read(const char* field) const;  void StoreReal(const char* field, double, int unit, const char* kind);
};
}
