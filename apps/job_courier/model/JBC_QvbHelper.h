#pragma once
#include "model/JBC_Task.h"

namespace JBC {
// Keeps the points of a task and its job in step. Each call is a transaction of its own and writes only what has
// changed. False: nothing is written, and the user knows why.
class QvbHelper {
 public:
  using PointsT = std::vector<TaskPoint>;
  explicit QvbHelper(ODM::DbDatabaseC* job) : m_qvb(job) {}

  // The design points into the job, as control points with their codes.
  bool UpdatePoints(PointsT&, const ODM::DbApplicationRefC& taskRecord, const StringC& plot, const StringC& sector);
  // What was staked out for them, the newest of each. Not counted: what is older than `since`, and pegs of a place
  // where the point does not lie any more.
  bool UpdateStaked(PointsT&, double since = 0);
  // A staked point that has the code of its design point gets that of the task's type. The points take over the code
  // that is stored.
  bool UpdateStakedCode(PointsT&, const StringC& defaultCode);
  // Points that are not staked out any more are offered again.
  bool RefreshQvbPoints(const PointsT&);
  // The areas "Design" and "Measured". Measured: from three staked points on.
  bool UpdateAreas(const PointsT&);
  bool RemoveAreas();

 private:
  ODM::DbDatabaseC* m_qvb;
};

// Square metres; 0 with fewer than three points. Of the staked ones: as if the others were not there.
double GetDesignArea(const std::vector<TaskPoint>&);
double GetMeasuredArea(const std::vector<TaskPoint>&);
}
