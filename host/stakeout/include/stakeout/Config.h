#pragma once
#include "app/AppConfig.h"
#include "base/Std.h"

namespace STO {
enum YesNoT { Yes = 0, No = 1 };  // yes is zero. A page ticks its box for 0

enum StakeModeT { SM_Polar = 0, SM_Orthogonal = 1 };

enum OrientationT {  // what the graphic is turned to
  // 3, 4: a named point of the stake job, of the measurement job
  OR_North = 0,
  OR_Arrow = 1,
  OR_LastPoint = 2,
  OR_PointStake = 3,
  OR_PointStore = 4,
  OR_LineStake = 5,
  OR_LineStore = 6,  // a named line, likewise
  OR_ToStation = 7,
  OR_FromStation = 8,  // total station only
  OR_Sun = 9,          // satellite only
  OR_App = 10
};  // along an app's own line: GroveMark, Piles

enum BeepDistT { BD_1D = 0 /* height */, BD_2D = 1, BD_3D = 2 };

enum DtmUseT { DTM_No = 0, DTM_Height = 1 /* design height from the terrain model */ };

enum StorePtIDMethodT { SPM_DesignId = 0, SPM_Prefix = 1, SPM_Suffix = 2, SPM_Running = 3 };

namespace TPS {
enum AutoPosT { AP_2D = 0, AP_3D = 1 };
}
}

enum { DLG_STAKEOUT = 10, CTL_CONFIG = 20, CTL_PointAveraging = 25 };  // ids inside every stake-out controller

enum { PAGE_Stake = 1, PAGE_Display = 2, PAGE_App = 3 };  // page ids inside dialog 10

namespace STO {
// One that changes something sends (event, 0) on GetSubject(), unless notifications are off.
class ConfigModelC : public ABL::AppConfigModelC {
 public:  // Comments: start; event. Apps send own events too: 5001 (ShotLayout), 5100 to 5105
  YesNoT GetShowDisplayMask() const;  // No; 5002, which the display mask of the base sends too
  void SetShowDisplayMask(YesNoT);
  YesNoT GetClosestPt() const;  // No; 5018. After a store take the nearest unstaked point
  void SetClosestPt(YesNoT);
  // Yes, 0.02; 5009
  YesNoT GetPosCheck() const;
  double GetPosLimit() const;
  void SetPosCheck(YesNoT);
  void SetPosLimit(double);
  // No, 0.02; 5009
  YesNoT GetHtCheck() const;
  double GetHtLimit() const;
  void SetHtCheck(YesNoT);
  void SetHtLimit(double);
  // No, 0; 5015
  YesNoT GetEnableHeightOffset() const;
  double GetHtOffset() const;
  void SetEnableHeightOffset(YesNoT);
  void SetHtOffset(double);
  YesNoT GetEditHeight() const;  // No; 5008. The design height can be typed
  void SetEditHeight(YesNoT);
  DtmUseT GetDtmUse() const;  // DTM_No; 5008
  void SetDtmUse(DtmUseT);
  YesNoT GetEnableBullsEyeView() const;  // Yes; 5001
  void SetEnableBullsEyeView(YesNoT);
  // SM_Orthogonal; 5001
  virtual StakeModeT GetStakeMode() const;
  virtual void SetStakeMode(StakeModeT);
  OrientationT GetOrientation() const;  // OR_North; 5005, as for the four names
  void SetOrientation(OrientationT);
  StringC GetOrientPointStake() const;
  StringC GetOrientPointStore() const;
  StringC GetOrientLineStake() const;
  StringC GetOrientLineStore() const;
  void SetOrientPointStake(const StringC&);
  void SetOrientPointStore(const StringC&);
  void SetOrientLineStake(const StringC&);
  void SetOrientLineStore(const StringC&);
  // No, BD_2D, 0.5; 5013
  YesNoT GetBeepNearPt() const;
  BeepDistT GetBeepDistType() const;
  double GetBeepDist() const;
  void SetBeepNearPt(YesNoT);
  void SetBeepDistType(BeepDistT);
  void SetBeepDist(double);
  // SPM_Running, first 4 characters of text 90; 5011
  StorePtIDMethodT GetStorePtIDMethod() const;
  StringC GetPrefixorSuffixStr() const;
  void SetStorePtIDMethod(StorePtIDMethodT);
  void SetPrefixorSuffixStr(const StringC&);
  YesNoT GetUseManPtId() const;
  YesNoT GetKeepManPtId() const;  // No; 5011. A typed id, for one point or for all
  void SetUseManPtId(YesNoT);
  void SetKeepManPtId(YesNoT);
  void SetDisplayMask(const StringC&) override;

 protected:
  template <class T>
  void Change(T& member, const T& value, int event) {
    if (member == value) return;
    member = value;
    Notify(event);
  }

 private:
  YesNoT m_showDisplayMask = No, m_closestPt = No, m_posCheck = Yes, m_htCheck = No, m_enableHeightOffset = No,
         m_editHeight = No, m_enableBullsEyeView = Yes, m_beepNearPt = No, m_useManPtId = No, m_keepManPtId = No;
  double m_posLimit = 0.02, m_htLimit = 0.02, m_htOffset = 0, m_beepDist = 0.5;
  DtmUseT m_dtmUse = DTM_No;
  StakeModeT m_stakeMode = SM_Orthogonal;
  OrientationT m_orientation = OR_North;
  BeepDistT m_beepDistType = BD_2D;
  StringC m_orientPointStake, m_orientPointStore, m_orientLineStake, m_orientLineStore;
  StorePtIDMethodT m_storePtIDMethod = SPM_Running;
  std::optional<StringC> m_prefixorSuffixStr;
};

namespace TPS {
class TpsConfigModelC : public ConfigModelC {  // 5019
 public:
  // No, Yes, No; AP_2D
  YesNoT GetEnableAutoPos() const;
  YesNoT GetAngleUpdate() const;
  YesNoT GetEnableMsgLine() const;
  AutoPosT GetAutoPos() const;
  // 0 or 1; false
  int GetMsgLineInfo() const;
  bool GetTwoFaces() const;
  void SetEnableAutoPos(YesNoT);
  void SetAngleUpdate(YesNoT);
  void SetEnableMsgLine(YesNoT);
  void SetAutoPos(AutoPosT);
  void SetMsgLineInfo(int);
  void SetTwoFaces(bool);

 private:
  YesNoT m_enableAutoPos = No, m_angleUpdate = Yes, m_enableMsgLine = No;
  AutoPosT m_autoPos = AP_2D;
  int m_msgLineInfo = 0;
  bool m_twoFaces = false;
};
}

namespace GPS {
class StoGpsConfigModelC : public ConfigModelC {};
}
}
