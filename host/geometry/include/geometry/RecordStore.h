#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "geometry/Types.h"

namespace GMP {
// bytes of one record, written at the end and read from the start
class RecordC : public ByteStreamI {
 public:
  // past the end: failure, nothing is read
  int GetKind() const;
  size_t GetSize() const;
  HRESULT Write(const void*, size_t) override;
  HRESULT Read(void*, size_t) override;

 private:
  friend class RecordStoreC;

  RecordC(int kind, std::vector<std::byte> data) : m_kind(kind), m_data(std::move(data)) {}

  int m_kind;
  std::vector<std::byte> m_data;
  size_t m_read = 0;
};

// a file of typed records; only ShotLayout uses it, for its zone cache
class RecordStoreC {
 public:
  RecordStoreC();
  ~RecordStoreC();
  HRESULT Open(const StringC& path, bool write);
  HRESULT Create(const StringC& path);
  HRESULT Delete(const StringC& path);
  void Close();
  bool IsOpen() const;
  // Open fails for a file that is no record store; a record cut short ends it. Create leaves an empty file, not opened.
  // Delete closes first
  // fails unless opened for writing
  std::unique_ptr<RecordC> NewRecord(int kind);
  HRESULT Append(std::unique_ptr<RecordC>);
  // from 1; null past the end
  int GetRecordCount() const;
  std::unique_ptr<RecordC> GetRecord(int n);

 private:
  struct EntryT {
    int kind;
    uint32_t size;
    uint64_t offset;
  };

  std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_file;
  bool m_write = false;
  uint64_t m_end = 0;  // behind the last whole record
  std::vector<EntryT> m_entries;
};
}
