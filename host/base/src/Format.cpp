#include <clocale>

#include "Encoding.h"
#include "base/StringC.h"

namespace BSS {
FormatArgC::FormatArgC(const StringC& s) : FormatArgC(s.str()) {}

namespace {
constexpr int LARGEST = 4000;  // width and precision: patterns come from text files

// Numbers are written with a decimal point, whatever the program around the library has set.
class PointLocaleC {
 public:
  PointLocaleC() : m_before(uselocale(Neutral())) {}
  ~PointLocaleC() { uselocale(m_before); }

 private:
  static locale_t Neutral() {
    static const locale_t neutral = newlocale(LC_ALL_MASK, "C", nullptr);
    return neutral;
  }
  locale_t m_before;
};

template <class T>
std::string Print(const std::string& pattern, int width, int precision, T value) {
  char small[128];
  const int length = std::snprintf(small, sizeof small, pattern.c_str(), width, precision, value);
  if (length < static_cast<int>(sizeof small)) return {small, static_cast<std::size_t>(std::max(length, 0))};
  std::string text(length + 1, '\0');
  std::snprintf(text.data(), text.size(), pattern.c_str(), width, precision, value);
  text.pop_back();
  return text;
}
}

class FormatterC {
 public:
  FormatterC(std::wstring& out, std::wstring_view format, FormatArgsT args)
      : m_out(out), m_left(format), m_args(args) {}

  bool Run() {
    bool ok = true;
    while (!m_left.empty()) {
      const std::size_t text = std::min(m_left.find(L'%'), m_left.size());
      m_out += m_left.substr(0, text);
      m_left.remove_prefix(text);
      if (m_left.empty()) break;
      const std::wstring_view pattern = m_left;
      if (!Pattern()) {
        m_out += pattern.substr(0, pattern.size() - m_left.size());
        ok = false;
      }
    }
    return ok;
  }

 private:
  wchar_t Take() {
    if (m_left.empty()) return 0;
    const wchar_t c = m_left.front();
    m_left.remove_prefix(1);
    return c;
  }
  bool IsNext(std::wstring_view chars) const { return !m_left.empty() && chars.find(m_left.front()) != chars.npos; }
  const FormatArgC* NextArg() { return m_arg < m_args.size() ? m_args.begin() + m_arg++ : nullptr; }

  bool Pattern() {
    Take();
    if (IsNext(L"%")) return m_out += Take(), true;
    m_flags.clear();
    while (IsNext(L"-+0# ")) m_flags += static_cast<char>(Take());
    m_width = 0;
    m_precision = -1;
    if (!Number(m_width)) return false;
    if (m_width < 0) {
      m_flags += '-';
      m_width = -m_width;
    }
    if (IsNext(L".")) {
      Take();
      m_precision = 0;
      if (!Number(m_precision)) return false;
    }
    if (m_left.starts_with(L"I64")) m_left.remove_prefix(3);
    while (IsNext(L"hlLjzt")) Take();
    if (m_left.empty()) return false;
    if (!IsNext(L"diuxXocfFeEgGsS")) return false;
    const wchar_t conversion = Take();
    const FormatArgC* arg = NextArg();
    return arg && Value(conversion, *arg);
  }

  // digits, an asterisk, or nothing
  bool Number(int& number) {
    if (IsNext(L"*")) {
      Take();
      const FormatArgC* arg = NextArg();
      if (!arg || !IsInteger(*arg)) return false;
      const auto value = static_cast<std::int64_t>(arg->m_integer);
      number = static_cast<int>(std::clamp<std::int64_t>(value, -LARGEST, LARGEST));
      return true;
    }
    for (int digits = 0; IsNext(L"0123456789"); ++digits) {
      number = std::min((digits ? number : 0) * 10 + static_cast<int>(Take() - L'0'), LARGEST);
    }
    return true;
  }

  static bool IsInteger(const FormatArgC& arg) {
    return arg.m_kind == FormatArgC::Signed || arg.m_kind == FormatArgC::Unsigned;
  }

  bool Value(wchar_t conversion, const FormatArgC& arg) {
    switch (conversion) {
      case L's':
      case L'S':
        return Text(arg);
      case L'c':
        return Character(arg);
      case L'd':
      case L'i':
      case L'u':
      case L'x':
      case L'X':
      case L'o':
        return Integer(static_cast<char>(conversion), arg);
      default:
        return Real(static_cast<char>(conversion), arg);
    }
  }

  bool Integer(char conversion, const FormatArgC& arg) {
    if (!IsInteger(arg)) return false;
    std::uint64_t value = arg.m_integer;
    const bool decimal = conversion == 'd' || conversion == 'i';
    if (decimal && arg.m_kind == FormatArgC::Unsigned && value > INT64_MAX) conversion = 'u';
    if (!decimal && arg.m_size < 8)
      value &= (std::uint64_t(1) << arg.m_size * 8) - 1;  // a negative number in the width of its type
    Append(Print("%" + m_flags + "*.*ll" + conversion, m_width, m_precision, value));
    return true;
  }

  bool Real(char conversion, const FormatArgC& arg) {
    double value = arg.m_real;
    if (arg.m_kind == FormatArgC::Signed)
      value = static_cast<double>(static_cast<std::int64_t>(arg.m_integer));
    else if (arg.m_kind == FormatArgC::Unsigned)
      value = static_cast<double>(arg.m_integer);
    else if (arg.m_kind != FormatArgC::Real)
      return false;
    const PointLocaleC point;
    Append(Print("%" + m_flags + "*.*" + conversion, m_width, m_precision, value));
    return true;
  }

  bool Character(const FormatArgC& arg) {
    if (!IsInteger(arg)) return false;
    const auto narrow = static_cast<char>(arg.m_integer);
    Pad(arg.m_size == 1 ? FromNarrow({&narrow, 1}) : std::wstring(1, static_cast<wchar_t>(arg.m_integer)));
    return true;
  }

  bool Text(const FormatArgC& arg) {
    if (arg.m_kind != FormatArgC::Wide && arg.m_kind != FormatArgC::Narrow) return false;
    const std::size_t most = m_precision < 0 ? std::wstring::npos : m_precision;
    Pad(arg.m_kind == FormatArgC::Wide ? std::wstring(arg.m_wide.substr(0, most))
                                       : FromNarrow(arg.m_narrow.substr(0, most)));
    return true;
  }

  void Pad(const std::wstring& text) {
    const std::size_t missing = m_width - std::min<std::size_t>(m_width, text.size());
    const bool left = m_flags.find('-') != std::string::npos;
    if (!left) m_out.append(missing, L' ');
    m_out += text;
    if (left) m_out.append(missing, L' ');
  }
  void Append(const std::string& ascii) { m_out.append(ascii.begin(), ascii.end()); }

  std::wstring& m_out;
  std::wstring_view m_left;
  FormatArgsT m_args;
  std::size_t m_arg = 0;
  std::string m_flags;
  int m_width = 0, m_precision = -1;
};

bool FormatText(std::wstring& out, std::wstring_view format, FormatArgsT args) {
  return FormatterC(out, format, args).Run();
}

bool FormatTextChecked(std::wstring& out, std::wstring_view format, FormatArgsT args) {
  return FormatText(out, format, args) || QTN_REPORT("Format");
}
}
