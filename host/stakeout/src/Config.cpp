#include "stakeout/Config.h"

namespace STO {
YesNoT ConfigModelC::GetShowDisplayMask() const { return m_showDisplayMask; }
void ConfigModelC::SetShowDisplayMask(YesNoT value) { Change(m_showDisplayMask, value, 5002); }
YesNoT ConfigModelC::GetClosestPt() const { return m_closestPt; }
void ConfigModelC::SetClosestPt(YesNoT value) { Change(m_closestPt, value, 5018); }
YesNoT ConfigModelC::GetPosCheck() const { return m_posCheck; }
void ConfigModelC::SetPosCheck(YesNoT value) { Change(m_posCheck, value, 5009); }
double ConfigModelC::GetPosLimit() const { return m_posLimit; }
void ConfigModelC::SetPosLimit(double value) { Change(m_posLimit, value, 5009); }
YesNoT ConfigModelC::GetHtCheck() const { return m_htCheck; }
void ConfigModelC::SetHtCheck(YesNoT value) { Change(m_htCheck, value, 5009); }
double ConfigModelC::GetHtLimit() const { return m_htLimit; }
void ConfigModelC::SetHtLimit(double value) { Change(m_htLimit, value, 5009); }
YesNoT ConfigModelC::GetEnableHeightOffset() const { return m_enableHeightOffset; }
void ConfigModelC::SetEnableHeightOffset(YesNoT value) { Change(m_enableHeightOffset, value, 5015); }
double ConfigModelC::GetHtOffset() const { return m_htOffset; }
void ConfigModelC::SetHtOffset(double value) { Change(m_htOffset, value, 5015); }
YesNoT ConfigModelC::GetEditHeight() const { return m_editHeight; }
void ConfigModelC::SetEditHeight(YesNoT value) { Change(m_editHeight, value, 5008); }
DtmUseT ConfigModelC::GetDtmUse() const { return m_dtmUse; }
void ConfigModelC::SetDtmUse(DtmUseT value) { Change(m_dtmUse, value, 5008); }
YesNoT ConfigModelC::GetEnableBullsEyeView() const { return m_enableBullsEyeView; }
void ConfigModelC::SetEnableBullsEyeView(YesNoT value) { Change(m_enableBullsEyeView, value, 5001); }
StakeModeT ConfigModelC::GetStakeMode() const { return m_stakeMode; }
void ConfigModelC::SetStakeMode(StakeModeT value) { Change(m_stakeMode, value, 5001); }
OrientationT ConfigModelC::GetOrientation() const { return m_orientation; }
void ConfigModelC::SetOrientation(OrientationT value) { Change(m_orientation, value, 5005); }
StringC ConfigModelC::GetOrientPointStake() const { return m_orientPointStake; }
void ConfigModelC::SetOrientPointStake(const StringC& value) { Change(m_orientPointStake, value, 5005); }
StringC ConfigModelC::GetOrientPointStore() const { return m_orientPointStore; }
void ConfigModelC::SetOrientPointStore(const StringC& value) { Change(m_orientPointStore, value, 5005); }
StringC ConfigModelC::GetOrientLineStake() const { return m_orientLineStake; }
void ConfigModelC::SetOrientLineStake(const StringC& value) { Change(m_orientLineStake, value, 5005); }
StringC ConfigModelC::GetOrientLineStore() const { return m_orientLineStore; }
void ConfigModelC::SetOrientLineStore(const StringC& value) { Change(m_orientLineStore, value, 5005); }
YesNoT ConfigModelC::GetBeepNearPt() const { return m_beepNearPt; }
void ConfigModelC::SetBeepNearPt(YesNoT value) { Change(m_beepNearPt, value, 5013); }
BeepDistT ConfigModelC::GetBeepDistType() const { return m_beepDistType; }
void ConfigModelC::SetBeepDistType(BeepDistT value) { Change(m_beepDistType, value, 5013); }
double ConfigModelC::GetBeepDist() const { return m_beepDist; }
void ConfigModelC::SetBeepDist(double value) { Change(m_beepDist, value, 5013); }
StorePtIDMethodT ConfigModelC::GetStorePtIDMethod() const { return m_storePtIDMethod; }
void ConfigModelC::SetStorePtIDMethod(StorePtIDMethodT value) { Change(m_storePtIDMethod, value, 5011); }
YesNoT ConfigModelC::GetUseManPtId() const { return m_useManPtId; }
void ConfigModelC::SetUseManPtId(YesNoT value) { Change(m_useManPtId, value, 5011); }
YesNoT ConfigModelC::GetKeepManPtId() const { return m_keepManPtId; }
void ConfigModelC::SetKeepManPtId(YesNoT value) { Change(m_keepManPtId, value, 5011); }

StringC ConfigModelC::GetPrefixorSuffixStr() const {
  return m_prefixorSuffixStr ? *m_prefixorSuffixStr : StringC(10005, 90).Left(4);
}
void ConfigModelC::SetPrefixorSuffixStr(const StringC& value) {
  Change(m_prefixorSuffixStr, std::optional(value), 5011);
}
void ConfigModelC::SetDisplayMask(const StringC& mask) {
  if (mask == GetDisplayMask()) return;
  ABL::AppConfigModelC::SetDisplayMask(mask);
  Notify(5002);
}

namespace TPS {
YesNoT TpsConfigModelC::GetEnableAutoPos() const { return m_enableAutoPos; }
void TpsConfigModelC::SetEnableAutoPos(YesNoT value) { Change(m_enableAutoPos, value, 5019); }
YesNoT TpsConfigModelC::GetAngleUpdate() const { return m_angleUpdate; }
void TpsConfigModelC::SetAngleUpdate(YesNoT value) { Change(m_angleUpdate, value, 5019); }
YesNoT TpsConfigModelC::GetEnableMsgLine() const { return m_enableMsgLine; }
void TpsConfigModelC::SetEnableMsgLine(YesNoT value) { Change(m_enableMsgLine, value, 5019); }
AutoPosT TpsConfigModelC::GetAutoPos() const { return m_autoPos; }
void TpsConfigModelC::SetAutoPos(AutoPosT value) { Change(m_autoPos, value, 5019); }
int TpsConfigModelC::GetMsgLineInfo() const { return m_msgLineInfo; }
void TpsConfigModelC::SetMsgLineInfo(int value) { Change(m_msgLineInfo, value, 5019); }
bool TpsConfigModelC::GetTwoFaces() const { return m_twoFaces; }
void TpsConfigModelC::SetTwoFaces(bool value) { Change(m_twoFaces, value, 5019); }
}
}
