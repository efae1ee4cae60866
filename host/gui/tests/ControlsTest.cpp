#include <gtest/gtest.h>

#include "base/Archive.h"
#include "base/TestHost.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/CtrlInput.h"
#include "gui/Declarative.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/UnitsTrial.h"

namespace {
using GUI::ActionT;
using GUI::ComboLineCtrlC;

// A page whose lines write down what they send.
struct ControlsTest : testing::Test {
  BSS::TestHostC host;
  std::string log;
  OBS::ObserverC heard{[this](int event, int id) { log += std::to_string(event) + ":" + std::to_string(id) + " "; }};
  GUI::StandardDialogC page;

  template <class T>
  T* Add(std::unique_ptr<T> ctrl, int id) {
    ctrl->SetId(id);
    heard.Attach(ctrl->GetSubject());
    return page.AddCtrl(std::move(ctrl));
  }
  ComboLineCtrlC* Line(int kind, int id) { return Add(std::make_unique<ComboLineCtrlC>(kind), id); }
  static bool Act(GUI::CtrlC* ctrl, ActionT::KindT kind, const char* text = "", int number = 0) {
    return ctrl->Perform({kind, StringC::FromUtf8(text), number});
  }
  static bool Type(GUI::CtrlC* ctrl, const char* text) {
    return Act(ctrl, ActionT::BeginEdit) && Act(ctrl, ActionT::SetEditText, text) && Act(ctrl, ActionT::EndEdit);
  }
  std::string Log() { return std::exchange(log, {}); }
};

class FocusLineC : public ComboLineCtrlC {
 public:
  FocusLineC(std::string& log, int id) : ComboLineCtrlC(IC_Distance), m_log(log) { SetId(id); }
  void OnFocusGot() override { m_log += "got" + std::to_string(GetId()) + " "; }
  void OnFocusLost() override { m_log += "lost" + std::to_string(GetId()) + " "; }

 private:
  std::string& m_log;
};
}

TEST_F(ControlsTest, OnlyTheUserCausesEvents) {
  auto* length = Line(ComboLineCtrlC::IC_Distance, 3);
  auto* text = Line(ComboLineCtrlC::IC_String, 4);
  auto* choice = Line(ComboLineCtrlC::IC_ComboBox, 5);
  auto* tick = Add(std::make_unique<GUI::CheckBoxCtrlC>(), 6);
  length->GetDistanceInputCtrl()->SetValue(12.34567);
  text->GetStringInputCtrl()->SetString(StringC(L"P7"));
  for (const wchar_t* entry : {L"Receiver", L"Station"}) choice->GetComboBoxInputCtrl()->AddItem(StringC(entry));
  choice->GetComboBoxInputCtrl()->SetSelectedId(1);
  tick->SetChecked(true);
  length->SetHidden(true), length->SetHidden(false), text->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly),
      text->SetCtrlState(GUI::BaseCtrlC::CS_ReadWrite);
  EXPECT_EQ(Log(), "");

  EXPECT_TRUE(Type(length, "12.346"));  // as shown: the stored decimals stay
  EXPECT_EQ(length->GetDistanceInputCtrl()->GetValue(), 12.34567);
  EXPECT_FALSE(length->IsChanged());
  EXPECT_TRUE(Type(length, "7,5 m"));
  EXPECT_EQ(length->GetDistanceInputCtrl()->GetValue(), 7.5);
  EXPECT_TRUE(length->IsChanged());
  EXPECT_TRUE(Type(length, ""));
  EXPECT_TRUE(std::isnan(length->GetDistanceInputCtrl()->GetValue()));
  EXPECT_EQ(length->ValidateInput(true), GUI::InputValidationC::VR_Empty);
  EXPECT_EQ(Log(), "5:3 6:3 5:3 6:3 5:3 6:3 ");

  EXPECT_TRUE(Act(choice, ActionT::OpenList) && Act(choice, ActionT::Choose, "Station") &&
              Act(choice, ActionT::Choose, "Receiver"));
  EXPECT_TRUE(Act(choice, ActionT::Step, "", 1));
  EXPECT_FALSE(Act(choice, ActionT::Step, "", 1) || Act(choice, ActionT::Choose, "Rover"));
  EXPECT_EQ(Log(), "4:5 20:5 1:5 20:5 1:5 ");
  EXPECT_TRUE(Act(tick, ActionT::Toggle));
  EXPECT_FALSE(tick->IsChecked());
  EXPECT_EQ(Log(), "12:6 ");
  tick->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  choice->SetEnabled(false);
  length->SetHidden(true);
  EXPECT_FALSE(Act(tick, ActionT::Toggle) || Act(choice, ActionT::OpenList) || Act(length, ActionT::BeginEdit));
  EXPECT_EQ(Log(), "");
}

