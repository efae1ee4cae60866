#pragma once
#include "map/MapCtrl.h"
#include "model/HYB_AppModel.h"

namespace HYB {
// Draws columns and the results of a check into a map that someone else owns.
class GsvCanvas {
 public:
  void Attach(GSV::GeospatialViewCtrlC&);
  GSV::GeospatialViewCtrlC* GetMap() const { return m_map; }

  // ---- Columns: outline and axes of each that has four corners. A tap on the outline selects the centre

  void DrawColumns(const ColumnsT&);  // in place of the former ones
  void FitColumns(const ColumnsT&);   // all that have a place

  // ---- Results, until ClearResults

  void ClearResults();
  void DrawResultColumn(const Column&, const char* colour);  // the outline of a column that is drawn
  void DrawResultShape(const Column&);                       // outline and axes of one that is not
  void DrawResultCenter(const Column&, const StringC& label);
  void DrawResultDiff(const Point& from, const Point& to, bool inTolerance);        // an arrow
  void DrawResultDistance(const Point& from, const Point& to, const char* colour);  // a dimension line
  void DrawResultLine(const Line&, const char* colour, const StringC& label = {});
  void DrawResultGeometry(const GMP::GeometryC&, const StringC& label = {});

  // ---- What can be tapped

  void ActivateColumns(const AppModel&, const ColumnsT&);
  void ActivateLines(const AppModel&);  // and areas, of the design
  // The map shows these as selected, and nothing else.
  void SelectColumns(const AppModel&, const ColumnsT&);

  // ---- The navigation view: the way from what was measured to where it should be

  struct DifferencesS {
    double easting = GMP::NaN(), northing = GMP::NaN(), height = GMP::NaN(), measuredHeight = GMP::NaN();
  };
  void ShowNavigation(const DifferencesS&, double planTolerance, double heightTolerance);  // NaN: not checked
  void ResetNavigation() { ShowNavigation({}, GMP::NaN(), GMP::NaN()); }

 private:
  struct DrawnS {
    ColumnPtrT column;
    int outline;
  };
  int AddOutline(const Column&, unsigned flags);
  void AddAxes(const Column&, std::vector<int>&);
  void Remove(std::vector<int>&);
  void OnTap(int id, int kind);
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  GSV::AppDataManagerI* m_data = nullptr;
  std::vector<DrawnS> m_columns;
  std::vector<int> m_items, m_results, m_fitted;  // of the columns, of the results, around what is to be seen
  std::vector<int> m_coloured;                    // outlines that show a verdict
  OBS::ObserverC m_onTap{this, &GsvCanvas::OnTap};
};

constexpr const char *COLOUR_In = "green", *COLOUR_Out = "red", *COLOUR_Construction = "#A0A0A0",
                     *COLOUR_Reference = "#f7931e";

// Points of the design that the settings exclude from the columns.
void HideOtherPoints(GSV::GeospatialViewCtrlC&, const AppModel&);
// The design beside what is measured.
void ShowJobs(GSV::GeospatialViewCtrlC&, const AppModel&);
// The map of a survey screen, with both jobs.
std::unique_ptr<GSV::GeospatialViewCtrlC> MakeSurveyMap(const AppModel&, const GSV::ObjectTypeSetC& selectable);
// A map on which columns are chosen. menu: groups of its standard menu.
std::unique_ptr<GSV::GeospatialViewCtrlC> MakeChoiceMap(const AppModel&, uint32_t menu);
}
