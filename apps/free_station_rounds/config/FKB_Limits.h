#pragma once

namespace FKB {
// What may be entered. Radians and metres.
constexpr double MIN_ANGLE = 4.848e-6, MAX_ANGLE = 0.02909, MIN_ANGLE_SIGMA = 4.848e-7;
constexpr double MIN_DISTANCE = 0.001, MAX_DISTANCE = 0.2, MIN_DISTANCE_SIGMA = 0.0001, MAX_SETUP_LIMIT = 10;
}
