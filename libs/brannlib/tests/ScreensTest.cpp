#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "brannlib/pickers/GUIEx_StyleSheetLines.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"
#include "job/Points.h"
#include "job/Transaction.h"

using namespace GUIEx;
using GUI::ComboLineCtrlC;

namespace {
struct Screens : testing::Test {
  GUI::ScriptC script;
  template <class DialogT>
  void Show(std::unique_ptr<DialogT> dialog) {
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    auto controller = std::make_unique<GUI::ControllerC>();
    controller->AddDialog(1, std::move(dialog), true);
    app->SetController(std::move(controller));
    script.Start(std::move(app));
  }
  StringC Data(unsigned device = CPI::deviceLocalMemory) const { return IO::Utils::GetFolderPath(device, IO::F_Data); }
  void Put(const char* name, const char* text, unsigned device = CPI::deviceLocalMemory) const {
    std::ofstream(Data(device).ToPath() / name) << text;
  }
};

template <class T = ComboLineCtrlC>
std::unique_ptr<T> WithId(std::unique_ptr<T> ctrl, int id) {
  ctrl->SetId(id);
  return ctrl;
}
std::unique_ptr<ComboLineCtrlC> Line(int id) {
  return WithId(std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_Int), id);
}
}

TEST_F(Screens, ChildrenFollowTheirContainers) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* box = page->KeepCtrl(WithId(std::make_unique<CheckBoxContainerCtrl>(), 1));
  auto* choice = box->AddChild(WithId(std::make_unique<ComboBoxContainerCtrl>(), 2));
  for (const int id : {7, 8}) choice->GetComboBoxInputCtrl()->AddItem(StringC(std::to_wstring(id)), id);
  auto* seven = choice->AddChoiceControl(Line(3), 7);
  auto* eight = choice->AddChoiceControl(Line(4), 8);
  ASSERT_TRUE(box->AddToDialog(page.get(), true));
  EXPECT_FALSE(box->AddToDialog(page.get()) || box->AddChild(Line(9)));
  EXPECT_EQ(QTN::AssertLogC::Entries().size(), 2u);
  QTN::AssertLogC::Clear();
  Show(std::move(page));
  const auto shown = [&] {
    return std::string(choice->IsHidden() ? "" : "c") + (seven->IsHidden() ? "" : "7") + (eight->IsHidden() ? "" : "8");
  };
  EXPECT_EQ(shown(), "");
  script.Do("tick 1");
  EXPECT_EQ(shown(), "c7");
  script.Do("choose 2 \"8\"");
  EXPECT_EQ(shown(), "c8");
  EXPECT_TRUE(eight->HasFocus());
  script.Invoke([&] { choice->GetComboBoxInputCtrl()->SetSelectedId(7); });
  EXPECT_EQ(shown(), "c7");
  script.Invoke([&] { box->SetHidden(true); });
  EXPECT_EQ(shown(), "");
}

TEST_F(Screens, AMenuOfPicturesClosesWithTheChoice) {
  struct OwnerC : GUI::ControllerC {
    OwnerC() {
      AddController(5, std::make_unique<GraphMenuControllerC>(15000, L"Method",
                                                              std::vector<GraphMenuControllerC::EntryT>{
                                                                  {11, L"Round", "Round"}, {12, L"Square", "Square"}}));
    }
    void OnControllerActivated() override { SetActiveController(5, true); }
    void OnActiveControllerClosed(int id, int result) override {
      chosen = {result, static_cast<GraphMenuControllerC*>(GetController(id))->GetSelectedItem()};
    }
    std::pair<int, int> chosen;
  };
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  auto controller = std::make_unique<OwnerC>();
  auto* owner = controller.get();
  controller->AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
  app->SetController(std::move(controller));
  script.Start(std::move(app));
  script.Menu(12);
  EXPECT_EQ(owner->chosen, std::pair(int(GUI::EC_KEY_CONT), 12));
}

