#include "stream/PLF_LiveFeed.h"

#include "PLF_Texts.h"
#include "app/AppSystemInfo.h"
#include "base/Clock.h"
#include "gui/Message.h"
#include "job/Application.h"
#include "measure/MeasResults.h"
#include "records/PLF_Records.h"
#include "stream/PLF_StreamPage.h"

namespace PLF {
namespace {
enum FailureT { F_File = 1, F_Copy, F_Record, F_Link };

// How well the two clocks went together, for later readers of the job.
class StreamingSyncAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "ApplLiveFeed"; }
  void SetResults(int count, int meanDrift, const LinkDelayC& link) {
    StoreValue("_NumTimeStamps", {ODM::DbVariantC::VT_ULong, count});
    StoreValue("_AvgTimeStamps", {ODM::DbVariantC::VT_Long, meanDrift});
    StoreValue("_NumTimesSync", {ODM::DbVariantC::VT_ULong, link.GetCount()});
    StoreValue("_AvgTimeSyncDiff", {ODM::DbVariantC::VT_Long, link.GetMean()});
    StoreValue("_StdTimeSyncDiff", {ODM::DbVariantC::VT_Long, link.GetDeviation()});
    StoreValue("_EdmClockDrift", {ODM::DbVariantC::VT_Long, 0});
  }
};

bool IsContinuous(const TPI::MeasConfigC& config) {
  return TPI::MeasDataC::EDMIsInTrackingMode(TPI::MeasDataC::EDMModeT(config.GetEDMMode()));
}
}

LiveFeedC::LiveFeedC(GUI::ControllerC* survey, PLFConfigModelC* config, GUI::FunctionKeyI* settingsKey)
    : SurveyFollowerC(survey),
      m_measurement(dynamic_cast<TBL::MeasurementC&>(*survey)),
      m_config(config),
      m_requests(*survey, *this, *config),
      m_output(m_requests, *config),
      m_condition(*config) {
  m_onFailed.Attach(m_failed);
  m_onBegin.Attach(m_begin);
  m_onLink.Attach(m_requests.GetChannel().GetSubject());
  m_onPause.Attach(m_pause.GetSubject());
  AddPage(std::make_unique<LiveFeedDlgC>(*this, *m_measurement.GetSurveyModel(), settingsKey),
          Text(L_PLF_APPLICATION_NAME), {});
}

// Who has chosen another distance mode than that of the stream keeps it.
LiveFeedC::~LiveFeedC() {
  TPI::MeasConfigC chosen, former;
  const bool isChosen = chosen.Get() && !IsContinuous(chosen);
  m_userSettings.Restore();
  if (!isChosen || !former.Get() || former.GetEDMMode() == chosen.GetEDMMode()) return;
  former.SetEDMMode(chosen.GetEDMMode());
  former.SetAvgNumber(chosen.GetAvgNumber());
  former.Activate();
}

void LiveFeedC::OnReady() {
  Open();
  m_onJob.Attach(ABL::AppSystemInfoC::Instance()->GetSubject());
  if (m_config->AutoStart) m_begin.Post(0);
  m_changed.Notify(0);
}
// The port of the serial output is taken only while it is needed: stored points go there, too.
void LiveFeedC::Open() {
  m_measurement.GetMeasResults()->SetRlxOutput(!IsSerialOutput() || !m_isOn);
  if (IsSerialOutput() && !m_isOn)
    m_requests.Disconnect();
  else
    m_output.Open();
}
bool LiveFeedC::IsSerialOutput() const { return m_config->Interface == LKI_RlxOutput; }

void LiveFeedC::OnConfigured() {
  m_condition.Reset();
  OnJobChosen(0, 0);
}
void LiveFeedC::OnJobChosen(int, int) {
  Open();
  m_changed.Notify(0);
}

