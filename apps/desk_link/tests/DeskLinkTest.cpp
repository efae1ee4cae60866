#include <fstream>

#include "TBU_Texts.h"
#include "Tabuloplan.h"
#include "app/Helpers.h"
#include "app/SystemState.h"
#include "base/TestPort.h"
#include "base/Zeta.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "job/TBU_CreateJob.h"
#include "job/TBU_DbHelper.h"
#include "job/TBU_ProjectFile.h"
#include "job/Values.h"
#include "measure/Setup.h"
#include "measure/Sim.h"
#include "protocol/TBU_ProjectXml.h"

namespace {
using namespace TBU;
using LinkT = TabuloplanC::LinkT;

std::string GetPointXml(const std::string& name, const std::string& place, const std::string& more = {}) {
  return "<Punkt Name=\"" + name + "\">" + place + more + "</Punkt>";
}
std::string GetPlan(double x, double y) {
  return "<Lagen><Lage><Y>" + std::to_string(y) + "</Y><X>" + std::to_string(x) + "</X></Lage></Lagen>";
}
std::string GetHeight(double z) { return "<Hoehen><Hoehe><Z>" + std::to_string(z) + "</Z></Hoehe></Hoehen>"; }

// The instrument stands on ST1 at 1000 east, 2000 north, 50 high; the prism 30 m east and 40 m north of it.
class DeskTest : public testing::Test, protected SIM::SiteC {
 protected:
  DeskTest() : SiteC("desk", {"prism P 1030 2040 51.6", "aim P"}), pc(s, GetPorts()) {
    s.Invoke([] {
      ConfigModelC config;
      config.Load();
      config.ProjectPort = GetPorts().project;
      config.TpsPort = GetPorts().tps;
      config.GpsPort = GetPorts().gps;
      config.Store();
    });
    WriteProject(GetPointXml("A1", GetPlan(2010, 1010), GetHeight(55)));
  }
  static TabuloplanC::PortsT GetPorts() {
    static const TabuloplanC::PortsT ports = {int(PLT::FindFreePort()), int(PLT::FindFreePort()),
                                              int(PLT::FindFreePort())};
    return ports;
  }
  void WriteProject(const std::string& points) {
    const auto file = (GetJobFolder(*job) + L"desk.tbp").ToPath();
    std::ofstream(file) << "<TABULOFeldProjekt><Konfiguration><Attribute><PROJEKTNAME>old</PROJEKTNAME></Attribute>"
                           "</Konfiguration><Punktdaten><Punkte>"
                        << points << "</Punkte></Punktdaten></TABULOFeldProjekt>";
  }
  void Open() {
    pc.Start();
    s.Start(TBU_APP_ID);
    ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("f6 \"Tabuloplan\"") != std::string::npos; }, 8));
    s.F(1);
    ASSERT_TRUE(pc.Wait([&] { return IsShown("Measure"); })) << s.Dump();
  }
  void OpenReceiver() {
    s.Do("job system \"UTM 32\" 2 0 32");
    sim("crs job");
    sim("rover 500010 5500010 49.7 pole=2.000");
    sim("gnss fixed");
    pc.Start();
    sim("tps off");
    s.Start(TBU_APP_ID);
    sim("tps on");  // its battery was changed
    ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("f6 \"Tabuloplan\"") != std::string::npos; }, 8));
    pc.Connect(LinkT::Gps);
    EXPECT_EQ(pc.Ask(LinkT::Gps, "BRINGTOTOP"), "OK");  // it wants the receiver
    s.F(1);
    ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("controller 3") != std::string::npos; })) << s.Dump();
  }
  bool IsShown(const char* key) { return s.Dump().find(std::string("f1 \"") + key + '"') != std::string::npos; }
  void Leave() {
    s.AnswerAlways(8002, 8);
    s.Quit();
    s.Finish();
  }
  SDI::PositionC Get(const wchar_t* id, unsigned classes = SDI::PositionC::CCF_All) {
    const auto point = job->FindTechnicalPoint(id, classes);
    return point.IsValid() ? point->GetPosition() : SDI::PositionC();
  }
  static double GetOrientation() {
    TPI::InstrumentSetupC setup;
    setup.Get();
    return setup.GetHzOrientationCorr();
  }
  std::string GetStation(double orientation, const std::string& id = "ST1") {
    return "<Programm Name=\"Polar\" ID=\"7\"><Kennzeichen>" + id +
           "</Kennzeichen><Instrumentenhoehe>1.6</Instrumentenhoehe>"
           "<Werte><Orientierung>" +
           std::to_string(ZETA::ConvertAngle(orientation, 0, 1)) + "</Orientierung></Werte></Programm>";
  }
  void StoreMeasurement(const std::string& id, const std::string& more = {}) {
    EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
    EXPECT_NE(pc.ReadUntil(LinkT::Tps, "MEASUREVALUES="), "");
    pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(<Programm Name=\"Polar\"><Messungen><Messung><Kennzeichen>" + id +
                                "</Kennzeichen>" + more +
                                "<Messungstyp>Detail</Messungstyp></Messung></Messungen></Programm>)");
    const StringC name(id);
    pc.Wait([&] { return job->FindTechnicalPoint(name, SDI::PositionC::CCF_Measured).IsValid(); });
  }
  TabuloplanC pc;
};
}

