#include "model/LYT_Model.h"

#include "base/SafeFile.h"
#include "geometry/Mat.h"
#include "gtk/GTK_BaseLine.h"
#include "zones/LYT_ZoneSource.h"

namespace LYT {
ShotLayoutModelC::ShotLayoutModelC(ConfigModelC* config) : StoGpsStakeoutModelC(config) {
  m_oMeasJobHelper.Open(ABL::JobHelperC::JUT_MeasJob);
}
ConfigModelC* ShotLayoutModelC::GetConfigModel() {
  return dynamic_cast<ConfigModelC*>(StoGpsStakeoutModelC::GetConfigModel());
}

bool ShotLayoutModelC::OpenStakeJob() {
  if (ODM::DbDatabaseC* control = ABL::ControlDataC::Instance()->GetControlJob())
    return m_oStakeJobHelper.AttachDatabase(control);
  return m_oStakeJobHelper.Open(ABL::JobHelperC::JUT_DataJob);
}

std::vector<ODM::DbDatabaseC*> ShotLayoutModelC::GetTrackJobs() const {
  std::vector<ODM::DbDatabaseC*> jobs = ABL::ControlDataC::Instance()->GetJobs();
  if (jobs.empty() && m_oStakeJobHelper.IsOpen()) jobs.push_back(m_oStakeJobHelper.GetDatabase());
  return jobs;
}

std::optional<WindowS> ShotLayoutModelC::GetStakePointsWindow() const {
  ODM::DbDatabaseC* job = m_oStakeJobHelper.GetDatabase();
  SDI::CoordinatePointC low, high;
  if (!job || !job->GetJob()->GetMeasSettings()->GetExtent(low, high)) return {};
  return WindowS{{low.GetOrd2(), high.GetOrd2()}, {low.GetOrd1(), high.GetOrd1()}};
}

bool ShotLayoutModelC::IsTracking() const { return !m_tracks.IsEmpty(); }

bool ShotLayoutModelC::FollowZoneJob() {
  if (!m_bZonesInUse || !m_zoneJob) return false;
  const auto path = m_strZoneCache.ToPath();
  const auto before = BSS::ReadFile(path);
  ZoneSourceS source;
  CacheKeyS key;
  return ReadJobAreas(m_zoneJob->first, m_zoneJob->second, source) == ZR_Ok && MakeCacheKey(source, key) == ZR_Ok &&
         WriteCache(source, key, [](int) {}) == ZR_Ok && BSS::ReadFile(path) != before;
}

bool ShotLayoutModelC::LoadControlZones() {
  if (!m_bZonesInUse || !GetConfigModel()->m_bControlTest) return m_controlZones = {}, true;
  WindowS window = WindowS::All();
  if (IsTracking()) {
    GMP::ExtentC extent;
    for (const TrackPointS& point : m_tracks.GetCurrent().points) extent.Add(point.place);
    window = {{extent.GetMin().GetX(), extent.GetMax().GetX()}, {extent.GetMin().GetY(), extent.GetMax().GetY()}};
  }
  return m_controlZones.Load(m_strZoneCache, window, false);
}

void ShotLayoutModelC::CalcOffsetResults(const SDI::PositionC* measured) {
  m_along = m_across = m_offset = m_slope = {};
  if (!measured) return;
  const SDI::PositionC& design = GetStakePos();
  GTK::BaseLineC line;
  double along = 0, across = 0;
  if (design.GetNumOfDimensions() >= 2 && line.Create(GMP::ToPoint(design), m_dTrackAzimuth) &&
      line.Project(GMP::ToPoint(*measured), along, across))
    m_along = along, m_across = across, m_offset = std::hypot(along, across);
  double azimuth = 0, zenith = 0, slope = 0, plan = 0, height = 0;
  if (m_slopeTarget && MAT::Inverse(azimuth, zenith, slope, plan, height, *measured, *m_slopeTarget, MAT::DK_Ground) ==
                           MAT::MAT_3DSolution)
    m_slope = slope;
}
}
