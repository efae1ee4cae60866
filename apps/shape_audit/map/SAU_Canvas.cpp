#include "map/SAU_Canvas.h"

#include "brannlib/math/ZETAEx_Vector.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
Canvas::Canvas(GSV::GeospatialViewCtrlC* map) : m_map(map) {}
Canvas::~Canvas() = default;
GSV::GeospatialViewCtrlC* Canvas::GetGsvCtrl() const { return m_map; }

// --- layers

Canvas::LayerS* Canvas::Find(const std::string& name) {
  const auto found = std::find_if(m_layers.begin(), m_layers.end(), [&](const LayerS& l) { return l.name == name; });
  return found == m_layers.end() ? nullptr : &*found;
}
GSV::AppDataManagerI* Canvas::GetManager(const LayerS& layer) const { return m_map->GetViewAppDataManager(layer.view); }
void Canvas::AddLayer(const char* name, int view, unsigned flags) {
  if (QTN_ASSERT(!Find(name))) m_layers.push_back({name, view, flags, {}});
}
void Canvas::Clear() {
  for (const LayerS& layer : std::vector(m_layers)) {
    BeginLayer(layer.name.c_str());
    EndLayer();
  }
}
void Canvas::FitViews(std::function<bool(int view)> isToFit) {
  m_isToFit = std::move(isToFit);
  m_shown.Attach(m_map->GetShownSubject());
}
void Canvas::BeginLayer(const char* name) {
  LayerS* const layer = Find(name);
  if (!QTN_ASSERT(layer)) return;
  layer->drawn = 0;
  m_active = size_t(layer - m_layers.data());
  m_map->BeginUpdate();
}
void Canvas::EndLayer() {
  if (!QTN_ASSERT(m_active < m_layers.size())) return;
  LayerS& layer = m_layers[std::exchange(m_active, SIZE_MAX)];
  GSV::AppDataManagerI* const manager = GetManager(layer);
  for (size_t i = layer.drawn; manager && i < layer.items.size(); ++i) manager->RemoveAppData(layer.items[i].id);
  layer.items.resize(std::min(layer.drawn, layer.items.size()));
  m_map->EndUpdate();
}

// --- drawing

void Canvas::SetFrame(const ZETA::Matrix4C* fromJob) { m_frame = fromJob ? std::optional(*fromJob) : std::nullopt; }
void Canvas::SetStyle(GSV::LineStyleT style, const char* colour) { m_style = style, m_colour = colour; }
GSV::CoordPntC Canvas::ToMap(const Point& point) const {
  const Point p = m_frame ? m_frame->Apply(point) : point;
  return {p.y, p.x, p.z};
}

int Canvas::Draw(KindT kind, const std::function<bool(GSV::AppDataManagerI&, int)>& update,
                 const std::function<int(GSV::AppDataManagerI&, unsigned)>& add) {
  if (!QTN_ASSERT(m_active < m_layers.size())) return -1;
  LayerS& layer = m_layers[m_active];
  GSV::AppDataManagerI* const manager = GetManager(layer);
  if (!QTN_ASSERT(manager)) return -1;
  if (layer.drawn < layer.items.size()) {
    ItemS& former = layer.items[layer.drawn];
    if (former.kind == kind && update && update(*manager, former.id)) return layer.items[layer.drawn++].id;
    manager->RemoveAppData(former.id);
    layer.items.erase(layer.items.begin() + std::ptrdiff_t(layer.drawn));
  }
  const int id = add(*manager, layer.flags);
  if (id <= 0) return -1;
  layer.items.insert(layer.items.begin() + std::ptrdiff_t(layer.drawn++), {id, kind});
  return id;
}

