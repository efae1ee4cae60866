#pragma once
#include "app/JobHelper.h"
#include "base/Std.h"
#include "geometry/Cvt.h"
#include "gui/CtrlInput.h"
#include "gui/Layout.h"
#include "gui/SimpleCtrls.h"
#include "map/AppData.h"
#include "map/Calculator.h"
#include "map/Selection.h"

namespace GSV {
class GeospatialViewCtrlC : public GUI::GeospatialViewCtrlC {
 public:
  GeospatialViewCtrlC();
  virtual ~GeospatialViewCtrlC();
  // --- views
  // offers a view; the first offered is shown. Repeating is harmless
  void AddView(GeospatialViewTypeT, bool current = false);
  void RemoveView(GeospatialViewTypeT);
  bool HasView(GeospatialViewTypeT) const;
  // false when not offered
  GeospatialViewTypeT GetViewType() const;
  bool SetViewType(GeospatialViewTypeT);
  // null: no view given, or a view belongs to another set already
  AppDataManagerI* CreateAppDataManager(const AppDataViewSetC&);
  AppDataManagerI* GetViewAppDataManager(int view);  // manager whose set holds the view, else that of view 0
  void ClearAppData();                               // empties every manager
  // --- what of the jobs is shown
  // coordinate system, stored views; shown too unless SetJobs says otherwise
  void SetViewingVolumeJob(const ABL::JobHelperRefC&);
  void SetJobs(const JobVecT&);                 // empty: the viewing-volume job alone. Same job twice counts once
  void SetActiveJobs(const JobVecT&);           // whose objects can be tapped; empty: all shown
  void SetVisibleTypes(const ObjectTypeSetC&);  // job objects only: app data are drawn whatever the set says
  bool IsTypeVisible(ObjectTypeT) const;
  void SetActiveTypes(const ObjectTypeSetC&);  // drawn normally; other visible types are pale and inert
  void ResetTypes();                           // both back to all
  // of the kinds in the list show only these; empty: no point at all
  void SetActiveObjects(const std::vector<UniqueObjectIdT>&);
  void ResetActiveObjects();
  void HideObjects(const std::vector<UniqueObjectIdT>&);
  void ClearHiddenObjects();
  // road and drawing layers; empty: all. Layers of one kind alone leave the other as it is
  void SetVisibleLayers(const std::vector<uint32_t>&);
  const std::vector<uint32_t>& GetVisibleLayers() const;
  // the edges of building models; on at start
  void ShowIfcLines(bool);
  bool AreIfcLinesShown() const;
  bool AreAllXSectionLayersVisible() const;
  void SetAllXSectionLayersVisible(bool);
  void SetPointClasses(unsigned mask);  // 15: all four groups
  void SetUseJobPointFilter(bool);      // on at start; off shows points that the job's filter hides
  void SetReducedDisplay(bool);         // no labels, dots instead of symbols (jobs of 500 points and more)
  // --- viewport
  void ZoomAll();
  void ZoomToJobs(const JobVecT&);
  void ZoomToAppData();
  void CentreAt(const CoordPntC&);
  void SetViewConfiguration(int id);  // key under which view type and viewport are remembered for the run
  float GetHeightScale() const;
  const char* GetGroundLineColour() const;
  void Refresh();  // jobs were changed behind the map's back; repaint
  // WatchPost draws whole cycles between them; nest
  void BeginUpdate();
  void EndUpdate();
  // --- helpers drawn by the host
  void SetTargetDataProvider(std::shared_ptr<class TargetDataProviderC>);
  void SetStationDataProvider(std::shared_ptr<class StationDataProviderC>);
  NavigationViewManagerC* GetNavigationViewManager();  // always there
  class SnapManagerC* GetSnapManager();                // always there
  // one line over the map
  void SetInfoText(const StringC&);
  void ShowInfoText(bool);
  void SetStatusIcon(const StringC& resource);
  void ShowStatusIcon(bool);
  // --- menu, keys, selection
  bool AddContextMenuItem(std::unique_ptr<UTL::CommandI>, const StringC& text, int id, int parent = -1);
  SelectionC* GetSelection();  // never null
  void OnSHF2Pressed();        // next offered view
  // what apps project into before adding
  Ptr<GMP::SpatialReferenceC> GetSpatialReference() const;
  const CVT::CoordSystemDefC& GetCoordSystem() const;
  // --- events
  OBS::SubjectC& GetShownSubject();   // (0, view type): page shown, or another view chosen
  OBS::SubjectC& GetHiddenSubject();  // (0, view type)
  OBS::SubjectC& GetCtrlSubject();    // (1, view) panned or zoomed by the user, (2, view) menu opened
  const class SceneC& GetScene() const;
  // --- input: pixels of the last painted picture, from its top left
  // a long press opens the menu
  void OnTap(int x, int y, bool longPress) override;
  void OnPan(int dx, int dy) override;
  void OnZoom(double factor, int x, int y) override;

