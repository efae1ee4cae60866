#pragma once
#include "base/Archive.h"
#include "base/Std.h"

namespace UTLEx {
// What a run needs to go on after the controller was cut off. Kept with the configuration set.
class SessionRecordC {
 public:
  using WriteFn = std::function<void(CPI::ArchiveC&)>;
  using ReadFn = std::function<bool(CPI::ArchiveC&)>;  // true when there is something to go on with
  SessionRecordC(unsigned key, unsigned version, WriteFn, ReadFn);
  // At the start of the app. True when the last run was cut off with work under way.
  bool Begin();
  // Yes or no, for 10 s; only No declines. Then the caller clears its fields and calls Save. Post it, so that the app
  // is up.
  bool Ask(int titleToken, int textToken);
  // From Begin to RestoreDone, or a No, Save writes nothing: a second cut finds the same state.
  void RestoreDone();
  bool IsRestoring() const;
  bool Save();  // the whole record
  bool End();   // marks it closed

 private:
  bool Write();
  unsigned m_key, m_version;
  WriteFn m_write;
  ReadFn m_read;
  bool m_open = false, m_restoring = false;
};
}
