#pragma once
#include "app/Points.h"
#include "geometry/Line.h"

namespace LYT {
struct TrackPointS {
  uint32_t id;  // of the record in the stake job
  GMP::Point3DC place;
  StringC name = {};
};
struct TrackC {
  StringC number;  // with which the ids of its points begin
  std::vector<TrackPointS> points;
  const TrackPointS* Find(uint32_t id) const;
};

// Nothing but stake-outs has stored points of that id.
bool IsStakeoutResult(const ODM::DbTechnicalPointRefC&);

// A track with its two neighbours, in the order in which their points are staked.
class TracksC {
 public:
  enum ResultT { TR_Ok, TR_NoPoints, TR_Failed /* the user has been told */ };

  // Unless Ok everything is as before. Reads these points alone, however many the job has. withPegs: what stake-outs
  // have stored counts where there is nothing else.
  ResultT Load(ODM::DbDatabaseC&, const StringC& number, unsigned order, bool withPegs);
  // As the job has them now, with new ones that were typed. False: nothing has changed.
  bool FollowPoints(ODM::DbDatabaseC&, unsigned order);
  void Clear();
  void Reverse();  // the other way round: the next track becomes the previous one
  const TrackC& GetCurrent() const { return m_current; }
  const TrackC& GetPrevious() const { return m_previous; }
  const TrackC& GetNext() const { return m_next; }
  bool IsEmpty() const { return m_current.points.empty(); }
  // What lists show: the points of the track alone.
  ABL::DMPointFilterSettingC GetFilter(unsigned order) const;
  bool GetLine(GMP::LineC&) const;  // from the first point to the last one
  double GetAzimuth() const;        // from the first point to the second; 0 without them
  // The nearest one of the track in plan. Null: none, or all are staked.
  const TrackPointS* FindClosest(ODM::DbDatabaseC&, const GMP::VertexC&, bool skipStaked,
                                 const std::set<uint32_t>& without = {}) const;

 private:
  TrackC m_previous, m_current, m_next;
  bool m_isOfPegs = false;  // what stake-outs have stored
  uint32_t m_newest = 0;    // record of the job, when they were read
};
}
