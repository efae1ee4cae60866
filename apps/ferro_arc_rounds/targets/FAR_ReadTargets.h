#pragma once
#include "model/FAR_AppModel.h"

namespace FAR {
struct FileTargetsS {
  std::vector<TargetT> targets;
  int badLines = 0;  // that were left out
};

// The targets of a file: of the sets or results that this app has written for that station, or names with coordinates.
// Names can be longer than the Rlx file takes them. No targets: the file has none of them, or cannot be read.
FileTargetsS ReadTargets(const StringC& path, AppModel::TargetsFileT, const StringC& station,
                         const TPI::MeasConfigC& config);
}
