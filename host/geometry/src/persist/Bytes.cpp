/*
 * Carries shapes to and from a byte stream while keeping a running CRC-32 and a count of the
 * bytes. The writer puts out a shape's stored type and lets the shape write the rest; the reader
 * takes the type, makes an empty shape of it and lets that read itself. Both start from a given
 * check, so a later writer or reader can go on where an earlier one stopped.
 */
#include "persist/Bytes.h"

#include "geometry/Line.h"
#include "geometry/Plane.h"

namespace GMP {
namespace {
uint32_t Crc32(uint32_t check, const void* data, size_t n) {  // the one of IEEE 802.3
  static const auto table = [] {
    std::array<uint32_t, 256> t;
    for (uint32_t i = 0; i < 256; ++i) {
      t[i] = i;
      for (int bit = 0; bit < 8; ++bit) t[i] = t[i] & 1 ? 0xEDB88320u ^ (t[i] >> 1) : t[i] >> 1;
    }
    return t;
  }();
  // Undoes the inversion at the end of the call before, so that bytes passed in pieces give the
  // same check as in one go.
  check = ~check;
  for (auto* p = static_cast<const uint8_t*>(data); n > 0; --n, ++p) check = table[(check ^ *p) & 0xFF] ^ (check >> 8);
  return ~check;
}
}

void ByteWriterC::PutBytes(const void* data, size_t n) {
  m_size += n;
  // Without a stream the size still grows, but the check stays as it was.
  if (!m_out) return;
  m_check = Crc32(m_check, data, n);
  // After one failed write nothing more is sent, and m_good stays false.
  m_good = m_good && m_out->Write(data, n) == 0;
}
void ByteWriterC::Put(const VertexC& v) {
  Put(v.GetX());
  Put(v.GetY());
  Put(v.GetZ());
  Put(int32_t(v.GetID()));
}

bool ByteReaderC::GetBytes(void* data, size_t n) {
  // The limit is tested before the stream is touched; m_left and m_check change only after a
  // successful read.
  if (n > m_left || m_in.Read(data, n) != 0) return false;
  m_left -= uint32_t(n);
  m_check = Crc32(m_check, data, n);
  return true;
}
bool ByteReaderC::Get(VertexC& v) {
  double x, y, z;
  int32_t id;
  if (!Get(x) || !Get(y) || !Get(z) || !Get(id)) return false;
  v = VertexC(x, y, z);
  v.SetID(id);
  return true;
}
// Dividing avoids the overflow a product could have, and bytesEach must not be 0. With 100 bytes
// left after the count and 24 for each, 4 pass and 5 are refused.
bool ByteReaderC::GetCount(uint32_t& n, size_t bytesEach) { return Get(n) && n <= m_left / bytesEach; }

void ByteWriterC::PutShape(const GeometryC& shape, bool withReference) {
  Put(uint16_t(shape.GetStoredType()));
  shape.WriteShape(*this, true, withReference);
}
Ptr<GeometryC> ByteReaderC::GetShape() {
  constexpr int deepest = 8;
  uint16_t type;
  // A shape that reads its parts through this reader comes back here with m_depth raised. Eight
  // levels pass and the ninth gives null, which bounds the recursion.
  if (m_depth >= deepest || !Get(type)) return nullptr;
  auto shape = MakeShape(type);
  ++m_depth;
  if (shape && !shape->ReadShape(*this)) shape.Reset();
  --m_depth;
  return shape;
}

Ptr<GeometryC> MakeShape(int type) {
  switch (type) {
    case GeometryBaseC::GT_Point:
      return new Point3DC;
    case GeometryBaseC::GT_Path:
      return new PathC;
    case GeometryBaseC::GT_Plane:
      return new PlaneC;
    case GeometryBaseC::GT_Polyline2D:
      return new Polyline2DC;
    case GeometryBaseC::GT_Polyline3D:
      return new Polyline3DC;
    case GeometryBaseC::GT_Area2D:
      return new Area2DC;
    case GeometryBaseC::GT_LineSegment:
      return new LineC;
    case GeometryBaseC::GT_CircularArc:
      return new CircularArcC;
    case GeometryBaseC::GT_Clothoid:
      return new TransitionCurveC;
    case GeometryBaseC::GT_Parabola2:
      return new Parabola2C;
    case GeometryBaseC::GT_MultipointCurve:
      return new MultipointCurveC;
    case GeometryBaseC::GT_TerrainModel:
      return new TerrainModelC;
    case GeometryBaseC::GT_Triangle:
      return new TriangleC({}, {}, {});
    default:
      return nullptr;
  }
}
}
