#include "files/VIZ_PointCodes.h"

#include "geometry/Line.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/VIZ_QvbCodesHelper.h"

namespace VIZ {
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
  for (const auto& sight : ODM::DbTechnicalPointExtentC(job).Select(&filters, &byAge))
    m_firstSights.try_emplace(sight->GetAbstractPoint().GetUniqueId(), sight.GetUniqueId());

  for (const auto& line : ODM::DbFeatureExtentC(job).Select()) {
    std::vector<uint32_t>& corners = m_lines.emplace_back(1);
    const auto add = [&](const GMP::Point3DC* corner, bool isOnArc) {
      const auto point = job.Get<ODM::DbTechnicalPointC>(corner ? uint32_t(corner->GetID()) : 0);
      const uint32_t id = point.IsValid() ? point->GetAbstractPoint().GetUniqueId() : 0;
      if (corners.back() == id || (corner && !id)) return;  // the side goes on over one that was deleted
      m_sides.emplace(std::pair(corners.back(), id), isOnArc);
      corners.push_back(id);
    };
    const auto shape = PtrCast<GMP::PolycurveC>(line->GetGeometry());
    Ptr<GMP::SegmentC> segment;
    for (int i = 0; shape && shape->GetSegment(i, segment) >= 0; ++i) {
      const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get());
      add(segment->GetFromPoint(), false);
      if (arc && arc->GetMiddlePoint()) add(arc->GetMiddlePoint(), true);
      add(segment->GetToPoint(), false);
    }
    add(nullptr, false);
  }
}

PointCodesS PointCodesC::Get(const ODM::DbTechnicalPointRefC& point, bool isOfSetup) const {
  const uint32_t id = point->GetAbstractPoint().GetUniqueId();
  const auto found = m_codes.find(id);
  if (found == m_codes.end()) return {};
  PointCodesS codes = found->second;
  const auto first = m_firstSights.find(id);
  const bool isFirst = first == m_firstSights.end() || first->second == point.GetUniqueId();
  if (!isFirst || isOfSetup) codes.record = point.GetUniqueId();
  const ODM::DbGenericResultC* sight = point->GetGenericResult(VIZ_SIGHT_LINECODE);
  ODM::DbVariantC own = GetValue(LC_Point);
  const bool hasOwn = sight && sight->GetField(VIZ_SIGHT_LINECODE, own);
  if (!codes.lineCode.IsEmpty() && (hasOwn || !isFirst)) codes.lineCode = own.GetString();
  if (isOfSetup && codes.IsCorner()) codes.lineCode = GetValue(LC_Point).GetString();
  return codes;
}

namespace {
struct PlaceS {
  size_t sight;
  uint32_t corner;  // 0: it stands alone
  bool goesOn = false, leadsOn = false, isOnArc = false;
  uint32_t next = 0;  // the corner after it in the file
};

// Gives the sides that the file lacks.
auto Join(std::vector<PlaceS>& file, std::multimap<std::pair<uint32_t, uint32_t>, bool> sides) {
  PlaceS* last = nullptr;
  for (PlaceS& one : file) {
    if (!one.corner) continue;
    const auto side = last ? sides.find({last->corner, one.corner}) : sides.end();
    if (last) last->next = one.corner;
    one.leadsOn = false;
    one.goesOn = side != sides.end();
    if (one.goesOn) {
      last->leadsOn = true;
      one.isOnArc = side->second;
      sides.erase(side);
    }
    last = &one;
  }
  return sides;
}

// Between these corners, or at the end when both are missing. Where other lines have the last one, too, the next one
// tells which it is. Not before sights that stand alone, which may be from the station before.
void Insert(std::vector<PlaceS>& file, const std::vector<PlaceS>& corners, uint32_t last, uint32_t next) {
  const auto isLast = [last](const PlaceS& one) { return last && one.corner == last && !one.leadsOn; };
  const auto isNext = [next](const PlaceS& one) { return next && one.corner == next && !one.goesOn; };
  auto at = std::ranges::find_if(file, [&](const PlaceS& one) { return isLast(one) && one.next == next; });
  if (at == file.end()) at = std::ranges::find_if(file, isLast);
  if (at != file.end()) {
    at->leadsOn = true;
    at = std::find_if(at + 1, file.end(),
                      [&](const PlaceS& one) { return one.corner || one.sight == corners.front().sight; });
  } else if (at = std::ranges::find_if(file, isNext); at != file.end()) {
    at->goesOn = true;
  }
  file.insert(at, corners.begin(), corners.end());
}

// As its sides are in the file. Its own one stays where it tells more than they do.
LineCodeT GetLineCode(const PlaceS& one, int own, bool isInOtherLines) {
  if (!one.goesOn) return LC_Begin;
  if (one.isOnArc) return LC_Arc;
  if (!one.leadsOn && (own == LC_Close || own == LC_Arc)) return LineCodeT(own);
  const bool tellsShape = own == LC_Spline || own == LC_Rectangle || own == LC_Parallelogram;
  return tellsShape && !isInOtherLines ? LineCodeT(own) : LC_Continue;
}
}

// The office joins each corner to the one before it in the file. So it goes on from there where the job has that side,
// and begins a line elsewhere. One that was overwritten stands beside its neighbours, in each of its lines.
std::vector<SightS> PointCodesC::Arrange(const std::vector<SightS>& sights) const {
  std::vector<PlaceS> file;
  std::unordered_map<uint32_t, size_t> overwritten;  // the sight, by its corner
  for (const auto& [point, measurement, codes] : sights) {
    const uint32_t corner = point->GetAbstractPoint().GetUniqueId();
    const bool isOverwritten = !codes.lineCode.IsEmpty() && codes.record < point.GetUniqueId();
    if (isOverwritten) overwritten[corner] = file.size();
    file.push_back({file.size(), isOverwritten || !codes.IsCorner() ? 0 : corner});
  }

  const auto lacking = Join(file, m_sides);
  std::vector<int> places(sights.size());  // beside neighbours
  for (const auto& line : m_lines)
    for (size_t i = 1, end = 1; end + 1 < line.size(); i = ++end) {
      std::vector<PlaceS> corners;
      const auto isLacking = [&](size_t at) { return lacking.contains({line[at - 1], line[at]}); };
      for (; overwritten.contains(line[end]) && isLacking(end) && isLacking(end + 1); ++end) {
        corners.push_back({overwritten[line[end]], line[end], true, true});
        ++places[corners.back().sight];
      }
      if (!corners.empty()) Insert(file, corners, line[i - 1], line[end]);
    }
  std::erase_if(file, [&](const PlaceS& one) { return !one.corner && places[one.sight]; });
  Join(file, m_sides);

  std::vector<SightS> arranged;
  for (const PlaceS& one : file) {
    PointCodesS& codes = arranged.emplace_back(sights[one.sight]).codes;
    if (one.corner)
      codes.lineCode = GetValue(GetLineCode(one, codes.GetLineCode(), places[one.sight] > 1)).GetString();
    else if (codes.IsCorner())
      codes.lineCode = GetValue(LC_Point).GetString();
  }
  return arranged;
}
}
