// Settings of the total station, each found by its number.
#include "Form.h"
#include "app/Controls.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "geometry/Types.h"
#include "gui/TabbedDialog.h"
#include "measure/Business.h"
#include "measure/Humidity.h"
#include "measure/MeasResults.h"
#include "measure/TblMeasurement.h"
#include "survey/SurveyLines.h"

namespace ABL {
namespace {
using namespace Screens;

// What is aimed at and how distances are measured. The lines put each choice in force themselves.
class TargetSettingsC : public FormC {
 public:
  explicit TargetSettingsC(GUI::ModelC* model) : FormC(HostText(HOST_Settings)) {
    Ptr<TBL::SurveyModelC> survey = dynamic_cast<TBL::SurveyModelC*>(model);
    SetModel(survey ? survey.p : new TBL::SurveyModelC);
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    constexpr int lines[] = {LINE_REFLECTOR,     LINE_REFLECTOR_HEIGHT,   LINE_REFLECTOR_CONSTANT,
                             LINE_DISTANCE_MODE, LINE_AVERAGED_DISTANCES, LINE_AIMING,
                             LINE_VISIBILITY};
    AddSurveyLines(page, lines, dynamic_cast<SurveyModelC*>(GetModel()));
  }
  bool Take() override { return true; }
};

// Turns the telescope by steps.
class JoystickC : public GUI::ControllerC {
 public:
  JoystickC() { SetTitle(Text(TXT_Joystick)); }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (GetDialog(DLG_Page)) return;
    auto* page = AddDialog(DLG_Page, std::make_unique<GUI::StandardDialogC>());
    m_step = AddLine(*page, CTRL_Step, Text(TXT_Step), LineT::IC_ComboBox);
    for (int i = 0; i < int(STEPS.size()); ++i) {
      m_step->GetComboBoxInputCtrl()->AddItem(GUI::Value2String(STEPS[size_t(i)], LineT::IC_Angle, true), i);
    }
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    SetFunctionKey(GUI::FK2, Text(TXT_Left), this);
    SetFunctionKey(GUI::FK3, Text(TXT_Right), this);
    SetFunctionKey(GUI::FK4, Text(TXT_Up), this);
    SetFunctionKey(GUI::FK5, Text(TXT_Down), this);
  }
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF2Pressed() override { Turn(-1, 0); }
  void OnF3Pressed() override { Turn(1, 0); }
  void OnF4Pressed() override { Turn(0, -1); }
  void OnF5Pressed() override { Turn(0, 1); }

 private:
  enum { DLG_Page = 1, CTRL_Step = 1 };
  static constexpr double GON = ZETA::PI / 200;
  static constexpr std::array STEPS{10 * GON, GON, 0.1 * GON, 0.01 * GON};
  void Turn(int right, int down) {
    std::shared_ptr<BusinessI> business;
    BusinessContainerC::Instance()->GetBusiness(BUSINESS_TURN, business);
    auto* telescope = dynamic_cast<TpsPositI*>(business.get());
    double hz = 0, v = 0;
    if (!telescope || !TBL::MeasurementC::CheckSensor(true) || !TPI::Sensor()->GetAngles(hz, v)) return;
    const double step = STEPS[size_t(GetChoice(m_step))];
    telescope->Posit(hz + right * step, v + (TPI::Sensor()->GetFace() == 2 ? -down : down) * step);
  }
  LineT* m_step = nullptr;
};

// The tilt along and across the telescope, followed while the instrument is levelled.
class LevelC : public FormC {
 public:
  LevelC() : FormC(Text(TXT_Level)) { m_tick.Attach(m_timer.GetSubject()); }
  void OnControllerActivated() override {
    FormC::OnControllerActivated();
    m_timer.Start(PERIOD_MS);
    ShowTilt(0, 0);
  }
  void OnControllerClosed(int result) override {
    m_timer.Stop();
    FormC::OnControllerClosed(result);
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_along = GUI::AddOutput(page, LineT::IC_Angle, Text(TXT_TiltAlong));
    m_across = GUI::AddOutput(page, LineT::IC_Angle, Text(TXT_TiltAcross));
  }
  bool Take() override { return true; }

