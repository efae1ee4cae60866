#pragma once
#include "export/run/EXP_BaseConfig.h"

namespace EXP {
constexpr uint64_t SPACE_MARGIN = 512000;      // bytes that an export leaves free
uint64_t GetFreeSpace(const StringC& folder);  // of its device; the largest number when nobody knows
// after a file could not be written there: 8007 when the device is full, else 8003
ResultT GetFileFailure(const StringC& folder);
// the exception that is being handled, logged, as a result code; thrown again when it is none of a file or a
// job
ResultT ToResult(const StringC& folder);
}
