#pragma once
#include "base/Archive.h"
#include "base/Std.h"

namespace UTLEx {
// what a run needs to go on after the controller was cut off. Kept with the configuration set
class SessionRecordC {
 public:
  // read: true when there is something to go on with
  using WriteFn = std::function<void(CPI::ArchiveC&)>;
  using ReadFn = std::function<bool(CPI::ArchiveC&)>;
  SessionRecordC(unsigned key, unsigned version, WriteFn, ReadFn);
  bool Begin();  // at the start of the app: true when the last run was cut off with work under way
  // yes or no, 10 s; only No declines. No: the caller clears its fields, then Save. Post it, so that the
  // app is up
  bool Ask(int titleToken, int textToken);
  void RestoreDone();
  bool IsRestoring() const;
  // the whole record; End marks it closed. From Begin to RestoreDone or a No Save writes nothing: a second
  // cut finds the same state
  bool Save();
  bool End();

 private:
  bool Write();
  unsigned m_key, m_version;
  WriteFn m_write;
  ReadFn m_read;
  bool m_open = false, m_restoring = false;
};
}
