#include "RTK_Writers.h"

#include "RTK_Texts.h"
#include "app/AppConfig.h"

namespace RTK {
void WriterI::WriteField(const StringC& label, double value) { WriteField(label, StringC::Formatted(L"%.12g", value)); }
void WriterI::WriteField(const StringC& label, unsigned value) { WriteField(label, StringC::Formatted(L"%u", value)); }

// ---------------------------------------------------------------- chapters

FileWriterC::~FileWriterC() {
  for (auto& [number, chapter] : m_chapters) {
    try {
      chapter.Stream->IO::StreamWriterC::Close();
    } catch (const IO::IOException&) {  // the run has failed before
    }
  }
}

void FileWriterC::SelectChapter(unsigned chapter) {
  if (!m_chapters.contains(chapter)) {
    auto file = CreateFile(chapter == 1 ? m_path : StringC::Formatted(L"%s_%u", m_path, chapter));
    m_chapters[chapter].Stream = std::move(file);
  }
  m_current = &m_chapters[chapter];
}

// Of the base: elements that are open stay open.
void FileWriterC::SuspendFiles() {
  for (auto& [number, chapter] : m_chapters) chapter.Stream->IO::StreamWriterC::Close();
}
void FileWriterC::ResumeFiles() {
  for (auto& [number, chapter] : m_chapters) {
    if (!chapter.Stream->IsOpen()) chapter.Stream->OpenForAppend();
  }
}

void FileWriterC::Append(const StringC& path) {
  SelectChapter(1);
  Chapter().Stream->AppendFile(path);
  QTN_ASSERT(IO::File::Delete(path));
}

void FileWriterC::Close() {
  ResumeFiles();
  while (m_chapters.size() > 1) {
    const auto next = std::next(m_chapters.begin());
    next->second.Stream->Close();
    Append(next->second.Stream->GetPath());
    m_chapters.erase(next);
  }
  SelectChapter(1);
  Chapter().Stream->Close();
}

void FileWriterC::WriteHeading1(const StringC& title) {
  ChapterT& c = Chapter();
  ++c.NumChapter;
  c.NumSection = c.NumSubsection = 0;
  PutHeading(1, StringC::Formatted(L"%u. %s", c.NumChapter, title));
}
void FileWriterC::WriteHeading2(const StringC& title) {
  ChapterT& c = Chapter();
  ++c.NumSection;
  c.NumSubsection = 0;
  PutHeading(2, StringC::Formatted(L"%u.%u %s", c.NumChapter, c.NumSection, title));
}
void FileWriterC::WriteHeading3(const StringC& title) {
  ChapterT& c = Chapter();
  ++c.NumSubsection;
  PutHeading(3, StringC::Formatted(L"%u.%u.%u %s", c.NumChapter, c.NumSection, c.NumSubsection, title));
}

void FileWriterC::BeginTable(const ColumnFormatsT& formats) {
  Chapter().VecColumnsFormats = formats;
  Chapter().ColCurrent = 0;
}

// ---------------------------------------------------------------- HTML

namespace {
constexpr char DOCUMENT_TYPE[] =
    "<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Strict//EN\" "
    "\"http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd\">\n";
constexpr char SCREEN_STYLE[] =
    "<!-- BODY {Verdana,Arial,Helvetica,sans-serif;color:black;white-space:nowrap;} "
    "H2 {text-transform:capitalize; text-decoration:underline; text-align:left;padding-top:0.5em} "
    "H3 {text-indent:1em; text-align:left} "
    "H4 {text-indent:2em; text-align:left} "
    "span.FieldName {font-weight:bold;} "
    "span.FieldValue {font-weight:normal;} "
    "HR.BreakHere {page-break-after:always;border:0;color:white;background-color:white;height:1px;} "
    "INPUT {border:1px dashed} "
    "A:link {text-decoration:none} "
    "A:visited {text-decoration:none} "
    "A:active {text-decoration:none} "
    "A:hover {text-decoration:underline; color:red;} "
    "TABLE {font-size:15px;text-align:right;width:95%;border-collapse:collapse;} "
    "TD,TH {border-top-width:1px;border-top-style:solid;border-top-color:#0;border-right-width:1px;"
    "border-right-style: solid;border-right-color: #0;border-left-width:1px;border-left-style:solid;"
    "border-left-color:#0;border-bottom-width:1px;border-bottom-style:solid;border-bottom-color:#0;} "
    "TH {background-color:#C1DAD7;padding:0.5em;text-align:center;padding:0.2em}-->";
constexpr char PRINT_STYLE[] =
    "<!-- BODY {font-size:11pt;} "
    "HR.BreakHere {page-break-after:always;border:0;color:white;background-color:white;height:1px;} "
    "INPUT {border:0px dashed white} "
    "A:hover {text-decoration: none} "
    "TABLE {font-size:10pt;width:26cm;} "
    "TD,TH {border-top-width:1pt;border-right-width:1pt;border-left-width:1pt;border-bottom-width:1pt;}-->";
}

HtmlWriterC::HtmlWriterC(const StringC& path) : FileWriterC(path) { SelectChapter(1); }
std::unique_ptr<FileWriterC> HtmlWriterC::CreateSubWriter(const StringC& suffix) const {
  return std::make_unique<HtmlWriterC>(GetPath() + L"_" + suffix);
}
std::unique_ptr<IO::StreamWriterC> HtmlWriterC::CreateFile(const StringC& path) const {
  return std::make_unique<IO::XmlStreamWriterC>(path, IO::XmlStreamWriterC::XS_Page);
}

void HtmlWriterC::WriteDocumentHead() {
  SDI::VersionC version;
  ABL::AppConfigModelC::ReadAppVersion(RTK_APP_ID, version);
  IO::XmlStreamWriterC& file = File();
  file.Write(DOCUMENT_TYPE);
  file.Format("<!-- Version: %s -->\n", version.GetText(4));
  file.StartElement("html").WriteAttribute("xmlns", "http://www.w3.org/1999/xhtml");
  file.WriteAttribute("xml:lang", "en").WriteAttribute("lang", "en");
  file.StartElement("head");
  PutElement("title", L"Orrin RTK Baseline Report");
  file.StartElement("style").WriteAttribute("type", "text/css").WriteText({}).Write(SCREEN_STYLE);
  file.EndElement();
  file.StartElement("style").WriteAttribute("type", "text/css").WriteAttribute("media", "print");
  file.WriteText({}).Write(PRINT_STYLE);
  file.EndElement().EndElement();
  file.StartElement("body").StartElement("form").WriteAttribute("action", "#").WriteAttribute("id", "report");
  file.WriteText({}).Write("<div style=\"float:right\"></div>\n");  // place for a logo
}

void HtmlWriterC::PutElement(const char* name, const StringC& text) {
  File().StartElement(name).WriteText(text).EndElement();
}
void HtmlWriterC::PutHeading(int level, const StringC& text) {
  constexpr const char* ELEMENTS[] = {"h2", "h3", "h4"};
  PutElement(ELEMENTS[level - 1], text);
}

void HtmlWriterC::WriteText(const StringC& text) { PutElement(text.IsEmpty() ? "p" : "div", text); }

void HtmlWriterC::WriteField(const StringC& label, const StringC& value) {
  if (value.IsEmpty()) return WriteInputField(label, value);
  File().StartElement("div").StartElement("span").WriteAttribute("class", "FieldName").WriteText(label + L": ");
  File().EndElement().StartElement("span").WriteAttribute("class", "FieldValue").WriteText(value);
  File().EndElement().EndElement();
}

void HtmlWriterC::WriteInputField(const StringC& label, const StringC& value) {
  File().StartElement("div").StartElement("span").WriteAttribute("class", "FieldName").WriteText(label + L": ");
  File().EndElement().StartElement("input").WriteAttribute("type", "text").WriteAttribute("name", label);
  File().WriteAttribute("value", value).EndElement().EndElement();
}

void HtmlWriterC::WritePageBreak() { File().Write("<hr class=\"BreakHere\"/>\n"); }

void HtmlWriterC::BeginTable(const ColumnFormatsT& formats) {
  FileWriterC::BeginTable(formats);
  File().StartElement("table").WriteAttribute("border", 1).WriteAttribute("width", "99%");
}
void HtmlWriterC::BeginRow() {
  if (File().TagToClose() == "tr") File().EndElement();
  File().StartElement("tr");
  Chapter().ColCurrent = 0;
}
void HtmlWriterC::EndTable() {
  if (File().TagToClose() == "tr") File().EndElement();
  if (QTN_ASSERT(File().TagToClose() == "table")) File().EndElement();
}

void HtmlWriterC::PutCell(const char* name, const char* align, const StringC& text, int colSpan) {
  File().StartElement(name);
  if (colSpan > 1) File().WriteAttribute("colspan", colSpan);
  if (align) File().WriteAttribute("align", align);
  File().WriteText(text).EndElement();
  Chapter().ColCurrent += size_t(colSpan);
}
void HtmlWriterC::WriteHeaderCell(const StringC& text, int colSpan) { PutCell("th", nullptr, text, colSpan); }
void HtmlWriterC::WriteCell(const StringC& text, int colSpan) {
  const ColumnAlignT align = Chapter().VecColumnsFormats.at(Chapter().ColCurrent).Align;
  // numbers stand on the right by the style of the page
  PutCell("td", align == AL_Right ? nullptr : align == AL_Center ? "center" : "left", text, colSpan);
}

// ---------------------------------------------------------------- text

AsciiWriterC::AsciiWriterC(const StringC& path) : FileWriterC(path) { SelectChapter(1); }
std::unique_ptr<FileWriterC> AsciiWriterC::CreateSubWriter(const StringC& suffix) const {
  return std::make_unique<AsciiWriterC>(GetPath() + L"_" + suffix);
}
std::unique_ptr<IO::StreamWriterC> AsciiWriterC::CreateFile(const StringC& path) const {
  auto file = std::make_unique<IO::StreamWriterC>(path);
  file->Create();
  return file;
}

void AsciiWriterC::PutHeading(int level, const StringC& text) {
  if (level > 1 || Chapter().NumChapter > 1) WriteText({});
  WriteText(text);
}
void AsciiWriterC::WriteText(const StringC& text) { Chapter().Stream->WriteString(text).WriteNewLine(); }
void AsciiWriterC::WriteField(const StringC& label, const StringC& value) { WriteText(label + L": " + value); }
void AsciiWriterC::WriteInputField(const StringC& label, const StringC& value) { WriteField(label, value); }
void AsciiWriterC::WritePageBreak() { Chapter().Stream->WriteChar('\f'); }

void AsciiWriterC::BeginRow() {
  if (std::exchange(Chapter().ColCurrent, 0) != 0) WriteText({});
}
void AsciiWriterC::EndTable() { WriteText({}); }

void AsciiWriterC::PutCell(const StringC& text, int colSpan, ColumnAlignT align) {
  ChapterT& c = Chapter();
  const auto first = c.VecColumnsFormats.begin() + ptrdiff_t(c.ColCurrent);
  if (!QTN_ASSERT(c.ColCurrent + size_t(colSpan) <= c.VecColumnsFormats.size())) return;
  const int size = std::accumulate(first, first + colSpan, colSpan - 1,  // and the blanks between them
                                   [](int sum, const ColumnFormatT& column) { return sum + column.Width; });
  // A number without its last digits is another number: the rest of the row rather moves.
  const StringC shown = align == AL_Right ? text : text.Left(size);
  const int rest = std::max(0, size - shown.GetLength());
  const int before = align == AL_Right ? rest : align == AL_Center ? size / 2 - shown.GetLength() / 2 : 0;
  c.ColCurrent += size_t(colSpan);
  const int after = rest - before + (c.ColCurrent < c.VecColumnsFormats.size() ? 1 : 0);
  c.Stream->WriteString(std::wstring(size_t(before), L' ') + shown.str() + std::wstring(size_t(after), L' '));
}
void AsciiWriterC::WriteHeaderCell(const StringC& text, int colSpan) { PutCell(text, colSpan, AL_Center); }
void AsciiWriterC::WriteCell(const StringC& text, int colSpan) {
  PutCell(text, colSpan, Chapter().VecColumnsFormats.at(Chapter().ColCurrent).Align);
}

// ---------------------------------------------------------------- several forms

void WriterCollectionC::Add(std::unique_ptr<FileWriterC> writer) { m_writers.push_back(std::move(writer)); }

std::unique_ptr<WriterCollectionC> WriterCollectionC::CreateSubWriters(const StringC& suffix) const {
  auto sub = std::make_unique<WriterCollectionC>();
  for (const auto& writer : m_writers) sub->Add(writer->CreateSubWriter(suffix));
  return sub;
}
void WriterCollectionC::MergeSubWriters(WriterCollectionC& sub) {
  sub.Close();
  for (size_t i = 0; i < m_writers.size(); ++i) m_writers[i]->Append(sub.m_writers.at(i)->GetPath());
}
void WriterCollectionC::SuspendChapterFiles() {
  ForEach([](FileWriterC& w) { w.SuspendFiles(); });
}
void WriterCollectionC::ResumeChapterFiles() {
  ForEach([](FileWriterC& w) { w.ResumeFiles(); });
}

void WriterCollectionC::WriteHeading1(const StringC& title) {
  ForEach([&](WriterI& w) { w.WriteHeading1(title); });
}
void WriterCollectionC::WriteHeading2(const StringC& title) {
  ForEach([&](WriterI& w) { w.WriteHeading2(title); });
}
void WriterCollectionC::WriteHeading3(const StringC& title) {
  ForEach([&](WriterI& w) { w.WriteHeading3(title); });
}
void WriterCollectionC::WriteText(const StringC& text) {
  ForEach([&](WriterI& w) { w.WriteText(text); });
}
void WriterCollectionC::WriteField(const StringC& label, const StringC& value) {
  ForEach([&](WriterI& w) { w.WriteField(label, value); });
}
void WriterCollectionC::WriteInputField(const StringC& label, const StringC& value) {
  ForEach([&](WriterI& w) { w.WriteInputField(label, value); });
}
void WriterCollectionC::WritePageBreak() {
  ForEach([&](WriterI& w) { w.WritePageBreak(); });
}
void WriterCollectionC::SelectChapter(unsigned chapter) {
  ForEach([&](WriterI& w) { w.SelectChapter(chapter); });
}
void WriterCollectionC::Close() {
  ForEach([&](WriterI& w) { w.Close(); });
}
void WriterCollectionC::BeginTable(const ColumnFormatsT& formats) {
  ForEach([&](WriterI& w) { w.BeginTable(formats); });
}
void WriterCollectionC::EndTable() {
  ForEach([&](WriterI& w) { w.EndTable(); });
}
void WriterCollectionC::BeginRow() {
  ForEach([&](WriterI& w) { w.BeginRow(); });
}
void WriterCollectionC::WriteHeaderCell(const StringC& text, int colSpan) {
  ForEach([&](WriterI& w) { w.WriteHeaderCell(text, colSpan); });
}
void WriterCollectionC::WriteCell(const StringC& text, int colSpan) {
  ForEach([&](WriterI& w) { w.WriteCell(text, colSpan); });
}
}
