#include "design/Drawing.h"

#include "base/Archive.h"
#include "base/Log.h"
#include "files/DataJob.h"
#include "files/Dxf.h"
#include "files/Heights.h"
#include "files/Names.h"
#include "geometry/Plane.h"

namespace RCL {
namespace {
constexpr double PI = std::numbers::pi;

// The palette of drawings: six plain colours, then a wheel of 24 hues in five shades, each full and pale, then greys.
uint32_t GetPaletteColour(int index) {
  constexpr std::array<uint32_t, 10> plain{0x000000, 0xFF0000, 0xFFFF00, 0x00FF00, 0x00FFFF,
                                           0x0000FF, 0xFF00FF, 0x000000, 0x808080, 0xC0C0C0};
  if (index < 10) return 0xFF000000 | plain[size_t(std::max(0, index))];
  if (index >= 250) return 0xFF000000 | uint32_t(0x333333 + std::min(index - 250, 5) * 0x292929);
  constexpr std::array<double, 5> shades{1, 0.65, 0.5, 0.3, 0.15};
  const double hue = (index / 10 - 1) / 4.0, shade = 255 * shades[size_t(index % 10 / 2)], least = index % 2 ? 0.5 : 0;
  const auto part = [&](double shift) {
    const double distance = std::abs(std::remainder(hue - shift, 6));
    return uint32_t(std::lround(shade * (least + (1 - least) * std::clamp(2 - distance, 0.0, 1.0))));
  };
  return 0xFF000000 | part(0) << 16 | part(2) << 8 | part(4);
}

// What a text says without its fonts, sizes and colours: "\A1;{\fArial|b0;Well\P\H0.5x;3}" is "Well 3".
StringC RemoveFormats(const StringC& formatted) {
  const std::wstring& text = formatted.str();
  std::wstring plain;
  for (size_t i = 0; i < text.size(); ++i) {
    const wchar_t next = text[i] == L'\\' && i + 1 < text.size() ? text[++i] : 0;
    const size_t end = std::min(text.find(L';', i), text.size());
    if (!next) {
      if (text[i] != L'{' && text[i] != L'}') plain += text[i];
    } else if (next == L'P' || next == L'~') {
      plain += L' ';
    } else if (next == L'S') {  // a fraction
      for (++i; i < end; ++i) plain += text[i] == L'^' || text[i] == L'#' ? L'/' : text[i];
    } else if (std::wcschr(L"ACFHQTWcfp", next)) {
      i = end;
    } else if (!std::wcschr(L"KLOklo", next)) {
      plain += next;
    }
  }
  return plain;
}

// Signs that no key had: "%%c300" is a diameter. "%%u" only begins or ends an underlined part.
StringC DecodeSigns(const StringC& text) {
  static const std::map<wint_t, std::wstring> signs{{L'p', L"\u00B1"}, {L'c', L"\u00D8"}, {L'd', L"\u00B0"},
                                                    {L'%', L"%"},      {L'u', {}},        {L'o', {}}};
  constexpr size_t length = 3;
  std::wstring plain = text.str();
  for (size_t at = 0; (at = plain.find(L"%%", at)) != plain.npos && at + length <= plain.size();) {
    const auto sign = signs.find(std::towlower(wint_t(plain[at + length - 1])));
    if (sign == signs.end())
      at += length;
    else
      plain.replace(at, length, sign->second);
  }
  return plain;
}

std::atomic<double> s_foot = 1;  // as the user has it: drawings are read on a thread that can't ask
}

class DrawingReaderC {
 public:
  std::shared_ptr<DrawingC> Read(const std::filesystem::path& path, int& errors, const DXF::ReportT& report = {}) {
    m_file = StringC::FromPath(path);
    const bool isRead = DXF::Read(
        path, [this](const DXF::RecordS& record) { Take(record); }, report, s_foot);
    if (!isRead) return nullptr;
    for (const auto& [layer, mesh] : m_meshes) {
      m_layer = layer, m_colour = mesh.colour;
      Add(DrawingC::DK_Mesh, mesh.terrain);
    }
    errors = m_errors;
    auto& items = m_drawing->m_items;
    std::vector<GMP::GeometryC*> shapes;
    for (const auto& item : items) shapes.push_back(item.shape.Get());
    if (std::ranges::find(items, DrawingC::DK_Mesh, &DrawingC::ItemS::kind) == items.end()) DropZeros(shapes);
    for (auto& item : items) item.shape->GetExtent(item.extent);
    std::set<StringC> layers;
    for (const auto& layer : m_drawing->m_layers) layers.insert(layer.name);
    const auto names = MakeLayerNames(layers);
    for (auto& layer : m_drawing->m_layers) layer.brief = names.at(layer.name);
    return m_drawing;
  }

