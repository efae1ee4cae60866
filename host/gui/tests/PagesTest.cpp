#include "FrameFixture.h"
#include "gui/ComboLine.h"
#include "gui/Menu.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"

using namespace GUI;

namespace {
class Pages : public FrameTestC {
 protected:
  TabbedControllerC* tabs = nullptr;
  PageC* first = nullptr;
  StepC* second = nullptr;
  void StartTabs() {
    Start([this](TestAppC& app) {
      tabs = app.AddController(1, std::make_unique<TabbedControllerC>());
      first = tabs->GetTabbedDialog()->AddPage(std::make_unique<PageC>(log, "one"), L"One");
      second = tabs->AddPage(std::make_unique<StepC>(log, "two"), L"Two");
      app.onClosed = [](TestAppC& app, int, int result) { app.Close(result); };
    });
  }
};
}

TEST_F(Pages, EachIsActivatedAtItsFirstTurn) {
  StartTabs();
  EXPECT_EQ(log.Take(), "one.init one.activated one.show");
  second->tellsShown = true;
  s.Tab(1);
  EXPECT_EQ(log.Take(), "two.init two.activated twop.init twop.activated two.pageshown two.shown twop.show");
  s.Tab(0);
  EXPECT_EQ(log.Take(), "two.pagehidden one.show");
  s.Tab(1);
  EXPECT_EQ(log.Take(), "two.pageshown two.shown twop.show");
  EXPECT_EQ(tabs->GetActivePage(), second);
  EXPECT_EQ(second->Page().GetController(), second);
  EXPECT_EQ(first->GetController(), tabs);
  EXPECT_EQ(AppMgntC::Instance()->GetActiveController(), tabs);
  s.F(1);
  EXPECT_EQ(log.Take(),
            "twop.ok? one.update twop.update two.pagehidden twop.closed1 two.closed1 one.closed1 heard1:1 app.closed1 "
            "~twop ~two ~one ~app");
  s.Finish();
}

TEST_F(Pages, StepOfAPageCoversTheScreen) {
  StartTabs();
  s.Tab(1);
  s.Invoke([this] { second->AddController(5, std::make_unique<StepC>(log, "sub"), true); });
  EXPECT_EQ(AppMgntC::Instance()->GetActiveController()->GetParent(), second);
  log.Take();
  second->tellsShown = true;
  s.Back();
  EXPECT_EQ(log.Take(), "subp.esc? subp.closed2 sub.closed2 two.returned two.shown twop.show");
}

TEST_F(Pages, TabsComeAndGo) {
  StartTabs();
  TabbedDialogC& dialog = *tabs->GetTabbedDialog();
  s.Invoke([&] {
    dialog.InsertPage(0, std::make_unique<PageC>(log, "zero"), L"Zero");
    EXPECT_EQ(dialog.GetActivePage(), 1);
    EXPECT_TRUE(dialog.SetTabInvisible(0));
  });
  EXPECT_THROW(s.Tab(0), ScriptErrorC);
  log.Take();
  s.Invoke([&] { EXPECT_TRUE(dialog.RemovePage(1)); });
  EXPECT_EQ(log.Take(), "~one two.init two.activated twop.init twop.activated two.pageshown twop.show");
  EXPECT_EQ(dialog.GetActivePage(), 1);
}

namespace {
struct PickerC : ControllerC, ActivateSelectionI {
  explicit PickerC(LogT& log) : log(log) {}
  BaseDialogC* ActivateSelection() override {
    AddController(1, std::make_unique<StepC>(log, "list"));
    return SetActiveController(1) ? GetActiveController()->GetActiveDialog() : nullptr;
  }
  void OnActiveControllerClosed(int, int result) override { log.Add("picked" + std::to_string(result)); }
  void OnSelectionDone(int result) override { log.Add("done" + std::to_string(result)); }
  LogT& log;
};
}

