#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "design/Ifc.h"
#include "gui/Message.h"
#include "job/Values.h"

namespace ABLEx {
namespace {
constexpr int LONGEST_NAME = 48;
}

void IfcDetailsAsCode::ReadIfcClass(ODM::DbCodeDescriptorRefC& out, const StringC& name, const StringC& className,
                                    ODM::DbDatabaseC* job) {
  out.Reset();
  const StringC object = name.IsEmpty() ? className : name;
  if (!QTN_ASSERT(job) || object.IsEmpty()) return;
  const auto code = ODMEx::Coding::CreateCode(job, object.Left(LONGEST_NAME), className, L"IFC Class",
                                              ODM::DbCodeDescriptorC::CK_Point);
  if (code.IsValid() && ODMEx::Coding::WriteCodeAttributes(code, HostText(HOST_IFCObject), {}).IsValid()) out = code;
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
  ODM::DbCodeDescriptorRefC code;
  IfcDetailsAsCode::ReadIfcClass(code, object->GetName(), object->GetClassName(), ABL::GetMeasJob());
  if (!code.IsValid()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, HostText(HOST_ObjectWithoutCode));
    return true;
  }
  const Ptr<ABL::SurveyModelC> survey = m_model ? m_model.p : ABL::SurveyModelC::GetActive();
  if (!survey) return true;
  survey->SetCode(code);
  const auto values = survey->GetCodeValues();
  const auto ofObject = std::ranges::find(values, HostText(HOST_IFCObject), &QVB::AttributeT::name);
  survey->SetCodeAttributeValue(uint32_t(ofObject - values.begin()), guid);
  return true;
}
}
