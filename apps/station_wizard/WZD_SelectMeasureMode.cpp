#include "WZD_SelectMeasureMode.h"

#include "WZD_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"

namespace WZD {
namespace {
using M = AppConfigModel;
enum IdT { DLG_Dlg1 = 1, CTRL_SameReflector = 12, CTRL_Mode = 100, CTRL_Reflector, CTRL_ReflectorHeight };

// The prisms of the last search, all alike. They are put up again as they were, whatever pole was carried since.
class FormerPrismsC : public ABL::AppConfigModelC {
 public:
  FormerPrismsC() {
    SetApplicationId(WZD_APP_ID);
    SetArchiveKey(2);
    SetArchiveVersion(1);
    Keep(Reflector);
    Keep(Height);
  }
  StringC Reflector;
  double Height = 0;
};

StringC WithSearchName(TextTokenT token) { return Text(token, HostText(HOST_PrismSearch)); }
}

bool IsSingleBandInstrument() {
  constexpr int singleBand = 50;
  TPI::InstrumentInfoC instrument;
  int kind = 0;
  return instrument.Get() && instrument.GetTypeNumber(kind) && kind == singleBand;
}

SelectMeasureModeController::SelectMeasureModeController(AppModel& model) : m_model(model) {
  QTN_ASSERT(SetModel(&model));
}

void SelectMeasureModeController::OnInitController() {
  SetTitle(Text(T_WZD_SELECT_MEASURE_MODE));
  auto menu = std::make_unique<GUIEx::RadioButtonMenuDialog>(true);
  menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(P_WZD_SELECT_MEASURE_REQUEST));
  menu->AddItem(Text(P_WZD_SELECT_MEASURE_MANUAL), M::SM_Manual);
  menu->AddItem(WithSearchName(P_WZD_SELECT_MEASURE_SW), M::SM_SweepFind);

  const M& config = *m_model.GetConfigModel();
  if (config.UseSameReflectorDataForNextTarget && config.IsAutomaticSearch()) TakeFormerPrisms();
  m_mode = menu->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  m_mode->SetId(CTRL_Mode);
  m_mode->SetCaption(Text(P_WZD_SWEEP_FIND_MODE));
  GUI::ComboBoxCtrlC& bands = *m_mode->GetComboBoxInputCtrl();
  bands.AddItem(Text(DM_WZD_SFM_CENTRAL_BAND), M::SM_SweepFind);
  if (!IsSingleBandInstrument()) {
    bands.AddItem(Text(DM_WZD_SFM_CENTRAL_UPPER_BANDS), M::SM_CentralUpper);
    bands.AddItem(Text(DM_WZD_SFM_CENTRAL_LOWER_BANDS), M::SM_CentralLower);
    bands.AddItem(Text(DM_WZD_SFM_CENTRAL_UPPER_LOWER_BANDS), M::SM_AllBands);
  }
  if (!bands.SetSelectedId(config.SearchMethod)) bands.SetSelectedId(M::SM_SweepFind);

  m_sameReflector = menu->KeepCtrl(std::make_unique<GUIEx::CheckBoxContainerCtrl>());
  m_sameReflector->SetId(CTRL_SameReflector);
  m_sameReflector->SetText(Text(P_WZD_USE_SAME_REFLECTOR_DATA));
  for (const auto& [line, id] :
       {std::pair{ABL::LINE_REFLECTOR, CTRL_Reflector}, std::pair{ABL::LINE_REFLECTOR_HEIGHT, CTRL_ReflectorHeight}})
    m_sameReflector->AddChild(ABL::ControlFactoryContainerC::Instance()->Create(line, m_model.GetSurveyModel()))
        ->SetId(id);
  QTN_ASSERT(m_sameReflector->AddToDialog(menu.get(), true));
  m_sameReflector->SetChecked(config.UseSameReflectorDataForNextTarget);

  menu->EnableItem(M::SM_SweepFind, CanSearchPrisms());
  menu->SelectItem(config.IsAutomaticSearch() ? M::SM_SweepFind : M::SM_Manual);
  m_onChoice.Attach(menu->GetSubject());
  m_onChoice.Attach(m_sameReflector->GetSubject());
  m_menu = AddDialog(DLG_Dlg1, std::move(menu));
  QTN_ASSERT(SetActiveDialog(DLG_Dlg1, false));
  ControllerC::OnInitController();
}

void SelectMeasureModeController::TakeFormerPrisms() {
  TPI::MeasConfigC now;
  if (m_pole || !now.Get()) return;
  m_pole = now;
  FormerPrismsC former;
  former.Load();
  if (!former.Reflector.IsEmpty()) {
    now.SetReflector(former.Reflector);
    now.SetReflectorHeight(float(former.Height));
  }
  m_model.GetSurveyModel()->SetMeasConfig(now, false, true);
}
void SelectMeasureModeController::GivePoleBack() {
  TPI::MeasConfigC now;
  if (!m_pole || !now.Get()) return;
  now.SetReflector(m_pole->GetReflectorName());
  now.TakeOverReflectorHeights(*m_pole);
  m_pole.reset();
  m_model.GetSurveyModel()->SetMeasConfig(now, false, true);
}

void SelectMeasureModeController::ShowLines(int, int) {
  const bool searches = m_menu->GetSelectedId() == M::SM_SweepFind;
  m_mode->SetHidden(!searches || IsSingleBandInstrument());
  m_sameReflector->SetHidden(!searches);
  searches && m_sameReflector->IsChecked() ? TakeFormerPrisms() : GivePoleBack();
}

void SelectMeasureModeController::OnActiveDialogClosed(int id, int result) {
  const bool searches = m_menu->GetSelectedId() == M::SM_SweepFind;
  TPI::MeasConfigC now;
  if (result != GUI::EC_KEY_CONT || !searches || !m_sameReflector->IsChecked()) {
    GivePoleBack();
  } else if (now.Get()) {
    FormerPrismsC prisms;
    prisms.Reflector = now.GetReflectorName();
    prisms.Height = double(now.GetReflectorHeight());
    prisms.Store();
  }
  if (result == GUI::EC_KEY_CONT) {
    M& config = *m_model.GetConfigModel();
    config.SearchMethod = M::SearchMethodT(searches ? m_mode->GetComboBoxInputCtrl()->GetSelectedId() : M::SM_Manual);
    config.UseSameReflectorDataForNextTarget = m_sameReflector->IsChecked();
    config.Store();
  }
  ControllerC::OnActiveDialogClosed(id, result);
}
}
