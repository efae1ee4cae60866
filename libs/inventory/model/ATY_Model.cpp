#include "inventory/model/ATY_Model.h"

#include "app/AppSystemInfo.h"
#include "brannlib/files/IO_Files.h"
#include "gui/ListIterator.h"
#include "inventory/rules/ATY_Messages.h"
#include "job/Filters.h"

namespace ATY {
namespace {
constexpr unsigned ARCHIVE = 0, ARCHIVE_VERSION = 5;

// Points with that item id, or with any. ending: "" or how the id ends.
ODM::DbTechnicalPointIteratorC SelectItems(ODM::DbDatabaseC& job, const StringC& itemId = {}, bool newestFirst = false,
                                           const StringC& ending = {}) {
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointCoordinateClassFilterC classes(ITEM_CLASSES);
  ODM::DbTechPointAnnotationFilterC marked(ITEM_ANNOTATION, ITEM_MARK + itemId, itemId.IsEmpty() ? 1 : 2);
  ODM::DbTechPointAnnotationFilterC ends(ITEM_ANNOTATION, ending, 3);
  ODM::DbTechnicalPointFilterListC filters{&present, &classes, &marked};
  if (!ending.IsEmpty()) filters.Add(&ends);
  const ODM::DbTechnicalPointSortCriterionC order(newestFirst);
  return ODM::DbTechnicalPointExtentC(job).Select(&filters, &order);
}

ItemDataS MakeItem(const DataFileC::FoundS& found, ODM::DbDatabaseC& job) {
  ItemDataS item{found.item->itemId, found.block->code, {}, {}};
  const auto code = FindPointCode(job, item.code);
  for (size_t i = 0; i < found.block->attributes.size(); ++i) {
    const StringC value = i < found.item->values.size() ? found.item->values[i] : StringC();
    const auto definition = FindAttribute(code, found.block->attributes[i]);
    const int type = definition.IsNull() ? int(ODM::DbVariantC::VT_WString) : int(definition->GetValueType());
    item.values.emplace_back(found.block->attributes[i], ToVariant(value, type));
  }
  return item;
}

bool ReadPlace(CPI::ArchiveC& archive, PlaceS& place) {
  return archive.Read(place.device) && archive.Read(place.folder) && archive.Read(place.name) &&
         place.folder >= PlaceS::Data && place.folder <= PlaceS::JobFolder;
}
void WritePlace(CPI::ArchiveC& archive, const PlaceS& place) {
  archive.Write(place.device);
  archive.Write(place.folder);
  archive.Write(place.name);
}
bool ReadChoice(CPI::ArchiveC& archive, int& value, int last) {
  return archive.Read(value) && value >= 0 && value <= last;
}
}

StringC PlaceS::GetFolder(const StringC& ownFolder) const {
  if (folder == JobFolder) return IO::Utils::GetSpecialFolderPath(IO::F_MeasJob);
  const unsigned from = device ? device : unsigned(ABL::AppSystemInfoC::GetDefaultDevice());
  return IO::Utils::GetDataFolder(from, folder == Data ? StringC() : ownFolder.Mid(ownFolder.Find(L'/') + 1));
}

InventoryModelC::InventoryModelC(const SetupS& setup) : m_setup(setup) { m_job.Open(ABL::JobHelperC::JUT_MeasJob); }
InventoryModelC::~InventoryModelC() = default;
const SetupS& InventoryModelC::GetSetup() const { return m_setup; }
ODM::DbDatabaseC* InventoryModelC::GetDatabase() const { return m_job.GetDatabase(); }

StringC InventoryModelC::GetJobPath() const {
  return GetDatabase() ? StringC::FromPath(GetDatabase()->GetInfo().GetPath()) : StringC();
}

// ---- settings

bool InventoryModelC::LoadApplConfigData() {
  const SettingsS standard;
  settings = standard;
  CPI::ConfigSetArchiveC archive(unsigned(m_setup.appId), ARCHIVE);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != ARCHIVE_VERSION) return false;
  if (!ReadSettings(archive)) {
    settings = standard;
    return false;
  }
  StringC job;
  if (!archive.Read(job) || job != GetJobPath()) settings.filter = {};  // it was meant for that job
  return true;
}
bool InventoryModelC::StoreApplConfigData() {
  CPI::ConfigSetArchiveC archive(unsigned(m_setup.appId), ARCHIVE);
  if (!archive.SetVersionNumber(ARCHIVE_VERSION)) return false;
  WriteSettings(archive);
  archive.Write(GetJobPath());
  return archive.Store();
}

bool InventoryModelC::ReadSettings(CPI::ArchiveC& archive) {
  SettingsS& s = settings;
  for (PlaceS* place : {&s.rules, &s.dataFile, &s.exportTo, &s.mergeFrom, &s.mergeTo})
    if (!ReadPlace(archive, *place)) return false;
  return archive.Read(s.useItemId) && ReadChoice(archive, s.itemIdMode, SettingsS::CountingDown) &&
         s.filter.Read(archive) && ReadChoice(archive, s.exportFormat, SettingsS::EastFirst) &&
         ReadChoice(archive, s.coordinates, SettingsS::Grid) && archive.Read(s.withPosition) &&
         archive.Read(s.withTime) && archive.Read(s.itemIdInCsv) && archive.Read(s.allowDuplicates) &&
         archive.Read(s.updateMaster) && archive.Read(s.company) && archive.Read(s.duplicatePrefix);
}
void InventoryModelC::WriteSettings(CPI::ArchiveC& archive) const {
  const SettingsS& s = settings;
  for (const PlaceS* place : {&s.rules, &s.dataFile, &s.exportTo, &s.mergeFrom, &s.mergeTo})
    WritePlace(archive, *place);
  archive.Write(s.useItemId);
  archive.Write(s.itemIdMode);
  s.filter.Write(archive);
  archive.Write(s.exportFormat);
  archive.Write(s.coordinates);
  for (const bool tick : {s.withPosition, s.withTime, s.itemIdInCsv, s.allowDuplicates, s.updateMaster})
    archive.Write(tick);
  archive.Write(s.company);
  archive.Write(s.duplicatePrefix);
}

