#pragma once
#include "gui/Controller.h"
#include "gui/Declarative.h"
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
  void OnReturned() override;
  void OnF1Pressed() override;

 private:
  void ShowHistogram();
  const AppModel& m_model;
  HistogramCtrl* m_histogram;
};
}
