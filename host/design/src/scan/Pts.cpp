#include <fstream>

#include "base/Clock.h"
#include "files/Numbers.h"
#include "job/Media.h"
#include "job/Transaction.h"
#include "scan/Files.h"

namespace SIO {
namespace {
class LineC {  // one line of text, in a buffer that is long enough for every point
 public:
  void Add(double value, int decimals) {
    if (!std::isfinite(value) || std::abs(value) > 1e15) value = 0;
    m_end =
        std::to_chars(m_end, m_text + sizeof m_text - 4, value, std::chars_format::fixed, std::clamp(decimals, 0, 12))
            .ptr;
    *m_end++ = ' ';
  }
  void Add(int value) {
    m_end = std::to_chars(m_end, m_text + sizeof m_text - 4, value).ptr;
    *m_end++ = ' ';
  }
  bool Write(std::FILE* file) {
    m_end[-1] = '\r', *m_end++ = '\n';
    const auto size = size_t(m_end - m_text);
    m_end = m_text;
    return std::fwrite(m_text, size, 1, file) == 1;
  }

 private:
  char m_text[256];
  char* m_end = m_text;
};
// The number in front of the points, in as many digits as were kept free for it
bool WriteCount(std::FILE* file, uint64_t count, int digits) {
  return std::fprintf(file, "%0*llu\r\n", digits, static_cast<unsigned long long>(count)) > 0;
}
}

ResultT ReadPts(const std::filesystem::path& path,
                const std::function<bool(const SdbPointC&, uint64_t position)>& take) {
  std::ifstream file(path, std::ios::binary);
  if (!file || !std::filesystem::is_regular_file(path)) return RC_NotFound;
  uint64_t position = 0;
  double announced = 0, taken = 0;  // in front of the points may stand how many follow
  for (std::string line; std::getline(file, line);) {
    position += line.size() + 1;
    std::array<double, 7> values{};
    size_t count = 0;
    const char *at = line.data(), *const end = at + line.size();
    while (count < values.size()) {
      while (at != end && (*at == ' ' || *at == '\t')) ++at;
      if (at != end && *at == '+') ++at;
      const auto [next, error] = std::from_chars(at, end, values[count]);
      const bool isWhole = next == end || *next == ' ' || *next == '\t' || *next == '\r';
      if (error != std::errc() || !isWhole || !std::isfinite(values[count])) break;
      at = next;
      ++count;
    }
    while (at != end && std::strchr(" \t\r", *at)) ++at;
    const bool isWhole = at == end || count == values.size();  // normals may follow the colours
    if (count == 0 && (at == end || *at == '#')) continue;
    if (isWhole && count == 1 && taken >= announced && values[0] >= 0) {
      announced += values[0];
      continue;
    }
    if (!isWhole || count < 3) return RC_BadFormat;
    ++taken;
    SdbPointC point{values[0], values[1], values[2]};
    if (count > 3) point.Intensity = uint16_t(std::clamp((values[3] + 2048) * 16, 0.0, 65535.0));
    const auto colour = [&](size_t i) { return uint8_t(std::clamp(values[i], 0.0, 255.0)); };
    if (count == 7) point.Red = colour(4), point.Green = colour(5), point.Blue = colour(6);
    if (!take(point, position)) return RC_Stopped;
  }
  return file.bad() || taken < announced ? RC_Read : RC_OK;
}

bool ImportPts(const std::filesystem::path& path, ODM::DbDatabaseC& job, const StringC& name) {
  const auto folder = (job.GetPath() + job.GetJob()->GetSubFolder()).ToPath() / "Scans";
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  const StringC fileName = MakeScanFileName(job, name);
  const auto target = folder / fileName.ToPath();
  SdbWriterC writer;
  uint32_t count = 0;
  if (writer.Create(target) != RC_OK) return false;
  const ResultT result =
      ReadPts(path, [&](const SdbPointC& point, uint64_t) { return ++count, writer.Add(&point, 1) == RC_OK; });
  const bool isWritten = writer.Close() == RC_OK && result == RC_OK && count > 0;
  try {
    if (isWritten) {
      constexpr int measured = 2;
      ODM::DbTransactionC transaction(&job);
      transaction.Begin();
      auto scan = job.Create<ODM::DbScanC>();
      scan->SetName(name);
      scan->SetTime(BSS::ClockC::Instance().Now());
      scan->SetState(measured);
      scan->SetPointCount(count);
      scan->SetScanDataFilePath(L"Scans");
      scan->SetScanDataFileName(fileName);
      transaction.Commit();
      return true;
    }
  } catch (const ODM::DbErrorC&) {
    std::filesystem::remove(target, error);
    throw;
  }
  std::filesystem::remove(target, error);
  return false;
}

ResultT WritePts(const std::filesystem::path& sdb, const std::filesystem::path& out, int decimals,
                 const std::function<bool(uint64_t written)>& step) {
  constexpr unsigned blockSize = 10000;
  SdbReaderC reader;
  if (const ResultT result = reader.Open(StringC::FromPath(sdb)); result != RC_OK) return result;
  const auto unfinished = GetUnfinished(out);
  FileT file = OpenFile(unfinished, "wb");
  if (!file) return RC_Write;
  uint64_t expected = 0, written = 0;
  ResultT result = RC_OK;
  reader.GetNumberOfPoints(expected);
  const int digits = int(std::to_string(expected).size());
  bool isGood = WriteCount(file.get(), expected, digits), isStopped = false;
  std::vector<SdbPointC> points;
  SdbPointModifierC modifier;
  VectorBasedPointIteratorC<SdbPointC, SdbPointModifierC> to(points, modifier);
  LineC line;
  for (SdbBlockIteratorC block(reader, blockSize); isGood && !isStopped && block.IsValid(); block.Next()) {
    uint64_t read = 0;
    points.clear(), to.Reset();
    result = std::max(result, reader.ReadPoints(block, to, read));
    for (uint64_t i = 0; isGood && i < read; ++i) {
      const SdbPointC& p = points[i];
      line.Add(p.X, decimals), line.Add(p.Y, decimals), line.Add(p.Z, decimals);
      line.Add(int(p.Intensity / 16.0 - 2048)), line.Add(p.Red), line.Add(p.Green), line.Add(p.Blue);
      isGood = line.Write(file.get());
    }
    written += read;
    isStopped = step && !step(written);
  }
  if (written != expected)
    isGood = isGood && std::fseek(file.get(), 0, SEEK_SET) == 0 && WriteCount(file.get(), written, digits);
  isGood = CloseFile(file) && isGood;
  if (isGood && !isStopped && Finish(out)) return written == expected ? result : RC_Read;
  std::error_code error;
  std::filesystem::remove(unfinished, error);
  return isStopped ? RC_Stopped : RC_Write;
}

namespace {
constexpr int COUNT_DIGITS = 9;
}
PtsWriterC::PtsWriterC(const std::filesystem::path& path, int decimals)
    : m_path(path),
      m_file(OpenFile(GetUnfinished(path), "wb")),
      m_decimals(decimals),
      m_isGood(m_file && WriteCount(m_file.get(), 0, COUNT_DIGITS)) {}
void PtsWriterC::Add(double x, double y, double z) {
  if (!m_isGood) return;
  LineC line;
  line.Add(x, m_decimals), line.Add(y, m_decimals), line.Add(z, m_decimals);
  m_isGood = line.Write(m_file.get());
  ++m_count;
}
ResultT PtsWriterC::Close() {
  if (!m_file) return RC_Write;
  m_isGood = m_isGood && std::fseek(m_file.get(), 0, SEEK_SET) == 0 && WriteCount(m_file.get(), m_count, COUNT_DIGITS);
  if (CloseFile(m_file) && m_isGood && Finish(m_path)) return RC_OK;
  std::error_code error;
  std::filesystem::remove(GetUnfinished(m_path), error);
  return RC_Write;
}
}