TEST_F(Pages, PickerWithoutAnOwnerHangsOverThePage) {
  TestAppC& app = Start([](TestAppC& app) { app.AddStep(1, "main"); });
  app.tellsCovers = true;
  PickerC picker(log);
  log.Take();
  s.Invoke([&] { EXPECT_TRUE(picker.ActivateSelection()); });
  EXPECT_EQ(log.Take(), "app.covered list.init list.activated listp.init listp.activated listp.show");
  EXPECT_EQ(picker.GetApplication(), &app);
  s.F(1);
  EXPECT_EQ(log.Take(),
            "listp.ok? listp.update listp.closed1 list.closed1 picked1 done1 app.returned main.returned mainp.show");
  EXPECT_EQ(picker.GetApplication(), nullptr);
  s.Invoke([] { ShowMessage(MessageDialogC::MT_Info, 1, L"Above"); });
  s.Invoke([&] { EXPECT_FALSE(picker.ActivateSelection()); });  // its list would open unseen
  s.Answer(2);
  s.Invoke([&] { picker.ActivateSelection(); });
  s.Invoke([&] { app.Close(3); });  // the picker outlives what it hung over
  EXPECT_EQ(picker.GetApplication(), nullptr);
}

TEST_F(Pages, MenuThatClosesTakesItsControllerAlong) {
  struct MenuC : GraphMenuDialogC {
    void OnInitDialog() override {
      AddItem(L"", L"", L"Survey", L"", nullptr, 3);
      AddItem(L"", L"", L"Results", L"", nullptr, 4);
      AddItem(L"", L"", L"Measure", L"", nullptr, 3);
    }
    void OnItemSelected(int) override { Close(EC_KEY_CONT); }
  };
  MenuC* menu = nullptr;
  Start([&](TestAppC& app) {
    menu = app.AddController(1, std::make_unique<ControllerC>())->AddDialog(1, std::make_unique<MenuC>());
    app.onClosed = [&](TestAppC& app, int, int) { app.log.Add("chosen" + std::to_string(menu->GetSelectedItem())); };
  });
  EXPECT_EQ(menu->GetItemCount(), 2);
  EXPECT_EQ(menu->GetItems()[0].text, L"Measure");
  s.Menu(4);
  EXPECT_EQ(log.Take(), "heard1:1 chosen4");
  EXPECT_EQ(Screen().dialog, menu);  // the user has acted: the menu is there again
  s.Key(0x01000013);
  s.Key(0x01000004);
  EXPECT_EQ(log.Take(), "heard1:1 chosen3");
}

TEST_F(Pages, BoundLineWritesWhatIsTypedIntoTheModel) {
  Ptr<GModelC> model(new GModelC);
  model->AddItem(3, GModelC::VT_Real);
  model->SetItemVal(3, 1.5);
  int events = 0;
  struct FormC : GControllerC {
    explicit FormC(int& events) : events(events) {}
    void OnUserEvent(int event, int ctrlId) override {
      GControllerC::OnUserEvent(event, ctrlId);
      events += event == CE_EditEnd;
    }
    int& events;
  };
  Start([&](TestAppC& app) {
    auto* form = app.AddController(1, std::make_unique<FormC>(events));
    form->AddUserEventHandler(std::make_unique<UserEventHandlerC>());  // a second one delivers nothing twice
    auto* page = form->AddDialog(1, std::make_unique<StandardDialogC>());
    page->AddCtrl(std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_Distance))->SetId(3);
    page->SetFunctionKey(FK1, L"OK", page);
    form->SetModel(model.Get());
    app.onClosed = [](TestAppC& app, int, int result) { app.Close(result); };
  });
  s.Do("see 3 \"1.500 m\"");
  s.Invoke([&] { model->SetItemVal(3, 2.0); });
  s.Do("see 3 \"2.000 m\"");
  s.Do("type 3 \"12.5\"");
  EXPECT_EQ(events, 1);
  s.F(1);
  s.Finish();
  double typed = 0;
  EXPECT_TRUE(model->GetItemVal(3, typed));
  EXPECT_EQ(typed, 12.5);
}
