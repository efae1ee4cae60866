#pragma once
#include "app/Helpers.h"
#include "model/KNM_Model.h"
#include "stakeout/Model.h"

namespace KNM {
// The second base of the sensors' stake-out models, beside STO::StakeoutModelC. Values that are not valid are unknown.
class KNM_API StakeoutModelC {
 public:
  explicit StakeoutModelC(SwiftMarkModelC*);
  virtual ~StakeoutModelC();
  SwiftMarkModelC* GetSwiftMarkModel() const;  // its configuration comes from there: GetConfigModel is the host's here

  // ---- In the job's grid; differences are design minus measured

  KNM_ITEM(ABL::DoubleValueC, DesignHeight);
  KNM_ITEM(ABL::DoubleValueC, MeasHeight);
  KNM_ITEM(ABL::DoubleValueC, DeltaOffset);
  KNM_ITEM(ABL::DoubleValueC, DeltaChainage);
  KNM_ITEM(ABL::DoubleValueC, MeasOffset);
  KNM_ITEM(ABL::DoubleValueC, MeasChainage);
  KNM_ITEM(ABL::DoubleValueC, DistanceAlongLine);
  void ClearLineResults();

  // ---- The id of the next point, into the survey model. "" when none follows: the user is told then

  void GeneratePointId();
  void RenewPointId();   // when another point has taken the proposed one since, or the design point is called otherwise
  StringC GetTypedId();  // "": the proposed one holds
  void GenerateMultiHeightPointId(const StringC& first, int index);  // index 1: the second height

 private:
  bool HasDesignId() const;  // else the ids run by themselves
  bool IsInJob(const StringC& id) const;
  StringC FindLastId() const;
  StringC GetNextId(StringC after, bool isDown) const;  // the next free one
  struct DataS;
  std::unique_ptr<DataS> m;
};
}
