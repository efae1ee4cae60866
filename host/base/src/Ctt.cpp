#include "base/Ctt.h"

namespace CTT {
constexpr double TOLERANCE = 1e-8;

bool Equal(double a, double b) { return a == b || std::fabs(a - b) <= TOLERANCE; }
bool IsLessEqual(double a, double b) { return a <= b + TOLERANCE; }
bool IsGreaterEqual(double a, double b) { return a >= b - TOLERANCE; }
bool Equal(float a, float b) { return a == b || std::fabs(a - b) <= 1e-6F; }
}
