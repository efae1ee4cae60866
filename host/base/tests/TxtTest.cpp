#include "base/Txt.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/HostTexts.h"
#include "base/TestHost.h"

namespace {
using RSC::TxtC;
}

TEST(Texts, WordsOfTheHostAndTheirFallback) {
  BSS::TestHostC host;
  EXPECT_EQ(HostText(HOST_Dashes), L"-----");
  EXPECT_EQ(StringC(15042, 4975), L"OK");
  EXPECT_EQ(StringC(15042, 64999), L"?15042:64999");
  StringC s = L"x";
  EXPECT_TRUE(s.LoadTxt(0, TxtC::NIL_TOKEN) && s.IsEmpty());
  EXPECT_TRUE(TxtC::LoadMessage(67, s) && s == L"Delete %s?");
  EXPECT_FALSE(TxtC::LoadMessage(64999, s));
  EXPECT_TRUE(TxtC::Check(0).empty());
}

TEST(Texts, CatalogueOfAnApp) {
  BSS::TestHostC host;
  const auto file = host.Root() / "texts.en.txt";
  std::ofstream(file) << "# number name text\n0 M_ONE = %d = \\n\\\\\\x  \n1 M_TWO = \" two \"\r\nno text\n7=\n";
  ASSERT_TRUE(TxtC::AddCatalogue(65000, file) && !TxtC::AddCatalogue(65000, host.Root() / "none"));
  EXPECT_EQ(StringC(65000, 0), L"%d = \n\\\\x");
  EXPECT_EQ(StringC(65000, 1), L" two ");
  EXPECT_TRUE(TxtC::NameOf(65000, 1) == L"M_TWO" && TxtC::NameOf(65000, 7) == L"#7");
  EXPECT_TRUE(TxtC::TokenOf(65000, "M_TWO") == 1 && TxtC::TokenOf(65000, "M_THREE") == TxtC::NIL_TOKEN);
  EXPECT_EQ(TxtC::Check(65000), std::vector<StringC>{L"texts.en.txt, line 4 cannot be read"});
}
