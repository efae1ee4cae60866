#pragma once
#include "gui/ComboBox.h"
#include "gui/TableDialog.h"
#include "line/HVR_Model.h"
#include "lists/HVR_Table.h"

namespace HVR {
struct LineRowDataC : RowC {
  ODM::DbApplicationRefC line;
  StringC id, description, operatorName;
  ACS::DbApplSettingsAccessorC::StatusT status;
  double time, totalDistance, distanceBalance;
};

StringC GetStatusText(ACS::DbApplSettingsAccessorC::StatusT);

// The levelling lines of the measuring job by their ids. Ids that differ in case alone are the same id.
class LineListIteratorC : public GTK::RowDataListIteratorC {
 public:
  explicit LineListIteratorC(ModelC&);
  const LineRowDataC* GetSelectedRow() const;  // null: there is none
  bool Select(const ODM::DbApplicationRefC&);
  bool HasLine(const StringC& id, const ODM::DbApplicationRefC& except) const;

 protected:
  void Fill() override;
  StringC GetRowStr(const GTK::RowDataC&) const override;

 private:
  ModelC& m_model;
};

// The list, in which lines can also be made, renamed and looked into. Closes with 1 on the chosen one.
class LineManagementControllerC : public GUI::ControllerC {
 public:
  LineManagementControllerC(ModelC&, LineListIteratorC&);
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnUserEvent(int event, int id) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF5Pressed() override;

 private:
  void Refresh();
  void Edit(bool isNew);
  ModelC& m_model;
  LineListIteratorC& m_lines;
  TableC* m_table = nullptr;
};

// The choice of a line; its list is that screen.
class LineComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
 public:
  LineComboBoxC(ModelC&, LineListIteratorC&);
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  GUI::ListIteratorC* CreateListIterator() override { return &m_lines; }
  void OnListCreated() override {}
  GUI::BaseDialogC* ActivateSelection() override;

 private:
  ModelC& m_model;
  LineListIteratorC& m_lines;
  ODM::DbApplicationRefC m_before;  // chosen when the list opened
};
}