 private:
  struct LayerS {
    uint32_t id = 0, colour = 0xFF000000;
    bool isOff = false;
  };
  struct NodeS {
    GMP::Point3DC point;
    double bulge;  // tangent of a quarter of the arc's angle to the next point, positive when it turns left
  };
  struct MeshS {
    uint32_t colour;  // of its first face
    Ptr<GMP::TerrainModelC> terrain = MakePtr<GMP::TerrainModelC>();
  };

  LayerS& GetLayer(const StringC& name) {
    auto& layer = m_layers[name];
    if (layer.id == 0) {
      layer.id = s_nextId++;
      m_drawing->m_layers.push_back({layer.id, name, {}, m_file});
    }
    return layer;
  }

  void Take(const DXF::RecordS& r) {
    if (r.section == "TABLES" && r.type == "LAYER") {
      auto& layer = m_layers[r.GetText(2)];
      const int colour = r.GetInteger(62, 7);
      layer.colour = r.Find(420) ? 0xFF000000 | uint32_t(r.GetInteger(420)) : GetPaletteColour(std::abs(colour));
      layer.isOff = colour < 0 || (r.GetInteger(70) & 1);
    }
    if (r.section != "ENTITIES") return;
    const auto entity = s_entities.find(r.type);
    const StringC name = r.GetText(8);
    if (entity == s_entities.end() || m_layers[name].isOff) return;
    const LayerS& layer = GetLayer(name);
    const int colour = r.GetInteger(62, 256);
    m_layer = layer.id;
    m_colour = r.Find(420)                  ? 0xFF000000 | uint32_t(r.GetInteger(420))
               : colour > 0 && colour < 256 ? GetPaletteColour(colour)
                                            : layer.colour;
    m_isMirrored = r.GetNumber(230, 1) < 0;  // drawn from below: the own system's x and z run the other way
    m_errors += !(r.isSound && (this->*entity->second)(r));
  }

  GMP::Point3DC FromOwnSystem(const ZETA::Vector3T& p) const {
    return m_isMirrored ? GMP::Point3DC(-p.x, p.y, 0 - p.z) : GMP::Point3DC(p.x, p.y, p.z);
  }
  GMP::Point3DC GetPoint(const DXF::RecordS& r, int code, bool isOwnSystem = false) const {
    const auto p = r.GetPoint(code);
    return isOwnSystem ? FromOwnSystem(p) : GMP::Point3DC(p.x, p.y, p.z);
  }
  bool Add(DrawingC::KindT kind, const Ptr<GMP::GeometryC>& shape, const StringC& text = {}) {
    if (!shape || shape->IsEmpty()) return false;
    m_drawing->m_items.push_back({s_nextId++, kind, m_layer, m_colour, shape, text, {}});
    return true;
  }

