#pragma once
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"

namespace TBU {
// The devices and the project are kept for the next time.
struct CreateJobModelC : ABL::AppConfigModelC {
  CreateJobModelC();
  ABL::AppSystemInfoC::eDevicesT FileDevice = ABL::AppSystemInfoC::eLocalMemory,
                                 JobDevice = ABL::AppSystemInfoC::eLocalMemory;
  StringC ProjectFile;  // its path
  StringC JobName, Description;
};

// Makes a job for a project of Tabuloplan and chooses it as the working job. Closes with EC_KEY_CONT when it is there.
class CreateJobControllerC : public GUI::ControllerC {
 public:
  CreateJobControllerC();
  void OnF1Pressed() override;

 private:
  bool CreateJobAndCopyProject();
  CreateJobModelC m_job;
  class CreateJobDialogC* m_dialog;
};
}
