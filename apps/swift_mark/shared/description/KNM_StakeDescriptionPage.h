#pragma once
#include "config/KNM_ConfigModel.h"
#include "gui/StandardDialog.h"

namespace KNM {
// What a point and a place on a line get as description, from the list of the settings.
KNM_API StringC GetDescriptionSample(const StakeElementsT&, bool forLine);

// Settings page: a row a value, in their order, each with the text before it.
class KNM_API StakeDescriptionPageC : public GUI::StandardDialogC {
 public:
  explicit StakeDescriptionPageC(ConfigModelC&);
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;
  void OnChildFocusGot(int id) override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnSHF5Pressed() override;

 private:
  void Take();  // what the rows say
  void Show();
  void Move(int by);
  ConfigModelC& m_config;
  StakeElementsT m_elements;  // in the order of the rows
  struct RowS {
    GUI::CheckBoxCtrlC* check;
    GUI::ComboLineCtrlC* prefix;
  };
  std::vector<RowS> m_rows;
  size_t m_row = 0;
};
}
