#pragma once
#include "base/Assert.h"
#include "base/StringC.h"

namespace LOG {
enum LevelT { Trace = 1, Info = 3, Detail = 4, Warning = 5, Error = 6 };  // 2 is taken too

// A log file of its own: LOG::ChannelC::Get("Registry").Write(LOG::Error, "%s cannot be loaded", path).
class ChannelC {
 public:
  static ChannelC& Get(const char* name);  // made on first use; cheap enough for each line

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

// A line of the channel "Trace" that names its place in the sources.
template <class... A>
void TraceLine(int level, const char* unit, int line, const char* format, const A&... args) {
  std::wstring text;
  BSS::FormatText(text, StringC(format).str(), {BSS::FormatArgC(args)...});
  ChannelC::Get("Trace").Write(level, "%s:%d %s", unit, line, text);
}

// Lines below it are not written; 1 at the start. "": of all channels.
void SetMinLevel(const char* channel, int level);
// The last lines of a channel's file, "2024-01-02 09:00:00.000 5 text": tests read them.
std::vector<std::string> Tail(const char* channel, int lines = 100);
}
