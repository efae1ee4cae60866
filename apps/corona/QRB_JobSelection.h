#pragma once
#include "QRB_Model.h"
#include "app/AppSystemInfo.h"
#include "gui/Controller.h"

namespace QRB {
// The job that gets the points, and the coordinate system that it takes.
class JobSelectionControllerC : public GUI::ControllerC {
 public:
  explicit JobSelectionControllerC(CoronaModelC*);
  ~JobSelectionControllerC() override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;
  void OnSHF1Pressed() override;

 private:
  void LoadDefaultCoordSystem();
  bool StoreDefaultCoordSystem() const;
  bool SetJobCoordSystem(const StringC& name) const;
  void ForceJobMode();
  void RestoreJobMode();

  Ptr<CoronaModelC> m_model;
  struct FormerModeC {
    ODM::DbDatabaseInfoC job;
    ABL::AppSystemInfoC::eDevicesT device;
    int mode;
  };
  std::vector<FormerModeC> m_formerModes;  // of the jobs that were changed here
};
}
