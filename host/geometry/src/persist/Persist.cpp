// "GMP1", type, total size; per shape: kinds of its spatial reference, whether it holds anything, its data; CRC-32 of
// all that.
#include "geometry/Persist.h"

#include "geometry/Cvt.h"
#include "persist/Bytes.h"

namespace GMP {
namespace {
constexpr char MAGIC[4] = {'G', 'M', 'P', '1'};
constexpr uint32_t HEADER_SIZE = sizeof MAGIC + sizeof(uint16_t) + sizeof(uint32_t), TRAILER_SIZE = sizeof(uint32_t);
constexpr uint8_t NO_REFERENCE = 0xFF;

class MemoryC : public ByteStreamI {
 public:
  MemoryC() = default;
  explicit MemoryC(std::span<const std::byte> in) : m_in(in) {}
  HRESULT Write(const void* data, size_t n) override {
    const auto* p = static_cast<const std::byte*>(data);
    written.insert(written.end(), p, p + n);
    return 0;
  }
  HRESULT Read(void* data, size_t n) override {
    // All or nothing: a request for more than is left copies nothing and leaves the position as it
    // was.
    if (n > m_in.size()) return -1;
    std::memcpy(data, m_in.data(), n);
    m_in = m_in.subspan(n);
    return 0;
  }
  std::vector<std::byte> written;

