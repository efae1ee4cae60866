#pragma once
#include "job/Points.h"

namespace ABL {
// The mean of several measurements of one point.
class AverageHelperC {
 public:
  void SetPointId(const StringC&);
  void SetDatabase(ODM::DbDatabaseC*);
  void SetNewPoint(const ODM::DbTechnicalPointRefC&);  // the mean is as old
  bool CalculateAverage(bool& bOutOfLimit);            // false: fewer than two measured positions
  unsigned GetCount(int which) const;                  // 0: positions measured under the id, 1: those that were used
  int GetMode() const;                                 // 0 mean, 1 differences to the first, 2 off, 3 weighted mean
  bool IsOutOfLimit() const;                           // 0.05 m in plan, 0.075 m in height; settings of the device
  bool AreMeasurementsApart() const;                   // by more than that, as they are now; nothing is written
  ODM::DbTechnicalPointRefC GetAveragedPoint() const;  // in the job, of class CC_Averaged

 private:
  StringC m_pointId;
  ODM::DbDatabaseC* m_job = nullptr;
  ODM::DbTechnicalPointRefC m_newPoint, m_averaged;
  unsigned m_found = 0, m_used = 0;
  bool m_outOfLimit = false;
};
// Its app shows how points move: the position is neither replaced nor part of a mean.
bool StandsByItself(const ODM::DbTechnicalPointRefC&);
// A station would lose the sight that it rests on, or a line of levels its height.
bool StaysWhenOverwritten(const ODM::DbTechnicalPointRefC&);
// After a measured position of the point has gone: its mean is that of the others, and goes with the last one
// that counts.
void RenewMean(ODM::DbDatabaseC&, const StringC& pointId);
// In another coordinate system: points that satellites have measured lie elsewhere in the grid. Without one they had no
// place there, and get their first mean now.
void RenewMeansOfSatellites(ODM::DbDatabaseC&, bool hadSystem);
}
