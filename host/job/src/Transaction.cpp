#include "job/Transaction.h"

#include <sqlite3.h>

#include "Core.h"
#include "base/Log.h"

namespace ODM {
namespace {
thread_local DbTransactionC* t_innermost = nullptr;

void Run(SqliteC& sqlite, const char* command, size_t level) {
  StatementC(sqlite, command + std::to_string(level)).Run();
}
}

// ---------------------------------------------------------------- the guard

DbTransactionC* DbTransactionC::Current() { return t_innermost; }

DbTransactionC::DbTransactionC(DbDatabaseC* database) : m_core(database ? database->m_core : nullptr) {}

DbTransactionC::~DbTransactionC() { Abort(); }

void DbTransactionC::Begin(bool write) {
  if (!QTN_ASSERT(!m_active)) return;
  m_outer = std::exchange(t_innermost, this);
  m_active = true;
  m_write = write;
}

void DbTransactionC::Leave() {
  DbTransactionC** place = &t_innermost;
  while (*place && *place != this) place = &(*place)->m_outer;
  if (*place) *place = m_outer;
  m_outer = nullptr;
  m_active = false;
  m_joined.clear();
  if (!t_innermost) CoreC::SweepAll();
}

void DbTransactionC::Save() {
  if (!QTN_ASSERT(m_active)) return;
  const auto joined = m_joined;
  for (const auto& core : joined) core->Save(*this);
  for (const auto& core : joined) core->SendNotices();
}

void DbTransactionC::Commit() {
  if (!QTN_ASSERT(m_active)) return;
  const auto joined = m_joined;
  try {
    for (const auto& core : joined) core->Commit(*this);
  } catch (...) {
    Abort();
    throw;
  }
  Leave();
  for (const auto& core : joined) core->SendNotices();
}

void DbTransactionC::Abort() {
  if (!m_active) return;
  const auto joined = m_joined;
  for (const auto& core : joined) core->Abort(*this);
  Leave();
  for (const auto& core : joined) core->SendNotices();  // of what was saved before
}

void DbTransactionC::End() { Abort(); }

void DbTransactionC::HandleError(const DbErrorC& error) {
  Abort();
  LOG::ChannelC::Get("job").Write(LOG::Error, "error %d: %s (%s)", error.GetErrorCode(), error.what(),
                                  error.GetPlace());
}

DbAbortTesterI::~DbAbortTesterI() = default;

DbAccessBracketC::DbAccessBracketC(DbDatabaseC& database) : m_core(database.m_core) { m_core->HoldNotices(true); }
DbAccessBracketC::~DbAccessBracketC() { m_core->HoldNotices(false); }

// ---------------------------------------------------------------- what it does in one job

size_t CoreC::FindLevel(const DbTransactionC& guard) const {
  return size_t(std::find_if(m_levels.begin(), m_levels.end(), [&](const LevelS& l) { return l.guard == &guard; }) -
                m_levels.begin());
}

void CoreC::CheckAlive() {  // a full device can end the whole transaction under our hands
  const bool open =
      std::any_of(m_levels.begin(), m_levels.end(), [](const LevelS& l) { return l.state != LevelS::Idle; });
  if (open && !Sql().IsInTransaction())
    throw DbErrorC(DbErrorC::EC_Aborted, "The transaction was undone after an error");
}

void CoreC::BeginWrite() {
  Sql();
  const auto concerns = [this](const DbTransactionC* guard) { return !guard->m_core || guard->m_core.get() == this; };
  DbTransactionC* inner = t_innermost;
  while (inner && !concerns(inner)) inner = inner->m_outer;
  if (!inner) throw DbErrorC(DbErrorC::EC_NoTransaction, "A job is only written inside a transaction");
  if (!inner->m_write || m_access == AS_Read_Only)
    throw DbErrorC(DbErrorC::EC_ReadOnly, "The job is open for reading only");
  CheckAlive();
  if (!m_levels.empty() && m_levels.back().guard == inner && m_levels.back().state != LevelS::Idle) return;

  std::vector<DbTransactionC*> guards;  // the innermost first; one for reading takes no part
  for (DbTransactionC* guard = inner; guard; guard = guard->m_outer)
    if (concerns(guard) && guard->m_write) guards.push_back(guard);
  for (size_t i = 0; i < guards.size(); ++i) {
    DbTransactionC* guard = guards[guards.size() - 1 - i];
    if (i == m_levels.size()) {
      m_levels.push_back({guard});
      if (std::find(guard->m_joined.begin(), guard->m_joined.end(), shared_from_this()) == guard->m_joined.end())
        guard->m_joined.push_back(shared_from_this());
    }
    OpenLevel(i);
  }
}

void CoreC::OpenLevel(size_t i) {
  LevelS& level = m_levels[i];
  if (level.state != LevelS::Idle) return;
  if (!m_sqlite->IsInTransaction()) {
    StatementC(*m_sqlite, "BEGIN IMMEDIATE").Run();
    // Older jobs need to be told each time, and SQLite then compiles all statements anew.
    if (!m_checksLate) StatementC(*m_sqlite, "PRAGMA defer_foreign_keys=ON").Run();
    level.state = LevelS::Transaction;
  } else {
    Flush();  // belongs to the guard around this one
    Run(*m_sqlite, "SAVEPOINT s", i);
    level.state = LevelS::Savepoint;
  }
  level.notices = m_notices.size();
}

void CoreC::CommitFile(LevelS& level) {
  if (m_idsLeftOut) {
    StatementC(Sql(), "INSERT OR REPLACE INTO property(name, value) VALUES('NextId', ?)")
        .With(StringC(std::to_string(m_nextId)))
        .Run();
    m_idsLeftOut = false;
  }
  const int changes = sqlite3_total_changes(Sql().GetHandle());
  const TimeT begin = TimeT::clock::now();
  StatementC(Sql(), "COMMIT").Run();
  if (std::exchange(m_changes, changes) != changes) m_lastWrite = {begin, TimeT::clock::now()};
  m_notices.emplace_back(1, 0);
  m_hasSaved = false;
  level.state = LevelS::Idle;
}

void CoreC::Save(DbTransactionC& guard) {
  const size_t i = FindLevel(guard);
  Sql();
  if (i == m_levels.size()) return;
  CheckAlive();
  Flush();
  LevelS& level = m_levels[i];
  if (level.state == LevelS::Savepoint) Run(*m_sqlite, "RELEASE s", i);
  if (i == 0 && !isLowSecurity && m_sqlite->IsInTransaction()) return CommitFile(level);
  if (i == 0 && level.state != LevelS::Idle) m_hasSaved = true;
  level.state = LevelS::Idle;
}

void CoreC::Commit(DbTransactionC& guard) {
  const size_t i = FindLevel(guard);
  Sql();
  if (i == m_levels.size()) return;
  QTN_ASSERT(i + 1 == m_levels.size());
  CheckAlive();
  Flush();
  LevelS& level = m_levels[i];
  if (i > 0) {
    if (level.state == LevelS::Savepoint) Run(*m_sqlite, "RELEASE s", i);
  } else if (m_sqlite->IsInTransaction()) {
    CommitFile(level);
  }
  m_levels.resize(i);
}

void CoreC::Abort(DbTransactionC& guard) noexcept {
  const size_t i = FindLevel(guard);
  if (i == m_levels.size() || !IsOpen()) return;
  const LevelS level = m_levels[i];
  m_levels.resize(i);
  const bool wasWritten = level.state != LevelS::Idle;
  if (wasWritten) {
    for (const SlotPtr& slot : m_changed) slot->isChanged = slot->isNew = false;
    m_changed.clear();
    for (auto& [id, slot] : m_slots)
      if (slot->state != SlotS::Reserved) slot->state = SlotS::Stale;
    m_idsLeftOut = true;
  }
  try {
    if (level.state == LevelS::Transaction && m_sqlite->IsInTransaction()) StatementC(*m_sqlite, "ROLLBACK").Run();
    if (level.state == LevelS::Savepoint && m_sqlite->IsInTransaction()) {
      Run(*m_sqlite, "ROLLBACK TO s", i);
      Run(*m_sqlite, "RELEASE s", i);
    }
    if (wasWritten) m_notices.resize(level.notices);
    if (i == 0 && m_hasSaved && m_sqlite->IsInTransaction()) {
      LevelS saved{nullptr};
      CommitFile(saved);
    }
  } catch (const DbErrorC& error) {
    LOG::ChannelC::Get("job").Write(LOG::Error, "undoing failed: %s (%s)", error.what(), error.GetPlace());
    m_sqlite->Drop();
  }
  if (i == 0) m_hasSaved = false;
  if (!wasWritten) return;
  std::vector<SlotPtr> held;  // whoever holds a record sees its old values again
  for (const auto& [id, slot] : m_slots)
    if (slot.use_count() > 1) held.push_back(slot);
  for (const SlotPtr& slot : held) Exists(*slot);
}

void CoreC::HoldNotices(bool hold) {
  m_noticesHeld += hold ? 1 : -1;
  SendNotices();
}

void CoreC::SendNotices() {
  if (m_noticesHeld > 0 || m_notices.empty() || !database || !IsOpen() || m_sqlite->IsInTransaction()) return;
  const auto notices = std::exchange(m_notices, {});
  std::set<uint32_t> added, removed, changed;
  for (const auto& [event, id] : notices) (event == 2 ? added : event == 3 ? removed : changed).insert(id);
  const Ptr<DbDatabaseC> keep(database);
  try {
    for (const auto& [event, id] : notices)
      if (event == 2 ? !removed.count(id) : event == 3 ? !added.count(id) : event > 3 && changed.erase(id) > 0)
        keep->GetSubject().Notify(event, int(id));
    keep->GetSubject().Notify(1, std::exchange(m_onlyAdds, true));
  } catch (const std::exception& error) {  // the job is written: whoever listens cannot undo that
    QTN_REPORT(error.what());
  }
}
}
