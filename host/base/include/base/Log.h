#pragma once
#include "base/Assert.h"
#include "base/StringC.h"

namespace LOG {
enum LevelT { Trace = 1, Info = 3, Detail = 4, Warning = 5, Error = 6 };  // any number from 1 to 6 is accepted

class ChannelC {
 public:
  static ChannelC& Get(const char* name);  // made on first use, lives for ever; fetching it per line is fine

  template <class... A>
  void Write(int level, const char* format, const A&... args) {
    std::wstring text;
    BSS::FormatText(text, StringC(format).str(), {BSS::FormatArgC(args)...});
    Put(level, text);
  }

 private:
  struct StateT;
  explicit ChannelC(const char* name);
  void Put(int level, const std::wstring&) noexcept;
  std::shared_ptr<StateT> m;
  friend void SetMinLevel(const char*, int);
};

// the "trace log"
template <class... A>
void TraceLine(int level, const char* unit, int line, const char* format, const A&... args) {
  std::wstring text;
  BSS::FormatText(text, StringC(format).str(), {BSS::FormatArgC(args)...});
  ChannelC::Get("Trace").Write(level, "%s:%d %s", unit, line, text);
}

void SetMinLevel(const char* channel, int level);  // "" for all; default 1
// the last lines of its file: "2024-01-02 09:00:00.000 5 text". For tests: log texts are part of many
// contracts
std::vector<std::string> Tail(const char* channel, int lines = 100);
}
