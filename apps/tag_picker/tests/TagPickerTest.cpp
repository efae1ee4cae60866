#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "TGP_Texts.h"
#include "app/AblTest.h"
#include "app/Helpers.h"
#include "brannlib/files/IO_Files.h"
#include "file/TGP_CodeFile.h"
#include "geometry/Cvt.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "job/Codes.h"
#include "job/Points.h"
#include "job/Values.h"
#include "measure/Setup.h"
#include "measure/Sim.h"

namespace {
using namespace TGP;

class CodeFileMakerC {
 public:
  using ParamT = std::variant<double, std::string, std::pair<int, int>>;  // a real, a text, (data type, number or word)
  void Command(int type, std::initializer_list<ParamT> parameters) {
    Int(m_commands, type);
    Int(m_commands, int(parameters.size()));
    for (const ParamT& p : parameters) {
      if (const auto* real = std::get_if<double>(&p)) {
        Int(m_commands, DT_Real);
        Put(m_commands, *real);
      } else if (const auto* text = std::get_if<std::string>(&p)) {
        Int(m_commands, DT_Text);
        m_texts.push_back(*text);
        Int(m_commands, int(m_texts.size()));
      } else {
        const auto [type, number] = std::get<2>(p);
        Int(m_commands, type);
        type == DT_Word ? Put(m_commands, double(number)) : Int(m_commands, number);
      }
    }
    ++m_count;
  }
  void EndProcedure() {
    Int(m_index, m_start);
    Int(m_index, std::exchange(m_count, 0));
    m_start = VARIABLES_END + int(m_commands.size()) + 1;
  }
  void MainEntry(const char* name, int call, bool sub) { Entry(m_main, name, call, sub); }
  void SubEntry(const char* name, int call, bool sub) { Entry(m_entries, name, call, sub); }
  void SubMenu(int before, int count) {
    Int(m_headers, before);
    Int(m_headers, count);
  }
  std::string Make() const {
    std::string file = Field("Trees", 13);
    Int(file, 44);  // real variables 1 to 5, then text variables 1 to 5
    Int(file, 84);
    Int(file, 0);
    int at = VARIABLES_END + int(m_commands.size());
    for (const std::string* section : {&m_index, &m_headers, &m_entries, &m_main}) {
      Int(file, at);
      at += int(section->size());
    }
    Int(file, at);
    file += std::string(5 * 8, '\0') + std::string(5 * 26, '~') + m_commands + m_index + m_headers + m_entries + m_main;
    for (const std::string& text : m_texts) file += Field(text, 26);
    return file;
  }

