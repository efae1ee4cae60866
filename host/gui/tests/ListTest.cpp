#include <gtest/gtest.h>

#include "base/TestHost.h"
#include "gui/Binding.h"
#include "gui/ComboLine.h"
#include "gui/CtrlInput.h"
#include "gui/ListCtrls.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace {
using GUI::ActionT;

// Rows as apps keep them: the texts lie in one buffer, and what the screen must not ask is asserted.
class RowsC : public GUI::ListIteratorC {
 public:
  explicit RowsC(std::vector<std::wstring> rows) : m_rows(std::move(rows)) {}
  bool Advance() override { return !IsAtEnd() && (++at, true); }
  bool StepBack() override { return !IsAtBegin() && (--at, true); }
  void Reset(bool toEnd) override {
    EXPECT_FALSE(m_rows.empty());
    at = toEnd ? m_rows.size() - 1 : 0;
  }
  bool IsAtBegin() const override { return at == 0; }
  bool IsAtEnd() const override { return at + 1 >= m_rows.size(); }
  const StringC& GetElementStr() const override { return m_text = StringC(m_rows.at(at)); }
  int GetItemCount() const override { return ADD_FAILURE() << "asked for the count", 0; }
  ListIteratorC* Clone() const override { return ADD_FAILURE() << "cloned", nullptr; }
  bool IsEmpty() const override { return m_rows.empty(); }
  bool Delete() override {
    m_rows.erase(m_rows.begin() + at);
    if (at > 0) --at;
    return true;
  }
  bool IsChecked() const override { return checked == at; }
  bool SetChecked(bool) override { return checked = at, true; }
  std::size_t at = 0, checked = 99;

 private:
  std::vector<std::wstring> m_rows;
  mutable StringC m_text;
};

class TableC : public GUI::ListDynCtrlC {
 public:
  explicit TableC(std::unique_ptr<RowsC> first) : rows(std::move(first)) {
    AddCol(StringC(L"Point"), 1), AddCol(StringC(L"Length"), 2), AddCol(StringC(L"Spare"), 3);
    AddColSelection(1, 2), AddColSelection(-1, 2, 1), AddColSelection(3, -1, -1, -1, -1, false);
  }
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    ++filled;
    return row->SetItemText(1, rows->GetElementStr()) && row->SetItemText(2, StringC(std::to_wstring(rows->at)));
  }
  GUI::ListIteratorC* GetIterator() override { return rows.get(); }
  std::unique_ptr<RowsC> rows;
  int filled = 0;
};

class PointBoxC : public GUI::ComboBoxDynCtrlC {
 public:
  RowsC rows{{L"A", L"B", L"B", L"D"}};
  int made = 0;

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return ++made, &rows; }
};

std::vector<std::wstring> Numbered(int count) {
  std::vector<std::wstring> rows;
  for (int i = 0; i < count; ++i) rows.push_back(L"P" + std::to_wstring(i));
  return rows;
}

struct ListTest : testing::Test {
  BSS::TestHostC host;
  std::string log;
  OBS::ObserverC heard{
      [this](int event, int value) { log += std::to_string(event) + ":" + std::to_string(value) + " "; }};
  GUI::StandardDialogC page;

  template <class T, class... A>
  T* Add(int id, A&&... args) {
    T* ctrl = page.AddCtrl(std::make_unique<T>(std::forward<A>(args)...));
    ctrl->SetId(id);
    heard.Attach(ctrl->GetSubject());
    return ctrl;
  }
  static bool Act(GUI::CtrlC* ctrl, ActionT::KindT kind, const wchar_t* text = L"", int number = 0) {
    return ctrl->Perform({kind, StringC(text), number});
  }
  static GUI::CtrlInfoT Describe(const GUI::CtrlC* ctrl) {
    GUI::CtrlInfoT info;
    ctrl->Describe(info);
    return info;
  }
  std::string Log() { return std::exchange(log, {}); }
};
}

