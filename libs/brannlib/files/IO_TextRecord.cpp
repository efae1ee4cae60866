#include "brannlib/files/IO_TextRecord.h"

#include <charconv>

#include "Encoding.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_StreamReader.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"

namespace IO {
namespace {
constexpr std::string_view BLANKS = " \t\r";

std::string_view Trimmed(std::string_view text) {
  const std::size_t first = text.find_first_not_of(BLANKS);
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

template <class T>
bool Parse(std::string_view text, T& value) {
  text = Trimmed(text);
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  T parsed{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return false;
  if constexpr (std::is_floating_point_v<T>) {
    if (!std::isfinite(parsed)) return false;
  }
  value = parsed;
  return true;
}

// "-1,5", but neither "a,5" nor "1, 5" nor "1,234.5".
bool HasDecimalComma(std::string_view text) {
  constexpr std::string_view digits = "0123456789";
  const std::size_t comma = text.find(',');
  return comma != text.npos && comma > 0 && text.find_first_not_of("+-0123456789") == comma &&
         comma + 1 < text.size() && text.find_first_not_of(digits, comma + 1) == text.npos;
}

// The end of a quoted field, behind its closing mark; npos without one.
std::size_t EndOfQuotes(std::string_view text) {
  std::size_t mark = text.find('"', 1);
  while (mark != text.npos && mark + 1 < text.size() && text[mark + 1] == '"') mark = text.find('"', mark + 2);
  return mark == text.npos ? mark : mark + 1;
}

// Degrees, minutes and seconds, each with its mark.
bool ParseSexagesimal(std::wstring text, double& rad) {
  std::erase(text, L' ');
  const bool negative = text.starts_with(L'-');
  if (negative) text.erase(0, 1);
  static const std::array<std::vector<std::wstring>, 3> MARKS = {
      {{L"\u00b0", L"\u00ba"}, {L"'", L"\u2032", L"\u2019"}, {L"\"", L"\u2033", L"\u201d", L"''", L"\u2032\u2032"}}};
  std::array<double, 3> parts;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const std::size_t end = std::min(text.find_first_not_of(L"0123456789."), text.size());
    const auto mark = std::find_if(MARKS[i].begin(), MARKS[i].end(),
                                   [&](const std::wstring& m) { return text.compare(end, m.size(), m) == 0; });
    if (mark == MARKS[i].end() ||
        !Parse(std::string(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(end)), parts[i]))
      return false;
    text.erase(0, end + mark->size());
  }
  if (!text.empty() || parts[1] >= 60 || parts[2] >= 60) return false;
  const double degrees = parts[0] + parts[1] / 60 + parts[2] / 3600;
  rad = ZETA::ConvertAngle(negative ? -degrees : degrees, 2, 0);
  return true;
}
}

bool ToNumber(std::string_view text, double& value) { return Parse(text, value); }
bool ToInteger(std::string_view text, int64_t& value) { return Parse(text, value); }

TextRecordC::TextRecordC(std::string_view line, const TextFormatS& format) {
  std::string separators = format.separators.ToAscii();
  Split(line, separators, format.joinRuns);
  m_decimalComma = separators.find(',') == separators.npos;
  const auto isBetweenFields = [&](char c) {
    return separators.find(c) != separators.npos && line.find(c) != line.npos;
  };
  const bool hasMark = isBetweenFields(';') || isBetweenFields('\t');
  if (!isBetweenFields(',') || !(hasMark || isBetweenFields(' '))) return;
  std::vector<PartT> withCommas = std::move(m_fields);
  std::erase(separators, ',');
  Split(line, separators, format.joinRuns);
  const auto isNumber = [](const PartT& field) {
    return HasDecimalComma(field.text) || field.text.find(',') == field.text.npos;
  };
  const auto isInRun = [](const PartT& field) { return field.text.starts_with(',') || field.text.ends_with(','); };
  const auto hasDecimalComma = [](const PartT& field) { return HasDecimalComma(field.text); };
  const bool hasRuns = format.joinRuns && std::any_of(m_fields.begin(), m_fields.end(), isInRun) &&
                       std::none_of(m_fields.begin(), m_fields.end(), hasDecimalComma);
  m_decimalComma = (hasMark && !hasRuns && GetCount() >= format.minFields) ||
                   std::all_of(m_fields.begin(), m_fields.end(), isNumber);
  if (!m_decimalComma) m_fields = std::move(withCommas);
}

void TextRecordC::Split(std::string_view line, const std::string& separators, bool joinRuns) {
  m_fields.clear();
  const auto isSeparator = [&](char c) { return c == '\n' || separators.find(c) != separators.npos; };
  const std::string_view padding = separators.find('\t') == separators.npos ? " \t" : " ";
  bool afterSeparator = false;
  while (true) {
    std::size_t start = 0;  // blanks around a field, unless they separate
    while (start < line.size() && padding.find(line[start]) != padding.npos && !isSeparator(line[start])) ++start;
    line.remove_prefix(start);
    if (joinRuns) {
      while (!line.empty() && isSeparator(line.front())) line.remove_prefix(1);
    }
    std::size_t end = line.starts_with('"') ? EndOfQuotes(line) : line.npos;
    const bool quoted =
        end != line.npos && (end == line.size() || isSeparator(line[end]) || BLANKS.find(line[end]) != BLANKS.npos);
    const std::string_view inner = quoted ? line.substr(1, end - 2) : std::string_view();
    end = quoted ? end : 0;
    while (end < line.size() && !isSeparator(line[end])) ++end;
    if (!line.empty() || afterSeparator) m_fields.push_back({quoted ? inner : Trimmed(line.substr(0, end)), quoted});
    if (end >= line.size()) break;
    line.remove_prefix(end + 1);
    afterSeparator = true;
  }
  while (!m_fields.empty() && m_fields.back().text.empty() && !m_fields.back().quoted) m_fields.pop_back();
}

int TextRecordC::GetCount() const { return static_cast<int>(m_fields.size()); }
bool TextRecordC::IsEmpty(int i) const { return i < 0 || i >= GetCount() || m_fields[i].text.empty(); }

StringC TextRecordC::GetText(int i) const {
  if (IsEmpty(i)) return {};
  StringC text = DecodeText(m_fields[i].text);
  if (m_fields[i].quoted) text.Replace(L"\"\"", L"\"");
  text.Trim(L" \t\r");
  return text;
}

TextRecordC::FieldT TextRecordC::GetNumber(int i, double& value) const {
  if (IsEmpty(i)) return FT_Empty;
  const std::string_view text = m_fields[i].text;
  if (!m_decimalComma || text.ends_with(',')) return Parse(text, value) ? FT_Ok : FT_Bad;
  std::string withPoint(text);
  std::replace(withPoint.begin(), withPoint.end(), ',', '.');
  return Parse(withPoint, value) ? FT_Ok : FT_Bad;
}

TextRecordC::FieldT TextRecordC::GetLength(int i, double& metres) const {
  double value, unit;
  const FieldT result = GetNumber(i, value);
  if (result != FT_Ok) return result;
  if (!GUI::String2Value(L"1", GUI::ComboLineCtrlC::IC_Distance, unit)) return FT_Bad;
  metres = value * unit;
  return FT_Ok;
}

TextRecordC::FieldT TextRecordC::GetAngle(int i, int format, double& rad) const {
  if (IsEmpty(i)) return FT_Empty;
  double value;
  if (format == 3) {
    if (GetNumber(i, value) == FT_Ok && value == 0) return rad = 0, FT_Ok;  // the same in all units
    std::wstring text = GetText(i).str();
    if (m_decimalComma) std::replace(text.begin(), text.end(), L',', L'.');
    return ParseSexagesimal(std::move(text), rad) ? FT_Ok : FT_Bad;
  }
  const FieldT result = format == 1 || format == 2 ? GetNumber(i, value) : FT_Bad;
  if (result == FT_Ok) rad = ZETA::ConvertAngle(value, format, 0);
  return result;
}

ReadResultT ReadRecords(const StringC& path, const TextFormatS& format,
                        const std::function<bool(const TextRecordC&, int line)>& take, GUIEx::ProgressI* progress,
                        std::vector<int>* rejected) {
  if (!File::Exists(path)) return RR_NoFile;
  try {
    StreamReaderC reader(path);
    reader.Open();
    GUIEx::ProgressManager manager(progress);
    manager.SetMaximum(reader.GetSize());
    uint64_t nextReport = 0;
    int number = 0, held = 0, first = 0;
    bool any = false;
    std::string record;
    const auto finish = [&] {
      any = true;
      const TextRecordC fields(record, format);
      const bool whole = held == std::max(format.linesPerRecord, 1) && fields.GetCount() >= format.minFields;
      if ((!whole || !take(fields, first)) && rejected) rejected->push_back(first);
      record.clear();
      held = 0;
    };
    while (const char* line = reader.ReadLine()) {
      ++number;
      if (reader.GetPosition() >= nextReport) {
        if (!manager.SetPosition(reader.GetPosition())) return RR_Cancelled;
        nextReport = reader.GetPosition() + reader.GetSize() / 200;
      }
      if (number <= format.headerLines || (held == 0 && Trimmed(line).empty())) continue;
      if (held++ == 0)
        first = number;
      else
        record += '\n';
      record += line;
      if (held >= format.linesPerRecord) finish();
    }
    if (held > 0) finish();
    return any ? RR_Done : RR_EmptyFile;
  } catch (const IOException&) {
    return RR_Failed;
  }
}

std::string CsvField(const StringC& text, wchar_t delimiter) {
  const std::wstring& chars = text.str();
  const bool plain = chars.find(delimiter) == chars.npos && chars.find_first_of(L"\"\r\n") == chars.npos &&
                     (chars.empty() || (chars.front() != L' ' && chars.back() != L' '));
  if (plain) return text.ToUtf8();
  StringC quoted = text;
  quoted.Replace(L"\"", L"\"\"");
  return "\"" + quoted.ToUtf8() + "\"";
}
}
