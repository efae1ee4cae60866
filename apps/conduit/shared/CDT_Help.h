#pragma once
#include "CDT_Texts.h"
#include "gui/BaseDialog.h"

namespace CDT {
// Topics of the help for the pages of this app.
enum HelpTopicT {
  HELP_CodeData = 202,
  HELP_Reference,
  HELP_Tasks,
  HELP_GpsSurvey,
  HELP_TpsSurvey,
  HELP_Offset,
  HELP_Item,
  HELP_Welds,
  HELP_Export,
  HELP_CodeMapping,
  HELP_General,
  HELP_Checks,
  HELP_Heights,
  HELP_MeasureLength,
  HELP_GpsBend,
  HELP_TpsBend,
  HELP_BendPoint = 219,
  HELP_BendId,
  HELP_BendItem
};
inline void SetHelp(GUI::BaseDialogC& page, HelpTopicT topic) { page.SetContext(topic, CDT_APP_ID); }
}
