#pragma once
#include "base/HostTexts.h"
#include "base/Std.h"
#include "measure/GblMeasurement.h"
#include "measure/SubControllers.h"

namespace TBLEx {
// F1 to F3 by measuring state, with the distance-averaging dialog
class MeasKeysC {
 public:
  // LayeredTraits: 6000
  struct OptionsT {
    int AllText = HOST_Measure;
    bool StopFirst = false;       // state 2: F1 stops, F3 stores, F2 hidden
    bool TurnWithoutEdm = false;  // no distance meter, but motors: the keys change the face
    // dialog id inside the controller
    int AveragingDialog = 6;
  };

  MeasKeysC(TBL::MeasurementC&, GUI::ControllerC& screen);
  MeasKeysC(TBL::MeasurementC&, GUI::ControllerC& screen, const OptionsT&);
  void Layout(TBL::SurveyStateT);  // from the app's UpdateDisplay, before its own keys. Refreshes the bar
  void SetBlocked(bool);           // takes F1 to F3 away and stops what runs: column complete, automatic run
  // what the key shows now
  void PressF1();
  void PressF2();
  void PressF3();
  void MeasureOrStore();  // state 1: F1, else F3
  // from OnActiveDialogClosed; true: it was the averaging dialog and is dealt with
  bool OnDialogClosed(int id, int result);
  bool StopOnBack();  // from ConfirmClose(true): something ran and was stopped, the screen stays
  // another screen left a tracking running; read again at each entry into state 1
  bool HasSharedTracking() const;

 private:
  enum ActionT { None, All, Distance, Store, Stop, Restart, TakeOver, ChangeFace };

  struct KeyT {
    ActionT action = None;
    unsigned text = 65535;
  };

  std::array<KeyT, 3> KeysOf(TBL::SurveyStateT) const;
  void ShowAveragingDialog(bool);
  void Press(int key);

  TBL::MeasurementC& m_measurement;
  GUI::ControllerC& m_screen;
  OptionsT m_options;
  TBL::ContinuousMeasurementCrossApps m_shared;
  bool m_sharedTracking = false, m_blocked = false;
  std::array<KeyT, 3> m_keys;
};
}

// F1: 5776 start, 5203 stop, 5124 store in states 1, 2, 3; SHIFT+F3 the correction link
namespace GBLEx {
class MeasKeysC {
 public:
  // PointIdKey: SHIFT+F5 toggles the point-id mode, 5202 or 5201
  struct OptionsT {
    bool AskOnBack = true;
    bool PointIdKey = false;
  };

  MeasKeysC(GBL::MeasurementC&, GUI::ControllerC& screen);
  MeasKeysC(GBL::MeasurementC&, GUI::ControllerC& screen, const OptionsT&);
  void Layout(GBL::SurveyStateT);
  void PressF1();
  void PressSHF3();
  void PressSHF5();
  void MeasureOrStore();
  // true: stays. State 2: refused. State 3: message 1650, 4 stores, 8 drops. AskOnBack off: both end the
  // occupation without a question
  bool StopOnBack();

 private:
  GBL::MeasurementC& m_measurement;
  GUI::ControllerC& m_screen;
  OptionsT m_options;
};
}
