#include <fstream>

#include "FrameFixture.h"
#include "base/HostTexts.h"
#include "gui/Turn.h"

using namespace GUI;

namespace {
class Script : public FrameTestC {};

std::string Failure(const std::function<void()>& call) {
  try {
    call();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}
}

TEST_F(Script, FileErrorNamesLineExpectationAndScreen) {
  ScriptC::SetStarter([this](int appId) {
    return AppMgntC::Instance()->SetActiveApp(
        std::make_unique<TestAppC>(log,
                                   [](TestAppC& app) {
                                     app.AddStep(1, "main").SetTitle(L"Main page");
                                     app.onClosed = [](TestAppC& app, int, int r) { app.Close(r); };
                                   }),
        appId);
  });
  const auto path = s.Host().Root() / "test.script";
  std::ofstream(path) << "# starts and looks\nstart 20000\nexpect title \"Main page\"\nexpect key f1 \"OK\"\n\nexpect "
                         "title \"Other\"\n";
  const std::string error = Failure([&] { s.RunFile(path); });
  EXPECT_NE(error.find("test.script:6: expect title \"Other\""), std::string::npos) << error;
  EXPECT_NE(error.find("controller 1, dialog 1 \"Main page\""), std::string::npos) << error;
  std::ofstream(path) << "f1\nexpect closed 1 1\n";
  s.RunFile(path);
  EXPECT_NE(Failure([&] { s.RunFile(s.Host().Root()); }).find("cannot be read"), std::string::npos);
  ScriptC::SetStarter({});
}

TEST_F(Script, FinishTellsWhatIsOpen) {
  Start([](TestAppC& app) { app.AddStep(4, "main"); });
  EXPECT_NE(Failure([&] { s.Finish(); }).find("app 20000 > controller 4"), std::string::npos);
  EXPECT_NE(log.Take().find("main.closed3 app.closed3 ~mainp ~main ~app"), std::string::npos);
}

TEST_F(Script, ErrorsOfHandlersReachTheTest) {
  Start([](TestAppC& app) {
    StepC& step = app.AddStep(1, "main");
    step.SetFunctionKey(FK2, L"Fail", &step);
    step.onF2 = [](StepC&) { throw std::runtime_error("no such file"); };
  });
  EXPECT_EQ(Failure([&] { s.F(2); }), "no such file");
  s.Do("expect controller 1");
  QTN_REPORT("unexpected");
  s.Invoke([] { AppMgntC::Instance()->GetActiveApp()->Close(1); });
  EXPECT_NE(Failure([&] { s.Finish(); }).find("unexpected"), std::string::npos);
}

TEST_F(Script, StepThatFailsToOpenGivesWayToTheOneBeneath) {
  TestAppC& app = Start([](TestAppC& app) { app.AddStep(1, "main"), app.AddStep(2, "broken"); });
  static_cast<StepC*>(app.GetController(2))->onActivated = [](StepC&) { throw std::runtime_error("no sensor"); };
  EXPECT_EQ(Failure([&] { s.Invoke([&] { app.SetActiveController(2); }); }), "no sensor");
  s.Do("expect controller 1");
}

TEST_F(Script, WaitingHandlerSeesTheScreenThatATimerOpens) {
  BSS::TimerC timer;
  OBS::ObserverC onTime([this](int, int) {
    AppMgntC::Instance()->SetActiveApp(std::make_unique<TestAppC>(log, [](TestAppC& app) { app.AddStep(1, "late"); }),
                                       5);
  });
  onTime.Attach(timer.GetSubject());
  timer.Start(500, false);
  s.Invoke([] {
    ProcessEvents(1000);
    EXPECT_EQ(AppMgntC::Instance()->GetActiveApp()->GetApplId(), 5);
    EXPECT_TRUE(Screen().dialog);
  });
}

TEST_F(Script, TextsOfTheCatalogueFitWithAnyArguments) {
  s.Invoke([] {
    const StringC text = HostText(HOST_ValueBetween, L"1.5 m", L"2 m");
    ShowInfo(text);
  });
  s.Do("expect info 0/8652");
  EXPECT_THROW(s.Do("expect info 0/6491"), ScriptErrorC);
  EXPECT_THROW(s.Do("expect info \"The value\""), ScriptErrorC);
  EXPECT_THROW(s.Do("expect nothing"), ScriptErrorC);
  EXPECT_THROW(s.Do("jump 3"), ScriptErrorC);
}

TEST_F(Script, BothStacksMayHandleErrorsAtOnce) {
  int answer = 0;
  s.Invoke([&] {
    try {
      throw std::runtime_error("inner");
    } catch (const std::exception& error) {
      answer = ShowMessage(MessageDialogC::MT_Error, 1, StringC(error.what()));
      EXPECT_STREQ(error.what(), "inner");
      EXPECT_TRUE(std::current_exception());
    }
    EXPECT_FALSE(std::current_exception());
  });
  try {
    s.F(1);  // a message waits
    FAIL();
  } catch (const ScriptErrorC&) {
    s.Answer(1, 2);
    EXPECT_TRUE(std::current_exception());
  }
  EXPECT_FALSE(std::current_exception());
  EXPECT_EQ(answer, 2);
}
