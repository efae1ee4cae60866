#include "FrameFixture.h"

using namespace GUI;

namespace {
class Frame : public FrameTestC {};
}

TEST_F(Frame, OwnerReplacesAClosedStepUnderTheSameId) {
  Start([](TestAppC& app) {
    app.AddStep(1, "a").SetFunctionKey(FK2, L"End", app.GetController(1));
    static_cast<StepC*>(app.GetController(1))->onF2 = [](StepC& step) {
      step.Close(1);
      step.log.Add("back");
    };
    app.onClosed = [](TestAppC& app, int id, int) {
      app.RemoveController(id);
      app.log.Add("new");
      app.AddStep(id, "b", true);
    };
  });
  EXPECT_EQ(log.Take(), "a.init a.activated ap.init ap.activated ap.show");
  s.F(2);
  EXPECT_EQ(log.Take(),
            "ap.closed1 a.closed1 back heard1:1 ~ap ~a new b.init b.activated bp.init bp.activated bp.show");
}

TEST_F(Frame, CoveredStepComesBackAsItWasLeft) {
  TestAppC& app = Start([](TestAppC& app) {
    app.SetFunctionKey(SHFK1, L"Settings", &app);
    app.AddStep(3, "step").tellsShown = true;
    app.onClosed = [](TestAppC& app, int, int) {
      app.log.Add("now" + std::to_string(app.GetActiveControllerID()));
      EXPECT_TRUE(app.SetActiveController(3));
    };
  });
  log.Take();
  s.ShF(1);
  EXPECT_EQ(log.Take(), "config.init config.activated configp.init configp.activated configp.show");
  EXPECT_EQ(app.GetActiveControllerID(), 9);
  s.Back();
  EXPECT_EQ(log.Take(),
            "configp.esc? configp.closed2 config.closed2 heard9:2 now3 step.returned step.shown stepp.show");
  s.ShF(1);  // a registered one that is not open gives way
  EXPECT_EQ(log.Take(), "~configp ~config config.init config.activated configp.init configp.activated configp.show");
}

TEST_F(Frame, StepIsActivatedAgainWhenItIsChosenAgain) {
  Start([](TestAppC& app) {
    app.AddStep(3, "step").tellsShown = true;
    app.onClosed = [](TestAppC& app, int id, int) { app.SetActiveController(id); };
  });
  log.Take();
  s.F(1);
  EXPECT_EQ(log.Take(),
            "stepp.ok? stepp.update stepp.closed1 step.closed1 heard3:1 step.activated stepp.activated step.shown "
            "stepp.show");
}

TEST_F(Frame, EscapeAsksAndStoresNothing) {
  TestAppC& app = Start([](TestAppC& app) {
    app.AddStep(3, "step");
    app.onClosed = [](TestAppC& app, int, int result) { app.Close(result); };
  });
  PageC& page = static_cast<StepC*>(app.GetController(3))->Page();
  page.agrees = false;
  log.Take();
  s.Back();
  EXPECT_EQ(log.Take(), "stepp.esc?");
  page.agrees = true;
  s.Back();
  EXPECT_EQ(log.Take(), "stepp.esc? stepp.closed2 step.closed2 heard3:2 app.closed2 ~stepp ~step ~app");
  s.Finish();
}

TEST_F(Frame, OnlyTheUpperDialogCloses) {
  TestAppC& app = Start([](TestAppC& app) { app.AddStep(3, "step"); });
  ControllerC& step = *app.GetController(3);
  s.Invoke([&] { step.AddDialog(2, std::make_unique<PageC>(log, "over"), true); });
  log.Take();
  s.F(1);
  EXPECT_EQ(log.Take(), "over.ok? over.update over.closed1 stepp.show");
  EXPECT_EQ(step.GetActiveDialogID(), 1);
  EXPECT_TRUE(s.Closed().empty());
}

