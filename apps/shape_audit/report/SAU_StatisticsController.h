#pragma once
#include "gui/Controller.h"
#include "gui/Declarative.h"
#include "gui/StandardDialog.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// How many deviations lie in each colour of the scale, and a finer line across.
class HistogramCtrl : public GUI::DeclarativeCtrlC {
 public:
  HistogramCtrl();
  void Show(const ColorScale&, const Histogram& bars, const Histogram& line);
};

class StatisticsController : public GUI::GControllerC {
 public:
  explicit StatisticsController(AppModel&);
  void OnShown() override;
  void OnF1Pressed() override;

 private:
  const AppModel& m_model;
  GUI::StandardDialogC* m_page;
  HistogramCtrl* m_histogram;
};
}
