#include "MapState.h"

#include "Curves.h"
#include "Elements.h"
#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "base/TestHost.h"
#include "design/Drawing.h"
#include "design/Ifc.h"
#include "measure/SurveyModel.h"

namespace GSV {
namespace {
struct MemoryS {  // what is remembered under a view configuration
  GeospatialViewTypeT view;
  std::map<GeospatialViewTypeT, MapStateC::ViewStateS> views;
  std::vector<ODM::DbDatabaseInfoC> jobs;  // that they show
};
std::map<int, MemoryS>& Memories() {
  static std::map<int, MemoryS> memories;
  return memories;
}
const bool resetForTests = (BSS::TestHostC::AtReset([] { Memories().clear(); }), true);

const double EVERYWHERE = std::numeric_limits<double>::max();
const BoxS ALL{-EVERYWHERE, -EVERYWHERE, EVERYWHERE, EVERYWHERE};

SymbolT SymbolOf(int pointClass) {
  using P = SDI::PositionC;
  switch (pointClass) {
    case P::CC_Control:
      return SYM_KnownPoint;
    case P::CC_Adjusted:
      return SYM_ComputedPoint;
    case P::CC_Reference:
      return SYM_Station;
    case P::CC_Averaged:
      return SYM_AveragedPoint;
    case P::CC_Measured:
      return SYM_MeasuredPoint;
    default:
      return SYM_EstimatedPoint;
  }
}

// Pixels from the place to what is drawn of the item; 0 inside a filled one.
double DistanceTo(const DrawItemS& item, const ViewC& view, PixelS at) {
  double nearest = std::numeric_limits<double>::infinity();
  const bool areTriangles = item.type == OT_Surface || item.type == OT_Ifc;
  bool isInside = false;  // of an area, not of a hole in it
  view.VisitParts(item.points, [&](const std::vector<PixelS>& part, double) {
    if (part.size() == 1) nearest = std::min(nearest, std::hypot(part[0].x - at.x, part[0].y - at.y));
    for (size_t i = 1; i < part.size(); ++i) nearest = std::min(nearest, DistanceToSegment(at, part[i - 1], part[i]));
    if (item.kind == SceneItemS::Fill && part.size() > 2 && IsInside(at, part)) isInside = areTriangles || !isInside;
  });
  return isInside ? 0 : nearest;
}

constexpr double REACH = 20;  // of a finger, in pixels

// What building models show: each body with the number of its object.
using BodyFn = std::function<void(uint32_t, const ABL::IfcElementApiI&)>;
void VisitBodies(ABL::IfcNodeApiI& node, const BodyFn& visit) {
  const ABL::IfcObjectApi* object = node.GetObject();
  if (const auto* body = object ? object->GetElement() : nullptr) visit(object->GetUniqueId(), *body);
  for (ABL::IfcNodeApiI* child = node.FirstChild(); child; child = node.NextChild()) VisitBodies(*child, visit);
}
void VisitBodies(const BodyFn& visit) {
  ABL::IfcEngineI* engine = ABL::InterfaceAccessorC::GetIfcEngine();
  if (ABL::IfcContainerApiI* models = engine ? engine->GetAll() : nullptr) VisitBodies(*models, visit);
}
CoordPntC GetCorner(const ABL::IfcElementApiI& body, size_t i) {
  const ZETA::Vector3T& corner = body.GetVertices()[body.GetFaces()[i]];
  return {corner.y, corner.x, corner.z};
}

// A line of an app ends at points as those of the job do, which must be within reach.
int PickGroup(const DrawItemS& item) {
  const bool isAppLine = item.type == OT_AppData && item.kind == SceneItemS::Line && !item.corners;
  switch (isAppLine ? OT_Line : item.type) {
    case OT_AppData:
      return 0;
    case OT_Point:
    case OT_CadPoint:
      return 1;
    case OT_Line:
    case OT_Stringline:
    case OT_CadLine:
      return 2;
    default:
      return 3;
  }
}
}

MapStateC::MapStateC(GeospatialViewCtrlC& control)
    : ctrl(control),
      scene(*this),
      m_modelObserver([this](int, int) { RepaintSoon(); }),
      m_timerObserver([this](int, int) {
        if (std::exchange(m_repaintWaits, false)) RepaintSoon();
      }),
      m_turnObserver([this](int, int) {
        if (view == GSV_Camera) RepaintSoon();
      }) {
  selection.m_map = this;
  navigation.GetStakeCalculator()->m_repaint = [this] { UpdateNavigation(); };
  m_timerObserver.Attach(m_repaint.GetSubject());
}

void MapStateC::BeginUpdate() { ++m_updateDepth; }
void MapStateC::EndUpdate() {
  if (m_updateDepth > 0 && --m_updateDepth == 0 && std::exchange(m_changedInside, false)) ctrl.Invalidate();
}
void MapStateC::Changed() {
  if (m_updateDepth) {
    m_changedInside = true;
  } else {
    ctrl.Invalidate();
  }
}
void MapStateC::RepaintSoon() {
  if (m_repaint.IsRunning()) {
    m_repaintWaits = true;
  } else {
    Changed();
    m_repaint.Start(100, false);
  }
}
void MapStateC::FollowPositions(bool on) {
  if (on) {
    m_modelObserver.Attach(ABL::SurveyModelC::GetActiveSubject());
    m_turnObserver.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
  } else {
    m_modelObserver.Detach();
    m_turnObserver.Detach();
    m_repaint.Stop();
  }
}

// --- content

const AppDataManagerC* MapStateC::FindManager(GeospatialViewTypeT type) const {
  for (const auto& manager : managers) {
    if (manager->FindView(type)) return manager.get();
  }
  return nullptr;
}
const DrawItemS* MapStateC::FindAppItem(int id) const {
  for (const auto& manager : managers) {
    if (const DrawItemS* item = manager->Find(id)) return item;
  }
  return nullptr;
}
void MapStateC::ForgetAppItem(int id) { selection.Remove({nullptr, OT_AppData, static_cast<uint32_t>(id)}); }

bool MapStateC::IsKnown(const ItemT& item) const {
  if (item.GetObjectType() == OT_AppData) return FindAppItem(static_cast<int>(item.GetUniqueId()));
  ODM::DbDatabaseC* job = item.GetDatabase();
  switch (item.GetObjectType()) {
    case OT_Point:
      return job && job->IsOpen() && job->Get<ODM::DbTechnicalPointC>(item.GetUniqueId()).IsValid();
    case OT_Line:
    case OT_Area:
    case OT_Surface:
    case OT_Stringline:
    case OT_Layer:
      return job && job->IsOpen() && job->Get<ODM::DbFeatureC>(item.GetUniqueId()).IsValid();
    case OT_CadPoint:
    case OT_CadLine:
    case OT_CadArea:
    case OT_CadText:
      return RCL::DrawingC::FindItem(item.GetUniqueId());
    default:
      return item.GetObjectType() != OT_None;
  }
}

bool MapStateC::IsVisible(const ItemT& item) const {
  if (item.GetObjectType() == OT_AppData) return FindAppItem(static_cast<int>(item.GetUniqueId()));
  if (!item.GetDatabase()) return filter.Shows(item);
  for (JobIndexC* job : GetJobs()) {
    if (job->GetDatabase() != item.GetDatabase()) continue;
    if (item.GetObjectType() == OT_Point) {
      const JobPointS* point = job->FindPoint(item.GetUniqueId());
      return point && filter.Shows(*job, *point);
    }
    const JobLineS* line = job->FindLine(item.GetUniqueId());
    return line && filter.Shows(*job, *line);
  }
  return false;
}

void MapStateC::UpdateJobs() {
  std::vector<ODM::DbDatabaseC*> wanted;
  for (ODM::DbDatabaseC* job : jobs.empty() ? JobVecT{volumeJob.p} : jobs) {
    if (job && std::ranges::find(wanted, job) == wanted.end()) wanted.push_back(job);
  }
  const auto tell = [this] { ++m_jobChanges, Changed(); };
  std::vector<std::unique_ptr<JobIndexC>> indexes;
  for (ODM::DbDatabaseC* job : wanted) {
    const auto old = std::ranges::find_if(m_indexes, [&](const auto& i) { return i && i->GetDatabase() == job; });
    if (old == m_indexes.end()) ++m_jobChanges;
    indexes.push_back(old != m_indexes.end() ? std::move(*old) : std::make_unique<JobIndexC>(*job, tell));
    indexes.back()->SetTarget(coordSystem);
  }
  m_indexes = std::move(indexes);
  Changed();
}
void MapStateC::TakeMeasJob() {
  ODM::DbDatabaseC* job = followsMeasJob ? ABL::GetMeasJob() : nullptr;
  if (job && volumeJob != job) {
    selection.Clear();
    m_views.clear();
    jobs = {job};
    volumeJob = job;
  }
  if (!volumeJob) return;
  const auto former = CVT::Describe(coordSystem);
  ctrl.SetViewingVolumeJob(ABL::JobHelperRefC(volumeJob.p));
  if (CVT::Describe(coordSystem) != former) m_views.clear();  // the site lies elsewhere now
}
std::vector<JobIndexC*> MapStateC::GetJobs() const {
  std::vector<JobIndexC*> out;
  for (const auto& index : m_indexes) out.push_back(index.get());
  return out;
}

std::vector<CoordPntC> MapStateC::GetLineOf(const UniqueObjectIdT& object, double sagitta) const {
  for (JobIndexC* job : GetJobs()) {
    const JobLineS* line = job->GetDatabase() == object.pDatabase ? job->FindLine(object.ulId) : nullptr;
    if (line) return SplitGeometry(*line->geometry, sagitta);
  }
  return {};
}

void MapStateC::Prepare(DrawItemS& item, const ItemT& object) const {
  item.type = object.GetObjectType();
  item.job = object.GetDatabase();
  item.objectId = object.GetUniqueId();
  item.selected = selection.Contains(object);
  item.pale = !activeTypes.Contains(item.type);
}

void MapStateC::VisitLines(JobIndexC& job, const ViewC& view, const ItemFn& visit) const {
  job.VisitLines(view.GetBounds(), [&](const JobLineS& line) {
    if (!filter.Shows(job, line)) return;
    DrawItemS item{};
    Prepare(item, {job.GetDatabase(), line.type, line.id});
    item.kind = line.type == OT_Area || line.type == OT_Surface ? SceneItemS::Fill : SceneItemS::Line;
    item.points = SplitGeometry(*line.geometry, view.GetSagitta());
    item.closed = line.closed;
    const bool isOneRing = std::ranges::none_of(item.points, &CoordPntC::IsEmpty);
    if (line.type == OT_Area && isOneRing && item.points.size() > 2 && !IsClosedCurve(*line.geometry))
      item.points.push_back(item.points.front());  // an area may lack its last side
    item.style = line.look.GetLineStyle();
    item.lineWidth = std::max(1, line.look.GetLineWidth()) + 1;
    item.argb = 0xFF000000 | line.look.GetColour();
    item.label = line.label;
    visit(item);
  });
}

void MapStateC::VisitPoints(JobIndexC& job, const ViewC& view, const WantedFn& wanted, const ItemFn& visit) const {
  if (!filter.kinds.Contains(OT_Point)) return;
  constexpr size_t MANY = 1500;  // more symbols than a picture can show
  const uint32_t newest = job.GetNewestPoint();
  const std::vector<const JobPointS*> found = job.FindPoints(view.GetBounds());
  const bool dots = (reduced && job.GetPointCount() >= 500) || found.size() > MANY;
  const ItemT picked = selection.GetItem(selection.GetItemCount() - 1);
  DrawItemS item{};
  item.points.resize(1);
  for (const JobPointS* one : found) {
    const JobPointS& point = *one;
    if (!filter.Shows(job, point)) continue;
    const ItemT object(job.GetDatabase(), OT_Point, point.id);
    item.newest = point.id == newest;
    item.symbol = SymbolOf(point.pointClass);
    if (wanted && !item.newest && !selection.Contains(object) && !wanted(point.at, item.symbol)) continue;
    Prepare(item, object);
    item.staked = point.staked;
    // Who has just measured or picked a point looks for it among thousands, too.
    const bool isSought = item.newest || picked == object;
    const bool isDot = dots && !isSought;
    item.kind = isDot ? SceneItemS::Dot : SceneItemS::Symbol;
    item.size = 4;
    item.points[0] = point.at;
    item.argb = 0xFF000000;
    item.label.Empty();
    if (!isDot) item.label = job.GetLabel(point);
    visit(item);
  }
}

void MapStateC::VisitModels(const ItemFn& visit) const {
  if (!filter.kinds.Contains(OT_Ifc)) return;
  VisitBodies([&](uint32_t id, const ABL::IfcElementApiI& body) {
    if (!filter.Shows(ItemT(nullptr, OT_Ifc, id))) return;
    DrawItemS item{};
    Prepare(item, {nullptr, OT_Ifc, id});
    item.kind = SceneItemS::Fill;
    item.closed = true;
    item.lineWidth = 1;
    item.argb = 0xFF8090A0;
    for (size_t i = 0; i + 2 < body.GetFaces().size(); i += 3) {
      for (size_t k : {i, i + 1, i + 2, i}) item.points.push_back(GetCorner(body, k));
      item.points.emplace_back();
    }
    visit(item);
  });
}

void MapStateC::Visit(const ViewC& view, const WantedFn& wanted, const ItemFn& visit) const {
  if (ViewC::ShowsJobs(view.GetType())) {
    VisitDrawings(view, visit);
    VisitModels(visit);
    for (JobIndexC* job : GetJobs()) {
      VisitLines(*job, view, visit);
      VisitPoints(*job, view, wanted, visit);
    }
  }
  if (const AppDataManagerC* manager = FindManager(view.GetType())) manager->Visit(view.GetSagitta(), visit);
}

// --- viewports

ViewC MapStateC::GetView(GeospatialViewTypeT type) {
  ViewC out = MakeView(type, GetViewState(type));
  if (type == GSV_Camera) {
    if (const auto camera = GetCamera()) out.SetCamera(*camera);
  }
  return out;
}
ViewC MapStateC::MakeView(GeospatialViewTypeT type, const ViewStateS& state) const {
  const AppDataManagerC* manager = FindManager(type);
  return ViewC(type, state.port, width, height, state.ground,
               ViewC::IsSection(type) && manager ? manager->GetHeightScale() : 1);
}

MapStateC::ViewStateS& MapStateC::GetViewState(GeospatialViewTypeT type) {
  ViewStateS& state = m_views[type];
  if (ViewC::IsGuidance(type)) {
    FrameNavigation(type, state);
    return state;
  }
  const bool isNew = state.fit == ViewStateS::NotFitted;
  if (isNew || (state.fit == ViewStateS::Fitted && !ShowsContent(type, state))) FitToContent(type, state.onlyItems);
  if (isNew && !shown) state.fit = ViewStateS::NotFitted;  // before its first show it is fitted anew each time
  return state;
}

bool MapStateC::ShowsContent(GeospatialViewTypeT type, ViewStateS& state) const {
  if (type == GSV_Camera) return true;
  const ViewC view = MakeView(type, state);
  BoxS box;  // in parts of the picture
  const PointFn add = [&](const CoordPntC& p) {
    if (const auto pixel = view.ToPixel(p)) box.Add(pixel->y / height, pixel->x / width);
  };
  const bool isNew = std::exchange(state.jobChanges, m_jobChanges) != m_jobChanges;
  if (isNew && !state.isSite) return false;  // to a second place
  const bool areItemsNew = std::exchange(state.itemChanges, m_itemChanges) != m_itemChanges;
  if (!isNew && !areItemsNew && state.isSite && !ViewC::IsSection(type)) return true;  // they lie where they did
  const bool showsJobs = ViewC::ShowsJobs(type) && !state.onlyItems;
  if (showsJobs && (isNew || !state.isSite)) AddJobExtent(GetJobs(), add);
  AddAppExtent(type, add, state.port.metresPerPixel / 2);  // as they are painted: curves are split once
  if (box.IsEmpty()) return state.isSite;
  const auto target = state.isSite ? std::nullopt : GetTracked(type).target;
  if (target) add(*target);
  const double edge = 0.08;
  const bool mayShrink = ViewC::IsSection(type) || target || (showsJobs && isNew);  // a far point was deleted
  const bool isSmall = mayShrink && state.port.metresPerPixel > GetLeastScale(type, state) &&
                       std::max(box.maxE - box.minE, box.maxN - box.minN) < 0.4;
  return !isSmall && std::min(box.minE, box.minN) >= edge && std::max(box.maxE, box.maxN) <= 1 - edge;
}

double MapStateC::GetLeastScale(GeospatialViewTypeT type, const ViewStateS& state) const {
  constexpr double movement = 0.05;  // of a prism that is watched
  const bool showsMovement = state.isSite && (state.onlyItems || !filter.kinds.Contains(OT_Point));
  const double least = ViewC::IsSection(type) ? 1 : showsMovement ? movement : 5;
  return least / std::min(width, height);
}
void MapStateC::Fit(GeospatialViewTypeT type, const PointsFn& points, bool onlyItems, bool withTarget) {
  ViewStateS& state = m_views[type];
  if (type == GSV_Orbital || type == GSV_Camera) {
    double low = EVERYWHERE;
    points([&](const CoordPntC& p) {
      if (p.HasHeight()) low = std::min(low, p.GetHeight());
    });
    state.ground = low == EVERYWHERE ? 0 : low;
  }
  state.port = {0, 0, 1, state.port.azimuth, state.port.elevation};
  const ViewC unit = MakeView(type == GSV_Camera ? GSV_Plan : type, state);
  BoxS box;  // in pixels of one metre
  const PointFn add = [&](const CoordPntC& p) {
    if (const auto pixel = unit.ToPixel(p)) box.Add(pixel->y, pixel->x);
  };
  points(add);
  state.fit = ViewStateS::Fitted;
  state.onlyItems = onlyItems;
  state.zoom = 1;
  state.jobChanges = m_jobChanges;
  state.itemChanges = 0;
  state.isSite = box.maxE > box.minE || box.maxN > box.minN;
  if (box.IsEmpty()) {
    const auto place = ViewC::IsSection(type) ? std::nullopt : FindUser(type);
    state.port.northing = place ? place->GetNorthing() : 0;
    state.port.easting = place ? place->GetEasting() : 0;
    state.port.metresPerPixel = 200.0 / std::min(width, height);
    return;
  }
  const auto target = state.isSite && !withTarget ? std::nullopt : GetTracked(type).target;
  if (target) add(*target);
  const CoordPntC middle = unit.ToMap({(box.minE + box.maxE) / 2, (box.minN + box.maxN) / 2});
  state.port.northing = ViewC::GetUp(type, middle);
  state.port.easting = middle.GetEasting();
  const double free = 0.8;  // the rest is for labels at the edge, and the window's keys there
  const double aside = std::clamp(40.0 / height, 0.1, 0.2);  // at the upper edge the line of text, too
  const double least = GetLeastScale(type, state);
  double& size = state.port.metresPerPixel;
  size = std::max({(box.maxE - box.minE) / (width * free), (box.maxN - box.minN) / (height * (1 - 2 * aside)), least});
  if (ViewC::IsSection(type) || (target && !state.isSite)) {  // in steps: it keeps still while the prism walks away
    constexpr double step = 1.25;
    size = least * std::pow(step, std::ceil(std::log(size / least) / std::log(step)));
  }
}

void MapStateC::FitToContent(GeospatialViewTypeT type, bool onlyItems, bool withTarget) {
  const bool showsJobs = ViewC::ShowsJobs(type) && !onlyItems;
  const PointsFn points = [&](const PointFn& addPoint) {
    bool isEmpty = true;
    const PointFn add = [&](const CoordPntC& p) { isEmpty = false, addPoint(p); };
    if (showsJobs) {
      AddJobExtent(GetJobs(), add);
      VisitModels([&](const DrawItemS& item) { std::ranges::for_each(item.points, add); });
    }
    AddAppExtent(type, add);
    if (const AppDataManagerC* manager = withTarget ? FindManager(type) : nullptr) {
      manager->Visit(0.1, [&](const DrawItemS& item) {
        if (item.symbol == SYM_StakeTarget) std::ranges::for_each(item.points, addPoint);
      });
    }
    if (!isEmpty || !showsJobs) return;  // drawings reach far beyond a site: they count when they are alone
    for (const auto& drawing : RCL::DrawingC::GetAll()) {
      for (const auto& item : drawing->GetItems())
        if (!RCL::DrawingC::GetHiddenLayers().contains(item.layer))
          add(GMP::Point3DC(item.extent.GetMin())), add(GMP::Point3DC(item.extent.GetMax()));
    }
  };
  Fit(type, points, onlyItems, withTarget);
  m_views[type].itemChanges = m_itemChanges;
}
void MapStateC::AddJobExtent(const std::vector<JobIndexC*>& shownJobs, const PointFn& addPoint) const {
  // The receiver's base may be far away, a levelling station lies on a map of its own, and what is farther from the
  // user than any site is wide has coordinates of another grid: they count when they are alone.
  std::vector<CoordPntC> elsewhere;
  auto user = FindUser(GSV_Plan);
  for (JobIndexC* job : shownJobs) {  // or where the last point was measured
    const JobPointS* newest = user ? nullptr : job->FindPoint(job->GetNewestPoint());
    if (newest) user = newest->at;
  }
  bool isEmpty = true;
  const auto add = [&](const CoordPntC& p, bool isApart) {
    constexpr double widest = 200e3;
    if (isApart ||
        (user && std::hypot(p.GetNorthing() - user->GetNorthing(), p.GetEasting() - user->GetEasting()) > widest))
      return elsewhere.push_back(p);
    isEmpty = false, addPoint(p);
  };
  using PositionT = SDI::PositionC;
  for (JobIndexC* job : shownJobs) {
    for (const JobPointS* p : job->FindPoints(ALL)) {
      const bool isLevelStation = p->pointClass == PositionT::CC_Adjusted && p->at.GetNorthing() == 0;
      if (filter.Shows(*job, *p)) add(p->at, isLevelStation || p->pointClass == PositionT::CC_Reference);
    }
    job->VisitLines(ALL, [&](const JobLineS& line) {
      if (!filter.Shows(*job, line)) return;
      add({line.box.minN, line.box.minE, line.top}, false);
      add({line.box.maxN, line.box.maxE, line.top}, false);
    });
  }
  if (isEmpty) std::ranges::for_each(elsewhere, addPoint);
}
void MapStateC::AddAppExtent(GeospatialViewTypeT type, const PointFn& add, double sagitta) const {
  const AppDataManagerC* manager = FindManager(type);
  if (!manager) return;
  manager->Visit(sagitta, [&](const DrawItemS& item) {
    if (item.flags & ADF_NotInExtents) return;
    for (const CoordPntC& p : item.points) add(p);
  });
  if (const auto target = ViewC::IsSection(type) ? GetTracked(type).target : std::nullopt) add(*target);
}

void MapStateC::Resize(int newWidth, int newHeight) {
  if (newWidth == width && newHeight == height) return;
  width = newWidth, height = newHeight;
  for (auto& [type, state] : m_views)
    if (state.fit == ViewStateS::Fitted) state.fit = ViewStateS::NotFitted;
}

// Target and position both in the picture, in steps so that the picture stays calm; the reference direction points
// upwards.
void MapStateC::FrameNavigation(GeospatialViewTypeT type, ViewStateS& state) {
  const MAT::StakeCalculatorC& calculator = *navigation.GetStakeCalculator();
  GMP::Point3DC here, target;
  const MAT::StakeCalcResultC& results = calculator.GetResults();
  const double distance = results.HasDelta2D() ? results.GetDelta2D()
                                               : std::hypot(results.HasDeltaLength() ? results.GetDeltaLength() : 0,
                                                            results.HasDeltaCross() ? results.GetDeltaCross() : 0);
  const bool isOfApp = distance > 0 && !calculator.GetCurrent(here);  // how far something stands off: millimetres
  double span = type == GSV_BullsEye || m_closeUp || isOfApp ? 0.05 : 1.0;
  while (span < distance) span *= 2;
  const bool isOnTheEdge = state.span == 2 * span && distance > 0.7 * span;  // positions scatter by centimetres
  if (!isOnTheEdge) state.span = span;
  state.port.metresPerPixel = state.span * state.zoom / (0.36 * std::min(width, height));
  state.port.azimuth = calculator.GetReferenceAzimuth();
  if (calculator.GetTarget(target)) state.port.northing = target.GetY(), state.port.easting = target.GetX();
}

bool MapStateC::Choose(GeospatialViewTypeT type, bool byHost) {
  if (std::ranges::find(offered, type) == offered.end()) return false;
  if (view == type) return true;
  view = type;
  Changed();
  if (shown && byHost) shownSubject.Notify(0, type);
  return true;
}

void MapStateC::UpdateNavigation() {
  const MAT::StakeCalculatorC& calculator = *navigation.GetStakeCalculator();
  const MAT::StakeCalcResultC& results = calculator.GetResults();
  Changed();
  if (calculator.IsBullsEye() && !results.HasDelta2D()) return;
  const double distance = calculator.IsBullsEye() ? results.GetDelta2D() : INFINITY;
  if (!m_closeUp && view == GSV_Navigation && distance < 0.5) {
    m_closeUp = true;
    Choose(GSV_BullsEye, true);  // where it is not offered, the view itself comes closer
  } else if (m_closeUp && distance > 0.6) {
    m_closeUp = false;
    if (view == GSV_BullsEye) Choose(GSV_Navigation, true);
  }
}

void MapStateC::Remember() const {
  if (configuration >= 0 && view != GSV_None) Memories()[configuration] = {view, m_views, m_recalledFor};
}
void MapStateC::Recall() {
  m_recalledFor.clear();
  for (const JobIndexC* job : GetJobs()) m_recalledFor.push_back(job->GetDatabase()->GetInfo());
  const auto found = Memories().find(configuration);
  if (found == Memories().end()) return;
  for (const auto& [type, state] : found->second.views)  // what the user has moved, while it is the same site
    if (state.fit == ViewStateS::Moved && found->second.jobs == m_recalledFor) m_views[type] = state;
  Choose(found->second.view, false);
}

// --- objects drawn by the host

std::optional<CoordPntC> MapStateC::FindUser(GeospatialViewTypeT type) const {
  const TrackedS tracked = GetTracked(type, true);
  return tracked.station ? tracked.station : tracked.target;
}

MapStateC::TrackedS MapStateC::GetTracked(GeospatialViewTypeT type, bool alwaysStation) const {
  static TargetDataProviderC defaultTarget;
  static StationDataProviderC defaultStation;
  const AppDataManagerC* manager = FindManager(type);
  const ViewParamC* wanted = manager ? manager->FindView(type) : nullptr;
  const bool wantsStation = alwaysStation || (wanted && wanted->bStation), wantsTarget = wanted && wanted->bTarget;
  TrackedS out;
  if (!wantsStation && !wantsTarget) return out;
  TargetDataProviderC& target = targetProvider ? *targetProvider : defaultTarget;
  StationDataProviderC& station = stationProvider ? *stationProvider : defaultStation;
  target.m_frame.view = type;
  const auto ask = [](auto& provider, auto question) -> std::optional<CoordPntC> {
    auto position = SDI::PositionC::InGrid(0, 0);
    if (!(provider.*question)(position)) return {};
    return CoordPntC(position.GetOrd1(), position.GetOrd2(), position.GetOrd3());
  };
  const bool isPlaced = targetProvider || !ViewC::IsSection(type);  // a section has coordinates of its own
  if (wantsTarget && isPlaced) out.target = ask(target, &TargetDataProviderC::GetTargetPosition);
  if (wantsStation) {
    out.station = ViewC::IsSection(type) ? ask(target, &TargetDataProviderC::GetStationPosition)
                                         : ask(station, &StationDataProviderC::GetStationPosition);
    if (out.station) station.GetStationId(out.stationId);
  }
  return out;
}

std::optional<CameraS> MapStateC::GetCamera() const {
  TPI::InstrumentSetupC setup;
  double hz = 0, v = 0;
  if (!setup.Get() || !TPI::Sensor()->GetAngles(hz, v)) return {};
  TPI::SensorC::ConvertToFace(1, hz, v);  // the picture is upright in both
  const SDI::PositionC& station = setup.GetStationPosition();
  return CameraS{station.GetOrd1(),
                 station.GetOrd2(),
                 station.GetOrd3() + setup.GetInstrumentHeight(),
                 TPI::SensorC::HzToAzimuth(hz),
                 v,
                 40 * std::numbers::pi / 200};
}

// --- picking

std::vector<MapStateC::HitS> MapStateC::FindAllHits(PixelS at) {
  const ViewC look = GetView(view);
  std::vector<HitS> hits;
  const auto near = [&](const CoordPntC& p, SymbolT) {
    const auto pixel = look.ToPixel(p);
    return pixel && std::hypot(pixel->x - at.x, pixel->y - at.y) <= REACH;
  };
  Visit(look, near, [&](const DrawItemS& item) {
    if (!selection.m_selectable.Contains(item.type) || item.pale || item.points.empty()) return;
    if (item.type == OT_AppData && !(item.flags & ADF_Selectable)) return;
    const ElementHitS element = item.corners ? FindElement(item, look, at, REACH) : ElementHitS{0};
    const double distance = item.corners ? element.distance : DistanceTo(item, look, at);
    if (distance > REACH) return;
    const CoordPntC& corner = item.points[static_cast<size_t>(element.index * item.corners)];
    hits.push_back({ItemT(item.job, item.type, item.objectId), PickGroup(item), look.GetDepth(corner), distance});
  });
  const auto rank = [](const HitS& hit) {  // of what lies together, the one in front; a copied line before its drawing
    const ObjectTypeT type = hit.item.GetObjectType();
    return std::tuple(hit.group, std::floor(hit.distance / TOGETHER), type >= OT_CadPoint && type <= OT_CadText,
                      hit.depth, hit.distance, -double(hit.item.GetUniqueId()));
  };
  std::ranges::stable_sort(hits, {}, rank);
  return hits;
}

namespace {
// Of several points the first job's are chosen, in a stake-out the design's, and of several coordinates of one those
// that count, as in lists. Another tap there reaches the others.
void PutBestFirst(std::vector<ItemT>& together, const std::vector<JobIndexC*>& jobs) {
  if (together.size() < 2 || together.front().GetObjectType() != OT_Point) return;
  const auto isOfFirst = [&](const ItemT& item) { return item.GetDatabase() == jobs.front()->GetDatabase(); };
  std::stable_partition(together.begin(), together.end(), isOfFirst);
  ODM::DbDatabaseC* job = together.front().GetDatabase();
  const StringC id = job->Get<ODM::DbTechnicalPointC>(together.front().GetUniqueId())->GetPointId();
  const ItemT best(job, OT_Point, job->FindTechnicalPoint(id, SDI::PositionC::CCF_All).GetUniqueId());
  std::stable_partition(together.begin(), together.end(), [&](const ItemT& item) { return item == best; });
}
}

std::vector<ItemT> MapStateC::FindHits(PixelS at) {
  const std::vector<HitS> hits = FindAllHits(at);
  std::vector<ItemT> together;  // of the winning group, at the winner's place
  for (const HitS& hit : hits) {
    if (hit.group == hits[0].group && std::abs(hit.distance - hits[0].distance) < TOGETHER)
      together.push_back(hit.item);
  }
  PutBestFirst(together, GetJobs());
  return together;
}

bool MapStateC::CanHit(const ItemT& item, PixelS at) {
  const std::vector<ItemT> together = FindHits(at);
  return std::ranges::find(together, item) != together.end();
}

void MapStateC::Tap(PixelS at) {
  const std::vector<ItemT> together = FindHits(at);
  if (together.empty()) {
    if (view == GSV_Orbital) snap.m_elements = FindFace(at), Changed();
    return;
  }
  const PixelS former = std::exchange(m_lastTap, at);
  const bool isAgain = std::hypot(at.x - former.x, at.y - former.y) < 5;  // it takes the next one there
  const auto last = isAgain ? std::ranges::find(together, m_lastHit) : together.end();
  const ItemT hit = last == together.end() || last + 1 == together.end() ? together.front() : *(last + 1);
  m_lastHit = hit;
  const DrawItemS* item =
      hit.GetObjectType() == OT_AppData ? FindAppItem(static_cast<int>(hit.GetUniqueId())) : nullptr;
  const ElementS before = std::exchange(tapped, {});
  if (item && item->corners) tapped = {item->id, FindElement(*item, GetView(view), at, REACH).index};
  if (tapped.item && tapped.item == before.item && tapped.index != before.index) {
    selection.Add(hit);  // another element of the same item
  } else {
    selection.Toggle(hit);
  }
  selection.m_subject.Notify(static_cast<int>(hit.GetUniqueId()), hit.GetObjectType());  // may end this map
}

std::vector<uint32_t> MapStateC::FindFace(PixelS at) {
  const ViewC look = GetView(view);
  double nearest = EVERYWHERE;
  std::vector<uint32_t> out;
  VisitBodies([&](uint32_t id, const ABL::IfcElementApiI& body) {
    for (size_t i = 0; i + 2 < body.GetFaces().size(); i += 3) {
      std::vector<PixelS> ring;
      double depth = 0;
      for (size_t k = i; k < i + 3; ++k) {
        const CoordPntC corner = GetCorner(body, k);
        ring.push_back(*look.ToPixel(corner));
        depth += look.GetDepth(corner) / 3;
      }
      const bool onEdge = DistanceToSegment(at, ring[0], ring[2]) < 1;  // no gap between two triangles
      if (depth < nearest && (onEdge || IsInside(at, ring))) {
        nearest = depth;
        out = {ABL::InterfaceAccessorC::GetIfcEngine()->FindSurfacePart(id, static_cast<uint32_t>(i / 3))};
      }
    }
  });
  return out;
}

void MapStateC::OpenMenu(PixelS at) {
  pressed = FindHits(at);
  const auto isSelected = [&](const ItemT& item) { return selection.Contains(item); };
  std::stable_partition(pressed.begin(), pressed.end(), isSelected);  // the one that taps have reached
  for (const HitS& hit : FindAllHits(at))
    if (std::ranges::find(pressed, hit.item) == pressed.end()) pressed.push_back(hit.item);
  menu.Open(GetView(view).ToMap(at));
}
}
