#include "base/StringC.h"

#include <charconv>
#include <clocale>
#include <cwctype>

#include "Encoding.h"

namespace {
// Simple case mapping of all characters, whatever locale the process has.
locale_t CaseLocale() {
  static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return locale;
}
wchar_t Lower(wchar_t c) { return CaseLocale() ? static_cast<wchar_t>(towlower_l(c, CaseLocale())) : towlower(c); }
wchar_t Upper(wchar_t c) { return CaseLocale() ? static_cast<wchar_t>(towupper_l(c, CaseLocale())) : towupper(c); }

int Position(std::size_t found) { return found == std::wstring::npos ? -1 : static_cast<int>(found); }
std::size_t Start(int from) { return static_cast<std::size_t>(std::max(from, 0)); }

template <class T>
bool ToNumber(const std::wstring& text, T& out) {
  const std::string all = BSS::ToNarrow(text);
  std::string_view s = all;
  while (!s.empty() && (s.front() == ' ' || s.front() == '\t')) s.remove_prefix(1);
  while (!s.empty() && (s.back() == ' ' || s.back() == '\t')) s.remove_suffix(1);
  if (s.starts_with('+') && !s.starts_with("+-")) s.remove_prefix(1);
  T value{};
  const auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), value);
  if (error != std::errc() || end != s.data() + s.size()) return false;
  if constexpr (std::is_floating_point_v<T>) {
    if (!std::isfinite(value)) return false;
  }
  out = value;
  return true;
}
}

StringC::StringC() = default;
StringC::StringC(const wchar_t* text) : m_text(text ? text : L"") {}
StringC::StringC(std::wstring text) : m_text(std::move(text)) {}
StringC::StringC(const char* narrow) : m_text(narrow ? BSS::FromNarrow(narrow) : std::wstring()) {}
StringC::StringC(const std::string& narrow) : m_text(BSS::FromNarrow(narrow)) {}

StringC StringC::FromUtf8(std::string_view utf8) { return BSS::FromUtf8(utf8); }
std::string StringC::ToUtf8() const { return BSS::ToUtf8(m_text); }
std::string StringC::ToAscii() const { return BSS::ToNarrow(m_text); }
StringC StringC::FromPath(const std::filesystem::path& path) { return FromUtf8(path.native()); }
std::filesystem::path StringC::ToPath() const { return ToUtf8(); }

const wchar_t* StringC::c_str() const { return m_text.c_str(); }
const std::wstring& StringC::str() const { return m_text; }
int StringC::GetLength() const { return static_cast<int>(m_text.size()); }
bool StringC::IsEmpty() const { return m_text.empty(); }
void StringC::Empty() { m_text.clear(); }

wchar_t StringC::GetAt(int i) const { return QTN_ASSERT(i >= 0 && i < GetLength()) ? m_text[i] : L'\0'; }
void StringC::SetAt(int i, wchar_t c) {
  if (QTN_ASSERT(i >= 0 && i < GetLength())) m_text[i] = c;
}

int StringC::Compare(const StringC& other, bool caseSensitive) const {
  if (caseSensitive) return m_text.compare(other.m_text);
  const auto order =
      std::lexicographical_compare_three_way(m_text.begin(), m_text.end(), other.m_text.begin(), other.m_text.end(),
                                             [](wchar_t a, wchar_t b) { return Lower(a) <=> Lower(b); });
  return order < 0 ? -1 : order > 0 ? 1 : 0;
}
bool StringC::operator==(const StringC& other) const { return m_text == other.m_text; }
std::strong_ordering StringC::operator<=>(const StringC& other) const { return m_text <=> other.m_text; }

StringC& StringC::operator+=(const StringC& other) {
  m_text += other.m_text;
  return *this;
}
StringC& StringC::operator+=(wchar_t c) {
  m_text += c;
  return *this;
}
StringC operator+(const StringC& a, const StringC& b) { return a.m_text + b.m_text; }

int StringC::Find(const StringC& what, int from) const { return Position(m_text.find(what.m_text, Start(from))); }
int StringC::Find(wchar_t c, int from) const { return Position(m_text.find(c, Start(from))); }
int StringC::ReverseFind(wchar_t c) const { return Position(m_text.rfind(c)); }
int StringC::FindOneOf(const StringC& chars, int from) const {
  return Position(m_text.find_first_of(chars.m_text, Start(from)));
}

StringC StringC::Left(int n) const { return m_text.substr(0, Start(n)); }
StringC StringC::Right(int n) const { return m_text.substr(m_text.size() - std::min(Start(n), m_text.size())); }
StringC StringC::Mid(int from, int n) const {
  return m_text.substr(std::min(Start(from), m_text.size()), n < 0 ? std::wstring::npos : n);
}

int StringC::Replace(const StringC& what, const StringC& with) {
  if (what.IsEmpty()) return 0;
  std::wstring text;
  int count = 0;
  std::size_t from = 0;
  for (std::size_t found; (found = m_text.find(what.m_text, from)) != std::wstring::npos;
       from = found + what.m_text.size(), ++count) {
    text.append(m_text, from, found - from).append(with.m_text);
  }
  if (count) m_text = text.append(m_text, from);
  return count;
}

void StringC::MakeUpper() { std::transform(m_text.begin(), m_text.end(), m_text.begin(), Upper); }
void StringC::MakeLower() { std::transform(m_text.begin(), m_text.end(), m_text.begin(), Lower); }

void StringC::Trim(const wchar_t* chars) {
  TrimRight(chars);
  TrimLeft(chars);
}
void StringC::TrimLeft(const wchar_t* chars) { m_text.erase(0, m_text.find_first_not_of(chars)); }
void StringC::TrimRight(const wchar_t* chars) { m_text.erase(m_text.find_last_not_of(chars) + 1); }

void StringC::ReplaceInvalidFileChars(wchar_t with) {
  const bool onlyDots = m_text.find_first_not_of(L'.') == std::wstring::npos;
  for (wchar_t& c : m_text) {
    if (onlyDots || (c >= 0 && c < L' ') || std::wstring_view(L"\"*/:<>?\\|").find(c) != std::wstring_view::npos)
      c = with;
  }
}

bool StringC::ToDouble(double& value) const { return ToNumber(m_text, value); }
bool StringC::ToLong(long& value) const { return ToNumber(m_text, value); }
