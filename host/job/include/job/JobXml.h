#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace QVB {
struct Qvb2XmlConfigC {
  ODM::DbDatabaseC* database = nullptr;
  std::filesystem::path file;
  unsigned appId = 0;
  StringC appName;
  int schema = 2;  // 0 to 4: TesXML 1.6 to 2.0
  bool rawObservations = true, images = true;
  std::function<bool(const ODM::DbFeatureRefC&)> isWhole;  // no: only the name and codes of the line or area
};

// 8001 written, 8002 cannot write, 8003 database error. The job stays open
int WriteJobXml(const Qvb2XmlConfigC&);
}
