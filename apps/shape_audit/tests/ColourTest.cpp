#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "colours/SAU_ColorTemplates.h"
#include "colours/SAU_StopEditor.h"
#include "gui/Script.h"

namespace {
using namespace SAU;

TEST(Colours, ValuesBetweenStopsAreBlended) {
  ColorScale scale;
  ASSERT_TRUE(scale.SetStops(L"", {{{255, 0, 0}, 0.1}, {{0, 0, 255}, -0.1}, {{0, 0, 0}, 0.1}}));
  EXPECT_EQ(ColorToHtml(scale.GetColor(-1)), L"#0000ff");
  EXPECT_GT(scale.GetColor(0.0999).red, 250) << "up to a hard edge";
  EXPECT_EQ(ColorToHtml(scale.GetColor(0.2)), L"#000000");
  EXPECT_EQ(scale.GetClasses(), (std::vector<double>{-0.1, 0.1}));
  EXPECT_NEAR(scale.GetScalePosition(0.05), 0.25, 1e-12);
  EXPECT_FALSE(scale.SetStops(L"", {{{}, 1}, {{}, 1}})) << "all the same";
  EXPECT_EQ(scale.GetStops().size(), 3u);
}

TEST(Colours, StandardScales) {
  const struct {
    int id;
    double value;
    const wchar_t* colour;
  } cases[] = {{1, 0, L"#7fff00"}, {2, 0.01, L"#ff8080"}};
  for (const auto& c : cases)
    EXPECT_EQ(ColorToHtml(ColorScale::CreateSystemColorScale(c.id)->GetColor(c.value)), c.colour) << c.id;
}

TEST(Colours, EditedStopsStayInOrder) {
  StopEditor stops({{{255, 0, 0}, 0.1}, {{0, 255, 0}, 0}, {{0, 0, 255}, -0.1}});
  const auto shown = stops.GetShown();
  ASSERT_EQ(shown.size(), 3u);
  const size_t middle = shown[1];
  const auto [low, high] = stops.GetRange(middle);
  EXPECT_GE(low, -0.1);
  EXPECT_LE(high, 0.1);
  stops.SetBandBelow(middle, true);
  EXPECT_TRUE(stops.HasBandBelow(stops.GetShown()[1]));
  EXPECT_EQ(stops.GetShown().size(), 3u) << "the end of the band is not shown";
  ColorScale scale;
  ASSERT_TRUE(scale.SetStops(L"", stops.GetStops()));
  EXPECT_EQ(ColorToHtml(scale.GetColor(-0.09)), L"#00ff00") << "one colour down to the next stop";
  stops.Insert(stops.GetShown()[1]);
  EXPECT_EQ(stops.GetShown().size(), 4u);
  stops.Remove(stops.GetShown()[1]);
  EXPECT_EQ(stops.GetShown().size(), 3u);

  while (stops.GetStops().size() < ColorScale::MAX_STOPS) stops.Insert(stops.GetShown().back());
  EXPECT_FALSE(stops.CanHaveBandBelow(stops.GetShown()[3])) << "there is no room for a second stop";
}

TEST(Colours, TemplatesGoThroughAFile) {
  const auto folder = std::filesystem::temp_directory_path() / ("colours-" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  ColorTemplates templates;
  ColorScale scale;
  ASSERT_TRUE(scale.SetStops(L"Ground <10 mm>", {{{1, 2, 3}, 0.01}, {{4, 5, 6}, -0.0125}}));
  ASSERT_TRUE(templates.Save(scale));
  ASSERT_TRUE(templates.Export(folder / "scales.xml"));
  ColorTemplates::ScalesT read;
  ASSERT_TRUE(ColorTemplates::Read(folder / "scales.xml", read));
  ASSERT_EQ(read.size(), 1u);
  EXPECT_EQ(read[0]->GetName(), scale.GetName());
  EXPECT_TRUE(read[0]->IsEqual(scale));
  std::ofstream(folder / "broken.xml") << "<Scales";
  EXPECT_FALSE(ColorTemplates::Read(folder / "broken.xml", read));
  std::filesystem::remove_all(folder);
}

// A file brings one template too many; then the user makes another one.
TEST(Colours, FiftyTemplatesAreTheMost) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("colours");
  const auto folder = s.Host().Root() / "Local/Data";
  std::filesystem::create_directories(folder);
  std::ofstream file(folder / "ShapeAuditColorScales.xml");
  file << "<ColorScales>";
  for (int i = 0; i <= 50; ++i)
    file << "<ColorScale id=\"T" << i
         << "\"><Stop value=\"1\" color=\"1\"/><Stop value=\"0\" color=\"2\"/></ColorScale>";
  file << "</ColorScales>" << std::flush;
  for (const char* line : {"start 15035", "shf1", "tab 2", "shf4", "f1"}) s.Do(line);
  ASSERT_TRUE(GUI::Screen().message);
  EXPECT_EQ(GUI::Screen().message->text.ToUtf8(), "50 colour templates imported. Device: Internal memory");
  for (const char* line :
       {"answer 8033 2", "answer 8034 2", "f3", "f1", "answer 8034 2", "back", "choose 1234 \"T3\"", "f4"})
    s.Do(line);
  ASSERT_TRUE(GUI::Screen().message);
  EXPECT_EQ(GUI::Screen().message->text.ToUtf8(), "Delete T3?");
  for (const char* line : {"answer 67 8", "back", "back"}) s.Do(line);
  s.Finish();
}

// For those who look after the app: each time it has one class more.
TEST(Colours, InventedHistogram) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("colours");
  for (const char* line : {"start 15035", "shf1", "tab 3", "key d", "key d", "key d", "key d", "key d", "key d", "back",
                           "shf1", "tab 2", "f6", "f6", "f6", "f6"})
    s.Do(line);
  EXPECT_NE(s.Dump().find("[[0.17,4],[0.50,2],[0.83,1]]"), std::string::npos) << s.Dump();
  for (const char* line : {"back", "back"}) s.Do(line);
  s.Finish();
}
}
