// "VSDB0001", number of points, lowest and highest coordinates: 64 bytes. Then 32 bytes a point: three doubles,
// intensity, red, green, blue, three bytes zero. Little-endian.
#include <unistd.h>

#include "scan/Files.h"

namespace SIO {
namespace {
constexpr char MARK[] = {'V', 'S', 'D', 'B', '0', '0', '0', '1'};
constexpr size_t HEADER = 64, POINT = 32, COLOUR = 26;
using RecordT = std::array<char, POINT>;

RecordT Pack(const SdbPointC& p) {
  RecordT bytes{};
  const double place[3] = {p.X, p.Y, p.Z};
  const uint8_t colour[3] = {p.Red, p.Green, p.Blue};
  std::memcpy(bytes.data(), place, sizeof place);
  std::memcpy(bytes.data() + sizeof place, &p.Intensity, sizeof p.Intensity);
  std::memcpy(bytes.data() + COLOUR, colour, sizeof colour);
  return bytes;
}
}

FileT OpenFile(const std::filesystem::path& path, const char* mode) {
  const bool isNew = *mode == 'w';  // never what a link of that name leads to
  if (isNew) unlink(path.c_str());
  std::FILE* file = std::fopen(path.c_str(), isNew ? "wbx" : mode);
  return file ? FileT(file, [](std::FILE* f) { std::fclose(f); }) : nullptr;
}
bool CloseFile(FileT& file) {
  const bool isGood = file && std::fflush(file.get()) == 0 && !std::ferror(file.get());
  file.reset();
  return isGood;
}
std::filesystem::path GetUnfinished(const std::filesystem::path& path) {
  auto unfinished = path;
  return unfinished += ".part";
}
bool Finish(const std::filesystem::path& path) {
  std::error_code error;
  std::filesystem::rename(GetUnfinished(path), path, error);
  return !error;
}

SdbPointModifierI::~SdbPointModifierI() = default;
void SdbPointModifierI::SetCoordinates(double, double, double) {}
void SdbPointModifierI::SetColour(uint8_t, uint8_t, uint8_t) {}
void SdbPointModifierI::SetIntensity(uint16_t) {}
SdbPointIteratorI::~SdbPointIteratorI() = default;
void SdbPointModifierC::SetCoordinates(double x, double y, double z) { m_point->X = x, m_point->Y = y, m_point->Z = z; }
void SdbPointModifierC::SetColour(uint8_t r, uint8_t g, uint8_t b) {
  m_point->Red = r, m_point->Green = g, m_point->Blue = b;
}
void SdbPointModifierC::SetIntensity(uint16_t intensity) { m_point->Intensity = intensity; }

// --- reading

ResultT SdbReaderC::Open(const StringC& path) {
  Close();
  std::error_code error;
  const uint64_t size = std::filesystem::file_size(path.ToPath(), error);
  auto file = error ? nullptr : OpenFile(path.ToPath(), "rb");
  if (!file) return RC_NotFound;
  char header[HEADER];
  if (std::fread(header, sizeof header, 1, file.get()) != 1 || std::memcmp(header, MARK, sizeof MARK) != 0)
    return RC_BadFormat;
  uint64_t count = 0;
  std::memcpy(&count, header + sizeof MARK, sizeof count);
  const uint64_t whole = (size - HEADER) / POINT;
  m_count = count == 0 ? whole : std::min(count, whole);  // 0: the writer did not come to its end
  m_isCutOff = count > whole;
  if (m_isCutOff && whole == 0) return RC_Read;
  m_file = std::move(file);
  return RC_OK;
}
ResultT SdbReaderC::GetNumberOfPoints(uint64_t& count) const {
  count = m_count;
  return m_file ? RC_OK : RC_NotOpen;
}
void SdbReaderC::Close() {
  m_file.reset();
  m_count = 0;
}

ResultT SdbReaderC::ReadPoints(const SdbBlockIteratorC& block, SdbPointIteratorI& to, uint64_t& pointsRead) {
  pointsRead = 0;
  if (!m_file) return RC_NotOpen;
  const uint64_t first = std::min(m_count, block.m_block * block.m_size),
                 count = std::min(block.m_size, m_count - first);
  if (fseeko(m_file.get(), off_t(HEADER + first * POINT), SEEK_SET) != 0) return RC_Read;
  for (RecordT bytes; pointsRead < count; ++pointsRead) {
    if (std::fread(bytes.data(), bytes.size(), 1, m_file.get()) != 1) return RC_Read;
    double place[3];
    uint16_t intensity = 0;
    std::memcpy(place, bytes.data(), sizeof place);
    std::memcpy(&intensity, bytes.data() + sizeof place, sizeof intensity);
    SdbPointModifierI& point = to.GetCurrent();
    point.SetCoordinates(place[0], place[1], place[2]);
    point.SetIntensity(intensity);
    point.SetColour(uint8_t(bytes[COLOUR]), uint8_t(bytes[COLOUR + 1]), uint8_t(bytes[COLOUR + 2]));
    to.Advance();
  }
  return m_isCutOff && first + count == m_count ? RC_Read : RC_OK;
}

SdbBlockIteratorC::SdbBlockIteratorC(SdbReaderC& reader, unsigned blockSize)
    : m_reader(reader), m_size(std::max(1u, blockSize)) {}
bool SdbBlockIteratorC::IsValid() const {
  uint64_t count = 0;
  return m_reader.GetNumberOfPoints(count) == RC_OK && m_block * m_size < count;
}
void SdbBlockIteratorC::Next() { ++m_block; }

// --- writing

ResultT SdbWriterC::Create(const std::filesystem::path& path) {
  m_file = OpenFile(path, "wb");
  m_count = 0;
  char header[HEADER] = {};
  std::memcpy(header, MARK, sizeof MARK);
  m_isGood = m_file && std::fwrite(header, sizeof header, 1, m_file.get()) == 1;
  return m_isGood ? RC_OK : RC_Write;
}
ResultT SdbWriterC::Add(const SdbPointC* points, size_t count) {
  if (!m_file) return RC_NotOpen;
  for (size_t i = 0; m_isGood && i < count; ++i) {
    const SdbPointC& p = points[i];
    const double place[3] = {p.X, p.Y, p.Z};
    for (size_t axis = 0; axis < 3; ++axis) {
      m_box[axis] = m_count == 0 ? place[axis] : std::min(m_box[axis], place[axis]);
      m_box[axis + 3] = m_count == 0 ? place[axis] : std::max(m_box[axis + 3], place[axis]);
    }
    const RecordT bytes = Pack(p);
    m_isGood = std::fwrite(bytes.data(), bytes.size(), 1, m_file.get()) == 1;
    m_count += m_isGood;
  }
  return m_isGood ? RC_OK : RC_Write;
}
ResultT SdbWriterC::Close() {
  if (!m_file) return RC_NotOpen;
  const bool isCounted = fseeko(m_file.get(), sizeof MARK, SEEK_SET) == 0 &&
                         std::fwrite(&m_count, sizeof m_count, 1, m_file.get()) == 1 &&
                         std::fwrite(m_box.data(), sizeof m_box, 1, m_file.get()) == 1;
  return CloseFile(m_file) && isCounted && m_isGood ? RC_OK : RC_Write;
}
}
