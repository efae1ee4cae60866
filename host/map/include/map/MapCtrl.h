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
enum PointGroupT { PG_Control = 1, PG_Measured = 2, PG_Computed = 4 /* and averaged */, PG_Other = 8, PG_All = 15 };

// A map of jobs and of what an app draws, in one or several views. It reads the jobs by itself and closes its
// transaction before it notifies anybody or runs a command.
//
// To set one up: AddView for each view, CreateAppDataManager, jobs, kinds, selection, menu. The order is free;
// GeospatialViewCtrlSetupHelperC does the usual steps.
class GeospatialViewCtrlC : public GUI::GeospatialViewCtrlC {
 public:
  GeospatialViewCtrlC();
  virtual ~GeospatialViewCtrlC();

  // ---- Views

  void AddView(GeospatialViewTypeT, bool current = false);  // offers it; the first one is shown. Repeating is harmless
  bool HasView(GeospatialViewTypeT) const;
  GeospatialViewTypeT GetViewType() const;
  bool SetViewType(GeospatialViewTypeT);  // false: not offered
  void OnSHF2Pressed();                   // the next one that is offered

  // ---- What apps draw

  // Null: no view is given, or one belongs to another manager already.
  AppDataManagerI* CreateAppDataManager(const AppDataViewSetC&);
  // The manager of a GeospatialViewTypeT. Without any it is made for plan, navigation, 3-D and camera. A section or the
  // bull's eye without one of its own: null; another view: that of the plan.
  AppDataManagerI* GetViewAppDataManager(int view);
  // In which apps project before they add.
  Ptr<GMP::SpatialReferenceC> GetSpatialReference() const;
  const CVT::CoordSystemDefC& GetCoordSystem() const;

  // ---- What of the jobs is shown

  void SetViewingVolumeJob(const ABL::JobHelperRefC&);  // gives the coordinate system, and takes what is copied
  ODM::DbDatabaseC* GetViewingVolumeJob() const;        // without one: the measuring job
  void SetJobs(const JobVecT&);                         // empty: the job above alone. The same job twice counts once
  // Kinds of job objects. App data are drawn whatever the sets say.
  void SetVisibleTypes(const ObjectTypeSetC&);
  bool IsTypeVisible(ObjectTypeT) const;
  void SetActiveTypes(const ObjectTypeSetC&);  // the other visible ones are pale and inert
  void ResetTypes();                           // both back to all
  // Of the kinds in the list only these, whatever the job's filter hides; empty: no point at all.
  void SetActiveObjects(const std::vector<UniqueObjectIdT>&);
  void ResetActiveObjects();
  void HideObjects(const std::vector<UniqueObjectIdT>&);
  void ClearHiddenObjects();
  // Of roads; empty: all
  void SetVisibleLayers(const std::vector<uint32_t>&);
  const std::vector<uint32_t>& GetVisibleLayers() const;
  void SetAllXSectionLayersVisible(bool);
  bool AreAllXSectionLayersVisible() const;
  void ShowIfcLines(bool);  // the edges of building models; on at start
  bool AreIfcLinesShown() const;
  void SetPointClasses(unsigned mask);  // PointGroupT
  void SetUseJobPointFilter(bool);      // on at start; off shows points that the job's filter hides
  void SetReducedDisplay(bool);         // jobs of 500 points and more: dots, but for the newest and the picked one
  void Refresh();                       // the jobs were changed behind the map's back

  // ---- The picture

  void ZoomAll();
  void ZoomToJobs(const JobVecT&);
  void ZoomToAppData();
  void CentreAt(const CoordPntC&);
  void SetViewConfiguration(int id);  // under this key view and place are remembered until the program ends
  float GetHeightScale() const;
  const char* GetGroundLineColour() const;
  void SetInfoText(const StringC&);  // one line over the map
  void ShowInfoText(bool);
  void SetStatusIcon(const StringC& resource);
  void ShowStatusIcon(bool);
  // Many changes between these two repaint once. They nest.
  void BeginUpdate();
  void EndUpdate();

  // ---- Station, target and guidance, which the map draws by itself

  void SetTargetDataProvider(std::shared_ptr<class TargetDataProviderC>);
  void SetStationDataProvider(std::shared_ptr<class StationDataProviderC>);
  NavigationViewManagerC* GetNavigationViewManager();  // never null
  class SnapManagerC* GetSnapManager();                // never null

  // ---- Selection and menu

