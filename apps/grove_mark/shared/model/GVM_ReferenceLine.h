#pragma once
#include "GVM_Api.h"
#include "base/Obs.h"
#include "geometry/Line.h"
#include "job/KeptPoint.h"

namespace GVM {
// The line through two points of the jobs: the first is the origin of chainage, the second gives the direction. It is
// drawn anew from the points' present coordinates by Create.
class GVM_API ReferenceLineC {
 public:
  enum RefLineErrT { RL_Ok = 0, RL_NotConverted = 1, RL_NotBuilt = 2 };
  enum EventT { EV_PointTapped = 102, EV_PointWanted = 103 };  // with the index of the point

  void Init();           // forgets the points
  RefLineErrT Create();  // on a failure the former line stays; points at one place leave none
  const GMP::LineC& GetGeometry() const { return m_geometry; }  // in the local grid; empty: no line
  OBS::SubjectC& GetSubject() { return m_subject; }

  int GetCurrentPointIndex() const { return m_current; }  // the point that the next choice fills
  void SetCurrentPointIndex(int index) { m_current = index == 0 ? 0 : 1; }
  const ODM::DbTechnicalPointRefC& GetPoint(int index) const { return m_points[index == 0 ? 0 : 1].Get(); }
  void SetPoint(int index, const ODM::DbTechnicalPointRefC& point) { m_points[index == 0 ? 0 : 1] = point; }

 private:
  std::array<ODM::KeptPointC, 2> m_points;
  int m_current = 1;
  GMP::LineC m_geometry;
  OBS::SubjectC m_subject;
};
}
