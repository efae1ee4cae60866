#pragma once
#include "base/Std.h"

namespace CTT {  // absolute tolerance 1e-8; any comparison with NaN is false
bool Equal(double a, double b);
bool IsLessEqual(double a, double b);
bool IsGreaterEqual(double a, double b);
bool Equal(float a, float b);  // 1e-6
}
