#include "model/MIG_Peg.h"

#include "app/Helpers.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "job/KeptPoint.h"
#include "model/MIG_Records.h"

namespace MIG {
namespace {
const ABLEx::PointRecordsC& Records() {
  static const ABLEx::PointRecordsC records("Mining", "MiningResults", "_MiningResRef");
  return records;
}

// False: neither a control point nor a foresight of a setup.
bool Take(const ODM::DbGenericResultRefC& record, const ODM::DbTechnicalPointRefC& point, PegPointC& peg) {
  const int kind = point->GetCoordinateClass();
  const PointResultsAccessorC fields(&*record);
  peg = {};
  peg.IsMeasured = kind == SDI::PositionC::CC_Measured;
  if (!(peg.IsMeasured && fields.HasResForePt()) && kind != SDI::PositionC::CC_Control) return false;
  peg.Id = point.GetUniqueId();
  peg.PointId = point->GetPointId();
  const auto now = DatabaseHelperC::FindPlace(point);
  SDI::PositionC position = now->GetPosition();
  if (position.GetCRS().GetSystemKind() == SDI::CrsC::CS_Vertical) {
    peg.Z = position.GetOrd3();
  } else if (GMP::Point3DC place; ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(now, place, false)) {
    peg.X = place.GetX();
    peg.Y = place.GetY();
    peg.Z = place.GetZ();
  }
  peg.GradeHeight = fields.GetGradeHgt();
  peg.BacksightPointId = fields.GetBacksightPtName();
  if (const auto backsight = fields.GetBacksightPt(); backsight.IsValid()) {
    peg.BacksightId = backsight.GetUniqueId();
    peg.BacksightPointId = backsight->GetPointId();  // it may have another name by now
  }
  return !peg.PointId.IsEmpty();
}
}

bool PegPointC::IsValid2D() const { return !std::isnan(X) && !std::isnan(Y); }
bool PegPointC::IsValid3D() const { return IsValid2D() && !std::isnan(Z); }
GMP::Point3DC PegPointC::GetPosition() const { return {X, Y, Z}; }

// ---- records

StringC DatabaseHelperC::GetApplicationName(WorkflowT workflow) {
  switch (workflow) {
    case WF_PegSurvey:
      return L"Mining-PegSurvey";
    case WF_LinePeg:
      return L"Mining-LinePeg";
    case WF_GradesAndOffsets:
      return L"Mining-GradesAndOffsets";
    case WF_Grades:
      return L"Mining-Grades";
    case WF_Offsets:
      return L"Mining-Offsets";
    case WF_Import:
      return L"Mining-Import";
    case WF_Edit:
      return L"Mining-Edit";
  }
  return L"Mining";
}
ODM::DbApplicationRefC DatabaseHelperC::CreateApplicationEntry(WorkflowT workflow, ODM::DbDatabaseC& job) {
  return ABLEx::CreateApplicationEntry(job, GetApplicationName(workflow));
}
ODM::DbGenericResultRefC DatabaseHelperC::GetPointRecord(const ODM::DbTechnicalPointRefC& point,
                                                         const ODM::DbApplicationRefC& application) {
  const auto record = Records().Find(point);
  return record.IsNull() ? Records().Create(point, application) : record;
}

// ---- pegs

ODM::DbTechnicalPointRefC DatabaseHelperC::FindPlace(const ODM::DbTechnicalPointRefC& peg) {
  const auto isMeasured = [](const auto& point) { return point->GetCoordinateClass() == SDI::PositionC::CC_Measured; };
  if (!isMeasured(peg)) return peg;
  ODM::DbTechnicalPointRefC now = ODM::KeptPointC(peg).Get();
  if (now != peg) return now;
  for (const auto& one : peg->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    const auto run = one->GetApplication();
    const bool isOfSetup = run.IsValid() && run->GetInstrumentSetup().IsValid();
    if (isMeasured(one) && !isOfSetup && one.GetUniqueId() > now.GetUniqueId()) now = one;
  }
  return now;
}

std::unordered_map<uint32_t, PegPointC> DatabaseHelperC::LoadPegs(ODM::DbDatabaseC& job) {
  std::unordered_map<uint32_t, PegPointC> pegs;
  Records().ForEach(job, [&](const auto& record, const auto& point) {
    PegPointC peg;
    if (Take(record, point, peg)) pegs.emplace(peg.Id, std::move(peg));
  });
  return pegs;
}

bool DatabaseHelperC::LoadPeg(const ODM::DbTechnicalPointRefC& point, PegPointC& peg) {
  if (!point.IsInDB() || (point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) return false;
  const auto record = Records().Find(point);
  PegPointC read;
  if (record.IsNull() || !Take(record, point, read)) return false;
  peg = read;
  return true;
}

void DatabaseHelperC::CreatePegPoint(PegPointC& peg, const ODM::DbApplicationRefC& application, ODM::DbDatabaseC& job) {
  const auto point = ABLEx::CreateControlPoint(job, peg.PointId, peg.X, peg.Y, peg.Z);
  point->SetApplication(application);
  peg.Id = point.GetUniqueId();
  const auto record = Records().Create(point, application);
  PointResultsAccessorC fields(&*record);
  fields.SetGradeHgt(peg.GradeHeight);
  fields.SetBacksight(peg.BacksightPointId, {});
}

void DatabaseHelperC::StorePegRecord(const ODM::DbTechnicalPointRefC& point, const PegPointC& peg,
                                     const ODM::DbApplicationRefC& application) {
  const auto record = GetPointRecord(point, application);
  PointResultsAccessorC fields(&*record);
  fields.SetGradeHgt(peg.GradeHeight);
  ODM::DbDatabaseC& job = *point->GetDatabase();
  if (PegPointC backsight; GetBacksightPeg(peg, job, backsight))
    fields.SetBacksight(backsight.PointId, job.Get<ODM::DbTechnicalPointC>(backsight.Id));
  else
    fields.SetBacksight(peg.BacksightPointId, {});
}

void DatabaseHelperC::DeletePegRecord(const ODM::DbTechnicalPointRefC& point) { Records().Delete(point); }

bool DatabaseHelperC::GetBacksightPeg(const PegPointC& peg, ODM::DbDatabaseC& job, PegPointC& backsight) {
  auto point =
      peg.BacksightId != ODM::NULL_ID ? job.Get<ODM::DbTechnicalPointC>(peg.BacksightId) : ODM::DbTechnicalPointRefC();
  if (!point.IsInDB() && !peg.BacksightPointId.IsEmpty())
    point = job.FindTechnicalPoint(peg.BacksightPointId, SDI::PositionC::CCF_Control);
  return point.IsInDB() && point.GetUniqueId() != peg.Id && LoadPeg(point, backsight);
}

void DatabaseHelperC::LinkBacksights(ODM::DbDatabaseC& job) {
  std::unordered_map<std::wstring, ODM::DbTechnicalPointRefC> pegs;
  std::vector<std::pair<ODM::DbGenericResultRefC, StringC>> open;
  Records().ForEach(job, [&](const auto& record, const auto& point) {
    if (point->GetCoordinateClass() == SDI::PositionC::CC_Control) pegs.emplace(point->GetPointId().str(), point);
    const PointResultsAccessorC fields(&*record);
    const StringC name = fields.GetBacksightPtName();
    const auto backsight = fields.GetBacksightPt();
    if (!name.IsEmpty() && (backsight.IsNull() || backsight->GetPointId() != name)) open.emplace_back(record, name);
  });
  for (const auto& [record, name] : open) {
    PointResultsAccessorC fields(&*record);
    if (const auto backsight = fields.GetBacksightPt(); backsight.IsValid())
      fields.SetBacksight(backsight->GetPointId(), backsight);
    else if (const auto peg = pegs.find(name.str()); peg != pegs.end())
      fields.SetBacksight(name, peg->second);
  }
}
}
