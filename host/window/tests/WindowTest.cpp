#include <gtest/gtest.h>

#include <QApplication>
#include <QMouseEvent>
#include <QRadioButton>
#include <QScreen>
#include <QTimer>
#include <fstream>

#include "Groups.h"
#include "MapPainter.h"
#include "SampleSite.h"
#include "Style.h"
#include "Window.h"
#include "app/AblTest.h"
#include "app/AppSystemInfo.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/Restart.h"
#include "gui/AppMgnt.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Declarative.h"
#include "gui/ListCtrls.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "job/CoordSystem.h"
#include "job/Database.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"
#include "screens/MainMenu.h"
#include "screens/Sketch.h"

namespace {
using namespace WND;

class ApplicationC : public testing::Environment {
 public:
  void SetUp() override {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    m_application = std::make_unique<QApplication>(m_count, m_arguments);
  }
  void TearDown() override { m_application.reset(); }

 private:
  int m_count = 1;
  char m_name[12] = "test_window", *m_arguments[2] = {m_name, nullptr};
  std::unique_ptr<QApplication> m_application;
};
[[maybe_unused]] const auto* const s_application = testing::AddGlobalTestEnvironment(new ApplicationC);

void LoadApps() {
  static const int count =
      ABL::AppLibrariesC::LoadAll(std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "apps");
  ASSERT_GT(count, 0);
}

int GetAppId(const wchar_t* library) {
  for (const auto& app : ABL::AppLibrariesC::GetApps()) {
    if (app.Deliverable == StringC(library)) return app.Id;
  }
  return 0;
}

std::vector<ODM::DbTechnicalPointRefC> Measured(ODM::DbDatabaseC& job) {
  ODM::DbTechPointCoordinateClassFilterC measured(SDI::PositionC::CCF_Measured);
  ODM::DbTechnicalPointFilterListC filter{&measured};
  std::vector<ODM::DbTechnicalPointRefC> points;
  for (const auto& record : ODM::DbTechnicalPointExtentC(job).Select(&filter)) points.push_back(record);
  return points;
}

// A person at the window: real mouse and key events, whose input the script's loop carries out.
class PersonC : public SIM::SiteC {
 public:
  ScreenViewC view;

