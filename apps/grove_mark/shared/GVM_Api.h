#pragma once
#include "GVM_Texts.h"
#include "app/HostNumbers.h"

// Seen by the sensor modules.
#define GVM_API __attribute__((visibility("default")))

namespace GVM {
// A text of the host's stake-out.
inline StringC StakeText(unsigned token) { return {ABL::APP_STAKEOUT, token}; }
}
