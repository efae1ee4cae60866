#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace RCL {
class DesignImporterC {
 public:
  enum FormatT { DF_Auto = 0, DF_LandXml = 1, DF_Rlx = 2, DF_Dxf = 3 };

  struct ReportS {
    int layers = 0, lines = 0, triangles = 0;
    std::vector<std::string> warnings;
  };

  // one transaction: all or nothing
  bool Import(const std::filesystem::path&, ODM::DbDatabaseC& target, ReportS&, FormatT = DF_Auto);
};
}