TEST_F(Screens, MenusTellWhatWasChosen) {
  std::vector<std::pair<int, int>> events;
  OBS::ObserverC observer([&](int event, int value) { events.emplace_back(event, value); });
  for (const int expected : {1, 2}) {  // the second time the choice is remembered
    auto menu = std::make_unique<RadioButtonMenuDialog>(true);
    menu->AddItem(L"Off", 9), menu->AddItem(L"One", 1), menu->AddItem(L"Two", 2);
    menu->EnableItem(9, false);
    menu->RememberChoice(15000, 3);
    observer.Attach(menu->GetSubject());
    auto* shown = menu.get();
    Show(std::move(menu));
    EXPECT_EQ(shown->GetSelectedId(), expected);
    script.Invoke([&] { shown->SelectItem(2); });
    script.F(1);
    EXPECT_EQ(events.back(), std::pair(int(MENU_Confirmed), 2));
  }
  auto menu = std::make_unique<MenuDialog>(15000);
  for (int i = 1; i <= 12; ++i) menu->AddItem(L"x", 100 + i);
  menu->DisableItem(111);
  observer.Attach(menu->GetEventSubject());
  auto* shown = menu.get();
  Show(std::move(menu));
  events.clear();
  script.Key('1');
  EXPECT_TRUE(events.empty() && shown->GetSelectedItemId() == 110);
  script.Key('3'), script.Key('1');
  EXPECT_TRUE(events.empty()) << "13 leads nowhere, 11 is disabled";
  script.Key('0'), script.Key('5');
  EXPECT_EQ(events, (std::vector<std::pair<int, int>>{{7, 105}}));
}

TEST_F(Screens, AzimuthOfTwoPoints) {
  const Ptr<ODM::DbDatabaseC> job = ABL::AblTestC::NewJob("site");
  {
    ODM::DbTransactionC transaction(job.Get());
    transaction.Begin();
    for (const int north : {0, 100}) {
      ODM::MeasuredPointS point;
      point.pointId = north == 0 ? L"A" : L"B";
      point.position = SDI::PositionC::InGrid(double(north), 50, 1);
      point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
      job->StoreMeasuredPoint(point);
    }
    transaction.Commit();
  }
  auto page = std::make_unique<GUI::StandardDialogC>();
  struct : GUI::FunctionKeyI {
  } former;
  page->SetFunctionKey(GUI::FK5, L"Former", &former);
  auto* azimuth = page->AddCtrl(WithId(std::make_unique<AzimuthCtrl>(page.get()), 1));
  page->AddCtrl(Line(2));
  azimuth->GetAzimuthInputCtrl()->SetValueStd(1);
  int ended = 0;
  OBS::ObserverC observer([&](int event, int) { ended += event == GUI::CE_EditEnd; });
  observer.Attach(azimuth->GetSubject());
  auto* shown = page.get();
  Show(std::move(page));
  script.Invoke([&] { azimuth->SetFocus(); });
  auto* commands = ABL::CommandFactoryContainerC::Instance();
  ABL::CommandFactoryI* inverse = commands->GetFactory(ABL::CMD_INVERSE);
  commands->Unregister(ABL::CMD_INVERSE);
  script.F(5);  // it cannot start: the key works again
  commands->Register(ABL::CMD_INVERSE, inverse);
  script.F(5);
  script.Do("type \"From\" \"A\"");
  script.Do("type \"To\" \"B\"");
  script.F(1);
  EXPECT_NE(GUI::AppMgntC::Instance()->GetActiveApp()->GetApplId(), ABL::APP_INVERSE);
  EXPECT_EQ(azimuth->GetAzimuthInputCtrl()->GetValueStd(), 0) << "north";
  EXPECT_EQ(ended, 1);
  script.Invoke([&] { shown->GetCtrl(2)->SetFocus(); });
  EXPECT_EQ(shown->GetFunctionKey(GUI::FK5).poOwner, &former);
}

