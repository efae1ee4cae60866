#include "Core.h"

#include <sqlite3.h>
#include <sys/stat.h>

#include "base/Clock.h"
#include "base/Log.h"
#include "geometry/Cvt.h"
#include "job/Application.h"
#include "job/JobFile.h"

namespace ODM {
namespace {
std::set<CoreC*>& OpenCores() {
  static auto& cores = *new std::set<CoreC*>;  // jobs may close after the statics are gone
  return cores;
}

class BinderC : public ColumnsC {  // fields into the parameters of a statement
 public:
  BinderC(StatementC& to, int first) : m_to(to), m_at(first) {}
  int GetNext() const { return m_at; }

 private:
  void Integer(const char*, int64_t& v) override { m_to.Bind(m_at++, v); }
  void Real(const char*, double& v) override { m_to.Bind(m_at++, v); }
  void Text(const char*, StringC& v) override {  // empty: NULL, so that records without a name yet never collide
    v.IsEmpty() ? m_to.BindNull(m_at++) : m_to.Bind(m_at++, v);
  }
  void Narrow(const char*, std::string& v) override { m_to.Bind(m_at++, std::string_view(v)); }
  void Bytes(const char*, std::vector<std::byte>& v) override { m_to.Bind(m_at++, std::span<const std::byte>(v)); }
  void Owner(const char*, uint32_t& id) override { id ? m_to.Bind(m_at++, id) : m_to.BindNull(m_at++); }
  StatementC& m_to;
  int m_at;
};

class FetcherC : public ColumnsC {  // the columns of a row into fields
 public:
  FetcherC(StatementC& from, int first) : m_from(from), m_at(first) {}

 private:
  void Integer(const char*, int64_t& v) override { v = m_from.Int(m_at++); }
  void Real(const char*, double& v) override { v = m_from.Real(m_at++); }
  void Text(const char*, StringC& v) override { v = StringC::FromUtf8(m_from.Text(m_at++)); }
  void Narrow(const char*, std::string& v) override { v = m_from.Text(m_at++); }
  void Bytes(const char*, std::vector<std::byte>& v) override {
    const auto bytes = m_from.Blob(m_at++);
    v.assign(bytes.begin(), bytes.end());
  }
  StatementC& m_from;
  int m_at;
};

// Records may name one another, whichever was made first: checked when the transaction ends.
constexpr const char* OWNER = " REFERENCES object(id) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED";

class DeclarerC : public ColumnsC {  // names and types of the columns
 public:
  struct ColumnS {
    std::string name, type;
    bool isOwner = false;
  };
  std::vector<ColumnS> columns;

