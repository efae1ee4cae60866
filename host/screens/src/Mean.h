#pragma once
#include "measure/IdGenerator.h"

namespace ABL::Screens {
// After a position of the point was deleted: the mean is that of the others.
inline void RenewMean(ODM::DbDatabaseC& job, const StringC& pointId) {
  if (job.FindTechnicalPoint(pointId, SDI::PositionC::CCF_Averaged).IsNull()) return;
  AverageHelperC mean;
  mean.SetDatabase(&job);
  mean.SetPointId(pointId);
  bool isOutOfLimit = false;
  mean.CalculateAverage(isOutOfLimit);
}
}
