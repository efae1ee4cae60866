/*
 * Enters the item numbers of a tunnel set-out in the base group, sorted by the type their values
 * have; a new tunnel value goes under its own type.
 */
#include "causeway/setout/CWT_TunnelData.h"

namespace CWT {
TunnelDataC::TunnelDataC() : SetoutGroupC(55) {
  Keep<RCL::DoubleC>({CW::MVI_ActDistAlongProfile, CW::MVI_ActProfileDiff, CW::MVI_ActElementFraction,
                      CW::MVI_ActHgtCtlPerp, CW::MVI_ActDistFromTop, CW::MVI_DefRotation, CW::MVI_ActRotation,
                      CW::MVI_ActHosRotPntCtl, CW::MVI_ActVosRotPntCtl, CW::MVI_DelStaPlumb, CW::MVI_DelStaSquare});
  // Both numbers are neighbours in ItemIdT.
  KeepRange<RCL::DoubleC>(CW::MVI_DefPendularShift, CW::MVI_ActPendularShift, 0.0);
  Keep<int32_t>({CW::MVI_ActElement});
  KeepRange<RCL::ChainageC>(CW::MVI_ActStaPlumb, CW::MVI_ActStaSquare);
  Keep<GMP::Point3DC>({CW::MVI_ProfilePoint, CW::MVI_ProfilePoint3D});
}
}
