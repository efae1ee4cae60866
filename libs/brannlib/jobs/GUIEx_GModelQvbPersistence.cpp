#include "brannlib/jobs/GUIEx_GModelQvbPersistence.h"

#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "base/Clock.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Filters.h"
#include "job/Transaction.h"

namespace GUIEx {
namespace {
using VariantT = ODM::DbVariantC;

struct AppAccessorC : ODM::DbGenericResultAccessorC {
  const char* GetAccessorName() const override { return "PersistenceAppResult"; }
};
struct PointAccessorC : ODM::DbGenericResultAccessorC {
  const char* GetAccessorName() const override { return "PersistencePointResult"; }
};

// Runs within the transaction around it, or one of its own.
bool InJob(const std::function<bool(ODM::DbDatabaseC&)>& work, int line) {
  ODM::DbDatabaseC* qvb = ABL::GetMeasJob();
  if (!qvb) return QTN_REPORT("!\"qvb != NULL\""), false;
  const bool joins = ODM::DbTransactionC::Current() != nullptr;
  ODM::DbTransactionC transaction(qvb);
  try {
    if (!joins) transaction.Begin();
    const bool ok = work(*qvb);
    if (!joins && ok) transaction.Commit();
    return ok;
  } catch (const ODM::DbErrorC& error) {
    UTLEx::ThisAppC::Log().Write(6, "DbError in %s[%d] %d - %.240s", QTN_UNIT, line, error.GetErrorCode(),
                                 error.what());
    if (!joins) transaction.HandleError(error);
    return false;
  }
}

VariantT ToVariant(const GUI::GModelC& model, int id, VariantT::ValueTypeT type, int unit) {
  const auto& value = model.GetItem(id);
  if (const auto* text = std::get_if<StringC>(&value)) return VariantT(*text);
  if (const auto* narrow = std::get_if<std::string>(&value)) return VariantT(narrow->c_str());
  if (const auto* truth = std::get_if<bool>(&value)) return VariantT(*truth);
  if (const auto* whole = std::get_if<int64_t>(&value)) return VariantT(type, *whole, unit);
  if (const auto* real = std::get_if<double>(&value)) return VariantT(type, *real, unit);
  return {};
}

GUI::GModelC::ItemValueT ToItem(const VariantT& value) {
  switch (value.GetValueType()) {
    case VariantT::VT_Float:
    case VariantT::VT_Real:
      return value.GetReal();
    case VariantT::VT_WString:
      return value.GetString();
    case VariantT::VT_ASCIIString:
      return value.GetASCIIString();
    case VariantT::VT_Boolean:
      return value.GetBoolean();
    case VariantT::VT_ULong:
      return static_cast<int64_t>(value.GetULong());
    default:
      return static_cast<int64_t>(value.GetLong());
  }
}
}

GModelQvbPersistence::GModelQvbPersistence(int kind) : m_kind(kind) {}

GModelQvbPersistence& GModelQvbPersistence::AddItem(int id, const char* szKey, int unit) {
  QTN_ASSERT(strlen(szKey) <= ODM::DbGenericResultAccessorC::MAX_KEY_NAME_SIZE);
  m_items.push_back({id, szKey, unit});
  return *this;
}
GModelQvbPersistence& GModelQvbPersistence::AddValue(const char* field, const StringC& text) {
  m_values.emplace_back(field, VariantT(text));
  return *this;
}
GModelQvbPersistence& GModelQvbPersistence::AddValue(const char* field, const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsNull()) m_values.emplace_back(field, VariantT(point));
  return *this;
}
GModelQvbPersistence& GModelQvbPersistence::AddValue(const char* field, const double* number) {
  m_values.emplace_back(field, VariantT(VariantT::VT_Real, *number, VariantT::U_Length));
  return *this;
}
void GModelQvbPersistence::Clear() {
  m_items.clear();
  m_values.clear();
}

bool GModelQvbPersistence::LoadDbApplication(uint32_t appId, const StringC& name) {
  ODM::DbDatabaseC* qvb = ABL::GetMeasJob();
  if (!qvb) return QTN_REPORT("!\"qvb != NULL\""), false;
  const ODM::DbApplicationRefC found = qvb->FindApplication(name.c_str(), appId);
  if (found.IsValid()) m_refApp = found;
  return found.IsValid();
}

ODM::DbApplicationRefC GModelQvbPersistence::CreateDbApplication(uint32_t appId, const StringC& name, int kind) {
  QTN_ASSERT(name.GetLength() <= ODM::DbApplicationC::MAX_APPLICATION_ID_SIZE);
  SDI::VersionC version;
  ABL::AppConfigModelC::ReadAppVersion(static_cast<int>(appId), version);
  ODM::DbApplicationRefC created;
  InJob(
      [&](ODM::DbDatabaseC& job) {
        created = job.Add(ODM::DbApplicationC(name.c_str(), kind, appId, static_cast<uint32_t>(version.GetNumber())));
        return true;
      },
      __LINE__);
  return created;
}

