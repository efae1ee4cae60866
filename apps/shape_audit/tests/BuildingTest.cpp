#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "Steps.h"
#include "app/AblTest.h"
#include "app/Helpers.h"
#include "app/Registry.h"
#include "calculation/SAU_CalculationCommand.h"
#include "ifc/SAU_IfcProfile.h"
#include "ifc/SAU_IfcReferenceBuilder.h"
#include "points/SAU_PointCloud.h"
#include "report/SAU_Report.h"
#include "sections/SAU_SectionsCommand.h"
#include "surfaces/SAU_ReferenceComposite.h"

namespace {
using namespace SAU;
using DataT = ProjectionData;
using CornersT = std::vector<ABL::ProfileCornerS>;

// The profile's x and y lie at right angles to the way from the first point to the second.
Extrusion MakeAxis(const Point& from, const Point& to, const Point& up = {0, 0, 1}) {
  const Point way = to - from;
  return {ZETAEx::CreateTransformation(from, to, up).Inverse(), from, 1 / Length(way) * way, Length(way)};
}
CornersT MakeRectangle(double width, double height) {
  const double x = width / 2, y = height / 2;
  return {{-x, -y}, {x, -y}, {x, y}, {-x, y}};
}
double Measure(const ReferenceI& reference, const Point& point) {
  DataT data;
  reference.Project(data, point);
  EXPECT_NEAR(Length(point - data.GetFoot()), std::abs(data[DataT::S_Distance]), 1e-9);
  return data[DataT::S_Distance];
}

// A beam along x: its profile looks along the beam, with z up.
TEST(Building, ProfilesAnswerSignedDistances) {
  const Extrusion axis = MakeAxis({0, 0, 10}, {6, 0, 10});
  const IfcProfile beam(*ProfileOutline::Create(MakeRectangle(0.2, 0.4)), axis);
  const IfcHollowProfile box(*ProfileOutline::Create(MakeRectangle(0.18, 0.38)),
                             *ProfileOutline::Create(MakeRectangle(0.2, 0.4)), axis);
  // An angle of 10 cm, 1 cm thick, its inner corner rounded by 12 mm: 5 mm from the centre of the rounding towards the
  // corner, 7 mm of air are left.
  const IfcProfile angle(*ProfileOutline::Create({{-0.05, -0.05},
                                                  {0.05, -0.05},
                                                  {0.05, -0.04, 0.006},
                                                  {-0.04, -0.04, 0.012},
                                                  {-0.04, 0.05, 0.006},
                                                  {-0.05, 0.05}}),
                         MakeAxis({0, 0, 0}, {0, 0, 3}, {0, 1, 0}));
  const double diagonal = -0.04 + 0.012 - 0.005 / std::sqrt(2.0);
  const struct {
    const ReferenceI& body;
    Point point;
    double distance;
  } cases[] = {{beam, {3, 0, 10.25}, 0.05},       {beam, {3, 0.13, 10.1}, 0.03},
               {beam, {3, 0.08, 10}, -0.02},      {beam, {0.01, 0, 10}, -0.01},
               {beam, {6.3, 0.5, 10}, 0.5},       {beam, {6.02, 0, 10}, 0.02},
               {box, {3, 0, 10}, 0.09},           {box, {3, 0.097, 10}, -0.003},
               {box, {0.001, 0.095, 10}, -0.005}, {angle, {diagonal, diagonal, 1}, 0.007}};
  for (const auto& c : cases) EXPECT_NEAR(Measure(c.body, c.point), c.distance, 1e-9) << c.point.x << ' ' << c.point.y;
  EXPECT_FALSE(ProfileOutline::Create({{0, 0}, {1, 0, 0.7}, {1, 1, 0.7}})) << "the roundings meet";
}

TEST(Building, SectionsShowTheSameDeviations) {
  const Extrusion axis = MakeAxis({1, 2, 3}, {4, 6, 3});
  const ReferenceComposite beams(
      {nullptr, std::make_shared<IfcHollowProfile>(*ProfileOutline::Create(MakeRectangle(0.16, 0.16)),
                                                   *ProfileOutline::Create(MakeRectangle(0.2, 0.2)), axis)});
  for (const double along : {0.0, 2.5, 5.0}) {
    const Point origin = axis.location + along * axis.direction;
    const auto section = beams.GetSection(origin, -1 * axis.direction, 10);
    ASSERT_TRUE(section) << along;
    for (const double height : {0.02, 0.09, 0.13}) {
      const Point point = origin + Point{0, 0, height};
      DataT data;
      section->Project(data, point);
      EXPECT_NEAR(data[DataT::S_Distance], height < 0.1 ? std::abs(height - 0.08) * (height < 0.08 ? 1 : -1) : 0.03,
                  1e-9);
      EXPECT_EQ(data[DataT::S_Member], 1);
    }
  }
  EXPECT_FALSE(beams.GetSection(axis.location - 0.5 * axis.direction, axis.direction, 10));
}

// Two slabs side by side, measured 2 cm above them.
TEST(Building, ReportOfSectionsNamesTheMembers) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("slabs");
  const auto file = std::filesystem::temp_directory_path() / ("slabs-" + std::to_string(getpid()) + ".xml");
  s.Invoke([&] {
    const Ptr<AppModel> model(new AppModel);
    const auto makeSlab = [](double y) {
      return std::make_shared<IfcProfile>(*ProfileOutline::Create(MakeRectangle(4, 0.2)),
                                          MakeAxis({0, y, 10}, {20, y, 10}));
    };
    model->SetReference(std::make_shared<ReferenceComposite>(ReferenceComposite::MembersT{makeSlab(0), makeSlab(5)}),
                        L"Slabs", RS_Ifc);
    VectorPointCloud cloud;
    for (int x = 0; x <= 20; ++x) {
      for (int y = -1; y <= 6; ++y) cloud.AddPoint({double(x), double(y), 10.12});
    }
    model->SetComparedCloud(std::move(cloud), L"", PCS_File);
    ASSERT_TRUE(CalculationCommand(*model).Execute());
    const Ptr<SectionsModel> sections(new SectionsModel);
    sections->TakeAxis(MakeStraight({0.5, 2, 10}, {19.5, 2, 10}));
    sections->SetItemVal(MI_SecEndDist, 10.0);
    ASSERT_TRUE(SectionsCommand(*model, *sections).Execute());
    model->SetSectionsModel(sections.Get());
    Report(*model, {}, {}).Write(StringC::FromPath(file), nullptr);
    model->SetSectionsModel(nullptr);
  });
  std::ostringstream written;
  written << std::ifstream(file).rdbuf();
  const std::string text = written.str(), inSections = text.substr(std::min(text.find("<Sections>"), text.size()));
  for (const char* part : {"<Profile>\n<Polyline3D>", "refId=\"1\"", "refId=\"2\""})
    EXPECT_NE(inSections.find(part), std::string::npos) << part << '\n' << text;
  EXPECT_EQ(inSections.find("ReferenceComposite"), std::string::npos);
  std::filesystem::remove(file);
}

