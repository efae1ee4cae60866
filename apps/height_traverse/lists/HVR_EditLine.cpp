#include "lists/HVR_EditLine.h"

#include "HVR_Texts.h"
#include "app/Helpers.h"
#include "gui/Message.h"

namespace HVR {
namespace {
using LineC = GUI::ComboLineCtrlC;
constexpr int DLG_Edit = 1;
}

LineSummaryC::LineSummaryC(GUI::StandardDialogC& dialog)
    : m_date(AddOutput(dialog, LineC::IC_Date, HostText(HOST_Date))),
      m_time(AddOutput(dialog, LineC::IC_Time, HostText(HOST_Time))),
      m_status(AddOutput(dialog, LineC::IC_String, Text(P_HVR_STATUS))),
      m_totalDistance(AddOutput(dialog, LineC::IC_Distance, Text(P_HVR_TOTAL_DISTANCE))),
      m_distanceBalance(AddOutput(dialog, LineC::IC_Distance, Text(P_HVR_DISTANCE_BALANCE))) {
  QTN_ASSERT(dialog.Group(m_date, m_time) && dialog.Group(m_status, m_distanceBalance));
}

void LineSummaryC::Show(const LineRowDataC* row) {
  m_date->GetValueInputCtrl()->SetValue(row ? row->time : NAN);
  m_time->GetValueInputCtrl()->SetValue(row ? row->time : NAN);
  m_status->GetStringInputCtrl()->SetString(row ? GetStatusText(row->status) : StringC());
  m_totalDistance->GetValueInputCtrl()->SetValue(row ? row->totalDistance : NAN);
  m_distanceBalance->GetValueInputCtrl()->SetValue(row ? row->distanceBalance : NAN);
}

EditLineControllerC::EditLineControllerC(ModelC& model, LineListIteratorC& lines, bool isNew)
    : m_model(model),
      m_lines(lines),
      m_line(isNew || !lines.GetSelectedRow() ? ODM::DbApplicationRefC() : lines.GetSelectedRow()->line) {
  SetTextApplId(HVR_APP_ID);
}

LineC* EditLineControllerC::AddText(const StringC& caption, const StringC& text) {
  LineC* line = m_dialog->AddCtrl(std::make_unique<LineC>(LineC::IC_String));
  line->SetCaption(caption);
  line->SetEmptyAllowed(true);
  line->GetStringInputCtrl()->SetString(text);
  return line;
}

void EditLineControllerC::OnInitController() {
  SetTitle(Text(m_line.IsNull() ? T_HVR_NEW_LINE : T_HVR_EDIT_LINE));
  m_dialog = AddDialog(DLG_Edit, std::make_unique<GUI::StandardDialogC>());
  const LineRowDataC* row = m_line.IsNull() ? nullptr : m_lines.GetSelectedRow();
  m_id = AddText(Text(P_HVR_LINE_ID), row ? row->id : StringC());
  m_id->SetEmptyAllowed(false);
  m_id->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName);
  m_description = AddText(Text(P_HVR_DESCRIPTION), row ? row->description : StringC());
  m_operator = AddText(Text(P_HVR_OPERATOR), row ? row->operatorName : StringC());
  QTN_ASSERT(m_dialog->Group(m_id, m_operator));
  if (row) LineSummaryC(*m_dialog).Show(row);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  QTN_ASSERT(SetActiveDialog(DLG_Edit, false));
  ControllerC::OnInitController();
}

void EditLineControllerC::OnF1Pressed() {
  if (!m_dialog->ConfirmInput()) return;
  const StringC id = m_id->GetStringInputCtrl()->GetString();
  const StringC description = m_description->GetStringInputCtrl()->GetString();
  const StringC operatorName = m_operator->GetStringInputCtrl()->GetString();
  if (m_lines.HasLine(id, m_line)) {
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id);
    m_id->SetFocus();
    return;
  }
  ODM::DbApplicationRefC line = m_line;
  if (line.IsNull()) {
    line = m_model.CreateLine(id, description, operatorName);
    if (line.IsNull()) return;
  } else if (!ABL::WriteToJob(line->GetDatabase(), [&] {
               ACS::DbApplSettingsAccessorC(line, true).SetHeader(id, description, operatorName);
               return true;
             })) {
    return;
  }
  m_model.Propose();  // that may be the line with the new id
  m_lines.Refresh(true);
  QTN_ASSERT(m_lines.Select(line));
  Close(GUI::EC_KEY_CONT);
}
}
