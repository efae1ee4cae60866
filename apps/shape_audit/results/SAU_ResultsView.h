#pragma once
#include "colours/SAU_ColorScaleCtrl.h"
#include "gui/TabbedController.h"
#include "map/SAU_Canvas.h"
#include "model/SAU_AppModel.h"

namespace SAU {
DrawOptions GetDrawOptions(const AppModel&);  // of results and sections, as the settings want them

// What the screens for comparing and measuring have in common: the map with the points in the colours of their
// deviations, and the chosen point with its values on a page. It lives as long as the screen.
class ResultsViewC {
 public:
  ResultsViewC(GUI::TabbedControllerC& screen, AppModel&);
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap();  // once
  void AddPages(ABL::SurveyModelC* = nullptr);
  bool HasComparedPoints() const;  // more than one: they show where on the reference they lie

  void Refresh();          // statistics, colours, drawing, the chosen point: the data or the settings have changed
  void RefreshOnReturn();  // likewise; who was choosing a triangle goes on
  void RefreshSurvey();    // a measured point has been added
  // Shows the deviation of this place, or of this point of a job; none: the choice is cleared
  void Choose(const Point&, const ODM::KeptPointC& = {});
  void ShowAim(const std::optional<Point>&);  // where the instrument measures; a tapped building object stays selected
  void ClearChoice();
  void DrawSection(const ReferenceI& section, const Point& origin, const Point& normal);  // until the next choice

  struct ChosenS {
    Point place;
    ODM::KeptPointC source;
    ProjectionData data;
    bool isAim = false;
  };
  const std::optional<ChosenS>& GetChosen() const { return m_chosen; }
  bool IsPointTapped() const;  // it came from the map, or a triangle is being chosen there: a live position must wait
  void StorePoint();           // the chosen one, in the job

  // ---- One triangle of a mesh instead of the whole

  void ChooseTriangle();  // shows all of them, to tap one; Refresh ends it, as clearing the selection does
  bool IsChoosingTriangle() const { return m_triangles > 0; }
  int GetTappedTriangle() const { return m_triangle; }  // -1: none

  Canvas& GetCanvas() { return *m_canvas; }
  AppModel& GetAppModel() { return m_model; }

 private:
  void OnTapped(int id, int kind);
  void TapJobPoint();
  void TapCloudPoint(int item);
  void Tap(const Point&, const ODM::KeptPointC&);
  void ShowObject(uint32_t id), ShowObjectName();
  // False: there is none, just the place along the centre line.
  bool ShowDeviation(const Point&, const ODM::KeptPointC&);
  void ClearDeviation();
  void DrawPoints(AppModel::CloudT), ShowColours(), ShowJobObjects();
  GUI::TabbedControllerC& m_screen;
  AppModel& m_model;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  std::shared_ptr<ReferenceI> m_reference;  // in the map
  std::unique_ptr<Canvas> m_canvas;
  class ReferenceSurveyPage* m_values = nullptr;
  ColorScalePage* m_colours = nullptr;
  struct DrawnS {
    int item = -1;
    std::vector<uint32_t> points;  // of the cloud, as the item has them
  };
  std::array<DrawnS, 2> m_drawn;     // each cloud
  std::map<int, uint32_t> m_arrows;  // items of points that were measured here
  std::optional<ChosenS> m_chosen;
  uint32_t m_object = 0;                  // the building object that was tapped between the points
  Ptr<ODM::DbDatabaseC> m_objectJob;      // the data job that has it
  int m_triangles = -1, m_triangle = -1;  // the item with all triangles; the one that was tapped
  OBS::ObserverC m_taps{this, &ResultsViewC::OnTapped};
};
}