 private:
  static constexpr int VARIABLES_END = 45 + 5 * 8 + 5 * 26;
  template <class T>
  static void Put(std::string& to, T value) {
    to.append(reinterpret_cast<const char*>(&value), sizeof value);
  }
  static void Int(std::string& to, int value) { Put(to, value); }
  static std::string Field(std::string text, size_t size) {
    text.resize(size, '\0');
    return text;
  }
  static void Entry(std::string& to, const char* name, int call, bool sub) {
    to += Field(name, 26);
    Int(to, call);
    Int(to, sub);
  }
  std::string m_commands, m_index, m_headers, m_entries, m_main;
  std::vector<std::string> m_texts;
  int m_count = 0, m_start = VARIABLES_END + 1;
};

// Main menu: Trees (a submenu, each with its height) and Note (a free code). The field software's sample site has this
// file, too.
std::string MakeTrees(int beech = 2) {
  CodeFileMakerC file;
  using P = std::pair<int, int>;
  for (const char* tree : {"Oak", "Beech"}) {
    file.Command(3, {0.0, 0.0, "Height"});                      // DSP
    file.Command(4, {0.0, 10.0, P{DT_RealVar, 1}, 0.0, 50.0});  // INPUT
    file.Command(8, {71.0, P{DT_RealVar, 1}, 1.0});             // PUT
    file.Command(8, {72.0, tree, 0.0});
    file.Command(14, {P{DT_RealVar, 2}});  // INC
    file.EndProcedure();
  }
  file.Command(3, {0.0, 0.0, "Note"});
  file.Command(4, {0.0, 10.0, P{DT_StringVar, 1}});
  file.Command(8, {41.0, P{DT_StringVar, 1}, 0.0});
  file.Command(9, {});           // free code
  file.Command(5, {-1.0, 2.0});  // back to the main menu
  file.EndProcedure();
  file.SubMenu(0, 2);
  file.SubEntry("Oak", 1, false);
  file.SubEntry("Beech", beech, false);
  file.MainEntry("Trees", 1, true);
  file.MainEntry("Note", 3, false);
  return file.Make();
}

struct SiteC {
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("trees");
  StringC path =
      IO::Path::Combine(IO::Utils::GetFolderPath(ABL::AppSystemInfoC::GetDefaultDevice(), IO::F_Codes), L"code.ocf");
  void Write(const std::string& bytes) const {
    std::filesystem::create_directories(path.ToPath().parent_path());
    std::ofstream(path.ToPath(), std::ios::binary) << bytes;
  }
};

TEST(TagPicker, CodesThePointsOfTheSurvey) {
  SiteC site;
  site.Write(MakeTrees(9));
  for (const char* word :
       {"noise off", "speed 0", "station 1000 2000 50 h=1.600", "setup ST1", "prism P1 1010 2010 51.6", "aim P1"})
    site.sim(word);
  site.s.Do("command 10000");
  site.s.Start(15004);
  site.s.Menu(1);
  site.s.Menu(2);
  site.s.Answer(8007, 2);  // the file has no such procedure: the menu stays
  site.s.Menu(1);
  site.s.Do("type 1 \"\"");  // a height has to be there: the code would get that of the last tree
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(15004));
  site.s.Do("type 1 \"12.5\"");
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(15004));
  site.s.Invoke([&] {  // an older point of this code is edited before the shot
    ABL::WriteToJob(site.job, [&] {
      for (const auto& attribute : ODM::DbCodeAttributeDescriptorExtentC(*site.job).Select())
        attribute->SetLastValue(StringC(L"old"));
      return true;
    });
  });
  site.s.Start(15004);
  site.s.Menu(2);
  site.s.Do("type 1 \"seen\"");  // a free code is none for points
  site.s.Back();
  site.s.F(1);  // the point of the survey
  site.s.Back();
  site.s.Finish();

  const auto point = site.job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured);
  ASSERT_TRUE(point.IsValid());
  ODM::DbCodeInstanceIteratorC codes;
  point->GetCodeInstances().Select(codes);
  ASSERT_TRUE(codes.First());
  EXPECT_EQ(codes.GetCurrent()->GetCodeDescriptor()->GetName(), L"TGP_CODE");
  ODM::DbCodeAttributeInstanceIteratorC values;
  codes.GetCurrent()->GetAttributeInstances()->Select(values);
  ASSERT_GE(values.Count(), 2u);
  values.First();
  EXPECT_EQ(values.GetCurrent()->GetValue().GetString(), L"12.5");
  values.Next();
  EXPECT_EQ(values.GetCurrent()->GetValue().GetString(), L"Oak");
  CodeFileC file;
  ASSERT_EQ(file.Read(site.path), FE_None);
  EXPECT_EQ(file.GetRealVar(1), 12.5);
  EXPECT_EQ(file.GetRealVar(2), 1);
}

// A wrong code is corrected by measuring the point again. What was chosen for another point stays out of it.
TEST(TagPicker, CorrectsTheCodeOfAPoint) {
  SiteC site;
  site.Write(MakeTrees());
  for (const char* word :
       {"noise off", "speed 0", "station 1000 2000 50 h=1.600", "setup ST1", "prism P1 1010 2010 51.6", "aim P1"})
    site.sim(word);
  const auto measure = [&](int tree, const char* height, const char* id) {
    if (tree) {
      site.s.Start(15004);
      site.s.Menu(1);
      site.s.Menu(tree);
      site.s.Do(std::string("type 1 ") + height);
    }
    site.s.Do(std::string("type 230 ") + id);
    site.s.F(1);
  };
  constexpr int overwrite = 3;
  site.s.Do("command 10000");
  measure(2, "\"7\"", "\"1\"");
  measure(1, "\"12.5\"", "\"1\"");
  site.s.Answer(65, overwrite);
  measure(2, "\"8\"", "\"2\"");
  measure(0, "", "\"1\"");
  site.s.Answer(65, overwrite);
  site.s.Back();
  site.s.Finish();
  const auto code = QVB::ReadCode(site.job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured));
  ASSERT_GE(code.attributes.size(), 2u);
  EXPECT_EQ(code.attributes[0].text, L"12.5");
  EXPECT_EQ(code.attributes[1].text, L"Oak");
}

