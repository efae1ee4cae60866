#include "sets/WPX_PositionSetModel.h"

#include "WPX_Texts.h"
#include "app/AppConfig.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "base/Clock.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "gui/Message.h"
#include "job/CoordSystem.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"
#include "job/NewPoint.h"
#include "measure/Setup.h"
#include "sets/WPX_Fields.h"
#include "sets/WPX_SetDefaults.h"

namespace WPX {
namespace {
using V = ODM::DbVariantC;
constexpr float NO_TOLERANCE = std::numeric_limits<float>::max();
constexpr double OLDEST_SETUP = 50;  // days

double Now() { return BSS::ClockC::Instance().Now(); }

template <class RefT>
bool IsIn(const ODM::DbDatabaseC& job, const RefT& record) {
  return record.IsValid() && record->GetDatabase() == &job;
}

SDI::PositionC MakePosition(const Position& prism, int coordinateClass) {
  SDI::PositionC position = ABLEx::MakeEnteredPosition(prism.Design.x, prism.Design.y, prism.Design.z);
  position.SetCoordinateClass(coordinateClass);
  position.SetQuality(prism.GetQuality());
  return position;
}

void ExchangeMeasConfig(FieldsC& fields, TPI::MeasConfigC& config, bool& fovReduct) {
  int atr = config.GetATRMode(), visibility = config.GetATRVisibility(), mode = config.GetEDMMode(),
      kind = config.GetEDMKind(), count = config.GetAvgNumber();
  fields("AtrMode", V::VT_UShort, atr);
  fields("LowVisMode", V::VT_UShort, visibility);
  fields("AtrFovReductOn", fovReduct);
  fields("MeasMode", V::VT_UShort, mode);
  fields("EdmKind", V::VT_UShort, kind);
  fields("EdmAvgNr", V::VT_UShort, count);
  if (fields.IsWriting()) return;
  config.SetEDMKind(kind);
  config.SetEDMMode(mode);
  config.SetATRMode(atr);
  config.SetATRVisibility(visibility);
  config.SetAvgNumber(count);
}

void ExchangePosition(FieldsC& fields, Position& position) {
  StringC reflector = position.MeasConfig.GetReflectorName();
  float height = position.MeasConfig.GetReflectorHeight();
  fields("Name", position.Name);
  fields("E", V::VT_Real, position.Design.x, V::U_Length);
  fields("N", V::VT_Real, position.Design.y, V::U_Length);
  fields("H", V::VT_Real, position.Design.z, V::U_Length);
  fields("LastE", V::VT_Real, position.Last.x, V::U_Length);
  fields("LastN", V::VT_Real, position.Last.y, V::U_Length);
  fields("LastH", V::VT_Real, position.Last.z, V::U_Length);
  fields("AlignmentAz", V::VT_Real, position.AlignmentAz, V::U_Angle);
  fields("IsMaster", position.IsMaster);
  fields("ReflectorName", reflector);
  fields("ReflectorHt", V::VT_Float, height, V::U_Length);
  if (!fields.IsWriting()) position.SetReflectorByName(reflector);
  ExchangeMeasConfig(fields, position.MeasConfig, position.AtrFovReduct);
  position.MeasConfig.SetReflectorHeight(height);
}

constexpr const char* RECORD_Position = "FarwatchPoint";

// A point of its own in the job. It never outranks the coordinates that a point of that id has there already.
ODM::DbTechnicalPointRefC CreatePoint(ODM::DbDatabaseC& job, const Position& position) {
  const bool isNew = job.FindPoint(position.Name).IsNull();
  const int rank = isNew ? SDI::PositionC::CC_Control : SDI::PositionC::CC_Estimated;
  return ODM::CreateTechnicalPoint(job, position.Name, MakePosition(position, rank), Now());
}

void UpdatePoint(ODM::DbDatabaseC& job, Position& position) {
  position.FollowPoint();
  if (!IsIn(job, position.Point) || position.Point->GetPointId() != position.Name)
    return position.TakePoint(CreatePoint(job, position));
  const GMPEx::Point known(position.Point->GetPosition());
  if (std::isnan(position.Design.z)) position.Design.z = known.z;  // it came from a set without heights
  const int former = position.Point->GetCoordinateClass();
  const int rank = former == SDI::PositionC::CC_Estimated ? former : int(SDI::PositionC::CC_Control);
  if (former != rank) {  // what was measured stays as it is, for the reports; the prism has a copy of it
    SDI::PositionC place = position.Point->GetPosition();
    place.SetCoordinateClass(rank);
    position.Point = ODM::CreateTechnicalPoint(job, position.Name, place, Now());
  }
  if (!IsSamePlace(known, position.Design)) ABL::MovePoint(position.Point, MakePosition(position, rank));
  position.TakePoint(position.Point);
}

// "Dam_09" goes on with "Dam_10", "Dam" with "Dam_01".
StringC GetNextName(const StringC& name) {
  const std::wstring text = name.str();
  const size_t digits = text.size() - (text.find_last_not_of(L"0123456789") + 1);
  if (digits == 0 || digits > 9) return name.Left(13) + L"_01";
  const std::wstring number = std::to_wstring(std::stol(text.substr(text.size() - digits)) + 1);
  return text.substr(0, text.size() - digits) + std::wstring(digits - std::min(digits, number.size()), L'0') + number;
}

void DeleteRecord(ODM::DbApplicationRefC record) {
  for (auto result : record->GetPointResults().Select()) result.Delete();
  record.Delete();
}

// Points that a failed write has made are gone again, and not deleted by anybody.
bool WriteOrKeepPoints(ODM::DbDatabaseC& job, const PositionSet& set, const std::function<bool()>& write) {
  std::vector<std::pair<PositionPtr, ODM::DbTechnicalPointRefC>> former;
  for (const PositionPtr& position : set.Positions) former.emplace_back(position, position->Point);
  if (ABL::CorrectPoints(&job, write)) return true;
  for (const auto& [position, point] : former) position->Point = point;
  return false;
}

// Also where surfaces are measured now.
StringC GetLastPrism() {
  TPI::MeasConfigC inForce;
  inForce.Get();
  inForce.SetEDMKind(SDI::TPSMeasDataC::EK_IR);
  return inForce.GetReflectorName();
}

void Tell(ODM::DbDatabaseC* job, const ODM::DbErrorC& error) { ABL::TransactionManagerC(job).HandleError(error); }
}

// ---- Reading

StringC PositionSetModel::GetName(const ODM::DbApplicationRefC& record) {
  ODM::DbGenericResultAccessorC settings;
  return settings.AttachSettings(record, false) ? settings.GetText("Name") : StringC();
}

std::vector<ODM::DbApplicationRefC> PositionSetModel::GetRecords() const {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job ? GetRecords(*job) : std::vector<ODM::DbApplicationRefC>();
}
std::vector<ODM::DbApplicationRefC> PositionSetModel::GetRecords(ODM::DbDatabaseC& job) const {
  ODM::DbApplicationNameFilterC isSet(GetSetTypeName(), WPX_APP_ID);
  const ODM::DbApplicationFilterListC filters{&isSet};
  std::vector<ODM::DbApplicationRefC> records;
  for (const auto& record : ODM::DbApplicationExtentC(job).Select(&filters)) records.push_back(record);
  return records;
}

PositionSetModel::ResultT PositionSetModel::Load(const StringC& name) {
  const auto records = GetRecords();
  if (records.empty()) return E_NoSet;
  const auto found = name.IsEmpty() ? records.begin() : std::ranges::find(records, name, GetName);
  return found == records.end() ? E_Failed : LoadFromApplication(*found);
}

PositionSetModel::ResultT PositionSetModel::Reload() { return m_set ? LoadFromApplication(m_set->Record) : E_NoSet; }

PositionSetModel::ResultT PositionSetModel::LoadFromApplication(const ODM::DbApplicationRefC& record) {
  if (!record.IsValid()) return E_Failed;
  try {
    const auto set = CreateSet();
    set->Record = record;
    NamedRecordC settings(GetRecordName());
    const bool hasSettings = settings.AttachSettings(record, false);
    const StringC usualReflector = hasSettings ? settings.GetText("DfltReflector") : StringC();
    ODM::DbPointResRolenameFilterC isPosition(GetPositionRoleName());
    const ODM::DbPointResultFilterListC filters{&isPosition};
    uint32_t newest = 0;
    for (const auto& result : record->GetPointResults().Select(&filters))
      newest = std::max(newest, result.GetUniqueId());
    for (const auto& result : record->GetPointResults().Select(&filters)) {
      auto point = result->GetTechnicalPoint();
      auto position = std::make_shared<Position>();
      position->MeasConfig.SetReflector(usualReflector);  // stays where the instrument does not have its own
      if (NamedRecordC fields(RECORD_Position); fields.Attach(result, false)) {
        FieldsC reading(fields, false);
        ExchangePosition(reading, *position);
      }
      if (!point.IsValid()) {
        point = ODM::FindAnew(*record->GetDatabase(), position->Name, newest, SDI::PositionC::CCF_Control);
        if (point.IsValid() && IsElsewhere(position->Design, GMPEx::Point(point->GetPosition())))
          set->Anew.push_back(position->Name);
      }
      if (!point.IsValid() || (point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) {
        set->Deleted.push_back(point.IsValid() ? point->GetPointId() : position->Name);
        continue;
      }
      if (point->GetPointId().IsEmpty()) continue;
      position->Record = result;
      const GMPEx::Point stored = position->Design;
      position->TakePoint(point);                                     // it may have got another id since
      if (std::isnan(position->Design.x)) position->Design = stored;  // of satellites, and the job has no grid
      set->Positions.push_back(std::move(position));
    }
    if (hasSettings) {
      FieldsC reading(settings, false);
      ExchangeSet(reading, *set);
    }
    m_set = set;
    return E_Ok;
  } catch (const ODM::DbErrorC& error) {
    Tell(ABL::GetMeasJob(), error);
    return E_Failed;
  }
}

// ---- Writing

void PositionSetModel::CreateNew() {
  m_set = CreateSet();
  ApplyDefaults(*m_set);
  m_set->Name = MakeUniqueSetName();
}

bool PositionSetModel::ExistsSet(const StringC& name) const {
  return std::ranges::any_of(GetRecords(), [&](const ODM::DbApplicationRefC& record) {
    return GetName(record) == name && !(m_set && m_set->Record == record);
  });
}

StringC PositionSetModel::MakeUniqueSetName(const StringC& proposed) const {
  const auto* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  StringC name = proposed.IsEmpty() && job ? job->GetJobName() : proposed;
  const auto records = GetRecords();
  while (std::ranges::find(records, name, GetName) != records.end()) name = GetNextName(name);
  return name;
}

bool PositionSetModel::Save() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!m_set || !job || m_set->Name.IsEmpty() || ExistsSet(m_set->Name)) return false;
  return WriteOrKeepPoints(*job, *m_set, [&] { return Write(*m_set, *job); });
}

