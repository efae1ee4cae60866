#include <gtest/gtest.h>

#include <fstream>

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/Restart.h"
#include "base/Clock.h"
#include "editors/WPX_PointImport.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "measure/Sim.h"
#include "measure/WPX_ResectionMeas.h"
#include "results/WPX_Calculators.h"
#include "results/WPX_ResultsModel.h"
#include "schedule/WPX_Scheduler.h"
#include "schedule/WPX_TransferTimes.h"
#include "tests/Slope.h"

namespace {
using ZETA::CalendarToMjd;
namespace fs = std::filesystem;

// ---- Times

struct BerlinC {  // the real clock, and a zone with summer time
  BerlinC() { Use("CET-1CEST,M3.5.0,M10.5.0/3"); }
  ~BerlinC() { Use("UTC0"); }
  static void Use(const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  }
};

TEST(WatchTimes, EightStaysEightWhenClocksChange) {
  const BerlinC zone;
  struct CaseT {
    int Repeat;
    double First, After, NextUtc;
  };
  const double hour = 1.0 / 24;
  const CaseT cases[] = {
      // the night to 31 March 2024 loses an hour, that to 27 October has one more
      {Time::FT_Day + 1, CalendarToMjd(2024, 3, 29, 8), CalendarToMjd(2024, 3, 30, 7), CalendarToMjd(2024, 3, 31, 6)},
      {Time::FT_Day + 1, CalendarToMjd(2024, 3, 29, 8), CalendarToMjd(2024, 10, 26, 6), CalendarToMjd(2024, 10, 27, 7)},
      {Time::FT_Day + 2, CalendarToMjd(2024, 3, 30, 8), CalendarToMjd(2024, 3, 30, 7), CalendarToMjd(2024, 4, 1, 6)},
      {Time::FT_Hour + 1, CalendarToMjd(2024, 3, 30, 8), CalendarToMjd(2024, 3, 31, 1), CalendarToMjd(2024, 3, 31, 2)},
      {Time::FT_Auto, CalendarToMjd(2024, 7, 1, 8), CalendarToMjd(2024, 8, 1), CalendarToMjd(2024, 7, 1, 6)},
  };
  for (const CaseT& c : cases)
    EXPECT_NEAR(GetNextStartUtc(c.First, c.Repeat, c.After), c.NextUtc, hour / 3600) << c.Repeat << " " << c.After;
  EXPECT_EQ(GetTimeRangeStart(CalendarToMjd(2024, 3, 31, 12), 117), CalendarToMjd(2024, 2, 29, 12));
}

struct LogCommand : SchedulerCommand {
  LogCommand(std::string& log, int refusals = 0) : m_log(log), m_refusals(refusals) {}
  bool Execute(const ScheduleEvent& event) override {
    m_log += event.Id + (m_refusals > 0 ? "? " : " ");
    return m_refusals-- <= 0;
  }
  std::string& m_log;
  int m_refusals;
};

TEST(WatchTimes, WhatFallsDueDuringALockRunsOnceAndInOrder) {
  BSS::TestHostC host;
  std::string log;
  Scheduler scheduler;
  const double now = BSS::ClockC::Instance().NowUtc(), minute = 1.0 / 1440;
  scheduler.Add({EVENT_MeasSet, now + minute, minute}, std::make_unique<LogCommand>(log));
  scheduler.Add({EVENT_StationWizard, now + 2 * minute}, std::make_unique<LogCommand>(log, 1));
  scheduler.Add({EVENT_SendToMail, now + minute / 2}, std::make_unique<LogCommand>(log));
  scheduler.Start();
  auto lock = scheduler.Lock();
  scheduler.Lock().reset();  // another one holds it, too, for a moment
  host.Run(150);
  EXPECT_EQ(log, "");
  lock.reset();
  host.Run(10);
  EXPECT_EQ(log, "StationWizard? SendToMail MeasSet StationWizard ");
  host.Run(60);
  EXPECT_EQ(log, "StationWizard? SendToMail MeasSet StationWizard MeasSet ");
  EXPECT_FALSE(scheduler.GetEvent(EVENT_StationWizard));
}

TEST(WatchTimes, AClockThatIsSetBackStopsNothing) {
  BSS::TestHostC host;
  std::string log;
  Scheduler scheduler;
  const double hour = 1.0 / 24;
  const auto setClock = [](int year, int h, int minute) {
    BSS::ClockC::Instance().SetManual(CalendarToMjd(year, 1, 2, h, minute), 0);
  };
  setClock(2024, 10, 30);
  scheduler.Add({EVENT_MeasSet, CalendarToMjd(2024, 1, 2, 11), hour}, std::make_unique<LogCommand>(log));
  scheduler.Add({EVENT_SendPending, CalendarToMjd(2024, 1, 2, 10, 35)}, std::make_unique<LogCommand>(log));
  scheduler.Add({.Id = EVENT_SendToMail, .FirstLocal = CalendarToMjd(2020, 1, 1, 9), .Recurrence = Time::FT_Day},
                std::make_unique<LogCommand>(log));
  scheduler.Start();
  setClock(2024, 8, 5);
  host.Run(7 * 60);
  EXPECT_EQ(log, "SendPending ");
  host.Run(50 * 60);
  EXPECT_EQ(log, "SendPending MeasSet SendToMail ");
  setClock(2005, 8, 30);  // its battery is empty
  host.Run(31 * 60);
  EXPECT_EQ(log, "SendPending MeasSet SendToMail MeasSet SendToMail ");
}

// ---- Sets

TEST(WatchSets, ASetIsStoredWholeOrNotAtAll) {
  SIM::SiteC site("dam");
  MonitoringModel model;
  model.CreateNew();
  auto set = model.GetMonitoringSet();
  AddThree(*set);
  set->Positions[1]->IsMaster = true;
  set->Positions[2]->AlignmentAz = 1.5;
  set->Tolerances.Set(ToleranceCollection::TK_2D, 0.01f);
  set->Segments.Creation = SegmentDefinition::SC_AllPairs;
  EXPECT_TRUE(set->Segments.Rebuild(set->Positions));
  TPI::ReflectorC ofAnotherInstrument;
  ofAnotherInstrument.SetName(L"Own Prism");
  EXPECT_TRUE(set->Positions[0]->MeasConfig.SetReflector(ofAnotherInstrument));
  set->DfltReflector = L"Mini Prism";

  site.s.AnswerAlways(7777, GUI::MessageDialogC::MBR_Ok);
  for (const int writes : {0, 5, 12}) {
    ODM::FailNext(ODM::DbErrorC::EC_DiskFull, writes);
    EXPECT_FALSE(model.Save());
    ODM::FailNext(0, 0);
    EXPECT_EQ(model.GetRecords().size(), 0u);
    EXPECT_TRUE(site.job->FindPoint(L"P1").IsNull());
  }
  ASSERT_TRUE(model.Save());

  MonitoringModel read;
  ASSERT_EQ(read.Load(L"Dam"), PositionSetModel::E_Ok);
  set = read.GetMonitoringSet();
  ASSERT_EQ(set->Positions.size(), 3u);
  EXPECT_TRUE(set->Positions[1]->IsMaster);
  EXPECT_EQ(set->GetAlignment(*set->Positions[2]), 1.5);
  EXPECT_TRUE(std::isnan(set->GetAlignment(*set->Positions[0])));
  EXPECT_EQ(set->Positions[0]->Design.x, 1020);
  EXPECT_EQ(set->Positions[0]->MeasConfig.GetReflectorName(), L"Mini Prism");
  EXPECT_EQ(set->Tolerances.Get(ToleranceCollection::TK_2D), 0.01f);
  EXPECT_FALSE(set->Tolerances.Get(ToleranceCollection::TK_3D));
  ASSERT_EQ(set->Segments.Segments.size(), 3u);
  EXPECT_NEAR(set->Segments.Segments[0]->GetLength(), std::hypot(20, 10, 1), 1e-9);

  set->Segments.Creation = SegmentDefinition::SC_Selected;
  for (const SegmentPtr& segment : set->Segments.Segments) segment->Enabled = false;
  ASSERT_TRUE(read.Save() && read.Reload() == PositionSetModel::E_Ok);
  ASSERT_EQ(read.GetMonitoringSet()->Segments.Segments.size(), 3u);
  EXPECT_FALSE(read.GetMonitoringSet()->Segments.Segments[0]->Enabled);

  ASSERT_TRUE(read.StoreCopy(L"Dam 2"));
  EXPECT_TRUE(model.Delete());
  EXPECT_EQ(read.Load(L"Dam"), PositionSetModel::E_Failed);
  EXPECT_EQ(read.Load(L"Dam 2"), PositionSetModel::E_Ok);
  EXPECT_EQ(read.GetSet()->Positions.size(), 3u);
}

TEST(WatchSets, PatternsJoinPrisms) {
  PositionCollection positions;
  for (const wchar_t* name : {L"P01A", L"P01B", L"P02A", L"P02B", L"X"})
    positions.push_back(MakePosition(name, double(positions.size()), 0, 0));
  const auto join = [&](const wchar_t* pattern) {
    SegmentDefinition segments{SegmentDefinition::SC_Prefix, pattern, {}};
    if (!segments.Rebuild(positions)) return std::string("?");
    std::string names;
    for (const SegmentPtr& segment : segments.Segments) names += segment->GetName().ToUtf8() + ' ';
    return names;
  };
  EXPECT_EQ(join(L"P##"), "P01A - P01B P02A - P02B ");
  EXPECT_EQ(join(L"/P(..)(.)"), "P01A - P01B P02A - P02B ");
  EXPECT_EQ(join(L"/P(.."), "?");
  EXPECT_EQ(join(L"Q##"), "");
}

// One of them was taken out and added again, so it stands behind the other.
TEST(WatchSets, AChosenPairStaysOnePairInEitherOrder) {
  PositionCollection positions;
  for (const wchar_t* name : {L"P1", L"P2"}) positions.push_back(MakePosition(name, double(positions.size()), 0, 0));
  SegmentDefinition segments{SegmentDefinition::SC_Selected, L"", {}};
  segments.Rebuild(positions);
  std::swap(positions[0], positions[1]);
  segments.Rebuild(positions);
  EXPECT_EQ(segments.Segments.size(), 1u);
}

TEST(WatchSets, PointsOfATextFile) {
  BSS::TestHostC host;
  std::ofstream(host.Root() / "points.csv")
      << "Name,E,N,H\nP1,1020.5,2040,55\nP2,x,2050,56\n\nP3,980,2040,57\nP4,12E4,980,2040\nP5,980,2040000000000,57\n";
  CfgImportAsciiModel layout;
  const std::pair<int, int> columns[] = {
      {CfgImportAsciiModel::MI_HeaderLines, 1},     {CfgImportAsciiModel::MI_Delimiter, CfgImportAsciiModel::DT_Comma},
      {CfgImportAsciiModel::MI_PositionId, 1},      {CfgImportAsciiModel::MI_Easting, 2},
      {CfgImportAsciiModel::MI_Northing, 3},        {CfgImportAsciiModel::MI_Height, 4},
      {CfgImportAsciiModel::MI_ReflectorHeight, 0}, {CfgImportAsciiModel::MI_ReflectorName, 0}};
  for (const auto& [item, value] : columns) layout.SetItemVal(item, value);
  const PointFileT file = ReadPointFile(StringC::FromPath(host.Root() / "points.csv"), layout);
  ASSERT_EQ(file.Positions.size(), 2u);
  EXPECT_EQ(file.Rejected, 3);
  EXPECT_EQ(file.CountIncomplete(), 0);  // the file has no column for it
  EXPECT_EQ(file.Positions[0].Position->Design.x, 1020.5);
  EXPECT_EQ(file.Positions[1].Position->Name, L"P3");
}

TEST(WatchSets, TheSetupFollowsTheReflectorOfTheInstrument) {
  RunC run;
  run.Do({"start 15030", R"(radio "Set up the instrument")", "f1", "f1"});
  run.s.Invoke([] {
    TPI::MeasConfigC config;
    EXPECT_TRUE(config.Get() && config.SetReflector(L"360 Prism") && config.Activate());
  });
  run.Do({"f1", "f1", R"(check "P1")", "f1", R"(see row "P1" "360° prism")"});
}

TEST(WatchSets, AutomaticStationsAreCounted) {
  const auto next = [](const wchar_t* id, const wchar_t* taken = L"") {
    return GetNextStationId(id, [&](const StringC& other) { return other == taken; });
  };
  EXPECT_EQ(next(L"PIL1"), L"PIL1#001");
  EXPECT_EQ(next(L"PIL1#007", L"PIL1#008"), L"PIL1#009");
  EXPECT_EQ(next(L"A long name of a pillar"), L"A long name #001");
}

// ---- Results

TEST(WatchResults, MovementsAndTheirLimits) {
  MonitoringSet set;
  AddThree(set);
  set.AlignmentAz = ZETA::PI / 2;  // eastwards
  set.Tolerances.Set(ToleranceCollection::TK_2D, 0.01f);
  set.Tolerances.Set(ToleranceCollection::TK_Across, 0.005f);
  const GMPEx::Point design = set.Positions[0]->Design;
  const auto at = [&](double east, double north, double up) {
    return PositionCalculator::Calculate(set, set.Positions[0], {design.x + east, design.y + north, design.z + up},
                                         nullptr);
  };
  EXPECT_TRUE(at(0.010, 0, 1).ToleranceFlags.none());  // the limit itself is kept, heights are not judged
  EXPECT_TRUE(at(0.011, 0, 0).ToleranceFlags.test(ToleranceCollection::TK_2D));
  set.Tolerances.Set(ToleranceCollection::TK_3D, 0.01f);
  EXPECT_TRUE(at(0.011, 0, GMP::NaN()).ToleranceFlags.test(ToleranceCollection::TK_3D));  // it has no height
  set.Tolerances.Set(ToleranceCollection::TK_3D, {});
  const PositionResults aside = at(0.003, 0.006, 0);
  EXPECT_NEAR(aside.VirtualLine.Along, 0.003, 1e-9);
  EXPECT_NEAR(std::abs(aside.VirtualLine.Across), 0.006, 1e-9);
  EXPECT_EQ(aside.ToleranceFlags.count(), 1u);

  set.Segments.Creation = SegmentDefinition::SC_AllPairs;
  set.Segments.Rebuild(set.Positions);
  MeasurementsReader::EndsT former;
  SegmentCalculator lengths([&](const Segment&, const Measurement&, const Measurement&) { return former; });
  lengths.SetSegments(set.Segments.Segments);
  lengths.PrepareForNewSet();  // P3 is missing in the first cycle
  for (const size_t i : {0, 1}) lengths.AddPosition(set.Positions[i], {0, set.Positions[i]->Design, 0, 1});
  lengths.PrepareForNewSet();
  EXPECT_TRUE(lengths.AddPosition(set.Positions[2], {0, set.Positions[2]->Design, 0, 2})
                  .empty());  // not with those of the cycle before
  lengths.CalculateStatistics();
  EXPECT_EQ(lengths.GetResults()[0].StaLength.Count, 1);
  EXPECT_EQ(lengths.GetResults()[1].StaLength.Count, 0);

  // P3 has slid by 10 mm since the cycle before, and both by a metre since the first one.
  const auto slid = [&](size_t i) {
    const GMPEx::Point& from = set.Positions[i]->Design;
    return Measurement{0, {from.x, from.y + 1, from.z}, 0, 3};
  };
  const Measurement first = slid(0), third = slid(2);
  Measurement now = third;
  now.Place.x -= 0.01;
  former = {&first, &third};
  lengths.PrepareForNewSet();
  lengths.AddPosition(set.Positions[0], first);
  lengths.SetSegments(set.Segments.Segments);  // the cycle was paused, and a prism got another id
  const double change = std::hypot(40.01, 2) - std::hypot(40, 2);
  EXPECT_NEAR(lengths.CheckPosition(set.Positions[2], now), change, 1e-9);
  lengths.AddPosition(set.Positions[2], now);
  EXPECT_NEAR(lengths.GetResults()[1].Measures.back().GetChange(), change, 1e-9);

  // P2 was typed without a height: its lengths are watched in plan.
  set.Positions[1]->Design.z = GMP::NaN();
  former = {};
  lengths.SetSegments(set.Segments.Segments);
  lengths.PrepareForNewSet();
  lengths.AddPosition(set.Positions[0], first);
  Measurement second = slid(1);
  second.Place.x -= 0.01;
  const double inPlan = std::hypot(20.01, 10) - std::hypot(20, 10);
  EXPECT_NEAR(lengths.CheckPosition(set.Positions[1], second), inPlan, 1e-9);
  lengths.AddPosition(set.Positions[1], second);
  // From the next cycle on it is compared with places that have one. There is no mean of both.
  second.Place.z = 56;
  former = {&first, &second};
  lengths.PrepareForNewSet();
  lengths.AddPosition(set.Positions[0], first);
  lengths.AddPosition(set.Positions[1], second);
  lengths.CalculateStatistics();
  EXPECT_NEAR(lengths.GetResults()[0].GetMaxLengthError(), inPlan, 1e-9);
  EXPECT_NEAR(lengths.GetResults()[0].StaLength.Avg, std::hypot(20.01, 10, 1), 1e-9);
}

TEST(WatchResults, EachServiceRemembersWhatItHasSent) {
  SIM::SiteC site("dam");
  EXPECT_EQ(GetLastTransfer("SendToMail").Time, 0);
  ASSERT_TRUE(SetLastTransfer("SendToMail", {60000.25, 17}));
  ASSERT_TRUE(SetLastTransfer("Strongbox", {60001.5, 23}));
  EXPECT_EQ(GetLastTransfer("SendToMail").Time, 60000.25);
  EXPECT_EQ(GetLastTransfer("SendToMail").LastCycle, 17u);
  EXPECT_EQ(GetLastTransfer("SendToVigil").Time, 0);
  ODM::DbApplicationIteratorC it;
  ODM::DbApplicationNameFilterC isSettings(L"WP_AppSettings", 15030);
  const ODM::DbApplicationFilterListC filters{&isSettings};
  ODM::DbApplicationExtentC(*site.job).Select(it, &filters);
  EXPECT_EQ(it.Count(), 1);
}

// ---- A run

// The power fails: nothing of what the app writes when it ends is there.
static void CutOff(RunC& run) {
  const fs::path config = run.s.Host().Root() / "config", kept = run.s.Host().Root() / "kept";
  fs::copy(config, kept, fs::copy_options::recursive);
  run.Do({"always 8001 4", "back", "back", "back", "back"});
  fs::remove_all(config);
  fs::rename(kept, config);
}

TEST(WatchRun, GoesOnAfterACut) {
  RunC run;
  run.Do({"start 15030", "f1", "f1", "radio \"At an interval\"", "f1", "f1", "advance 3700"});
  EXPECT_EQ(run.ReadCycles().size(), 2u);
  CutOff(run);
  run.sim("tps off");  // it takes longer than the controller
  run.Do({"start 15030", "expect message 8002", "advance 12"});
  run.sim("tps on");
  run.Do({"expect title \"Next cycle at 02.01.24 10:00:00\"", "advance 3600"});
  EXPECT_EQ(run.ReadCycles().size(), 3u);
  EXPECT_EQ(run.reader.GetCycles().back().SetNumber, 3);

  // Once more, and the clock has lost its time: the raster stays.
  CutOff(run);
  run.s.Invoke([] { BSS::ClockC::Instance().SetManual(CalendarToMjd(2005, 1, 1, 7, 5), 0); });
  run.Do({"start 15030", "expect message 8002", "advance 12", "expect title \"Next cycle at 01.01.05 08:00:00\""});
}

// The settings count from the next start on, which the user makes.
TEST(WatchRun, AfterACutItStoresPointsOrNotAsBefore) {
  RunC run;
  run.Do({"start 15030", "f1", "f1", "radio \"At an interval\"", "f1", "f1", "advance 60", "shf1", "tab 4",
          "type \"Access code\" \"6279\"", "tick \"Store measured points\"", "f1"});
  CutOff(run);
  run.Do({"start 15030", "expect message 8002", "advance 12", "advance 3600"});
  EXPECT_EQ(run.ReadCycles().size(), 2u);
  run.Do({"f1", "f1", "advance 60"});
  CutOff(run);
  run.Do({"start 15030", "expect message 8002", "advance 12", "advance 3600"});
  EXPECT_EQ(run.ReadCycles().size(), 2u);
}

// The tripod settles while the power is off.
TEST(WatchRun, AfterACutTheSetupThatWasMissedComesBeforeTheNextCycle) {
  RunC run;
  run.Do({"start 15030", R"(radio "Set up the instrument")", "f1", "f1"});
  run.Do({R"(choose "Repeat the setup" "By the calendar")", R"(choose "Repeat every" "1 hour")", "f1", "f1", "shf5",
          R"(check "ST1")", "f1", "f1", "back"});
  run.Do({R"(radio "Watch a set of prisms")", "f1", "f1", R"(radio "At an interval")", "f1", "f1", "advance 60"});
  CutOff(run);
  run.sim("station 1000.01 2000 50 zero=321.05");
  run.Do({"advance 3700", "start 15030", "expect message 8002", "advance 200"});
  EXPECT_EQ(run.ReadCycles().size(), 2u);
  EXPECT_NEAR(run.GetMeasurements(0).back().Place.x, 1020, 0.002);
}

TEST(WatchRun, AfterACutItMeasuresAsManyCyclesAsWereWantedAndShowsThese) {
  RunC run;
  run.Do({"start 15030", "f1", "f1", "type \"Cycles\" \"3\"", "f1", "f1", "advance 60", R"(see row "P1" "0.000" "3")",
          "f1", "radio \"Leave the results\"", "f1", "type \"Cycles\" \"2\"", "f1"});
  run.sim("speed 1");
  run.Do({"f1", "advance 1"});
  CutOff(run);
  run.Do({"start 15030", "advance 60", R"(see row "P1" "0.000" "2")"});
}

TEST(WatchRun, TheCalendarHoldsFromTheStartUntilTheWatchIsStopped) {
  RunC run;
  run.Do({"start 15030", "f1", "f1", "radio \"By the calendar\"", "f1"});
  CutOff(run);
  run.Do({"start 15030", "expect message 8002", "advance 12", "advance 3600"});
  EXPECT_EQ(run.ReadCycles().size(), 1u);
  run.Do({"f1", "shf1", "f1", "advance 3600"});
  EXPECT_EQ(run.ReadCycles().size(), 1u);
}

TEST(WatchRun, MovesIntoAJobOfItsOwn) {
  RunC run;
  const auto point = run.job->FindTechnicalPoint(L"P3", SDI::PositionC::CCF_All);
  SDI::PositionC place = point->GetPosition();
  SDI::QualityC quality;
  quality.SetCovariance({4e-6, 0, 0, 4e-6, 0, 1e-6}, 7);
  place.SetQuality(quality);
  ABL::WriteToJob(run.job, [&] { return point->SetPosition(place), true; });
  run.model.Reload();
  ASSERT_TRUE(CreateNextMeasJob());
  for (const PositionPtr& prism : run.model.GetSet()->Positions) prism->Point.Reset();
  ASSERT_TRUE(run.model.StoreCopy(L"Dam"));
  const auto* info = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  EXPECT_EQ(info->GetJobName(), L"dam_01");
  MonitoringModel moved;
  ASSERT_EQ(moved.Load(L"Dam"), PositionSetModel::E_Ok);
  ASSERT_EQ(moved.GetSet()->Positions.size(), 3u);
  place = moved.GetSet()->Positions[2]->Point->GetPosition();
  EXPECT_EQ(place.GetOrd3(), 57);
  double accuracy = 0;
  EXPECT_TRUE(place.GetQuality().GetCQ(3, accuracy));
  EXPECT_NEAR(accuracy, 0.003, 1e-6);
  run.Do({"start 15030", "f1", "f1", "f1", "answer 3", "f1", R"(see row "P3" "0.000" "1")"});
}

static void CompareWithTheHourBefore(RunC& run) {
  auto& set = *run.model.GetMonitoringSet();
  set.TolRefTime = Time::FT_Hour + 1;
  set.MeasErrorTimeout = 0;
  set.Tolerances.Set(ToleranceCollection::TK_2D, 0.01f);
  ASSERT_TRUE(run.model.Save());
  run.Do({"start 15030", "f1", "f1", R"(radio "At an interval")", "f1", "f1"});
}

TEST(WatchRun, ASlowSlopeIsComparedWithTheHourBefore) {
  RunC run;
  CompareWithTheHourBefore(run);
  for (const char* move : {"move P1 1020.008 2040 55", "move P1 1020.016 2040 55", "move P1 1020.024 2040 55"}) {
    run.sim(move);
    run.Do({"advance 3600", "tab 1", "tab 0"});  // no alarm stands before the page
  }
  run.ReadCycles();
  const auto& measured = run.GetMeasurements(0);
  ASSERT_EQ(measured.size(), 4u);
  const Position& prism = *run.model.GetMonitoringSet()->Positions[0];
  EXPECT_EQ(run.reader.FindReference(prism, measured[3]), &measured[2]);
  EXPECT_EQ(run.reader.FindReference(prism, measured[0]), nullptr);
  ASSERT_TRUE(run.reader.Load(*run.model.GetMonitoringSet(), Time::FT_Day + 1, {0, 1e6}));
  EXPECT_EQ(run.reader.FindReference(prism, run.GetMeasurements(0)[3]), &run.GetMeasurements(0)[0]) << "the oldest";
  run.sim("move P1 1020.040 2040 55");
  run.Do({"advance 3600", "expect message 9999", "answer 9999 2", "back", "answer 8001 4", "back", "back"});

  // Nobody watched for three days.
  run.s.Do("advance 259200");
  run.sim("move P1 1020.044 2040 55");
  run.Do({"f1", "f1", "f1", "answer 3", "f1", "advance 5", "tab 1", "back", "answer 8001 4", "back", "back", "back"});
  ResultsModel results(run.model.GetMonitoringSet());
  results.SetLastCycleBefore(run.ReadCycles()[4].Application.GetUniqueId());
  ASSERT_EQ(results.CalculateAll(), ResultsModel::E_Ok);
  const Measurement& last = results.GetMeasurements(prism).front();
  EXPECT_NEAR(results.Calculate(run.model.GetMonitoringSet()->Positions[0], last).NullRefPoint.x, 1020.04, 1e-4);
}

// Both have moved since, and the other one was watched all the time.
TEST(WatchRun, APrismThatWasHiddenForDaysIsComparedWithTheCycleThatSawItLast) {
  RunC run;
  auto& set = *run.model.GetMonitoringSet();
  set.Tolerances.Set(ToleranceCollection::TK_Length, 0.01f);
  set.Segments.Creation = SegmentDefinition::SC_AllPairs;
  CompareWithTheHourBefore(run);
  for (const char* move : {"move P2 1000 2050.008 56", "move P2 1000 2050.016 56", "hide P2"}) {
    run.sim(move);
    run.s.Do("advance 3600");
  }
  run.sim("move P1 1020.005 2040 55");
  run.s.Do("advance 259200");
  run.sim("show P2");
  run.sim("move P2 1000 2050.020 56");
  run.Do({"advance 3600", "tab 1", "back", "answer 8001 4", "back", "back"});  // no alarm stands before the page

  ResultsModel results(run.model.GetMonitoringSet());
  results.SetLastCycleBefore(std::prev(run.ReadCycles().end(), 2)->Application.GetUniqueId());
  ASSERT_EQ(results.CalculateAll(), ResultsModel::E_Ok);
  const PositionResults& p2 = results.GetPositionResults()[1];
  EXPECT_NEAR(p2.NullRefPoint.y, 2050.016, 1e-4);
  const SegmentMeasure& length = results.GetSegmentResults()[0].Measures.back();
  EXPECT_NEAR(length.RefLength, std::hypot(20, 10.016, 1), 1e-4);
  EXPECT_NEAR(length.Length, std::hypot(20.005, 10.020, 1), 1e-4);
}

// The controller lay there without a battery.
TEST(WatchRun, AClockThatWasSetBackBetweenTwoRunsRaisesNoAlarm) {
  RunC run;
  CompareWithTheHourBefore(run);
  const auto creep = [&](std::initializer_list<double> places) {
    for (const double east : places) {
      run.sim("move P1 " + std::to_string(east) + " 2040 55");
      run.s.Do("advance 3600");
      EXPECT_EQ(GUI::Screen().message, nullptr) << east;
    }
  };
  creep({1020.008, 1020.016, 1020.024, 1020.032});
  run.Do({"back", "answer 8001 4", "back", "back"});
  run.s.Invoke([] { BSS::ClockC::Instance().SetManual(BSS::ClockC::Instance().Now() - 3.0 / 24, 0); });
  run.Do({"f1", "f1", "f1", "f1"});
  creep({1020.040, 1020.048, 1020.056});
  run.Do({"back", "answer 8001 4", "back", "back", "back"});
}

TEST(WatchRun, AClockThatIsSetBackRaisesNoAlarmAndHidesNoResults) {
  RunC run;
  CompareWithTheHourBefore(run);
  const auto isAlarmed = [&](double east) {
    run.sim("move P1 " + std::to_string(east) + " 2040 55");
    run.s.Do("advance 3600");
    return GUI::Screen().message != nullptr;
  };
  for (const double east : {1020.008, 1020.016, 1020.024, 1020.032}) EXPECT_FALSE(isAlarmed(east)) << east;
  run.s.Invoke([] { BSS::ClockC::Instance().SetManual(CalendarToMjd(2005, 1, 1, 9, 1), 0); });
  for (const double east : {1020.040, 1020.048}) EXPECT_FALSE(isAlarmed(east)) << east;
  EXPECT_TRUE(isAlarmed(1020.064));
  run.Do({"answer 9999 2", "back", "answer 8001 4", "back", "back", R"(radio "See the results")", "f1", "f1", "f1",
          R"(see row "P2" "0.000" "8")"});

  // What is computed from the job later says the same.
  EXPECT_EQ(GetLastCycleNumber(*run.model.GetMonitoringSet()), 8);
  ResultsModel results(run.model.GetMonitoringSet());
  ASSERT_EQ(results.CalculateAll(), ResultsModel::E_Ok);
  const Position& p1 = *run.model.GetMonitoringSet()->Positions[0];
  std::string moved;
  for (const Measurement& m : results.GetMeasurements(p1)) {
    const Measurement* reference = results.FindReferenceMeasurement(p1, m);
    moved += StrFormatA("%.3f ", m.Place.x - (reference ? reference->Place : p1.Design).x);
  }
  EXPECT_EQ(moved, "0.000 0.008 0.008 0.008 0.008 0.008 0.008 0.016 ");
  const uint32_t sent = results.GetCycles()[6].Application.GetUniqueId();  // the last one still has to go out
  ResultsModel unsent(run.model.GetMonitoringSet());
  unsent.SetLastCycleBefore(sent);
  ASSERT_EQ(unsent.CalculateAll(), ResultsModel::E_Ok);
  EXPECT_EQ(unsent.GetCycles().size(), 1u);
}

TEST(WatchRun, AnAlarmThatStaysOpenHidesNoOther) {
  RunC run;
  auto& set = *run.model.GetMonitoringSet();
  set.MeasErrorTimeout = 0;
  set.Tolerances.Set(ToleranceCollection::TK_2D, 0.01f);
  ASSERT_TRUE(run.model.Save());
  run.Do({"start 15030", "f1", "f1", R"(radio "At an interval")", "f1", "f1"});
  for (const auto& moves : {std::pair("move P1 1020.05 2040 55", "move P1 1020 2040 55"),
                            {"move P2 1000.05 2050 56", "move P2 1000 2050 56"},
                            {"move P3 980.05 2040 57", "move P3 980 2040 57"}}) {
    run.sim(moves.first);
    run.s.Do("advance 3600");
    run.sim(moves.second);
  }
  run.s.Do("answer 9999 2");
  ASSERT_TRUE(GUI::Screen().message);
  for (const wchar_t* prism : {L"P2", L"P3"}) EXPECT_GE(GUI::Screen().message->text.Find(prism), 0) << prism;
  run.s.Do("answer 9999 2");
}

TEST(WatchRun, TheMasterLeadsToPrismsThatSlidWithIt) {
  RunC run;
  auto& set = *run.model.GetMonitoringSet();
  set.AsSolid = true;
  set.Positions[1]->IsMaster = true;
  set.Positions[1]->Last = set.Positions[1]->Design = {1000, 2150, 56};
  ASSERT_TRUE(run.model.Save());
  for (const char* move : {"move P1 1022.5 2040 55", "move P2 1002.5 2150 56", "move P3 982.5 2040 57"}) run.sim(move);
  run.Do({"start 15030", "f1", "f1", "f1", "f1", "advance 600"});
  for (const char* row : {R"(see row "P1" "2.500" "1")", R"(see row "P2" "2.500" "1")", R"(see row "P3" "2.500" "1")"})
    run.s.Do(row);
}

TEST(WatchRun, ABlunderIsNoMovement) {
  RunC run;
  auto& set = *run.model.GetMonitoringSet();
  set.UseBlunder = true;
  set.Blunder = 0.1f;
  ASSERT_TRUE(run.model.Save());
  run.sim("move P1 1020.2 2040 55");
  run.sim("move P2 1000.05 2050 56");
  run.Do({"start 15030", "f1", "f1", "f1", "f1", "advance 600"});
  run.s.Do(R"(see row "P2" "0.050" "1")");
  EXPECT_EQ(run.ReadCycles().size(), 1u);
  EXPECT_TRUE(run.GetMeasurements(0).empty());
  EXPECT_EQ(run.model.Load(L"Dam"), PositionSetModel::E_Ok);  // where the next cycle looks
  EXPECT_EQ(run.model.GetSet()->Positions[0]->Last.x, 1020);
  EXPECT_NEAR(run.model.GetSet()->Positions[1]->Last.x, 1000.05, 1e-4);
}

TEST(WatchRun, AFullCardCostsACycleAndNotTheRun) {
  RunC run;
  run.Do({"start 15030", "f1", "f1", "radio \"At an interval\"", "f1", "f1"});
  {
    const BSS::FullDeviceC full(0);
    run.Do({"advance 3700", "expect info \"The job could not be read or written.\""});
  }
  run.Do({"advance 3600"});
  const auto cycles = run.ReadCycles();
  ASSERT_EQ(cycles.size(), 2u);
  EXPECT_EQ(cycles[1].SetNumber, 3);
  EXPECT_EQ(run.GetMeasurements(2).size(), 2u);
}

TEST(WatchRun, APrismWhosePointIsGoneIsMissed) {
  RunC run;
  {
    ODM::DbTransactionC transaction(run.job);
    transaction.Begin();
    run.model.GetSet()->Positions[1]->Point->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);
    transaction.Commit();
  }
  run.Do({"start 15030", "f1", "f1", "expect message 9998", "answer 9998 2", "f1", "f1"});
  EXPECT_EQ(run.ReadCycles().size(), 1u);
}

TEST(WatchRun, RestartsAsPlanned) {
  RunC run;
  run.Do({"start 15030", "shf1", "tab 3", R"(choose "Restart the program" "By the calendar")",
          R"(choose "Repeat every" "1 day")", R"(type "First at" "08:10:00")", "f1", "f1", "f1",
          R"(radio "At an interval")", "f1", "f1", "advance 625"});
  EXPECT_FALSE(ABL::RestartC::IsRequested());
  run.s.Invoke([] { GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 77, L"An alarm"); });
  run.Do({"advance 10"});
  EXPECT_TRUE(ABL::RestartC::IsRequested());
  EXPECT_EQ(ABL::RestartC::GetFirstApp(), 15030);
}
}
