#include "model/JBC_QvbHelper.h"

#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Clock.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "geometry/Line.h"
#include "job/Filters.h"
#include "job/NewPoint.h"
#include "model/JBC_TaskRecord.h"
#include "stakeout/Results.h"

namespace JBC {
namespace {
using PointT = ODM::DbTechnicalPointC;
using PointRefT = ODM::DbTechnicalPointRefC;
constexpr const wchar_t *AREA_Design = L"Design", *AREA_Measured = L"Measured", *CODE_GROUP = L"Default",
                        *CODE_DESCRIPTION = L"Job-Courier code";
constexpr unsigned KIND_Area = 1 << ODM::DbFeatureC::FK_Area;
constexpr size_t SMALLEST_Plot = 3;

// In the grid of the job, whichever instrument measured it.
bool GetPlace(const PointRefT& point, PlanePointS& place) {
  GMP::Point3DC grid;
  if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, grid, false)) return false;
  place = {grid.GetX(), grid.GetY(), grid.GetZ()};
  return true;
}

// Was it staked out at another place than it has now?
bool IsMoved(const STO::ACS::DbStakeOutPointResultAccessorC& result, const PlanePointS& design) {
  constexpr double tolerance = 0.0015;
  return std::hypot(result.GetNumber("_DesignPtEast") - design.easting,
                    result.GetNumber("_DesignPtNorh") - design.northing) > tolerance;
}

ODM::DbCodeDescriptorRefC GetCode(const PointRefT& point) {
  ODM::DbCodeInstanceIteratorC codes;
  point->GetCodeInstances().Select(codes);
  return codes.Last() ? codes.GetCurrent()->GetCodeDescriptor() : ODM::DbCodeDescriptorRefC();
}

ODM::DbCodeDescriptorRefC MakeCode(ODM::DbDatabaseC* job, const StringC& name) {
  return name.IsEmpty() ? ODM::DbCodeDescriptorRefC()
                        : ODMEx::Coding::CreateCode(job, name, CODE_DESCRIPTION, CODE_GROUP);
}

// Null: the point has no code then.
void ReplaceCode(const PointRefT& point, const ODM::DbCodeDescriptorRefC& code) {
  if (GetCode(point) != code) ODMEx::Coding::StoreCodeAndAttibute(point, code);
}

// The corner in the job, whatever the surveyor calls it. One that the office has renamed lies where it lay: it gets the
// new id, unless the surveyor has chosen one.
PointRefT GetCorner(ODM::DbDatabaseC& job, const std::vector<PointRefT>& corners, const ABL::GivenPointS& given) {
  if (const PointRefT known = ABL::FindGiven(job, given); known.IsValid()) return known;
  StringC name = given.id;  // another point of the job may have it
  ABL::FindAt(job, given.place, name);
  for (const PointRefT& corner : corners) {
    if (corner->GetStatus() & PointT::TS_Deleted || !(corner->GetPosition() == given.place)) continue;
    if (ABL::FindGiven(job, {given.giver, corner->GetPointId()}) == corner) ABL::RenamePositions({corner}, name);
    return corner;
  }
  return ODM::CreateTechnicalPoint(job, name, {});
}

// ---- Areas

Ptr<GMP::Polyline2DC> MakeOutline(const std::vector<PlanePointS>& corners) {
  Ptr<GMP::Polyline2DC> outline{new GMP::Polyline2DC};
  for (size_t i = 0; i < corners.size() && corners.size() >= SMALLEST_Plot; ++i) {
    const PlanePointS &from = corners[i], &to = corners[(i + 1) % corners.size()];
    const GMP::LineC side({from.easting, from.northing, from.height}, {to.easting, to.northing, to.height});
    if (!side.IsEmpty()) outline->AddSegment(side);  // two corners at one place
  }
  return outline;
}

