#pragma once
#include "measure/Sensor.h"

namespace HVR {
enum SightTypeT { ST_None, ST_Backsight, ST_Foresight, ST_Intermediate };

// A point that is sighted from a station, in one face or both. Heights and distances are metres; NaN: not known.
class LevelPointC {
 public:
  StringC m_strPointId;
  double m_dElevation = NAN;

  // Takes the place of what that face had. On a complete sight, or in another direction, it begins a new one: the prism
  // may stand elsewhere by now. False: an angle or the distance is missing, and nothing changed.
  bool Add(const TPI::MeasDataC&);
  bool HasFace(int face) const;                    // 1 or 2
  bool IsMeasured() const;                         // in one face at least
  bool IsComplete() const;                         // in both
  bool IsMeasuredElsewhere(double azimuth) const;  // azimuth: as face I shows it
  // With the height of the reflector.
  const TPI::MeasDataC& GetMeasData(int face) const;

  double GetReflectorHeight() const;  // NaN: not entered
  void SetReflectorHeight(double);    // also for what is measured

  // The tilting axis less the point, with earth curvature and refraction. Face 0: the mean of the faces that there are.
  double GetHeightDiff(int face = 0) const;
  double GetHzDist(int face = 0) const;

  void ForgetMeasurement();

 private:
  struct FaceS {
    TPI::MeasDataC data;
    double distance, rise;  // from the axis to the reflector
  };

  double GetMean(int face, double FaceS::*) const;
  std::array<std::optional<FaceS>, 2> m_faces;
  double m_reflectorHeight = NAN;
};
}