// ---- rules and known items

const CodelistC& InventoryModelC::GetCodelist() const { return m_codelist; }
bool InventoryModelC::SetCodeRules(CodeRulesS rules) {
  if (!TakeMapping(rules)) return false;
  m_codelist = std::move(rules.codelist);
  Notify(EV_Rules);
  return true;
}
bool InventoryModelC::TakeMapping(const CodeRulesS&) { return true; }
bool InventoryModelC::IsLength(const StringC&) const { return false; }
const DataFileC& InventoryModelC::GetDataFile() const { return m_dataFile; }
void InventoryModelC::SetDataFile(DataFileC file) { m_dataFile = std::move(file); }

// ---- items by id

ODM::DbTechnicalPointRefC InventoryModelC::FindPoint(const StringC& itemId) const {
  if (!GetDatabase() || itemId.IsEmpty()) return {};
  for (const auto& item : SelectItems(*GetDatabase(), itemId)) return item;
  return {};
}
bool InventoryModelC::FindItem(const StringC& itemId, ItemDataS& item) const {
  if (const auto point = FindPoint(itemId); point.IsValid()) {
    item = ReadItem(point);
    return true;
  }
  const auto inFile = m_dataFile.Find(itemId);
  if (itemId.IsEmpty() || !inFile.item || !GetDatabase()) return false;
  item = MakeItem(inFile, *GetDatabase());
  return true;
}
bool InventoryModelC::IsItemIdExist(const StringC& itemId) const {
  return !itemId.IsEmpty() && (FindPoint(itemId).IsValid() || m_dataFile.Find(itemId).item);
}

std::vector<ItemDataS> InventoryModelC::FindItemsByEnding(const StringC& ending, bool alsoInDataFile, size_t limit,
                                                          GUI::ListIteratorC* list) const {
  std::vector<ItemDataS> found;
  if (!GetDatabase()) return found;
  const auto fits = [&](const StringC& id) {
    return id.GetLength() >= ending.GetLength() && IsSame(id.Right(ending.GetLength()), ending);
  };
  for (const auto& point : SelectItems(*GetDatabase(), {}, false, ending)) {
    if (found.size() >= limit) break;
    const StringC id = GetItemId(point);
    const bool isListed = !list || list->SearchUnique(StringC(std::to_wstring(point.GetUniqueId())));
    if (isListed && !id.IsEmpty() && fits(id)) found.push_back(ReadItem(point));
  }
  if (!found.empty() || !alsoInDataFile) return found;
  for (const DataBlockS& block : m_dataFile.blocks)
    for (const DataItemS& item : block.items)
      if (found.size() < limit && fits(item.itemId)) found.push_back(MakeItem({&block, &item}, *GetDatabase()));
  return found;
}

// ---- ids

StringC InventoryModelC::GenerateItemId() {
  if (settings.itemIdMode == SettingsS::Typed || !GetDatabase()) return {};
  if (m_lastId.IsEmpty()) {
    auto items = SelectItems(*GetDatabase(), {}, true);
    for (bool more = items.First(); more && m_lastId.IsEmpty(); more = items.Next())
      if (IsCountedOn(items.GetCurrent())) m_lastId = GetItemId(items.GetCurrent());
    if (m_lastId.IsEmpty()) return {};
  }
  const auto getNext = [this](const StringC& id) {
    return settings.itemIdMode == SettingsS::CountingUp ? ItemIdGeneratorC::GetNextIncreasing(id, MAX_ITEM_ID)
                                                        : ItemIdGeneratorC::GetNextDecreasing(id);
  };
  StringC next = getNext(m_lastId);
  if (FindPoint(next).IsValid()) {  // one that the job has would bring another item's values along
    std::set<std::wstring> used;
    for (const auto& item : SelectItems(*GetDatabase())) used.insert(ToKey(GetItemId(item)));
    while (!next.IsEmpty() && used.contains(ToKey(next))) next = getNext(next);
  }
  if (next.IsEmpty()) Warn(8443, M_ATY_WRN_8443, m_lastId);
  return next;
}
bool InventoryModelC::IsCountedOn(const ODM::DbTechnicalPointRefC&) const { return true; }
void InventoryModelC::UpdateItemIdGenerator(const StringC& stored) { m_lastId = stored; }
void InventoryModelC::ResetItemIdGenerator() { m_lastId.Empty(); }

bool InventoryModelC::CheckDuplicatePointID(const StringC& pointId) {
  m_reusedId.Empty();
  const auto point = GetDatabase() ? GetDatabase()->FindPoint(pointId) : ODM::DbAbstractPointRefC();
  if (point.IsNull()) return true;
  for (const auto& position : point->GetTechnicalPoints().Select()) {
    const StringC itemId = GetItemId(position);
    if (itemId.IsEmpty()) continue;
    if (!Ask(8459, M_ATY_WRN_8459, pointId, itemId)) return false;
    m_reusedId = itemId;
    return true;
  }
  return true;
}
StringC InventoryModelC::TakeReusedItemId() { return std::exchange(m_reusedId, StringC()); }
}
