#include "Survey.h"

#include "Instrument.h"
#include "MeasBase.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "app/Jobs.h"
#include "job/Transaction.h"
#include "job/Values.h"
#include "measure/MeasError.h"
#include "measure/Setup.h"
#include "measure/SubControllers.h"

namespace TBL {
using SIM::GON;

TEST_F(SurveyTest, OneKeyMeasuresAndStoresThePointWithAllThatBelongsToIt) {
  Start();
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"1");
  survey->GetSurveyModel()->SetAnnotation(1, L"kerb");
  s.F(1);
  const auto points = Stored(L"1");
  ASSERT_EQ(points.size(), 1u) << s.Dump();
  EXPECT_NEAR(points[0]->GetPosition().GetOrd1(), 2040, 1e-6);
  EXPECT_NEAR(points[0]->GetPosition().GetOrd2(), 1030, 1e-6);
  EXPECT_NEAR(points[0]->GetPosition().GetOrd3(), 52, 1e-6);
  EXPECT_EQ(points[0]->GetPosition().GetCoordinateSourcePos(), 80);
  StringC note;
  EXPECT_EQ(ODM::DbTechnicalPointGenResultAccessorC(points[0]).GetPointAnnotation(1, note), 0);
  EXPECT_EQ(note, L"kerb");

  const auto measurement = survey->GetMeasResults()->GetMeasRef();
  ASSERT_TRUE(measurement.IsValid());
  EXPECT_TRUE(measurement->GetResultTechPoint() == points[0]);
  EXPECT_NEAR(measurement->GetMeasData().GetHzAngle() / GON, 40.966553, 1e-6);
  ASSERT_TRUE(measurement->GetInstrumentSetup().IsValid());
  EXPECT_EQ(measurement->GetInstrumentSetup()->GetSetupData().GetStationId(), L"ST1");
  EXPECT_EQ(measurement->GetInstrumentSetup()->GetStationPoint()->GetPointId(), L"ST1");
  EXPECT_EQ(measurement->GetCalibration()->GetInstrument(), measurement->GetInstrumentSetup()->GetInstrument());

  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"2");
  EXPECT_EQ(survey->finished, std::vector<int>{MR_Ok});
  EXPECT_FALSE(survey->IsDistanceMeasured()) << "the next store needs a new distance";
  s.F(3);
  s.ExpectMessage(261);
  s.Answer(261, 2);
  EXPECT_EQ(survey->finished, (std::vector<int>{MR_Ok, MR_Fail}));
  sim("tps off");
  s.F(3);
  EXPECT_EQ(survey->finished, (std::vector<int>{MR_Ok, MR_Fail, MR_Fail})) << "the last angles are no new point";
  EXPECT_TRUE(Stored(L"2").empty());
  sim("tps on");
  s.F(2);
  sim("tps off");
  s.F(3);
  EXPECT_TRUE(survey->IsDistanceMeasured()) << "it waits";
  sim("tps on");
  s.F(3);
  EXPECT_EQ(Stored(L"2").size(), 1u);
  s.Back();
  s.Finish();
}

TEST_F(SurveyTest, HooksComeInTheirOrder) {
  Start();
  sim("print log");
  SIM::Scene().hooks.clear();
  s.F(1);
  EXPECT_EQ(sim("print log"), "UpdateDisplay(1)\nStore=1\nFinished(0)\nUpdateDisplay(1)\n");
  s.F(2);
  EXPECT_EQ(survey->finished.size(), 1u) << "a single distance is no list";
  EXPECT_TRUE(survey->IsDistanceMeasured());
  s.F(3);
  EXPECT_EQ(Stored(L"2").size(), 1u);
}

// One sight of 50 m is good for 0.691 mm in plan and 0.553 mm in height.
TEST_F(SurveyTest, AMeanIsAsGoodAsItsMeasurementsAndTheirSpread) {
  struct CaseS {
    std::vector<std::pair<double, double>> places;  // easting and height
    double plan, height;
  };
  const CaseS cases[] = {{{{1030, 52}, {1030, 52}}, 0.691e-3 / std::sqrt(2), 0.553e-3 / std::sqrt(2)},
                         {{{1030, 52}, {1030.08, 52}}, 0.04, 0.553e-3 / std::sqrt(2)},
                         {{{1030, 52}, {1030, 52}, {1030, 52.06}}, 0.691e-3 / std::sqrt(3), 0.02}};
  Start();
  for (const CaseS& c : cases) {
    const StringC id = L"M" + StringC(std::to_wstring(&c - cases));
    for (const auto& [easting, height] : c.places) {
      sim(StrFormatA("move P1 %.3f 2040 %.3f", easting, height));
      survey->GetSurveyModel()->SetPointId(id);
      s.F(1);
      if (!Stored(id.c_str()).empty() && survey->GetSurveyModel()->GetPointId() == id) s.Answer(65, GUI::FK2);
    }
    const auto means = Stored(id.c_str(), SDI::PositionC::CC_Averaged);
    ASSERT_EQ(means.size(), 1u) << s.Dump();
    double plan = 0, height = 0;
    const SDI::QualityC& quality = means[0]->GetPosition().GetQuality();
    EXPECT_TRUE(quality.GetCQ(2, plan) && quality.GetCQ(1, height));
    EXPECT_NEAR(plan, c.plan, 5e-6) << id.ToUtf8();
    EXPECT_NEAR(height, c.height, 5e-6) << id.ToUtf8();
  }
}

TEST_F(SurveyTest, AnExistingIdAsksOnce) {
  Start();
  s.F(1);
  survey->GetSurveyModel()->SetPointId(L"1");
  sim("move P1 1030.02 2040 52");
  s.F(1);
  s.Answer(65, GUI::FK6);  // cancel
  EXPECT_EQ(Stored(L"1").size(), 1u);
  s.F(1);
  s.Answer(65, GUI::FK2);  // one more for the average
  ASSERT_EQ(Stored(L"1").size(), 2u);
  ASSERT_EQ(Stored(L"1", SDI::PositionC::CC_Averaged).size(), 1u);
  EXPECT_NEAR(Stored(L"1", SDI::PositionC::CC_Averaged)[0]->GetPosition().GetOrd2(), 1030.01, 1e-6);
  EXPECT_TRUE(survey->GetMeasResults()->IsAveraged());
  EXPECT_FALSE(survey->GetMeasResults()->GetAverageHelper()->IsOutOfLimit());

  survey->GetSurveyModel()->SetPointId(L"1");
  sim("move P1 1031 2040 52");
  s.F(1);
  s.Answer(65, GUI::FK4);  // overwrite
  ASSERT_EQ(Stored(L"1").size(), 1u);
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd2(), 1031, 1e-6);
}