 private:
  std::span<const std::byte> m_in;
};
}

ByteStreamI::~ByteStreamI() = default;
PersistStreamC::~PersistStreamC() = default;

// Runs the writing code against a writer without a stream, with points and reference both
// included, so the result is a maximum for whatever Save is told to leave out. An empty GeometryC
// takes 10 + 4 + 4 = 18 bytes.
uint32_t PersistStreamC::GetSizeMax() const {
  ByteWriterC counter(nullptr);
  WriteShape(counter, true, true);
  return HEADER_SIZE + uint32_t(counter.GetSize()) + TRAILER_SIZE;
}

// The three steps have to run in this order on the same object, because each goes on from the
// m_check the one before it left there. Two saves of one object must therefore not overlap.
HRESULT PersistStreamC::Save(ByteStreamI& out, bool withPoints, bool withReference) const {
  if (WriteHeader(out) != 0 || SaveGeometry(out, withPoints, withReference) != 0) return -1;
  return WriteTrailer(out);
}
HRESULT PersistStreamC::WriteHeader(ByteStreamI& out) const {
  ByteWriterC writer(&out);
  writer.PutBytes(MAGIC, sizeof MAGIC);
  writer.Put(uint16_t(GetStoredType()));
  // This is the maximum, so it can be larger than what follows when points or reference are left
  // out.
  writer.Put(GetSizeMax());
  m_check = writer.GetCheck();
  return writer.IsGood() ? 0 : -1;
}
HRESULT PersistStreamC::SaveGeometry(ByteStreamI& out, bool withPoints, bool withReference) const {
  ByteWriterC writer(&out, m_check);
  WriteShape(writer, withPoints, withReference);
  m_check = writer.GetCheck();
  return writer.IsGood() ? 0 : -1;
}
// Goes straight to the stream, because the check covers what comes before it and not itself.
HRESULT PersistStreamC::WriteTrailer(ByteStreamI& out) const { return out.Write(&m_check, sizeof m_check); }

HRESULT PersistStreamC::Load(ByteStreamI& in) {
  if (ReadHeader(in) != 0 || LoadGeometry(in) != 0) return -1;
  return ReadTrailer(in);
}
HRESULT PersistStreamC::ReadHeader(ByteStreamI& in) {
  ByteReaderC reader(in, HEADER_SIZE, 0);
  char magic[sizeof MAGIC];
  uint16_t type;
  uint32_t size;
  if (!reader.GetBytes(magic, sizeof magic) || !reader.Get(type) || !reader.Get(size)) return -1;
  // The type must be that of the object being loaded; it isn't converted. The smallest size
  // accepted is 10 + 4 = 14.
  if (std::memcmp(magic, MAGIC, sizeof MAGIC) != 0 || type != GetStoredType() || size < HEADER_SIZE + TRAILER_SIZE)
    return -1;
  // Everything after the header, the trailer included; it becomes the limit for the reader in
  // LoadGeometry.
  m_left = size - HEADER_SIZE;
  m_check = reader.GetCheck();
  return 0;
}
HRESULT PersistStreamC::LoadGeometry(ByteStreamI& in) {
  ByteReaderC reader(in, m_left, m_check);
  const bool good = ReadShape(reader);
  m_left = reader.GetLeft();
  m_check = reader.GetCheck();
  return good ? 0 : -1;
}
HRESULT PersistStreamC::ReadTrailer(ByteStreamI& in) {
  uint32_t check;
  return in.Read(&check, sizeof check) == 0 && check == m_check ? 0 : -1;
}

// The four leading bytes are written in every case, with NO_REFERENCE and zeros where there is
// nothing to tell, so that ReadShape can take them without looking ahead. Data follow only when
// the fourth is 1.
void GeometryC::WriteShape(ByteWriterC& out, bool withPoints, bool withReference) const {
  const bool hasReference = withReference && m_reference;
  out.Put(hasReference ? uint8_t(m_reference->GetType()) : NO_REFERENCE);
  out.Put(uint8_t(hasReference ? m_reference->GetDatumKind() : 0));
  out.Put(uint8_t(hasReference ? m_reference->GetHeightKind() : 0));
  const bool hasData = withPoints && !IsEmpty();
  out.Put(uint8_t(hasData));
  if (hasData) WriteData(out);
}

bool GeometryC::ReadShape(ByteReaderC& in) {
  SetEmpty();
  uint8_t type, datumKind, heightKind, hasData;
  if (!in.Get(type) || !in.Get(datumKind) || !in.Get(heightKind) || !in.Get(hasData)) return false;
  m_reference.Reset();
  if (type == SpatialReferenceC::SRT_Unknown) m_reference = new UnknownCoordinateSystemC;
  if (type == SpatialReferenceC::SRT_Geographic) m_reference = new GeographicCoordinateSystemC;
  if (type == SpatialReferenceC::SRT_Projected) {  // a shape of the job stands in the job's own grid
    // The stream holds just the kind of the system, not its definition, so the one active at the
    // time of loading is used, or null when its kind is CST_None.
    const auto active = CVT::GetActiveDefinition();
    m_reference = new ProjectedCoordinateSystemC(active->kind == CVT::CoordSystemDefC::CST_None ? nullptr : active);
  }
  if (!m_reference && type != NO_REFERENCE) return false;
  // The datum kind is compared and not set: the reference built above must come out with the
  // stored one, or the load fails. The height kind is taken over from the stream.
  if (m_reference && (m_reference->GetDatumKind() != datumKind || m_reference->SetHeightKind(heightKind) != 0))
    return false;
  // Data that break off half way must not stay in the shape, so it is emptied again.
  if (hasData && !ReadData(in)) return SetEmpty(), false;
  return true;
}

std::vector<std::byte> SaveGeometry(const GeometryBaseC& geometry) {
  MemoryC out;
  const auto* shape = dynamic_cast<const GeometryC*>(&geometry);
  // A geometry that isn't a GeometryC, like a failed save, gives an empty vector.
  if (!shape || shape->PersistStreamC::Save(out) != 0) return {};
  return std::move(out.written);
}

Ptr<GeometryBaseC> LoadGeometry(const std::byte* data, size_t size) {
  uint16_t type;
  uint32_t total;
  if (!data || size < HEADER_SIZE) return nullptr;
  std::memcpy(&type, data + sizeof MAGIC, sizeof type);
  std::memcpy(&total, data + sizeof MAGIC + sizeof type, sizeof total);
  const auto shape = MakeShape(type);
  MemoryC in({data, size});
  // The stored total may exceed the bytes at hand, since Save writes the maximum: a total of 120
  // for 100 bytes goes on to Load. A total of 90 for 100 bytes is refused, as bytes would be left
  // over.
  if (!shape || total < size || shape->Load(in) != 0) return nullptr;
  return shape;
}
}
