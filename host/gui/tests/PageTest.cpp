// Controls in a running application, driven as a user does it.
#include <gtest/gtest.h>

#include "gui/AppMgnt.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/Controller.h"
#include "gui/CtrlInput.h"
#include "gui/ListIterator.h"
#include "gui/Script.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/TableDialog.h"

namespace {
using GUI::ComboLineCtrlC;

class CodesC : public GUI::ListIteratorC {
 public:
  bool Advance() override { return !IsAtEnd() && (++at, true); }
  bool StepBack() override { return !IsAtBegin() && (--at, true); }
  void Reset(bool toEnd) override { at = toEnd ? 3 : 0; }
  bool IsAtBegin() const override { return at == 0; }
  bool IsAtEnd() const override { return at == 3; }
  const StringC& GetElementStr() const override {
    static const StringC texts[] = {StringC(L"Fence"), StringC(L"Kerb"), StringC(L"Pole"), StringC(L"Tree")};
    return texts[at];
  }
  int GetItemCount() const override { return 4; }
  int at = 0;
};

class CodeBoxC : public GUI::ComboBoxDynCtrlC {
  GUI::ListIteratorC* CreateListIterator() override { return &m_codes; }
  CodesC m_codes;
};

// A choice that is a controller too: its own page of rows, as the pickers of points and files have it.
class PickerC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
 public:
  explicit PickerC(std::string& log) : m_log(log) {}
  void OnActiveControllerClosed(int id, int result) override {
    m_log += "picked" + std::to_string(result) + " ";
    if (result != GUI::EC_KEY_CONT) SetSelectedStr(m_before, true);
    RemoveController(id);
  }

 private:
  struct TableC : GUI::ListDynCtrlC {
    explicit TableC(CodesC& codes) : codes(codes) { AddCol(StringC(L"Point"), 1); }
    bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
      return row->SetItemText(1, codes.GetElementStr());
    }
    GUI::ListIteratorC* GetIterator() override { return &codes; }
    CodesC& codes;
  };
  GUI::ListIteratorC* CreateListIterator() override { return &m_codes; }
  GUI::BaseDialogC* ActivateSelection() override {
    m_before = m_codes.GetUniqueStr();
    auto dialog = std::make_unique<GUI::TableDialogC>();
    dialog->SetTable(std::make_unique<TableC>(m_codes));
    dialog->SetFunctionKey(GUI::FK1, StringC(L"OK"), dialog.get());
    auto controller = std::make_unique<GUI::ControllerC>();
    controller->AddDialog(1, std::move(dialog));
    return AddController(1, std::move(controller)) && SetActiveController(1) ? GetActiveController()->GetActiveDialog()
                                                                             : nullptr;
  }
  CodesC m_codes;
  StringC m_before;
  std::string& m_log;
};

struct PageC : GUI::StandardDialogC {
  explicit PageC(std::string& log) : log(log) {}

  void OnInitDialog() override {
    const auto add = [this](int id, int kind, const wchar_t* caption) {
      auto line = std::make_unique<ComboLineCtrlC>(kind);
      line->SetId(id);
      line->SetCaption(StringC(caption));
      return AddCtrl(std::move(line));
    };
    add(1, ComboLineCtrlC::IC_Distance, L"Offset")->GetDistanceInputCtrl()->SetRange(0, 10);
    add(2, 0, L"Code")->SetInputCtrl(std::make_unique<CodeBoxC>(), ComboLineCtrlC::IC_ComboBoxDyn);
    add(4, 0, L"Point")->SetInputCtrl(std::make_unique<PickerC>(log), ComboLineCtrlC::IC_ComboBoxDyn);
    auto box = std::make_unique<GUI::CheckBoxCtrlC>();
    box->SetId(3);
    box->SetText(StringC(L"Keep"));
    AddCtrl(std::move(box));
    SetFunctionKey(GUI::FK1, StringC(L"OK"), this);
  }
  std::string& log;
};

