// "GRS1", then for each record its kind and size (32-bit each) and its bytes
#include "geometry/RecordStore.h"

#include <unistd.h>

namespace GMP {
namespace {
constexpr char MAGIC[4] = {'G', 'R', 'S', '1'};
}

int RecordC::GetKind() const { return m_kind; }
size_t RecordC::GetSize() const { return m_data.size(); }
HRESULT RecordC::Write(const void* data, size_t n) {
  const auto* p = static_cast<const std::byte*>(data);
  m_data.insert(m_data.end(), p, p + n);
  return 0;
}
HRESULT RecordC::Read(void* data, size_t n) {
  // m_read grows only by amounts that passed this test, so it can't exceed the size and the
  // subtraction can't wrap.
  if (n > m_data.size() - m_read) return -1;
  std::copy_n(m_data.data() + m_read, n, static_cast<std::byte*>(data));
  m_read += n;
  return 0;
}

RecordStoreC::RecordStoreC() : m_file(nullptr, std::fclose) {}
RecordStoreC::~RecordStoreC() = default;
bool RecordStoreC::IsOpen() const { return m_file != nullptr; }
void RecordStoreC::Close() {
  m_file.reset();
  m_entries.clear();
}

// Empties a file that already exists and leaves the store closed; Open has to follow before
// records can be appended.
HRESULT RecordStoreC::Create(const StringC& path) {
  Close();
  std::FILE* file = std::fopen(path.ToPath().c_str(), "wb");
  if (!file) return -1;
  const bool written = std::fwrite(MAGIC, sizeof MAGIC, 1, file) == 1;
  // fclose stands first so that it runs even after a failed write, and because buffered bytes may
  // fail only when they are flushed there.
  return std::fclose(file) == 0 && written ? 0 : -1;
}
HRESULT RecordStoreC::Delete(const StringC& path) {
  Close();
  std::error_code error;
  // A file that doesn't exist is no error for remove, so deleting it succeeds.
  std::filesystem::remove(path.ToPath(), error);
  return error ? -1 : 0;
}

// Builds the index by hopping from head to head; the data stay on disk until GetRecord asks for
// them.
HRESULT RecordStoreC::Open(const StringC& path, bool write) {
  Close();
  std::error_code error;
  const uint64_t size = std::filesystem::file_size(path.ToPath(), error);
  char magic[sizeof MAGIC];
  if (!error) m_file.reset(std::fopen(path.ToPath().c_str(), write ? "r+b" : "rb"));
  if (!m_file || std::fread(magic, sizeof magic, 1, m_file.get()) != 1 || std::memcmp(magic, MAGIC, sizeof magic) != 0)
    return Close(), -1;
  m_write = write;
  m_end = sizeof MAGIC;
  for (uint32_t head[2]; std::fread(head, sizeof head, 1, m_file.get()) == 1;) {
    const EntryT entry{int(head[0]), head[1], m_end + sizeof head};
    // Seeking beyond the end of a file succeeds, so the size has to be compared first. In a file
    // of 40 bytes a head at 32 has its data at 40, and any size above 0 ends the scan there.
    if (entry.size > size - entry.offset || fseeko(m_file.get(), off_t(entry.offset + entry.size), SEEK_SET) != 0)
      break;
    m_entries.push_back(entry);
    // Moves only past whole records. After a broken one it still marks the end of the last good
    // one, which is where Append goes on.
    m_end = entry.offset + entry.size;
  }
  return 0;
}

std::unique_ptr<RecordC> RecordStoreC::NewRecord(int kind) { return std::unique_ptr<RecordC>(new RecordC(kind, {})); }
HRESULT RecordStoreC::Append(std::unique_ptr<RecordC> record) {
  if (!m_file || !m_write || !record || record->GetSize() > UINT32_MAX) return -1;
  const uint32_t head[2] = {uint32_t(record->m_kind), uint32_t(record->GetSize())};
  std::FILE* file = m_file.get();
  // The seek is needed even when the position looks right: a stream open for update must be
  // repositioned between reading and writing. The entry is added only after the flush, so a failed
  // append leaves index and m_end unchanged and the next one starts at the same place.
  const bool written = ftruncate(fileno(file), off_t(m_end)) == 0 /* what a crash left */ &&
                       fseeko(file, off_t(m_end), SEEK_SET) == 0 && std::fwrite(head, sizeof head, 1, file) == 1 &&
                       (head[1] == 0 || std::fwrite(record->m_data.data(), head[1], 1, file) == 1) &&
                       std::fflush(file) == 0;
  if (!written) return -1;
  m_entries.push_back({record->m_kind, head[1], m_end + sizeof head});
  m_end += sizeof head + head[1];
  return 0;
}
int RecordStoreC::GetRecordCount() const { return int(m_entries.size()); }
std::unique_ptr<RecordC> RecordStoreC::GetRecord(int n) {
  // Records are numbered from 1; anything outside the range gives null.
  if (n < 1 || n > GetRecordCount()) return nullptr;
  const EntryT& entry = m_entries[n - 1];
  std::vector<std::byte> data(entry.size);
  if (fseeko(m_file.get(), off_t(entry.offset), SEEK_SET) != 0) return nullptr;
  if (!data.empty() && std::fread(data.data(), data.size(), 1, m_file.get()) != 1) return nullptr;
  return std::unique_ptr<RecordC>(new RecordC(entry.kind, std::move(data)));
}
}
