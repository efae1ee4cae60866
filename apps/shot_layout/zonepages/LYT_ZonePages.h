#pragma once
#include "gui/TabbedController.h"
#include "gui/TableDialog.h"
#include "map/MapCtrl.h"
#include "model/LYT_Model.h"

namespace LYT {
constexpr const char* ZONE_COLOUR = "lawngreen";

// Answers the item of the map.
int DrawZone(GSV::AppDataManagerI&, const ZoneC&, unsigned flags);
// Of all points only those of the track and its neighbours; without a track nothing changes.
void ShowTracks(GSV::GeospatialViewCtrlC&, ODM::DbDatabaseC* stakeJob, const TracksC&);

// Zones as a list and in a map with the points to stake; the zone that is chosen in one is chosen in the other. F1
// closes it.
class ZoneSelectionControllerC : public GUI::TabbedControllerC {
 public:
  // place: of the point that lies in them, marked in the map; empty: none.
  ZoneSelectionControllerC(const StringC& title, const ShotLayoutModelC&, const ZoneSetC&, std::vector<const ZoneC*>,
                           const GMP::Point3DC& place = {});
  ~ZoneSelectionControllerC() override;
  void OnF1Pressed() override;

 private:
  void OnMapShown(int, int);
  void OnMapSelectionChanged(int id, int type);
  void OnListEvent(int event, int);
  void ShowInfo();
  const ZoneSetC m_set;  // keeps the zones
  class ZonesListCtrlC* m_list = nullptr;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  std::vector<int> m_items;  // of the rows
  bool m_isFitted = false;
  OBS::ObserverC m_onShown{this, &ZoneSelectionControllerC::OnMapShown};
  OBS::ObserverC m_onSelection{this, &ZoneSelectionControllerC::OnMapSelectionChanged};
  OBS::ObserverC m_onList{this, &ZoneSelectionControllerC::OnListEvent};
};
}
