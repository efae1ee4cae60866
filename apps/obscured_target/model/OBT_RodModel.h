#pragma once
#include "base/RefCount.h"
#include "base/StringC.h"
#include "job/Measurement.h"

namespace OBT {
struct PlaceC {  // grid coordinates; NaN: not known yet
  double north = std::numeric_limits<double>::quiet_NaN(), east = north, height = north;
  bool IsValid() const;
};
double Distance(const PlaceC&, const PlaceC&);

struct PolarC {  // from the station: radians and metres
  double hz = 0, v = 0, horizontalDist = 0, slopeDist = 0, heightDiff = 0;
};

class RodPointC : public GMP::RefCountC {  // a measured reflector, or a computed point
 public:
  StringC name;  // of a reflector: the point id under which it was stored
  PolarC polar;
  PlaceC place;
  ODM::DbTPSMeasurementRefC measurement;  // null: not in the job

  void Reset();
  bool IsValid() const { return place.IsValid(); }
  // Takes measurement and point out of the measuring job. False: there was none, or the job refused and the user was
  // told.
  bool DeleteMeasurementFromDatabase();
};

struct RodGeometryC {  // nominal, in metres from R1 towards the tip
  double length = 0, r1r2 = 0, r1r3 = 0;
};

struct RodResultC {  // of a computation; NaN before it
  static constexpr double NONE = std::numeric_limits<double>::quiet_NaN();
  double distR1R2 = NONE, distR1R3 = NONE, distR3R2 = NONE;     // measured
  double errorR1R2 = NONE, errorR1R3 = NONE, errorR3R2 = NONE;  // measured minus nominal
  double distanceError = NONE;  // two reflectors: errorR1R2; three: standard deviation of the three errors
  double scale = NONE;          // measured over nominal
  double qualityNorth = NONE, qualityEast = NONE, qualityHeight = NONE;
  double azimuth = NONE;  // R1 to R2
};

class RodC : public GMP::RefCountC {  // one rod, held still while its reflectors are measured
 public:
  RodC();
  RodGeometryC nominal;
  RodResultC result;

  void Reset();
  size_t GetPointCount() const { return m_points.size(); }
  void AddPoint(const Ptr<RodPointC>& point) { m_points.push_back(point); }
  Ptr<RodPointC> GetPoint(size_t index) const;           // null past the end
  Ptr<RodPointC> GetLastPoint() const;                   // null when there is none
  void SetPoint(size_t index, const RodPointC& source);  // fills up to the index; the measurement is not copied
  bool DeletePoint(size_t index);
  RodPointC& GetHiddenPoint() const { return *m_hidden; }

 private:
  Ptr<RodPointC> m_hidden;
  std::vector<Ptr<RodPointC>> m_points;
};

enum class RodStateT {
  Computed,
  Incomplete,     // fewer than two reflectors with coordinates; nothing was changed
  SameReflector,  // two of the reflectors are one and the same: the rod has no direction
};
// The hidden point lies on the line R1 R2 at the nominal length from R1; with three reflectors it is the mean of the
// three pairs. Fills place and result of the rod, not the polar values.
RodStateT ComputeRod(RodC&);

class RodContainerC : public GMP::RefCountC {  // the rods of one hidden point
 public:
  RodContainerC();
  void Reset();  // one rod with one empty reflector
  size_t GetRodCount() const { return m_rods.size(); }
  int GetCurrentRodIndex() const { return m_current; }
  void SetCurrentRodIndex(int index) { m_current = index; }
  Ptr<RodC> GetCurrentRod() const { return GetRod(m_current); }
  Ptr<RodC> GetRod(size_t index) const;  // null past the end
  void AddRod(const Ptr<RodC>& rod) { m_rods.push_back(rod); }
  bool DeleteRod(size_t index);
  Ptr<RodPointC> GetLastMeasuredPoint() const;  // the last reflector of the last rod that has any
  RodC& GetAuxiliaryRod() const { return *m_auxiliary; }
  // All, or the one of that id; false when a stored reflector stayed in the job.
  bool DelAuxPointsFromDatabase(const StringC* id = nullptr);

 private:
  int m_current = 0;
  Ptr<RodC> m_auxiliary;
  std::vector<Ptr<RodC>> m_rods;
};

class AuxiliaryRodC {  // the second rod, on which the main rod measures two points; kept between runs
 public:
  AuxiliaryRodC();
  double length = 1.0;   // tip to the farther measured point
  double toFirst = 0.3;  // tip to the nearer one

  bool Load();
  bool Save() const;
};
}
