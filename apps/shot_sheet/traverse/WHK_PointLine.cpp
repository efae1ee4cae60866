#include "traverse/WHK_PointLine.h"

#include "WHK_Texts.h"
#include "config/WHK_ConfigModel.h"
#include "gui/Config.h"
#include "gui/Controller.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "survey/WHK_MeasPositionsDialog.h"

namespace WHK {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum { DID_PointNew = 1, DID_PointView = 2, DID_Table = 100 };
enum { COL_Name = 0, COL_File = 1 };
constexpr int MSG_PointExists = 8681;

// The points of the collection themselves, none is copied.
class PointRowsC : public GUI::ListIteratorC {
 public:
  explicit PointRowsC(const CsvPointCollectionC& points) : m_points(points) {}
  bool Advance() override { return !IsAtEnd() && (++m_index, true); }
  bool StepBack() override { return m_index > 0 && (--m_index, true); }
  void Reset(bool toEnd) override { m_index = toEnd && !IsEmpty() ? size_t(GetItemCount()) - 1 : 0; }
  bool IsAtBegin() const override { return m_index == 0; }
  bool IsAtEnd() const override { return m_index + 1 >= size_t(GetItemCount()); }
  bool Search(const StringC& name, bool nearest) override {
    const auto index = m_points.GetIndex(name);
    if (!index) return nearest && ListIteratorC::Search(name, true);
    m_index = *index;
    return true;
  }
  const StringC& GetElementStr() const override { return GetPoint().Name; }
  int GetItemCount() const override { return m_points.GetCount(PF_Any); }
  const CsvPointC& GetPoint() const { return m_points.GetAt(m_index); }

 private:
  const CsvPointCollectionC& m_points;
  size_t m_index = 0;
};

class PointTableC : public GUI::ListDynCtrlC {
 public:
  explicit PointTableC(PointRowsC& rows) : m_rows(rows) {
    AddCol(Text(O_WHK_COL_POINT_ID), COL_Name);
    AddCol(Text(O_WHK_COL_FILE), COL_File);
  }
  GUI::ListIteratorC* GetIterator() override { return &m_rows; }
  void InitIterator(GUI::ListIteratorC*) override {}  // it stands on the chosen point
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    const CsvPointC& point = m_rows.GetPoint();
    return row->SetItemText(COL_Name, point.Name) && row->SetItemText(COL_File, point.Filename);
  }

 private:
  PointRowsC& m_rows;
};

// The page behind the line: the table, and from there the forms for a new point and for the chosen one.
class PointPageC : public GUI::ControllerC, public GUI::ActivateSelectionI {
 public:
  PointPageC(CsvPointCollectionC& points, PointRowsC& rows, std::function<void(int)> done)
      : m_points(points), m_rows(rows), m_done(std::move(done)) {}

  GUI::BaseDialogC* ActivateSelection() override {
    m_before = m_rows.IsNoneSelected() || m_rows.IsEmpty() ? StringC() : m_rows.GetElementStr();
    auto table = std::make_unique<GUI::TableDialogC>();
    table->SetTitle(Text(T_WHK_SELECT_POINT));
    m_table = table->SetTable(std::make_unique<PointTableC>(m_rows));
    m_onRow.Detach();
    m_onRow.Attach(m_table->GetSubject());
    table->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    table->SetFunctionKey(GUI::FK2, HostText(HOST_New), this);
    table->SetFunctionKey(GUI::FK3, HostText(HOST_View), this);
    return AddDialog(DID_Table, std::move(table)) && SetActiveDialog(DID_Table) ? GetActiveDialog() : nullptr;
  }
  void OnSelectionDone(int result) override { m_done(result); }

  void OnF1Pressed() override {
    if (GetActiveDialogID() == DID_PointNew && !StorePoint()) return;
    if (GetActiveDialogID() == DID_Table) m_rows.SelectNone(m_rows.IsEmpty());
    GetActiveDialog()->Close(GUI::EC_KEY_CONT);
  }
  void OnF2Pressed() override {
    ShowForm(DID_PointNew, T_WHK_POINT_NEW, m_points.GetFilename(PF_Traverse), {m_points.GetNewName()});
  }
  void OnF3Pressed() override {
    if (!m_rows.IsEmpty()) ShowForm(DID_PointView, T_WHK_POINT_VIEW, m_rows.GetPoint().Filename, m_rows.GetPoint());
  }

  void OnActiveDialogClosed(int id, int result) override {
    if (id != DID_Table) {
      RemoveDialog(id);
      return m_table->Refresh(false);
    }
    if (result == GUI::EC_KEY_CONT) return;
    const bool found = !m_before.IsEmpty() && m_rows.Search(m_before, false);
    m_rows.SelectNone(!found);
  }

