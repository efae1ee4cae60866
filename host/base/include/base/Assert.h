#pragma once
#include "base/Std.h"

namespace QTN {
// false: go on (always, unless a debugger policy is set)
bool AssertFailed(const char* expression, const char* unit, int line);

// what was reported, for tests
class AssertLogC {
 public:
  struct EntryT {
    std::string expression, unit;
    int line;
  };

  static const std::vector<EntryT>& Entries();
  static void Clear();
  static bool Take(const char* expression);  // removes one expected entry; false when it is not there

  // default Record
  enum PolicyT { Record, Throw, Abort };

  static void SetPolicy(PolicyT);
};

// of a path, at compile time
struct UnitNameT {
  char text[64] = {};

  consteval UnitNameT(const char* path) {
    for (int n = 0; *path; ++path) {
      if (*path == '/') {
        while (n > 0) text[--n] = 0;
      } else if (n < 63)
        text[n++] = *path;
    }
    int end = 0;
    while (text[end]) ++end;
    int dot = end;
    while (dot > 0 && text[dot] != '.') --dot;
    while (dot > 0 && end > dot) text[--end] = 0;
  }
};

template <UnitNameT Name>
constexpr const char* UnitOf() {
  return Name.text;
}
}

#define QTN_UNIT QTN::UnitOf<QTN::UnitNameT(__FILE__)>()  // file name without folder and extension
#define QTN_ASSERT(e) \
  ((e) ? true : (QTN::AssertFailed(#e, QTN_UNIT, __LINE__), false))   // e is always evaluated, in every build
#define QTN_REPORT(text) QTN::AssertFailed(text, QTN_UNIT, __LINE__)  // "false", "!\"pModel\""
