#pragma once
#include "base/Std.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "resection/WZD_Matching.h"
#include "resection/WZD_ResectionTarget.h"

namespace WZD {
// Finds out which known points of a job the measured prisms stand on.
class TechnicalPointSearcher {
 public:
  enum ResultT { SR_Found, SR_None, SR_Cancelled, SR_DbError };

  void SetFilterControlPoints(bool v) { m_controlOnly = v; }  // control class alone

  void SetWithOffMap(bool v) { m_withOffMap = v; }  // also what was measured before the station had coordinates

  void SetSearchingTolerances(double plan, double height);  // 0.1 both at first
  ResultT Search(const std::vector<std::shared_ptr<Reflector>>&, ODM::DbDatabaseC*, GUIEx::ProgressI* = nullptr);

  // New targets: measurement of the prism, coordinates and record of its control point.
  const std::vector<std::shared_ptr<ResectionTarget>>& GetTargets() const { return m_targets; }
  double GetMisfit() const { return m_misfit; }  // of the one that fits worst

  const ODM::DbErrorC* GetError() const { return m_error ? &*m_error : nullptr; }  // of SR_DbError, for the message

 private:
  struct KnownS {
    ODM::DbTechnicalPointRefC point;
    SDI::PositionC position;
  };

  std::optional<std::vector<KnownS>> ReadKnownPoints(ODM::DbDatabaseC&, GUIEx::ProgressI*) const;  // none: cancelled
  bool m_controlOnly = false, m_withOffMap = true;
  double m_plan = 0.1, m_height = 0.1, m_misfit = 0;
  std::vector<std::shared_ptr<ResectionTarget>> m_targets;
  std::optional<ODM::DbErrorC> m_error;
};

// The same on bare points, without a job.
class MatchingSearcherC {
 public:
  virtual ~MatchingSearcherC();
  void SetSearchingTolerances(double plan, double height);

  void AddSourcePoint(const PointC& p) { m_sources.push_back(p); }

  void AddTargetPoint(const PointC& p) { m_targets.push_back(p); }

  void ClearSources();  // the matches too: they name points by number
  void ClearTargets();
  virtual TechnicalPointSearcher::ResultT SearchMatches(GUIEx::ProgressI* = nullptr);

  const std::vector<MatchC>& GetMatches() const { return m_matches; }

 protected:
  TechnicalPointSearcher::ResultT Search(bool spatial, GUIEx::ProgressI*);

 private:
  double m_plan = 0.1, m_height = 0.1;
  std::vector<PointC> m_sources, m_targets;
  std::vector<MatchC> m_matches;
};

// By lengths in space, 0.5 to 60 m.
class MatchingSearcher3DC : public MatchingSearcherC {
 public:
  TechnicalPointSearcher::ResultT SearchMatches(GUIEx::ProgressI* = nullptr) override;
};
}
