#pragma once
#include "link/Net_Channel.h"

namespace TBU {
// One of the three links: lines of text that end with a line feed. Only programs of this machine are on it. While a
// message about one line waits for the user, the next ones are carried out, and show none.
class DriverCommonC {
 public:
  explicit DriverCommonC(const char* name);  // for the log
  virtual ~DriverCommonC();
  bool IsConnected() const { return m_channel.IsConnected(); }
  bool SendMessage(const StringC& line);             // false: nobody is there
  OBS::SubjectC& GetSubject() { return m_subject; }  // (LinkEventT, instrument)

 protected:
  bool Open(Net::TransportT, int port);
  void Close();
  virtual void HandleLine(const std::string&) = 0;  // without its end
  virtual void OnLinesHandled() {}                  // all that came together
  virtual void OnLink(bool /*isConnected*/) {}

 private:
  void OnChannel(int event, int);
  void HandleLines();
  const char* m_name;
  Net::ChannelC m_channel;
  std::string m_received;
  bool m_isTooLong = false, m_isHandling = false;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_onChannel{this, &DriverCommonC::OnChannel};
};

// ---- What stands in a line

// "HZ 100.5Gon;VZ 95Gon;" -> {HZ, 100.5Gon}, {VZ, 95Gon}
std::vector<std::pair<std::string, std::string>> SplitPairs(const std::string&);
std::optional<double> ParseNumber(const std::string&);
std::optional<double> ParseAngle(const std::string&);  // with its unit, Rad or Gon
}
