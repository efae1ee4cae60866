#pragma once
#include "base/StringC.h"

namespace ABLEx {
// Ids that go on from the one before. The letters and digits at the end count, each place in its own alphabet: after
// K9Z comes L0A, after A-99 A-100, after zz aaa. What stands before them, up to the last other character, stays.
// Letters with accents do not count.
struct ItemIdGeneratorC {
  // "": none follows, because nothing at the end counts or the id would get longer than that.
  // fixed: a beginning that never counts. An id without it, or with nothing behind it, goes on with "1" behind it.
  static StringC GetNextIncreasing(const StringC& id, int maxLength = 64, const StringC& fixed = {});
  // "": none comes before, as with A0 and 000. A number alone loses its leading zeros: 9 comes before 10, X09 before
  // X10.
  static StringC GetNextDecreasing(const StringC& id);
};
}