StringC LiveFeedC::GetStatus() const {
  StringC text;
  if (m_onMeasured.IsAttached() && !m_isSynchronised && m_delay.GetIntervalCount() > 0 && !m_delay.HasRhythm())
    text.Format(Text(L_PLF_SYNC_REMOTECONNECTION), m_delay.GetIntervalCount(), LinkDelayC::INTERVALS);
  else if (m_onMeasured.IsAttached() && !m_isSynchronised && m_clocks.count > 0)
    text.Format(Text(L_PLF_SYNC_SYSTEM), m_delay.HasRhythm() ? m_delay.GetCount() : m_clocks.count, m_config->NumSync);
  else if (IsSerialOutput() && !m_isOn)
    text = {};
  else if (!m_output.IsOpen())
    text = Text(V_PLF_NOT_CONNECTED);
  else
    text = Text(m_config->HasChannel() ? V_PLF_CONNECTED : V_PLF_FILE_OPEN);
  return text;
}

// ---- on and off

bool LiveFeedC::Start() {
  using BoxT = GUI::MessageDialogC;
  const bool isContinuous = IsContinuous(m_measurement.GetSurveyModel()->GetMeasConfig());
  if (!isContinuous && m_config->NumSync > 0 && !m_isSynchronised &&
      GUI::ShowMessage(BoxT::MT_Warning, 8056, Text(M_PLF_WARNING_SINGLE_MEAS), BoxT::MBR_Ok | BoxT::MBR_Stop) ==
          BoxT::MBR_Stop)
    return false;
  m_isOn = true;
  m_isGapTold = false;
  if (!m_output.IsOpen()) Open();
  m_isSynchronised = m_isSynchronised || !isContinuous || m_config->NumSync == 0;
  m_condition.Reset();
  m_storedPoint = m_measurement.GetSurveyModel()->GetStoredPoint();
  m_onMeasured.Detach();  // the clocks may be under way already
  m_onMeasured.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Distance));
  m_onSurvey.Attach(m_measurement.GetSurveyModel()->GetSubject());
  m_changed.Notify(0);
  return true;
}

void LiveFeedC::Stop() {
  m_onMeasured.Detach();
  m_onSurvey.Detach();
  m_isOn = false;
  if (IsSerialOutput()) Open();
  if (!m_isSynchronised) ForgetClocks();
  m_changed.Notify(0);
}

void LiveFeedC::StartTracking() {
  TBL::SurveyModelC& survey = *m_measurement.GetSurveyModel();
  TPI::MeasConfigC config = survey.GetMeasConfig();
  if (!IsContinuous(config)) config.SetEDMMode(TPI::MeasDataC::EM_Tracking);
  TPI::InstrumentInfoC instrument;
  if (config.GetEDMKind() == TPI::MeasDataC::EK_IR && instrument.Get() &&
      (instrument.GetCapabilities() & TPI::CAP_Lock))
    config.SetATRMode(TPI::MeasDataC::AM_Lock);
  using GuardT = TBLEx::MeasConfigGuardC;
  m_userSettings.Keep(GuardT::EdmMode | GuardT::Atr);
  survey.SetMeasConfig(config, false, true);
  if (Start()) m_measurement.StartDist();
}

// ---- clocks

void LiveFeedC::ForgetClocks() {
  m_clocks = {};
  m_delay = {};
  m_asked.reset();
  m_pause.Stop();
  m_onAnswer.Detach();
  m_isSynchronised = false;
}

void LiveFeedC::MeasureLink() {
  if (m_isOn) return;
  if (!IsContinuous(m_measurement.GetSurveyModel()->GetMeasConfig())) return GUI::ShowInfo(Text(I_PLF_NEEDS_TRACKING));
  ForgetClocks();
  m_onMeasured.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Distance));
  if (m_measurement.GetMeasState() != TBL::SS_Tracking) GUI::ShowInfo(Text(I_PLF_START_DISTANCES));
  m_changed.Notify(0);
}

