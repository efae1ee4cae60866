#include "screens/MapCommands.h"

#include "DrawingCommands.h"
#include "SCREENS_Texts.h"
#include "Show.h"
#include "app/AppSystemInfo.h"
#include "app/Deletion.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "design/Drawing.h"
#include "design/Ifc.h"
#include "geometry/Line.h"
#include "geometry/Mat.h"
#include "gui/ListCtrls.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/NewPoint.h"
#include "measure/Business.h"
#include "measure/IdGenerator.h"
#include "screens/DataManagement.h"
#include "screens/PointLines.h"

namespace ABL {
namespace {
using namespace Screens;

bool IsFeature(const GSV::ItemT& item) {
  return item.GetObjectType() == GSV::OT_Line || item.GetObjectType() == GSV::OT_Area;
}
bool IsPoint(const GSV::ItemT& item) { return item.GetObjectType() == GSV::OT_Point; }
bool IsIfc(const GSV::ItemT& item) { return item.GetObjectType() == GSV::OT_Ifc; }

std::vector<GSV::ItemT> GetItems(const GSV::SelectionC* selection, bool (*is)(const GSV::ItemT&)) {
  std::vector<GSV::ItemT> items;
  for (int i = 0; selection && i < selection->GetItemCount(); ++i) {
    if (is(selection->GetItem(i))) items.push_back(selection->GetItem(i));
  }
  return items;
}
ODM::DbTechnicalPointRefC GetPoint(const GSV::ItemT& item) {
  return item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId());
}
ODM::DbFeatureRefC GetFeature(const GSV::ItemT& item) {
  return item.GetDatabase()->Get<ODM::DbFeatureC>(item.GetUniqueId());
}

bool Write(ODM::DbDatabaseC* job, const std::function<void()>& work) {
  return WriteToJob(job, [&] { return work(), true; });
}

bool CanTurn() {
  TPI::InstrumentSetupC station;
  return TPI::HasMotors() && station.Get() && !station.GetStationId().IsEmpty();
}
// Without a height the telescope keeps its vertical angle.
bool TurnTo(const SDI::PositionC& target) {
  std::shared_ptr<BusinessI> business;
  std::shared_ptr<BusinessI> sensor;
  SDI::PositionC station;
  BusinessContainerC::Instance()->GetBusiness(BUSINESS_TURN, business);
  BusinessContainerC::Instance()->GetBusiness(BUSINESS_TPS_SENSOR, sensor);
  auto* telescope = dynamic_cast<TpsPositI*>(business.get());
  auto* helper = dynamic_cast<TpsSensorHelperI*>(sensor.get());
  TPI::InstrumentSetupC setup;
  if (!telescope || !helper || !helper->GetStationPosition(station) || !setup.Get()) return false;
  double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
  MAT::Inverse(azimuth, zenith, slope, horizontal, height, station, target, MAT::DK_Grid, setup.GetInstrumentHeight());
  if (std::isnan(azimuth)) return false;
  return telescope->Posit(TPI::SensorC::AzimuthToHz(azimuth), TPI::CorrectionsC::ZenithOnGround(zenith));
}

bool Edit(const GSV::ItemT& item) {
  if (IsFeature(item)) return Show(FeatureEditC::Create(item.GetDatabase(), GetFeature(item)));
  Ptr<DataManagementModelC> model = new DataManagementModelC(item.GetDatabase());
  model->SetSelectedPoint(GetPoint(item));
  return Show(std::make_unique<DMPointEditControllerC>(model.p));
}
bool DeleteFeature(const GSV::ItemT& item) {
  auto feature = GetFeature(item);
  return feature.IsValid() && Write(item.GetDatabase(), [&] { feature.Delete(); });
}
bool AskAndDeleteFeature(const GSV::ItemT& item) {
  const auto feature = GetFeature(item);
  return feature.IsValid() && AskDeletion(feature->GetName(), {}) != DeletionT::No && DeleteFeature(item);
}
bool AskAndDeletePoint(const GSV::ItemT& item) {
  const int result = DBCommonFunctionsC::DeleteTechPoint(item.GetDatabase(), item.GetUniqueId(), true);
  return result == DBCommonFunctionsC::OD_DeleteSuccess;
}
bool DeleteAll(GSV::SelectionC& selection) {
  const auto points = GetItems(&selection, IsPoint), features = GetItems(&selection, IsFeature);
  std::vector<ODM::DbFeatureRefC> lines;  // that stay and have some of the points as corners
  for (const auto& item : points) {
    const auto point = GetPoint(item);
    if (!point.IsValid()) continue;
    for (const auto& line : LinesAreasManagerC::GetWithCorner(point)) {
      const auto isLine = [&](const GSV::ItemT& other) { return GetFeature(other) == line; };
      if (std::ranges::none_of(features, isLine) && std::ranges::find(lines, line) == lines.end())
        lines.push_back(line);
    }
  }
  StringC what = Text(TXT_ObjectCount, int(points.size() + features.size()));
  if (points.size() + features.size() == 1) {  // it need not be the one that is pressed
    const auto point = points.empty() ? ODM::DbTechnicalPointRefC() : GetPoint(points.front());
    const auto feature = features.empty() ? ODM::DbFeatureRefC() : GetFeature(features.front());
    if (point.IsValid()) what = point->GetPointId();
    if (feature.IsValid()) what = feature->GetName();
  }
  const DeletionT answer = AskDeletion(what, lines);
  if (answer == DeletionT::No) return false;
  selection.Clear();
  bool isDone = true;
  for (const auto& item : features) isDone &= DeleteFeature(item);
  for (const auto& item : points) {
    const auto point = GetPoint(item);
    if (!point.IsValid()) continue;  // it has gone with another position of the same point
    if (DeletePoint(point, answer) == DBCommonFunctionsC::OD_DeleteSuccess) continue;
    isDone = false;
    for (const auto& position : point->GetAbstractPoint()->GetTechnicalPoints().Select())
      if (DBCommonFunctionsC::IsUsedBySetup(position, true)) break;
  }
  return isDone;
}

// Edges that two faces of one plane share are no edges of the object.
std::vector<std::pair<GMP::Point3DC, GMP::Point3DC>> GetEdges(const IfcElementApiI& element) {
  constexpr double samePlane = 1 - 1e-6;
  using PlaceT = std::array<long long, 3>;  // tenths of a millimetre: faces do not share their vertices
  const auto& vertices = element.GetVertices();
  const auto& faces = element.GetFaces();
  auto place = [](const ZETA::Vector3T& v) {
    return PlaceT{std::llround(v.x * 1e4), std::llround(v.y * 1e4), std::llround(v.z * 1e4)};
  };
  std::map<std::pair<PlaceT, PlaceT>, std::vector<ZETA::Vector3T>> normals;
  std::map<PlaceT, ZETA::Vector3T> corners;
  for (size_t i = 0; i + 2 < faces.size(); i += 3) {
    const std::array<ZETA::Vector3T, 3> corner{vertices[faces[i]], vertices[faces[i + 1]], vertices[faces[i + 2]]};
    ZETA::Vector3T normal;
    double distance = 0;
    if (!ZETA::PlaneThroughPoints(corner[0], corner[1], corner[2], normal, distance)) continue;
    for (size_t k = 0; k < 3; ++k) {
      const PlaceT a = place(corner[k]), b = place(corner[(k + 1) % 3]);
      corners.emplace(a, corner[k]);
      normals[std::minmax(a, b)].push_back(normal);
    }
  }
  std::vector<std::pair<GMP::Point3DC, GMP::Point3DC>> edges;
  for (const auto& [edge, sides] : normals) {
    auto dot = [](const ZETA::Vector3T& a, const ZETA::Vector3T& b) { return a.x * b.x + a.y * b.y + a.z * b.z; };
    if (sides.size() == 2 && std::abs(dot(sides[0], sides[1])) > samePlane) continue;
    const auto &from = corners[edge.first], &to = corners[edge.second];
    edges.emplace_back(GMP::Point3DC(from.x, from.y, from.z), GMP::Point3DC(to.x, to.y, to.z));
  }
  return edges;
}

// What is selected stays so, since it may be what an app compares with. So the next import leaves out what the job has
using PlacesT = std::set<std::vector<double>>;  // of points, and of lines by their ends
std::vector<double> GetPlace(std::initializer_list<GMP::VertexC> ends) {
  std::vector<double> place;
  for (const auto& end : ends) place.insert(place.end(), {end.GetX(), end.GetY(), end.GetZ()});
  std::erase_if(place, [](double number) { return std::isnan(number); });
  return place;
}
PlacesT GetPlaces(ODM::DbDatabaseC& job) {
  PlacesT places;
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select())
    places.insert(GetPlace({GMP::ToPoint(point->GetPosition())}));
  ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
  const ODM::DbFeatureFilterListC filter{&present};
  for (const auto& line : ODM::DbFeatureExtentC(job).Select(&filter)) {
    const auto geometry = line->GetGeometry();
    const auto* curve = dynamic_cast<const GMP::CurveC*>(geometry.Get());
    if (curve && !curve->IsEmpty()) places.insert(GetPlace({*curve->GetFromPoint(), *curve->GetToPoint()}));
  }
  return places;
}

