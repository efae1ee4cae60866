#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "geometry/Types.h"

namespace GMP {
// The bytes of one record. Write appends; Read begins at the start.
class RecordC : public ByteStreamI {
 public:
  int GetKind() const;
  size_t GetSize() const;
  HRESULT Write(const void*, size_t) override;
  // past the end: failure, nothing is read
  HRESULT Read(void*, size_t) override;

 private:
  friend class RecordStoreC;

  RecordC(int kind, std::vector<std::byte> data) : m_kind(kind), m_data(std::move(data)) {}

  int m_kind;
  std::vector<std::byte> m_data;
  size_t m_read = 0;
};

// A file of records, each with a kind.
class RecordStoreC {
 public:
  RecordStoreC();
  ~RecordStoreC();
  // Fails for a file that is no record store. A record that is cut short ends it
  HRESULT Open(const StringC& path, bool write);
  HRESULT Create(const StringC& path);  // an empty file, which is not open yet
  HRESULT Delete(const StringC& path);  // closes it first
  void Close();
  bool IsOpen() const;
  std::unique_ptr<RecordC> NewRecord(int kind);
  // fails unless opened for writing
  HRESULT Append(std::unique_ptr<RecordC>);
  int GetRecordCount() const;
  // n counts from 1; null past the end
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