// The rhythm of the link comes first. Then the clocks are compared while the instrument is asked for the delay.
void LiveFeedC::CompareByRadio(uint32_t stamp, BSS::ClockTimeT now) {
  const int passed = int((now - m_clocks.lastTick).count());
  if (!m_delay.HasRhythm()) {
    if (m_clocks.lastTick != BSS::ClockTimeT{}) m_delay.AddInterval(passed);
  } else if (m_clocks.date == 0) {
    m_clocks.first = stamp;
    m_clocks.date = BSS::ClockC::Instance().NowUtc();
    m_onAnswer.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Settings));
    m_pause.Start(m_delay.GetPause(), false);
  } else {
    m_clocks.drift += passed - int(stamp - m_clocks.last);
    ++m_clocks.count;
  }
  m_clocks.last = stamp;
  m_clocks.lastTick = now;
  m_changed.Notify(0);
}

// The settings that it has already: it confirms them, and no measurement can become another one.
void LiveFeedC::AskInstrument(int, int) {
  TPI::MeasConfigC config;
  m_asked = BSS::ClockC::Instance().Tick();
  if (config.Get() && config.Activate()) return;
  m_asked.reset();
  m_pause.Start(m_delay.GetPause(), false);
}

void LiveFeedC::OnAnswer(int, int) {
  constexpr double day = 86'400'000;
  if (!m_asked) return;
  m_delay.AddDelay(int((BSS::ClockC::Instance().Tick() - *std::exchange(m_asked, std::nullopt)).count()));
  if (m_delay.GetCount() < m_config->NumSync) return m_pause.Start(m_delay.GetPause(), false);
  m_onAnswer.Detach();
  const int drift = m_clocks.count > 0 ? m_clocks.drift / m_clocks.count : 0;
  m_clocks.date -= (drift + m_delay.GetMean()) / day;
  m_isSynchronised = true;
  if (!m_isOn) m_onMeasured.Detach();
  StoreClocks(drift);
  GUI::ShowInfo(Text(M_PLF_SYNC_REMOTE_RESULTS, m_clocks.count, drift, m_delay.GetCount(), m_delay.GetMean(),
                     m_delay.GetDeviation()));
  m_changed.Notify(0);
}

bool LiveFeedC::CompareClocks(const TPI::MeasDataC& data) {
  constexpr int64_t anotherStart = 10'000;  // its clock begins anew with it
  const uint32_t stamp = data.GetTimeStampMs();
  const BSS::ClockTimeT tick = BSS::ClockC::Instance().Tick();
  const int64_t passed = (tick - m_clocks.lastTick).count(), passedThere = int64_t(stamp) - m_clocks.last;
  if (m_clocks.date > 0 && passed - passedThere > anotherStart) {  // not when this device has slept
    ForgetClocks();
    m_isSynchronised = m_config->NumSync == 0 || !IsContinuous(m_measurement.GetSurveyModel()->GetMeasConfig());
  }
  if (!m_isSynchronised && HasRadioLink()) return CompareByRadio(stamp, tick), false;
  if (m_clocks.date == 0) {
    m_clocks.first = stamp;
    m_clocks.date = BSS::ClockC::Instance().NowUtc();
  } else if (!m_isSynchronised) {
    m_clocks.drift += int(stamp - m_clocks.last) - int((tick - m_clocks.lastTick).count());
  }
  m_clocks.last = stamp;
  m_clocks.lastTick = tick;
  if (m_isSynchronised) return true;
  if (++m_clocks.count >= m_config->NumSync) {
    const int mean = m_clocks.drift / m_clocks.count;
    m_clocks.first += uint32_t(mean);
    m_isSynchronised = true;
    StoreClocks(mean);
    GUI::ShowInfo(Text(M_PLF_SYNC_RESULTS, m_clocks.count, mean));
  }
  m_changed.Notify(0);
  return m_isSynchronised;
}

