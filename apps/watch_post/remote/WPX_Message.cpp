#include "remote/WPX_Message.h"

#include "brannlib/files/IO_TextRecord.h"
#include "link/IO_Lines.h"

namespace WPX {
namespace {
constexpr std::string_view HEAD = "%FW";
constexpr int64_t HIGHEST_ID = 65535;

std::vector<std::string> Split(const std::string& text) {
  std::vector<std::string> parts(1);
  for (const char c : text)
    if (c == ',')
      parts.emplace_back();
    else
      parts.back() += c;
  return parts;
}
}

Message::Message(unsigned id, const std::string& values, unsigned transactionId) : m_transactionId(transactionId) {
  PackMessageData(id, values);
}

bool Message::Read(const std::string& line) {
  Clear();
  if (line.size() <= HEAD.size() + 1 || !line.starts_with(HEAD)) return false;
  m_text = line;
  m_type = line[HEAD.size()];
  const size_t colon = line.find(':'), star = line.rfind('*');
  const std::vector<std::string> head = Split(line.substr(0, colon));
  const auto number = [&](size_t i) -> int64_t {  // -1: it is none
    int64_t value = 0;
    if (i >= head.size() || head[i].empty()) return 0;
    return IO::ToInteger(head[i], value) && value >= 0 ? value : -1;
  };
  const int64_t id = number(1), transactionId = number(2);
  m_id = unsigned(id & HIGHEST_ID);
  m_transactionId = unsigned(transactionId & HIGHEST_ID);
  if (star != std::string::npos) {
    const unsigned long expected = IO::XorChecksum(std::string_view(line).substr(1, star - 1));
    if (std::strtoul(line.substr(star + 1, 2).c_str(), nullptr, 16) != expected) {
      PackAck(ACK_BadChecksum);
      return false;
    }
  }
  if (id <= 0 || id > HIGHEST_ID) {
    m_id = m_transactionId = 0;
    PackAck(ACK_UnrecognisedId);
    return false;
  }
  if (transactionId < 0 || transactionId > HIGHEST_ID) {
    m_transactionId = 0;
    PackAck(ACK_TransactionIdMismatch);
    return false;
  }
  const std::string values = colon == std::string::npos ? "" : line.substr(colon + 1);
  m_fields = Split(values.substr(0, values.find('*')));
  if (!IsEmpty()) return true;
  Clear();
  return false;
}

void Message::PackMessageData(unsigned id, const std::string& values) {
  m_id = id;
  m_type = 'R';
  m_fields.clear();
  m_text = StrFormatA("%sR,%u,%u:%s", HEAD, id, m_transactionId, values);
  m_text += "*" + IO::HexByte(IO::XorChecksum(std::string_view(m_text).substr(1)), false) + "\r\n";
}

void Message::PackAck(MsgAckT code) { PackMessageData(MSG_Ack, StrFormatA("%u,%d", m_id, code)); }

bool Message::UnPackAck(unsigned& id, int& code) const {
  int64_t sent = 0, result = 0;
  if (m_fields.size() != 2 || !IO::ToInteger(m_fields[0], sent) || !IO::ToInteger(m_fields[1], result)) return false;
  id = unsigned(sent & HIGHEST_ID);
  code = int(result);
  return true;
}
}
