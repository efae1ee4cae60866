#pragma once
#include "job/KeptPoint.h"
#include "records/Position.h"

namespace MKS {
// A wall: upright on the line from one point of the measuring job to another.
class VerticalPlaneC {
 public:
  // Along the line from its first point; to its right.
  struct PlaceS {
    double station, offset;
  };

  void SetPoint(int index, const ODM::DbTechnicalPointRefC&);
  const ODM::DbTechnicalPointRefC& GetPoint(int index) const { return m_points.at(size_t(index)).Get(); }
  bool Create();  // from the points as they are now. False: one is missing, or both stand in the same place
  bool Create(const SDI::PositionC& first, const SDI::PositionC& second);

  PlaceS Project(const SDI::PositionC&) const;
  SDI::PositionC GetPosition(const PlaceS&, double height) const;
  const SDI::PositionC& GetEnd(int index) const { return m_ends.at(size_t(index)); }  // of the line

  // Kept for the next start; points of another job don't come back.
  void Load();
  bool Store();

  OBS::SubjectC& GetSubject() { return m_changed; }  // (index, 0): another point

 private:
  std::array<ODM::KeptPointC, 2> m_points;
  std::array<SDI::PositionC, 2> m_ends;
  double m_north = 0, m_east = 0;  // direction of the line, of length 1
  OBS::SubjectC m_changed;
};
}