  PersonC() : SiteC("rod", {"prism R1 1010 2010 52.0", "prism R2 1010 2010 51.2"}) {
    s.Invoke([] { ABL::MainMenuC::Open(); });
  }
  void Open(std::unique_ptr<GUI::ControllerC> screen) {
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    app->SetController(std::move(screen));
    s.Start(std::move(app), 20001);
  }
  void Open(std::unique_ptr<GUI::BaseDialogC> page) {
    auto screen = std::make_unique<GUI::ControllerC>();
    screen->AddDialog(1, std::move(page), true);
    Open(std::move(screen));
  }
  void Press(int key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {}, int repeats = 0) {
    for (int i = 0; i <= repeats; ++i) {
      QKeyEvent event(QEvent::KeyPress, key, modifiers, text, i > 0);
      QApplication::sendEvent(&view, &event);
      Carry();
    }
    QKeyEvent event(QEvent::KeyRelease, key, modifiers, text);
    QApplication::sendEvent(&view, &event);
    Carry();
  }
  void Type(const QString& text) {
    for (const QChar c : text) Press(c.toUpper().unicode(), c);
  }
  void Tap(QPoint at, quint64 time = 0) {
    Send(QEvent::MouseButtonPress, at, time);
    Send(QEvent::MouseButtonRelease, at);
    Carry();
  }
  void Tap(const char* text) {  // the place where that is written, further down if need be
    QPoint at = view.GetPlaceOf(QString(text));
    for (int i = 0; at.isNull() && i < 20; ++i) {
      Turn({400, 240}, -120);
      at = view.GetPlaceOf(QString(text));
    }
    ASSERT_FALSE(at.isNull()) << text << '\n' << s.Dump();
    Tap(at);
  }
  void Send(QEvent::Type type, QPoint at, quint64 time = 0) {
    QMouseEvent event(type, at, view.mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
    event.setTimestamp(time);
    QApplication::sendEvent(&view, &event);
  }
  void Drag(QPoint from, QPoint to) {
    Send(QEvent::MouseButtonPress, from);
    for (int i = 1; i <= 4; ++i) Send(QEvent::MouseMove, from + (to - from) * i / 4);
    Send(QEvent::MouseButtonRelease, to);
    Carry();
  }
  void Turn(QPoint at, int wheel) {
    QWheelEvent event(at, view.mapToGlobal(at), {}, {0, wheel}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&view, &event);
    Carry();
  }
  void Touch(QEvent::Type type, std::vector<QPoint> fingers, int pressed = -1) {
    static const QPointingDevice screen;
    QList<QEventPoint> points;
    for (const QPoint& at : fingers)
      points << QEventPoint(int(points.size()), points.size() == pressed ? QEventPoint::Pressed : QEventPoint::Updated,
                            at, view.mapToGlobal(QPointF(at)));
    QTouchEvent event(type, &screen, Qt::NoModifier, points);
    QApplication::sendEvent(&view, &event);
    Carry();
  }
  void Wait() {
    QCoreApplication::processEvents();
    Carry();
  }
  void ExpectTip() {
    const auto points = Measured(*job);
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
  void SetUp() override { LoadApps(); }
};

TEST_F(WindowTest, HiddenPointByMouseAlone) {
  PersonC person;
  person.Tap("Hidden point");
  person.Tap("OK");
  person.Tap("Rod length R1 to tip");
  ASSERT_FALSE(person.view.GetPlaceOf("\u23ce").isNull());
  person.Press(Qt::Key_Escape);
  EXPECT_TRUE(person.view.GetPlaceOf("\u23ce").isNull()) << "the keypad goes, the page stays";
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

TEST_F(WindowTest, AQuadrantBearingByMouseAlone) {
  PersonC person;
  person.s.Invoke([] { GUI::ConfigC::Instance()->SetDirectionFormat(3); });
  person.s.Start(GetAppId(L"AzimuthFix"));
  person.view.Refresh();
  person.Tap("Azimuth of the target");
  for (const char* key : {"s", "e", "2", "6", "\u23ce"}) person.Tap(key);
  person.s.Do("see \"Azimuth of the target\" \"SE 26.0000 gon\"");
}

TEST_F(WindowTest, HiddenPointByKeysAlone) {
  PersonC person;
  const auto* menu = dynamic_cast<GUI::GraphMenuDialogC*>(GUI::Screen().dialog);
  ASSERT_TRUE(menu);
  const int hiddenPoint = GetAppId(L"ObscuredTarget");
  for (int i = 0; menu->GetSelection() != hiddenPoint && i < menu->GetItemCount(); ++i) person.Press(Qt::Key_Tab);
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

template <class PageT>
bool Start(int appId) {
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  auto controller = std::make_unique<GUI::ControllerC>();
  controller->AddDialog(1, std::make_unique<PageT>(), true);
  return app->SetController(std::move(controller)) && GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), appId);
}

class FailingPageC : public GUI::StandardDialogC {
 public:
  FailingPageC() { SetFunctionKey(GUI::FK1, L"Fail", this); }
  void OnF1Pressed() override { throw std::runtime_error("the disk is gone"); }
};

// Runs the window's own loop; every 50 ms the user takes the next step that is due, also while a box waits.
struct StepT {
  std::function<bool()> isDue;
  std::function<void()> act;
};
void RunWindow(WindowC& window, std::vector<StepT> steps) {
  size_t next = 0;
  int ticks = 0;
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    constexpr int patience = 400;
    if (next < steps.size() && ++ticks < patience) {
      if (steps[next].isDue()) steps[next++].act();
    } else {
      window.close();
    }
  });
  user.start(50);
  window.Run();
  EXPECT_EQ(next, steps.size()) << "a step never came due";
}

TEST_F(WindowTest, FailingAppShowsAMessageAndTheOthersGoOn) {
  BSS::TestHostC host;
  BSS::ClockC::Instance().SetRealTime();
  WindowC window;
  ScreenViewC& screen = window.GetScreen();
  const auto always = [] { return true; };
  const auto hasBox = [] { return GUI::Screen().message != nullptr; };
  StringC shown;
  int running = 0;
  RunWindow(
      window,
      {{always, [&] { screen.AddInput([&] { return Start<FailingPageC>(20001) && Start<FailingPageC>(20002); }); }},
       {[] { return GUI::Screen().appId == 20002; },
        [&] { screen.AddInput([] { return GUI::InputC::FunctionKey(GUI::FK1); }); }},
       {hasBox,
        [&] {
          shown = GUI::Screen().message->text;
          screen.AddInput([] { return GUI::InputC::Back(); });
        }},
       {[&] { return !hasBox(); },
        [&] {
          running = GUI::AppMgntC::Instance()->GetCount(20001, 20002);
          screen.AddInput([] { return GUI::InputC::FunctionKey(GUI::FK1); });
        }},
       {hasBox, [] {}}});  // the window is closed while the box waits
  EXPECT_EQ(shown, StringC(L"the disk is gone"));
  EXPECT_EQ(running, 2);
}

// Long work inside a handler: drawn while it runs, ended by the cancel key, and no other input gets through.
class WorkingPageC : public GUI::StandardDialogC {
 public:
  WorkingPageC() { SetFunctionKey(GUI::FK1, L"Work", this); }
  void OnF1Pressed() override {
    ++started;
    GUI::ProgressDialogC progress;
    progress.ShowCancelKey(true);
    for (int i = 0; i < 200 && !progress.IsAborted(); ++i) {
      progress.SetProgress(i / 2);
      BSS::ClockC::Instance().Sleep(20);
    }
    cancelled = progress.IsAborted();
  }
  static inline int started = 0;
  static inline bool cancelled = false;
};

TEST_F(WindowTest, LongWorkIsCancelled) {
  BSS::TestHostC host;
  BSS::ClockC::Instance().SetRealTime();
  WindowC window;
  const auto press = [&](const char* text) {
    const QPoint at = window.GetScreen().GetPlaceOf(text);
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, at, window.GetScreen().mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
      QApplication::sendEvent(&window.GetScreen(), &event);
    }
  };
  const auto works = [] { return GUI::Screen().progress != nullptr; };
  RunWindow(window, {{[] { return GUI::Screen().dialog != nullptr; },
                      [&] { window.GetScreen().AddInput([] { return Start<WorkingPageC>(20001); }); }},
                     {[] { return GUI::Screen().appId == 20001; }, [&] { press("Work"); }},
                     {works, [&] { window.GetScreen().AddInput([] { return GUI::InputC::FunctionKey(GUI::FK1); }); }},
                     {works, [&] { press("Cancel"); }},
                     {[&] { return !works(); }, [] {}}});
  EXPECT_TRUE(WorkingPageC::cancelled);
  EXPECT_EQ(WorkingPageC::started, 1);
}

TEST_F(WindowTest, SampleSiteIsReadyToMeasure) {
  BSS::TestHostC host;
  BSS::ClockC::Instance().SetRealTime();
  ASSERT_TRUE(OpenSampleSite());
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  ASSERT_TRUE(job);
  EXPECT_EQ(ODM::GetJobValue(*job, "code/BLDG/area"), L"true");
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  EXPECT_NEAR(hz, 2 * ZETA::PI - std::atan2(15, 30), 1e-4) << "on CP1";
  ODM::DbTransformationSetIteratorC systems;  // of the device: apps begin with one of them
  ODM::DbTransformationSetExtentC(*ABL::AppSystemInfoC::Instance()->GetCoordSystemStore()).Select(systems);
  EXPECT_TRUE(systems.First());
  WindowC window;
  auto* prisms = window.findChild<QListWidget*>();
  const auto button = [&](const char* text) {
    for (auto* b : window.findChildren<QPushButton*>()) {
      if (b->text() == text) return b;
    }
    return static_cast<QPushButton*>(nullptr);
  };
  ASSERT_TRUE(prisms && button("Aim"));
  SDI::PositionC place, rover;
  int waited = 0;
  RunWindow(window, {{[&] { return GUI::Screen().dialog != nullptr; },
                      [&] {
                        prisms->setCurrentItem(prisms->findItems("Pole", Qt::MatchExactly).at(0));
                        button("Aim")->click();
                        window.GetScreen().AddInput([] { return GUI::InputC::MenuItem(10000); });
                      }},
                     {[] { return GUI::Screen().appId == ABL::CMD_SURVEY; },
                      [&] { window.GetScreen().AddInput([] { return GUI::InputC::FunctionKey(GUI::FK1); }); }},
                     {[&] { return !Measured(*job).empty(); },
                      [&] {
                        place = Measured(*job).at(0)->GetPosition();
                        window.GetScreen().AddInput([] { return GUI::InputC::Back(); });
                      }},
                     {[] { return GUI::Screen().appId == 0; },
                      [&] {
                        for (auto* system : window.findChildren<QRadioButton*>()) {
                          if (system->text() == "GNSS rover") system->click();
                        }
                        window.GetScreen().AddInput([] { return GUI::InputC::MenuItem(10000); });
                      }},
                     {[&] {  // measure, stop, store: F1 each time, a second apart
                        constexpr int second = 20;
                        if (++waited % second == 0)
                          window.GetScreen().AddInput([] { return GUI::InputC::FunctionKey(GUI::FK1); });
                        return Measured(*job).size() > 1;
                      },
                      [&] { rover = Measured(*job).at(1)->GetPosition(); }}});
  EXPECT_NEAR(place.GetOrd1(), 2018, 0.005);  // the prism on the pole, with the reflector height of CP1
  EXPECT_NEAR(place.GetOrd2(), 1008, 0.005);
  EXPECT_NEAR(place.GetOrd3(), 50.5, 0.005);
  constexpr double latitude = 0.82062155, longitude = 0.15731103, third = 5e-8;  // radians; a third of a metre
  EXPECT_NEAR(rover.GetOrd1(), latitude, third);  // the rover stands below that prism: same place in the job's grid
  EXPECT_NEAR(rover.GetOrd2(), longitude, third);
  EXPECT_NEAR(rover.GetOrd3(), 50, 0.1);
}

