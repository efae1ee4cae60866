#include "points/CodeCopy.h"

namespace ABL {
ODM::DbCodeDescriptorRefC CopyCode(const ODM::DbCodeDescriptorRefC& code, ODM::DbDatabaseC& to) {
  auto copy = to.Create<ODM::DbCodeDescriptorC>();
  copy->SetName(code->GetName());
  copy->SetDescription(code->GetDescription());
  copy->SetCodeKind(code->GetCodeKind());
  copy->SetLineWork(code->GetLineWork());
  ODM::DbCodeAttributeDescriptorIteratorC attributes;
  code->GetAttributeDescriptors().Select(attributes);
  for (bool more = attributes.First(); more; more = attributes.Next()) {
    ODM::DbCodeAttributeDescriptorC attribute(*attributes.GetCurrent());
    attribute.SetCodeDescriptor(copy);
    to.Add(attribute);
  }
  return copy;
}
}
