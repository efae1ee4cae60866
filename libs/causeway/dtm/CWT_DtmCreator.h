#pragma once
#include "base/Std.h"
#include "causeway/business/CW_Business.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"

namespace CWT {
struct DtmDefinitionC {
  double Accuracy = 0.005;
  double Begin = 0, End = 0;  // chainages
};

// Puts the surface of the selected tunnel into a job beside the tunnel job, named after it. A job of the same design
// and settings is used again. The old surface stays until the new one is complete.
class DtmCreatorC {
 public:
  explicit DtmCreatorC(const DtmDefinitionC&);
  TunnelBusinessC::CreationResult Create(const TunnelSetoutMethodI&, const TunnelLayerC&, DtmCreatorProgressI*);

 private:
  DtmDefinitionC m_definition;
};
}