TEST_F(SurveyTest, OverwritingReplacesTheCodeOfTheSightAlone) {
  Fill("code Tree kind=3\ncode Post kind=3\ncode Bin kind=3\npoint 1\n  code Post\n");
  Start();
  const auto measure = [&](const wchar_t* code) {
    survey->GetSurveyModel()->SetPointId(L"1");
    survey->GetSurveyModel()->SetCode(ABL::FindPointCode(*job, code));
    s.F(1);
  };
  measure(L"Tree");
  for (const wchar_t* code : {L"Bin", L""}) {  // without a code it stays what it was
    measure(code);
    s.Answer(65, GUI::FK4);
    const auto codes = QVB::ReadCodes(Stored(L"1").at(0));
    ASSERT_EQ(codes.size(), 2u);
    EXPECT_EQ(codes[0].name, StringC(L"Post"));
    EXPECT_EQ(codes[1].name, StringC(L"Bin"));
  }
}

// Values of the code that the user has typed or seen on a page of his own are stored, others stay.
TEST_F(SurveyTest, APointThatIsMeasuredWithItsOwnCodeKeepsWhatNoPageShows) {
  Fill(
      "code Tree kind=3\n  attribute Height default=5.5\n  attribute Kind\n"
      "point 1\n  position class=35 north=2040 east=1030 height=50\n  code Tree Height=3.5 Kind=\"Oak\"\n");
  Start();
  auto* model = survey->GetSurveyModel();
  model->SetCode(ABL::FindPointCode(*job, L"Tree"));
  for (const double height : {3.5, 4.5}) {
    model->SetPointId(L"1");
    if (height == 4.5) model->SetCodeAttributeValue(0, ODM::DbVariantC(ODM::DbVariantC::VT_Real, height));
    s.F(1);
    s.Answer(65, GUI::FK4);
    const auto values = QVB::ReadCode(Stored(L"1").at(0)).attributes;
    EXPECT_EQ(values.at(0).value.GetReal(), height);
    EXPECT_EQ(values.at(1).value.GetString(), StringC(L"Oak"));
  }
  model->SetPointId(L"1");
  model->SetQuickCode(model->GetCode());
  s.F(1);
  s.Answer(65, GUI::FK4);
  EXPECT_EQ(QVB::ReadCode(Stored(L"1").at(0)).attributes.at(0).value.GetReal(), 4.5) << "a key shows none";
  const auto line = ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_FIRST_ATTRIBUTE, model);
  model->SetCode(model->GetCode());
  s.F(1);
  EXPECT_EQ(QVB::ReadCode(Stored(L"2").at(0)).attributes.at(0).value.GetReal(), 5.5);
  model->SetPointId(L"1");
  s.F(1);
  s.Answer(65, GUI::FK4);
  EXPECT_EQ(QVB::ReadCode(Stored(L"1").at(0)).attributes.at(0).value.GetReal(), 5.5);

  Fill("code Tree\n  attribute Group\n  attribute Height default=5.5\n  attribute Kind\n");  // a newer code list
  model->TakeCode(QVB::ReadCode(Stored(L"1").at(0)).instance);
  EXPECT_EQ(model->GetCodeAttributeValue(2).GetString(), StringC(L"Oak"));
  model->SetCode(model->GetCode());
  model->SetPointId(L"1");
  s.F(1);
  s.Answer(65, GUI::FK4);
  EXPECT_EQ(QVB::ReadCode(Stored(L"1").at(0)).attributes.at(2).value.GetString(), StringC(L"Oak"));
}

TEST_F(SurveyTest, OverwritingLeavesTheTargetsOfAStation) {
  Fill(
      "application Station kind=2 type=1\nsetup FS app=Station\n"
      "point K3\n  position class=35 north=2000 east=1010 app=Station\n");
  Start();
  for (int i = 0; i < 2; ++i) {
    survey->GetSurveyModel()->SetPointId(L"K3");
    s.F(1);
    s.Answer(65, GUI::FK4);
    EXPECT_EQ(Stored(L"K3").size(), 2u);
  }
}

TEST_F(SurveyTest, AStationRestsOnAKnownPointThatIsOverwritten) {
  ODM::DbTPSMeasurementRefC sight;
  ODM::DbPointResultRefC target;
  Fill(
      "application Station kind=2 type=10073\nsetup FS app=Station\npoint K3\n  position class=35 north=2000 "
      "east=1010\n");
  s.Invoke([&] {
    const auto known = Stored(L"K3").front();
    const auto station = job->FindApplication(L"Station", 10073);
    ODM::DbTransactionC writing(job);
    writing.Begin();
    sight = job->Create<ODM::DbTPSMeasurementC>();
    sight->SetApplication(station);
    sight->SetResultTechPoint(known);
    target = job->Create<ODM::DbPointResultC>();
    target->SetApplication(station);
    target->GetGenericResult("SetupTarget", true)->SetField("_Source", ODM::DbVariantC(known));
    STP::CurrentRecordsC::GetSetup()->SetBacksightPoint(known);
    writing.Commit();
    EXPECT_TRUE(STP::SetupHelperC::IsStationOfJob());
  });
  Start();
  survey->GetSurveyModel()->SetPointId(L"K3");
  s.F(1);
  s.Answer(65, GUI::FK4);
  ASSERT_EQ(Stored(L"K3").size(), 1u);
  EXPECT_TRUE(sight->GetResultTechPoint() == Stored(L"K3")[0]);
  ODM::DbVariantC known;
  EXPECT_TRUE(target->GetGenericResult("SetupTarget")->GetField("_Source", known));
  EXPECT_TRUE(known.GetTechPointRef() == Stored(L"K3")[0]);
  EXPECT_FALSE(STP::SetupHelperC::IsStationOfJob()) << "its backsight lies elsewhere";
}