int Canvas::DrawLine(std::span<const Point> points, bool closed) {
  if (points.size() < 2) return -1;
  std::vector<GSV::CoordPntC> places;
  for (const Point& point : points) places.push_back(ToMap(point));
  if (closed) places.push_back(places.front());
  const GSV::CoordPntVecT line(places.begin(), places.end());
  return Draw(
      K_Line, [&](auto& manager, int id) { return manager.UpdateAppData(id, line, m_style, m_colour.c_str()); },
      [&](auto& manager, unsigned flags) { return manager.AddLine(line, m_style, m_colour.c_str(), flags); });
}
int Canvas::DrawArrow(const Point& from, const Point& to) {
  const GSV::CoordPntVecT line(ToMap(from), ToMap(to));
  return Draw(
      K_Arrow, [&](auto& manager, int id) { return manager.UpdateAppData(id, line, m_style, m_colour.c_str()); },
      [&](auto& manager, unsigned flags) {
        return manager.AddArrow(line, m_style, GSV::AHP_End, m_colour.c_str(), flags);
      });
}
int Canvas::DrawCircle(const Point& centre, const Point& normal, double radius) {
  constexpr int chords = 90;
  std::vector<Point> basis{normal};
  if (ZETAEx::ComputeOrthogonalComplement(basis) <= 1e-10) return -1;
  std::vector<Point> points;
  for (int i = 0; i < chords; ++i) {
    const double angle = 2 * std::numbers::pi * i / chords;
    points.push_back(centre + radius * std::cos(angle) * basis[1] + radius * std::sin(angle) * basis[2]);
  }
  return DrawLine(points, true);
}
int Canvas::DrawShape(const GMP::GeometryC& shape) {
  return Draw(
      K_Shape, [&](auto& manager, int id) { return manager.UpdateAppData(id, shape, m_style, m_colour.c_str()); },
      [&](auto& manager, unsigned flags) { return manager.AddGeometry(shape, m_style, m_colour.c_str(), {}, flags); });
}
int Canvas::DrawSymbol(const Point& point, GSV::SymbolT symbol, const StringC& name) {
  const GSV::CoordPntC place = ToMap(point);
  return Draw(
      K_Symbol, [&](auto& manager, int id) { return manager.UpdateAppData(id, place, symbol, name); },
      [&](auto& manager, unsigned flags) { return manager.AddPoint(place, symbol, name, flags); });
}
int Canvas::DrawLabel(const Point& point, const StringC& text) { return DrawSymbol(point, GSV::SYM_NoSymbol, text); }
int Canvas::DrawMany(int corners, std::span<const Point> points, std::vector<uint32_t> argb) {
  std::vector<GSV::CoordPntC> places;
  places.reserve(points.size());
  for (const Point& point : points) places.push_back(ToMap(point));
  const int size = corners == 1 ? Options.pointSize : 1;
  return Draw(K_Many, nullptr, [&](auto& manager, unsigned flags) {
    return manager.AddMany(corners, std::move(places), std::move(argb), size, flags);
  });
}
void Canvas::SelectItem(int id) {
  GSV::SelectionC& selection = *m_map->GetSelection();
  if (id > 0 && !(selection.GetItem(0) == GSV::ItemT(nullptr, GSV::OT_AppData, uint32_t(id))))
    selection.SelectAppData(id);
}

// --- drawers

ReferenceDrawer::~ReferenceDrawer() = default;
void ReferenceDrawer::DrawModel(Canvas&, const ReferenceI&) const {}
void ReferenceDrawer::Draw(Canvas& canvas, const ReferenceI&, const ProjectionData& data, const Point& measured) const {
  canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
  canvas.DrawLine(std::array{measured, data.GetFoot()});
}

CanvasLayerC::CanvasLayerC(Canvas& canvas, const char* name, const ZETA::Matrix4C* fromJob) : m_canvas(canvas) {
  canvas.BeginLayer(name);
  canvas.SetFrame(fromJob);
}
CanvasLayerC::~CanvasLayerC() {
  m_canvas.SetFrame(nullptr);
  m_canvas.EndLayer();
}
}