TEST_F(DeskTest, FromTheMenuToAMeasuredPoint) {
  Open();
  EXPECT_NEAR(Get(L"A1").GetOrd2(), 1010, 1e-6);
  const double orientation = GetOrientation();
  pc.Connect(LinkT::Tps);
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
  double hz = 0, v = 0, distance = 0;
  ASSERT_EQ(std::sscanf(pc.ReadUntil(LinkT::Tps, "MEASUREVALUES=").c_str(), "MEASUREVALUES=HZ %lfGon;VZ %lfGon;SD %lf;",
                        &hz, &v, &distance),
            3);
  EXPECT_NEAR(std::remainder(hz - ZETA::ConvertAngle(std::atan2(30, 40) - orientation, 0, 1), 400), 0, 2e-4);
  EXPECT_NEAR(distance, 50, 0.002);
  EXPECT_NE(s.Dump().find("Slope distance = 50.0"), std::string::npos) << "the user reads what Tabuloplan has";
  StoreMeasurement("7");
  EXPECT_NEAR(Get(L"7").GetOrd2(), 1030, 0.002);
  EXPECT_NEAR(Get(L"7").GetOrd1(), 2040, 0.002);
  EXPECT_NEAR(Get(L"7").GetOrd3(), 51.6, 0.002);
  std::istringstream fence("line Fence points=A1,7");
  ODM::FillJob(*job, fence);
  StoreMeasurement("7", "<Reflektorhoehe>1.5</Reflektorhoehe>");  // again: it has one measurement, not two
  EXPECT_TRUE(pc.Wait([&] { return std::abs(Get(L"7").GetOrd3() - 50.1) < 0.002; })) << Get(L"7").GetOrd3();
  ODM::DbTechnicalPointIteratorC positions;
  job->FindPoint(L"7")->GetTechnicalPoints().Select(positions);
  EXPECT_TRUE(positions.First() && !positions.Next());
  EXPECT_EQ(ODM::GetJobValue(*job, "line/Fence/points").ToUtf8(), "A1,7");

  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(orientation + 0.5) + ")");
  EXPECT_TRUE(
      pc.Wait([&] { return std::abs(std::remainder(GetOrientation() - orientation - 0.5, 2 * ZETA::PI)) < 1e-6; }));
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(orientation) + ")");
  EXPECT_TRUE(pc.Wait([&] { return std::abs(std::remainder(GetOrientation() - orientation, 2 * ZETA::PI)) < 1e-6; }));
  StoreMeasurement("8");
  EXPECT_NEAR(Get(L"8").GetOrd2(), 1030, 0.002);
  pc.Send(
      LinkT::Project,  // once more: a message says that nothing was measured, and the next point is stored meanwhile
      "PROGRAMNOTIFICATION(<Programm Name=\"Polar\"><Messung><Kennzeichen>8</Kennzeichen></Messung></Programm>)");
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("message 261") != std::string::npos; }));  // on a link of its own
  StoreMeasurement("9");
  EXPECT_NEAR(Get(L"9").GetOrd2(), 1030, 0.002);
  s.Answer(261, 2);

  StoreMeasurement("A1");  // the desk knows it elsewhere, and the station stands where the desk has it
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(orientation, "A1") + ")");
  TPI::InstrumentSetupC setup;
  EXPECT_TRUE(pc.Wait([&] { return setup.Get() && setup.GetStationId() == L"A1"; }));
  EXPECT_NEAR(setup.GetStationPosition().GetOrd2(), 1010, 1e-6);
  EXPECT_EQ(setup.GetBacksightId(), L"TABULO_Ori");

  // A height that is corrected at the desk lifts the instrument, too, which keeps its orientation.
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("A1", GetHeight(56)) + ")");
  EXPECT_TRUE(pc.Wait([&] { return setup.Get() && setup.GetStationPosition().GetOrd3() == 56; }));
  EXPECT_NEAR(std::remainder(GetOrientation() - orientation, 2 * ZETA::PI), 0, 1e-6);
  EXPECT_NEAR(setup.GetInstrumentHeight(), 1.6, 1e-6);

  // Nor does a later sight from an unknown place hide where a point lies.
  ODM::MeasuredPointS sight;
  sight.pointId = L"8";
  sight.time = BSS::ClockC::Instance().Now() + 1;
  ABL::WriteToJob(job, [&] { return job->StoreMeasuredPoint(sight).point.IsValid(); });
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(orientation, "8") + ")");
  EXPECT_TRUE(pc.Wait([&] { return setup.Get() && setup.GetStationId() == L"8"; }));
  EXPECT_NEAR(setup.GetStationPosition().GetOrd2(), 1030, 0.002);

  // The user works at the desk: one box waits for him, not one for each notice.
  const size_t before = s.Messages().size();
  std::string notices;
  for (int i = 0; i < 5; ++i) notices += "PROGRAMNOTIFICATION(" + GetStation(orientation, "nowhere") + ")\n";
  pc.Send(LinkT::Project, notices + "DOTQUERY(A1)");  // in one packet, and what follows it is answered, too
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "DotQueryAnswer("), "");  // all of them were read by then
  EXPECT_EQ(s.Messages().size(), before + 1);
  s.Answer(8009, 2);
  Leave();
}

TEST_F(DeskTest, APointThatTheUserMeasuresHimselfStaysWhenTabuloplanGivesItsId) {
  Open();
  pc.Connect(LinkT::Tps);
  StoreMeasurement("7");
  s.F(1);
  EXPECT_NEAR(Get(L"8").GetOrd2(), 1030, 0.002);
  s.AnswerAlways(8002, 8);
  s.Quit();
  Open();  // the next day
  pc.Connect(LinkT::Tps);
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "POWERSTATE="), "");
  for (const double y : {1050, 1040}) {  // the second one replaces Tabuloplan's own
    s.Do("sim prism P " + std::to_string(y) + " 2040 51.6");
    sim("aim P");
    StoreMeasurement("8");
    EXPECT_TRUE(pc.Wait([&] { return std::abs(Get(L"8").GetOrd2() - y) < 0.002; })) << Get(L"8").GetOrd2();
    EXPECT_NEAR(Get(L"8_1").GetOrd2(), 1030, 0.002);
  }
  EXPECT_FALSE(job->FindPoint(L"8_2").IsValid());

  s.F(1);
  sim("prism P 1030 2040 51.6");
  sim("aim P");
  pc.Send(LinkT::Project,  // nothing was measured for it yet, but Tabuloplan has its coordinates already
          "DOTNOTIFICATION(" + GetPointXml("9", GetPlan(2040, 1030)) +
              ")\nPROGRAMNOTIFICATION(<Programm "
              "Name=\"Polar\"><Messung><Kennzeichen>9</Kennzeichen></Messung></Programm>)");
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("message 261") != std::string::npos; }));
  EXPECT_NEAR(Get(L"9_1").GetOrd2(), 1040, 0.002);
  s.Answer(261, 2);
  StoreMeasurement("9");
  const auto getMeasured = [&](const wchar_t* id) { return Get(id, SDI::PositionC::CCF_Measured).GetOrd2(); };
  EXPECT_TRUE(pc.Wait([&] { return std::abs(getMeasured(L"9") - 1030) < 0.002; })) << getMeasured(L"9");
  EXPECT_NEAR(Get(L"9", SDI::PositionC::CCF_Control).GetOrd2(), 1030, 1e-6);
  StoreMeasurement("9_1");
  EXPECT_TRUE(pc.Wait([&] { return job->FindPoint(L"9_1_1").IsValid(); })) << "it is the user's under any name";

  // In another survey, twice.
  for (const char* line : {"start 10000", "type \"Point id\" \"T\"", "f1", "type \"Point id\" \"T\"", "f1",
                           "answer 65 1", "quit", "sim prism P 1040 2040 51.6", "sim aim P"})
    s.Do(line);
  StoreMeasurement("T");
  EXPECT_TRUE(pc.Wait([&] { return std::abs(Get(L"T").GetOrd2() - 1040) < 0.002; })) << Get(L"T").GetOrd2();
  EXPECT_NEAR(Get(L"T_1").GetOrd2(), 1030, 0.002);
  Leave();
}

