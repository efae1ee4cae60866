#pragma once
#include "base/StringC.h"

namespace ABL::Screens {
// Adds a picture to the measuring job: its file "Screen1.jpg" and its record. False: the user knows why.
bool StorePicture(const std::string& stem, const StringC& name, int width, int height,
                  const std::vector<uint32_t>& rgb);
}
