#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "base/StringC.h"

namespace GMP {
class RecordC;
class RecordStoreC {                           // a file of typed records; only ShotLayout uses it, for its zone cache
 public:
  HRESULT Open(const StringC& path, bool write);  HRESULT Create(const StringC& path);  HRESULT Delete(const StringC& path);  void Close();  bool IsOpen() const;
  std::unique_ptr<RecordC> NewRecord(int kind);  HRESULT Append(std::unique_ptr<RecordC>);
  int GetRecordCount() const;  std::unique_ptr<RecordC> GetRecord(int n);        // from 1; null past the end
};
class RecordC : public ByteStreamI { public: int GetKind() const; size_t GetSize() const;  HRESULT Write(const void*, size_t) override;  HRESULT Read(void*, size_t) override; };
}
