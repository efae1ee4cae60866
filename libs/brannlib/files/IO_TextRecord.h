#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "brannlib/run/GUIEx_Progress.h"

namespace IO {
// How a text file is laid out.
struct TextFormatS {
  StringC separators = L",;";
  bool joinRuns = false;  // several separators count as one
  int headerLines = 0, linesPerRecord = 1, minFields = 0;
};

// One line with its fields, numbered from 0. It looks into the line, which must live as long.
class TextRecordC {
 public:
  explicit TextRecordC(std::string_view line, const TextFormatS& = {});

  enum FieldT { FT_Ok, FT_Empty, FT_Bad };

  int GetCount() const;
  bool IsEmpty(int i) const;
  StringC GetText(int i) const;                   // trimmed, without its quotation marks; "" past the end
  FieldT GetNumber(int i, double&) const;         // the whole field, finite; "12abc" is bad, not 12
  FieldT GetLength(int i, double& metres) const;  // in the user's unit
  // format: 1 gon, 2 decimal degrees, 3 degrees, minutes and seconds with marks
  FieldT GetAngle(int i, int format, double& rad) const;

 private:
  void Split(std::string_view line, const std::string& separators, bool joinRuns);

  struct PartT {
    std::string_view text;
    bool quoted;
  };

  std::vector<PartT> m_fields;
  bool m_decimalComma = false;
};

// How a reading ended, with the numbers that the import results of the host have.
enum ReadResultT { RR_Done = 8001, RR_NoFile = 8003, RR_EmptyFile = 8004, RR_Cancelled = 8009, RR_Failed = 8010 };

// Calls take for each record. False from it counts as rejected, and so do too few fields. Lines count from 1; empty
// ones are passed over.
ReadResultT ReadRecords(const StringC& path, const TextFormatS&,
                        const std::function<bool(const TextRecordC&, int line)>& take, GUIEx::ProgressI* = nullptr,
                        std::vector<int>* rejected = nullptr);
// For files with formats of their own: the whole text, with blanks around it allowed.
bool ToNumber(std::string_view, double&);
bool ToInteger(std::string_view, int64_t&);
std::string CsvField(const StringC&, wchar_t delimiter);  // UTF-8, in quotation marks only where it needs them
}
