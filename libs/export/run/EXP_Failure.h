#pragma once
#include "export/run/EXP_BaseConfig.h"

namespace EXP {
constexpr uint64_t SPACE_MARGIN = 512000;  // bytes that an export leaves free

// On the device of the folder; the largest number when nobody knows.
uint64_t GetFreeSpace(const StringC& folder);

// Why a file could not be written there: RC_NoSpace when the device is full, else RC_File.
ResultT GetFileFailure(const StringC& folder);

// For a catch-all block: the exception that is being handled as a result code, and into the log. One that comes neither
// from a file nor from a job is thrown again.
ResultT ToResult(const StringC& folder);
}
