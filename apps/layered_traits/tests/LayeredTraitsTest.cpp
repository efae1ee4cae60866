#include <gtest/gtest.h>

#include <fstream>

#include "inventory/model/ATY_Model.h"
#include "job/JobText.h"
#include "job/Values.h"
#include "measure/Sim.h"

// Whatever write fails: there is no point, or one with its code, values, item id and annotations, and the page keeps
// what was typed.
TEST(LayeredTraitsTest, APointIsStoredWithItsItemOrNotAtAll) {
  SIM::SiteC site("stops", {"prism P1 1010 2010 51.5", "aim P1"});
  std::istringstream codes("code Stop kind=3\n  attribute Seats default=3\n");
  site.s.Invoke([&] { ODM::FillJob(*site.job, codes); });
  site.s.Start(15053);
  for (const char* line : {"tick \"Use item ids\"", "f1", "tab 1", "choose \"Code\" \"Stop\"", "type \"Seats\" \"5\"",
                           "type \"Item id\" \"S1\"", "type 230 \"7\""})
    site.s.Do(line);
  site.s.Do("f6");
  site.s.Do("type 1 \"in the shade\"");
  site.s.Do("f1");
  site.s.Do("f2");  // the distance; F3 stores
  int failures = 0;
  for (; site.job->FindPoint(L"7").IsNull(); ++failures) {
    ASSERT_LT(failures, 200);
    ODM::FailNext(ODM::DbErrorC::EC_Io, failures);
    site.s.Do("f3");
    ODM::FailNext(0, 0);
    if (!site.job->FindPoint(L"7").IsNull()) break;
    site.s.Answer(GUI::MessageDialogC::MBR_Ok);
    site.s.Do("see \"Seats\" \"5\"");
    site.s.Do("see \"Item id\" \"S1\"");
  }
  EXPECT_GT(failures, 10);
  const auto point = site.job->FindTechnicalPoint(L"7", SDI::PositionC::CCF_Measured);
  const ATY::ItemDataS item = ATY::ReadItem(point);
  EXPECT_EQ(item.code, L"Stop");
  EXPECT_EQ(item.itemId, L"S1");
  EXPECT_EQ(ATY::GetVariantString(item.Get(L"Seats")), L"5");
  EXPECT_EQ(ATY::ReadAnnotations(point)[0], L"in the shade");
}

// The host has given the point the quick code by then.
TEST(LayeredTraitsTest, ARefusedQuickCodeIsNotAtThePoint) {
  SIM::SiteC site("stops", {"prism P1 1010 2010 51.5", "aim P1"});
  std::istringstream codes(R"(code Tree kind=3
  attribute Height
code Post kind=3
code Bin kind=3
point 1
  position class=35 north=2010 east=1010 height=51.5
  code Post
  code Tree Height=3
)");
  site.s.Invoke([&] { ODM::FillJob(*site.job, codes); });
  const auto folder = site.s.Host().Root() / "Local/Codes";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "QuickCodes.txt") << "11 Bin\n";
  site.s.Start(15053);
  const auto getCodes = [&] {
    std::string names;
    for (const auto& code : QVB::ReadCodes(site.job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_All)))
      names += code.name.ToUtf8() + " ";
    return names;
  };
  site.s.Do("f1");
  for (const auto& [answer, expected] :
       {std::pair(GUI::MessageDialogC::MBR_No, "Post Tree "), {GUI::MessageDialogC::MBR_Yes, "Post Bin "}}) {
    for (const char* line : {"type 230 \"1\"", "key 1", "key 1"}) site.s.Do(line);
    site.s.Answer(answer);
    site.s.Do("answer 65 1");
    EXPECT_EQ(getCodes(), expected);
  }
}
