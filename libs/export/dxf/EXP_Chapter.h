#pragma once
#include "brannlib/files/IO_StreamWriter.h"

namespace EXP {
class ChapterC {  // a part of an export file, written into a file of its own
 public:
  explicit ChapterC(const StringC& path) : Stream(path, false) { Stream.Create(); }
  virtual ~ChapterC() = default;
  virtual void Finish() {}  // its last lines, before it is joined to the first one
  IO::StreamWriterC Stream;
};

// The chapters of one export file. The first one is the file itself.
class ChapterListC {
 public:
  ChapterListC() = default;
  ~ChapterListC();  // an unfinished file stays as far as it was written, without its further chapters
  ChapterListC(const ChapterListC&) = delete;
  ChapterListC& operator=(const ChapterListC&) = delete;
  void Add(std::unique_ptr<ChapterC>);
  unsigned Count() const { return unsigned(m_vecChapter.size()); }
  bool Select(unsigned number);  // from 1
  ChapterC& Current();           // the first one until another is selected
  void Merge();                  // appends the others to the first one, in order, and deletes their files

 private:
  std::vector<std::unique_ptr<ChapterC>> m_vecChapter;
  size_t m_current = 0;
};
}
