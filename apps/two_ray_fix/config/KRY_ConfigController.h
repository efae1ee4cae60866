#pragma once
#include "config/KRY_ConfigModel.h"

namespace KRY {
class CnfParametersDialogC : public GUI::StandardDialogC {  // the two faces
 public:
  explicit CnfParametersDialogC(Ptr<ConfigModelC>);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  const Ptr<ConfigModelC> m_config;
};

class CnfTolerancesDialogC : public GUI::StandardDialogC {  // accuracies and glancing rays
 public:
  explicit CnfTolerancesDialogC(Ptr<ConfigModelC>);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  const Ptr<ConfigModelC> m_config;
};

class ConfigControllerC : public ABL::AppConfigControllerC {  // loads the stored settings when it is made
 public:
  ConfigControllerC(GUI::ApplicationC*, Ptr<ConfigModelC>);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;

 private:
  const Ptr<ConfigModelC> m_config;
};
}
