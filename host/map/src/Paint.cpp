#include "Elements.h"
#include "MapState.h"
#include "Symbols.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"
#include "measure/Sensor.h"

namespace GSV {
namespace {
constexpr uint32_t BLACK = 0xFF000000, HALO = 0xFFFFB000, GOOD = 0xFF007000, BAD = 0xFFC00000, GREY = 0xFF909090;
constexpr int TEXT_HEIGHT = 18, LETTER = 13, LETTER_HEIGHT = 14, BLANK = 5;  // of most letters
constexpr double SAME_PLACE = 6, INFO_HEIGHT = 28;
constexpr double BESIDE = 11, CLEAR = 16, NEAR = 9;  // from a point to its own id, to others, to others in a crowd
constexpr double KEYS_WIDTH = 62;                    // on the right: the north arrow, and the window's keys below it
enum LabelT { LB_WhereFree, LB_OverSymbols, LB_Always };

PixelS operator+(PixelS a, PixelS b) { return {a.x + b.x, a.y + b.y}; }
PixelS operator-(PixelS a, PixelS b) { return {a.x - b.x, a.y - b.y}; }
PixelS operator*(PixelS a, double f) { return {a.x * f, a.y * f}; }
double Length(PixelS a) { return std::hypot(a.x, a.y); }

// Which parts of the picture are taken, in cells of some pixels: strips of 64 columns, each row of a strip in one word.
class CellsC {
 public:
  CellsC(int width, int height, int size)
      : m_size(size),
        m_columns(width / size + 1),
        m_rows(height / size + 1),
        m_taken(static_cast<size_t>((m_columns / STRIP + 1) * m_rows)) {}
  // Nothing else gets a place there.
  void Reserve(double x, double y, double width, double height) {
    const int left = std::max(0, ToCell(x)), top = std::max(0, ToCell(y));
    const int right = std::min(m_columns - 1, ToCell(x + width)), bottom = std::min(m_rows - 1, ToCell(y + height));
    if (left > right) return;
    for (int strip = left / STRIP; strip <= right / STRIP; ++strip) {
      const uint64_t cells = GetCells(strip, left, right);
      for (int r = top; r <= bottom; ++r) m_taken[static_cast<size_t>(strip * m_rows + r)] |= cells;
    }
  }
  // False when something lies there already, or outside the picture.
  bool IsFree(double x, double y, double width, double height) const {
    const int left = ToCell(x), right = ToCell(x + width), top = ToCell(y), bottom = ToCell(y + height);
    if (left < 0 || top < 0 || right >= m_columns || bottom >= m_rows) return false;
    for (int strip = left / STRIP; strip <= right / STRIP; ++strip) {
      const uint64_t cells = GetCells(strip, left, right);
      for (int r = top; r <= bottom; ++r) {
        if (m_taken[static_cast<size_t>(strip * m_rows + r)] & cells) return false;
      }
    }
    return true;
  }
  bool Take(double x, double y) {
    const int column = ToCell(x), row = ToCell(y);
    if (column < 0 || row < 0 || column >= m_columns || row >= m_rows) return false;
    uint64_t& taken = m_taken[static_cast<size_t>(column / STRIP * m_rows + row)];
    const uint64_t cell = uint64_t{1} << column % STRIP;
    return !(std::exchange(taken, taken | cell) & cell);
  }

 private:
  static constexpr int STRIP = 64;
  int ToCell(double pixel) const { return static_cast<int>(std::floor(std::clamp(pixel, -1e6, 1e6) / m_size)); }
  static uint64_t GetCells(int strip, int left, int right) {  // that lie in the strip
    const int from = std::max(0, left - strip * STRIP), to = std::min(STRIP - 1, right - strip * STRIP);
    return ~uint64_t{0} >> (STRIP - 1 - to + from) << from;
  }
  int m_size, m_columns, m_rows;
  std::vector<uint64_t> m_taken;
};

class MapPainterC {
 public:
  MapPainterC(const MapStateC& map, const ViewC& view, PainterI& painter)
      : m_map(map),
        m_view(view),
        m_painter(painter),
        m_width(view.GetWidth()),
        m_height(view.GetHeight()),
        m_names(m_width, m_height, 1),
        m_labels(m_names) {}

