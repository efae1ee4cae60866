#pragma once
#include "base/Std.h"
#include "job/Points.h"

namespace ODMEx {
// The results record of a point that was found through others.
class HiddenPointResultAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  enum MethodT { HP_Bearing = 0, HP_BackBearing = 1, HP_TwoDistances = 2 };

  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  // name null: "TPS HiddenPoint" or "GPS HiddenPoint" by the active system.
  static ODM::DbApplicationRefC CreateApplication(ODM::DbDatabaseC*, MethodT, const wchar_t* name = nullptr);

  using RefT = ODM::DbTechnicalPointRefC;

  // ---- Found by a direction and a distance. A number that was not written reads 0, here and below.

  void SetAuxPoint(const RefT&);
  RefT GetAuxPoint() const;
  void SetBearing(double);
  double GetBearing() const;
  void SetHorizDist(double);
  double GetHorizDist() const;

  // ---- Found by two distances

  enum LocationT { LOC_Right = 0, LOC_Left = 1 };  // of the line from the first to the second auxiliary point

  void SetAuxPoint1(const RefT&);
  RefT GetAuxPoint1() const;
  void SetHorizDist1(double);
  double GetHorizDist1() const;
  void SetAuxPoint2(const RefT&);
  RefT GetAuxPoint2() const;
  void SetHorizDist2(double);
  double GetHorizDist2() const;
  void SetLocation(int);
  int GetLocation() const;

 private:
  ODM::DbVariantC Read(const char* field) const;
  void StoreReal(const char* field, double, int unit, const char* kind);
};
}
