#pragma once
#include "base/HostTexts.h"
#include "base/Std.h"
#include "measure/GblMeasurement.h"
#include "measure/SubControllers.h"

namespace TBLEx {
// F1 to F3 of a screen that measures with the total station, by the state of the measurement, and the box while
// distances are averaged. They go and come with the connection.
class MeasKeysC {
 public:
  // How an app's keys differ.
  struct OptionsT {
    int AllText = HOST_Measure;   // of F1 in the first state
    bool StopFirst = false;       // while tracking F1 stops and F3 stores; F2 is hidden
    bool TurnWithoutEdm = false;  // without a distance meter, but with motors, the keys change the face
    int AveragingDialog = 6;      // id of that box inside the controller
  };

  MeasKeysC(TBL::MeasurementC&, GUI::ControllerC& screen);
  MeasKeysC(TBL::MeasurementC&, GUI::ControllerC& screen, const OptionsT&);
  // From the app's UpdateDisplay, before its own keys. Refreshes the bar.
  void Layout(TBL::SurveyStateT);
  // Takes F1 to F3 away and stops what runs: while something else must happen first.
  void SetBlocked(bool);
  void PressF1();  // what the key shows now
  void PressF2();
  void PressF3();
  void MeasureOrStore();  // F1 when nothing runs, else F3
  // From OnActiveDialogClosed. True: it was the averaging box and is dealt with.
  bool OnDialogClosed(int id, int result);
  // From ConfirmClose(true). True: something ran and was stopped, the screen stays.
  bool StopOnBack();
  // Another screen left a tracking running.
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
  void OnInstrument(int, int);
  void OnShared(int, int);

  TBL::MeasurementC& m_measurement;
  GUI::ControllerC& m_screen;
  OptionsT m_options;
  TBL::ContinuousMeasurementCrossApps m_shared;
  bool m_sharedTracking = false, m_blocked = false;
  std::array<KeyT, 3> m_keys;
  bool m_isConnected = false;
  OBS::ObserverC m_onInstrument{this, &MeasKeysC::OnInstrument}, m_onShared{this, &MeasKeysC::OnShared};
};

// A screen that measures with these keys. Its UpdateDisplay lays them out.
template <class ControllerT>
class MeasuringT : public TBL::MeasuringT<ControllerT> {
 public:
  explicit MeasuringT(const MeasKeysC::OptionsT& options = {}) : m_keys(*this, *this, options) {}
  void OnF1Pressed() override { m_keys.PressF1(); }
  void OnF2Pressed() override { m_keys.PressF2(); }
  void OnF3Pressed() override { m_keys.PressF3(); }
  void OnActiveDialogClosed(int id, int result) override {
    if (!m_keys.OnDialogClosed(id, result)) ControllerT::OnActiveDialogClosed(id, result);
  }

 protected:
  MeasKeysC m_keys;
};
}

namespace GBLEx {
// The same for the receiver: F1 starts, stops or stores. SHIFT+F3 opens the correction link.
class MeasKeysC {
 public:
  struct OptionsT {
    bool AskOnBack = true;
    bool PointIdKey = false;  // SHIFT+F5 toggles between running and individual ids
  };

  MeasKeysC(GBL::MeasurementC&, GUI::ControllerC& screen);
  MeasKeysC(GBL::MeasurementC&, GUI::ControllerC& screen, const OptionsT&);
  void Layout(GBL::SurveyStateT);
  void PressF1();
  void PressSHF3();
  void PressSHF5();
  void MeasureOrStore();
  // True: the screen stays. While it starts nobody may leave. While it measures the user is asked: store or drop; with
  // AskOnBack off the occupation ends without a question.
  bool StopOnBack();

 private:
  GBL::MeasurementC& m_measurement;
  GUI::ControllerC& m_screen;
  OptionsT m_options;
};
}
