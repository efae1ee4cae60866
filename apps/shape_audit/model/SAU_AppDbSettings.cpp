#include "model/SAU_AppDbSettings.h"

#include "SAU_Texts.h"
#include "app/AppConfig.h"
#include "app/Helpers.h"
#include "gui/ValueText.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"

namespace SAU {
namespace {
using ODM::DbVariantC;
constexpr const wchar_t* RECORD = L"ShapeAuditSettings";

class AccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "ApplSettings"; }
};

struct CollectionS {
  const char *total, *element;
};
CollectionS GetCollection(bool reference) {
  return reference ? CollectionS{"RefScansTotal", "RS_"} : CollectionS{"CloudScansTotal", "CS_"};
}
std::string GetElement(const CollectionS& scans, size_t i) { return scans.element + std::to_string(i); }
std::string GetNameField(const char* point) { return std::string(point) + "Name"; }
}

ODM::DbApplicationRefC FindAppRecord(ODM::DbDatabaseC& job, const wchar_t* name) {
  ODM::DbApplicationTypeFilterC type{SAU_APP_ID};
  const ODM::DbApplicationFilterListC list{&type};
  ODM::DbApplicationRefC found;
  for (const auto& record : ODM::DbApplicationExtentC(job).Select(&list)) {
    if (record->GetName() == name) found = record;
  }
  return found;
}
ODM::DbApplicationRefC GetAppRecord(ODM::DbDatabaseC& job, const wchar_t* name) {
  auto record = FindAppRecord(job, name);
  if (record.IsNull()) {
    SDI::VersionC version;
    QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(SAU_APP_ID, version));
    record = job.Add(ODM::DbApplicationC(name, ODM::DbApplicationC::AK_Common, SAU_APP_ID, version.GetNumber()));
    record->SetTime(GUI::GetActualTime());
  }
  record->SetModificationTime(GUI::GetActualTime());
  return record;
}

AppDbSettings::AppDbSettings(ODM::DbDatabaseC* job) : m_job(job) {}

namespace {
// What a read answers when the job fails is what it answers without a record.
template <class T>
T Read(ODM::DbDatabaseC* job, T missing, const std::function<T(const ODM::DbGenericResultAccessorC&)>& read) {
  if (!job) return missing;
  ABL::TransactionManagerC guard(job);
  try {
    guard.Begin(false);
    AccessorC accessor;
    const auto record = FindAppRecord(*job, RECORD);
    return !record.IsNull() && accessor.AttachSettings(record, false) ? read(accessor) : missing;
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    return missing;
  }
}
uint32_t GetNumber(const ODM::DbGenericResultAccessorC& accessor, const char* field) {
  DbVariantC value;
  return accessor.ReadValue(field, value) ? uint32_t(value.GetULong()) : 0;
}
}

ODM::DbTechnicalPointRefC AppDbSettings::GetPoint(const char* field) const {
  return Read<ODM::DbTechnicalPointRefC>(m_job.Get(), {}, [&](const auto& accessor) {
    const auto point = m_job->Get<ODM::DbTechnicalPointC>(GetNumber(accessor, field));
    return point.IsValid() ? ODM::KeptPointC(point).Get()
                           : ODM::KeptPointC(*m_job.Get(), accessor.GetText(GetNameField(field).c_str())).Get();
  });
}
double AppDbSettings::GetLength(const char* field) const {
  return Read<double>(m_job.Get(), 1.0, [&](const auto& accessor) {
    const double length = accessor.GetNumber(field);
    return std::isnan(length) ? 1.0 : length;
  });
}
std::vector<uint32_t> AppDbSettings::GetScans(bool reference) const {
  return Read<std::vector<uint32_t>>(m_job.Get(), {}, [&](const auto& accessor) {
    const CollectionS scans = GetCollection(reference);
    std::vector<uint32_t> ids;
    const uint32_t total = std::min(GetNumber(accessor, scans.total), 65535u);
    for (uint32_t i = 0; i < total; ++i) {
      if (const uint32_t id = GetNumber(accessor, GetElement(scans, i).c_str())) ids.push_back(id);
    }
    return ids;
  });
}

bool AppDbSettings::Write(const std::function<void(ODM::DbGenericResultAccessorC&)>& write) {
  if (!m_job) return false;
  return ABL::WriteToJob(m_job.Get(), [&] {
    AccessorC accessor;
    if (!accessor.AttachSettings(GetAppRecord(*m_job, RECORD))) return false;
    write(accessor);
    return true;
  });
}
bool AppDbSettings::Store(const std::vector<std::pair<const char*, ODM::DbTechnicalPointRefC>>& points,
                          const std::vector<std::pair<const char*, double>>& lengths) {
  return Write([&](ODM::DbGenericResultAccessorC& accessor) {
    for (const auto& [field, point] : points) {
      accessor.StoreValue(field, DbVariantC(DbVariantC::VT_ULong, point.GetUniqueId()));
      accessor.SetText(GetNameField(field).c_str(), ODM::KeptPointC(point).ToText());
    }
    for (const auto& [field, length] : lengths) accessor.SetNumber(field, length, DbVariantC::U_Length);
  });
}
bool AppDbSettings::StoreScans(bool reference, const std::vector<uint32_t>& ids) {
  return Write([&](ODM::DbGenericResultAccessorC& accessor) {
    const CollectionS scans = GetCollection(reference);
    accessor.StoreValue(scans.total, DbVariantC(DbVariantC::VT_UShort, ids.size()));
    for (size_t i = 0; i < ids.size(); ++i)
      accessor.StoreValue(GetElement(scans, i).c_str(), DbVariantC(DbVariantC::VT_ULong, ids[i]));
  });
}
}
