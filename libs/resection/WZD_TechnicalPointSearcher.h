#pragma once
#include "base/Std.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "resection/WZD_Matching.h"
#include "resection/WZD_ResectionTarget.h"

namespace WZD {
// the control point finder
class TechnicalPointSearcher {
 public:
  enum ResultT { SR_Found, SR_None, SR_Cancelled, SR_DbError };

  void SetFilterControlPoints(bool v) { m_controlOnly = v; }  // control class alone

  // 0.1, 0.1; StationWizard 0.5 in plan when it computes a scale
  void SetSearchingTolerances(double plan, double height);
  ResultT Search(const std::vector<std::shared_ptr<Reflector>>&, ODM::DbDatabaseC*, GUIEx::ProgressI* = nullptr);

  // new targets: measurement of the prism, coordinates and reference of its control point
  const std::vector<std::shared_ptr<ResectionTarget>>& GetTargets() const { return m_targets; }

  // of SR_DbError, for the message (7777)
  const ODM::DbErrorC* GetError() const { return m_error ? &*m_error : nullptr; }

 private:
  struct KnownS {
    ODM::DbTechnicalPointRefC point;
    SDI::PositionC position;
  };

  // none: cancelled
  std::optional<std::vector<KnownS>> ReadKnownPoints(ODM::DbDatabaseC&, GUIEx::ProgressI*) const;
  bool m_controlOnly = false;
  double m_plan = 0.1, m_height = 0.1;
  std::vector<std::shared_ptr<ResectionTarget>> m_targets;
  std::optional<ODM::DbErrorC> m_error;
};

// the same on bare points, without a job
class MatchingSearcherC {
 public:
  virtual ~MatchingSearcherC();
  void SetSearchingTolerances(double plan, double height);

  void AddSourcePoint(const PointC& p) { m_sources.push_back(p); }

  void AddTargetPoint(const PointC& p) { m_targets.push_back(p); }

  void ClearSources();
  void ClearTargets();  // the matches too: they name points by number
  virtual TechnicalPointSearcher::ResultT SearchMatches(GUIEx::ProgressI* = nullptr);

  const std::vector<MatchC>& GetMatches() const { return m_matches; }

 protected:
  TechnicalPointSearcher::ResultT Search(bool spatial, GUIEx::ProgressI*);

 private:
  double m_plan = 0.1, m_height = 0.1;
  std::vector<PointC> m_sources, m_targets;
  std::vector<MatchC> m_matches;
};

// by lengths in space, 0.5 to 60 m
class MatchingSearcher3DC : public MatchingSearcherC {
 public:
  TechnicalPointSearcher::ResultT SearchMatches(GUIEx::ProgressI* = nullptr) override;
};
}
