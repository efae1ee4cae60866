#include "measure/Business.h"

#include "Camera.h"
#include "Instrument.h"
#include "Receiver.h"
#include "app/HostNumbers.h"
#include "base/Cpi.h"
#include "measure/Setup.h"

namespace ABL {
namespace {
using TPI::InstrumentC;

class GpsPositionHelperC : public GpsPositionHelperI {
 public:
  ~GpsPositionHelperC() override { Stop(); }
  void Start() override {
    if (std::exchange(m_started, true)) return;
    GBL::ReceiverC::Instance().Use(true);
    m_onEpoch.Attach(GBL::ReceiverC::Instance().GetSubject());
  }
  void Stop() override {
    if (!std::exchange(m_started, false)) return;
    m_onEpoch.Detach();
    GBL::ReceiverC::Instance().Use(false);
  }
  OBS::SubjectC& GetSubject() override { return m_subject; }
  bool GetPosition(uint16_t event, int, SDI::PositionC& position, SDI::GPSMeasDataC& data) override {
    const auto& epoch = GBL::ReceiverC::Instance().GetEpoch();
    if (event == 0 || event != epoch.number || epoch.position.GetNumOfDimensions() < 2) return false;
    position = epoch.position;
    data = epoch.data;
    return true;
  }

 private:
  void OnEpoch(int number, int) { m_subject.Notify(number); }
  bool m_started = false;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_onEpoch{this, &GpsPositionHelperC::OnEpoch};
};

class TpsSensorHelperC : public TpsSensorHelperI {
 public:
  bool HasFeature(int feature) override {
    static const std::map<int, uint32_t> needs{{0, TPI::CAP_Distance},     {1, TPI::CAP_Motors},
                                               {2, TPI::CAP_Search},       {3, 0},
                                               {6, TPI::CAP_LaserPointer}, {18, TPI::CAP_Search}};
    const auto it = needs.find(feature);
    return it != needs.end() && InstrumentC::Instance().Has(it->second);
  }
  bool CanContinueOpenSetup() override { return TBL::STP::SetupHelperC::CanContinueOpenSetup(); }
  bool GetStationPosition(SDI::PositionC& position) override {
    TPI::InstrumentSetupC setup;
    if (!setup.Get() || setup.GetStationId().IsEmpty()) return false;
    position = setup.GetStationPosition();
    return true;
  }
};

class TpsPositionHelperC : public TpsPositionHelperI {
 public:
  void Start() override { m_onTurn.Attach(InstrumentC::Instance().GetSubject(TPI::SensorC::SU_Direction)); }
  void Stop() override { m_onTurn.Detach(); }
  OBS::SubjectC& GetSubject() override { return m_subject; }
  bool GetMeasurement(int event, int, TPI::MeasDataC& data) override {
    return TPI::Sensor()->GetMeasurementRunning(uint16_t(event), data);
  }

