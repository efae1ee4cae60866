#pragma once
#include "asbuilt/PLS_Calculation.h"
#include "map/MapCtrl.h"
#include "model/PLS_Model.h"

namespace PLS {
// Draws design piles into a map that someone else owns: an arrow level in the pile's direction, and its axis in views
// with heights; the current pile black, the others grey. A pile tapped there becomes the model's current one.
class PilesGsvHelperC {
 public:
  enum ShowT { SHOW_CurrentPile = 0, SHOW_AllPiles = 1, SHOW_NoOtherPoints = 2 /* of the jobs */ };

  PilesGsvHelperC(ModelC&, GSV::GeospatialViewCtrlC&, unsigned show);
  ~PilesGsvHelperC();

  // ---- An as-built check

  void DrawSection(const PileC&, bool base);     // in place of the one drawn before; without a centre its points alone
  void DrawResults(const CheckC&, bool ofBase);  // the way to the design axis; the navigation view shows it too
  void ShowDifferences(const SectionResultsC&, double height);  // in the navigation view alone

 private:
  struct PileItemsS {
    int arrow = -1, axis = -1;
  };
  void Clear(std::vector<int>& items);
  void OnShown(int, int);
  void OnTapped(int id, int type);
  void OnModel(int event, int id);
  void DrawAll();
  void Draw(const DesignPileC&);
  void Remove(uint32_t id);
  void SetShownPoints();
  void ShowCurrent();

  Ptr<ModelC> m_model;
  GSV::GeospatialViewCtrlC& m_map;
  bool m_allPiles, m_noOtherPoints, m_isDrawn = false, m_showsAxes = false;
  uint32_t m_current = ODM::NULL_ID;
  std::vector<int> m_top, m_base, m_results;
  std::unordered_map<uint32_t, PileItemsS> m_items;  // by the id of the pile's point
  OBS::ObserverC m_onShown{this, &PilesGsvHelperC::OnShown}, m_onTapped{this, &PilesGsvHelperC::OnTapped},
      m_onModel{this, &PilesGsvHelperC::OnModel};
};

// A map of the design job with its piles alone; with the view of the instrument's camera if wanted, and if it has one.
void SetUpPilesMap(GSV::GeospatialViewCtrlC&, const ModelC&, bool camera = false);

class PilesMapDialogC : public GSV::GeospatialViewDialogC {
 public:
  explicit PilesMapDialogC(ModelC&);

 private:
  PilesGsvHelperC m_piles;
};
}
