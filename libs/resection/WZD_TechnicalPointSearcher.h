#pragma once
#include "base/Std.h"
#include "resection/WZD_Matching.h"
#include "resection/WZD_ResectionTarget.h"
#include "brannlib/run/GUIEx_Progress.h"

namespace WZD {
class TechnicalPointSearcher {                   // the control point finder
 public:
  enum ResultT { SR_Found, SR_None, SR_Cancelled, SR_DbError };
  void SetFilterControlPoints(bool v) { m_controlOnly = v; }                   // control class alone
  void SetSearchingTolerances(double plan, double height);                     // 0.1, 0.1; StationWizard 0.5 in plan when it computes a scale
  ResultT Search(const std::vector<std::shared_ptr<Reflector>>&, ODM::DbDatabaseC*, GUIEx::ProgressI* = nullptr);
  const std::vector<std::shared_ptr<ResectionTarget>>& GetTargets() const { return m_targets; }   // new targets: measurement of the prism, coordinates and reference of its control point
  const ODM::DbErrorC* GetError() const { return m_error ? &*m_error : nullptr; }                 // of SR_DbError, for the message (7777)

 private:
  struct KnownS { ODM::DbTechnicalPointRefC point;  SDI::PositionC position; };
  std::optional<std::vector<KnownS>> ReadKnownPoints(ODM::DbDatabaseC&, GUIEx::ProgressI*) const;      // none: cancelled
  bool m_controlOnly = false;
  double m_plan = 0.1, m_height = 0.1;
  std::vector<std::shared_ptr<ResectionTarget>> m_targets;
  std::optional<ODM::DbErrorC> m_error;
};
class MatchingSearcherC {                        // the same on bare points, without a job
 public: virtual ~MatchingSearcherC();  void SetSearchingTolerances(double plan, double height);  void AddSourcePoint(const PointC& p) { m_sources.push_back(p); }  void AddTargetPoint(const PointC& p) { m_targets.push_back(p); }
  void ClearSources(), ClearTargets();           // the matches too: they name points by number
  virtual TechnicalPointSearcher::ResultT SearchMatches(GUIEx::ProgressI* = nullptr);  const std::vector<MatchC>& GetMatches() const { return m_matches; }

 protected:
  TechnicalPointSearcher::ResultT Search(bool spatial, GUIEx::ProgressI*);

 private:
  double m_plan = 0.1, m_height = 0.1;
  std::vector<PointC> m_sources, m_targets;
  std::vector<MatchC> m_matches;
};
class MatchingSearcher3DC : public MatchingSearcherC { public: TechnicalPointSearcher::ResultT SearchMatches(GUIEx::ProgressI* = nullptr) override; };   // by lengths in space, 0.5 to 60 m
}