  void KeepFree(bool isDecorated);  // what will be covered
  void PaintContent();
  void PaintNavigation(const MAT::StakeCalculatorC&);
  void PaintTracked(const MapStateC::TrackedS&);
  void PaintDecoration();
  void PaintInfo();
  void PaintTexts();

 private:
  struct TextS {
    PixelS place;  // of what it names
    double gap;
    StringC text;
    LabelT kind;
    uint32_t argb;
  };
  void PaintItem(const DrawItemS&);
  void PaintPoint(const DrawItemS&);
  void PaintElements(const DrawItemS&);
  void PaintDot(PixelS, int size, uint32_t argb);
  void PaintTick(PixelS);
  LabelT GetLabelKind(const DrawItemS&) const;
  void PaintLabel(PixelS, double gap, const StringC&, LabelT, uint32_t argb = BLACK);
  std::optional<PixelS> FindRoom(const TextS&, double length) const;
  void PaintPart(const DrawItemS&, std::vector<PixelS>, uint32_t argb);
  void PaintArea(const std::vector<PixelS>&, uint32_t argb);
  void PaintRings(DrawItemS);
  void PaintLine(const std::vector<PixelS>&, LineStyleT, int width, uint32_t argb);
  void PaintHead(const std::vector<PixelS>& line, bool atEnd, const DrawItemS&, uint32_t argb);
  void PaintTriangles();
  void PaintArrow(PixelS tail, PixelS tip, double size, uint32_t argb);
  void PaintGuidance(int row, PixelS direction, double value, int kind, uint32_t argb);