TEST_F(ListTest, ATableWalksOnlyTheRowsOnTheScreen) {
  auto* table = Add<TableC>(1, std::make_unique<RowsC>(Numbered(500)));
  table->Refresh(true);
  EXPECT_LE(table->filled, 80);
  EXPECT_TRUE(table->SetSelectedStr(StringC(L"P300")));
  EXPECT_EQ(table->rows->at, 300u);
  GUI::CtrlInfoT info = Describe(table);
  ASSERT_GT(info.current, 0);
  EXPECT_EQ(info.rows[0][1].ToUtf8(), "Length");
  EXPECT_EQ(info.rows[info.current + 1][0].ToUtf8(), "P300");
  EXPECT_EQ(Log(), "");

  EXPECT_TRUE(Act(table, ActionT::Step, L"", 2) && Act(table, ActionT::MoveTo, L"P400") &&
              Act(table, ActionT::MoveTo, L"P400"));
  EXPECT_FALSE(Act(table, ActionT::MoveTo, L"Q"));
  EXPECT_EQ(table->GetSelectedStr().ToUtf8(), "P400");
  EXPECT_TRUE(Act(table, ActionT::MoveTo, L"", 0) && Act(table, ActionT::Confirm));  // a tap on the first row shown
  EXPECT_LT(table->rows->at, 400u);
  EXPECT_EQ(Log(), "9:0 9:0 9:0 2:1 ");

  EXPECT_FALSE(Act(table, ActionT::CheckRow, L"P1"));
  table->SetCheckable(true);
  EXPECT_TRUE(Act(table, ActionT::CheckRow, L"P1"));
  EXPECT_EQ(table->rows->checked, 1u);
  EXPECT_EQ(Log(), "9:0 19:1 ");

  EXPECT_TRUE(Act(table, ActionT::SetEditText, L"p40"));
  EXPECT_EQ(table->rows->at, 40u);
  EXPECT_TRUE(Act(table, ActionT::NextView));
  EXPECT_EQ(Describe(table).rows[0][0].ToUtf8(), "Length");
  EXPECT_TRUE(Act(table, ActionT::NextView));  // the third one is not for the user
  EXPECT_EQ(table->GetColSelection(), 0);
}

TEST_F(ListTest, RereadRowsKeepTheSelectionAndMayBeNewObjects) {
  auto* table = Add<TableC>(1, std::make_unique<RowsC>(Numbered(5)));
  table->Refresh(true);
  table->SetSelectedStr(StringC(L"P3"));
  table->rows.reset();  // freed before the table hears of it
  table->rows = std::make_unique<RowsC>(Numbered(9));
  table->Refresh(true);
  EXPECT_EQ(table->GetSelectedStr().ToUtf8(), "P3");
  table->rows->at = 4;  // chosen on a map
  table->Refresh(true);
  EXPECT_EQ(table->GetSelectedStr().ToUtf8(), "P4");
  EXPECT_EQ(Log(), "");
  EXPECT_TRUE(table->DeleteSelectedItem());
  EXPECT_EQ(table->GetSelectedStr().ToUtf8(), "P3");
  EXPECT_EQ(Log(), "9:0 ");
  table->rows = std::make_unique<RowsC>(std::vector<std::wstring>());
  table->Refresh(true);
  EXPECT_TRUE(table->IsListEmpty());
  EXPECT_FALSE(Act(table, ActionT::Step, L"", 1) || table->SetSelectedStr(StringC(L"P3")) ||
               table->DeleteSelectedItem());
}

TEST_F(ListTest, SearchFindsTheFirstEqualElseTheNearestAbove) {
  RowsC rows({L"C", L"A", L"E", L"A"});
  EXPECT_TRUE(rows.Search(StringC(L"A"), false) && rows.at == 1);
  EXPECT_TRUE(!rows.Search(StringC(L"B"), false) && rows.at == 1);
  EXPECT_TRUE(rows.Search(StringC(L"B")) && rows.at == 0);
  EXPECT_TRUE(rows.Search(StringC(L"D")) && rows.at == 2);
  EXPECT_TRUE(rows.Search(StringC(L"F")) && rows.at == 0);
}

TEST_F(ListTest, ATableOfItsOwnKeepsRowsById) {
  auto* table = Add<GUI::ListMultiColCtrlC>(1);
  table->AddCol(StringC(L"Layer"), 1), table->AddCol(StringC(L"No"), 2);
  for (int id : {7, 8, 9}) {
    EXPECT_TRUE(table->AddRow(id));
    EXPECT_TRUE(table->SetCellText(1, id, StringC(std::to_wstring(100 - 10 * id))));
  }
  EXPECT_FALSE(table->AddRow(7) || table->SetCellText(3, 7, StringC()) || table->SetCellText(1, 6, StringC()));
  table->SetSortMode(GUI::ComboBoxCtrlC::SORT_NumAsc);
  EXPECT_EQ(Describe(table).rows[1][0].ToUtf8(), "10");
  EXPECT_EQ(table->GetSelectedId(), 7);
  EXPECT_TRUE(Act(table, ActionT::MoveTo, L"20") && Act(table, ActionT::Step, L"", -1));
  EXPECT_FALSE(Act(table, ActionT::Step, L"", -1) || Act(table, ActionT::MoveTo, L"25"));
  EXPECT_EQ(table->GetSelectedId(), 9);
  EXPECT_EQ(Log(), "9:0 9:0 ");
  EXPECT_TRUE(table->RemoveRow(9));
  EXPECT_EQ(table->GetSelectedId(), 8);
  EXPECT_TRUE(table->SetCellText(1, 7, L"KERB") && table->AddRow(6) && table->SetCellText(1, 6, L"ADIT"));
  EXPECT_TRUE(Act(table, ActionT::SetEditText, L"ad"));
  EXPECT_EQ(table->GetSelectedId(), 6);
}

