#pragma once
#include "base/Std.h"

// QTN_ASSERT(e): e is true as long as the program is right. It is always evaluated, in every build, and its value is
// that of the macro. A failure is reported and the program goes on: the caller handles it, "if (!QTN_ASSERT(job))
// return false;".
#define QTN_ASSERT(e) ((e) ? true : (QTN::AssertFailed(#e, QTN_UNIT, __LINE__), false))
// Reports a failure that no expression shows.
#define QTN_REPORT(text) QTN::AssertFailed(text, QTN_UNIT, __LINE__)
// The name of this source file, without folder and extension.
#define QTN_UNIT QTN::UnitOf<QTN::UnitNameT(__FILE__)>()

namespace QTN {
// Notes a failure. Its answer is false.
bool AssertFailed(const char* expression, const char* unit, int line);

// The failures of this run. A test fails when one is left that it did not take.
class AssertLogC {
 public:
  struct EntryT {
    std::string expression, unit;
    int line;
  };

  static const std::vector<EntryT>& Entries();
  static void Clear();
  static bool Take(const char* expression);  // removes an expected one; false: it is not there
};

// The file name in a path, without its extension, at compile time.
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
