#pragma once
#include "model/CDT_Model.h"

namespace CDT {
// The settings of the survey, for both instruments.
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(PipelineModelC&);

 protected:
  void OnF1Pressed() override;

 private:
  ConfigModelC& m_config;
};
}
