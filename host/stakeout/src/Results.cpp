#include "stakeout/Results.h"

#include "app/AppSystemInfo.h"
#include "app/Deletion.h"
#include "app/Dependents.h"
#include "app/JobHelper.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"
#include "job/Transaction.h"

namespace {
constexpr const char* RECORD = "StakeOutPointResult";
}
namespace STO::ACS {
const char* DbStakeOutPointResultAccessorC::GetAccessorName() const { return RECORD; }
}

namespace ABL {
StakeResultsModelC::StakeResultsModelC(const ODM::DbPointResultRefC& result) : m_result(result) {}

DoubleValueC StakeResultsModelC::GetDesignEasting() const { return m_values[V_East]; }
void StakeResultsModelC::SetDesignEasting(const DoubleValueC& value) { m_values[V_East] = value; }
DoubleValueC StakeResultsModelC::GetDesignNorthing() const { return m_values[V_North]; }
void StakeResultsModelC::SetDesignNorthing(const DoubleValueC& value) { m_values[V_North] = value; }
DoubleValueC StakeResultsModelC::GetDesignHeight() const { return m_values[V_Height]; }
void StakeResultsModelC::SetDesignHeight(const DoubleValueC& value) { m_values[V_Height] = value; }
DoubleValueC StakeResultsModelC::GetDeltaHt() const { return m_values[V_DeltaHt]; }
void StakeResultsModelC::SetDeltaHt(const DoubleValueC& value) { m_values[V_DeltaHt] = value; }
DoubleValueC StakeResultsModelC::GetDelta2D() const { return m_values[V_Delta2D]; }
void StakeResultsModelC::SetDelta2D(const DoubleValueC& value) { m_values[V_Delta2D] = value; }
DoubleValueC StakeResultsModelC::GetDelta3D() const { return m_values[V_Delta3D]; }
void StakeResultsModelC::SetDelta3D(const DoubleValueC& value) { m_values[V_Delta3D] = value; }
DoubleValueC StakeResultsModelC::GetDeltaNorth() const { return m_values[V_DeltaNorth]; }
void StakeResultsModelC::SetDeltaNorth(const DoubleValueC& value) { m_values[V_DeltaNorth] = value; }
DoubleValueC StakeResultsModelC::GetDeltaEast() const { return m_values[V_DeltaEast]; }
void StakeResultsModelC::SetDeltaEast(const DoubleValueC& value) { m_values[V_DeltaEast] = value; }
DoubleValueC StakeResultsModelC::GetDeltaLength() const { return m_values[V_DeltaLength]; }
void StakeResultsModelC::SetDeltaLength(const DoubleValueC& value) { m_values[V_DeltaLength] = value; }
DoubleValueC StakeResultsModelC::GetDeltaCross() const { return m_values[V_DeltaCross]; }
void StakeResultsModelC::SetDeltaCross(const DoubleValueC& value) { m_values[V_DeltaCross] = value; }
DoubleValueC StakeResultsModelC::GetAzimuth() const { return m_values[V_Azimuth]; }
void StakeResultsModelC::SetAzimuth(const DoubleValueC& value) { m_values[V_Azimuth] = value; }
DoubleValueC StakeResultsModelC::GetHeightOffset() const { return m_values[V_HeightOffset]; }
void StakeResultsModelC::SetHeightOffset(const DoubleValueC& value) { m_values[V_HeightOffset] = value; }
int StakeResultsModelC::GetHeightKind() const { return m_heightKind; }
void StakeResultsModelC::SetHeightKind(int kind) { m_heightKind = kind; }
bool StakeResultsModelC::IsDtmUsed() const { return m_dtmUsed; }
void StakeResultsModelC::SetDtmUsed(bool used) { m_dtmUsed = used; }

const char* StakeResultsModelC::KeyOf(int value, int heightKind) {
  static constexpr const char* KEYS[V_COUNT] = {
      "_DesignPtEast", "_DesignPtNorh", "",         "_DeltaHt",     "_Delta2D", "_Delta3D", "_DeltaNorth", "_DeltaEast",
      "_DeltaLength",  "_DeltaCross",   "_Azimuth", "_HeightOffset"};
  if (value == V_Height) return heightKind == 1 ? "_DesignPtEllHt" : "_DesignPtOrthoHt";
  return KEYS[value];
}

bool StakeResultsModelC::Load() {
  STO::ACS::DbStakeOutPointResultAccessorC record;
  if (!m_result.IsValid() || !record.Attach(m_result, false)) return false;
  ODM::DbVariantC value;
  const auto text = [&](const char* key) { return record.ReadValue(key, value) ? value.GetString() : StringC(); };
  designPoint = record.ReadValue("_DesignPoint", value) ? value.GetTechPointRef() : ODM::DbTechnicalPointRefC();
  designId = text("_DesignPtID"), designCode = text("_DesignPtCode"), designCodeDescription = text("_DesignPtCDesc");
  m_heightKind = record.ReadValue("_HeightKind", value) ? static_cast<int>(value.GetLong()) : 2;
  m_dtmUsed = record.ReadValue("_DtmUsed", value) && value.GetBoolean();
  for (int i = 0; i < V_COUNT; ++i) {
    const bool there = record.ReadValue(KeyOf(i, m_heightKind), value);
    m_values[static_cast<size_t>(i)] = there ? DoubleValueC(value.GetReal()) : DoubleValueC();
  }
  return true;
}

bool StakeResultsModelC::Store() {
  if (!m_result.IsValid()) return false;
  return ABL::WriteToJob(m_result->GetDatabase(), [&] {
    STO::ACS::DbStakeOutPointResultAccessorC record;
    if (!record.Attach(m_result, true)) return false;
    using V = ODM::DbVariantC;
    if (designPoint.IsValid()) record.StoreValue("_DesignPoint", V(designPoint));
    if (designPoint.IsValid() && designPoint->GetDatabase() != m_result->GetDatabase()) {
      record.SetText("_DesignJob", StringC::FromUtf8(designPoint->GetDatabase()->GetInfo().GetDatabaseName()));
      record.SetText("_DesignKept", ODM::KeptPointC(designPoint).ToText());
    }
    record.StoreValue("_DesignPtID", V(designId));
    record.StoreValue("_DesignPtCode", V(designCode));
    record.StoreValue("_DesignPtCDesc", V(designCodeDescription));
    record.StoreValue("_HeightKind", V(V::VT_Long, m_heightKind));
    record.StoreValue("_DtmUsed", V(m_dtmUsed));
    for (int i = 0; i < V_COUNT; ++i) {
      const DoubleValueC& value = m_values[static_cast<size_t>(i)];
      if (value.Valid)
        record.StoreValue(KeyOf(i, m_heightKind),
                          V(V::VT_Real, value.Value, i == V_Azimuth ? V::U_Angle : V::U_Length));
    }
    const DoubleValueC& height = m_values[V_DeltaHt];
    if (height.Valid) record.StoreValue("_CutFill", V(StringC(height.Value < 0 ? L"Cut" : L"Fill")));
    return true;
  });
}

// ---- Who corrects the pole height of a peg has not to stake it again

namespace {
void Raise(const ODM::DbPointResultRefC& result, double rise) {
  ODM::DbGenericResultAccessorC peg(result->GetGenericResult(RECORD));
  const double difference = peg.GetNumber("_DeltaHt") - rise;  // from the peg to the design
  if (std::isnan(difference)) return;                          // staked in plan alone
  peg.SetNumber("_DeltaHt", difference, ODM::DbVariantC::U_Length);
  peg.SetNumber("_Delta3D", std::hypot(peg.GetNumber("_Delta2D"), difference), ODM::DbVariantC::U_Length);
  peg.SetText("_CutFill", difference < 0 ? L"Cut" : L"Fill");
}
const bool s_hasPegs = AddPegKind(ODM::DbApplicationC::AT_Stakeout);
}

bool AddPegKind(uint32_t applType, PegFollowerT follow) {
  const auto raise = [follow = std::move(follow)](const ODM::DbPointResultRefC& result, double rise) {
    Raise(result, rise);
    if (follow) follow(result);
  };
  return AddPointResultKind({.record = RECORD, .applType = applType, .follow = raise});
}

// ---- Who deletes a peg has to stake its design point again, and so has who corrects that point

namespace {
void OpenDesign(const CorrectionS& corrected) {
  constexpr unsigned staked = ODM::DbTechnicalPointC::TS_Staked;
  if (corrected.IsSeen() && (corrected.point->GetStatus() & staked)) corrected.point->SetStatus(0, staked);
}
const bool s_opensDesigns = AddDependent({.follow = OpenDesign});

using PointT = ODM::DbTechnicalPointRefC;

struct PegS {
  PointT design;                      // null: it is in another job
  StringC designId, designJob, kept;  // as settings remember it; an older peg has just the id
  Ptr<ODM::DbDatabaseC> job;
  GMP::Point3DC place;  // in the grid
};

GMP::Point3DC GetPlaceInGrid(const PointT& point) {
  GMP::Point3DC place;
  return DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false) ? place : GMP::Point3DC();
}

void AddPegs(const PointT& point, std::vector<PegS>& pegs) {
  for (const auto& result : point->GetPointResults().Select()) {
    STO::ACS::DbStakeOutPointResultAccessorC record;
    ODM::DbVariantC design;  // on a line, or beside a point, there is none
    if (!record.Attach(result, false) || !record.ReadValue("_DesignPoint", design)) continue;
    const StringC id = record.GetText("_DesignPtID"), kept = record.GetText("_DesignKept");
    pegs.push_back({design.GetTechPointRef(), id, record.GetText("_DesignJob"), kept.IsEmpty() ? id : kept,
                    point->GetDatabase(), GetPlaceInGrid(point)});
  }
}

bool HasOtherPeg(const PegS& peg) {
  constexpr double beside = 5;  // it stands where the deleted one stood
  ODM::DbTechPointDistanceFilterC near(GMP::ToPosition(peg.place), beside);
  ODM::DbTechnicalPointFilterListC filter{&near};
  std::vector<PegS> others;
  for (const auto& point : ODM::DbTechnicalPointExtentC(*peg.job).Select(&filter)) AddPegs(point, others);
  return std::ranges::any_of(others, [&](const PegS& other) { return other.designId == peg.designId; });
}

// Older pegs don't tell their job.
std::vector<ODM::DbDatabaseC*> GetDesignJobs(const PegS& peg, JobHelperC& helper) {
  using D = AppSystemInfoC;
  const ControlDataC& control = *ControlDataC::Instance();
  const std::vector chosen = control.IsUsed() ? control.GetJobs() : std::vector{helper.Open(JobHelperC::JUT_DataJob)};
  const auto isIt = [&](const ODM::DbDatabaseC* job) {
    return job && StringC::FromUtf8(job->GetInfo().GetDatabaseName()) == peg.designJob;
  };
  if (peg.designJob.IsEmpty() || std::ranges::any_of(chosen, isIt)) return chosen;
  for (const auto device : {D::eLocalMemory, D::eSDCard, D::eUsb})
    if (ODM::DbDatabaseC* job = helper.Open(peg.designJob, device)) return {job};
  return chosen;
}

// Another job may have other points of the same names.
PointT FindDesign(const PegS& peg, JobHelperC& helper) {
  constexpr double farthest = 50;  // from the peg to the bottom of a pile that leans
  if (!peg.design.IsNull()) return peg.design;
  for (ODM::DbDatabaseC* job : GetDesignJobs(peg, helper)) {
    if (!job || job == peg.job) continue;
    const PointT design = ODM::KeptPointC(*job, peg.kept).Get();
    if (design.IsValid() && MAT::GetPlanDistance(GetPlaceInGrid(design), peg.place) < farthest) return design;
  }
  return {};
}

std::function<void()> OpenDesignsOf(const std::vector<PointT>& points) {
  std::vector<PegS> pegs;
  for (const PointT& point : points) AddPegs(point, pegs);
  if (pegs.empty()) return {};
  return [pegs = std::move(pegs)] {
    for (const PegS& peg : pegs) {
      JobHelperC helper;
      const PointT design = FindDesign(peg, helper);
      constexpr unsigned staked = ODM::DbTechnicalPointC::TS_Staked;
      if (!design.IsValid() || !(design->GetStatus() & staked) || HasOtherPeg(peg)) continue;
      WriteToJob(design->GetDatabase(), [&] {
        design->SetStatus(0, staked);
        return true;
      });
    }
  };
}
const bool isWatching = AddDeletionWatch(OpenDesignsOf);
}

PointT GetDesignAt(const PointT& tapped) {
  if (tapped->GetCoordinateClass() == SDI::PositionC::CC_Control) return tapped;  // another's mark may have its id
  std::vector<PegS> pegs;
  for (const auto& measured : tapped->GetAbstractPoint()->GetTechnicalPoints().Select()) AddPegs(measured, pegs);
  JobHelperC helper;
  for (const PegS& peg : pegs)
    if (const PointT design = FindDesign(peg, helper); design.IsValid()) return design;
  return tapped;
}
}
