#include "model/SAU_AppDbResults.h"

#include "app/Dependents.h"
#include "app/Points.h"
#include "base/HostTexts.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "model/SAU_AppDbSettings.h"

namespace SAU {
namespace {
class AccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "PointResult"; }
};
constexpr const char* ROLE = "Projection";
// Deviations are computed anew: another height leaves none in the job.
const bool s_areKnown =
    ABL::AddPointResultKind({.role = ROLE, .follow = [](ODM::DbPointResultRefC result, double) { result.Delete(); }});
constexpr std::pair<const char*, ProjectionData::ScalarT> FIELDS[] = {
    {"Distance", ProjectionData::S_Distance},
    {"ProjectionX", ProjectionData::S_ProjectionX},
    {"ProjectionY", ProjectionData::S_ProjectionY},
    {"ProjectionZ", ProjectionData::S_ProjectionZ},
    {"DistAlongLine", ProjectionData::S_DistAlongLine},
    {"DistA", ProjectionData::S_DistA},
    {"DistB", ProjectionData::S_DistB},
    {"DistC", ProjectionData::S_DistC},
    {"Chainage", ProjectionData::S_Chainage},
    {"OffsetHz", ProjectionData::S_OffsetHz},
    {"OffsetVt", ProjectionData::S_OffsetVt}};
}

bool StoreResult(const ODM::DbTechnicalPointRefC& point, const ProjectionData& data, const ReferenceI& reference,
                 ODM::DbApplicationRefC app) {
  ODM::DbDatabaseC& job = *point->GetDatabase();
  if (app.IsNull()) app = GetAppRecord(job, L"ShapeAuditResults");
  for (auto former : point->GetPointResults().Select())
    if (former->GetRoleName() == ROLE) former.Delete();
  const auto result = job.Create<ODM::DbPointResultC>();
  result->SetRoleName(ROLE);
  result->SetApplication(app);
  result->SetTechnicalPoint(point);
  result->SetTime(GUI::GetActualTime());
  AccessorC accessor;
  if (!accessor.Attach(result)) return false;
  for (const auto& [field, scalar] : FIELDS) accessor.SetNumber(field, data[scalar], ODM::DbVariantC::U_Length);
  const StringC guid = reference.GetMember(data).GetObject().guid;
  if (!guid.IsEmpty()) accessor.SetText("IFCguid", guid);
  app->SetModificationTime(GUI::GetActualTime());
  return true;
}

bool StoreObject(const ODM::DbTechnicalPointRefC& point, const ReferenceI::ObjectS& object,
                 const ObjectCodingS& coding) {
  if (object.guid.IsEmpty()) return true;
  if (coding.guidAsInformation && !ODMEx::Coding::StoreCodeInformation(point, object.guid)) return false;
  if (!coding.asCode) return true;
  ODM::DbCodeDescriptorRefC code;
  ABLEx::IfcDetailsAsCode::ReadIfcClass(code, object.name, object.className, point->GetDatabase());
  return ABL::CodeHelperC::SetCode(point, code, {{HostText(HOST_IFCObject), object.guid}});
}
}
