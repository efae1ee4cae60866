#pragma once
#include "gui/TabbedController.h"
#include "results/WPX_Calculators.h"
#include "sets/WPX_SetList.h"

namespace WPX {
// What a set has done: its prisms with their means and movements, and the lengths between them. A "!" marks what
// exceeds its tolerance.
class SetResultsTabbedController : public GUI::TabbedControllerC {
 public:
  SetResultsTabbedController(const MonitoringSet&, const MeasurementsReader&);
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }

 private:
  void AddPositions(const MonitoringSet&, const MeasurementsReader&);
  void AddSegments(const MonitoringSet&, const MeasurementsReader&);
};

// The results of a set since then; local time, 0: of all cycles. Null: there are none, or the job could not be read.
// The user knows why.
std::unique_ptr<SetResultsTabbedController> CreateSetResults(const std::shared_ptr<MonitoringSet>&, double since = 0);

// Chooses the set whose results are shown.
class ResultsController : public GUI::ControllerC {
 public:
  ResultsController();
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;

 private:
  const Ptr<MonitoringModel> m_model{new MonitoringModel};
  SetListPage* m_list;
};
}
