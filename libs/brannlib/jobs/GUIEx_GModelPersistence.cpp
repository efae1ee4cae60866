#include "brannlib/jobs/GUIEx_GModelPersistence.h"

#include "brannlib/run/UTLEx_ThisApp.h"

namespace GUIEx {
namespace {
using TypesT = BSS::ValueTypesS;
using ValueT = GUI::GModelC::ItemValueT;
constexpr double UNLIMITED = std::numeric_limits<double>::infinity();

template <class T>
std::optional<ValueT> ReadAs(CPI::ArchiveC& archive) {
  T value{};
  if (!archive.Read(value)) return {};
  if constexpr (std::is_floating_point_v<T>)
    return std::isnan(value) ? ValueT() : ValueT(static_cast<double>(value));
  else
    return ValueT(value);
}

std::optional<ValueT> Read(CPI::ArchiveC& archive, TypesT::ValueTypeT type) {
  switch (type) {
    case TypesT::VT_Float:
      return ReadAs<float>(archive);
    case TypesT::VT_Real:
      return ReadAs<double>(archive);
    case TypesT::VT_WString:
      return ReadAs<StringC>(archive);
    case TypesT::VT_ASCIIString:
      return ReadAs<std::string>(archive);
    case TypesT::VT_Boolean:
      return ReadAs<bool>(archive);
    default:
      return ReadAs<int64_t>(archive);
  }
}

template <class T>
bool WriteAs(CPI::ArchiveC& archive, const GUI::GModelC& model, int id, T value) {
  model.GetItemVal(id, value);  // an empty item keeps the place with the value given
  return archive.Write(value);
}

bool Write(CPI::ArchiveC& archive, const GUI::GModelC& model, int id, TypesT::ValueTypeT type) {
  switch (type) {
    case TypesT::VT_Float:
      return WriteAs(archive, model, id, std::numeric_limits<float>::quiet_NaN());
    case TypesT::VT_Real:
      return WriteAs(archive, model, id, std::numeric_limits<double>::quiet_NaN());
    case TypesT::VT_WString:
      return WriteAs(archive, model, id, StringC());
    case TypesT::VT_ASCIIString:
      return WriteAs(archive, model, id, std::string());
    case TypesT::VT_Boolean:
      return WriteAs(archive, model, id, false);
    default:
      return WriteAs(archive, model, id, int64_t(0));
  }
}

bool IsKept(TypesT::ValueTypeT type) { return QTN_ASSERT(type >= TypesT::VT_Char && type <= TypesT::VT_Boolean); }

bool IsWithin(const ValueT& value, double min, double max) {
  const int64_t* whole = std::get_if<int64_t>(&value);
  const double* real = std::get_if<double>(&value);
  const double number = whole ? static_cast<double>(*whole) : real ? *real : min;
  return number >= min && number <= max;
}
}

GModelPersistence::GModelPersistence(unsigned key, int kind) : GModelPersistence(UTLEx::ThisAppC::Id(), key, kind) {}
GModelPersistence::GModelPersistence(unsigned appId, unsigned key, int kind)
    : m_AppId(appId), m_key(key), m_kind(kind) {}
GModelPersistence::GModelPersistence() : GModelPersistence(0) {}

GModelPersistence& GModelPersistence::AddItem(int id) { return AddItem(id, -UNLIMITED, UNLIMITED); }
GModelPersistence& GModelPersistence::AddItem(int id, double min, double max) {
  m_items.push_back({id, min, max});
  return *this;
}
GModelPersistence& GModelPersistence::AddItems(const std::vector<uint32_t>& ids) {
  for (const uint32_t id : ids) AddItem(static_cast<int>(id));
  return *this;
}
void GModelPersistence::SetItems(const std::vector<uint32_t>& ids) {
  m_items.clear();
  AddItems(ids);
}

std::unique_ptr<CPI::ArchiveC> GModelPersistence::CreateArchive() const {
  switch (m_kind) {
    case InConfigurationSet:
      return std::make_unique<CPI::ConfigSetArchiveC>(m_AppId, m_key);
    case InSystem:
      return std::make_unique<CPI::SystemArchiveC>(m_AppId, m_key);
    case Temporary:
      return std::make_unique<CPI::TemporaryArchiveC>(m_AppId, m_key);
    default:
      QTN_REPORT("false");
      return nullptr;
  }
}

bool GModelPersistence::Load(GUI::GModelC* model, unsigned version) {
  if (m_AppId == 0) return QTN_REPORT("!\"m_AppId != 0\""), false;
  const auto archive = CreateArchive();
  if (!archive) return QTN_REPORT("!\"spArchive.get() != NULL\""), false;
  unsigned long stored = 0;
  return archive->Open() && archive->GetVersionNumber(&stored) && stored == version && ReadItems(model, archive.get());
}

bool GModelPersistence::Store(GUI::GModelC* model, unsigned version) {
  if (m_AppId == 0) return QTN_REPORT("!\"m_AppId != 0\""), false;
  const auto archive = CreateArchive();
  if (!archive) return QTN_REPORT("!\"spArchive.get() != NULL\""), false;
  return archive->SetVersionNumber(version) && WriteItems(archive.get(), model) && archive->Store();
}

bool GModelPersistence::ReadItems(GUI::GModelC* gModel, CPI::ArchiveC* pArchive) {
  if (!gModel) return QTN_REPORT("!\"gModel != NULL\""), false;
  if (!pArchive) return QTN_REPORT("!\"pArchive != NULL\""), false;
  std::vector<std::pair<const ItemT*, ValueT>> values;
  for (const ItemT& item : m_items) {
    TypesT::ValueTypeT type{};
    if (!gModel->GetItemType(item.id, type)) return QTN_REPORT("!\"gModel->GetItemType(*itr, itemValueType)\""), false;
    if (!IsKept(type)) continue;
    auto value = Read(*pArchive, type);
    if (!value) return false;
    values.emplace_back(&item, std::move(*value));
  }
  for (const auto& [item, value] : values) {
    if (IsWithin(value, item->min, item->max) && !gModel->SetItem(item->id, value))
      QTN_REPORT("gModel->SetItemVal(*itr, value)");
  }
  return true;
}

bool GModelPersistence::WriteItems(CPI::ArchiveC* pArchive, GUI::GModelC* gModel) {
  if (!gModel) return QTN_REPORT("!\"gModel != NULL\""), false;
  if (!pArchive) return QTN_REPORT("!\"pArchive != NULL\""), false;
  for (const ItemT& item : m_items) {
    TypesT::ValueTypeT type{};
    if (!gModel->GetItemType(item.id, type)) return QTN_REPORT("!\"gModel->GetItemType(*itr, itemValueType)\""), false;
    if (IsKept(type) && !Write(*pArchive, *gModel, item.id, type)) return false;
  }
  return true;
}
}
