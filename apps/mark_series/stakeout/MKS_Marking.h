#pragma once
#include "config/MKS_Config.h"
#include "stakeout/MKS_Target.h"

namespace MKS {
// What the pages of the app share.
struct MarkingS {
  MksConfigModelC* config;
  StakeMethodT method = SM_3DPosition;
  VerticalPlaneC plane;
  std::vector<uint32_t> selected;  // points of the stake job, in the order of the run; none: all of its list
  std::vector<uint32_t> left;      // of a run that was stopped: the map begins with these
  std::optional<ODM::DbDatabaseInfoC> selectedIn;
};
}
