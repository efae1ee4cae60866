#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace WPX {
enum MessageIdT : unsigned {
  MSG_Ack = 1,
  MSG_Ping,
  MSG_PendingMessages,
  MSG_AppState,
  MSG_MeasuringState,
  MSG_PressFunctionKey,
  MSG_PauseResume,
  MSG_Skip,
  MSG_Stop,
  MSG_MonitoringSet,
  MSG_MonitoringPosition,
  MSG_MonitoringMeasure,
  MSG_ResectionSet,
  MSG_ResectionPosition,
  MSG_ResectionMeasure,
  MSG_ResectionResult,
  MSG_ResectionResidual,
  MSG_ModalDialog = 19,
  MSG_ModalDialogClosed,
  MSG_ReflectorNames
};

// How a request ended.
enum MsgAckT : int {
  ACK_Ok = 0,
  ACK_BadChecksum,
  ACK_InvalidMessageDefinition,
  ACK_IllegalValue,
  ACK_UnrecognisedId,
  ACK_TransactionIdMismatch,
  ACK_InvalidOperation,
  ACK_ConsecutiveRequest,  // the peer has to acknowledge first
  ACK_UndefinedError
};

// One line between the app and a program outside. CR LF ends it:
//
//   %FWS,10,7:Dam,3,1*5a   wants something: id 10, number 7 of the exchange, values, checksum
//   %FWQ,2,8:*2e           asks; any letter but R and S
//   %FWR,1,7:10,0*6e       whatever the app says: here that request 10 went well
//
// The checksum is the XOR of all between "%" and the last "*", two hexadecimal digits.
class Message {
 public:
  using FieldsT = std::vector<std::string>;

  Message() = default;
  // What the app says.
  Message(unsigned id, const std::string& values, unsigned transactionId = 0);

  // A line without its end. False: nothing can be done with it. When it IsResponse then, it has become the answer.
  bool Read(const std::string& line);
  // Turns the request into the answer to it.
  void PackMessageData(unsigned id, const std::string& values);
  void PackAck(MsgAckT);
  bool UnPackAck(unsigned& id, int& code) const;
  void Clear() { *this = {}; }

  bool IsEmpty() const { return m_id == EMPTY; }
  bool IsResponse() const { return m_type == 'R'; }
  bool IsSetter() const { return m_type == 'S'; }
  unsigned GetId() const { return m_id; }
  unsigned GetTransactionId() const { return m_transactionId; }
  const FieldsT& GetFields() const { return m_fields; }
  const std::string& GetAscii() const { return m_text; }  // of an answer with its line end

 private:
  static constexpr unsigned EMPTY = 65535;
  unsigned m_id = EMPTY, m_transactionId = 0;
  char m_type = 0;
  FieldsT m_fields;
  std::string m_text;
};
}
