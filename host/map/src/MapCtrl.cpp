#include "map/MapCtrl.h"

#include "MapState.h"
#include "app/AppSystemInfo.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "job/CoordSystem.h"

namespace GSV {
GeospatialViewCtrlC::GeospatialViewCtrlC() : m_map(std::make_shared<MapStateC>(*this)) {}
GeospatialViewCtrlC::~GeospatialViewCtrlC() { m_map->Remember(); }

// --- views

void GeospatialViewCtrlC::AddView(GeospatialViewTypeT view, bool current) {
  if (view == GSV_None) return;
  if (!HasView(view)) m_map->offered.push_back(view);
  if (current || m_map->view == GSV_None) m_map->Choose(view, false);
}
bool GeospatialViewCtrlC::HasView(GeospatialViewTypeT view) const {
  return std::ranges::find(m_map->offered, view) != m_map->offered.end();
}
GeospatialViewTypeT GeospatialViewCtrlC::GetViewType() const { return m_map->view; }
bool GeospatialViewCtrlC::SetViewType(GeospatialViewTypeT view) { return m_map->Choose(view, false); }

AppDataManagerI* GeospatialViewCtrlC::CreateAppDataManager(const AppDataViewSetC& views) {
  const std::vector<ViewParamC>& wanted = views.GetViews();
  const auto taken = [&](const ViewParamC& v) { return m_map->FindManager(v.eView) != nullptr; };
  if (wanted.empty() || std::ranges::any_of(wanted, taken)) return nullptr;
  return m_map->managers.emplace_back(std::make_unique<AppDataManagerC>(*m_map, wanted)).get();
}
AppDataManagerI* GeospatialViewCtrlC::GetViewAppDataManager(int view) {
  if (m_map->managers.empty()) {
    if (view < GSV_Plan || view > GSV_Camera) return nullptr;
    return CreateAppDataManager({{GSV_Plan}, {GSV_Navigation}, {GSV_Orbital}, {GSV_Camera}});
  }
  const bool ownOnly = view == GSV_CrossSection || view == GSV_Profile || view == GSV_BullsEye;
  const AppDataManagerC* found = m_map->FindManager(static_cast<GeospatialViewTypeT>(view));
  if (!found && !ownOnly) found = m_map->FindManager(GSV_Plan);
  return const_cast<AppDataManagerC*>(found);
}

// --- what of the jobs is shown

void GeospatialViewCtrlC::SetViewingVolumeJob(const ABL::JobHelperRefC& job) {
  m_map->volumeJob = job.GetDatabase();
  m_map->coordSystem = {};
  if (m_map->volumeJob && m_map->volumeJob->IsOpen()) m_map->coordSystem = ODM::ReadCoordSystem(*m_map->volumeJob);
  m_map->UpdateJobs();
}
ODM::DbDatabaseC* GeospatialViewCtrlC::GetViewingVolumeJob() const {
  return m_map->volumeJob ? m_map->volumeJob.Get() : ABL::GetMeasJob();
}
void GeospatialViewCtrlC::SetJobs(const JobVecT& jobs) {
  m_map->jobs = jobs;
  m_map->followsMeasJob = false;
  m_map->UpdateJobs();
}
void GeospatialViewCtrlC::SetVisibleTypes(const ObjectTypeSetC& types) {
  m_map->filter.kinds = types, m_map->Changed();
}
bool GeospatialViewCtrlC::IsTypeVisible(ObjectTypeT type) const {
  return type == OT_AppData || m_map->filter.kinds.Contains(type);
}
void GeospatialViewCtrlC::SetActiveTypes(const ObjectTypeSetC& types) { m_map->activeTypes = types, m_map->Changed(); }
void GeospatialViewCtrlC::ResetTypes() {
  m_map->filter.kinds = m_map->activeTypes = ObjectTypeSetC::All();
  m_map->Changed();
}
void GeospatialViewCtrlC::SetActiveObjects(const std::vector<UniqueObjectIdT>& objects) {
  m_map->filter.only.clear();
  if (objects.empty()) m_map->filter.only[OT_Point];
  for (const UniqueObjectIdT& object : objects) m_map->filter.only[object.eType].insert(ItemT(object));
  m_map->Changed();
}
void GeospatialViewCtrlC::ResetActiveObjects() { m_map->filter.only.clear(), m_map->Changed(); }
void GeospatialViewCtrlC::HideObjects(const std::vector<UniqueObjectIdT>& objects) {
  for (const UniqueObjectIdT& object : objects) m_map->filter.hidden.insert(ItemT(object));
  m_map->Changed();
}
void GeospatialViewCtrlC::ClearHiddenObjects() { m_map->filter.hidden.clear(), m_map->Changed(); }
void GeospatialViewCtrlC::SetVisibleLayers(const std::vector<uint32_t>& layers) {
  m_map->filter.layers = layers, m_map->Changed();
}
const std::vector<uint32_t>& GeospatialViewCtrlC::GetVisibleLayers() const { return m_map->filter.layers; }
void GeospatialViewCtrlC::ShowIfcLines(bool show) { m_map->showIfcLines = show, m_map->Changed(); }
bool GeospatialViewCtrlC::AreIfcLinesShown() const { return m_map->showIfcLines; }
bool GeospatialViewCtrlC::AreAllXSectionLayersVisible() const { return m_map->allSectionLayers; }
void GeospatialViewCtrlC::SetAllXSectionLayersVisible(bool all) { m_map->allSectionLayers = all, m_map->Changed(); }
void GeospatialViewCtrlC::SetPointClasses(unsigned mask) { m_map->filter.pointClasses = mask, m_map->Changed(); }
void GeospatialViewCtrlC::SetUseJobPointFilter(bool on) { m_map->filter.usesJobFilter = on, m_map->Changed(); }
void GeospatialViewCtrlC::SetReducedDisplay(bool on) { m_map->reduced = on, m_map->Changed(); }

// --- viewport

void GeospatialViewCtrlC::ZoomAll() { m_map->FitToContent(m_map->view, false, true), m_map->Changed(); }
void GeospatialViewCtrlC::ZoomToJobs(const JobVecT& jobs) {
  std::vector<JobIndexC*> wanted = m_map->GetJobs();
  std::erase_if(wanted, [&](JobIndexC* job) { return std::ranges::find(jobs, job->GetDatabase()) == jobs.end(); });
  m_map->Fit(m_map->view, [&](const MapStateC::PointFn& add) { m_map->AddJobExtent(wanted, add); });
  m_map->Changed();
}
void GeospatialViewCtrlC::ZoomToAppData() { m_map->FitToContent(m_map->view, true), m_map->Changed(); }
void GeospatialViewCtrlC::CentreAt(const CoordPntC& place) {
  MapStateC::ViewStateS& state = m_map->GetViewState(m_map->view);
  const double up = ViewC::GetUp(m_map->view, place);
  if (std::isnan(up) || std::isnan(place.GetEasting())) return;
  state.port.northing = up, state.port.easting = place.GetEasting();
  state.fit = MapStateC::ViewStateS::Moved;
  m_map->Changed();
}
void GeospatialViewCtrlC::SetViewConfiguration(int id) {
  m_map->Remember();
  m_map->configuration = id;
  if (m_map->shown) m_map->Recall();
}
float GeospatialViewCtrlC::GetHeightScale() const {
  const AppDataManagerC* manager = m_map->FindManager(m_map->view);
  return manager ? static_cast<float>(manager->GetHeightScale()) : 1.0f;
}
const char* GeospatialViewCtrlC::GetGroundLineColour() const { return "saddlebrown"; }
void GeospatialViewCtrlC::Refresh() {
  for (JobIndexC* job : m_map->GetJobs()) job->Reload();
  m_map->Changed();
}
void GeospatialViewCtrlC::BeginUpdate() { m_map->BeginUpdate(); }
void GeospatialViewCtrlC::EndUpdate() { m_map->EndUpdate(); }

// --- helpers drawn by the host

void GeospatialViewCtrlC::SetTargetDataProvider(std::shared_ptr<TargetDataProviderC> provider) {
  m_map->targetProvider = std::move(provider), m_map->Changed();
}
void GeospatialViewCtrlC::SetStationDataProvider(std::shared_ptr<StationDataProviderC> provider) {
  m_map->stationProvider = std::move(provider), m_map->Changed();
}
NavigationViewManagerC* GeospatialViewCtrlC::GetNavigationViewManager() { return &m_map->navigation; }
SnapManagerC* GeospatialViewCtrlC::GetSnapManager() { return &m_map->snap; }
bool SnapManagerC::HasCurrent() const { return !m_elements.empty(); }
const std::vector<uint32_t>& SnapManagerC::GetCurrentElements() const { return m_elements; }
void SnapManagerC::Clear() { m_elements.clear(); }
void GeospatialViewCtrlC::SetInfoText(const StringC& text) { m_map->infoText = text, m_map->Changed(); }
void GeospatialViewCtrlC::ShowInfoText(bool on) { m_map->infoShown = on, m_map->Changed(); }
void GeospatialViewCtrlC::SetStatusIcon(const StringC& icon) { m_map->statusIcon = icon, m_map->Changed(); }
void GeospatialViewCtrlC::ShowStatusIcon(bool on) { m_map->iconShown = on, m_map->Changed(); }

// --- menu, keys, selection

bool GeospatialViewCtrlC::AddContextMenuItem(std::unique_ptr<UTL::CommandI> command, const StringC& text, int id,
                                             int parent) {
  if (auto* mapCommand = dynamic_cast<ContextMenuCommandI*>(command.get())) mapCommand->SetGsv(this);
  return m_map->menu.Add(std::move(command), text, id, parent);
}
SelectionC* GeospatialViewCtrlC::GetSelection() { return &m_map->selection; }
void GeospatialViewCtrlC::OnSHF2Pressed() {
  const auto& offered = m_map->offered;
  if (offered.size() < 2) return;
  const auto now = std::ranges::find(offered, m_map->view);
  m_map->Choose(now == offered.end() || now + 1 == offered.end() ? offered.front() : *(now + 1), true);
  m_map->UpdateNavigation();  // near the point from the start: no further position may come
}
Ptr<GMP::SpatialReferenceC> GeospatialViewCtrlC::GetSpatialReference() const {
  return GMP::SpatialReferenceC::GetActive();
}
const CVT::CoordSystemDefC& GeospatialViewCtrlC::GetCoordSystem() const { return m_map->coordSystem; }

// --- events

OBS::SubjectC& GeospatialViewCtrlC::GetShownSubject() { return m_map->shownSubject; }
OBS::SubjectC& GeospatialViewCtrlC::GetHiddenSubject() { return m_map->hiddenSubject; }
const SceneC& GeospatialViewCtrlC::GetScene() const { return m_map->scene; }

void GeospatialViewCtrlC::OnViewShown(bool shown) {
  if (shown == m_map->shown) return;
  m_map->shown = shown;
  m_map->FollowPositions(shown);
  if (shown) {
    m_map->TakeMeasJob();
    m_map->Recall();
    m_map->Changed();
    m_map->shownSubject.Notify(0, m_map->view);  // the last step: it may end this map
  } else {
    m_map->Remember();
    m_map->menu.Close();
    m_map->hiddenSubject.Notify(0, m_map->view);
  }
}

void GeospatialViewCtrlC::OnTap(int x, int y, bool longPress) {
  if (longPress) {
    m_map->OpenMenu({double(x), double(y)});
  } else {
    m_map->Tap({double(x), double(y)});
  }
}
void GeospatialViewCtrlC::OnPan(int dx, int dy) {
  const GeospatialViewTypeT view = m_map->view;
  if (ViewC::IsGuidance(view) || view == GSV_Camera || view == GSV_None) return;
  MapStateC::ViewStateS& state = m_map->GetViewState(view);
  if (view == GSV_Orbital) {  // half a turn over the width
    state.port.azimuth =
        std::remainder(state.port.azimuth + dx * std::numbers::pi / m_map->width, 2 * std::numbers::pi);
    state.port.elevation =
        std::clamp(state.port.elevation + dy * std::numbers::pi / 2 / m_map->height, 0.05, std::numbers::pi / 2);
  } else {
    const ViewC now = m_map->GetView(view);
    const CoordPntC middle = now.ToMap({m_map->width / 2.0 - dx, m_map->height / 2.0 - dy});
    state.port.northing = ViewC::GetUp(view, middle);
    state.port.easting = middle.GetEasting();
  }
  state.fit = MapStateC::ViewStateS::Moved;
  m_map->Changed();
}
void GeospatialViewCtrlC::OnZoom(double factor, int x, int y) {
  const GeospatialViewTypeT view = m_map->view;
  if (!(factor > 0) || view == GSV_Camera || view == GSV_None) return;
  MapStateC::ViewStateS& state = m_map->GetViewState(view);
  state.fit = MapStateC::ViewStateS::Moved;
  if (ViewC::IsGuidance(view)) {
    state.zoom = std::clamp(state.zoom / factor, 0.1, 10.0);
  } else {  // the place under the fingers stays there
    const PixelS at{double(x), double(y)};
    const CoordPntC before = m_map->GetView(view).ToMap(at);
    state.port.metresPerPixel = std::clamp(state.port.metresPerPixel / factor, 1e-5, 1e4);
    const CoordPntC after = m_map->GetView(view).ToMap(at);
    state.port.easting += before.GetEasting() - after.GetEasting();
    state.port.northing += ViewC::GetUp(view, before) - ViewC::GetUp(view, after);
  }
  m_map->Changed();
}

const std::vector<GeospatialViewCtrlC::MenuEntryS>& GeospatialViewCtrlC::GetOpenMenu() const {
  return m_map->menu.GetOpen();
}
bool GeospatialViewCtrlC::ChooseMenuEntry(size_t index) {
  UTL::CommandI* command = index < GetOpenMenu().size() ? GetOpenMenu()[index].command : nullptr;
  if (!command) return false;
  CloseMenu();
  command->Execute();  // the last step: it may end this map
  return true;
}
const std::vector<ItemT>& GeospatialViewCtrlC::GetPressedItems() const { return m_map->pressed; }
void GeospatialViewCtrlC::CloseMenu() { m_map->menu.Close(), m_map->Changed(); }

bool GeospatialViewCtrlC::OnAction(const GUI::ActionT& action) {
  if (action.kind == GUI::ActionT::NextView) {
    OnSHF2Pressed();
    return true;
  }
  if (action.kind == GUI::ActionT::Choose)
    return action.number >= 0 && ChooseMenuEntry(static_cast<size_t>(action.number));
  return GUI::GeospatialViewCtrlC::OnAction(action);
}
void GeospatialViewCtrlC::Describe(GUI::CtrlInfoT& info) const {
  GUI::GeospatialViewCtrlC::Describe(info);
  info.text = m_map->scene.GetInfoText();
  info.choices.clear();
  for (const MenuEntryS& entry : GetOpenMenu()) info.choices.push_back(entry.text);
}

// --- dialog and templates

GeospatialViewDialogC::GeospatialViewDialogC() {
  constexpr int FILLED_BY_ONE = 5;
  m_ctrl = SetLayout(std::make_unique<GUI::LayoutC>(FILLED_BY_ONE))->Add(std::make_unique<GeospatialViewCtrlC>());
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
}
GeospatialViewCtrlC* GeospatialViewDialogC::GetGsvCtrl() { return m_ctrl; }
SelectionC* GeospatialViewDialogC::GetSelection() { return m_ctrl->GetSelection(); }
void GeospatialViewDialogC::OnSHF2Pressed() { m_ctrl->OnSHF2Pressed(); }

namespace {
bool SetUp(GeospatialViewCtrlC& map, const AppDataViewSetC& views, const ABL::JobHelperRefC& volume,
           const JobVecT& jobs) {
  for (const ViewParamC& view : views.GetViews()) map.AddView(view.eView);
  if (!map.CreateAppDataManager(views)) return false;
  ODM::DbDatabaseC* job = volume.GetDatabase();
  if (!job) job = ABL::GetMeasJob();
  map.ResetTypes();
  map.ResetActiveObjects();
  map.SetViewingVolumeJob(ABL::JobHelperRefC(job));
  JobVecT shown{job};
  shown.insert(shown.end(), jobs.begin(), jobs.end());
  map.SetJobs(shown);
  MapStateC::Of(map).followsMeasJob = job == ABL::GetMeasJob() && jobs.empty();
  return true;
}
}

bool GeospatialViewCtrlSetupHelperC::SetupTemplate4(GeospatialViewCtrlC& map, const ABL::JobHelperRefC& volume,
                                                    const JobVecT& jobs) {
  if (!SetUp(map, {{GSV_Plan}, {GSV_Orbital}}, volume, jobs)) return false;
  map.GetSelection()->SetMultiSelectionMode(false);
  map.GetSelection()->SetSelectableTypes({OT_Line, OT_Area, OT_Stringline});
  return true;
}
bool GeospatialViewCtrlSetupHelperC::SetupTemplate8(GeospatialViewCtrlC& map, const ABL::JobHelperRefC& volume,
                                                    const JobVecT& jobs) {
  const bool camera = CPI::Sensor()->HasFeature(CPI::FEATURE_OverviewCamera);
  const AppDataViewSetC views{
      {GSV_Plan, true, true, true}, {GSV_Orbital, true, true, true}, {camera ? GSV_Camera : GSV_None}};
  if (!SetUp(map, views, volume, jobs)) return false;
  map.GetSelection()->SetMultiSelectionMode(true);
  map.GetSelection()->SetSelectableTypes(
      {OT_Point, OT_Line, OT_Area, OT_CadPoint, OT_CadLine, OT_CadArea, OT_CadText, OT_Ifc});
  return true;
}
}