TEST_F(ControlsTest, TypedTextStaysUntilTheEditEnds) {
  auto* line = Line(ComboLineCtrlC::IC_Distance, 3);
  auto* input = line->GetDistanceInputCtrl();
  bool cancelled = false;
  OBS::ObserverC end([&](int event, int) { cancelled = event == GUI::CE_EditEnd && input->IsEditCancelled(); });
  end.Attach(line->GetSubject());
  input->SetValue(1);
  EXPECT_TRUE(Act(line, ActionT::BeginEdit) && Act(line, ActionT::SetEditText, "2"));
  input->SetValue(5);  // news from the instrument
  EXPECT_EQ(input->GetShownText().ToUtf8(), "2");
  EXPECT_TRUE(Act(line, ActionT::CancelEdit));
  EXPECT_TRUE(cancelled);
  EXPECT_FALSE(input->IsEditCancelled());
  EXPECT_EQ(line->GetShownText().ToUtf8(), "5.000");
  EXPECT_EQ(Log(), "5:3 6:3 ");
  EXPECT_TRUE(Act(line, ActionT::BeginEdit));
  EXPECT_FALSE(Act(line, ActionT::SetEditText, "abc") || Act(line, ActionT::SetEditText, " m"));
  line->SetHidden(true);  // what was begun is ended, also when the line goes
  EXPECT_TRUE(cancelled);
  EXPECT_EQ(Log(), "5:3 6:3 ");
}

TEST_F(ControlsTest, FocusGoesInOrderAndNeverStaysOnWhatCannotBeReached) {
  std::string log;
  auto* a = page.AddCtrl(std::make_unique<FocusLineC>(log, 1));
  auto* heading = page.AddCtrl(std::make_unique<GUI::TextCtrlC>(1));
  auto* b = page.AddCtrl(std::make_unique<FocusLineC>(log, 2));
  OBS::ObserverC end([&](int event, int) { log += "event" + std::to_string(event) + " "; });
  end.Attach(a->GetSubject());
  EXPECT_TRUE(a->SetFocus() && Act(a, ActionT::BeginEdit) && Act(a, ActionT::SetEditText, "4") && b->SetFocus());
  EXPECT_EQ(std::exchange(log, {}), "got1 event5 event6 lost1 got2 ");
  EXPECT_FALSE(heading->SetFocus());

  OBS::ObserverC back([&](int event, int) { event == GUI::CE_EditEnd ? void(a->SetFocus()) : void(); });
  back.Attach(a->GetSubject());
  EXPECT_TRUE(a->SetFocus() && Act(a, ActionT::BeginEdit));
  EXPECT_FALSE(b->SetFocus());  // its own handler keeps the focus
  EXPECT_TRUE(a->HasFocus());
  back.Detach();

  a->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  EXPECT_TRUE(b->HasFocus());
  a->SetCtrlState(GUI::BaseCtrlC::CS_ReadWrite);
  EXPECT_TRUE(page.RemoveCtrl(b));
  EXPECT_EQ(page.GetFocusedId(), 1);
  a->SetHidden(true);
  EXPECT_EQ(page.GetFocusedId(), 0);
}

