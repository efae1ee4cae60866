#pragma once
#include "base/Std.h"
#include "base/Zeta.h"

namespace FAR {
// One sight. Radians and metres; NaN: not measured.
struct Measure {
  double Hz = NAN, Vt = NAN, Sd = NAN;
  double HzRed = NAN;  // from the first target of its set

  bool IsEmpty() const { return std::isnan(Hz) || std::isnan(Vt); }
  bool IsFaceI() const { return Vt < ZETA::PI; }
};

Measure ToFaceI(Measure);
// The first less the second, both as face I reads them. Sd NaN: one of them has no distance.
Measure GetDifference(const Measure&, const Measure&);
// Hz of the set when its first target reads 0: the mean of its first sight and the one that closed the set.
double GetOrientation(const Measure& first, const Measure& closing);
// The same target in both faces, in either order. An empty one: the result is empty.
Measure GetPairMean(const Measure&, const Measure&);
// Over pairs; empty ones don't count. None at all: empty.
Measure GetMean(const std::vector<Measure>&);
}
