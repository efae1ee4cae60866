#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "causeway/tunnel/CWT_TunnelCalc.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"

namespace CWT {
// What is staked in a tunnel, and the points on the face
enum StakeItemT : int {
  SI_DistanceAlong = 320,
  SI_ProfileOffset,
  SI_Element,  // from 1
  SI_ElementFraction,
  SI_DefinedBy,  // DefinedByT
  SI_DistanceFromTop = 334,
  SI_JumboChainage = 338,  // the drilling rig points back from points that lie before it
  SI_JumboAngle = 346,
  SI_JumboElevation,
  SI_JumboOffset,
  SI_UseDiagram,
  SI_Diagram = 368,  // DiagramT
  SI_AlongFrom,
  SI_AlongTo,
  SI_TopFrom,
  SI_TopTo,
  SI_ElementFrom,  // from 1
  SI_ElementTo,
  SI_FractionFrom,
  SI_FractionTo,
  SI_DiagramOffset,
  SI_Interval,
  SI_AboveHeight,
  SI_Height
};
enum DefinedByT { DB_Offsets, DB_DistanceAlong, DB_Element, DB_DistanceFromTop, DB_NoProfile };
enum DiagramT {
  SD_None,
  SD_WorkingJob,
  SD_SecondJob,
  SD_DistanceAlong,
  SD_Elements,
  SD_DistanceFromTop,
  SD_WholeProfile  // or above a height
};

struct StakeDataC : CW::SetoutGroupC {
  StakeDataC();
};

// A point on the face. Which of the definitions it has depends on how the diagram was made.
struct ShotDiagramPointC : UTL::RefCounterC {
  StringC Name;
  uint32_t Id = 0;  // of the job's point, else its place from 0
  bool IsSelected = true;
  RCL::DoubleC X, Y;    // from the axis
  RCL::DoubleC Height;  // of the job
  RCL::DoubleC Angle;   // around the axis; points of a job
  int Element = -1;     // from 0
  RCL::DoubleC Percent, DistanceAlong, DistanceFromTop;
  double ProfileOffset = 0;
};

// The points that are to be staked on the face, one after the other. Observers get EV_ShotDiagram when there are
// others.
class ShotDiagramContainerC {
 public:
  using PointT = Ptr<ShotDiagramPointC>;
  // From the settings of the active set-out model, at its defined chainage. What is unchecked and what is current stay
  // so. False: there are no points
  bool Generate();
  size_t GetPointCount() const { return m_points.size(); }
  PointT GetPoint(size_t) const;  // null past the end
  PointT GetCurrentPoint() const { return GetPoint(m_current); }
  PointT FindPointById(uint32_t) const;
  bool SelectPointById(uint32_t);       // becomes the current one
  void SetSelected(uint32_t id, bool);  // whether it is staked
  OBS::SubjectC& GetSubject() { return m_subject; }

 private:
  bool AddProfilePoints(int diagram);
  bool AddJobPoints(int diagram);
  std::vector<PointT> m_points;
  int m_job = 0;                                   // SD_WorkingJob, SD_SecondJob, or 0: points along the profile
  std::map<int, std::set<uint32_t>> m_deselected;  // of each of them
  size_t m_current = 0;
  OBS::SubjectC m_subject;
};

// A point that is staked on the face or on the profile.
class StakeModelC : public TunnelSetoutModelC {
 public:
  StakeModelC();
  ShotDiagramContainerC& GetShotDiagram() { return m_diagram; }
  void ApplyShotPoint(const ShotDiagramPointC&);  // its definition becomes the defined point

 protected:
  void GetSetoutTypeName(CW::ACS::DbHeaderAccessorC&) const override;

 private:
  ShotDiagramContainerC m_diagram;
};
}
