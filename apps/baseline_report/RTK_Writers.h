#pragma once
#include "brannlib/files/IO_XmlStreamWriter.h"

namespace RTK {
enum ColumnAlignT { AL_Left = 1, AL_Center, AL_Right };
struct ColumnFormatT {
  ColumnAlignT Align;  // AL_Right is for numbers: they are never cut
  int Width;           // characters in the text file
};
using ColumnFormatsT = std::vector<ColumnFormatT>;

// A report is written as headings, fields and tables. It has chapters, which can be written in turn: each keeps the
// numbers of its headings and its open table, and Close puts them one behind the other.
class WriterI {
 public:
  virtual ~WriterI() = default;
  virtual void WriteHeading1(const StringC& title) = 0;                     // 1. title
  virtual void WriteHeading2(const StringC& title) = 0;                     // 1.1 title
  virtual void WriteHeading3(const StringC& title) = 0;                     // 1.1.1 title
  virtual void WriteText(const StringC&) = 0;                               // empty: a space between parts
  virtual void WriteField(const StringC& label, const StringC& value) = 0;  // empty: for the reader to fill in
  void WriteField(const StringC& label, double value);                      // 12 significant digits
  void WriteField(const StringC& label, unsigned value);
  virtual void WriteInputField(const StringC& label, const StringC& value) = 0;  // the reader may change the value
  virtual void WritePageBreak() = 0;
  virtual void SelectChapter(unsigned chapter) = 0;  // from 1; goes on where the chapter stopped
  virtual void Close() = 0;
  virtual void BeginTable(const ColumnFormatsT&) = 0;
  virtual void EndTable() = 0;
  virtual void BeginRow() = 0;
  virtual void WriteHeaderCell(const StringC&, int colSpan = 1) = 0;
  virtual void WriteCell(const StringC&, int colSpan = 1) = 0;
};

// Chapters from the second on stand in files of their own beside the report until it is closed. A writer that was not
// closed leaves unfinished files behind: they go with the run.
class FileWriterC : public WriterI {
 public:
  ~FileWriterC() override;
  const StringC& GetPath() const { return m_path; }
  virtual std::unique_ptr<FileWriterC> CreateSubWriter(const StringC& suffix) const = 0;  // of the same form, beside it
  void Append(const StringC& path);                                                       // a closed file, to chapter 1
  void SuspendFiles();
  void ResumeFiles();

  void WriteHeading1(const StringC& title) override;
  void WriteHeading2(const StringC& title) override;
  void WriteHeading3(const StringC& title) override;
  void SelectChapter(unsigned chapter) override;
  void Close() override;
  void BeginTable(const ColumnFormatsT&) override;

 protected:
  struct ChapterT {
    std::unique_ptr<IO::StreamWriterC> Stream;
    unsigned NumChapter = 0, NumSection = 0, NumSubsection = 0;  // headings so far
    ColumnFormatsT VecColumnsFormats;
    size_t ColCurrent = 0;  // of the row that is being written
  };
  explicit FileWriterC(const StringC& path) : m_path(path) {}  // derived classes select chapter 1
  virtual std::unique_ptr<IO::StreamWriterC> CreateFile(const StringC& path) const = 0;
  virtual void PutHeading(int level, const StringC& text) = 0;
  ChapterT& Chapter() { return *m_current; }

 private:
  StringC m_path;
  std::map<unsigned, ChapterT> m_chapters;
  ChapterT* m_current = nullptr;
};

class HtmlWriterC : public FileWriterC {  // XHTML 1.0 Strict
 public:
  explicit HtmlWriterC(const StringC& path);
  void WriteDocumentHead();  // first, unless the file is to be appended to another one
  std::unique_ptr<FileWriterC> CreateSubWriter(const StringC& suffix) const override;
  void WriteText(const StringC&) override;
  void WriteField(const StringC& label, const StringC& value) override;
  void WriteInputField(const StringC& label, const StringC& value) override;
  void WritePageBreak() override;
  void BeginTable(const ColumnFormatsT&) override;
  void EndTable() override;
  void BeginRow() override;
  void WriteHeaderCell(const StringC&, int colSpan = 1) override;
  void WriteCell(const StringC&, int colSpan = 1) override;

 private:
  std::unique_ptr<IO::StreamWriterC> CreateFile(const StringC& path) const override;
  void PutHeading(int level, const StringC& text) override;
  void PutElement(const char* name, const StringC& text);
  void PutCell(const char* name, const char* align, const StringC& text, int colSpan);
  IO::XmlStreamWriterC& File() { return static_cast<IO::XmlStreamWriterC&>(*Chapter().Stream); }
};

class AsciiWriterC : public FileWriterC {  // fixed columns
 public:
  explicit AsciiWriterC(const StringC& path);
  std::unique_ptr<FileWriterC> CreateSubWriter(const StringC& suffix) const override;
  void WriteText(const StringC&) override;
  void WriteField(const StringC& label, const StringC& value) override;
  void WriteInputField(const StringC& label, const StringC& value) override;
  void WritePageBreak() override;
  void EndTable() override;
  void BeginRow() override;
  void WriteHeaderCell(const StringC&, int colSpan = 1) override;
  void WriteCell(const StringC&, int colSpan = 1) override;

 private:
  std::unique_ptr<IO::StreamWriterC> CreateFile(const StringC& path) const override;
  void PutHeading(int level, const StringC& text) override;
  void PutCell(const StringC& text, int colSpan, ColumnAlignT);
};

class WriterCollectionC : public WriterI {  // the same report in several forms
 public:
  void Add(std::unique_ptr<FileWriterC>);
  std::unique_ptr<WriterCollectionC> CreateSubWriters(const StringC& suffix) const;  // for parts that come later
  void MergeSubWriters(WriterCollectionC&);  // closes them and appends what they hold; their files go
  void SuspendChapterFiles();                // a device can't hold any number of files open
  void ResumeChapterFiles();

  using WriterI::WriteField;
  void WriteHeading1(const StringC& title) override;
  void WriteHeading2(const StringC& title) override;
  void WriteHeading3(const StringC& title) override;
  void WriteText(const StringC&) override;
  void WriteField(const StringC& label, const StringC& value) override;
  void WriteInputField(const StringC& label, const StringC& value) override;
  void WritePageBreak() override;
  void SelectChapter(unsigned chapter) override;
  void Close() override;
  void BeginTable(const ColumnFormatsT&) override;
  void EndTable() override;
  void BeginRow() override;
  void WriteHeaderCell(const StringC&, int colSpan = 1) override;
  void WriteCell(const StringC&, int colSpan = 1) override;

 private:
  void ForEach(auto call) {
    for (const auto& writer : m_writers) call(*writer);
  }
  std::vector<std::unique_ptr<FileWriterC>> m_writers;
};
}
