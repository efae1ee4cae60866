#include <gtest/gtest.h>

#include "base/TestHost.h"
#include "gtk/reference/GTK_DesignPointsManager.h"
#include "gui/Config.h"
#include "gui/Script.h"

using namespace GTK;
using GMP::CircularArcC, GMP::LineC, GMP::Point3DC;

namespace {
constexpr unsigned ALL = 0xFFFFFFFF;
constexpr double PI = std::numbers::pi;

Ptr<GtkReference2DC> Corner() {  // 60 m north, then 40 m east
  auto line = MakePtr<GtkReference2DC>();
  line->AddSegment(LineC({10, 20}, {10, 80}));
  line->AddSegment(LineC({10, 80}, {50, 80}));
  return line;
}
Ptr<GtkReference2DC> Bend() {  // 10 m north, a quarter circle of 5 m to the right, 10 m east
  auto line = MakePtr<GtkReference2DC>();
  CircularArcC arc;
  arc.Create({0, 10}, {5, 15}, 5, true);
  line->AddSegment(LineC({0, 0}, {0, 10}));
  line->AddSegment(arc);
  line->AddSegment(LineC({5, 15}, {15, 15}));
  return line;
}
GtkDesignPointsManagerC Manager(const Ptr<GtkReference2DC>& line, double offset, double interval = 0,
                                bool forward = true) {
  return GtkDesignPointsManagerC(line.Get(), offset, interval, ALL, ALL, false, 0, 0, forward);
}
std::string List(GtkDesignPointsManagerC& manager) {  // type, chainage and place of every point up to the end
  std::string text;
  const auto add = [&](const GtkDesignPointC& p) {
    char line[100];
    std::snprintf(line, sizeof line, "%x %.2f (%.2f %.2f)\n", unsigned(p.m_eType), p.m_dChainage, p.m_oGmpPoint.GetX(),
                  p.m_oGmpPoint.GetY());
    text += line;
  };
  add(manager.GetBeginPoint(true));
  while (!(manager.GetCurrentPoint().m_eType & (DPT_EOP | DPT_EOP_BPB))) add(manager.GetNextPoint(true));
  return text;
}
}

TEST(DesignPoints, CornerWithAndWithoutOffset) {
  auto right = Manager(Corner(), 3), left = Manager(Corner(), -3), none = Manager(Corner(), 0),
       back = Manager(Corner(), 3, 0, false);
  EXPECT_EQ(List(right),
            "4 0.00 (13.00 20.00)\n400 60.00 (13.00 80.00)\n8000 63.00 (13.00 77.00)\n800 60.00 (10.00 77.00)\n8 "
            "100.00 (50.00 77.00)\n");
  EXPECT_EQ(List(left),
            "4 0.00 (7.00 20.00)\n400 60.00 (7.00 80.00)\n8000 57.00 (7.00 83.00)\n800 60.00 (10.00 83.00)\n8 100.00 "
            "(50.00 83.00)\n");
  EXPECT_EQ(List(none), "4 0.00 (10.00 20.00)\n800 60.00 (10.00 80.00)\n8 100.00 (50.00 80.00)\n");
  EXPECT_EQ(List(back),
            "4 0.00 (13.00 20.00)\n400 60.00 (13.00 80.00)\n10000 57.00 (13.00 77.00)\n800 60.00 (10.00 77.00)\n8 "
            "100.00 (50.00 77.00)\n");
  back.SetUseForwardTangent(true);
  EXPECT_EQ(List(back), List(right));

  right.SetDynamicStakingChainage(60);  // the corner of the parallel line, while the user walks
  EXPECT_EQ(right.GetCurrentPoint().m_eType, DPT_BPF);
  EXPECT_NEAR(right.GetOffset(), 3, 1e-9);
}

