#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "map/MapCtrl.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WZD {
// The targets on a map. A page; its model is a ResectionResultsModel with a resection.
class ResectionMapController : public GUI::ControllerC {
 public:
  // Prisms: around the station in force. Result: the computed station or stations with their known points.
  enum ModeT { MM_Prisms = 0, MM_Result = 1 };

  // namesStations: stations bear their ids, and targets that don't count stand there without lines. Else such targets
  // are grey, or left out among the prisms.
  explicit ResectionMapController(int mode, bool namesStations = false);

  bool CanRun(WhereToRunFlagT where) const override { return where & WTR_Tab; }

  bool SetModel(GUI::ModelC*) override;  // false: of another kind
  virtual void Refresh();                // draws anew; also at each show and after each computation
  void Select(const ResectionTarget*);   // marks it, also once it is drawn; null: none
  const ResectionTarget* GetSelected() const;

  OBS::SubjectC& GetTappedSubject() { return m_tappedSubject; }  // (0, 0): the user chose another target

 protected:
  GSV::GeospatialViewCtrlC* GetMap() const { return m_map; }

  ResectionResultsModel* GetResultsModel() const;

 private:
  struct DrawingS;
  void DrawResult(const DrawingS&);
  void DrawPrisms(const DrawingS&);
  void OnMapShown(int, int);
  void OnTapped(int, int);
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  const int m_mode;
  const bool m_namesStations;
  bool m_wasShown = false;
  const ResectionTarget* m_selected = nullptr;            // only compared: it may be gone
  std::map<int, std::weak_ptr<ResectionTarget>> m_items;  // of the map, by target
  OBS::SubjectC m_tappedSubject;
  OBS::ObserverC m_onShown{this, &ResectionMapController::OnMapShown},
      m_onTapped{this, &ResectionMapController::OnTapped};
  OBS::ObserverC m_onResults{[this](int, int) {
    if (m_wasShown) Refresh();
  }};
};
}