TEST_F(WindowTest, BothSightsOfALevellingStationFitTheScreen) {
  PersonC person;
  person.s.Start(GetAppId(L"HeightTraverse"));
  for (const char* line : {R"(type "Line id" "L")", "f1", "f1", R"(type "Point id" "BM")", R"(type "Height" "50")",
                           "f1", R"(expect title "Station")"})
    person.s.Do(line);
  person.view.Refresh();
  const QPoint before = person.view.GetPlaceOf("Backsight reflector height");
  ASSERT_FALSE(before.isNull());
  person.Turn({400, 240}, -120);  // nothing lies below
  EXPECT_EQ(person.view.GetPlaceOf("Backsight reflector height"), before);
  person.s.Back();
}

TEST_F(WindowTest, KeysAndPanelLieOnASmallScreen) {
  BSS::TestHostC host;
  BSS::ClockC::Instance().SetRealTime();
  WindowC window;
  ASSERT_GT(window.width(), window.screen()->availableSize().width());
  RunWindow(window, {{[&] { return window.screen()->availableGeometry().contains(window.frameGeometry()); }, [] {}}});
  constexpr int titleBar = 40;
  EXPECT_LE(window.minimumSizeHint().height(), Style::Height - titleBar);
}

TEST_F(WindowTest, PanelMovesTheRoverAndLeavesTheKeysToTheController) {
  BSS::TestHostC host;
  BSS::ClockC::Instance().SetRealTime();
  ASSERT_TRUE(OpenSampleSite());
  WindowC window;
  auto* list = window.findChild<QListWidget*>();
  const auto fields = window.findChildren<QDoubleSpinBox*>();
  ASSERT_TRUE(list && fields.size() == 3);
  RunWindow(window, {{[] { return GUI::Screen().dialog != nullptr; },
                      [&] { window.GetScreen().AddInput([] { return GUI::InputC::MenuItem(600); }); }},
                     {[] { return GUI::Screen().appId == ABL::CMD_DATA_MANAGEMENT; },
                      [&] {
                        fields[0]->setFocus();
                        QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
                        QApplication::sendEvent(fields[0], &escape);
                      }},
                     {[] { return GUI::Screen().appId == 0; },
                      [&] {
                        list->setCurrentItem(list->findItems("GNSS rover", Qt::MatchExactly).at(0));
                        fields[0]->setValue(1020);
                        for (auto* button : window.findChildren<QPushButton*>()) {
                          if (button->text() == "Move") button->click();
                        }
                      }},
                     {[] { return SIM::WorldC::Instance().GetRover().ground.easting == 1020; },
                      [&] {
                        EXPECT_EQ(SIM::WorldC::Instance().GetRover().ground.northing, 2018);
                        for (auto* line : window.findChildren<QLineEdit*>()) {
                          if (qobject_cast<QAbstractSpinBox*>(line->parent())) continue;
                          line->setText("rover 1030 2040 51");
                          emit line->returnPressed();
                        }
                      }},
                     {[] { return SIM::WorldC::Instance().GetRover().ground.easting == 1030; }, [] {}}});
  EXPECT_EQ(fields[0]->value(), 1030);
  EXPECT_EQ(fields[1]->value(), 2040);
}

TEST_F(WindowTest, ProgramComesUpWithItsFirstAppAndEndsForARestart) {
  BSS::TestHostC host;
  BSS::ClockC::Instance().SetRealTime();
  ASSERT_TRUE(OpenSampleSite());
  ASSERT_TRUE(ABL::RestartC::SetFirstApp(600));
  WindowC window;
  RunWindow(window,
            {{[] { return GUI::Screen().appId == ABL::CMD_DATA_MANAGEMENT; }, [] { ABL::RestartC::Request(); }}});
  EXPECT_TRUE(ABL::RestartC::IsRequested());
  EXPECT_EQ(GUI::AppMgntC::Instance()->GetCount(), 0);
}

