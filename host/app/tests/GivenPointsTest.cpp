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
  const auto put = [&](const wchar_t* giver, const SDI::PositionC& place) {
    ODM::DbTechnicalPointRefC point;
    s.Invoke([&] { WriteToJob(job, [&] { return (point = PutGiven(*job, {giver, L"1", place})).IsValid(); }); });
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

  const auto surveyed = [&](const wchar_t* id, SDI::PositionC place) {
    place.SetCoordinateClass(SDI::PositionC::CC_Measured);
    ODM::DbTechnicalPointRefC point;
    s.Invoke([&] { WriteToJob(job, [&] { return (point = ODM::CreateTechnicalPoint(*job, id, place)).IsValid(); }); });
    return point;
  }(L"1_2", at(9000));
  EXPECT_EQ(put(L"fourth site", at(9000.05))->GetPointId(), L"1_3") << "a measured point gets no other place";
  EXPECT_EQ(surveyed->GetAbstractPoint()->GetTechnicalPoints().Count(), 1);

  const auto giveFlat = [&] { return put(L"flat site", at(7000, SDI::NO_HEIGHT)); };
  const auto flat = giveFlat();
  s.Invoke([&] { WriteToJob(job, [&] { return MovePoint(flat, at(7001, 51)), true; }); });
  EXPECT_EQ(giveFlat(), flat);
  EXPECT_EQ(flat->GetPosition().GetOrd2(), 7001) << "the surveyor has corrected it, nobody else";
}
}
