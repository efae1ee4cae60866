#include "causeway/data/CW_ViewEditData.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_PanelInfo.h"
#include "causeway/data/CW_EditData.h"
#include "causeway/data/CW_ViewData.h"
#include "causeway/data/CW_ViewDataPages.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_TaskData.h"
#include "gui/Progress.h"

namespace CW {
using LineT = GUI::ComboLineCtrlC;

// ---- Job and layers

ViewEditDataModelC::ViewEditDataModelC(const StringC& jobName, ODM::DbJobC::SubKindT subKind,
                                       ABL::AppSystemInfoC::eDevicesT device) {
  SetJobName(jobName), SetSubKind(subKind), SetDevice(device);
  ReloadLayers();
}
ViewEditDataModelC::~ViewEditDataModelC() = default;
ODM::DbDatabaseC* ViewEditDataModelC::GetDatabase() const { return m_job.GetDatabase(); }

bool ViewEditDataModelC::OpenJob() {
  if (m_job.IsOpen()) return true;
  ABL::DatabaseListIteratorC jobs(GetDevice());
  return jobs.Search(GetJobName(), false) && m_job.Open(*jobs.GetDbInfo(), jobs.GetDevice());
}
ViewEditDataModelC::ReferenceT ViewEditDataModelC::GetReference() const {
  const auto line = m_view->GetChainageStringline();
  RCL::ChainageInfoC info;
  return line && line->GetChainageInfo(info) ? ReferenceT(line->GetUniqueId(), info.GetStart().GetDbl()) : ReferenceT();
}
void ViewEditDataModelC::ReloadLayers() {
  if ((m_watch && !m_watch->hasChanged) || !OpenJob()) return;
  const GUI::BusyC busy;
  const ReferenceT former = GetReference();
  m_watch = std::make_unique<JobWatchC>(GetDatabase());
  m_view->SetLayerCollection(ReadLayers());
  if (GetReference() != former) m_view->GoToStart();
}
ListT<RCL::LayerC> ViewEditDataModelC::ReadLayers() {
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  ListT<RCL::LayerC> layers;
  if (!QTN_ASSERT(config && config->GetLoader())) return layers;
  ABL::TransactionManagerC reading(GetDatabase());
  try {
    reading.Begin(false);
    RCL::IndexPointListBuilderC().CreateIndexPointList(GetDatabase());
    config->GetLoader()->LoadLayers(GetDatabase(), layers);
  } catch (const ODM::DbErrorC& error) {
    layers.Clear(), m_watch.reset();
    reading.HandleError(error);
  }
  return layers;
}

// ---- The page

namespace {
class ViewEditDataDialogC : public GUI::StandardDialogC {
 public:
  explicit ViewEditDataDialogC(ViewEditDataModelC& model) : m_model(model), m_view(model.GetView()) {
    PanelInfoViewEditC* panels = GetPanels();
    SetTitle(Text(T_CW_VED_VIEW_EDIT_DATA_TOK));
    SetContext(487);
    m_jobName = GUI::AddOutput(*this, LineT::IC_String, Text(P_CW_VED_JOB_NAME_TOK));
    m_layer = AddCtrl(std::make_unique<LineT>(LineT::IC_ComboBox));
    m_layer->SetCaption(Text(P_CW_VED_LAYER_TOK));
    m_lineCount =
        GUI::AddOutput(*this, LineT::IC_Int, panels ? panels->GetNumStringlineStr() : Text(P_CW_VED_NUM_STRLINES_TOK));
    m_centreline = GUI::AddOutput(*this, LineT::IC_String, Text(P_CW_VED_CENTRE_LINE_TOK));
    m_chainage = AddCtrl(std::make_unique<ViewChainageLineC>(m_view));
    m_increment = AddCtrl(std::make_unique<LineT>(LineT::IC_Distance));
    m_increment->SetCaption(Text(P_CW_VED_CH_INCREMENT_TOK));
    m_increment->GetValueInputCtrl()->SetRangeStd(0.001, 10000);
    m_increment->GetValueInputCtrl()->SetEmptyAllowed(false);
    QTN_ASSERT(Group(m_jobName, m_jobName) && Group(m_layer, m_centreline) && Group(m_chainage, m_increment));
    m_viewObserver.Attach(m_view.GetSubject());
    m_layerObserver.Attach(m_layer->GetSubject());
    m_incrementObserver.Attach(m_increment->GetSubject());
  }

