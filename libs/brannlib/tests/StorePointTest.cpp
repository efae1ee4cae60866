#include "SurveySite.h"
#include "base/HostTexts.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "brannlib/survey/screen/ABLEx_StorePoint.h"
#include "gui/StandardDialog.h"

namespace ABLEx {
// The smallest surveys that an app can build from the keys and the store alone.
template <class MeasT, class ModelT, class KeysT>
class PlainSurveyT : public GUI::ControllerC, public MeasT {
 public:
  PlainSurveyT() {
    MeasT::SetSurveyModel(new ModelT);
    AddGuardController(1, MeasT::CreateMeasStartController());
    AddDialog(1, std::make_unique<GUI::StandardDialogC>());
  }
  void OnControllerActivated() override {
    MeasT::ActivateMeasurement();
    GUI::ControllerC::OnControllerActivated();
  }
  void OnControllerClosed(int result) override {
    MeasT::DeactivateMeasurement(result);
    GUI::ControllerC::OnControllerClosed(result);
  }
  bool ConfirmClose(bool esc) override { return !esc || !keys.StopOnBack(); }
  void OnF1Pressed() override { keys.PressF1(); }
  KeysT keys{*this, *this};
  StoreStepsT steps;
};
class PlainTpsC : public PlainSurveyT<TBL::MeasurementC, TBL::SurveyModelC, TBLEx::MeasKeysC> {
 public:
  void UpdateDisplay(TBL::SurveyStateT state) override { keys.Layout(state); }
  void OnActiveDialogClosed(int id, int result) override { keys.OnDialogClosed(id, result); }
  void OnF2Pressed() override { keys.PressF2(); }
  void OnF3Pressed() override { keys.PressF3(); }
  bool Store() override { return TBLEx::StorePoint(*this, steps); }
};
class PlainGnssC : public PlainSurveyT<GBL::MeasurementC, GBL::SurveyModelC, GBLEx::MeasKeysC> {
 public:
  void UpdateDisplay(GBL::SurveyStateT state) override { keys.Layout(state); }
  bool Store() override { return GBLEx::StorePoint(*this, steps); }
};

class StorePoint : public SurveySite {
 protected:
  StringC KeyText(const GUI::ControllerC& screen, int key) const { return screen.GetFunctionKey(key).strText; }
};

TEST_F(StorePoint, RefusedOrFailedNothingStaysAndTheNextTryStoresOnce) {
  auto* survey = Start(std::make_unique<PlainTpsC>());
  int calls = 0;
  survey->steps.Prepared = [&](ABL::MeasResultsC&) {  // an offset point, 1 m higher
    SDI::PositionC position = survey->GetSurveyModel()->GetPosition();
    position.SetCoordinates({position.GetOrd1(), position.GetOrd2(), position.GetOrd3() + 1});
    survey->GetSurveyModel()->SetPosition(position);
    return ++calls > 1;  // the user says no at first
  };
  survey->steps.Write = [&](ABL::MeasResultsC& results) {
    EXPECT_TRUE(results.GetTechPointRef().IsInDB());
    if (calls == 3) job->Get<ODM::DbTechnicalPointC>(999999)->GetPointId();  // throws
    return calls > 3;
  };
  s.F(1);
  EXPECT_EQ(calls, 1);
  for (int refusals : {2, 3}) {
    s.F(3);
    EXPECT_EQ(calls, refusals);
    s.Answer(7777, GUI::MessageDialogC::MBR_Ok);
    EXPECT_TRUE(Stored().empty());
    EXPECT_EQ(ODM::DbTPSMeasurementExtentC(*job).Count(), 0u);
    EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"1");
    ExpectAt(survey->GetSurveyModel()->GetPosition(), 1030, 2040, 52);
  }
  s.F(3);
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  ExpectAt(Stored()[0]->GetPosition(), 1030, 2040, 53);
  EXPECT_EQ(Stored()[0]->GetPointId(), L"1");
  EXPECT_EQ(survey->GetSurveyModel()->GetPointId(), L"2");
  s.F(3);
  s.Answer(261, GUI::MessageDialogC::MBR_Ok);  // the distance was used up
  EXPECT_EQ(Stored().size(), 1u);
}

