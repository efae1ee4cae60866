#include "layers/SAU_DesignLayerPage.h"

#include "SAU_Texts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "gui/Progress.h"
#include "gui/StandardDialog.h"
#include "layers/SAU_TunnelLayer.h"
#include "layers/SAU_TunnelPoints.h"
#include "model/SAU_Messages.h"

namespace SAU {
namespace {
using ConfigT = CW::RoadBusinessConfig;
constexpr unsigned ARCHIVE_Layer = 106, VERSION = 4;
constexpr double SAME = 0.001;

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
      model, kind, [&page](std::unique_ptr<LineC> line) { return page->AddCtrl(std::move(line)); },
      [this] { ShowChainages(); });
  if (kind == RS_RoadLayer) {
    AddProjection(*page);
  } else {
    m_start = AddChainage(*page, P_SAU_START_CH);
    m_end = AddChainage(*page, P_SAU_END_CH);
    page->Group(m_start, m_end);
  }
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  if (kind == RS_TunnelLayer && model.GetConfigModel()->IsDebug())
    SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);
  ShowChainages();
}

void DesignLayerController::AddProjection(GUI::StandardDialogC& page) {
  m_projection = page.AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
  m_projection->SetCaption(Text(P_SAU_REF_DESIGN_LAYER_PRJ));
  GUI::ComboBoxCtrlC& box = *m_projection->GetComboBoxInputCtrl();
  box.AddItem(Text(V_SAU_REF_DESIGN_LAYER_PRJ_NORMAL), ConfigT::PT_Perpendicular);
  box.AddItem(Text(V_SAU_REF_DESIGN_LAYER_PRJ_VERTICAL), ConfigT::PT_Vertical);
  int last = 0;
  m_model.GetItemVal(MI_DesignProjectionType, last);
  box.SetSelectedId(last == ConfigT::PT_Perpendicular ? last : int(ConfigT::PT_Vertical));
}

// --- chainages of a tunnel

GUI::ComboLineCtrlC* DesignLayerController::AddChainage(GUI::StandardDialogC& page, unsigned caption) {
  LineC* const line = page.AddCtrl(std::make_unique<LineC>(LineC::IC_Chainage));
  line->SetCaption({SAU_APP_ID, caption});
  m_chainageTyped.Attach(line->GetSubject());
  return line;
}

// What was chosen last stays where it lies on this layer.
void DesignLayerController::ShowChainages() {
  if (!m_end) return;
  const CW::CWLayerData layer = m_lines->GetLayer();
  double start = GMP::NaN(), end = GMP::NaN();
  m_model.GetItemVal(MI_DesignChainageStart, start);
  m_model.GetItemVal(MI_DesignChainageEnd, end);
  if (!(start > layer.ChainageMin && start < layer.ChainageMax)) start = layer.ChainageMin;
  if (!(end > layer.ChainageMin && end < layer.ChainageMax)) end = layer.ChainageMax;
  for (const auto& [line, value] : {std::pair(m_start, start), {m_end, end}}) {
    line->GetChainageInputCtrl()->SetRangeStd(layer.ChainageMin, layer.ChainageMax);
    line->GetChainageInputCtrl()->SetValueStd(value);
  }
  UpdateResetKey();
}

void DesignLayerController::UpdateResetKey() {
  if (!m_end) return;
  const CW::CWLayerData layer = m_lines->GetLayer();
  const bool isWhole = std::abs(m_start->GetChainageInputCtrl()->GetValueStd() - layer.ChainageMin) < SAME &&
                       std::abs(m_end->GetChainageInputCtrl()->GetValueStd() - layer.ChainageMax) < SAME;
  if (isWhole)
    RemoveFunctionKey(GUI::FK5);
  else
    SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
  RefreshFunctionKeys();
}

// An end of the layer itself is no choice: a longer design is taken whole.
void DesignLayerController::KeepChainages() {
  const CW::CWLayerData layer = m_lines->GetLayer();
  const auto keep = [this](int item, LineC& line, double own) {
    const double value = line.GetChainageInputCtrl()->GetValueStd();
    QTN_ASSERT(std::abs(value - own) < SAME ? m_model.SetItemEmpty(item) : m_model.SetItemVal(item, value));
  };
  keep(MI_DesignChainageStart, *m_start, layer.ChainageMin);
  keep(MI_DesignChainageEnd, *m_end, layer.ChainageMax);
}

void DesignLayerController::OnF5Pressed() {
  m_start->GetChainageInputCtrl()->SetValueStd(m_lines->GetLayer().ChainageMin);
  m_end->GetChainageInputCtrl()->SetValueStd(m_lines->GetLayer().ChainageMax);
  UpdateResetKey();
}

// --- the reference

std::shared_ptr<CausewayLayer> DesignLayerController::Create() const {
  const GUI::BusyC busy;
  const uint32_t id = m_lines->GetLayer().UniqueId;
  std::shared_ptr<CausewayLayer> layer;
  if (m_projection)
    layer = RoadLayer::Create(id, ConfigT::ProjectionTypeT(m_projection->GetComboBoxInputCtrl()->GetSelectedId()));
  else
    layer = TunnelLayer::Create(id, m_start->GetChainageInputCtrl()->GetValueStd(),
                                m_end->GetChainageInputCtrl()->GetValueStd());
  if (layer) layer->Apply(*m_model.GetConfigModel());
  return layer;
}

void DesignLayerController::OnF1Pressed() {
  constexpr int MSG_NoLayer = 8026;
  if (!dynamic_cast<GUI::StandardDialogC*>(GetDialog(1))->ConfirmInput()) return;
  const auto layer = Create();
  if (!layer) {
    Warn(MSG_NoLayer, Text(M_SAU_LAYER_NOT_LOADED));
    return;
  }
  m_lines->StoreChoice();
  if (m_projection)
    m_model.SetItemVal(MI_DesignProjectionType, unsigned(m_projection->GetComboBoxInputCtrl()->GetSelectedId()));
  else
    KeepChainages();
  GetChoice().Store(&m_model, VERSION);
  m_model.SetReference(layer, layer->GetName(), m_kind);
  m_model.SetItemVal(MI_ReferenceRoadLayerId, layer->GetLayerId());
  Close(GUI::EC_KEY_CONT);
}

void DesignLayerController::OnSHF6Pressed() {
  const auto tunnel = std::dynamic_pointer_cast<TunnelLayer>(Create());
  if (!tunnel) return;
  RemoveController(CTL_Tools);
  QTN_ASSERT(Run(CTL_Tools, [&] { return std::make_unique<DesignToolsController>(tunnel); }));
}
}