Ptr<GMP::Polyline2DC> MakeDesignOutline(const std::vector<TaskPoint>& points) {
  std::vector<PlanePointS> corners;
  for (const TaskPoint& point : points) corners.push_back(point.design);
  return MakeOutline(corners);
}

Ptr<GMP::Polyline2DC> MakeMeasuredOutline(const std::vector<TaskPoint>& points) {
  std::vector<PlanePointS> corners;
  for (const TaskPoint& point : points)
    if (point.IsStaked()) corners.push_back(point.staked);
  return MakeOutline(corners);
}

// An empty outline takes the area away.
void WriteArea(ODM::DbDatabaseC& job, const wchar_t* name, const Ptr<GMP::Polyline2DC>& outline, uint32_t colour,
               int style) {
  ODM::DbFeatureRefC area = job.FindFeature(name, KIND_Area);
  if (outline->IsEmpty()) {
    if (area.IsValid()) area.Delete();
    return;
  }
  if (area.IsValid()) {
    const auto former = area->GetGeometry();
    if (former && GMP::SaveGeometry(*former) == GMP::SaveGeometry(*outline)) return;
  } else {
    area = job.Create<ODM::DbFeatureC>();
    area->SetName(name);
    area->SetFeatureKind(ODM::DbFeatureC::FK_Area);
    SDI::DisplayAttributesC display;
    display.SetColour(colour);
    display.SetLineStyle(style);
    area->SetDisplayAttributes(display);
  }
  area->SetGeometry(outline);
  area->SetTime(BSS::ClockC::Instance().Now());
}
}

bool QvbHelper::UpdatePoints(PointsT& points, const ODM::DbApplicationRefC& taskRecord, const StringC& plot,
                             const StringC& sector) {
  return ABL::CorrectPoints(m_qvb, [&] {
    std::vector<PointRefT> former;
    for (const auto& corner : taskRecord->GetTechnicalPoints().Select()) former.push_back(corner);
    std::map<StringC, ODM::DbCodeDescriptorRefC> codes;
    for (TaskPoint& point : points) {
      const auto [code, isNewCode] = codes.try_emplace(point.designCode);
      if (isNewCode && (code->second = MakeCode(m_qvb, point.designCode)).IsValid()) {
        ODMEx::Coding::WriteCodeAttributes(code->second, L"Plot number", plot);
        ODMEx::Coding::WriteCodeAttributes(code->second, L"Sector", sector);
      }
      const ABL::GivenPointS given{
          L"JobCourier", point.id,
          ABLEx::MakeEnteredPosition(point.design.easting, point.design.northing, point.design.height), taskRecord};
      const PointRefT record = ABL::PutGiven(*m_qvb, given, GetCorner(*m_qvb, former, given));
      std::erase(former, record);
      if (record->GetStatus() & PointT::TS_Deleted) record->SetStatus(0, PointT::TS_Deleted);
      if (!(record->GetPosition() == given.place)) ABL::MovePoint(record, given.place);
      // A staked point of the same name has the code with it: that one stays.
      if (!GetCode(record).IsValid() || record->GetAbstractPoint()->GetTechnicalPoints().Count() == 1)
        ReplaceCode(record, code->second);
      point.m_qvbId = record.GetUniqueId();
    }
    for (const auto& record : former)  // the office has taken them out of the task
      if (!(record->GetStatus() & PointT::TS_Deleted)) record->SetStatus(PointT::TS_Deleted);
    return true;
  });
}