bool ImportIfc(GSV::GeospatialViewCtrlC& map,
               void (*import)(ODM::DbDatabaseC&, const StringC&, const IfcElementApiI&, PlacesT&)) {
  ODM::DbDatabaseC* job = map.GetViewingVolumeJob();
  return Write(job, [&] {
    PlacesT known = GetPlaces(*job);
    for (const auto& item : GetItems(map.GetSelection(), IsIfc)) {
      const IfcObjectApi* object = InterfaceAccessorC::GetIfcEngine()->GetObject(item.GetUniqueId());
      if (object && object->GetElement()) import(*job, object->GetName(), *object->GetElement(), known);
    }
  });
}
void ImportEdges(ODM::DbDatabaseC& job, const StringC& name, const IfcElementApiI& element, PlacesT& known) {
  int number = 1;
  for (const auto& [from, to] : GetEdges(element)) {
    if (!known.insert(GetPlace({from, to})).second) continue;
    Ptr<GMP::Polyline3DC> curve = new GMP::Polyline3DC;
    curve->AddSegment(GMP::LineC(from, to));
    const StringC own = FindFreeName(job, name, number);
    auto line = job.Create<ODM::DbFeatureC>();
    line->SetName(own);
    line->SetFeatureKind(ODM::DbFeatureC::FK_Line3D);
    line->SetGeometry(curve);
  }
}
void ImportCorners(ODM::DbDatabaseC& job, const StringC&, const IfcElementApiI& element, PlacesT& known) {
  Ptr<PointIdModelC> id = new PointIdModelC;
  IdGeneratorC ids(IdGeneratorC::GK_Design, id.p, &job);
  ids.Init();
  std::set<std::array<double, 3>> corners;
  for (const auto& [from, to] : GetEdges(element)) {
    for (const auto& corner : {from, to}) corners.insert({corner.GetX(), corner.GetY(), corner.GetZ()});
  }
  for (const auto& [easting, northing, height] : corners) {
    if (!known.insert({easting, northing, height}).second) continue;
    StringC pointId;
    if (!ids.GetNextPointId(pointId)) return;
    SDI::PositionC position = GMP::ToPosition({easting, northing, height});
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    ODM::CreateTechnicalPoint(job, pointId, position);
  }
}

