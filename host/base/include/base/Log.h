#pragma once
#include "base/Assert.h"
#include "base/StringC.h"

namespace LOG {
enum LevelT { Trace = 1, Info = 3, Detail = 4, Warning = 5, Error = 6 };   // any number from 1 to 6 is accepted
class ChannelC {
 public: static ChannelC& Get(const char* name);                    // made on first use, lives for ever; fetching it per line is fine
  template<class... A> void Write(int level, const char* format, const A&... args) { VIREO_TODO(); }
};
template<class... A> void TraceLine(int level, const char* unit, int line, const char* format, const A&... args) { VIREO_TODO(); }  // the "trace log"
void SetMinLevel(const char* channel, int level);                   // "" for all; default 1
std::vector<std::string> Tail(const char* channel, int lines = 100);// for tests: log texts are part of many contracts
}
