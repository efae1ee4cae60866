#pragma once
#include "points/SAU_PointCloud.h"
#include "screens/DataManagement.h"

namespace SAU {
// Points of a job to choose: ticked in the list, or tapped in the map. It closes with EC_KEY_CONT when at least so many
// of them have a height.
class PointManagementController : public ABL::DataManagementControllerC {
 public:
  PointManagementController(ODM::DbDatabaseC*, size_t needed);
  const PointListS& GetSelectedPoints() const { return m_selected; }
  const ODM::DbDatabaseC* GetJob() const { return m_job; }
  void OnInitController() override;
  void OnF1Pressed() override;
  void OnF5Pressed() override;  // ticks all, or none

 private:
  PointListS Gather();
  ODM::DbDatabaseC* m_job;
  const size_t m_needed;
  PointListS m_selected;
};

// The page where points of this job were chosen: they still are when it opens again
bool HoldsChoiceOf(const ODM::DbDatabaseC*, const GUI::ControllerC* page);
}