TEST_F(DeskTest, AStationThatComesBeforeTheSurveyIsInForceThere) {
  const double orientation = GetOrientation();
  const auto doubt = [&] { s.Invoke([] { TBL::STP::SetupHelperC::DoubtStation(); }); };
  doubt();  // as in a new job: nobody would see a question
  pc.Start();
  s.Start(TBU_APP_ID);
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("f6 \"Tabuloplan\"") != std::string::npos; }, 8));
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(orientation + 1) + ")");
  ASSERT_TRUE(pc.Wait([&] { return IsShown("Measure"); })) << s.Dump();
  EXPECT_NEAR(std::remainder(GetOrientation() - orientation - 1, 2 * ZETA::PI), 0, 1e-6);
  doubt();
  s.F(1);  // before the desk has sent a station for this job
  s.Advance(5);
  s.Answer(0, 2);
  EXPECT_FALSE(job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured).IsValid());
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(GetOrientation()) + ")");
  EXPECT_TRUE(pc.Wait([] { return TBL::STP::SetupHelperC::IsStationOfJob(); })) << "it is set up in this job, too";
  Leave();
}

// The notice about a point has the station, too.
TEST_F(DeskTest, ThePointBehindACorrectedStationIsStored) {
  Open();
  pc.Connect(LinkT::Tps);
  for (const char* line :
       {"main", "command 600", "row \"ST1\"", "f3", "type \"Height\" \"50.1\"", "f1", "back", "back"})
    s.Do(line);
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "MEASUREVALUES="), "");
  std::string program = GetStation(GetOrientation());
  program.insert(program.rfind('<'),
                 "<Messung><Kennzeichen>7</Kennzeichen><Messungstyp>Detail</Messungstyp></Messung>");
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + program + ")");
  ASSERT_TRUE(pc.Wait([&] { return job->FindPoint(L"7").IsValid(); })) << s.Dump();
  EXPECT_NEAR(Get(L"7").GetOrd3(), 51.7, 0.002);

  s.Invoke([] { TBL::STP::SetupHelperC::DoubtStation(); });  // and the notice is about the station alone
  s.Advance(1);
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + program + ")");
  EXPECT_TRUE(pc.Wait([] { return TBL::STP::SetupHelperC::IsStationOfJob(); }));
  EXPECT_EQ(s.Dump().find("message"), std::string::npos) << s.Dump();

  // The desk corrects the height of the instrument when the distance is measured already.
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "MEASUREVALUES="), "");
  program.replace(program.find("1.6"), 3, "1.8");
  program.replace(program.find(">7<"), 3, ">8<");
  for (int i = 0; i < 2; ++i) pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + program + ")");
  ASSERT_TRUE(pc.Wait([&] { return job->FindPoint(L"8").IsValid(); })) << s.Dump();
  EXPECT_NEAR(Get(L"8").GetOrd3(), 51.9, 0.002);

  // It gives the station another name.
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "MEASUREVALUES="), "");
  program.replace(program.find(">ST1<"), 5, ">S<");
  program.replace(program.find(">8<"), 3, ">9<");
  pc.Send(LinkT::Project, "DOTRENAMED(ST1,S)\nPROGRAMNOTIFICATION(" + program + ")");
  EXPECT_TRUE(pc.Wait([&] { return job->FindPoint(L"9").IsValid(); })) << s.Dump();
  Leave();
}

TEST_F(DeskTest, EachRequestHasItsAnswer) {
  Open();
  pc.Connect(LinkT::Tps);
  while (!pc.Read(LinkT::Tps, 0.3).empty()) {
  }
  pc.SendBytes(LinkT::Tps, "MEASURE=HZ;V");
  pc.Wait([] { return false; }, 0.1);
  pc.SendBytes(LinkT::Tps,
               "Z;\nMEASURE=HZ;VZ;SD;\nMEASURE=VZ;SD;\nDRIVER\nREFLECTORTYPE=UNKNOWN\nPOSITION=VZ 90Gon;\n");
  std::vector<std::string> answers;
  for (std::string line = pc.Read(LinkT::Tps); !line.empty(); line = pc.Read(LinkT::Tps, 1))
    answers.push_back(line.substr(0, line.find(' ')));
  std::sort(answers.begin(), answers.end());
  EXPECT_EQ(answers, (std::vector<std::string>{"ACTIVE=YES", "DRIVER=VIREO_TPS", "MEASUREVALUES=HZ", "MEASUREVALUES=HZ",
                                               "MEASUREVALUES=VZ", "OK", "OK", "OK", "POSITIONERROR"}));
  EXPECT_EQ(pc.Ask(LinkT::Tps, "POSITION=HZ 100Gon;VZ 95Gon;"), "OK");
  EXPECT_EQ(pc.ReadUntil(LinkT::Tps, "POSITION"), "POSITION");
  double hz = 0, v = 0;
  TPI::Sensor()->GetAngles(hz, v);
  EXPECT_NEAR(std::remainder(hz - GetOrientation() - ZETA::PI / 2, 2 * ZETA::PI), 0, 1e-4);
  pc.Send(LinkT::Tps, "ACTION=SEARCH");
  EXPECT_EQ(pc.ReadUntil(LinkT::Tps, "STATE="), "STATE=REFLECTORSEARCH;");
  EXPECT_EQ(pc.ReadUntil(LinkT::Tps, "STATE=R"), "STATE=REFLECTORACQUIRED;");
  EXPECT_EQ(pc.ReadUntil(LinkT::Tps, "STATE="), "STATE=");
  sim("hide P");
  pc.Send(LinkT::Tps, "ACTION=SEARCH");
  EXPECT_EQ(pc.ReadUntil(LinkT::Tps, "STATE="), "STATE=REFLECTORSEARCH;");
  EXPECT_EQ(pc.ReadUntil(LinkT::Tps, "STATE="), "STATE=") << "there is none";
  sim("aim P");
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "MEASURERROR="), "");
  EXPECT_EQ(pc.Read(LinkT::Tps, 0.5), "");
  sim("show P");
  sim("aim P");
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "MEASUREVALUES="), "");
  Leave();
}

