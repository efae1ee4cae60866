#include "ABL_Texts.h"
#include "SystemArchives.h"
#include "app/AppSystemInfo.h"
#include "app/Deletion.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Archive.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "base/TestHost.h"
#include "gui/Message.h"
#include "job/Values.h"
#include "points/Codes.h"
#include "points/Corners.h"

namespace ABL {
namespace {
using FeatureT = ODM::DbFeatureC;
constexpr unsigned SIGHTS = SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Navigated;

StringC GetCodeName(const ODM::DbFeatureRefC& feature) {
  const auto codes = QVB::ReadCodes(feature);
  return codes.empty() ? StringC() : codes.back().name;
}

// With which it was measured now: one that it has from before says nothing about the lines that it belongs to.
StringC GetCodeOfSight(const ODM::DbTechnicalPointRefC& point) {
  StringC code;
  for (const auto& given : point->GetCodeInstances().Select())
    if (!(given->GetTime() < point->GetTime()) && given->GetCodeDescriptor().IsValid())
      code = given->GetCodeDescriptor()->GetName();
  return code;
}

ODM::DbFeatureRefC Begin(ODM::DbDatabaseC* job, const StringC& name, const StringC& code, int kind) {
  ODM::DbFeatureRefC feature;
  const bool isMade = WriteToJob(job, [&] {
    feature = job->Create<FeatureT>();
    feature->SetName(name);
    feature->SetFeatureKind(kind);
    feature->SetTime(BSS::ClockC::Instance().Now());
    if (code.IsEmpty()) return true;
    auto descriptor = FindCode(*job, code, ODM::DbCodeDescriptorC::LINE_CODES);
    if (descriptor.IsNull()) {
      descriptor = job->Create<ODM::DbCodeDescriptorC>();
      descriptor->SetName(code);
      descriptor->SetCodeKind(ODM::DbCodeDescriptorC::CK_Line);
    }
    job->Add(ODM::DbCodeInstanceC(descriptor))->SetOwner(feature);
    return true;
  });
  return isMade ? feature : ODM::DbFeatureRefC();
}

// Who gives one corner after the other its code leaves it out of what stands beside the shape: the next station, say.
bool StandsBeside(const ODM::DbFeatureRefC& feature, const StringC& code, const ODM::DbTechnicalPointRefC& uncoded) {
  const auto points = GetPoints(feature);
  const bool isCorner = std::ranges::find(points, uncoded->GetAbstractPoint()) != points.end();
  if (code.IsEmpty() || isCorner || points.size() < 2) return false;
  return std::all_of(points.end() - 2, points.end(), [&](const auto& point) {
    const auto sight = feature->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SIGHTS);
    return sight.IsValid() && GetCodeOfSight(sight) == code;
  });
}

// The lines and areas that each app is measuring stand in their job: after a restart it goes on with them.
constexpr const char* LINES_OF_APPS = "LinesOfApps";

void WriteOfApp(ODM::DbDatabaseC* job, int appId, const std::vector<ODM::DbFeatureRefC>& features) {
  WriteToJob(job, [&] {
    auto record = job->FindGenericResult(LINES_OF_APPS);
    if (!record.IsValid()) record = job->Add(ODM::DbGenericResultC(LINES_OF_APPS, 2));
    record->SetField(std::to_string(appId).c_str(), ODM::DbVariantC(WriteNumbers(features)));
    return true;
  });
}

void AddOnce(std::vector<Ptr<ODM::DbDatabaseC>>& jobs, ODM::DbDatabaseC* job) {
  if (std::find(jobs.begin(), jobs.end(), job) == jobs.end()) jobs.emplace_back(job);
}

// "Kerb 3" after "Kerb 2": the first free number.
StringC NextName(ODM::DbDatabaseC& job, const StringC& code) {
  for (int number = 1;; ++number) {
    const StringC name = code + StringC(L" ") + StringC(std::to_wstring(number));
    if (job.FindFeature(name, FeatureT::LINES | FeatureT::AREAS).IsNull()) return name;
  }
}

ODM::DbFeatureRefC Open(std::vector<ODM::DbFeatureRefC>& open, const ODM::DbFeatureRefC& feature) {
  if (feature.IsNull()) return feature;
  open.push_back(feature);
  GUI::ShowInfo(Text(TXT_LineGoesOn, feature->GetName()));
  return feature;
}
// The one before it is done.
ODM::DbFeatureRefC OpenNext(std::vector<ODM::DbFeatureRefC>& open, const StringC& code, int kind) {
  ODM::DbDatabaseC* job = GetMeasJob();
  if (!job || code.IsEmpty()) return {};
  std::erase_if(open, [&](const auto& one) { return GetCodeName(one) == code; });
  return Open(open, Begin(job, NextName(*job, code), code, kind));
}
}

