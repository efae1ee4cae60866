#include "measure/SubControllers.h"

#include "Instrument.h"
#include "TblEngine.h"
#include "Texts.h"
#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "gui/ValueText.h"
#include "measure/MeasError.h"

namespace ATH {
int PlumbmetryMsgT::GetHeight(double& height) const {
  if (m_error) return CPI::RC_FAILED;
  height = m_height;
  return CPI::RC_OK;
}
}

namespace TBL {
using TPI::InstrumentC;

namespace {
constexpr int DLG_Motion = 1;
}

// ---- controllers that move the telescope

MotionControllerC::MotionControllerC() : m_alive(std::make_shared<bool>(true)) {}
MotionControllerC::~MotionControllerC() {
  if (m_moving) InstrumentC::Instance().Cancel();
}

GUI::TextCtrlC* MotionControllerC::GetPage() {
  if (!m_text) {
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    m_text = dialog->AddCtrl(std::make_unique<GUI::TextCtrlC>());
    AddDialog(DLG_Motion, std::move(dialog));
  }
  return m_text;
}

std::function<void(int)> MotionControllerC::Ended() {
  return [this, alive = std::weak_ptr(m_alive)](int error) {
    if (alive.expired() || !m_moving) return;
    m_moving = false;
    OnMotionEnded(error);
  };
}

void MotionControllerC::OnControllerActivated() {
  if (GUI::TextCtrlC* text = GetPage()) text->SetText(Text(GetPageText()));
  GUI::ControllerC::OnControllerActivated();
  m_moving = true;
  if (StartMotion()) return;
  m_moving = false;
  Close(GUI::EC_KEY_ESC);
}

void MotionControllerC::OnMotionEnded(int error) {
  const std::weak_ptr<bool> alive = m_alive;
  if (error != TPI::ME_Void && MeasErrorHandlerC::Ask(error, ES_Positioning, true, this) == HK_Repeat) {
    if (alive.expired()) return;
    m_moving = true;
    if (StartMotion()) return;
    m_moving = false;
  }
  if (!alive.expired()) Close(error == TPI::ME_Void ? GUI::EC_KEY_CONT : GUI::EC_KEY_ESC);
}

bool MotionControllerC::ConfirmClose(bool) {
  if (std::exchange(m_moving, false)) InstrumentC::Instance().Cancel();
  return true;
}
void MotionControllerC::OnControllerClosed(int result) {
  if (std::exchange(m_moving, false)) InstrumentC::Instance().Cancel();
  GUI::ControllerC::OnControllerClosed(result);
}

PositTelescopeControllerC::PositTelescopeControllerC() = default;
void PositTelescopeControllerC::SetAngles(double hz, double v) {
  m_hz = hz;
  m_v = v;
}
void PositTelescopeControllerC::SetHz(double hz) {
  m_hz = hz;
  m_v.reset();
}
unsigned PositTelescopeControllerC::GetPageText() const { return T_Turning; }
bool PositTelescopeControllerC::StartMotion() {
  InstrumentC& instrument = InstrumentC::Instance();
  return instrument.Has(TPI::CAP_Motors) &&
         instrument.Turn(m_hz, m_v.value_or(std::numeric_limits<double>::quiet_NaN()), Ended());
}

void ChangeFaceControllerC::SetAutoClose(bool on) { m_autoClose = on; }
unsigned ChangeFaceControllerC::GetPageText() const { return T_Turning; }
bool ChangeFaceControllerC::StartMotion() {
  return InstrumentC::Instance().Has(TPI::CAP_Motors) && InstrumentC::Instance().ChangeFace(Ended());
}
void ChangeFaceControllerC::OnMotionEnded(int error) {
  if (error != TPI::ME_Void || m_autoClose) return MotionControllerC::OnMotionEnded(error);
  GetPage()->SetText(Text(InstrumentC::Instance().GetFace() == 2 ? HOST_FaceII : HOST_FaceI));
}

// ---- prism search

PrismSearchC::PrismSearchC(int kind)
    : m_kind(kind), m_error(std::make_shared<int>(TPI::ME_Void)), m_running(std::make_shared<bool>(false)) {}
bool PrismSearchC::IsRunning() const { return *m_running; }
bool PrismSearchC::Start(std::function<void(int)> ended) {
  InstrumentC& instrument = InstrumentC::Instance();
  if (*m_running || !instrument.Has(TPI::CAP_Search)) return false;
  *m_running = instrument.Search(m_kind, [error = m_error, running = m_running, ended](int result) {
    *error = result;
    *running = false;
    ended(result);
  });
  return *m_running;
}
int PrismSearchC::Stop(int& answer) {
  answer = *m_error;
  if (!std::exchange(*m_running, false)) return CPI::RC_FAILED;
  InstrumentC::Instance().Cancel();
  InstrumentC::Instance().Read();  // the handle tells that the telescope has moved
  answer = *m_error = TPI::ME_AbortedOrOccupied;
  return CPI::RC_OK;
}

void PrismSearchControllerBaseC::OnSearchOperationEvent(int, int) {}

PrismSearchControllerC::PrismSearchControllerC(int kind) : m_search(kind) {}
PrismSearchControllerC::~PrismSearchControllerC() {
  int answer;
  if (m_moving) m_search.Stop(answer);
  m_moving = false;
}
unsigned PrismSearchControllerC::GetPageText() const { return T_Searching; }

void PrismSearchControllerC::OnControllerActivated() {
  m_reported = false;
  OnSearchOperationEvent(ABL::OE_Start, 0);
  MotionControllerC::OnControllerActivated();
  if (!m_moving && !std::exchange(m_reported, true)) OnSearchOperationEvent(ABL::OE_Fail, TPI::ME_AbortedOrOccupied);
}
bool PrismSearchControllerC::StartMotion() { return m_search.Start(Ended()); }

void PrismSearchControllerC::OnMotionEnded(int error) {
  if (std::exchange(m_reported, true)) return;
  const bool found = error == TPI::ME_Void;
  Close(found ? GUI::EC_KEY_CONT : GUI::EC_KEY_ESC);
  OnSearchOperationEvent(found ? ABL::OE_Success : ABL::OE_Fail, error);
}

bool PrismSearchControllerC::ConfirmClose(bool) {
  int answer = TPI::ME_Void;
  if (std::exchange(m_moving, false)) m_search.Stop(answer);
  if (!std::exchange(m_reported, true)) OnSearchOperationEvent(ABL::OE_Stop, answer);
  return true;
}

// ---- prism scan

namespace {
struct BandS {
  double low, high;  // zenith angles
};
std::vector<BandS> BandsOf(int choice) {
  const BandS central{80 * SIM::GON, 120 * SIM::GON}, upper{40 * SIM::GON, 80 * SIM::GON},
      lower{120 * SIM::GON, 160 * SIM::GON};
  switch (choice) {
    case 0:
      return {central, upper, lower};
    case 1:
      return {central, upper};
    case 2:
      return {central, lower};
    case 4:
      return {central};
    default:
      return {};
  }
}
}

PrismScanControllerC::PrismScanControllerC(int bands) : m_bands(bands) {}
void PrismScanControllerC::ShowMap(bool on) { m_showMap = on; }
unsigned PrismScanControllerC::GetPageText() const { return T_Searching; }

bool PrismScanControllerC::StartMotion() {
  InstrumentC& instrument = InstrumentC::Instance();
  return instrument.Has(TPI::CAP_Search) && instrument.Sweep(double(BandsOf(m_bands).size()), Ended());
}

void PrismScanControllerC::OnMotionEnded(int error) {
  if (error != TPI::ME_Void) return MotionControllerC::OnMotionEnded(error);
  InstrumentC& instrument = InstrumentC::Instance();
  TPI::PrismSearchConfigC search;
  if (!search.Get()) return MotionControllerC::OnMotionEnded(TPI::ME_AbortedOrOccupied);
  auto& regions = search.GetRegions();
  regions.clear();
  StringC text;
  for (const BandS& band : BandsOf(m_bands))
    for (const SIM::SightS& sight : instrument.FindPrisms(band.low, band.high)) {
      const uint32_t number = uint32_t(regions.size()) + 1;
      regions[number] = {
          sight.azimuth, sight.zenith, sight.distance, SIM::GON, SIM::GON, 10, StringC::Formatted(L"%d", number)};
      text += StringC::Formatted(L"%d   %s   %s   %s\n", number, GUI::Value2String(sight.azimuth, 15, true),
                                 GUI::Value2String(sight.zenith, 16, true), GUI::Value2String(sight.distance, 9, true));
    }
  search.Activate();
  if (!m_showMap) return MotionControllerC::OnMotionEnded(TPI::ME_Void);
  GetPage()->SetText(Text(T_Scanning, int(regions.size())) + L"\n" + text);
  SetFunctionKey(GUI::FK1, Text(HOST_Ok), this);
}

// ---- averaging of distances

DistAvgDlgC::DistAvgDlgC(SurveyModelC* model)
    : m_model(model), m_onModel(std::make_unique<OBS::ObserverC>(this, &DistAvgDlgC::OnModel)) {
  SetTitle(Text(T_Averaging));
  m_count = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Int, Text(T_Count));
  m_mean = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, Text(T_Mean));
  m_spread = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_Distance, Text(T_Spread));
  if (model) m_onModel->Attach(model->GetSubject());
}
void DistAvgDlgC::OnInitDialog() { GUI::StandardDialogC::OnInitDialog(); }

