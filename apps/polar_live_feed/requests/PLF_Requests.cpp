#include "requests/PLF_Requests.h"

#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "gui/Unattended.h"
#include "measure/SubControllers.h"

namespace PLF {
namespace {
enum CommandT {
  CMD_MeasDist = 1,
  CMD_StopMeas,
  CMD_StoreMeas,
  CMD_StartStream,
  CMD_StopStream,
  CMD_ReflectorSearch,
  CMD_Posit,
  CMD_Ntp,
  CMD_SetPointId,
  CMD_Import,
  CMD_ImportEx,
  CMD_LastCommand = 16
};
enum { CTL_PrismSearch = 15040, CTL_PositTelescope };
constexpr int TIME_DELAY = 100, TIME_DELAY_BY_RADIO = 250;  // milliseconds between the two times of an answer

std::set<unsigned> GetIds() {
  std::set<unsigned> ids;
  for (unsigned id = CMD_MeasDist; id <= CMD_LastCommand; ++id) ids.insert(id);
  return ids;
}

// Answers its request when it closes, however that comes about. Nobody may stand here: what fails goes to the peer.
template <class ControllerT>
class AnsweringT : public ControllerT {
 public:
  template <class... A>
  AnsweringT(IO::ComMessagePtr request, unsigned failure, A... args)
      : ControllerT(args...), m_request(std::move(request)), m_failure(failure) {
    m_errors.IgnoreSources({TBL::ES_Angles, TBL::ES_Lock, TBL::ES_Positioning, TBL::ES_Aiming});
  }
  void OnControllerActivated() override {
    m_errors.Activate();
    ControllerT::OnControllerActivated();
  }
  void OnControllerClosed(int result) override {
    m_errors.Deactivate();
    ControllerT::OnControllerClosed(result);
    m_request->Reply(result == GUI::EC_KEY_CONT ? unsigned(IO::RC_Ok) : m_failure);
  }