void LiveFeedC::StoreClocks(int meanDrift) {
  const auto application = m_measurement.CreateApplication(L"ApplLiveFeed", ODM::DbApplicationC::AK_TPS, PLF_APP_ID, 2);
  if (!application.IsValid()) return;
  ABL::WriteToJob(application->GetDatabase(), [&] {
    StreamingSyncAccessorC record;
    if (!record.AttachResults(application)) return false;
    record.SetResults(m_clocks.count, meanDrift, m_delay);
    return true;
  });
}

// ---- records

void LiveFeedC::OnMeasured(int handle, int flags) {
  constexpr int newStamp = 0x2000;
  TPI::MeasDataC data;
  SDI::PositionC position;
  if (!(flags & newStamp) || !TPI::Sensor()->GetMeasurement(uint16_t(handle), data)) return;
  if (!CompareClocks(data) || !m_isOn || m_config->Condition == SC_StoredPoint) return;
  if (!TPI::Sensor()->GetPosition(uint16_t(handle), position)) return;
  const uint32_t ms = data.GetTimeStampMs();
  if (m_condition.IsDue(ms, GMP::ToPoint(position)) &&
      Send(data, position, m_measurement.GetSurveyModel()->GetPointId()))
    m_condition.OnSent(ms, GMP::ToPoint(position));
}

void LiveFeedC::OnSurvey(int, int) {
  const TBL::SurveyModelC& survey = *m_measurement.GetSurveyModel();
  const ODM::DbTechnicalPointRefC stored = survey.GetStoredPoint();
  if (!stored.IsValid() || stored == m_storedPoint) return;
  m_storedPoint = stored;
  // The device cannot write its own line for the point while the stream has the port.
  TBL::RlxOutputS output;
  const bool isOwed = IsSerialOutput() && output.Load() && output.on;
  if (m_config->Condition != SC_StoredPoint && !isOwed) return;
  m_isGapTold = m_isLossTold = false;  // the user reads it of each point
  Send(survey.GetMeasData(), stored->GetPosition(), stored->GetPointId());
}

bool LiveFeedC::Send(const TPI::MeasDataC& data, const SDI::PositionC& position, const StringC& id) {
  constexpr double day = 86'400'000;
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  StreamPointS point{id, data, position, clock.Now()};
  if (m_clocks.date > 0)
    point.time += m_clocks.date - clock.NowUtc() + double(int32_t(data.GetTimeStampMs() - m_clocks.first)) / day;
  const std::string record = m_config->Interface == LKI_RlxOutput ? FormatSerialOutput(point)
                                                                  : FormatRecord(m_config->Format, point, m_count + 1);
  if (record.empty() && !std::exchange(m_isGapTold, true)) m_failed.Post(F_Record);
  const bool hadCopy = !m_output.HasCopyFailed();
  const bool isSent = !record.empty() && m_output.Write(record);
  const bool isLost = !record.empty() && !isSent && m_config->HasChannel();
  if (isLost && !m_isLossTold) m_failed.Post(F_Link);
  m_isLossTold = isLost;
  if (m_output.HasFileFailed()) m_failed.Post(F_File);
  if (hadCopy && m_output.HasCopyFailed()) m_failed.Post(F_Copy);
  if (!isSent) return false;
  ++m_count;
  m_lastTime = point.time;
  m_changed.Notify(0);
  return true;
}

void LiveFeedC::OnFailure(int failure, int) {
  if (failure == F_Copy) return GUI::ShowInfo(Text(M_PLF_LOG_FULL));
  if (failure == F_Record) return GUI::ShowInfo(Text(I_PLF_NO_RECORD));
  if (failure == F_Link) return GUI::ShowInfo(Text(I_PLF_NOT_SENT));
  if (!m_isOn) return;
  Stop();
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, PLF_APP_ID, M_PLF_FILE_FULL, GUI::MessageDialogC::MBR_Ok, -1,
                   m_config->GetStreamFileName());
}
}
