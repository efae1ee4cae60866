#pragma once
// Little-endian bytes of shapes, checked with CRC-32 while they pass.
#include <bit>

#include "geometry/Types.h"

namespace GMP {
class ByteWriterC {
 public:
  explicit ByteWriterC(ByteStreamI* out, uint32_t check = 0) : m_out(out), m_check(check) {}  // null: counts alone
  template <class T>
  requires std::is_arithmetic_v<T>
  void Put(T v) { PutBytes(&v, sizeof v); }
  void Put(const VertexC&);
  void PutShape(const GeometryC&, bool withReference = true);  // type, reference, data
  void PutBytes(const void*, size_t);
  bool IsGood() const { return m_good; }
  uint32_t GetCheck() const { return m_check; }
  size_t GetSize() const { return m_size; }

 private:
  ByteStreamI* m_out;
  uint32_t m_check;
  size_t m_size = 0;
  bool m_good = true;
};

class ByteReaderC {
 public:
  ByteReaderC(ByteStreamI& in, uint32_t left, uint32_t check) : m_in(in), m_left(left), m_check(check) {}
  template <class T>
  requires std::is_arithmetic_v<T>
  bool Get(T& v) { return GetBytes(&v, sizeof v); }
  bool Get(VertexC&);
  bool GetBytes(void*, size_t);
  bool GetCount(uint32_t& n, size_t bytesEach);  // false when so many can't follow
  Ptr<GeometryC> GetShape();  // null for damage; also when shapes are nested deeper than any that is written
  uint32_t GetLeft() const { return m_left; }
  uint32_t GetCheck() const { return m_check; }

 private:
  ByteStreamI& m_in;
  uint32_t m_left, m_check;
  int m_depth = 0;
};

Ptr<GeometryC> MakeShape(int type);  // an empty one; null for an unknown type
}
static_assert(std::endian::native == std::endian::little);
