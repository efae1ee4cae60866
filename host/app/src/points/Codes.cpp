#include "points/Codes.h"

#include "app/Helpers.h"
#include "app/Points.h"
#include "job/Filters.h"
#include "job/NewPoint.h"
#include "job/Values.h"

namespace ABL {
namespace {
// A code may come from another job: that of the same name is meant.
ODM::DbCodeDescriptorRefC TakeInto(ODM::DbDatabaseC& job, const ODM::DbCodeDescriptorRefC& code) {
  if (code->GetDatabase() == &job) return code;
  const auto known = FindCode(job, code->GetName(), 1u << code->GetCodeKind());
  return known.IsNull() ? CopyCode(code, job) : known;
}
}

ODM::DbCodeDescriptorRefC CopyCode(const ODM::DbCodeDescriptorRefC& code, ODM::DbDatabaseC& to) {
  auto copy = to.Create<ODM::DbCodeDescriptorC>();
  copy->SetName(code->GetName());
  copy->SetDescription(code->GetDescription());
  copy->SetCodeKind(code->GetCodeKind());
  copy->SetLineWork(code->GetLineWork());
  for (const auto& original : code->GetAttributeDescriptors().Select()) {
    ODM::DbCodeAttributeDescriptorC attribute(*original);
    attribute.SetCodeDescriptor(copy);
    to.Add(attribute);
  }
  return copy;
}

ODM::DbCodeDescriptorRefC FindCode(ODM::DbDatabaseC& job, const StringC& name, unsigned kindMask) {
  ODM::DbCodeKindFilterC ofKind(kindMask);
  const ODM::DbCodeDescriptorFilterListC filter{&ofKind};
  for (const auto& code : ODM::DbCodeDescriptorExtentC(job).Select(&filter)) {
    if (code->GetName() == name) return code;
  }
  return {};
}

bool CodeHelperC::SetCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbCodeDescriptorRefC& code,
                          const std::vector<QVB::AttributeT>& values) {
  if (!point.IsValid() || !code.IsValid() || point->GetAbstractPoint().IsNull()) return false;
  return WriteToJob(point->GetDatabase(), [&] {
    auto former = QVB::ReadCodes(point);
    ODM::DbCodeInstanceC record(TakeInto(*point->GetDatabase(), code));
    record.SetTime(point->GetTime());
    const auto instance = point->GetDatabase()->Add(record);
    instance->SetOwner(point);
    for (const QVB::CodeT& one : former)
      if (one.instance->GetCodeDescriptor() == instance->GetCodeDescriptor()) QVB::SetValues(instance, one.attributes);
    QVB::SetValues(instance, values);
    for (QVB::CodeT& one : former) one.instance.Delete();
    return true;
  });
}
bool CodeHelperC::DeleteCodeInstanceOnTechPoint(const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid() || point->GetAbstractPoint().IsNull()) return false;
  return WriteToJob(point->GetDatabase(), [&] {
    for (auto code : point->GetAbstractPoint()->GetCodeInstances().Select()) {
      if (!code.IsNull()) code.Delete();
    }
    return true;
  });
}

void RenamePositions(const std::vector<ODM::DbTechnicalPointRefC>& positions, const StringC& id) {
  ODM::DbAbstractPointRefC former = positions.front()->GetAbstractPoint();
  ODM::DbDatabaseC& job = *former->GetDatabase();
  if (positions.size() == former->GetTechnicalPoints().Count() && job.FindPoint(id).IsNull())
    return former->SetPointId(id);
  const QVB::CodeT code = QVB::ReadCode(positions.front());
  const auto named = ODM::GetOrCreatePoint(job, id);
  for (const auto& position : positions) position->SetAbstractPoint(named);
  if (!code.name.IsEmpty()) {
    auto copy = job.Add(ODM::DbCodeInstanceC(code.instance->GetCodeDescriptor()));
    copy->SetOwner(named);
    QVB::SetValues(copy, code.attributes);
  }
  if (former->GetTechnicalPoints().Count() == 0) former.Delete();  // a name without a place would stay taken
}
}
