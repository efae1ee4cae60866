#include "config/OBT_ConfigModel.h"

#include "OBT_Texts.h"

namespace OBT {
ConfigModelC::ConfigModelC() {
  SetApplicationId(OBT_APP_ID);
  SetName(Text(EPHK_OBT_APP_NAME_LIST));
  SetArchiveKey(0);
  SetArchiveVersion(2);
  SetSensorKind(2);
  SetReleaseDate(53887);  // 1 June 2006
}

ConfigModelC::~ConfigModelC() = default;

void ConfigModelC::SetDisplayMask(const StringC& name) {
  const bool changed = name != GetDisplayMask();
  AppConfigModelC::SetDisplayMask(name);
  if (changed) m_subject.Notify(CFG_DisplayMask);
}

void ConfigModelC::SetDefaults() {
  SetDisplayMask({});
  showUserPage = false;
  tolerance = 0.02;
  deleteAuxiliaryPoints = true;
  reflectorCount = 2;
  autoPosition = false;
  rod = {};
  useAuxiliaryRod = false;
}

void ConfigModelC::Read(CPI::ArchiveC& archive) {
  StringC mask;
  if (archive.Read(mask)) SetDisplayMask(mask);
  archive.Read(showUserPage);
  archive.Read(tolerance);
  archive.Read(deleteAuxiliaryPoints);
  archive.Read(reflectorCount);
  archive.Read(autoPosition);
  archive.Read(rod.length);
  archive.Read(rod.r1r2);
  archive.Read(rod.r1r3);
  archive.Read(useAuxiliaryRod);
}

void ConfigModelC::Write(CPI::ArchiveC& archive) const {
  archive.Write(GetDisplayMask());
  archive.Write(showUserPage);
  archive.Write(tolerance);
  archive.Write(deleteAuxiliaryPoints);
  archive.Write(reflectorCount);
  archive.Write(autoPosition);
  archive.Write(rod.length);
  archive.Write(rod.r1r2);
  archive.Write(rod.r1r3);
  archive.Write(useAuxiliaryRod);
}

RodFaultT CheckRod(int reflectorCount, const RodGeometryC& rod) {
  const bool three = reflectorCount == 3;
  // also refuses what is no number
  if (!(rod.length > 0) || !(rod.r1r2 > 0) || (three && !(rod.r1r3 > 0))) return RodFaultT::Missing;
  if (rod.r1r2 >= rod.length) return RodFaultT::TooShort;
  if (three && rod.r1r2 <= rod.r1r3) return RodFaultT::WrongOrder;
  return RodFaultT::None;
}
}
