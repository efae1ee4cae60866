#pragma once
#include "VIZ_Texts.h"

// Seen by the sensor modules.
#define VIZ_API __attribute__((visibility("default")))
