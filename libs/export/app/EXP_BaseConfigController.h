#pragma once
#include "base/Std.h"
#include "export/app/EXP_BaseModel.h"

namespace EXP {
// The settings screen of an exporter, which also reads and writes what is stored. Its own record holds the export
// flags, the point filter, folder and device; an app adds its pages, and its values behind that record.
class BaseConfigControllerC : public ABL::AppConfigControllerC {
 public:
  BaseConfigControllerC(GUI::ControllerC* parent, GUI::ModelC* config);
  void OnInitController() override;

 protected:
  // In the constructor of the app's class, before EnsureLoaded.
  bool AddConfigPage(int dialogId, std::unique_ptr<GUI::BaseDialogC>, const StringC& caption);
  // The last line of that constructor: reads the stored settings once.
  void EnsureLoaded();

  // Take the values out of the archive, put them into it. Overrides call the base first.
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  // For settings of another version. False, as here: the defaults.
  bool UpdateModelMigrated(unsigned key, CPI::ArchiveC*, unsigned from, unsigned to) override;
};
}