void CollectIfc(IfcNodeApiI* node, std::vector<GSV::UniqueObjectIdT>& objects) {
  if (!node) return;
  if (IfcObjectApi* object = node->GetObject()) objects.push_back({nullptr, GSV::OT_Ifc, object->GetUniqueId()});
  for (IfcNodeApiI* child = node->FirstChild(); child; child = node->NextChild()) CollectIfc(child, objects);
}
bool HideIfc(GSV::GeospatialViewCtrlC& map, bool selected) {
  std::vector<GSV::UniqueObjectIdT> all, hidden;
  CollectIfc(InterfaceAccessorC::GetIfcEngine()->GetAll(), all);
  for (const auto& object : all) {
    if (map.GetSelection()->IsSelected(object) == selected) hidden.push_back(object);
  }
  map.HideObjects(hidden);
  return !hidden.empty();
}

// The objects of all building models with their place in the tree; a tick selects one in the map.
class IfcTreeC : public GUI::ControllerC {
 public:
  explicit IfcTreeC(GSV::GeospatialViewCtrlC& map) : m_map(map) {
    SetTitle(HostText(HOST_ObjectTree));
    m_map.GetSelection()->SetMultiSelectionMode(true);
    m_list = AddDialog(1, std::make_unique<GUI::TableDialogC>())->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    m_list->AddCol(HostText(HOST_Name), 0);
    m_list->SetCheckable(true);
    AddRows(InterfaceAccessorC::GetIfcEngine()->GetAll(), 0);
    m_ticked.Attach(m_list->GetSubject());
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }

