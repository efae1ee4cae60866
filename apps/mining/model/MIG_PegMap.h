#pragma once
#include "map/MapCtrl.h"
#include "model/MIG_Model.h"

namespace MIG {
// Draws the way from each peg to its backsight into a map that somebody else owns: grey, from the selected peg black.
// One peg changed: its own line, and those that lead to it.
class BacksightLinesC {
 public:
  BacksightLinesC(ModelC&, GSV::GeospatialViewCtrlC&, bool onlyPegs);  // onlyPegs: no other points of the job show

 private:
  void OnShown(int, int);
  void OnModel(int event, int id);
  void OnTapped(int, int);
  void DrawAll();
  void Draw(const PegPointC&);
  void Remove(uint32_t id);
  void ShowPegs();
  const Ptr<ModelC> m_model;
  GSV::GeospatialViewCtrlC& m_map;
  const bool m_onlyPegs;
  bool m_isDrawn = false;
  uint32_t m_selected = ODM::NULL_ID;
  std::unordered_map<uint32_t, int> m_lines;  // by the id of the peg's point
  OBS::ObserverC m_onShown{this, &BacksightLinesC::OnShown}, m_onModel{this, &BacksightLinesC::OnModel},
      m_onTapped{this, &BacksightLinesC::OnTapped};
};

class PegMapDialogC : public GSV::GeospatialViewDialogC {
 public:
  explicit PegMapDialogC(ModelC&);

 private:
  BacksightLinesC m_lines;
};
}
