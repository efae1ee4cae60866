#include "export/dxf/EXP_DxfEntities.h"

#include "EXP_Texts.h"
#include "base/Zeta.h"

namespace EXP {
namespace {
constexpr const char* LINE_TYPES[] = {"Solid_Line", "Dashed_Line", "Dotted_Line", "DashDot_Line", "DashDotDot_Line"};
constexpr int CLOSED = 1, POLYLINE_3D = 8, VERTEX_3D = 32, REFERENCED = 64;
constexpr double TEXT_HEIGHT = 3;  // of the size given

constexpr struct {
  uint32_t rgb;
  int index;
} PALETTE[] = {{0xFF0000, 1},   {0xFF2000, 10},  {0xFF4000, 20},  {0xFF6000, 30},  {0xFF8000, 40},  {0xFFA000, 41},
               {0xFFC000, 51},  {0xFFE000, 50},  {0xFFFF00, 2},   {0xDFFF00, 61},  {0xBFFF00, 60},  {0x9FFF00, 71},
               {0x7FFF00, 70},  {0x5FFF00, 81},  {0x3FFF00, 80},  {0x1FFF00, 91},  {0x00FF00, 90},  {0x00FF20, 101},
               {0x00FF40, 100}, {0x00FF60, 110}, {0x00FF80, 121}, {0x00FFA0, 120}, {0x00FFC0, 130}, {0x00FFE0, 131},
               {0x00FFFF, 4},   {0x00DFFF, 141}, {0x00BFFF, 140}, {0x009FFF, 151}, {0x007FFF, 150}, {0x005FFF, 161},
               {0x003FFF, 160}, {0x001FFF, 162}, {0x0000FF, 5},   {0x2000FF, 170}, {0x4000FF, 180}, {0x6000FF, 190},
               {0x8000FF, 191}, {0xA000FF, 200}, {0xC000FF, 201}, {0xE000FF, 6},   {0x000000, 0},   {0x202020, 251},
               {0x404040, 0},   {0x606060, 252}, {0x808080, 253}, {0xA0A0A0, 254}, {0xC0C0C0, 255}, {0xE0E0E0, 255},
               {0xFFFFFF, 7}};

int GetDistance(uint32_t a, uint32_t b) {
  int sum = 0;
  for (const int shift : {0, 8, 16}) {
    const int difference = int(a >> shift & 0xFF) - int(b >> shift & 0xFF);
    sum += difference * difference;
  }
  return sum;
}

void WriteAngle(DxfFileC& file, int group, double radians) { file.WriteReal(group, radians * 180 / ZETA::PI); }

bool IsSame(const VertexT& a, const VertexT& b) {
  return a.x == b.x && a.y == b.y && (a.z == b.z || (std::isnan(a.z) && std::isnan(b.z)));
}

// Of the drawing palette: the nearest colour; 0 for black.
int GetColourIndex(uint32_t rgb) {
  return std::min_element(
             std::begin(PALETTE), std::end(PALETTE),
             [rgb](const auto& a, const auto& b) { return GetDistance(a.rgb, rgb) < GetDistance(b.rgb, rgb); })
      ->index;
}
}

void DxfAttributesC::SetLayer(const StringC& name) {
  std::wstring layer = name.str();
  std::replace_if(
      layer.begin(), layer.end(), [](wchar_t c) { return std::wcschr(L"<>/\\'\":;?*|,=` \x7F", c); }, L'_');
  m_layer = layer.empty() ? StringC(L"0") : StringC(layer);
}

void DxfAttributesC::Write(DxfFileC& file) const {
  const size_t style = size_t(GetLineStyle());
  file.WriteText(8, m_layer);
  file.WriteInteger(62, GetColourIndex(GetColour()));
  file.WriteString(6, LINE_TYPES[style < std::size(LINE_TYPES) ? style : 0]);
}
void DxfAttributesC::WriteLink(DxfFileC& file) const {
  if (!m_link.IsEmpty()) file.WriteHyperlink(m_link, Text(CM_EXP_DXFHYPERLINK_LAUNCHER));
}

void DxfPointC::Write(DxfFileC& file) const {
  file.WriteString(0, "POINT");
  m_attributes.Write(file);
  file.WritePoint(m_place);
  m_attributes.WriteLink(file);
}

void DxfLineC::Write(DxfFileC& file) const {
  file.WriteString(0, "LINE");
  m_attributes.Write(file);
  file.WritePoint(m_from);
  file.WriteSecondPoint(m_to);
  m_attributes.WriteLink(file);
}

void DxfArcC::Write(DxfFileC& file) const {  // always counter-clockwise
  const GMP::VertexC& centre = m_arc.GetCentrePoint();
  const auto getAngle = [&](const GMP::VertexC& end) {
    const double angle = std::atan2(end.GetY() - centre.GetY(), end.GetX() - centre.GetX());
    return angle < 0 ? angle + 2 * ZETA::PI : angle;
  };
  const GMP::Point3DC &from = *m_arc.GetFromPoint(), &to = *m_arc.GetToPoint();
  const double start = getAngle(m_arc.IsClockwise() ? to : from);
  file.WriteString(0, "ARC");
  m_attributes.Write(file);
  file.WritePoint({centre.GetX(), centre.GetY(), file.Is3D() ? from.GetZ() : 0});
  file.WriteCoordinate(40, std::fabs(m_arc.GetRadius()));
  WriteAngle(file, 50, start);
  const bool isCircle = m_arc.GetCentralAngle() > 2 * ZETA::PI - 1e-9;
  WriteAngle(file, 51, isCircle ? start + 2 * ZETA::PI : getAngle(m_arc.IsClockwise() ? from : to));
  m_attributes.WriteLink(file);
}

void DxfSplineC::Write(DxfFileC& file) const {
  if (m_vertices.size() < 2) {
    QTN_REPORT("false");
    return;
  }
  const bool isClosed = IsSame(m_vertices.front(), m_vertices.back());
  file.WriteString(0, "POLYLINE");
  file.WriteInteger(66, 1);
  file.WriteInteger(70, (isClosed ? CLOSED : 0) + (file.Is3D() ? POLYLINE_3D : 0));
  m_attributes.Write(file);
  m_attributes.WriteLink(file);
  for (const VertexT& vertex : m_vertices) {
    file.WriteString(0, "VERTEX");
    file.WriteText(8, m_attributes.GetLayer());
    if (file.Is3D()) file.WriteInteger(70, VERTEX_3D);
    if (vertex.bulge != 0) file.WriteReal(42, vertex.bulge);
    file.WritePoint({vertex.x, vertex.y, file.Is3D() ? vertex.z : 0});  // an arc needs both ends at one height
  }
  file.WriteString(0, "SEQEND");
}

int DxfTextC::GetVerticalCode() const { return m_vertical == VJ_Baseline ? 0 : m_vertical + 1; }

void DxfTextC::Write(DxfFileC& file) const {
  file.WriteString(0, "TEXT");
  file.WritePoint(m_place);
  m_attributes.Write(file);
  file.WriteReal(40, TEXT_HEIGHT * m_height);
  file.WriteLongText(1, DxfFileC::EscapeName(m_text, DxfFileC::EN_Text));
  file.WriteReal(50, 0);
  file.WriteInteger(72, m_horizontal);
  file.WriteInteger(73, GetVerticalCode());
  file.WriteSecondPoint(m_place);
}

void BlockAttributeC::WriteFrame(DxfFileC& file, const char* entity) const {
  file.WriteString(0, entity);
  file.WritePoint(m_place);
  m_attributes.Write(file);
  file.WriteReal(40, TEXT_HEIGHT * m_height);
  file.WriteReal(50, 0);
  file.WriteInteger(72, m_horizontal);
  file.WriteInteger(74, GetVerticalCode());
  file.WriteSecondPoint(m_place);
  file.WriteLongText(1, DxfFileC::EscapeName(m_text, DxfFileC::EN_Text));
  file.WriteLongText(2, DxfFileC::EscapeName(m_tag, DxfFileC::EN_Text));
}
void BlockAttributeC::Write(DxfFileC& file) const {
  WriteFrame(file, "ATTDEF");
  file.WriteLongText(3, DxfFileC::EscapeName(m_tag, DxfFileC::EN_Text));
  file.WriteInteger(70, 0);
}
void BlockAttributeC::WriteValue(DxfFileC& file) const {
  WriteFrame(file, "ATTRIB");
  file.WriteInteger(70, 0);
}

void DxfInsertC::AddAttributes(const DxfEntitiesT& entities) {
  for (const auto& entity : entities) {
    if (const auto* value = dynamic_cast<const BlockAttributeC*>(entity.get())) m_values.push_back(*value);
  }
}

void DxfInsertC::Write(DxfFileC& file) const {
  file.WriteString(0, "INSERT");
  file.WriteText(2, m_block);
  m_attributes.Write(file);
  WriteAngle(file, 50, m_rotation);
  file.WritePoint(m_place);
  if (!m_values.empty()) file.WriteInteger(66, 1);
  m_attributes.WriteLink(file);
  if (m_values.empty()) return;
  for (const BlockAttributeC& value : m_values) value.WriteValue(file);
  file.WriteString(0, "SEQEND");
}

void BlockC::Write(DxfFileC& file) const {
  file.WriteString(0, "BLOCK");
  file.WriteText(2, m_name);
  file.WriteInteger(70, REFERENCED);
  file.WritePoint(m_base);
  file.WriteText(3, m_name);
  for (const auto& entity : m_entities) entity->Write(file);
  file.WriteString(0, "ENDBLK");
}
}
