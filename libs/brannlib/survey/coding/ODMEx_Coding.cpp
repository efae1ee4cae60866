#include "brannlib/survey/coding/ODMEx_Coding.h"

#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "job/Values.h"

namespace ODMEx {
namespace {
constexpr int ANNOTATION_Guid = 4;

// Inside a caller's guard the caller tells the user what went wrong.
template <class WorkT>
bool Write(ODM::DbDatabaseC* job, WorkT work) {
  const bool isInner = ABL::TransactionManagerC::Current() != nullptr;
  ABL::TransactionManagerC guard(job);
  try {
    guard.Begin();
    if (!work()) return false;
    guard.Commit();
    return true;
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error, !isInner);
    return false;
  }
}

template <class RecordT, class MatchT>
ODM::RefC<RecordT> Find(ODM::IteratorC<RecordT>& it, MatchT matches) {
  for (bool more = it.First(); more; more = it.Next())
    if (const auto one = it.GetCurrent(); one.IsValid() && matches(*one)) return one;
  return {};
}

// Without a name: the job's only one, else "Default".
ODM::DbCodeGroupRefC GetGroup(ODM::DbDatabaseC& job, StringC name) {
  ODM::DbCodeGroupIteratorC it;
  ODM::DbCodeGroupExtentC(job).Select(it);
  if (name.IsEmpty() && it.Count() == 1 && it.First()) return it.GetCurrent();
  if (name.IsEmpty()) name = L"Default";
  auto group = Find(it, [&](const ODM::DbCodeGroupC& one) { return one.GetName() == name; });
  if (group.IsValid()) return group;
  group = job.Create<ODM::DbCodeGroupC>();
  group->SetName(name);
  return group;
}
ODM::DbCodeDescriptorRefC FindCode(ODM::DbDatabaseC& job, const StringC& name, int kind) {
  ODM::DbCodeDescriptorIteratorC it;
  ODM::DbCodeDescriptorExtentC(job).Select(it);
  return Find(it,
              [&](const ODM::DbCodeDescriptorC& one) { return one.GetCodeKind() == kind && one.GetName() == name; });
}
ODM::DbCodeAttributeDescriptorRefC FindAttribute(const ODM::DbCodeDescriptorRefC& code, const StringC& name) {
  ODM::DbCodeAttributeDescriptorIteratorC it;
  code->GetAttributeDescriptors().Select(it);
  return Find(it, [&](const ODM::DbCodeAttributeDescriptorC& one) { return one.GetName() == name; });
}
}

ODM::DbCodeDescriptorRefC Coding::CreateCode(ODM::DbDatabaseC* job, const StringC& name, const StringC& description,
                                             const StringC& group, int kind) {
  ODM::DbCodeDescriptorRefC code;
  if (!QTN_ASSERT(job && !name.IsEmpty())) return code;
  const bool isDone = Write(job, [&] {
    code = FindCode(*job, name, kind);
    if (code.IsValid()) return true;
    code = job->Create<ODM::DbCodeDescriptorC>();
    code->SetName(name);
    code->SetCodeKind(kind);
    code->SetDescription(description);
    code->SetCodeGroup(GetGroup(*job, group));
    return true;
  });
  return isDone ? code : ODM::DbCodeDescriptorRefC();
}

ODM::DbCodeAttributeDescriptorRefC Coding::WriteCodeAttributes(const ODM::DbCodeDescriptorRefC& code,
                                                               const StringC& name, const StringC& value) {
  ODM::DbCodeAttributeDescriptorRefC attribute;
  if (!QTN_ASSERT(code.IsValid())) return attribute;
  ODM::DbDatabaseC* job = code->GetDatabase();
  const bool isDone = Write(job, [&] {
    attribute = FindAttribute(code, name);
    if (!attribute.IsValid()) {
      attribute = job->Create<ODM::DbCodeAttributeDescriptorC>();
      attribute->SetName(name);
      attribute->SetCodeDescriptor(code);
    }
    attribute->SetDefaultValue(value);
    ODM::DbCodeDescriptorRefC(code)->SetModificationTime(BSS::ClockC::Instance().Now());
    return true;
  });
  return isDone ? attribute : ODM::DbCodeAttributeDescriptorRefC();
}

bool Coding::StoreCodeInformation(const ODM::DbTechnicalPointRefC& point, const StringC& guid) {
  if (!QTN_ASSERT(point.IsValid())) return false;
  return Write(point->GetDatabase(), [&] {
    using AccessorT = ODM::DbTechnicalPointGenResultAccessorC;
    return AccessorT(point).SetPointAnnotation(ANNOTATION_Guid, guid.c_str()) == AccessorT::RARC_OK;
  });
}

bool Coding::StoreCodeAndAttibute(const ODM::DbTechnicalPointRefC& point, const ODM::DbCodeDescriptorRefC& code,
                                  const ABL::SurveyModelC* values) {
  if (!QTN_ASSERT(point.IsValid())) return false;
  return Write(point->GetDatabase(), [&] {
    if (!code.IsValid()) return ABL::CodeHelperC::DeleteCodeInstanceOnTechPoint(point);
    return ABL::CodeHelperC::SetCode(point, code, values ? values->GetCodeValues() : std::vector<QVB::AttributeT>());
  });
}
}

void ABLEx::BeginLineOrArea(const ODM::DbCodeDescriptorRefC& code) {
  const bool isArea = code->GetLineWork() == ODM::DbCodeDescriptorC::LW_Area;
  ABL::QuickFeatureC feature;
  isArea ? feature.SetAreaCode(code->GetName()) : feature.SetLineCode(code->GetName());
  if (QTN_ASSERT(feature.Store()))
    ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(isArea ? ABL::CMD_FUNC_CREATE_NEW_AREA_QUICK_ID
                                                                     : ABL::CMD_FUNC_CREATE_NEW_LINE_QUICK_ID);
  QTN_ASSERT(ABL::QuickFeatureC().Store());  // the user's own key for a new line asks for its code
}
