#pragma once
#include "GVM_Texts.h"

// Seen by the sensor modules.
#define GVM_API __attribute__((visibility("default")))

namespace GVM {
constexpr int STAKEOUT_TEXTS = 10005;

// A text of the host's stake-out.
inline StringC StakeText(unsigned token) { return {STAKEOUT_TEXTS, token}; }
}