 private:
  static constexpr int PERIOD_MS = 500;
  void ShowTilt(int, int) {
    TPI::MeasDataC data;
    const bool isRead = TPI::Sensor()->GetMeasurementRunning(TPI::Sensor()->GetMeasHandleLast(), data);
    SetNumber(m_along, isRead ? data.GetInclinationLength() : GMP::NaN());
    SetNumber(m_across, isRead ? data.GetInclinationCross() : GMP::NaN());
  }
  LineT *m_along = nullptr, *m_across = nullptr;
  BSS::TimerC m_timer;
  OBS::ObserverC m_tick{this, &LevelC::ShowTilt};
};

// The line that goes out for each stored point. Apps read the list of interfaces from it without showing it.
class RlxOutputC : public FormC {
 public:
  RlxOutputC() : FormC(Text(TXT_RlxOutput), 0) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    TBL::RlxOutputS output;
    output.Load();
    m_on = AddCheck(page, 1, Text(TXT_RlxOn));
    m_on->SetChecked(output.on);
    m_port = AddLine(page, 2, HostText(HOST_Interface), LineT::IC_ComboBox);
    for (int port = ApplRemoteInterfaceC::AI_Port1; port <= ApplRemoteInterfaceC::AI_ParlanceMode; ++port) {
      const StringC name = ApplRemoteInterfaceC::GetInterfacePort(ApplRemoteInterfaceC::ApplInterfaceT(port));
      m_port->GetComboBoxInputCtrl()->AddItem(name, port);
    }
    m_port->GetComboBoxInputCtrl()->SetSelectedId(output.port);
    m_wide = AddCheck(page, 3, Text(TXT_RlxWide));
    m_wide->SetChecked(output.wide);
  }
  bool Take() override {
    TBL::RlxOutputS output;
    output.Load();
    output.on = m_on->IsChecked();
    output.port = GetChoice(m_port);
    output.wide = m_wide->IsChecked();
    return QTN_ASSERT(output.Store());
  }

 private:
  GUI::CheckBoxCtrlC *m_on = nullptr, *m_wide = nullptr;
  LineT* m_port = nullptr;
};

// Correction of a distance for the refractive index of air, in ppm, against the instrument's reference atmosphere (12
// degrees Celsius, 1013.25 millibars). Group refractivity of Barrell and Sears for a carrier of 658 nm; dry air.
double GetAtmosphericPpm(double temperature, double pressure) {
  constexpr double groupRefractivity =
      287.604 + 3 * 1.6288 / (0.658 * 0.658) + 5 * 0.0136 / (0.658 * 0.658 * 0.658 * 0.658);
  constexpr double expansion = 1 / 273.15, referenceTemperature = 12, referencePressure = 1013.25;
  auto refractivity = [](double t, double p) { return groupRefractivity / (1 + expansion * t) * p / 1013.25; };
  return refractivity(referenceTemperature, referencePressure) - refractivity(temperature, pressure);
}

// Air and refraction, two pages.
class AtmosphereC : public GUI::ControllerC {
 public:
  AtmosphereC() { SetTitle(HostText(HOST_Atmosphere)); }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (GetDialog(DLG_Tabs)) return;
    m_corrections.Get();
    auto* tabs = AddDialog(DLG_Tabs, std::make_unique<GUI::TabbedDialogC>());
    auto* air = tabs->AddPage(std::make_unique<GUI::StandardDialogC>(), HostText(HOST_Atmosphere));
    m_temperature = AddLine(*air, CTRL_Temperature, Text(TXT_Temperature), LineT::IC_Temperature);
    m_temperature->GetValueInputCtrl()->SetRangeStd(COLDEST, HOTTEST);
    m_pressure = AddLine(*air, CTRL_Pressure, Text(TXT_Pressure), LineT::IC_Float);
    m_pressure->GetValueInputCtrl()->SetRangeStd(LOWEST_PRESSURE, HIGHEST_PRESSURE);
    m_humidity = AddLine(*air, CTRL_Humidity, Text(TXT_Humidity), LineT::IC_Float);
    m_humidity->GetValueInputCtrl()->SetRangeStd(0, 100);
    m_ppm = AddLine(*air, CTRL_Ppm, HostText(HOST_Ppm), LineT::IC_Float);
    SetNumber(m_temperature, m_corrections.GetDryTemperature());
    SetNumber(m_pressure, m_corrections.GetPressure());
    SetNumber(m_humidity, TPI::GetHumidity(m_corrections));
    SetNumber(m_ppm, m_corrections.GetPpmAtmospheric());
    auto* refraction = tabs->AddPage(std::make_unique<GUI::StandardDialogC>(), Text(TXT_Refraction));
    m_useRefraction = AddCheck(*refraction, CTRL_UseRefraction, Text(TXT_UseRefraction));
    m_useRefraction->SetChecked(m_corrections.IsRefractionOn());
    m_coefficient = AddLine(*refraction, CTRL_Coefficient, Text(TXT_Coefficient), LineT::IC_Float);
    TPI::CorrectionsC whenOn = m_corrections;  // while it is off, the coefficient in force is 0
    whenOn.UpdateFlags(TPI::CorrectionsC::CF_Refraction, 0);
    SetNumber(m_coefficient, whenOn.GetRefractionCoefficient());
    m_air = GetAir();
    m_airObserver.Attach(m_temperature->GetSubject());
    m_airObserver.Attach(m_pressure->GetSubject());
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override {
    constexpr int refractionFlag = TPI::CorrectionsC::CF_Refraction;
    auto* tabs = dynamic_cast<GUI::TabbedDialogC*>(GetDialog(DLG_Tabs));
    if (!tabs->ConfirmInput()) return;
    m_corrections.Get();  // the scale may be another one since
    m_corrections.SetDryTemperature(GetNumber(m_temperature));
    m_corrections.SetPressure(GetNumber(m_pressure));
    TPI::SetHumidity(m_corrections, GetNumber(m_humidity));
    m_corrections.SetPpmAtmospheric(float(GetNumber(m_ppm)));
    if (tabs->GetPageCount() > 1) {  // an app may have taken the second page away
      const bool use = m_useRefraction->IsChecked();
      m_corrections.UpdateFlags(use ? refractionFlag : 0, use ? 0 : refractionFlag);
      if (use) m_corrections.SetRefractionCoefficient(GetNumber(m_coefficient));
    }
    m_corrections.Activate();
    Close(GUI::EC_KEY_CONT);
  }

