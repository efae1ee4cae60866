#include "AppData.h"

#include "Colour.h"
#include "Curves.h"
#include "MapState.h"

namespace GSV {
AppDataManagerI::~AppDataManagerI() = default;

AppDataManagerC::AppDataManagerC(MapStateC& map, std::vector<ViewParamC> views)
    : m_map(map), m_views(std::move(views)) {}
AppDataManagerC::~AppDataManagerC() = default;

const ViewParamC* AppDataManagerC::FindView(GeospatialViewTypeT view) const {
  const auto found = std::ranges::find(m_views, view, &ViewParamC::eView);
  return found == m_views.end() ? nullptr : &*found;
}

const DrawItemS* AppDataManagerC::Find(int id) const {
  const auto found = m_items.find(id);
  if (found == m_items.end()) return nullptr;
  const AppItemS& item = found->second;
  if (item.drawn.points.empty()) Place(item, 0.01);
  item.drawn.selected = m_map.selection.IsSelected({nullptr, OT_AppData, static_cast<uint32_t>(id)});
  return &item.drawn;
}

void AppDataManagerC::Visit(double sagitta, const std::function<void(const DrawItemS&)>& visit) const {
  for (const bool onTop : {false, true}) {
    for (const auto& [id, item] : m_items) {
      const bool symbol = item.drawn.kind == SceneItemS::Symbol || item.drawn.kind == SceneItemS::Dot;
      if (bool(item.drawn.flags & ADF_OnTop) != onTop || (!symbol && !m_lines)) continue;
      Place(item, sagitta);
      item.drawn.selected = m_map.selection.IsSelected({nullptr, OT_AppData, static_cast<uint32_t>(id)});
      if (item.drawn.corners) {  // without labels, and too large to copy
        if (!symbol || m_symbols) visit(item.drawn);
        continue;
      }
      if (m_labels && m_symbols) {
        visit(item.drawn);
        continue;
      }
      DrawItemS part = item.drawn;
      if (!m_labels) part.label.Empty();
      if (symbol && !m_symbols) part.kind = SceneItemS::Symbol, part.symbol = SYM_NoSymbol;
      visit(part);
    }
  }
}

void AppDataManagerC::Place(const AppItemS& item, double sagitta) const {
  if (item.onItem) {
    const DrawItemS* line = Find(item.onItem);
    item.drawn.points = line ? line->points : std::vector<CoordPntC>();
  } else if (item.onObject.pDatabase) {
    item.drawn.points = m_map.GetLineOf(item.onObject, sagitta);
  } else if (item.shape && (item.sagitta == 0 || sagitta < item.sagitta / 2 || sagitta > item.sagitta * 8)) {
    item.drawn.points = SplitGeometry(*item.shape, sagitta);
    item.sagitta = sagitta;
  }
}

AppDataManagerC::AppItemS AppDataManagerC::MakeItem(SceneItemS::KindT kind, unsigned flags) const {
  AppItemS item{};
  item.drawn.type = OT_AppData;
  item.drawn.kind = kind;
  item.drawn.symbol = SYM_NoSymbol;
  item.drawn.argb = 0xFF000000;
  item.drawn.flags = flags;
  item.drawn.headSize = 1;
  item.drawn.lineWidth = flags & ADF_Emphasised ? 4 : 2;
  return item;
}

int AppDataManagerC::Add(AppItemS item) {
  const int id = m_map.TakeItemId();
  item.drawn.id = id;
  item.drawn.objectId = static_cast<uint32_t>(id);
  m_items.emplace(id, std::move(item));
  m_map.ItemsChanged();
  return id;
}

int AppDataManagerC::AddPoint(const CoordPntC& at, SymbolT symbol, const StringC& name, unsigned flags) {
  if (at.IsEmpty()) return -1;
  AppItemS item = MakeItem(SceneItemS::Symbol, flags);
  item.drawn.points = {at};
  item.drawn.symbol = symbol;
  item.drawn.label = name;
  return Add(std::move(item));
}

int AppDataManagerC::AddPoint(const CoordPntC& at, int size, const char* colour, const StringC& name, unsigned flags) {
  if (at.IsEmpty()) return -1;
  AppItemS item = MakeItem(SceneItemS::Dot, flags);
  item.drawn.points = {at};
  item.drawn.size = size;
  item.drawn.argb = ParseColour(colour);
  item.drawn.label = name;
  return Add(std::move(item));
}

int AppDataManagerC::AddLine(const CoordPntVecT& points, LineStyleT style, const char* colour, unsigned flags) {
  return AddArrow(points, style, AHP_None, colour, flags);
}

int AppDataManagerC::AddArrow(const CoordPntVecT& points, LineStyleT style, ArrowHeadPosT head, const char* colour,
                              unsigned flags) {
  if (points.size() < 2) return -1;
  AppItemS item = MakeItem(head == AHP_None ? SceneItemS::Line : SceneItemS::Arrow, flags);
  item.drawn.points = points;
  item.drawn.closed = points.size() > 3 && points.front() == points.back();
  if (item.drawn.closed && flags & ADF_Selectable) item.drawn.kind = SceneItemS::Fill;
  item.drawn.style = style;
  item.drawn.head = head;
  item.drawn.argb = ParseColour(colour);
  return Add(std::move(item));
}

int AppDataManagerC::AddRay(const CoordPntVecT& points, LineStyleT style, const char* colour) {
  if (points.size() < 2) return -1;
  AppItemS item = MakeItem(SceneItemS::Ray, ADF_None);
  item.drawn.points = points;
  item.drawn.style = style;
  item.drawn.argb = ParseColour(colour);
  return Add(std::move(item));
}

void AppDataManagerC::SetShape(AppItemS& item, const GMP::GeometryC& shape) {
  item.sagitta = 0;
  if (const auto* point = dynamic_cast<const GMP::Point3DC*>(&shape)) {
    item.shape.Reset();
    item.drawn.points = {*point};
    if (item.drawn.kind == SceneItemS::Symbol || item.drawn.kind == SceneItemS::Dot) return;
    item.drawn.kind = SceneItemS::Dot;
    item.drawn.size = 8;
    return;
  }
  item.shape = shape.Clone();
  item.drawn.points.clear();
  item.drawn.closed = IsClosedCurve(shape);
  const bool arrow = item.drawn.kind == SceneItemS::Arrow || item.drawn.kind == SceneItemS::Ray;
  if (!arrow)
    item.drawn.kind = item.drawn.closed && item.drawn.flags & ADF_Selectable ? SceneItemS::Fill : SceneItemS::Line;
}

int AppDataManagerC::AddGeometry(const GMP::GeometryC& shape, LineStyleT style, const char* colour, const StringC& name,
                                 unsigned flags) {
  if (shape.IsEmpty()) return -1;
  AppItemS item = MakeItem(SceneItemS::Line, flags);
  SetShape(item, shape);
  item.drawn.style = style;
  item.drawn.argb = ParseColour(colour);
  item.drawn.label = name;
  return Add(std::move(item));
}

int AppDataManagerC::AddMany(int corners, std::vector<CoordPntC> points, std::vector<uint32_t> argb, int size,
                             unsigned flags) {
  if (corners < 1 || corners > 3 || argb.empty() || points.size() != argb.size() * static_cast<size_t>(corners))
    return -1;
  AppItemS item = MakeItem(corners == 1 ? SceneItemS::Dot : SceneItemS::Line, flags);
  item.drawn.corners = corners;
  item.drawn.points = std::move(points);
  item.drawn.colours = std::make_shared<const std::vector<uint32_t>>(std::move(argb));
  item.drawn.size = std::max(1, size);
  item.drawn.lineWidth = item.drawn.size * (flags & ADF_Emphasised ? 2 : 1);
  return Add(std::move(item));
}

int AppDataManagerC::GetTappedElement(int itemId) const {
  return m_items.contains(itemId) && m_map.tapped.item == itemId ? m_map.tapped.index : -1;
}

AppDataManagerC::AppItemS AppDataManagerC::MakeHead(ArrowHeadPosT head, int offset, double size) const {
  AppItemS item = MakeItem(SceneItemS::Arrow, ADF_NotInExtents);
  item.drawn.headOnly = true;
  item.drawn.head = head;
  item.drawn.headOffset = offset;
  item.drawn.headSize = size;
  return item;
}

int AppDataManagerC::AddArrowOnItem(int itemId, ArrowHeadPosT head, int offset, double size) {
  const auto line = m_items.find(itemId);
  if (line == m_items.end() || line->second.onItem || line->second.onObject.pDatabase || line->second.drawn.corners)
    return -1;
  AppItemS item = MakeHead(head, offset, size);
  item.onItem = itemId;
  item.drawn.argb = line->second.drawn.argb;
  return line->second.heads.emplace_back(Add(std::move(item)));
}

int AppDataManagerC::AddArrowOnObject(const UniqueObjectIdT& object, ArrowHeadPosT head, int offset, double size) {
  if (!object.pDatabase) return -1;
  AppItemS item = MakeHead(head, offset, size);
  item.onObject = object;
  return Add(std::move(item));
}

bool AppDataManagerC::Change(int id, const std::function<void(AppItemS&)>& change) {
  const auto found = m_items.find(id);
  if (found == m_items.end() || found->second.drawn.corners) return false;
  change(found->second);
  m_map.ItemsChanged();
  return true;
}

bool AppDataManagerC::UpdateAppData(int id, const CoordPntC& at) {
  return Change(id, [&](AppItemS& i) { i.drawn.points = {at}, i.shape.Reset(); });
}
bool AppDataManagerC::UpdateAppData(int id, const CoordPntC& at, SymbolT symbol, const StringC& name) {
  return Change(id, [&](AppItemS& i) {
    i.drawn.kind = SceneItemS::Symbol;
    i.drawn.points = {at}, i.drawn.symbol = symbol, i.drawn.label = name;
  });
}
bool AppDataManagerC::UpdateAppData(int id, const CoordPntC& at, int size, const char* colour, const StringC& name) {
  return Change(id, [&](AppItemS& i) {
    i.drawn.kind = SceneItemS::Dot;
    i.drawn.points = {at}, i.drawn.size = size, i.drawn.argb = ParseColour(colour);
    if (!name.IsEmpty()) i.drawn.label = name;
  });
}
bool AppDataManagerC::UpdateAppData(int id, const CoordPntVecT& points) {
  return Change(id, [&](AppItemS& i) { i.drawn.points = points, i.shape.Reset(); });
}
bool AppDataManagerC::UpdateAppData(int id, const CoordPntVecT& points, LineStyleT style, const char* colour) {
  return UpdateAppData(id, points) && UpdateAppData(id, style, colour);
}
bool AppDataManagerC::UpdateAppData(int id, const GMP::GeometryC& shape) {
  return Change(id, [&](AppItemS& i) { SetShape(i, shape); });
}
bool AppDataManagerC::UpdateAppData(int id, const GMP::GeometryC& shape, LineStyleT style, const char* colour) {
  return UpdateAppData(id, shape) && UpdateAppData(id, style, colour);
}
bool AppDataManagerC::UpdateAppData(int id, const GMP::GeometryC& shape, const StringC& name) {
  return UpdateAppData(id, shape) && Change(id, [&](AppItemS& i) { i.drawn.label = name; });
}
bool AppDataManagerC::UpdateAppData(int id, LineStyleT style, const char* colour) {
  return Change(id, [&](AppItemS& i) { i.drawn.style = style, i.drawn.argb = ParseColour(colour); });
}
bool AppDataManagerC::UpdateAppData(int id, const char* colour) {
  return Change(id, [&](AppItemS& i) { i.drawn.argb = ParseColour(colour); });
}

bool AppDataManagerC::RemoveAppData(int id) {
  const auto removed = m_items.extract(id);
  if (removed.empty()) return false;
  m_map.ForgetAppItem(id);
  for (const int head : removed.mapped().heads) RemoveAppData(head);
  m_map.ItemsChanged();
  return true;
}
void AppDataManagerC::RemoveAll() {
  for (const auto& [id, item] : std::exchange(m_items, {})) m_map.ForgetAppItem(id);
  m_map.ItemsChanged();
}
void AppDataManagerC::BeginUpdate() { m_map.BeginUpdate(); }
void AppDataManagerC::EndUpdate() { m_map.EndUpdate(); }
void AppDataManagerC::SetDeclutter(bool on) { m_declutter = on, m_map.ItemsChanged(); }
void AppDataManagerC::SetShowSymbols(bool on) { m_symbols = on, m_map.ItemsChanged(); }
void AppDataManagerC::SetShowLines(bool on) { m_lines = on, m_map.ItemsChanged(); }
void AppDataManagerC::SetShowLabels(bool on) { m_labels = on, m_map.ItemsChanged(); }
void AppDataManagerC::SetHeightScale(float scale) {
  if (scale > 0) m_heightScale = scale, m_map.ItemsChanged();
}
}
