#pragma once

namespace GUI {
// While one lives, lengths and angles are shown in other units than the user's. His own are back at its end, but for
// those that he has chosen meanwhile, and after a cut. One at a time.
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
  UnitsS m_users;
  const UnitsS m_shown;
};
}
