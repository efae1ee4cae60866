// What stands beside a survey: a request for codes, a page on a screen of the host, settings that are only edited.
#include "SurveySite.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigControls.h"
#include "brannlib/survey/map/ABLEx_SurveyFollower.h"
#include "brannlib/survey/screen/ABLEx_CodeRequest.h"
#include "gui/StandardDialog.h"

namespace ABLEx {
class Companions : public SurveySite {};

class FollowerC : public SurveyFollowerC {
 public:
  using SurveyFollowerC::SurveyFollowerC;
  int ready = 0, told = 0, distances = 0;

 protected:
  void OnReady() override { ready += GetMap() != nullptr; }
  void OnPosition() override { ++told; }
  void OnDistance(int event) override { distances += event == ABL::OE_Success; }
};

TEST_F(Companions, PageOnTheHostsSurveySeesEachPointOnce) {
  auto survey = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_MEASURE_TPS_POINTS);
  ASSERT_TRUE(survey);
  auto listener = std::make_unique<FollowerC>(survey.get());
  FollowerC& follower = *listener;
  auto page = std::make_unique<GUI::StandardDialogC>();
  GUI::BaseDialogC* own = page.get();
  listener->AddPage(std::move(page), L"Own", {});
  survey->AddActivateListener(std::move(listener));
  auto* screen = Start(std::move(survey));
  EXPECT_EQ(follower.ready, 1);
  EXPECT_EQ(dynamic_cast<GUI::TabbedDialogC*>(screen->GetActiveDialog())->GetShownPage(), own) << s.Dump();
  s.F(2);
  EXPECT_EQ(follower.distances, 1);
  EXPECT_EQ(follower.told, 1);
  ExpectAt(follower.GetPosition(), 1030, 2040, 52);
}

TEST_F(Companions, CodeIsAskedOnceForAPoint) {
  auto* screen = Start(std::make_unique<GUI::ControllerC>());
  s.Invoke([&] { screen->AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true); });
  std::vector<int> answers;
  CodeRequestC request([&](CodeRequestC::WhenT when) { answers.push_back(when); });
  const auto ask = [&](CodeRequestC::WhenT when) {
    bool runs = false;
    s.Invoke([&] { runs = request.Ask(when); });
    return runs;
  };
  EXPECT_FALSE(ask(CodeRequestC::Before));
  request.Set(2, 1);
  EXPECT_FALSE(ask(CodeRequestC::After));
  EXPECT_TRUE(ask(CodeRequestC::Before));
  EXPECT_TRUE(request.IsWaiting());
  s.Back();
  EXPECT_EQ(answers, std::vector<int>{CodeRequestC::Before}) << s.Dump();
  EXPECT_FALSE(ask(CodeRequestC::Before)) << "the store goes on";
  EXPECT_TRUE(ask(CodeRequestC::Before)) << "the next point";
}

TEST_F(Companions, EditedSettingsDoNotReachTheInstrument) {
  s.Invoke([&] {
    TPI::MeasConfigC before, after;
    before.Get();
    TBLEx::MeasConfigControlsHandler handler;
    GUI::StandardDialogC page;
    auto* modes = page.AddCtrl(handler.CreateEdmModeCtrl(1));
    auto* average = page.AddCtrl(handler.CreateEdmAvgNrCtrl(2));
    auto* aiming = page.AddCtrl(handler.CreateAtrModeCtrl(3));
    page.AddCtrl(handler.CreateAtrVisibilityCtrl(4));
    EXPECT_TRUE(handler.GetMeasConfig() == before) << "filling the lists chooses nothing";
    handler.AllowEdmMode3(false);
    EXPECT_FALSE(modes->GetComboBoxInputCtrl()->SetSelectedId(3));
    EXPECT_TRUE(average->IsHidden());
    TPI::MeasConfigC far = before;
    TPI::ReflectorC mine = before.GetReflector();
    mine.SetId(77);
    mine.SetName(L"Mine");
    ASSERT_TRUE(far.SetReflector(mine));
    far.SetEDMKind(TPI::MeasDataC::EK_LO);
    far.SetEDMMode(TPI::MeasDataC::EM_Averaging);
    handler.CopyReflectors(far);
    EXPECT_FALSE(average->IsHidden());
    aiming->GetComboBoxInputCtrl()->SetSelectedId(TPI::MeasDataC::AM_On);
    aiming->GetSubject().Notify(GUI::CE_SelectionChanged, aiming->GetId());
    EXPECT_EQ(handler.GetMeasConfig().GetEDMKind(), TPI::MeasDataC::EK_IR) << "automatic aiming needs a prism";
    EXPECT_EQ(handler.GetMeasConfig().GetATRMode(), TPI::MeasDataC::AM_On);
    handler.UpdateData();
    after.Get();
    EXPECT_EQ(after.GetReflectors().size(), before.GetReflectors().size() + 1) << "the new reflector alone";
    EXPECT_EQ(after.GetEDMMode(), before.GetEDMMode());
  });
}

TEST_F(Companions, TicksStayAndAreSeenWhereTheyApply) {
  s.Invoke([&] {
    TBLEx::MeasConfigControlsHandler handler;
    GUI::StandardDialogC page;
    auto* aiming = page.AddCtrl(handler.CreateAtrModeCtrl(3));
    auto* narrow = page.AddCtrl(handler.CreateOptionCheckBox(4));
    aiming->GetComboBoxInputCtrl()->SetSelectedId(TPI::MeasDataC::AM_On);
    aiming->GetSubject().Notify(GUI::CE_SelectionChanged, aiming->GetId());
    narrow->SetChecked(true);
    aiming->GetComboBoxInputCtrl()->SetSelectedId(TPI::MeasDataC::AM_Lock);
    aiming->GetSubject().Notify(GUI::CE_SelectionChanged, aiming->GetId());
    EXPECT_TRUE(!narrow->IsHidden() && handler.GetOption());
    TPI::MeasConfigC other = handler.GetMeasConfig();
    ASSERT_TRUE(other.SetReflector(L"360 Prism"));
    handler.CopyReflectors(other);
    EXPECT_EQ(handler.GetMeasConfig().GetATRMode(), TPI::MeasDataC::AM_On) << "that one has no lock";
  });
  sim("caps -0x30");
  sim("caps +0x100000");
  s.Invoke([&] {
    TBLEx::MeasConfigControlsHandler handler;
    GUI::StandardDialogC page;
    auto* lowVisibility = dynamic_cast<GUI::CheckBoxCtrlC*>(page.AddCtrl(handler.CreateAtrVisibilityCtrl(4)));
    ASSERT_TRUE(lowVisibility);
    handler.RefreshControls();
    EXPECT_FALSE(lowVisibility->IsHidden());
    lowVisibility->SetChecked(true);
    lowVisibility->GetSubject().Notify(GUI::CE_Toggled, lowVisibility->GetId());
    handler.RefreshControls();  // as after each change
    EXPECT_TRUE(lowVisibility->IsChecked());
  });
}
}
