#include "checks/HYB_ResultsController.h"

#include "base/HostTexts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace HYB {
namespace {
// These checks compare with the design. Without a point of it they show no differences.
StringC FindMissingDesign(const CheckT& check, const AppModel& model) {
  if (check.Source != SRC_Measured) return {};
  for (const ColumnPtrT& column : model.TaskColumns)
    if (!column->CenterDesign.IsValid()) return Text(I_HYB_NO_DESIGN_POINT, model.GetDataJobName(), column->Name);
  return {};
}
}

ResultsController::ResultsController(const CheckT& check, AppModel& model)
    : m_model(model), m_command(check, model, m_canvas) {
  SetTitle(Text(check.ResultTitle));
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  const auto changed = [this](auto) {
    Recalculate();
    m_canvas.FitColumns(m_model.TaskColumns);
  };
  m_page = pages.AddPage(std::make_unique<ResultsPage>(check, model, true, changed), HostText(HOST_Results),
                         GUI::GetAppResourceUrl(HYB_APP_ID, L"TabIcons/SurveyProjection_$SCALEFACTOR$.png"));
  m_map = pages.SetMapCtrl(MakeChoiceMap(model, 0x8));
  m_map->AddView(GSV::GSV_Navigation);
  ABLEx::GsvTool tool(m_map);
  tool.AddContextMenuItem(ABL::CMD_CLEAR_SELECTED_OBJECT, HostText(HOST_ClearSelectedObject));
  tool.AddContextMenuItem(ABL::CMD_CLEAR_SELECTED_OBJECTS, HostText(HOST_ClearSelectedObjects));
  m_canvas.Attach(*m_map);
  m_canvas.DrawColumns(model.GetMeasuredColumns());
  m_canvas.ActivateColumns(model, model.GetColumns(check.Source));
  m_onTap.Attach(m_map->GetSelection()->GetSubject());
  m_page->SetColumns(model.TaskColumns);
  Recalculate();
  m_canvas.FitColumns(model.TaskColumns);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
}

// The list of a line is also where columns are measured, edited and deleted.
void ResultsController::OnReturned() {
  m_model.ReadJobs();
  m_canvas.DrawColumns(m_model.GetMeasuredColumns());
  m_canvas.ActivateColumns(m_model, m_model.GetColumns(m_command.GetCheck().Source));
  Recalculate();
  TabbedControllerC::OnReturned();
}

void ResultsController::Recalculate() {
  m_model.SetTaskColumns(m_page->GetColumns());
  m_model.SetResultsEmpty();
  m_command.Run();
  m_page->SetMessageText(FindMissingDesign(m_command.GetCheck(), m_model));
  m_page->RefreshControls();
  m_canvas.SelectColumns(m_model, m_model.TaskColumns);
}

// One column more than the check takes: another one gives way.
void ResultsController::OnTap(int, int kind) {
  constexpr int cleared = 15;
  const CheckT& check = m_command.GetCheck();
  ColumnsT chosen = m_model.TaskColumns;
  if (kind == cleared) {
    chosen.clear();
  } else if (kind == GSV::OT_Point) {
    const GSV::SelectionC& selection = *m_map->GetSelection();
    const GSV::ItemT tapped = selection.GetItem(GSV::OT_Point, selection.GetCount(GSV::OT_Point) - 1);
    const ColumnsT& offered = m_model.GetColumns(check.Source);
    const auto found = std::find_if(offered.begin(), offered.end(), [&](const ColumnPtrT& column) {
      return column->GetTechPoint().GetUniqueId() == tapped.GetUniqueId() &&
             m_model.GetJobOf(*column) == tapped.GetDatabase();
    });
    if (found != offered.end() && std::find(chosen.begin(), chosen.end(), *found) == chosen.end()) {
      if (chosen.size() == check.Columns.size())
        chosen.erase(check.SelectionMode == 1 ? chosen.begin() : std::prev(chosen.end()));
      chosen.push_back(*found);
    }
  } else {
    return;
  }
  m_page->SetColumns(chosen);
  Recalculate();
}

void ResultsController::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }
void ResultsController::OnSHF2Pressed() { m_map->OnSHF2Pressed(); }
void ResultsController::OnF3Pressed() {
  if (m_model.IsItemEmpty(m_command.GetCheck().Fields.front().Item)) return GUI::ShowInfo(HostText(HOST_ValueMissing));
  if (m_command.ConfirmStore() && m_command.Store()) GUI::ShowInfo(Text(I_HYB_RESULTS_STORED));
}
}
