#pragma once
#include "app/Helpers.h"
#include "base/Std.h"
#include "job/Application.h"

namespace STO::ACS {
class DbStakeOutPointResultAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override;
};
}

namespace ABL {
// what was staked, on the point result of a staked point
class StakeResultsModelC {
 public:
  explicit StakeResultsModelC(const ODM::DbPointResultRefC&);
  bool Load();  // false: no such record
  // in a write transaction of its own, or in the caller's; values that are not valid are left out. False:
  // not written
  bool Store();
  ODM::DbTechnicalPointRefC designPoint;
  StringC designId, designCode, designCodeDescription;
  // 1 ellipsoidal, 2 orthometric
  DoubleValueC GetDesignEasting() const;
  DoubleValueC GetDesignNorthing() const;
  DoubleValueC GetDesignHeight() const;
  int GetHeightKind() const;
  DoubleValueC GetDeltaHt() const;
  DoubleValueC GetDelta2D() const;
  DoubleValueC GetDelta3D() const;
  DoubleValueC GetDeltaNorth() const;
  DoubleValueC GetDeltaEast() const;
  DoubleValueC GetDeltaLength() const;
  DoubleValueC GetDeltaCross() const;
  DoubleValueC GetAzimuth() const;
  DoubleValueC GetHeightOffset() const;
  bool IsDtmUsed() const;
  void SetDesignEasting(const DoubleValueC&);
  void SetDesignNorthing(const DoubleValueC&);
  void SetDesignHeight(const DoubleValueC&);
  void SetHeightKind(int);
  void SetDeltaHt(const DoubleValueC&);
  void SetDelta2D(const DoubleValueC&);
  void SetDelta3D(const DoubleValueC&);
  void SetDeltaNorth(const DoubleValueC&);
  void SetDeltaEast(const DoubleValueC&);
  void SetDeltaLength(const DoubleValueC&);
  void SetDeltaCross(const DoubleValueC&);
  void SetAzimuth(const DoubleValueC&);
  void SetHeightOffset(const DoubleValueC&);
  void SetDtmUsed(bool);

 private:
  enum ValueT {
    V_East,
    V_North,
    V_Height,
    V_DeltaHt,
    V_Delta2D,
    V_Delta3D,
    V_DeltaNorth,
    V_DeltaEast,
    V_DeltaLength,
    V_DeltaCross,
    V_Azimuth,
    V_HeightOffset,
    V_COUNT
  };

  static const char* KeyOf(int value, int heightKind);
  ODM::DbPointResultRefC m_result;
  std::array<DoubleValueC, V_COUNT> m_values;
  int m_heightKind = 2;
  bool m_dtmUsed = false;
};
}
