#include "files/WHK_LayoutFile.h"

#include "brannlib/files/IO_TextRecord.h"
#include "files/WHK_DataFolder.h"

namespace WHK {
bool LayoutFileC::Load(const StringC& fileName, int& skippedRows) {
  m_points.clear();
  std::vector<int> rejected;
  const auto take = [this](const IO::TextRecordC& row, int) {
    std::array<double, 5> values;
    for (int i = 0; i < int(values.size()); ++i)
      if (row.GetNumber(i, values[i]) != IO::TextRecordC::FT_Ok) return false;
    const auto [line, point, east, north, height] = values;
    m_points.try_emplace({line, point}, east, north, height);
    return true;
  };
  const IO::ReadResultT result = IO::ReadRecords(GetDataPath(fileName), {.minFields = 5}, take, nullptr, &rejected);
  skippedRows = int(rejected.size());
  return result == IO::RR_Done || result == IO::RR_EmptyFile;
}

const GMP::Point3DC* LayoutFileC::Find(double line, double point) const {
  const auto found = m_points.find({line, point});
  return found == m_points.end() ? nullptr : &found->second;
}
}
