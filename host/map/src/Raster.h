#pragma once
#include "map/Scene.h"

namespace GSV {
class RasterI : public PainterI {  // paints into memory, on white
 public:
  static std::unique_ptr<RasterI> Create(int width, int height);  // null without memory for it
  virtual void Clear() = 0;
  virtual std::vector<uint32_t> GetPixels() const = 0;  // row by row, the upper byte means nothing
  virtual bool WritePng(const std::filesystem::path&) = 0;
};
}
