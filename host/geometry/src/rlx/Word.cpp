// Words of fixed width: two digits index, four characters of information (the last one the unit), sign, data, a blank.
#include "rlx/Units.h"

namespace RLX {
namespace {
constexpr int HEAD = 7, DATA = 8, WIDE_DATA = 16;
constexpr double RADIAN_GON = 200 / std::numbers::pi, RADIAN_DEGREE = 180 / std::numbers::pi,
                 RADIAN_MIL = 3200 / std::numbers::pi;
// The first entry is what FindUnit falls back to for a unit not in the table, and its factor 1
// leaves numbers as they are. The search by digit skips it, so a dot gives no unit.
constexpr UnitDigitT UNITS[] = {{RU_None, '.', false, 1},
                                {RU_Millimetre, '0', false, 1e3},
                                {RU_TenthMillimetre, '6', false, 1e4},
                                {RU_HundredthMillimetre, '8', false, 1e5},
                                {RU_MilliFoot, '1', false, 1e3 / US_FOOT},
                                {RU_TenThousandthFoot, '7', false, 1e4 / US_FOOT},
                                {RU_Gon, '2', true, 1e5 * RADIAN_GON},
                                {RU_Degree, '3', true, 1e5 * RADIAN_DEGREE},
                                {RU_Sexagesimal, '4', true, 0},
                                {RU_Mil, '5', true, 1e4 * RADIAN_MIL}};

bool IsDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }
bool IsPrintable(wchar_t c) { return c >= L' ' && c != 0x7F; }

// 00000012 becomes 12, and a text of zeros alone becomes empty.
StringC WithoutZeros(const StringC& text) {
  const size_t from = text.str().find_first_not_of(L'0');
  return from == std::wstring::npos ? StringC() : StringC(text.str().substr(from));
}
}

const UnitDigitT* FindUnit(char digit) {
  const auto* found =
      std::find_if(std::begin(UNITS) + 1, std::end(UNITS), [&](const UnitDigitT& u) { return u.digit == digit; });
  return found == std::end(UNITS) ? nullptr : found;
}
const UnitDigitT& FindUnit(UnitT unit) {
  const auto* found =
      std::find_if(std::begin(UNITS), std::end(UNITS), [&](const UnitDigitT& u) { return u.unit == unit; });
  return found == std::end(UNITS) ? UNITS[0] : *found;
}

std::optional<WordC> WordC::Parse(const StringC& text) {
  std::wstring t = text.str();
  // For blanks alone the search gives npos, and npos + 1 is 0, so the whole text is erased.
  t.erase(t.find_last_not_of(L' ') + 1);
  // At least one character of data has to follow the seven of the head.
  if (t.size() <= HEAD || !IsDigit(t[0]) || !IsDigit(t[1]) || (t[6] != L'+' && t[6] != L'-')) return {};
  WordC word;
  word.index = (t[0] - L'0') * 10 + (t[1] - L'0');
  // Characters beyond ASCII become a question mark, so that the cast to char can't turn them into
  // some other code.
  for (int i = 0; i < 4; ++i) word.info[i] = t[2 + i] < 0x80 ? char(t[2 + i]) : '?';
  word.negative = t[6] == L'-';
  word.data = StringC(t.substr(HEAD));
  return word;
}
StringC WordC::GetText() const { return WithoutZeros(data); }
std::optional<double> WordC::GetNumber() const {
  double number = 0;
  for (wchar_t c : data.str()) {
    if (!IsDigit(c)) return {};
    number = number * 10 + (c - L'0');
  }
  if (data.IsEmpty()) return {};
  return negative ? -number : number;
}
// A unit passed in replaces the word's own; without one, info[3] decides. Digit 0 stands for
// thousandths of a metre, so 12345 gives 12.345. An angle unit, an unknown one or data with other
// characters than digits give nothing.
std::optional<double> WordC::GetLength(char unit) const {
  const UnitDigitT* u = FindUnit(unit ? unit : info[3]);
  const auto number = GetNumber();
  if (!u || u->isAngle || !number) return {};
  return *number / u->count;
}
std::optional<double> WordC::GetAngle() const {
  const UnitDigitT* u = FindUnit(info[3]);
  const auto number = GetNumber();
  if (!u || !u->isAngle || !number) return {};
  if (u->count != 0) return *number / u->count;
  // The digits are degrees, two of minutes and three for tenths of a second: 12334567 splits into
  // 123, 34 and 567, which is 123° 34' 56.7". The split works on the absolute value, and the sign
  // is put back at the end.
  const double whole = std::abs(*number), degrees = std::floor(whole / 1e5),
               minutes = std::floor(std::fmod(whole, 1e5) / 1e3), tenths = std::fmod(whole, 1e3);
  return std::copysign((degrees + minutes / 60 + tenths / 36000) / RADIAN_DEGREE, *number);
}