 private:
  void ShowForm(int id, TextTokenT title, const StringC& file, const CsvPointC& point) {
    auto form = std::make_unique<PointDialogC>(id == DID_PointNew);
    form->SetTitle(Text(title, file));
    form->SetPoint(point);
    form->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    for (const int key : {GUI::FK2, GUI::FK3}) form->SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
    AddDialog(id, std::move(form), true);
  }

  bool StorePoint() {
    auto* form = dynamic_cast<PointDialogC*>(GetDialog(DID_PointNew));
    if (!form->ConfirmInput()) return false;
    const CsvPointC point = form->GetPoint();
    if (m_points.Find(point.Name)) {
      GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_PointExists, WHK_APP_ID, M_WHK_POINT_ID_USED, 2, -1,
                       point.Name);
      return false;
    }
    if (!m_points.AppendPoint(point)) {
      GUI::ShowInfo(Text(I_WHK_POINT_NOT_CREATED));
      return false;
    }
    return m_rows.Search(point.Name, false);
  }

  CsvPointCollectionC& m_points;
  PointRowsC& m_rows;
  std::function<void(int)> m_done;
  PointTableC* m_table = nullptr;
  StringC m_before;
  OBS::ObserverC m_onRow{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF1Pressed();
  }};
};

class PointComboBoxCtrlC : public GUI::ComboBoxDynCtrlC {
 public:
  explicit PointComboBoxCtrlC(CsvPointCollectionC& points)
      : m_rows(points), m_page(points, m_rows, [this](int result) { OnSelectionDone(result); }) {
    m_onPoints.Attach(points.GetNotifier());
  }
  const CsvPointC* GetSelectedPoint() {
    return !GetListIterator() || IsNoneSelected() || m_rows.IsEmpty() ? nullptr : &m_rows.GetPoint();
  }

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return &m_rows; }
  GUI::BaseDialogC* ActivateSelection() override { return m_page.ActivateSelection(); }  // an empty one, too: F2

 private:
  PointRowsC m_rows;
  PointPageC m_page;
  OBS::ObserverC m_onPoints{[this](int, int) { Touch(); }};
};
}

// ---- PointDialogC

PointDialogC::PointDialogC(bool isEditable) {
  int id = 0;
  const auto add = [&](int kind, TextTokenT caption) {
    LineC* line = AddCtrl(std::make_unique<LineC>(kind));
    line->SetId(++id);
    line->SetCaption(Text(caption));
    if (!isEditable) line->SetCtrlState(LineC::CS_FocusUnable);
    return line;
  };
  m_pPointId = add(LineC::IC_String, P_WHK_POINT_ID);
  LimitToPointId(*m_pPointId);
  const auto [first, second] =
      GUI::InPlanOrder(std::pair(&m_pEasting, P_WHK_POINT_EASTING), std::pair(&m_pNorthing, P_WHK_POINT_NORTHING));
  for (const auto& [line, caption] : {first, second, std::pair(&m_pHeight, P_WHK_POINT_HEIGHT)})
    *line = add(LineC::IC_Distance, caption);
  QTN_ASSERT(Group(*first.first, m_pHeight));
}

void PointDialogC::SetPoint(const CsvPointC& point) {
  m_pPointId->GetStringInputCtrl()->SetString(point.Name);
  m_pEasting->GetDistanceInputCtrl()->SetValue(point.Easting);
  m_pNorthing->GetDistanceInputCtrl()->SetValue(point.Northing);
  m_pHeight->GetDistanceInputCtrl()->SetValue(point.Height);
}
CsvPointC PointDialogC::GetPoint() const {
  return {m_pPointId->GetStringInputCtrl()->GetString(),
          {},
          m_pEasting->GetDistanceInputCtrl()->GetValue(),
          m_pNorthing->GetDistanceInputCtrl()->GetValue(),
          m_pHeight->GetDistanceInputCtrl()->GetValue()};
}

// ---- PointLineC

PointLineC::PointLineC(CsvPointCollectionC& points) {
  SetInputCtrl(std::make_unique<PointComboBoxCtrlC>(points), IC_ComboBoxDyn);
}
const CsvPointC* PointLineC::GetSelectedPoint() {
  return static_cast<PointComboBoxCtrlC*>(GetComboBoxDynInputCtrl())->GetSelectedPoint();
}
void PointLineC::Select(const StringC& name, size_t otherwise) {
  GUI::ComboBoxDynCtrlC& box = *GetComboBoxDynInputCtrl();
  if (!name.IsEmpty() && box.SetSelectedStr(name)) return;
  GUI::ListIteratorC* rows = box.GetListIterator();
  if (!rows || rows->GetItemCount() <= int(otherwise)) return box.SetNoneSelected(true);
  rows->Reset();
  while (otherwise-- > 0) rows->Advance();
  box.SetSelectedStr(StringC(rows->GetElementStr()));
}
}
