#include "files/VIZ_PointCodes.h"

#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/VIZ_QvbCodesHelper.h"

namespace VIZ {
namespace {
bool IsCorner(const PointCodesS& codes) {
  const StringC lineCode = codes.lineCode.Left(1);
  return !lineCode.IsEmpty() && lineCode != L"7" && lineCode != L"9";
}
}

PointCodesC::PointCodesC(ODM::DbDatabaseC& job) {
  std::unordered_map<uint32_t, PointCodesS> byDescriptor;
  std::unordered_map<uint32_t, PointCodesS*> byInstance;
  for (const auto& instance : ODM::DbCodeInstanceExtentC(job).Select()) {
    const auto code = instance->GetCodeDescriptor();
    if (instance->GetOwnerKind() != ODM::DbCodeInstanceC::OK_Point || code.IsNull()) continue;
    const auto [described, isNew] = byDescriptor.try_emplace(code.GetUniqueId());
    if (isNew) {
      const auto group = code->GetCodeGroup();
      described->second = {code->GetName(), code->GetDescription(), group.IsNull() ? StringC() : group->GetName(), {}};
    }
    const auto [entry, isFirst] = m_codes.try_emplace(instance->GetOwnerId(), described->second);
    if (!isFirst) continue;
    byInstance[instance.GetUniqueId()] = &entry->second;
    entry->second.record = instance.GetUniqueId();
  }

  std::unordered_map<uint32_t, bool> isLineCode;  // by the id of the attribute
  for (const auto& value : ODM::DbCodeAttributeInstanceExtentC(job).Select()) {
    const auto attribute = value->GetDescriptor();
    if (attribute.IsNull()) continue;
    const auto [known, isNew] = isLineCode.try_emplace(attribute.GetUniqueId());
    if (isNew) known->second = attribute->GetName() == VIZ_LINECODE_ATTRIBUTE;
    const auto owner = known->second ? byInstance.find(value->GetCodeInstance().GetUniqueId()) : byInstance.end();
    if (owner != byInstance.end()) owner->second->lineCode = value->GetValue().GetString();
  }

  using PositionT = SDI::PositionC;
  ODM::DbTechPointStatusFilterC status(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointCoordinateClassFilterC classes(PositionT::CCF_Measured | PositionT::CCF_Navigated);
  const ODM::DbTechnicalPointFilterListC filters{&status, &classes};
  const ODM::DbTechnicalPointSortCriterionC byAge(false);
  const auto sights = ODM::DbTechnicalPointExtentC(job).Select(&filters, &byAge);
  for (const auto& sight : ODM::DbTechnicalPointIteratorC(sights))
    m_firstSights.try_emplace(sight->GetAbstractPoint().GetUniqueId(), sight.GetUniqueId());
  BeginLines(job, sights);
}

// The office joins each corner to the one before it in the file. Where the job has no such side the corner begins its
// own line: those between were overwritten since, or aren't in the same file.
void PointCodesC::BeginLines(ODM::DbDatabaseC& job, const ODM::DbTechnicalPointIteratorC& sights) {
  std::unordered_map<uint32_t, std::vector<uint32_t>> sides;  // by the id of the named point
  uint32_t side = 0;
  const auto add = [&](const GMP::Point3DC& corner) {
    const auto point = job.Get<ODM::DbTechnicalPointC>(uint32_t(corner.GetID()));
    if (point.IsValid()) sides[point->GetAbstractPoint().GetUniqueId()].push_back(side);
    return true;
  };
  for (const auto& line : ODM::DbFeatureExtentC(job).Select()) {
    const auto shape = PtrCast<GMP::PolycurveC>(line->GetGeometry());
    Ptr<GMP::SegmentC> segment;
    for (int i = 0; shape && shape->GetSegment(i, segment) >= 0; ++i) {
      segment->MapPoints(add);
      side += segment->GetToPoint()->GetID() > 0;  // else it goes on over the corner that was deleted
      add(*segment->GetToPoint());                 // both ends of an outline meet, also when it has only two arcs
    }
    ++side;
  }
  for (const auto& sight : ODM::DbTechnicalPointIteratorC(sights)) {
    const uint32_t point = sight->GetAbstractPoint().GetUniqueId();
    const auto own = sides.find(point);
    // Along one line they have numbers that follow each other. Else two lines meet there, or both ends of an outline.
    const bool isMeeting = own != sides.end() && own->second.back() - own->second.front() > 1;
    const ODM::DbGenericResultC* result = sight->GetGenericResult(VIZ_SIGHT_LINECODE);
    ODM::DbVariantC lineCode;
    const bool hasOverwritten = result && !result->GetField(VIZ_SIGHT_LINECODE, lineCode);  // not just to correct it
    if (!isMeeting || !hasOverwritten) continue;
    // Amid a former station it would make that one begin again, without its backsight.
    const auto measurement = ODMEx::FindMeasurement(sight);
    const bool isOfLaterStation =
        measurement.IsValid() && measurement->GetInstrumentSetup().GetUniqueId() > m_codes[point].record;
    if (!isOfLaterStation) m_twice.insert(sight.GetUniqueId());
  }
  struct LastS {
    std::vector<uint32_t> sides, before;  // at the last corner, and at the one before it
    uint32_t lonely = 0;                  // the last sight, when it is in its former place and no side leads there
  };
  std::map<int, LastS> files;  // by instrument
  for (const auto& [sight, isFormer] : Arrange(sights, std::identity())) {
    const SDI::PositionC position = sight->GetPosition();
    const auto own = sides.find(sight->GetAbstractPoint().GetUniqueId());
    if (own == sides.end() || !IsCorner(Get(sight, isFormer)) ||
        position.GetCoordinateSubClass() == SDI::PositionC::CSC_TPS_HiddenPoint)  // in no file
      continue;
    LastS& last = files[position.GetInstrumentGroup()];
    const auto begins = [&] { return std::ranges::find_first_of(own->second, last.sides) == own->second.end(); };
    if (last.lonely && (last.lonely == sight.GetUniqueId() || begins())) {  // none leads on from there, either
      m_twice.erase(last.lonely);
      last.sides = last.before;
    }
    const bool isBeginning = begins();
    if (isBeginning) m_beginnings.emplace(sight.GetUniqueId(), isFormer);
    last.lonely = isBeginning && isFormer ? sight.GetUniqueId() : 0;
    last.before = std::exchange(last.sides, own->second);
  }
}

uint32_t PointCodesC::GetPlace(const ODM::DbTechnicalPointRefC& sight) const {
  if (!sight.IsValid()) return 0;
  const PointCodesS codes = Get(sight);
  const bool isInItsPlace =
      !IsCorner(codes) || (sight->GetGenericResult(VIZ_SIGHT_LINECODE) && !m_twice.contains(sight.GetUniqueId()));
  return isInItsPlace ? sight.GetUniqueId() : std::min(sight.GetUniqueId(), codes.record);
}

PointCodesS PointCodesC::Get(const ODM::DbTechnicalPointRefC& point, bool isFormer) const {
  const uint32_t id = point->GetAbstractPoint().GetUniqueId();
  const auto found = m_codes.find(id);
  if (found == m_codes.end()) return {};
  PointCodesS codes = found->second;
  const auto first = m_firstSights.find(id);
  const bool isFirst = first == m_firstSights.end() || first->second == point.GetUniqueId();
  const ODM::DbGenericResultC* sight = point->GetGenericResult(VIZ_SIGHT_LINECODE);
  ODM::DbVariantC own = GetValue(LC_Point);
  const bool hasOwn = sight && sight->GetField(VIZ_SIGHT_LINECODE, own);
  if (!codes.lineCode.IsEmpty() && (hasOwn || !isFirst)) codes.lineCode = own.GetString();
  if (isFormer) codes.lineCode = GetValue(LC_Continue).GetString();
  if (m_beginnings.contains({point.GetUniqueId(), isFormer})) codes.lineCode = GetValue(LC_Begin).GetString();
  return codes;
}
}
