#pragma once

namespace RCL {
// Drawings and building models of the data job are read when they are first asked for, which can take minutes. Who
// paints the screen can't wait: while such an object lives, files that aren't read yet count as missing. They are read
// afterwards, and then the screen is painted again.
class PaintingC {
 public:
  PaintingC();
  ~PaintingC();
  PaintingC(const PaintingC&) = delete;
  PaintingC& operator=(const PaintingC&) = delete;
};
}
