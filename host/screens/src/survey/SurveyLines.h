#pragma once
#include "Lines.h"
#include "measure/SurveyModel.h"

namespace ABL::Screens {
// Adds the lines of these numbers, each bound to the model; its control id is its number. Lines that nobody offers are
// left out, and that of a code that would not be stored. Answers the point-id line, if it is among them.
LineT* AddSurveyLines(GUI::StandardDialogC&, std::span<const int> kinds, SurveyModelC*);
}