TEST_F(WindowTest, SampleSiteBringsFilesToTry) {
  GUI::ScriptC s;
  s.Invoke([] { ASSERT_TRUE(OpenSampleSite()); });
  const auto run = [&](int command) {
    s.Invoke([=] { EXPECT_TRUE(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(command)); });
  };
  for (const char* line :
       {"sim speed 0", "sim aim Pole", "start 10000", "type 230 \"P\"", "f1", "type 230 \"P\"", "f1", "answer 65 1",
        "back", "file Local/mark.txt point Mark", "file Local/mark.txt   position height=52.5",
        "file Local/mark.txt point Fill", "file Local/mark.txt   position class=35 north=2010 east=1010 height=50.3",
        "file Local/mark.txt   position class=35 north=2010 east=1010 height=50.2", "fill Local/mark.txt"})
    s.Do(line);
  run(ABL::CMD_EXPORT_STYLE_SHEET);  // the list of coordinates
  s.F(1);
  std::ifstream file(s.Host().Root() / "Local/Data/Sample site.txt");
  std::string heading, first;
  std::getline(file, heading);
  std::getline(file, first);
  EXPECT_EQ(first.substr(0, 7), "CP1;985") << heading;
  const std::string others(std::istreambuf_iterator<char>(file), {});
  for (const std::string id : {"\nP", "\nFill"}) {  // measured twice, with a mean and without
    const size_t place = others.find(id + ';');
    EXPECT_TRUE(place != others.npos && others.find(id) == place && others.rfind(id) == place) << others;
  }
  EXPECT_NE(others.find("\nMark;;;52.5"), others.npos) << others;  // a height alone lies nowhere
  run(ABL::CMD_IMPORT_XML);
  s.F(1);
  s.Answer(11150, GUI::MessageDialogC::MBR_Yes);
  ODM::DbDatabaseC* imported = ABL::GetMeasJob();
  ASSERT_TRUE(imported);
  EXPECT_FALSE(imported->FindTechnicalPoint(L"W3", SDI::PositionC::CCF_Control).IsNull());
  constexpr int jobs = 1, importDesign = 6;
  s.Do("main");
  s.Menu(jobs);
  s.Menu(importDesign);
  s.F(1);  // the ground, as it is proposed
  EXPECT_TRUE(ABL::AppSystemInfoC::Instance()->IsJobUsed(ABL::AppSystemInfoC::JM_DtmJob)) << s.Dump();
  s.Menu(importDesign);
  s.Do("choose 1 \"Road.xml\"");
  s.Do("choose 2 \"Road job\"");
  s.F(1);
  EXPECT_TRUE(ABL::AppSystemInfoC::Instance()->IsJobUsed(ABL::AppSystemInfoC::JM_RoadJob)) << s.Dump();
}

GSV::GeospatialViewCtrlC* ShowMap(PersonC& person) {
  auto dialog = std::make_unique<GSV::GeospatialViewDialogC>();
  auto* map = dialog->GetGsvCtrl();
  map->AddView(GSV::GeospatialViewTypeT(0));
  map->SetJobs({person.job});
  person.Open(std::move(dialog));
  return map;
}

TEST_F(WindowTest, BuildingAppearsOnTheMapOnceItIsRead) {
  PersonC person;
  ODM::DbDatabaseC* plan = ABL::AblTestC::NewJob("plan", ABL::AppSystemInfoC::JM_DataJob);
  const auto folder = (plan->GetPath() + plan->GetJob()->GetSubFolder()).ToPath() / "Ifc";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "house.ifc")
      << "ISO-10303-21;HEADER;ENDSEC;DATA;#1=IFCCARTESIANPOINT((1000.,2000.,50.));#2=IFCAXIS2PLACEMENT3D(#1,$,$);"
         "#3=IFCLOCALPLACEMENT($,#2);#4=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,9.,9.);#5=IFCDIRECTION((0.,0.,1.));"
         "#6=IFCEXTRUDEDAREASOLID(#4,$,#5,3.);#7=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#6));"
         "#8=IFCPRODUCTDEFINITIONSHAPE($,$,(#7));#9=IFCCOLUMN('g',$,'Column',$,$,#3,#8,$);ENDSEC;END-ISO-10303-21;";
  ABL::AblTestC::ChooseAgain(ABL::AppSystemInfoC::JM_DataJob);
  ShowMap(person);
  person.view.Refresh();
  const QImage without = person.view.grab().toImage();
  person.s.Invoke([] {});  // what was posted comes first
  person.view.Refresh();
  EXPECT_NE(person.view.grab().toImage(), without);
}

TEST_F(WindowTest, MapIsDraggedZoomedAndTapped) {
  PersonC person;
  auto* map = ShowMap(person);
  person.view.GetPicture();
  const auto viewport = [&] { return map->GetScene().GetViewport(map->GetViewType()); };
  const GSV::ViewportS before = viewport();
  person.Drag({300, 200}, {400, 250});
  EXPECT_NEAR(viewport().easting, before.easting - 100 * before.metresPerPixel, 1e-6);
  EXPECT_NEAR(viewport().northing, before.northing + 50 * before.metresPerPixel, 1e-6);
  person.Drag({400, 250}, {300, 200});
  person.Turn({400, 230}, 120);
  EXPECT_LT(viewport().metresPerPixel, before.metresPerPixel);
  const double wide = viewport().metresPerPixel;
  person.Touch(QEvent::TouchBegin, {{350, 200}});
  person.Touch(QEvent::TouchUpdate, {{300, 200}, {500, 200}});
  person.Touch(QEvent::TouchUpdate, {{350, 200}, {450, 200}});
  person.Touch(QEvent::TouchEnd, {{350, 200}, {450, 200}});
  EXPECT_NEAR(viewport().metresPerPixel, wide * 2, 1e-9);
  person.Touch(QEvent::TouchBegin, {{200, 200}, {600, 200}});  // again, both fingers at the same moment
  person.Touch(QEvent::TouchEnd, {{200, 200}, {600, 200}});
  EXPECT_NEAR(viewport().metresPerPixel, wide * 2, 1e-9);
  person.Tap("\u25a1");  // all of it: the station is in the middle
  const QRect area(12, 50, 776, 368);
  person.Tap(area.center());
  EXPECT_EQ(map->GetSelection()->GetItemCount(), 1);

  struct CommandC : UTL::CommandI {
    explicit CommandC(int& runs) : m_runs(runs) {}
    bool Execute() override { return ++m_runs > 0; }
    int& m_runs;
  };
  int runs = 0;
  map->AddContextMenuItem(std::make_unique<CommandC>(runs), L"Here", 1);
  person.Send(QEvent::MouseButtonPress, {300, 200});  // and held
  EXPECT_TRUE(person.s.WaitFor([&] { return person.Wait(), !person.view.GetPlaceOf("Here").isNull(); }, 5));
  person.Send(QEvent::MouseButtonRelease, {300, 200});
  person.Tap("Here");
  EXPECT_EQ(runs, 1);
}

// 1000 would read as 1888.
TEST(MapPainter, ALineDoesNotRunThroughAnId) {
  QImage picture(200, 60, QImage::Format_RGB32);
  picture.fill(Qt::white);
  QPainter device(&picture);
  MapPainterC painter(device);
  painter.Line({{0, 30}, {200, 30}}, GSV::LS_Solid, 2, 0xFF000000);
  painter.Text({50, 30}, L"1000", 0xFF000000);
  device.end();
  int clear = 0;
  for (int x = 50; x < 100; ++x) clear += picture.pixelColor(x, 30).lightness() > 128;
  EXPECT_GT(clear, 10);
}

