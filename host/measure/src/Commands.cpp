// The instrument's commands by number. Each reports its end when the motion has ended.
#include "AtLoad.h"
#include "Camera.h"
#include "Instrument.h"
#include "Receiver.h"
#include "Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "measure/MeasError.h"
#include "measure/Setup.h"
#include "measure/SubControllers.h"

namespace {
using TPI::InstrumentC;
using enum ABL::HostCommandT;

bool Ended(int command) {
  GUI::AppMgntC::Instance()->CommandEnded(command);
  return true;
}
std::function<void(int)> Reporting(int command, int source) {
  return [command, source](int error) {
    if (error != TPI::ME_Void) TBL::MeasErrorHandlerC::Ask(error, source, true);
    Ended(command);
  };
}
using WhyNotT = std::function<StringC()>;  // empty: it can run
WhyNotT Needs(uint32_t capability) {
  return [capability] {
    const InstrumentC& instrument = InstrumentC::Instance();
    return !TPI::Sensor()->IsConnected() ? Text(T_NotConnected)
           : !instrument.Has(capability) ? Text(T_NotSupported)
           : instrument.IsOperating()    ? Text(T_Turning)
                                         : StringC();
  };
}
WhyNotT NeedsPrism(uint32_t capability) {
  return [canRun = Needs(capability)] {
    const StringC why = canRun();
    TPI::MeasConfigC config;
    if (!why.IsEmpty() || !config.Get() || !config.GetReflector().IsNone()) return why;
    return Text(HOST_Reflector) + L": " + config.GetReflectorName();
  };
}
bool Show(std::unique_ptr<GUI::ControllerC> controller, int command) {
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  return app->SetController(std::move(controller)) &&
         GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), command, command);
}

bool ToggleLock() {
  InstrumentC& instrument = InstrumentC::Instance();
  TPI::MeasConfigC config;
  if (!config.Get()) return false;
  const bool on = instrument.IsLocked();
  if (on) instrument.Unlock();
  if (!config.SetATRMode(on ? TPI::MeasDataC::AM_On : TPI::MeasDataC::AM_Lock) || !config.Activate()) return false;
  if (!on && !instrument.Lock()) TBL::MeasErrorHandlerC::Ask(TPI::ME_ATRNoPrismFoundSmallRange, TBL::ES_Lock, true);
  return Ended(CMD_LOCK);
}

bool ToggleFineAiming() {
  TPI::MeasConfigC config;
  if (!config.Get()) return false;
  const bool on = config.GetATRMode() == TPI::MeasDataC::AM_Off;
  if (!config.SetATRMode(on ? TPI::MeasDataC::AM_On : TPI::MeasDataC::AM_Off) || !config.Activate()) return false;
  GUI::ShowInfo(Text(HOST_Aiming) + L": " + Text(on ? T_Automatic : T_ByHand));  // most pages don't show it
  return Ended(CMD_FUNC_ULTRA_FINE_AIM_TOGGLE_ID);
}

// Search window, then the search.
class SearchWindowControllerC : public GUI::ControllerC {
 public:
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    m_config.Get();
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    const auto add = [&](unsigned caption, double value) {
      auto* line = dialog->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Angle));
      line->SetCaption(Text(caption));
      line->GetValueInputCtrl()->SetRangeStd(SIM::GON, 2 * ZETA::PI);
      line->GetValueInputCtrl()->SetValue(value);
      return line;
    };
    m_hz = add(HOST_HorizontalAngle, m_config.GetSearchWindowRangeHz());
    m_v = add(HOST_VerticalAngle, m_config.GetSearchWindowRangeV());
    AddDialog(1, std::move(dialog));
    SetFunctionKey(GUI::FK1, Text(HOST_Start), this);
  }
  void OnF1Pressed() override {
    m_config.SetSearchWindowRangeHz(m_hz->GetValueInputCtrl()->GetValue());
    m_config.SetSearchWindowRangeV(m_v->GetValueInputCtrl()->GetValue());
    m_config.Activate();
    if (AddController(1, std::make_unique<TBL::PrismSearchControllerC>(0))) SetActiveController(1);
  }
  void OnActiveControllerClosed(int id, int result) override {
    GUI::ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
    if (result == GUI::EC_KEY_CONT) Close(result);
  }

 private:
  TPI::PrismSearchConfigC m_config;
  GUI::ComboLineCtrlC *m_hz = nullptr, *m_v = nullptr;
};

