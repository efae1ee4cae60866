#pragma once
#include "base/Assert.h"

class StringC;

namespace BSS {
// One argument of a pattern, with its true type: "%d" takes any integer, "%s" any text. It refers to the text.
class FormatArgC {
 public:
  enum KindT : std::uint8_t { Signed, Unsigned, Real, Wide, Narrow };
  template <class T>
  requires std::is_integral_v<T> FormatArgC(T v)
      : m_kind(std::is_signed_v<T> ? Signed : Unsigned), m_size(sizeof(T)), m_integer(static_cast<std::uint64_t>(v)) {}
  template <class T>
  requires std::is_enum_v<T> FormatArgC(T v) : FormatArgC(static_cast<std::underlying_type_t<T>>(v)) {}
  template <class T>
  requires std::is_floating_point_v<T> FormatArgC(T v) : m_kind(Real), m_real(static_cast<double>(v)) {}

  FormatArgC(const wchar_t* s) : FormatArgC(s ? std::wstring_view(s) : std::wstring_view()) {}

  FormatArgC(const char* s) : FormatArgC(s ? std::string_view(s) : std::string_view()) {}

  FormatArgC(std::wstring_view s) : m_kind(Wide), m_wide(s) {}

  FormatArgC(std::string_view s) : m_kind(Narrow), m_narrow(s) {}

  FormatArgC(const std::wstring& s) : FormatArgC(std::wstring_view(s)) {}

  FormatArgC(const std::string& s) : FormatArgC(std::string_view(s)) {}

  FormatArgC(const StringC&);
  FormatArgC(const std::filesystem::path&) = delete;  // its bytes are no narrow text: StringC::FromPath

 private:
  friend class FormatterC;
  KindT m_kind;
  std::uint8_t m_size = 0;

  union {
    std::uint64_t m_integer;
    double m_real;
    std::wstring_view m_wide;
    std::string_view m_narrow;
  };
};

using FormatArgsT = std::initializer_list<FormatArgC>;
// Patterns as of printf. False: an argument is missing or of the wrong type.
bool FormatText(std::wstring& out, std::wstring_view format, FormatArgsT);
// The same, and a failure is an assertion, "Format".
bool FormatTextChecked(std::wstring& out, std::wstring_view format, FormatArgsT);
}

// The text of host and apps, in Unicode. Positions count characters from 0.
class StringC {
 public:
  StringC();
  StringC(const wchar_t*);  // null: empty
  StringC(std::wstring);
  explicit StringC(const char* narrow);  // Windows-1252
  explicit StringC(const std::string& narrow);
  std::string ToAscii() const;                // Windows-1252; what it lacks becomes "?"
  static StringC FromUtf8(std::string_view);  // bad bytes become U+FFFD
  std::string ToUtf8() const;
  static StringC FromPath(const std::filesystem::path&);
  std::filesystem::path ToPath() const;
  explicit StringC(const std::filesystem::path&) = delete;  // FromPath

  // ---- Texts of a catalogue: RSC::TxtC. App 0 is the host; see HostText below

  StringC(unsigned appId, unsigned token);
  bool LoadTxt(unsigned appId, unsigned token);  // false: there is no such text, and the string shows "?app:token"

  // ---- Patterns as of printf: text.Format(L"%s: %0.3f m", name, height)

  template <class... A>
  bool Format(const StringC& format, const A&... args) {
    std::wstring text;
    const bool ok = BSS::FormatTextChecked(text, format.m_text, {BSS::FormatArgC(args)...});
    m_text = std::move(text);
    return ok;
  }

  template <class... A>
  static StringC Formatted(const wchar_t* format, const A&... args) {
    StringC s;
    s.Format(StringC(format), args...);
    return s;
  }

  // ---- Characters

  const wchar_t* c_str() const;
  const std::wstring& str() const;
  int GetLength() const;
  bool IsEmpty() const;
  void Empty();
  // Outside the text an assertion fails: GetAt answers 0, SetAt sets nothing.
  wchar_t GetAt(int i) const;
  void SetAt(int i, wchar_t);
  // Below 0, 0 or above 0, by the numbers of the characters.
  int Compare(const StringC&, bool caseSensitive = true) const;
  bool operator==(const StringC&) const;
  std::strong_ordering operator<=>(const StringC&) const;
  StringC& operator+=(const StringC&);
  StringC& operator+=(wchar_t);
  friend StringC operator+(const StringC&, const StringC&);

  // ---- Parts. Find answers -1 when there is none; what lies beyond the ends is left out

  int Find(const StringC& what, int from = 0) const;
  int Find(wchar_t, int from = 0) const;
  int ReverseFind(wchar_t) const;
  int FindOneOf(const StringC& chars, int from = 0) const;
  StringC Left(int n) const;
  StringC Right(int n) const;
  StringC Mid(int from, int n = -1) const;
  int Replace(const StringC& what, const StringC& with);  // how many there were
  void MakeUpper();
  void MakeLower();
  void Trim(const wchar_t* chars = L" \t");
  void TrimLeft(const wchar_t* = L" \t");
  void TrimRight(const wchar_t* = L" \t");
  // Makes a file name of it: " * / : < > ? \ | and control characters become `with`, and so does a name of dots alone.
  void ReplaceInvalidFileChars(wchar_t with = L'_');
  // The whole text must be a number; blanks around it do not matter.
  bool ToDouble(double&) const;
  bool ToLong(long&) const;

 private:
  std::wstring m_text;
};

namespace std {
template <>
struct hash<StringC> {
  size_t operator()(const StringC& s) const noexcept { return hash<wstring>()(s.str()); }
};
}

// The same patterns, for texts of the standard library.
template <class... A>
std::wstring StrFormat(std::wstring_view format, const A&... args) {
  std::wstring text;
  BSS::FormatTextChecked(text, format, {BSS::FormatArgC(args)...});
  return text;
}

template <class... A>
std::string StrFormatA(std::string_view format, const A&... args) {
  return StringC(StrFormat(StringC(std::string(format)).str(), args...)).ToAscii();
}

// The number of a key or a caption without words.
constexpr unsigned NO_TEXT = 65535;

// A text of a catalogue. With arguments its words are a pattern.
template <class... A>
StringC CatalogueText(unsigned appId, unsigned token, const A&... args) {
  StringC text(appId, token);
  if constexpr (sizeof...(A) > 0) text.Format(text, args...);
  return text;
}

// A text of the host, by its name in base/HostTexts.h.
template <class... A>
StringC HostText(unsigned token, const A&... args) {
  return CatalogueText(0, token, args...);
}