TEST_F(WindowTest, InkAppearsWhereThePenIs) {
  PersonC person;
  person.Open(std::make_unique<ABL::SketchControllerC>());
  const auto isInk = [&](QPoint at) { return person.view.GetPicture().pixelColor(at).lightness() < 50; };
  EXPECT_FALSE(isInk({300, 200}));
  person.Drag({300, 200}, {400, 250});
  person.Drag({500, 100}, {520, 100});
  for (const QPoint at : {QPoint(300, 200), QPoint(350, 225), QPoint(400, 250), QPoint(510, 100)})
    EXPECT_TRUE(isInk(at));
  EXPECT_FALSE(isInk({450, 175})) << "the pen was lifted";
  person.Drag({200, 300}, {208, 300});
  EXPECT_TRUE(isInk({206, 300})) << "a minus, the bar of a t";
  person.Touch(QEvent::TouchBegin, {{150, 150}});
  for (const int y : {150, 250}) person.Touch(QEvent::TouchUpdate, {{150, y}, {350, 150}}, y == 150 ? 1 : -1);
  EXPECT_TRUE(isInk({150, 245})) << "a hand that rests on the sheet leaves the pen alone";
  person.Touch(QEvent::TouchEnd, {{150, 250}});
  for (const int x : {150, 250}) person.Touch(QEvent::TouchUpdate, {{350, 150}, {x, 300}}, x == 150 ? 1 : -1);
  EXPECT_TRUE(isInk({245, 300})) << "the next stroke, while the hand still rests there";
  person.Touch(QEvent::TouchEnd, {{350, 150}});
  person.Touch(QEvent::TouchBegin, {{350, 350}});
  for (const int x : {150, 250}) person.Touch(QEvent::TouchUpdate, {{350, 350}, {x, 330}}, x == 150 ? 1 : -1);
  EXPECT_TRUE(isInk({245, 330})) << "the hand came down first";
}

TEST_F(WindowTest, RowStaysBeneathTheFinger) {
  PersonC person;
  auto page = std::make_unique<GUI::TableDialogC>();
  auto* list = page->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  list->AddCol(L"Point", 1);
  list->AddColSelection(1);
  for (int row = 0; row < 40; ++row) {
    list->AddRow(row);
    list->SetCellText(1, row, StringC(L"P" + std::to_wstring(row)));
  }
  int confirmed = -1;
  OBS::ObserverC onList([&](int event, int) {
    if (event == GUI::CE_RowConfirmed) confirmed = list->GetSelectedId();
  });
  onList.Attach(list->GetSubject());
  person.Open(std::move(page));
  person.view.Refresh();
  list->SetSelectedId(20);
  person.view.Refresh();
  for (const int height : {240, 110, 440}) {  // a middle row, the first and the last one on the screen
    person.Tap(QPoint(200, height));
    const int chosen = list->GetSelectedId();
    EXPECT_EQ(confirmed, -1);
    person.Open(std::make_unique<GUI::StandardDialogC>());  // a look elsewhere
    person.view.GetPicture();
    person.Press(Qt::Key_Escape);
    person.Tap(QPoint(200, height));
    EXPECT_EQ(confirmed, chosen);
    confirmed = -1;
  }
  const int before = list->GetSelectedId();
  person.Press(Qt::Key_PageDown);
  EXPECT_GT(list->GetSelectedId(), before + 5);
  EXPECT_LT(list->GetSelectedId(), before + 12);  // nothing is skipped unseen
  person.view.resize(480, 800);
  person.view.Refresh();
  for (int i = 0; i < 2; ++i) person.Tap(QPoint(200, 600));
  EXPECT_EQ(confirmed, list->GetSelectedId());
  list->SetCheckable(true);
  person.view.Refresh();
  for (int i = 0; i < 2; ++i) person.Tap(QPoint(30, 300));
  EXPECT_FALSE(list->IsRowChecked(list->GetSelectedId())) << "the second touch takes the tick back";
  const int ticked = list->GetSelectedId();
  person.Drag({30, 468}, {30, 300});  // 280 pixels of the screen
  EXPECT_EQ(list->GetSelectedId(), ticked + 280 / Style::ListRowHeight) << "also where its ticks are";
  list->AddColSelection(1, 2);
  person.view.Refresh();
  person.Tap("\u203a");
  EXPECT_EQ(list->GetColSelection(), 1) << "its title row leads to further columns";
}

TEST_F(WindowTest, TheKeyToFurtherColumnsLeavesTheLastTitleFree) {
  PersonC person;
  auto page = std::make_unique<GUI::TableDialogC>();
  auto* list = page->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  for (int col = 1; col <= 5; ++col) list->AddCol(col < 5 ? L"" : L"Cycles", col);
  list->AddColSelection(1, 2, 3, 4, 5);
  list->AddRow(1);
  for (int col = 1; col < 5; ++col) list->SetCellText(col, 1, L"01/02/24 12:03 PM");
  person.Open(std::move(page));
  const auto countInk = [&] {
    person.view.Refresh();
    const QImage title = person.view.GetPicture().copy(20, 52, 760, 26);
    int ink = 0;
    for (int i = 0; i < title.width() * title.height(); ++i)
      ink += title.pixelColor(i % title.width(), i / title.width()).lightness() < 60;
    return ink;
  };
  const int before = countInk();
  list->AddColSelection(1);
  EXPECT_EQ(countInk(), before);
}

// The sky above the receiver, and what a laser meter is aimed at.
TEST_F(WindowTest, APictureThatIsWrittenAnewIsSeenAnew) {
  PersonC person;
  const std::filesystem::path file = person.s.Host().Root() / "Sky.png";
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* picture = page->AddCtrl(std::make_unique<GUI::ImageCtrlC>());
  person.Open(std::move(page));
  for (const QColor colour : {QColor(255, 0, 0), QColor(0, 0, 255)}) {
    QImage sky(300, 300, QImage::Format_RGB32);
    sky.fill(colour);
    ASSERT_TRUE(sky.save(QString::fromStdString(file.string())));
    person.s.Invoke([&] { picture->SetImage(StringC::FromPath(file)); });
    person.view.Refresh();
    EXPECT_EQ(person.view.GetPicture().pixelColor(400, 150), colour);
  }
}

