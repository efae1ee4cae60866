#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "brannlib/files/IO_Files.h"

namespace IO {
class StreamReaderC {
 public:
  // the path only: Open opens
  StreamReaderC();
  explicit StreamReaderC(const StringC& path);
  ~StreamReaderC();
  StreamReaderC(const StreamReaderC&) = delete;
  StreamReaderC& operator=(const StreamReaderC&) = delete;
  // an empty path keeps the one set
  void SetPath(const StringC&);
  void Open(const StringC& path = {});
  void Close();
  bool IsOpen() const;
  // bytes of the next WHOLE line without its line end; valid until the next call; null at the end
  const char* ReadLine();
  // the same as text: UTF-8 when the file has the mark or the line is valid UTF-8, else Windows-1252
  bool ReadText(StringC& line);
  // of the next line; IsUtf8: the file has the mark
  uint64_t GetPosition() const;
  void Seek(uint64_t);
  uint64_t GetSize() const;
  bool IsUtf8() const;

 private:
  bool Fill();
  std::optional<std::string_view> NextLine();
  StringC m_path;
  Utils::FileT m_file{nullptr, nullptr};
  std::string m_buffer;
  size_t m_next = 0;
  uint64_t m_offset = 0, m_size = 0;
  bool m_utf8 = false;
};
}
