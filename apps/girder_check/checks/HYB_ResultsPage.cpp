#include "checks/HYB_ResultsPage.h"

#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Config.h"

namespace HYB {
namespace {
using LineT = GUI::ComboLineCtrlC;
constexpr double THICKEST_PLATE = 100;

bool IsColumn(int item) { return item >= AppModel::MI_ColumnName1 && item <= AppModel::MI_ColumnName3; }

// In the user's order of coordinates. The line for northing comes behind that for easting.
std::vector<CheckT::LineT> GetLines(const CheckT& check) {
  constexpr std::array eastings{P_HYB_RES_DELTA_SPACING_E, P_HYB_RES_SPACING_E, P_HYB_RES_TOL_E,      P_HYB_RES_DELTA_E,
                                P_HYB_RES_INCLI_E,         P_HYB_RES_EASTING,   P_HYB_RES_EASTING_PRJ};
  std::vector<CheckT::LineT> lines = check.Layout;
  for (size_t i = 0; i + 1 < lines.size(); ++i) {
    if (std::find(eastings.begin(), eastings.end(), lines[i].Caption) == eastings.end()) continue;
    std::tie(lines[i], lines[i + 1]) = GUI::InPlanOrder(lines[i], lines[i + 1]);
    ++i;
  }
  return lines;
}
}

ResultsPage::ResultsPage(const CheckT& check, AppModel& model, bool choosesColumns,
                         std::function<void(ChangeT)> changed)
    : m_model(model), m_changed(std::move(changed)) {
  GUI::CtrlC *first = nullptr, *last = nullptr;
  const auto frame = [&] {
    if (first != last) Group(first, last);
    first = last = nullptr;
  };
  for (const CheckT::LineT& shown : GetLines(check)) {
    if (shown.Item == 0) {
      frame();
    } else if (GUI::CtrlC* line = AddLine(check, shown, choosesColumns)) {
      line->SetId(shown.Item);
      last = line;
      if (!first) first = line;
    }
  }
  frame();
  AddRemark(Text(check.Description));
}

// Either the line of the design or the columns say what the check refers to.
GUI::CtrlC* ResultsPage::AddLine(const CheckT& check, const CheckT::LineT& shown, bool choosesColumns) {
  const int item = shown.Item;
  const bool usesLine = check.FeatureKinds && m_model.IsDesignLineUsed();
  if (item == AppModel::MI_LineName || (IsColumn(item) && !choosesColumns)) {
    if (usesLine != (item == AppModel::MI_LineName)) return nullptr;
    return GUIEx::AddOutput(*this, usesLine ? GetFeatureCaption(check) : Text(shown.Caption),
                            [this, item] { return m_model.GetText(item); });
  }
  if (IsColumn(item)) {
    auto* line =
        AddCtrl(std::make_unique<DataManagementColumnComboLine>(m_model, check.Source, item, Text(shown.Caption)));
    m_columns.push_back(line);
    m_onLine.Attach(line->GetSubject());
    return line;
  }
  const auto get = [this, item] { return m_model.GetNumber(item); };
  const auto input =
      std::find_if(check.Inputs.begin(), check.Inputs.end(), [=](const auto& i) { return i.Item == item; });
  if (input == check.Inputs.end()) return GUIEx::AddOutput(*this, LineT::IC_Distance, Text(shown.Caption), get);
  constexpr double any = std::numeric_limits<double>::max();
  LineT* line =
      AddLength(Text(shown.Caption), input->FollowsColumn ? -any : 0, input->FollowsColumn ? any : THICKEST_PLATE, get,
                [this, item](double value) { m_model.SetNumber(item, value); });
  line->SetEmptyAllowed(true);
  m_onLine.Attach(line->GetSubject());
  return line;
}

void ResultsPage::OnLine(int event, int) {
  if (event == GUI::CE_SelectionChanged) return m_changed(CHANGE_Columns);
  if (event != GUI::CE_EditEnd) return;
  UpdateData();
  m_changed(CHANGE_Input);
}

ColumnsT ResultsPage::GetColumns() const {
  ColumnsT columns;
  for (const DataManagementColumnComboLine* line : m_columns)
    if (const ColumnPtrT column = line->GetColumn()) columns.push_back(column);
  return columns;
}
void ResultsPage::SetColumns(const ColumnsT& columns) {
  for (size_t i = 0; i < m_columns.size(); ++i)
    m_columns[i]->SetColumn(i < columns.size() ? columns[i].get() : nullptr);
}
}