// A kerb in a bend has a joint at each cross section
TEST(DesignPoints, SlightBendIsOnePointBesideTheLineToo) {
  const auto kerb = MakePtr<GtkReference2DC>();
  kerb->AddSegment(LineC({0, 0}, {0, 1}));
  kerb->AddSegment(LineC({0, 1}, {0.016, 2}));
  for (const bool forward : {true, false}) {
    auto beside = Manager(kerb, 1.5, 0, forward);
    beside.GetBeginPoint(true);
    EXPECT_NEAR(beside.GetNextPoint(true).m_oGmpPoint.GetY(), 0.988, 1e-4) << "where the parallels meet";
    EXPECT_EQ(beside.GetNextPoint(true).m_eType, DPT_EOP);
    beside.SetCurrentChainage(2);  // 0.13 mm before the end
    EXPECT_EQ(beside.GetCurrentPoint().m_eType, DPT_EOP);
    GUI::ConfigC::Instance()->SetDecimalPlacesDistance(2);
    beside.SetCurrentChainage(2.005);
    EXPECT_EQ(beside.GetCurrentPoint().m_eType, DPT_EOP) << "as it is typed in centimetres";
    GUI::ConfigC::Instance()->SetDecimalPlacesDistance(3);
  }
}

// An axis whose file has whole millimetres
TEST(DesignPoints, BendThatBeginsAlmostTangentiallyHasNoCorner) {
  const auto axis = MakePtr<GtkReference2DC>();
  CircularArcC arc;
  ASSERT_EQ(arc.Create({0, 10}, {5.001, 15.001}, 5, true), 0);
  axis->AddSegment(LineC({0, 0}, {0, 10}));
  axis->AddSegment(arc);
  auto beside = Manager(axis, 3);
  beside.GetBeginPoint(true);
  EXPECT_EQ(beside.GetNextPoint(true).m_eType, DPT_BeginOfCurve);
}

TEST(DesignPoints, ClosedArea) {
  const auto area = Corner();
  area->AddSegment(LineC({50, 80}, {50, 20}));
  area->AddSegment(LineC({50, 20}, {10, 20}));
  area->MarkAsArea();
  auto manager = Manager(area, 1);
  const std::string list = List(manager);
  EXPECT_EQ(list.substr(0, list.find("400 60")), "800000 1.00 (11.00 21.00)\n800 0.00 (11.00 20.00)\n");
  EXPECT_EQ(list.substr(list.rfind("\n400 ") + 1), "400 200.00 (10.00 21.00)\n1000000 199.00 (11.00 21.00)\n");

  const auto halfCircle = MakePtr<GtkReference2DC>();
  CircularArcC arc;
  ASSERT_EQ(arc.Create({0, 0}, {10, 0}, Point3DC(5, 0), true), 0);
  halfCircle->AddSegment(arc);
  halfCircle->AddSegment(LineC({10, 0}, {0, 0}));
  halfCircle->MarkAsArea();
  EXPECT_NEAR(Manager(halfCircle, 1).GetOffset(), 5 - std::sqrt(15), 1e-9) << "from the tangent: where y = 1";
}