 private:
  static GSV::UniqueObjectIdT MakeId(int row) { return {nullptr, GSV::OT_Ifc, uint32_t(row)}; }
  void AddRows(IfcNodeApiI* node, int level) {
    if (!node) return;
    if (const IfcObjectApi* object = node->GetObject()) {
      const int row = int(object->GetUniqueId());
      m_list->AddRow(row);
      m_list->SetCellText(0, row, StringC(std::wstring(size_t(2 * level), L' ')) + object->GetName());
      m_list->SetRowChecked(row, m_map.GetSelection()->IsSelected(MakeId(row)));
    }
    for (IfcNodeApiI* child = node->FirstChild(); child; child = node->NextChild()) AddRows(child, level + 1);
  }
  void OnTicked(int event, int) {
    if (event != GUI::CE_RowChecked) return;
    const int row = m_list->GetSelectedId();
    if (m_list->IsRowChecked(row)) {
      m_map.GetSelection()->Select(MakeId(row));
    } else {
      m_map.GetSelection()->Deselect(MakeId(row));
    }
  }
  GSV::GeospatialViewCtrlC& m_map;
  GUI::ListMultiColCtrlC* m_list;
  OBS::ObserverC m_ticked{this, &IfcTreeC::OnTicked};
};

// What a command of the standard menu works on.
struct ContextT {
  GSV::GeospatialViewCtrlC* Map;
  GSV::SelectionC* Selection;
  GMP::Point3DC Tap;
  std::vector<GSV::ItemT> Get(bool (*is)(const GSV::ItemT&)) const { return GetItems(Selection, is); }
  // For commands that take a single object: the pressed one, else the only one that is selected.
  std::optional<GSV::ItemT> GetOne(bool (*is)(const GSV::ItemT&)) const {
    for (const GSV::ItemT& item : Map ? Map->GetPressedItems() : std::vector<GSV::ItemT>()) {
      if (is(item)) return item;
      if (item.GetObjectType() == GSV::OT_AppData) break;  // drawn by an app, above the object
    }
    const std::vector<GSV::ItemT> selected = Get(is);
    return selected.size() == 1 ? std::optional(selected.front()) : std::nullopt;
  }
};
struct EntryT {
  std::function<bool(const ContextT&)> IsOffered, Execute;
};
bool HasOnePoint(const ContextT& c) { return c.GetOne(IsPoint).has_value(); }
bool HasOneFeature(const ContextT& c) { return c.GetOne(IsFeature).has_value(); }
bool HasIfc(const ContextT& c) { return InterfaceAccessorC::GetIfcEngine() && !c.Get(IsIfc).empty(); }

// The pressed one, else the one that was tapped last.
std::optional<GSV::ItemT> GetDrawn(const ContextT& c) {
  if (const auto pressed = c.GetOne(IsDrawingObject)) return pressed;
  const auto selected = c.Get(IsDrawingObject);
  return selected.empty() ? std::nullopt : std::optional(selected.back());
}
bool HasDrawingLayer(const ContextT& c) { return c.Map && !RCL::DrawingC::GetAll().empty(); }

