#pragma once
#include "base/Std.h"
#include "job/Database.h"

// A job as text, for scripts and tests
namespace ODM {
void FailNext(int errorCode, int afterWrites);   // the next write after so many throws that error, once; code 0: none does
}