struct ControllerC : GUI::GControllerC {
  explicit ControllerC(std::string& log) : log(log) {
    auto* model = new GUI::GModelC;
    model->AddItem(1, GUI::GModelC::VT_Real), model->AddItem(2, GUI::GModelC::VT_WString),
        model->AddItem(3, GUI::GModelC::VT_Boolean);
    model->SetItemVal(1, 2.0), model->SetItemVal(2, StringC(L"Kerb"));
    SetModel(model);
    AddDialog(1, std::make_unique<PageC>(log));
  }
  void OnUserEvent(int event, int id) override {
    GControllerC::OnUserEvent(event, id);
    log += std::to_string(event) + ":" + std::to_string(id) + " ";
  }
  void OnControllerClosed(int) override {
    double offset = 0;
    static_cast<GUI::GModelC*>(GetModel())->GetItemVal(1, offset);
    log += "closed with " + std::to_string(offset);
  }
  std::string& log;
};

struct AppC : GUI::ApplicationC {
  explicit AppC(std::string& log) : log(log) {}
  void OnInitApplication() override {
    QTN_ASSERT(AddController(1, std::make_unique<ControllerC>(log)) && SetActiveController(1, false));
  }
  void OnActiveControllerClosed(int, int result) override { Close(result); }
  std::string& log;
};

struct PageTest : testing::Test {
  std::string log;
  GUI::ScriptC s;
  PageTest() {
    s.Advance(0);
    s.Start(std::make_unique<AppC>(log));
  }
  GUI::CtrlC* Ctrl(int id) { return static_cast<PageC*>(GUI::Screen().dialog)->GetCtrl(id); }
  std::string Log() { return std::exchange(log, {}); }
};
}

TEST_F(PageTest, WordsDriveLinesAndTheModelFollows) {
  s.Do("see 1 \"2.000 m\"");
  s.Do("see \"Code\" \"Kerb\"");
  s.Do("type \"Offset\" \"3.5\"");
  s.Do("tick 3");
  s.Do("see 3 \"yes\"");
  EXPECT_EQ(Log(), "5:1 6:1 12:3 ");
  EXPECT_THROW(s.Do("see 1 \"2.000 m\""), std::exception);
  EXPECT_THROW(s.Do("type 9 \"1\""), std::exception);
  EXPECT_THROW(s.Do("type 3 \"1\""), std::exception);
  s.F(1);
  EXPECT_EQ(log, "closed with 3.500000");
  s.Finish();
}

TEST_F(PageTest, KeysEndAnOpenEditFirst) {
  for (const char c : {'4', '.', '5'}) s.Key(c);
  EXPECT_EQ(Log(), "5:1 ");
  s.F(1);
  EXPECT_EQ(log, "6:1 closed with 4.500000");
  s.Finish();
}

TEST_F(PageTest, RefusedTextStaysOpenAndStopsTheKey) {
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  for (const char c : {'3', '3'}) s.Key(c);
  s.F(1);
  EXPECT_EQ(GUI::Screen().message->text.ToUtf8(), "The value must lie between 0.000 ft and 32.808 ft.");
  auto* page = static_cast<PageC*>(GUI::AppMgntC::Instance()->GetActiveController()->GetActiveDialog());
  EXPECT_THROW(s.Input("beneath the box", [page] { return page->GetCtrl(3)->Perform({GUI::ActionT::Toggle}); }),
               std::exception);
  s.Answer(8652, 2);
  EXPECT_EQ(Log(), "5:1 ");
  s.Do("see 1 \"33 ft\"");
  s.Back();  // gives up the edit, not the page
  EXPECT_EQ(Log(), "6:1 ");
  s.Do("see 1 \"6.562 ft\"");
  for (const char c : {'1', '.', '.'}) s.Key(c);
  s.Key(0x01000004);
  s.Answer(5047, 2);
  s.Key(0x01000003);
  s.Key(0x01000004);  // "1.": taken, and the focus goes on
  EXPECT_EQ(Log(), "5:1 6:1 ");
  EXPECT_TRUE(Ctrl(2)->HasFocus());
  s.Back();
  s.Finish();
}

TEST_F(PageTest, DecimalFeetAreWrittenInFeetAndInchesByTheMessage) {
  GUI::ConfigC::Instance()->SetDistanceUnit(2);
  for (const char c : std::string_view("4.921")) s.Key(c);
  s.F(1);
  EXPECT_NE(GUI::Screen().message->text.ToUtf8().find("\n4.921 ft = 4'11.1\""), std::string::npos);
  s.Answer(5047, 2);
  s.Back();
  s.Back();
  s.Finish();
}