std::vector<ODM::DbFeatureRefC> AskLinesToLeave(const ODM::DbTechnicalPointRefC& point, const StringC& former,
                                                const StringC& code) {
  if (former.IsEmpty() || former == code) return {};
  auto features = GetWithPoint(point);
  std::erase_if(features, [&](const auto& one) { return GetCodeName(one) != former; });
  if (features.empty()) return {};
  using BoxT = GUI::MessageDialogC;
  const int answer =
      GUI::ShowMessage(BoxT::MT_Question, 0, Text(TXT_AskLeave, point->GetPointId(), ListNames(features)),
                       BoxT::MBR_Yes | BoxT::MBR_No, BoxT::MBR_No);
  return answer == BoxT::MBR_Yes ? features : std::vector<ODM::DbFeatureRefC>();
}

void LeaveLines(const ODM::DbTechnicalPointRefC& point, const std::vector<ODM::DbFeatureRefC>& features) {
  for (const auto& feature : features) {
    if (!feature.IsValid()) continue;  // deleted while the user was asked
    for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
      LinesAreasManagerC::RemoveCorner(feature, one);
  }
}

void QuickFeatureC::Load() {
  CPI::TemporaryArchiveC archive(0, SAK_QuickFeature);
  if (archive.Open()) archive.Read(m_lineCode) && archive.Read(m_areaCode);
}
void QuickFeatureC::SetLineCode(const StringC& code) { m_lineCode = code; }
void QuickFeatureC::SetAreaCode(const StringC& code) { m_areaCode = code; }
const StringC& QuickFeatureC::GetLineCode() const { return m_lineCode; }
const StringC& QuickFeatureC::GetAreaCode() const { return m_areaCode; }
bool QuickFeatureC::Store() {
  CPI::TemporaryArchiveC archive(0, SAK_QuickFeature);
  return archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION) && archive.Write(m_lineCode) && archive.Write(m_areaCode) &&
         archive.Store();
}

LinesAreasManagerC::LinesAreasManagerC() { m_jobObserver.Attach(AppSystemInfoC::Instance()->GetSubject()); }
LinesAreasManagerC* LinesAreasManagerC::Instance() {
  static LinesAreasManagerC& manager = *new LinesAreasManagerC;
  static const bool reset = (BSS::TestHostC::AtReset([] {
                               manager.m_lines.clear();
                               manager.m_areas.clear();
                               manager.m_jobsOfApps.clear();
                             }),
                             true);
  (void)reset;
  return &manager;
}
void LinesAreasManagerC::OnJobChanged(int mode, int before) {
  if (mode != AppSystemInfoC::JM_MeasJob || before == 0) return;
  m_lines.clear();
  m_areas.clear();
}

unsigned LinesAreasManagerC::GetOpenLineCount() const { return unsigned(m_lines.size()); }
unsigned LinesAreasManagerC::GetOpenAreaCount() const { return unsigned(m_areas.size()); }
ODM::DbFeatureRefC LinesAreasManagerC::GetOpenLine(unsigned i) const {
  return i < m_lines.size() ? m_lines[i] : ODM::DbFeatureRefC();
}
ODM::DbFeatureRefC LinesAreasManagerC::GetOpenArea(unsigned i) const {
  return i < m_areas.size() ? m_areas[i] : ODM::DbFeatureRefC();
}
ODM::DbFeatureRefC LinesAreasManagerC::OpenLine(ODM::DbDatabaseC* job, const StringC& name, const StringC& code) {
  return Open(m_lines, Begin(job, name, code, FeatureT::FK_Line3D));
}
ODM::DbFeatureRefC LinesAreasManagerC::OpenArea(ODM::DbDatabaseC* job, const StringC& name, const StringC& code) {
  return Open(m_areas, Begin(job, name, code, FeatureT::FK_Area));
}
bool LinesAreasManagerC::CloseLine(const ODM::DbFeatureRefC& line) { return std::erase(m_lines, line) > 0; }
bool LinesAreasManagerC::CloseArea(const ODM::DbFeatureRefC& area) { return std::erase(m_areas, area) > 0; }

