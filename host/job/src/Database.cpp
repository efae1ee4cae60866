#include "job/Database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include "Core.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/Rsc.h"
#include "base/Zeta.h"
#include "job/Application.h"
#include "job/Features.h"
#include "job/JobFile.h"
#include "job/KeptPoint.h"
#include "job/PointList.h"
#include "job/Points.h"

namespace fs = std::filesystem;

namespace ODM {
namespace {
constexpr const char* EXTENSION = ".vjb";

bool IsInOwnFolder(const fs::path& file) { return file.parent_path().filename() == file.stem(); }
}

void DbDatabaseInfoC::SetPath(const fs::path& file) {
  m_path = file;
  m_databaseName = file.stem().string();
}

// ---------------------------------------------------------------- jobs of a folder

DbConnectionC::DbConnectionC(const StringC& folder) { SetPath(folder); }
void DbConnectionC::SetPath(const StringC& folder) { m_folder = folder.ToPath(); }
bool DbConnectionC::SelectStorageType(const char* name) {
  return name && std::strcmp(name, c_szSTORAGE_FACTORY_NAME) == 0;
}

namespace {
bool ReadInfo(const fs::path& listed, DbDatabaseInfoC& info) try {
  const fs::path file = fs::weakly_canonical(listed);  // the same as when it is open
  if (const CoreC* open = CoreC::FindOpen(file)) {
    info = open->database->GetInfo();
    return true;
  }
  SqliteC sqlite(file, SQLITE_OPEN_READWRITE);
  sqlite3_limit(sqlite.GetHandle(), SQLITE_LIMIT_LENGTH, 1 << 20);  // names and a description
  if (sqlite.Number("PRAGMA application_id") != CoreC::APPLICATION_ID) return false;
  StatementC query(sqlite, "SELECT name, creator, description, kind FROM job");
  if (!query.Step()) return false;
  info.SetPath(file);
  info.SetJobName(StringC::FromUtf8(query.Text(0)));
  info.SetCreator(StringC::FromUtf8(query.Text(1)));
  info.SetDescription(StringC::FromUtf8(query.Text(2)));
  info.SetKind(int(query.Int(3)));
  return true;
} catch (const DbErrorC& error) {
  LOG::ChannelC::Get("job").Write(LOG::Warning, "left out of the list: %s (%s)", error.what(), error.GetPlace());
  if (const auto& notice = RSC::Sinks().notice) notice(StringC::FromUtf8(error.what()));
  return false;
}
}

bool DbConnectionC::First(DbDatabaseInfoC& info) {
  m_jobs.clear();
  m_next = 0;
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(m_folder, error)) {
    const bool isFolder = entry.is_directory(error);
    const fs::path file = isFolder ? entry.path() / (entry.path().filename().string() + EXTENSION) : entry.path();
    DbDatabaseInfoC found;
    if (file.extension() == EXTENSION && fs::is_regular_file(file, error) && ReadInfo(file, found))
      m_jobs.push_back(found);
  }
  std::sort(m_jobs.begin(), m_jobs.end(), [](const auto& a, const auto& b) {
    return std::pair(a.GetJobName(), a.GetDatabaseName()) < std::pair(b.GetJobName(), b.GetDatabaseName());
  });
  return Next(info);
}

bool DbConnectionC::Next(DbDatabaseInfoC& info) {
  if (m_next >= m_jobs.size()) return false;
  info = m_jobs[m_next++];
  return true;
}

namespace {
// The end is 17 characters, _YYYYMMDD_HHMMSSt: names of copies are made from it.
std::string TimedName(const StringC& jobName, int tenthsLater) {
  int y, mo, d, h, mi;
  double s;
  ZETA::MjdToCalendar(BSS::ClockC::Instance().Now() + tenthsLater / 864000.0 + 1e-9, y, mo, d, h, mi, s);
  return jobName.ToUtf8() + StrFormatA("_%04d%02d%02d_%02d%02d%03d", y, mo, d, h, mi, int(s * 10));
}

std::string FileName(const std::string& name) {
  StringC text = StringC::FromUtf8(name);
  text.ReplaceInvalidFileChars();
  return text.ToUtf8();
}

void MakeDurable(const fs::path& folder) {  // a new entry of it
  const int handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY);
  if (handle < 0) return;
  ::fsync(handle);
  ::close(handle);
}
}