const std::map<int, EntryT>& Entries() {
  static const std::map<int, EntryT> entries{
      {CMD_IMPORT_CAD_ENTITY,
       {[](const ContextT& c) { return c.Map->GetViewingVolumeJob() && CanImportDrawingObjects(*c.Selection); },
        [](const ContextT& c) {
          ODM::DbDatabaseC* const job = c.Map->GetViewingVolumeJob();
          bool isComplete = false;
          if (!Write(job, [&] { isComplete = ImportDrawingObjects(*c.Selection, *job); }) || !isComplete) return false;
          for (const auto type : {GSV::OT_CadPoint, GSV::OT_CadLine, GSV::OT_CadArea})
            c.Selection->Clear(type);  // taps add to the selection: the next import would copy them again
          return true;
        }}},
      {CMD_HIDE_LAYERS,
       {[](const ContextT& c) { return !c.Get(IsDrawingObject).empty(); },
        [](const ContextT& c) { return HideDrawingLayers(*c.Map); }}},
      {CMD_SHOW_ALL_HIDDEN,
       {[](const ContextT& c) { return c.Map != nullptr; },
        [](const ContextT& c) {
          RCL::DrawingC::HideLayers({});
          return c.Map->ClearHiddenObjects(), c.Map->SetVisibleLayers({}), true;
        }}},
      {CMD_SHOW_CAD_ENTITY_INFORMATION,
       {[](const ContextT& c) { return GetDrawn(c).has_value(); },
        [](const ContextT& c) { return ShowDrawingObject(*GetDrawn(c)); }}},
      {CMD_MANAGE_CAD_LAYERS, {HasDrawingLayer, [](const ContextT& c) { return ManageDrawingLayers(*c.Map); }}},
      {CMD_CREATE_POINT_HERE,
       {[](const ContextT& c) { return GetMeasJob() && c.Map->GetViewType() != GSV::GSV_Camera; },  // how far away?
        [](const ContextT& c) {
          auto screen = std::make_unique<DMPointNewControllerC>(new DMPointNewModelC(GetMeasJob()));
          screen->SetPosition(GMP::ToPosition(c.Tap));
          return Show(std::move(screen));
        }}},
      {CMD_TURN_TO_HERE,
       {[](const ContextT&) { return CanTurn(); }, [](const ContextT& c) { return TurnTo(GMP::ToPosition(c.Tap)); }}},
      {CMD_TURN_TO_POINT,
       {[](const ContextT& c) { return HasOnePoint(c) && CanTurn(); },
        [](const ContextT& c) {
          SDI::PositionC position;
          return DBCommonFunctionsC::GetPosition(GetPoint(*c.GetOne(IsPoint)), position) && TurnTo(position);
        }}},
      {CMD_EDIT_POINT, {HasOnePoint, [](const ContextT& c) { return Edit(*c.GetOne(IsPoint)); }}},
      {CMD_DELETE_POINT, {HasOnePoint, [](const ContextT& c) { return AskAndDeletePoint(*c.GetOne(IsPoint)); }}},
      {CMD_EDIT_FEATURE, {HasOneFeature, [](const ContextT& c) { return Edit(*c.GetOne(IsFeature)); }}},
      {CMD_DELETE_FEATURE,
       {HasOneFeature, [](const ContextT& c) { return AskAndDeleteFeature(*c.GetOne(IsFeature)); }}},
      {CMD_DELETE_OBJECTS,
       {[](const ContextT& c) { return !c.Get(IsPoint).empty() || !c.Get(IsFeature).empty(); },
        [](const ContextT& c) { return DeleteAll(*c.Selection); }}},
      {CMD_IMPORT_IFC_GEOMETRY,
       {[](const ContextT& c) { return HasIfc(c) && c.Map->GetViewingVolumeJob(); },
        [](const ContextT& c) { return ImportIfc(*c.Map, ImportEdges); }}},
      {CMD_IMPORT_IFC_POI,
       {[](const ContextT& c) { return HasIfc(c) && c.Map->GetViewingVolumeJob(); },
        [](const ContextT& c) { return ImportIfc(*c.Map, ImportCorners); }}},
      {CMD_HIDE_IFC_OBJECTS, {HasIfc, [](const ContextT& c) { return HideIfc(*c.Map, true); }}},
      {CMD_HIDE_UNSELECTED_IFC_OBJECTS, {HasIfc, [](const ContextT& c) { return HideIfc(*c.Map, false); }}},
      {CMD_OPEN_IFC_TREE_VIEW,
       {[](const ContextT&) { return InterfaceAccessorC::GetIfcEngine() != nullptr; },
        [](const ContextT& c) { return Show(std::make_unique<IfcTreeC>(*c.Map)); }}}};
  return entries;
}

