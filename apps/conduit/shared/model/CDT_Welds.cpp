#include "gui/Message.h"
#include "gui/Progress.h"
#include "model/CDT_Pipe.h"

namespace CDT {
namespace {
constexpr size_t NONE = size_t(-1);

std::wstring MakeKey(const StringC& location, const StringC& joint) {
  return ATY::ToKey(location) + L'\n' + ATY::ToKey(joint);
}

constexpr double ONE_PLACE = 0.1;  // a loose end as near as this to the weld of its pipe was welded there

// Infinite where a place is not known.
double GetDistance(const WeldS& from, const WeldS& to) {
  if (!from.place.HasPlan() || !to.place.HasPlan()) return std::numeric_limits<double>::infinity();
  const double rise = to.place.GetZ() - from.place.GetZ();
  return std::hypot(to.place.GetX() - from.place.GetX(), to.place.GetY() - from.place.GetY(),
                    std::isnan(rise) ? 0 : rise);
}

// The welds at both ends of each pipe.
class PipesC {
 public:
  explicit PipesC(std::vector<WeldS>& welds) : m_welds(welds), m_next(welds.size(), NONE), m_isBehind(welds.size()) {}
  void Join() {
    for (size_t i = 0; i < m_welds.size(); ++i)
      if (!m_welds[i].isLooseEnd && !ATY::IsSame(m_welds[i].behind, m_welds[i].ahead)) Take(i);
    std::vector<size_t> looseEnds;
    for (size_t i = 0; i < m_welds.size(); ++i)
      if (m_welds[i].isLooseEnd) looseEnds.push_back(i);
    std::ranges::stable_sort(looseEnds, std::greater(), [this](size_t i) { return GetWay(i); });
    for (const size_t i : looseEnds) TakeLooseEnd(i);
    for (const auto& [pipe, ends] : m_ends) {
      if (ends.first == NONE || ends.second == NONE) continue;
      m_next[ends.first] = ends.second;
      m_isBehind[ends.second] = true;
    }
  }
  size_t GetNext(size_t i) const { return m_next[i]; }
  bool IsFirst(size_t i) const { return !m_isBehind[i] && m_next[i] != NONE; }

 private:
  using EndsT = std::pair<size_t, size_t>;  // where the pipe begins, where it ends
  EndsT* Find(const StringC& location, const StringC& joint) {
    return joint.IsEmpty() ? nullptr : &m_ends.try_emplace(MakeKey(location, joint), NONE, NONE).first->second;
  }
  void Take(size_t i) {
    const WeldS& weld = m_welds[i];
    EndsT *behind = Find(weld.location, weld.behind), *ahead = Find(weld.location, weld.ahead);
    if ((behind && behind->second != NONE) || (ahead && ahead->first != NONE)) return;
    if (behind) behind->second = i;
    if (ahead) ahead->first = i;
  }
  // To what is known at an end of its pipe. Infinite: nothing yet.
  double GetWay(size_t i) {
    const EndsT* ends = Find(m_welds[i].location, m_welds[i].ahead);
    const size_t known = !ends ? NONE : ends->first != NONE ? ends->first : ends->second;
    return known == NONE ? std::numeric_limits<double>::infinity() : GetDistance(m_welds[known], m_welds[i]);
  }
  void TakeLooseEnd(size_t i) {
    WeldS& weld = m_welds[i];
    EndsT* ends = Find(weld.location, weld.ahead);
    if (!ends || (ends->first != NONE && ends->second != NONE)) return;
    const bool isWelded = GetWay(i) < ONE_PLACE, isStart = (ends->first == NONE) != isWelded;
    if (!isWelded) (isStart ? ends->first : ends->second) = i;
    (isStart ? weld.behind : weld.ahead).Empty();
  }