bool QvbHelper::UpdateStaked(PointsT& points, double since) {
  std::unordered_multimap<uint32_t, TaskPoint*> open;
  for (TaskPoint& point : points) {
    point.stakedId = ODM::NULL_ID;
    point.staked = {};
    point.isMoved = false;
    if (point.m_qvbId != ODM::NULL_ID) open.emplace(point.m_qvbId, &point);
  }
  return ReadJob(m_qvb, [&] {
    ODM::DbPointResRolenameFilterC isStaked("staked");
    const ODM::DbPointResultFilterListC filters{&isStaked};
    const ODM::DbPointResultSortCriterionC newestFirst(true);
    ODM::DbPointResultIteratorC results;
    ODM::DbPointResultExtentC(*m_qvb).Select(results, &filters, &newestFirst);
    for (bool more = results.First(); more && !open.empty(); more = results.Next()) {
      const PointRefT measured = results.GetCurrent()->GetTechnicalPoint();
      if (!measured.IsValid() || measured->GetStatus() & PointT::TS_Deleted || measured->GetTime() < since) continue;
      STO::ACS::DbStakeOutPointResultAccessorC record;
      ODM::DbVariantC design;
      if (!record.Attach(results.GetCurrent(), false) || !record.ReadValue("_DesignPoint", design)) continue;
      const auto [first, last] = open.equal_range(design.GetTechPointRef().GetUniqueId());
      PlanePointS place;
      if (first == last || !GetPlace(measured, place)) continue;
      const bool isMoved = IsMoved(record, first->second->design);
      for (auto found = first; found != last; ++found) {
        found->second->isMoved = isMoved;
        if (isMoved) continue;
        found->second->stakedId = measured.GetUniqueId();
        found->second->staked = place;
      }
      if (!isMoved) open.erase(first, last);
    }
  });
}

bool QvbHelper::UpdateStakedCode(PointsT& points, const StringC& defaultCode) {
  return ABL::WriteToJob(m_qvb, [&] {
    const ODM::DbCodeDescriptorRefC standard = MakeCode(m_qvb, defaultCode);
    for (TaskPoint& point : points) {
      point.code = point.designCode;
      const auto staked = point.IsStaked() ? m_qvb->Get<PointT>(point.stakedId) : PointRefT();
      if (!staked.IsValid()) continue;
      auto code = GetCode(staked);
      if (code.IsValid() && code->GetName() == point.designCode) ReplaceCode(staked, code = standard);
      point.code = code.IsValid() ? code->GetName() : defaultCode;
    }
    return true;
  });
}

bool QvbHelper::RefreshQvbPoints(const PointsT& points) {
  std::vector<PointRefT> closed;
  const bool isRead = ReadJob(m_qvb, [&] {
    for (const TaskPoint& point : points) {
      const auto design = point.IsStaked() ? PointRefT() : m_qvb->Get<PointT>(point.m_qvbId);
      if (design.IsValid() && !(design->GetStatus() & ~unsigned(PointT::TS_Staked))) closed.push_back(design);
    }
  });
  if (!isRead || closed.empty()) return isRead;
  return ABL::WriteToJob(m_qvb, [&] {
    for (const PointRefT& design : closed) design->SetStatus(PointT::TS_ToStake, PointT::TS_Staked);
    return true;
  });
}

bool QvbHelper::UpdateAreas(const PointsT& points) {
  constexpr uint32_t designColour = 0xFF0000, measuredColour = 0x00FF00;
  return ABL::WriteToJob(m_qvb, [&] {
    WriteArea(*m_qvb, AREA_Design, MakeDesignOutline(points), designColour, SDI::DisplayAttributesC::LS_DashDot);
    WriteArea(*m_qvb, AREA_Measured, MakeMeasuredOutline(points), measuredColour, SDI::DisplayAttributesC::LS_Solid);
    return true;
  });
}

bool QvbHelper::RemoveAreas() {
  const Ptr<GMP::Polyline2DC> none{new GMP::Polyline2DC};
  return ABL::WriteToJob(m_qvb, [&] {
    for (const wchar_t* name : {AREA_Design, AREA_Measured}) WriteArea(*m_qvb, name, none, 0, 0);
    return true;
  });
}

double GetDesignArea(const std::vector<TaskPoint>& points) { return MakeDesignOutline(points)->GetArea(); }
double GetMeasuredArea(const std::vector<TaskPoint>& points) { return MakeMeasuredOutline(points)->GetArea(); }
}
