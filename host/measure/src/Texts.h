#pragma once
#include "MEASURE_Texts.h"

using namespace MEASURE;

// Words of this layer, or of the host's common ones: tables of lines hold both.
inline StringC Text(unsigned token) { return {MEASURE_APP_ID, token}; }
