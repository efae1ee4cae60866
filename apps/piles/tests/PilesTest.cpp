#include <fstream>

#include "asbuilt/PLS_Calculation.h"
#include "base/Xsl.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "brannlib/tests/SurveySite.h"
#include "check/PLS_CheckRecords.h"
#include "geometry/Mat.h"
#include "gui/Menu.h"
#include "job/Features.h"
#include "job/JobXml.h"
#include "job/Transaction.h"
#include "map/ScriptMap.h"
#include "model/PLS_DatabaseHelper.h"
#include "model/PLS_Import.h"

namespace {
using namespace PLS;
constexpr double DEGREE = std::numbers::pi / 180;

// ---- import

bool ReadLine(const std::string& line, int format, int angles, DesignPileC& pile) {
  return ImporterC::Read(IO::TextRecordC(line, {.minFields = format == ImporterC::FMT_Directions ? 6 : 7}), format,
                         angles, pile);
}

TEST(Import, OnePileWrittenInFourWaysIsTheSame) {
  for (const auto& [line, format, angles] : std::vector<std::tuple<const char*, int, int>>{
           {"P1,500,700,20,100,50,10", ImporterC::FMT_Directions, ImporterC::AF_Gon},
           {"P1;500,0;700,0;20,0;90;45,0;10", ImporterC::FMT_Directions, ImporterC::AF_Degrees},
           {"P1;500;700;20;90\xB0"
            "0'0\";45\xC2\xB0"
            "0'0\";10",
            ImporterC::FMT_Directions, ImporterC::AF_Sexagesimal},
           {"P1,500,700,20,507.0710678,700,27.0710678", ImporterC::FMT_TwoPoints, ImporterC::AF_Gon}}) {
    DesignPileC pile;
    ASSERT_TRUE(ReadLine(line, format, angles, pile)) << line;
    EXPECT_EQ(std::tie(pile.X, pile.Y, pile.Z), std::tuple(500, 700, 20)) << line;
    EXPECT_NEAR(pile.Direction, 90 * DEGREE, 1e-8) << line;
    EXPECT_NEAR(pile.ZenithAngle, 45 * DEGREE, 1e-8) << line;
    EXPECT_NEAR(pile.Length, 10, 1e-6) << line;
  }
}

TEST(Import, WhatIsNotWhollyUnderstoodIsNoPile) {
  for (const char* line : {"Name;E;N;H;Dir;Incl;Length", "P1,,100,200,10,0,0", "P1,500,700,20,100",
                           "P1,500,700,20,100,0,10,5", "P1,500,700,20,100g,0", "P1,500,700,20,100,5,-3",
                           "P1,500,700,20,100,250,10", "see drawing 12, sheet 3, pile 7, row 2, east, side"}) {
    DesignPileC pile;
    EXPECT_FALSE(ReadLine(line, ImporterC::FMT_Directions, ImporterC::AF_Gon, pile)) << line;
  }
}

// ---- design piles

DesignPileC MakePile(double x, double y, double z, double direction, double angle, double length) {
  DesignPileC pile;
  std::tie(pile.X, pile.Y, pile.Z, pile.Length) = std::tie(x, y, z, length);
  pile.Direction = direction * DEGREE;
  pile.ZenithAngle = angle * DEGREE;
  return pile;
}
void ExpectAt(const GMP::VertexC& point, double x, double y, double z, const std::string& what = {}) {
  EXPECT_NEAR(point.GetX(), x, 1e-4) << what;
  EXPECT_NEAR(point.GetY(), y, 1e-4) << what;
  EXPECT_NEAR(point.GetZ(), z, 1e-4) << what;
}

TEST(DesignPile, TheAxisRunsUpFromTheBottom) {
  const DesignPileC pile = MakePile(500, 700, 20, 90, 45, 10);
  ExpectAt(*pile.GetPileLine().GetToPoint(), 507.0711, 700, 27.0711);
  GMP::Point3DC axis;
  ASSERT_TRUE(pile.GetAxisPointAt(30, axis));  // above its top
  ExpectAt(axis, 510, 700, 30);
  EXPECT_NEAR(pile.GetDistanceToAxis({505, 702, 24}), std::hypot(1, 2), 1e-9);
  EXPECT_FALSE(MakePile(500, 700, 20, 90, 90, 10).GetAxisPointAt(25, axis));
  EXPECT_NEAR(MakePile(500, 700, 20, 90, 90, 10).GetDistanceToAxis({512, 700, 25}), 2, 1e-9);
}

// ---- sections

// A frame that leans by 20 degrees towards 30 degrees, and a level one.
struct FrameS {
  double lean;
  GMP::Point3DC operator()(double x, double y) const {
    const double direction = 30 * DEGREE, along = y * std::cos(lean);
    return {100 + x * std::cos(direction) + along * std::sin(direction),
            200 - x * std::sin(direction) + along * std::cos(direction), 50 - y * std::sin(lean)};
  }
};
PileC MakeSection(PileMethodT method, const std::vector<GMP::Point3DC>& points) {
  PileC pile;
  pile.SetMethod(method);
  pile.SetLengths(0.6, 0.4);
  for (const GMP::Point3DC& point : points) pile.GetPoints().push_back({point});
  return pile;
}

TEST(Section, ARoundPileHasItsCentreAndRadiusOnASlopeToo) {
  for (const double lean : {0., 20 * DEGREE}) {
    const FrameS at{lean};
    std::vector<GMP::Point3DC> points;
    for (const double angle : {10., 80., 170., 200., 300.})
      points.push_back(at(0.3 * std::cos(angle * DEGREE), 0.3 * std::sin(angle * DEGREE)));
    PileC pile = MakeSection(PM_Circular, points);
    ASSERT_EQ(pile.Calculate(), PileC::PCR_Ok);
    ExpectAt(pile.GetCentrePt(), 100, 200, 50);
    EXPECT_NEAR(pile.GetRadius(), 0.3, 1e-9);
    EXPECT_NEAR(pile.GetTilt(lean, 30 * DEGREE), 0, 1e-6);
    for (const GMP::Point3DC& corner : pile.GetContour())
      EXPECT_NEAR(std::hypot(corner.GetX() - 100, corner.GetY() - 200, corner.GetZ() - 50), 0.3, 1e-9);
  }
  PileC row = MakeSection(PM_Circular, {{0, 0, 1}, {1, 0, 1}, {2, 0, 1}, {3, 0, 1}});
  EXPECT_NE(row.Calculate(), PileC::PCR_Ok);
  EXPECT_FALSE(row.GetCentrePt().HasPlan());
}

TEST(Section, CornersAndFacesInAnyOrderGiveTheSameCentre) {
  for (const double lean : {0., 20 * DEGREE}) {
    const FrameS at{lean};
    const GMP::Point3DC a = at(-0.3, -0.2), b = at(0.3, -0.2), c = at(0.3, 0.2);
    for (const auto& order : std::vector<std::vector<GMP::Point3DC>>{{a, b, c}, {c, a, b}, {b, c, a}, {c, b, a}}) {
      PileC pile = MakeSection(PM_Rectangular, order);
      ASSERT_EQ(pile.Calculate(), PileC::PCR_Ok);
      ExpectAt(pile.GetCentrePt(), 100, 200, 50, "corners");
      const GMP::Point3DC fourth = at(-0.3, 0.2);
      EXPECT_TRUE(std::any_of(pile.GetContour().begin(), pile.GetContour().end(), [&](const GMP::Point3DC& corner) {
        return MAT::GetPlanDistance(corner, fourth) < 1e-9;
      }));
    }
    // Side A is 0.6 m long and lies below, side B 0.4 m on the right.
    const GMP::Point3DC a1 = at(-0.1, -0.2), a2 = at(0.2, -0.2), b1 = at(0.3, -0.1), b2 = at(0.3, 0.15);
    for (const auto& order :
         std::vector<std::vector<GMP::Point3DC>>{{a1, a2, b1, b2}, {a2, a1, b1, b2}, {a2, a1, b2, b1}}) {
      PileC pile = MakeSection(PM_NoCorners, order);
      ASSERT_EQ(pile.Calculate(), PileC::PCR_Ok);
      ExpectAt(pile.GetCentrePt(), 100, 200, 50, "faces");
    }
    for (const bool turned : {false, true}) {
      PileC pile = MakeSection(
          PM_Square, turned ? std::vector{at(0.2, 0.2), at(-0.2, -0.2)} : std::vector{at(-0.2, -0.2), at(0.2, 0.2)});
      ASSERT_EQ(pile.Calculate(), PileC::PCR_Ok);
      ExpectAt(pile.GetCentrePt(), 100, 200, 50, "diagonal");
    }
  }
  PileC parallel = MakeSection(PM_NoCorners, {{0, 0, 1}, {1, 0, 1}, {0, 1, 1}, {1, 1, 1}});
  EXPECT_EQ(parallel.Calculate(), PileC::PCR_ConstructionFailed);
}

// ---- against the design

// A pile of 0.5 m, upright in the design, that leans 0.1 m to the east over 5 m.
CheckC MeasureLeaning() {
  CheckC check;
  check.Begin(PM_Circular);
  for (PileC* end : {&check.Base, &check.Top}) {
    const double east = end == &check.Top ? 1030.1 : 1030, height = end == &check.Top ? 55 : 50;
    for (const auto& [x, y] : {std::pair(0.25, 0.), {0., 0.25}, {-0.25, 0.}, {0., -0.25}})
      end->GetPoints().push_back({{east + x, 2040 + y, height}});
    EXPECT_EQ(end->Calculate(), PileC::PCR_Ok);
  }
  check.BasePoint.Position = {1030.25, 2040, 50};  // below the first point of the top
  return check;
}

TEST(Check, TheAxisRunsThroughTheCentresHoweverTheBottomWasMeasured) {
  const DesignPileC design = MakePile(1030, 2040, 45, 0, 0, 10);
  for (const bool onePoint : {false, true}) {
    CheckC check = MeasureLeaning();
    ASSERT_TRUE(CalculatePileResults(design, {.MeasureOnePointBottomPos = onePoint}, check));
    ExpectAt(check.Results.Base, 1030, 2040, 50);
    EXPECT_NEAR(check.Results.Length, std::hypot(0.1, 5), 1e-9);
    EXPECT_NEAR(check.Results.Direction, 90 * DEGREE, 1e-9);
    EXPECT_NEAR(check.Results.InclinationDifference, std::atan(0.1 / 5), 1e-9);
    EXPECT_TRUE(std::isnan(check.Results.DirectionDifference)) << "an upright design pile has none";
    EXPECT_NEAR(check.Results.TopSection.TransverseDisplacement, 0.1, 1e-9);
  }
}

TEST(Check, APileMayLeanBackwards) {
  CheckC check = MeasureLeaning();
  const double lean = std::atan(0.1 / 5) / DEGREE;
  for (const auto& [direction, angle] : {std::pair(90., lean), {270., -lean}}) {
    ASSERT_TRUE(CalculatePileResults(MakePile(1030, 2040, 50, direction, angle, 10), {}, check));
    EXPECT_NEAR(check.Results.InclinationDifference, 0, 1e-9);
    EXPECT_NEAR(check.Results.DirectionDifference, 0, 1e-9);
  }
}

TEST(Check, LimitsCountOnlyForWhatIsCompared) {
  const DesignPileC design = MakePile(1030, 2040, 45, 0, 0, 10);
  CheckC check = MeasureLeaning();
  ASSERT_TRUE(CalculatePileResults(design, {}, check));
  using SettingsT = PilesConfigModelC::CheckT;
  const auto count = [&](const SettingsT& settings) { return FindExceeded(design, check.Results, settings).size(); };
  EXPECT_EQ(count({.CheckQuality = false, .PositionLimit = 0.01}), 0u);
  EXPECT_EQ(count({.CheckQuality = true, .PositionLimit = 0.09}), 1u);
  EXPECT_EQ(count({.CheckQuality = true, .PositionLimit = 0.11}), 0u);
  EXPECT_EQ(count({.CheckQuality = true, .DiffToCheck = PilesConfigModelC::DTC_Direction}), 1u) << "inclination alone";
  check.Results = {};
  EXPECT_EQ(count({.CheckQuality = true, .PositionLimit = 100}), 1u) << "what is not known is not within";
}

// ---- in the job

class PilesInJob : public SurveySite {
 protected:
  DesignPileC Store(const wchar_t* name, DesignPileC pile) {
    pile.Name = name;
    s.Invoke([&] {
      ABL::WriteToJob(job, [&] {
        DatabaseHelperC::StoreDesignPile(pile, DatabaseHelperC::CreateApplication(*job, L"PilesEdit"), *job);
        return true;
      });
    });
    return pile;
  }
  const Ptr<ModelC> model{new ModelC(MakePtr<PilesConfigModelC>())};
};

TEST_F(PilesInJob, TheNearestPileIsTheOneWhoseAxisPassesThePrism) {
  Store(L"LONG", MakePile(1000, 2000, 20, 90, 20, 40));
  Store(L"SHORT", MakePile(1008, 2000, 45, 90, 20, 10));
  Store(L"NONE", MakePile(1010.5, 2000, GMP::NaN(), 0, 0, 10));
  ASSERT_TRUE(model->ReadDesignPiles());
  ASSERT_EQ(model->GetDesignPiles().GetAll().size(), 3u);
  const double head = 1000 + 30 * std::tan(20 * DEGREE);  // of the long one, 50 m high
  DesignPileC nearest;
  ASSERT_TRUE(model->FindNearestDesignPile({head, 2000.2, 50}, false, nearest));
  EXPECT_EQ(nearest.Name, L"LONG");
  model->OnPileStaked(nearest.PointId);
  ASSERT_TRUE(model->FindNearestDesignPile({head, 2000.2, 50}, true, nearest));
  EXPECT_EQ(nearest.Name, L"SHORT");
}

TEST_F(PilesInJob, AFileIsImportedAsFarAsItIsText) {
  const std::filesystem::path folder = s.Host().Root() / "Local/Data";
  std::filesystem::create_directories(folder);
  // The power failed while it was written.
  std::ofstream(folder / "piles.csv") << "P1,1000,2000,50,0,0\n" << std::string(3 << 20, '\0');
  s.Start(15054);
  s.Menu(1);
  s.Menu(5);
  s.F(1);
  EXPECT_EQ(s.Messages().back().text, L"The file cannot be read.");
  s.Answer(GUI::MessageDialogC::MBR_Ok);
  EXPECT_NE(s.Messages().back().text.Find(L"imported: 1\n"), -1) << s.Dump();
  s.Answer(GUI::MessageDialogC::MBR_No);
  s.Back();
  s.Back();
  s.Finish();
}

int CountArrows(GUI::ScriptC& s, GSV::GeospatialViewTypeT view) {
  return int(std::ranges::count(GSV::ScriptMapC(s).Items(view), GSV::SceneItemS::Arrow, &GSV::SceneItemS::kind));
}

TEST_F(PilesInJob, APileWithoutAPlaceShowsItsDirectionWhereItsBottomIsMeasured) {
  s.Start(15054);
  for (const char* line : {"menu 3", "shf1", "tick \"The design position is unknown\"", "f1", "f1",
                           "type \"Pile name\" \"Q1\"", "f1", "tab 2"})
    s.Do(line);
  for (const auto& [place, arrows] :
       {std::pair("1030.25 2040 50", 0), {"1030 2040.25 50", 0}, {"1029.75 2040 50", 1}}) {
    sim(std::string("prism P1 ") + place);
    sim("aim P1");
    s.F(1);
    EXPECT_EQ(CountArrows(s, GSV::GSV_Plan), arrows) << place;
  }
  s.Back();
  EXPECT_EQ(CountArrows(s, GSV::GSV_Plan), 0) << "two points have no centre";
  s.Quit();
  s.Answer(GUI::MessageDialogC::MBR_Yes);
  s.Finish();
}

TEST_F(PilesInJob, TheMapFollowsEachPileThatIsDeletedInFront) {
  Store(L"P1", MakePile(1030, 2040, 45, 90, 0, 10));
  Store(L"P2", MakePile(1040, 2040, 45, 90, 0, 10));
  s.Start(15054);
  for (const char* line : {"menu 2", "choose \"Pile\" \"P1\"", "tab 2"}) s.Do(line);
  EXPECT_EQ(CountArrows(s, GSV::GSV_Plan), 2);
  for (const char* line : {"command 600", "row \"P2\"", "f4", "answer 67 4", "back"}) s.Do(line);
  EXPECT_EQ(CountArrows(s, GSV::GSV_Plan), 1);
  s.Quit();
  s.Finish();
}

// The rig still stands there: what is wrong shows while the section is measured.
TEST_F(PilesInJob, TheMapOfTheSurveyShowsHowFarTheSectionIsOff) {
  Store(L"P1", MakePile(1030, 2040, 45, 0, 0, 10));
  s.Start(15054);
  for (const char* line : {"menu 3", "f1", "choose \"Pile\" \"P1\"", "f1"}) s.Do(line);
  for (const char* place : {"1030.35 2040 50", "1030.1 2040.25 50", "1029.85 2040 50"}) {
    sim("prism P1 " + std::string(place));
    sim("aim P1");
    s.F(1);
  }
  s.Do("tab 2");
  EXPECT_EQ(CountArrows(s, GSV::GSV_Plan), 1) << "the axis covers what was measured";
  s.Do("map view 2");
  EXPECT_EQ(CountArrows(s, GSV::GSV_Orbital), 2);
  s.Do("map view 1");
  const auto& shown = GSV::ScriptMapC(s).Map().GetNavigationViewManager()->GetStakeCalculator()->GetResults();
  EXPECT_NEAR(shown.GetDeltaCross(), -0.1, 0.001);
  EXPECT_NEAR(shown.GetDeltaLength(), 0, 0.001);
  EXPECT_NEAR(shown.GetGoLeftRight(), -0.1, 0.001);
  s.Quit();
  s.Answer(GUI::MessageDialogC::MBR_Yes);
  s.Finish();
}

TEST_F(PilesInJob, TheNoiseOfAHandHeldPrismIsNotAskew) {
  s.Start(15054);
  for (const char* line : {"menu 3", "shf1", "tick \"The design position is unknown\"", "f1",
                           "choose \"Kind of pile\" \"Corners out of reach\"", "f1", "type \"Pile name\" \"Q1\"", "f1"})
    s.Do(line);
  for (const char* place :
       {"1029.9 2039.85 49.99", "1030.1 2039.85 50.01", "1030.15 2039.9 50.01", "1030.15 2040.1 49.99"}) {
    sim("prism P1 " + std::string(place));
    sim("aim P1");
    s.F(1);
  }
  EXPECT_EQ(s.Infos().back(), L"Point 4 stored.");
  s.Quit();
  s.Answer(GUI::MessageDialogC::MBR_Yes);
  s.Finish();
}

// A mark has no height of its own: the axis says where it stands, and an upright one nothing at all.
TEST_F(PilesInJob, MarksAreCheckedByTheirPositionAlone) {
  s.Start(15054);
  for (const char* line : {"menu 2", "shf1", "tab 2", "see \"Check\" \"Position\""}) s.Do(line);
  EXPECT_THROW(s.Do("choose \"Check\" \"Height\""), GUI::ScriptErrorC);
  s.Quit();
  s.Finish();
}

TEST_F(PilesInJob, APegNamesTheMarkAsItWasMeasuredLast) {
  Store(L"P1", MakePile(1030, 2040, 46, 90, 0, 10));
  s.Start(15054);
  for (const char* line : {"menu 2", "f1", "answer 0 5", "command 10000", "type \"Point id\" \"1\"", "f1",
                           "answer 65 3", "back", "shf5", "type \"Id of the stored point\" \"PEG\"", "command 600",
                           "row \"P1\"", "f3", "type \"Height\" \"46.1\"", "f1", "back", "f1", "answer 5019 1"})
    s.Do(line);
  EXPECT_EQ(Stored().back()->GetPointId(), L"PEG") << "also of a pile that was corrected";
  ODM::DbVariantC mark;
  const auto peg = ABLEx::FindPointRecord(Stored().back(), "PilesStakePegRes");
  ASSERT_TRUE(peg.IsValid());
  ODM::DbGenericResultAccessorC(&*peg).ReadValue("PileStakeRef", mark);
  EXPECT_EQ(mark.GetTechPointRef(), job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured));
  s.Quit();
  s.Finish();
}

