#include "causeway/setout/CWT_TunnelData.h"

namespace CWT {
TunnelDataC::TunnelDataC() : SetoutGroupC(55) {
  for (const auto& [from, to] : {std::pair(327, 328), {330, 330}, {332, 332}, {335, 337}, {342, 343}, {364, 365}})
    Keep<RCL::DoubleC>(from, to);
  Keep<RCL::DoubleC>(366, 367, 0.0);  // pendular shifts
  Keep<int32_t>(CW::MVI_ActElement, CW::MVI_ActElement);
  Keep<RCL::ChainageC>(362, 363);
  for (int item : {int(CW::MVI_ProfilePoint), int(CW::MVI_ProfilePoint3D)}) Keep<GMP::Point3DC>(item, item);
}
}
