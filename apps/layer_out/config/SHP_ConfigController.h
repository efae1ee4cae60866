#pragma once
#include "config/SHP_ConfigModel.h"
#include "export/app/EXP_BaseConfigController.h"
#include "gui/TableDialog.h"

namespace SHP {
class ShpConfigControllerC : public EXP::BaseConfigControllerC {
 public:
  ShpConfigControllerC(GUI::ControllerC* parent, ShpConfigModelC*);
  void OnInitController() override;

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  bool UpdateModelMigrated(unsigned key, CPI::ArchiveC*, unsigned from, unsigned to) override;

 private:
  enum DialogT { DID_ExportObjects = 1, DID_General, DID_Attributes };
  ShpConfigModelC& GetConfig() const;
};

class ExportObjectsDlgC : public GUI::StandardDialogC {  // what is exported: points, lines, areas
 public:
  explicit ExportObjectsDlgC(ShpConfigModelC*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  Ptr<ShpConfigModelC> m_config;
};

class GeneralDlgC : public GUI::StandardDialogC {  // how layers are made
 public:
  explicit GeneralDlgC(ShpConfigModelC*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  Ptr<ShpConfigModelC> m_config;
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