TEST_F(ListTest, ADynamicBoxStepsTheRowsOfItsApp) {
  auto* line = Add<GUI::ComboLineCtrlC>(5, 0);
  auto* box = line->SetInputCtrl(std::make_unique<PointBoxC>(), GUI::ComboLineCtrlC::IC_ComboBoxDyn);
  box->SetNoneSelected(true);
  EXPECT_EQ(box->made, 0);
  EXPECT_EQ(line->ValidateInput(true), GUI::InputValidationC::VR_Empty);
  EXPECT_TRUE(Act(line, ActionT::Step, L"", 1));  // away from nothing: the first row
  EXPECT_EQ(line->GetShownText().ToUtf8(), "A");
  EXPECT_TRUE(Act(line, ActionT::Choose, L"B") && Act(line, ActionT::Step, L"", 1));
  EXPECT_FALSE(Act(line, ActionT::SetEditText, L"C")) << "nothing begins so: the next one is another choice";
  EXPECT_EQ(line->GetShownText().ToUtf8(), "B");
  EXPECT_TRUE(Act(line, ActionT::SetEditText, L"d"));
  EXPECT_EQ(box->rows.at, 3u);
  EXPECT_EQ(Log(), "1:5 1:5 20:5 1:5 1:5 ");
  box->SetText(StringC(L"no row"));
  EXPECT_EQ(box->GetSelectedStr().ToUtf8(), "no row");
  EXPECT_FALSE(box->SetSelectedStr(StringC(L"Z")));
  EXPECT_TRUE(box->SetSelectedStr(StringC(L"A")));
  EXPECT_EQ(line->GetShownText().ToUtf8(), "A");
  EXPECT_EQ(box->made, 1);
  EXPECT_EQ(Log(), "");
}

TEST_F(ListTest, ItemsAndControlsShowEachOther) {
  using LineT = GUI::ComboLineCtrlC;
  using ModelT = GUI::GModelC;
  Ptr<ModelT> model = new ModelT;
  const struct {
    int id, kind;
    ModelT::ValueTypeT type;
    const wchar_t* typed;
    ModelT::ItemValueT stored;
  } cases[] = {{1, LineT::IC_Distance, ModelT::VT_Real, L"2.5", 2.5},
               {2, LineT::IC_Distance, ModelT::VT_Long, L"2.5", std::int64_t(3)},
               {3, LineT::IC_String, ModelT::VT_WString, L"P1", StringC(L"P1")},
               {4, LineT::IC_String, ModelT::VT_UShort, L"17", std::int64_t(17)},
               {5, LineT::IC_IpAddress, ModelT::VT_Long, L"127.0.0.1", std::int64_t(0x0100007F)},
               {6, LineT::IC_IpAddress, ModelT::VT_ASCIIString, L"10.0.0.1", std::string("10.0.0.1")},
               {7, LineT::IC_Distance, ModelT::VT_Real, L"", {}}};
  for (const auto& c : cases) {
    model->AddItem(c.id, c.type);
    auto* line = Add<LineT>(c.id, c.kind);
    EXPECT_TRUE(Act(line, ActionT::BeginEdit) && Act(line, ActionT::SetEditText, c.typed) &&
                Act(line, ActionT::EndEdit));
    EXPECT_FALSE(GUI::CtrlToItem(*model, *line, GUI::CE_EditBegin));
    EXPECT_TRUE(GUI::CtrlToItem(*model, *line, GUI::CE_EditEnd)) << c.id;
    EXPECT_TRUE(model->GetItem(c.id).index() == c.stored.index()) << c.id;
    LineT twin(c.kind);
    twin.SetId(c.id);
    EXPECT_TRUE(GUI::ItemToCtrl(*model, twin));
    EXPECT_TRUE(c.id == 2 || twin.GetShownText() == line->GetShownText()) << c.id;
  }
  auto* text = page.GetCtrlAs<LineT>(4);
  text->GetStringInputCtrl()->SetString(StringC(L"many"));
  EXPECT_FALSE(GUI::CtrlToItem(*model, *text, 0));
  EXPECT_TRUE(QTN::AssertLogC::Take("fitting.has_value()"));

  model->AddItem(10, ModelT::VT_Boolean), model->AddItem(11, ModelT::VT_Long), model->AddItem(12, ModelT::VT_WString);
  model->SetItemVal(10, true), model->SetItemVal(11, 20), model->SetItemVal(12, StringC(L"D"));
  auto* tick = Add<GUI::CheckBoxCtrlC>(10);
  auto* choice = Add<LineT>(11, LineT::IC_ComboBox);
  choice->GetComboBoxInputCtrl()->AddItem(StringC(L"x"), 10),
      choice->GetComboBoxInputCtrl()->AddItem(StringC(L"y"), 20);
  auto* point = Add<LineT>(12, 0);
  point->SetInputCtrl(std::make_unique<PointBoxC>(), LineT::IC_ComboBoxDyn);
  log.clear();
  GUI::ItemsToDialog(*model, page);
  EXPECT_TRUE(tick->IsChecked());
  EXPECT_EQ(choice->GetShownText().ToUtf8(), "y");
  EXPECT_EQ(point->GetShownText().ToUtf8(), "D");
  EXPECT_EQ(Log(), "");
}