DbDatabaseInfoC DbConnectionC::Create(const DbDatabaseInfoC& wanted) {
  const auto isTaken = [this](const std::string& name) {
    return fs::exists(m_folder / name) || fs::exists(m_folder / (name + EXTENSION));
  };
  std::string name = FileName(wanted.GetDatabaseName());
  if (name.empty())
    for (int tenths = 0; name.empty() || isTaken(name); ++tenths)
      name = FileName(TimedName(wanted.GetJobName(), tenths));
  else if (isTaken(name))
    throw DbErrorC(DbErrorC::EC_Constraint, ("There is a job of that name already: " + name).c_str());

  const fs::path folder = m_folder / name;
  std::error_code error;
  if (!fs::create_directories(folder, error))
    throw DbErrorC(DbErrorC::EC_Io, ("The job cannot be made: " + name).c_str(), error.message().c_str());
  DbDatabaseInfoC info = wanted;
  info.SetPath(fs::weakly_canonical(folder) / (name + EXTENSION));
  try {
    const auto core = std::make_shared<CoreC>(info.GetPath(), AS_Read_Write);
    core->Open(&info);
    core->Close();
  } catch (...) {
    fs::remove_all(folder, error);
    throw;
  }
  MakeDurable(m_folder);
  return info;
}

void DbConnectionC::Delete(const DbDatabaseInfoC& info) {
  const std::string name = info.GetDatabaseName();
  const fs::path folder = m_folder / name, bare = m_folder / (name + EXTENSION), inFolder = folder / (name + EXTENSION);
  const fs::path& file = fs::exists(inFolder) ? inFolder : bare;
  if (name.empty() || name != FileName(name) || !fs::exists(file))
    throw DbErrorC(DbErrorC::EC_NotFound, ("There is no job of that name: " + name).c_str());
  if (CoreC::FindOpen(fs::weakly_canonical(file)))
    throw DbErrorC(DbErrorC::EC_Locked, ("The job is open: " + name).c_str());
  std::error_code error;
  fs::remove_all(file == inFolder ? folder : bare, error);
  if (error) throw DbErrorC(DbErrorC::EC_Io, ("The job cannot be deleted: " + name).c_str(), error.message().c_str());
}

// ---------------------------------------------------------------- an open job

DbDatabaseC::DbDatabaseC(std::shared_ptr<CoreC> core) : m_core(std::move(core)) { m_core->database = this; }
DbDatabaseC::~DbDatabaseC() {
  Close();
  m_core->database = nullptr;
}

Ptr<DbDatabaseC> DbDatabaseC::Open(const DbDatabaseInfoC& info, AccessT access) {
  const fs::path file = fs::weakly_canonical(info.GetPath());
  if (CoreC* open = CoreC::FindOpen(file)) {
    const Ptr<DbDatabaseC> database(open->database);
    open->Widen(access);
    return database;
  }
  std::error_code error;
  if (!fs::is_regular_file(file, error))
    throw DbErrorC(DbErrorC::EC_NotFound, ("There is no such job: " + file.filename().string()).c_str(), file.c_str());
  auto core = std::make_shared<CoreC>(file, access);
  core->Open();
  return Ptr<DbDatabaseC>(new DbDatabaseC(std::move(core)));
}

Ptr<DbDatabaseC> DbDatabaseC::OpenInMemory(const StringC& name) {
  DbDatabaseInfoC info;
  info.SetJobName(name);
  auto core = std::make_shared<CoreC>(fs::path(), AS_Read_Write);
  core->Open(&info);
  return Ptr<DbDatabaseC>(new DbDatabaseC(std::move(core)));
}