TEST_F(SurveyTest, FailuresAreToldAndEndTheList) {
  Start();
  s.F(2);
  EXPECT_TRUE(survey->IsDistanceMeasured());
  sim("hide P1");
  s.F(1);
  s.Answer(1454, 32);  // cancel
  EXPECT_FALSE(survey->IsDistanceMeasured()) << "the former one stays beside the new direction";
  EXPECT_EQ(survey->finished, std::vector<int>{MR_Fail});
  s.F(1);
  sim("show P1");
  s.Answer(1454, 16);  // again
  EXPECT_EQ(Stored(L"1").size(), 1u);
  sim("hide P1");
  s.F(1);
  s.Answer(1454, 2048);  // search
  EXPECT_TRUE(Stored(L"2").empty()) << "it has found another prism";
  s.F(1);
  EXPECT_EQ(Stored(L"2").size(), 1u) << "the user wants that one";
  sim("show P1");
  sim("aim P1");

  struct SilentC : MeasErrorHandlerC {
    int HandleMeasError(int error, int source, int) override {
      errors.push_back({error, source});
      return errors.size() < 4 ? 3 : 5;
    }
    std::vector<std::pair<int, int>> errors;
  } silent;
  silent.Activate();
  sim("fail 26 100");
  s.F(1);
  EXPECT_EQ(silent.errors, (std::vector<std::pair<int, int>>(4, {26, 5}))) << "repeated as long as the handler says so";
  sim("fail off");
  EXPECT_EQ(survey->finished.back(), MR_Fail);
  EXPECT_EQ(silent.TakeLastError(), 26);
  EXPECT_EQ(silent.TakeLastError(), 1);

  struct AgainC : MeasErrorHandlerC {
    int HandleMeasError(int, int, int) override { return ++asked, HK_Repeat; }
    int asked = 0;
  } again;
  again.Activate();
  sim("tilt 0.1 0");
  s.Invoke([&] { survey->StartMeas({STEP_CheckLevel}); });
  s.Advance(0.1);
  EXPECT_EQ(again.asked, 51) << "no step is repeated for ever";
}

TEST_F(SurveyTest, ADistanceBelongsToItsDirectionAndItsStation) {
  Start();
  s.F(2);  // P1
  sim("aim P2");
  s.F(3);
  s.Answer(261, 2);  // measure first
  EXPECT_TRUE(Stored(L"1").empty());
  s.F(2);
  sim("turn 0.01 100.77");  // a touch: the pole sways by a centimetre
  s.F(3);
  ASSERT_EQ(Stored(L"1").size(), 1u);
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd1(), 2050, 1e-6);

  sim("aim P2");
  s.F(2);
  s.Invoke([] {
    TPI::InstrumentSetupC setup;
    setup.Get();
    setup.SetHzOrientationCorr(setup.GetHzOrientationCorr() + 50 * GON);
    setup.Activate();
  });
  s.F(3);
  s.Answer(261, 2);
  EXPECT_TRUE(Stored(L"2").empty()) << "measured before the station was turned";

  using CorrectionsT = TPI::CorrectionsC;
  const std::function<void(CorrectionsT&)> changes[] = {
      [](CorrectionsT& now) {
        now.UpdateFlags(CorrectionsT::CF_Individual, 0);
        now.SetScaleFactor(0.9996);
      },
      [](CorrectionsT& now) { now.SetPpmAtmospheric(40); },
      [](CorrectionsT& now) { now.SetRefractionCoefficient(0.2); },
  };
  for (const auto& change : changes) {
    sim("aim P2");
    s.F(2);
    s.Invoke([&] {
      CorrectionsT corrections;
      corrections.Get();
      change(corrections);
      corrections.Activate();
    });
    s.F(3);
    s.Answer(261, 2);
    EXPECT_TRUE(Stored(L"2").empty()) << "its record would name other corrections than it has";
  }
}

TEST_F(SurveyTest, ADistanceBelongsToItsScreen) {
  struct DirectionC : MeasurementC {
    bool Store() override {
      sight = GetSurveyModel()->GetMeasData();
      return true;
    }
    TPI::MeasDataC sight;
  };
  Start();
  sim("aim P2");
  s.F(2);
  {
    DirectionC above;
    above.SetSurveyModel(new SurveyModelC);
    s.Invoke([&] { above.ActivateMeasurement(); });
    s.Invoke([&] { EXPECT_TRUE(above.ExecuteStore()); });
    EXPECT_TRUE(above.sight.IsHorizontalAngleValid());
    EXPECT_FALSE(above.sight.IsSlopeDistValid()) << "the survey's";
    sim("turn 50 100");
    s.Invoke([&] { EXPECT_TRUE(above.ExecuteStore()); });
    EXPECT_NEAR(above.sight.GetHzAngle() / GON, 50, 1e-6);
  }
  sim("aim P2");
  s.F(3);
  ASSERT_EQ(Stored(L"1").size(), 1u) << "the page still shows it";
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd1(), 2050, 1e-6);
}

TEST_F(SurveyTest, BothFacesOfASpireAreStoredAsTheirMean) {
  sim("error c=0.0100 index=0.0100");
  Start();
  survey->SetDistMandatory(false);
  sim("hide P1");  // nothing there that a distance could be measured to
  StoreBothFaces(SurveyC::TURN_ByItself, SurveyC::FIRST_TakeShown);
  ASSERT_EQ(survey->finished, std::vector<int>{MR_Ok}) << s.Dump();
  const auto stored = survey->GetMeasResults()->GetMeasRef();
  ASSERT_TRUE(stored.IsValid());
  EXPECT_EQ(stored->GetMeasData().GetFaceKind(), TPI::MeasDataC::FK_Mean);
  EXPECT_NEAR(stored->GetMeasData().GetHzAngle() / GON, 40.966553, 1e-6);
}

TEST_F(SurveyTest, ADirectionIsNotStoredWhileTheInstrumentIsTilted) {
  Start();
  survey->SetDistMandatory(false);
  sim("tilt 3 0");
  s.F(3);
  EXPECT_EQ(s.Infos(), std::vector<StringC>{L"The instrument is not level."});
  sim("tilt 0 0");
  s.F(3);
  s.Answer(0, 3);  // the station still holds
  EXPECT_EQ(s.Infos().back(), StringC(L"Point 1 stored."));
}