 private:
  void OnTurn(int handle, int flags) { m_subject.Notify(handle, flags); }
  OBS::SubjectC m_subject;
  OBS::ObserverC m_onTurn{this, &TpsPositionHelperC::OnTurn};
};

class TpsPositC : public TpsPositI {
 public:
  bool Posit(double hz, double v) override {
    return InstrumentC::Instance().Has(TPI::CAP_Motors) && InstrumentC::Instance().Turn(hz, v, [](int) {});
  }
};

template <class T, int Id, bool Gnss>
class FactoryC : public BusinessFactoryC<T, Id> {
 public:
  bool IsPermitted() const override { return Gnss ? SIM::Scene().hasReceiver : SIM::Scene().hasTps; }
};
const FactoryC<GpsPositionHelperC, BUSINESS_GNSS_POSITION, true> s_gpsPosition;
const FactoryC<TpsSensorHelperC, BUSINESS_TPS_SENSOR, false> s_tpsSensor;
const FactoryC<TpsPositionHelperC, BUSINESS_TPS_POSITION, false> s_tpsPosition;
const FactoryC<TpsPositC, BUSINESS_TURN, false> s_tpsPosit;
}

// ---- handheld laser meter

RangeletHelperC::RangeletHelperC() : m_alive(std::make_shared<bool>(true)) {}
RangeletHelperC::~RangeletHelperC() = default;
bool RangeletHelperC::IsPresent() const { return SIM::Scene().rangeletDistance.has_value(); }
bool RangeletHelperC::IsReady() const { return m_enabled && IsPresent(); }
void RangeletHelperC::Init() {
  m_distance.reset();
  m_inclination.reset();
}
bool RangeletHelperC::Enable(bool on) {
  m_enabled = on && IsPresent();
  return m_enabled == on;
}
bool RangeletHelperC::PerformMeasurement() {
  if (!IsReady()) return false;
  Init();
  BSS::EventQueueC::Ui().Post([this, alive = std::weak_ptr(m_alive)] {
    if (alive.expired()) return;
    m_distance = SIM::Scene().rangeletDistance;
    m_inclination = SIM::Scene().rangeletInclination;
    m_subject.Notify(m_distance ? 0 : 1);
  });
  return true;
}
OBS::SubjectC& RangeletHelperC::GetSubject() { return m_subject; }
bool RangeletHelperC::IsMeasurementValid() const { return m_distance.has_value(); }
double RangeletHelperC::GetSlopeDistance() const { return m_distance.value_or(NAN); }
bool RangeletHelperC::IsInclinationValid() const { return m_inclination.has_value(); }
double RangeletHelperC::GetInclination() const { return m_inclination.value_or(NAN); }
// This meter measures from the back of the controller, which hangs in front of the pole and beside it.
bool RangeletHelperC::GetRangeletEDMOffsets(double& frontController, double& backController, double& frontPole,
                                            double& backPole) {
  frontController = -0.15;
  backController = 0;
  frontPole = 0.02;
  backPole = 0.052;
  return IsPresent();
}
void RangeletHelperC::GetLateralOffsets(double& left, double& right) {
  left = 0.12;
  right = 0.08;
}

namespace {
constexpr int WIDTH = 320, HEIGHT = 240;
constexpr double FIELD = 20 * SIM::GON;

// From the top of the rover's pole, where the laser meter points.
std::vector<uint32_t> LaserView() {
  const SIM::SceneS& scene = SIM::Scene();
  SIM::PlaceC from = scene.rover.ground;
  from.height += scene.rover.pole;
  const double azimuth = scene.heading.value_or(0), zenith = ZETA::PI / 2 - scene.rangeletInclination.value_or(0);
  auto rgb = TPI::Render(
      [&](double hz, double v) {
        return SIM::RayC{from, azimuth + hz, zenith + v};
      },
      FIELD, WIDTH, HEIGHT);
  for (int i = -20; i <= 20; ++i) {
    rgb[size_t(HEIGHT / 2) * WIDTH + WIDTH / 2 + i] = 0xFF0000;
    rgb[size_t(HEIGHT / 2 + i) * WIDTH + WIDTH / 2] = 0xFF0000;
  }
  return rgb;
}
}

RangeletCameraDlgC::RangeletCameraDlgC(int dlgId)
    : m_onTimer(std::make_unique<OBS::ObserverC>(this, &RangeletCameraDlgC::Refresh)) {
  SetId(dlgId);
  m_image = AddCtrl(std::make_unique<GUI::ImageCtrlC>());
  m_onTimer->Attach(m_timer.GetSubject());
}
bool RangeletCameraDlgC::IsAvailable() const { return SIM::Scene().rangeletDistance.has_value(); }
void RangeletCameraDlgC::OnShow() {
  GUI::StandardDialogC::OnShow();
  Refresh(0, 0);
  m_timer.Start(1000);
}
void RangeletCameraDlgC::OnDialogClosed(int result) {
  m_timer.Stop();
  GUI::StandardDialogC::OnDialogClosed(result);
}
void RangeletCameraDlgC::Refresh(int, int) {
  StringC folder;
  if (!IsAvailable() || !CPI::Sensor()->GetPath(CPI::deviceSystemMemory, CPI::ftTemp, folder)) return m_image->Clear();
  const StringC file = folder + L"LaserView.jpg";
  if (TPI::WriteJpeg(file.ToPath(), WIDTH, HEIGHT, LaserView())) m_image->SetImage(file);
}

bool FusionSensorC::IsAvailable() const { return SIM::Scene().heading.has_value(); }
bool FusionSensorC::GetHeading(double& azimuth, double& sigma) {
  if (!IsAvailable()) return false;
  azimuth = *SIM::Scene().heading;
  sigma = 2 * ZETA::PI / 180;
  return true;
}

LinkImageHandlerI::~LinkImageHandlerI() = default;
}