TEST_F(DeskTest, ADistanceIsMeasuredWhateverWasBefore) {
  Open();
  pc.Connect(LinkT::Tps);
  const auto measure = [&](const std::string& before) {
    pc.Send(LinkT::Tps, before + "MEASURE=HZ;VZ;SD;");
    return pc.ReadUntil(LinkT::Tps, "MEASURE").starts_with("MEASUREVALUES=");
  };
  StoreMeasurement("A point with a very long name");  // no next id follows from it
  EXPECT_TRUE(measure(""));
  pc.Send(LinkT::Tps, "TRACKING=YES");
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "STATE=TRACKING"), "");
  s.Advance(2);
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "TRACKINGVALUES="), "");
  EXPECT_TRUE(measure(""));
  EXPECT_TRUE(measure("TRACKING=YES\nTRACKING=NO\n"));
  EXPECT_TRUE(measure("ACTION=LEVEL\n"));  // its screen stays open
  Leave();
}

TEST_F(DeskTest, WhoConnectsAnewHearsNothingOfTheRequestBefore) {
  Open();
  pc.Connect(LinkT::Tps);
  sim("speed 1");
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "OK");
  pc.Connect(LinkT::Tps);
  EXPECT_EQ(pc.Ask(LinkT::Tps, "NAME"), "NAME=");
  s.Advance(6);
  EXPECT_EQ(pc.Read(LinkT::Tps, 0.3), "");
  Leave();
}

TEST_F(DeskTest, WhatFailsInAnotherAppIsToldThere) {
  Open();
  sim("hide P");
  s.Do("command 10000");
  s.F(2);
  s.Answer(1454, GUI::MessageDialogC::MBR_Cancel);
  s.Quit();
  Leave();
}

TEST_F(DeskTest, APointThatIsStoredBeneathAnotherSurveyHasUsedUpItsDistance) {
  Open();
  pc.Connect(LinkT::Tps);
  s.Do("command 10000");
  StoreMeasurement("7");
  s.Back();
  s.F(3);
  s.Answer(261, GUI::MessageDialogC::MBR_Ok);
  Leave();
}

TEST_F(DeskTest, PicturesGoWhereTheUserAllowsIt) {
  Open();
  pc.Connect(LinkT::Tps);
  pc.Send(LinkT::Tps, "PICTURE=SOURCE OVERVIEW;NAME Church street;");
  const std::string answer = pc.ReadUntil(LinkT::Tps, "PICTURE="), begin = "PICTURE=SOURCE OVERVIEW;NAME ";
  ASSERT_TRUE(answer.starts_with(begin)) << answer;
  const std::string name = answer.substr(begin.size(), answer.size() - begin.size() - 1);
  EXPECT_TRUE(std::filesystem::exists(s.Host().Root() / "Local/Data/Tabuloplan/Church street" / name)) << name;
  for (const char* folder : {"../..", "/tmp"})
    EXPECT_EQ(pc.Ask(LinkT::Tps, std::string("PICTURE=SOURCE OVERVIEW;NAME ") + folder + ";"), "CAMERAERROR=");
  EXPECT_EQ(pc.Ask(LinkT::Tps, "CLOSE"), "OK");
  EXPECT_TRUE(pc.Wait([&] { return IsShown("Continue"); })) << s.Dump();
  EXPECT_EQ(pc.Ask(LinkT::Tps, "MEASURE=HZ;VZ;SD;"), "MEASURERROR=AbortedOrOccupied");  // no survey is open
  Leave();
}

