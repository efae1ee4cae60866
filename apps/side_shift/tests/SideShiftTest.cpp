#include <gtest/gtest.h>

#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "construction/DZH_Construction.h"
#include "gui/AppMgnt.h"
#include "job/Codes.h"
#include "measure/Sim.h"
#include "measure/SurveyModel.h"

namespace {
using namespace DZH;
using enum MeasMethodC::OffsetKindT;

TEST(SideShift, ConstructsPoints) {
  GUI::ScriptC script;
  const struct {
    MeasMethodC::OffsetKindT kind;
    double distance, east, north;
  } cases[] = {{OFF_Prolo, 5, 100, 115}, {OFF_Prolo, -5, 100, 105}, {OFF_Ortho, 5, 105, 110}, {OFF_Ortho, -5, 95, 110}};
  for (const auto& c : cases) {
    const auto result = Construct(
        {c.kind, SDI::PositionC::InGrid(100, 100, 20), SDI::PositionC::InGrid(110, 100, 30), c.distance, Z_First});
    const auto* point = std::get_if<SDI::PositionC>(&result);
    ASSERT_TRUE(point);
    EXPECT_NEAR(point->GetOrd2(), c.east, 1e-9);
    EXPECT_NEAR(point->GetOrd1(), c.north, 1e-9);
    EXPECT_EQ(point->GetOrd3(), 20);
  }
  const auto flat =
      Construct({OFF_Prolo, SDI::PositionC::InGrid(100, 100, 20), SDI::PositionC::InGrid(110, 100, 30), 5, Z_None});
  EXPECT_EQ(std::get<SDI::PositionC>(flat).GetNumOfDimensions(), 2);
  SDI::PositionC heightOnly = SDI::PositionC::InGrid(0, 0, 20);
  heightOnly.GetCRS() = {SDI::CrsC::CS_Vertical, 1, 2};
  const auto failed = Construct({OFF_Prolo, SDI::PositionC::InGrid(100, 100), heightOnly, 5, Z_None});
  EXPECT_EQ(std::get<ConstructionFaultT>(failed).failedPoint, 2);
  EXPECT_TRUE(std::holds_alternative<ConstructionFaultT>(
      Construct({OFF_Prolo, SDI::PositionC::InGrid(1, 1), SDI::PositionC::InGrid(1, 1), 5, Z_None})));
}

// The prism stands 50 m north of the station; what is left of it lies in the west.
struct SiteC : SIM::SiteC {
  SiteC() : SIM::SiteC("offsets", {"prism P1 1000 2050 51.6", "prism P2 1010 2050 51.6", "aim P1"}) {}
  ODM::DbTechnicalPointRefC Get(const wchar_t* id) const {
    return job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured);
  }
  StringC Note(const wchar_t* id, int index) const {
    StringC note;
    ODM::DbTechnicalPointGenResultAccessorC(Get(id)).GetPointAnnotation(index, note);
    return note;
  }
};

TEST(SideShift, AnOffsetServesOnePoint) {
  SiteC site;
  site.s.Start(15003);
  site.s.F(5);
  site.s.Menu(1);  // measure, point on the left
  site.s.F(1);     // the next one without offset
  site.s.F(5);
  site.s.Menu(3);  // distance, point behind
  site.s.Back();   // the offset goes
  site.s.F(1);
  site.s.Back();
  site.s.Finish();
  ASSERT_TRUE(site.Get(L"1").IsValid());
  EXPECT_NEAR(site.Get(L"1")->GetPosition().GetOrd2(), 999.955, 1e-4);
  EXPECT_NEAR(site.Get(L"1")->GetPosition().GetOrd1(), 2050, 1e-4);
  EXPECT_EQ(site.Note(L"1", 0), L"ALL-G");
  EXPECT_EQ(site.Note(L"1", 1), L"0.045");
  for (const wchar_t* id : {L"2", L"3"}) {
    EXPECT_NEAR(site.Get(id)->GetPosition().GetOrd2(), 1000, 1e-4);
    EXPECT_NEAR(site.Get(id)->GetPosition().GetOrd1(), 2050, 1e-4);
    EXPECT_TRUE(site.Note(id, 0).IsEmpty());
  }
}

TEST(SideShift, WhileTrackingTheOffsetStaysUntilItIsSwitchedOff) {
  SiteC site;
  site.s.Invoke([] {
    TPI::MeasConfigC config;
    config.Get();
    config.SetEDMMode(TPI::MeasDataC::EM_Tracking);
    config.Activate();
  });
  site.s.Start(15003);
  site.s.F(5);
  site.s.Menu(5);  // point on the right; it tracks
  site.s.Advance(1);
  site.s.F(1);
  site.s.ShF(1);
  site.s.F(1);  // confirmed settings change nothing here
  site.s.Advance(1);
  site.s.F(1);
  site.s.F(5);
  site.s.Menu(4);  // now on the left
  site.s.F(1);
  site.s.Back();  // the tracking ends
  site.s.Back();  // and the offset
  site.s.F(2);
  site.s.Advance(1);
  site.s.F(1);
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  for (const auto& [id, east] : {std::pair(L"1", 1000.045), {L"2", 1000.045}, {L"3", 999.955}, {L"4", 1000.0}}) {
    ASSERT_TRUE(site.Get(id).IsValid()) << StringC(id).ToUtf8();
    EXPECT_NEAR(site.Get(id)->GetPosition().GetOrd2(), east, 1e-4) << StringC(id).ToUtf8();
  }
}