void DistAvgDlgC::OnModel(int event, int) {
  if (event != ABL::SE_MeasData) return;
  const TPI::MeasDataC& data = m_model->GetMeasData();
  const size_t count = size_t(std::max(0, data.GetDistanceCount()));
  if (!data.IsSlopeDistValid() || count == 0) return;
  if (count <= m_distances.size()) {  // began anew
    m_distances.clear();
    m_sum = 0;
  }
  const double sum = data.GetSlopeDist() * double(count);
  m_distances.push_back(count == m_distances.size() + 1 ? sum - m_sum : data.GetSlopeDist());
  m_sum = sum;
  RefreshControls();
}

void DistAvgDlgC::RefreshControls() {
  m_count->GetValueInputCtrl()->SetValue(double(m_distances.size()));
  if (m_distances.empty()) {
    m_mean->GetValueInputCtrl()->SetEmpty();
    m_spread->GetValueInputCtrl()->SetEmpty();
    return;
  }
  const double n = double(m_distances.size()), mean = std::accumulate(m_distances.begin(), m_distances.end(), 0.0) / n;
  double squares = 0;
  for (double distance : m_distances) squares += (distance - mean) * (distance - mean);
  m_mean->GetValueInputCtrl()->SetValue(mean);
  n > 1 ? m_spread->GetValueInputCtrl()->SetValue(std::sqrt(squares / (n - 1)))
        : m_spread->GetValueInputCtrl()->SetEmpty();
}

