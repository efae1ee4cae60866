#pragma once
#include "gui/Controller.h"
#include "results/ATH_AppModel.h"

namespace ATH {
// The marks of the event as the results log has them; F5 shows the ranking.
class LogViewerTableController : public GUI::ControllerC {
 public:
  explicit LogViewerTableController(AppModelC&);
  void OnShown() override;
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF5Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  Ptr<AppModelC> m_model;
  std::vector<AppModelC::MarkData> m_marks;
  class LogViewerTableDialog* m_table;
};
}
