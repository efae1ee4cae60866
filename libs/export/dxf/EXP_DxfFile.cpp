#include "export/dxf/EXP_DxfFile.h"

#include <charconv>

namespace EXP {
namespace {
constexpr size_t MAX_NAME = 255;
constexpr int COORDINATE_DECIMALS = 9, REAL_DECIMALS = 6;

void AppendGroup(std::string& line, int group, std::string_view value) {
  char number[16];
  const std::string_view digits(number, size_t(std::to_chars(number, std::end(number), group).ptr - number));
  if (digits.size() < 3) line.append(3 - digits.size(), ' ');
  line.append(digits).append(1, '\n').append(value).append(1, '\n');
}

class SectionC : public ChapterC {
 public:
  using ChapterC::ChapterC;
  void Finish() override { WriteGroup(0, "ENDSEC"); }

 protected:
  void WriteGroup(int group, std::string_view value) {
    std::string line;
    AppendGroup(line, group, value);
    Stream.WriteBytes(line.data(), line.size());
  }
};

class TableBlockSecord : public SectionC {
 public:
  TableBlockSecord(const StringC& path, const int& blockRecords) : SectionC(path), m_blockRecords(blockRecords) {}
  void Finish() override {
    if (m_blockRecords > 0) {
      WriteGroup(0, "TABLE");
      WriteGroup(2, "BLOCK_RECORD");
      WriteGroup(70, std::to_string(m_blockRecords));
      WriteGroup(0, "ENDTAB");
    }
    SectionC::Finish();
  }

 private:
  const int& m_blockRecords;
};
}

DxfFileC::DxfFileC(const StringC& path, bool is3D, bool inSections) : m_is3D(is3D) {
  const auto sectionPath = [&](unsigned section) { return StringC::Formatted(L"%s_%u", path, section); };
  m_Chapters.Add(std::make_unique<ChapterC>(path));
  if (inSections) {
    m_Chapters.Add(std::make_unique<TableBlockSecord>(sectionPath(S_Tables), m_blockRecords));
    m_Chapters.Add(std::make_unique<SectionC>(sectionPath(S_Blocks)));
    m_Chapters.Add(std::make_unique<ChapterC>(sectionPath(S_Entities)));
  }
  Select(S_Header);
}

bool DxfFileC::Select(unsigned section) {
  if (!m_Chapters.Select(m_Chapters.Count() == 1 ? 1 : section)) return false;
  m_pFile = &m_Chapters.Current().Stream;
  return true;
}

void DxfFileC::Close() {
  m_Chapters.Merge();
  Select(S_Header);
  WriteString(0, "ENDSEC");
  WriteString(0, "EOF");
  std::exchange(m_pFile, nullptr)->Close();
}

void DxfFileC::WriteString(int group, std::string_view value) {
  if (!QTN_ASSERT(m_pFile)) return;
  m_line.clear();
  AppendGroup(m_line, group, value);
  m_pFile->WriteBytes(m_line.data(), m_line.size());
}
void DxfFileC::WriteText(int group, const StringC& text) { WriteString(group, m_codePage.Encode(text, MAX_NAME)); }
void DxfFileC::WriteLongText(int group, const StringC& text) { WriteString(group, m_codePage.Encode(text)); }
void DxfFileC::WriteInteger(int group, int value) { WriteString(group, std::to_string(value)); }
void DxfFileC::WriteReal(int group, double value) { WriteString(group, FormatNumber(value, REAL_DECIMALS)); }
void DxfFileC::WriteCoordinate(int group, double value) {
  WriteString(group, FormatNumber(value, COORDINATE_DECIMALS));
}
void DxfFileC::WriteTableHead(const char* table) {
  WriteString(0, "TABLE");
  WriteString(2, table);
}
void DxfFileC::WritePoint(const GMP::VertexC& point, bool withHeight) {
  WriteCoordinate(10, point.GetX());
  WriteCoordinate(20, point.GetY());
  if (withHeight) WriteCoordinate(30, point.GetZ());
}
void DxfFileC::WriteSecondPoint(const GMP::VertexC& point) {
  WriteCoordinate(11, point.GetX());
  WriteCoordinate(21, point.GetY());
  WriteCoordinate(31, point.GetZ());
}
void DxfFileC::WriteHyperlink(const StringC& link, const StringC& description) {
  QTN_ASSERT(!link.IsEmpty());
  WriteString(1001, "PE_URL");
  WriteText(1000, link);
  WriteString(1002, "{");
  WriteText(1000, description);
  WriteString(1002, "}");
}

std::string DxfFileC::FormatNumber(double value, int decimals) {
  char text[400];
  const double number = std::isfinite(value) ? value : 0;
  const auto end = std::to_chars(text, std::end(text), number, std::chars_format::fixed, decimals).ptr;
  const std::string_view digits(text, size_t(end - text));
  const bool isMinusZero = digits.front() == '-' && digits.find_first_of("123456789") == digits.npos;
  return std::string(digits.substr(isMinusZero ? 1 : 0));
}

StringC DxfFileC::EscapeName(const StringC& text, EscapeT mode) {
  const auto isKept = [mode](wchar_t c) {
    if (mode == EN_Text) return c != L'^';
    return c == L'-' || (c == L'+' && mode == EN_LayerName) || (c >= L'0' && c <= L'9') || (c >= L'A' && c <= L'Z') ||
           (c >= L'a' && c <= L'z') || (c >= 0xC0 && c <= 0xFF);
  };
  std::wstring name;
  for (const wchar_t c : text.str()) {
    if (isKept(c))
      name += c;
    else if (c == L' ' || c == L'.' || c == L'_')
      name += L'_';
    else
      name += StrFormat(L"%02X", unsigned(c));
  }
  return name;
}
}
