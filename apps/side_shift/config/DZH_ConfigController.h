#pragma once
#include "config/DZH_ConfigModel.h"
#include "gui/TableDialog.h"

namespace DZH {
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);

 protected:
  void OnF1Pressed() override;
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