  bool AddPoint(const DXF::RecordS& r) {
    const auto point = GetPoint(r, 10);
    return point.HasPlan() && Add(DrawingC::DK_Point, MakePtr<GMP::Point3DC>(point));
  }
  bool AddText(const DXF::RecordS& r) {
    const auto point = GetPoint(r, 10, r.type == "TEXT");
    const StringC text = r.type == "TEXT" ? r.GetText(1) : RemoveFormats(r.GetText(1));
    return point.HasPlan() && Add(DrawingC::DK_Text, MakePtr<GMP::Point3DC>(point), DecodeSigns(text));
  }
  bool AddLine(const DXF::RecordS& r) { return AddPolyline({{GetPoint(r, 10), 0}, {GetPoint(r, 11), 0}}, false); }
  bool AddArc(const DXF::RecordS& r) {
    const auto centre = GetPoint(r, 10, true);
    const double radius = r.unit * r.GetNumber(40), side = m_isMirrored ? -1 : 1;
    if (!centre.HasPlan() || !(radius > 0)) return false;
    auto line = MakePtr<GMP::Polyline3DC>();
    GMP::CircularArcC arc;
    if (r.type == "CIRCLE") {
      arc.CreateCircle(centre, radius);
      return line->AddSegment(arc) == 0 && Add(DrawingC::DK_Area, line);
    }
    const auto at = [&](double degrees) {
      const double angle = degrees * PI / 180;
      return GMP::Point3DC(centre.GetX() + side * radius * std::cos(angle), centre.GetY() + radius * std::sin(angle),
                           centre.GetZ());
    };
    return arc.Create(at(r.GetNumber(50)), at(r.GetNumber(51)), centre, m_isMirrored) == 0 &&
           line->AddSegment(arc) == 0 && Add(DrawingC::DK_Line, line);
  }
  bool AddFace(const DXF::RecordS& r) {
    DXF::FacesT faces;
    DXF::AddFace(r, faces);
    MeshS& mesh = m_meshes.try_emplace(m_layer, MeshS{m_colour}).first->second;
    const auto point = [](const ZETA::Vector3T& p) { return GMP::Point3DC(p.x, p.y, p.z); };
    return std::ranges::count_if(faces, [&](const auto& f) {
             return mesh.terrain->AddTriangle(GMP::TriangleC(point(f[0]), point(f[1]), point(f[2]))) != 0;
           }) == 0;
  }

  // --- polylines: with a record for each vertex, or all in one

  bool AddHeavyPolyline(const DXF::RecordS& r) { return AddVertices(r, r.GetPoint(10).z); }
  bool AddLightPolyline(const DXF::RecordS& r) {
    DXF::RecordS line = r;
    for (const auto& value : r.values) {
      if (value.first != 10 && value.first != 20 && value.first != 42) continue;
      if (value.first == 10 || line.vertices.empty()) line.vertices.emplace_back().unit = r.unit;
      line.vertices.back().values.push_back(value);
    }
    return AddVertices(line, r.unit * r.GetNumber(38, GMP::NaN()));
  }
  bool AddVertices(const DXF::RecordS& r, double level) {
    constexpr int closed = 1, space = 8, meshes = 16 | 64, splineFrame = 16;
    const int flags = r.GetInteger(70);
    if (flags & meshes) return false;
    const bool isFlat = !(flags & space);
    std::vector<NodeS> nodes;
    for (const auto& vertex : r.vertices) {
      if (vertex.GetInteger(70) & splineFrame) continue;
      auto p = vertex.GetPoint(10);
      if (isFlat && p.z == 0) p.z = level;
      nodes.push_back({isFlat ? FromOwnSystem(p) : GMP::Point3DC(p.x, p.y, p.z),
                       isFlat ? (m_isMirrored ? -1 : 1) * vertex.GetNumber(42, 0) : 0});
    }
    return AddPolyline(nodes, flags & closed);
  }
  bool AddPolyline(const std::vector<NodeS>& nodes, bool isClosed) {
    if (!std::all_of(nodes.begin(), nodes.end(), [](const NodeS& n) { return n.point.HasPlan(); })) return false;
    auto line = MakePtr<GMP::Polyline3DC>();
    for (size_t i = 0; i + (isClosed ? 0 : 1) < nodes.size(); ++i) {
      const GMP::Point3DC &from = nodes[i].point, &to = nodes[(i + 1) % nodes.size()].point;
      const double dx = to.GetX() - from.GetX(), dy = to.GetY() - from.GetY(), half = nodes[i].bulge / 2;
      GMP::CircularArcC arc;
      const GMP::Point3DC middle((from.GetX() + to.GetX()) / 2 + half * dy, (from.GetY() + to.GetY()) / 2 - half * dx);
      if (half != 0 && arc.Create(from, middle, to) == 0)
        line->AddSegment(arc);
      else
        line->AddSegment(GMP::LineC(from, to));
    }
    return Add(isClosed ? DrawingC::DK_Area : DrawingC::DK_Line, line);
  }

