#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "brannlib/files/IO_Files.h"

namespace IO {
// Writes a text file. Every failure is an IOException. A file that is created takes its place in Close; until then the
// old one stands.
class StreamWriterC {
 public:
  // Text as UTF-8, with a mark at the start of the file unless isMarked is false; without utf8 as Windows-1252.
  explicit StreamWriterC(const StringC& path, bool utf8 = true, bool isMarked = true);
  virtual ~StreamWriterC();
  StreamWriterC(const StreamWriterC&) = delete;
  StreamWriterC& operator=(const StreamWriterC&) = delete;
  // The first write creates the file by itself. After Close or a failure only Create and OpenForAppend begin anew.
  void Create();
  virtual void OpenForAppend();  // needs an existing file
  virtual void Close();
  void Flush();
  StreamWriterC& Write(const char* bytes);  // as they are
  StreamWriterC& Write(const wchar_t* text);
  StreamWriterC& WriteString(const StringC&);
  StreamWriterC& WriteNewLine();  // CR LF
  StreamWriterC& WriteChar(char);
  StreamWriterC& WriteBytes(const void*, size_t);
  StreamWriterC& WriteReal(double, int decimals);  // nothing for an undefined number

  // With the typed patterns of the host: "%.3f", "%s" for any text.
  template <class... A>
  StreamWriterC& Format(const char* pattern, const A&... args) {
    std::wstring text;
    BSS::FormatTextChecked(text, StringC(pattern).str(), {BSS::FormatArgC(args)...});
    return WriteString(StringC(std::move(text)));
  }

  void AppendFile(const StringC& path);  // its bytes without a mark; a missing file appends nothing
  const StringC& GetPath() const;
  bool IsOpen() const;

 protected:
  void Abandon();  // for destructors of derived classes: what was created is dropped

 private:
  void Put(std::string_view);
  void Drain();
  void Release();
  void Begin();

  enum StateT { New, Open, Closed, Failed };

  StringC m_path;
  bool m_utf8, m_isMarked;
  StateT m_state = New;
  int m_file = -1, m_exceptions;
  std::unique_ptr<class ReplaceFileC> m_fresh;
  std::string m_buffer;
};
}
