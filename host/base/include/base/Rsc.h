#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace RSC {
class VoicePromptManagerC {
 public:
  enum PromptT { VP_PointStored = 6 };

  static VoicePromptManagerC* getInstance();
  bool isActive() const;    // user setting; default false. The host's system archive (0, 3) holds it as one bool
  bool playSound(PromptT);  // false: no such prompt; apps assert it
};

// "POINT_STORED", "MEAS_DIST_START", "MEAS_DIST_END", "Reverse_Beep", "DING" interval > 0: repeats until the
// same name is played with -1
void PlayNamedSound(const char* name, int intervalMs = 0);
void Announce(int category, const char* key, const StringC& text);

struct SinksS {
  std::function<void(const StringC&)> sound, notice, file;
  std::function<void(bool restore)> mainWindow;
};

SinksS& Sinks();  // where the front end takes what this module shows or plays
}

// true: defined, also when empty
namespace UTL {
bool GetSystemVariable(const char* name, StringC* value = nullptr);
void SetSystemVariable(const char* name, const StringC* value);
}  // tests; null removes
