#pragma once
#include "app/AppConfig.h"
#include "brannlib/run/UTLEx_AccessCode.h"
#include "gui/Controller.h"
#include "measure/Sensor.h"

namespace MIG {
// What the supervisor allows the crew.
class UserRestrictModelC : public ABL::AppConfigModelC {
 public:
  UserRestrictModelC();
  // As stored. Settings that are gone although there were some: all is locked, until the supervisor stores them anew.
  void Read();
  bool Write();
  bool AreSettingsMissing() const { return m_isMissing; }

  // ---- The supervisor's code

  int GetWaitingTime() const;            // seconds until the next try; 0: now
  bool CheckCode(const StringC& typed);  // a wrong one makes the next wait longer
  bool SetCode(const StringC&);          // false: not stored

  // ---- Measuring

  // Before each measurement. What is forbidden is put right in the instrument, and the user is told.
  void CheckMeasSettings() const;

  bool EditToleranceValues = false, LetManualDataInput = true, LetEditPegPoints = true, MeasContinuousMode = true,
       UseDefaultReflector = false;
  int FormatGrid = 0;  // order of coordinates on all screens: 1 northing first
  StringC DefaultReflector;

 private:
  const UTLEx::AccessCodeC m_code;
  bool m_isMissing = false;
  int m_wrongTries = 0;
  double m_nextTry = 0;
};

// Asks for the code, then shows what is allowed. The values count when the page is confirmed.
class UserRestrictControllerC : public GUI::ControllerC {
 public:
  explicit UserRestrictControllerC(UserRestrictModelC&);
  void OnInitController() override;
  void OnActiveDialogClosed(int id, int result) override;

 private:
  UserRestrictModelC& m_model;
};
}
