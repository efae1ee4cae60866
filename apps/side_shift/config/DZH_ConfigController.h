#pragma once
#include "config/DZH_ConfigModel.h"
#include "gui/TableDialog.h"

namespace DZH {
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  ConfigControllerC(GUI::ApplicationC*, ConfigModelC*);  // reads the stored settings when that has not been done

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  void OnF1Pressed() override;

 private:
  ConfigModelC& GetConfig() const;
};

class CnfGeneralDialogC : public GUI::StandardDialogC {
 public:
  explicit CnfGeneralDialogC(ConfigModelC*);
  void OnDialogActivated() override;
  void RefreshControls() override;
  void UpdateData() override;

 private:
  void UpdateStates();
  Ptr<ConfigModelC> m_config;
  OBS::ObserverC m_changes;
};

class CnfReflectorsCtrlC : public GUI::ControllerC {  // the reflectors with their offsets; F3 edits one
 public:
  explicit CnfReflectorsCtrlC(ConfigModelC*);
  bool CanRun(WhereToRunFlagT where) const override { return where == WTR_Tab; }
  void OnPageShown() override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnF3Pressed() override;

 private:
  Ptr<ConfigModelC> m_config;
  class CnfReflectorsTableDlgC* m_table;
};
}