 private:
  IO::ComMessagePtr m_request;
  unsigned m_failure;
  TBLEx::MeasErrorHandlerC m_errors;
};

// The clock of the instrument, which runs on while it doesn't measure
bool GetStamp(uint32_t& ms) {
  TPI::MeasDataC now;
  if (!TPI::Sensor()->GetMeasurementRunning(TPI::Sensor()->GetMeasHandleLast(), now)) return false;
  ms = now.GetTimeStampMs();
  return ms != 0;
}
}

RequestsC::RequestsC(GUI::ControllerC& survey, StreamSwitchI& stream, const PLFConfigModelC& config)
    : ComAdapter({.ids = GetIds(),
                  .unknown = IO::RC_Failed,
                  .tooLong = IO::RC_Failed,
                  .unreadable = IO::RC_Failed,
                  .together = {CMD_Import, CMD_ImportEx}}),
      m_survey(survey),
      m_measurement(dynamic_cast<TBL::MeasurementC&>(survey)),
      m_stream(stream),
      m_config(config) {
  m_onDistance.Attach(m_measurement.GetDistProcSubject());
  m_onTimeDelay.Attach(m_timeDelay.GetSubject());
}

void RequestsC::ProcessMsg(const IO::ComMessagePtr& message) {
  const bool isInFront = IO::IsInFront(m_survey);
  const bool isReady = isInFront && !m_measurement.IsMeasuringPoint();  // the user's point goes on
  const GUI::UnattendedC alone;  // a question closes by itself, and the peer has its answer
  switch (message->GetId()) {
    case CMD_MeasDist:
      return isReady ? MeasureDistance(message) : void(message->Reply(RC_DistNotStarted));
    case CMD_StopMeas:
      // The distances may be those of a survey above by now.
      message->Reply(ABL::SurveyModelC::GetActive() == m_measurement.GetSurveyModel() && m_sight.Stop()
                         ? IO::RC_Ok
                         : IO::RC_Failed);
      return;
    case CMD_StoreMeas:
      message->Reply(isReady && IO::FinishEdit(m_survey) && m_measurement.IsDistanceMeasured() && m_measurement.Store()
                         ? unsigned(IO::RC_Ok)
                         : RC_DistMandatory);
      return;
    case CMD_StartStream:
      message->Reply(m_stream.IsOn()                 ? unsigned(RC_StreamIsOn)
                     : isInFront && m_stream.Start() ? unsigned(IO::RC_Ok)
                                                     : RC_StreamNotStarted);
      return;
    case CMD_StopStream:
      if (!m_stream.IsOn()) return void(message->Reply(RC_StreamIsOff));
      m_stream.Stop();
      message->Reply(m_stream.IsOn() ? unsigned(RC_StreamNotStopped) : unsigned(IO::RC_Ok));
      return;
    case CMD_ReflectorSearch:
      return isReady ? SearchPrism(message) : void(message->Reply(RC_SearchNotStarted));
    case CMD_Posit:
      return isReady ? TurnTelescope(message) : void(message->Reply(RC_PositNotStarted));
    case CMD_Ntp:
      return TellTime(message);
    case CMD_SetPointId:
      return SetPointId(*message);
    default:
      message->Reply(IO::RC_NotOffered);
  }
}

// ---- distance

void RequestsC::MeasureDistance(const IO::ComMessagePtr& message) {
  const bool goesOn = m_measurement.GetMeasState() == TBL::SS_Tracking && m_measurement.IsDistanceMeasured();
  // Begun anew, it tells at once that the prism is hidden.
  if (!goesOn && m_measurement.GetMeasState() != TBL::SS_Ready) m_measurement.StopMeas();
  m_distance = message;
  if (m_sight.Begin(IO::PeerSightC::PS_Distance, [&] { return goesOn || m_measurement.StartDist(); })) return;
  m_distance = nullptr;
  message->Reply(RC_DistNotStarted);
}
void RequestsC::OnDistance(int event, int op) {
  if (op != 1 || event == ABL::OE_Start || !m_distance) return;
  if (event == ABL::OE_Success && IO::IsMeanToCome(m_measurement)) return;
  m_distance->Reply(event == ABL::OE_Success ? unsigned(IO::RC_Ok) : RC_DistFailed);
  m_distance = nullptr;
  m_sight.OnEnded();
}

// ---- telescope

bool RequestsC::ShowChild(int id, std::unique_ptr<GUI::ControllerC> child) {
  return m_survey.AddController(id, std::move(child)) && m_survey.SetActiveController(id);
}

void RequestsC::SearchPrism(const IO::ComMessagePtr& message) {
  int64_t kind = 0;
  if (!IO::ToInteger(message->GetData(), kind) || kind < 1 || kind > 5) kind = 1;
  if (!ShowChild(CTL_PrismSearch,
                 std::make_unique<AnsweringT<TBL::PrismSearchControllerC>>(message, RC_SearchFailed, int(kind) - 1)))
    message->Reply(RC_SearchNotStarted);
}

void RequestsC::TurnTelescope(const IO::ComMessagePtr& message) {
  const IO::TextRecordC fields(message->GetData(), {.separators = L","});
  std::array<double, 4> values{};
  int count = 0;
  while (count < std::min(fields.GetCount(), 4) &&
         fields.GetNumber(count, values[size_t(count)]) == IO::TextRecordC::FT_Ok)
    ++count;
  const bool isPlace = values[0] != 0;
  if (count != fields.GetCount() || count != (isPlace ? 4 : 3)) return void(message->Reply(IO::RC_BadRequest));
  double hz = values[1], v = values[2];
  if (isPlace) {
    const auto target = SDI::PositionC::InGrid(values[1], values[2], values[3]);
    TPI::MeasConfigC config;
    config.Get();
    if (!TBLEx::DirectionToPoint(target, config.GetReflectorHeight(), hz, v) || std::isnan(v))
      return void(message->Reply(IO::RC_BadRequest));
    hz = TPI::SensorC::AzimuthToHz(hz);
  }
  auto turn = std::make_unique<AnsweringT<TBL::PositTelescopeControllerC>>(message, RC_PositFailed);
  turn->SetAngles(hz, v);
  if (!ShowChild(CTL_PositTelescope, std::move(turn))) message->Reply(RC_PositNotStarted);
}

// ---- time

void RequestsC::TellTime(const IO::ComMessagePtr& message) {
  const std::string& stamp = message->GetData();
  const bool isStamp =
      !stamp.empty() && stamp.size() <= 19 && stamp.find_first_not_of("0123456789") == std::string::npos;
  if (!isStamp) return void(message->Reply(RC_NtpClientTimestampNotValid));
  if (!GetStamp(m_received)) return void(message->Reply(RC_NoTimeStamp));
  m_time = message;
  m_timeDelay.Start(HasRadioLink() ? TIME_DELAY_BY_RADIO : TIME_DELAY, false);
}
void RequestsC::OnTimeDelay(int, int) {
  const IO::ComMessagePtr message = std::exchange(m_time, nullptr);
  uint32_t answered = 0;
  if (!message) return;
  if (!GetStamp(answered)) return void(message->Reply(RC_NoTimeStamp));
  const std::string& stamp = message->GetData();
  const int width = stamp.size() >= 11 ? int(stamp.size()) : 10;
  message->Reply(IO::RC_Ok,
                 stamp + "," + IO::ToDecimals(m_received, 0, width) + "," + IO::ToDecimals(answered, 0, width));
}

// ---- points

void RequestsC::SetPointId(IO::ComMessage& message) {
  StringC id = IO::DecodeText(message.GetData());
  id.Trim();
  TBL::SurveyModelC* survey = m_measurement.GetSurveyModel();
  if (!survey || id.IsEmpty() || id.GetLength() > ABL::PointIdModelC::MAX_ID || m_measurement.IsMeasuringPoint())
    return void(message.Reply(RC_SetPointIdFailed));
  IO::FinishEdit(m_survey);  // what is being typed is the former point's
  survey->SetPointId(id);
  message.Reply();
}

void RequestsC::ProcessTogether(const std::vector<IO::ComMessagePtr>& messages) {
  std::vector<PointImportC::PointS> points;
  std::vector<std::optional<size_t>> places;  // of each request's point
  for (const IO::ComMessagePtr& message : messages) {
    std::optional<PointImportC::PointS> point;
    if (m_config.IsImportAllowed) point = PointImportC::Parse(message->GetData(), message->GetId() == CMD_ImportEx);
    places.push_back(point ? std::optional(points.size()) : std::nullopt);
    if (point) points.push_back(*point);
  }
  const bool isStored = !points.empty() && m_import.Store(points);
  for (size_t i = 0; i < messages.size(); ++i) {
    if (!places[i]) {
      messages[i]->Reply(m_config.IsImportAllowed ? IO::RC_BadRequest : IO::RC_NotOffered);
      continue;
    }
    messages[i]->Reply(isStored ? unsigned(IO::RC_Ok) : RC_ImportFailed,
                       messages[i]->GetId() == CMD_ImportEx ? IO::ToField(points[*places[i]].id, 31) : "");
  }
}
}
