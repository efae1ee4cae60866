#pragma once
#include "gui/Menu.h"
#include "survey/DZH_PointOffModel.h"

namespace DZH {
class OffsetSelectionMenuDlgC : public GUI::GraphMenuDialogC {  // F2 to F6 choose the most used entries
 public:
  explicit OffsetSelectionMenuDlgC(PointOffModelC*);
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;

 protected:
  void OnItemSelected(int id) override;

 private:
  Ptr<PointOffModelC> m_model;
};

class OffsetSelectionControllerC : public GUI::ControllerC {  // closes with 1 when the model has a new method
 public:
  explicit OffsetSelectionControllerC(PointOffModelC*);
  void OnControllerActivated() override;
};
}
