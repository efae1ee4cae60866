#pragma once
#include "gui/TabbedController.h"
#include "model/WPX_AppModel.h"
#include "results/WPX_Details.h"

namespace WPX {
// What a set has done: its prisms with their means and movements, the lengths between them, and a map. A "!" marks what
// exceeds its tolerance. What is ticked can go into a report or into a job. Closes with EC_KEY_CONT when the user is
// done with the results.
class SetResultsTabbedController : public GUI::TabbedControllerC {
 public:
  SetResultsTabbedController(AppModel&, std::shared_ptr<ResultsModel>);
  // Points were corrected, renamed or deleted above it. What is ticked stays so.
  void OnJobEdited();
  void OnTabChange(int newPage, int oldPage) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;

 private:
  LongTablePage* AddTable(const std::vector<StringC>& titles, const std::vector<std::vector<int>>& views,
                          const StringC& caption, LongTablePage::RowsS);
  TablePage::RowT GetPositionCells(int) const;
  TablePage::RowT GetSegmentCells(int) const;
  bool IsTooLong(const SegmentResults&) const;
  void AddGeneral();
  void ShowCounts();
  void AddPositions();
  void AddSegments();
  void AddMap();
  bool IsMeasured(size_t length) const;
  bool IsOnLengths() const;
  void ShowKeys();
  void Draw();
  void OnTapped(int id, int kind);
  TickedS GetTicked() const;

  AppModel& m_model;
  const std::shared_ptr<ResultsModel> m_results;
  std::vector<GUI::ComboLineCtrlC*> m_counts;
  LongTablePage *m_positions = nullptr, *m_segments = nullptr;  // null: there are no lengths
  GUI::BaseDialogC* m_mapPage = nullptr;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  Canvas m_canvas;
  OBS::ObserverC m_onRow{[this](int event, int) { event == GUI::CE_RowConfirmed ? OnF3Pressed() : ShowKeys(); }};
  OBS::ObserverC m_onTapped{this, &SetResultsTabbedController::OnTapped};
};

// Null: there are no results. The user knows why, unless he cancelled.
std::unique_ptr<SetResultsTabbedController> CreateSetResults(AppModel&, std::shared_ptr<ResultsModel>);
}
