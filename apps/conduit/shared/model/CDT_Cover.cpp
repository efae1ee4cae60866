#include "CDT_Messages.h"
#include "design/Dtm.h"
#include "gui/Progress.h"
#include "job/Filters.h"
#include "model/CDT_Pipe.h"
#include "screens/Marks.h"

namespace CDT {
namespace {
using PositionT = SDI::PositionC;
}

void CoverC::OnJob(int event, int) {
  if (event == 1) Forget();
}

void CoverC::Collect() {
  m_isRead = true;
  m_ground.clear();
  m_onJob.Detach();
  ODM::DbDatabaseC* job = m_model.GetDatabase();
  if (!job) return;
  m_onJob.Attach(job->GetSubject());
  for (const uint32_t id : SelectPoints(m_model, CMI_GROUND_POINT)) {
    PositionT place;
    const PointT ground = job->Get<ODM::DbTechnicalPointC>(id);
    if (ToGrid(ground, place))
      m_ground.push_back({place.GetOrd1(), place.GetOrd2(), ground->GetAbstractPoint().GetUniqueId(), id});
  }
}

PointT CoverC::FindGround(const PositionT& grid, bool isAgain, const PointT& measured) {
  if (!m_isRead) Collect();
  const ConfigModelC& config = m_model.GetConfigModel();
  const uint32_t own = measured.IsValid() ? measured->GetAbstractPoint().GetUniqueId() : 0;
  const auto distance = [&](const GroundS& ground) {
    if (ground.named == own) return std::numeric_limits<double>::infinity();
    return std::hypot(ground.north - grid.GetOrd1(), ground.east - grid.GetOrd2());
  };
  while (!m_ground.empty()) {
    auto found = std::prev(m_ground.end());
    if (found->named == own && found != m_ground.begin()) --found;
    if (config.CoverReference == ConfigModelC::CR_NearestGroundPoint ||
        (isAgain && distance(*found) > config.CoverHzDistanceLimit))
      found = std::ranges::min_element(m_ground, {}, distance);
    const PointT point = m_model.GetDatabase()->Get<ODM::DbTechnicalPointC>(found->point);
    if (point.IsValid() && m_model.mapping.Is(CMI_GROUND_POINT, ATY::ReadItem(point).code))
      return distance(*found) > config.CoverHzDistanceLimit ? PointT() : point;
    m_ground.erase(found);  // a weld that another survey has checked with the code of ground
  }
  return {};
}

PointT CoverC::FindFixed() const {
  ODM::DbDatabaseC* job = m_model.GetDatabase();
  return job ? ODM::KeptPointC(*job, m_model.GetConfigModel().FixedHeightPoint).Get() : PointT();
}

double CoverC::FindTerrain(const PositionT& grid) {
  ABL::JobHelperC job;
  const Ptr<ODM::DbDatabaseC> chosen = job.Open(ABL::JobHelperC::JUT_DtmJob);
  if (chosen != m_terrainJob) {
    const GUI::BusyC busy;
    m_terrainJob = chosen;
    if (!chosen || !RCL::LoadTerrainModel(*chosen, m_terrain)) m_terrain = nullptr;
    ABL::TellOtherSystemOf(chosen.Get());
  }
  double height = 0;
  return m_terrain && m_terrain->GetHeight(grid.GetOrd2(), grid.GetOrd1(), height) == 0 ? height : GMP::NaN();
}

CoverC::CoverS CoverC::Find(const PositionT& grid, bool isAgain, const PointT& measured) {
  const ConfigModelC& config = m_model.GetConfigModel();
  if (!config.ComputeDepthOfCover) return {};
  if (config.CoverReference == ConfigModelC::CR_Dtm) return {FindTerrain(grid), {}};
  const PointT point =
      config.CoverReference == ConfigModelC::CR_FixedPoint ? FindFixed() : FindGround(grid, isAgain, measured);
  PositionT place;
  return {ToGrid(point, place) && HasHeight(place) ? place.GetOrd3() : GMP::NaN(), point};
}

bool CoverC::Ask(const PositionT& grid, bool isAgain) {
  const ConfigModelC& config = m_model.GetConfigModel();
  const CoverS cover = Find(grid, isAgain);
  if (!config.ComputeDepthOfCover || std::isfinite(cover.height)) return true;
  if (config.CoverReference == ConfigModelC::CR_Dtm) return CDT::Ask(8535, M_CDT_NO_TERRAIN);
  if (cover.point.IsValid()) return CDT::Ask(8520, M_CDT_COVER_WITHOUT_HEIGHT, cover.point->GetPointId());
  if (config.CoverReference == ConfigModelC::CR_FixedPoint) return CDT::Ask(8521, M_CDT_NO_FIXED_POINT);
  const bool isLastFar = config.CoverReference == ConfigModelC::CR_LastGroundPoint && !isAgain && !m_ground.empty();
  return CDT::Ask(8521, isLastFar ? M_CDT_LAST_GROUND_FAR : M_CDT_NO_COVER, LengthText(config.CoverHzDistanceLimit));
}

void CoverC::Renew(const PointT& measured) const { Renew(std::vector{ATY::GetItemPoint(measured).GetUniqueId()}); }
void CoverC::RenewAll() {
  std::vector<uint32_t> all = SelectPoints(m_model, CMI_GROUND_POINT);
  all.push_back(FindFixed().GetUniqueId());
  Renew(all);
}

void CoverC::Renew(const std::vector<uint32_t>& grounds) const {
  ODM::DbDatabaseC* const job = m_model.GetDatabase();
  if (!job) return;
  std::set<uint32_t> named;
  for (const uint32_t id : grounds) {
    const PointT ground = job->Get<ODM::DbTechnicalPointC>(id);
    if (ground.IsValid() &&
        !m_model.mapping.IsOneOf({CMI_WELD, CMI_LOOSE_END, CMI_BEND_POINT}, ATY::ReadItem(ground).code))  // once ground
      named.insert(ground->GetAbstractPoint().GetUniqueId());
  }
  ODM::DbApplicationTypeFilterC ofApp{uint32_t(CDT_APP_ID)};
  const ODM::DbApplicationFilterListC filters{&ofApp};
  ABL::WriteToJob(job, [&] {
    for (const auto& run : ODM::DbApplicationExtentC(*job).Select(&filters))
      for (const auto& record : run->GetPointResults().Select()) {
        PointResultS result;
        const PointT point = record->GetTechnicalPoint();
        if (!point.IsValid() || !result.Read(record) || std::isnan(result.coverHeight)) continue;
        // A benchmark that is measured to check it stays as high as it was typed. Beneath the same ground the point's
        // own place may have been corrected.
        PositionT place;
        const bool isCorrected = result.coverPoint.IsValid() &&
                                 named.contains(result.coverPoint->GetAbstractPoint().GetUniqueId()) &&
                                 ToGrid(ODM::GetMeanOrSelf(result.coverPoint), place) && HasHeight(place);
        if (!SetGround(point, isCorrected ? place.GetOrd3() : result.coverHeight)) return false;
      }
    return true;
  });
}

bool CoverC::SetGround(const PointT& weld, double height) const {
  constexpr double rounding = 0.0005;
  PointResultS result;
  PositionT place;
  if (std::isnan(height) || !result.Read(weld) || !ToGrid(weld, place) || !HasHeight(place)) return true;
  const double depth = height - place.GetOrd3();
  if (std::abs(depth - result.depthOfCover) < rounding) return true;
  const ATY::ItemDataS item = ATY::ReadItem(weld);
  const bool isItem = ODM::GetMeanOrSelf(weld) == weld;  // its measurements have the same code
  const auto* shown = isItem ? item.Find(m_model.mapping.GetCodelistName(CMI_WELD_DEPTH_OF_COVER)) : nullptr;
  const bool isTyped = shown && !(std::abs(ATY::GetLength(*shown) - result.depthOfCover) < rounding);
  if (isTyped) return true;
  result.coverHeight = height;
  result.depthOfCover = depth;
  result.Write(weld, {});
  return !shown || m_model.GetJoints().SetLength(weld, depth, CMI_WELD_DEPTH_OF_COVER);
}
}
