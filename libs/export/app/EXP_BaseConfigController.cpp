#include "export/app/EXP_BaseConfigController.h"

#include "base/HostTexts.h"
#include "gui/TabbedDialog.h"

namespace EXP {
BaseConfigControllerC::BaseConfigControllerC(BaseConfigModelC* config)
    : AppConfigControllerC(config->GetApplicationId()) {
  QTN_ASSERT(Open(config, HostText(HOST_Settings)));
}

bool BaseConfigControllerC::AddConfigPage(int dialogId, std::unique_ptr<GUI::BaseDialogC> page,
                                          const StringC& caption) {
  if (!QTN_ASSERT(page)) return false;
  page->SetId(dialogId);
  return GetTabbedDialog()->AddPage(std::move(page), caption) != nullptr;
}
}
