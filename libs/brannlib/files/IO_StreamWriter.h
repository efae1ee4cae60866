#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "brannlib/files/IO_Files.h"

namespace IO {
// every failure is an IOException. A created file takes its place in Close, until then the old one stands
class StreamWriterC {
 public:
  // text as UTF-8 with a mark, else as Windows-1252
  explicit StreamWriterC(const StringC& path, bool utf8 = true);
  virtual ~StreamWriterC();
  StreamWriterC(const StreamWriterC&) = delete;
  StreamWriterC& operator=(const StreamWriterC&) = delete;
  // the first write creates; after Close or a failure only these two begin anew. Appending needs an
  // existing file
  void Create();
  virtual void OpenForAppend();
  virtual void Close();
  void Flush();
  // CR LF
  StreamWriterC& Write(const char* bytes);
  StreamWriterC& Write(const wchar_t* text);
  StreamWriterC& WriteString(const StringC&);
  StreamWriterC& WriteNewLine();
  // the last one: nothing for an undefined number
  StreamWriterC& WriteChar(char);
  StreamWriterC& WriteBytes(const void*, size_t);
  StreamWriterC& WriteReal(double, int decimals);

  // the host's typed patterns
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
  bool m_utf8;
  StateT m_state = New;
  int m_file = -1, m_exceptions;
  std::unique_ptr<class ReplaceFileC> m_fresh;
  std::string m_buffer;
};
}
