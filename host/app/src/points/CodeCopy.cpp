#include "points/CodeCopy.h"

namespace ABL {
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
}