// ---- automatic instrument height

MeasurePlumbmetryC::~MeasurePlumbmetryC() = default;
OBS::SubjectC& MeasurePlumbmetryC::GetSubject() { return m_subject; }
bool MeasurePlumbmetryC::SetPlummetIntensity(int percent) {
  if (percent < 0 || percent > 100 || !TPI::Sensor()->IsConnected()) return false;
  m_intensity = percent;
  return true;
}
int MeasurePlumbmetryC::StartPlumbmetryMeasurement() {
  InstrumentC& instrument = InstrumentC::Instance();
  if (!instrument.Has(TPI::CAP_OwnHeight)) return CPI::RC_NOT_AVAILABLE;
  const bool started = instrument.Sweep(0.1, [this, alive = std::weak_ptr(m_alive)](int error) {
    if (alive.expired()) return;
    constexpr int UNRELIABLE = 252, NOT_LEVEL = 253;
    const int code = error == TPI::ME_Void                ? 0
                     : error == TPI::ME_InclineOutOfRange ? NOT_LEVEL
                     : error >= 252 && error <= 274       ? error
                                                          : UNRELIABLE;
    SIM::NoiseC noise(++SIM::Scene().shots);
    m_subject.Post(
        0, 0,
        BSS::TSK::MakeMsg<ATH::PlumbmetryMsgT>(SIM::Scene().station.instrumentHeight + noise(0.0005), uint16_t(code)));
  });
  return started ? CPI::RC_OK : CPI::RC_FAILED;
}

// ---- a tracking that another screen left running

ContinuousMeasurementCrossApps::ContinuousMeasurementCrossApps(MeasurementC* measurement)
    : m_measurement(measurement),
      m_onInstrument(std::make_unique<OBS::ObserverC>(this, &ContinuousMeasurementCrossApps::OnInstrument)) {
  using enum TPI::SensorC::SubjectT;
  for (const auto kind : {SU_Distance, SU_Settings, SU_Power}) m_onInstrument->Attach(TPI::Sensor()->GetSubject(kind));
}
bool ContinuousMeasurementCrossApps::HasSharedTracking() const {
  const bool isFree = m_measurement && m_measurement->GetMeasState() == SS_Ready;
  return isFree && TPI::Sensor()->IsTrackDistance() && InstrumentC::Instance().GetClaims() == 0;
}
bool ContinuousMeasurementCrossApps::Start() {
  if (!HasSharedTracking()) return false;
  m_measurement->m_engine->TakeOverTracking();
  return true;
}
void ContinuousMeasurementCrossApps::Stop() {
  if (!m_measurement) return;
  if (HasSharedTracking())
    InstrumentC::Instance().StopTracking();
  else
    m_measurement->StopMeas();
  OnInstrument(0, 0);
}
OBS::SubjectC& ContinuousMeasurementCrossApps::GetSubject() { return m_subject; }
void ContinuousMeasurementCrossApps::OnInstrument(int, int) {
  const bool shared = HasSharedTracking();
  if (std::exchange(m_shared, shared) != shared) m_subject.Notify(0, int(shared));
}
}
