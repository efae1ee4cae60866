#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "design/Ifc.h"
#include "gui/Message.h"

namespace ABLEx {
namespace {
constexpr int LONGEST_NAME = 48;

StringC GetGuid(const ODM::DbCodeDescriptorRefC& code) {
  for (const auto& record : code->GetAttributeDescriptors().Select())
    if (record->GetName() == HostText(HOST_IFCObject)) return record->GetDefaultValue().GetString();
  return {};
}
}

// Objects of one name are told apart by their GUID: "Wall", "Wall 2", ...
void IfcDetailsAsCode::ReadIfcClass(ODM::DbCodeDescriptorRefC& out, const StringC& name, const StringC& className,
                                    ODM::DbDatabaseC* job, const StringC& guid) {
  out.Reset();
  const StringC object = name.IsEmpty() ? className : name;
  if (!QTN_ASSERT(job) || object.IsEmpty()) return;
  for (int number = 1; !out.IsValid(); ++number) {
    const StringC suffix = number > 1 ? StringC(L" ") + StringC(std::to_string(number)) : StringC();
    const auto code = ODMEx::Coding::CreateCode(job, object.Left(LONGEST_NAME - suffix.GetLength()) + suffix, className,
                                                L"IFC Class", ODM::DbCodeDescriptorC::CK_Point);
    if (!code.IsValid()) return;
    const StringC known = GetGuid(code);
    if (guid.IsEmpty() || known.IsEmpty() || known == guid) out = code;
  }
}

bool IfcDetailsAsCode::WriteCode(const ODM::DbCodeDescriptorRefC& code, const StringC& guid, ODM::DbDatabaseC* job) {
  return QTN_ASSERT(job) && ODMEx::Coding::WriteCodeAttributes(code, HostText(HOST_IFCObject), guid).IsValid();
}

bool IfcDetailsAsCode::IsCodingAvailable() { return ABL::GetMeasJob() != nullptr; }

void IfcDetailsAsCodeCommand::SetSurveyModel(ABL::SurveyModelC* model) { m_model = model; }

bool IfcDetailsAsCodeCommand::CanExecute() {
  const GSV::SelectionC* selection = GetSelection();
  return selection && selection->GetItemCount() == 1 && selection->GetCount(GSV::OT_Ifc) == 1 &&
         IfcDetailsAsCode::IsCodingAvailable();
}

bool IfcDetailsAsCodeCommand::Execute() {
  if (!CanExecute()) return false;
  ABL::IfcEngineI* engine = ABL::InterfaceAccessorC::GetIfcEngine();
  const ABL::IfcObjectApi* object = engine ? engine->GetObject(GetSelection()->GetItem(0).GetUniqueId()) : nullptr;
  if (!QTN_ASSERT(object)) return false;
  const StringC guid = object->GetGlobalId();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  ODM::DbCodeDescriptorRefC code;
  IfcDetailsAsCode::ReadIfcClass(code, object->GetName(), object->GetClassName(), job, guid);
  if (!code.IsValid() || !IfcDetailsAsCode::WriteCode(code, guid, job)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, HostText(HOST_ObjectWithoutCode));
    return true;
  }
  const Ptr<ABL::SurveyModelC> survey = m_model ? m_model.p : ABL::SurveyModelC::GetActive();
  if (survey) survey->SetCode(code);
  return true;
}
}
