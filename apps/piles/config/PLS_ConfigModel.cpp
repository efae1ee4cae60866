#include "config/PLS_ConfigModel.h"

#include "PLS_Texts.h"
#include "base/Archive.h"

namespace PLS {
namespace {
enum ArchiveT : unsigned { KEY_Stakeout = 1, KEY_Check = 2, VERSION_Stakeout = 2, VERSION_Check = 3 };
constexpr int CHECK_CHANGED = 2000;
}

PilesConfigModelC::PilesConfigModelC() {
  SetApplicationId(PLS_APP_ID);
  SetArchiveKey(KEY_Stakeout);
  SetArchiveVersion(VERSION_Stakeout);
  Keep([this](CPI::ArchiveC* stored) { m_orientation = stored ? m_orientation : STO::OR_App; }, [](CPI::ArchiveC&) {});
  LoadCheck();
}

const PilesConfigModelC::CheckT& PilesConfigModelC::GetCheck() const { return m_check; }
OBS::SubjectC& PilesConfigModelC::GetCheckSubject() { return m_checkSubject; }

void PilesConfigModelC::LoadCheck() {
  CPI::ConfigSetArchiveC archive(PLS_APP_ID, KEY_Check);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != VERSION_Check) return;
  CheckT read;
  int16_t difference = 0, idMode = 0;
  const bool isRead = archive.Read(read.DesignPosKnown) && archive.Read(read.MeasureBottomPos) &&
                      archive.Read(read.MeasureOnePointBottomPos) && archive.Read(read.CheckQuality) &&
                      archive.Read(difference) && archive.Read(read.PositionLimit) &&
                      archive.Read(read.DirectionLimit) && archive.Read(read.InclinationLimit) && archive.Read(idMode);
  if (!isRead) return;
  read.DiffToCheck = difference == DTC_Direction ? DTC_Direction : DTC_Position;
  read.StoreResultsIdMode =
      idMode == SRM_DesignPrefix || idMode == SRM_DesignSuffix ? ResultsIdModeT(idMode) : SRM_PointId;
  m_check = read;
}

bool PilesConfigModelC::SetCheck(const CheckT& check) {
  m_check = check;
  CPI::ConfigSetArchiveC archive(PLS_APP_ID, KEY_Check);
  archive.SetVersionNumber(VERSION_Check);
  archive.Write(check.DesignPosKnown);
  archive.Write(check.MeasureBottomPos);
  archive.Write(check.MeasureOnePointBottomPos);
  archive.Write(check.CheckQuality);
  archive.Write(int16_t(check.DiffToCheck));
  archive.Write(check.PositionLimit);
  archive.Write(check.DirectionLimit);
  archive.Write(check.InclinationLimit);
  archive.Write(int16_t(check.StoreResultsIdMode));
  const bool isStored = archive.Store();
  m_checkSubject.Notify(CHECK_CHANGED, 0);
  return isStored;
}
}
