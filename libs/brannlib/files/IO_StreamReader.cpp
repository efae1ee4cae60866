#include "brannlib/files/IO_StreamReader.h"

#include "Encoding.h"

namespace IO {
namespace {
constexpr std::size_t BLOCK = 1 << 16, LONGEST_LINE = 1 << 20;

[[noreturn]] void Fail(const wchar_t* message) { throw IOException(L"StreamReaderC", message); }
}

StreamReaderC::StreamReaderC() = default;
StreamReaderC::StreamReaderC(const StringC& path) : m_path(path) {}
StreamReaderC::~StreamReaderC() = default;

void StreamReaderC::SetPath(const StringC& path) { m_path = path; }
bool StreamReaderC::IsOpen() const { return m_file != nullptr; }
bool StreamReaderC::IsUtf8() const { return m_utf8; }
uint64_t StreamReaderC::GetSize() const { return m_size; }
uint64_t StreamReaderC::GetPosition() const { return m_offset + m_next; }

void StreamReaderC::Open(const StringC& path) {
  if (IsOpen()) {
    QTN_REPORT("false");
    Close();
  }
  if (!path.IsEmpty()) m_path = path;
  if (!File::Exists(m_path) || !(m_file = Utils::OpenFile(m_path, L"rb"))) Fail(L"Opening file failed.");
  m_size = File::GetSize(m_path);
  m_utf8 = false;
  Seek(0);
  if (Fill()) m_utf8 = m_buffer.starts_with(UTF8_MARK);
  if (m_utf8) m_next = UTF8_MARK.size();
  const bool isOfOldMac = m_buffer.find('\n') == m_buffer.npos && m_buffer.find('\r') != m_buffer.npos;
  m_lineEnd = isOfOldMac ? '\r' : '\n';
}

void StreamReaderC::Close() {
  const bool ok = !m_file || std::fclose(m_file.release()) == 0;
  m_buffer.clear();
  m_offset = m_next = 0;
  if (!ok) Fail(L"Closing file failed.");
}

void StreamReaderC::Seek(uint64_t position) {
  if (!QTN_ASSERT(IsOpen())) return;
  if (position == 0 && m_utf8) position = UTF8_MARK.size();
  if (std::fseek(m_file.get(), static_cast<long>(position), SEEK_SET) != 0) Fail(L"Failed when processing buffer");
  m_buffer.clear();
  m_next = 0;
  m_offset = position;
}

// Drops what was read and takes the next block.
bool StreamReaderC::Fill() {
  m_buffer.erase(0, m_next);
  m_offset += std::exchange(m_next, 0);
  const std::size_t held = m_buffer.size();
  m_buffer.resize(held + BLOCK);
  const std::size_t read = std::fread(m_buffer.data() + held, 1, BLOCK, m_file.get());
  m_buffer.resize(held + read);
  if (std::ferror(m_file.get())) Fail(L"Failed when processing buffer");
  return read > 0;
}

std::optional<std::string_view> StreamReaderC::NextLine() {
  if (!QTN_ASSERT(IsOpen())) return {};
  std::size_t searched = 0, end;
  while ((end = m_buffer.find(m_lineEnd, m_next + searched)) == m_buffer.npos) {
    searched = m_buffer.size() - m_next;
    if (searched > LONGEST_LINE) Fail(L"Failed when processing buffer");
    if (Fill()) continue;
    if (searched == 0) return {};
    m_next = searched;  // a last line without an end
    return std::string_view(m_buffer);
  }
  std::size_t length = end - m_next;
  if (length > LONGEST_LINE) Fail(L"Failed when processing buffer");
  if (length > 0 && m_buffer[end - 1] == '\r') --length;
  m_buffer[m_next + length] = '\0';
  const std::string_view line(m_buffer.data() + m_next, length);
  m_next = end + 1;
  return line;
}

const char* StreamReaderC::ReadLine() {
  const auto line = NextLine();
  return line ? line->data() : nullptr;
}

bool StreamReaderC::ReadText(StringC& text) {
  const auto line = NextLine();
  if (line) text = m_utf8 ? StringC::FromUtf8(*line) : DecodeText(*line);
  return line.has_value();
}
}