bool PositionSetModel::StoreCopy(const StringC& name) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!m_set || !job || name.IsEmpty()) return false;
  const auto records = GetRecords();
  const auto older = std::ranges::find(records, name, GetName);
  m_set->Name = name;
  return StoreInPlaceOf(older == records.end() ? RecordsT() : RecordsT{*older}, *job);
}

bool PositionSetModel::StoreAsOnly() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return m_set && job && !m_set->Name.IsEmpty() && StoreInPlaceOf(GetRecords(), *job);
}

bool PositionSetModel::StoreInPlaceOf(const RecordsT& older, ODM::DbDatabaseC& job) {
  m_set->Record.Reset();
  for (const PositionPtr& position : m_set->Positions) position->Record.Reset();
  return WriteOrKeepPoints(job, *m_set, [&] {
    for (const auto& record : older) DeleteRecord(record);
    return Write(*m_set, job);
  });
}

bool PositionSetModel::Delete() {
  return m_set && m_set->Record.IsValid() && ABL::WriteToJob(ABL::GetMeasJob(), [&] {
           DeleteRecord(m_set->Record);
           return true;
         });
}

bool PositionSetModel::Write(PositionSet& set, ODM::DbDatabaseC& job) const {
  if (!IsIn(job, set.Record)) set.Record = ABLEx::CreateApplicationEntry(job, GetSetTypeName());
  SDI::VersionC version;
  if (ABL::AppConfigModelC::ReadAppVersion(WPX_APP_ID, version)) set.Record->SetVersion(version.GetNumber());
  set.Record->SetModificationTime(Now());
  WritePositions(set, job);
  NamedRecordC fields(GetRecordName());
  if (!fields.AttachSettings(set.Record)) return false;
  FieldsC writing(fields, true);
  ExchangeSet(writing, set);
  return true;
}

