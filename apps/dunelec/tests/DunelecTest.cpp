#include <gtest/gtest.h>

#include "DUX_Converter.h"
#include "app/AblTest.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "app/Points.h"
#include "base/Cpi.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "gui/Script.h"
#include "job/Codes.h"
#include "job/JobText.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "job/Values.h"
#include "screens/MainMenu.h"

namespace {
// The corners of 40 m by 30 m; the first one gets a code.
constexpr char SITE[] = R"(
code PLOT kind=3
  attribute CodeType default="Area"
  attribute Owner default="city"
code KERB kind=3
  attribute CodeType default="Line"
code TREE kind=3
point 2
  position class=35 north=30 east=0 height=50
point 3
  position class=35 north=30 east=40 height=50
point 4
  position class=35 north=0 east=40
point 1
  position class=35 north=0 east=0 height=50
)";

struct SiteC {
  BSS::TestHostC host;
  Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::OpenInMemory(L"site");
  Ptr<DUX::ModelC> model = new DUX::ModelC;

  explicit SiteC(const std::string& code = "", const std::string& more = "") {
    QTN::AssertLogC::Clear();
    std::istringstream in(SITE + ("  code " + code + "\n") + more);
    ODM::FillJob(*job, in);
  }
  std::string Convert() {  // the lines and areas afterwards
    EXPECT_EQ(DUX::ConverterC(*model).ConvertFeatures(*job), DUX::RC_Ok);
    return Dump(ODM::DJ_Lines);
  }
  std::string Dump(unsigned what) {
    std::ostringstream out;
    ODM::DumpJob(*job, out, what);
    return out.str();
  }
  GMP::Point3DC At(const wchar_t* id) {
    GMP::Point3DC vertex;
    ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(job->FindTechnicalPoint(id, 255), vertex, false);
    return vertex;
  }
  void AddFeature(std::initializer_list<Ptr<GMP::SegmentC>> segments) {
    Ptr<GMP::Polyline3DC> shape = new GMP::Polyline3DC;
    for (const auto& segment : segments) shape->AddSegment(*segment);
    ODM::DbTransactionC transaction(job.Get());
    transaction.Begin();
    const auto feature = job->Create<ODM::DbFeatureC>();
    feature->SetName(L"F");
    feature->SetFeatureKind(ODM::DbFeatureC::FK_Line3D);
    feature->SetGeometry(shape);
    transaction.Commit();
  }
  double GetArea() {  // 0 for a line
    const auto shape = PtrCast<GMP::Area2DC>(job->FindFeature(L"F", 240)->GetGeometry());
    return shape ? shape->GetArea() : 0;
  }
};

TEST(Dunelec, TheCodeDecidesWhatALineBecomes) {
  const std::string plot = "  code PLOT Owner=\"city\"\n", kerb = "  code KERB\n", tree = "  code TREE\n";
  const struct {
    const char *code, *before;
    std::string after;
    double area = 0;
  } cases[] = {
      {"PLOT", "line F points=1,2,3,4", "area F points=1,2,3,4\n" + plot, 1200},
      {"PLOT", "line F points=1,2,3,4,1", "area F points=1,2,3,4\n" + plot, 1200},
      {"PLOT", "area F points=1,2,3,4", "area F points=1,2,3,4\n" + plot, 1200},  // all its sides are measured ones
      {"PLOT", "line F points=1,2", "line F points=1,2\n" + plot},
      {"KERB", "line F points=1,2,3,4,1", "line F points=1,2,3,4\n" + kerb},
      {"KERB", "area F points=1,2,3,4", "line F points=1,2,3,4\n" + kerb},
      {"KERB", "line F points=1,2,3", "line F points=1,2,3\n" + kerb},
      {"TREE", "line F points=1,2,3,1", "area F points=1,2,3\n" + tree, 600},
      {"TREE", "line F points=1,2,3", "line F points=1,2,3\n" + tree},
      {"TREE", "line F points=2,3,1", "line F points=2,3,1\n"},  // the last point does not name a line
  };
  for (const auto& c : cases) {
    SiteC site(c.code, c.before);
    EXPECT_EQ(site.Convert(), c.after) << c.code << ", " << c.before;
    EXPECT_NEAR(site.GetArea(), c.area, 1e-9) << c.code << ", " << c.before;
  }
}