TEST_F(PageTest, AnAngleWithoutItsLastSignIsNotTakenForFeet) {
  GUI::ConfigC::Instance()->SetAngleUnit(1);
  auto angle = std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_Angle);
  angle->SetId(5);
  static_cast<PageC*>(GUI::Screen().dialog)->AddCtrl(std::move(angle));
  s.Do("type 5 \"5°04\"");
  EXPECT_EQ(s.Messages().back().text.ToUtf8().find(" ft"), std::string::npos);
  s.Answer(5047, 2);
  s.Back();
  s.Back();
  s.Finish();
}

TEST_F(PageTest, AValueBetweenTwoIntervalsIsToldTheNearerOne) {
  auto* input = dynamic_cast<ComboLineCtrlC*>(Ctrl(1))->GetDistanceInputCtrl();
  input->AddRange(0, 2), input->AddRange(7, 10);
  for (const auto& [typed, told] : {std::pair('4', "0.000 m and 2.000 m"), {'6', "7.000 m and 10.000 m"}}) {
    s.Key(typed);
    s.F(1);
    EXPECT_EQ(GUI::Screen().message->text.ToUtf8(), std::string("The value must lie between ") + told + ".");
    s.Answer(8652, 2);
    s.Back();
  }
  s.Back();
  s.Finish();
}

TEST_F(PageTest, LimitsOfASlopeAreToldInTheOrderOfItsNumbers) {
  s.Invoke([] {
    auto* line =
        static_cast<PageC*>(GUI::Screen().dialog)->AddCtrl(std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_Slope));
    line->SetId(5);
    line->GetValueInputCtrl()->SetRangeStd(std::numbers::pi / 4, std::numbers::pi / 2);
  });
  s.Do("type 5 \"200\"");
  EXPECT_EQ(GUI::Screen().message->text.ToUtf8(), "The value must lie between 0.00 % and 100.00 %.");
  s.Answer(8652, 2);
  s.Back();
  s.Back();
  s.Finish();
}

TEST_F(PageTest, ListsOpenAboveAModalDialogAndGoBackToIt) {
  int answer = 0;
  Log();
  s.Invoke([&] {
    PageC page(log);
    answer = page.DoModal();
  });
  auto* modal = GUI::Screen().dialog;
  for (const char* line : {"open 2", "open 4"}) {
    s.Do(line);
    ASSERT_NE(GUI::Screen().dialog, modal);
    s.Do("row \"Tree\"");
    s.F(1);
    EXPECT_EQ(GUI::Screen().dialog, modal);
    EXPECT_EQ(answer, 0);
  }
  s.Do("see 2 \"Tree\"");
  s.Do("see 4 \"Tree\"");
  s.Do("open 2");
  s.Back();
  EXPECT_EQ(GUI::Screen().dialog, modal);
  s.F(1);
  EXPECT_EQ(answer, 1);
  s.Back();
  s.Finish();
}

TEST_F(PageTest, AChoiceWithoutAPageOfItsOwnOpensItsRows) {
  s.Do("open 2");
  ASSERT_NE(dynamic_cast<GUI::TableDialogC*>(GUI::Screen().dialog), nullptr);
  s.Do("see row \"Kerb\" \"Kerb\"");
  s.Do("row \"Tree\"");
  s.Back();
  s.Do("see 2 \"Kerb\"");
  EXPECT_EQ(Log(), "4:2 ");
  s.Do("type 2 \"Fe\"");
  s.Do("see 2 \"Fence\"");
  EXPECT_EQ(Log(), "1:2 ");
  s.Do("choose 2 \"Pole\"");
  s.Do("see 2 \"Pole\"");
  s.Do("choose 2 \"Pole\"");
  EXPECT_EQ(Log(), "4:2 1:2 20:2 4:2 20:2 ");
  s.Back();
  s.Finish();
}

TEST_F(PageTest, APickerReportsBeforeThePageBeneathIsBack) {
  s.Do("type 1 \"7\"");
  s.Do("tick 3");
  Log();
  s.Do("open 4");
  s.Do("row \"Pole\"");
  s.F(1);
  EXPECT_EQ(Log(), "4:4 picked1 1:4 20:4 ");
  s.Do("see 4 \"Pole\"");
  s.Do("see 1 \"7.000 m\"");
  s.Do("open 4");
  s.Do("row \"Tree\"");
  s.Back();
  EXPECT_EQ(Log(), "4:4 picked2 ");
  s.Do("see 4 \"Pole\"");
  EXPECT_TRUE(Ctrl(4)->HasFocus());
  s.Back();
  s.Finish();
}