void PositionSetModel::WritePositions(PositionSet& set, ODM::DbDatabaseC& job) const {
  set.FollowPoints();
  set.DropDeleted();  // else they would come back
  for (auto stored : set.Record->GetPointResults().Select()) {
    const bool isKept = std::ranges::any_of(set.Positions, [&](const auto& p) { return p->Record == stored; });
    if (!isKept) stored.Delete();
  }
  for (const PositionPtr& position : set.Positions) {
    UpdatePoint(job, *position);
    if (!IsIn(job, position->Record)) {
      position->Record = job.Create<ODM::DbPointResultC>();
      position->Record->SetRoleName(GetPositionRoleName());
      position->Record->SetApplication(set.Record);
    }
    position->Record->SetTechnicalPoint(position->Point);
    position->Record->SetTime(Now());
    NamedRecordC fields(RECORD_Position);
    fields.Attach(position->Record);
    FieldsC writing(fields, true);
    ExchangePosition(writing, *position);
  }
}

void PositionSetModel::ExchangeSet(FieldsC& fields, PositionSet& set) const {
  auto count = static_cast<int>(set.Positions.size());
  fields("Name", set.Name);
  fields("PtsCount", V::VT_UShort, count);
  fields("UseTwoFaces", set.UseTwoFaces);
  fields("StoreMeasPoint", set.StoreMeasPoint);
  fields("PositToLast", set.PositToLast);
  fields("ShowMeasErrors", set.ShowMeasErrors);
  fields("MeasErrTimeout", V::VT_Short, set.MeasErrorTimeout);
  fields("DfltReflector", set.DfltReflector);
  fields("DfltReflectorHt", V::VT_Float, set.DfltReflectorHt, V::U_Length);
  set.MeasErrorTimeout = std::max(set.MeasErrorTimeout, 0);
  ExchangeOwn(fields, set);
}

