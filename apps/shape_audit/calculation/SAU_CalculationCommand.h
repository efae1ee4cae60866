#pragma once
#include "model/SAU_AppModel.h"

namespace SAU {
// Makes the mesh of the reference where it needs one, then the deviations of all points that have none, with progress.
// False: cancelled, or the user knows why; what was there before still is.
class CalculationCommand : public UTL::CommandI {
 public:
  explicit CalculationCommand(AppModel&);
  bool Execute() override;

 private:
  bool PrepareReference();
  bool Compute(VectorPointCloud&);
  AppModel& m_model;
};

// Calculations of the host that report to a progress of the app.
class ProgressStateC : public QTN::Calculation3D::ProgressStateC {
 public:
  explicit ProgressStateC(GUIEx::ProgressI* progress) : m_progress(progress) {}
  void OnProgress(double part) override;

 private:
  GUIEx::ProgressI* m_progress;
};
}
