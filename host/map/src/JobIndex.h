#pragma once
#include "View.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "job/Features.h"
#include "job/Points.h"

namespace GSV {
struct JobPointS {
  uint32_t id;
  CoordPntC at;
  bool staked;
  uint8_t pointClass;                    // SDI::PositionC::CoordinateClassT
  bool filtered;                         // the job's own filter hides it
  mutable std::optional<StringC> label;  // read when first asked for: GetLabel
};

// lines, areas, road lines, terrain models
struct JobLineS {
  uint32_t id;
  ObjectTypeT type;
  bool closed;
  Ptr<GMP::GeometryBaseC> geometry;  // in map coordinates
  SDI::DisplayAttributesC look;
  StringC label;
  std::vector<uint32_t> layers;
  BoxS box;
  double top;  // greatest height, NaN without heights
};

// The objects of one job as the map needs them, in map coordinates, found by place. Read on first use; after a commit
// only what changed is read again, on the next use.
class JobIndexC {
 public:
  JobIndexC(ODM::DbDatabaseC&, std::function<void()> changed);
  ~JobIndexC();

  ODM::DbDatabaseC* GetDatabase() const { return m_job.p; }

  void SetTarget(const CVT::CoordSystemDefC&);            // the coordinate system of the map
  void Reload();                                          // forgets everything
  std::vector<const JobPointS*> FindPoints(const BoxS&);  // in the job's order; until the next use after a change
  void VisitLines(const BoxS&, const std::function<void(const JobLineS&)>&);
  const JobPointS* FindPoint(uint32_t id);
  const JobLineS* FindLine(uint32_t id);
  const StringC& GetLabel(const JobPointS&) const;  // the point's id
  uint32_t GetNewestPoint();                        // that was measured; 0: none
  size_t GetPointCount();

 private:
  void OnJobEvent(int event, int value);
  void Update();
  void ReadAllPoints();
  void ReadNewPoints();
  void AddPoint(const ODM::DbTechnicalPointRefC&);
  bool ReadPoint(const ODM::DbTechnicalPointRefC&, JobPointS&) const;
  void ReadLines();
  void ReadChangedLines();
  std::optional<JobLineS> ReadLine(const ODM::DbFeatureRefC&, bool roadJob) const;
  void RemovePoint(uint32_t id);
  bool ToMap(SDI::PositionC&) const;

  struct TreeS;
  Ptr<ODM::DbDatabaseC> m_job;
  CVT::CoordSystemDefC m_target;
  std::function<void()> m_changed;
  std::vector<JobPointS> m_points;                   // removed ones have id 0
  std::unordered_map<uint32_t, uint32_t> m_indexOf;  // record id -> index in m_points
  std::vector<JobLineS> m_lines;                     // removed ones have id 0
  std::unique_ptr<TreeS> m_tree;
  bool m_pointsRead = false, m_linesRead = false, m_isFiltered = false;
  std::set<uint32_t> m_newPoints, m_removedPoints, m_changedLines;  // since the last use
  bool m_onlyNews = false;   // the commit under notice told its points one by one
  bool m_wasEdited = false;  // a point, since the last use
  OBS::ObserverC m_observer;
};
}
