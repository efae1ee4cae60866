#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
// a guard on the stack
class DbTransactionC {
 public:
  static DbTransactionC* Current();                 // the innermost active one; null outside. Apps assert it both ways
  explicit DbTransactionC(DbDatabaseC* = nullptr);  // null: joins whatever database is used first
  ~DbTransactionC();                                // still active: rolls back what was not saved
  DbTransactionC(const DbTransactionC&) = delete;
  DbTransactionC& operator=(const DbTransactionC&) = delete;
  void Begin(bool write = true);
  void Save();  // checkpoint: what was done so far stays; the transaction goes on
  // End: finish a read, drop unsaved writes
  void Commit();
  void Abort();
  void End();

  bool Is_active() const { return m_active; }

  bool IsReadOnly() const { return !m_write; }

  // Abort, log; `ABL::TransactionManagerC` derives from this class and adds the message box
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

// asked every 50 rows of a query
class DbAbortTesterI {
 public:
  virtual ~DbAbortTesterI();
  virtual bool TestAbort() = 0;
};

// "bulk change" bracket: holds back change notices until it closes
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
