#pragma once
#include "job/Database.h"

struct sqlite3;
struct sqlite3_stmt;

namespace ODM {
class SqliteC;

class StatementC {  // one use of a prepared statement; ends it when it goes
 public:
  StatementC(SqliteC&, const std::string& sql);
  ~StatementC();
  StatementC(const StatementC&) = delete;
  StatementC& operator=(const StatementC&) = delete;

  template <class... V>
  StatementC& With(const V&... values) {  // for the parameters 1, 2 ...
    int i = 0;
    (Bind(++i, values), ...);
    return *this;
  }
  void Bind(int i, int64_t);
  void Bind(int i, std::integral auto v) { Bind(i, int64_t(v)); }
  void Bind(int i, double);  // not a number: NULL
  void Bind(int i, std::string_view);
  void Bind(int i, const StringC&);
  void Bind(int i, std::span<const std::byte>);
  void Bind(int i, const FilterBaseC::ValueT&);
  void BindNull(int i);

  bool Step();  // false: no further row
  void Run() {
    while (Step()) {
    }
  }
  bool IsNull(int column) const;
  int64_t Int(int column) const;
  double Real(int column) const;  // NULL: not a number
  std::string_view Text(int column) const;
  std::span<const std::byte> Blob(int column) const;

 private:
  void Check(int rc);
  SqliteC& m_sqlite;
  struct PreparedS* m_prepared;
  sqlite3_stmt* m_statement;
};

class SqliteC {  // one connection
 public:
  SqliteC(const std::filesystem::path&, int flags);  // an empty path: in memory
  ~SqliteC();
  SqliteC(const SqliteC&) = delete;
  SqliteC& operator=(const SqliteC&) = delete;

  void Execute(const std::string& sql);  // statements without parameters
  int64_t Number(const std::string& sql);
  bool IsInTransaction() const;
  void Drop() noexcept;  // the open transaction, as far as there is one
  // onCopied: the bytes of each step. False from it ends the copy.
  bool CopyTo(SqliteC& target, const std::function<bool(uint64_t)>& onCopied = {});
  [[noreturn]] void Fail(int rc) const;  // throws what the result code means; the text names the file
  sqlite3* GetHandle() const { return m_handle; }

  static void FailNext(int errorCode, int afterWrites);

 private:
  friend class StatementC;
  std::string m_name;
  sqlite3* m_handle = nullptr;
  std::unordered_map<std::string, std::unique_ptr<PreparedS>> m_prepared;
};
}
