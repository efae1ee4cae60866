#pragma once
#include "base/Std.h"

// Comparisons that pass over rounding: 1e-8 between doubles, 1e-6 between floats. NaN equals nothing.
namespace CTT {
bool Equal(double a, double b);
bool Equal(float a, float b);
bool IsLessEqual(double a, double b);
bool IsGreaterEqual(double a, double b);
}
