#include "survey/SurveyLines.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"

namespace ABL::Screens {
LineT* AddSurveyLines(GUI::StandardDialogC& dialog, std::span<const int> kinds, SurveyModelC* model) {
  const bool takesCode = !model || !(model->GetOptions() & SO_NoCode);
  constexpr int attributes = 4;
  const auto isOfCode = [](int kind) {
    return kind == LINE_CODE || kind == LINE_CODE_DESCRIPTION ||
           (kind >= LINE_FIRST_ATTRIBUTE && kind < LINE_FIRST_ATTRIBUTE + attributes);
  };
  LineT* pointIdLine = nullptr;
  for (const int kind : kinds) {
    if (kind == SMC_TYP_UnusedLine || (isOfCode(kind) && !takesCode)) continue;
    if (kind == SMC_TYP_Separator) {
      dialog.AddCtrl(std::make_unique<GUI::TextCtrlC>());
      continue;
    }
    auto line = ControlFactoryContainerC::Instance()->Create(kind, model);
    if (!line) continue;
    line->SetId(kind);
    // Apps find these two by their captions.
    if (kind == LINE_POINT_ID) line->SetCaption(HostText(HOST_PointId));
    if (kind == LINE_CODE) line->SetCaption(HostText(HOST_Code));
    LineT* placed = dialog.AddCtrl(std::move(line));
    if (kind == LINE_POINT_ID) pointIdLine = placed;
  }
  return pointIdLine;
}
}