  SelectionC* GetSelection();  // never null
  // Without a command: a submenu, or without a text too a separator. parent: the id of a submenu, -1 for the menu
  // itself. False: no such submenu. A command that can't run when the menu opens is left out.
  bool AddContextMenuItem(std::unique_ptr<UTL::CommandI>, const StringC& text, int id, int parent = -1);

  struct MenuEntryS {
    int id;
    int parent;  // index of the submenu's entry, -1 for the menu itself
    StringC text;
    bool separator;
    UTL::CommandI* command = nullptr;  // of a submenu and a separator: null
  };

  const std::vector<MenuEntryS>& GetOpenMenu() const;  // what the user can choose now; empty while no menu is open
  // Runs the command and closes the menu. False: no such entry, a submenu or a separator.
  bool ChooseMenuEntry(size_t index);
  void CloseMenu();
  // What lay under the long press that opened the last menu and can be tapped, the nearest first.
  const std::vector<ItemT>& GetPressedItems() const;

  // ---- Events

  OBS::SubjectC& GetShownSubject();   // (0, view): the page is shown, or the user changed the view
  OBS::SubjectC& GetHiddenSubject();  // (0, view)
  const class SceneC& GetScene() const;

  // ---- Input, in pixels of the last painted picture from its top left

  void OnTap(int x, int y, bool longPress) override;  // a long press opens the menu
  void OnPan(int dx, int dy) override;
  void OnZoom(double factor, int x, int y) override;
  void Describe(GUI::CtrlInfoT&) const override;  // choices: the open menu

 protected:
  // NextView, Choose (index of the menu entry), and the input above
  bool OnAction(const GUI::ActionT&) override;
  void OnViewShown(bool) override;

 private:
  friend class MapStateC;
  std::shared_ptr<class MapStateC> m_map;
};

// A command of a map's menu that wants to know where the user pressed. ABL::TapMapCommandC is a base for those of apps.
class ContextMenuCommandI : public UTL::CommandI {
 public:
  virtual void SetGsv(GeospatialViewCtrlC*) {}

  virtual void SetTapPosition(const GMP::Point3DC&) {}  // before CanExecute
};

// A map as a whole page or dialog.
class GeospatialViewDialogC : public GUI::DialogC {
 public:
  GeospatialViewDialogC();
  GeospatialViewCtrlC* GetGsvCtrl();  // owned by the dialog, made in the constructor
  SelectionC* GetSelection();         // of that control
  void OnSHF2Pressed() override;

 private:
  GeospatialViewCtrlC* m_ctrl;
};

// The face of a building model or surface that was tapped in the 3-D view where nothing selectable lay.
class SnapManagerC {
 public:
  bool HasCurrent() const;
  const std::vector<uint32_t>& GetCurrentElements() const;  // numbers of IfcEngineI::GetSurfacePart
  void Clear();

 private:
  friend class MapStateC;
  std::vector<uint32_t> m_elements;
};

// The usual maps: plan and 3-D view, their data manager, the jobs, and what can be picked. A null job is the measuring
// job. False: one of the views has a data manager already.
struct GeospatialViewCtrlSetupHelperC {
  // To choose one object: a line, an area or a line of a road. Who wants points says so with SetSelectableTypes.
  static bool SetupTemplate4(GeospatialViewCtrlC&, const ABL::JobHelperRefC& viewingVolume, const JobVecT& jobs);
  // To survey: station and target are drawn, several objects of all kinds can be picked, and there is the camera's view
  // on an instrument that has one.
  static bool SetupTemplate8(GeospatialViewCtrlC&, const ABL::JobHelperRefC& viewingVolume, const JobVecT& jobs);
};

// Where target and station are. An app derives to draw others than those of the active measurement. False: none.
class TargetDataProviderC {
 public:
  virtual ~TargetDataProviderC();
  virtual bool GetTargetPosition(SDI::PositionC&);  // base: the active survey model's, in the local grid
  // In a section's frame. Base: of the active measuring system.
  virtual bool GetStationPosition(SDI::PositionC&);

 protected:
  virtual bool CalcStationFromGps(SDI::PositionC&);
  virtual bool CalcStationFromTps(SDI::PositionC&);
  GeospatialViewTypeT GetViewType() const;        // that is being drawn
  bool GetSensorPosition(SDI::PositionC&) const;  // of the antenna

 private:
  friend class MapStateC;
  MAT::StationParamS m_frame{GSV_None, 0, 0, 0, 0};
};

// The station in plan and 3-D views. False: none.
class StationDataProviderC {
 public:
  virtual ~StationDataProviderC();
  virtual bool GetStationId(StringC&);
  virtual bool GetStationPosition(SDI::PositionC&);
  virtual bool GetInstrumentHeight(float&);
};
}
