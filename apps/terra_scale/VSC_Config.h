#pragma once
#include "VSC_Model.h"

namespace VSC {
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  ConfigControllerC(GUI::ApplicationC*, ConfigModelC*);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  void OnF1Pressed() override;

 private:
  ConfigModelC& GetConfig() const { return dynamic_cast<ConfigModelC&>(*GetModel()); }
};
}