  const MapStateC& m_map;
  const ViewC& m_view;
  PainterI& m_painter;
  const int m_width, m_height;
  CellsC m_names, m_labels;  // labels also keep clear of symbols
  bool m_declutter = true;
  struct ScaleBarS {
    double right;  // pixels
    StringC text;
  };
  ScaleBarS GetScaleBar() const;
  std::vector<TextS> m_texts;
  std::vector<PixelS> m_symbols;  // of points
  struct TriangleS {
    double depth;
    std::vector<PixelS> corners;
    uint32_t argb;
    bool hasLines;
  };
  std::vector<TriangleS> m_triangles;  // of surfaces and models, painted from back to front
};

// The part of a segment within `margin` of the picture: painters count in small numbers.
bool Clip(PixelS& a, PixelS& b, int width, int height) {
  const double margin = 1000;
  double from = 0, to = 1;
  const PixelS d = b - a;
  for (const auto& [p, q] : {std::pair(-d.x, a.x + margin), std::pair(d.x, width + margin - a.x),
                             std::pair(-d.y, a.y + margin), std::pair(d.y, height + margin - a.y)}) {
    if (p == 0 && q < 0) return false;
    if (p < 0) from = std::max(from, q / p);
    if (p > 0) to = std::min(to, q / p);
  }
  if (from > to) return false;
  const PixelS start = a;
  a = start + d * from, b = start + d * to;
  return true;
}

void MapPainterC::PaintLine(const std::vector<PixelS>& line, LineStyleT style, int width, uint32_t argb) {
  std::vector<PixelS> piece;
  const auto end = [&] {
    if (piece.size() > 1) m_painter.Line(piece, style, width, argb);
    piece.clear();
  };
  for (size_t i = 1; i < line.size(); ++i) {
    PixelS a = line[i - 1], b = line[i];
    if (!Clip(a, b, m_width, m_height)) {
      end();
      continue;
    }
    if (piece.empty() || Length(piece.back() - a) > 0.01) end(), piece.push_back(a);
    piece.push_back(b);
  }
  end();
}

// The point that was measured last is named before its neighbours. Of many that are picked close together, the newest
// one is named in any case.
LabelT MapPainterC::GetLabelKind(const DrawItemS& item) const {
  if (!m_declutter) return LB_Always;
  if (!item.selected) return item.newest ? LB_OverSymbols : LB_WhereFree;
  const ItemT newest = m_map.selection.GetItem(m_map.selection.GetItemCount() - 1);
  return newest == ItemT(item.job, item.type, item.objectId) ? LB_Always : LB_OverSymbols;
}

void MapPainterC::PaintLabel(PixelS at, double gap, const StringC& text, LabelT kind, uint32_t argb) {
  if (!text.IsEmpty()) m_texts.push_back({at, gap, text, kind, argb});
}

// Where a text stands beside what it names: best to its right, and clear of all other points.
std::optional<PixelS> MapPainterC::FindRoom(const TextS& t, double length) const {
  const double above = std::max(t.gap, 4.0) + TEXT_HEIGHT / 2.0;
  const double right = 0.8 * t.gap, left = -right - length, aslant = 0.7 * above;
  const std::array ways{PixelS{t.gap, 0},           PixelS{-t.gap - length, 0}, PixelS{-length / 2, -above},
                        PixelS{-length / 2, above}, PixelS{right, -aslant},     PixelS{right, aslant},
                        PixelS{left, -aslant},      PixelS{left, aslant}};
  constexpr size_t STRAIGHT = 4;
  // Which texts may try it, what must be free there, how far other points must be (a text that is nearer may be taken
  // for their id), and how many of the ways are tried.
  const std::tuple<LabelT, const CellsC*, double, size_t> attempts[] = {
      {LB_WhereFree, &m_labels, CLEAR, STRAIGHT},
      {LB_WhereFree, &m_labels, 2 * BESIDE, ways.size()},
      {LB_WhereFree, &m_labels, NEAR, STRAIGHT},
      {LB_OverSymbols, &m_labels, 0, STRAIGHT},
      {LB_OverSymbols, &m_names, 0, STRAIGHT}};
  for (const auto& [least, cells, apart, count] : attempts) {
    for (size_t i = 0; i < count && t.kind >= least; ++i) {
      const PixelS at = t.place + ways[i], middle = at + PixelS{length / 2, 0};
      const auto isNear = [&, apart = apart](const PixelS& s) {
        const double x = std::abs(s.x - middle.x) - length / 2, y = std::abs(s.y - middle.y) - LETTER_HEIGHT / 2.0;
        return x < apart && y < apart && std::hypot(std::max(x, 0.0), std::max(y, 0.0)) < apart &&
               Length(s - t.place) >= SAME_PLACE;
      };
      if (cells->IsFree(at.x, at.y - TEXT_HEIGHT / 2.0, length, TEXT_HEIGHT) && std::ranges::none_of(m_symbols, isNear))
        return at;
    }
  }
  if (t.kind != LB_Always) return {};
  return t.place + ways[t.place.x + t.gap + length > m_width - KEYS_WIDTH ? 1 : 0];
}

// Last, so that nothing covers them, and all symbols are known.
void MapPainterC::PaintTexts() {
  if (m_texts.empty()) return;
  for (const PixelS& s : m_symbols) m_labels.Reserve(s.x - 8, s.y - 8, 16, 16);  // no other id is nearer than its own
  std::ranges::stable_sort(m_texts, std::greater(), &TextS::kind);
  std::map<StringC, PixelS> written;  // a point that was measured again has its id once
  for (const TextS& t : m_texts) {
    if (t.place.x < 0 || t.place.x > m_width || t.place.y < 0 || t.place.y > m_height) continue;
    const auto [first, isNew] = written.try_emplace(t.text, t.place);
    if (!isNew && Length(first->second - t.place) < SAME_PLACE) continue;
    const double length = m_painter.GetWidth(t.text);
    const auto at = FindRoom(t, length);
    if (!at) continue;
    for (CellsC* cells : {&m_labels, &m_names})  // with a blank on both sides: 67 and 42 aren't 6742
      cells->Reserve(at->x - BLANK, at->y - TEXT_HEIGHT / 2.0, length + 2 * BLANK, TEXT_HEIGHT);
    m_painter.Text(*at, t.text, t.argb);
  }
}

void MapPainterC::PaintDot(PixelS at, int size, uint32_t argb) {
  if (size > 6) return DrawDisc(m_painter, at, size / 2.0, argb);
  const double x = std::round(at.x) - size / 2, y = std::round(at.y) - size / 2, s = size;  // whole pixels paint fast
  m_painter.Polygon({{x, y}, {x + s, y}, {x + s, y + s}, {x, y + s}}, argb);
}

// Only the element that was tapped is marked as selected.
void MapPainterC::PaintElements(const DrawItemS& item) {
  const int chosen = item.selected && m_map.tapped.item == item.id ? m_map.tapped.index : -1;
  const auto paint = [&](std::span<const PixelS> corners, int grow, uint32_t argb) {
    if (corners.size() == 1) return PaintDot(corners[0], item.size + 2 * grow, argb);
    std::vector<PixelS> line;
    line.reserve(corners.size() + 1);
    line.assign(corners.begin(), corners.end());
    if (line.size() == 3) line.push_back(corners[0]);
    PaintLine(line, LS_Solid, item.lineWidth + grow, argb);
  };
  std::vector<PixelS> marked;
  VisitElements(item, m_view,
                [&](size_t i, std::span<const PixelS> corners) { paint(corners, 0, (*item.colours)[i]); });
  if (chosen < 0) return;
  const auto first = static_cast<size_t>(chosen * item.corners);
  for (size_t i = first; i < first + static_cast<size_t>(item.corners); ++i) {
    if (const auto pixel = m_view.ToPixel(item.points[i])) marked.push_back(*pixel);
  }
  if (marked.size() != static_cast<size_t>(item.corners)) return;
  paint(marked, 8, HALO);
  paint(marked, 0, (*item.colours)[static_cast<size_t>(chosen)]);
}

// Beside a design point that is staked: its peg may be among the points that this map doesn't show.
void MapPainterC::PaintTick(PixelS at) {
  m_painter.Line({{at.x - 15, at.y - 8}, {at.x - 11, at.y - 4}, {at.x - 5, at.y - 14}}, LS_Solid, 3, GOOD);
  m_labels.Reserve(at.x - 16, at.y - 15, 12, 12);
}

void MapPainterC::PaintPoint(const DrawItemS& item) {
  const auto at = m_view.ToPixel(item.points.front());
  if (!at || at->x < -20 || at->y < -20 || at->x > m_width + 20 || at->y > m_height + 20) return;
  if (item.selected) DrawDisc(m_painter, *at, 14, HALO);
  if (item.kind == SceneItemS::Symbol) {
    DrawSymbol(m_painter, *at, item.symbol, item.pale);
    if (item.staked) PaintTick(*at);
  } else {
    PaintDot(*at, item.size, item.pale ? Pale(item.argb) : item.argb);
  }
  const double beside = item.kind == SceneItemS::Symbol && item.symbol == SYM_NoSymbol ? 0 : BESIDE;
  if (beside > 0) m_symbols.push_back(*at);
  PaintLabel(*at, beside, item.label, GetLabelKind(item), item.pale ? GREY : BLACK);
}

void MapPainterC::PaintArrow(PixelS tail, PixelS tip, double size, uint32_t argb) {
  const PixelS d = tip - tail;
  if (Length(d) < 1e-6) return;
  const PixelS ahead = d * (1 / Length(d)), side{-ahead.y, ahead.x};
  m_painter.Polygon({tip, tip - ahead * size + side * (size * 0.4), tip - ahead * size - side * (size * 0.4)}, argb);
}

void MapPainterC::PaintHead(const std::vector<PixelS>& line, bool atEnd, const DrawItemS& item, uint32_t argb) {
  std::vector<PixelS> way(line);
  if (atEnd) std::ranges::reverse(way);  // from the head inwards
  double inwards = item.headOffset;
  for (size_t i = 1; i < way.size(); ++i) {
    const double length = Length(way[i] - way[i - 1]);
    if (length <= 0) continue;
    if (inwards > length && i + 1 < way.size()) {
      inwards -= length;
      continue;
    }
    const PixelS tip = way[i - 1] + (way[i] - way[i - 1]) * std::min(1.0, inwards / length);
    const PixelS middle = tip + (way[i] - way[i - 1]) * (7 / length);
    const double size = 14 * item.headSize;
    PaintArrow(tip + (way[i] - way[i - 1]), tip, item.flags & ADF_HeadWithin ? std::min(size, length) : size, argb);
    m_labels.Reserve(middle.x - 5, middle.y - 5, 10, 10);
    return;
  }
}

void MapPainterC::PaintPart(const DrawItemS& item, std::vector<PixelS> part, uint32_t argb) {
  if (part.size() < 2) return;
  if (item.kind == SceneItemS::Ray) {
    const PixelS d = part.back() - part.front();
    if (Length(d) > 0) part.back() = part.front() + d * (2.0 * (m_width + m_height + Length(part.front())) / Length(d));
  }
  if (item.kind == SceneItemS::Fill) PaintArea(part, argb);
  if (!item.headOnly) {
    if (item.selected) PaintLine(part, LS_Solid, item.lineWidth + 8, HALO);
    PaintLine(part, item.style, item.lineWidth, argb);
  }
  if (item.head == AHP_Start || item.head == AHP_Both) PaintHead(part, false, item, argb);
  if (item.head == AHP_End || item.head == AHP_Both) PaintHead(part, true, item, argb);
  if (!item.label.IsEmpty()) {
    const PixelS a = part[(part.size() - 1) / 2], b = part[(part.size() - 1) / 2 + 1];
    PaintLabel((a + b) * 0.5 + PixelS{0, -12}, 4, item.label, GetLabelKind(item), item.pale ? GREY : BLACK);
  }
}

void MapPainterC::PaintArea(const std::vector<PixelS>& ring, uint32_t argb) {
  if (std::ranges::all_of(ring, [](PixelS p) { return std::abs(p.x) < 1e6 && std::abs(p.y) < 1e6; }))
    m_painter.Polygon(ring, (argb & 0xFFFFFF) | 0x38000000);
}

// One way leads through all rings, there and back between them, so that holes stay free.
void MapPainterC::PaintRings(DrawItemS item) {
  std::vector<PixelS> way;
  m_view.VisitParts(item.points, [&](const std::vector<PixelS>& ring, double) {
    way.insert(way.end(), ring.begin(), ring.end());
    way.push_back(ring.front());
    way.push_back(way.front());
  });
  PaintArea(way, item.pale ? Pale(item.argb) : item.argb);
  item.kind = SceneItemS::Line;
  PaintItem(item);
}

void MapPainterC::PaintItem(const DrawItemS& item) {
  if (item.points.empty()) return;
  if (item.corners) return PaintElements(item);
  if (item.kind == SceneItemS::Symbol || item.kind == SceneItemS::Dot) return PaintPoint(item);
  const uint32_t argb = item.pale ? Pale(item.argb) : item.argb;
  const bool triangles = item.type == OT_Surface || item.type == OT_Ifc;
  if (item.kind == SceneItemS::Fill && !triangles && std::ranges::any_of(item.points, &CoordPntC::IsEmpty))
    return PaintRings(item);
  m_view.VisitParts(item.points, [&](const std::vector<PixelS>& part, double depth) {
    if (triangles && part.size() == 4) {
      m_triangles.push_back({depth, part, item.selected ? HALO : argb, item.type != OT_Ifc || m_map.showIfcLines});
    } else {
      PaintPart(item, part, argb);
    }
  });
}

void MapPainterC::PaintTriangles() {
  std::ranges::stable_sort(m_triangles, std::greater(), &TriangleS::depth);
  const bool solid = m_view.GetType() == GSV_Orbital;
  for (const TriangleS& t : std::exchange(m_triangles, {})) {
    if (std::ranges::any_of(t.corners, [](PixelS p) { return std::abs(p.x) > 1e5 || std::abs(p.y) > 1e5; })) continue;
    m_painter.Polygon(t.corners, solid ? Pale(t.argb) : (t.argb & 0xFFFFFF) | 0x20000000);
    if (t.hasLines) m_painter.Line(t.corners, LS_Solid, 1, t.argb);
  }
}

void MapPainterC::PaintContent() {
  const AppDataManagerC* manager = m_map.FindManager(m_view.GetType());
  m_declutter = !manager || manager->IsDecluttered();
  // Of points that would cover each other the first one shows, and of those that were staked there the first peg.
  CellsC dots(m_width, m_height, 4), pegs = dots;
  const auto wanted = [&](const CoordPntC& p, SymbolT symbol) {
    const auto pixel = m_view.ToPixel(p);
    return pixel && (symbol == SYM_MeasuredPoint ? pegs : dots).Take(pixel->x, pixel->y);
  };
  bool solids = true;
  m_map.Visit(m_view, wanted, [&](const DrawItemS& item) {
    const bool isDrawing = item.type >= OT_CadPoint && item.type <= OT_CadText;  // below everything else
    if (solids && !isDrawing && item.type != OT_Surface && item.type != OT_Ifc) PaintTriangles(), solids = false;
    PaintItem(item);
  });
  PaintTriangles();
}

void MapPainterC::PaintTracked(const MapStateC::TrackedS& tracked) {
  const auto station = tracked.station ? m_view.ToPixel(*tracked.station) : std::nullopt;
  const auto target = tracked.target ? m_view.ToPixel(*tracked.target) : std::nullopt;
  if (station && target) PaintLine({*station, *target}, LS_Dash, 1, BAD);
  if (station) {
    DrawSymbol(m_painter, *station, SYM_Station, false);
    PaintLabel(*station, 12, tracked.stationId, LB_Always);
  }
  if (!target) return;
  DrawSymbol(m_painter, *target, SYM_Reflector, false);
  for (CellsC* cells : {&m_labels, &m_names}) cells->Reserve(target->x - 5, target->y - 5, 10, 10);
}

// 1, 2 or 5 metres or feet, tens or hundreds of them; bottom left.
MapPainterC::ScaleBarS MapPainterC::GetScaleBar() const {
  double unit = 1;  // in metres
  GUI::String2Value(L"1", GUI::ComboLineCtrlC::IC_Distance, unit);
  const double pixel = m_view.GetViewport().metresPerPixel / unit;
  double length = std::pow(10, std::floor(std::log10(160 * pixel)));
  while (length * 2.5 < 160 * pixel)
    length *= std::lround(length / std::pow(10, std::floor(std::log10(length)))) == 2 ? 2.5 : 2;
  const int decimals = length >= 1 ? 0 : static_cast<int>(std::ceil(-std::log10(length)));
  return {12 + length / pixel, GUI::Value2String(length * unit, GUI::ComboLineCtrlC::IC_Distance, true, decimals)};
}

void MapPainterC::KeepFree(bool isDecorated) {
  m_names.Reserve(m_width - KEYS_WIDTH, 0, KEYS_WIDTH, m_height);
  if (!m_map.scene.GetInfoText().IsEmpty()) m_names.Reserve(0, 0, m_width, INFO_HEIGHT);
  if (isDecorated) {
    const ScaleBarS bar = GetScaleBar();
    m_names.Reserve(0, m_height - 32.0, bar.right + 8 + bar.text.GetLength() * LETTER, 32);
  }
  m_labels = m_names;
}

void MapPainterC::PaintDecoration() {
  const ViewportS& port = m_view.GetViewport();
  if (!ViewC::IsSection(m_view.GetType())) {  // towards north, top right
    const double top = m_map.scene.GetInfoText().IsEmpty() ? 36 : 64;
    const PixelS middle{m_width - 34.0, top}, north{-std::sin(port.azimuth) * 22, -std::cos(port.azimuth) * 22};
    DrawDisc(m_painter, middle, 26, 0xC0FFFFFF);
    m_painter.Line({middle - north, middle}, LS_Solid, 3, BLACK);
    PaintArrow(middle - north, middle + north, 26, BLACK);
  }
  const ScaleBarS bar = GetScaleBar();
  const double y = m_height - 14.0;
  m_painter.Line({{12, y - 8}, {12, y}, {bar.right, y}, {bar.right, y - 8}}, LS_Solid, 3, BLACK);
  m_painter.Text({bar.right + 8, y - 6}, bar.text, BLACK);
}

void MapPainterC::PaintInfo() {
  if (const StringC text = m_map.scene.GetInfoText(); !text.IsEmpty()) {
    m_painter.Polygon({{0, 0}, {double(m_width), 0}, {double(m_width), INFO_HEIGHT}, {0, INFO_HEIGHT}}, 0xE8FFFFFF);
    m_painter.Text({10, 14}, text, BLACK);
  }
  if (const StringC icon = m_map.scene.GetStatusIcon(); !icon.IsEmpty()) m_painter.Image({m_width - 34.0, 116}, icon);
}

// --- navigation

void MapPainterC::PaintGuidance(int row, PixelS direction, double value, int kind, uint32_t argb) {
  const PixelS middle{28, m_height - 130.0 + row * 44};
  m_painter.Line({middle - direction * 17, middle}, LS_Solid, 8, argb);
  PaintArrow(middle - direction * 17, middle + direction * 18, 22, argb);
  m_painter.LargeText({58, middle.y}, GUI::Value2String(std::abs(value), kind, true), argb);
}

void MapPainterC::PaintNavigation(const MAT::StakeCalculatorC& calculator) {
  const MAT::StakeCalcResultC& r = calculator.GetResults();
  const auto colour = [](MAT::StakeCalculatorC::VerdictT v) {
    return v == MAT::StakeCalculatorC::CV_Within ? GOOD : v == MAT::StakeCalculatorC::CV_Beyond ? BAD : BLACK;
  };
  const uint32_t plan = colour(calculator.CheckPosition()), height = colour(calculator.CheckHeight());
  std::optional<PixelS> way;  // from the position to the target, in metres: right, up
  if (r.HasDeltaCross() && r.HasDeltaLength()) {
    way = {r.GetDeltaCross(), -r.GetDeltaLength()};
  } else if (r.HasGoInOut() && r.HasGoLeftRight()) {
    way = {r.GetGoLeftRight(), -r.GetGoInOut()};
  } else if (r.HasGoDistance() && r.HasTurnLeftRight()) {
    way = PixelS{std::sin(r.GetTurnLeftRight()), -std::cos(r.GetTurnLeftRight())} * r.GetGoDistance();
  }
  const PixelS middle{m_width / 2.0, m_height / 2.0};
  GMP::Point3DC target;
  if (way || calculator.GetTarget(target)) {
    const double radius = 0.36 * std::min(m_width, m_height);
    DrawRing(m_painter, middle, radius, 3, plan);
    DrawRing(m_painter, middle, radius / 2, 1, GREY);
    m_painter.Line({middle - PixelS{radius, 0}, middle + PixelS{radius, 0}}, LS_Solid, 1, GREY);
    m_painter.Line({middle - PixelS{0, radius}, middle + PixelS{0, radius}}, LS_Solid, 1, GREY);
    PaintArrow(middle, middle - PixelS{0, radius + 16}, 14, BLACK);  // the reference direction
    if (calculator.GetOrientationMode() == MAT::StakeCalculatorC::OM_Point)
      m_painter.Text(middle + PixelS{12, -radius - 12}, calculator.GetReferenceName(), BLACK);
    DrawSymbol(m_painter, middle, SYM_StakeTarget, false);
  }
  if (way) {
    const PixelS here = middle - *way * (1 / m_view.GetViewport().metresPerPixel);
    PaintLine({here, middle}, LS_Solid, 6, plan);
    PaintArrow(here, middle, std::min(26.0, Length(middle - here)), plan);  // else it would show behind the reflector
    DrawSymbol(m_painter, middle, SYM_StakeTarget, false);
    DrawSymbol(m_painter, here, SYM_Reflector, false);
    const double distance = r.HasDelta2D() ? r.GetDelta2D() : Length(*way);
    const PixelS opposite{-80, here.y > middle.y ? -34.0 : 34.0};  // of the target, where the arrow doesn't cross it
    m_painter.LargeText(middle + opposite, GUI::Value2String(distance, GUI::ComboLineCtrlC::IC_Distance, true), plan);
  }
  using LineT = GUI::ComboLineCtrlC;
  const auto sign = [](double v) { return v < 0 ? -1.0 : 1.0; };
  if (r.HasGoInOut()) PaintGuidance(0, {0, -sign(r.GetGoInOut())}, r.GetGoInOut(), LineT::IC_Distance, plan);
  if (r.HasGoLeftRight()) PaintGuidance(1, {sign(r.GetGoLeftRight()), 0}, r.GetGoLeftRight(), LineT::IC_Distance, plan);
  if (r.HasGoDistance()) PaintGuidance(0, {0, -1}, r.GetGoDistance(), LineT::IC_Distance, plan);
  if (r.HasTurnLeftRight())
    PaintGuidance(1, {sign(r.GetTurnLeftRight()), 0}, r.GetTurnLeftRight(), LineT::IC_Angle, plan);
  if (r.HasDeltaHt()) {  // a bar stands for the design height: up to it fill, down to it cut
    PaintGuidance(2, {0, -sign(r.GetDeltaHt())}, r.GetDeltaHt(), LineT::IC_Distance, height);
    const double y = m_height - 42.0 - sign(r.GetDeltaHt()) * 19;
    m_painter.Line({{10, y}, {46, y}}, LS_Solid, 4, height);
  }
  const StringC name = calculator.GetTargetName();
  if (name.IsEmpty()) return;
  const bool isShort = name.GetLength() * 2 * LETTER < m_width / 2 - 24;  // ends beside the circle
  const double top = m_map.scene.GetInfoText().IsEmpty() ? 0 : INFO_HEIGHT;
  isShort ? m_painter.LargeText({10, top + 20}, name, BLACK) : m_painter.Text({10, top + 14}, name, BLACK);
}
}

PainterI::~PainterI() = default;
double PainterI::GetWidth(const StringC& text) { return text.GetLength() * LETTER; }
void PainterI::LargeText(PixelS at, const StringC& text, uint32_t argb) { Text(at, text, argb); }
void PainterI::Picture(int width, int height, const std::vector<uint32_t>& rgb, double scale) {
  for (int y = 0; y < height; ++y) {
    for (int x = 0, from = 0; x < width; from = x) {
      const uint32_t colour = rgb[static_cast<size_t>(y * width + x)];
      while (x < width && rgb[static_cast<size_t>(y * width + x)] == colour) ++x;
      Polygon({{from * scale, y * scale},
               {x * scale, y * scale},
               {x * scale, (y + 1) * scale},
               {from * scale, (y + 1) * scale}},
              0xFF000000 | colour);
    }
  }
}

void Paint(const GeospatialViewCtrlC& ctrl, PainterI& painter, int width, int height) {
  if (width <= 0 || height <= 0) return;
  MapStateC& map = MapStateC::Of(ctrl);
  map.Resize(width, height);
  const GeospatialViewTypeT type = map.view == GSV_None ? GSV_Plan : map.view;
  const ViewC view = map.GetView(type);
  if (type == GSV_Camera) {
    constexpr int COARSE = 3;  // a ray for each pixel would take too long
    const int columns = (width + COARSE - 1) / COARSE, rows = (height + COARSE - 1) / COARSE;
    std::vector<uint32_t> rgb;
    TPI::CameraC* camera = TPI::Sensor()->GetCamera();
    if (camera && camera->GetPicture(CFA::CT_Overview, columns, rows, rgb)) painter.Picture(columns, rows, rgb, COARSE);
  }
  MapPainterC picture(map, view, painter);
  const AppDataManagerC* manager = map.FindManager(type);
  const bool isDecorated = manager && manager->FindView(type)->bDecoration && type != GSV_Camera;
  picture.KeepFree(isDecorated);
  picture.PaintContent();
  if (ViewC::IsGuidance(type)) picture.PaintNavigation(*map.navigation.GetStakeCalculator());
  picture.PaintTracked(map.GetTracked(type));
  picture.PaintTexts();
  if (isDecorated) picture.PaintDecoration();
  picture.PaintInfo();
}
}
