#pragma once
#include "RTK_Points.h"

namespace RTK {
// Points that were computed from others measured by GNSS: a table for each method, in a part of the report of their
// own.
class HiddenTablesC {
 public:
  explicit HiddenTablesC(const WriterCollectionC& report);
  bool WriteRow(const TechPointT&);  // false: not such a point, nothing is written
  void MergeInto(WriterCollectionC& report);

 private:
  std::unique_ptr<WriterCollectionC> m_writers;
  std::set<unsigned> m_openTables;  // by chapter
};
}
