#include "resection/WZD_TechnicalPointSearcher.h"

#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Cvt.h"
#include "job/Filters.h"
#include "job/SightedPoint.h"
#include "measure/Backsight.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WZD {
namespace {
enum TextT { T_ReadingPoints = 10, T_Searching = 11 };  // of the app that searches

void ShowStep(GUIEx::ProgressI* progress, TextT caption) {
  if (progress) progress->SetCaption(StringC(UTLEx::ThisAppC::Id(), caption));
}

PointC ToPoint(const SDI::PositionC& p) {
  const GMP::Point3DC place = GMP::ToPoint(p);
  return {place.GetX(), place.GetY(), place.GetZ()};
}

// Places, each once. A mark often has several names: as a control point, and as what earlier stations measured on it.
class MarksC {
 public:
  bool Add(const PointC& p, bool isControl) {  // false: there is one
    const int64_t column = int64_t(std::floor(p.x / SAME_CONTROL)), row = int64_t(std::floor(p.y / SAME_CONTROL));
    for (int64_t c = column - 1; c <= column + 1; ++c)
      for (int64_t r = row - 1; r <= row + 1; ++r)
        if (const auto near = m_squares.find({c, r}); near != m_squares.end())
          for (const auto& [other, isOtherControl] : near->second) {
            const double same = isOtherControl && !isControl ? SAME_CONTROL : SAME;
            if (std::hypot(other.x - p.x, other.y - p.y) <= same && !(std::abs(other.z - p.z) > same)) return false;
          }
    m_squares[{column, row}].emplace_back(p, isControl);
    return true;
  }

 private:
  static constexpr double SAME = 0.02, SAME_CONTROL = 0.05;  // the station that measured it may have been off
  std::map<std::pair<int64_t, int64_t>, std::vector<std::pair<PointC, bool>>> m_squares;
};

// Setups without a station, or with one that has no coordinates.
std::unordered_set<uint32_t> FindSetupsOffMap(ODM::DbDatabaseC& job) {
  std::unordered_set<uint32_t> found;
  for (const auto& setup : ODM::DbTPSInstrumentSetupExtentC(job).Select())
    if (setup->GetStationPoint().IsNull() || !TBL::STP::IsOnMap(setup->GetStationPoint()))
      found.insert(setup.GetUniqueId());
  return found;
}
bool IsSeenFrom(const std::unordered_set<uint32_t>& setups, const ODM::DbTechnicalPointRefC& point) {
  if (setups.empty()) return false;
  auto sights = ODM::GetSights(point);
  return sights.First() && setups.contains(sights.GetCurrent()->GetInstrumentSetup().GetUniqueId());
}
}

void TechnicalPointSearcher::SetSearchingTolerances(double plan, double height) {
  m_plan = plan;
  m_height = height;
}

// Each name once, by its highest class and there by its newest position; so the best position comes first, and of
// several names for one mark that of the control point. What free stations have measured to known points counts for
// nothing: each station would rest on the one before, with its errors.
std::optional<std::vector<TechnicalPointSearcher::KnownS>> TechnicalPointSearcher::ReadKnownPoints(
    ODM::DbDatabaseC& job, GUIEx::ProgressI* progress) const {
  using PositionT = SDI::PositionC;
  GUIEx::ProgressManager steps(progress);
  steps.SetMaximum(std::max(1u, ODM::DbTechnicalPointExtentC(job).Count()));
  const CVT::ConverterC converter;
  const auto toGrid = [&converter](SDI::PositionC& position) {
    try {
      if (position.GetNumOfDimensions() >= 2) converter.ToLocalGrid(position);
      return position.GetNumOfDimensions() >= 2;
    } catch (const CVT::ErrorC&) {
      return false;
    }
  };

  std::vector<KnownS> known;
  std::unordered_set<uint32_t> names;
  MarksC marks;
  const auto leftOut = m_withOffMap ? std::unordered_set<uint32_t>() : FindSetupsOffMap(job);
  const unsigned last = m_controlOnly ? PositionT::CCF_Control : PositionT::CCF_Estimated;
  for (unsigned classBit = PositionT::CCF_Control; classBit <= last; classBit <<= 1) {
    ODM::DbTechPointStatusFilterC notDeleted(0, ODM::DbTechnicalPointC::TS_Deleted);
    ODM::DbTechPointCoordinateClassFilterC ofClass(classBit);
    const ODM::DbTechnicalPointFilterListC filter{&notDeleted, &ofClass};
    const ODM::DbTechnicalPointSortCriterionC newestFirst(true, 2);
    for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filter, &newestFirst)) {
      if (!steps.Increment()) return std::nullopt;
      if (point.IsNull() || names.count(point->GetAbstractPoint().GetUniqueId()) || ODM::IsSightOfFreeStation(point) ||
          IsSeenFrom(leftOut, point))
        continue;
      SDI::PositionC position = point->GetPosition();
      if (!toGrid(position)) continue;
      names.insert(point->GetAbstractPoint().GetUniqueId());
      if (marks.Add(ToPoint(position), classBit == PositionT::CCF_Control)) known.push_back({point, position});
    }
  }
  UTLEx::ThisAppC::Log().Write(LOG::Info, " Point count: %u", unsigned(known.size()));
  return known;
}

