#pragma once
#include "base/Std.h"
#include "measure/MeasResults.h"
#include "gui/Controller.h"

namespace ABLEx {
class SurveyPointAveraging {            // tells the user how the stored point averaged with earlier ones of its id
 public:
  SurveyPointAveraging();
  void CheckStoredPoint(ABL::MeasResultsC*);                   // of the point just stored. Null: asserted, result unchanged
  void CheckPoint(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC*);    // for a COMPUTED point: averages it first when its id has a second measured position
  bool GetResult() const;                                      // true: outside the limits, open the editor
  std::unique_ptr<GUI::ControllerC> CreateEditor();            // after CheckPoint: DMPointEditControllerC on the average, mode 1, all pages; on the point where differences alone are computed
  static void PlayPointStoredPrompt();

 private:
  void Tell(int mode, bool outOfLimit, unsigned measured, unsigned used);
  bool m_edit = false;
  ODM::DbDatabaseC* m_job = nullptr;  ODM::DbTechnicalPointRefC m_point;
  std::shared_ptr<ABL::AverageHelperC> m_average;              // of CheckPoint, for the editor
};
template<class MeasT> bool ShowAverage(GUI::ControllerC& owner, int ctrlId, MeasT& measurement) {    // adds the measuring base's averaging controller under the id and shows it
  return QTN_ASSERT(owner.AddController(ctrlId, measurement.CreatePntAverageController(nullptr))) && QTN_ASSERT(owner.SetActiveController(ctrlId, true));
}
}