bool DbDatabaseC::IsOpen() const { return m_core->IsOpen(); }
void DbDatabaseC::Close() { m_core->Close(); }

DbJobC* DbDatabaseC::GetJob() {
  if (!IsOpen()) return nullptr;
  if (!m_core->job) m_core->job = m_core->FindSlot(1, KIND_OF<DbJobC>);
  if (!m_core->job)
    throw DbErrorC(DbErrorC::EC_Corrupt, ("The job is damaged: " + m_core->file.filename().string()).c_str());
  return static_cast<DbJobC*>(&m_core->Load(*m_core->job));
}

DbDatabaseInfoC DbDatabaseC::GetInfo() const {
  DbDatabaseInfoC info;
  info.SetPath(m_core->file);
  if (const DbJobC* job = const_cast<DbDatabaseC*>(this)->GetJob()) {
    info.SetJobName(job->GetName());
    info.SetCreator(job->GetCreator());
    info.SetDescription(job->GetDescription());
    info.SetKind(job->GetKind());
    if (m_core->file.empty()) info.SetDatabaseName(job->GetName().ToUtf8());
  }
  return info;
}

StringC DbDatabaseC::GetPath() const {
  const fs::path folder = m_core->file.parent_path();
  return folder.empty() ? StringC()
                        : StringC::FromPath((IsInOwnFolder(m_core->file) ? folder.parent_path() : folder) / "");
}

