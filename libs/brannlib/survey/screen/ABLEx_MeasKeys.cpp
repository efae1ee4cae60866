#include "brannlib/survey/screen/ABLEx_MeasKeys.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "gui/Message.h"

namespace TBLEx {
namespace {
constexpr unsigned APP_MEASURING = 3, TXT_NoTotalStation = 7306;  // the words of the measuring layer
}

MeasKeysC::MeasKeysC(TBL::MeasurementC& measurement, GUI::ControllerC& screen) : MeasKeysC(measurement, screen, {}) {}

MeasKeysC::MeasKeysC(TBL::MeasurementC& measurement, GUI::ControllerC& screen, const OptionsT& options)
    : m_measurement(measurement), m_screen(screen), m_options(options), m_shared(&measurement) {
  m_onInstrument.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Power));
  m_onShared.Attach(m_shared.GetSubject());
}

void MeasKeysC::OnInstrument(int, int) {
  const bool isConnected = TPI::Sensor()->IsConnected();
  if (isConnected == m_isConnected || !m_screen.IsActive()) return;
  if (!isConnected) GUI::ShowInfo({APP_MEASURING, TXT_NoTotalStation});
  m_measurement.UpdateDisplay(m_measurement.GetMeasState());
}

void MeasKeysC::OnShared(int, int) {
  if (m_screen.IsActive()) m_measurement.UpdateDisplay(m_measurement.GetMeasState());
}

std::array<MeasKeysC::KeyT, 3> MeasKeysC::KeysOf(TBL::SurveyStateT state) const {
  if (m_blocked) return {};
  TPI::InstrumentInfoC instrument;
  const uint32_t capabilities = instrument.Get() ? instrument.GetCapabilities() : 0;
  // One that is lost at the moment comes back: the keys say so.
  if (TPI::Sensor()->IsConnected() && !(capabilities & TPI::CAP_Distance)) {
    const bool turn = m_options.TurnWithoutEdm && (capabilities & (TPI::CAP_Motors | TPI::CAP_Aiming));
    return {turn ? KeyT{ChangeFace, HOST_TurnTo} : KeyT{}, KeyT{}, KeyT{Store, HOST_Store}};
  }
  switch (state) {
    case TBL::SS_Ready:
      if (m_sharedTracking) return {KeyT{TakeOver, HOST_Measure}};
      return {KeyT{All, unsigned(m_options.AllText)}, KeyT{Distance, HOST_Distance}, KeyT{Store, HOST_Store}};
    case TBL::SS_Tracking:
      if (m_options.StopFirst) return {KeyT{Stop, HOST_Stop}, KeyT{}, KeyT{Store, HOST_Store}};
      return {KeyT{Store, HOST_Store}, KeyT{Stop, HOST_Stop}};
    case TBL::SS_Averaging:
      return {KeyT{Stop, HOST_Stop}, KeyT{Restart, HOST_Clear}};
  }
  return {};
}

void MeasKeysC::Layout(TBL::SurveyStateT state) {
  m_isConnected = TPI::Sensor()->IsConnected();
  if (state == TBL::SS_Ready) m_sharedTracking = m_shared.HasSharedTracking();
  ShowAveragingDialog(state == TBL::SS_Averaging);
  m_keys = KeysOf(state);
  for (int key = GUI::FK1; key <= GUI::FK3; ++key) {
    const KeyT& shown = m_keys[key];
    if (shown.action == None)
      m_screen.SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
    else
      m_screen.SetFunctionKey(key, HostText(shown.text), &m_screen);
  }
  m_screen.RefreshFunctionKeys();
}

void MeasKeysC::ShowAveragingDialog(bool show) {
  const int id = m_options.AveragingDialog;
  if (show && m_screen.GetActiveDialogID() != id) {
    if (!m_screen.GetDialog(id))
      QTN_ASSERT(m_screen.AddDialog(id, std::make_unique<TBL::DistAvgDlgC>(m_measurement.GetSurveyModel())));
    QTN_ASSERT(m_screen.SetActiveDialog(id));
  } else if (!show && m_screen.GetDialog(id)) {  // the user may have opened another page over it
    QTN_ASSERT(m_screen.GetDialog(id)->Close(GUI::EC_KEY_CONT));
  }
}

void MeasKeysC::SetBlocked(bool blocked) {
  if (blocked && m_measurement.IsMeasuring()) m_measurement.StopMeas();
  m_blocked = blocked;
  Layout(m_measurement.GetMeasState());
}

void MeasKeysC::PressF1() { Press(0); }
void MeasKeysC::PressF2() { Press(1); }
void MeasKeysC::PressF3() { Press(2); }

void MeasKeysC::MeasureOrStore() {
  if (m_measurement.GetMeasState() == TBL::SS_Ready)
    PressF1();
  else
    m_measurement.ExecuteStore();
}

