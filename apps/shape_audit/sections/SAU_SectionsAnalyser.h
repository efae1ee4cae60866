#pragma once
#include "colours/SAU_ColorScaleCtrl.h"
#include "gui/TabbedController.h"
#include "map/SAU_Canvas.h"
#include "model/SAU_AppModel.h"
#include "sections/SAU_Section.h"

namespace SAU {
// Shows the sections one after the other: in the map where they lie, in the section view what the plane cuts. Tapped
// points show their deviation.
class SectionsAnalyserController : public GUI::TabbedControllerC {
 public:
  SectionsAnalyserController(AppModel&, SectionsModel&);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;  // the section before
  void OnF3Pressed() override;  // the next one
  void OnF4Pressed() override;  // the list
  void OnF5Pressed() override;
  void OnSHF1Pressed() override;
  void OnSHF2Pressed() override;
  void OnSHF6Pressed() override;

 private:
  enum ControllerT { CTL_List = 1, CTL_Config, CTL_Report };
  struct PlaceS {
    size_t section, point;
  };
  void SetUpMap();
  void TakeSettings();
  void Renew();  // sections that are old
  void DrawAll();
  void ShowSection(size_t);  // and the same point of it, if one is chosen
  void DrawOutline(const Section&);
  void ShowPoint();
  void OnTapped(int item, int kind);
  AppModel& m_model;
  SectionsModel& m_sections;
  GSV::GeospatialViewCtrlC* m_map;
  Canvas m_canvas;
  ColorScalePage* m_colours;
  size_t m_current = 0;
  std::optional<size_t> m_point;
  std::vector<PlaceS> m_places;      // of the points in the map
  std::shared_ptr<Surface> m_drawn;  // what the sections there are made of
  OBS::ObserverC m_taps{this, &SectionsAnalyserController::OnTapped};
};
}
