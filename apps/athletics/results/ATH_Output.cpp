#include "results/ATH_Output.h"

#include "base/Zeta.h"
#include "link/IO_Lines.h"

namespace ATH {
std::string GetScoreboardFrame(const ResultT& result) {
  return "\x02" + (result.IsValid ? StrFormatA("%6.2f", result.Mark) : std::string("     x")) + "\x03\r\n";
}

std::string GetResultSentence(const ResultT& result) {
  constexpr int longestId = 19;
  int year = 0, month = 0, day = 0, hour = 0, minute = 0;
  double second = 0;
  ZETA::MjdToCalendar(result.Time, year, month, day, hour, minute, second);
  const bool hasPlace = result.IsValid && result.Event != EV_PoleVault;
  const std::array<std::string, 15> fields = {"ATH01",
                                              "1.0",
                                              result.Athlete.Left(longestId).ToAscii(),
                                              std::to_string(result.Event),
                                              result.IsValid ? "1" : "0",
                                              "",
                                              result.IsValid ? IO::ToDecimals(result.Mark, 2) : "",
                                              hasPlace ? IO::ToDecimals(result.Place.x, 4) : "",
                                              hasPlace ? IO::ToDecimals(result.Place.y, 4) : "",
                                              StrFormatA("%04d", year),
                                              StrFormatA("%02d", month),
                                              StrFormatA("%02d", day),
                                              StrFormatA("%02d", hour),
                                              StrFormatA("%02d", minute),
                                              StrFormatA("%02d", int(second))};
  std::string sentence = "$";
  uint8_t sum = 0;
  for (const std::string& field : fields) {
    sentence += field + ",";
    sum = IO::XorChecksum(field, sum);
  }
  return sentence + IO::HexByte(sum) + "\r\n";
}

bool ComAdapter::Open(const AppConfigModelC& config) {
  const bool byName = config.Connection == CT_DeviceByName;
  if (m_connection == config.Connection &&
      (byName ? m_deviceName == config.DeviceName : m_interface == config.Interface))
    return true;
  m_port.Detach();
  const bool isOpen = byName ? m_port.Attach(config.DeviceName.ToUtf8().c_str())
                             : m_port.AttachToInterface(ABL::ApplRemoteInterfaceC::ApplInterfaceT(config.Interface));
  m_connection = isOpen ? config.Connection : 0;
  m_interface = config.Interface;
  m_deviceName = config.DeviceName;
  return isOpen;
}

bool ComAdapter::Send(const AppConfigModelC& config, const std::string& text) {
  if (!Open(config)) return false;
  if (m_port.Send(text.data(), uint16_t(text.size()))) return true;
  m_port.Detach();
  m_connection = 0;
  return false;
}
}
