#include "files/VIZ_PointCodes.h"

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
  std::map<uint32_t, std::set<uint32_t>> sides;  // from each corner to others, by the ids of the named points
  for (const auto& line : ODM::DbFeatureExtentC(job).Select()) {
    const auto shape = PtrCast<GMP::PolycurveC>(line->GetGeometry());
    Ptr<GMP::SegmentC> segment;
    uint32_t last = 0;
    for (int i = 0; shape && shape->GetSegment(i, segment) >= 0; ++i) {
      const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get());
      for (const GMP::Point3DC* corner :
           {segment->GetFromPoint(), arc ? arc->GetMiddlePoint() : nullptr, segment->GetToPoint()}) {
        const auto point = job.Get<ODM::DbTechnicalPointC>(corner ? uint32_t(corner->GetID()) : 0);
        if (!point.IsValid()) continue;  // it was deleted: the side goes on over it
        const uint32_t from = std::exchange(last, point->GetAbstractPoint().GetUniqueId());
        if (from && from != last) sides[from].insert(last), sides[last].insert(from);
      }
    }
  }
  struct FileS {
    uint32_t last = 0;
    std::map<uint32_t, ODM::DbTechnicalPointRefC> corners;  // by the id of the named point
  };
  std::map<int, FileS> files;  // by instrument
  auto missing = sides;
  for (const auto& sight : Arrange(sights, std::identity())) {
    const SDI::PositionC position = sight->GetPosition();
    const uint32_t point = sight->GetAbstractPoint().GetUniqueId();
    const auto own = sides.find(point);
    if (own == sides.end() || !IsCorner(Get(sight)) ||
        position.GetCoordinateSubClass() == SDI::PositionC::CSC_TPS_HiddenPoint)  // in no file
      continue;
    FileS& file = files[position.GetInstrumentGroup()];
    const uint32_t from = std::exchange(file.last, point);
    file.corners.emplace(point, sight);
    if (from != point && !own->second.contains(from)) m_beginnings.insert(sight.GetUniqueId());
    if (Get(sight).lineCode.Left(1) != L"1") missing[from].erase(point), missing[point].erase(from);
  }
  const auto hasOverwritten = [this](const auto& corner) {
    return m_codes[corner.first].record < corner.second.GetUniqueId();
  };
  for (const auto& [instrument, file] : files)
    for (const auto& begin : file.corners)
      for (const uint32_t to : missing[begin.first]) {
        const auto end = file.corners.find(to);
        if (to < begin.first || end == file.corners.end() || !(hasOverwritten(begin) || hasOverwritten(*end))) continue;
        m_repeated[instrument].emplace_back(begin.second, LC_Begin);
        m_repeated[instrument].emplace_back(end->second, LC_Continue);
      }
}

uint32_t PointCodesC::GetPlace(const ODM::DbTechnicalPointRefC& sight) const {
  if (!sight.IsValid()) return 0;
  const PointCodesS codes = Get(sight);
  const bool isInItsPlace = !IsCorner(codes) || sight->GetGenericResult(VIZ_SIGHT_LINECODE);
  return isInItsPlace ? sight.GetUniqueId() : std::min(sight.GetUniqueId(), codes.record);
}

PointCodesS PointCodesC::Get(const ODM::DbTechnicalPointRefC& point) const {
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
  if (m_beginnings.contains(point.GetUniqueId())) codes.lineCode = GetValue(LC_Begin).GetString();
  return codes;
}
}