StringC GetDeletedText(const PositionSet& set) {
  StringC text;
  for (const auto& [message, names] : {std::pair(M_POINTS_DELETED, &set.Deleted), {M_POINTS_ANEW, &set.Anew}}) {
    StringC list;
    for (const StringC& name : *names) list += (list.IsEmpty() ? L"" : L", ") + name;
    if (!list.IsEmpty()) text += (text.IsEmpty() ? L"" : L"\n") + Text(message, list);
  }
  return text;
}

void TellDeleted(const PositionSet& set) {
  constexpr int message = 9998;
  const StringC text = GetDeletedText(set);
  if (!text.IsEmpty()) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, message, text);
}

bool FollowAndTell(PositionSet& set) {
  set.FollowPoints();
  if (!set.DropDeleted()) return false;
  TellDeleted(set);
  return true;
}

void WriteLastPlace(const Position& position) {
  NamedRecordC fields(RECORD_Position);
  if (!fields.Attach(position.Record, false)) return;
  fields.SetText("Name", position.Name);  // a point that is deleted and typed anew is found by it
  if (position.Point.IsValid()) position.Record->SetTechnicalPoint(position.Point);  // then it may get another id, too
  fields.SetNumber("LastE", position.Last.x, V::U_Length);
  fields.SetNumber("LastN", position.Last.y, V::U_Length);
  fields.SetNumber("LastH", position.Last.z, V::U_Length);
}

// ---- Sets to watch

std::shared_ptr<MonitoringSet> MonitoringModel::GetMonitoringSet() const {
  return std::dynamic_pointer_cast<MonitoringSet>(GetSet());
}
std::shared_ptr<PositionSet> MonitoringModel::CreateSet() const { return std::make_shared<MonitoringSet>(); }
const wchar_t* MonitoringModel::GetSetTypeName() const { return L"WP_Set"; }
const char* MonitoringModel::GetPositionRoleName() const { return "WP_SetPos"; }
const char* MonitoringModel::GetRecordName() const { return "FarwatchSet"; }

void MonitoringModel::ApplyDefaults(PositionSet& set) const {
  auto& monitoring = dynamic_cast<MonitoringSet&>(set);
  monitoring = LoadMonitoringSetConfig();
  set.DfltReflector = GetLastPrism();
  monitoring.MeasConfig.SetReflector(set.DfltReflector);
}

