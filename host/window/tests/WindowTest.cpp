#include <gtest/gtest.h>

#include <QApplication>
#include <QMouseEvent>
#include <QTimer>

#include "FrontEnd.h"
#include "app/AblTest.h"
#include "app/Registry.h"
#include "gui/AppMgnt.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "job/Database.h"
#include "job/Filters.h"
#include "measure/Sim.h"
#include "screens/MainMenu.h"

namespace {
using namespace WND;

QApplication& Qt6() {
  static int count = 1;
  static char name[] = "test_window", *arguments[] = {name, nullptr};
  qputenv("QT_QPA_PLATFORM", "offscreen");
  static QApplication application(count, arguments);
  return application;
}

void LoadApps() {
  static const int count =
      ABL::AppLibrariesC::LoadAll(std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "apps");
  ASSERT_GT(count, 0);
}

// A person at the window: real mouse and key events, whose input the script's loop carries out.
class PersonC {
 public:
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("rod");
  ScreenViewC view;

  PersonC() {
    for (const char* word : {"noise off", "speed 0", "station 1000 2000 50 h=1.600", "setup ST1",
                             "prism R1 1010 2010 52.0", "prism R2 1010 2010 51.2"})
      sim(word);
    s.Invoke([] { ABL::MainMenuC::Open(); });
  }
  void Press(int key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {}) {
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
      QKeyEvent event(type, key, modifiers, text);
      QApplication::sendEvent(&view, &event);
    }
    Carry();
  }
  void Type(const QString& text) {
    for (const QChar c : text) Press(c.toUpper().unicode(), c);
  }
  void Tap(QPoint at) {
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, at, view.mapToGlobal(at), Qt::LeftButton,
                        type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
      QApplication::sendEvent(&view, &event);
    }
    Carry();
  }
  void Tap(const char* text) {  // the place where that is written
    const QPoint at = view.GetPlaceOf(QString(text));
    ASSERT_FALSE(at.isNull()) << text << '\n' << s.Dump();
    Tap(at);
  }
  std::vector<ODM::DbTechnicalPointRefC> Measured() const {
    ODM::DbTechPointCoordinateClassFilterC measured(SDI::PositionC::CCF_Measured);
    ODM::DbTechnicalPointFilterListC filter{&measured};
    ODM::DbTechnicalPointIteratorC it;
    ODM::DbTechnicalPointExtentC(*job).Select(it, &filter);
    std::vector<ODM::DbTechnicalPointRefC> points;
    for (bool more = it.First(); more; more = it.Next()) points.push_back(it.GetCurrent());
    return points;
  }
  void ExpectTip() const {
    const auto points = Measured();
    ASSERT_EQ(points.size(), 1u);
    EXPECT_NEAR(points[0]->GetPosition().GetOrd1(), 2010.0, 0.002);
    EXPECT_NEAR(points[0]->GetPosition().GetOrd2(), 1010.0, 0.002);
    EXPECT_NEAR(points[0]->GetPosition().GetOrd3(), 50.0, 0.002);
  }

 private:
  void Carry() {
    while (auto input = view.TakeInput()) {
      s.Input("input of the window", [input = *input] { return input(), true; });
      view.Refresh();
    }
  }
};

class WindowTest : public testing::Test {
 protected:
  void SetUp() override {
    Qt6();
    LoadApps();
  }
};

TEST_F(WindowTest, HiddenPointByMouseAlone) {
  PersonC person;
  person.Tap("Hidden point");
  person.Tap("OK");
  person.Tap("Rod length R1 to tip");
  for (const char* key : {"2", ".", "0"}) person.Tap(key);
  person.Tap("\u23ce");  // on to the next line
  for (const char* key : {"0", ".", "8"}) person.Tap(key);
  person.Tap("Continue");
  person.sim("aim R1");
  person.Tap("Measure");
  person.sim("aim R2");
  person.Tap("Measure");
  person.Tap("Store");
  person.ExpectTip();
}

TEST_F(WindowTest, HiddenPointByKeysAlone) {
  PersonC person;
  const auto* menu = dynamic_cast<GUI::GraphMenuDialogC*>(GUI::Screen().dialog);
  ASSERT_TRUE(menu);
  for (int i = 0; menu->GetSelection() != 15042 && i < menu->GetItemCount(); ++i) person.Press(Qt::Key_Tab);
  person.Press(Qt::Key_Return);
  person.Press(Qt::Key_Return);  // the message
  const auto isAt = [](const wchar_t* label) {
    auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(GUI::Screen().dialog);
    for (auto* w = tabs ? tabs->GetShownPage()->GetFirstChild() : nullptr; w; w = w->GetNextSibling()) {
      auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(w);
      if (line && line->HasFocus()) return line->GetCaption() == StringC(label);
    }
    return false;
  };
  for (int i = 0; !isAt(L"Rod length R1 to tip") && i < 20; ++i) person.Press(Qt::Key_Tab);
  person.Type("2.0");
  person.Press(Qt::Key_Return);
  person.Type("0.8");
  person.Press(Qt::Key_F1);
  person.sim("aim R1");
  person.Press(Qt::Key_F1);
  person.sim("aim R2");
  person.Press(Qt::Key_F1);
  person.Press(Qt::Key_F1);
  person.ExpectTip();
}

// The loop of the window itself. Steps are what the user does one after the other, also while a box waits.
class FailingPageC : public GUI::StandardDialogC {
 public:
  FailingPageC() { SetFunctionKey(GUI::FK1, L"Fail", this); }
  void OnF1Pressed() override { throw std::runtime_error("the disk is gone"); }
};

TEST_F(WindowTest, FailingAppShowsAMessageAndTheOthersGoOn) {
  BSS::TestHostC host;
  BSS::ClockC::Instance().SetRealTime();
  ScreenViewC view;
  FrontEndC frontEnd(view);
  const auto start = [](int id) {
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    auto controller = std::make_unique<GUI::ControllerC>();
    controller->AddDialog(1, std::make_unique<FailingPageC>(), true);
    return app->SetController(std::move(controller)) && GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), id);
  };
  StringC shown;
  bool bothRun = false;
  std::vector<std::function<void()>> steps = {
      [&] { view.AddInput([&] { return start(20001); }); },
      [&] { view.AddInput([&] { return start(20002); }); },
      [&] { view.AddInput([] { return GUI::InputC::FunctionKey(GUI::FK1); }); },
      [&] {
        if (GUI::Screen().message) shown = GUI::Screen().message->text;
        view.AddInput([] { return GUI::InputC::Back(); });
      },
      [&] { bothRun = !GUI::Screen().message && GUI::AppMgntC::Instance()->GetCount(20001, 20002) == 2; },
      [&] { frontEnd.End(); }};
  size_t next = 0;
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (next < steps.size()) steps[next++]();
  });
  user.start(50);
  frontEnd.Run();
  EXPECT_EQ(shown, StringC(L"the disk is gone"));
  EXPECT_TRUE(bothRun);
}
}
