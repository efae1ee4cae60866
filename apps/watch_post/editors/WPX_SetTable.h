#pragma once
#include "gui/Controller.h"
#include "sets/WPX_SetList.h"

namespace WPX {
// Chooses a set to watch; makes, changes and deletes sets. Closes with EC_KEY_CONT when the model holds the chosen one.
class MonitoringSetTableCtl : public GUI::ControllerC {
 public:
  explicit MonitoringSetTableCtl(MonitoringModel*);
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;

 private:
  bool LoadSelected();
  void OpenEditor();
  void ShowKeys();
  const Ptr<MonitoringModel> m_model;
  SetListPage* m_list;
  bool m_isNew = false;  // the set in the editor
};
}