TEST_F(ControlsTest, LinesComeAndGoInTheEventsOfOneOfThem) {
  auto* first = Line(ComboLineCtrlC::IC_Distance, 1);
  auto* last = Line(ComboLineCtrlC::IC_Distance, 3);
  EXPECT_TRUE(page.Group(first, last));
  EXPECT_FALSE(page.Group(last, first));
  GUI::ComboLineCtrlC* twin = nullptr;
  OBS::ObserverC rebuild([&](int event, int) {
    if (event != GUI::CE_EditEnd) return;
    EXPECT_TRUE(page.DeleteCtrl(first));
    EXPECT_EQ(page.GetCtrl(1), nullptr);
    auto made = std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_String);
    made->SetId(2);
    twin = page.InsertBeforeCtrl(last, std::move(made));
  });
  rebuild.Attach(first->GetSubject());
  EXPECT_TRUE(Type(first, "5"));
  EXPECT_EQ(Log(), "5:1 6:1 ");
  EXPECT_EQ(page.GetCtrl(2), twin);

  auto* kept = page.KeepCtrl(std::make_unique<ComboLineCtrlC>(ComboLineCtrlC::IC_Angle));
  kept->SetId(4);
  EXPECT_FALSE(kept->IsAdded());
  EXPECT_TRUE(last->SetFocus());
  EXPECT_TRUE(page.ReplaceCtrl(last, kept));
  EXPECT_FALSE(last->IsAdded());
  EXPECT_TRUE(kept->HasFocus());
  GUI::CtrlInfoT info;
  kept->Describe(info);
  EXPECT_NE(info.group, 0);
  EXPECT_TRUE(page.ReplaceCtrl(kept, last));
  EXPECT_FALSE(page.ReplaceCtrl(kept, last));
  EXPECT_EQ(page.GetCtrl(3), last);
}

TEST_F(ControlsTest, ValidationNamesTheFirstLineThatFails) {
  GUI::BaseCtrlC* wrong = nullptr;
  auto* output = Line(ComboLineCtrlC::IC_Distance, 1);
  output->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  auto* optional = Line(ComboLineCtrlC::IC_String, 2);
  optional->GetStringInputCtrl()->SetEmptyAllowed(true);
  auto* needed = Line(ComboLineCtrlC::IC_Distance, 3);
  EXPECT_EQ(page.ValidateInput(wrong), GUI::InputValidationC::VR_Empty);
  EXPECT_EQ(wrong, needed);
  needed->GetDistanceInputCtrl()->SetValue(1);
  EXPECT_EQ(page.ValidateInput(wrong), GUI::InputValidationC::VR_Ok);
  EXPECT_EQ(wrong, nullptr);
  needed->GetDistanceInputCtrl()->SetRange(2, 3);
  EXPECT_EQ(needed->ValidateInput(true), GUI::InputValidationC::VR_Invalid);

  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  needed->GetDistanceInputCtrl()->SetRange(0, 100);
  EXPECT_TRUE(Type(needed, "328.084"));  // the limit as the user reads it
  EXPECT_EQ(needed->GetDistanceInputCtrl()->GetValue(), 100);
}

TEST_F(ControlsTest, TextsLoseWhatIsForbidden) {
  auto* id = Line(ComboLineCtrlC::IC_String, 1)->GetStringInputCtrl();
  id->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
  id->SetCharsCountMax(4);
  EXPECT_TRUE(Type(id, "P/7*;12345"));
  EXPECT_EQ(id->GetString().ToUtf8(), "P712");
  EXPECT_TRUE(Type(id, " P1 "));
  EXPECT_EQ(id->GetString().ToUtf8(), "P1");
  id->SetKeepsBlanks();
  EXPECT_TRUE(Type(id, "No "));
  EXPECT_EQ(id->GetString().ToUtf8(), "No ");
  EXPECT_FALSE(id->SetString(StringC(L"a/b")));
  EXPECT_EQ(id->ValidateInput(true), GUI::InputValidationC::VR_Ok);  // the name came from a file
  auto* file = Line(ComboLineCtrlC::IC_String, 2)->GetStringInputCtrl();
  file->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  EXPECT_TRUE(Type(file, " ..a:b.txt. "));
  EXPECT_EQ(file->GetString().ToUtf8(), "ab.txt");
  file->SetHiddenText(true);
  GUI::CtrlInfoT info;
  file->Describe(info);
  EXPECT_EQ(info.text.ToUtf8(), "••••••");
  EXPECT_EQ(file->GetShownText(), info.text);
}