  // parent: index of the submenu's entry, -1 for the menu itself
  struct MenuEntryS {
    int id, parent;
    StringC text;
    bool separator;
  };

  // what the user can choose now; empty while no menu is open
  const std::vector<MenuEntryS>& GetOpenMenu() const;
  // runs the command and closes the menu. False: no such entry, a submenu or a separator
  bool ChooseMenuEntry(size_t index);
  void CloseMenu();
  // what lay under the long press that opened the last menu and can be tapped, the nearest first
  const std::vector<ItemT>& GetPressedItems() const;
  void Describe(GUI::CtrlInfoT&) const override;  // choices: the open menu

 protected:
  // NextView, Choose (index of the menu entry), and the input above
  bool OnAction(const GUI::ActionT&) override;
  void OnViewShown(bool) override;

 private:
  friend class MapStateC;
  std::shared_ptr<class MapStateC> m_map;
};
}

namespace GSV {
// Execute(), CanExecute() from UTL::CommandI: one chain of bases, no second CommandI below it
class ContextMenuCommandI : public UTL::CommandI {
 public:
  virtual void SetGsv(GeospatialViewCtrlC*) {}

  virtual void SetTapPosition(const GMP::Point3DC&) {}
};

// a map as a whole page or dialog; 20 apps
class GeospatialViewDialogC : public GUI::DialogC {
 public:
  GeospatialViewDialogC();
  GeospatialViewCtrlC* GetGsvCtrl();  // owned by the dialog, made in the constructor
  SelectionC* GetSelection();         // of that control
  void OnSHF2Pressed() override;

 private:
  GeospatialViewCtrlC* m_ctrl;
};
}

namespace GSV {
// the face of a building model or surface that was tapped in view 2 where nothing selectable lay
class SnapManagerC {
 public:
  // numbers of IfcEngineI::GetSurfacePart
  bool HasCurrent() const;
  const std::vector<uint32_t>& GetCurrentElements() const;
  void Clear();

 private:
  friend class MapStateC;
  std::vector<uint32_t> m_elements;
};
}

namespace GSV {
// false when the view set is refused
struct GeospatialViewCtrlSetupHelperC {
  static bool SetupTemplate4(GeospatialViewCtrlC&, const ABL::JobHelperRefC& viewingVolume, const JobVecT& jobs);
  static bool SetupTemplate8(GeospatialViewCtrlC&, const ABL::JobHelperRefC& viewingVolume, const JobVecT& jobs);
};
}

namespace GSV {
// derived by the road library (CW) and Mining
class TargetDataProviderC {
 public:
  virtual ~TargetDataProviderC();
  // default: position of ABL::SurveyModelC::GetActive(), in the local grid
  virtual bool GetTargetPosition(SDI::PositionC&);
  // default: CalcStationFromTps or ...FromGps by active system
  virtual bool GetStationPosition(SDI::PositionC&);

 protected:
  virtual bool CalcStationFromGps(SDI::PositionC&);
  virtual bool CalcStationFromTps(SDI::PositionC&);
  GeospatialViewTypeT GetViewType() const;             // view being drawn; set by the map before each call
  const MAT::StationParamS& GetStationParams() const;  // frame of that view, for the station computation
  bool GetSensorPosition(SDI::PositionC&) const;       // GNSS: current antenna position

 private:
  friend class MapStateC;
  MAT::StationParamS m_frame{GSV_None, 0, 0, 0, 0};
};

// derived by Mining
class StationDataProviderC {
 public:
  virtual bool GetStationId(StringC&);
  virtual bool GetStationPosition(SDI::PositionC&);
  virtual bool GetInstrumentHeight(float&);
  virtual ~StationDataProviderC();
};
}
