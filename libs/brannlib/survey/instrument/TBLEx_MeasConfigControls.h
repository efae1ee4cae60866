#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "measure/SurveyModel.h"

namespace TBLEx {
// A survey model whose settings never reach the instrument.
class SilentSurveyModel : public TBL::SurveyModelC {
 public:
  void SetMeasConfig(const TPI::MeasConfigC&, bool, bool) override;
};

// Lines for the measuring settings of one target, over a working copy. The page adds them to its dialog, which lives as
// long as this.
class MeasConfigControlsHandler {
 public:
  MeasConfigControlsHandler();  // with a copy of what is in force
  std::unique_ptr<GUI::ComboLineCtrlC> CreateReflectorCtrl(int id);
  std::unique_ptr<GUI::ComboLineCtrlC> CreateReflectorHeightCtrl(int id);
  std::unique_ptr<GUI::ComboLineCtrlC> CreateEdmModeCtrl(int id);
  std::unique_ptr<GUI::ComboLineCtrlC> CreateEdmAvgNrCtrl(int id);
  std::unique_ptr<GUI::ComboLineCtrlC> CreateAtrModeCtrl(int id);
  // A choice or a tick, as the instrument has it; else null.
  std::unique_ptr<GUI::BaseCtrlC> CreateAtrVisibilityCtrl(int id);
  std::unique_ptr<GUI::CheckBoxCtrlC> CreateOptionCheckBox(int id);  // narrow field of view
  void RefreshControls();                                            // shows the settings
  // Takes the values over and gives new reflectors to the instrument, nothing else.
  void UpdateData();
  // Edits these settings from now on. Reflectors of both sides are kept.
  void CopyReflectors(const TPI::MeasConfigC&);
  const TPI::MeasConfigC& GetMeasConfig() const;
  void AllowEdmMode3(bool);  // allowing it again does not bring its entry back
  void HideMarkedEdmModes();
  int GetAtrVisibility() const;
  void SetAtrVisibility(int);
  bool GetOption() const;
  void SetOption(bool);

 private:
  std::unique_ptr<GUI::ComboLineCtrlC> CreateLine(int kind, int id, GUI::ComboLineCtrlC*& kept);
  void OnAtrMode(int event, int);
  void TakeVisibility();
  void Edit(const std::function<void(TPI::MeasConfigC&)>&);
  Ptr<SilentSurveyModel> m_model;
  std::set<int> m_hiddenModes;
  bool m_option = false;
  GUI::ComboLineCtrlC *m_reflector = nullptr, *m_height = nullptr, *m_edmMode = nullptr, *m_avgNr = nullptr,
                      *m_atrMode = nullptr, *m_visibility = nullptr;
  GUI::CheckBoxCtrlC *m_lowVisibility = nullptr, *m_optionBox = nullptr;
  OBS::ObserverC m_onAtrMode{this, &MeasConfigControlsHandler::OnAtrMode},
      m_onLowVisibility{[this](int, int) { TakeVisibility(); }}, m_onConfig{[this](int, int) { RefreshControls(); }};
};
}