TEST(TagPicker, SaysThatNoPointHasTheCode) {
  SiteC site;
  site.Write(MakeTrees());
  site.s.Start(15004);
  site.s.Menu(1);
  site.s.Menu(1);
  site.s.Do("type 1 \"12.5\"");
  site.s.Do(
      "expect info \"The code is in the job, no point has it. To code points, open this menu with a user key in "
      "Survey.\"");
  site.s.Finish();
}

TEST(TagPicker, KeepsWhatIsTypedWhenTheCardIsPulledOut) {
  SiteC site;
  site.Write(MakeTrees());
  site.s.Start(15004);
  site.s.Menu(1);
  site.s.Menu(1);
  std::filesystem::remove(site.path.ToPath());
  site.s.Do("type 1 \"12.5\"");
  site.s.Do("expect info 15004/25");
  site.s.Finish();
  auto attributes = ODM::DbCodeAttributeDescriptorExtentC(*site.job).Select();
  EXPECT_EQ((*attributes.begin())->GetDefaultValue().GetString(), L"12.5");
}

TEST(TagPicker, FreeCodesAndNextMenu) {
  SiteC site;
  site.Write(MakeTrees());
  site.s.Start(15004);
  for (int i = 0; i < 2; ++i) {
    site.s.Menu(2);
    site.s.Do("type 1 \"seen\"");  // stores a free code and opens the main menu again
  }
  for (const char* word : {"shf1", "tick 2", "see 4 \"code.ocf\""}) site.s.Do(word);
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  EXPECT_EQ(ODM::DbFreeCodeExtentC(*site.job).Count(), 2u);
  EXPECT_EQ(ODM::DbCodeDescriptorExtentC(*site.job).Count(), 1u);
}

TEST(TagPicker, TextsShareALineOfTheDisplay) {
  SiteC site;
  CodeFileMakerC file;
  file.Command(3, {2.0, 0.0, "Oak"});
  file.Command(3, {2.0, 10.0, "very tall"});
  file.Command(3, {3.0, 0.0, "Height"});
  file.Command(3, {3.0, 8.0, "[m]"});
  file.Command(3, {4.0, 0.0, "first page"});
  file.Command(7, {});                     // PAUSE
  file.Command(1, {2.0, 10.0, 0.0, 3.0});  // CLEAR DISPLAY: columns 10 to 13
  file.Command(3, {4.0, 0.0, "next"});
  file.Command(14, {std::pair{int(DT_RealVar), 1}});  // INC: the input shows it
  file.Command(4, {3.0, 20.0, std::pair{int(DT_RealVar), 1}, 0.0, 0.0});
  file.EndProcedure();
  file.MainEntry("Oak", 1, false);
  site.Write(file.Make());
  site.s.Start(15004);
  site.s.Menu(1);
  site.s.Do("see 3 \"Oak       very tall\"");
  site.s.Do("see 4 \"Height  [m]\"");
  site.s.F(1);
  site.s.Do("see 3 \"Oak            tall\"");
  site.s.Do("see 5 \"next\"");
  EXPECT_NE(site.s.Dump().find("[4] Height  [m] = 1"), std::string::npos);
  site.s.Do("type 4 \"3\"");
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(15004));
  site.s.F(1);
  site.s.Finish();
}

TEST(TagPicker, AProcedureMovesTheStationInForce) {
  SiteC site;
  CodeFileMakerC file;
  file.Command(8, {84.0, 1100.0, 0.0});
  file.Command(8, {85.0, "north", 0.0});  // no number: nothing happens
  file.Command(8, {88.0, 1.75, 0.0});
  file.EndProcedure();
  file.MainEntry("Move", 1, false);
  site.Write(file.Make());
  for (const char* word : {"crs grid", "station 1000 2000 50 h=1.600", "setup FIRST", "setup ST1"}) site.sim(word);
  const auto station = site.job->FindTechnicalPoint(L"ST1", 255);
  ABL::WriteToJob(site.job, [&] {  // as satellites measured it
    SDI::PositionC place = station->GetPosition();
    CVT::ConverterC().ToWgs84Geodetic(place);
    station->SetPosition(place);
    return true;
  });
  site.s.Start(15004);
  site.s.Menu(1);
  site.s.Finish();
  TPI::InstrumentSetupC setup;
  ASSERT_TRUE(setup.Get());
  EXPECT_EQ(setup.GetStationPosition().GetOrd2(), 1100);
  EXPECT_EQ(setup.GetStationPosition().GetOrd1(), 2000);
  EXPECT_FLOAT_EQ(setup.GetInstrumentHeight(), 1.75f);
  SDI::PositionC place;
  ASSERT_TRUE(CVT::TryToLocalGrid(station->GetPosition(), place));
  EXPECT_EQ(place.GetOrd2(), 1100);
  EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob());  // no survey asks for it
  EXPECT_EQ(site.job->FindTechnicalPoint(L"FIRST", 255)->GetPosition().GetOrd2(), 1000);
}