TEST(DesignPoints, IntervalAndArc) {
  const auto line = Bend();
  line->SetStartChainage(3);
  GtkDesignPointsManagerC manager(line.Get(), 0, 5, ALL, 0, true, 6, 2, false);  // every 2 m on the arc
  EXPECT_EQ(List(manager),
            "4 3.00 (0.00 0.00)\n2000 5.00 (0.00 2.00)\n2000 10.00 (0.00 7.00)\n10 13.00 (0.00 10.00)\n40 13.00 (5.00 "
            "10.00)\n"
            "4000 14.00 (0.10 10.99)\n4000 16.00 (0.87 12.82)\n80 16.93 (1.46 13.54)\n4000 18.00 (2.30 14.21)\n4000 "
            "20.00 (4.15 14.93)\n"
            "20 20.85 (5.00 15.00)\n2000 25.00 (9.15 15.00)\n2000 30.00 (14.15 15.00)\n8 30.85 (15.00 15.00)\n");
  manager.SetCurrentChainage(5);
  EXPECT_EQ(manager.GetPreviousPoint(true).m_eType, DPT_BOP);
  EXPECT_NEAR(manager.GetPreviousPoint(true).m_dChainage, 0, 1e-9);
  EXPECT_NEAR(manager.GetPreviousPoint(true).m_dChainage, -5, 1e-9);
  manager.SetCurrentChainage(11);  // a free point: on to the next one of the list
  EXPECT_NEAR(manager.GetPreviousPoint(false).m_dChainage, 10, 1e-9);
  EXPECT_EQ(manager.GetNextPoint(true).m_eType, DPT_BeginOfCurve);
  manager.UpdateIncrement(0, false, 0, 0);
  EXPECT_EQ(manager.GetCurrentPoint().m_eType, DPT_BeginOfCurve);
  manager.SetCurrentChainage(25);
  EXPECT_EQ(manager.GetNextPoint(true).m_eType, DPT_EOP);
}

TEST(DesignPoints, LongLineIsWalkedWithoutGaps) {
  const auto line = MakePtr<GtkReference2DC>();
  CircularArcC arc;
  arc.Create({0, 1000}, {4, 1004}, 4, true);
  line->AddSegment(LineC({0, 0}, {0, 1000}));
  line->AddSegment(arc);  // too narrow for the offset
  line->AddSegment(LineC({4, 1004}, {1004, 1004}));
  auto manager = Manager(line, 5, 1);
  int count = 0;
  double last = -1;
  for (manager.GetBeginPoint(true); manager.GetCurrentPoint().m_eType != DPT_EOP; manager.GetNextPoint(true), ++count) {
    const double chainage = manager.GetCurrentPoint().m_dChainage;
    if (chainage < 1000 || chainage > 1007) {
      EXPECT_LE(chainage - last, 1 + 1e-9);
    }
    last = chainage;
  }
  EXPECT_GT(count, 2000);
  for (; manager.GetCurrentPoint().m_eType != DPT_BOP; manager.GetPreviousPoint(true)) --count;
  EXPECT_EQ(count, 0);
}

TEST(DesignPoints, HighAndLowPointOfAParabola) {
  auto road = MakePtr<GtkReference3DC>();
  road->AddSegment(LineC({0, 0}, {0, 100}));
  GMP::Parabola2C crest;  // +8 % to -3 %: level where 0.08 = 0.11 x / 100
  ASSERT_EQ(crest.Create({0, 50}, {100, 52.5}, 100 / -0.11), 0);
  road->GetVerticalAlignment()->AddSegment(crest);
  GtkDesignPointsManagerC manager(road.Get(), 0, 0, ALL, ALL, false, 0, 0, false);
  manager.GetBeginPoint(true);
  const GtkDesignPointC& top = manager.GetNextPoint(true);
  EXPECT_EQ(top.m_eVerticalType, DPT_HighPoint);
  EXPECT_NEAR(top.m_dChainage, 800.0 / 11, 1e-6);
  EXPECT_NEAR(top.m_oGmpPoint.GetZ(), 50 + 0.08 * 800 / 11 / 2, 1e-6);
  EXPECT_EQ(manager.GetEndPoint(true).m_eVerticalType, DPT_EOP);
}