TEST_F(SurveyTest, BothFacesBecomeOnePoint) {
  sim("error c=0.0100 index=0.0100");
  Start();
  StoreBothFaces(SurveyC::TURN_ByItself, SurveyC::FIRST_Measure);
  ASSERT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd2(), 1030, 1e-5);
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd3(), 52, 1e-5);
  EXPECT_EQ(survey->GetMeasResults()->GetMeasRef()->GetMeasData().GetFaceKind(), TPI::MeasDataC::FK_Mean);
  survey->GetSurveyModel()->SetPointId(L"TOOL");  // with the distance there is, and there is none
  StoreBothFaces(SurveyC::TURN_ByItself, SurveyC::FIRST_TakeShown);
  EXPECT_EQ(Stored(L"TOOL").size(), 1u) << s.Dump();
  survey->GetSurveyModel()->SetPointId(L"2");

  // the setting: two presses make one point
  survey->GetSurveyModel()->SetTwoFaceMode(1);
  s.F(1);
  EXPECT_TRUE(Stored(L"2").empty());
  s.Do("expect info \"Aim at the same target in the other face, then measure.\"");
  EXPECT_TRUE(survey->IsFirstFaceMeasured()) << "held through the end of the list";
  s.F(1);
  ASSERT_EQ(Stored(L"2").size(), 1u);
  EXPECT_NEAR(Stored(L"2")[0]->GetPosition().GetOrd2(), 1030, 1e-5);

  // by hand: the user brings the telescope over
  survey->GetSurveyModel()->SetTwoFaceMode(0);
  sim("caps -0x8");
  StoreBothFaces(SurveyC::TURN_AtTrigger, SurveyC::FIRST_Measure);
  ASSERT_TRUE(survey->IsWaitingForSecondFaceMeasTrigger());
  s.Invoke([&] { EXPECT_FALSE(survey->TriggerSecondFace()) << "still the first face"; });
  sim(TPI::Sensor()->GetFace() == 1 ? "face 2" : "face 1");
  s.Invoke([&] { EXPECT_TRUE(survey->TriggerSecondFace()); });
  EXPECT_EQ(Stored(L"3").size(), 1u);
}

TEST_F(SurveyTest, ListsRunUnattendedForEver) {
  Start();
  survey->SetUnattended(true);
  MeasMethodC list = List({1, 3, 13, 5});
  list.SetAutomatic(1);
  int rounds = 0;
  survey->onFinished = [&](int) {
    if (++rounds >= 100) return;
    survey->GetSurveyModel()->SetPointId(L"TARGET");
    EXPECT_TRUE(survey->StartMeas(list, 40.966553 * GON, 1.55, false));
  };
  s.Invoke([&] { survey->onFinished(0); });
  EXPECT_EQ(rounds, 100);
  EXPECT_EQ(Stored(L"TARGET").size(), 99u) << "an id that exists gets one more measurement";

  survey->onFinished = nullptr;
  sim("hide P1");
  s.Invoke([&] { survey->StartMeas(list, 1, 1.55, false); });
  EXPECT_EQ(survey->finished.back(), MR_Fail);
  EXPECT_TRUE(s.Messages().empty()) << "nobody stands there to answer";

  sim("show P1");
  sim("aim P1");
  MeasMethodC sight = List({3, 7, 5});
  sight.SetMeasOnly(true);
  s.Invoke([&] { survey->StartMeas(sight); });
  EXPECT_EQ(survey->finished.back(), MR_Ok);
  EXPECT_EQ(Stored(L"TARGET").size(), 99u) << "taken over, not stored";
  EXPECT_TRUE(survey->IsDistanceMeasured());
}

TEST_F(SurveyTest, TrackingStoresWithoutStopping) {
  s.Invoke([] {
    TPI::MeasConfigC config;
    config.Get();
    config.SetEDMMode(TPI::MeasDataC::EM_Tracking);
    config.Activate();
  });
  Start();
  s.F(2);
  s.Advance(1);
  EXPECT_TRUE(survey->IsDistanceMeasured());
  sim("tps off");
  s.Advance(1);
  EXPECT_EQ(survey->GetMeasState(), SS_Ready);
  EXPECT_FALSE(survey->IsDistanceMeasured()) << "the prism is carried on meanwhile";
  sim("tps on");
  s.F(2);  // the key is there again
  EXPECT_EQ(survey->GetMeasState(), SS_Tracking);
  s.Advance(1);
  s.F(1);
  s.Advance(1);
  s.F(1);
  EXPECT_EQ(Stored(L"1").size() + Stored(L"2").size(), 2u) << s.Dump();
  EXPECT_EQ(survey->GetMeasState(), SS_Tracking);
  s.F(2);
  s.F(2);
  s.F(1);  // before the first distance: the pole may have come nearer on the same line
  s.Answer(261, GUI::MessageDialogC::MBR_Ok);
  s.Advance(1);
  for (const int key : {2, 2, 2}) s.F(key);
  s.Invoke([&] {
    TPI::MeasDataC corrected = survey->GetSurveyModel()->GetMeasData();
    corrected.SetOffsetRight(0.2);
    survey->SetMeasData(corrected);
  });
  s.F(3);  // nor after Stop, also with another offset
  s.Answer(261, GUI::MessageDialogC::MBR_Ok);
  s.F(2);
  survey->GetSurveyModel()->SetPointId(L"1");
  s.Advance(1);
  s.F(1);
  sim("hide P1");
  s.Advance(1);
  s.Answer(65, GUI::FK4);
  EXPECT_EQ(Stored(L"1").at(0)->GetPosition().GetNumOfDimensions(), 3) << "measured before the question";
  s.Advance(3);
  EXPECT_EQ(std::ranges::count(s.Infos(), L"No distance: the telescope sees no prism."), 1) << "said once";
  EXPECT_FALSE(survey->IsDistanceMeasured()) << "the prism may be elsewhere by now";
  s.Back();  // stops and stays
  EXPECT_EQ(survey->GetMeasState(), SS_Ready);
  EXPECT_FALSE(TPI::Sensor()->IsTrackDistance());
  EXPECT_EQ(survey->finished.back(), MR_Aborted);
  s.Back();
  s.Finish();
}

void TakeMeansOfTen() {
  TPI::MeasConfigC config;
  config.Get();
  config.SetEDMMode(TPI::MeasDataC::EM_Averaging);
  config.SetAvgNumber(10);
  config.Activate();
}

