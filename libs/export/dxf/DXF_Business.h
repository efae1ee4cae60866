#pragma once
#include "base/StringC.h"

#define DXF_API __attribute__((visibility("default")))

namespace DXF {
struct DXF_API DxfBusinessConfig {
  float m_fSymbolSize = -1.0f;  // half the width of a point's symbol, in metres; up to 0.01: 0.1
};

// Draws the measuring job into a DXF file: points as symbols with id, height and code, lines and areas with heights.
class DXF_API DxfBusiness {
 public:
  DxfBusiness();
  DxfBusiness(const DxfBusiness&);
  virtual ~DxfBusiness();
  DxfBusiness& operator=(const DxfBusiness&);
  DxfBusinessConfig& GetConfig();
  // Shows the progress with a key to cancel it, and no message. False: nothing was written, an older drawing is still
  // there. The folder must exist; a name without one goes into the working folder.
  bool Export(const StringC& path);

 private:
  DxfBusinessConfig m_config;
};
}