TEST(DesignPoints, MeasuredAgainstTheElementOfTheCurrentPoint) {
  auto manager = Manager(Corner(), 3);
  Point3DC foot;
  double chainage, offset;
  const auto expect = [&](const Point3DC& at, double c, double o, TYPE_DesignPointT type) {
    ASSERT_EQ(manager.ProjectPointToCurve(at, foot, chainage, offset, 0.01), 0);
    EXPECT_NEAR(chainage, c, 1e-6);
    EXPECT_NEAR(offset, o, 1e-6);
    EXPECT_EQ(manager.GetBasePoint().m_eType, type);
  };
  manager.SetCurrentChainage(30);
  expect({12, 85}, 65, 2, DPT_OnStraightExtension);  // around the corner it stays with the first straight
  LineC line;
  ASSERT_TRUE(manager.GetBasePointExtension(line));
  EXPECT_NEAR(line.GetToPoint()->GetY(), 86, 1e-9);
  expect({12, 70}, 50, 2, DPT_OnStraight);
  EXPECT_FALSE(manager.GetBasePointExtension(line));
  manager.SetDynamicStakingChainage(60);
  expect({5, 78}, 55, 2, DPT_BPF);  // the element ahead, also before its start
  manager.SetCurrentChainage(110);
  expect({62, 81}, 112, -1, DPT_Extension);
  manager.SetCurrentChainage(-7);
  expect({11, 10}, -10, 1, DPT_Extension);
  ASSERT_TRUE(manager.GetDesignPointExtension(line));
  EXPECT_NEAR(line.GetToPoint()->GetY(), 12, 1e-9);

  auto bend = MakePtr<GtkReference2DC>();  // an arc alone: both its tangents are open
  CircularArcC arc;
  arc.Create({0, 10}, {5, 15}, 5, true);
  bend->AddSegment(arc);
  auto onArc = Manager(bend, 0);
  onArc.SetCurrentChainage(3);
  ASSERT_EQ(onArc.ProjectPointToCurve({1, 6}, foot, chainage, offset, 0.01), 0);
  EXPECT_NEAR(chainage, -4, 1e-9);
  EXPECT_NEAR(offset, 1, 1e-9);
  EXPECT_EQ(onArc.GetCurrentPoint().m_eType, DPT_OnCurveTangent);
  ASSERT_EQ(onArc.ProjectPointToCurve({5 - 4 * std::sqrt(0.5), 10 + 4 * std::sqrt(0.5)}, foot, chainage, offset, 0.01),
            0);
  EXPECT_NEAR(chainage, 5 * PI / 4, 1e-9);
  EXPECT_NEAR(offset, 1, 1e-9);
  EXPECT_EQ(onArc.GetCurrentPoint().m_eType, DPT_OnCurve);

  GtkBasePointCalculatorC remembered(Corner().Get());
  EXPECT_TRUE(remembered.SetDesignPoint({13, 77}, DPT_BPF, 63, 3));
  ASSERT_EQ(remembered.ProjectPointToCurve({5, 78}, foot, chainage, offset, 0.01), 0);
  EXPECT_NEAR(chainage, 55, 1e-9);
  EXPECT_FALSE(remembered.SetDesignPoint({13, 70}, DPT_BPF, 63, 3));
  EXPECT_TRUE(remembered.SetDesignPoint({10, 80}, DPT_APF, 60, 0));  // on both straights: the one ahead counts
  ASSERT_EQ(remembered.ProjectPointToCurve({12, 85}, foot, chainage, offset, 0.01), 0);
  EXPECT_NEAR(chainage, 62, 1e-9);
  EXPECT_NEAR(offset, -5, 1e-9);
}

TEST(DesignPoints, ImpossibleOffsetIsToldOnce) {
  GUI::ScriptC script;
  std::optional<GtkDesignPointsManagerC> manager;
  const auto bend = Bend();
  int messages = 0;
  OBS::ObserverC observer([&](int number, int) { messages += number == 8054; });
  observer.Attach(GUI::MessageRaisedSubject());
  script.AnswerAlways(8054, GUI::MessageDialogC::MBR_Ok);
  script.Invoke([&] {
    manager.emplace(bend.Get(), 6, 0, ALL, 0, false, 0, 0, false);
    for (double c : {12.0, 12.5, 13.0}) manager->SetDynamicStakingChainage(c);
  });
  EXPECT_EQ(messages, 1);
  EXPECT_EQ(manager->GetCurrentPoint().m_eError, DPE_CurveOffsetRadius);
  script.Finish();
}
