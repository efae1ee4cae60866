#pragma once
#include "config/SHP_ConfigModel.h"
#include "export/app/EXP_BaseConfigController.h"
#include "gui/TableDialog.h"

namespace SHP {
class ShpConfigControllerC : public EXP::BaseConfigControllerC {
 public:
  explicit ShpConfigControllerC(ShpConfigModelC*);
};

class ShpFieldTableDlgC : public GUI::TableDialogC {  // which fields a record gets
 public:
  explicit ShpFieldTableDlgC(ShpConfigModelC*);
  void RefreshControls() override;
  void UpdateData() override;
  void OnF4Pressed() override;    // the selected one
  void OnSHF5Pressed() override;  // all, then none, in turn

 private:
  enum ColumnT { CI_Name, CI_FieldName, CI_Export };
  void ShowKeys();
  void SetExported(int field, bool);
  Ptr<ShpConfigModelC> m_config;
  GUI::ListMultiColCtrlC* m_ListCtrl;
  OBS::ObserverC m_checked;
  bool m_areAllOn = true;
};
}
