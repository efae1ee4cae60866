#include "model/PRY_Records.h"

#include "job/Points.h"

namespace PRY {
namespace {
using ODM::DbVariantC;

void Put(ODM::DbGenericResultAccessorC& record, const char* field, double metres) {
  if (!GMP::IsNAN(metres)) record.StoreValue(field, {DbVariantC::VT_Real, metres, DbVariantC::U_Length});
}
}

void StoreReference(const ODM::DbApplicationRefC& run, const ReferenceT& reference) {
  DbReferenceAccessor record;
  record.AttachResults(run);
  record.StoreValue("RefName", reference.name);
  Put(record, "RefX", reference.place.x);
  Put(record, "RefY", reference.place.y);
  Put(record, "RefZ", reference.place.z);
}

void StoreOffsets(const ODM::DbApplicationRefC& run, const ODM::DbTechnicalPointRefC& point,
                  const PrismCalcResult& result) {
  DbOffsetAccessor fields;
  auto record = point->GetDatabase()->Add(ODM::DbGenericResultC(fields.GetAccessorName(), 2));
  record->SetTechnicalPoint(point);
  record->SetApplication(run);
  record->SetTime(point->GetTime());
  fields.Attach(&*record);
  Put(fields, "OffsetX", result.deltaX);
  Put(fields, "OffsetY", result.deltaY);
  Put(fields, "OffsetZ", result.deltaZ);
  if (run.IsValid()) run->SetModificationTime(point->GetTime());
}
}