namespace {
// A field between two choices; the second one is chosen.
class ChoicesC : public GUI::StandardDialogC {
 public:
  ChoicesC() {
    for (int i = 0; i < 3; ++i) {
      choices[i] = AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(StringC(L"Way"), i));
      if (i > 0) continue;
      width = AddCtrl(std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_Distance));
      width->SetCaption(StringC(L"Width"));
    }
    choices[0]->SetSelectedSibling(1);
  }
  void OnF1Pressed() override { ConfirmInput(); }
  std::array<GUI::RadioButtonCtrlC*, 3> choices;
  ComboLineCtrlC* width;
};

TEST(Choices, TheMarkedOneIsChosenAndAComplaintGoesWithTheNextKey) {
  constexpr GUI::Key up = 0x01000013, down = 0x01000015, enter = 0x01000004;
  GUI::ScriptC s;
  auto owned = std::make_unique<ChoicesC>();
  ChoicesC& page = *owned;
  page.SetFunctionKey(GUI::FK1, StringC(L"Go"), &page);
  auto controller = std::make_unique<GUI::ControllerC>();
  controller->AddDialog(1, std::move(owned), true);
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(controller));
  s.Start(std::move(app));
  const auto isAt = [&](int choice) {
    return page.choices[0]->GetSelectedSibling() == choice && page.choices[size_t(choice)]->HasFocus();
  };
  EXPECT_TRUE(isAt(1)) << "the page opens on it";
  s.Key(down);
  EXPECT_TRUE(isAt(2));
  s.Key(up);
  s.Key(up);
  EXPECT_TRUE(page.width->HasFocus());
  s.Key(enter);
  EXPECT_TRUE(isAt(1)) << "on the way to the next field nothing is chosen";
  s.Key(up);
  s.Key(up);
  EXPECT_TRUE(isAt(0));

  s.F(1);
  EXPECT_EQ(GUI::Screen().messageText, StringC(L"Enter a value for Width."));
  s.Key('2');
  EXPECT_EQ(GUI::Screen().messageText, StringC());
  s.Back();
  s.Invoke([&] { page.SetMessageText(L"Face 2"); });
  s.F(1);
  EXPECT_EQ(GUI::Screen().messageText, StringC(L"Enter a value for Width."));
  s.Key('2');
  EXPECT_EQ(GUI::Screen().messageText, StringC(L"Face 2")) << "what the page says about itself stays";
  s.Back();
  s.Back();
  s.Finish();
}

TEST(Choices, ArrowKeysPassThemAndASliderTakesThoseToTheSides) {
  constexpr GUI::Key down = 0x01000015, left = 0x01000012;
  GUI::ScriptC s;
  auto page = std::make_unique<GUI::StandardDialogC>();
  std::array<ComboLineCtrlC*, 3> lines{};
  for (size_t i = 0; i < 3; ++i) {
    lines[i] = page->AddCtrl(
        std::make_unique<ComboLineCtrlC>(i < 2 ? ComboLineCtrlC::IC_ComboBox : ComboLineCtrlC::IC_Slider));
    for (int id = 1; i < 2 && id < 3; ++id) lines[i]->GetComboBoxInputCtrl()->AddItem(StringC(L"Prism"), id);
  }
  lines[0]->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly);
  lines[1]->GetComboBoxInputCtrl()->SetSelectedId(1);
  lines[2]->GetSliderInputCtrl()->SetUp(4, 0, 5);
  auto controller = std::make_unique<GUI::ControllerC>();
  controller->AddDialog(1, std::move(page), true);
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(controller));
  s.Start(std::move(app));
  s.Key(down);
  EXPECT_TRUE(lines[1]->HasFocus()) << "one that is locked holds nobody up";
  s.Key(down);
  EXPECT_TRUE(lines[2]->HasFocus());
  EXPECT_EQ(lines[1]->GetComboBoxInputCtrl()->GetSelectedId(), 1);
  s.Key(left);
  EXPECT_EQ(lines[2]->GetSliderInputCtrl()->GetPosition(), 3);
  s.Back();
  s.Finish();
}
}
