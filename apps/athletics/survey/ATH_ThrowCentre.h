#pragma once
#include "events/ATH_Throw.h"

namespace ATH {
// The centre of a throwing circle, measured at its mark, and on a second page the check of a point on the rim.
class ThrowCentreControllerC : public MeasuringControllerC {
 public:
  explicit ThrowCentreControllerC(ThrowModelC*);
  void OnF4Pressed() override { Close(GUI::EC_KEY_CONT); }
  bool Store() override;
  void ForgetSight();  // another page is in front

 protected:
  void OnDistance(const GMPEx::Point&) override;

 private:
  ThrowModelC& m_throw;
  class ThrowCentreDialogC* m_dialog;
};
}
