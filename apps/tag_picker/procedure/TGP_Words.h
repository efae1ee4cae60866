#pragma once
#include "TGP_Model.h"

namespace TGP {
// The command PUT: a value into a word. 11 is the point id of the survey, 41 to 49 and 71 to 79 are values of the code,
// 84 to 86 the coordinates of the station, 87 the reflector's height and 88 the instrument's.
void ExecPut(TGPModelC&, const CommandC&);
}
