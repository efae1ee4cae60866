#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/MeasResults.h"

namespace ABLEx {
// Tells the user how a stored point averages with earlier ones of its id.
class SurveyPointAveraging {
 public:
  SurveyPointAveraging();
  void CheckStoredPoint(ABL::MeasResultsC*);  // of the point just stored
  // For a COMPUTED point: averages it first when its id has a second measured position.
  void CheckPoint(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC*);
  bool GetResult() const;                            // true: outside the limits, open the editor
  std::unique_ptr<GUI::ControllerC> CreateEditor();  // after CheckPoint
  static void PlayPointStoredPrompt();

 private:
  void Tell(int mode, bool outOfLimit, unsigned measured, unsigned used);
  bool m_edit = false;
  ODM::DbDatabaseC* m_job = nullptr;
  ODM::DbTechnicalPointRefC m_point;
  std::shared_ptr<ABL::AverageHelperC> m_average;
};

// Adds the measuring base's screen for the averaged point under that id, and shows it.
template <class MeasT>
bool ShowAverage(GUI::ControllerC& owner, int ctrlId, MeasT& measurement) {
  return QTN_ASSERT(owner.AddController(ctrlId, measurement.CreatePntAverageController(nullptr))) &&
         QTN_ASSERT(owner.SetActiveController(ctrlId, true));
}
}
