#pragma once
#include "brannlib/survey/instrument/TBLEx_SetWalk.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "measure/TblMeasurement.h"
#include "model/FAR_AppModel.h"

namespace FAR {
// Measures the sets: each in one face, from the first target over the others and back to it. Closes with 1 when the
// user wants no further pair. Left with Escape it goes on where it stood the next time.
class MeasureSetController : public TBLEx::MeasuringT<GUI::ControllerC> {
 public:
  explicit MeasureSetController(AppModel&);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  bool ConfirmClose(bool esc) override;
  void OnF5Pressed() override;
  void OnSHF5Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool ExecuteAll() override;
  bool ExecuteStore() override;
  bool Store() override;
  void OnTargetPointMeasFinished(int result) override;

 private:
  void BeginSet();
  void ShowSight();  // turns to it where that is possible
  void TakeSight(const Measure&);
  void TakeClosing(const Measure&, bool isGood, const Measure& difference);
  void GoOn();
  bool MayZero() const;  // also once more, until the first sight counts from there
  bool IsAllowed();      // false: Hz0 or the other face comes first, and the user knows
  void SetZero();
  bool StoreInJob();
  void CorrectInstrumentHeight();  // of what is stored from this station, when it was typed anew since
  Measure GetReading() const;      // of the last measurement, as the turned circle shows it
  void ShowReading();
  AppModel& m_model;
  TBL::SurveyModelC& m_survey;
  GUI::StandardDialogC* m_page = nullptr;
  std::array<GUI::ComboLineCtrlC*, 4> m_lines{};  // Hz, and the differences from what was expected
  TBLEx::SetWalkC m_walk{TBLEx::SO_OneFace};
  ODM::DbApplicationRefC m_run;
  float m_storedHeight = 0;  // of the instrument, at the last sight
  bool m_needsZero = true, m_isZeroing = false, m_isStored = false;
  bool m_isShownBeneath = false;  // the sight, while another app was in front
  OBS::ObserverC m_onDirection{[this](int, int) { ShowReading(); }};
  OBS::ObserverC m_onStation{[this](int event, int) {
    if (event == ABL::SE_Setup) CorrectInstrumentHeight();
  }};
};
}
