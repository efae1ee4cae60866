#pragma once
#include "base/Std.h"
#include "export/app/EXP_BaseModel.h"

namespace EXP {
class BaseConfigControllerC : public ABL::AppConfigControllerC {
 public:
  BaseConfigControllerC(GUI::ControllerC* parent, GUI::ModelC* config);
  void OnInitController() override;

 protected:
  void EnsureLoaded();  // last line of the derived constructor: loads once, with the overrides of the app
  // before the base OnInitController
  bool AddConfigPage(int dialogId, std::unique_ptr<GUI::BaseDialogC>, const StringC& caption);
  // call the base first, then add yours
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  // base: false, so that an unknown version means the defaults
  bool UpdateModelMigrated(unsigned key, CPI::ArchiveC*, unsigned from, unsigned to) override;
};
}