TEST_F(ControlsTest, TimesAndDatesKeepTheOtherPart) {
  auto* time = Line(ComboLineCtrlC::IC_Time, 1)->GetTimeInputCtrl();
  auto* date = Line(ComboLineCtrlC::IC_Date, 2)->GetDateInputCtrl();
  auto* span = Line(ComboLineCtrlC::IC_Time, 3)->GetTimeInputCtrl();
  time->SetValue(60000.25), date->SetValue(60000.25), span->SetTimeSpan(true), span->SetValue(1.5);
  EXPECT_TRUE(Type(time, "12:00") && Type(date, "02.01.24") && Type(span, "0:10:30"));
  EXPECT_EQ(time->GetValue(), 60000.5);
  EXPECT_EQ(date->GetValue(), 60311.25);
  EXPECT_DOUBLE_EQ(span->GetValue(), 0.175);
  Log();
  EXPECT_TRUE(Act(date, ActionT::Step, "", -1));
  EXPECT_EQ(date->GetValue(), 60310.25);
  EXPECT_EQ(Log(), "3:2 ");
  time->SetValue(60000 + 1439 / 1440.);
  EXPECT_TRUE(Act(time, ActionT::Step, "", 1));
  EXPECT_NEAR(time->GetValue(), 60000, 1e-9);  // midnight of the same day
}

TEST_F(ControlsTest, RadioButtonsOfAPageAreOneGroup) {
  std::vector<GUI::RadioButtonCtrlC*> buttons;
  for (int value : {10, 20, 30})
    buttons.push_back(Add(std::make_unique<GUI::RadioButtonCtrlC>(StringC(L"x"), value), value == 10 ? 7 : 0));
  EXPECT_EQ(buttons[0]->GetSelectedSibling(), -1);
  EXPECT_TRUE(buttons[0]->SetSelectedSibling(20));
  EXPECT_FALSE(buttons[0]->SetSelectedSibling(25));
  std::string states;
  OBS::ObserverC state([&](int, int) {
    states += buttons[1]->IsSelected() ? "b" : buttons[2]->IsSelected() ? "c" : "-";
  });
  for (auto* button : buttons) state.Attach(button->GetSubject());
  EXPECT_TRUE(Act(buttons[2], ActionT::Toggle));
  EXPECT_EQ(Log(), "13:7 13:7 ");
  EXPECT_EQ(states, "cc");
  EXPECT_EQ(buttons[0]->GetSelectedSibling(), 30);
}

TEST_F(ControlsTest, ALineKeepsItsIdentityWhenItsKindChanges) {
  auto* line = Line(ComboLineCtrlC::IC_None, 9);
  line->SetCaption(StringC(L"Width"));
  EXPECT_EQ(line->GetInputCtrl(), nullptr);
  EXPECT_FALSE(line->SetFocus());
  EXPECT_TRUE(line->SetInputInputControlType(ComboLineCtrlC::IC_Chainage));
  EXPECT_FALSE(line->SetInputInputControlType(99));
  EXPECT_EQ(line->GetDistanceInputCtrl(), nullptr);
  EXPECT_EQ(line->GetValueInputCtrl(), line->GetChainageInputCtrl());
  EXPECT_TRUE(Type(line, "1+005"));
  EXPECT_EQ(line->GetInputCtrl()->GetId(), 9);
  line->GetInputCtrl()->SetHidden(true);
  EXPECT_TRUE(line->IsHidden());
  EXPECT_EQ(Log(), "5:9 6:9 ");
  EXPECT_EQ(GUI::DumpDialog(page), "[9] Width = 1+005.000 m -\n");
}

