#pragma once
#include "geometry/Types.h"
#include "job/Points.h"
#include "measure/Sensor.h"

namespace KRY {
struct ObservationResultC {  // radians; NaN: not computed. Residual: adjusted minus measured
  double hzAdjusted = GMP::NaN(), vtAdjusted = GMP::NaN(), hzResidual = GMP::NaN(), vtResidual = GMP::NaN();
};

struct ObservationDataC {  // what one station measured to a point
  StringC setupId;         // of that station; a point has one observation from each
  float instrumentHeight = 0;
  TPI::MeasDataC measurement;  // as read in face I
  SDI::PositionC station;      // empty when it is not known in the job's grid: the observation is then only kept
  SDI::TPSCorrectionDataC corrections;  // scale, earth curvature and refraction between the grid and the angles
  ODM::DbTechnicalPointRefC sight;      // under which the host stored the measurement
  bool useHz = true, useVt = true;
  ObservationResultC result;

  bool CountsForPosition() const;
  bool CountsForHeight() const;
};
ObservationDataC MakeObservation(const TPI::InstrumentSetupC&, const TPI::MeasDataC&,
                                 const ODM::DbTechnicalPointRefC& sight);

enum StatusT : uint32_t { ST_Position = 1, ST_Height = 2, ST_PositionInaccurate = 4, ST_HeightInaccurate = 8 };

struct IntersectInfoC {  // a point and what was measured to it. A plain value: changes are made to a copy and put back
  StringC pointId;
  uint32_t status = 0;
  SDI::PositionC position;  // empty until it is computed
  double time = 0;          // of the last store
  ODM::DbTechnicalPointRefC techPoint;
  std::vector<ObservationDataC> observations;

  bool TestStatus(uint32_t bits) const { return (status & bits) == bits; }
  void CheckAccuracy(double positionTolerance, double heightTolerance);  // sets or clears the two flags
  bool HasObservation(const StringC& setupId) const;
};

class IntersectionContainerC {
 public:
  const std::vector<IntersectInfoC>& GetPoints() const { return m_points; }
  const IntersectInfoC* Find(const StringC& pointId) const;  // null when unknown; valid until the next change
  const IntersectInfoC* GetCurrent() const { return Find(m_current); }
  void SetCurrent(const StringC& pointId) { m_current = pointId; }

  void Replace(std::vector<IntersectInfoC> points) { m_points = std::move(points); }
  void Put(const IntersectInfoC&);  // in place of the one of that id, or at the end
  void Remove(const StringC& pointId);
  void Rename(const StringC& pointId, const StringC& newId);
  void CheckAccuracies(double positionTolerance, double heightTolerance);

 private:
  std::vector<IntersectInfoC>::iterator Seek(const StringC& pointId);
  std::vector<IntersectInfoC> m_points;
  StringC m_current;
};
}