TEST_F(DeskTest, PointsGoBothWays) {
  Open();
  const std::string name = "K(1) &lt;\xFC";  // Windows letters
  pc.Send(LinkT::Project,
          "DOTNOTIFICATION(" +
              GetPointXml(name, GetPlan(2100, 1100), "<Attribute><PC>Kerb (old)</PC><VC>Stone</VC></Attribute>") + ")");
  const wchar_t* id = L"K(1) <\u00fc";
  ASSERT_TRUE(pc.Wait([&] { return job->FindPoint(id).IsValid(); }));
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml(name, "", "<Attribute><VHTC>T</VHTC></Attribute>") + ")");
  ODM::DbCodeInstanceIteratorC codes;
  EXPECT_TRUE(pc.Wait([&] {
    const auto code = QVB::ReadCode(job->FindTechnicalPoint(id, SDI::PositionC::CCF_All));
    return code.name == L"Kerb (old)" && code.attributes[0].text == L"Stone" && code.attributes[1].text == L"T";
  })) << "a notice changes only what it brings";
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml(name, "", "<Attribute><PC/><VC/></Attribute>") + ")");
  EXPECT_TRUE(pc.Wait([&] {
    job->FindPoint(id)->GetCodeInstances().Select(codes);
    return codes.First() && codes.GetCurrent()->GetCodeDescriptor()->GetName() == L"<Empty>";
  }));

  pc.Send(LinkT::Project, "DOTQUERY(K(1) <\xFC)");
  std::string answer = pc.ReadUntil(LinkT::Project, "DotQueryAnswer(");
  EXPECT_EQ(answer.find("<Hoehen>"), std::string::npos);  // it has no height
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml(name, GetHeight(12.5)) + ")");
  EXPECT_TRUE(pc.Wait([&] { return Get(id).GetOrd3() == 12.5; }));
  pc.Send(LinkT::Project, "DOTQUERY(K(1) <\xFC)");
  answer = pc.ReadUntil(LinkT::Project, "DotQueryAnswer(");
  const auto xml = XmlC::FromText(answer.substr(15, answer.size() - 16));
  ASSERT_TRUE(xml) << answer;
  const PointInfoC point = ReadPoint(*xml);
  EXPECT_EQ(point.m_strName, id);
  EXPECT_EQ(std::tuple(point.X, point.Y, point.Z), std::tuple(2100, 1100, 12.5));
  EXPECT_EQ(xml->Find("Lagen/Lage")->GetAttribute("Name"), L"Local");
  pc.Send(LinkT::Project, "DOTQUERY(nowhere)");
  EXPECT_EQ(pc.ReadUntil(LinkT::Project, "DotQueryAnswer("), "DotQueryAnswer()");

  ODM::FailNext(ODM::DbErrorC::EC_Io, 3);  // of two that come together
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("B1", GetPlan(2200, 1200)) + ")\nDOTNOTIFICATION(" +
                              GetPointXml("B2", GetPlan(2200, 1300)) + ")\nDOTQUERY(B2)");
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "DotQueryAnswer(").find("1300"), std::string::npos);
  EXPECT_EQ(Get(L"B1").GetOrd2(), 1200);

  pc.Send(LinkT::Project, "PROJECTCHANGED(CLOSED)");  // by the user, who opens another one then
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("other", GetPlan(1, 2)) + ")");
  pc.Send(LinkT::Project, "DOTQUERY(A1)");
  EXPECT_EQ(pc.ReadUntil(LinkT::Project, "DotQueryAnswer("), "DotQueryAnswer()");
  EXPECT_FALSE(job->FindPoint(L"other").IsValid());
  Leave();
}

TEST_F(DeskTest, AStakeOutInFrontFollowsThePointsOfTabuloplan) {
  Open();
  for (const char* line : {"command 10005", "see \"Point to stake\" \"A1\"", "see \"Design height\" \"55.000 m\""})
    s.Do(line);
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("A1", GetPlan(2012, 1010), GetHeight(56)) + ")");
  EXPECT_TRUE(pc.Wait([&] { return s.Dump().find("Design height = 56.000 m") != std::string::npos; })) << s.Dump();

  pc.Connect(LinkT::Tps);
  StoreMeasurement("7");
  s.Do("choose \"Point to stake\" \"7\"");
  s.Do("type \"Reflector height\" \"2\"");
  StoreMeasurement("7", "<Reflektorhoehe>1.5</Reflektorhoehe>");
  EXPECT_TRUE(pc.Wait([&] { return s.Dump().find("Design height = 50.100 m") != std::string::npos; })) << s.Dump();
  s.Do("see \"Reflector height\" \"2.000 m\"");  // that of the user's pole
  std::istringstream fence("line Fence points=A1,7");
  ODM::FillJob(*job, fence);
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("7", GetHeight(51)) + ")");
  EXPECT_TRUE(pc.Wait([&] { return Get(L"7").GetOrd3() == 51; }));
  EXPECT_NEAR(Get(L"7").GetOrd2(), 1030, 0.002) << "a height alone leaves it where it was measured";
  const std::string shape = GMP::Describe(*job->FindFeature(L"Fence", ~0u)->GetGeometry());
  EXPECT_NE(shape.find("51.000"), std::string::npos) << "its fence has that height, too: " << shape;
  StoreMeasurement("8");
  const double height = Get(L"8").GetOrd3();
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("8", GetPlan(2040.02, 1030.01)) + ")");
  EXPECT_TRUE(pc.Wait([&] { return Get(L"8").GetOrd2() == 1030.01; }));
  EXPECT_EQ(Get(L"8").GetOrd3(), height) << "a place in plan leaves its height";
  s.Back();
  Leave();
}

TEST_F(DeskTest, NothingOfAnotherProjectLandsInTheJob) {
  Open();
  pc.Connect(LinkT::Tps);
  StoreMeasurement("7");
  pc.Send(LinkT::Project, "PROJECTCHANGED(CLOSED)");
  pc.Send(LinkT::Project, "PROJECTCHANGED(OPEN)\nPROJECTCHANGED(OPENED)");
  s.Do("sim move P 1050 2060 51.6");
  s.Do("sim aim P");
  const double orientation = GetOrientation();
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(orientation + 0.5) + ")");
  StoreMeasurement("7");
  StoreMeasurement("7");
  pc.Wait([] { return false; }, 0.3);
  EXPECT_NEAR(Get(L"7").GetOrd2(), 1030, 0.002);
  EXPECT_EQ(GetOrientation(), orientation);

  pc.Send(LinkT::Project, "PROJECTCHANGED(OPENED)");  // the former one again
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "GetInformation(PROJEKT)"), "");
  pc.Send(LinkT::Project, "PROJEKT=" + FindProjectFile(*job).ToUtf8());
  StoreMeasurement("8");
  EXPECT_NEAR(Get(L"8").GetOrd2(), 1050, 0.002);

  pc.End();  // Tabuloplan breaks down, and its user goes on with another one
  pc.Start();
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "GetInformation(PROJEKT)"), "");
  pc.Send(LinkT::Project, "PROJEKT=/north.tbp");
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("north", GetPlan(1, 2)) + ")\nDOTQUERY(A1)");
  EXPECT_EQ(pc.ReadUntil(LinkT::Project, "DotQueryAnswer("), "DotQueryAnswer()");
  EXPECT_FALSE(job->FindPoint(L"north").IsValid());
  Leave();
}

