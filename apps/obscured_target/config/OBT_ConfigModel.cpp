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
  Keep(
      [this](CPI::ArchiveC* archive) {
        StringC mask;
        if (archive) archive->Read(mask);
        SetDisplayMask(mask);
      },
      [this](CPI::ArchiveC& archive) { archive.Write(GetDisplayMask()); });
  Keep(showUserPage);
  Keep(tolerance, 0, LONGEST_ROD);
  Keep(deleteAuxiliaryPoints);
  Keep(reflectorCount, 2, 3);
  Keep(autoPosition);
  Keep(rod.length, 0, LONGEST_ROD);
  Keep(rod.r1r2, 0, LONGEST_ROD);
  Keep(rod.r1r3, 0, LONGEST_ROD);
  Keep(useAuxiliaryRod);
}

void ConfigModelC::SetDisplayMask(const StringC& name) {
  const bool changed = name != GetDisplayMask();
  AppConfigModelC::SetDisplayMask(name);
  if (changed) m_subject.Notify(CFG_DisplayMask);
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
