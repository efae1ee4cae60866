#include "brannlib/jobs/ODMEx_Mean.h"

#include "job/Filters.h"

namespace ODMEx {
std::vector<ODM::DbTechnicalPointRefC> GetMeasurements(const ODM::DbTechnicalPointRefC& mean) {
  std::vector<ODM::DbTechnicalPointRefC> measured;
  if (mean->GetCoordinateClass() != SDI::PositionC::CC_Averaged) return measured;
  const ODM::DbTechnicalPointSortCriterionC newestFirst(true);
  ODM::DbTechnicalPointIteratorC positions;
  mean->GetAbstractPoint()->GetTechnicalPoints().Select(positions, nullptr, &newestFirst);
  for (bool more = positions.First(); more; more = positions.Next())
    if (positions.GetCurrent()->GetCoordinateClass() == SDI::PositionC::CC_Measured)
      measured.push_back(positions.GetCurrent());
  return measured;
}
}
