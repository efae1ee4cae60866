#include "app/GivenPoints.h"

#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "gui/Script.h"
#include "job/NewPoint.h"

namespace ABL {
// The office gives mark 1, and corrects it twice. In between the surveyor renames it, then types another place.
TEST(GivenPoints, AMarkStaysOnePointUntilTheSurveyorHasCorrectedIt) {
  GUI::ScriptC s;
  ODM::DbDatabaseC* const job = AblTestC::NewJob("site");
  const auto at = [](double east, double height = 50) { return SDI::PositionC::InGrid(2000, east, height); };
  const auto put = [&](const wchar_t* giver, const SDI::PositionC& place, const wchar_t* id = L"1") {
    ODM::DbTechnicalPointRefC point;
    s.Invoke([&] { WriteToJob(job, [&] { return (point = PutGiven(*job, {giver, id, place})).IsValid(); }); });
    return point;
  };
  const auto mark = put(L"office", at(1000));
  s.Invoke([&] { WriteToJob(job, [&] { return mark->GetAbstractPoint()->SetPointId(L"A"), true; }); });
  EXPECT_EQ(put(L"office", at(1000.5)), mark);
  EXPECT_EQ(mark->GetPosition().GetOrd2(), 1000.5);
  EXPECT_EQ(put(L"office", at(1000.6, SDI::NO_HEIGHT)), mark);
  EXPECT_EQ(mark->GetPosition().GetOrd3(), 50) << "the office has not said that it has none";

  s.Invoke([&] { WriteToJob(job, [&] { return MovePoint(mark, at(1000.7)), true; }); });
  EXPECT_EQ(put(L"office", at(1000.8)), mark);
  EXPECT_EQ(mark->GetPosition().GetOrd2(), 1000.7);
  EXPECT_TRUE(IsInDoubt(mark, {L"office", L"1", at(1000.8)}));

  const auto other = put(L"other site", at(3000)), third = put(L"third site", at(5000));
  EXPECT_EQ(other->GetPointId(), L"1");
  EXPECT_EQ(third->GetPointId(), L"1_1");

  const auto create = [&](const wchar_t* id, SDI::PositionC place, int kind) {
    place.SetCoordinateClass(kind);
    ODM::DbTechnicalPointRefC point;
    s.Invoke([&] { WriteToJob(job, [&] { return (point = ODM::CreateTechnicalPoint(*job, id, place)).IsValid(); }); });
    return point;
  };
  const auto surveyed = create(L"1_2", at(9000), SDI::PositionC::CC_Measured);
  EXPECT_EQ(put(L"fourth site", at(9000.05))->GetPointId(), L"1_3") << "a measured point gets no other place";
  EXPECT_EQ(surveyed->GetAbstractPoint()->GetTechnicalPoints().Count(), 1);

  EXPECT_EQ(put(L"other site, next day", at(3000.5)), other);
  EXPECT_EQ(other->GetPosition().GetOrd2(), 3000.5);
  s.Invoke([&] { WriteToJob(job, [&] { return other->GetAbstractPoint()->SetPointId(L"Tree"), true; }); });
  EXPECT_EQ(put(L"other site, third day", at(3000.6)), other);

  const auto typed = create(L"4", at(9500), SDI::PositionC::CC_Control);
  EXPECT_EQ(put(L"office", at(9500.05), L"4")->GetPointId(), L"4_1") << "the surveyor's own lies beside it";
  const auto copied = create(L"5", at(9600), SDI::PositionC::CC_Control);
  EXPECT_EQ(put(L"office", at(9600), L"5"), copied);
  EXPECT_EQ(put(L"office", at(9600.05), L"5"), copied) << "it was that mark";
  EXPECT_EQ(copied->GetPosition().GetOrd2(), 9600.05);

  ODM::DbTechnicalPointRefC corner;
  s.Invoke([&] {
    WriteToJob(job, [&] {
      const auto run = job->Add(ODM::DbApplicationC(L"Courier", ODM::DbApplicationC::AK_Common, 1));
      return (corner = PutGiven(*job, {L"Courier", L"3", at(9700), run})).IsValid();
    });
  });
  EXPECT_EQ(put(L"office", at(9700.5), L"3")->GetPointId(), L"3_1") << "no mark, but the corner of a plot";

  const auto giveFlat = [&] { return put(L"flat site", at(7000, SDI::NO_HEIGHT)); };
  const auto flat = giveFlat();
  s.Invoke([&] { WriteToJob(job, [&] { return MovePoint(flat, at(7001, 51)), true; }); });
  EXPECT_EQ(giveFlat(), flat);
  EXPECT_EQ(flat->GetPosition().GetOrd2(), 7001) << "the surveyor has corrected it, nobody else";
}
}
