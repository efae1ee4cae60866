#pragma once
#include "app/AppConfig.h"
#include "config/OBT_ConfigModel.h"

namespace OBT {
class GeneralDialogC : public GUI::StandardDialogC {  // rod, tolerance, page of the user's own
 public:
  explicit GeneralDialogC(ConfigModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;
  void OnChildFocusGot(int ctrlId) override;
  // With messages, and the focus on the line that is wrong. fromModel: the stored values, else the ones on the page.
  bool ValidateRodDefinition(bool showMessages, bool fromModel);

 private:
  void OnChanged(int event, int ctrlId);
  void UpdateControlStates();
  void UpdateMaskKey();

  Ptr<ConfigModelC> m_model;
  int m_focused = 0;
  OBS::ObserverC m_changes;
};

class AuxiliaryRodCnfDialogC : public GUI::StandardDialogC {
 public:
  explicit AuxiliaryRodCnfDialogC(ConfigModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;

 private:
  Ptr<ConfigModelC> m_model;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  ConfigControllerC(GUI::ApplicationC*, ConfigModelC*);
  ~ConfigControllerC() override;
  void OnControllerClosed(int result) override;
  bool ValidateRodDefinition(bool showMessages, bool fromModel);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  void OnF1Pressed() override;

 private:
  ConfigModelC& GetConfig() const;
  GeneralDialogC* m_general = nullptr;
};
}
