#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/MeasResults.h"

namespace ABLEx {
// tells the user how the stored point averaged with earlier ones of its id
class SurveyPointAveraging {
 public:
  SurveyPointAveraging();
  void CheckStoredPoint(ABL::MeasResultsC*);  // of the point just stored. Null: asserted, result unchanged
  // for a COMPUTED point: averages it first when its id has a second measured position
  void CheckPoint(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC*);
  bool GetResult() const;  // true: outside the limits, open the editor
  // after CheckPoint: DMPointEditControllerC on the average, mode 1, all pages; on the point where
  // differences alone are computed
  std::unique_ptr<GUI::ControllerC> CreateEditor();
  static void PlayPointStoredPrompt();

 private:
  void Tell(int mode, bool outOfLimit, unsigned measured, unsigned used);
  bool m_edit = false;
  ODM::DbDatabaseC* m_job = nullptr;
  ODM::DbTechnicalPointRefC m_point;
  std::shared_ptr<ABL::AverageHelperC> m_average;  // of CheckPoint, for the editor
};

// adds the measuring base's averaging controller under the id and shows it
template <class MeasT>
bool ShowAverage(GUI::ControllerC& owner, int ctrlId, MeasT& measurement) {
  return QTN_ASSERT(owner.AddController(ctrlId, measurement.CreatePntAverageController(nullptr))) &&
         QTN_ASSERT(owner.SetActiveController(ctrlId, true));
}
}