void MonitoringModel::ExchangeOwn(FieldsC& fields, PositionSet& set) const {
  auto& own = dynamic_cast<MonitoringSet&>(set);
  own.AsSolid = own.AsSolid && own.PositToLast;
  fields("AsSolid", own.AsSolid);
  fields("Blunder", V::VT_Float, own.Blunder, V::U_Length);
  fields("UseBlunder", own.UseBlunder);
  fields("BackupOn", own.BackupOn);
  if (!fields.IsWriting()) own.AtrFovReduct = true;  // of sets that do not say it
  ExchangeMeasConfig(fields, own.MeasConfig, own.AtrFovReduct);
  fields("SleepOn", own.SleepOn);
  fields("SleepSeconds", V::VT_Long, own.SleepSeconds);
  fields("AlignmentAz", V::VT_Real, own.AlignmentAz, V::U_Angle);
  fields("TolRefTime", V::VT_Long, own.TolRefTime);
  for (int kind = ToleranceCollection::TK_2D; kind <= ToleranceCollection::TK_Length; ++kind) {
    float value = own.Tolerances.Get(kind).value_or(NO_TOLERANCE);
    fields((std::string("Tol") + ToleranceCollection::GetFieldName(kind)).c_str(), V::VT_Float, value, V::U_Length);
    own.Tolerances.Set(kind, value < NO_TOLERANCE ? std::optional(value) : std::nullopt);
  }
  ExchangeSegments(fields, own);
}

void MonitoringModel::ExchangeSegments(FieldsC& fields, MonitoringSet& set) {
  SegmentDefinition& segments = set.Segments;
  fields("SegmentsCreation", V::VT_Short, segments.Creation);
  fields("SegmentsPrefix", segments.Prefix);
  ODM::DbGenericResultAccessorC& record = fields.GetRecord();
  const auto key = [](int index, int end) { return StrFormatA("Seg%02dPt%d", index, end); };
  const auto nameKey = [](int index, int end) { return StrFormatA("Seg%02dId%d", index, end); };
  if (!fields.IsWriting()) {
    const auto find = [&](const V& point, const std::string& name) {
      const PositionPtr found = set.Positions.FindByPoint(point.GetTechPointRef());
      const StringC former = record.GetText(name.c_str());
      const bool isGone = std::ranges::find(set.Deleted, former) != set.Deleted.end();
      return found || isGone ? found : set.Positions.FindByName(former);  // deleted and typed anew
    };
    V a, b;
    for (int i = 0; segments.Creation == SegmentDefinition::SC_Selected && record.ReadValue(key(i, 1).c_str(), a) &&
                    record.ReadValue(key(i, 2).c_str(), b);
         ++i) {
      const PositionPtr from = find(a, nameKey(i, 1)), to = find(b, nameKey(i, 2));
      if (from && to) segments.Segments.push_back(std::make_shared<Segment>(Segment{from, to}));
    }
    const bool isNoneChosen = segments.Creation == SegmentDefinition::SC_Selected && segments.Segments.empty();
    segments.Rebuild(set.Positions);
    if (isNoneChosen)
      for (const SegmentPtr& segment : segments.Segments) segment->Enabled = false;
    return;
  }
  segments.Rebuild(set.Positions);
  for (int i = 0; record.GetResult()->RemoveField(key(i, 1).c_str()); ++i)
    for (const std::string& field : {key(i, 2), nameKey(i, 1), nameKey(i, 2)})
      record.GetResult()->RemoveField(field.c_str());
  if (segments.Creation != SegmentDefinition::SC_Selected) return;
  int count = 0;
  for (const SegmentPtr& segment : segments.Segments) {
    if (!segment->Enabled) continue;
    for (const auto& [end, prism] : {std::pair(1, segment->A), {2, segment->B}}) {
      record.StoreValue(key(count, end).c_str(), V(prism->Point));
      record.SetText(nameKey(count, end).c_str(), prism->Name);
    }
    ++count;
  }
}

// ---- Sets for the station

std::shared_ptr<ResectionSet> ResectionModel::GetResectionSet() const {
  return std::dynamic_pointer_cast<ResectionSet>(GetSet());
}
std::shared_ptr<PositionSet> ResectionModel::CreateSet() const { return std::make_shared<ResectionSet>(); }
const wchar_t* ResectionModel::GetSetTypeName() const { return L"WP_StationWizard"; }
const char* ResectionModel::GetPositionRoleName() const { return "WP_StationWizardPos"; }
const char* ResectionModel::GetRecordName() const { return "ResectionSet"; }

void ResectionModel::ApplyDefaults(PositionSet& set) const {
  dynamic_cast<ResectionSet&>(set) = LoadResectionSetConfig();
}

