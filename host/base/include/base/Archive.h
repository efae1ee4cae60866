#pragma once
#include "base/Assert.h"
#include "base/StringC.h"
#include "base/Obs.h"

namespace CPI {
class ArchiveC {                                     // also what configuration controllers get in UpdateModel, ReadModel
 public:
  virtual ~ArchiveC();
  virtual bool Open();                               // for reading; false when nothing was ever stored
  bool GetVersionNumber(unsigned long* v);           // false when not open
  bool SetVersionNumber(unsigned long v);            // starts a new record for writing; 0 is a version too
  template<class T> bool Read(T&) { VIREO_TODO(); }                   // bool, every integer type, float, double, StringC, std::string; nothing else compiles
  template<class T> bool Write(const T&) { VIREO_TODO(); }            // the same, and wide and narrow literals
  virtual bool Store();                              // true when the record is safely on disk
  bool IsAtEnd() const;
};
class ConfigSetArchiveC : public ArchiveC { public: ConfigSetArchiveC(unsigned appId, unsigned key);
  static OBS::SubjectC& GetSubject();                // Notify(0, 65534) after another configuration set became current
  static bool SelectSet(const StringC& name); };
class SystemArchiveC    : public ArchiveC { public: SystemArchiveC(unsigned appId, unsigned key); };
class TemporaryArchiveC : public ArchiveC { public: TemporaryArchiveC(unsigned appId, unsigned key); };
}