TEST_F(ControlsTest, OnlyWhatChangedIsDrawnAgain) {
  for (int id = 1; id <= 60; ++id) Line(ComboLineCtrlC::IC_Distance, id);
  const auto drawn = GUI::WidgetC::GetLastRevision();
  const auto countNewer = [&] {
    int newer = 0;
    for (auto* w = page.GetFirstChild(); w; w = w->GetNextSibling()) newer += w->GetRevision() > drawn;
    return newer;
  };
  EXPECT_TRUE(Type(page.GetCtrl(30), "5"));
  EXPECT_EQ(countNewer(), 1);
  page.GetCtrlAs<ComboLineCtrlC>(30)->GetDistanceInputCtrl()->SetValue(5);
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  EXPECT_EQ(countNewer(), 60);
}

TEST_F(ControlsTest, UnitsAreStoredOnceTheTurnIsOver) {
  auto* config = GUI::ConfigC::Instance();
  const auto isStored = [] { return CPI::SystemArchiveC(0, 1).Open(); };
  std::string told;
  OBS::ObserverC units(
      [&](int event, int) { told += std::to_string(event) + (config->GetVerticalFormat() ? "% " : " "); });
  units.Attach(config->GetSubject());
  config->SetVerticalFormat(2), config->SetVerticalFormat(0);  // around one text
  host.Run();
  EXPECT_EQ(told, "116% 116 ");
  EXPECT_FALSE(isStored());
  config->SetDistanceUnit(1), config->SetDistanceUnit(1);
  host.Run();
  EXPECT_TRUE(isStored());
  config->SetDistanceUnit(99);
  EXPECT_TRUE(QTN::AssertLogC::Take("value >= RANGES[field].min && value <= RANGES[field].max"));
  EXPECT_EQ(config->GetDistanceUnit(), 1);
}

TEST_F(ControlsTest, UnitsOnTrialAreGoneAfterACut) {
  auto* config = GUI::ConfigC::Instance();
  const auto readStored = [] {
    CPI::SystemArchiveC archive(0, 1);
    std::vector<int> values(7);
    EXPECT_TRUE(archive.Open());
    for (int& value : values) EXPECT_TRUE(archive.Read(value));
    return values;
  };
  config->SetDistanceUnit(1);
  {
    const GUI::UnitsTrialC trial({3, 2, 2, 5});
    config->SetVerticalFormat(2);  // the user's own wish
    host.Run();
    EXPECT_EQ(config->GetDistanceUnit(), 3);
    EXPECT_EQ(readStored(), (std::vector{1, 3, 0, 0, 4, 0, 2}));
    config->SetAngleUnit(1);  // as well
  }
  host.Run();
  EXPECT_EQ(config->GetDistanceUnit(), 1);
  EXPECT_EQ(config->GetAngleUnit(), 1);
  EXPECT_EQ(config->GetDecimalPlacesAngle(), 4);
  config->SetDistanceUnit(5);
  host.Run();
  EXPECT_EQ(readStored().front(), 5);
}

TEST_F(ControlsTest, DocumentsTellOfTheirOwnChangesOnly) {
  auto* scale = Add(std::make_unique<GUI::DeclarativeCtrlC>(StringC(L"ColorScale.qml")), 1);
  heard.Attach(scale->GetPropertySubject());
  EXPECT_TRUE(scale->RegisterProperty(2, "marker", 1.5));
  EXPECT_FALSE(scale->RegisterProperty(2, "marker", 1.5) || scale->SetProperty(3, 1));
  EXPECT_TRUE(scale->SetProperty(2, 2.5));
  EXPECT_EQ(Log(), "");
  EXPECT_TRUE(Act(scale, ActionT::SetProperty, "3.5", 2));
  EXPECT_EQ(std::get<double>(scale->GetProperty(2)), 3.5);
  EXPECT_EQ(Log(), "2:16 ");
}