Ptr<GMP::SegmentC> Arc(const GMP::Point3DC& from, const GMP::Point3DC& middle, const GMP::Point3DC& to,
                       double radius = 0) {
  Ptr<GMP::CircularArcC> arc = new GMP::CircularArcC;
  EXPECT_GE(
      radius > 0 ? arc->Create(from, middle, to, radius, GMP::CircularArcC::AD_Fitted) : arc->Create(from, middle, to),
      0);
  return arc;
}

TEST(Dunelec, ArcsStayUnlessManyPointsMadeThem) {
  for (const bool isArea : {true, false}) {
    SiteC round(isArea ? "TREE" : "KERB");
    const auto at = [&](const wchar_t* id) { return round.At(id); };
    round.AddFeature({Arc(at(L"1"), at(L"2"), at(L"3")), Arc(at(L"3"), at(L"4"), at(L"1"))});
    EXPECT_EQ(round.Convert(),
              isArea ? "area F points=1,3,1\n  code TREE\n" : "line F kind=5 points=1,3,1\n  code KERB\n");
    EXPECT_NEAR(round.GetArea(), isArea ? std::acos(-1) * 25 * 25 : 0, 1e-6);
  }

  SiteC curb("KERB");
  curb.AddFeature({Arc(curb.At(L"1"), curb.At(L"2"), curb.At(L"4"), 25), new GMP::LineC(curb.At(L"4"), curb.At(L"3"))});
  ODM::DbTransactionC transaction(curb.job.Get());
  transaction.Begin();
  curb.job->FindTechnicalPoint(L"1", 255)->SetArcPoints({curb.job->FindTechnicalPoint(L"2", 255).GetUniqueId()});
  transaction.Commit();
  EXPECT_EQ(curb.Convert(), "line F kind=5 points=1,2,4,3\n  code KERB\n");
}

TEST(Dunelec, CodesMoveFromPointsToLines) {
  SiteC site("PLOT\n  code PLOT Owner=\"Smith\"", R"(
point 5
  position class=15 north=0 east=80
  code TREE
point 6
  position class=35 north=9 east=80
  code TREE
line A points=1,2,5
line B points=6,5
  code KERB
)");
  ODM::DbTransactionC transaction(site.job.Get());
  transaction.Begin();
  const auto known = site.job->Create<ODM::DbCodeDescriptorC>();
  known->SetName(L"PLOT");
  known->SetCodeKind(4);
  transaction.Commit();

  EXPECT_EQ(site.Convert(),
            "area A points=1,2,5\n  code PLOT Owner=\"Smith\"\nline B points=6,5\n  code KERB CodeType=\"Line\"\n");
  EXPECT_EQ(site.model->m_oDataInfo.m_nFeaturesCoded, 1u);
  EXPECT_EQ(site.model->m_oDataInfo.m_nPointCodesRemoved, 1u);
  const std::string points = site.Dump(ODM::DJ_Points), codes = site.Dump(ODM::DJ_Codes);
  EXPECT_EQ(points.find("PLOT"), points.npos);
  EXPECT_NE(points.find("east=80\n  code TREE\npoint 6"), points.npos) << "a control point keeps its code";
  EXPECT_NE(points.find("north=9 east=80\n  code TREE"), points.npos) << "so do the points of a line that had one";
  EXPECT_NE(codes.find("code PLOT kind=4\n  attribute Owner default=\"city\"\ncode TREE"), codes.npos) << codes;
}

