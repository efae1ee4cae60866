#pragma once
#include "DZH_Texts.h"
#include "app/SettingsPage.h"
#include "config/DZH_ConfigModel.h"
#include "gui/TableDialog.h"

namespace DZH {
class CnfReflectorsTableDlgC : public GUI::TableDialogC {
 public:
  explicit CnfReflectorsTableDlgC(ConfigModelC*);
  void RefreshControls() override;
  void SelectReflectorInUse();
  int GetSelectedRow() const { return m_poTable->GetSelectedId(); }  // index of the reflector, -1 for none

 private:
  enum ColumnT { CI_ReflName, CI_OffCross, CI_OffLenght };
  Ptr<ConfigModelC> m_config;
  GUI::ListMultiColCtrlC* m_poTable;
};

class CnfEditReflectorDialogC : public ABL::SettingsPageC {
 public:
  CnfEditReflectorDialogC(ConfigModelC*, size_t index);
  void OnF1Pressed() override;
  void OnF5Pressed() override;  // the offsets that belong to its kind

 private:
  Ptr<ConfigModelC> m_config;
  ReflectorOffsetsC m_entry;
};
}
