#pragma once
#include "RTK_Model.h"
#include "export/app/EXP_BaseConfigController.h"
#include "gui/StandardDialog.h"

namespace RTK {
class AsgConfigControllerC : public EXP::BaseConfigControllerC {
 public:
  AsgConfigControllerC(GUI::ControllerC* parent, AsgConfigModelC*);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;

 private:
  AsgConfigModelC& GetConfig() const;
};

class GeneralDlgC : public GUI::StandardDialogC {  // what the report says of people and equipment
 public:
  explicit GeneralDlgC(AsgConfigModelC& config) : m_config(config) {}
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;

 private:
  AsgConfigModelC& m_config;
};

class FormatsDlgC : public GUI::StandardDialogC {  // one of them is always ticked
 public:
  explicit FormatsDlgC(AsgConfigModelC& config) : m_config(config) {}
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;

 private:
  uint16_t GetTicked() const;
  void OnTicked(int event, int id);
  AsgConfigModelC& m_config;
  OBS::ObserverC m_ticked{this, &FormatsDlgC::OnTicked};
};
}