  void RefreshControls() override {
    m_jobName->GetStringInputCtrl()->SetString(m_model.GetJobName());
    GUI::ComboBoxCtrlC* layers = m_layer->GetComboBoxInputCtrl();
    layers->RemoveAllItems();
    Ptr<RCL::LayerC> layer;
    for (size_t i = 0; m_view.GetLayerCollection().GetItem(i, layer); ++i) layers->AddItem(layer->GetName(), int(i));
    layers->SetSelectedId(layers->GetItemCount() > 0 ? int(m_view.GetSelectedLayerIndex()) : -1);
    m_layer->SetCtrlState(layers->GetItemCount() > 1 ? LineT::CS_ReadWrite : LineT::CS_FocusUnable);

    const auto selected = m_view.GetSelectedLayer();
    const auto line = m_view.GetChainageStringline();
    PanelInfoViewEditC* panels = GetPanels();
    ShowValue(*m_lineCount, panels && selected ? double(panels->GetNumStringlines(selected)) : GMP::NaN());
    if (panels && selected) m_centreline->SetCaption(panels->GetChainagePromptStr(selected));
    m_centreline->GetStringInputCtrl()->SetString(line ? line->GetName() : StringC());
    m_chainage->RefreshControl();
    m_increment->SetCtrlState(line ? LineT::CS_ReadWrite : LineT::CS_FocusUnable);
    ShowValue(*m_increment, line ? m_view.GetChainageIncrement() : RCL::DoubleC());
    StandardDialogC::RefreshControls();
  }

 private:
  static PanelInfoViewEditC* GetPanels() {
    ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
    return config ? config->GetPanelInfoViewEdit() : nullptr;
  }
  void OnLayerChosen(int event, int) {
    if (event != GUI::CE_SelectionChanged) return;
    m_view.SetSelectedLayerIndex(size_t(m_layer->GetComboBoxInputCtrl()->GetSelectedId()));
  }
  void OnIncrementChanged(int event, int) {
    const RCL::DoubleC typed = m_increment->GetValueInputCtrl()->GetValue();
    if (event == GUI::CE_EditEnd && typed.IsValid()) m_view.SetChainageIncrement(typed);
  }
  ViewEditDataModelC& m_model;
  ViewDataModelC& m_view;
  LineT *m_jobName, *m_layer, *m_lineCount, *m_centreline, *m_increment;
  ViewChainageLineC* m_chainage;
  OBS::ObserverC m_viewObserver{[this](int, int) { RefreshControls(); }};
  OBS::ObserverC m_layerObserver{this, &ViewEditDataDialogC::OnLayerChosen};
  OBS::ObserverC m_incrementObserver{this, &ViewEditDataDialogC::OnIncrementChanged};
};

enum { DLG_ViewEditData = 40, CTL_ID_CONFIGURATION = 2001, CTL_ID_EDIT_DATA = 2022, CTL_ID_VIEW_DATA };
}

// ---- The screen

ViewEditDataControllerC::ViewEditDataControllerC(const StringC& jobName, ODM::DbJobC::SubKindT subKind,
                                                 ABL::AppSystemInfoC::eDevicesT device)
    : m_model(MakePtr<ViewEditDataModelC>(jobName, subKind, device)) {
  SetModel(m_model.Get());
  AddDialog(DLG_ViewEditData, std::make_unique<ViewEditDataDialogC>(*m_model));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  SetFunctionKey(GUI::FK4, Text(K_CW_VIEW_TOK), this);
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
}
bool ViewEditDataControllerC::SetLayer(const StringC& name) {
  Ptr<RCL::LayerC> layer;
  for (size_t i = 0; m_model->GetView().GetLayerCollection().GetItem(i, layer); ++i)
    if (layer->GetName() == name) return m_model->GetView().SetSelectedLayerIndex(i);
  return false;
}
bool ViewEditDataControllerC::SetChainage(double chainage) {
  constexpr int FIRST_RANGE = 0;
  return m_model->GetView().SetChainage(RCL::ChainageC(chainage, FIRST_RANGE));
}

bool ViewEditDataControllerC::IsInputValid(bool needsCentreline) const {
  const bool hasLayer = m_model->GetView().GetSelectedLayer() != nullptr;
  if (hasLayer && (!needsCentreline || m_model->GetView().GetChainage().IsValid())) return true;
  GenericMessageBox(6704, hasLayer ? M_CW_VED_NO_CENTRE_LINE_TOK : M_CW_VED_NO_VALID_LAYER_TOK, 2, 3);
  return false;
}
void ViewEditDataControllerC::OnF3Pressed() {
  if (!IsInputValid(false)) return;
  QTN_ASSERT(Run(CTL_ID_EDIT_DATA, [this] {
    return std::make_unique<EditDataControllerC>(*m_model->GetDatabase(), m_model->GetView().GetSelectedLayer());
  }));
}
void ViewEditDataControllerC::OnF4Pressed() {
  if (!IsInputValid(true)) return;
  m_former = {m_model->GetView().GetSelectedLayerIndex(), m_model->GetView().GetChainage()};
  QTN_ASSERT(Run(CTL_ID_VIEW_DATA, [this] {
    return std::make_unique<ViewDataTabbedControllerC>(m_model->GetView(), m_model->GetDatabase());
  }));
}
void ViewEditDataControllerC::OnSHF1Pressed() {
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  if (QTN_ASSERT(config))
    QTN_ASSERT(Run(CTL_ID_CONFIGURATION, [=] { return config->CreateConfigurationController(0); }));
}
void ViewEditDataControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_ID_VIEW_DATA && result == GUI::EC_KEY_ESC) {
    m_model->GetView().SetSelectedLayerIndex(m_former.first);
    m_model->GetView().SetChainage(m_former.second);
  }
  m_model->ReloadLayers();
  GetDialog(DLG_ViewEditData)->RefreshControls();
}
}
