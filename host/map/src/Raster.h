#pragma once
#include "map/Scene.h"

namespace GSV {
class RasterI : public PainterI {  // paints into memory, on white
 public:
  static std::unique_ptr<RasterI> Create(int width, int height);  // null without memory for it
  virtual void Clear() = 0;
  virtual bool WritePng(const std::filesystem::path&) = 0;
};
}
