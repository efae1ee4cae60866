#pragma once
#include "base/Std.h"

namespace VIZ {
// The measuring job and its exchange files, once more in the internal memory. Nothing happens when the job lies there.
// A former copy stands until the new one is whole. False: the user knows what is missing.
bool BackUpJob();
bool CopyExchangeFiles();
}