TechnicalPointSearcher::ResultT TechnicalPointSearcher::Search(
    const std::vector<std::shared_ptr<Reflector>>& reflectors, ODM::DbDatabaseC* job, GUIEx::ProgressI* progress) {
  m_targets.clear();
  m_error.reset();
  if (!QTN_ASSERT(job != nullptr)) return SR_None;
  UTLEx::ThisAppC::Log().Write(LOG::Info, "Searching reflectors in database...");
  try {
    ShowStep(progress, T_ReadingPoints);
    const auto known = ReadKnownPoints(*job, progress);
    if (!known) return SR_Cancelled;

    ShowStep(progress, T_Searching);
    MatchingSearcherC searcher;
    searcher.SetSearchingTolerances(m_plan, m_height);
    for (const auto& reflector : reflectors) searcher.AddSourcePoint(ToPoint(reflector->GetMeasuredPoint()));
    for (const KnownS& point : *known) searcher.AddTargetPoint(ToPoint(point.position));
    if (const ResultT result = searcher.SearchMatches(progress); result != SR_Found) return result;

    m_misfit = searcher.GetMatches().back().error;
    const unsigned others = unsigned(searcher.GetMatches().size()) - 1;  // that agree with each
    UTLEx::ThisAppC::Log().Write(LOG::Info, "Unique matches table");
    UTLEx::ThisAppC::Log().Write(LOG::Info, "No , Error , Src <-> Trg");
    for (const MatchC& match : searcher.GetMatches()) {
      Reflector& reflector = *reflectors[match.source];
      const KnownS& point = (*known)[match.target];
      UTLEx::ThisAppC::Log().Write(LOG::Info, "%u , %.4f , %S <-> %S", others, match.error, reflector.GetName(),
                                   point.point->GetPointId());
      const auto target = ResectionTarget::Create();
      target->SetName(reflector.GetName());
      target->SetObservation(reflector.GetMeasurement(), reflector.GetMeasuredPoint());
      target->SetDbRef(reflector.GetDbRef());
      target->GetImages().AppendAll(reflector.GetImages());
      target->SetTechPointSource(point.point);
      if (!target->TakeKnownPlace()) continue;
      target->SetUsage(reflector.GetUsage());
      target->AdjustUsage(ResectionTarget::PT_All);
      UTLEx::ThisAppC::Log().Write(LOG::Info, "Add Target: %S -> %S", target->GetName(), point.point->GetPointId());
      m_targets.push_back(target);
    }
    return SR_Found;
  } catch (const ODM::DbErrorC& error) {
    UTLEx::ThisAppC::Log().Write(LOG::Error, "Searching reflectors: %d - %.240s", error.GetErrorCode(), error.what());
    m_error = error;
    m_targets.clear();
    return SR_DbError;
  }
}

// ---- bare points

MatchingSearcherC::~MatchingSearcherC() = default;

void MatchingSearcherC::SetSearchingTolerances(double plan, double height) {
  m_plan = plan;
  m_height = height;
}
void MatchingSearcherC::ClearSources() {
  m_sources.clear();
  m_matches.clear();
}
void MatchingSearcherC::ClearTargets() {
  m_targets.clear();
  m_matches.clear();
}

TechnicalPointSearcher::ResultT MatchingSearcherC::Search(bool spatial, GUIEx::ProgressI* progress) {
  GUIEx::ProgressManager steps(progress);
  const size_t round = std::max<size_t>(1, m_targets.size());
  steps.SetMaximum(round);
  size_t done = 0;
  const auto onTarget = [&] {
    if (done++ % round == 0) steps.SetPosition(0);  // a prism that is not among them costs another round
    return steps.Increment();
  };
  const MatchingS matching{m_plan, m_height, spatial, onTarget};
  auto found = matching.Find(m_sources, m_targets);
  m_matches = found ? std::move(*found) : std::vector<MatchC>();
  if (!found) return TechnicalPointSearcher::SR_Cancelled;
  return m_matches.empty() ? TechnicalPointSearcher::SR_None : TechnicalPointSearcher::SR_Found;
}

TechnicalPointSearcher::ResultT MatchingSearcherC::SearchMatches(GUIEx::ProgressI* progress) {
  return Search(false, progress);
}
TechnicalPointSearcher::ResultT MatchingSearcher3DC::SearchMatches(GUIEx::ProgressI* progress) {
  return Search(true, progress);
}
}
