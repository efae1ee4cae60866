#include "config/KRY_ConfigModel.h"

#include "KRY_Texts.h"

namespace KRY {
namespace {
constexpr double NO_LIMIT = std::numeric_limits<double>::max();

void ReadNumber(CPI::ArchiveC& archive, double& value, const RangeC& range) {
  double stored = 0;
  if (archive.Read(stored) && stored >= range.min && stored <= range.max) value = stored;
}
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(KRY_APP_ID);
  SetName(Text(EPMM_KRY_APPLICATION_NAME));
  SetArchiveKey(0);
  SetArchiveVersion(0);
}

void ConfigModelC::Read(CPI::ArchiveC& archive) {
  SetDefaults();
  archive.Read(twoFaces);
  archive.Read(useTolerances);
  ReadNumber(archive, positionTolerance, ACCURACY_RANGE);
  ReadNumber(archive, heightTolerance, ACCURACY_RANGE);
  archive.Read(warningGlancing);
  archive.Read(useToleranceAngle);
  ReadNumber(archive, hzTolerance, {-NO_LIMIT, NO_LIMIT});
  ReadNumber(archive, vtTolerance, {-NO_LIMIT, NO_LIMIT});
  ReadNumber(archive, glancingAngle, GLANCING_RANGE);
}

void ConfigModelC::Write(CPI::ArchiveC& archive) const {
  archive.Write(twoFaces);
  archive.Write(useTolerances);
  archive.Write(positionTolerance);
  archive.Write(heightTolerance);
  archive.Write(warningGlancing);
  archive.Write(useToleranceAngle);
  archive.Write(hzTolerance);
  archive.Write(vtTolerance);
  archive.Write(glancingAngle);
}
}
