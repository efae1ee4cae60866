#include "brannlib/files/IO_StreamWriter.h"

#include <fcntl.h>
#include <unistd.h>

#include <charconv>

#include "Encoding.h"
#include "brannlib/files/IO_ReplaceFile.h"

namespace IO {
namespace {
constexpr std::size_t BLOCK = 1 << 16;

[[noreturn]] void Fail(const wchar_t* message) { throw IOException(L"StreamWriterC", message); }
}

StreamWriterC::StreamWriterC(const StringC& path, bool utf8, bool isMarked)
    : m_path(path), m_utf8(utf8), m_isMarked(isMarked), m_exceptions(std::uncaught_exceptions()) {}
StreamWriterC::~StreamWriterC() { Abandon(); }

void StreamWriterC::Abandon() {
  if (!IsOpen()) return;
  if (std::uncaught_exceptions() <= m_exceptions) QTN_REPORT("Close()");
  try {
    if (!m_fresh) Drain();  // what was appended so far is in the file already
  } catch (const IOException&) {
  }
  Release();
}

void StreamWriterC::Release() {
  if (m_file >= 0) close(m_file);
  m_file = -1;
  m_fresh.reset();
  m_buffer.clear();
}

const StringC& StreamWriterC::GetPath() const { return m_path; }
bool StreamWriterC::IsOpen() const { return m_file >= 0; }

void StreamWriterC::Create() {
  if (IsOpen()) Close();
  m_state = New;
  m_fresh = std::make_unique<ReplaceFileC>(m_path);
  m_file = open(m_fresh->GetPath().ToPath().c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0644);
  if (m_path.IsEmpty() || Directory::Exists(m_path) || !IsOpen()) {
    Release();
    Fail(L"Opening file for writing failed.");
  }
  m_state = Open;
  if (m_utf8 && m_isMarked) m_buffer = UTF8_MARK;
}

// What follows a failed write must not become a file without its beginning.
void StreamWriterC::Begin() {
  if (IsOpen()) return;
  if (m_state != New) Fail(L"Can't write to file.");
  Create();
}

void StreamWriterC::OpenForAppend() {
  if (IsOpen()) Close();
  m_file = File::Exists(m_path) ? open(m_path.ToPath().c_str(), O_RDWR | O_APPEND | O_CLOEXEC | O_NOFOLLOW) : -1;
  if (!IsOpen()) Fail(L"Opening file for adding failed.");
  std::array<char, 3> start{};
  const ssize_t read = pread(m_file, start.data(), start.size(), 0);
  if (read < 0) {
    Release();
    Fail(L"Opening file for append failed.");
  }
  m_state = Open;
  if (!m_isMarked) return;
  if (read > 0)
    m_utf8 = std::string_view(start.data(), start.size()) == UTF8_MARK;
  else if (m_utf8)
    m_buffer = UTF8_MARK;
}

void StreamWriterC::Drain() {
  for (std::string_view rest = m_buffer; !rest.empty();) {
    const ssize_t written = write(m_file, rest.data(), rest.size());
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) {
      Release();
      m_state = Failed;
      Fail(L"Can't write to file.");
    }
    rest.remove_prefix(static_cast<std::size_t>(written));
  }
  m_buffer.clear();
}

void StreamWriterC::Flush() {
  if (IsOpen()) Drain();
}

void StreamWriterC::Close() {
  if (m_state == Failed) {
    m_state = Closed;
    Fail(L"Closing file failed.");
  }
  if (!IsOpen()) return;
  Drain();
  const bool safe = m_fresh || fsync(m_file) == 0;
  const bool closed = close(std::exchange(m_file, -1)) == 0;
  const bool ok = closed && safe && (!m_fresh || m_fresh->Commit());
  Release();
  m_state = Closed;
  if (!ok) Fail(L"Closing file failed.");
}

void StreamWriterC::Put(std::string_view bytes) {
  Begin();
  m_buffer.append(bytes);
  if (m_buffer.size() >= BLOCK) Drain();
}

StreamWriterC& StreamWriterC::Write(const char* bytes) { return WriteBytes(bytes, bytes ? std::strlen(bytes) : 0); }
StreamWriterC& StreamWriterC::Write(const wchar_t* text) { return WriteString(text); }
StreamWriterC& StreamWriterC::WriteNewLine() { return WriteBytes("\r\n", 2); }
StreamWriterC& StreamWriterC::WriteChar(char c) { return WriteBytes(&c, 1); }

StreamWriterC& StreamWriterC::WriteString(const StringC& text) {
  Begin();  // an existing file says which encoding is meant
  Put(m_utf8 ? text.ToUtf8() : text.ToAscii());
  return *this;
}

StreamWriterC& StreamWriterC::WriteBytes(const void* bytes, std::size_t size) {
  Put({static_cast<const char*>(bytes), size});
  return *this;
}

StreamWriterC& StreamWriterC::WriteReal(double value, int decimals) {
  std::array<char, 512> text;
  if (!std::isfinite(value)) return *this;
  const auto end =
      std::to_chars(text.begin(), text.end(), value, std::chars_format::fixed, std::clamp(decimals, 0, 100)).ptr;
  const std::string_view digits(text.data(), static_cast<std::size_t>(end - text.data()));
  const bool minusZero = digits.front() == '-' && digits.find_first_of("123456789") == digits.npos;
  Put(digits.substr(minusZero ? 1 : 0));
  return *this;
}

void StreamWriterC::AppendFile(const StringC& path) {
  const Utils::FileT file = File::Exists(path) ? Utils::OpenFile(path, L"rb") : Utils::FileT(nullptr, nullptr);
  if (!file) {
    if (File::Exists(path)) Fail(L"Opening file for adding failed.");
    return;
  }
  std::string block(BLOCK, '\0');
  for (bool first = true; const std::size_t read = std::fread(block.data(), 1, BLOCK, file.get()); first = false) {
    std::string_view bytes(block.data(), read);
    if (first && bytes.starts_with(UTF8_MARK)) bytes.remove_prefix(UTF8_MARK.size());
    Put(bytes);
  }
  if (std::ferror(file.get())) Fail(L"Failed when processing buffer");
}
}
