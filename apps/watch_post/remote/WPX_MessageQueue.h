#pragma once
#include "WPX_SessionGuard.h"
#include "remote/WPX_Message.h"

namespace WPX {
// What the peer has not acknowledged yet, oldest first. A log holds the same, so that it is still known after a cut.
class MessageQueue {
 public:
  explicit MessageQueue(SessionGuard& session) : m_session(session) {}

  // The results that the log of the last session still has.
  void Restore();
  // For the messages of a run. What is still open goes on in its own log.
  void Open(const StringC& setName);
  bool Add(const Message&);  // false: too many wait already
  void RemoveFirst();
  void Clear();

  bool IsEmpty() const { return m_waiting.empty(); }
  size_t GetCount() const { return m_waiting.size(); }
  const Message& GetFirst() const { return m_waiting.front().message; }

 private:
  struct EntryS {
    Message message;
    int64_t position;  // in the log
  };
  void DeleteLog();
  void CutLog() const;
  void Remember(const StringC& path, int64_t position);

  SessionGuard& m_session;
  StringC m_path;
  int64_t m_end = 0;
  std::deque<EntryS> m_waiting;
};
}
