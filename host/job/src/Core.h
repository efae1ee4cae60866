#pragma once
#include "Columns.h"
#include "job/Transaction.h"

namespace ODM {
struct SlotS : std::enable_shared_from_this<SlotS> {  // the place of one record; references share it
  enum StateT { Fresh /* the object holds what is stored */, Stale /* to be read again */, Gone, Reserved };
  ~SlotS();
  std::shared_ptr<CoreC> core;
  uint32_t id = 0;
  int kind = 0;
  StateT state = Stale;
  bool isNew = false, isChanged = false;
  std::shared_ptr<DbObjectC> object;
};
using SlotPtr = std::shared_ptr<SlotS>;

struct RecordTypeS {  // how a record class is stored
  int kind;
  const char* table;
  const char* name;  // what sort key 1 orders by
  bool byTime;       // otherwise by id
  std::shared_ptr<DbObjectC> (*make)();
  std::shared_ptr<DbObjectC> (*copy)(const DbObjectC&);
  const char* indexes;  // statements
};
std::span<const RecordTypeS> GetRecordTypes();
const RecordTypeS& GetRecordType(int kind);

// An open job: the file, the live records and the open transactions. Stays as an empty shell while references to it
// exist.
class CoreC : public std::enable_shared_from_this<CoreC> {
 public:
  static constexpr int APPLICATION_ID = 0x56696a62, SCHEMA = 2;
  CoreC(std::filesystem::path file, AccessT);  // an empty path: in memory
  ~CoreC();
  void Open(const DbDatabaseInfoC* fresh = nullptr);  // fresh: makes the file
  static CoreC* FindOpen(const std::filesystem::path& file);
  bool FollowFile();  // reads it anew when another one has taken its place; false: it is the same
  static const std::shared_ptr<CoreC>& Of(DbDatabaseC& job) { return job.m_core; }
  void Widen(AccessT);  // of an open job: from reading to writing
  void Close();
  bool IsOpen() const { return m_sqlite != nullptr; }
  SqliteC& Sql();  // throws EC_Closed

  SlotPtr FindSlot(uint32_t id, int kind);  // null when there is no such record
  SlotPtr GetSlot(uint32_t id, int kind);   // without a look whether the record exists
  SlotPtr Add(int kind, std::shared_ptr<DbObjectC>, uint32_t reserved = 0);
  SlotPtr Reserve(int kind);
  DbObjectC& Load(SlotS&);
  bool Exists(SlotS&) noexcept;
  void Touch(SlotS&);
  void Delete(const SlotPtr&);
  DbGenericResultC* FindNamed(uint32_t owner, int place, const char* typeName, bool create);
  void Flush();       // changed records into the file
  void BeginWrite();  // joins the guards; throws when there is none for writing
  uint32_t FindId(const std::string& sql, std::initializer_list<FilterBaseC::ValueT> values);  // 0: nothing

  std::vector<uint32_t> Select(const ExtentBaseC&, const FilterListBaseC*, const SortBaseC*, DbAbortTesterI*);
  std::vector<uint32_t> SelectFrom(const ExtentBaseC&, int sortKey, const DbVariantC& from);
  unsigned Count(const ExtentBaseC&, const FilterListBaseC*, bool any);

  uint32_t GetNewestId() const { return m_nextId - 1; }
  void Save(DbTransactionC&);
  void Commit(DbTransactionC&);
  void Abort(DbTransactionC&) noexcept;
  void SendNotices();
  void HoldNotices(bool);
  void Sweep();            // forgets live records that nobody holds
  static void SweepAll();  // in all open jobs

  DbDatabaseC* database = nullptr;
  bool isLowSecurity = false;
  const std::filesystem::path file;
  SlotPtr job;  // the job's own record

 private:
  struct LevelS {  // a guard that has written here
    DbTransactionC* guard;
    enum { Idle, Transaction, Savepoint } state = Idle;
    size_t notices = 0;  // before it
  };
  void Connect(const DbDatabaseInfoC*fresh = nullptr), CheckVersion(SqliteC&),
      BuildTables(SqliteC&, const DbDatabaseInfoC*fresh), AddIndexes(SqliteC&);
  void Read(SlotS&), Store(SlotS&), StoreFields(SlotS&);
  void OpenLevel(size_t);
  size_t FindLevel(const DbTransactionC&) const;
  void CheckAlive(), CommitFile(LevelS&);
  std::string Condition(const ExtentBaseC&, const FilterListBaseC*, std::vector<FilterBaseC::ValueT>&) const;
  static void OnUpdate(void* self, int operation, const char* base, const char* table, long long id);

  using StampT = std::array<int64_t, 4>;
  StampT ReadStamp() const;
  bool IsOwnWrite(const StampT&) const;
  AccessT m_access;
  StampT m_stamp{};  // of the file as it was opened
  // Since then. Looking at the file after each write would cost as much as the write when many follow each other.
  using TimeT = std::chrono::system_clock::time_point;
  std::pair<TimeT, TimeT> m_lastWrite;
  int m_changes = 0;
  std::unique_ptr<SqliteC> m_sqlite;
  std::unordered_map<uint32_t, SlotPtr> m_slots;
  static constexpr size_t FEWEST_TO_SWEEP = 10000;
  size_t m_sweepAt = FEWEST_TO_SWEEP;  // twice what the last sweep left, so that many held records cost little
  bool m_checksLate = false;  // the tables say themselves that references hold only at the end of a transaction
  std::vector<SlotPtr> m_changed;
  uint32_t m_nextId = 1, m_lastStored = 0;  // the latter: highest id in the file
  bool m_idsLeftOut = false;                // ids were given out that no record shows
  std::vector<LevelS> m_levels;
  bool m_hasSaved = false;  // low security: the open transaction holds saved work
  std::vector<std::pair<int, uint32_t>> m_notices;
  int m_noticesHeld = 0;
  bool m_onlyAdds = true;  // since the last notice: what was there is as it was, and there is no new line
};

// Says what hangs on the application: DbApplicationC::StatusT.
void Mark(const DbApplicationRefC&, unsigned bit);
std::unordered_set<uint32_t> GetFirstPositions(DbDatabaseC&);  // of each name the one that the lists show
}