  using CallT = bool (DrawingReaderC::*)(const DXF::RecordS&);
  static const std::map<std::string, CallT> s_entities;
  static uint32_t s_nextId;
  StringC m_file;
  std::shared_ptr<DrawingC> m_drawing = std::make_shared<DrawingC>();
  std::map<StringC, LayerS> m_layers;
  std::map<uint32_t, MeshS> m_meshes;  // by layer
  int m_errors = 0;
  uint32_t m_layer = 0, m_colour = 0;  // of the present entity
  bool m_isMirrored = false;           // likewise
};
uint32_t DrawingReaderC::s_nextId = 0x80000001;  // greater than the ids of records
const std::map<std::string, DrawingReaderC::CallT> DrawingReaderC::s_entities{
    {"POINT", &DrawingReaderC::AddPoint},
    {"LINE", &DrawingReaderC::AddLine},
    {"ARC", &DrawingReaderC::AddArc},
    {"CIRCLE", &DrawingReaderC::AddArc},
    {"TEXT", &DrawingReaderC::AddText},
    {"MTEXT", &DrawingReaderC::AddText},
    {"3DFACE", &DrawingReaderC::AddFace},
    {"LWPOLYLINE", &DrawingReaderC::AddLightPolyline},
    {"POLYLINE", &DrawingReaderC::AddHeavyPolyline}};

namespace {
std::vector<std::shared_ptr<const DrawingC>>& GetLoaded() {
  static auto& drawings = *new std::vector<std::shared_ptr<const DrawingC>>;
  return drawings;
}
using LayerNameT = std::pair<StringC, StringC>;  // file and name
constexpr unsigned HIDDEN_LAYERS_KEY = 2400;
std::set<uint32_t> s_hidden;  // of the loaded drawings

std::set<LayerNameT> ReadHidden() {
  std::set<LayerNameT> hidden;
  CPI::SystemArchiveC archive(0, HIDDEN_LAYERS_KEY);
  LayerNameT layer;
  if (archive.Open())
    while (archive.Read(layer.first) && archive.Read(layer.second)) hidden.insert(layer);
  return hidden;
}
void Show(const std::vector<std::shared_ptr<const DrawingC>>& drawings) {
  GetLoaded() = drawings;
  s_hidden.clear();
  const auto hidden = ReadHidden();
  for (const auto& drawing : drawings) {
    for (const auto& layer : drawing->GetLayers()) {
      if (hidden.contains({layer.file, layer.name})) s_hidden.insert(layer.id);
    }
  }
}

DataJobFilesC s_files("Drawings", ".dxf", [](const auto& files, const auto& report) {
  std::vector<std::shared_ptr<const DrawingC>> drawings;
  for (size_t i = 0; i < files.size(); ++i) {
    int errors = 0;
    const auto drawing = DrawingReaderC().Read(
        files[i], errors, [&](double part) { return report((double(i) + part) / double(files.size())); });
    if (drawing) drawings.push_back(drawing);
    if (!drawing)
      DataJobFilesC::TellUnread(files[i], "It is no drawing, or cut off");
    else if (errors > 0)
      LOG::ChannelC::Get("Design").Write(LOG::Warning, "%s: %d entities left out",
                                         StringC::FromPath(files[i].filename()), errors);
  }
  return [drawings] { Show(drawings); };
});
}
const std::vector<std::shared_ptr<const DrawingC>>& DrawingC::GetAll() {
  s_foot = DXF::GetUserFoot();
  s_files.Update();
  return GetLoaded();
}
void DrawingC::HideLayers(const std::set<uint32_t>& layers) {
  auto hidden = ReadHidden();
  for (const auto& drawing : GetAll()) {
    for (const auto& layer : drawing->m_layers) {
      hidden.erase({layer.file, layer.name});
      if (layers.contains(layer.id)) hidden.insert({layer.file, layer.name});
    }
  }
  s_hidden = layers;
  CPI::SystemArchiveC archive(0, HIDDEN_LAYERS_KEY);
  archive.SetVersionNumber(1);
  for (const auto& [file, name] : hidden) archive.Write(file), archive.Write(name);
  archive.Store();
}
const std::set<uint32_t>& DrawingC::GetHiddenLayers() { return s_hidden; }
const DrawingC::ItemS* DrawingC::FindItem(uint32_t id) {
  for (const auto& drawing : GetAll()) {
    const auto item = std::lower_bound(drawing->m_items.begin(), drawing->m_items.end(), id,
                                       [](const ItemS& i, uint32_t wanted) { return i.id < wanted; });
    if (item != drawing->m_items.end() && item->id == id) return &*item;
  }
  return nullptr;
}
}
