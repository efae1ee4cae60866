#include "WPX_Texts.h"
#include "editors/WPX_SetEditor.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/Unattended.h"
#include "schedule/WPX_ScheduleControls.h"
#include "sets/WPX_SetDefaults.h"

namespace WPX {
namespace {
using PageC = ABL::SettingsPageC;
int GetFewest(int method) { return method == ResectionSet::RM_Orientation ? 1 : 2; }
constexpr int MSG_Remove = 8005;
constexpr double SECOND_OF_ARC = ZETA::PI / 648000, TEN_MINUTES = 10 / 1440.0;

// The settings, and below them when the station is found anew.
class GeneralPage : public PageC {
 public:
  explicit GeneralPage(ResectionSet& set) : m_set(set) {
    m_method = AddChoice(Text(P_WPX_CALCULATION_METHOD),
                         {{ResectionSet::RM_All, Text(V_WPX_E_N_H_ORI)},
                          {ResectionSet::RM_PositionHeight, Text(V_WPX_STP_E_N_HT)},
                          {ResectionSet::RM_PositionOrientation, Text(V_WPX_E_N_ORI)},
                          {ResectionSet::RM_Position, Text(V_WPX_E_N)},
                          {ResectionSet::RM_Orientation, Text(V_WPX_ORI)}},
                         set.Method);
    AddCheck(Text(P_WPX_SET_USE_2FACES), set.UseTwoFaces);
    AddCheck(Text(P_WPX_CALC_SCALE), set.CalcScale);
    m_rate = KeepCtrl(std::make_unique<GUIEx::ComboBoxContainerCtrl>());
    m_rate->SetCaption(Text(P_WPX_RESECTION_TIMER));
    m_rate->GetComboBoxInputCtrl()->AddItem(HostText(HOST_None), Time::FT_Auto);
    m_rate->GetComboBoxInputCtrl()->AddItem(Text(V_WPX_RATE_SCHEDULED), Time::FT_Scheduled);
    m_schedule.AddTo(*m_rate);
    m_rate->AddToDialog(this);
  }
  void RefreshControls() override {
    PageC::RefreshControls();
    const double now = BSS::ClockC::Instance().Now();
    m_schedule.Show(m_set.SchStart > 0 ? m_set.SchStart : std::ceil(now / TEN_MINUTES) * TEN_MINUTES,
                    ParseFixId(m_set.SchRecurrenceCfg));
    m_rate->SelectChoice(m_set.ScheduleMethod == Time::FT_Scheduled ? Time::FT_Scheduled : Time::FT_Auto);
    m_rate->UpdateChildren();
  }
  void UpdateData() override {
    PageC::UpdateData();
    m_set.ScheduleMethod = m_rate->GetComboBoxInputCtrl()->GetSelectedId();
    m_set.SchStart = m_schedule.GetFirstLocal();
    m_set.SchRecurrenceCfg = MakeRecurrence(m_schedule.GetFixTime());
    m_set.MinReflectors = std::max(m_set.MinReflectors, GetFewest(m_set.Method));
  }
  int GetMethod() const { return m_method->GetComboBoxInputCtrl()->GetSelectedId(); }

 private:
  ResectionSet& m_set;
  GUI::ComboLineCtrlC* m_method;
  GUIEx::ComboBoxContainerCtrl* m_rate;
  ScheduleControls m_schedule;
};

class QualityPage : public PageC {
 public:
  QualityPage(ResectionSet& set, const GeneralPage& general) : m_set(set), m_general(general) {
    AddNumber(GUI::ComboLineCtrlC::IC_Angle, Text(P_ORIENTATION_TOL), 0.1 * SECOND_OF_ARC, ZETA::PI / 36, set.TolOri);
    AddLength(Text(P_POSITION_TOL), 0.0001, 10, set.TolPos);
    AddLength(Text(P_HEIGHT_TOL), 0.0001, 10, set.TolHeight);
    m_fewest = AddOwnLine<GUI::ComboLineCtrlC>(
        Text(P_WPX_MIN_REF_TO_MEAS), std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Int),
        [&set](auto& line) { line.GetIntInputCtrl()->SetValue(set.MinReflectors); },
        [&set](auto& line) {
          set.MinReflectors = std::max(int(line.GetIntInputCtrl()->GetValue()), GetFewest(set.Method));
        });
    SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
  }
  void OnShow() override {
    PageC::OnShow();
    const int fewest = GetFewest(m_general.GetMethod());
    auto* input = m_fewest->GetIntInputCtrl();
    input->SetRange(fewest, 10);
    if (input->GetValue() < fewest) input->SetValue(fewest);
  }
  void OnF5Pressed() override {
    const ResectionSet standard;
    m_set.TolOri = standard.TolOri;
    m_set.TolPos = standard.TolPos;
    m_set.TolHeight = standard.TolHeight;
    m_set.MinReflectors = standard.MinReflectors;
    RefreshControls();
  }

 private:
  ResectionSet& m_set;
  const GeneralPage& m_general;
  GUI::ComboLineCtrlC* m_fewest;
};
}

ResectionSetEditorCtl::ResectionSetEditorCtl(ResectionModel* model) : SetEditorCtl(model) {
  SetTitle(Text(T_WPX_RESECTION_CONFIG));
  const auto* general =
      GetTabbedDialog()->AddPage(std::make_unique<GeneralPage>(GetResectionSet()), Text(TT_WPX_SET_GENERAL));
  GetTabbedDialog()->AddPage(std::make_unique<QualityPage>(GetResectionSet(), *general),
                             Text(TT_WPX_RESECTION_QUALITY));
  m_onSettings.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Settings));
}

// New prisms get the reflector that the user has chosen for the instrument last. A run that measures chooses its own.
void ResectionSetEditorCtl::TakeReflector(int, int) {
  TPI::MeasConfigC inForce;
  if (!GUI::UnattendedC::IsActive() && inForce.Get() && !inForce.GetReflector().IsNone())
    GetSet().DfltReflector = inForce.GetReflectorName();
}

ResectionSet& ResectionSetEditorCtl::GetResectionSet() const { return dynamic_cast<ResectionSet&>(GetSet()); }
StringC ResectionSetEditorCtl::GetPositionsTitle() const { return Text(T_WPX_POINTS_SETUP); }
// There is one of its kind. No user has named it.
bool ResectionSetEditorCtl::AskToDrop() const { return GUI::Ask(MSG_Remove, Text(M_WPX_CONFIRM_REMOVE_PTS)); }
void ResectionSetEditorCtl::OnStored() { StoreResectionSetConfig(GetResectionSet()); }

// Known prisms are always found by the instrument, as precisely as it can.
bool ResectionSetEditorCtl::CheckPositions() {
  const ResectionSet& set = GetResectionSet();
  if (int(set.Positions.size()) < set.MinReflectors) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, WPX_APP_ID, M_WPX_ERR_RESECTION_CFG_MIN_POINTS,
                     GUI::MessageDialogC::MBR_Ok, -1, set.MinReflectors);
    return false;
  }
  TPI::InstrumentInfoC instrument;
  const bool isPrecise = instrument.Get() && (instrument.GetCapabilities() & TPI::CAP_PreciseMode);
  for (const PositionPtr& position : set.Positions) {
    position->MeasConfig.SetEDMKind(SDI::TPSMeasDataC::EK_IR);
    position->MeasConfig.SetEDMMode(isPrecise ? SDI::TPSMeasDataC::EM_Precise : SDI::TPSMeasDataC::EM_Standard);
    position->MeasConfig.SetATRMode(SDI::TPSMeasDataC::AM_On);
  }
  return true;
}
}