// Tries fixed columns first, since data may contain blanks, and falls back to cutting at blanks.
// In that second form a single unreadable part refuses the whole line.
std::optional<LineC> LineC::Parse(const StringC& text) {
  std::wstring t = text.str();
  std::erase(t, wchar_t(26));
  t.erase(t.find_last_not_of(L" \r\n") + 1);
  LineC line;
  const bool isWide = !t.empty() && t[0] == L'*';
  if (isWide) t.erase(0, 1);
  // Seven characters of head, the data and a blank: 16, or 24 in a wide line.
  const size_t width = HEAD + (isWide ? WIDE_DATA : DATA) + 1;

  bool isCutByWidth = true;
  // In a narrow line places 15, 31, 47 and so on, counted from 0, must hold the blank between
  // words.
  for (size_t end = width - 1; end < t.size(); end += width) isCutByWidth &= t[end] == L' ';
  const auto add = [&](const std::wstring& part) {
    const auto word = WordC::Parse(StringC(part));
    if (word) line.m_words.push_back(*word);
    return word.has_value();
  };
  if (isCutByWidth) {
    for (size_t from = 0; from < t.size(); from += width)
      if (!add(t.substr(from, width - 1))) {
        isCutByWidth = false;  // short words, as some write them
        break;
      }
  }
  if (!isCutByWidth) {
    // The first attempt may have stored some words before it failed; they would otherwise appear
    // twice.
    line.m_words.clear();
    for (size_t from = t.find_first_not_of(L' '), to; from != std::wstring::npos;
         from = t.find_first_not_of(L' ', to)) {
      to = std::min(t.find(L' ', from), t.size());
      if (!add(t.substr(from, to - from))) return {};
    }
  }
  if (line.m_words.empty()) return {};
  return line;
}
const std::vector<WordC>& LineC::GetWords() const { return m_words; }
// The first match wins, and firstInfo 0 accepts any. The pointer leads into m_words, so it must
// not outlive the line.
const WordC* LineC::Find(int index, char firstInfo) const {
  for (const WordC& w : m_words)
    if (w.index == index && (firstInfo == 0 || w.info[0] == firstInfo)) return &w;
  return nullptr;
}
char LineC::GetUnit() const {
  for (int index : {81, 82, 83, 35, 36})
    if (const WordC* word = Find(index)) return word->info[3];
  return 0;
}

