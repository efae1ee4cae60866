#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace RSC {
// Spoken words for the surveyor, when he wants them.
class VoicePromptManagerC {
 public:
  enum PromptT { VP_PointStored = 6 };

  static VoicePromptManagerC* getInstance();
  bool isActive() const;    // the user's setting, one bool in the host's system archive (0, 3); false at the start
  bool playSound(PromptT);  // false: there is no such prompt
};

// "POINT_STORED", "MEAS_DIST_START", "MEAS_DIST_END", "Reverse_Beep", "DING". With an interval it is repeated until the
// same name is played with -1.
void PlayNamedSound(const char* name, int intervalMs = 0);

// A beep that tells how near the target is.
class RepeatedSoundC {
 public:
  RepeatedSoundC() = default;
  RepeatedSoundC(const RepeatedSoundC&) = delete;
  ~RepeatedSoundC();
  void Play(int intervalMs);  // at that interval until the next call; 0, or its end: silence

 private:
  int m_interval = 0;
};

void Announce(int category, const char* key, const StringC& text);

// Where the front end takes what the program plays and shows. An empty one: nobody does.
struct SinksS {
  std::function<void(const StringC&)> sound, notice, file;
  std::function<void(bool restore)> mainWindow;
};

SinksS& Sinks();
}

namespace UTL {
bool GetSystemVariable(const char* name, StringC* value = nullptr);  // true: it is there, if only empty
void SetSystemVariable(const char* name, const StringC* value);      // for tests; null takes it away
}
