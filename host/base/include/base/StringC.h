#pragma once
#include "base/Assert.h"

class StringC {
 public:
  StringC();  StringC(const wchar_t*);  StringC(std::wstring);      // null pointer: empty
  explicit StringC(const char* narrow);  explicit StringC(const std::string& narrow);   // Windows-1252; role names, constants
  StringC(unsigned appId, unsigned token);      // the text of a token; app 0 is the host. See RSC::TxtC
  static StringC FromUtf8(std::string_view);    // bad bytes become U+FFFD
  std::string ToUtf8() const;
  std::string ToAscii() const;                  // narrow code page; the name apps use
  static StringC FromPath(const std::filesystem::path&);  std::filesystem::path ToPath() const;   // UTF-8, nothing else changes

  bool LoadTxt(unsigned appId, unsigned token); // false: no such text; the string then shows "?app:token"
  template<class... A> bool Format(const StringC& format, const A&... args) { VIREO_TODO(); }
  template<class... A> static StringC Formatted(const wchar_t* format, const A&... args) { VIREO_TODO(); }

  const wchar_t* c_str() const;  const std::wstring& str() const;
  int  GetLength() const;  bool IsEmpty() const;  void Empty();
  wchar_t GetAt(int i) const;  void SetAt(int i, wchar_t);          // outside the text: assertion, 0, nothing set
  int  Compare(const StringC&, bool caseSensitive = true) const;    // <0, 0, >0; code-point order
  bool operator==(const StringC&) const;  std::strong_ordering operator<=>(const StringC&) const;  // as Compare(x, true)
  StringC& operator+=(const StringC&);  StringC& operator+=(wchar_t);  friend StringC operator+(const StringC&, const StringC&);

  int  Find(const StringC& what, int from = 0) const;  int Find(wchar_t, int from = 0) const;      // -1: not found
  int  ReverseFind(wchar_t) const;  int FindOneOf(const StringC& chars, int from = 0) const;
  StringC Left(int n) const;  StringC Right(int n) const;  StringC Mid(int from, int n = -1) const; // clamped, never throws
  int  Replace(const StringC& what, const StringC& with);           // number of replacements
  void MakeUpper();  void MakeLower();
  void Trim(const wchar_t* chars = L" \t"), TrimLeft(const wchar_t* = L" \t"), TrimRight(const wchar_t* = L" \t");
  void ReplaceInvalidFileChars(wchar_t with = L'_');                // " * / : < > ? \ | and everything below U+0020; a name of dots alone too
  bool ToDouble(double&) const;  bool ToLong(long&) const;          // whole text, blanks around it allowed
};
namespace std { template<> struct hash<StringC>; }

template<class... A> std::wstring StrFormat(std::wstring_view format, const A&... args) { VIREO_TODO(); }
template<class... A> std::string  StrFormatA(std::string_view format, const A&... args) { VIREO_TODO(); }    // wide arguments become narrow