TEST_F(WindowTest, TheMarkOnAScaleOfColoursIsWholeInASmallWindow) {
  PersonC person;
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* scale = page->AddCtrl(std::make_unique<GUI::DeclarativeCtrlC>(
      GUI::GetAppResourceUrl(GetAppId(L"ShapeAudit"), L"ColorScaleHorizontal.qml")));
  scale->RegisterProperty(1, "value", 0.5);
  scale->RegisterProperty(2, "valueColor", StringC(L"#ff0000"));
  person.Open(std::move(page));
  person.view.GetPicture();
  for (const double size : {1.0, 0.6})
    EXPECT_EQ(person.view.GetPicture(size).pixelColor(int(400 * size), int(60 * size)), QColor(255, 0, 0)) << size;
}

TEST_F(WindowTest, DocumentOfAnAppIsDrawnAndAnswers) {
  PersonC person;
  const std::filesystem::path file = person.s.Host().Root() / "Gauge.qml";
  std::ofstream(file) << "import QtQuick\n"
                         "Rectangle {\n"
                         "  property double level: 0; property int pressed: 0; property string note\n"
                         "  color: level > 5 && pressed ? '#ff0000' : '#00ff00'\n"
                         "  onLevelChanged: pressed = level * 2\n"
                         "}\n";
  const std::filesystem::path entry = person.s.Host().Root() / "Entry.qml";
  std::ofstream(entry) << "import QtQuick\nRectangle { implicitHeight: 44; color: '#0000ff' }\n";
  auto page = std::make_unique<GUI::StandardDialogC>();
  page->AddCtrl(std::make_unique<GUI::DeclarativeCtrlC>(StringC::FromPath(entry)));
  auto* gauge = page->AddCtrl(std::make_unique<GUI::DeclarativeCtrlC>(StringC::FromPath(file)));
  gauge->RegisterProperty(1, "level", 0.0);
  gauge->RegisterProperty(2, "pressed", 0);
  gauge->RegisterProperty(3, "note", StringC());
  OBS::ObserverC onPressed([&](int property, int) {
    if (property == 2) gauge->SetProperty(3, StringC(L"new"));
  });
  onPressed.Attach(gauge->GetPropertySubject());
  person.Open(std::move(page));
  person.view.GetPicture();
  person.s.Invoke([&] {
    gauge->SetProperty(3, StringC(L"old"));
    gauge->SetProperty(1, 7.0);
  });
  EXPECT_EQ(person.view.GetPicture().pixelColor(400, 240), QColor(255, 0, 0));
  person.Wait();
  EXPECT_EQ(std::get<int>(gauge->GetProperty(2)), 14);
  EXPECT_EQ(std::get<StringC>(gauge->GetProperty(3)), StringC(L"new")) << "the document only had the old one";
  const QImage whole = person.view.GetPicture();
  EXPECT_EQ(whole.pixelColor(400, 60), QColor(0, 0, 255));
  EXPECT_EQ(whole.pixelColor(400, 110), QColor(255, 0, 0))
      << "an entry is as high as it says, the gauge takes the rest";
  person.s.Invoke([&] {
    GUI::ProgressDialogC progress;
    progress.SetProgress(10);
    const QImage busy = person.view.GetPicture();
    EXPECT_EQ(busy.pixelColor(200, 190), QColor(255, 255, 255)) << "the box lies over the documents";
    EXPECT_EQ(busy.pixelColor(400, 380), QColor(255, 0, 0));
  });
  person.s.Invoke([&] { gauge->SetProperty(2, 0); });  // as it was before the document changed it
  EXPECT_EQ(person.view.GetPicture().pixelColor(400, 240), QColor(0, 255, 0));
}
}

TEST_F(WindowTest, TapsOpenAPointAndBeginANumberAnew) {
  PersonC person;
  person.Tap("Data");
  person.Tap(QPoint(200, 140));  // the only point, which is marked already
  person.s.Do("expect title \"ST1\"");
  person.Press(Qt::Key_Escape);
  person.Press(Qt::Key_Escape);
  person.Tap("Station setup");
  person.Tap("Known point");
  for (int i = 0; i < 2; ++i) person.Tap("Instrument height");
  person.Tap("2");
  person.Tap("Instrument height");
  for (const char* key : {"1", ".", "5"}) person.Tap(key);
  person.Press(Qt::Key_A, "\x01", Qt::ControlModifier);
  person.Press(Qt::Key_Home);
  person.s.Do("see \"Instrument height\" \"1.5 m\"");
  for (int i = 0; i < 3; ++i) person.Press(Qt::Key_Down);
  person.s.Do("see \"Method\" \"Backsight to a point\"");
  const auto choose = [&person](int end) {
    person.Tap("Method");
    person.Press(Qt::Key_Down);
    person.Press(end);
  };
  choose(Qt::Key_Escape);
  person.s.Do("see \"Method\" \"Backsight to a point\"");
  choose(Qt::Key_Return);
  person.s.Do("see \"Method\" \"Azimuth\"");
}

TEST_F(WindowTest, TheFirstTouchBeginsATextAnewTheSecondGoesOnWithIt) {
  PersonC person;
  person.s.Start(ABL::CMD_SURVEY);  // its first line has the focus already
  person.Tap("Point id");
  for (const char* key : {"2", "0", "\u23ce"}) person.Tap(key);
  person.s.Do("see \"Point id\" \"20\"");
  for (int i = 0; i < 2; ++i) person.Tap("Point id");
  for (const char* key : {"5", "\u23ce"}) person.Tap(key);
  person.s.Do("see \"Point id\" \"205\"");
  auto page = std::make_unique<GUI::StandardDialogC>();
  for (const wchar_t* caption : {L"Kind", L"Damage"}) {
    auto* line = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
    line->SetCaption(caption);
    line->GetStringInputCtrl()->SetString(L"split");
  }
  person.Open(std::move(page));
  for (const char* key : {"Kind", "\u23ce", "Damage", "/", "*", "?", "\u23ce"})
    person.Tap(key);  // Return has gone on to it
  person.s.Do("see \"Damage\" \"/*?\"");
  person.view.resize(480, 800);
  person.view.Refresh();
  person.Tap("Kind");
  EXPECT_GT(person.view.GetPlaceOf("q").y(), person.view.GetPlaceOf("1").y() + 35) << "a finger meets two keys";
}

TEST_F(WindowTest, WhoPutsTheKeypadAwayHasTyped) {
  PersonC person;
  person.s.Start(ABL::CMD_SURVEY);
  person.Tap("Reflector height");
  for (const char* key : {"1", ".", "7", "\u2304"}) person.Tap(key);
  person.Press(Qt::Key_Escape);
  person.s.Start(ABL::CMD_SURVEY);
  person.s.Do("see \"Reflector height\" \"1.700 m\"");
}

