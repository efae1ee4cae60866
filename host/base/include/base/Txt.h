#pragma once
#include "base/Assert.h"
#include "base/StringC.h"

namespace RSC {
// The catalogues of texts, texts.en.txt of each app and of the host (app 0). StringC(appId, token) reads them; the
// build makes the tokens' names from the same files.
class TxtC {
 public:
  static constexpr unsigned NIL_TOKEN = 65535;  // NO_TEXT

  // A text that the app lacks is taken from the host under the same number. False: neither has it, and `out` shows
  // "?app:token". NIL_TOKEN gives an empty text and true.
  static bool Load(unsigned appId, unsigned token, StringC& out);
  // A message of the host; false: `out` shows "?number".
  static bool LoadMessage(unsigned messageNumber, StringC& out);

  // Names are for scripts and tests. A text without one is "#126"; a name that no text has gives NIL_TOKEN.
  static StringC NameOf(unsigned appId, unsigned token);
  static unsigned TokenOf(unsigned appId, const char* name);

  // For tests and tools: the program finds its catalogues by itself.
  static bool AddCatalogue(unsigned appId, const std::filesystem::path&);
  static std::vector<StringC> Check(unsigned appId);  // lines that cannot be read
};

// Where an app's texts, pictures, QML and style sheets lie; empty: it has none.
std::filesystem::path AppResourceFolder(unsigned appId);
}
