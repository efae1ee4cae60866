#include "procedure/TGP_Rec.h"

#include "TGP_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "base/Clock.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/Codes.h"
#include "measure/SurveyModel.h"

namespace TGP {
namespace {
constexpr const wchar_t* CODE_NAME = L"TGP_CODE";
constexpr int USED_WORDS = 9, NAMED_ATTRIBUTES = 20;

StringC AttributeName(int number) { return HostText(HOST_Attribute) + L" " + StringC(std::to_wstring(number)); }

class OpenSecurityC {  // the job lets its code list be changed meanwhile
 public:
  explicit OpenSecurityC(ODM::DbDatabaseC& job) : m_job(job) { m_job.SetProperty("SecurityLevel", "LOW"); }
  ~OpenSecurityC() {
    try {
      m_job.SetProperty("SecurityLevel", "HIGH");
    } catch (const ODM::DbErrorC&) {  // the job is closed or gone; whatever failed before has been told
    }
  }
  OpenSecurityC(const OpenSecurityC&) = delete;
  OpenSecurityC& operator=(const OpenSecurityC&) = delete;

 private:
  ODM::DbDatabaseC& m_job;
};

template <class T, class FitsT>
ODM::RefC<T> FindOrCreate(ODM::DbDatabaseC& job, FitsT fits) {
  for (const auto& record : ODM::ExtentC<T>(job).Select())
    if (record->GetName() == CODE_NAME && fits(*record)) return record;
  const auto created = job.Create<T>();
  created->SetName(CODE_NAME);
  return created;
}

ODM::DbCodeDescriptorRefC TakeCode(ODM::DbDatabaseC& job, int kind) {
  const double now = BSS::ClockC::Instance().Now();
  const auto group = FindOrCreate<ODM::DbCodeGroupC>(job, [](const auto&) { return true; });
  if (!group->IsActive()) group->SetStatus(0, 1);
  const auto code =
      FindOrCreate<ODM::DbCodeDescriptorC>(job, [=](const auto& one) { return one.GetCodeKind() == kind; });
  code->SetCodeKind(kind);
  code->SetDescription(CODE_NAME);
  code->SetCodeGroup(group);
  code->SetTime(now);
  code->SetModificationTime(now);
  return code;
}

// The attributes get their numbers by their order. Names are unique in a code, so all are out of the way first.
void SetAttributes(ODM::DbDatabaseC& job, const ODM::DbCodeDescriptorRefC& code, const TGPModelC& model,
                   int firstWord) {
  std::vector<ODM::DbCodeAttributeDescriptorRefC> attributes;
  for (const auto& record : code->GetAttributeDescriptors().Select()) attributes.push_back(record);
  for (size_t i = 0; i < attributes.size(); ++i) attributes[i]->SetName(L"brannTgp" + StringC(std::to_wstring(i + 1)));
  while (attributes.size() < USED_WORDS) {
    attributes.push_back(job.Create<ODM::DbCodeAttributeDescriptorC>());
    attributes.back()->SetCodeDescriptor(code);
  }
  for (int n = 1; n <= NAMED_ATTRIBUTES && size_t(n) <= attributes.size(); ++n) {
    const auto word = n <= USED_WORDS ? model.words.find(firstWord + n - 1) : model.words.end();
    const StringC value = word == model.words.end() ? StringC() : word->second;
    ODM::DbCodeAttributeDescriptorC& attribute = *attributes[size_t(n) - 1];
    attribute.SetName(AttributeName(n));
    attribute.SetDefaultValue(value);
    attribute.SetStatus(0, ODM::DbCodeAttributeDescriptorC::CAS_HasLast);
  }
}

ABL::SurveyModelC* GetRunningSurvey(int appId) {
  GUI::ApplicationC* app = GUI::AppMgntC::Instance()->GetApp(appId);
  GUI::ControllerC* screen = app ? app->GetActiveController() : nullptr;
  if (auto* model = screen ? dynamic_cast<ABL::SurveyModelC*>(screen->GetModel()) : nullptr) return model;
  const auto* models = dynamic_cast<GUI::ModelHandlerC*>(app);
  return models ? dynamic_cast<ABL::SurveyModelC*>(models->GetModel()) : nullptr;
}
}

std::vector<ABL::SurveyModelC*> GetSurveys() {
  std::vector<ABL::SurveyModelC*> surveys;
  for (const int appId : {int(ABL::CMD_SURVEY), 15003})
    if (auto* survey = GetRunningSurvey(appId)) surveys.push_back(survey);
  auto* nearest = ABL::SurveyModelC::GetActive();
  if (std::ranges::find(surveys, nearest) != surveys.end()) return {nearest};
  return surveys;
}

bool StoreCodes(const TGPModelC& model, eCodeType type) {
  const bool free = type == CODE_Free;
  const auto word = model.words.lower_bound(71);
  if (!free && (word == model.words.end() || word->first > 79)) return true;
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return false;
  ODM::DbCodeDescriptorRefC code;
  ODM::DbCodeInstanceRefC instance;
  const bool isStored = ABL::WriteToJob(job, [&] {
    const OpenSecurityC open(*job);
    code = TakeCode(*job, free ? 2 : 3);
    SetAttributes(*job, code, model, free ? 41 : 71);
    if (!free) return true;
    const double now = BSS::ClockC::Instance().Now();
    const auto record = job->Create<ODM::DbFreeCodeC>();
    instance = job->Add(ODM::DbCodeInstanceC(code));  // with the values that the attributes have now
    instance->SetTime(now);
    record->SetTime(now);
    record->SetCodeInstance(instance);
    return true;
  });
  if (!isStored) return false;
  const auto surveys = GetSurveys();
  for (ABL::SurveyModelC* survey : surveys) {
    if (free) {
      survey->OnMessage(100, 0, BSS::TSK::MakeMsg<ODM::DbCodeInstanceRefC>(instance));
    } else {
      survey->SetCode(code);
      survey->KeepValuesForNextPoint();
    }
  }
  if (!free && surveys.empty()) GUI::ShowInfo(Text(I_TGP_NO_SURVEY));
  return true;
}
}
