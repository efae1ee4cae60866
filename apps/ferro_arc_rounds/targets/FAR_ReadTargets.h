#pragma once
#include "model/FAR_AppModel.h"

namespace FAR {
// The targets of a file: of the sets or results that this app has written for that station, or names with coordinates.
// None: the file has no such targets, or cannot be read.
std::vector<TargetT> ReadTargets(const StringC& path, AppModel::TargetsFileT, const StringC& station,
                                 const TPI::MeasConfigC& config);
}
