#pragma once
#include "base/Std.h"

namespace VIZ {
// The measuring job and its exchange files, once more in the internal memory. Nothing happens when the job lies there.
// A former copy stands until the new one is whole. The user reads what is missing.
bool BackUpJob();  // false: the job of that name there is more than a copy, and stays with its files
bool CopyExchangeFiles();
}