  std::vector<WeldS>& m_welds;
  std::vector<size_t> m_next;
  std::vector<bool> m_isBehind;  // another weld comes before it
  std::unordered_map<std::wstring, EndsT> m_ends;
};
}

std::vector<WeldS> ChainWelds(std::vector<WeldS> welds) {
  std::sort(welds.begin(), welds.end(), [](const WeldS& a, const WeldS& b) {
    return std::pair(ATY::ToKey(a.pointId), a.point) < std::pair(ATY::ToKey(b.pointId), b.point);
  });
  PipesC pipes(welds);
  pipes.Join();
  std::vector<WeldS> chain;
  chain.reserve(welds.size());
  std::vector<bool> isTaken(welds.size());
  int section = 0;
  const auto follow = [&](size_t i) {
    ++section;
    for (; i != NONE && !isTaken[i]; i = pipes.GetNext(i)) {
      isTaken[i] = true;
      chain.push_back(welds[i]);
      chain.back().section = section;
    }
  };
  for (size_t i = 0; i < welds.size(); ++i)
    if (pipes.IsFirst(i)) follow(i);
  for (size_t i = 0; i < welds.size(); ++i)  // what is left and goes on is a ring
    if (!isTaken[i] && pipes.GetNext(i) != NONE) follow(i);
  for (size_t i = 0; i < welds.size(); ++i)
    if (!isTaken[i]) chain.push_back(welds[i]);
  return chain;
}

// A shot is no weld before its item is stored, unless it has the code already.
void WeldsC::OnJob(int event, int value) {
  if (event == 2) m_newPoints.push_back(uint32_t(value));
  if (event != 1) return;
  const auto shots = std::exchange(m_newPoints, {});
  const bool wasRead = std::exchange(m_isRead, false), onlyAdds = value == 1;
  const auto isWeld = [this](uint32_t shot) {
    const PointT point = m_model.GetDatabase()->Get<ODM::DbTechnicalPointC>(shot);
    return m_model.mapping.IsOneOf({CMI_WELD, CMI_LOOSE_END}, ATY::ReadItem(point).code);
  };
  m_isRead = wasRead && onlyAdds && !shots.empty() && std::none_of(shots.begin(), shots.end(), isWeld);
}
const std::vector<WeldS>& WeldsC::GetWelds() {
  if (!m_isRead) Read();
  return m_welds;
}

void WeldsC::Read() {
  m_isRead = true;
  m_welds.clear();
  m_onJob.Detach();
  ODM::DbDatabaseC* job = m_model.GetDatabase();
  const CodeMappingC& mapping = m_model.mapping;
  if (!job) return;
  m_onJob.Attach(job->GetSubject());
  const GUI::BusyC busy;
  for (const int feature : {CMI_WELD, CMI_LOOSE_END}) {
    for (const uint32_t id : SelectPoints(m_model, feature)) {
      const PointT point = job->Get<ODM::DbTechnicalPointC>(id);
      const ATY::ItemDataS item = ATY::ReadItem(point);
      if (!mapping.Is(feature, item.code)) continue;
      const auto get = [&](int attribute) {
        StringC text = ATY::GetVariantString(item.Get(mapping.GetCodelistName(attribute)));
        text.Trim();
        return text;
      };
      WeldS weld{point.GetUniqueId(), point->GetPointId(), item.itemId};
      weld.named = point->GetAbstractPoint().GetUniqueId();
      weld.isLooseEnd = feature == CMI_LOOSE_END;
      weld.behind = get(weld.isLooseEnd ? CMI_LOOSE_END_JOINT_ID : CMI_WELD_JOINT_BEHIND);
      weld.ahead = get(weld.isLooseEnd ? CMI_LOOSE_END_JOINT_ID : CMI_WELD_JOINT_AHEAD);
      weld.location = get(weld.isLooseEnd ? CMI_LOOSE_END_LOCATION : CMI_WELD_LOCATION);
      SDI::PositionC place;
      if (ToGrid(point, place)) weld.place = GMP::ToPoint(place);
      m_welds.push_back(weld);
    }
  }
  m_welds = ChainWelds(std::move(m_welds));
}

const WeldS* WeldsC::Find(const PointT& point) {
  if (point.IsNull()) return nullptr;
  for (const WeldS& weld : GetWelds())
    if (weld.point == point.GetUniqueId()) return &weld;
  return nullptr;
}

namespace {
// Measured again, a weld may have another point id by now.
bool IsBeside(const WeldS& weld, const WeldS& asking) {
  const bool isItself =
      weld.pointId == asking.pointId || (!asking.itemId.IsEmpty() && ATY::IsSame(weld.itemId, asking.itemId));
  return !isItself && ATY::IsSame(weld.location, asking.location);
}
}

const WeldS* WeldsC::FindSameEnd(const StringC& jointId, bool isBehind, const WeldS& asking) {
  if (jointId.IsEmpty()) return nullptr;
  for (const WeldS& weld : GetWelds())
    if (!weld.isLooseEnd && IsBeside(weld, asking) && ATY::IsSame(isBehind ? weld.behind : weld.ahead, jointId))
      return &weld;
  return nullptr;
}

const WeldS* WeldsC::FindOtherEnd(const StringC& jointId, bool isBehind, const WeldS& asking) {
  if (const WeldS* weld = FindSameEnd(jointId, !isBehind, asking)) return weld;
  if (jointId.IsEmpty()) return nullptr;
  const WeldS* farthest = nullptr;
  for (const WeldS& weld : GetWelds())
    if (weld.isLooseEnd && IsBeside(weld, asking) &&
        (ATY::IsSame(weld.behind, jointId) || ATY::IsSame(weld.ahead, jointId)) &&
        (!farthest || GetDistance(weld, asking) > GetDistance(*farthest, asking)))
      farthest = &weld;
  return farthest;
}

// A loose end that is welded now gives its pipe; another loose end there is that of the next one. Else the newest weld
// stands at the end of the chain that grows. The asking one may be a weld already, by its quick code.
StringC WeldsC::ProposeJoint(const PointT& asking, bool isLooseEnd, bool& isBehind) {
  const auto& welds = GetWelds();
  const uint32_t own = asking.IsValid() ? asking->GetAbstractPoint().GetUniqueId() : 0;
  WeldS here;
  if (SDI::PositionC place; ToGrid(asking, place)) here.place = GMP::ToPoint(place);
  size_t newest = NONE;
  for (size_t i = 0; i < welds.size(); ++i) {
    const WeldS& weld = welds[i];
    if (!weld.isLooseEnd) {
      if (weld.named != own && (newest == NONE || weld.named > welds[newest].named)) newest = i;
    } else if (!isLooseEnd && weld.section > 0 && (weld.named == own || GetDistance(weld, here) < ONE_PLACE)) {
      const bool isLast = weld.ahead.IsEmpty();
      if (welds[isLast ? i - 1 : i + 1].isLooseEnd) continue;  // a pipe without a weld has no direction yet
      isBehind = isLast;
      return isLast ? weld.behind : weld.ahead;
    }
  }
  if (newest == NONE || welds[newest].section == 0) return {};
  const int section = welds[newest].section;
  const bool hasBefore = newest > 0 && welds[newest - 1].section == section;
  const bool hasAfter = newest + 1 < welds.size() && welds[newest + 1].section == section;
  if (hasBefore == hasAfter) return {};
  isBehind = hasBefore;
  return hasBefore ? welds[newest].ahead : welds[newest].behind;
}
}
