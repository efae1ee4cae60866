#include <gtest/gtest.h>

#include "base/StringC.h"

namespace {
template <class T>
void SameAsC(const char* pattern, T value) {
  char expected[400];
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
  std::snprintf(expected, sizeof expected, pattern, value);
#pragma GCC diagnostic pop
  EXPECT_EQ(StrFormatA(pattern, value), expected) << pattern;
}
}

TEST(Format, NumbersAsTheCLibraryWritesThem) {
  for (const char* p : {"%d", "%5d|", "%-5d|", "%05d", "%+d", "% d", "%.3d", "%8.3d", "%u", "%x", "%#X", "%o", "%i"}) {
    for (const int v : {0, 7, -42, 2147483647}) SameAsC(p, v);
  }
  for (const char* p :
       {"%f", "%.3f", "%10.2f|", "%-10.2f|", "%010.2f", "%+.0f", "%#.0f", "%e", "%.2e", "%g", "%.12g", "%lf"}) {
    for (const double v : {0.0, -0.0, 1.5, -2.5, 123456.789, 1e300, std::nan("")}) SameAsC(p, v);
  }
  EXPECT_EQ(StrFormat(L"%d %I64u %hd", std::uint64_t(-1), std::int64_t(1) << 40, 70000),
            L"18446744073709551615 1099511627776 70000");
  EXPECT_EQ(StrFormat(L"%.1f %d %c%c", 3, true, L'\x20AC', 'b'),
            L"3.0 1 \x20AC"
            "b");
  EXPECT_EQ(StrFormat(L"%*d|%-*.*f|%*d", 4, 7, 6, 1, 2.25, -3, 1), L"   7|2.2   |1  ");
}

TEST(Format, TextsOfEveryKind) {
  const char* none = nullptr;
  EXPECT_EQ(StrFormat(L"%s%S%ls%hs", StringC(L"a"), L"b", std::string("\x80"), std::wstring(L"d")),
            L"ab\x20AC"
            "d");
  EXPECT_EQ(StrFormat(L"[%5s][%-5s][%.2s][%s] 100%%", L"ä", "b", L"xyz", none), L"[    ä][b    ][xy][] 100%");
  EXPECT_EQ(StrFormatA("%s", L"Ω€"), "?\x80");
}

TEST(Format, WrongPatternsStandAsWritten) {
  const std::pair<const wchar_t*, const wchar_t*> cases[] = {
      {L"%s and %d", L"%s and 5"}, {L"%n", L"%n"}, {L"100% ", L"100% "}, {L"%d %d %s", L"%d 5 %s"}, {L"%1%", L"%1%"}};
  for (const auto& [format, expected] : cases) {
    StringC s;
    EXPECT_FALSE(s.Format(format, 1.5, 5));
    EXPECT_STREQ(s.c_str(), expected);
    EXPECT_TRUE(QTN::AssertLogC::Take("Format"));
  }
  StringC s = L"%s-%d";
  EXPECT_TRUE(s.Format(s, s, 3, L"surplus"));
  EXPECT_EQ(s, L"%s-%d-3");
  EXPECT_TRUE(QTN::AssertLogC::Entries().empty());
}

TEST(StringC, EncodingsSurviveTheWayThereAndBack) {
  std::string bytes;
  for (int i = 0; i < 256; ++i) bytes += static_cast<char>(i);
  EXPECT_EQ(StringC(bytes).ToAscii(), bytes);
  const StringC text = L"Höhe \x20AC \x1F600";
  EXPECT_EQ(StringC::FromUtf8(text.ToUtf8()), text);
  EXPECT_EQ(text.GetLength(), 8);
  EXPECT_EQ(StringC::FromPath(text.ToPath()), text);
  for (const char* bad : {"\xC0\xAF", "\xED\xA0\x80", "\xF5", "\xE2\x82", "\x80"}) {
    EXPECT_EQ(StringC::FromUtf8(bad).GetAt(0), 0xFFFD);
  }
  EXPECT_EQ(StringC::FromUtf8("\xE2(a"), L"\xFFFD(a");
}

TEST(StringC, SearchCutAndCompare) {
  const StringC s = L"Punkt 12 Punkt";
  EXPECT_EQ(s.Find(L"Punkt", 1), 9);
  EXPECT_EQ(s.Find(L'x'), -1);
  EXPECT_EQ(s.Left(5) + s.Right(2) + s.Mid(6, 2) + s.Mid(99) + s.Left(-1) + s.Right(0), L"Punktkt12");
  EXPECT_EQ(s.Right(99), s);
  StringC r = s;
  EXPECT_EQ(r.Replace(L"Punkt", L"PunktPunkt"), 2);
  EXPECT_EQ(r, L"PunktPunkt 12 PunktPunkt");
  EXPECT_EQ(StringC(L"ÄB").Compare(L"äb", false), 0);
  EXPECT_LT(StringC(L"B").Compare(L"a"), 0);
  EXPECT_GT(StringC(L"B").Compare(L"a", false), 0);
  StringC t = L" \t ";
  t.Trim();
  EXPECT_TRUE(t.IsEmpty());
  EXPECT_EQ(t.GetAt(0), 0);
  EXPECT_TRUE(QTN::AssertLogC::Take("i >= 0 && i < GetLength()"));
  EXPECT_EQ(QTN_UNIT, std::string("StringTest"));
}

TEST(StringC, NumbersAndFileNames) {
  double d = 7;
  long l = 7;
  for (const wchar_t* bad : {L"", L"1,5", L"1.5m", L"nan", L"inf", L"+-1", L"1 2", L"1e999"})
    EXPECT_FALSE(StringC(bad).ToDouble(d)) << bad;
  EXPECT_FALSE(StringC(L"1.0").ToLong(l) || StringC(L"99999999999999999999").ToLong(l));
  EXPECT_EQ(d + l, 14);
  EXPECT_TRUE(StringC(L" +1.25 ").ToDouble(d) && StringC(L"-3").ToLong(l));
  EXPECT_EQ(d + l, -1.75);
  for (const auto& [name, safe] :
       {std::pair(L"../a\\b:c\n", L".._a_b_c_"), std::pair(L"..", L"__"), std::pair(L"a.txt", L"a.txt")}) {
    StringC s = name;
    s.ReplaceInvalidFileChars();
    EXPECT_STREQ(s.c_str(), safe);
  }
}