LineWriterC::LineWriterC(bool wide) : m_wide(wide) {}
// Anything that doesn't fit marks the writer as bad and adds nothing, so a chain of calls can run
// on and IsGood need be asked only once, before TakeLine.
LineWriterC& LineWriterC::Add(int index, const std::string& info, bool positive, const StringC& data) {
  const size_t width = m_wide ? WIDE_DATA : DATA;
  const std::wstring& text = data.str();
  if (index < 0 || index > 99 || info.size() != 4 || text.size() > width ||
      !std::all_of(text.begin(), text.end(), IsPrintable)) {
    m_good = false;
    return *this;
  }
  if (m_wide && m_line.IsEmpty()) m_line += L'*';
  m_line += StringC::Formatted(L"%02d%s%s", index, info, positive ? "+" : "-");
  // Filled up with zeros on the left, P1 becomes 000000P1. Reading strips them again, so leading
  // zeros of a name are lost on the way.
  m_line += StringC(std::wstring(width - text.size(), L'0') + text + L' ');
  return *this;
}
LineWriterC& LineWriterC::AddWord(int index, const StringC& value, const char* info, bool positive) {
  return Add(index, info ? info : "", positive, value);
}
LineWriterC& LineWriterC::AddCount(int index, std::string info, double count) {
  const double whole = std::round(std::abs(count));  // halves away from zero
  // Also catches NaN, and keeps the number within 16 digits and the range of int64_t. The narrower
  // limit of eight digits is tested in Add.
  if (!(whole < 1e16)) {
    m_good = false;
    return *this;
  }
  // A value that rounds to zero gets a plus, so that no negative zero is written.
  return Add(index, info, count >= 0 || whole == 0, StringC(std::to_wstring(int64_t(whole))));
}
LineWriterC& LineWriterC::AddValue(int index, double value, UnitT unit, int inputMode, int indexInfo) {
  constexpr char indexDigits[] = {'.', '0', '1', '3'};
  const UnitDigitT& u = FindUnit(unit);
  if (u.isAngle) return AddAngle(index, value, unit, 0);
  // Input modes count from 1 but are written from 0: mode 2 gives the digit 1. Values out of range
  // leave a dot.
  const std::string info{'.', indexInfo >= 1 && indexInfo <= 3 ? indexDigits[indexInfo] : '.',
                         inputMode >= 1 && inputMode <= 5 ? char('0' + inputMode - 1) : '.', u.digit};
  return AddCount(index, info, value * u.count);
}
LineWriterC& LineWriterC::AddAngle(int index, double rad, UnitT unit, unsigned flags) {
  enum { IndexCorrected = 0x400, ReadByInstrument = 0x800 };
  const UnitDigitT& u = FindUnit(unit);
  const std::string info{'.', flags & IndexCorrected ? '3' : '0', flags & ReadByInstrument ? '2' : '3', u.digit};
  if (!u.isAngle) {
    m_good = false;
    return *this;
  }
  // Rounding removes the floating-point error, so that the comparison below can be exact: 40000000
  // for gon, 12960000 tenths of a second for sexagesimal.
  const double perTurn = std::round(u.count == 0 ? 360 * 36000 : 2 * std::numbers::pi * u.count);
  double count = std::round(std::abs(rad) * (u.count == 0 ? 36000 * RADIAN_DEGREE : u.count));
  if (count == perTurn) count = 0;  // what rounds up to the full turn is its start
  if (u.count == 0)
    count = std::floor(count / 36000) * 1e5 + std::floor(std::fmod(count, 36000) / 600) * 1e3 + std::fmod(count, 600);
  return AddCount(index, info, std::copysign(count, rad));
}
bool LineWriterC::IsGood() const { return m_good; }
// Resets the error as well, so the result of IsGood is lost after this call.
StringC LineWriterC::TakeLine() {
  m_good = true;
  return std::exchange(m_line, StringC());
}

// More decimals choose a finer unit. In metres 3 or fewer give millimetres, 4 tenths and 5 or more
// hundredths; feet have just two steps.
UnitT LengthUnit(int displayUnit, int decimals) {
  const bool metric = displayUnit == 0 || displayUnit == 5 || displayUnit == 21;
  if (!metric) return decimals <= 3 ? RU_MilliFoot : RU_TenThousandthFoot;
  return decimals <= 3 ? RU_Millimetre : decimals == 4 ? RU_TenthMillimetre : RU_HundredthMillimetre;
}
// Names are padded with zeros in the files, so 0012 and 12 have to count as equal.
bool SameName(const StringC& a, const StringC& b) { return WithoutZeros(a) == WithoutZeros(b); }
bool FitsName(const StringC& name, bool wide) {
  const std::wstring& t = name.str();
  // A blank inside a name would break the word apart when LineC::Parse cuts a line at blanks.
  return !t.empty() && t.size() <= size_t(wide ? WIDE_DATA : DATA) &&
         std::all_of(t.begin(), t.end(), [](wchar_t c) { return IsPrintable(c) && c != L' ' && c != L'"'; });
}

std::optional<std::vector<StringC>> ReadLines(const std::filesystem::path& path) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return {};
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
  if (!file) return {};
  std::string text;
  char buffer[65536];
  while (const size_t n = std::fread(buffer, 1, sizeof buffer, file.get())) text.append(buffer, n);
  if (std::ferror(file.get())) return {};

  std::vector<StringC> lines;
  for (size_t from = 0; from < text.size();) {
    const size_t to = std::min(text.find_first_of("\r\n", from), text.size());
    std::string part = text.substr(from, to - from);
    std::erase(part, char(26));
    const StringC line = StringC::FromUtf8(part);
    lines.push_back(line.Find(wchar_t(0xFFFD)) < 0 ? line : StringC(part));  // not UTF-8: Windows-1252
    // CR with LF counts as one end of line, and either alone counts too. The text a, CR LF, CR LF,
    // b gives three lines with the middle one empty; an end of line at the very end adds no
    // further one.
    from = to + (text.compare(to, 2, "\r\n") == 0 ? 2 : 1);
  }
  return lines;
}
}
