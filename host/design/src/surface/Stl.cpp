#include "surface/Stl.h"

#include <fstream>

#include "files/Numbers.h"

namespace QTN {
namespace {
constexpr size_t HEADER = 80, FACE = 50;

bool ReadBinary(std::ifstream& file, uint32_t count, DXF::FacesT& faces, const DXF::ReportT& report) {
  file.seekg(HEADER + 4);
  char bytes[FACE];
  for (uint32_t i = 0; i < count; ++i) {
    if (!file.read(bytes, sizeof bytes)) return false;
    float values[12];  // the normal, then the corners
    std::memcpy(values, bytes, sizeof values);
    if (!std::all_of(values + 3, values + 12, [](float v) { return std::isfinite(v); })) return false;
    auto& face = faces.emplace_back();
    for (size_t k = 0; k < 3; ++k) face[k] = {values[3 + 3 * k], values[4 + 3 * k], values[5 + 3 * k]};
    if (i % (count / 100 + 1) == 0 && !report(i / double(count))) return false;
  }
  return true;
}

bool ReadText(std::ifstream& file, double size, DXF::FacesT& faces, const DXF::ReportT& report) {
  std::vector<ZETA::Vector3T> corners;
  std::vector<double> numbers;
  double done = 0, reported = 0;
  bool isComplete = false;  // each body has an end of its own
  for (std::string line; std::getline(file, line);) {
    done += double(line.size() + 1);
    if (done >= reported + size / 100 && !report(std::min(1.0, (reported = done) / size))) return false;
    const auto text = RCL::Trim(line);
    if (text.starts_with("endsolid") || text.starts_with("solid")) {
      if (!corners.empty()) return false;
      isComplete = text.starts_with("endsolid");
    }
    if (text.starts_with("vertex")) {
      if (!RCL::ReadNumbers(text.substr(6), numbers) || numbers.size() != 3) return false;
      corners.push_back({numbers[0], numbers[1], numbers[2]});
    }
    if (!text.starts_with("endfacet")) continue;
    if (corners.size() != 3) return false;
    faces.push_back({corners[0], corners[1], corners[2]});
    corners.clear();
  }
  return isComplete;
}
}

bool ReadStl(const std::filesystem::path& path, DXF::FacesT& faces, const DXF::ReportT& report) {
  std::error_code error;
  const uint64_t size = std::filesystem::file_size(path, error);
  std::ifstream file(path, std::ios::binary);
  if (!file || error) return false;
  uint32_t count = 0;
  file.seekg(HEADER);
  if (size >= HEADER + 4 && file.read(reinterpret_cast<char*>(&count), sizeof count) &&
      size == HEADER + 4 + uint64_t(count) * FACE) {
    return ReadBinary(file, count, faces, report);  // some of these begin with "solid" too
  }
  file.clear();
  file.seekg(0);
  std::string first;
  return std::getline(file, first) && RCL::Trim(first).starts_with("solid") &&
         ReadText(file, double(size), faces, report);
}
}
