#pragma once
#include "base/Std.h"
#include "export/app/EXP_BaseModel.h"

namespace EXP {
// The settings screen of an exporter. An app adds its pages in the constructor of its own class; what is stored, the
// model names.
class BaseConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit BaseConfigControllerC(BaseConfigModelC*);

 protected:
  bool AddConfigPage(int dialogId, std::unique_ptr<GUI::BaseDialogC>, const StringC& caption);
};
}
