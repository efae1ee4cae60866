#include "results/SAU_ResultsView.h"

#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "app/Registry.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "design/Ifc.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "layers/SAU_CausewayLayer.h"
#include "points/SAU_PointCloud.h"
#include "results/SAU_PointNewController.h"
#include "results/SAU_ReferenceSurveyPage.h"
#include "surfaces/SAU_SurfaceDrawers.h"

namespace SAU {
namespace {
enum LayerT { LY_Model, LY_Cloud, LY_Survey, LY_Projection, LY_Triangles };
constexpr const char* LAYERS[] = {"Model", "Cloud", "Survey", "Proj", "Triangles"};
constexpr int SMALL_DOT = 2, LARGE_DOT = 5;

ODM::DbDatabaseC* GetDataJob() {
  return ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DataJob);
}
}

DrawOptions GetDrawOptions(const AppModel& model) {
  using ConfigT = AppConfigModel;
  const ConfigT& config = *model.GetConfigModel();
  const auto rules = model.GetRules();
  int size = ConfigT::PCS_Large;
  config.GetItemVal(ConfigT::MI_PointSize, size);
  return {config.GetFlag(ConfigT::MI_ShowMeshContour),
          config.GetFlag(ConfigT::MI_ShowMeshFaces),
          config.GetFlag(ConfigT::MI_ShowMeshFacesNormals),
          config.GetFlag(ConfigT::MI_ShowPrimitives),
          config.GetReal(ConfigT::MI_MeshFacesNormalsSize),
          size == ConfigT::PCS_Small ? SMALL_DOT : LARGE_DOT,
          rules.invert,
          rules.offset};
}

ResultsViewC::ResultsViewC(GUI::TabbedControllerC& screen, AppModel& model) : m_screen(screen), m_model(model) {}

std::unique_ptr<GSV::GeospatialViewCtrlC> ResultsViewC::CreateMap() {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  m_map = map.get();
  ABLEx::SurveyMapT options;
  options.Menu = 0;
  options.Selectable = GSV::ObjectTypeSetC{GSV::OT_Point, GSV::OT_AppData, GSV::OT_CadPoint, GSV::OT_Ifc};
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*map, options));
  map->GetSelection()->SetMultiSelectionMode(false);
  m_taps.Attach(map->GetSelection()->GetSubject());
  m_canvas = std::make_unique<Canvas>(m_map);
  const bool isRoad = dynamic_cast<const CausewayLayer*>(m_model.GetReference().get());  // far longer than a site
  m_canvas->AddLayer(LAYERS[LY_Model], GSV::GSV_Orbital,
                     isRoad || HasComparedPoints() ? GSV::ADF_NotInExtents : GSV::ADF_None);
  for (const LayerT layer : {LY_Cloud, LY_Survey})
    m_canvas->AddLayer(LAYERS[layer], GSV::GSV_Orbital, GSV::ADF_Selectable);
  m_canvas->AddLayer(LAYERS[LY_Triangles], GSV::GSV_Orbital, GSV::ADF_Selectable);
  m_canvas->AddLayer(LAYERS[LY_Projection], GSV::GSV_Plan, GSV::ADF_NotInExtents);
  return map;
}

bool ResultsViewC::HasComparedPoints() const {
  size_t count = 0;
  for (const VectorPointCloud& cloud : m_model.GetClouds())
    if (cloud.IsCalculated()) count += cloud.GetPointCount();
  return count > 1;
}

void ResultsViewC::AddPages(ABL::SurveyModelC* survey) {
  const auto icon = [](const wchar_t* name) { return GUI::GetAppResourceUrl(SAU_APP_ID, name); };
  m_values = m_screen.AddPage(std::make_unique<ReferenceSurveyPage>(m_model, survey), Text(P_SAU_PRJ_DISTANCE),
                              icon(L"TabIcons/SurveyProjection.svg"));
  m_colours = m_screen.AddPage(std::make_unique<ColorScalePage>(), Text(TT_SAU_CFG_COLOR_SCALE),
                               icon(L"TabIcons/ColorScale.svg"));
}

