#pragma once
#include "job/Application.h"
#include "model/PRY_Models.h"

// What the job keeps: one record a run with its reference, one for each measured point. In the caller's transaction;
// they throw ODM::DbErrorC.
namespace PRY {
class DbReferenceAccessor : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "PRY_Reference"; }
};
class DbOffsetAccessor : public ODM::DbGenericResultAccessorC {
 public:
  using DbGenericResultAccessorC::DbGenericResultAccessorC;
  const char* GetAccessorName() const override { return "PRY_Measure"; }
};

void StoreReference(const ODM::DbApplicationRefC& run, const ReferenceT&);
void StoreOffsets(const ODM::DbApplicationRefC& run, const ODM::DbTechnicalPointRefC&, const PrismCalcResult&);
}
