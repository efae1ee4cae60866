#pragma once
#include "TGP_Model.h"
#include "measure/SurveyModel.h"

namespace TGP {
// That get codes and point ids: the survey on which the menu was opened; those further below keep their own. All that
// run where it was opened on another screen.
std::vector<ABL::SurveyModelC*> GetSurveys();

enum eCodeType { CODE_Free = 1, CODE_Point = 2 };
// Keeps the words as the values of the code TGP_CODE of the job and hands it to the surveys. Without words for points
// they keep the code that they have. False: not stored, and nothing was handed over.
bool StoreCodes(const TGPModelC&, eCodeType);
}