// A row of trees begins at the corner of a plot. All points were there before.
TEST(Dunelec, LinesThatShareACornerKeepTheirCodes) {
  const std::pair<const char*, const char*> cases[] = {{"PLOT\n  code TREE", "city"},
                                                       {"TREE\n  code PLOT", "city"},
                                                       {"TREE", "city"},
                                                       {"PLOT Owner=\"church\"", "church"},
                                                       {"PLOT Owner=\"church\"\n  code TREE", "church"}};
  for (const auto& [corner, owner] : cases) {
    SiteC site(corner, R"(
point 5
  position class=35 north=9 east=0
  code PLOT
point 6
  position class=35 north=9 east=9
  code PLOT
point 7
  position class=35 north=0 east=80
  code TREE
line A points=1,5,6
line B points=1,7
)");
    EXPECT_EQ(site.Convert(),
              "area A points=1,5,6\n  code PLOT Owner=\"" + std::string(owner) + "\"\nline B points=1,7\n  code TREE\n")
        << corner;
    EXPECT_EQ(site.Dump(ODM::DJ_Points).find("code"), std::string::npos) << corner;
  }
}

// All were drawn after their points were measured. The first and its neighbours begin at shared corners; those of the
// first have its values, each or only where it begins.
TEST(Dunelec, PlotsDrawnThroughCodedPointsKeepTheirOwnValues) {
  for (const char* next : {"PLOT Owner=\"church\"", "PLOT"}) {
    SiteC site("PLOT Owner=\"church\"", "point 5\n  position class=35 north=9 east=0\n  code " + std::string(next) + R"(
point 7
  position class=35 north=0 east=80
  code PLOT Owner="Smith"
point 8
  position class=35 north=9 east=80
  code PLOT Owner="Jones"
line A points=1,5,2
line B points=1,7,3
line C points=5,8,4
)");
    EXPECT_EQ(site.Convert(),
              "area A points=1,5,2\n  code PLOT Owner=\"church\"\narea B points=1,7,3\n  code PLOT Owner=\"Smith\"\n"
              "area C points=5,8,4\n  code PLOT Owner=\"Jones\"\n")
        << next;
  }
}

// One line is measured after the other, each of its corners with its code, also those that others have already.
TEST(Dunelec, NeighboursKeepTheirOwnValues) {
  struct LineS {
    std::string name, corners;
    const wchar_t *code, *owner, *nextOwner;
    std::string before = {};  // corners that were measured before the line was begun, and keep their codes
  };
  const struct {
    std::vector<LineS> lines;
    std::string after;
  } cases[] = {
      {{{"A", "1,2,3,4", L"PLOT", L"Smith", L"Smith"},
        {"B", "5,6,3,4", L"PLOT", L"Jones", L"Jones"},
        {"C", "7,5,6", L"PLOT", L"Brown", L"Brown"}},
       "area A points=1,2,3,4\n  code PLOT Owner=\"Smith\"\narea B points=5,6,3,4\n  code PLOT Owner=\"Jones\"\n"
       "area C points=7,5,6\n  code PLOT Owner=\"Brown\"\n"},
      // The next corners have the default values. That of A is lost with its first corner, but it doesn't get B's.
      {{{"A", "1,2,3", L"PLOT", L"Smith", L"city"},
        {"B", "1,5,6", L"PLOT", L"Jones", L"city"},
        {"K", "2,5,7", L"KERB", nullptr, nullptr}},
       "area A points=1,2,3\n  code PLOT Owner=\"city\"\narea B points=1,5,6\n  code PLOT Owner=\"Jones\"\n"
       "line K points=2,5,7\n  code KERB\n"},
      {{{"A", "2,3", L"PLOT", L"", L"", "1,"}, {"B", "5,6", L"PLOT", L"Jones", L"", "1,"}},
       "area A points=1,2,3\n  code PLOT Owner=\"city\"\narea B points=1,5,6\n  code PLOT Owner=\"Jones\"\n"},
  };
  for (const auto& c : cases) {
    SiteC site("PLOT", R"(
point 5
  position class=35 north=0 east=80
point 6
  position class=35 north=30 east=80
point 7
  position class=35 north=0 east=120
)");
    for (const LineS& line : c.lines) {
      std::istringstream begun("line " + line.name + " points=" + line.before + line.corners), corners(line.corners);
      ODM::FillJob(*site.job, begun);
      ODM::DbCodeDescriptorRefC code;
      for (const auto& known : ODM::DbCodeDescriptorExtentC(*site.job).Select())
        if (known->GetName() == line.code) code = known;
      std::vector<QVB::AttributeT> values;
      if (line.owner) values = {{L"CodeType", StringC(L"Area")}, {L"Owner", StringC(line.owner)}};
      for (std::string corner; std::getline(corners, corner, ',');) {
        ABL::CodeHelperC::SetCode(site.job->FindTechnicalPoint(StringC(corner.c_str()), 255), code, values);
        if (line.owner) values.back().value = StringC(line.nextOwner);
      }
    }
    EXPECT_EQ(site.Convert(), c.after);
  }
}

