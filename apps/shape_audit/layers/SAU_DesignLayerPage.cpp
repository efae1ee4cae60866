#include "layers/SAU_DesignLayerPage.h"

#include "SAU_Texts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/StandardDialog.h"

namespace SAU {
namespace {
using LineC = GUI::ComboLineCtrlC;
using ConfigT = CW::RoadBusinessConfig;
constexpr unsigned ARCHIVE_Layer = 106, VERSION = 4;

GUIEx::GModelPersistence GetChoice() {
  GUIEx::GModelPersistence items(SAU_APP_ID, ARCHIVE_Layer, GUIEx::GModelPersistence::InConfigurationSet);
  for (const int item : {MI_DesignLayerName, MI_DesignProjectionType, MI_DesignChainageStart, MI_DesignChainageEnd})
    items.AddItem(item);
  return items;
}
}

DesignLayerController::DesignLayerController(AppModel& model, ReferenceSourceT kind) : m_model(model), m_kind(kind) {
  SetTitle(Text(T_SAU_REF_DESIGN_DATA));
  GetChoice().Load(&model, VERSION);
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_lines = std::make_unique<DesignLinesC>(
      model, kind, [&page](std::unique_ptr<LineC> line) { return page->AddCtrl(std::move(line)); });
  m_projection = page->AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
  m_projection->SetCaption(Text(P_SAU_REF_DESIGN_LAYER_PRJ));
  GUI::ComboBoxCtrlC& projections = *m_projection->GetComboBoxInputCtrl();
  projections.AddItem(Text(V_SAU_REF_DESIGN_LAYER_PRJ_NORMAL), ConfigT::PT_Perpendicular);
  projections.AddItem(Text(V_SAU_REF_DESIGN_LAYER_PRJ_VERTICAL), ConfigT::PT_Vertical);
  int projection = 0;
  model.GetItemVal(MI_DesignProjectionType, projection);
  projections.SetSelectedId(projection == ConfigT::PT_Perpendicular ? projection : int(ConfigT::PT_Vertical));
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

std::shared_ptr<CausewayLayer> DesignLayerController::Create() const {
  const GUI::BusyC busy;
  const auto projection = ConfigT::ProjectionTypeT(m_projection->GetComboBoxInputCtrl()->GetSelectedId());
  const auto layer = RoadLayer::Create(m_lines->GetLayer().UniqueId, projection);
  if (layer) layer->Apply(*m_model.GetConfigModel());
  return layer;
}

void DesignLayerController::OnF1Pressed() {
  constexpr int MSG_NoLayer = 8026;
  const auto layer = Create();
  if (!layer) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoLayer, Text(M_SAU_LAYER_NOT_LOADED));
    return;
  }
  m_lines->StoreChoice();
  m_model.SetItemVal(MI_DesignProjectionType, unsigned(m_projection->GetComboBoxInputCtrl()->GetSelectedId()));
  GetChoice().Store(&m_model, VERSION);
  m_model.SetReference(layer, layer->GetName(), m_kind);
  m_model.SetItemVal(MI_ReferenceRoadLayerId, layer->GetLayerId());
  Close(GUI::EC_KEY_CONT);
}
}
