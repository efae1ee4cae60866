#pragma once
#include "app/JobHelper.h"
#include "brannlib/survey/instrument/TBLEx_SetTarget.h"
#include "config/FKB_Config.h"
#include "resection/WZD_ResectionResultsModel.h"
#include "run/FKB_Statistics.h"

namespace FKB {
// A known point with all its sets: a row of the lists, and a target of the resection.
class TargetRowDataC : public WZD::ResectionTarget {
 public:
  static std::shared_ptr<TargetRowDataC> Create();

  ODM::KeptPointC mark;   // as it was chosen, in this job or another one
  TBLEx::SetTargetT aim;  // how it was measured the first time
  int lastSet = 1;        // measured in the sets up to this one
  std::vector<SetS> sets;
  std::vector<ODM::DbTPSMeasurementRefC> dropped;  // sights of further sets that were given up; some are null
  TargetStatisticsT statistics;
  ODM::DbPointResultRefC result;  // its record in the job

  const SetS* FindSet(int number) const;  // null: not measured
  int GetUsedSets() const;
  double GetReflectorHeight() const;  // of the first set
  StringC GetReflectorName() const;

 private:
  TargetRowDataC() = default;
};
using TargetT = std::shared_ptr<TargetRowDataC>;

// One run: the targets and their sets. The truth is here; the job gets it as it grows and is not asked back.
class SurveyModelC : public TBL::SurveyModelC {
 public:
  SurveyModelC(Ptr<ConfigModelC>, Ptr<RunSettingsC>);
  ConfigModelC& GetConfigModel() const { return *m_config; }
  RunSettingsC& GetRunSettings() const { return *m_settings; }

  StringC m_stationId;                                     // of the new station
  ABL::JobHelperC m_oMeasJobHelper, m_oFixPointJobHelper;  // where it is stored; where the known points are
  ODM::DbApplicationRefC m_refAppl;                        // record of the run; null until the first sight
  std::vector<TargetT> m_targets;                          // as they were aimed at
  int m_nFirstSet = 1;                                     // that is measured next: after 1 further sets are added
  int GetLastSet() const;                                  // of any target
  const TPI::CorrectionsC& GetCorrections() const { return m_corrections; }  // as last heard from the instrument

  bool HasStation() const;                  // the job has it, resting on these sets
  bool HasTarget(const StringC& id) const;  // or the new station has this id
  void ReadKnownPoints();                   // they may have been corrected, or renamed

  // ---- While it is measured

  // Inside the write of the sight that was just stored.
  void TakeSight(TargetRowDataC&, int set, const ODM::DbTPSMeasurementRefC&);
  // Forgets targets and sets. The measurements stay in the job, marked as not used. False: the job could not be
  // written.
  bool Restart();
  bool DropAddedSets();  // those from m_nFirstSet on

  // ---- Evaluation

  // Statistics of all targets, or one, and their records, in one transaction. False: the user knows why, nothing was
  // written.
  bool ProcessPointResults(TargetRowDataC* only = nullptr);
  // The same after the checks were changed: what they had left out counts until they do so again.
  bool JudgeSetsAnew();
  void Evaluate(TargetRowDataC&, bool mayDisable) const;  // its statistics alone
  // The means as measurements of the resection. Before each computation.
  void UpdateTargetMeasurements();
  void Calculate(WZD::Resection&);  // of all targets, by the settings
  WZD::ResectionTarget::PartsT GetParts() const;
  int CountFullTargets() const;  // that count with direction and distance
  // A Helmert transformation has no use for targets with one of the two. True: there were any.
  bool TakePartsOut();
  // Of all its sets, each from the height that it was measured with. False: the user knows why, nothing changed.
  bool ChangeReflectorHeight(TargetRowDataC&, double metres);

 private:
  bool DropSets(int from);
  const Ptr<ConfigModelC> m_config;
  const Ptr<RunSettingsC> m_settings;
  TPI::CorrectionsC m_corrections;  // the instrument may be off when the station is computed
};
}
