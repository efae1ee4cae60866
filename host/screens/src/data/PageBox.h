#pragma once
#include "gui/ComboBox.h"
#include "gui/Controller.h"
#include "job/Points.h"

namespace ABL {
// A choice whose list is a screen of its own: the screen closes with 1 and the box takes over what was chosen there.
class PageBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
 public:
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  GUI::BaseDialogC* ActivateSelection() override;
  virtual std::unique_ptr<GUI::ControllerC> CreatePage() = 0;  // null: nothing to choose from
  virtual void TakeFrom(GUI::ControllerC& page) = 0;
};

// The box of a point line. A typed id that no point has stays in it.
class PointBoxC : public PageBoxC {
 public:
  virtual ODM::DbTechnicalPointRefC GetPointRef() const = 0;
  virtual ODM::DbDatabaseC* GetJob() const = 0;
  virtual bool SelectPoint(const ODM::DbTechnicalPointRefC&) = 0;  // false: it is not in the list
  bool ShowPoint(const StringC& pointId);                          // false: no such point, the id shows all the same

 protected:
  bool OnAction(const GUI::ActionT&) override;
  bool OnCtrlKey(GUI::Key) override;
};
}
