#pragma once
#include "AppData.h"
#include "Filter.h"
#include "Menu.h"
#include "View.h"
#include "base/Clock.h"
#include "map/MapCtrl.h"

namespace GSV {
// Everything behind one map control. The control translates calls and input, the painter reads.
class MapStateC {
 public:
  explicit MapStateC(GeospatialViewCtrlC&);
  static MapStateC& Of(const GeospatialViewCtrlC& control) { return *control.m_map; }

  // --- changes: repaint once, after the outermost bracket
  void Changed();
  void ItemsChanged() { ++m_itemChanges, Changed(); }  // what the app draws, or where
  void BeginUpdate();
  void EndUpdate();
  void FollowPositions(bool);  // of the active measurement, while the map shows

  // --- content
  using ItemFn = std::function<void(const DrawItemS&)>;
  using WantedFn = std::function<bool(const CoordPntC&, SymbolT)>;
  using PointFn = std::function<void(const CoordPntC&)>;
  using PointsFn = std::function<void(const PointFn&)>;
  int TakeItemId() { return m_nextItemId++; }
  const AppDataManagerC* FindManager(GeospatialViewTypeT) const;  // whose set holds the view
  const DrawItemS* FindAppItem(int id) const;
  bool IsKnown(const ItemT&) const;
  bool IsVisible(const ItemT&) const;
  void ForgetAppItem(int id);  // out of the selection
  void UpdateJobs();           // after `jobs`, `volumeJob` or `coordSystem` changed
  void TakeMeasJob();          // another one or another coordinate system may have been chosen above the map
  std::vector<JobIndexC*> GetJobs() const;
  std::vector<CoordPntC> GetLineOf(const UniqueObjectIdT&, double sagitta) const;  // of a shown job
  // Items of a view in drawing order. `wanted` may refuse a point of a job before it is made an item.
  void Visit(const ViewC&, const WantedFn& wanted, const ItemFn&) const;

  // --- views
  struct ViewStateS {
    ViewportS port{0, 0, 0.25, 0, std::numbers::pi / 4};
    double ground = 0, zoom = 1;
    double span = 0;  // metres from the middle to the edge of the guidance circle
    // Fitted, it is fitted again to another size, and to what is added. One that was moved stays as it is.
    enum { NotFitted, Fitted, Moved } fit = NotFitted;
    bool onlyItems = false;  // it was fitted to the items of the app alone
    bool isSite = false;     // it was fitted to more than one place
    int jobChanges = 0;      // when it was looked at last whether it shows the jobs
    int itemChanges = 0;     // when it showed the app's items last; 0: nobody has looked since it was fitted
  };
  ViewStateS& GetViewState(GeospatialViewTypeT);  // fitted to its content when nothing else was set
  ViewC GetView(GeospatialViewTypeT);
  // No points: 100 m around the station, or else the target.
  void Fit(GeospatialViewTypeT, const PointsFn&, bool onlyItems = false, bool withTarget = false);
  void FitToContent(GeospatialViewTypeT, bool onlyItems, bool withTarget = false);
  void AddJobExtent(const std::vector<JobIndexC*>&, const PointFn&) const;
  void AddAppExtent(GeospatialViewTypeT, const PointFn&, double sagitta = 0.1) const;  // in sections with the prism
  void Resize(int width, int height);
  // byHost: who listens to the shown notice hears of it, as of the user's choice. False: the view isn't offered
  bool Choose(GeospatialViewTypeT, bool byHost);
  void UpdateNavigation();  // the calculator has news: bull's eye, repaint
  void Remember() const;
  void Recall();

  // --- objects drawn by the host
  struct TrackedS {
    std::optional<CoordPntC> station, target;
    StringC stationId;
  };
  TrackedS GetTracked(GeospatialViewTypeT, bool alwaysStation = false) const;  // what the view shows of them

  // --- picking
  bool CanHit(const ItemT&, PixelS);  // some tap there reaches it
  void Tap(PixelS);
  void OpenMenu(PixelS);
  struct ElementS {
    int item = 0, index = -1;
  };
  ElementS tapped;             // of an item with many elements, by the last tap that hit anything
  std::vector<ItemT> pressed;  // under the long press that opened the menu, what a tap prefers first

  GeospatialViewCtrlC& ctrl;
  SceneC scene;
  SelectionC selection;
  NavigationViewManagerC navigation;
  SnapManagerC snap;
  std::vector<std::unique_ptr<AppDataManagerC>> managers;

  std::vector<GeospatialViewTypeT> offered;
  GeospatialViewTypeT view = GSV_None;
  bool shown = false;
  int configuration = -1;
  int width = 800, height = 480;

  Ptr<ODM::DbDatabaseC> volumeJob;
  JobVecT jobs;
  bool followsMeasJob = false;  // shows that job alone
  CVT::CoordSystemDefC coordSystem;
  FilterS filter;
  ObjectTypeSetC activeTypes = ObjectTypeSetC::All();
  bool allSectionLayers = true, reduced = false, showIfcLines = true;

  std::shared_ptr<TargetDataProviderC> targetProvider;
  std::shared_ptr<StationDataProviderC> stationProvider;
  StringC infoText, statusIcon;
  bool infoShown = false, iconShown = false;

  MenuC menu;

  OBS::SubjectC shownSubject, hiddenSubject;

 private:
  void VisitModels(const ItemFn&) const;
  void VisitDrawings(const ViewC&, const ItemFn&) const;
  void VisitLines(JobIndexC&, const ViewC&, const ItemFn&) const;
  void VisitPoints(JobIndexC&, const ViewC&, const WantedFn&, const ItemFn&) const;
  void Prepare(DrawItemS&, const ItemT&) const;                  // which object it is, chosen or pale
  ViewC MakeView(GeospatialViewTypeT, const ViewStateS&) const;  // without the camera
  std::optional<CameraS> GetCamera() const;
  // What the app draws and, after they changed, what the jobs hold is clear of the edges. In sections and beside a
  // single place the prism is, too, and all is not much smaller than it could be.
  bool ShowsContent(GeospatialViewTypeT, ViewStateS&) const;
  std::optional<CoordPntC> FindUser(GeospatialViewTypeT) const;        // at the instrument, or with the rover
  double GetLeastScale(GeospatialViewTypeT, const ViewStateS&) const;  // metres per pixel of what is fitted
  void FrameNavigation(GeospatialViewTypeT, ViewStateS&);
  struct HitS {
    ItemT item;
    int group;
    double depth, distance;
  };
  std::vector<HitS> FindAllHits(PixelS);   // what a tap prefers first
  std::vector<ItemT> FindHits(PixelS);     // of the nearest group, what lies together with the nearest
  std::vector<uint32_t> FindFace(PixelS);  // of a building model
  void RepaintSoon();                      // at once, then what comes within a tenth of a second together

  int m_nextItemId = 1, m_updateDepth = 0, m_jobChanges = 0, m_itemChanges = 1;
  bool m_changedInside = false, m_repaintWaits = false, m_closeUp = false;
  std::map<GeospatialViewTypeT, ViewStateS> m_views;
  std::vector<std::unique_ptr<JobIndexC>> m_indexes;
  std::vector<ODM::DbDatabaseInfoC> m_recalledFor;  // the jobs at the last show
  ItemT m_lastHit;                                  // by the last tap, for the next tap at the same place
  PixelS m_lastTap{-1000, -1000};
  BSS::TimerC m_repaint;
  OBS::ObserverC m_modelObserver, m_timerObserver, m_turnObserver;
};
}
