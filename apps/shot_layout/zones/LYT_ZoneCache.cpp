#include "zones/LYT_ZoneCache.h"

#include "base/SafeFile.h"
#include "brannlib/files/IO_Files.h"

namespace LYT {
namespace {
constexpr int VERSION = 4, RECORD_End = 1, RECORD_Header = 2, LONGEST_TEXT = 31, LONGEST_NAME = 32;
constexpr size_t CACHES_KEPT = 4;

bool Failed(HRESULT result) { return result < 0; }

template <class T>
bool Put(GMP::RecordC& record, const T& value) {
  static_assert(std::is_trivially_copyable_v<T>);
  return !Failed(record.Write(&value, sizeof value));
}
template <class T>
bool Take(GMP::RecordC& record, T& value) {
  return !Failed(record.Read(&value, sizeof value));
}
// UTF-16 in a field of fixed size, closed with a zero.
template <int Length>
bool PutText(GMP::RecordC& record, const StringC& text) {
  std::array<char16_t, Length + 1> field{};
  int at = 0;
  for (const wchar_t c : text.str()) {
    const char32_t code = char32_t(c);
    if (at + (code > 0xFFFF ? 2 : 1) > Length) break;
    if (code > 0xFFFF) field[size_t(at++)] = char16_t(0xD7C0 + (code >> 10));
    field[size_t(at++)] = char16_t(code > 0xFFFF ? 0xDC00 + (code & 0x3FF) : code);
  }
  return Put(record, field);
}
template <int Length>
bool TakeText(GMP::RecordC& record, StringC& text) {
  std::array<char16_t, Length + 1> field{};
  if (!Take(record, field)) return false;
  text.Empty();
  for (size_t i = 0; i < Length && field[i]; ++i) {
    const bool isPair = (field[i] & 0xFC00) == 0xD800;
    text += isPair ? wchar_t(0x10000 + ((field[i] & 0x3FF) << 10) + (field[i + 1] & 0x3FF)) : wchar_t(field[i]);
    i += isPair;
  }
  return true;
}

bool PutKey(GMP::RecordC& record, const CacheKeyS& key) {
  bool ok = Put(record, VERSION) && Put(record, key.unit) && Put(record, key.time) && Put(record, key.zones);
  for (const StringC& name : key.system) ok = ok && PutText<LONGEST_NAME>(record, name);
  return ok && Put(record, key.sourceType) && Put(record, key.corners);
}
bool TakeKey(GMP::RecordC& record, CacheKeyS& key) {
  int version = 0;
  if (!Take(record, version) || version != VERSION) return false;
  bool ok = Take(record, key.unit) && Take(record, key.time) && Take(record, key.zones);
  for (StringC& name : key.system) ok = ok && TakeText<LONGEST_NAME>(record, name);
  return ok && Take(record, key.sourceType) && Take(record, key.corners);
}

// False also for a copy that is cut short.
bool OpenWhole(GMP::RecordStoreC& store, const StringC& path) {
  const auto end = Failed(store.Open(path, false)) ? nullptr : store.GetRecord(store.GetRecordCount());
  return end && end->GetKind() == RECORD_End;
}
}

ZoneCacheWriterC::ZoneCacheWriterC(const StringC& path, const CacheKeyS& key)
    : m_path(path.ToPath()), m_fresh(BSS::HiddenBeside(m_path)) {
  const StringC fresh = StringC::FromPath(m_fresh);
  m_ok = !Failed(m_store.Create(fresh)) && !Failed(m_store.Open(fresh, true));
  auto header = m_store.NewRecord(RECORD_Header);
  m_ok = m_ok && PutKey(*header, key) && !Failed(m_store.Append(std::move(header)));
}
ZoneCacheWriterC::~ZoneCacheWriterC() {
  m_store.Close();
  std::error_code ignored;
  std::filesystem::remove(m_fresh, ignored);
}

bool ZoneCacheWriterC::Add(const ZoneC& zone) {
  auto record = m_store.NewRecord(zone.kind);
  m_ok = m_ok && Put(*record, WindowS::Of(zone.outline)) && PutText<LONGEST_TEXT>(*record, zone.name) &&
         PutText<LONGEST_TEXT>(*record, zone.description) && !Failed(zone.outline.Save(*record, true, false)) &&
         !Failed(m_store.Append(std::move(record)));
  return m_ok;
}
bool ZoneCacheWriterC::Commit() {
  m_ok = m_ok && !Failed(m_store.Append(m_store.NewRecord(RECORD_End)));
  m_store.Close();
  return m_ok && BSS::MoveIntoPlace(m_fresh, m_path);
}

std::optional<CacheKeyS> ReadCacheKey(const StringC& path) {
  GMP::RecordStoreC store;
  CacheKeyS key;
  const auto header = OpenWhole(store, path) ? store.GetRecord(1) : nullptr;
  if (!header || header->GetKind() != RECORD_Header || !TakeKey(*header, key)) return {};
  return key;
}

bool ReadZones(const StringC& path, const std::function<bool(ZoneKindT, const WindowS&)>& isWanted,
               std::vector<ZoneC>& zones) {
  GMP::RecordStoreC store;
  if (!OpenWhole(store, path)) return false;
  for (int i = 2; i < store.GetRecordCount(); ++i) {
    const auto record = store.GetRecord(i);
    WindowS box;
    if (!record || !Take(*record, box)) return false;
    ZoneC zone;
    zone.kind = ZoneKindT(record->GetKind());
    if (!isWanted(zone.kind, box)) continue;
    if (!TakeText<LONGEST_TEXT>(*record, zone.name) || !TakeText<LONGEST_TEXT>(*record, zone.description) ||
        Failed(zone.outline.Load(*record)))
      return false;
    zones.push_back(std::move(zone));
  }
  return true;
}

void PruneCaches(const StringC& path) {
  std::vector<std::pair<double, StringC>> others;
  for (const StringC& file : IO::Directory::GetFiles(IO::Path::GetDirectoryName(path), L"*.xnz"))
    if (file != path) others.emplace_back(IO::File::GetLastWriteTime(file), file);
  BSS::SweepHidden(path.ToPath().parent_path());
  std::sort(others.begin(), others.end());
  for (size_t i = 0; i + CACHES_KEPT <= others.size(); ++i) QTN_ASSERT(IO::File::Delete(others[i].second));
}
}