// Four hundred beams, however they stand: looking at each of them finds the same.
TEST(Building, EachPointGetsTheNearestMember) {
  std::mt19937 random(7);
  const auto place = [&](double size) {
    std::uniform_real_distribution<double> along(0, size);
    return Point{along(random), along(random), along(random)};
  };
  ReferenceComposite::MembersT members;
  for (int i = 0; i < 400; ++i) {
    const Point from = place(50);
    members.push_back(std::make_shared<IfcProfile>(*ProfileOutline::Create(MakeRectangle(0.3, 0.5)),
                                                   MakeAxis(from, from + place(12) + Point{1, 0, 0})));
  }
  const ReferenceComposite all(members);
  for (int i = 0; i < 500; ++i) {
    const Point point = place(50);
    double nearest = HUGE_VAL;
    for (const auto& member : members) {
      if (const double d = Measure(*member, point); std::abs(d) < std::abs(nearest)) nearest = d;
    }
    DataT data;
    all.Project(data, point);
    ASSERT_EQ(data[DataT::S_Distance], nearest);
    EXPECT_EQ(&all.GetMember(data), members[size_t(data[DataT::S_Member])].get());
  }
}

// A beam that was selected in the 3-D viewer before the app was started from there.
TEST(Building, SelectionOfTheViewerIsTheReference) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("site");
  using InfoT = ABL::AppSystemInfoC;
  ODM::DbDatabaseC& plan = *ABL::AblTestC::NewJob("plan", InfoT::JM_DataJob);
  const auto folder = (plan.GetPath() + plan.GetJob()->GetSubFolder()).ToPath() / "Ifc";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "house.ifc")
      << "ISO-10303-21;HEADER;ENDSEC;DATA;#1=IFCCARTESIANPOINT((100.,200.,50.));#2=IFCAXIS2PLACEMENT3D(#1,$,$);"
         "#3=IFCLOCALPLACEMENT($,#2);#4=IFCISHAPEPROFILEDEF(.AREA.,$,$,0.15,0.3,0.0071,0.0107,0.015);"
         "#5=IFCDIRECTION((0.,0.,1.));#6=IFCEXTRUDEDAREASOLID(#4,$,#5,3.);"
         "#7=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#6));#8=IFCPRODUCTDEFINITIONSHAPE($,$,(#7));"
         "#9=IFCBEAM('g',$,'Beam',$,$,#3,#8,$);ENDSEC;END-ISO-10303-21;";
  ABL::AblTestC::ChooseAgain(InfoT::JM_DataJob);
  const auto objects = FindIfcObjects(*ABL::InterfaceAccessorC::GetIfcEngine()->GetAll());
  ASSERT_EQ(objects.size(), 1u);
  const auto shape = CreateIfcShape(*objects[0]);
  ASSERT_TRUE(dynamic_cast<const IfcProfile*>(shape.get())) << "no triangles";
  EXPECT_NEAR(Measure(*shape, {100, 200.16, 51}), 0.01, 1e-9);

  auto selection = std::make_shared<ABL::SelectionItemsC>();
  selection->Command = ABL::SelectionItemsC::CI_3dViewer;
  const ABL::SelectionManagerC::ScopeC selected(selection);
  s.Start(15035);
  s.Answer(8025, GUI::MessageDialogC::MBR_Ok);  // nothing is selected
  selection->Items.push_back({objects[0]->GetUniqueId(), 1});
  s.Start(15035);
  s.Do("expect title \"Points to compare\"");
  s.Back();
  s.Finish();
}
}
