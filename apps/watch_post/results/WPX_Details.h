#pragma once
#include "gui/ComboLine.h"
#include "gui/TabbedController.h"
#include "map/WPX_Canvas.h"
#include "results/WPX_ResultsModel.h"
#include "sets/WPX_TablePage.h"

namespace WPX {
// What the user has ticked in the tables of a result: numbers of its prisms and lengths.
struct TickedS {
  std::vector<size_t> Positions, Segments;
};

// One prism or length of a result after the other: its means, each of its measurements, and these on a map.
class DetailsController : public GUI::TabbedControllerC {
 public:
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF2Pressed() override { Step(-1); }
  void OnF3Pressed() override { Step(1); }
  void OnF4Pressed() override { StepMeasure(-1); }
  void OnF5Pressed() override { StepMeasure(1); }

 protected:
  struct PagesS {
    std::vector<StringC> Means;  // captions
    std::vector<int> Order;      // of their lines
    std::vector<StringC> Columns;
    std::vector<std::vector<int>> Views;
  };
  DetailsController(std::shared_ptr<const ResultsModel>, std::vector<size_t> items, size_t current, const PagesS&);
  const ResultsModel& GetResults() const { return *m_results; }
  const std::vector<size_t>& GetItems() const { return m_items; }
  size_t GetCurrent() const { return m_items[m_place]; }
  GSV::GeospatialViewCtrlC& GetMap() { return *m_map; }
  LongTablePage& GetTable() { return *m_table; }  // of the measurements

  // ---- Hooks, for the current item

  virtual StringC GetName() const = 0;
  virtual std::vector<StringC> GetMeans() const = 0;
  virtual int GetMeasureCount() const = 0;
  virtual double GetTime(int measure) const = 0;
  virtual TablePage::RowT GetCells(int measure) const = 0;  // behind its time
  virtual StringC Draw(Canvas&, int measure) = 0;           // answers the line over the map; -1: there is none

 private:
  void Show();
  void Step(int by);
  void StepMeasure(int by);
  void ShowKeys();
  void DrawMeasure();
  const std::shared_ptr<const ResultsModel> m_results;
  const std::vector<size_t> m_items;
  size_t m_place;
  std::vector<GUI::ComboLineCtrlC*> m_means;
  LongTablePage* m_table;
  GSV::GeospatialViewCtrlC* m_map;
  Canvas m_canvas;
};

std::unique_ptr<DetailsController> CreatePointResults(std::shared_ptr<const ResultsModel>, const TickedS&,
                                                      size_t current);
std::unique_ptr<DetailsController> CreateSegmentResults(std::shared_ptr<const ResultsModel>, const TickedS&,
                                                        size_t current);

// A length, with a mark when it exceeds its tolerance. Tables have no units.
StringC ToMarkedLength(double metres, bool isExceeded = false, bool withUnit = false);
StringC ToSigma(double metres, int count, bool withUnit = false);  // one measurement has none
// How far a prism has moved, with marks.
struct MovementS {
  StringC East, North, Height, Along, Across;
  explicit MovementS(const PositionResults&, bool withUnit = false);
};
}