bool CopyJobFile(DbDatabaseC& job, const fs::path& file, const std::function<bool(uint64_t)>& onCopied) {
  SqliteC copy(file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
  return CoreC::Of(job)->Sql().CopyTo(copy, onCopied);
}

uint32_t DbDatabaseC::GetSize() const {
  return uint32_t(m_core->Sql().Number("PRAGMA page_count") * m_core->Sql().Number("PRAGMA page_size"));
}

StringC DbDatabaseC::GetProperty(const char* name) const {
  if (std::strcmp(name, "SecurityLevel") == 0) return m_core->isLowSecurity ? L"LOW" : L"HIGH";
  m_core->Flush();
  StatementC query(m_core->Sql(), "SELECT value FROM property WHERE name=?");
  query.With(std::string_view(name));
  return query.Step() ? StringC::FromUtf8(query.Text(0)) : StringC();
}

void DbDatabaseC::SetProperty(const char* name, const char* value) {
  if (std::strcmp(name, "SecurityLevel") == 0) {  // for as long as the job is open
    m_core->isLowSecurity = std::strcmp(value, "LOW") == 0;
    return;
  }
  m_core->BeginWrite();
  StatementC(m_core->Sql(), "INSERT OR REPLACE INTO property(name, value) VALUES(?, ?)")
      .With(std::string_view(name), std::string_view(value))
      .Run();
}

std::shared_ptr<SlotS> DbDatabaseC::AddRecord(int kind, const DbObjectC* record, uint32_t reserved) {
  const RecordTypeS& type = GetRecordType(kind);
  return m_core->Add(kind, record ? type.copy(*record) : type.make(), reserved);
}
std::shared_ptr<SlotS> DbDatabaseC::ReserveId(int kind) { return m_core->Reserve(kind); }
std::shared_ptr<SlotS> DbDatabaseC::FindRecord(uint32_t id, int kind) { return m_core->FindSlot(id, kind); }

DbAbstractPointRefC DbDatabaseC::FindPoint(const StringC& pointId, bool ignoreCase) {
  const std::string name = pointId.ToUtf8();
  uint32_t id = m_core->FindId("SELECT id FROM point WHERE name=?", {name});
  if (!id && ignoreCase) id = m_core->FindId("SELECT id FROM point WHERE same_name(name, ?) LIMIT 1", {name});
  return Get<DbAbstractPointC>(id);
}

DbTechnicalPointRefC DbDatabaseC::FindTechnicalPoint(const StringC& pointId, unsigned classMask, bool withDeleted) {
  return Get<DbTechnicalPointC>(m_core->FindId(
      "SELECT t.id FROM tech_point t JOIN point p ON p.id=t.point JOIN object o ON o.id=t.id WHERE p.name=?"
      " AND ((1 << (t.class/5 - 2)) & ?) != 0 AND (o.status & ?) = 0 ORDER BY t.class, o.time DESC, t.id DESC LIMIT 1",
      {pointId.ToUtf8(), int64_t(classMask), int64_t(withDeleted ? 0 : DbTechnicalPointC::TS_Deleted)}));
}

DbApplicationRefC DbDatabaseC::FindApplication(const wchar_t* name, uint32_t applType) {
  return Get<DbApplicationC>(
      m_core->FindId("SELECT id FROM application WHERE appl_type=? AND name=? ORDER BY id LIMIT 1",
                     {int64_t(applType), StringC(name).ToUtf8()}));
}

DbGenericResultRefC DbDatabaseC::FindGenericResult(const char* typeName) {
  return Get<DbGenericResultC>(m_core->FindId("SELECT id FROM record WHERE type_name=? AND place=3 ORDER BY id LIMIT 1",
                                              {std::string(typeName)}));
}

DbFeatureRefC DbDatabaseC::FindFeature(const StringC& name, unsigned kindMask) {
  return Get<DbFeatureC>(
      m_core->FindId("SELECT t.id FROM feature t JOIN object o ON o.id=t.id WHERE t.name=? AND ((1 << t.kind) & ?) != "
                     "0 AND (o.status & 128) = 0 ORDER BY t.id LIMIT 1",
                     {name.ToUtf8(), int64_t(kindMask)}));
}

std::unordered_set<uint32_t> GetFirstPositions(DbDatabaseC& job) {
  std::unordered_set<uint32_t> ids;
  const auto core = CoreC::Of(job);
  core->Flush();
  StatementC query(core->Sql(),
                   "SELECT id FROM (SELECT t.id, row_number() OVER (PARTITION BY t.point ORDER BY t.class, o.time DESC,"
                   " t.id DESC) AS place FROM tech_point t JOIN object o ON o.id=t.id WHERE (o.status & 1) = 0)"
                   " WHERE place = 1");
  while (query.Step()) ids.insert(uint32_t(query.Int(0)));
  return ids;
}

std::vector<NamedPointS> ReadPointIds(DbDatabaseC& job) {
  std::vector<NamedPointS> points;
  const auto core = CoreC::Of(job);
  core->Flush();
  StatementC query(core->Sql(),
                   "SELECT t.id, p.name FROM tech_point t JOIN point p ON p.id=t.point JOIN object o ON o.id=t.id"
                   " WHERE ((1 << (t.class/5 - 2)) & ?) != 0 AND (o.status & ?) = 0"
                   " ORDER BY t.class, o.time DESC, t.id DESC");
  query.With(int64_t(SDI::PositionC::CCF_All), int64_t(DbTechnicalPointC::TS_Deleted));
  while (query.Step()) points.push_back({StringC::FromUtf8(query.Text(1)), uint32_t(query.Int(0))});
  return points;
}

std::unordered_map<uint32_t, std::vector<uint32_t>> GetPointCodes(DbDatabaseC& job) {
  std::unordered_map<uint32_t, std::vector<uint32_t>> codes;
  const auto core = CoreC::Of(job);
  core->Flush();
  const std::string select =
      "SELECT t.id, iif(EXISTS(SELECT 1 FROM code_value v WHERE v.instance=c.id), -1, c.code), c.id AS instance"
      " FROM code_instance c JOIN tech_point t ON c.owner_kind=1 AND c.owner=";
  StatementC query(core->Sql(), select + "t.id UNION ALL " + select + "t.point ORDER BY instance");
  while (query.Step()) codes[uint32_t(query.Int(0))].push_back(uint32_t(query.Int(1)));
  return codes;
}

void ForEachPointRow(DbDatabaseC& job, const std::function<void(PointRowS&)>& take) {
  const auto core = CoreC::Of(job);
  core->Flush();
  StatementC query(
      core->Sql(),
      "SELECT t.id, t.point, p.name, t.class, t.instrument_group, o.status, o.time, t.ord1, t.ord2, t.ord3,"
      " t.crs_system"
      " FROM tech_point t JOIN point p ON p.id=t.point JOIN object o ON o.id=t.id ORDER BY t.id");
  while (query.Step()) {
    PointRowS row{uint32_t(query.Int(0)),
                  uint32_t(query.Int(1)),
                  StringC::FromUtf8(query.Text(2)),
                  int(query.Int(3)),
                  int(query.Int(4)),
                  unsigned(query.Int(5)),
                  query.Real(6),
                  query.Real(7),
                  query.Real(8),
                  query.Real(9),
                  query.Int(10) == SDI::CrsC::CS_Grid};
    take(row);
  }
}

// ---------------------------------------------------------------- the job's own record

void DbJobC::Visit(ColumnsC& v) {  // lists of jobs read the first four from jobs of any version: they never change
  v("name", m_name), v("creator", m_creator), v("description", m_description), v("kind", m_kind);
  v("comment", m_comment), v("client", m_client), v("field_party", m_fieldParty), v("street", m_street),
      v("map_ref", m_mapRef);
  v("sub_kind", m_subKind), v("flags", m_flags), v("time_zone", m_timeZone), v("leap_seconds", m_leapSeconds),
      v("flag", m_flag);
  for (size_t i = 0; i < m_settings.m_units.size(); ++i) v(("unit" + std::to_string(i)).c_str(), m_settings.m_units[i]);
  v("averaging", m_settings.m_averaging);
}

bool DbJobC::GetTimeZone(double& hours) const {
  if (m_flags & 1) hours = m_timeZone;
  return m_flags & 1;
}
bool DbJobC::GetLeapSeconds(int& seconds) const {
  if (m_flags & 2) seconds = m_leapSeconds;
  return m_flags & 2;
}
bool DbJobC::SetFlag(bool v) {
  Change(m_flag, v);
  return true;
}

StringC DbJobC::GetSubFolder() const {
  const auto core = GetCore();
  return core && IsInOwnFolder(core->file) ? StringC::FromPath(core->file.parent_path().filename() / "") : StringC();
}

int DbMeasSettingsC::GetUnit(int group) const { return group >= 0 && group < UNIT_GROUPS ? m_units[size_t(group)] : 0; }
void DbMeasSettingsC::SetUnit(int group, int unit) {
  if (QTN_ASSERT(group >= 0 && group < UNIT_GROUPS)) m_job.Change(m_units[size_t(group)], unit);
}
void DbMeasSettingsC::SetAveragingMode(int mode) { m_job.Change(m_averaging, mode); }

bool DbMeasSettingsC::GetExtent(SDI::CoordinatePointC& low, SDI::CoordinatePointC& high) const {
  const auto core = m_job.GetCore();
  core->Flush();
  StatementC query(
      core->Sql(),
      "SELECT min(ord1), min(ord2), min(nullif(ord3, ?)), max(ord1), max(ord2), max(ord3) FROM tech_point t"
      " JOIN object o ON o.id=t.id WHERE t.crs_system=3 AND (o.status & 1) = 0"
      " AND NOT (t.class=20 AND t.ord1=0)");  // stations of a levelling line: they lie on a map of their own
  query.With(SDI::NO_HEIGHT);
  if (!query.Step() || query.IsNull(0)) return false;
  low.Set(query.Real(0), query.Real(1), query.IsNull(2) ? SDI::NO_HEIGHT : query.Real(2));
  high.Set(query.Real(3), query.Real(4), query.Real(5));
  return true;
}
}
