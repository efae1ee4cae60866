#include <charconv>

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
      line.Add(p.Intensity / 16 - 2048), line.Add(p.Red), line.Add(p.Green), line.Add(p.Blue);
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
