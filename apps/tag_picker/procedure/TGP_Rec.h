#pragma once
#include "TGP_Model.h"

namespace TGP {
enum eCodeType { CODE_Free = 1, CODE_Point = 2 };
// Keeps the words as the values of the code TGP_CODE of the job and hands it to the surveys that run. False: not
// stored, and nothing was handed over.
bool StoreCodes(const TGPModelC&, eCodeType);
}