ODM::DbPointResultRefC GModelQvbPersistence::CreatePointResult(const char* role, const ODM::DbTechnicalPointRefC& point,
                                                               const ODM::DbApplicationRefC& application) {
  QTN_ASSERT(strlen(role) <= ODM::DbPointResultC::MAX_ROLE_ID_SIZE);
  ODM::DbPointResultRefC created;
  if (application.IsNull()) return created;
  InJob(
      [&](ODM::DbDatabaseC& job) {
        created = job.Create<ODM::DbPointResultC>();
        created->SetRoleName(role);
        created->SetApplication(application);
        created->SetTechnicalPoint(point);
        return true;
      },
      __LINE__);
  return created;
}

ODM::DbPointResultRefC GModelQvbPersistence::FindPointResult(const char* role, const ODM::DbTechnicalPointRefC& point,
                                                             const ODM::DbApplicationRefC& application) {
  if (!application.IsValid()) return {};
  for (const auto& result : application->GetPointResults().Select()) {
    if (result->GetRoleName() == role && result->GetTechnicalPoint() == point) return result;
  }
  return {};
}

bool GModelQvbPersistence::Attach(ODM::DbGenericResultAccessorC& accessor, const ODM::DbApplicationRefC& application,
                                  bool create) const {
  if (m_kind == Settings) return accessor.AttachSettings(application, create);
  if (m_kind == Results) return accessor.AttachResults(application, create);
  return QTN_REPORT("false"), false;
}

bool GModelQvbPersistence::Write(ODM::DbGenericResultAccessorC& accessor, const GUI::GModelC& model) const {
  for (const ItemT& item : m_items) {
    VariantT::ValueTypeT type{};
    if (!model.GetItemType(item.id, type)) return QTN_REPORT("!\"gModel->GetItemType(itemId, itemValueType)\""), false;
    if (!model.IsItemEmpty(item.id))
      accessor.StoreValue(item.field.c_str(), ToVariant(model, item.id, type, item.unit));
  }
  for (const auto& [field, value] : m_values) accessor.StoreValue(field.c_str(), value);
  return true;
}

void GModelQvbPersistence::Read(const ODM::DbGenericResultAccessorC& accessor, GUI::GModelC& model) const {
  VariantT value;
  for (const ItemT& item : m_items) {
    if (accessor.ReadValue(item.field.c_str(), value) && !model.SetItem(item.id, ToItem(value)))
      QTN_REPORT("gModel->SetItemVal(itemId, value)");
  }
}

bool GModelQvbPersistence::Load(GUI::GModelC* gModel) {
  if (!gModel) return QTN_REPORT("!\"gModel != NULL\""), false;
  if (m_refApp.IsNull()) return QTN_REPORT("!\"!m_refApp.IsNull()\""), false;
  return InJob(
      [&](ODM::DbDatabaseC&) {
        AppAccessorC accessor;
        if (!Attach(accessor, m_refApp, false)) return false;
        Read(accessor, *gModel);
        return true;
      },
      __LINE__);
}

bool GModelQvbPersistence::Save(GUI::GModelC* gModel) { return Save(gModel, m_refApp); }

bool GModelQvbPersistence::Save(GUI::GModelC* gModel, const ODM::DbApplicationRefC& refApp) {
  if (refApp.IsNull()) return QTN_REPORT("!\"!refApp.IsNull()\""), false;
  if (!gModel) return QTN_REPORT("!\"gModel != NULL\""), false;
  return InJob(
      [&](ODM::DbDatabaseC&) {
        AppAccessorC accessor;
        if (!Attach(accessor, refApp, true) || !Write(accessor, *gModel)) return false;
        refApp->SetModificationTime(BSS::ClockC::Instance().Now());
        return true;
      },
      __LINE__);
}

bool GModelQvbPersistence::Load(GUI::GModelC* gModel, const ODM::DbPointResultRefC& refPR) {
  if (!gModel || refPR.IsNull()) return QTN_REPORT(gModel ? "!\"!refPR.IsNull()\"" : "!\"gModel != NULL\""), false;
  return InJob(
      [&](ODM::DbDatabaseC&) {
        PointAccessorC accessor;
        if (!accessor.Attach(refPR, false)) return false;
        Read(accessor, *gModel);
        return true;
      },
      __LINE__);
}

bool GModelQvbPersistence::SavePointResult(GUI::GModelC* gModel, const ODM::DbPointResultRefC& refPR) {
  if (!gModel || refPR.IsNull()) return QTN_REPORT(gModel ? "!\"!refPR.IsNull()\"" : "!\"gModel != NULL\""), false;
  return InJob(
      [&](ODM::DbDatabaseC&) {
        PointAccessorC accessor;
        if (!accessor.Attach(refPR, true) || !Write(accessor, *gModel)) return false;
        if (const auto application = refPR->GetApplication(); application.IsValid())
          application->SetModificationTime(BSS::ClockC::Instance().Now());
        return true;
      },
      __LINE__);
}
}