TEST_F(DeskTest, ThePointForTabuloplanIsTappedInTheMap) {
  Open();
  pc.Send(LinkT::Project, "CADSELECTION(DOT)");
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("Tap the point") != std::string::npos; }));
  EXPECT_NE(s.Dump().find("map *"), std::string::npos);
  s.Do("map tap A1");
  EXPECT_EQ(pc.ReadUntil(LinkT::Project, "CADSELECTIONANSWER"), "CADSELECTIONANSWER(DOT,A1)");
  Leave();
}

TEST_F(DeskTest, AProjectArrivesWholeOrNotAtAll) {
  std::string points = GetPointXml("first", "");
  for (int i = 0; i < 400; ++i)
    points += GetPointXml("Q" + std::to_string(i), i % 100 == 50 ? "" : GetPlan(2000 + i, 1000),
                          "<Attribute><PC>T</PC></Attribute>");
  WriteProject(points + GetPointXml("ST1", GetPlan(2001, 1000)));
  const StringC file = FindProjectFile(*job);
  const auto count = [&] { return ODM::DbTechnicalPointExtentC(*job).Count(); };
  const size_t before = count();
  s.CancelAt(50);
  s.Invoke([&] { EXPECT_FALSE(DbHelperC::ImportProjectPoints(file)); });
  EXPECT_EQ(count(), before);
  s.Invoke([&] { EXPECT_TRUE(DbHelperC::ImportProjectPoints(file)); });
  EXPECT_EQ(count(), before + 396);
  s.Invoke([&] {
    EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "its point lies elsewhere now";
    const auto point = job->FindTechnicalPoint(L"Q7", SDI::PositionC::CCF_All);
    ABL::DBCommonFunctionsC::DeleteTechPoint(job, point.GetUniqueId(), false);
    EXPECT_TRUE(DbHelperC::ImportProjectPoints(file));  // the file is no newer
  });
  EXPECT_EQ(count(), before + 395);
  WriteProject(GetPointXml("far", GetPlan(5500010, 32500020)));
  const auto import = [&] {
    s.Invoke([&] { EXPECT_TRUE(DbHelperC::ImportProjectPoints(file)); });
    return job->FindTechnicalPoint(L"far", SDI::PositionC::CCF_All)->GetPosition().GetOrd2();
  };
  s.Do("job system \"UTM 31\" 2 0 31");  // by mistake
  EXPECT_EQ(import(), 32500020);
  s.Invoke([&] {
    ABL::WriteToJob(job, [&] {  // the user corrects the point
      job->FindTechnicalPoint(L"far", SDI::PositionC::CCF_All)->SetPosition(SDI::PositionC::InGrid(5500010, 32500021));
      return true;
    });
  });
  s.Do("job system \"UTM 32\" 2 0 32");
  EXPECT_EQ(import(), 500021);
  for (const char* other : {"\"UTM 33\" 2 0 33", "\"Site\" 1 0.3 0 0 0 0 1", "\"UTM 32\" 2 0 32"}) {
    s.Do("job system " + std::string(other));
    EXPECT_EQ(import(), 500021) << other;
  }
  std::istringstream typed("point typed\n  position class=15 north=5500010 east=32500030");
  ODM::FillJob(*job, typed);
  import();
  EXPECT_EQ(Get(L"typed").GetOrd2(), 32500030) << "that zone is not the desk's";
  s.Invoke([&] {
    EXPECT_TRUE(ModifyInternalProjectName(file, L"A & B"));
    EXPECT_EQ(XmlC::FromFile(file)->GetText("Konfiguration/Attribute/PROJEKTNAME"), L"A & B");
    std::ofstream(file.ToPath()) << "<!DOCTYPE a [<!ENTITY b \"c\">]><TABULOFeldProjekt>&b;</TABULOFeldProjekt>";
    std::filesystem::last_write_time(file.ToPath(),
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
  });
  s.AnswerAlways(8010, 2);
  s.Invoke([&] { EXPECT_FALSE(DbHelperC::ImportProjectPoints(file)); });
  s.Finish();
}

TEST_F(DeskTest, TheDayGoesOnInTheZoneThatTheJobGetsLater) {
  WriteProject(GetPointXml("S", GetPlan(5500000, 32500000) + GetHeight(50)));
  sim("station 32500000 5500000 50 h=1.600");
  sim("prism P 32500030 5500040 51.6");
  Open();
  pc.Connect(LinkT::Tps);
  pc.Send(LinkT::Project, "PROGRAMNOTIFICATION(" + GetStation(GetOrientation(), "S") + ")");
  TPI::InstrumentSetupC setup;
  EXPECT_TRUE(pc.Wait([&] { return setup.Get() && setup.GetStationId() == L"S"; }));
  StoreMeasurement("7");
  ABL::WriteToJob(job, [&] {  // a fence without points
    const auto line = MakePtr<GMP::Polyline3DC>();
    line->AddSegment(GMP::LineC({32500010, 5500000, 50}, {32500020, 5500000, 50}));
    job->Create<ODM::DbFeatureC>()->SetGeometry(line);
    job->FindTechnicalPoint(L"S", SDI::PositionC::CCF_All)->SetStatus(ODM::DbTechnicalPointC::TS_Staked);
    return true;
  });
  std::istringstream both(
      "point both\n  position class=35 north=5500000 east=32500000\n"
      "  position class=35 crs=2,0,1 north=0.8666 east=0.15707963267948966");  // 9 degrees
  ODM::FillJob(*job, both);
  s.AnswerAlways(8002, 8);
  s.Quit();
  s.Do("job system \"UTM 32\" 2 0 32");
  Open();
  pc.Connect(LinkT::Tps);
  EXPECT_NE(pc.ReadUntil(LinkT::Tps, "POWERSTATE="), "");
  StoreMeasurement("8");
  for (const auto& [id, easting] : {std::pair(L"S", 500000), {L"7", 500030}, {L"8", 500030}, {L"both", 500000}})
    EXPECT_NEAR(Get(id).GetOrd2(), easting, 0.002);
  for (const auto& fence : ODM::DbFeatureExtentC(*job).Select())
    EXPECT_EQ(PtrCast<GMP::Polyline3DC>(fence->GetGeometry())->GetFromPoint()->GetX(), 500010);
  EXPECT_TRUE(job->FindTechnicalPoint(L"S", SDI::PositionC::CCF_All)->GetStatus() & ODM::DbTechnicalPointC::TS_Staked);
  pc.Send(LinkT::Project, "DOTQUERY(7)");
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "DotQueryAnswer(").find("<Y>32500030.0"), std::string::npos);
  Leave();
}

