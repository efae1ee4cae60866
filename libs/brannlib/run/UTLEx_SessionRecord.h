#pragma once
#include "base/Std.h"
#include "base/Archive.h"

namespace UTLEx {
class SessionRecordC {               // what a run needs to go on after the controller was cut off. Kept with the configuration set
 public: using WriteFn = std::function<void(CPI::ArchiveC&)>;  using ReadFn = std::function<bool(CPI::ArchiveC&)>;  // read: true when there is something to go on with
  SessionRecordC(unsigned key, unsigned version, WriteFn, ReadFn);
  bool Begin();                             // at the start of the app: true when the last run was cut off with work under way
  bool Ask(int titleToken, int textToken);  // yes or no, 10 s; only No declines. No: the caller clears its fields, then Save. Post it, so that the app is up
  void RestoreDone();  bool IsRestoring() const;
  bool Save();  bool End();                 // the whole record; End marks it closed. From Begin to RestoreDone or a No Save writes nothing: a second cut finds the same state
 private: bool Write();  unsigned m_key, m_version;  WriteFn m_write;  ReadFn m_read;  bool m_open = false, m_restoring = false;
};
}
