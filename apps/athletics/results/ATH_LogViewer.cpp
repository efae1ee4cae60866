#include "results/ATH_LogViewer.h"

#include "ATH_Texts.h"
#include "base/Archive.h"
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "gui/ComboLine.h"
#include "gui/ListCtrls.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"

namespace ATH {
namespace {
constexpr int DLG_Table = 1, CTR_Podium = 1;
using MarkT = AppModelC::MarkData;

StringC GetMarkText(double mark, int decimals) {
  return mark > 0 ? GUI::Value2String(TruncateMark(mark, decimals), GUI::ComboLineCtrlC::IC_Distance, false, decimals)
                  : StringC(L"X");
}

struct AthleteName : StringC {
  explicit AthleteName(const MarkT& mark) : StringC(mark.Athlete) {}
};

class EventListIterator : public GUIEx::VectorListIterator<MarkT, AthleteName> {
 public:
  using VectorListIterator::VectorListIterator;
  bool GetElementImage(StringC& url) const override {
    const wchar_t* picture = GetElement().Mark > 0 ? L"EventValid_$SCALEFACTOR$.png" : L"EventFoul_$SCALEFACTOR$.png";
    url = GUI::GetAppResourceUrl(ATH_APP_ID, picture);
    return true;
  }
};

class EventListDynCtrl : public GUI::ListDynCtrlC {
 public:
  enum ColumnT { COL_Name = 1, COL_Distance, COL_Date, COL_Time };

  EventListDynCtrl(std::vector<MarkT>& marks, const AppModelC& model) : m_rows(&marks), m_model(model) {
    QTN_ASSERT(AddCol(Text(MD_ATH_ATHLETE), COL_Name));
    QTN_ASSERT(AddCol(Text(MD_ATH_MARK), COL_Distance));
    QTN_ASSERT(AddCol(HostText(HOST_Date), COL_Date));
    QTN_ASSERT(AddCol(HostText(HOST_Time), COL_Time));
    AddColSelection(COL_Name, COL_Time, COL_Date, COL_Distance);
    QTN_ASSERT(SetColSelection(0));
    SetShowIcons(true);
  }
  GUI::ListIteratorC* GetIterator() override {
    if (!m_rows.SetIndex(m_rows.GetIndex())) m_rows.Reset();  // another log may have fewer
    return &m_rows;
  }
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    const MarkT& mark = m_rows.GetElement();
    return row->SetItemText(COL_Name, mark.Athlete) && row->SetItemText(COL_Date, GUI::Date2String(mark.Time)) &&
           row->SetItemText(COL_Time, GUI::Time2String(mark.Time)) &&
           row->SetItemText(COL_Distance, GetMarkText(mark.Mark, m_model.GetDecimals()));
  }

 private:
  EventListIterator m_rows;
  const AppModelC& m_model;
};
}

// SHIFT F5 sorts in another way, which is remembered until the program ends.
class LogViewerTableDialog : public GUI::TableDialogC {
 public:
  LogViewerTableDialog(std::vector<MarkT>& marks, const AppModelC& model) : m_marks(marks) {
    CPI::TemporaryArchiveC archive(ATH_APP_ID, 0);
    if (!archive.Open() || !archive.Read(m_order) || m_order < SORT_Time || m_order > SORT_Athlete) m_order = SORT_Time;
    m_list = SetTable(std::make_unique<EventListDynCtrl>(marks, model));
    SetFunctionKey(GUI::SHFK5, Text(K_ATH_SORT), this);
  }
  void OnSHF5Pressed() override {
    m_order = m_order % SORT_Athlete + 1;
    Sort();
    GUI::ShowInfo(Text(m_order == SORT_Time   ? I_ATH_SORT_BY_TIME
                       : m_order == SORT_Mark ? I_ATH_SORT_BY_DISTANCE
                                              : I_ATH_SORT_BY_ID));
  }
  void OnDialogClosed(int result) override {
    CPI::TemporaryArchiveC archive(ATH_APP_ID, 0);
    archive.SetVersionNumber(0);
    archive.Write(m_order);
    archive.Store();
    TableDialogC::OnDialogClosed(result);
  }
  void Sort() {
    SortMarks(m_marks, m_order);
    SetTitle(Text(m_order == SORT_Time   ? T_ATH_RESULTS_BY_TIME
                  : m_order == SORT_Mark ? T_ATH_RESULTS_BY_DISTANCE
                                         : T_ATH_RESULTS_BY_ID));
    m_list->Refresh(true);
  }

 private:
  std::vector<MarkT>& m_marks;
  EventListDynCtrl* m_list;
  int m_order = SORT_Time;
};

namespace {
class RankingTableController : public GUI::ControllerC {
 public:
  explicit RankingTableController(const AppModelC& model) : m_model(model) {
    constexpr std::array<TextTokenT, EV_PoleVault> titles = {T_ATH_RANKING_DISCUS,    T_ATH_RANKING_HAMMER,
                                                             T_ATH_RANKING_SHOTPUTT,  T_ATH_RANKING_JAVELIN,
                                                             T_ATH_RANKING_LONG_JUMP, T_ATH_RANKING_POLE_VAULT};
    auto dialog = std::make_unique<GUI::TableDialogC>();
    m_list = dialog->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    QTN_ASSERT(m_list->AddCol(Text(MD_ATH_POSITION), COL_Position));
    QTN_ASSERT(m_list->AddCol(Text(MD_ATH_ATHLETE), COL_Name));
    QTN_ASSERT(m_list->AddCol(Text(MD_ATH_MARK), COL_Mark));
    m_list->AddColSelection(COL_Position, COL_Name, COL_Mark);
    dialog->SetTitle(Text(titles.at(size_t(model.GetEvent() - 1))));
    QTN_ASSERT(AddDialog(DLG_Table, std::move(dialog), true));
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnShown() override {
    m_list->RemoveAllRows();
    int place = 0;
    for (const MarkT& mark : GetRanking(m_model.LoadMarks())) {
      m_list->AddRow(++place);
      m_list->SetCellText(COL_Position, place, StringC(std::to_wstring(place)));
      m_list->SetCellText(COL_Name, place, mark.Athlete);
      m_list->SetCellText(COL_Mark, place, GetMarkText(mark.Mark, m_model.GetDecimals()));
    }
  }
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }

 private:
  enum ColumnT { COL_Position = 1, COL_Name, COL_Mark };
  const AppModelC& m_model;
  GUI::ListMultiColCtrlC* m_list;
};
}

LogViewerTableController::LogViewerTableController(AppModelC& model)
    : m_model(&model), m_table(AddDialog(DLG_Table, std::make_unique<LogViewerTableDialog>(m_marks, model), true)) {
  SetTextApplId(ATH_APP_ID);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK5, Text(K_ATH_RANKING), this);
}
void LogViewerTableController::OnShown() {
  m_marks = m_model->LoadMarks();
  m_table->Sort();
}

void LogViewerTableController::OnF5Pressed() {
  QTN_ASSERT(Run(CTR_Podium, [this] { return std::make_unique<RankingTableController>(*m_model); }));
}

void LogViewerTableController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