TEST_F(WindowTest, ARefusedNumberIsTypedAnew) {
  PersonC person;
  person.s.Start(ABL::CMD_SURVEY);
  const auto typeTooMuch = [&person] {
    person.Tap("Reflector height");
    for (const char* key : {"1", "7", "0"}) person.Tap(key);
    person.Tap("Measure");
    person.Tap("OK");
  };
  typeTooMuch();
  person.Tap("Reflector height");  // asks for the keypad, not for the limits once more
  for (const char* key : {"1", ".", "7", "\u23ce"}) person.Tap(key);
  person.s.Do("see \"Reflector height\" \"1.700 m\"");
  typeTooMuch();
  person.Type("1.8");
  person.Press(Qt::Key_Return);
  person.s.Do("see \"Reflector height\" \"1.800 m\"");
}

TEST_F(WindowTest, WhatIsTypedIntoATouchedLineIsNoQuickCode) {
  PersonC person;
  person.s.Do("file Local/Codes/QuickCodes.txt 12 KERB");
  person.s.Start(ABL::CMD_STAKEOUT);
  person.Tap("Reflector height");
  for (const char* key : {"1", ".", "7", "\u23ce"}) person.Tap(key);
  person.s.Do("see \"Reflector height\" \"1.700 m\"");
  person.Tap("Reflector height");
  person.Type("1.2");
  person.Press(Qt::Key_Return);
  person.s.Do("see \"Reflector height\" \"1.200 m\"");
  person.Press(Qt::Key_Up);  // where nobody has touched it
  person.Type("1.4");
  person.Press(Qt::Key_Return);
  person.s.Do("see \"Reflector height\" \"1.400 m\"");
}

TEST_F(WindowTest, AKeyHeldDownActsOnce) {
  PersonC person;
  person.Tap("Data");
  person.Press(Qt::Key_F3);
  person.s.Do("expect title \"ST1\"");
  person.Press(Qt::Key_Escape, {}, {}, 5);
  person.s.Do("expect title \"Points\"");
}

TEST_F(WindowTest, ReturnTakesTheMarkedChoiceAsATouchDoes) {
  PersonC person;
  person.s.Start(ABL::CMD_SURVEY);
  person.Tap("Distance mode");
  person.Press(Qt::Key_Down);
  person.Press(Qt::Key_Return);
  person.Press(Qt::Key_Escape);
  person.s.Start(ABL::CMD_SURVEY);
  person.s.Do("see \"Distance mode\" \"Fast\"");
  person.Tap("Distance mode");
  person.Press(Qt::Key_Up);
  person.Press(Qt::Key_Tab);  // as every key that closes the list, Escape alone leaves it
  person.Press(Qt::Key_Escape);
  person.s.Start(ABL::CMD_SURVEY);
  person.s.Do("see \"Distance mode\" \"Standard\"");
  person.Tap("Distance mode");
  person.Press(Qt::Key_Down);
  person.Tap(QPoint(790, 240));  // beside the list
  person.Press(Qt::Key_Escape);
  person.s.Start(ABL::CMD_SURVEY);
  person.s.Do("see \"Distance mode\" \"Fast\"");
}

TEST_F(WindowTest, ReturnTwiceAfterANumberLeavesTheCommandBelow) {
  PersonC person;
  for (const wchar_t* id : {L"1", L"2"}) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(id[0] == L'1' ? 2010 : 2100, 1010, 50);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
    person.job->StoreMeasuredPoint(point);
  }
  person.s.Start(ABL::CMD_STAKEOUT);
  person.sim("aim R1");
  person.Type("2");
  person.Press(Qt::Key_Return);
  person.Press(Qt::Key_F2);
  person.Tap("Reflector height");
  person.Type("1.7");
  for (int i = 0; i < 2; ++i) person.Press(Qt::Key_Return);
  person.s.Do("see \"Point to stake\" \"2\"");
  person.s.Advance(2);
  person.Press(Qt::Key_Return);  // meant
  person.s.Do("see \"Point to stake\" \"1\"");
}

TEST_F(WindowTest, ArrowKeysInAnOpenListReachNothingElse) {
  struct SurveyPageC : GUI::StandardDialogC {
    bool OnKeyPress(GUI::Key key) override { return key != Qt::Key_Up && StandardDialogC::OnKeyPress(key); }
  };
  PersonC person;
  auto page = std::make_unique<SurveyPageC>();
  auto* line = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  line->SetCaption(L"Line code");
  for (const int code : {1, 2}) line->GetComboBoxInputCtrl()->AddItem(StringC::Formatted(L"%d", code), code);
  line->GetComboBoxInputCtrl()->SetSelectedId(2);
  person.Open(std::move(page));
  person.Tap("Line code");
  person.Press(Qt::Key_Up);
  person.Press(Qt::Key_Return);
  person.s.Do("see \"Line code\" \"1\"");
}

TEST_F(WindowTest, ArrowKeysReachTheChoiceBehindAList) {
  PersonC person;
  auto page = std::make_unique<GUI::StandardDialogC>();
  std::array<GUI::RadioButtonCtrlC*, 2> choices{};
  for (int i = 0; i < 2; ++i) {
    choices[size_t(i)] = page->AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(StringC(L"Point of"), i));
    auto* line = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
    for (const int job : {1, 2}) line->GetComboBoxInputCtrl()->AddItem(StringC::Formatted(L"%d", job), job);
  }
  choices[0]->SetSelectedSibling(0);
  person.Open(std::move(page));
  person.view.Refresh();
  for (int i = 0; i < 2; ++i) person.Press(Qt::Key_Down);
  EXPECT_TRUE(choices[1]->IsSelected());
  for (int i = 0; i < 2; ++i) person.Press(Qt::Key_Up);
  EXPECT_TRUE(choices[0]->IsSelected());
}

TEST_F(WindowTest, AppsStandInTheGroupsOfTheirBuildFiles) {
  EXPECT_EQ(GetGroup(GetAppId(L"TagPicker")), GroupT::Collection);
  EXPECT_EQ(GetGroup(GetAppId(L"CloudDump")), GroupT::Exchange);
  for (const auto& app : ABL::AppLibrariesC::GetApps()) {
    const std::string& group = ABL::AppLibrariesC::GetGroup(app.Id);
    EXPECT_EQ(GetGroup(app.Id) == GroupT::Others, group.empty()) << app.Deliverable.ToUtf8() << ": " << group;
  }
}

