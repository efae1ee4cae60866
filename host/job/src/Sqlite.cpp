#include "Sqlite.h"

#include <sqlite3.h>

#include <fstream>

#include "base/TestHost.h"

namespace ODM {
struct PreparedS {
  ~PreparedS() { sqlite3_finalize(statement); }
  sqlite3_stmt* statement = nullptr;
  bool inUse = false;
};

namespace {
struct {
  int code = 0, writes = 0;
} g_failure;  // asked for by a test
const bool g_reset = (BSS::TestHostC::AtReset([] { g_failure = {}; }), true);

struct MeaningS {
  int result, code;
  const char* text;
};
constexpr MeaningS MEANINGS[] = {
    {SQLITE_FULL, DbErrorC::EC_DiskFull, "The memory device is full: %s"},
    {SQLITE_NOMEM, DbErrorC::EC_OutOfMemory, "Not enough memory for the job %s"},
    {SQLITE_CORRUPT, DbErrorC::EC_Corrupt, "The job is damaged: %s"},
    {SQLITE_NOTADB, DbErrorC::EC_Corrupt, "The file is no job: %s"},
    {SQLITE_BUSY, DbErrorC::EC_Locked, "The job is in use: %s"},
    {SQLITE_LOCKED, DbErrorC::EC_Locked, "The job is in use: %s"},
    {SQLITE_READONLY, DbErrorC::EC_ReadOnly, "The job can only be read: %s"},
    {SQLITE_CONSTRAINT, DbErrorC::EC_Constraint, "The record contradicts others in %s"},
    {SQLITE_CANTOPEN, DbErrorC::EC_NotFound, "The job cannot be opened: %s"},
    {SQLITE_TOOBIG, DbErrorC::EC_Constraint, "A value is too large for the job %s"},
};

constexpr int LARGEST_VALUE = 256 << 20;  // bytes; terrain models of some millions of points stay below

// A journal is played back as soon as its job is opened, and then deleted. One that names a further journal has that
// file deleted too, and one that is a link has another file written. Ours do neither.
bool ReachesOtherFiles(const std::filesystem::path& job) {
  std::error_code error;
  const std::string file = std::filesystem::weakly_canonical(job, error).string();
  for (const char* companion : {"-journal", "-wal", "-shm"}) {
    const auto status = std::filesystem::symlink_status(file + companion, error);
    if (std::filesystem::exists(status) && !std::filesystem::is_regular_file(status)) return true;
  }
  std::array<char, 8> end{};  // of a journal that ends with the name of a further one
  constexpr std::array<char, 8> NAMES_ANOTHER = {'\xd9', '\xd5', '\x05', '\xf9', '\x20', '\xa1', '\x63', '\xd7'};
  std::ifstream journal(file + "-journal", std::ios::binary);
  return journal.seekg(-8, std::ios::end) && journal.read(end.data(), end.size()) && end == NAMES_ANOTHER;
}
}

SqliteC::SqliteC(const std::filesystem::path& path, int flags)
    : m_name(path.empty() ? "a job in memory" : path.filename().string()) {
  if (!path.empty() && ReachesOtherFiles(path))
    throw DbErrorC(DbErrorC::EC_Corrupt, ("The job is damaged: " + m_name).c_str(), "its journal names another file");
  // One thread alone uses a job, so nothing is locked for others; nor is the memory counted, which locks each time.
  [[maybe_unused]] static const int isCounted = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
  const int rc = sqlite3_open_v2(path.empty() ? ":memory:" : path.c_str(), &m_handle,
                                 flags | SQLITE_OPEN_EXRESCODE | SQLITE_OPEN_NOMUTEX, nullptr);
  if (rc == SQLITE_OK) {
    sqlite3_db_config(m_handle, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);  // a table may turn out to be an endless one
    sqlite3_db_config(m_handle, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    sqlite3_limit(m_handle, SQLITE_LIMIT_LENGTH, LARGEST_VALUE);
    return;
  }
  try {
    Fail(rc);
  } catch (...) {
    sqlite3_close(m_handle);
    throw;
  }
}

SqliteC::~SqliteC() {
  m_prepared.clear();
  sqlite3_close(m_handle);
}

void SqliteC::Fail(int rc) const {
  const auto* meaning = std::find_if(std::begin(MEANINGS), std::end(MEANINGS),
                                     [&](const MeaningS& m) { return m.result == (rc & 0xff); });
  const bool known = meaning != std::end(MEANINGS);
  const std::string text = StrFormatA(known ? meaning->text : "The job cannot be read or written: %s", m_name);
  throw DbErrorC(known ? meaning->code : int(DbErrorC::EC_Io), text.c_str(),
                 m_handle ? sqlite3_errmsg(m_handle) : sqlite3_errstr(rc));
}

void SqliteC::Execute(const std::string& sql) {
  if (const int rc = sqlite3_exec(m_handle, sql.c_str(), nullptr, nullptr, nullptr); rc != SQLITE_OK) Fail(rc);
}

int64_t SqliteC::Number(const std::string& sql) {
  StatementC query(*this, sql);
  return query.Step() ? query.Int(0) : 0;
}

bool SqliteC::IsInTransaction() const { return !sqlite3_get_autocommit(m_handle); }
void SqliteC::Drop() noexcept {
  if (IsInTransaction()) sqlite3_exec(m_handle, "ROLLBACK", nullptr, nullptr, nullptr);
}

bool SqliteC::CopyTo(SqliteC& target, const std::function<bool(uint64_t)>& onCopied) {
  constexpr int pages = 256;
  const uint64_t pageSize = uint64_t(Number("PRAGMA page_size"));
  sqlite3_backup* copy = sqlite3_backup_init(target.m_handle, "main", m_handle, "main");
  if (!copy) target.Fail(sqlite3_errcode(target.m_handle));
  int rc = SQLITE_OK, copied = 0;
  bool goesOn = true;
  while (rc == SQLITE_OK && goesOn) {
    rc = sqlite3_backup_step(copy, onCopied ? pages : -1);
    const int before = std::exchange(copied, sqlite3_backup_pagecount(copy) - sqlite3_backup_remaining(copy));
    goesOn = !onCopied || onCopied(uint64_t(copied - before) * pageSize);
  }
  sqlite3_backup_finish(copy);
  if (goesOn && rc != SQLITE_DONE) Fail(rc);
  return goesOn;
}

void SqliteC::FailNext(int errorCode, int afterWrites) { g_failure = {errorCode, afterWrites}; }

StatementC::StatementC(SqliteC& sqlite, const std::string& sql) : m_sqlite(sqlite) {
  auto& known = sqlite.m_prepared[sql];
  if (!known) known = std::make_unique<PreparedS>();
  m_prepared = known->inUse ? new PreparedS : known.get();  // the same query runs further out: this one gets its own
  if (!m_prepared->statement) {
    const int rc = sqlite3_prepare_v3(sqlite.m_handle, sql.c_str(), int(sql.size()) + 1, SQLITE_PREPARE_PERSISTENT,
                                      &m_prepared->statement, nullptr);
    if (rc != SQLITE_OK) {
      if (m_prepared != known.get()) delete m_prepared;
      sqlite.Fail(rc);
    }
  }
  m_statement = m_prepared->statement;
  if (m_prepared == known.get()) m_prepared->inUse = true;
}

StatementC::~StatementC() {
  sqlite3_reset(m_statement);
  sqlite3_clear_bindings(m_statement);
  if (m_prepared->inUse)
    m_prepared->inUse = false;
  else
    delete m_prepared;
}

void StatementC::Check(int rc) {
  if (rc != SQLITE_OK) m_sqlite.Fail(rc);
}
void StatementC::Bind(int i, int64_t v) { Check(sqlite3_bind_int64(m_statement, i, v)); }
void StatementC::Bind(int i, double v) { Check(sqlite3_bind_double(m_statement, i, v)); }
void StatementC::Bind(int i, std::string_view v) {
  Check(sqlite3_bind_text(m_statement, i, v.data() ? v.data() : "", int(v.size()), SQLITE_TRANSIENT));
}
void StatementC::Bind(int i, const StringC& v) { Bind(i, std::string_view(v.ToUtf8())); }
void StatementC::Bind(int i, std::span<const std::byte> v) {
  Check(sqlite3_bind_blob(m_statement, i, v.empty() ? static_cast<const void*>("") : v.data(), int(v.size()),
                          SQLITE_TRANSIENT));
}
void StatementC::Bind(int i, const FilterBaseC::ValueT& v) {
  if (const auto* text = std::get_if<std::string>(&v)) return Bind(i, std::string_view(*text));
  if (const auto* real = std::get_if<double>(&v)) return Bind(i, *real);
  Bind(i, std::get<int64_t>(v));
}
void StatementC::BindNull(int i) { Check(sqlite3_bind_null(m_statement, i)); }

bool StatementC::Step() {
  if (g_failure.code && !sqlite3_stmt_readonly(m_statement) && --g_failure.writes < 0)
    throw DbErrorC(std::exchange(g_failure.code, 0), "The write failed as a test asked for it");
  const int rc = sqlite3_step(m_statement);
  if (rc != SQLITE_ROW && rc != SQLITE_DONE) m_sqlite.Fail(rc);
  return rc == SQLITE_ROW;
}

bool StatementC::IsNull(int column) const { return sqlite3_column_type(m_statement, column) == SQLITE_NULL; }
int64_t StatementC::Int(int column) const { return sqlite3_column_int64(m_statement, column); }
double StatementC::Real(int column) const {
  return IsNull(column) ? std::numeric_limits<double>::quiet_NaN() : sqlite3_column_double(m_statement, column);
}
std::string_view StatementC::Text(int column) const {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
  return text ? std::string_view(text, size_t(sqlite3_column_bytes(m_statement, column))) : std::string_view();
}
std::span<const std::byte> StatementC::Blob(int column) const {
  const auto* data = static_cast<const std::byte*>(sqlite3_column_blob(m_statement, column));
  return {data, data ? size_t(sqlite3_column_bytes(m_statement, column)) : 0};
}
}
