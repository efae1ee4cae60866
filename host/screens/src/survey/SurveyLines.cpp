#include "survey/SurveyLines.h"

#include "app/Registry.h"

namespace ABL::Screens {
LineT* AddSurveyLines(GUI::StandardDialogC& dialog, std::span<const int> kinds, SurveyModelC* model) {
  constexpr int pointId = 230, code = 227;
  LineT* pointIdLine = nullptr;
  for (const int kind : kinds) {
    if (kind == SMC_TYP_UnusedLine) continue;
    if (kind == SMC_TYP_Separator) {
      dialog.AddCtrl(std::make_unique<GUI::TextCtrlC>());
      continue;
    }
    auto line = ControlFactoryContainerC::Instance()->Create(kind, model);
    if (!line) continue;
    line->SetId(kind);
    // Apps find these two by their captions.
    if (kind == pointId) line->SetCaption(HostText(HOST_PointId));
    if (kind == code) line->SetCaption(HostText(HOST_Code));
    LineT* placed = dialog.AddCtrl(std::move(line));
    if (kind == pointId) pointIdLine = placed;
  }
  return pointIdLine;
}
}
