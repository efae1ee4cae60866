#pragma once
#include "KNM_Api.h"
#include "app/Helpers.h"
#include "job/Application.h"
#include "stakeout/Results.h"

namespace KNM::ACS {
// What was staked: the settings of the app's application record. Fields that the reference does not have are missing.
class KNM_API DbApplSettingsAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override;

  bool IsLineReference() const;  // "_RefType" names a line, an arc or a stored line
};

// The app's fields in the host's stake result of a point.
class KNM_API DbPointResultAccessorC : public STO::ACS::DbStakeOutPointResultAccessorC {
 public:
  using DbStakeOutPointResultAccessorC::DbStakeOutPointResultAccessorC;

  enum PairT { P_Chainage, P_Offset, P_Northing, P_Easting };

  // Once both values of a pair are there, so is design minus staked.
  void SetDesign(PairT, double);
  void SetStaked(PairT, double);
  void SetDelta(PairT, double);  // another way than the one between them
  ABL::DoubleValueC GetDesign(PairT) const;
  ABL::DoubleValueC GetStaked(PairT) const;
  ABL::DoubleValueC GetDelta(PairT) const;
  void SetReferenceHeight(double);  // with its correction 0 and their sum
  void SetHeightDifference(const ABL::DoubleValueC&);
  void SetDesignPointType(unsigned type, bool vertical);
  void SetFlag(const char* key, bool);
  void SetUniqueId(const char* key, uint32_t);

 private:
  void UpdateDelta(PairT);
};
}
