#pragma once
#include "config/KRY_ConfigModel.h"
#include "model/KRY_Intersection.h"

namespace KRY {
enum class NoticeT { Glancing, NoPosition, NoHeight };  // what the user should know of a computation

// Computes position, height, accuracies, residuals and status of the point from the observations in use. The plan needs
// two rays, its accuracy three; the height one zenith angle, its accuracy two. Without a position the point has no
// height either. Whatever the point held before is forgotten, also when nothing can be computed.
std::vector<NoticeT> Calculate(IntersectInfoC&, const ConfigDataC&);
}