// A house without a code stands on the kerb, and a fence leaves from its end. Another kerb leaves from its beginning.
TEST(Dunelec, ACodeNamesKerbsAndNoHouse) {
  SiteC site("KERB",
             "point 5\n  position class=35 north=9 east=0\n  code KERB\n"
             "line K points=5,1\narea H points=1,4,3\nline L points=5,3\nline F points=1,4\n");
  EXPECT_EQ(site.Convert(),
            "area H points=1,4,3\nline F points=1,4\nline K points=5,1\n  code KERB\nline L points=5,3\n  code KERB\n");
}

TEST(Dunelec, CancelLeavesTheJobAsItWas) {
  SiteC site("KERB", "line A points=1,2,3\nline B points=1,4\n");
  const std::string before = site.Dump(ODM::DJ_All);
  struct : GUIEx::ProgressI {
    float percent = 0;
    void UpdateProgress(float now) override { percent = now; }
    bool IsAborted() override { return percent == 100; }
  } progress;
  EXPECT_EQ(DUX::ConverterC(*site.model, &progress).ConvertFeatures(*site.job), DUX::RC_Cancelled);
  EXPECT_EQ(site.Dump(ODM::DJ_All), before);
}

TEST(Dunelec, AFailedRunIsToldAndLeavesNoJobBehind) {
  GUI::ScriptC s;
  std::istringstream in(std::string(SITE) + "  code PLOT\nline F points=1,2,3\n");
  ODM::FillJob(*ABL::AblTestC::NewJob("site"), in);
  const std::filesystem::path jobs = s.Host().Root() / "Local" / "Jobs";
  const auto countJobs = [&] { return std::distance(std::filesystem::directory_iterator(jobs), {}); };
  s.Invoke([] { ABL::MainMenuC::Open(); });
  s.Menu(15047);

  s.CancelAt(50);
  s.F(1);
  s.Do("expect info M_DUX_CONVERSION_CANCEL");
  s.Host().SetFreeSpace(CPI::deviceLocalMemory, 1000);
  s.F(1);
  s.Answer(ODMEx::DbJob::CJ_NoSpace, 2);
  s.Host().SetFreeSpace(CPI::deviceLocalMemory, 1 << 30);
  s.Do("type 2 \"\"");
  s.F(1);
  s.Answer(66, 2);
  s.Do("type 2 \"copy\"");

  std::set<int> told;
  for (int writes = 0; !told.contains(DUX::RC_Ok); ++writes) {  // at each place once
    ODM::FailNext(ODM::DbErrorC::EC_DiskFull, writes);
    s.F(1);
    ODM::FailNext(0, 0);
    ASSERT_TRUE(GUI::Screen().message) << writes;
    told.insert(GUI::Screen().message->number);
    EXPECT_EQ(countJobs(), told.contains(DUX::RC_Ok) ? 2 : 1) << writes;
    s.Answer(told.contains(DUX::RC_Ok) ? 8 : 2);
  }
  EXPECT_EQ(told, (std::set<int>{ODMEx::DbJob::CJ_Failed, 7777, DUX::RC_Ok}));
  s.Back();
  s.Finish();
}
}