// Where the measurement refuses, the user knows why.
void MeasKeysC::Press(int key) {
  switch (m_keys[key].action) {
    case None:
      break;
    case All:
      m_measurement.ExecuteAll();
      break;
    case Distance:
      m_measurement.StartDist();
      break;
    case Store:
      m_measurement.ExecuteStore();
      break;
    case Stop:
      m_measurement.StopMeas();
      break;
    case Restart:
      m_measurement.RestartAveraging();
      break;
    case TakeOver:
      if (!m_shared.Start()) m_measurement.ExecuteAll();  // it has ended while this screen was covered
      break;
    case ChangeFace:
      ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_CHANGE_FACE_ID);
      break;
  }
}

bool MeasKeysC::OnDialogClosed(int id, int result) {
  if (id != m_options.AveragingDialog) return false;
  if (result == GUI::EC_KEY_ESC || result == GUI::EC_KEY_QUIT) m_measurement.ContinueAfterAveraging();
  m_screen.RemoveDialog(id);
  return true;
}

bool MeasKeysC::StopOnBack() {
  if (!m_measurement.IsMeasuring()) return false;
  m_measurement.StopMeas();
  return true;
}

bool MeasKeysC::HasSharedTracking() const { return m_sharedTracking; }
}

namespace GBLEx {

MeasKeysC::MeasKeysC(GBL::MeasurementC& measurement, GUI::ControllerC& screen) : MeasKeysC(measurement, screen, {}) {}
MeasKeysC::MeasKeysC(GBL::MeasurementC& measurement, GUI::ControllerC& screen, const OptionsT& options)
    : m_measurement(measurement), m_screen(screen), m_options(options) {}

void MeasKeysC::Layout(GBL::SurveyStateT state) {
  const int action = state == GBL::SS_Ready ? HOST_Measure : state == GBL::SS_Measuring ? HOST_Stop : HOST_Store;
  m_screen.SetFunctionKey(GUI::FK1, HostText(action), &m_screen);
  m_measurement.GetKeyHandler()->SetKey(GUI::SHFK3, &m_screen);
  const auto* model = m_measurement.GetSurveyModel();
  if (m_options.PointIdKey && model) {
    if (state == GBL::SS_Ready)
      m_screen.SetFunctionKey(
          GUI::SHFK5,
          HostText(model->GetPointIdMode() == ABL::PointIdModelC::PI_Individual ? HOST_RunningId : HOST_IndividualId),
          &m_screen);
    else
      m_screen.RemoveFunctionKey(GUI::SHFK5);
  }
  m_screen.RefreshFunctionKeys();
}

void MeasKeysC::PressF1() {
  const StringC noPosition = GUI::GetHostMessage(MESSAGE_NoReceiverPosition, 0);
  switch (m_measurement.GetMeasState()) {
    case GBL::SS_Ready:
      if (!m_measurement.IsPointIdEmpty() && !m_measurement.StartOccupation()) GUI::ShowInfo(noPosition);
      break;
    case GBL::SS_Measuring:
      if (!m_measurement.StopOccupation()) GUI::ShowInfo(noPosition);
      break;
    case GBL::SS_Measured:
      m_measurement.Store();
      break;
  }
}

void MeasKeysC::PressSHF3() {
  GBL::KeyHandlerC& link = *m_measurement.GetKeyHandler();
  link.IsOn() ? link.SwitchOff() : link.SwitchOn();
  m_screen.RefreshFunctionKeys();
}

void MeasKeysC::PressSHF5() {
  if (m_options.PointIdKey && m_measurement.TogglePointIdMode()) Layout(m_measurement.GetMeasState());
}

void MeasKeysC::MeasureOrStore() { PressF1(); }

bool MeasKeysC::StopOnBack() {
  const GBL::SurveyStateT state = m_measurement.GetMeasState();
  if (state == GBL::SS_Ready) return false;
  // The sky was covered from the first second on: Stop has nothing to take the mean of.
  const bool isEmpty = state == GBL::SS_Measuring && m_measurement.GetSurveyModel()->GetEpoch().GetEpochCount() == 0;
  if (m_options.AskOnBack && !isEmpty) {
    if (state == GBL::SS_Measuring) {
      GUI::ShowInfo(HostText(HOST_StopFirst));
      return true;
    }
    const int answer = GUI::ShowHostMessage(MESSAGE_AskStorePoint);
    if (answer == GUI::MessageDialogC::MBR_Yes) m_measurement.Store();
    if (answer != GUI::MessageDialogC::MBR_No) return true;
  }
  m_measurement.AbortOccupation();
  m_measurement.GetSurveyModel()->SetQuickCode({});
  m_measurement.SetMeasState(GBL::SS_Ready);
  return true;
}
}