TEST_F(SurveyTest, AveragingEndsByItself) {
  sim("noise on");
  s.Invoke(TakeMeansOfTen);
  Start();
  s.F(1);
  EXPECT_EQ(survey->GetMeasState(), SS_Averaging);
  sim.Idle(std::chrono::seconds(30));
  EXPECT_EQ(survey->GetMeasState(), SS_Ready);
  ASSERT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  EXPECT_EQ(survey->GetMeasResults()->GetMeasRef()->GetMeasData().GetDistanceCount(), 10);

  s.F(1);
  sim("tps off");
  s.Advance(1);
  s.Answer(0, 2);
  sim("tps on");
  s.F(1);
  EXPECT_EQ(survey->GetMeasState(), SS_Averaging) << "the key is there again";
  sim.Idle(std::chrono::seconds(30));
  EXPECT_EQ(Stored(L"2").size(), 1u);

  s.F(2);
  sim.Idle(std::chrono::seconds(30));
  EXPECT_TRUE(survey->IsDistanceMeasured());
  sim("hide P1");  // a distance that never comes
  s.AnswerAlways(1454, 32);
  s.F(1);
  sim.Idle(std::chrono::seconds(30));
  EXPECT_FALSE(survey->IsDistanceMeasured()) << "the former mean stays beside the new direction";
  EXPECT_EQ(survey->finished.back(), MR_Fail);
  EXPECT_EQ(s.Infos().back(), StringC(L"No distance: the telescope sees no prism."));
}

TEST_F(SurveyTest, DistancesThatKeepComingFailLikeSingleOnes) {
  Start();
  const auto measure = [this] {
    s.F(1);
    s.Advance(0.5);
  };
  const auto answer = [this](int message, int value) {
    s.Answer(message, value);
    s.Advance(9);
  };
  for (const auto mode : {TPI::MeasDataC::EM_Standard, TPI::MeasDataC::EM_Tracking, TPI::MeasDataC::EM_Averaging}) {
    s.Invoke([&] {
      TPI::MeasConfigC config;
      config.Get();
      config.SetEDMMode(mode);
      config.Activate();
    });
    const StringC id = StringC::Formatted(L"M%d", int(mode));
    const auto getNorth = [&] { return Stored(id.c_str()).at(0)->GetPosition().GetOrd1(); };
    survey->GetSurveyModel()->SetPointId(id);
    sim("aim P1");
    sim("hide P1");
    measure();
    answer(1454, 2048);  // search
    EXPECT_EQ(survey->finished.back(), MR_Fail) << "it has found another prism";
    EXPECT_EQ(survey->GetMeasState(), SS_Ready);
    sim("hide P2");
    measure();
    answer(1454, 2048);
    answer(0, 2);  // none there
    sim("aim P2");
    measure();
    sim("show P2");
    s.Advance(3);  // it is back while the question is open
    EXPECT_TRUE(Stored(id.c_str()).empty());
    answer(1454, 16);  // again
    ASSERT_EQ(Stored(id.c_str()).size(), 1u) << s.Dump();
    EXPECT_NEAR(getNorth(), 2050, 0.001);
    sim("show P1");
  }

  measure();
  for (const char* line : {"hide P1", "hide P2"}) sim(line);
  s.Advance(12);
  s.Answer(1454, 32);  // in the middle of a mean
  for (const char* line : {"show P2", "radio 9000"}) sim(line);
  s.F(1);
  s.Advance(12);
  s.Answer(254, 2);  // late
}

TEST_F(SurveyTest, TellsWhatWasChosenDuringTheDistanceAndCountsForItsPoint) {
  sim("speed 1");
  Start();
  s.F(1);
  s.Do("type \"Reflector height\" \"1.7\"");
  sim.Idle(std::chrono::seconds(30));
  ASSERT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  EXPECT_EQ(s.Infos().back(), StringC(L"Point 1 stored with reflector height 1.700 m."));
  s.F(1);
  sim.Idle(std::chrono::seconds(30));
  EXPECT_EQ(s.Infos().back(), StringC(L"Point 2 stored."));
  for (const char* line : {"file codes.txt code Post kind=3", "fill codes.txt"}) s.Do(line);
  s.F(1);
  s.Invoke([this] { survey->GetSurveyModel()->SetCode(ABL::FindPointCode(*ABL::GetMeasJob(), L"Post")); });
  sim.Idle(std::chrono::seconds(30));
  EXPECT_EQ(s.Infos().back(), StringC(L"Point 3 stored with code Post."));
  s.F(2);
  s.Do("type \"Reflector height\" \"1.8\"");
  s.Invoke([this] { survey->StopMeas(); });
  s.F(1);
  sim.Idle(std::chrono::seconds(30));
  EXPECT_EQ(s.Infos().back(), StringC(L"Point 4 stored.")) << "typed before its distance";
}

TEST_F(SurveyTest, AMeanBeginsAnewWhereTheTelescopeHasTurned) {
  s.Invoke(TakeMeansOfTen);
  Start();
  s.F(1);
  s.Advance(1);
  s.Invoke([] {
    EXPECT_TRUE(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_SEARCH_LEFT));  // finds P2
  });
  sim.Idle(std::chrono::seconds(30));
  ASSERT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd2(), 1000, 0.001);
}

TEST_F(SurveyTest, AMeanBeginsAnewAfterTheInstrumentWasLevelled) {
  s.Invoke(TakeMeansOfTen);
  Start();
  s.F(2);
  s.Advance(1);
  sim("tilt 3 0");
  s.Advance(1);
  EXPECT_EQ(s.Infos().back(), StringC(L"The instrument is not level."));
  sim("tilt 0 0");
  s.Advance(1.5);
  EXPECT_EQ(survey->GetMeasState(), SS_Averaging);
  s.Advance(1);
  EXPECT_EQ(survey->GetMeasState(), SS_Ready);
}

TEST_F(SurveyTest, AMeanBeginsAnewWhereALostPrismIsFoundAgain) {
  s.Invoke([] {
    TakeMeansOfTen();
    TPI::MeasConfigC config;
    config.Get();
    config.SetATRMode(TPI::MeasDataC::AM_Lock);
    config.Activate();
  });
  Start();
  sim("move P1 1030 2040 51");
  sim("aim P1");
  s.F(1);
  s.Advance(1);
  sim("hide P1");
  s.Advance(1);
  sim("move P1 1031 2040 51");
  sim("show P1");
  s.Advance(10);
  ASSERT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd2(), 1031, 0.001);
}