TEST_F(Frame, AppThatClosesInItsInitNeverShows) {
  Start([](TestAppC& app) { app.AddStep(1, "below"); }, 1, "first");
  log.Take();
  int started = 0, closed = 0;
  OBS::ObserverC onStart([&](int id, int) { started = id; }), onClose([&](int id, int) { closed = id; });
  onStart.Attach(AppMgntC::Instance()->GetAppStartedSubject());
  onClose.Attach(AppMgntC::Instance()->GetAppClosedSubject());
  Start(
      [](TestAppC& app) {
        app.AddStep(1, "never");
        app.SetActiveController(1);
        EXPECT_TRUE(app.Close(3, false));
        app.log.Add("end of init");
      },
      2, "second");
  EXPECT_EQ(log.Take(), "end of init second.closed3 ~neverp ~never ~second below.returned belowp.show");
  EXPECT_EQ(started, 2);
  EXPECT_EQ(closed, 2);
  EXPECT_EQ(AppMgntC::Instance()->GetActiveApp()->GetApplId(), 1);
}

TEST_F(Frame, AppClosedUnderItsMessageBox) {
  BSS::TimerC timer;
  OBS::ObserverC onTime([](int, int) { AppMgntC::Instance()->GetActiveApp()->Close(3); });
  onTime.Attach(timer.GetSubject());
  Start([](TestAppC& app) {
    StepC& step = app.AddStep(1, "a");
    step.SetFunctionKey(FK2, L"Ask", &step);
    step.onF2 = [](StepC& step) {
      step.log.Add("answer" + std::to_string(ShowMessage(MessageDialogC::MT_Question, 5, L"Really?", 12)));
    };
  });
  log.Take();
  s.F(2);
  s.ExpectMessage(5);
  timer.Start(1000, false);
  s.Advance(1);
  EXPECT_EQ(log.Take(), "answer128 ap.closed3 a.closed3 app.closed3 ~ap ~a ~app");
  s.Finish();
}

TEST_F(Frame, MaskedKeyIsNotPressable) {
  TestAppC& app = Start([](TestAppC& app) {
    app.SetFunctionKey(SHFK1, L"Settings", &app);
    app.AddStep(1, "main");
    StepC& step = app.AddStep(2, "survey");
    step.SetFunctionKey(SHFK1, HostText(NO_TEXT), nullptr, false);
  });
  EXPECT_TRUE(Screen().keys[SHFK1].bEnabled);
  s.Invoke([&] { app.SetActiveController(2); });
  EXPECT_THROW(s.ShF(1), ScriptErrorC);
  s.F(1);
  EXPECT_EQ(Screen().controllerId, 1);
  s.ShF(1);
  EXPECT_EQ(Screen().controllerId, 9);
}

TEST_F(Frame, GuardDecides) {
  for (const int answer : {2, 1}) {
    TestAppC& app = Start([](TestAppC& app) { app.AddStep(1, "main"); });
    auto step = std::make_unique<StepC>(log, "guarded");
    step->AddGuardController(7, std::make_unique<StepC>(log, "guard", false))->onActivated = [answer](StepC& guard) {
      guard.Close(answer);
    };
    log.Take();
    s.Invoke([&] { app.AddController(2, std::move(step), true); });
    const std::string guard = "guarded.init guard.init guard.activated guard.closed" + std::to_string(answer);
    EXPECT_EQ(log.Take(), guard + (answer == 2 ? " heard2:2"
                                               : " guarded.activated guardedp.init guardedp.activated guardedp.show"));
    EXPECT_EQ(app.GetActiveControllerID(), answer == 2 ? 1 : 2);
  }
}

TEST_F(Frame, GuardWithAPageHoldsTheStepBack) {
  TestAppC& app = Start([](TestAppC& app) { app.AddStep(1, "main"); });
  auto step = std::make_unique<StepC>(log, "guarded");
  step->AddGuardController(7, std::make_unique<StepC>(log, "guard"));
  log.Take();
  s.Invoke([&] { app.AddController(2, std::move(step), true); });
  EXPECT_EQ(log.Take(), "guarded.init guard.init guard.activated guardp.init guardp.activated guardp.show");
  s.F(1);
  EXPECT_EQ(log.Take(),
            "guardp.ok? guardp.update guardp.closed1 guard.closed1 guarded.activated guardedp.init guardedp.activated "
            "guardedp.show");
}

