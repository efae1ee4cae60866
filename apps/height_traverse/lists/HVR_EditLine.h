#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "lists/HVR_LineList.h"

namespace HVR {
// Makes a line, or changes what the selected one is called. Closes with 1 when it is stored; the line is selected then.
class EditLineControllerC : public GUI::ControllerC {
 public:
  EditLineControllerC(ModelC&, LineListIteratorC&, bool isNew);
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  GUI::ComboLineCtrlC* AddText(const StringC& caption, const StringC& text);
  ModelC& m_model;
  LineListIteratorC& m_lines;
  const ODM::DbApplicationRefC m_line;  // null: a new one
  GUI::StandardDialogC* m_dialog = nullptr;
  GUI::ComboLineCtrlC *m_id = nullptr, *m_description = nullptr, *m_operator = nullptr;
};

// The lines that tell of a levelling line what cannot be changed.
class LineSummaryC {
 public:
  explicit LineSummaryC(GUI::StandardDialogC&);
  void Show(const LineRowDataC*);  // null: empty lines

 private:
  GUI::ComboLineCtrlC *m_date, *m_time, *m_status, *m_totalDistance, *m_distanceBalance;
};
}