TEST_F(StorePoint, WhileTrackingThePointOfTheKeyPressIsStored) {
  auto* survey = Start(std::make_unique<PlainTpsC>());
  s.Invoke([&] {
    TPI::MeasConfigC config = survey->GetSurveyModel()->GetMeasConfig();
    config.SetEDMMode(TPI::MeasDataC::EM_Tracking);
    survey->GetSurveyModel()->SetMeasConfig(config, false, true);
  });
  s.F(2);
  s.Advance(1);
  EXPECT_EQ(KeyText(*survey, GUI::FK1), HostText(HOST_Store));
  survey->steps.Check = [&] { return GUI::Ask(1, L"Really?"); };
  s.F(1);
  sim("move P1 1031 2040 52");
  s.Advance(1);
  s.Answer(1, GUI::MessageDialogC::MBR_Yes);
  ASSERT_EQ(Stored().size(), 1u);
  ExpectAt(Stored()[0]->GetPosition(), 1030, 2040, 52);
  EXPECT_EQ(survey->GetMeasState(), TBL::SS_Tracking) << "it goes on";
  s.Back();
  EXPECT_EQ(survey->GetMeasState(), TBL::SS_Ready) << "the first back key stops, the screen stays";
  s.Back();
  s.Finish();
}

TEST_F(StorePoint, TrackingOfAnotherScreenIsTakenOver) {
  auto* survey = Start(std::make_unique<PlainTpsC>());
  s.Invoke([&] {
    TPI::MeasConfigC config = survey->GetSurveyModel()->GetMeasConfig();
    config.SetEDMMode(TPI::MeasDataC::EM_Tracking);
    survey->GetSurveyModel()->SetMeasConfig(config, false, true);
  });
  s.F(2);
  s.Invoke([&] {
    survey->DeactivateMeasurement(0, true);
    survey->ActivateMeasurement();
  });
  EXPECT_EQ(KeyText(*survey, GUI::FK1), HostText(HOST_Measure));
  EXPECT_THROW(s.F(2), GUI::ScriptErrorC);
  s.Invoke([&] {
    survey->GetSurveyModel()->Reset();
    survey->Store();
  });
  s.Answer(6663, GUI::MessageDialogC::MBR_Ok);
  s.F(1);
  EXPECT_EQ(survey->GetMeasState(), TBL::SS_Tracking);
}

TEST_F(StorePoint, GnssOccupiesAsksOnBackAndStores) {
  sim("system gnss");
  auto* survey = Start(std::make_unique<PlainGnssC>());
  EXPECT_EQ(KeyText(*survey, GUI::FK1), HostText(HOST_Measure));
  s.F(1);
  s.Do("expect info \"The receiver has no position yet.\"");
  s.Advance(1);
  s.F(1);
  sim("gnss none");
  s.Advance(2);
  s.Back();
  EXPECT_EQ(survey->GetMeasState(), GBL::SS_Ready) << "without any position there is nothing to stop";
  sim("gnss fixed");
  s.Advance(1);
  s.F(1);
  s.Advance(3);
  s.Back();
  EXPECT_EQ(survey->GetMeasState(), GBL::SS_Measuring) << "a running occupation is not lost by the back key";
  s.Do("expect info \"Stop the measurement first.\"");
  s.F(1);
  EXPECT_EQ(KeyText(*survey, GUI::FK1), HostText(HOST_Store));
  survey->steps.Write = [&](ABL::MeasResultsC&) { return Stored().size() > 1; };
  s.F(1);
  s.Answer(7777, GUI::MessageDialogC::MBR_Ok);
  EXPECT_TRUE(Stored().empty());
  EXPECT_EQ(survey->GetMeasState(), GBL::SS_Measured);
  survey->steps.Write = nullptr;
  s.Back();
  s.Answer(1650, GUI::MessageDialogC::MBR_Yes);
  ASSERT_EQ(Stored().size(), 1u);
  EXPECT_NEAR(Stored()[0]->GetPosition().GetOrd3(), 450, 1e-3);
  EXPECT_EQ(Stored()[0]->GetPosition().GetCoordinateSourcePos(), 51);
  EXPECT_EQ(survey->GetMeasState(), GBL::SS_Ready);
  s.Back();
  s.Finish();
}
}