TEST_F(SurveyTest, ASecondBaseTakesTheInstrumentAndGivesItBack) {
  s.Invoke(TakeMeansOfTen);
  Start();
  s.F(2);
  {
    MeasurementC above;
    above.SetSurveyModel(new SurveyModelC);
    s.Invoke([&] { above.ActivateMeasurement(); });
    EXPECT_EQ(TPI::InstrumentC::Instance().GetClaims(), 0) << "nobody waits for the mean";
    EXPECT_EQ(ABL::SurveyModelC::GetActive(), above.GetSurveyModel());
    s.Invoke([&] {
      TPI::MeasConfigC config;
      config.Get();
      config.SetReflectorHeight(2);
      config.Activate();
    });
    EXPECT_EQ(survey->GetSurveyModel()->GetMeasConfig().GetReflectorHeight(), 0);
  }
  EXPECT_EQ(ABL::SurveyModelC::GetActive(), survey->GetSurveyModel());
  EXPECT_EQ(survey->GetSurveyModel()->GetMeasConfig().GetReflectorHeight(), 2);
}

TEST_F(SurveyTest, APointIsMeasuredToItsEndBeneathAnotherSurvey) {
  sim("radio 400");
  Start();
  for (const auto mode : {TPI::MeasDataC::EM_Averaging, TPI::MeasDataC::EM_Tracking}) {
    s.Invoke([&] {
      TPI::MeasConfigC config;
      config.Get();
      config.SetEDMMode(mode);
      config.Activate();
    });
    const StringC id = survey->GetSurveyModel()->GetPointId();
    s.F(1);
    MeasurementC above;
    above.SetSurveyModel(new SurveyModelC);
    s.Invoke([&] { above.ActivateMeasurement(); });
    EXPECT_TRUE(Stored(id.c_str()).empty());
    EXPECT_FALSE(ContinuousMeasurementCrossApps(&above).HasSharedTracking()) << "the distances are for that point";
    sim.Idle(std::chrono::seconds(30));
    EXPECT_EQ(Stored(id.c_str()).size(), 1u) << s.Dump();
    EXPECT_NE(above.GetSurveyModel()->GetPointId(), id);
    EXPECT_FALSE(survey->IsDistanceMeasured()) << "the next point needs a new one";
  }
}

TEST_F(SurveyTest, AMeanKeepsItsReflectorHeightBeneathAnAppWithAnotherOne) {
  s.Invoke(TakeMeansOfTen);
  Start();
  const auto setHeight = [this](float height) {
    s.Invoke([height] {
      TPI::MeasConfigC config;
      config.Get();
      config.SetReflectorHeight(height);
      config.Activate();
    });
  };
  setHeight(1.5f);
  for (const int key : {1, 2}) {
    const StringC id = survey->GetSurveyModel()->GetPointId();
    s.F(key);
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    app->SetController(std::make_unique<GUI::ControllerC>());
    auto* front = app.get();
    s.Start(std::move(app), 20001);
    setHeight(0);
    sim.Idle(std::chrono::seconds(30));
    TPI::MeasConfigC config;
    config.Get();
    EXPECT_EQ(config.GetReflectorHeight(), 0);
    setHeight(1.5f);
    s.Invoke([&] { front->Close(GUI::EC_KEY_ESC); });
    if (key == 2) s.F(3);
    ASSERT_EQ(Stored(id.c_str()).size(), 1u) << s.Dump();
    EXPECT_NEAR(Stored(id.c_str())[0]->GetPosition().GetOrd3(), 50.5, 1e-4);
  }
}

TEST_F(SurveyTest, LinesShowTheModelAndWriteBack) {
  Start();
  s.Do("type 230 \"A9B\"");
  s.Do("type 421 \"1.5\"");
  s.F(1);
  ASSERT_EQ(Stored(L"A9B").size(), 1u) << s.Dump();
  EXPECT_NEAR(Stored(L"A9B")[0]->GetPosition().GetOrd3(), 50.5, 1e-6);
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"A10B");
  s.Do("choose 488 \"Orrin Round Prism\"");
  s.Key('3');
  s.F(1);
  EXPECT_EQ(survey->GetMeasResults()->GetMeasRef()->GetMeasData().GetReflectorName(), L"360 Prism") << s.Dump();
  s.Do("choose 488 \"Orrin Round Prism\"");
  s.F(2);
  auto* dialog = static_cast<GUI::StandardDialogC*>(survey->GetDialog(1));
  EXPECT_NEAR(dialog->GetCtrlAs<GUI::ComboLineCtrlC>(ABL::LINE_SLOPE_DISTANCE)->GetValueInputCtrl()->GetValue(), 50.002,
              0.01);
  sim("turn 12.5 99");
  const auto* hz = dialog->GetCtrlAs<GUI::ComboLineCtrlC>(ABL::LINE_HZ)->GetValueInputCtrl();
  EXPECT_NEAR(hz->GetValue(), 12.5 * GON, 1e-9);
  sim("tps off");
  EXPECT_TRUE(hz->IsEmpty());
  sim("tps on");
  EXPECT_NEAR(hz->GetValue(), 12.5 * GON, 1e-9);
  EXPECT_EQ(ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_REFLECTOR_HEIGHT, new GUI::ModelC), nullptr);
}

// The mark lies 30 m east and 40 m north of the instrument, below a 360 Prism on a pole of 1.500 m.
TEST_F(SurveyTest, AReflectorThatIsCorrectedBeforeTheStoreCountsForThePoint) {
  sim("hide P1");
  sim("prism M 1030 2040 52 pole=1.5 const=0.030");
  sim("aim M");
  Start();
  int count = 100;
  const auto start = [&] {
    s.Do("choose 488 \"Orrin Round Prism\"");
    s.Do("type 421 \"0.2\"");
    s.Do("type 230 \"" + std::to_string(++count) + "\"");
  };
  const auto correct = [&] {
    s.Do("type 421 \"1.5\"");
    s.Do("choose 488 \"360 Prism\"");
    s.Do("type 421 \"\"");
  };
  const auto check = [&](double scale, const char* what) {
    const auto points = Stored(StringC(std::to_wstring(count)).c_str());
    ASSERT_EQ(points.size(), 1u) << what << s.Dump();
    EXPECT_NEAR(points[0]->GetPosition().GetOrd1(), 2000 + 40 * scale, 1e-4) << what;
    EXPECT_NEAR(points[0]->GetPosition().GetOrd2(), 1000 + 30 * scale, 1e-4) << what;
    EXPECT_NEAR(points[0]->GetPosition().GetOrd3(), 52, 1e-4) << what;
    const TPI::MeasDataC& record = survey->GetMeasResults()->GetMeasRef()->GetMeasData();
    EXPECT_EQ(record.GetReflectorHeight(), 1.5f) << what;
    EXPECT_EQ(record.GetReflectorName(), L"360 Prism") << what;
  };
  for (const double scale : {1.0, 0.9996}) {
    s.Invoke([&] {
      TPI::CorrectionsC corrections;
      corrections.Get();
      corrections.UpdateFlags(TPI::CorrectionsC::CF_Individual, 0);
      corrections.SetScaleFactor(scale);
      corrections.Activate();
    });
    for (const char* face : {"face 2", "face 1"}) {
      sim(face);
      start();
      s.F(2);
      correct();
      s.F(3);
      check(scale, face);
    }
    start();
    survey->GetSurveyModel()->SetTwoFaceMode(1);
    s.F(1);
    correct();
    s.F(1);
    check(scale, "between the faces");
    survey->GetSurveyModel()->SetTwoFaceMode(0);
  }
}

