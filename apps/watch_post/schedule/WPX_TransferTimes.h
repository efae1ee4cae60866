#pragma once
#include "base/Std.h"

namespace WPX {
// Up to where results of the measuring job have gone out to a service. It stands in the job: each job has its own.
struct TransferS {
  double Time = 0;         // local
  uint32_t LastCycle = 0;  // id of the last cycle's application; it also holds in the hour that an autumn night repeats
};

TransferS GetLastTransfer(const std::string& service);                     // never: zeros
bool SetLastTransfer(const std::string& service, const TransferS& until);  // false: it could not be written
}
