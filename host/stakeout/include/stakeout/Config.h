#pragma once
#include "app/AppConfig.h"
#include "base/Std.h"

namespace STO {
enum YesNoT { Yes = 0, No = 1 };  // yes is zero

enum StakeModeT { SM_Polar = 0, SM_Orthogonal = 1 };

// What the graphic is turned to.
enum OrientationT {
  OR_North = 0,
  OR_Arrow = 1,  // from the measured position to the stake point
  OR_LastPoint = 2,
  OR_PointStake = 3,  // a named point of the stake job
  OR_PointStore = 4,  // a named point of the measuring job
  OR_LineStake = 5,   // a named line of the stake job
  OR_LineStore = 6,   // a named line of the measuring job
  OR_ToStation = 7,
  OR_FromStation = 8,  // total station only
  OR_Sun = 9,          // satellites only
  OR_App = 10          // along a line of the app
};

enum BeepDistT { BD_1D = 0 /* height */, BD_2D = 1, BD_3D = 2 };

enum DtmUseT { DTM_No = 0, DTM_Height = 1 /* design height from the terrain model */ };

enum StorePtIDMethodT { SPM_DesignId = 0, SPM_Prefix = 1, SPM_Suffix = 2, SPM_Running = 3 };

// What ConfigModelC::GetSubject() tells, each with the value 0. Apps add events of their own, from 5100 on.
enum ConfigEventT {
  CFG_View = 5001,         // stake mode, bull's eye
  CFG_DisplayMask = 5002,  // which one, and whether there is one
  CFG_Orientation = 5005,  // and its references
  CFG_Height = 5008,       // typed, from the terrain model
  CFG_Limits = 5009,
  CFG_PointId = 5011,
  CFG_Beep = 5013,
  CFG_HeightOffset = 5015,
  CFG_ClosestPoint = 5018,
  CFG_TotalStation = 5019  // everything that only TpsConfigModelC has
};

namespace TPS {
enum AutoPosT { AP_2D = 0, AP_3D = 1 };

enum MsgLineInfoT { MLI_Direction = 0 /* and distance */, MLI_Height = 1 };
}
}

enum { DLG_STAKEOUT = 10, CTL_CONFIG = 20, CTL_PointAveraging = 25 };  // ids inside every stake-out controller

enum { PAGE_Stake = 1, PAGE_Display = 2, PAGE_App = 3 };  // page ids inside DLG_STAKEOUT

namespace STO {
// The settings of a stake-out. A change sends its event unless notifications are off; the same value sends none.
//
// An app that adds settings derives, names them with Keep in its constructor, and gives the model its application id
// and archive. Where the archive has an order of its own, the constructor calls KeepNothing first and names all values.
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();

  // ---- The next point

  YesNoT GetClosestPt()
      const;  // after a store the nearest point that isn't staked; else the next of the list. No at start
  void SetClosestPt(YesNoT);

  // ---- The id of the stored point

  StorePtIDMethodT GetStorePtIDMethod() const;  // SPM_Running at start
  void SetStorePtIDMethod(StorePtIDMethodT);
  StringC GetPrefixorSuffixStr() const;
  void SetPrefixorSuffixStr(const StringC&);
  // It is typed: for the next point, or with the second setting for all. No at start.
  YesNoT GetUseManPtId() const;
  void SetUseManPtId(YesNoT);
  YesNoT GetKeepManPtId() const;
  void SetKeepManPtId(YesNoT);

  // ---- Limits: beyond them the user is asked before a point is stored. Metres

  YesNoT GetPosCheck() const;  // Yes at start
  void SetPosCheck(YesNoT);
  double GetPosLimit() const;
  void SetPosLimit(double);
  YesNoT GetHtCheck() const;  // No at start
  void SetHtCheck(YesNoT);
  double GetHtLimit() const;
  void SetHtLimit(double);

  // ---- Design heights

