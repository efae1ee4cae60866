#include "zonepages/LYT_ZonePages.h"

#include "LYT_Texts.h"
#include "gtk/GTK_RowDataListIterator.h"
#include "gui/TabbedDialog.h"

namespace LYT {
namespace {
struct ZoneRowDataC : GTK::RowDataC {
  explicit ZoneRowDataC(const ZoneC* z) : zone(z) {}
  const ZoneC* zone;
};

class ZonesListIteratorC : public GTK::RowDataListIteratorC {
 public:
  explicit ZonesListIteratorC(std::vector<const ZoneC*> zones) : m_zones(std::move(zones)) { Refresh(true); }
  const ZoneC* GetZone() const {
    const auto* row = dynamic_cast<const ZoneRowDataC*>(GetRowData());
    return row ? row->zone : nullptr;
  }

 protected:
  void Fill() override {
    for (const ZoneC* zone : m_zones) m_vecRowData.push_back(std::make_shared<ZoneRowDataC>(zone));
  }
  StringC GetRowStr(const GTK::RowDataC& row) const override {
    return dynamic_cast<const ZoneRowDataC&>(row).zone->name;
  }

 private:
  const std::vector<const ZoneC*> m_zones;
};

TextTokenT GetKindText(ZoneKindT kind) {
  switch (kind) {
    case ZK_Circle:
      return V_LYT_CIRCLE;
    case ZK_Rectangle:
      return V_LYT_RECTANGLE;
    case ZK_InnerPolygon:
      return V_LYT_INNER_POLYGON;
    default:
      return V_LYT_POLYGON;
  }
}
}

class ZonesListCtrlC : public GUI::ListDynCtrlC {
 public:
  explicit ZonesListCtrlC(std::vector<const ZoneC*> zones) : m_zones(std::move(zones)) {
    AddCol(Text(C_LYT_ZONE), 0);
    AddCol(Text(C_LYT_KIND), 1);
    AddCol(Text(C_LYT_DESCRIPTION), 2);
    AddColSelection(0, 1, 2);
    AttachIterator(&m_zones);
  }
  GUI::ListIteratorC* GetIterator() override { return &m_zones; }
  void InitIterator(GUI::ListIteratorC*) override {}  // the same row stays the current one
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    const ZoneC* zone = m_zones.GetZone();
    return zone && row->SetItemText(0, zone->name) && row->SetItemText(1, Text(GetKindText(zone->kind))) &&
           row->SetItemText(2, zone->description);
  }
  ZonesListIteratorC& GetZones() { return m_zones; }

 private:
  ZonesListIteratorC m_zones;
};

int DrawZone(GSV::AppDataManagerI& drawing, const ZoneC& zone, unsigned flags) {
  const bool isTested = zone.kind != ZK_InnerPolygon;
  return drawing.AddGeometry(zone.outline, GSV::LS_Solid, isTested ? ZONE_COLOUR : "yellow", {},
                             flags | (isTested ? GSV::ADF_Selectable : GSV::ADF_None));
}

void ShowTracks(GSV::GeospatialViewCtrlC& map, ODM::DbDatabaseC* stakeJob, const TracksC& tracks) {
  if (tracks.IsEmpty()) return;
  std::vector<GSV::UniqueObjectIdT> shown;
  for (const TrackC* track : {&tracks.GetPrevious(), &tracks.GetCurrent(), &tracks.GetNext()})
    for (const TrackPointS& point : track->points) shown.push_back({stakeJob, GSV::OT_Point, point.id});
  map.SetActiveObjects(shown);
}

ZoneSelectionControllerC::ZoneSelectionControllerC(const StringC& title, const ShotLayoutModelC& model,
                                                   const ZoneSetC& set, std::vector<const ZoneC*> zones,
                                                   const GMP::Point3DC& place)
    : m_set(set) {
  SetTitle(title);
  auto page = std::make_unique<GUI::TableDialogC>();
  m_list = page->SetTable(std::make_unique<ZonesListCtrlC>(zones));
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_LYT_ZONES));
  m_onList.Attach(m_list->GetSubject());

  m_map = GetTabbedDialog()->SetMapCtrl(std::make_unique<GSV::GeospatialViewCtrlC>());
  m_map->AddView(GSV::GSV_Plan);
  m_map->CreateAppDataManager({{GSV::GSV_Plan, false, false, true}});
  m_map->SetViewingVolumeJob(ABL::JobHelperRefC());
  ODM::DbDatabaseC* stakeJob = model.m_oStakeJobHelper.GetDatabase();
  m_map->SetJobs({stakeJob});
  ShowTracks(*m_map, stakeJob, model.m_tracks);
  m_map->GetSelection()->SetMultiSelectionMode(false);
  m_map->GetSelection()->SetSelectableTypes({GSV::OT_AppData});
  m_onShown.Attach(m_map->GetShownSubject());
  m_onSelection.Attach(m_map->GetSelection()->GetSubject());
  GSV::AppDataManagerI& drawing = *m_map->GetViewAppDataManager(GSV::GSV_Plan);
  drawing.BeginUpdate();
  for (const ZoneC* zone : zones) m_items.push_back(DrawZone(drawing, *zone, GSV::ADF_None));
  if (place.HasPlan()) drawing.AddPoint(place, GSV::SYM_StakeTarget, {}, GSV::ADF_OnTop);
  drawing.EndUpdate();
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
ZoneSelectionControllerC::~ZoneSelectionControllerC() = default;

void ZoneSelectionControllerC::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }
void ZoneSelectionControllerC::OnListEvent(int event, int) {
  if (event == GUI::CE_RowConfirmed) OnF1Pressed();
}

void ZoneSelectionControllerC::OnMapShown(int, int) {
  const size_t row = m_list->GetZones().GetSelectedId();
  m_map->GetSelection()->Clear(true);
  if (row < m_items.size()) m_map->GetSelection()->SelectAppData(m_items[row]);
  ShowInfo();
  if (!std::exchange(m_isFitted, true)) m_map->ZoomToAppData();
}
void ZoneSelectionControllerC::OnMapSelectionChanged(int id, int) {
  const auto item = std::find(m_items.begin(), m_items.end(), id);
  if (item == m_items.end()) return;
  m_list->GetZones().SetSelectedId(size_t(item - m_items.begin()));
  m_list->Refresh(false);
  ShowInfo();
}
void ZoneSelectionControllerC::ShowInfo() {
  const ZoneC* zone = m_list->GetZones().GetZone();
  if (zone) m_map->SetInfoText(zone->GetDisplayName());
  m_map->ShowInfoText(zone);
}
}