// Entries of the standard menu that this software does not offer: map pages add the whole menu and want a command for
// each.
bool IsNeverOffered(int id) {
  constexpr std::array<std::pair<int, int>, 5> ranges{
      {{1014, 1016}, {1024, 1028}, {1040, 1045}, {1063, 1073}, {4050, 4064}}};
  return id == 4107 ||
         std::any_of(ranges.begin(), ranges.end(), [id](const auto& r) { return id >= r.first && id <= r.second; });
}

class StandardCommandC : public TapMapCommandC {
 public:
  explicit StandardCommandC(const EntryT* entry) : m_entry(entry) {}
  bool CanExecute() override { return m_entry && GetSelection() && m_entry->IsOffered(GetContext()); }
  bool Execute() override { return CanExecute() && m_entry->Execute(GetContext()); }

 private:
  ContextT GetContext() const { return {GetGsv(), GetSelection(), GetTapPosition()}; }
  const EntryT* m_entry;  // null: never offered
};
}

TapMapCommandC::TapMapCommandC(GSV::GeospatialViewCtrlC* gsv) : m_gsv(gsv) {}
void TapMapCommandC::SetGsv(GSV::GeospatialViewCtrlC* gsv) { m_shownBy = gsv; }
void TapMapCommandC::SetTapPosition(const GMP::Point3DC& tap) { m_tap = tap; }
GSV::GeospatialViewCtrlC* TapMapCommandC::GetGsv() const { return m_gsv ? m_gsv : m_shownBy; }
GSV::SelectionC* TapMapCommandC::GetSelection() const { return GetGsv() ? GetGsv()->GetSelection() : nullptr; }
GMP::Point3DC TapMapCommandC::GetTapPosition() const { return m_tap; }

std::optional<GSV::UniqueObjectIdT> ClearSelectedObjectCommandC::FindPressed() const {
  if (!GetSelection()) return {};
  for (const GSV::ItemT& item : GetGsv()->GetPressedItems()) {
    const GSV::UniqueObjectIdT id{item.GetDatabase(), item.GetObjectType(), item.GetUniqueId()};
    if (GetSelection()->IsSelected(id)) return id;
  }
  return {};
}
bool ClearSelectedObjectCommandC::CanExecute() { return FindPressed().has_value(); }
bool ClearSelectedObjectCommandC::Execute() {
  const auto pressed = FindPressed();
  if (pressed) GetSelection()->Deselect(*pressed);
  return pressed.has_value();
}
bool ClearSelectedObjectsCommandC::CanExecute() { return GetSelection() && GetSelection()->GetItemCount() > 0; }
bool ClearSelectedObjectsCommandC::Execute() {
  if (!CanExecute()) return false;
  GetSelection()->Clear();
  return true;
}

bool ShowIfcLinesCommandC::CanExecute() {
  return GetGsv() && InterfaceAccessorC::GetIfcEngine() && !GetGsv()->AreIfcLinesShown();
}
bool ShowIfcLinesCommandC::Execute() { return CanExecute() && (GetGsv()->ShowIfcLines(true), true); }
bool HideIfcLinesCommandC::CanExecute() {
  return GetGsv() && InterfaceAccessorC::GetIfcEngine() && GetGsv()->AreIfcLinesShown();
}
bool HideIfcLinesCommandC::Execute() { return CanExecute() && (GetGsv()->ShowIfcLines(false), true); }

MapCommandFactoryContainerC* MapCommandFactoryContainerC::Instance() {
  static MapCommandFactoryContainerC container;
  return &container;
}
std::unique_ptr<UTL::CommandI> MapCommandFactoryContainerC::CreateCommandObject(int id) {
  if (id == CMD_CLEAR_SELECTED_OBJECT) return std::make_unique<ClearSelectedObjectCommandC>();
  if (id == CMD_CLEAR_SELECTED_OBJECTS) return std::make_unique<ClearSelectedObjectsCommandC>();
  if (id == CMD_HIDE_IFC_LINES) return std::make_unique<HideIfcLinesCommandC>();
  if (id == CMD_SHOW_IFC_LINES) return std::make_unique<ShowIfcLinesCommandC>();
  const auto entry = Entries().find(id);
  if (entry != Entries().end()) return std::make_unique<StandardCommandC>(&entry->second);
  return IsNeverOffered(id) ? std::make_unique<StandardCommandC>(nullptr) : nullptr;
}
}