// Satellites of this moment.
class SatellitesControllerC : public GUI::ControllerC {
 public:
  SatellitesControllerC() { GBL::ReceiverC::Instance().Use(true); }
  ~SatellitesControllerC() override { GBL::ReceiverC::Instance().Use(false); }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    for (unsigned caption : {T_Satellites, T_SatellitesUsed})
      m_lines.push_back(GUI::AddOutput(*dialog, GUI::ComboLineCtrlC::IC_Int, Text(caption)));
    m_plot = dialog->AddCtrl(std::make_unique<GUI::ImageCtrlC>());
    AddDialog(1, std::move(dialog));
    SetFunctionKey(GUI::FK1, Text(HOST_Ok), this);
    m_onEpoch.Attach(GBL::ReceiverC::Instance().GetSubject());
    OnEpoch(0, 0);
  }

 private:
  void OnEpoch(int, int) {
    unsigned available = 0, used = 0;
    GBL::ReceiverC::Instance().GetEpoch().data.GetSatInfo(available, used);
    m_lines[0]->GetValueInputCtrl()->SetValue(available);
    m_lines[1]->GetValueInputCtrl()->SetValue(used);
    StringC folder;
    if (!CPI::Sensor()->GetPath(CPI::deviceSystemMemory, CPI::ftTemp, folder)) return;
    const StringC file = folder + L"SkyPlot.jpg";
    if (TPI::WriteJpeg(file.ToPath(), PLOT, PLOT, DrawSky())) m_plot->SetImage(file);
  }

  // North is up, the zenith in the middle, a ring each 30 degrees; used satellites are green.
  static std::vector<uint32_t> DrawSky() {
    std::vector<uint32_t> rgb(size_t(PLOT) * PLOT, 0xFFFFFF);
    const double centre = PLOT / 2.0, radius = PLOT * 0.47;
    const auto dot = [&](double x, double y, int size, uint32_t colour) {
      for (int dy = -size; dy <= size; ++dy)
        for (int dx = -size; dx <= size; ++dx) {
          const int px = int(x) + dx, py = int(y) + dy;
          if (px >= 0 && py >= 0 && px < PLOT && py < PLOT) rgb[size_t(py) * PLOT + px] = colour;
        }
    };
    for (int ring = 1; ring <= 3; ++ring)
      for (int i = 0; i < 720; ++i)
        dot(centre + radius * ring / 3 * std::sin(i * ZETA::PI / 360),
            centre - radius * ring / 3 * std::cos(i * ZETA::PI / 360), 0, 0xB0B0B0);
    for (const auto& satellite : GBL::ReceiverC::Instance().GetSatellites()) {
      const double r = radius * (1 - satellite.elevation / (ZETA::PI / 2));
      dot(centre + r * std::sin(satellite.azimuth), centre - r * std::cos(satellite.azimuth), 4,
          satellite.used ? 0x20A040 : 0xC03020);
    }
    return rgb;
  }
  static constexpr int PLOT = 320;
  GUI::ImageCtrlC* m_plot = nullptr;
  std::vector<GUI::ComboLineCtrlC*> m_lines;
  OBS::ObserverC m_onEpoch{this, &SatellitesControllerC::OnEpoch};
};

struct CommandS {
  int id;
  std::function<bool()> execute;
  WhyNotT whyNot;
};
class CommandFactoryC : public ABL::FunctionCommandFactoryC {
 public:
  explicit CommandFactoryC(const CommandS& command)
      : FunctionCommandFactoryC(command.id, command.execute, [&command] { return command.whyNot().IsEmpty(); }),
        m_command(command) {}
  StringC GetRefusal() const override { return m_command.whyNot(); }

 private:
  const CommandS& m_command;
};
const std::vector<CommandS>& Commands() {
  static const std::vector<CommandS> commands{
      {CMD_FINE_AIM, [] { return InstrumentC::Instance().Aim(Reporting(CMD_FINE_AIM, TBL::ES_Aiming)); },
       Needs(TPI::CAP_Aiming)},
      {CMD_FUNC_CHANGE_FACE_ID,
       [] { return InstrumentC::Instance().ChangeFace(Reporting(CMD_FUNC_CHANGE_FACE_ID, TBL::ES_Positioning)); },
       Needs(TPI::CAP_Motors)},
      {CMD_GUIDE_LIGHT,
       [] { return TPI::Sensor()->SetGuideLight(!TPI::Sensor()->IsGuideLightOn()) == 0 && Ended(CMD_GUIDE_LIGHT); },
       Needs(0)},
      {CMD_LOCK, ToggleLock, NeedsPrism(TPI::CAP_Lock)},
      {CMD_SEARCH_RIGHT, [] { return InstrumentC::Instance().Search(1, Reporting(CMD_SEARCH_RIGHT, TBL::ES_Aiming)); },
       Needs(TPI::CAP_Search)},
      {CMD_SEARCH_LEFT, [] { return InstrumentC::Instance().Search(2, Reporting(CMD_SEARCH_LEFT, TBL::ES_Aiming)); },
       Needs(TPI::CAP_Search)},
      {CMD_LASER_POINTER,
       [] {
         auto* sensor = TPI::Sensor();
         return (sensor->IsLaserPointerOn() ? sensor->DeactivateLaserPointer() : sensor->ActivateLaserPointer()) == 0 &&
                Ended(CMD_LASER_POINTER);
       },
       Needs(TPI::CAP_LaserPointer)},
      {CMD_FUNC_CONTINUE_OPEN_SETUP,
       [] { return ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_FUNC_START_NEW_SETUP); },
       [] { return TBL::STP::SetupHelperC::CanContinueOpenSetup() ? StringC() : Text(T_NoOpenSetup); }},
      {CMD_FUNC_ULTRA_FINE_AIM_TOGGLE_ID, ToggleFineAiming, NeedsPrism(TPI::CAP_Aiming)},
      {CMD_SEARCH_WINDOW, [] { return Show(std::make_unique<SearchWindowControllerC>(), CMD_SEARCH_WINDOW); },
       Needs(TPI::CAP_Search)},
      {CMD_SKY_PLOT, [] { return Show(std::make_unique<SatellitesControllerC>(), CMD_SKY_PLOT); },
       [] { return SIM::Scene().hasReceiver ? StringC() : Text(T_NoReceiver); }},
  };
  return commands;
}

const bool s_commands = AtLoad([] {
  static std::vector<std::unique_ptr<CommandFactoryC>> factories;
  for (const CommandS& command : Commands()) factories.push_back(std::make_unique<CommandFactoryC>(command));
});
}