void ResectionModel::ExchangeOwn(FieldsC& fields, PositionSet& set) const {
  auto& own = dynamic_cast<ResectionSet&>(set);
  StringC recurrence(own.SchRecurrenceCfg);
  fields("Method", V::VT_UShort, own.Method);
  fields("ScheduleMethod", V::VT_Long, own.ScheduleMethod);
  fields("SchStart", V::VT_Real, own.SchStart, V::U_Time);
  if (fields.IsWriting())
    fields.GetRecord().StoreValue("SchRecurrenceCfg", V(own.SchRecurrenceCfg.c_str()));
  else
    fields("SchRecurrenceCfg", recurrence);
  own.SchRecurrenceCfg = recurrence.ToAscii();
  fields("ShowResults", own.ShowResults);
  fields("CQ_On", own.CQ_On);
  fields("TolOri", V::VT_Real, own.TolOri);
  fields("TolPos", V::VT_Float, own.TolPos);
  fields("TolHeight", V::VT_Float, own.TolHeight);
  fields("MinReflectors", V::VT_UShort, own.MinReflectors);
  fields("CalcScale", own.CalcScale);
}

void ResectionModel::LoadLatest() {
  if (Load({}) != E_Ok && !ImportFromPreviousJob()) {
    CreateNew();
    GetSet()->Name = GetSetTypeName();
  }
  GetSet()->DfltReflector = GetLastPrism();
}

bool ResectionModel::ImportFromPreviousJob() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  JobPlaceT place;
  LoadResectionSetConfig(&place);
  ABL::JobHelperC previous;
  if (!job || place.Name.IsEmpty() || !previous.Open(place.Name, ABL::AppSystemInfoC::eDevicesT(place.Device)) ||
      previous.GetDatabase() == job || ODM::HasOtherCoordSystem(*previous.GetDatabase()))
    return false;
  const auto records = GetRecords(*previous.GetDatabase());
  if (records.empty() || records.front()->GetModificationTime() < Now() - OLDEST_SETUP ||
      LoadFromApplication(records.front()) != E_Ok)
    return false;
  for (const PositionPtr& position : GetSet()->Positions) {
    // Control points that this job has count as they stand here, others as the office has corrected them since.
    constexpr double corrected = 1;  // further away is another point of that name
    position->Point = job->FindTechnicalPoint(position->Name, SDI::PositionC::CCF_Control);
    if (position->Point.IsValid())
      position->Design = GMPEx::Point(position->Point->GetPosition());
    else if (const auto mark = TBL::STP::SetupHelperC::FindInDataJob(position->Name);
             mark.GetCoordinateClass() == SDI::PositionC::CC_Control &&
             mark.GetNumOfDimensions() >= (std::isnan(position->Design.z) ? 2 : 3) &&
             GetDistance(position->Design, GMPEx::Point(mark)) < corrected)
      position->Design = GMPEx::Point(mark);
  }
  return StoreCopy(GetSet()->Name);
}

// ---- Cycles, jobs

uint32_t DbMonitoringMeasResultAccessor::GetSetUniqueId() const {
  V value;
  return ReadValue("SetUniqueId", value) ? static_cast<uint32_t>(value.GetULong()) : ODM::NULL_ID;
}
void DbMonitoringMeasResultAccessor::SetSetUniqueId(uint32_t id) { StoreValue("SetUniqueId", {V::VT_ULong, id}); }
int DbMonitoringMeasResultAccessor::GetSetCount() const {
  V value;
  return ReadValue("SetCount", value) ? static_cast<int>(value.GetLong()) : 0;
}
void DbMonitoringMeasResultAccessor::SetSetCount(int count) { StoreValue("SetCount", {V::VT_ULong, count}); }
double DbMonitoringMeasResultAccessor::GetSetBack() const {
  V value;
  return ReadValue("ClockSetBack", value) ? value.GetReal() : 0;
}
void DbMonitoringMeasResultAccessor::SetSetBack(double days) { StoreValue("ClockSetBack", {V::VT_Real, days}); }

bool CreateNextMeasJob() {
  constexpr int longestName = 29, lastNumber = 256;
  const auto* system = ABL::AppSystemInfoC::Instance();
  const auto* current = system->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  const auto device = system->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob);
  if (!current) return false;
  StringC name;
  int number = 0;
  do name.Format(L"%s_%02X", current->GetJobName().Left(longestName), ++number);
  while (number < lastNumber && ODMEx::DbJob::Exists(name, device));
  ABL::JobModelC next(device);
  next.SetName(name);
  return ABL::JobManagementControllerC::CreateNewJob(&next, true) &&
         QTN_ASSERT(ABL::JobComboBoxC::ActivateJob(&next.GetDBInfo(), device));
}
}