void LinesAreasManagerC::KeepForApp(int appId, const ODM::DbFeatureRefC& feature) {
  if ((!CloseLine(feature) && !CloseArea(feature)) || !feature.IsValid()) return;  // the user may delete any of them
  auto features = GetOfApp(appId);
  const StringC code = GetCodeName(feature);
  std::erase_if(features, [&](const auto& one) {
    // A pond and its bank may begin together. A house that was an area is done when the next one begins as a line.
    const bool isOver = !code.IsEmpty() && !GetPoints(one).empty();
    return GetCodeName(one) == code && (isOver || one->GetFeatureKind() == feature->GetFeatureKind());
  });
  features.push_back(feature);
  GiveToApp(appId, features);
}
void LinesAreasManagerC::KeepOpenForApp(int appId) {
  while (!m_lines.empty()) KeepForApp(appId, ODM::DbFeatureRefC(m_lines.front()));
  while (!m_areas.empty()) KeepForApp(appId, ODM::DbFeatureRefC(m_areas.front()));
}
std::vector<ODM::DbFeatureRefC> LinesAreasManagerC::GetOfApp(int appId) const {
  ODM::DbDatabaseC* job = AppSystemInfoC::Instance()->GetJobInfo(AppSystemInfoC::JM_MeasJob) ? GetMeasJob() : nullptr;
  const auto record = job ? job->FindGenericResult(LINES_OF_APPS) : ODM::DbGenericResultRefC();
  ODM::DbVariantC numbers;
  if (!record.IsValid() || !record->GetField(std::to_string(appId).c_str(), numbers)) return {};
  return ReadNumbers<FeatureT>(*job, numbers.GetString());
}
void LinesAreasManagerC::GiveToApp(int appId, std::vector<ODM::DbFeatureRefC> features) {
  ODM::DbDatabaseC* job = GetMeasJob();
  if (!job) return;
  AddOnce(m_jobsOfApps[appId], job);
  WriteOfApp(job, appId, features);
}
void LinesAreasManagerC::TellShapeOf(const ODM::DbTechnicalPointRefC& point) {
  if (point.IsValid() && point == m_joined.point && !m_joined.features.empty())
    GUI::ShowInfo(Text(TXT_StoredIn, point->GetPointId(), ListNames(m_joined.features)));
}
// The house is done: the fence begun before goes on, and without one this may be a tree.
ODM::DbFeatureRefC LinesAreasManagerC::GetLastOfApp(int appId) const {
  const auto features = GetOfApp(appId);
  const auto last = std::find_if_not(features.rbegin(), features.rend(), IsBackAtBeginning);
  return last != features.rend() ? *last : ODM::DbFeatureRefC();
}
bool LinesAreasManagerC::AddPoint(int appId, const ODM::DbTechnicalPointRefC& point) {
  if (m_joined.point != point) m_joined = {point, {}, {}};  // another app may have lines for it, too
  const auto features = GetOfApp(appId);
  if (features.empty() || !point.IsValid() || point->GetPosition().GetNumOfDimensions() < 2) return true;
  AddOnce(m_jobsOfApps[appId], point->GetDatabase());
  const StringC code = GetCodeOfSight(point);
  const auto last = GetLastOfApp(appId);
  for (const auto& one : features) {
    const StringC own = GetCodeName(one);
    const bool hasCodes = !code.IsEmpty() && !own.IsEmpty();
    if (hasCodes ? code != own : one != last || StandsBeside(one, own, point)) continue;
    if (code.IsEmpty() && !HasPoint(one, point)) m_joined.withoutCode.push_back(one);
    if (!AddCorner(one, point)) return false;
    if (std::ranges::find(m_joined.features, one) == m_joined.features.end()) m_joined.features.push_back(one);
  }
  return true;
}
std::vector<ODM::DbFeatureRefC> LinesAreasManagerC::GetJoinedWithoutCode(const ODM::DbTechnicalPointRefC& point) const {
  return point == m_joined.point ? m_joined.withoutCode : std::vector<ODM::DbFeatureRefC>();
}
void LinesAreasManagerC::MoveToLinesOfCode(int appId, const ODM::DbTechnicalPointRefC& point, const StringC& code,
                                           const std::vector<ODM::DbFeatureRefC>& from) {
  std::vector<ODM::DbFeatureRefC> joined;
  const bool isDone = WriteToJob(point->GetDatabase(), [&] {
    LeaveLines(point, from);
    for (const auto& one : GetOfApp(appId)) {
      if (GetCodeName(one) != code || IsBackAtBeginning(one)) continue;
      if (!AddCorner(one, point)) return false;
      joined.push_back(one);
    }
    return true;
  });
  const StringC id = point->GetPointId();
  if (isDone)
    GUI::ShowInfo(joined.empty() ? HostText(HOST_PointStored, id) : Text(TXT_StoredIn, id, ListNames(joined)));
}
void LinesAreasManagerC::EndApp(int appId) {
  if (!GetOfApp(appId).empty()) AddOnce(m_jobsOfApps[appId], GetMeasJob());  // of before a power cut, too
  for (const auto& job : m_jobsOfApps[appId]) WriteOfApp(job.p, appId, {});
  m_jobsOfApps.erase(appId);
}

int LinesAreasManagerC::AddPointToLine(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& line,
                                       ODM::DbDatabaseC*) {
  return AddCorner(line, point) ? AR_Ok : AR_Error;
}
int LinesAreasManagerC::AddPointToArea(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& area,
                                       ODM::DbDatabaseC*) {
  return AddCorner(area, point) ? AR_Ok : AR_Error;
}

ODM::DbFeatureRefC LinesAreasManagerC::BeginLine(ODM::DbDatabaseC* job, const StringC& code) {
  return job ? Begin(job, NextName(*job, code), code, FeatureT::FK_Line3D) : ODM::DbFeatureRefC();
}
ODM::DbFeatureRefC LinesAreasManagerC::BeginQuickLine() {
  QuickFeatureC quick;
  quick.Load();
  return OpenNext(m_lines, quick.GetLineCode(), FeatureT::FK_Line3D);
}
ODM::DbFeatureRefC LinesAreasManagerC::BeginQuickArea() {
  QuickFeatureC quick;
  quick.Load();
  return OpenNext(m_areas, quick.GetAreaCode(), FeatureT::FK_Area);
}
}