TEST_F(DeskTest, TabuloplanIsMissingBusyOrGone) {
  s.Start(TBU_APP_ID);
  s.F(1);
  s.Advance(3);
  s.Answer(8002, 2);
  pc.AnswersPing = false;  // it is still starting
  pc.Start();
  pc.Wait([] { return false; }, 6);
  pc.AnswersPing = true;
  s.Advance(4);
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("f6 \"Tabuloplan\"") != std::string::npos; }, 8));
  pc.IsBusy = true;
  s.F(1);
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("is busy") != std::string::npos; })) << s.Dump();
  s.Answer(8002, 2);
  pc.IsBusy = false;
  pc.RefusesProjects = true;
  s.F(1);
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("did not open") != std::string::npos; })) << s.Dump();
  s.Answer(8004, 2);
  pc.RefusesProjects = false;
  pc.Send(LinkT::Project, "DOTNOTIFICATION(" + GetPointXml("other", GetPlan(1, 2)) + ")");  // of another project
  s.Do("sim tilt 20 0");
  s.F(1);
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("not level") != std::string::npos; })) << s.Dump();
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "AxisNotification"), "");  // it lies in front of this screen by then
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "Minimize"), "");
  s.Answer(0, 2);
  s.Do("sim tilt 0 0");
  s.F(1);
  ASSERT_TRUE(pc.Wait([&] { return IsShown("Measure"); })) << s.Dump();

  pc.Connect(LinkT::Tps);
  pc.Send(LinkT::Tps, "MEASURE=HZ;VZ;SD;");
  pc.End();
  ASSERT_TRUE(s.WaitFor([&] { return s.Dump().find("is lost") != std::string::npos; }, 5)) << s.Dump();
  s.F(1);  // the screen goes on by itself
  sim.Idle(std::chrono::seconds(10));
  EXPECT_TRUE(job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured).IsValid());
  pc.Start();
  EXPECT_TRUE(pc.Wait([&] { return s.Dump().find("connected again") != std::string::npos; }, 12)) << s.Dump();
  pc.Connect(LinkT::Tps);
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "DOTNOTIFICATION(YES)"), "");
  EXPECT_FALSE(job->FindPoint(L"other").IsValid());
  EXPECT_TRUE(pc.HasProject());
  s.Quit();
  s.Answer(8002, 4);  // with the project and Tabuloplan
  EXPECT_TRUE(pc.Wait([&] { return pc.WasEnded(); }));
  EXPECT_FALSE(pc.HasProject());
  s.Finish();
}

TEST_F(DeskTest, TheProjectIsStillOpenThere) {
  Open();
  s.AnswerAlways(8002, 8);  // Tabuloplan goes on
  s.Quit();
  EXPECT_TRUE(pc.HasProject());
  s.Start(TBU_APP_ID);
  ASSERT_TRUE(pc.Wait([&] { return s.Dump().find("f6 \"Tabuloplan\"") != std::string::npos; }, 8));
  s.F(1);
  ASSERT_TRUE(pc.Wait([&] { return IsShown("Measure"); })) << s.Dump();

  pc.End(true);  // and begins anew
  ASSERT_TRUE(s.WaitFor([&] { return s.Dump().find("is lost") != std::string::npos; }, 5)) << s.Dump();
  s.Do("back");
  pc.Start();
  s.F(1);
  ASSERT_TRUE(pc.Wait([&] { return IsShown("Measure"); }, 12)) << s.Dump();
  EXPECT_TRUE(pc.HasProject());
  Leave();
}

