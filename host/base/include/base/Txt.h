#pragma once
#include "base/Assert.h"
#include "base/StringC.h"

namespace RSC {
class TxtC {
 public:
  // "no text": loads as an empty text and true (a key switched off)
  static constexpr unsigned NIL_TOKEN = 65535;
  static bool Load(unsigned appId, unsigned token, StringC& out);
  static bool LoadMessage(unsigned messageNumber, StringC& out);  // host messages known by number alone

  static StringC NameOf(unsigned appId, unsigned token);  // "M_MIG_PASSWORD_NO_VALID"; "#126" without a name
  // NIL_TOKEN when unknown; scripts address texts by name
  static unsigned TokenOf(unsigned appId, const char* name);

  // found by itself; for tests and tools
  static bool AddCatalogue(unsigned appId, const std::filesystem::path&);
  // what cannot be read in the catalogue
  static std::vector<StringC> Check(unsigned appId);
};

// texts, images, QML, *.xsl of an app; empty path when it has none
std::filesystem::path AppResourceFolder(unsigned appId);
}