  YesNoT GetEditHeight() const;  // they can be typed. No at start
  void SetEditHeight(YesNoT);
  DtmUseT GetDtmUse() const;
  void SetDtmUse(DtmUseT);
  // Added to each of them, metres. No at start.
  YesNoT GetEnableHeightOffset() const;
  void SetEnableHeightOffset(YesNoT);
  double GetHtOffset() const;
  void SetHtOffset(double);

  // ---- Guidance

  virtual StakeModeT GetStakeMode() const;  // SM_Orthogonal at start
  virtual void SetStakeMode(StakeModeT);
  YesNoT GetEnableBullsEyeView() const;  // a close-up near the point. Yes at start
  void SetEnableBullsEyeView(YesNoT);
  OrientationT GetOrientation() const;
  void SetOrientation(OrientationT);
  // The references by name, each for the orientation that is called like it. The others are kept and don't count.
  StringC GetOrientPointStake() const;
  void SetOrientPointStake(const StringC&);
  StringC GetOrientPointStore() const;
  void SetOrientPointStore(const StringC&);
  StringC GetOrientLineStake() const;
  void SetOrientLineStake(const StringC&);
  StringC GetOrientLineStore() const;
  void SetOrientLineStore(const StringC&);
  // Beeps within that distance, faster when nearer. No at start.
  YesNoT GetBeepNearPt() const;
  void SetBeepNearPt(YesNoT);
  BeepDistT GetBeepDistType() const;
  void SetBeepDistType(BeepDistT);
  double GetBeepDist() const;
  void SetBeepDist(double);

  // ---- The page with a display mask

  YesNoT GetShowDisplayMask() const;  // No at start
  void SetShowDisplayMask(YesNoT);
  void SetDisplayMask(const StringC&) override;

 protected:
  template <class T>
  void Change(T& member, const T& value, int event) {
    if (member == value) return;
    member = value;
    Notify(event);
  }
  // Heights that were set with one instrument count with the other, too.
  void KeepHeightsInCommon();
  // The display mask is no member: the base holds it.
  void KeepDisplayMask();

  // ---- The values, for Keep

  YesNoT m_showDisplayMask = No, m_closestPt = No, m_posCheck = Yes, m_htCheck = No, m_enableHeightOffset = No,
         m_editHeight = No, m_enableBullsEyeView = Yes, m_beepNearPt = No, m_useManPtId = No, m_keepManPtId = No;
  double m_posLimit = 0.02, m_htLimit = 0.02, m_htOffset = 0, m_beepDist = 0.5;
  DtmUseT m_dtmUse = DTM_No;
  StakeModeT m_stakeMode = SM_Orthogonal;
  OrientationT m_orientation = OR_North;
  BeepDistT m_beepDistType = BD_2D;
  StringC m_orientPointStake, m_orientPointStore, m_orientLineStake, m_orientLineStore;
  StorePtIDMethodT m_storePtIDMethod = SPM_Running;

 private:
  std::optional<StringC> m_prefixorSuffixStr;
};

namespace TPS {
class TpsConfigModelC : public ConfigModelC {
 public:
  TpsConfigModelC();

  // The telescope turns to each new stake point, in plan or in height too. No at start.
  YesNoT GetEnableAutoPos() const;
  void SetEnableAutoPos(YesNoT);
  AutoPosT GetAutoPos() const;
  void SetAutoPos(AutoPosT);

  YesNoT GetAngleUpdate() const;  // results follow the telescope between two distances. Yes at start
  void SetAngleUpdate(YesNoT);
  bool GetTwoFaces() const;
  void SetTwoFaces(bool);

  // A line of results below the page. No at start.
  YesNoT GetEnableMsgLine() const;
  void SetEnableMsgLine(YesNoT);
  int GetMsgLineInfo() const;  // MsgLineInfoT
  void SetMsgLineInfo(int);

 protected:
  YesNoT m_enableAutoPos = No, m_angleUpdate = Yes, m_enableMsgLine = No;
  AutoPosT m_autoPos = AP_2D;
  int m_msgLineInfo = MLI_Direction;
  bool m_twoFaces = false;
};
}

namespace GPS {
class StoGpsConfigModelC : public ConfigModelC {};
}
}
