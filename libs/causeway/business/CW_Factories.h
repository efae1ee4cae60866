#pragma once
#include "causeway/business/CW_Business.h"

namespace CW {
// One static object in each app library that uses the businesses: it offers them while the library is loaded.
struct BusinessFactoriesC {
  ABL::BusinessFactoryC<RoadBusinessC, 5000> Road;
  ABL::BusinessFactoryC<CWT::TunnelBusinessC, 5001> Tunnel;
};
}
