#pragma once
#include "gui/Controller.h"
#include "gui/ListCtrls.h"
#include "job/Database.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
// The points of scans in a job, with progress. Of more than `most` an even choice. total: how many there are. False:
// cancelled, or the user knows why.
bool ReadScans(ODM::DbDatabaseC&, const std::vector<uint32_t>& ids, size_t most, PointListS&, uint64_t& total);

// The scans of a job, to tick. It closes with EC_KEY_CONT when some with points are.
class ScanManagementController : public GUI::ControllerC {
 public:
  ScanManagementController(ODM::DbDatabaseC*, const std::vector<uint32_t>& ticked);
  std::vector<uint32_t> GetScans() const;
  void OnF1Pressed() override;

 private:
  ODM::DbDatabaseC* m_job;
  GUI::ListMultiColCtrlC* m_list;
};

// Has a scan defined and measured by the host, and closes with EC_KEY_CONT when it has points. Of another one nothing
// stays in the job.
class ScanMeasController : public GUI::ControllerC {
 public:
  explicit ScanMeasController(ODM::DbDatabaseC*);
  static bool IsOffered();  // by instrument and host
  std::vector<uint32_t> GetScans() const { return {m_scan}; }
  void OnControllerActivated() override;

 private:
  void OnCommandClosed(int appId, int command);
  bool Start(int command);
  int FindScan();  // the newest one since the start; answers its state, 0 without one
  ODM::DbDatabaseC* m_job;
  uint32_t m_before = 0, m_scan = 0;
  bool m_isRunning = false;
  OBS::ObserverC m_closed{this, &ScanMeasController::OnCommandClosed};
};
}