TEST_F(SurveyTest, AMeanOfDistancesBeginsAnewWithAnotherReflector) {
  sim("prism P1 1030 2040 52 pole=1.5");
  sim("aim P1");
  Start();
  s.Invoke(TakeMeansOfTen);
  s.F(1);
  s.Advance(1);
  s.Do("type 421 \"1.5\"");
  sim.Idle(std::chrono::seconds(30));
  ASSERT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd3(), 52, 1e-4);
}

TEST_F(SurveyTest, ADistanceToASurfaceKnowsNoPrism) {
  sim("hide P1");
  sim("wall 990 2040 1050 2040 40 60");
  sim("turn 0 100");
  Start();
  s.Do("type 421 \"1.2\"");
  s.Do("choose 488 \"Reflectorless\"");
  s.Do("see 421 \"0.000 m\"");
  s.Do("type 421 \"1.5\"");
  s.F(2);
  s.Do("type 421 \"0\"");
  s.Do("choose 488 \"360 Prism\"");  // for the next point
  s.Do("see 421 \"1.200 m\"");
  EXPECT_EQ(survey->GetSurveyModel()->GetMeasConfig().GetATRMode(), TPI::MeasDataC::AM_On) << "as before the surface";
  s.Do("type 421 \"1.8\"");
  s.F(3);
  ASSERT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd1(), 2040, 1e-4);
  EXPECT_NEAR(Stored(L"1")[0]->GetPosition().GetOrd3(), 51.6, 1e-3);
}

TEST_F(SurveyTest, AStationOfAnotherJobIsNotTakenOverWithoutAWord) {
  job = ABL::AblTestC::NewJob("next");
  Start();
  s.Do("expect message 0");
  EXPECT_NE(s.Dump().find("Go on with station ST1 as it was set up?"), std::string::npos) << s.Dump();
  s.Answer(GUI::FK4);
  s.F(1);
  EXPECT_EQ(Stored(L"1").size(), 1u) << s.Dump();
  s.Back();
  const size_t asked = s.Messages().size();
  Start();
  EXPECT_EQ(s.Messages().size(), asked) << "once";
}

// The former job stays open, or closes. In the next one another record has the number of the run.
TEST_F(SurveyTest, PointsOfAnotherJobBelongToNoFormerRun) {
  Start();
  for (const bool staysOpen : {true, false}) {
    SCOPED_TRACE(staysOpen);
    ABL::JobHelperC former;
    ODM::DbApplicationRefC run;
    s.Invoke([&] {
      if (staysOpen) former.Open(ABL::JobHelperC::JUT_MeasJob);
      run = survey->CreateApplication(L"Run", 2, 1, 1);
      survey->GetMeasResults()->SetApplication(run);
    });
    job = ABL::AblTestC::NewJob(staysOpen ? "second" : "third");
    ABL::WriteToJob(job, [&] {
      while (job->Create<ODM::DbApplicationC>().GetUniqueId() < run.GetUniqueId()) {
      }
      return true;
    });
    survey->GetSurveyModel()->SetPointId(L"7");
    s.F(1);
    ASSERT_EQ(Stored(L"7").size(), 1u) << s.Dump();
    EXPECT_FALSE(Stored(L"7")[0]->GetApplication().IsValid());
  }
}

TEST_F(SurveyTest, RunningIdsGoOnWhateverElseIsStored) {
  Start();
  const auto next = [this] { return survey->GetSurveyModel()->GetPointId(); };
  survey->GetSurveyModel()->SetPointId(L"100");
  s.F(1);
  survey->TogglePointIdMode();
  survey->GetSurveyModel()->SetPointId(L"TREE");
  s.F(1);
  EXPECT_EQ(Stored(L"TREE").size(), 1u);
  EXPECT_EQ(next(), L"101");
  s.Back();
  Start();
  EXPECT_EQ(next(), L"101") << "an individual id was for one point";

  // another survey above this one takes the id
  SurveyC* below = survey;
  Start();
  s.F(1);
  EXPECT_EQ(next(), L"102");
  s.Back();
  EXPECT_EQ(below->GetSurveyModel()->GetPointId(), L"102");
  // and so does an app that measures nothing
  auto keyIn = std::make_unique<GUI::SingleControllerAppC>();
  auto page = std::make_unique<GUI::ControllerC>();
  page->AddDialog(1, std::make_unique<GUI::StandardDialogC>());
  keyIn->SetController(std::move(page));
  s.Start(std::move(keyIn), 20001);
  Fill("point 102\n  position class=15 north=2000 east=1000\n");
  s.Back();
  EXPECT_EQ(below->GetSurveyModel()->GetPointId(), L"103");
  below->GetSurveyModel()->SetPointId(L"101");
  Start();
  s.Back();
  EXPECT_EQ(below->GetSurveyModel()->GetPointId(), L"101") << "the user's own stays";
  s.Back();

  const ODM::DbDatabaseInfoC site = job->GetInfo();
  job = ABL::AblTestC::NewJob("next");
  s.Invoke([&] {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    ODM::MeasuredPointS target;
    target.pointId = L"K3";
    target.position = SDI::PositionC::InGrid(2000, 1000, 50);
    target.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    target.application = job->Add(ODM::DbApplicationC(L"Station", ODM::DbApplicationC::AK_TPS, 1));
    target.application->SetInstrumentSetup(job->Create<ODM::DbTPSInstrumentSetupC>());
    job->StoreMeasuredPoint(target);
    guard.Commit();
  });
  Start();
  s.Answer(GUI::FK4);  // go on with the station
  EXPECT_EQ(next(), L"1") << "K3 was a target of a station";
  s.Back();

  // jobs of an older build, which kept no running id
  for (const char* app : {"", " app=Columns"}) {
    job = ABL::AblTestC::NewJob(*app ? "columns" : "older");
    Fill(std::string("application Columns kind=2 type=1\napplication Line kind=2 type=2\n"
                     "point BM8\n  position class=35 height=50 app=Line\n"
                     "point 100\n  position class=35 north=2000 east=1000") +
         app + "\npoint BM9\n  position class=35 height=50 app=Line\n");
    Start();
    s.Answer(GUI::FK4);
    EXPECT_EQ(next(), L"101") << app;
    s.Back();
  }
  s.Invoke([&] { EXPECT_TRUE(ABL::JobComboBoxC::ActivateJob(&site, ABL::AppSystemInfoC::eLocalMemory)); });
  Start();
  EXPECT_EQ(next(), L"103");
}

