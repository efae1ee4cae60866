#pragma once
#include "KNM_Texts.h"

// Seen by the sensor modules.
#define KNM_API __attribute__((visibility("default")))

// A value with its two accessors.
#define KNM_ITEM(T, Name) \
  T Get##Name() const;    \
  void Set##Name(const T&)

namespace KNM {
constexpr int MAX_POINT_ID = 16;
}
