#pragma once
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"
#include "gui/Config.h"

namespace TBU {
// The first page: what Tabuloplan is told, and where that lies. The user's own pages may lack some of it.
inline void AddSurveyPage(ABLEx::SurveyTabbedDialog& dialog, ABL::SurveyModelC* survey, const std::vector<int>& lines) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  const auto add = [&](int line) { GUIEx::AddHostLine(*page, line, survey)->SetId(line); };
  std::ranges::for_each(lines, add);
  const auto [first, second] = GUI::InPlanOrder(ABL::LINE_EASTING, ABL::LINE_NORTHING);
  for (const int line : {first, second, ABL::LINE_HEIGHT}) add(line);
  dialog.AddPage(std::move(page), HostText(HOST_Survey));
}
}
