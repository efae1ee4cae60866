#include "TLM_ComAdapter.h"

#include "TLM_Texts.h"
#include "brannlib/files/Encoding.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"

namespace TLM {
namespace {
constexpr size_t LONGEST_ID = 16;

std::string Describe(const GUIEx::MessageAutocloser::MessageData& box) {
  return std::to_string(box.Id) + "," + std::to_string(box.Nr) + "," + std::to_string(box.Type) + "," +
         IO::ToDecimals(box.Time, 6);
}
}

ComAdapter::ComAdapter(StakeoutCommandsI& stakeout)
    : IO::ComAdapter({.name = "R9",
                      .ids = {1, 2, 3, 4, 5, 6, 7, 8, 10, 11},
                      .always = {CMD_PressFunctionKeyOnMessage, CMD_StopDistance}}),
      m_stakeout(stakeout) {}

void ComAdapter::ProcessMsg(const IO::ComMessagePtr& message) {
  const auto command = MessagesT(message->GetId());
  switch (command) {
    case CMD_DefineStakeoutCoordinates:
      message->Reply(DefinePoint(message->GetData()));
      break;
    case CMD_PressStakeoutF1:
    case CMD_PressStakeoutF2:
    case CMD_PressStakeoutF3:
      m_later = message;
      if (m_stakeout.IsReady() && m_stakeout.PressKey(command)) break;
      m_later = nullptr;  // distances that come all the same are for another request
      message->Reply(command == CMD_PressStakeoutF3 ? RC_DistMandatory : RC_DistErr);
      break;
    case CMD_StopTracking:
      message->Reply(m_stakeout.IsReady() && m_stakeout.Stop(true) ? unsigned(IO::RC_Ok) : unsigned(RC_StopTrkFailed));
      break;
    case CMD_PressFunctionKeyOnMessage:
      message->Reply(RC_InvalidMsgHande);
      break;
    case CMD_IsTrackingRunning:
      message->Reply(IO::RC_Ok, TPI::Sensor()->IsTrackDistance() ? "1" : "0");
      break;
    case CMD_StopDistance:
      StopMeasuring(*message);
      break;
    default:
      ShowMessage(*message);
  }
}

// One at a time: a device that calls and calls must not fill the screen.
void ComAdapter::ShowMessage(IO::ComMessage& request) {
  if (!m_shown.expired()) return void(request.Reply(IO::RC_Busy));
  const auto shown = std::make_shared<bool>();
  m_shown = shown;
  request.Reply();
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0,
                   Text(request.GetId() == CMD_ShowMessage1 ? M_TLM_PEER_CALLS : M_TLM_PEER_IS_DONE));
}

// All four values, or nothing changes.
unsigned ComAdapter::DefinePoint(const std::string& text) {
  const size_t end = std::min(text.find(','), text.size());
  const IO::TextRecordC values(std::string_view(text).substr(end), {.separators = L","});
  StringC id = IO::DecodeText(text.substr(0, end));
  id.Trim();
  double north = 0, east = 0, height = 0;
  // The first field is empty: it ends where the id does.
  const bool isComplete = values.GetCount() == 4 && values.GetNumber(1, north) == IO::TextRecordC::FT_Ok &&
                          values.GetNumber(2, east) == IO::TextRecordC::FT_Ok &&
                          values.GetNumber(3, height) == IO::TextRecordC::FT_Ok;
  const auto point = SDI::PositionC::InGrid(north, east, height);
  if (!isComplete || !ABLEx::IsPossible(point) || id.IsEmpty() || id.GetLength() > int(LONGEST_ID))
    return IO::RC_BadRequest;

  if (m_stakeout.IsAtStation(point)) {
    GUI::ShowInfo(Text(I_TLM_EQUAL_COORDS));
    return RC_SameCoordSta;
  }
  if (!m_stakeout.IsReady()) return RC_SameCoordSta;
  m_stakeout.SetRemotePoint(id, point);
  GUI::ShowInfo(Text(I_TLM_RECEIVED));
  return IO::RC_Ok;
}

void ComAdapter::StopMeasuring(IO::ComMessage& request) {
  const IO::ComMessagePtr former = std::exchange(m_later, nullptr);
  const bool isStopped = m_stakeout.Stop(false);
  if (!isStopped)
    m_later = former;
  else if (former)
    former->Drop();
  request.Reply(isStopped ? unsigned(IO::RC_Ok) : unsigned(RC_StopDistFailed));
}

bool ComAdapter::Answer(std::initializer_list<MessagesT> commands, unsigned code, const std::string& values) {
  if (!m_later || std::find(commands.begin(), commands.end(), MessagesT(m_later->GetId())) == commands.end())
    return false;
  return std::exchange(m_later, nullptr)->Reply(code, values);
}

void ComAdapter::BeginDistances() {
  const bool isAsked = m_later && m_later->IsWaiting() && m_later->GetId() == CMD_PressStakeoutF2;
  m_tracked = isAsked ? m_later : nullptr;
}
void ComAdapter::AnswerDistance(const std::string& measurement) {
  if (m_tracked && !m_tracked->Reply(IO::RC_Ok, measurement))
    SendText("%R9P,0," + std::to_string(m_tracked->GetTransactionId()) + ":0," + measurement + "\r\n");
}

std::string ComAdapter::GetFields(const TPI::MeasDataC& data) {
  TPI::CorrectionsC corrections;
  double ppm = 0;
  if (QTN_ASSERT(corrections.Get()))
    ppm = double(corrections.GetPpmAtmospheric()) + corrections.GetPpmHeight() + corrections.GetPpmProjection() +
          corrections.GetPpmIndividual();
  return IO::ToDecimals(data.GetHzAngle(), 9) + "," + IO::ToDecimals(data.GetVAngle(), 9) + "," +
         IO::ToDecimals(data.GetSlopeDist(), 4) + "," + IO::ToDecimals(ppm, 4) + "," +
         IO::ToDecimals(data.GetReflectorConstant(), 4);
}

bool ComAdapter::SendMeasureEvent(int key, const std::string& measurement) {
  return SendEvent(std::to_string(MSG_MeasureEvent) + "," + std::to_string(key) + "," +
                   (TPI::Sensor()->IsTrackDistance() ? "1," : "0,") + measurement);
}

void ComAdapter::OnMessageRaised(const MessageData& box) {
  SendEvent(std::to_string(MSG_ModalDialogEvent) + "," + Describe(box));
}
void ComAdapter::OnMessageClosed(const MessageData& box) {
  SendEvent(std::to_string(MSG_ModalDialogClosedEvent) + "," + Describe(box) + "," + std::to_string(box.Pressed + 1));
}
}
