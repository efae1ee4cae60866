#pragma once
#include "model/SAU_AppModel.h"

namespace SAU {
// Makes the mesh of the reference where it needs one, then the deviations of all points that have none, with progress.
// False: cancelled, or the user knows why; what was there before still is.
class CalculationCommand : public UTL::CommandI {
 public:
  explicit CalculationCommand(AppModel&);
  bool Execute() override;
  bool IsTunnelTooLong() const { return m_isTunnelTooLong; }  // the user was asked for a shorter part

 private:
  bool PrepareReference();
  bool Compute(VectorPointCloud&);
  AppModel& m_model;
  bool m_isTunnelTooLong = false;
};

// The reference as it is now, with its mesh and the deviations of all points: for when another one can't be calculated,
// or the user cancels.
class FormerReference {
 public:
  explicit FormerReference(AppModel&);
  void Restore();

 private:
  AppModel& m_model;
  std::shared_ptr<ReferenceI> m_reference;
  Ptr<RCL::StringlineC> m_alignment;
  StringC m_name;
  int m_source = RS_Undefined;
  uint32_t m_roadLayer = 0;  // 0: it is none
  std::function<void()> m_putMeshBack;
  AppModel::CloudsT m_clouds;
};

// Does what changed settings ask for: another mesh, other deviations, at once or in the next calculation. The user may
// cancel: settings and results are then as they were. False: none has changed.
bool ApplySettings(AppModel&, bool atOnce);

// Calculations of the host that report to a progress of the app.
class ProgressStateC : public QTN::Calculation3D::ProgressStateC {
 public:
  explicit ProgressStateC(GUIEx::ProgressI* progress) : m_progress(progress) {}
  void OnProgress(double part) override;

 private:
  GUIEx::ProgressI* m_progress;
};
}