TEST_F(DeskTest, PositionsAndAnOccupiedPoint) {
  s.Do("mask 0 gps 230");  // the user wants the id alone on a page of his own
  OpenReceiver();
  EXPECT_NE(pc.ReadUntil(LinkT::Gps, "POWERSTATE="), "");
  EXPECT_EQ(pc.Ask(LinkT::Gps, "POSITION=YES"), "OK");
  s.Advance(2);
  EXPECT_EQ(pc.ReadUntil(LinkT::Gps, "PROPERTIES="), "PROPERTIES=GPS;GLONASS;");
  EXPECT_NE(pc.ReadUntil(LinkT::Gps, "INSTRUMENT=").find("NAME \"SIM-GNSS\""), std::string::npos);
  s.Do("see \"Easting\" \"500010.000 m\"");
  const std::string position = pc.ReadUntil(LinkT::Gps, "POSITION=UTC ");
  EXPECT_NE(position.find("SM DP;"), std::string::npos) << position;
  const auto forget = [&](LinkT link = LinkT::Gps) {
    while (!pc.Read(link, 0.3).empty()) {
    }
  };
  const auto utm = CVT::GetActiveDefinition();
  auto elsewhere = *utm;
  elsewhere.datum = CVT::TransformationC{L"Datum", 1, {1, 1, 0, 0, 0, 0, 0, 0, -600, -70, -400, 1}, {}};
  s.Invoke([&] { CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>(elsewhere)); });
  forget();
  s.Advance(1);
  EXPECT_EQ(pc.ReadUntil(LinkT::Gps, "POSITION=UTC ").find("UND"), std::string::npos) << "there is no geoid";
  s.Invoke([&] { CVT::SetActiveDefinition(utm); });
  s.Do("command 10000");  // another survey in front
  forget();
  s.Advance(1);
  EXPECT_NE(pc.Read(LinkT::Gps), "");
  EXPECT_EQ(pc.Read(LinkT::Gps, 0.3), "") << "each position once";
  s.Back();
  forget();
  s.Advance(1);
  EXPECT_NE(pc.Read(LinkT::Gps), "");
  EXPECT_EQ(pc.Read(LinkT::Gps, 0.3), "");
  EXPECT_EQ(pc.Ask(LinkT::Gps, "POINTINFO=NAME G1;AH 1.5;AHT x;").empty(), false);
  const auto occupy = [&](const std::string& id = "G1") {
    pc.Send(LinkT::Gps, "MEASURE=YES");
    EXPECT_EQ(pc.ReadUntil(LinkT::Gps, "MEASURE="), "MEASURE=YES");
    s.Advance(3);
    pc.Send(LinkT::Gps, "MEASURE=NO");
    EXPECT_EQ(pc.ReadUntil(LinkT::Gps, "MEASURE="), "MEASURE=NO");
    EXPECT_NE(pc.ReadUntil(LinkT::Gps, "MEASUREVALUES="), "");
    pc.Send(LinkT::Project,
            "PROGRAMNOTIFICATION(<Programm "
            "Name=\"GNSS\"><GNSSPunkt><Kennzeichen>" +
                id + "</Kennzeichen><Antennenhoehe>2.0</Antennenhoehe></GNSSPunkt></Programm>)");
  };
  occupy();
  EXPECT_TRUE(pc.Wait([&] { return job->FindPoint(L"G1").IsValid(); }));
  s.Invoke([] {
    const auto point = DbHelperC::GetPoint(L"G1");
    ASSERT_TRUE(point);
    EXPECT_NEAR(point->Z, 49.7, 0.05);
    EXPECT_EQ(DbHelperC::AddZone(32500010), 32500010) << "a point that came before the projection";
  });
  sim("rover 500012 5500010 49.7 pole=2.000");
  s.Advance(1);
  forget(LinkT::Project);
  occupy();
  EXPECT_NE(pc.ReadUntil(LinkT::Project, "Minimize"), "") << "a page says that the places are too far apart";
  s.F(1);
  for (const char* line : {"type \"Point id\" \"7\"", "f1", "advance 3", "f1", "advance 1", "f1"}) s.Do(line);
  occupy("7");
  EXPECT_TRUE(pc.Wait([&] { return job->FindPoint(L"7_1").IsValid(); })) << "the user's own";
  EXPECT_EQ(pc.Ask(LinkT::Gps, "POSITION=NO").empty(), false);
  forget();
  s.Advance(3);
  EXPECT_EQ(pc.Read(LinkT::Gps, 0.3), "");
  Leave();
}

TEST_F(DeskTest, EachOccupationHasItsResult) {
  OpenReceiver();
  const auto occupy = [&](const std::string& meanwhile) {
    s.Advance(1);
    pc.Send(LinkT::Gps, "MEASURE=YES");
    EXPECT_EQ(pc.ReadUntil(LinkT::Gps, "MEASURE="), "MEASURE=YES");
    s.Advance(1);
    s.Do(meanwhile);
    s.Advance(1);
    pc.Send(LinkT::Gps, "MEASURE=NO");
    const std::string result = pc.ReadUntil(LinkT::Gps, "MEASUREVALUES=");
    return result.substr(0, result.find(";H ")).substr(std::min(result.size(), result.find("B ")));
  };
  const std::string first = "B 49.6526328683;L 9.0001385385", second = "B 49.6527228123;L 9.0006926936";
  EXPECT_EQ(occupy("sim gnss none"), first);
  sim("gnss fixed");
  EXPECT_EQ(occupy("command 10000"), first) << "the survey above has taken the receiver";
  sim("rover 500050 5500020 51.7 pole=2.000");
  EXPECT_EQ(occupy("see \"Point id\" \"1\""), second);
  s.Back();
  pc.Connect(LinkT::Gps);
  pc.Send(LinkT::Gps, "POSITION=YES");
  EXPECT_EQ(pc.ReadUntil(LinkT::Gps, "ACTIVE="), "ACTIVE=YES") << "the next one that connects knows nothing yet";
  Leave();
}

TEST_F(DeskTest, AJobWithoutAProjectGetsOne) {
  std::filesystem::remove(FindProjectFile(*job).ToPath());
  const auto own = s.Host().Root() / "Local/Data/Template.tbp";
  std::filesystem::create_directories(own.parent_path());
  std::ofstream(own) << "<TABULOFeldProjekt><Konfig";  // damaged
  const auto make = [&] {
    StringC file;
    s.Invoke([&] { file = GetJobProjectFile(); });
    return file;
  };
  s.AnswerAlways(8011, 4);
  s.AnswerAlways(8012, 2);
  EXPECT_EQ(make(), StringC());
  EXPECT_EQ(FindProjectFile(*job), StringC());
  std::filesystem::remove(own);
  const auto project = XmlC::FromFile(make());
  ASSERT_TRUE(project);
  EXPECT_EQ(project->GetText("Konfiguration/Attribute/PROJEKTNAME"), L"desk");

  for (const char* line :
       {"main", "menu 1", "menu 1", "type \"Name\" \"Łódź\"", "f1", "answer 11150 4", "back", "back"})
    s.Do(line);
  EXPECT_EQ(make(), StringC());
  EXPECT_GE(s.Messages().back().text.Find(L"does not know all letters"), 0);
  s.Finish();
}

TEST_F(DeskTest, AJobForAProject) {
  const auto data = s.Host().Root() / "Local/Data";
  std::filesystem::create_directories(data);
  std::filesystem::copy_file(FindProjectFile(*job).ToPath(), data / "Church street 12 north.tbp");
  for (const wchar_t* name : {L"Church street 12", L"Church street_01"}) {
    s.Start(TBU_APP_ID);
    s.F(3);
    s.Do("choose 2 \"Church street 12 north.tbp\"");
    s.F(1);
    auto* jobs = ABL::AppSystemInfoC::Instance();
    ASSERT_EQ(jobs->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob)->GetJobName(), name) << s.Dump();
    EXPECT_NE(FindProjectFile(*ABL::GetMeasJob()), StringC());
    s.Back();
  }
  s.Finish();
}