// --- what changes with the data

void ResultsViewC::ShowColours() {
  const auto scale = m_model.GetConfigModel()->GetColorScale();
  m_model.UpdateStatistics();
  m_colours->Show(*scale, ComputeHistogram(m_model.GetValues(ProjectionData::S_Distance), scale->GetClasses()));
  m_values->ShowColours();
}

// On a terrain model, drawings and building models would cover the points; of a road there is its layer alone.
void ResultsViewC::ShowJobObjects() {
  const auto reference = m_model.GetReference();
  if (std::exchange(m_reference, reference) == reference) return;  // the user may have shown others since
  int source = RS_Undefined;
  uint32_t layer = 0;
  m_model.GetItemVal(MI_ReferenceSource, source);
  m_model.GetItemVal(MI_ReferenceRoadLayerId, layer);
  m_map->SetVisibleTypes(source == RS_Dtm ? GSV::ObjectTypeSetC{GSV::OT_Point, GSV::OT_Line, GSV::OT_Area,
                                                                GSV::OT_Stringline, GSV::OT_Layer, GSV::OT_AppData}
                                          : GSV::ObjectTypeSetC::All());
  m_map->SetVisibleLayers(layer > 0 ? std::vector{layer} : std::vector<uint32_t>());
}

void ResultsViewC::Refresh() {
  m_model.FollowPoints();
  ShowJobObjects();
  m_canvas->Options = GetDrawOptions(m_model);
  auto chosen = m_chosen;
  const uint32_t object = m_objectJob == GetDataJob() ? m_object : 0;
  const GSV::ItemT tapped = m_map->GetSelection()->GetItem(0);
  ClearChoice();
  ShowColours();
  m_map->BeginUpdate();
  if (std::exchange(m_triangles, -1) > 0) const CanvasLayerC layer(*m_canvas, LAYERS[LY_Triangles]);
  {
    const CanvasLayerC layer(*m_canvas, LAYERS[LY_Model]);
    if (const auto reference = m_model.GetReference()) GetDrawer(*reference).DrawModel(*m_canvas, *reference);
  }
  DrawPoints(AppModel::CL_Compared);
  DrawPoints(AppModel::CL_Survey);
  if (chosen && chosen->isAim) {
    ShowAim(chosen->place);
  } else if (chosen && chosen->source.GetId().IsEmpty()) {
    Choose(chosen->place);
  } else if (const auto place = chosen ? FindPlace(chosen->source) : std::nullopt) {
    Choose(*place, chosen->source);
  }
  if (object != 0) ShowObject(object);
  if (m_chosen || m_object != 0)  // for the menu
    m_map->GetSelection()->Select({tapped.GetDatabase(), tapped.GetObjectType(), tapped.GetUniqueId()});
  m_map->EndUpdate();
}

void ResultsViewC::RefreshOnReturn() {
  const auto reference = m_model.GetReference();
  const bool isChoosing = IsChoosingTriangle();
  const int tapped = m_triangle;
  Refresh();
  if (!isChoosing || m_model.GetReference() != reference) return;
  ChooseTriangle();
  m_triangle = tapped;
  if (tapped >= 0) m_canvas->SelectItem(m_triangles);  // for the menu
}

void ResultsViewC::RefreshSurvey() {
  ShowColours();
  DrawPoints(AppModel::CL_Survey);
}