 private:
  static constexpr double LOWEST_PRESSURE = 300, HIGHEST_PRESSURE = 1100;  // millibars, from the highest summit down
  static constexpr double COLDEST = -60, HOTTEST = 60;                     // degrees Celsius
  enum {
    DLG_Tabs = 0,
    CTRL_Temperature = 1,
    CTRL_Pressure,
    CTRL_Ppm,
    CTRL_UseRefraction,
    CTRL_Coefficient,
    CTRL_Humidity
  };
  using AirT = std::pair<double, double>;
  AirT GetAir() const { return {GetNumber(m_temperature), GetNumber(m_pressure)}; }
  void OnAirTyped(int event, int) {  // a line only looked at leaves the ppm, which may be typed
    const AirT air = GetAir();
    if (event == GUI::CE_EditEnd && std::exchange(m_air, air) != air)
      SetNumber(m_ppm, GetAtmosphericPpm(air.first, air.second));
  }
  AirT m_air;
  TPI::CorrectionsC m_corrections;
  LineT *m_temperature = nullptr, *m_pressure = nullptr, *m_humidity = nullptr, *m_ppm = nullptr,
        *m_coefficient = nullptr;
  GUI::CheckBoxCtrlC* m_useRefraction = nullptr;
  OBS::ObserverC m_airObserver{this, &AtmosphereC::OnAirTyped};
};

// What turns a horizontal distance into one of the grid.
class ScaleC : public FormC {
 public:
  ScaleC() : FormC(HostText(HOST_Scale)) {}

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_corrections.Get();
    m_seaLevel = AddCheck(page, 1, Text(TXT_SeaLevel));
    m_projection = AddCheck(page, 2, Text(TXT_Projection));
    m_individual = AddLine(page, 3, HostText(HOST_Factor), LineT::IC_Float);
    m_individual->GetValueInputCtrl()->SetDecimalPlaces(FACTOR_DECIMALS);
    m_individual->GetValueInputCtrl()->SetRangeStd(SMALLEST_FACTOR, LARGEST_FACTOR);
    m_seaLevel->SetChecked(m_corrections.IsOn(TPI::CorrectionsC::CF_SeaLevel));
    m_projection->SetChecked(m_corrections.IsOn(TPI::CorrectionsC::CF_Projection));
    SetNumber(m_individual, TPI::CorrectionsC::ConvertPPMToScaleFactor(m_corrections.GetPpmIndividual()));
  }
  bool Take() override {
    using C = TPI::CorrectionsC;
    const int on = (m_seaLevel->IsChecked() ? C::CF_SeaLevel : 0) | (m_projection->IsChecked() ? C::CF_Projection : 0);
    m_corrections.Get();  // the air may be another one since
    m_corrections.UpdateFlags(on | C::CF_Individual, (C::CF_SeaLevel | C::CF_Projection) & ~on);
    m_corrections.SetScaleFactor(GetNumber(m_individual));
    m_corrections.ReduceAtStation();
    m_corrections.Activate();
    return true;
  }

 private:
  static constexpr int FACTOR_DECIMALS = 8;
  static constexpr double SMALLEST_FACTOR = 0.9, LARGEST_FACTOR = 1.1;
  TPI::CorrectionsC m_corrections;
  GUI::CheckBoxCtrlC *m_seaLevel = nullptr, *m_projection = nullptr;
  LineT* m_individual = nullptr;
};

const ControllerFactoryC<TargetSettingsC, CTL_TARGET_SETTINGS> s_target;
const ControllerFactoryC<JoystickC, CTL_JOYSTICK> s_joystick;
const ControllerFactoryC<LevelC, CTL_LEVEL> s_level;
const ControllerFactoryC<RlxOutputC, CTL_ID_RLX_OUTPUT> s_rlx;
const ControllerFactoryC<AtmosphereC, CTL_ATMOSPHERE> s_atmosphere;
const ControllerFactoryC<ScaleC, CTL_SCALE> s_scale;
}
}