 private:
  void Integer(const char* name, int64_t&) override { columns.push_back({name, "INTEGER"}); }
  void Real(const char* name, double&) override { columns.push_back({name, "REAL"}); }
  void Text(const char* name, StringC&) override { columns.push_back({name, "TEXT"}); }
  void Narrow(const char* name, std::string&) override { columns.push_back({name, "TEXT"}); }
  void Bytes(const char* name, std::vector<std::byte>&) override { columns.push_back({name, "BLOB"}); }
  void Owner(const char* name, uint32_t&) override { columns.push_back({name, std::string("INTEGER") + OWNER, true}); }
};

class UnlinkerC : public ColumnsC {  // a record from another job points to nothing here
  void Integer(const char*, int64_t&) override {}
  void Real(const char*, double&) override {}
  void Text(const char*, StringC&) override {}
  void Narrow(const char*, std::string&) override {}
  void Bytes(const char*, std::vector<std::byte>&) override {}
  void Link(const char*, uint32_t& id) override { id = 0; }
};

struct SqlS {  // the statements of a record class
  std::string read, insert, update;
};
}

SlotS::~SlotS() {
  if (!object) return;
  object->m_slot = nullptr;  // whoever shares the object keeps a free-standing one
  object->m_core = core;
}

CoreC::CoreC(std::filesystem::path path, AccessT access) : file(std::move(path)), m_access(access) {}
CoreC::~CoreC() { OpenCores().erase(this); }

SqliteC& CoreC::Sql() {
  if (!m_sqlite) throw DbErrorC(DbErrorC::EC_Closed, "The job is closed");
  return *m_sqlite;
}

// ---------------------------------------------------------------- opening

namespace {
void SameName(sqlite3_context* context, int, sqlite3_value** values) {  // texts equal, whatever their case
  const auto text = [](sqlite3_value* v) {
    const auto* s = reinterpret_cast<const char*>(sqlite3_value_text(v));
    return StringC::FromUtf8(s ? std::string_view(s, size_t(sqlite3_value_bytes(v))) : std::string_view());
  };
  sqlite3_result_int(context, text(values[0]).Compare(text(values[1]), false) == 0);
}

// (north, east, ord1, ord2, ord3, system, datum, height kind): in plan, in the local grid; NULL when the position is
// not to be had there
void PlanDistance(sqlite3_context* context, int, sqlite3_value** v) {
  const auto real = [&](int i) {
    return sqlite3_value_type(v[i]) == SQLITE_NULL ? std::numeric_limits<double>::quiet_NaN()
                                                   : sqlite3_value_double(v[i]);
  };
  SDI::PositionC position;
  position.SetCoordinates({real(2), real(3), real(4)});
  position.GetCRS() = SDI::CrsC(sqlite3_value_int(v[5]), sqlite3_value_int(v[6]), sqlite3_value_int(v[7]));
  if (position.GetCRS().GetSystemKind() != SDI::CrsC::CS_Grid && !CVT::TryToLocalGrid(position, position)) return;
  sqlite3_result_double(context, std::hypot(position.GetOrd1() - real(0), position.GetOrd2() - real(1)));
}

std::string WithName(const char* format, const CoreC& core) {
  return StrFormatA(format, core.file.filename().string());
}

// Deletes the common part of a record that went with its owner, and with that what belongs to it.
std::string GoneTrigger(const std::string& table) {
  return "TRIGGER " + table + "_gone AFTER DELETE ON " + table + " BEGIN DELETE FROM object WHERE id=old.id; END";
}
}

void CoreC::Open(const DbDatabaseInfoC* fresh) {
  try {
    Connect(fresh);
  } catch (...) {
    m_sqlite.reset();
    throw;
  }
  OpenCores().insert(this);
}

CoreC* CoreC::FindOpen(const std::filesystem::path& file) {
  for (CoreC* core : OpenCores())
    if (!file.empty() && core->file == file) return core;
  return nullptr;
}

void CoreC::Connect(const DbDatabaseInfoC* fresh) {
  // Also for reading the file is opened for writing where that is possible: after a crash the journal must be played
  // back.
  auto sqlite = std::make_unique<SqliteC>(file, SQLITE_OPEN_READWRITE | (fresh ? SQLITE_OPEN_CREATE : 0));
  const bool write = m_access == AS_Read_Write;
  sqlite->Execute(std::string("PRAGMA journal_mode=DELETE; PRAGMA synchronous=FULL; PRAGMA temp_store=MEMORY;"
                              "PRAGMA foreign_keys=ON; PRAGMA recursive_triggers=ON;") +
                  (write ? "PRAGMA locking_mode=EXCLUSIVE" : ""));
  if (write && !file.empty() && sqlite3_db_readonly(sqlite->GetHandle(), "main")) sqlite->Fail(SQLITE_READONLY);
  const int64_t version = sqlite->Number("PRAGMA user_version");
  if (!fresh) {
    CheckVersion(*sqlite);
    if (version < SCHEMA && !write) {
      auto copy = std::make_unique<SqliteC>(std::filesystem::path(), SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
      sqlite->CopyTo(*copy);
      copy->Execute("PRAGMA foreign_keys=ON; PRAGMA recursive_triggers=ON");
      sqlite = std::move(copy);
    }
  }
  if (version < SCHEMA) BuildTables(*sqlite, fresh);
  if (write) AddIndexes(*sqlite);
  m_checksLate = sqlite->Number("SELECT count(*) FROM sqlite_master WHERE name='field' AND sql LIKE '%DEFERRED%'");
  sqlite3* handle = sqlite->GetHandle();
  const int flags = SQLITE_UTF8 | SQLITE_DETERMINISTIC;
  sqlite3_create_function(handle, "same_name", 2, flags, nullptr, SameName, nullptr, nullptr);
  sqlite3_create_function(handle, "plan_distance", 8, SQLITE_UTF8, nullptr, PlanDistance, nullptr, nullptr);
  sqlite3_update_hook(handle, OnUpdate, this);
  m_lastStored = uint32_t(sqlite->Number("SELECT max(id) FROM object"));
  m_nextId = std::max(m_lastStored + 1, uint32_t(sqlite->Number("SELECT value FROM property WHERE name='NextId'")));
  m_sqlite = std::move(sqlite);
  m_stamp = ReadStamp();
  m_lastWrite = {};
  m_changes = sqlite3_total_changes(handle);
}

CoreC::StampT CoreC::ReadStamp() const {
  struct stat info {};
  if (file.empty() || ::stat(file.c_str(), &info) != 0) return {};
  return {int64_t(info.st_dev), int64_t(info.st_ino), info.st_mtim.tv_sec, info.st_mtim.tv_nsec};
}

bool CoreC::IsOwnWrite(const StampT& stamp) const {
  constexpr std::chrono::seconds coarse(2);  // as cards note it
  const TimeT time(std::chrono::seconds(stamp[2]) + std::chrono::nanoseconds(stamp[3]));
  return stamp[0] == m_stamp[0] && stamp[1] == m_stamp[1] && time >= m_lastWrite.first - coarse &&
         time <= m_lastWrite.second;
}

bool CoreC::FollowFile() {
  const StampT now = ReadStamp();
  if (now == m_stamp || IsOwnWrite(now) || now == StampT() || !m_levels.empty() || m_sqlite->IsInTransaction())
    return false;
  m_sqlite.reset();
  for (auto& [id, slot] : m_slots) slot->state = SlotS::Stale;
  try {
    Connect();
  } catch (const DbErrorC&) {  // who asks for the job next hears why
    Close();
  }
  return true;
}

void CoreC::CheckVersion(SqliteC& sqlite) {
  if (sqlite.Number("PRAGMA application_id") != APPLICATION_ID)
    throw DbErrorC(DbErrorC::EC_Corrupt, WithName("The file is no job: %s", *this).c_str());
  if (sqlite.Number("PRAGMA user_version") > SCHEMA)
    throw DbErrorC(DbErrorC::EC_NewerSchema, WithName("The job comes from a newer version: %s", *this).c_str());
  StatementC triggers(sqlite, "SELECT tbl_name, sql FROM sqlite_master WHERE type='trigger'");
  while (triggers.Step())  // any other would run, without an end if it likes, whenever a record is written
    if (triggers.Text(1) != "CREATE " + GoneTrigger(std::string(triggers.Text(0))))
      throw DbErrorC(DbErrorC::EC_Corrupt, WithName("The job is damaged: %s", *this).c_str(), "it has its own rules");
}

// Makes what is missing: all of it in a new job, tables and columns that came later in an older one.
void CoreC::BuildTables(SqliteC& sqlite, const DbDatabaseInfoC* fresh) {
  sqlite.Execute("BEGIN IMMEDIATE");
  try {
    sqlite.Execute(StrFormatA(R"(
        CREATE TABLE IF NOT EXISTS object(id INTEGER PRIMARY KEY, kind INTEGER, status INTEGER, time REAL, modified REAL) STRICT;
        CREATE TABLE IF NOT EXISTS property(name TEXT PRIMARY KEY, value TEXT) STRICT;
        CREATE TABLE IF NOT EXISTS field(
          record INTEGER%s, name TEXT, position INTEGER, value_type INTEGER,
          value_unit INTEGER, value_integer INTEGER, value_real REAL, value_text TEXT,
          PRIMARY KEY(record, name)) STRICT, WITHOUT ROWID;
        CREATE INDEX IF NOT EXISTS field_annotation ON field(name, value_text) WHERE name >= '_an0' AND name <= '_an4';
        CREATE TABLE IF NOT EXISTS feature_blob(
          feature INTEGER%s, name TEXT, data BLOB, PRIMARY KEY(feature, name)) STRICT)",
                              OWNER, OWNER));
    for (const RecordTypeS& type : GetRecordTypes()) {
      DeclarerC declarer;
      type.make()->Visit(declarer);
      const std::string table = type.table;
      const bool isMissing = !sqlite.Number("SELECT count(*) FROM sqlite_master WHERE name='" + table + "'");
      std::string create = "CREATE TABLE " + table + "(id INTEGER PRIMARY KEY" + OWNER;
      bool isOwned = false;
      for (const auto& column : declarer.columns) {
        isOwned |= column.isOwner;
        const std::string declaration = column.name + " " + column.type;
        create += ", " + declaration;
        const std::string test =
            "SELECT count(*) FROM pragma_table_info('" + table + "') WHERE name='" + column.name + "'";
        if (!isMissing && !sqlite.Number(test)) sqlite.Execute("ALTER TABLE " + table + " ADD COLUMN " + declaration);
      }
      if (isMissing) sqlite.Execute(create + ") STRICT");
      if (isOwned &&
          !sqlite.Number("SELECT count(*) FROM sqlite_master WHERE type='trigger' AND tbl_name='" + table + "'"))
        sqlite.Execute("CREATE " + GoneTrigger(table));
      sqlite.Execute(type.indexes);
    }
    if (fresh) {
      const double now = BSS::ClockC::Instance().Now();
      StatementC(sqlite, "INSERT INTO object(id, kind, status, time, modified) VALUES(1, ?, 0, ?, ?)")
          .With(KIND_OF<DbJobC>, now, now)
          .Run();
      StatementC(sqlite, "INSERT INTO job(id, name, creator, description, kind) VALUES(1, ?, ?, ?, ?)")
          .With(fresh->GetJobName(), fresh->GetCreator(), fresh->GetDescription(), fresh->GetKind())
          .Run();
    }
    sqlite.Execute(StrFormatA("PRAGMA application_id=%d; PRAGMA user_version=%d", int(APPLICATION_ID), int(SCHEMA)));
    sqlite.Execute("COMMIT");
  } catch (...) {
    sqlite.Drop();
    throw;
  }
}

// Those that came later. A job that has no room for them is as good, only slower.
void CoreC::AddIndexes(SqliteC& sqlite) {
  try {
    sqlite.Execute(
        "CREATE INDEX IF NOT EXISTS field_annotation_nocase ON field(name, value_text COLLATE NOCASE)"
        " WHERE name >= '_an0' AND name <= '_an4';"
        "CREATE INDEX IF NOT EXISTS tps_orientation ON tps_measurement(setup) WHERE meas_kind=1");
  } catch (const DbErrorC& error) {
    LOG::ChannelC::Get("Jobs").Write(LOG::Detail, "No room for indexes: %s", error.what());
  }
}

std::vector<DbDatabaseC*> FollowJobFiles() {
  std::vector<DbDatabaseC*> renewed;
  for (CoreC* core : std::vector(OpenCores().begin(), OpenCores().end()))
    if (core->FollowFile()) renewed.push_back(core->database);
  for (DbDatabaseC* job : renewed) job->GetSubject().Notify(1, 0);
  return renewed;
}

void CoreC::Widen(AccessT access) {
  if (access != AS_Read_Write || m_access == AS_Read_Write) return;
  m_sqlite.reset();  // the reader's lock would keep the writer out
  m_access = access;
  try {
    Connect();
  } catch (...) {
    m_access = AS_Read_Only;
    Connect();
    throw;
  }
  for (auto& [id, slot] : m_slots) slot->state = SlotS::Stale;
}

void CoreC::Close() {
  if (!OpenCores().contains(this)) return;
  if (!m_levels.empty()) {
    QTN_REPORT("the job is closed inside a transaction");
    while (!m_levels.empty()) Abort(*m_levels.front().guard);
  }
  m_changed.clear();
  m_sqlite.reset();
  OpenCores().erase(this);
  isLowSecurity = false;
  job.reset();
  const auto slots = std::exchange(m_slots, {});  // these hold this object: not before the last line
}

// ---------------------------------------------------------------- records

namespace {
const SqlS& SqlOf(const RecordTypeS& type, const std::function<void(ColumnsC&)>& visit) {
  static auto& all = *new std::map<int, SqlS>;
  SqlS& sql = all[type.kind];
  if (!sql.read.empty()) return sql;
  DeclarerC declarer;
  visit(declarer);
  std::string fetched, names, marks, assignments;
  for (const auto& column : declarer.columns) {
    fetched += ", t." + column.name;
    names += ", " + column.name;
    marks += ", ?";
    assignments += (assignments.empty() ? "" : ", ") + column.name + "=?";
  }
  const std::string table = type.table;
  sql.read = "SELECT o.kind, o.status, o.time, o.modified" + fetched + " FROM object o JOIN " + table +
             " t ON t.id=o.id WHERE o.id=?";
  sql.insert = "INSERT INTO " + table + "(id" + names + ") VALUES(?" + marks + ")";
  sql.update = "UPDATE " + table + " SET " + assignments + " WHERE id=?";
  return sql;
}
}

SlotPtr CoreC::GetSlot(uint32_t id, int kind) {
  SlotPtr& slot = m_slots[id];
  if (slot && slot->kind == kind) return slot;
  const auto made = std::make_shared<SlotS>();
  made->core = shared_from_this();
  made->id = id;
  made->kind = kind;
  if (slot && slot->state == SlotS::Stale) Read(*slot);  // looked for as another kind before: only one of them is there
  if (!slot || slot->state == SlotS::Gone) slot = made;
  return made;
}

SlotPtr CoreC::FindSlot(uint32_t id, int kind) {
  if (id == 0 || id == NULL_ID) return nullptr;
  Sql();
  SlotPtr slot = GetSlot(id, kind);
  if (slot->state == SlotS::Stale) Read(*slot);
  return slot->state == SlotS::Fresh ? slot : nullptr;
}

void CoreC::Read(SlotS& slot) {
  const RecordTypeS& type = GetRecordType(slot.kind);
  if (!slot.object) {
    slot.object = type.make();
    slot.object->m_slot = &slot;
  }
  DbObjectC& object = *slot.object;
  StatementC query(Sql(), SqlOf(type, [&](ColumnsC& c) { object.Visit(c); }).read);
  query.With(slot.id);
  if (!query.Step() || query.Int(0) != slot.kind) {
    slot.state = SlotS::Gone;
    return;
  }
  object.m_status = unsigned(query.Int(1));
  object.m_time = query.Real(2);
  object.m_modified = query.Real(3);
  FetcherC fetcher(query, 4);
  object.Visit(fetcher);
  if (FieldsC* fields = object.GetFields()) {
    fields->m_fields.clear();
    fields->m_removed.clear();
    StatementC rows(Sql(),
                    "SELECT name, position, value_type, value_unit, value_integer, value_real, value_text FROM field "
                    "WHERE record=? ORDER BY position");
    rows.With(slot.id);
    while (rows.Step()) {
      auto& field =
          fields->m_fields.emplace_back(FieldsC::FieldS{std::string(rows.Text(0)), {}, int(rows.Int(1)), false});
      FetcherC value(rows, 2);
      value("value", field.value);
      if (field.value.m_type == DbVariantC::VT_TechPointRef && field.value.m_integer)
        field.value.m_slot = GetSlot(uint32_t(field.value.m_integer), KIND_OF<DbTechnicalPointC>);
    }
  }
  slot.state = SlotS::Fresh;
}

DbObjectC& CoreC::Load(SlotS& slot) {
  Sql();
  if (slot.state == SlotS::Stale) Read(slot);
  if (slot.state != SlotS::Fresh) throw DbErrorC(DbErrorC::EC_NotFound, "The record does not exist any more");
  return *slot.object;
}

bool CoreC::Exists(SlotS& slot) noexcept try {
  if (!IsOpen()) return false;
  if (slot.state == SlotS::Stale) Read(slot);
  return slot.state == SlotS::Fresh;
} catch (const DbErrorC& error) {
  LOG::ChannelC::Get("job").Write(LOG::Error, "record %u cannot be read: %s", slot.id, error.what());
  return false;
}

SlotPtr CoreC::Reserve(int kind) {
  Sql();
  SlotPtr slot = GetSlot(m_nextId++, kind);
  slot->state = SlotS::Reserved;
  m_idsLeftOut = true;
  return slot;
}

SlotPtr CoreC::Add(int kind, std::shared_ptr<DbObjectC> object, uint32_t reserved) {
  BeginWrite();
  SlotPtr slot = GetSlot(reserved ? reserved : m_nextId++, kind);
  if (reserved && slot->state != SlotS::Reserved && Exists(*slot))
    throw DbErrorC(DbErrorC::EC_Constraint, "The record is stored already");
  if (object->m_core && object->m_core.get() != this) {
    UnlinkerC unlinker;
    object->Visit(unlinker);
  }
  const auto records = std::exchange(object->m_records, {});
  object->m_core.reset();
  object->m_slot = slot.get();
  slot->object = std::move(object);
  slot->state = SlotS::Fresh;
  slot->isNew = slot->isChanged = true;
  m_changed.push_back(slot);
  for (const auto& [place, record] : records) slot->object->SetNamedRecord(place, record.get());
  slot->object->OnAdded();
  return slot;
}

void CoreC::Touch(SlotS& slot) {
  Load(slot);
  BeginWrite();  // may write what an outer guard changed, this record too
  if (!std::exchange(slot.isChanged, true)) m_changed.push_back(slot.shared_from_this());
}

void CoreC::Flush() {
  for (size_t done = 0; done < m_changed.size(); ++done) {  // a failure leaves the rest to be written
    try {
      Store(*m_changed[done]);
    } catch (...) {
      m_changed.erase(m_changed.begin(), m_changed.begin() + ptrdiff_t(done));
      throw;
    }
  }
  m_changed.clear();
}

void CoreC::Store(SlotS& slot) {
  if (slot.state != SlotS::Fresh) return;
  const RecordTypeS& type = GetRecordType(slot.kind);
  DbObjectC& object = *slot.object;
  const SqlS& sql = SqlOf(type, [&](ColumnsC& c) { object.Visit(c); });
  if (slot.isNew) {
    StatementC common(Sql(), "INSERT INTO object(id, kind, status, time, modified) VALUES(?, ?, ?, ?, ?)");
    common.With(slot.id, slot.kind, object.m_status, object.m_time, object.m_modified).Run();
    StatementC own(Sql(), sql.insert);
    own.Bind(1, slot.id);
    BinderC binder(own, 2);
    object.Visit(binder);
    own.Run();
    m_lastStored = std::max(m_lastStored, slot.id);
    if (slot.kind == KIND_OF<DbTechnicalPointC>) m_notices.emplace_back(2, slot.id);
  } else {
    StatementC common(Sql(), "UPDATE object SET status=?, time=?, modified=? WHERE id=?");
    common.With(object.m_status, object.m_time, object.m_modified, slot.id).Run();
    StatementC own(Sql(), sql.update);
    BinderC binder(own, 1);
    object.Visit(binder);
    own.Bind(binder.GetNext(), slot.id);
    own.Run();
  }
  StoreFields(slot);
  slot.isNew = slot.isChanged = false;
}

void CoreC::StoreFields(SlotS& slot) {
  FieldsC* fields = slot.object->GetFields();
  if (!fields) return;
  for (const std::string& name : fields->m_removed)
    StatementC(Sql(), "DELETE FROM field WHERE record=? AND name=?").With(slot.id, std::string_view(name)).Run();
  fields->m_removed.clear();
  for (auto& field : fields->m_fields) {
    if (!slot.isNew && !field.changed) continue;
    DbVariantC value = field.value;
    if (value.m_slot && value.m_slot->core.get() != this) value.m_integer = 0;  // a point of another job
    StatementC row(Sql(),
                   "INSERT OR REPLACE INTO field(record, name, position, value_type, value_unit, value_integer, "
                   "value_real, value_text)"
                   " VALUES(?, ?, ?, ?, ?, ?, ?, ?)");
    row.With(slot.id, std::string_view(field.name), field.position);
    BinderC binder(row, 4);
    binder("value", value);
    row.Run();
    field.changed = false;
  }
}

void CoreC::Delete(const SlotPtr& slot) {
  if (!Exists(*slot)) return;
  BeginWrite();
  Flush();
  if (slot->kind == KIND_OF<DbCodeDescriptorC> &&
      FindId("SELECT id FROM code_instance WHERE code=?", {int64_t(slot->id)}))
    throw DbErrorC(DbErrorC::EC_Constraint, "The code is in use");
  const uint32_t point = slot->kind == KIND_OF<DbTechnicalPointC>
                             ? FindId("SELECT point FROM tech_point WHERE id=?", {int64_t(slot->id)})
                             : 0;
  StatementC(Sql(), "DELETE FROM object WHERE id=?").With(slot->id).Run();
  if (point)  // a name goes with its last position
    StatementC(Sql(), "DELETE FROM object WHERE id=?1 AND NOT EXISTS(SELECT 1 FROM tech_point WHERE point=?1)")
        .With(point)
        .Run();
}

void CoreC::OnUpdate(void* self, int operation, const char*, const char* table, long long id) {
  CoreC& core = *static_cast<CoreC*>(self);
  const std::string_view name = table;
  if (operation != SQLITE_INSERT || name.starts_with("feature") || name == "layer_member") core.m_onlyAdds = false;
  if (operation == SQLITE_UPDATE && (name == "tech_point" || name == "point"))
    core.m_notices.emplace_back(5, uint32_t(id));
  if (name == "feature") core.m_notices.emplace_back(4, uint32_t(id));
  if (name == "layer_member" && (core.m_notices.empty() || core.m_notices.back() != std::pair(4, 0u)))
    core.m_notices.emplace_back(4, 0);
  if (operation != SQLITE_DELETE) return;
  if (std::strcmp(table, "tech_point") == 0) core.m_notices.emplace_back(3, uint32_t(id));
  if (std::strcmp(table, "object") != 0) return;
  core.m_idsLeftOut = true;
  if (const auto found = core.m_slots.find(uint32_t(id)); found != core.m_slots.end())
    found->second->state = SlotS::Gone;
}

DbGenericResultC* CoreC::FindNamed(uint32_t owner, int place, const char* typeName, bool create) {
  Flush();
  const std::string name = typeName ? typeName : "";
  uint32_t id = 0;
  if (place != 0)
    id = FindId("SELECT id FROM record WHERE owner=? AND place=?", {int64_t(owner), int64_t(place)});
  else
    id = FindId("SELECT id FROM record WHERE owner=? AND place=0 AND type_name=?", {int64_t(owner), name});
  SlotPtr slot = FindSlot(id, KIND_OF<DbGenericResultC>);
  if (!slot && create) {
    auto record = std::make_shared<DbGenericResultC>(name.c_str(), place, place ? 0 : 15000);
    record->m_owner = owner;
    record->m_place = place;
    slot = Add(KIND_OF<DbGenericResultC>, std::move(record));
  }
  return slot ? static_cast<DbGenericResultC*>(slot->object.get()) : nullptr;
}

uint32_t CoreC::FindId(const std::string& sql, std::initializer_list<FilterBaseC::ValueT> values) {
  Flush();
  StatementC query(Sql(), sql);
  int i = 0;
  for (const auto& value : values) query.Bind(++i, value);
  return query.Step() ? uint32_t(query.Int(0)) : 0;
}

void CoreC::Sweep() {
  std::erase_if(m_slots, [](const auto& entry) { return entry.second.use_count() == 1 && !entry.second->isChanged; });
  m_sweepAt = std::max(FEWEST_TO_SWEEP, 2 * m_slots.size());
}
void CoreC::SweepAll() {
  for (CoreC* core : OpenCores()) core->Sweep();
}

// ---------------------------------------------------------------- queries

std::string CoreC::Condition(const ExtentBaseC& extent, const FilterListBaseC* filters,
                             std::vector<FilterBaseC::ValueT>& values) const {
  std::string sql = " WHERE 1";
  if (extent.m_condition) {
    sql += std::string(" AND ") + extent.m_condition;
    values.emplace_back(int64_t(extent.m_owner));
  }
  for (const FilterBaseC* filter : filters ? filters->m_filters : std::vector<const FilterBaseC*>()) {
    if (!filter || filter->m_condition.empty()) continue;
    sql += " AND (" + filter->m_condition + ")";
    values.insert(values.end(), filter->m_values.begin(), filter->m_values.end());
  }
  return sql;
}

std::vector<uint32_t> CoreC::Select(const ExtentBaseC& extent, const FilterListBaseC* filters, const SortBaseC* sort,
                                    DbAbortTesterI* abort) {
  Flush();
  if (!DbTransactionC::Current() && m_slots.size() > m_sweepAt) Sweep();
  const RecordTypeS& type = GetRecordType(extent.m_kind);
  std::vector<FilterBaseC::ValueT> values;
  std::string sql = std::string("SELECT t.id FROM ") + type.table + " t JOIN object o ON o.id=t.id" +
                    Condition(extent, filters, values);
  const std::string direction = sort && sort->descending ? " DESC" : "";
  int key = sort ? sort->key : type.byTime ? 2 : 0;
  if (extent.m_kind == KIND_OF<DbCodeAttributeInstanceC>) {
    sql += " ORDER BY t.attribute, t.id";  // parents before the attributes that depend on them
  } else {
    sql += " ORDER BY ";
    if (key == 1) sql += type.name + direction + ", ";
    if (key == 2) sql += "o.time" + direction + ", ";
    if (key == 3) sql += "o.modified" + direction + ", ";
    if (key == 4)
      for (const FilterBaseC* filter : filters ? filters->m_filters : std::vector<const FilterBaseC*>())
        if (filter && !filter->m_distance.empty()) {
          sql += filter->m_distance + direction + ", ";
          values.insert(values.end(), filter->m_values.begin(), filter->m_values.begin() + 2);
        }
    sql += "t.id" + direction;
  }
  StatementC query(Sql(), sql);
  for (size_t i = 0; i < values.size(); ++i) query.Bind(int(i) + 1, values[i]);
  std::vector<uint32_t> ids;
  while (query.Step()) {
    ids.push_back(uint32_t(query.Int(0)));
    if (abort && ids.size() % 50 == 0 && abort->TestAbort()) return {};
  }
  return ids;
}

std::vector<uint32_t> CoreC::SelectFrom(const ExtentBaseC& extent, int sortKey, const DbVariantC& from) {
  const RecordTypeS& type = GetRecordType(extent.m_kind);
  const std::string keys[] = {"t.id", type.name, "o.time", "o.modified"};
  if (sortKey < 0 || sortKey > 3) throw DbErrorC(DbErrorC::EC_Constraint, "Records cannot be walked by that key");
  struct FromC : FilterBaseC {
    FromC(const std::string& key, ValueT value) { Where((key + " >= ?").c_str(), {std::move(value)}); }
  };
  const FromC filter(keys[sortKey], sortKey == 1   ? FilterBaseC::ValueT(from.GetString().ToUtf8())
                                    : sortKey == 0 ? FilterBaseC::ValueT(int64_t(from.GetLong()))
                                                   : FilterBaseC::ValueT(from.GetReal()));
  struct ListC : FilterListBaseC {
    explicit ListC(const FilterBaseC& f) { m_filters = {&f}; }
  };
  const ListC list(filter);
  const SortBaseC sort{false, sortKey};
  return Select(extent, &list, &sort, nullptr);
}

unsigned CoreC::Count(const ExtentBaseC& extent, const FilterListBaseC* filters, bool any) {
  Flush();
  std::vector<FilterBaseC::ValueT> values;
  const std::string condition = Condition(extent, filters, values);
  const std::string from = std::string(" FROM ") + GetRecordType(extent.m_kind).table + " t" +
                           (condition.find("o.") != std::string::npos ? " JOIN object o ON o.id=t.id" : "") + condition;
  StatementC query(Sql(), any ? "SELECT EXISTS(SELECT 1" + from + ")" : "SELECT count(*)" + from);
  for (size_t i = 0; i < values.size(); ++i) query.Bind(int(i) + 1, values[i]);
  return query.Step() ? unsigned(query.Int(0)) : 0;
}
}
