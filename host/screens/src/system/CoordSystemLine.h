#pragma once
#include "Form.h"
#include "job/CoordSystem.h"

namespace ABL::Screens {
// A choice of a coordinate system: none, that of the job in use, those of the device's store.
class CoordSystemLineC {
 public:
  void AddTo(GUI::StandardDialogC&, int id);  // stands on the system of the job in use
  ODM::DbTransformationSetRefC Get() const;   // null: none
  bool IsChanged() const;

 private:
  LineT* m_line = nullptr;
  int m_first = 0;
  std::vector<ODM::DbTransformationSetRefC> m_systems;
};
}
