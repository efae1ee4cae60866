#pragma once
#include "causeway/CW_Types.h"

namespace CW {
// The total station as it is set up now, for applications. Without a setup: the instrument's provisional one.
class TpsInformationC {
 public:
  static const TpsInformationC* Instance();
  GMP::Point3DC GetInstrumentPosition() const;  // of the station, in the grid
  double GetInstrumentHeight() const;
  double GetReflectorHeight() const;
};
}
