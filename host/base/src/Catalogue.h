#pragma once
#include "base/StringC.h"

namespace RSC {
// The words of one app, as its file has them: "126  M_MIG_PASSWORD_NO_VALID = The password is not valid."
struct CatalogueT {
  struct TextT {
    StringC name, words;
  };
  std::map<unsigned, TextT> texts, messages;
  std::vector<StringC> faults;  // lines that cannot be read

  bool Read(const std::filesystem::path&);  // adds to what is there; a number that comes again replaces the first

 private:
  static bool ReadLine(std::string_view line, std::map<unsigned, TextT>& section);
  static StringC Unescape(const StringC&);
};
}
