#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
class DbTransactionC {                         // a guard on the stack
 public:
  static DbTransactionC* Current();            // the innermost active one; null outside. Apps assert it both ways
  explicit DbTransactionC(DbDatabaseC* = nullptr);                // null: joins whatever database is used first
  ~DbTransactionC();                           // still active: rolls back what was not saved
  DbTransactionC(const DbTransactionC&) = delete;  DbTransactionC& operator=(const DbTransactionC&) = delete;
  void Begin(bool write=true);
  void Save();                                 // checkpoint: what was done so far stays; the transaction goes on
  void Commit();  void Abort();  void End();   // End: finish a read, drop unsaved writes
  bool Is_active() const { return m_active; }  bool IsReadOnly() const { return !m_write; }
  void HandleError(const DbErrorC&);           // Abort, log; `ABL::TransactionManagerC` derives from this class and adds the message box

 private:
  friend class CoreC;
  void Leave();
  std::shared_ptr<CoreC> m_core;               // null: any job
  std::vector<std::shared_ptr<CoreC>> m_joined;// the jobs written under it, in the order of their first change
  DbTransactionC* m_outer = nullptr;           // the active guard around it
  bool m_active = false, m_write = true;
};
class DbAbortTesterI { public: virtual ~DbAbortTesterI(); virtual bool TestAbort() = 0; };  // asked every 50 rows of a query
class DbAccessBracketC {                       // "bulk change" bracket: holds back change notices until it closes
 public:
  explicit DbAccessBracketC(DbDatabaseC&);  ~DbAccessBracketC();
  DbAccessBracketC(const DbAccessBracketC&) = delete;  DbAccessBracketC& operator=(const DbAccessBracketC&) = delete;

 private:
  std::shared_ptr<CoreC> m_core;
};
}