TEST_F(Frame, LowerAppGoesOnUnseen) {
  int ticks = 0;
  BSS::TimerC timer;
  TestAppC& lower = Start([](TestAppC& app) { app.AddStep(1, "one"), app.AddStep(2, "two"); }, 1, "lower");
  OBS::ObserverC onTime([&](int, int) {
    ++ticks;
    EXPECT_FALSE(lower.IsActive());
    lower.SetActiveController(2, lower.IsActive());
  });
  onTime.Attach(timer.GetSubject());
  TestAppC& upper = Start([](TestAppC& app) { app.AddStep(1, "over"); }, 2, "upper");
  log.Take();
  timer.Start(100, false);
  s.Advance(1);
  EXPECT_EQ(ticks, 1);
  EXPECT_EQ(log.Take(), "");
  s.Invoke([&] { upper.Close(1); });
  EXPECT_EQ(log.Take(),
            "overp.closed1 over.closed1 upper.closed1 ~overp ~over ~upper two.init two.activated twop.init "
            "twop.activated twop.show");
}

TEST_F(Frame, QuitClosesOwnersThatDoNotDecide) {
  Start([](TestAppC& app) {
    StepC& outer = app.AddStep(1, "outer");
    outer.onActivated = [](StepC& step) { step.AddController(2, std::make_unique<StepC>(step.log, "inner"), true); };
  });
  log.Take();
  s.Quit();
  EXPECT_EQ(log.Take(),
            "outerp.ok? innerp.ok? innerp.closed3 inner.closed3 outer.closed3 heard1:3 app.closed3 ~innerp ~inner "
            "~outerp ~outer ~app");
  s.Finish();
}

TEST_F(Frame, ListenersFollowTheirApp) {
  struct ListenerC : ActivateListenerI {
    ListenerC(LogT& log, const std::string& name) : log(log), name(name) {}
    void OnActivated() override { log.Add(name + ".on"); }
    void OnDeactivated() override { log.Add(name + ".off"); }
    LogT& log;
    const std::string name;
  };
  TestAppC& app = Start([](TestAppC& app) {
    app.AddActivateListener(std::make_unique<ListenerC>(app.log, "app"));
    app.tellsCovers = true;
    app.AddStep(1, "main").AddActivateListener(std::make_unique<ListenerC>(app.log, "main"));
  });
  EXPECT_EQ(log.Take(), "main.init main.activated mainp.init mainp.activated mainp.show app.on main.on");
  auto height = std::make_unique<SingleControllerAppC>();
  height->SetController(std::make_unique<StepC>(log, "height"));
  s.Start(std::move(height));
  EXPECT_EQ(log.Take(), "app.covered height.init height.activated heightp.init heightp.activated heightp.show");
  EXPECT_EQ(AppMgntC::Instance()->GetCount(), 1);
  s.F(1);
  EXPECT_EQ(log.Take(),
            "heightp.ok? heightp.update heightp.closed1 height.closed1 ~heightp ~height app.returned main.returned "
            "mainp.show");
  s.Invoke([&] { app.OnSHF1Pressed(); });
  s.F(1);
  EXPECT_EQ(log.Take().find("app."), std::string::npos) << "it was covered by a step of its own";
  TestAppC& over = Start({}, 5, "over");
  EXPECT_EQ(log.Take(), "app.covered main.off app.off");
  s.Invoke([&] { over.Close(1); });
  EXPECT_EQ(log.Take(), "over.closed1 ~over app.on main.on app.returned main.returned mainp.show");
  s.Invoke([&] { app.Close(1); });
  EXPECT_EQ(log.Take(), "mainp.closed1 main.closed1 main.off app.closed1 app.off ~configp ~config ~mainp ~main ~app");
}

