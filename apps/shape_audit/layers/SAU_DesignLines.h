#pragma once
#include "gui/ComboLine.h"
#include "layers/SAU_CausewayLayer.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// The lines of a page that choose a layer: kind of design, layer, and its centre line. What was chosen last stands
// there again, else the layer that was used last in its job.
class DesignLinesC {
 public:
  using LineC = GUI::ComboLineCtrlC;
  using AddT = std::function<LineC*(std::unique_ptr<LineC>)>;
  // kind: the only one; RS_Undefined: those whose jobs are in use.
  DesignLinesC(AppModel&, int kind, const AddT& add, std::function<void()> layerChanged = {});
  int GetKind() const;
  CW::CWLayerData GetLayer() const;  // id 0: there is none
  void StoreChoice();                // MI_DesignType, MI_DesignLayerName

 private:
  void ShowLayers(StringC wanted = {});  // "": the one that was chosen last
  void ShowCentreLine();
  AppModel& m_model;
  const std::function<void()> m_layerChanged;
  std::vector<CW::CWLayerData> m_layers;
  LineC *m_kind, *m_layer, *m_centreLine;
  OBS::ObserverC m_kindChosen{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowLayers();
  }};
  OBS::ObserverC m_layerChosen{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowCentreLine();
  }};
  OBS::ObserverC m_jobs{[this](int mode, int isClosing) {
    if (!isClosing && mode == GetDesignJobMode(GetKind())) ShowLayers(GetLayer().Name);
  }};
};
}
