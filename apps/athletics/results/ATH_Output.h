#pragma once
#include "app/Controls.h"
#include "config/ATH_Config.h"

namespace ATH {
// What goes to the scoreboard or to the results system. Marks are cut to the centimetre by the caller.
struct ResultT {
  StringC Athlete;
  int Event = 0;
  bool IsValid = true;  // false: a foul, which has neither mark nor place
  double Mark = 0, Time = 0;
  GMPEx::Point Place;  // undefined: it is left out
};
std::string GetScoreboardFrame(const ResultT&);  // STX, the mark in six characters, ETX
// $ATH01, ... The checksum covers the texts of the fields without their commas: receivers expect it so.
std::string GetResultSentence(const ResultT&);

// The way out. It opens with the first send and stays open; after a failure the next one opens it anew.
class ComAdapter {
 public:
  bool Send(const AppConfigModelC&, const std::string&);

 private:
  bool Open(const AppConfigModelC&);
  ABL::ApplRemoteInterfaceC m_port{1024};
  int m_connection = 0, m_interface = 0;  // connection 0: closed
  StringC m_deviceName;
};
}
