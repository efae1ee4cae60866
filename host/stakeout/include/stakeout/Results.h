#pragma once
#include "app/Helpers.h"
#include "base/Std.h"
#include "job/Application.h"

namespace STO::ACS {
// The record behind ABL::StakeResultsModelC, for apps that add fields of their own to it.
class DbStakeOutPointResultAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override;
};
}

namespace ABL {
// Whose runs have pegs. When the pole height of one is corrected, the differences from its stake point follow; what the
// app has stored beside them is to follow here, in the caller's transaction, also while the app is closed.
using PegFollowerT = std::function<void(const ODM::DbPointResultRefC&)>;
bool AddPegKind(uint32_t applType, PegFollowerT = {});  // true, for static objects

// How far a stored point lies from its stake point: kept in the job with the point's result, read by reports and
// exports. Differences are design minus measured, as in STO::StakeoutModelC.
class StakeResultsModelC {
 public:
  explicit StakeResultsModelC(const ODM::DbPointResultRefC&);
  bool Load();  // false: the point was not staked
  // In the caller's write transaction, or in one of its own. Values that are not valid are left out. False: nothing is
  // written.
  bool Store();

  // ---- The stake point

  ODM::DbTechnicalPointRefC designPoint;  // null when it was no point of the job
  StringC designId, designCode, designCodeDescription;
  DoubleValueC GetDesignEasting() const;
  void SetDesignEasting(const DoubleValueC&);
  DoubleValueC GetDesignNorthing() const;
  void SetDesignNorthing(const DoubleValueC&);
  DoubleValueC GetDesignHeight() const;
  void SetDesignHeight(const DoubleValueC&);
  int GetHeightKind() const;  // SDI::CrsC: 1 ellipsoidal, 2 orthometric
  void SetHeightKind(int);
  DoubleValueC GetHeightOffset() const;  // that was added to the design height
  void SetHeightOffset(const DoubleValueC&);
  bool IsDtmUsed() const;  // the design height came from the terrain model
  void SetDtmUsed(bool);

  // ---- Differences

  DoubleValueC GetDeltaHt() const;
  void SetDeltaHt(const DoubleValueC&);
  DoubleValueC GetDelta2D() const;
  void SetDelta2D(const DoubleValueC&);
  DoubleValueC GetDelta3D() const;
  void SetDelta3D(const DoubleValueC&);
  DoubleValueC GetDeltaNorth() const;
  void SetDeltaNorth(const DoubleValueC&);
  DoubleValueC GetDeltaEast() const;
  void SetDeltaEast(const DoubleValueC&);
  DoubleValueC GetDeltaLength() const;
  void SetDeltaLength(const DoubleValueC&);
  DoubleValueC GetDeltaCross() const;
  void SetDeltaCross(const DoubleValueC&);
  DoubleValueC GetAzimuth() const;  // from the stored point to the stake point
  void SetAzimuth(const DoubleValueC&);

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

// A peg lies where its design point is tapped: that one, or else the tapped point itself.
ODM::DbTechnicalPointRefC GetDesignAt(const ODM::DbTechnicalPointRefC& tapped);
}