TEST(TagPicker, IdAndPoleOfThePointThatIsBeingMeasured) {
  SiteC site;
  CodeFileMakerC file;
  file.Command(8, {11.0, "Quercus robur north", 0.0});  // no longer than the survey shows
  file.Command(8, {87.0, 2.0, 0.0});
  file.EndProcedure();
  file.MainEntry("Oak", 1, false);
  site.Write(file.Make());
  for (const char* word :
       {"sim speed 0", "sim station 1000 2000 50 h=1.6", "sim setup ST1", "sim prism P1 1010 2010 51.6", "sim aim P1",
        "command 10000", "f2", "start 15004", "menu 1", "f3", "back"})
    site.s.Do(word);
  const auto oak = site.job->FindTechnicalPoint(L"Quercus robur no", SDI::PositionC::CCF_Measured);
  ASSERT_TRUE(oak.IsValid());
  EXPECT_NEAR(oak->GetPosition().GetOrd3(), 49.6, 0.01);
  site.s.Finish();
}

TEST(TagPicker, SampleSiteHasThisFile) {
  const SiteC site;
  const auto sample = GUI::GetAppResourceUrl(TGP_APP_ID, L"Sample/Codes/code.ocf").ToPath();
  std::ifstream file(sample, std::ios::binary);
  const std::string bytes((std::istreambuf_iterator<char>(file)), {});
  if (bytes == MakeTrees()) return;
  const auto made = std::filesystem::temp_directory_path() / "code.ocf";
  std::ofstream(made, std::ios::binary) << MakeTrees();
  FAIL() << "copy " << made << " into res/Sample/Codes";
}

TEST(TagPicker, Variables) {
  SiteC site;
  site.Write(" " + MakeTrees().substr(1));
  CodeFileC file;
  ASSERT_EQ(file.Read(site.path), FE_None);
  EXPECT_EQ(file.GetName(), L"rees");
  EXPECT_EQ(file.GetStringVar(1), L"");
  EXPECT_TRUE(file.SetStringVar(5, L"a text that is longer than the field"));
  EXPECT_EQ(file.GetStringVar(5), L"a text that is longer than");
  EXPECT_TRUE(file.SetStringVar(4, L"Žižkův dub"));
  EXPECT_EQ(file.GetStringVar(4), L"Žižkův dub");
  EXPECT_FALSE(file.SetStringVar(6, L"x"));   // over the commands
  EXPECT_FALSE(file.SetStringVar(35, L"x"));  // over the menus
  EXPECT_FALSE(file.SetRealVar(0, 1));
  EXPECT_FALSE(file.SetRealVar(1 << 28, 1));
  EXPECT_EQ(file.GetRealVar(-5), -1);
  EXPECT_EQ(file.Read(site.path), FE_None);
  EXPECT_EQ(file.Read(L"missing.ocf"), FE_NotOpened);
  EXPECT_EQ(file.GetMainMenu().size(), 2u);  // the old one stays
}

TEST(TagPicker, DamagedFiles) {  // any byte changed, cut off anywhere: read or refused
  SiteC site;
  const std::string whole = MakeTrees();
  std::mt19937 random(1);
  for (int i = 0; i < 3000; ++i) {
    std::string bytes = whole;
    const size_t at = random() % bytes.size();
    if (i % 3 == 0)
      bytes.resize(at);
    else
      bytes[at] = char(random());
    site.Write(bytes);
    CodeFileC file;
    file.Read(site.path);
    for (int n = -1; n < 5; ++n) {
      file.ReadCommands(n);
      file.GetSubMenu(n);
      file.SetStringVar(n, L"x");
      file.SetRealVar(n, 1);
    }
  }
}
}
