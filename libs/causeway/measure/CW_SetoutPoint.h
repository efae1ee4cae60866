#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "gui/Controller.h"

namespace CW {
// Staking a single point of a job: it becomes the target, and the active method tells its chainage and offset. False:
// it has no place, or lies beside the alignment; the user knows, and the former target stays
bool StakeIndividualPoint(const ODM::DbTechnicalPointRefC&);

// Lets the user choose that point from a list: of the measuring job, or of the control data when the set-out uses them.
class SetoutPointControllerC : public GUI::ControllerC {
 public:
  SetoutPointControllerC();
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void ShowPoints();
};
}
