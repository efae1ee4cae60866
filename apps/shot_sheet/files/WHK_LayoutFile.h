#pragma once
#include "base/StringC.h"
#include "geometry/Types.h"

namespace WHK {
// Places that the office has set for single stakes. They stand before those that the line or the grid gives.
class LayoutFileC {
 public:
  // Line number, point number, easting, northing and height in each row. False: it cannot be read.
  bool Load(const StringC& fileName, int& skippedRows);
  const GMP::Point3DC* Find(double line, double point) const;  // null: none. Of two rows the first counts

 private:
  struct HashS {
    size_t operator()(const std::pair<double, double>& number) const {
      return std::hash<double>()(number.first) * 31 + std::hash<double>()(number.second);
    }
  };
  std::unordered_map<std::pair<double, double>, GMP::Point3DC, HashS> m_points;
};
}
