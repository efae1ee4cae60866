#pragma once
#include "base/RefCount.h"
#include "base/Std.h"

namespace GMP {
class ByteStreamI {
 public:
  virtual ~ByteStreamI();
  virtual HRESULT Write(const void*, size_t) = 0;
  virtual HRESULT Read(void*, size_t) = 0;
};
class ByteWriterC;
class ByteReaderC;

class PersistStreamC {
 public:
  virtual ~PersistStreamC();
  virtual uint32_t GetSizeMax() const;  // bytes that Save will write; subclasses add their own fields
  virtual HRESULT Load(ByteStreamI&);   // ReadHeader, LoadGeometry, (own fields), ReadTrailer
  // without points: an empty shape
  virtual HRESULT Save(ByteStreamI&, bool withPoints = true, bool withReference = true) const;

 protected:  // so that a subclass can put fields between geometry and trailer
  HRESULT WriteHeader(ByteStreamI&) const;
  HRESULT SaveGeometry(ByteStreamI&, bool, bool) const;
  HRESULT WriteTrailer(ByteStreamI&) const;
  HRESULT ReadHeader(ByteStreamI&);
  HRESULT LoadGeometry(ByteStreamI&);
  HRESULT ReadTrailer(ByteStreamI&);
  virtual int GetStoredType() const = 0;
  virtual void WriteShape(ByteWriterC&, bool withPoints, bool withReference) const = 0;
  virtual bool ReadShape(ByteReaderC&) = 0;

 private:
  // between the steps of one Load or Save: bytes that may still come, checksum so far
  mutable uint32_t m_left = 0, m_check = 0;
};
}