TEST_F(SurveyTest, WithoutAStationTheGuardAsks) {
  sim("reset");
  Start();
  ASSERT_FALSE(s.Messages().empty());
  s.Answer(GUI::FK6);
  s.Finish();
}

TEST(PointIds, CountUp) {
  const std::pair<const wchar_t*, const wchar_t*> rows[] = {
      {L"P099", L"P100"}, {L"A9B", L"A10B"}, {L"999", L"1000"}, {L"kerb", L"kerb1"}, {L"7", L"8"}, {L"a1b9", L"a1b10"}};
  for (const auto& [id, next] : rows) {
    StringC out;
    EXPECT_TRUE(ABL::IdGeneratorC::Increment(id, out));
    EXPECT_EQ(out, next);
  }
  StringC out = L"unchanged";
  EXPECT_FALSE(ABL::IdGeneratorC::Increment(L"9999999999999999", out));
  EXPECT_EQ(out, L"unchanged");
}

TEST(PointIds, TakeAnAffixAndGiveWay) {
  const struct {
    const wchar_t *Name, *Affix;
    bool IsPrefix;
    const wchar_t* Stored;
  } names[] = {{L"P1", L"M_", true, L"M_P1"},
               {L"P1", L"_1", false, L"P1_1"},
               {L"P1", L"M ", false, L"P1M"},
               {L"ABCDEFGHIJKLMNOP", L"_1", false, L"CDEFGHIJKLMNOP_1"},
               {L"ABCDEFGHIJKLMNOP", L"", true, L"ABCDEFGHIJKLMNOP"}};
  for (const auto& n : names) EXPECT_EQ(ABL::JoinPointId(n.Name, n.Affix, n.IsPrefix), n.Stored);
  EXPECT_EQ(ABL::MakePointId(L" 7/8,9 a text of 26 letters"), L"789 a text of 26");
  const std::set<StringC> taken{L"K-NORTH-CORNER-1", L"K-NORTH-CORNER_1"};
  EXPECT_EQ(ABL::FindFreeId(L"K-NORTH-CORNER-1", [&](const auto& id) { return taken.contains(id); }),
            L"K-NORTH-CORNER_2");
}

TEST_F(SurveyTest, RunningIdsGoOnAfterAFormerPointWasMeasuredAgain) {
  Start();
  const auto measure = [this](const wchar_t* id) {
    survey->GetSurveyModel()->SetPointId(id);
    s.F(1);
  };
  measure(L"1");
  measure(L"201");
  measure(L"1");
  s.Answer(65, GUI::FK2);
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"202");
  s.Back();
  Start();
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"202");
  measure(L"301");
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"302") << "a new id begins a new series";
}

TEST_F(SurveyTest, AnAppNamesWhatTheUserHasNotTyped) {
  Start();
  auto* model = survey->GetSurveyModel();
  StringC name = L"PEG";
  survey->GetIdGenerator()->SetNaming([&] { return name; });
  const auto renew = [&] { return survey->GetIdGenerator()->Renew(), model->GetPointId(); };
  EXPECT_EQ(renew(), L"PEG");
  EXPECT_TRUE(survey->TogglePointIdMode() && survey->TogglePointIdMode());
  EXPECT_EQ(model->GetPointId(), L"PEG") << "back from an individual id";
  model->SetPointId(L"MINE");
  EXPECT_EQ(renew(), L"MINE");
  s.F(1);
  EXPECT_EQ(model->GetPointId(), L"PEG");
  s.F(1);
  name.Empty();
  EXPECT_EQ(renew(), L"MINE1") << "running ids don't go on from a name";
}

TEST_F(SurveyTest, AChosenCodeStaysBeforeAProposal) {
  Fill("code Tree kind=3\ncode Post kind=3\npoint K\n  position class=35 north=2040 east=1030\n  code Post\n");
  Start();
  auto* model = survey->GetSurveyModel();
  const auto known = job->FindTechnicalPoint(L"K", SDI::PositionC::CCF_All);
  for (const wchar_t* code : {L"Tree", L"Post"}) {
    if (code == StringC(L"Tree")) model->SetCode(ABL::FindPointCode(*job, code));
    model->ProposeCodeOf(known);
    EXPECT_EQ(model->GetCodeText(), code);
    s.F(1);
  }
  EXPECT_EQ(QVB::ReadCode(Stored(L"K1").at(0)).name, L"Tree");
  EXPECT_EQ(QVB::ReadCode(Stored(L"K2").at(0)).name, L"") << "the known point has it already";
}

TEST_F(SurveyTest, GeneratorSkipsStepsBackAndLetsTheUserType) {
  Ptr<SurveyModelC> model(new SurveyModelC);
  ABL::IdGeneratorC ids(ABL::IdGeneratorC::GK_Measured, model.p);
  ids.StartFrom(L"ST0");
  EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
  EXPECT_EQ(model->GetPointId(), L"ST2") << "ST1 is the station";
  EXPECT_TRUE(ids.TogglePointIdMode());
  EXPECT_TRUE(model->GetPointId().IsEmpty());
  model->SetPointId(L"TREE");
  EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
  EXPECT_EQ(model->GetPointId(), L"ST2") << "back to the running one";
  EXPECT_TRUE(ids.StepBack());
  EXPECT_EQ(model->GetPointId(), L"TREE");
  ids.StartFrom(L"7");
  model->SetPointId(L"KERB5");
  EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
  EXPECT_TRUE(ids.StepBack());
  ids.Renew();
  EXPECT_EQ(model->GetPointId(), L"KERB5") << "typed, it stays";
}
}