// Those that were measured here have arrows, too: from above an upright one is nothing.
void ResultsViewC::DrawPoints(AppModel::CloudT which) {
  const bool haveArrows = which == AppModel::CL_Survey;
  const CanvasLayerC layer(*m_canvas, LAYERS[haveArrows ? LY_Survey : LY_Cloud]);
  const VectorPointCloud& cloud = m_model.GetClouds()[which];
  const auto scale = m_model.GetConfigModel()->GetColorScale();
  const auto rules = m_model.GetRules();
  const auto deviations = cloud.GetScalars(ProjectionData::S_Distance);
  const bool asLines = !haveArrows && m_model.GetConfigModel()->GetFlag(AppConfigModel::MI_ShowNormalVector);
  std::vector<Point> points;
  std::vector<uint32_t> colours;
  m_drawn[which].points.clear();
  if (haveArrows) m_arrows.clear();
  for (uint32_t i = 0; i < deviations.size(); ++i) {
    if (!rules.IsWithin(deviations[i])) continue;
    const Rgb colour = scale->GetColor(deviations[i]);
    m_drawn[which].points.push_back(i);
    points.push_back(cloud.GetPoints()[i]);
    if (asLines) points.push_back(cloud.GetProjection(i).GetFoot());
    colours.push_back(ToArgb(colour));
    if (!haveArrows) continue;
    m_canvas->SetStyle(GSV::LS_Solid, ColorToHtml(colour).ToAscii().c_str());
    m_arrows[m_canvas->DrawArrow(points.back(), cloud.GetProjection(i).GetFoot())] = i;
  }
  m_drawn[which].item = m_canvas->DrawMany(asLines ? 2 : 1, points, std::move(colours));
}

// --- one triangle

void ResultsViewC::ChooseTriangle() {
  const auto mesh = std::dynamic_pointer_cast<const Mesh>(m_model.GetReference());
  if (!QTN_ASSERT(mesh)) return;
  ClearChoice();
  m_canvas->Clear();
  constexpr uint32_t black = 0xFF000000;
  const CanvasLayerC layer(*m_canvas, LAYERS[LY_Triangles]);
  m_triangles = DrawTriangles(*m_canvas, *mesh, black);
}

// --- the chosen point

bool ResultsViewC::IsPointTapped() const {
  const GSV::SelectionC& tapped = *m_map->GetSelection();
  const int withoutDeviation = tapped.GetCount(GSV::OT_CadPoint) + tapped.GetCount(GSV::OT_Ifc);
  return IsChoosingTriangle() || tapped.GetItemCount() > withoutDeviation;
}

void ResultsViewC::OnTapped(int id, int kind) {
  if (IsChoosingTriangle()) {
    if (kind == GSV::OT_None) return Refresh();  // cleared from the menu
    m_triangle = id == m_triangles ? m_map->GetViewAppDataManager(GSV::GSV_Orbital)->GetTappedElement(id) : -1;
    return;
  }
  if (m_map->GetSelection()->GetItemCount() == 0) return ClearChoice();
  if (kind == GSV::OT_Point) return TapJobPoint();
  if (kind == GSV::OT_AppData) return TapCloudPoint(id);
  if (kind == GSV::OT_Ifc) return ShowObject(m_map->GetSelection()->GetItem(GSV::OT_Ifc, 0).GetUniqueId());
}

// It stays selected, for the menu. No deviation belongs to it: that of the instrument goes on.
void ResultsViewC::ShowObject(uint32_t id) {
  m_object = id;
  m_objectJob = GetDataJob();
  if (!m_chosen || !m_chosen->isAim) ClearDeviation();
  ShowObjectName();
}
void ResultsViewC::ShowObjectName() {
  ABL::IfcEngineI* const engine = ABL::InterfaceAccessorC::GetIfcEngine();
  const auto* object = engine ? engine->GetObject(m_object) : nullptr;
  if (!object) return;
  m_model.SetItemVal(MI_IfcName, object->GetName());
  m_model.SetItemVal(MI_IfcClass, object->GetClassName());
}

void ResultsViewC::TapJobPoint() {
  const GSV::ItemT item = m_map->GetSelection()->GetItem(GSV::OT_Point, 0);
  if (!item.GetDatabase()) return;
  ODM::KeptPointC point = item.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId());
  const auto place = FindPlace(point);
  place ? Tap(*place, point) : ClearChoice();
}

