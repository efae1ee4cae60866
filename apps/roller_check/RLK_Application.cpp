#include "RLK_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/run/BRANN_App.h"
#include "layers/RLK_LayerNew.h"
#include "layers/RLK_LayerSelection.h"
#include "model/RLK_Model.h"
#include "survey/RLK_Survey.h"

namespace RLK {
namespace {
enum ControllerT { CTL_LayerNew = 102, CTL_LayerSelection, CTL_SurveyTps, CTL_SurveyGps };
enum EntryT { ENTRY_New = 1, ENTRY_Select };
constexpr int DLG_EntryMenu = 1;
}

class EntryMenuDlg : public GUIEx::RadioButtonMenuDialog {  // a new layer, or one of the job's
 public:
  explicit EntryMenuDlg(ModelC* model) : RadioButtonMenuDialog(false), m_model(model) {
    SetTitle(Text(T_RLK_TITLE));
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_RLK_TASK_INFO));
    AddItem(Text(P_RLK_CREATE_NEW_LAYER), ENTRY_New);
    AddItem(Text(P_RLK_SELECT_LAYER), ENTRY_Select);
    SelectItem(ENTRY_New);
  }

  void OnF1Pressed() override {
    if (m_model->LoadFromJob())
      RadioButtonMenuDialog::OnF1Pressed();  // else a new layer could get the name of an old one
  }

 private:
  Ptr<ModelC> m_model;
};

class RollerCheckAppC : public ABL::StandardAppC {
 public:
  RollerCheckAppC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  void OnJobEdited() override { m_model->OnJobEdited(); }

 private:
  void ShowStep(int id);
  ScreenT CreateStep(int id) const;
  void OnMenuEvent(int event, int entry);
  Ptr<ModelC> m_model;
  ABL::MeasSysSelectorC m_oCtrlSelector;
  OBS::ObserverC m_menuEvents;
};

RollerCheckAppC::RollerCheckAppC()
    : StandardAppC(RLK_APP_ID),
      m_model(new ModelC(new ConfigModelC)),
      m_oCtrlSelector(this, CTL_SurveyGps, CTL_SurveyTps),
      m_menuEvents(this, &RollerCheckAppC::OnMenuEvent) {
  m_model->GetConfig().Load();
}

void RollerCheckAppC::OnInitApplication() {
  auto* menu = AddDialog(DLG_EntryMenu, std::make_unique<EntryMenuDlg>(m_model.Get()));
  if (QTN_ASSERT(menu)) m_menuEvents.Attach(menu->GetSubject());
  StandardAppC::OnInitApplication();
  SetActiveDialog(DLG_EntryMenu);
}

void RollerCheckAppC::OnMenuEvent(int event, int entry) {
  if (event == GUIEx::MENU_Confirmed) ShowStep(entry == ENTRY_New ? CTL_LayerNew : CTL_LayerSelection);
}

RollerCheckAppC::ScreenT RollerCheckAppC::CreateStep(int id) const {
  switch (id) {
    case CTL_LayerNew:
      return std::make_unique<LayerNewControllerC>(m_model.Get());
    case CTL_LayerSelection:
      return std::make_unique<LayersControllerC>(m_model.Get());
    case CTL_SurveyTps:
      return std::make_unique<TpsSurveyControllerC>(m_model.Get());
    case CTL_SurveyGps:
      return std::make_unique<GpsSurveyControllerC>(m_model.Get());
    default:
      return nullptr;
  }
}

void RollerCheckAppC::ShowStep(int id) {
  QTN_ASSERT(Run(id, [=, this] { return CreateStep(id); }));
}

void RollerCheckAppC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_LayerNew || id == CTL_LayerSelection) {
    RemoveController(id);
    if (result == GUI::EC_KEY_CONT) ShowStep(m_oCtrlSelector.GetGnssTpsCtrl(CTL_SurveyTps));
  } else if (m_oCtrlSelector.IsMeasSysChange(id, result)) {
    ShowStep(m_oCtrlSelector.GetCtrlMeasSysNew());
  } else {
    RemoveController(CTL_SurveyTps);
    RemoveController(CTL_SurveyGps);
    m_model->EndLines();
  }
}
}

BRANN_APP(RLK::RollerCheckAppC, 15039, "RLK_RollerCheck")
