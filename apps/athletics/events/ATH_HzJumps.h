#pragma once
#include "events/ATH_Event.h"

namespace ATH {
// A jump counts from the landing mark to the foul line or its extension, at right angles and in plan.
class HzJumpsModelC : public AppModelC {
 public:
  explicit HzJumpsModelC(AppConfigModelC* config) : AppModelC(config, EV_LongJump) {}
  double ComputeMark(const GMPEx::Point&) const override;
  bool LogSetup() const;
};

class HzJumpsControllerC : public EventControllerC {
 public:
  explicit HzJumpsControllerC(AppConfigModelC*);

 protected:
  int GetLastStep() const override;
  void OnStep(int step) override;
  void OnStepDone(int step) override;
};
}
