#pragma once
#include "app/JobHelper.h"
#include "config/LYT_ConfigModel.h"
#include "stakeout/Model.h"
#include "tracks/LYT_Tracks.h"
#include "zones/LYT_Zones.h"

namespace LYT {
constexpr int MAX_ANNOTATION = 23;  // characters

using ZoneJobT = std::pair<ODM::DbDatabaseInfoC, ABL::AppSystemInfoC::eDevicesT>;

class ShotLayoutModelC : public STO::GPS::StoGpsStakeoutModelC {
 public:
  explicit ShotLayoutModelC(ConfigModelC*);
  ConfigModelC* GetConfigModel();

  ABL::JobHelperC m_oMeasJobHelper, m_oStakeJobHelper;
  bool OpenStakeJob();
  std::vector<ODM::DbDatabaseC*> GetTrackJobs() const;  // in which tracks are looked for
  std::optional<WindowS> GetStakePointsWindow() const;  // none: there are no points

  // ---- Zones

  bool m_bZonesInUse = true;           // false: the user went on without zones
  StringC m_strZoneCache;              // where they are kept
  std::optional<ZoneJobT> m_zoneJob;   // whose areas they are
  bool FollowZoneJob();                // true: they are others now. As long as it cannot be read the former ones hold
  ZoneSetC m_controlZones;             // around the track
  ZoneSetC m_navigationZones;          // around the position
  bool m_bZoneCheckSuspended = false;  // no warnings while zones are looked at
  bool LoadControlZones();             // false: they can't be read, and the former ones hold
  bool IsTracking() const;             // stakes along a track

  // ---- Tracks and what is measured beside them

  TracksC m_tracks;
  StringC m_strNearestPointId;
  uint16_t m_usLineWidthCount = 0;  // points with a line width since the last reminder, that one counted
  GMP::Point3DC m_lineWidthPlace;   // of that reminder
  double m_dTrackAzimuth = 0;
  double m_correctedAzimuth = GMP::NaN();                  // while the track has it, the correction is in it
  ABL::DoubleValueC m_along, m_across, m_offset, m_slope;  // from the design point, along the track
  std::optional<SDI::PositionC> m_slopeTarget;             // in the grid
  void CalcOffsetResults(const SDI::PositionC* measured);
};
}