TEST_F(Frame, StepRemovedByItsOwnTimerLivesUntilTheTickReturns) {
  TestAppC& app = Start([](TestAppC& app) { app.AddStep(1, "main"); });
  struct TickingC : StepC {
    using StepC::StepC;
    void OnTick(int, int) {
      GetParent()->RemoveController(2);
      log.Add("still " + name);
    }
    BSS::TimerC timer;
    OBS::ObserverC observer{this, &TickingC::OnTick};
  };
  s.Invoke([&] {
    auto* ticking = app.AddController(2, std::make_unique<TickingC>(log, "ticking"), true);
    ticking->observer.Attach(ticking->timer.GetSubject());
    ticking->timer.Start(10);
  });
  log.Take();
  s.Advance(0.05);
  EXPECT_EQ(log.Take(), "still ticking ~tickingp ~ticking main.returned mainp.show");
}

TEST_F(Frame, MenuOfTheAppStaysBeneathItsSteps) {
  TestAppC& app = Start([](TestAppC& app) {
    app.AddDialog(1, std::make_unique<PageC>(app.log, "menu"));
    app.SetActiveDialog(1);
    app.AddStep(5, "step");
    app.onClosed = [](TestAppC&, int, int) {};
  });
  EXPECT_EQ(log.Take(), "menu.init menu.activated menu.show");
  s.Invoke([&] { app.SetActiveController(5); });
  log.Take();
  s.F(1);
  EXPECT_EQ(log.Take(), "stepp.ok? stepp.update stepp.closed1 step.closed1 heard5:1 menu.show");
  s.Back();  // the step was used before, yet leaving the menu leaves the app
  EXPECT_EQ(log.Take(), "menu.esc? menu.closed2 app.closed2 ~stepp ~step ~menu ~app");
  s.Finish();
}

TEST_F(Frame, RunningAppComesToTheFront) {
  Start([](TestAppC& app) { app.AddStep(1, "one"); }, 1, "first");
  Start([](TestAppC& app) { app.AddStep(1, "two"); }, 2, "second");
  log.Take();
  s.Invoke([] { EXPECT_TRUE(AppMgntC::Instance()->SetActiveApp(1)); });
  EXPECT_EQ(log.Take(), "one.returned onep.show");
  s.Invoke([] { EXPECT_FALSE(AppMgntC::Instance()->SetActiveApp(3)); });
  s.Invoke([] { AppMgntC::Instance()->GetApp(2)->Close(1); });  // from beneath
  EXPECT_EQ(log.Take(), "twop.closed1 two.closed1 second.closed1 ~twop ~two ~second");
}

TEST_F(Frame, StepThatFailsAtOnceIsNotTriedForEver) {
  Start([](TestAppC& app) {
    app.AddStep(1, "step").onActivated = [](StepC& step) {
      ShowMessage(MessageDialogC::MT_Error, 955, L"Close the other apps first.");
      step.Close(2);
    };
    app.onClosed = [](TestAppC&, int, int) {};
  });
  s.Answer(955, 2);
  EXPECT_EQ(log.Take(), "step.init step.activated step.closed2 heard1:2 app.closed2 ~stepp ~step ~app");
  s.Finish();
}

TEST_F(Frame, WorkWithoutAPageCanBeLeft) {
  TestAppC& app = Start([](TestAppC& app) { app.AddStep(1, "main"); });
  s.Invoke([&] { app.AddController(2, std::make_unique<StepC>(log, "working", false), true); });
  log.Take();
  s.Back();
  EXPECT_EQ(log.Take(), "working.closed2 heard2:2 main.returned mainp.show");
}

TEST_F(Frame, ModalDialogAnswersItsResult) {
  Start([](TestAppC& app) { app.AddStep(1, "main"); });
  int answer = 0;
  const auto show = [&] {
    PageC box(log, "box");
    answer = box.DoModal();
  };
  log.Take();
  s.Invoke(show);
  EXPECT_EQ(Screen().keys[FK1].strText, L"OK");
  s.F(1);
  EXPECT_EQ(answer, 1);
  EXPECT_EQ(log.Take(), "box.init box.activated box.show box.ok? box.update box.closed1 ~box");
  s.Invoke(show);
  s.Back();
  EXPECT_EQ(answer, 2);
}
