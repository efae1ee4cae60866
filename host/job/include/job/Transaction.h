#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
// Holds together what is written to a job: all of it arrives, or nothing. A guard on the stack.
//
// Guards nest. What an inner one commits goes to the one around it, and is undone with that. So a step with a guard of
// its own can be part of a greater one. Questions to the user come before Begin: nothing else can write meanwhile.
//
// Without a guard a job can be read; writing throws EC_NoTransaction, and under a guard for reading EC_ReadOnly.
class DbTransactionC {
 public:
  // the innermost active one; null outside
  static DbTransactionC* Current();

  // Null: every job that is written under it, each committed by itself
  explicit DbTransactionC(DbDatabaseC* = nullptr);
  // still active: what was not saved is undone
  ~DbTransactionC();
  DbTransactionC(const DbTransactionC&) = delete;
  DbTransactionC& operator=(const DbTransactionC&) = delete;
  void Begin(bool write = true);
  // What was done so far stays, whatever comes; the transaction goes on. References, records and iterators survive it
  void Save();
  void Commit();
  void Abort();
  void End();  // of a guard for reading. Of one for writing: as Abort

  bool Is_active() const { return m_active; }

  bool IsReadOnly() const { return !m_write; }

  // Aborts and logs; ABL::TransactionManagerC tells the user too
  void HandleError(const DbErrorC&);

 private:
  friend class CoreC;
  void Leave();
  std::shared_ptr<CoreC> m_core;  // null: any job
  // the jobs written under it, in the order of their first change
  std::vector<std::shared_ptr<CoreC>> m_joined;
  DbTransactionC* m_outer = nullptr;  // the active guard around it
  bool m_active = false, m_write = true;
};

// Lets the user stop a long query: asked every 50 rows.
class DbAbortTesterI {
 public:
  virtual ~DbAbortTesterI();
  virtual bool TestAbort() = 0;
};

// Holds back the notices of a job while many of its records change. They come when it goes.
class DbAccessBracketC {
 public:
  explicit DbAccessBracketC(DbDatabaseC&);
  ~DbAccessBracketC();
  DbAccessBracketC(const DbAccessBracketC&) = delete;
  DbAccessBracketC& operator=(const DbAccessBracketC&) = delete;

 private:
  std::shared_ptr<CoreC> m_core;
};
}
