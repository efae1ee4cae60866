#pragma once
#include "geometry/Rlx.h"

namespace RLX {
struct UnitDigitT {
  UnitT unit;
  char digit;
  bool isAngle;
  double count;  // of data units in a metre or in a radian; 0: degrees, minutes and seconds
};
const UnitDigitT* FindUnit(char digit);
const UnitDigitT& FindUnit(UnitT);
constexpr double US_FOOT = 0.3048006096015289;

// Lines of a text file, blank ones too, so that their place is their number. Nothing when it can't be read.
std::optional<std::vector<StringC>> ReadLines(const std::filesystem::path&);
}
