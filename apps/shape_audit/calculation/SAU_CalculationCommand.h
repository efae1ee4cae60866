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

// The reference as it is now. It comes back, with its deviations, when another one can't be calculated.
class FormerReference {
 public:
  explicit FormerReference(AppModel&);
  void Restore() const;

 private:
  AppModel& m_model;
  std::shared_ptr<ReferenceI> m_reference;
  Ptr<RCL::StringlineC> m_alignment;
  StringC m_name;
  int m_source = RS_Undefined;
  std::map<int, uint32_t> m_counts;  // items that go with it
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