void ResultsViewC::TapCloudPoint(int item) {
  const auto which = item == m_drawn[AppModel::CL_Compared].item ? AppModel::CL_Compared : AppModel::CL_Survey;
  const int element = m_map->GetViewAppDataManager(GSV::GSV_Orbital)->GetTappedElement(item);
  const auto arrow = m_arrows.find(item);
  if (element < 0 && arrow == m_arrows.end()) return;
  const uint32_t index = element < 0 ? arrow->second : m_drawn[which].points[size_t(element)];
  const VectorPointCloud& cloud = m_model.GetClouds()[which];
  Tap(cloud.GetPoints()[index], cloud.GetSource(index));
}

// A second time, it is let go: the instrument shows its own deviation again.
void ResultsViewC::Tap(const Point& place, const ODM::KeptPointC& source) {
  const bool isChosen =
      m_chosen && !m_chosen->isAim && m_chosen->source.GetId() == source.GetId() && IsSame(m_chosen->place, place);
  isChosen ? ClearChoice() : Choose(place, source);
}

void ResultsViewC::Choose(const Point& place, const ODM::KeptPointC& source) {
  m_object = 0;
  if (!ShowDeviation(place, source)) m_map->GetSelection()->Clear();
}

void ResultsViewC::ShowAim(const std::optional<Point>& place) {
  if (!place)
    ClearDeviation();
  else if (ShowDeviation(*place, {}))
    m_chosen->isAim = true;
  if (m_object != 0 && m_model.IsItemEmpty(MI_IfcName)) ShowObjectName();  // the reference has none there
}

bool ResultsViewC::ShowDeviation(const Point& place, const ODM::KeptPointC& source) {
  const ProjectionData data = m_model.Compare(place);
  if (!data.IsValid()) {
    ClearDeviation();
    if (!std::isnan(data[ProjectionData::S_Chainage])) m_model.SetChosenPoint(source.GetId(), place, data);
    return false;
  }
  m_chosen = {place, source, data};
  m_model.SetChosenPoint(source.GetId(), place, data);
  const CanvasLayerC layer(*m_canvas, LAYERS[LY_Projection]);
  const ReferenceI& member = m_model.GetReference()->GetMember(data);
  GetDrawer(member).Draw(*m_canvas, member, data, place);
  const Rgb colour = m_model.GetConfigModel()->GetColorScale()->GetColor(data[ProjectionData::S_Distance]);
  m_canvas->SetStyle(GSV::LS_Solid, ColorToHtml(colour).ToAscii().c_str());
  m_canvas->DrawArrow(place, data.GetFoot());
  m_canvas->DrawSymbol(data.GetFoot(), GSV::SYM_NodeOpen);
  return true;
}

void ResultsViewC::StorePoint() {
  constexpr int CTL_StorePoint = 4;  // a survey has others before it
  m_screen.RemoveController(CTL_StorePoint);
  QTN_ASSERT(m_screen.Run(CTL_StorePoint, [this] { return std::make_unique<PointNewController>(*this); }));
}

void ResultsViewC::DrawSection(const ReferenceI& section, const Point& origin, const Point& normal) {
  const CanvasLayerC layer(*m_canvas, LAYERS[LY_Projection]);
  m_canvas->SetStyle(GSV::LS_Solid, COLOUR_Reference);
  m_canvas->DrawLine(std::array{origin, origin + normal});
  GetDrawer(section).DrawModel(*m_canvas, section);
}

void ResultsViewC::ClearDeviation() {
  m_chosen.reset();
  m_model.ClearChosenPoint();
  const CanvasLayerC layer(*m_canvas, LAYERS[LY_Projection]);
}
void ResultsViewC::ClearChoice() {
  m_object = 0;
  m_triangle = -1;
  m_map->GetSelection()->Clear();
  ClearDeviation();
}
}
