#pragma once
#include "export/dxf/EXP_Chapter.h"
#include "export/dxf/EXP_CodePage.h"
#include "geometry/Types.h"

namespace EXP {
// A drawing of release 12 as text: groups of two lines, the number of the group and its value. Whoever writes keeps the
// order of the sections; failures are IO::IOException.
class DxfFileC {
 public:
  enum SectionT : unsigned { S_Header = 1, S_Tables = 2, S_Blocks = 3, S_Entities = 4 };
  enum EscapeT { EN_Text = 0, EN_BlockName = 1, EN_LayerName = 2 };

  // In sections: each one has a file of its own until Close, so that they can be written side by side.
  DxfFileC(const StringC& path, bool is3D, bool inSections = false);
  DxfFileC(const DxfFileC&) = delete;
  DxfFileC& operator=(const DxfFileC&) = delete;
  void Close();  // joins the sections, ends the last one and the file. Without it the file stays unfinished

  bool Is3D() const { return m_is3D; }
  void SetCodePage(CodePageC page) { m_codePage = std::move(page); }
  const std::string& GetCodePage() const { return m_codePage.GetName(); }
  bool Select(unsigned section);  // the target of what follows. Without section files there is one for all of them
  void AddBlockRecord() { ++m_blockRecords; }  // counted into the tables of a file in sections

  void WriteString(int group, std::string_view value);
  void WriteText(int group, const StringC&);      // at most 255 bytes: names
  void WriteLongText(int group, const StringC&);  // whole
  void WriteInteger(int group, int value);
  void WriteReal(int group, double value);  // six decimals
  void WriteTableHead(const char* table);
  void WritePoint(const GMP::VertexC&, bool withHeight = true);  // nine decimals, a missing height is 0
  void WriteSecondPoint(const GMP::VertexC&);
  void WriteCoordinate(int group, double value);
  void WriteHyperlink(const StringC& link,
                      const StringC& description);  // of the entity whose groups were written just before

  static std::string FormatNumber(double, int decimals);  // 0 for an undefined one
  // Names keep letters, digits and "-", layers also "+"; other characters become "_" or their code, "#" is 23. In texts
  // only the caret does, since it begins a control code: "x^2" is "x5E2".
  static StringC EscapeName(const StringC&, EscapeT);

 private:
  ChapterListC m_Chapters;
  IO::StreamWriterC* m_pFile = nullptr;  // of the selected section
  bool m_is3D;
  int m_blockRecords = 0;
  CodePageC m_codePage;
  std::string m_line;
};
}
