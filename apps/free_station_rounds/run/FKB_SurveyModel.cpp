#include "run/FKB_SurveyModel.h"

#include "app/Helpers.h"
#include "base/Clock.h"
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "geometry/Mat.h"
#include "job/Codes.h"
#include "run/FKB_Records.h"

namespace FKB {
namespace {
using MeasT = SDI::TPSMeasDataC;

// All its values as one sight in face I; NaN where the faces have none.
void UpdateValues(SetS& set) {
  set.mean = set.spread = NO_VALUES;
  MeasT sight = set.GetFirst()->GetMeasData();
  MAT::ConvertToFace1(sight);
  if (set.face1.IsValid() && set.face2.IsValid()) {
    constexpr int noChecks = 7;  // the user was asked already
    TBLEx::FacePairC pair;
    pair.Add(set.face1->GetMeasData());
    pair.Add(set.face2->GetMeasData());
    if (QTN_ASSERT(pair.Calculate(noChecks))) sight = pair.GetMean();
    const TBLEx::FaceDifferencesT differences = pair.GetDifferences();
    set.spread = {std::abs(differences.Hz), std::abs(differences.V), std::abs(differences.SlopeDist)};
  }
  if (sight.IsHorizontalAngleValid()) set.mean[V_Hz] = sight.GetHzAngle();
  if (sight.IsVerticalAngleValid()) set.mean[V_Vertical] = sight.GetVAngle();
  if (sight.IsSlopeDistValid()) set.mean[V_Dist] = sight.GetSlopeDist();
}
}

// ---- a target

TargetT TargetRowDataC::Create() {
  struct MakerS : TargetRowDataC {};
  return std::make_shared<MakerS>();
}

const SetS* TargetRowDataC::FindSet(int number) const {
  const auto found = std::find_if(sets.begin(), sets.end(), [=](const SetS& set) { return set.number == number; });
  return found == sets.end() ? nullptr : &*found;
}
int TargetRowDataC::GetUsedSets() const {
  return int(std::count_if(sets.begin(), sets.end(), [](const SetS& set) { return set.isUsed; }));
}
double TargetRowDataC::GetReflectorHeight() const {
  return sets.empty() ? 0 : sets.front().GetFirst()->GetMeasData().GetReflectorHeight();
}
StringC TargetRowDataC::GetReflectorName() const {
  return sets.empty() ? StringC() : sets.front().GetFirst()->GetMeasData().GetReflectorName();
}

// ---- the run

SurveyModelC::SurveyModelC(Ptr<ConfigModelC> config, Ptr<RunSettingsC> settings)
    : m_config(std::move(config)), m_settings(std::move(settings)) {}

int SurveyModelC::GetLastSet() const {
  int last = 0;
  for (const TargetT& target : m_targets) last = std::max(last, target->lastSet);
  return last;
}
bool SurveyModelC::HasStation() const { return m_refAppl.IsValid() && m_refAppl->GetInstrumentSetup().IsValid(); }
bool SurveyModelC::HasTarget(const StringC& id) const {
  const auto isIt = [&](const TargetT& target) { return target->mark.Find(), target->mark.GetId() == id; };
  return id == m_stationId || std::ranges::any_of(m_targets, isIt);
}

void SurveyModelC::ReadKnownPoints() {
  for (const TargetT& target : m_targets) target->ReadKnownPoint();
}

void SurveyModelC::TakeSight(TargetRowDataC& target, int number, const ODM::DbTPSMeasurementRefC& sight) {
  if (!target.FindSet(number)) target.sets.push_back({.number = number});
  SetS& set = *std::find_if(target.sets.begin(), target.sets.end(), [=](const SetS& s) { return s.number == number; });
  (sight->GetMeasData().GetFaceKind() == MeasT::FK_Face2 ? set.face2 : set.face1) = sight;
  m_corrections.Get();
  UpdateValues(set);
  WriteSet(set);
}

// With the first set the results go, too.
bool SurveyModelC::DropSets(int from) {
  const bool isWritten = ABL::WriteToJob(m_oMeasJobHelper.GetDatabase(), [&] {
    for (const TargetT& target : m_targets) {
      for (SetS set : target->sets) {
        if (set.number < from) continue;
        set.isUsed = false;
        WriteSet(set);
      }
      if (ODM::DbPointResultRefC result = target->result; from == 1 && result.IsValid()) result.Delete();
    }
    WriteIsCompleted(m_refAppl, true);
    return true;
  });
  if (!isWritten) return false;
  for (const TargetT& target : m_targets)
    std::erase_if(target->sets, [&](const SetS& set) {
      if (set.number < from) return false;
      target->dropped.insert(target->dropped.end(), {set.face1, set.face2});
      return true;
    });
  return true;
}

bool SurveyModelC::Restart() {
  if (!m_targets.empty() && !DropSets(1)) return false;
  m_targets.clear();
  m_refAppl = {};
  m_nFirstSet = 1;
  return true;
}

bool SurveyModelC::DropAddedSets() {
  if (!DropSets(m_nFirstSet)) return false;
  for (const TargetT& target : m_targets) target->lastSet = std::min(target->lastSet, m_nFirstSet - 1);
  return true;
}

// ---- evaluation

void SurveyModelC::Evaluate(TargetRowDataC& target, bool mayDisable) const {
  const ConfigModelC& config = *m_config;
  const ChecksS checks{{config.m_dHzStdDeviation, config.m_dVStdDeviation, config.m_dDistanceStdDeviation},
                       config.m_bPreProcessMeasurementSets,
                       mayDisable && config.m_bAutoDisableOutliers};
  target.statistics = FKB::Evaluate(target.sets, checks);
}

bool SurveyModelC::ProcessPointResults(TargetRowDataC* only) {
  ODM::DbDatabaseC* job = m_oMeasJobHelper.GetDatabase();
  return ABL::WriteToJob(job, [&] {
    for (const TargetT& target : m_targets) {
      if (only && target.get() != only) continue;
      if (!only) Evaluate(*target, true);
      if (!target->result.IsValid()) {
        target->result = job->Create<ODM::DbPointResultC>();
        target->result->SetRoleName("Target");
        target->result->SetApplication(m_refAppl);
        target->result->SetTechnicalPoint(target->sets.front().GetFirst()->GetResultTechPoint());
        target->result->SetTime(BSS::ClockC::Instance().Now());
      }
      for (const SetS& set : target->sets) WriteSet(set);
      WriteTarget(*target);
    }
    WriteIsCompleted(m_refAppl, true);
    return true;
  });
}

bool SurveyModelC::JudgeSetsAnew() {
  for (const TargetT& target : m_targets)
    for (SetS& set : target->sets)
      if (std::exchange(set.isLeftOut, false)) set.isUsed = true;
  return ProcessPointResults();
}

void SurveyModelC::UpdateTargetMeasurements() {
  m_corrections.Get();
  const double instrument = GetSetup().GetInstrumentHeight();
  for (const TargetT& target : m_targets) {
    if (target->sets.empty()) continue;
    target->SetDbRef(target->sets.front().GetFirst());
    MeasT sight = target->GetDbRef()->GetMeasData();
    MAT::ConvertToFace1(sight);
    const double hz = target->statistics[V_Hz].mean, v = target->statistics[V_Vertical].mean,
                 distance = target->statistics[V_Dist].mean;
    unsigned valid = 0;
    if (!std::isnan(hz)) {
      sight.SetHzAngle(hz);
      valid |= MeasT::V_HzAngle;
    }
    if (!std::isnan(v)) {
      sight.SetVAngle(v);
      valid |= MeasT::V_VAngle;
    }
    if (!std::isnan(v) && !std::isnan(distance)) {
      sight.SetSlopeDist(distance);
      WZD::ReduceSight(sight, m_corrections, instrument);
      valid |= MeasT::V_SlopeDist | MeasT::V_HzDist | MeasT::V_HeightDiff;
    }
    sight.SetValidFlags(valid);
    SDI::PositionC place;
    MAT::PolarPoint(place, GetSetup().GetStationPosition(), sight, 0, instrument);
    target->SetObservation(sight, place);
    target->AdjustUsage(GetParts());
  }
}

void SurveyModelC::Calculate(WZD::Resection& resection) {
  ReadKnownPoints();
  UpdateTargetMeasurements();
  resection.Targets()->Clear();
  for (const TargetT& target : m_targets) resection.Targets()->Add(target);
  constexpr double widest = 0.01;  // wide limits accept the station; a known point that is off is marked all the same
  resection.SetCenteringAccuracy(std::min(m_config->m_dSetupPositionLimit, widest),
                                 std::min(m_config->m_dSetupHeightLimit, widest));
  resection.SetCalculateScale(m_config->m_bCalculateScale);
  resection.SetHeightWeighting(m_config->m_nHeightWeightingMethod);
  resection.SetSetupOld(GetSetup());
  resection.SetTpsCorrection(m_corrections);
  resection.Results()->SetToleranceFactor(1);
  resection.Calculate(m_config->m_bUseHelmertMethod);
}

WZD::ResectionTarget::PartsT SurveyModelC::GetParts() const {
  return m_config->m_bUseHelmertMethod ? WZD::ResectionTarget::PT_None : WZD::ResectionTarget::PT_All;
}

int SurveyModelC::CountFullTargets() const {
  return int(std::count_if(m_targets.begin(), m_targets.end(), [](const TargetT& target) {
    return target->GetUsage() == WZD::U_Both || target->GetUsage() == WZD::U_Position;
  }));
}

bool SurveyModelC::TakePartsOut() {
  std::vector<TargetT> parts;
  for (const TargetT& target : m_targets)
    if (target->GetUsage() == WZD::U_HzOnly || target->GetUsage() == WZD::U_DistOnly) parts.push_back(target);
  if (parts.empty()) return false;
  for (const TargetT& target : parts) target->SetUsage(WZD::U_None);
  ABL::WriteToJob(m_oMeasJobHelper.GetDatabase(), [&] {
    for (const TargetT& target : parts) WriteTarget(*target);
    return true;
  });
  return true;
}

bool SurveyModelC::ChangeReflectorHeight(TargetRowDataC& target, double metres) {
  const auto change = [&](const ODM::DbTPSMeasurementRefC& record) {
    if (!record.IsValid()) return;
    MeasT sight = record->GetMeasData();
    const double rise = double(sight.GetReflectorHeight()) - metres;
    sight.SetReflectorHeight(float(metres));
    sight.SetHeightDiff(sight.GetHeightDiff() + rise);
    record->SetMeasData(sight);
    const auto point = record->GetResultTechPoint();
    if (!point.IsValid()) return;
    SDI::PositionC place = point->GetPosition();
    if (place.GetNumOfDimensions() < 3) return;
    place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), place.GetOrd3() + rise});
    point->SetPosition(place);
  };
  const bool isWritten = ABL::WriteToJob(m_oMeasJobHelper.GetDatabase(), [&] {
    for (const SetS& set : target.sets) {
      change(set.face1);
      change(set.face2);
    }
    return true;
  });
  if (isWritten) target.aim.Config.SetReflectorHeight(float(metres));
  return isWritten;
}
}