TEST_F(WindowTest, MainMenuComesBackWhereItWasLeft) {
  PersonC person;
  QPoint before;
  for (int i = 0; before.isNull() && i < 20; ++i) {
    person.Turn({400, 240}, -120);
    before = person.view.GetPlaceOf("Hidden point");
  }
  person.Turn({400, 240}, -120);  // the whole of it
  before = person.view.GetPlaceOf("Hidden point");
  person.Tap(before);
  person.Tap("OK");
  for (int i = 0; i < 5; ++i) person.Press(Qt::Key_Escape);  // the menu itself stays
  EXPECT_EQ(person.view.GetPlaceOf("Hidden point"), before);
}

TEST_F(WindowTest, ADoubleTapTouchesNothingThatItsFirstTouchHasBrought) {
  PersonC person;
  person.s.Start(ABL::CMD_SURVEY);
  person.view.Refresh();
  const QPoint reflector = person.view.GetPlaceOf("Reflector");
  for (const quint64 time : {1000, 1150}) person.Tap(reflector, time);
  person.s.Do("see \"Reflector\" \"Orrin Round Prism\"");
  person.Tap(reflector, 2000);  // the list was still open
  person.s.Do("see \"Reflector\" \"Mini Prism 0\"");

  const QPoint id = person.view.GetPlaceOf("Point id"), back(20, 20);
  for (const quint64 time : {3000, 3150}) person.Tap(id, time);
  for (const char* key : {"2", "0"}) person.Tap(key);
  for (const quint64 time : {4000, 4150}) person.Tap(back, time);  // the keypad goes, what was typed stays
  person.s.Do("see \"Point id\" \"20\"");
}

TEST_F(WindowTest, FastTypingArrivesWhole) {
  PersonC person;
  person.s.Start(ABL::CMD_SURVEY);
  person.Tap("Point id");
  person.Tap(person.view.GetPlaceOf("q") + QPoint(0, 12), 1000);
  person.Tap(person.view.GetPlaceOf("a") - QPoint(0, 12), 1150);
  // The other thumb comes down before the first one has left.
  const QPoint left = person.view.GetPlaceOf("w"), right = person.view.GetPlaceOf("o");
  person.Touch(QEvent::TouchBegin, {left});
  person.Touch(QEvent::TouchUpdate, {left, right}, 1);
  person.Touch(QEvent::TouchUpdate, {left, right});
  person.Touch(QEvent::TouchEnd, {right});
  person.Tap("\u23ce");
  person.s.Do("see \"Point id\" \"qawo\"");
}

TEST_F(WindowTest, ADoubleTapAnswersOneQuestion) {
  struct ExportPageC : GUI::StandardDialogC {
    ExportPageC() { SetFunctionKey(GUI::FK1, L"Export", this); }
    void OnF1Pressed() override {
      for (int i = 0; i < 2; ++i) {
        GUI::MessageDialogC box;
        box.SetFunctionKey(GUI::FK4, L"Overwrite", &box);
        box.DoModal();
      }
    }
  };
  PersonC person;
  person.Open(std::make_unique<ExportPageC>());
  person.Tap("Export");
  const QPoint overwrite = person.view.GetPlaceOf("Overwrite");
  for (const quint64 time : {1000, 1150}) person.Tap(overwrite, time);
  EXPECT_TRUE(GUI::Screen().message) << "nobody has read the second question yet";
  person.Tap(overwrite, 2000);
  EXPECT_FALSE(GUI::Screen().message);
  person.Send(QEvent::MouseButtonPress, overwrite);  // the question comes while the finger is down
  person.Press(Qt::Key_F1);
  person.Send(QEvent::MouseButtonRelease, overwrite);
  person.Wait();
  person.Press(Qt::Key_Escape);
  EXPECT_TRUE(GUI::Screen().message) << "the first of the two is answered by Escape alone";
  person.Press(Qt::Key_Escape);
}

TEST_F(WindowTest, ADoubleTapStoresOnce) {
  PersonC person;
  person.s.Start(GetAppId(L"TwoRayFix"));  // each store brings the next id on the same page
  person.view.Refresh();
  const QPoint store = person.view.GetPlaceOf("Store");
  for (const quint64 time : {1000, 1150}) person.Tap(store, time);
  person.s.Do("see \"Point id\" \"2\"");
  for (const quint64 time : {2000, 2200}) person.Tap(store, time);  // pressed again
  person.s.Do("see \"Point id\" \"4\"");
}

TEST_F(WindowTest, AFingerChoosesInAMenuOfDocuments) {
  PersonC person;
  person.s.Start(GetAppId(L"FerroArcRounds"));
  person.view.GetPicture();
  for (const auto type : {QEvent::TouchBegin, QEvent::TouchEnd}) person.Touch(type, {{300, 248}});
  person.Wait();
  person.s.Do("expect title \"Tolerances\"");
}

TEST_F(WindowTest, EntriesOfAMenuAreNoMarkup) {
  PersonC person;
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* entry = page->AddCtrl(
      std::make_unique<GUI::DeclarativeCtrlC>(GUI::GetAppResourceUrl(GetAppId(L"SideShift"), L"MenuItem.qml")));
  entry->RegisterProperty(1, "menuItemText", StringC(L"<font color='#ff0000'>KERB</font>"));
  person.Open(std::move(page));
  person.view.GetPicture();
  const QImage picture = person.view.GetPicture();
  int ink = 0;
  for (int x = 20; x < 780; ++x) {
    for (int y = 50; y < 94; ++y) {
      const QColor colour = picture.pixelColor(x, y);
      ink += colour.lightness() < 100;
      ASSERT_LT(colour.red() - colour.green(), 100) << "what the text says is done";
    }
  }
  EXPECT_GT(ink, 100);
}

TEST_F(WindowTest, LongListsScrollAndFollowTheFirstLetters) {
  PersonC person;
  person.Tap("Settings");
  person.Tap("Coordinate system");
  person.Tap("Coordinate system");
  person.Type("lv");
  EXPECT_FALSE(person.view.GetPlaceOf("UTM 01 N").isNull()) << "the list stays open";
  EXPECT_TRUE(person.view.GetPlaceOf("UTM 32 N").isNull());
  person.Tap("UTM 32 N");
  person.s.Do("see 1 \"UTM 32 N\"");
  person.Tap("Coordinate system");
  person.Type("utm 31");
  person.s.Advance(3);
  person.Type("utm 33");
  person.Press(Qt::Key_Return);
  person.s.Do("see 1 \"UTM 33 N\"");
  for (int i = 0; i < 3; ++i) person.s.Back();
  person.s.Finish();
}
