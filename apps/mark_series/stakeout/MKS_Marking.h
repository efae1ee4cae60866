#pragma once
#include "config/MKS_Config.h"
#include "stakeout/MKS_Target.h"

namespace MKS {
// What the pages of the app share.
struct MarkingS {
  MksConfigModelC* config;
  StakeMethodT method = SM_3DPosition;
  VerticalPlaneC plane;
  std::vector<ODM::KeptPointC> selected;  // of the stake job, in the order of the run; none: all of its list
  // Of a run over all points: those that had their turn. A mark that is stored by hand is one, too. Staked: until its
  // mark is deleted.
  struct DoneS {
    ODM::DbAbstractPointRefC point;
    bool isStaked;
  };
  std::vector<DoneS> done;
  std::tuple<StakeMethodT, ODM::DbTechnicalPointRefC, ODM::DbTechnicalPointRefC> doneOn;  // with the points of the wall
};
}
