#include "stakeout/Config.h"

#include "STO_Texts.h"

namespace STO {
namespace {
constexpr double LIMIT_MAX = 100, OFFSET_MAX = 1000, BEEP_MIN = 0.01, BEEP_MAX = 100;  // metres
constexpr unsigned HEIGHTS_KEY = 900;
}

ConfigModelC::ConfigModelC() {
  Keep(m_showDisplayMask, Yes, No);
  Keep(m_closestPt, Yes, No);
  Keep(m_posCheck, Yes, No);
  Keep(m_posLimit, 0, LIMIT_MAX);
  Keep(m_htCheck, Yes, No);
  Keep(m_htLimit, 0, LIMIT_MAX);
  Keep(m_enableHeightOffset, Yes, No);
  Keep(m_htOffset, -OFFSET_MAX, OFFSET_MAX);
  Keep(m_editHeight, Yes, No);
  Keep(m_dtmUse, DTM_No, DTM_Height);
  Keep(m_enableBullsEyeView, Yes, No);
  Keep(m_stakeMode, SM_Polar, SM_Orthogonal);
  Keep(m_orientation, OR_North, OR_App);
  for (StringC* reference : {&m_orientPointStake, &m_orientPointStore, &m_orientLineStake, &m_orientLineStore})
    Keep(*reference);
  Keep(m_beepNearPt, Yes, No);
  Keep(m_beepDistType, BD_1D, BD_3D);
  Keep(m_beepDist, BEEP_MIN, BEEP_MAX);
  Keep(m_storePtIDMethod, SPM_DesignId, SPM_Running);
  Keep(
      [this](CPI::ArchiveC* archive) {
        StringC stored;
        m_prefixorSuffixStr.reset();
        if (archive && archive->Read(stored)) m_prefixorSuffixStr = stored;
      },
      [this](CPI::ArchiveC& archive) { archive.Write(GetPrefixorSuffixStr()); });
  Keep(m_useManPtId, Yes, No);
  Keep(m_keepManPtId, Yes, No);
  const auto forgetOnePoint = [this](CPI::ArchiveC*) {
    if (m_keepManPtId == No) m_useManPtId = No;
  };
  Keep(forgetOnePoint, [](CPI::ArchiveC&) {});
  KeepHeightsInCommon();
}
void ConfigModelC::KeepHeightsInCommon() {
  Keep(
      [this](CPI::ArchiveC*) {
        CPI::ConfigSetArchiveC common(unsigned(GetApplicationId()), HEIGHTS_KEY);
        int edit = 0, terrain = 0, useOffset = 0;
        double offset = 0;
        if (!common.Open() || !common.Read(edit) || !common.Read(terrain) || !common.Read(useOffset) ||
            !common.Read(offset))
          return;
        m_editHeight = YesNoT(edit), m_dtmUse = DtmUseT(terrain);
        m_enableHeightOffset = YesNoT(useOffset), m_htOffset = offset;
      },
      [this](CPI::ArchiveC&) {
        CPI::ConfigSetArchiveC common(unsigned(GetApplicationId()), HEIGHTS_KEY);
        common.SetVersionNumber(1);
        for (const int value : {int(m_editHeight), int(m_dtmUse), int(m_enableHeightOffset)}) common.Write(value);
        common.Write(m_htOffset);
        common.Store();
      });
}
void ConfigModelC::KeepDisplayMask() {
  Keep(
      [this](CPI::ArchiveC* archive) {
        StringC stored;
        if (archive) archive->Read(stored);
        SetDisplayMask(stored);
      },
      [this](CPI::ArchiveC& archive) { archive.Write(GetDisplayMask()); });
}

YesNoT ConfigModelC::GetShowDisplayMask() const { return m_showDisplayMask; }
void ConfigModelC::SetShowDisplayMask(YesNoT value) { Change(m_showDisplayMask, value, CFG_DisplayMask); }
YesNoT ConfigModelC::GetClosestPt() const { return m_closestPt; }
void ConfigModelC::SetClosestPt(YesNoT value) { Change(m_closestPt, value, CFG_ClosestPoint); }
YesNoT ConfigModelC::GetPosCheck() const { return m_posCheck; }
void ConfigModelC::SetPosCheck(YesNoT value) { Change(m_posCheck, value, CFG_Limits); }
double ConfigModelC::GetPosLimit() const { return m_posLimit; }
void ConfigModelC::SetPosLimit(double value) { Change(m_posLimit, value, CFG_Limits); }
YesNoT ConfigModelC::GetHtCheck() const { return m_htCheck; }
void ConfigModelC::SetHtCheck(YesNoT value) { Change(m_htCheck, value, CFG_Limits); }
double ConfigModelC::GetHtLimit() const { return m_htLimit; }
void ConfigModelC::SetHtLimit(double value) { Change(m_htLimit, value, CFG_Limits); }
YesNoT ConfigModelC::GetEnableHeightOffset() const { return m_enableHeightOffset; }
void ConfigModelC::SetEnableHeightOffset(YesNoT value) { Change(m_enableHeightOffset, value, CFG_HeightOffset); }
double ConfigModelC::GetHtOffset() const { return m_htOffset; }
void ConfigModelC::SetHtOffset(double value) { Change(m_htOffset, value, CFG_HeightOffset); }
YesNoT ConfigModelC::GetEditHeight() const { return m_editHeight; }
void ConfigModelC::SetEditHeight(YesNoT value) { Change(m_editHeight, value, CFG_Height); }
DtmUseT ConfigModelC::GetDtmUse() const { return m_dtmUse; }
void ConfigModelC::SetDtmUse(DtmUseT value) { Change(m_dtmUse, value, CFG_Height); }
YesNoT ConfigModelC::GetEnableBullsEyeView() const { return m_enableBullsEyeView; }
void ConfigModelC::SetEnableBullsEyeView(YesNoT value) { Change(m_enableBullsEyeView, value, CFG_View); }
StakeModeT ConfigModelC::GetStakeMode() const { return m_stakeMode; }
void ConfigModelC::SetStakeMode(StakeModeT value) { Change(m_stakeMode, value, CFG_View); }
OrientationT ConfigModelC::GetOrientation() const { return m_orientation; }
void ConfigModelC::SetOrientation(OrientationT value) { Change(m_orientation, value, CFG_Orientation); }
StringC ConfigModelC::GetOrientPointStake() const { return m_orientPointStake; }
void ConfigModelC::SetOrientPointStake(const StringC& value) { Change(m_orientPointStake, value, CFG_Orientation); }
StringC ConfigModelC::GetOrientPointStore() const { return m_orientPointStore; }
void ConfigModelC::SetOrientPointStore(const StringC& value) { Change(m_orientPointStore, value, CFG_Orientation); }
StringC ConfigModelC::GetOrientLineStake() const { return m_orientLineStake; }
void ConfigModelC::SetOrientLineStake(const StringC& value) { Change(m_orientLineStake, value, CFG_Orientation); }
StringC ConfigModelC::GetOrientLineStore() const { return m_orientLineStore; }
void ConfigModelC::SetOrientLineStore(const StringC& value) { Change(m_orientLineStore, value, CFG_Orientation); }
YesNoT ConfigModelC::GetBeepNearPt() const { return m_beepNearPt; }
void ConfigModelC::SetBeepNearPt(YesNoT value) { Change(m_beepNearPt, value, CFG_Beep); }
BeepDistT ConfigModelC::GetBeepDistType() const { return m_beepDistType; }
void ConfigModelC::SetBeepDistType(BeepDistT value) { Change(m_beepDistType, value, CFG_Beep); }
double ConfigModelC::GetBeepDist() const { return m_beepDist; }
void ConfigModelC::SetBeepDist(double value) { Change(m_beepDist, value, CFG_Beep); }
StorePtIDMethodT ConfigModelC::GetStorePtIDMethod() const { return m_storePtIDMethod; }
void ConfigModelC::SetStorePtIDMethod(StorePtIDMethodT value) { Change(m_storePtIDMethod, value, CFG_PointId); }
YesNoT ConfigModelC::GetUseManPtId() const { return m_useManPtId; }
void ConfigModelC::SetUseManPtId(YesNoT value) { Change(m_useManPtId, value, CFG_PointId); }
YesNoT ConfigModelC::GetKeepManPtId() const { return m_keepManPtId; }
void ConfigModelC::SetKeepManPtId(YesNoT value) { Change(m_keepManPtId, value, CFG_PointId); }

StringC ConfigModelC::GetPrefixorSuffixStr() const {
  return m_prefixorSuffixStr ? *m_prefixorSuffixStr : Text(STO_Prefix).Left(4);
}
void ConfigModelC::SetPrefixorSuffixStr(const StringC& value) {
  Change(m_prefixorSuffixStr, std::optional(value), CFG_PointId);
}
void ConfigModelC::SetDisplayMask(const StringC& mask) {
  if (mask == GetDisplayMask()) return;
  ABL::AppConfigModelC::SetDisplayMask(mask);
  Notify(CFG_DisplayMask);
}

namespace TPS {
TpsConfigModelC::TpsConfigModelC() {
  Keep(m_enableAutoPos, Yes, No);
  Keep(m_angleUpdate, Yes, No);
  Keep(m_enableMsgLine, Yes, No);
  Keep(m_autoPos, AP_2D, AP_3D);
  Keep(m_msgLineInfo, MLI_Direction, MLI_Height);
  Keep(m_twoFaces);
}

YesNoT TpsConfigModelC::GetEnableAutoPos() const { return m_enableAutoPos; }
void TpsConfigModelC::SetEnableAutoPos(YesNoT value) { Change(m_enableAutoPos, value, CFG_TotalStation); }
YesNoT TpsConfigModelC::GetAngleUpdate() const { return m_angleUpdate; }
void TpsConfigModelC::SetAngleUpdate(YesNoT value) { Change(m_angleUpdate, value, CFG_TotalStation); }
YesNoT TpsConfigModelC::GetEnableMsgLine() const { return m_enableMsgLine; }
void TpsConfigModelC::SetEnableMsgLine(YesNoT value) { Change(m_enableMsgLine, value, CFG_TotalStation); }
AutoPosT TpsConfigModelC::GetAutoPos() const { return m_autoPos; }
void TpsConfigModelC::SetAutoPos(AutoPosT value) { Change(m_autoPos, value, CFG_TotalStation); }
int TpsConfigModelC::GetMsgLineInfo() const { return m_msgLineInfo; }
void TpsConfigModelC::SetMsgLineInfo(int value) { Change(m_msgLineInfo, value, CFG_TotalStation); }
bool TpsConfigModelC::GetTwoFaces() const { return m_twoFaces; }
void TpsConfigModelC::SetTwoFaces(bool value) { Change(m_twoFaces, value, CFG_TotalStation); }
}
}
