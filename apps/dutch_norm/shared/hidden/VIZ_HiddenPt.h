#pragma once
#include "hidden/VIZ_HiddenPtModel.h"
#include "hidden/VIZ_LaserMeter.h"
#include "screens/PointLines.h"

namespace VIZ {
// Lines for what a hidden point is found from.
class InputPageC : public ABL::SettingsPageC {
 public:
  using PointLineC = ABL::DataManagementPointCtrlC;
  explicit InputPageC(std::function<void()> onFocus) : m_onFocus(std::move(onFocus)) {}
  PointLineC* AddPoint(const StringC& caption, ODM::DbTechnicalPointRefC&);
  GUI::CtrlC* GetFocused() const { return GetCtrl(GetFocusedId()); }
  void OnChildFocusGot(int ctrlId) override;

 private:
  std::function<void()> m_onFocus;
};

// A page with such lines. The instrument can measure a point for the line that has the focus.
class PointInputControllerC : public GUI::ControllerC {
 public:
  void OnF5Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  enum { CTL_Survey = 1, CTL_Azimuth, CTL_Result, CTL_Settings };
  explicit PointInputControllerC(HiddenPtModelC*);
  virtual void ShowKeys();  // by the focus
  void ShowKey(int key, unsigned text, bool shown);
  bool TakeInput();  // false: a value is missing, and the user stands on its line

  const Ptr<HiddenPtModelC> m_model;
  InputPageC* m_page = nullptr;

 private:
  InputPageC::PointLineC* m_measured = nullptr;
};

// Finds a point that no prism reaches, and stores it. Closes with EC_KEY_CONT when it is in the job.
class VIZ_API HiddenPtCtrlC : public PointInputControllerC {
 public:
  explicit HiddenPtCtrlC(BaseSurveyModelC* common);
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnShown() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;    // measures the distance with the laser meter, the azimuth with the compass
  void OnF4Pressed() override;    // azimuth by a point
  void OnSHF2Pressed() override;  // settings

 protected:
  void ShowKeys() override;

 private:
  void AddLines();
  void FollowAzimuth();
  void OnMethod(int event, int);
  void ShowMethod(int);
  bool IsOnDistance() const;
  bool IsOnAzimuth() const;
  void TakeHeading();
  void OnMeter(int error, int);

  LaserMeterC m_meter;
  ABL::FusionSensorC m_compass;
  GUI::ComboLineCtrlC *m_method = nullptr, *m_azimuth = nullptr, *m_distance = nullptr, *m_distanceB = nullptr,
                      *m_measuredLine = nullptr;
  InputPageC::PointLineC *m_point = nullptr, *m_pointB = nullptr;
  HiddenPtMethodT m_formerSetting = HP_TwoDistances;  // before the user opened the settings
  OBS::ObserverC m_onMethod{this, &HiddenPtCtrlC::OnMethod}, m_onMeter{this, &HiddenPtCtrlC::OnMeter};
};
}
