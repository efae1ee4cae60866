#include "protocol/TBU_Driver.h"

#include "base/Queue.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Unattended.h"

namespace TBU {
namespace {
constexpr size_t LONGEST_LINE = 1 << 20;
}

DriverCommonC::DriverCommonC(const char* name) : m_name(name) { m_onChannel.Attach(m_channel.GetSubject()); }
DriverCommonC::~DriverCommonC() { BSS::EventQueueC::Ui().Cancel(this); }

bool DriverCommonC::Open(Net::TransportT transport, int port) {
  return m_channel.Open({.transport = transport, .address = L"127.0.0.1", .port = uint16_t(port)});
}
void DriverCommonC::Close() {
  m_channel.Close();
  m_received.clear();
}

bool DriverCommonC::SendMessage(const StringC& line) {
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "%s < %s", m_name, line);
  return m_channel.Send(line.ToAscii() + "\n");
}

void DriverCommonC::OnChannel(int event, int) {
  using ChannelT = Net::ChannelC;
  if (event != ChannelT::CE_Data) {
    m_received.clear();
    m_isTooLong = false;
    if (event == ChannelT::CE_Connected || event == ChannelT::CE_ClientConnected) OnLink(true);
    if (event == ChannelT::CE_Gone || event == ChannelT::CE_ClientGone) OnLink(false);
    return;
  }
  m_received += m_channel.TakeReceived();
  HandleLines();
  if (m_received.size() <= LONGEST_LINE) return;
  m_received.clear();
  m_isTooLong = true;
}

void DriverCommonC::HandleLines() {
  std::optional<GUI::UnattendedC> silent;
  const bool isTelling = std::exchange(m_isHandling, true);
  if (isTelling) silent.emplace(0);
  for (size_t end = 0; (end = m_received.find('\n')) != std::string::npos;) {
    std::string line = m_received.substr(0, end);
    m_received.erase(0, end + 1);
    if (line.ends_with('\r')) line.pop_back();
    if (std::exchange(m_isTooLong, false) || line.empty()) continue;
    UTLEx::ThisAppC::Log().Write(LOG::Detail, "%s > %s", m_name, line);
    if (m_received.find('\n') != std::string::npos)  // runs while a message about this line waits, else finds nothing
      BSS::EventQueueC::Ui().Post([this] { HandleLines(); }, this);
    HandleLine(line);
  }
  OnLinesHandled();
  m_isHandling = isTelling;
}

std::vector<std::pair<std::string, std::string>> SplitPairs(const std::string& text) {
  std::vector<std::pair<std::string, std::string>> pairs;
  std::istringstream parts(text);
  for (std::string part; std::getline(parts, part, ';');) {
    const size_t blank = part.find(' ');
    if (blank != std::string::npos) pairs.emplace_back(part.substr(0, blank), part.substr(blank + 1));
  }
  return pairs;
}

std::optional<double> ParseNumber(const std::string& text) {
  double value = 0;
  return IO::ToNumber(text, value) ? std::optional(value) : std::nullopt;
}

std::optional<double> ParseAngle(const std::string& text) {
  constexpr int gon = 1, radian = 0;
  if (text.size() < 4) return {};
  const std::string unit = text.substr(text.size() - 3);
  const auto value = ParseNumber(text.substr(0, text.size() - 3));
  if (!value || (unit != "Gon" && unit != "Rad")) return {};
  return unit == "Gon" ? ZETA::ConvertAngle(*value, gon, radian) : *value;
}
}
