#include "layers/SAU_DesignLines.h"

#include "SAU_Texts.h"
#include "app/AppSystemInfo.h"
#include "design/Dtm.h"
#include "gui/Progress.h"

namespace SAU {
namespace {
void LetChoose(GUI::ComboLineCtrlC& line) {
  const bool isChoice = line.GetComboBoxInputCtrl()->GetItemCount() > 1;
  line.SetCtrlState(isChoice ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
}
}

DesignLinesC::DesignLinesC(AppModel& model, int kind, const AddT& add, std::function<void()> layerChanged)
    : m_model(model), m_layerChanged(std::move(layerChanged)) {
  const auto addLine = [&](TextTokenT caption) {
    LineC* const line = add(std::make_unique<LineC>(LineC::IC_ComboBox));
    line->SetCaption(Text(caption));
    return line;
  };
  m_kind = addLine(P_SAU_REF_DESIGN_TYPE);
  m_layer = addLine(P_SAU_REF_DESIGN_LAYER);
  m_centreLine = addLine(P_SAU_REF_DESIGN_LAYER_CL);
  m_centreLine->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  int last = 0;
  model.GetItemVal(MI_DesignType, last);
  GUI::ComboBoxCtrlC& kinds = *m_kind->GetComboBoxInputCtrl();
  for (const auto& [offered, text] :
       {std::pair(RS_RoadLayer, V_SAU_REF_DESIGN_ROAD), {RS_TunnelLayer, V_SAU_REF_DESIGN_TUNNEL}}) {
    if (kind == RS_Undefined ? IsDesignOffered(offered) : kind == offered) kinds.AddItem(Text(text), offered);
  }
  if (kinds.GetItemCount() > 1) kinds.SetSelectedId(last == RS_RoadLayer ? last : int(RS_TunnelLayer));
  LetChoose(*m_kind);
  m_kindChosen.Attach(m_kind->GetSubject());
  m_layerChosen.Attach(m_layer->GetSubject());
  m_jobs.Attach(ABL::AppSystemInfoC::Instance()->GetSubject());
  ShowLayers();
}

int DesignLinesC::GetKind() const { return m_kind->GetComboBoxInputCtrl()->GetSelectedId(); }
CW::CWLayerData DesignLinesC::GetLayer() const {
  const int chosen = m_layer->GetComboBoxInputCtrl()->GetSelectedId();
  return chosen >= 0 && size_t(chosen) < m_layers.size() ? m_layers[size_t(chosen)] : CW::CWLayerData();
}

void DesignLinesC::ShowLayers(StringC wanted) {
  const GUI::BusyC busy;
  const auto business = CreateLayerBusiness(GetKind());
  m_layers = business ? business->LoadLayers() : std::vector<CW::CWLayerData>();
  if (wanted.IsEmpty()) m_model.GetItemVal(MI_DesignLayerName, wanted);
  const auto isWanted = [&](const CW::CWLayerData& layer) { return layer.Name == wanted; };
  if (std::none_of(m_layers.begin(), m_layers.end(), isWanted))
    RCL::SelectedLayerAccessorC(GetDesignJob(GetKind())).LoadSelectedLayerName(wanted);
  GUI::ComboBoxCtrlC& box = *m_layer->GetComboBoxInputCtrl();
  box.RemoveAllItems();
  int selected = 0;
  for (int i = 0; size_t(i) < m_layers.size(); ++i) {
    box.AddItem(m_layers[size_t(i)].Name, i);
    if (isWanted(m_layers[size_t(i)])) selected = i;
  }
  box.SetSelectedId(selected);
  LetChoose(*m_layer);
  ShowCentreLine();
}

void DesignLinesC::ShowCentreLine() {
  GUI::ComboBoxCtrlC& box = *m_centreLine->GetComboBoxInputCtrl();
  box.RemoveAllItems();
  box.AddItem(GetLayer().CentrelineName, 0);
  box.SetSelectedId(0);
  if (m_layerChanged) m_layerChanged();
}

void DesignLinesC::StoreChoice() {
  m_model.SetItemVal(MI_DesignType, unsigned(GetKind()));
  m_model.SetItemVal(MI_DesignLayerName, GetLayer().Name);
}
}