TEST_F(PilesInJob, TheCurrentPileFollowsWhatHappensToIt) {
  DesignPileC pile = Store(L"P1", MakePile(1000, 2000, 20, 90, 20, 40));
  ASSERT_TRUE(model->ReadDesignPiles());
  model->SetDesignPile(pile);
  pile.Length = 12;
  s.Invoke([&] {
    ABL::WriteToJob(job, [&] { return DatabaseHelperC::StoreDesignRecord(model->GetDesignPoint(), pile, {}), true; });
  });
  model->OnPileChanged(ME_PileChanged, pile.PointId);
  EXPECT_EQ(model->GetDesignPile().Length, 12);
  s.Invoke([&] { ABL::WriteToJob(job, [&] { return model->GetDesignPoint().Delete(), true; }); });
  model->OnPileChanged(ME_PileDeleted, model->GetDesignPile().PointId);
  EXPECT_FALSE(model->GetDesignPile().IsValid());
  EXPECT_TRUE(model->GetDesignPiles().GetAll().empty());
}

TEST_F(PilesInJob, ACheckIsStoredWithItsOutlineOrNotAtAll) {
  const DesignPileC design = MakePile(1030, 2040, 45, 0, 0, 10);
  CheckC check = MeasureLeaning();
  ASSERT_TRUE(CalculatePileResults(design, {}, check));
  const auto store = [&](bool fails) {
    s.Invoke([&] {
      ABL::WriteToJob(job, [&] {
        CheckRecordsC::Store(*job, L"Res0001", check, design, {}, {});
        return !fails;
      });
    });
  };
  store(true);
  EXPECT_FALSE(CheckRecordsC::IsTaken(*job, L"Res0001"));
  EXPECT_TRUE(Stored(SDI::PositionC::CC_Adjusted).empty());
  store(false);
  EXPECT_TRUE(CheckRecordsC::IsTaken(*job, L"Res0001"));
  SurveySite::ExpectAt(job->FindTechnicalPoint(L"Res0001T", SDI::PositionC::CCF_All)->GetPosition(), 1030.1, 2040, 55);
  const auto outline = job->FindFeature(L"Res0001B", 48);
  ASSERT_TRUE(outline.IsValid());
  const Ptr<GMP::GeometryBaseC> shape = outline->GetGeometry();
  EXPECT_NEAR(dynamic_cast<GMP::CurveC&>(*shape).GetLength(), std::numbers::pi * 0.5, 0.01);
  ODM::DbGenericResultAccessorC fields;
  ASSERT_TRUE(fields.AttachResults(job->FindApplication(L"PilesCheckRes", 15054), false));
  EXPECT_NEAR(fields.GetNumber("TopDiameter"), 0.5, 1e-6);
  EXPECT_NEAR(fields.GetNumber("TopActTrvDif"), 0.1, 1e-6);

  // The report of the sample data. A peg with 200 mm left to go stands too near. A check whose centre was deleted is
  // left out.
  s.Invoke([&] {
    ABL::WriteToJob(job, [&] {
      const auto peg = DatabaseHelperC::CreateRecord(*job, "PilesStakePegRes",
                                                     DatabaseHelperC::CreateApplication(*job, L"PilesStakeRes"),
                                                     job->FindTechnicalPoint(L"Res0001T", SDI::PositionC::CCF_All));
      ODM::DbGenericResultAccessorC(&*peg).SetNumber("ActLonDif", 0.2, ODM::DbVariantC::U_Length);
      fields.AttachResults(DatabaseHelperC::CreateApplication(*job, L"PilesCheckRes"));
      fields.SetText("PileResultId", L"Wrong");
      return true;
    });
  });
  StringC error;
  const std::filesystem::path xml = s.Host().Root() / "job.xml", report = s.Host().Root() / "report.txt";
  constexpr int written = 8001;
  ASSERT_EQ(QVB::WriteJobXml({.database = job, .file = xml}), written);
  const auto document = XML::DomC::Load(StringC::FromPath(xml), error);
  const auto style = XML::DomC::Load(GUI::GetAppResourceUrl(15054, L"Sample/Styles/Piles.xsl"), error);
  ASSERT_TRUE(document && style && document->Transform(*style, StringC::FromPath(report), error)) << error.ToUtf8();
  std::ifstream file(report);
  const std::string text(std::istreambuf_iterator<char>(file), {});
  EXPECT_NE(text.find("Res0001;;1030.100;2040.000;55.000;0.500;0.000;0.100;90.00;;1.15;1.15;"), std::string::npos)
      << text;
  EXPECT_NE(text.find("Res0001T;;-0.200;"), std::string::npos) << text;
  EXPECT_EQ(text.find("Wrong"), std::string::npos) << text;
}

TEST(Records, IdsLeaveRoomForTheLetterOfTheCentre) {
  using ConfigT = PilesConfigModelC;
  EXPECT_EQ(CheckRecordsC::BuildResultsId(L"12", L"P-100-A", ConfigT::SRM_DesignPrefix), L"P-100-A12");
  EXPECT_EQ(CheckRecordsC::BuildResultsId(L"12", L"P-100-A", ConfigT::SRM_DesignSuffix), L"12P-100-A");
  EXPECT_EQ(CheckRecordsC::BuildResultsId(L"Res0001", L"ABCDEFGHIJKLMNOP", ConfigT::SRM_DesignSuffix),
            L"Res0001ABCDEFGH");
}
}