TEST_F(Screens, TimeSpansAndQuestions) {
  TimeSpanComboLineCtrl span;
  span.SetRange(1, 356'400);
  span.SetSeconds(0);
  EXPECT_EQ(span.GetSeconds(), 1u);
  span.GetTimeInputCtrl()->SetValueStd(100);
  EXPECT_EQ(span.ValidateInput(true), ComboLineCtrlC::VR_Invalid);
  OverwriteQuestionC question;
  script.AnswerAlways(0, GUI::FK5);
  script.Invoke([&] { EXPECT_FALSE(question.Ask(L"A exists") || !question.IsForAll() || question.Ask(L"B exists")); });
  EXPECT_EQ(script.Messages().size(), 1u);
}

TEST_F(Screens, ReportLinesFollowTheStylesheet) {
  const StringC styles = IO::Utils::GetFolderPath(CPI::deviceLocalMemory, IO::F_Stylesheets);
  for (const char* version : {"2.00", "1.00"})
    std::ofstream(styles.ToPath() / (std::string(version) + ".xsl"))
        << "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'><xsl:variable "
           "name='fileExt' select=\"'csv'\"/>"
           "<xsl:variable name='xmlVersion' select=\"'"
        << version << "'\"/></xsl:stylesheet>";
  auto page = std::make_unique<GUI::StandardDialogC>();
  StyleSheetLinesC lines(page.get(), {L"2.00", nullptr, 1, 2, 51}, 1, 2);
  auto* output = page->AddCtrl(WithId(std::make_unique<FileNewComboLineCtrlC>(), 3));
  lines.Bind(output);
  EXPECT_TRUE(lines.IsValid() && lines.GetPath().IsEmpty() && output->GetFileModel()->GetFilter() == L"*.xml");
  Show(std::move(page));
  script.Do("choose 1 \"2.00.xsl\"");
  EXPECT_TRUE(lines.IsValid() && lines.GetPath() == styles + L"2.00.xsl" &&
              output->GetFileModel()->GetFilter() == L"*.csv");
  script.Do("choose 1 \"1.00.xsl\"");
  EXPECT_FALSE(lines.IsValid());
  script.Do("choose 1 \"None\"");  // the document itself again
  EXPECT_TRUE(lines.IsValid() && lines.GetPath().IsEmpty() && output->GetFileModel()->GetFilter() == L"*.xml");
}

TEST_F(Screens, KeysFocusAndWorkingJob) {
  const Ptr<ODM::DbDatabaseC> job = ABL::AblTestC::NewJob("site");
  struct ListenerC : GUI::ControllerC {
    void OnUserEvent(int event, int) override { events.push_back(event); }
    std::vector<int> events;
  };
  auto page = std::make_unique<KeyEventDialog<StandardDialog>>();
  auto* shown = page.get();
  auto* first = page->AddCtrl(Line(1));
  page->AddCtrl(Line(2));
  auto* working = page->AddCtrl(WorkingJobLine::Create(3));
  std::vector<int> heard;
  OBS::ObserverC focus([&](int event, int) { heard.push_back(event); });
  focus.Attach(first->GetSubject());
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  auto controller = std::make_unique<ListenerC>();
  controller->AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
  auto* listener = controller.get();
  controller->AddDialog(1, std::move(page), true);
  app->SetController(std::move(controller));
  script.Start(std::move(app));
  script.Invoke([&] { shown->GetCtrl(2)->SetFocus(); });
  EXPECT_EQ(heard, (std::vector{2002, 2003}));
  script.Key('5');
  EXPECT_NE(std::find(listener->events.begin(), listener->events.end(), 2000), listener->events.end());
  script.Invoke([&] { EXPECT_TRUE(WorkingJobLine::Apply(working)); });
}

TEST_F(Screens, FilesAreChosenMadeAndDeleted) {
  script.Host().InsertDevice(CPI::deviceSDCard);
  Put("road.shp", "1"), Put("road.dbf", "2"), Put("roadway.shp", "3"), Put("notes.txt", "4"), Put("Area.shp", "5");
  Put("card.shp", "6", CPI::deviceSDCard);
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* line = page->AddCtrl(WithId(std::make_unique<FileComboLineCtrlC>(), 1));
  line->SetPersistenceKey(5, 15000);
  FileComboModelC* model = line->GetModel();
  model->SetFolder(IO::F_Data);
  model->SetFilter(L"*.shp");
  model->SetFileSet(L"shp dbf");
  for (const int option : {FileComboModelC::FO_New, FileComboModelC::FO_Delete, FileComboModelC::FO_AskOverwrite})
    model->SetOption(option);
  model->OfferCopy(true);
  Show(std::move(page));
  script.Do("see 1 \"\"");
  script.Do("open 1");
  script.Do("see row \"Area.shp\"");
  script.Do("row \"road.shp\"");
  script.AnswerAlways(67, 4);
  script.F(4);
  EXPECT_FALSE(IO::File::Exists(Data() + L"road.shp") || IO::File::Exists(Data() + L"road.dbf"));
  EXPECT_TRUE(IO::File::Exists(Data() + L"roadway.shp"));
  EXPECT_EQ(script.Messages().back().text.Find(L"roadway"), -1);
  script.F(2);
  script.Do("type 1 \"phase 2.5\"");
  script.F(1);
  script.Do("see row \"phase 2.5.shp\"");
  EXPECT_TRUE(IO::File::Exists(Data() + L"phase 2.5.shp"));
  Put("card.shp", "former");
  script.F(6);
  script.Do("row \"card.shp\"");
  script.F(3);
  script.Answer(8488, GUI::MessageDialogC::MBR_Yes);
  EXPECT_EQ(IO::File::GetSize(Data() + L"card.shp"), 1u) << "that of the card has replaced it";
  script.Back();
  EXPECT_EQ(model->GetDevice(), CPI::deviceLocalMemory);
  std::vector<int> events;
  OBS::ObserverC observer([&](int event, int) { events.push_back(event); });
  observer.Attach(line->GetSubject());
  script.Do("open 1");
  script.Do("row \"roadway.shp\"");
  script.F(1);
  EXPECT_EQ(events, (std::vector{4, 1, 20}));
  EXPECT_EQ(model->GetPathToFile(), Data() + L"roadway.shp");
  line->StoreLastSelection();
  FileComboModelC next;
  next.SetFilter(L"*.shp");
  next.SetPersistenceKey(5, 15000);
  EXPECT_TRUE(next.LoadLastSelection() || next.GetFolder() == IO::F_Root);
}

TEST_F(Screens, ANameToWriteToIsCheckedOnce) {
  Put("old.txt", "content");
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* line = page->AddCtrl(WithId(std::make_unique<FileNewComboLineCtrlC>(), 1));
  line->GetFileModel()->SetFilter(L"*.txt");
  Show(std::move(page));
  script.Do("type 1 \"phase 2.5\"");
  EXPECT_EQ(line->GetFileName(), L"phase 2.5.txt");
  script.Do("type 1 \"old\"");
  EXPECT_EQ(line->GetFileName(), L"old.txt");
  EXPECT_TRUE(script.Messages().empty()) << "nothing is asked while the user types";
  script.AnswerAlways(8488, 8);
  script.Invoke([&] { EXPECT_EQ(line->ValidateInput(), ComboLineCtrlC::VR_Invalid); });
  EXPECT_EQ(script.Messages().size(), 1u);
  script.AnswerAlways(1066, 2);
  for (const wchar_t* bad : {L"../x", L"CON"}) {
    StringC name = bad;
    script.Invoke([&] { EXPECT_FALSE(line->GetFileModel()->ValidateNewFileName(name)); });
  }
  line->SetFileName(L"new");
  EXPECT_EQ(line->ValidateInput(), ComboLineCtrlC::VR_Ok);
  EXPECT_FALSE(IO::File::Exists(line->GetPathToFile()));

  const std::string longest(60, 'n');  // with its extension it fills the line
  Put((longest + ".txt").c_str(), "content");
  script.AnswerAlways(8488, 8);
  line->SetFileName(StringC::FromUtf8(longest + "orth"));
  script.Invoke([&] { EXPECT_EQ(line->ValidateInput(), ComboLineCtrlC::VR_Invalid) << "asks, and the user says no"; });
  EXPECT_EQ(line->GetFileName(), StringC::FromUtf8(longest + ".txt"));
}
