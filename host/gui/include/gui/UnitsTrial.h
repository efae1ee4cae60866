#pragma once

namespace GUI {
// While one lives, lengths and angles are shown in other units than the user's. His own are back at its end, and after
// a cut meanwhile. They nest.
class UnitsTrialC {
 public:
  struct UnitsS {
    int distance, distanceDecimals, angle, angleDecimals;  // as in ConfigC
  };
  explicit UnitsTrialC(const UnitsS&);
  ~UnitsTrialC();
  UnitsTrialC(const UnitsTrialC&) = delete;
  UnitsTrialC& operator=(const UnitsTrialC&) = delete;

 private:
  const UnitsS m_before;
  const bool m_isOutermost;
};
}
