#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "brannlib/files/IO_Files.h"

namespace IO {
// Reads a text file line by line. Failures are an IOException.
class StreamReaderC {
 public:
  // The path alone; Open opens.
  StreamReaderC();
  explicit StreamReaderC(const StringC& path);
  ~StreamReaderC();
  StreamReaderC(const StreamReaderC&) = delete;
  StreamReaderC& operator=(const StreamReaderC&) = delete;
  void SetPath(const StringC&);
  void Open(const StringC& path = {});  // an empty path keeps the one set
  void Close();
  bool IsOpen() const;
  // The bytes of the next whole line, without its line end. Valid until the next call; null at the end.
  const char* ReadLine();
  // The same as text: UTF-8 when the file has the mark or the line is valid UTF-8, else Windows-1252. False at the end.
  bool ReadText(StringC& line);
  uint64_t GetPosition() const;  // of the next line
  void Seek(uint64_t);
  uint64_t GetSize() const;
  bool IsUtf8() const;  // the file has the mark

 private:
  bool Fill();
  std::optional<std::string_view> NextLine();
  StringC m_path;
  Utils::FileT m_file{nullptr, nullptr};
  std::string m_buffer;
  size_t m_next = 0;
  uint64_t m_offset = 0, m_size = 0;
  bool m_utf8 = false;
  char m_lineEnd = '\n';
};
}