// The code menu: F1 hands a code to the survey, and the height of the pole.
struct CodeMenuC : GUI::SingleControllerAppC {
  struct PageC : GUI::ControllerC {
    PageC() {
      AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
      SetFunctionKey(GUI::FK1, L"Code", this);
    }
    void OnF1Pressed() override {
      auto* survey = GUI::AppMgntC::Instance()->GetApp(15003)->GetActiveController();
      ODM::DbCodeDescriptorIteratorC codes;
      ODM::DbCodeDescriptorExtentC(*ABL::GetMeasJob()).Select(codes);
      auto& model = dynamic_cast<TBL::SurveyModelC&>(*survey->GetModel());
      if (codes.First()) model.SetCode(codes.GetCurrent());
      model.SetReflectorHeight(2);
      Close(GUI::EC_KEY_QUIT);
    }
  };
  CodeMenuC() { SetController(std::make_unique<PageC>()); }
};

TEST(SideShift, ACodeAskedForAfterThePointIsThatPointsCode) {
  const ABL::ApplicationCommandFactoryC<CodeMenuC, 15004> menu;
  SiteC site;
  site.s.Do("file codes.txt code CORNER kind=3");
  site.s.Do("fill codes.txt");
  site.s.Start(15003);
  site.s.ShF(1);
  site.s.Do("choose 1 \"Code from the code menu\"");
  site.s.F(1);
  site.s.F(1);
  site.s.F(1);  // point 1 is a corner
  site.sim("aim P2");
  site.s.F(1);
  site.s.Back();                               // point 2 is none
  for (const bool isCorner : {true, false}) {  // neither is the second one that is constructed
    site.s.F(5);
    site.s.Menu(6);
    site.s.F(1);
    isCorner ? site.s.F(1) : site.s.Back();
  }
  site.s.Do("type 421 \"1\"");
  site.s.ShF(1);
  site.s.Do("choose 2 \"Before the point is stored\"");
  site.s.F(1);
  site.s.F(1);
  site.s.F(1);  // the pole of point 5 is 2 m high
  site.s.Back();
  site.s.Finish();
  EXPECT_NEAR(site.Get(L"5")->GetPosition().GetOrd3(), 49.6, 1e-3);
  for (const auto& [id, codes] : {std::pair(L"1", 1u), {L"2", 0u}, {L"3", 1u}, {L"4", 0u}}) {
    ASSERT_TRUE(site.Get(id).IsValid()) << StringC(id).ToUtf8();
    EXPECT_EQ(site.Get(id)->GetCodeInstances().Count(), codes) << StringC(id).ToUtf8();
  }
}

TEST(SideShift, StoresAConstructedPoint) {
  SiteC site;
  site.s.Start(15003);
  site.s.F(1);
  site.sim("aim P2");
  site.s.F(1);
  site.s.F(5);
  site.s.Menu(6);  // from 1 to 2, which were measured last, and 1 m on
  site.s.F(1);
  site.s.F(5);
  site.s.Menu(7);
  site.s.F(5);  // the first point is measured now: point 4
  site.sim("aim P1");
  site.s.F(1);
  site.s.F(1);
  site.s.Do("type 230 \"20\"");
  site.s.F(5);
  site.s.Menu(6);
  site.s.F(1);
  site.s.Back();
  site.s.Start(15003);
  site.s.Do("see 230 \"21\"");
  site.s.Do("type 230 \"20\"");  // this one can be measured after all
  site.s.F(1);
  site.s.Do("answer 65 3");
  site.s.Back();
  site.s.Finish();
  ASSERT_TRUE(site.Get(L"3").IsValid());
  EXPECT_NEAR(site.Get(L"3")->GetPosition().GetOrd2(), 1011, 1e-3);
  EXPECT_EQ(site.Note(L"3", 0), L"PROLO");
  EXPECT_EQ(site.Note(L"3", 2), L"1");
  EXPECT_EQ(site.Note(L"3", 3), L"2");
  EXPECT_EQ(site.Note(L"4", 0), L"");
  ASSERT_TRUE(site.Get(L"5").IsValid());
  EXPECT_EQ(site.Note(L"5", 0), L"ORTHO");
  EXPECT_EQ(site.Note(L"5", 2), L"4");
  ASSERT_TRUE(site.Get(L"20").IsValid());
  EXPECT_NEAR(site.Get(L"20")->GetPosition().GetOrd2(), 1000, 1e-3);
  for (const int i : {0, 1, 2, 3}) EXPECT_EQ(site.Note(L"20", i), L"");
}
}
