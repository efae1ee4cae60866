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
#include "geometry/Line.h"
#include "gui/Message.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"
#include "points/Codes.h"
#include "points/Corners.h"

namespace ABL {
namespace {
using FeatureT = ODM::DbFeatureC;
constexpr unsigned SIGHTS = SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Navigated;

// In the caller's transaction, or one of its own.
bool Write(ODM::DbDatabaseC* job, const std::function<void()>& work) {
  if (!job) return false;
  TransactionManagerC transaction(job);
  try {
    transaction.Begin();
    work();
    transaction.Commit();
    return true;
  } catch (const ODM::DbErrorC& error) {
    transaction.HandleError(error, false);
    return false;
  }
}

StringC GetCodeName(const ODM::DbFeatureRefC& feature) {
  if (!feature.IsValid()) return {};
  ODM::DbCodeInstanceIteratorC codes;
  feature->GetCodeInstances().Select(codes);
  if (!codes.Last() || codes.GetCurrent()->GetCodeDescriptor().IsNull()) return {};
  return codes.GetCurrent()->GetCodeDescriptor()->GetName();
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
  const bool isMade = Write(job, [&] {
    feature = job->Create<FeatureT>();
    feature->SetName(name);
    feature->SetFeatureKind(kind);
    feature->SetTime(BSS::ClockC::Instance().Now());
    if (code.IsEmpty()) return;
    auto descriptor = FindCode(*job, code, ODM::DbCodeDescriptorC::LINE_CODES);
    if (descriptor.IsNull()) {
      descriptor = job->Create<ODM::DbCodeDescriptorC>();
      descriptor->SetName(code);
      descriptor->SetCodeKind(ODM::DbCodeDescriptorC::CK_Line);
    }
    job->Add(ODM::DbCodeInstanceC(descriptor))->SetOwner(feature);
  });
  return isMade ? feature : ODM::DbFeatureRefC();
}

Ptr<GMP::PolycurveC> GetCurve(const ODM::DbFeatureRefC& feature) {
  auto curve = PtrCast<GMP::PolycurveC>(feature->GetGeometry());
  if (curve) return curve;
  if (feature->GetFeatureKind() == FeatureT::FK_Area3D || feature->GetFeatureKind() == FeatureT::FK_Area) {
    return new GMP::Area2DC;
  }
  return new GMP::Polyline3DC;
}

// In the grid. None: satellites have measured it, and the job has no coordinate system yet.
std::optional<GMP::Point3DC> GetPlace(const ODM::DbTechnicalPointRefC& point) {
  GMP::Point3DC place;
  return DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false) ? std::optional(place) : std::nullopt;
}

// The position that a corner came from. Not valid: none of the job, or it was deleted.
ODM::DbTechnicalPointRefC GetSource(ODM::DbDatabaseC& job, const GMP::VertexC& corner) {
  return job.Get<ODM::DbTechnicalPointC>(uint32_t(std::max(corner.GetID(), 0)));
}

// A corner is one position of a point; others of it may have been measured since.
bool IsCornerOf(const GMP::Point3DC& corner, const ODM::DbTechnicalPointRefC& point) {
  const auto known = GetSource(*point->GetDatabase(), corner);
  return known.IsValid() && known->GetAbstractPoint() == point->GetAbstractPoint();
}

// One that was measured more than once is a corner where its mean lies, for each line that it joins; typed anew since,
// there.
ODM::DbTechnicalPointRefC GetCornerPoint(const ODM::DbTechnicalPointRefC& point) {
  ODM::DbTechnicalPointRefC first = point;
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (one->GetCoordinateClass() == SDI::PositionC::CC_Measured && one.GetUniqueId() < first.GetUniqueId())
      first = one;
  const auto typed = point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_Control);
  const bool isTypedAnew = typed.IsValid() && typed.GetUniqueId() > first.GetUniqueId();
  const auto corner = isTypedAnew ? typed : ODM::GetMeanOrSelf(point);
  return GetPlace(corner) ? corner : point;
}

bool HasPlan(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() && point->GetPosition().GetNumOfDimensions() >= 2;
}

StringC GetNumber(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() ? StringC(std::to_wstring(point->GetAbstractPoint().GetUniqueId())) + L" " : StringC();
}

StringC GetNumbersOfCorners(const ODM::DbFeatureRefC& feature) {
  const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
  if (curve->IsEmpty()) return GetNumber(GetWaitingPoint(feature));
  StringC numbers;
  curve->MapPoints([&](const GMP::Point3DC& corner) {
    numbers += GetNumber(GetSource(*feature->GetDatabase(), corner));
    return true;
  });
  return numbers;
}

// Of all its points, in their order.
StringC GetNumbers(const ODM::DbFeatureRefC& feature) {
  const StringC order = GetOrder(feature);
  return order.IsEmpty() ? GetNumbersOfCorners(feature) : order;
}

std::vector<uint32_t> ReadNumbers(const StringC& text) {
  std::wistringstream numbers(text.str());
  return {std::istream_iterator<uint32_t, wchar_t>(numbers), {}};
}
// Of points that are still there.
std::vector<uint32_t> ReadPoints(ODM::DbDatabaseC& job, const StringC& order) {
  std::vector<uint32_t> points = ReadNumbers(order);
  std::erase_if(points, [&job](uint32_t id) { return !job.Get<ODM::DbAbstractPointC>(id).IsValid(); });
  return points;
}

// Beside this one, and not without the corrections that this one has. Typed coordinates are none.
bool HasOtherSight(const ODM::DbTechnicalPointRefC& point) {
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    const int kind = one->GetCoordinateClass();
    if (one != point && kind >= SDI::PositionC::CC_Averaged && kind <= point->GetCoordinateClass()) return true;
  }
  return false;
}

// With a point that was measured now. Once more, it joins at the beginning alone, where it closes the shape; who
// overwrites a point corrects it.
StringC GetOrderWith(const ODM::DbTechnicalPointRefC& point, const StringC& order) {
  const std::vector<uint32_t> points = ReadPoints(*point->GetDatabase(), order);
  const uint32_t number = point->GetAbstractPoint().GetUniqueId();
  const bool isKnown = std::ranges::find(points, number) != points.end();
  const bool closes = points.size() > 2 && points.front() == number && points.back() != number && HasOtherSight(point);
  return isKnown && !closes ? order : order + GetNumber(point);
}

bool IsBackAtBeginning(const ODM::DbFeatureRefC& feature) {
  const StringC order = GetOrder(feature);
  if (order.IsEmpty()) return GetCurve(feature)->IsClosed();
  const std::vector<uint32_t> points = ReadPoints(*feature->GetDatabase(), order);
  return std::set(points.begin(), points.end()).size() > 2 && points.front() == points.back();
}

// Who gives one corner after the other its code leaves it out of what stands beside the shape: the next station, say.
bool StandsBeside(const ODM::DbFeatureRefC& feature, const StringC& code, const ODM::DbTechnicalPointRefC& uncoded) {
  if (code.IsEmpty()) return false;
  std::vector<uint32_t> corners = ReadNumbers(GetNumbers(feature));
  corners.erase(std::unique(corners.begin(), corners.end()), corners.end());  // measured twice
  const bool isCorner = std::ranges::count(corners, uncoded->GetAbstractPoint().GetUniqueId()) > 0;
  if (isCorner || corners.size() < 2) return false;
  ODM::DbDatabaseC& job = *feature->GetDatabase();
  return std::all_of(corners.end() - 2, corners.end(), [&](uint32_t id) {
    const auto point = job.Get<ODM::DbAbstractPointC>(id);
    const auto sight =
        point.IsValid() ? job.FindTechnicalPoint(point->GetPointId(), SIGHTS) : ODM::DbTechnicalPointRefC();
    return sight.IsValid() && GetCodeOfSight(sight) == code;
  });
}

// With a straight from its last corner. False: it takes none.
bool Extend(const ODM::DbFeatureRefC& feature, const ODM::DbTechnicalPointRefC& sight,
            const ODM::DbTechnicalPointRefC& corner, bool closes) {
  const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
  std::optional<GMP::Point3DC> from, to = GetPlace(corner);
  if (curve->IsEmpty()) {
    const ODM::DbTechnicalPointRefC begin = GetWaitingPoint(feature);
    from = GetPlace(begin);
    if (!from) return SetWaitingPoint(feature, corner), true;
    if (begin->GetAbstractPoint() == sight->GetAbstractPoint()) return true;
  } else {
    const bool mayClose = closes && curve->GetSegmentCount() > 1;
    if (!mayClose && LinesAreasManagerC::HasCorner(feature, sight)) return true;
    from = *curve->GetToPoint();
    const GMP::Point3DC& first = *curve->GetFromPoint();
    if (IsCornerOf(first, sight)) to = first;  // the shape ends where it began, whatever this sight says
  }
  GMP::LineC line;
  if (line.Create(*from, *to) < 0) return true;  // the same place once more
  if (curve->AddSegment(line) < 0) return false;
  feature->SetGeometry(curve);
  return true;
}

int Append(const ODM::DbTechnicalPointRefC& sight, const ODM::DbFeatureRefC& feature, bool closes = false) {
  const ODM::DbTechnicalPointRefC corner = GetCornerPoint(sight);
  if (!feature.IsValid() || !HasPlan(corner)) return LinesAreasManagerC::AR_Error;
  bool isDone = false;
  const bool isWritten = Write(feature->GetDatabase(), [&] {
    const ODM::DbTechnicalPointRefC begin = GetWaitingPoint(feature);
    const bool isBeginOpen = begin.IsValid() && !GetPlace(begin) && GetCurve(feature)->IsEmpty();  // measured anew
    const bool hasPlace = GetPlace(corner).has_value();
    if (!hasPlace || isBeginOpen || !GetOrder(feature).IsEmpty())
      SetOrder(feature, GetOrderWith(sight, GetNumbers(feature)));
    isDone = !hasPlace || Extend(feature, sight, corner, closes);
  });
  return isWritten && isDone ? LinesAreasManagerC::AR_Ok : LinesAreasManagerC::AR_Error;
}

bool HasPoint(const ODM::DbFeatureRefC& feature, const ODM::DbTechnicalPointRefC& point) {
  return std::ranges::count(ReadNumbers(GetNumbers(feature)), point->GetAbstractPoint().GetUniqueId()) > 0;
}

// The lines and areas that each app is measuring stand in their job: after a restart it goes on with them.
constexpr const char* LINES_OF_APPS = "LinesOfApps";

void WriteOfApp(ODM::DbDatabaseC* job, int appId, const std::vector<ODM::DbFeatureRefC>& features) {
  StringC numbers;
  for (const auto& feature : features) numbers += StringC(std::to_wstring(feature.GetUniqueId())) + L" ";
  Write(job, [&] {
    auto record = job->FindGenericResult(LINES_OF_APPS);
    if (!record.IsValid()) record = job->Add(ODM::DbGenericResultC(LINES_OF_APPS, 2));
    record->SetField(std::to_string(appId).c_str(), ODM::DbVariantC(numbers));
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
  std::vector<ODM::DbTechnicalPointRefC> positions;
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select()) positions.push_back(one);
  auto features = FindCandidates(*point->GetDatabase(), positions);
  std::erase_if(features, [&](const auto& one) { return GetCodeName(one) != former || !HasPoint(one, point); });
  if (features.empty()) return {};
  using BoxT = GUI::MessageDialogC;
  const int answer =
      GUI::ShowMessage(BoxT::MT_Question, 0, Text(TXT_AskLeave, point->GetPointId(), ListNames(features)),
                       BoxT::MBR_Yes | BoxT::MBR_No, BoxT::MBR_No);
  return answer == BoxT::MBR_Yes ? features : std::vector<ODM::DbFeatureRefC>();
}

void LeaveLines(const ODM::DbTechnicalPointRefC& point, const std::vector<ODM::DbFeatureRefC>& features) {
  const StringC number = GetNumber(point);
  for (const auto& feature : features) {
    if (!feature.IsValid()) continue;  // deleted while the user was asked
    StringC order;
    for (const uint32_t id : ReadNumbers(GetOrder(feature)))
      if (const StringC one = StringC(std::to_wstring(id)) + L" "; one != number) order += one;
    if (order != GetOrder(feature)) SetOrder(feature, order);
    for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select()) {
      LinesAreasManagerC::RemoveCorner(feature, one);
      if (GetWaitingPoint(feature) == one) SetWaitingPoint(feature, {});
    }
  }
}

void JoinCornersInOrder(ODM::DbDatabaseC& job) {
  for (const auto& feature : ODM::DbFeatureExtentC(job).Select()) {
    std::vector<uint32_t> points = ReadPoints(job, GetOrder(feature));
    if (points.empty()) continue;
    for (const uint32_t corner : ReadNumbers(GetNumbersOfCorners(feature)))  // an app may have gone on by itself
      if (std::ranges::find(points, corner) == points.end()) points.push_back(corner);
    Write(&job, [&] {
      SetOrder(feature, {});
      SetWaitingPoint(feature, {});
      if (const Ptr<GMP::PolycurveC> curve = GetCurve(feature); !curve->IsEmpty()) {
        curve->SetEmpty();
        feature->SetGeometry(curve);
      }
      for (const uint32_t number : points) {
        const StringC id = job.Get<ODM::DbAbstractPointC>(number)->GetPointId();
        const auto sight = job.FindTechnicalPoint(id, SIGHTS);  // with that, Append finds the end of a ring
        const auto any = job.FindTechnicalPoint(id, SDI::PositionC::CCF_All);
        Append(sight.IsValid() ? sight : any, feature, number == points.front());
      }
    });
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
    const bool isOver = !code.IsEmpty() && !GetNumbers(one).IsEmpty();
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
  std::vector<ODM::DbFeatureRefC> features;
  ODM::DbDatabaseC* job = AppSystemInfoC::Instance()->GetJobInfo(AppSystemInfoC::JM_MeasJob) ? GetMeasJob() : nullptr;
  const auto record = job ? job->FindGenericResult(LINES_OF_APPS) : ODM::DbGenericResultRefC();
  ODM::DbVariantC numbers;
  if (!record.IsValid() || !record->GetField(std::to_string(appId).c_str(), numbers)) return features;
  for (const uint32_t number : ReadNumbers(numbers.GetString()))
    if (const auto feature = job->Get<FeatureT>(number); feature.IsValid()) features.push_back(feature);
  return features;
}
void LinesAreasManagerC::GiveToApp(int appId, std::vector<ODM::DbFeatureRefC> features) {
  AddOnce(m_jobsOfApps[appId], GetMeasJob());
  WriteOfApp(GetMeasJob(), appId, features);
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
  m_joined = {point, {}, {}};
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
    if (Append(point, one) != AR_Ok) return false;
    m_joined.features.push_back(one);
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
      if (Append(point, one) != AR_Ok) return false;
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
  return Append(point, line);
}
int LinesAreasManagerC::AddPointToArea(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& area,
                                       ODM::DbDatabaseC*) {
  return Append(point, area);
}

namespace {
// Vertices that come from job points go where those are now.
void MoveVertices(const ODM::DbFeatureRefC& feature, GMP::GeometryC& shape) {
  shape.MapPoints([&](GMP::Point3DC& vertex) {
    if (const auto now = GetPlace(GetSource(*feature->GetDatabase(), vertex)))
      static_cast<GMP::VertexC&>(vertex) = *now;
    return true;
  });
}
}

bool LinesAreasManagerC::Update(const ODM::DbFeatureRefC& feature) {
  const auto shape = feature.IsValid() ? PtrCast<GMP::GeometryC>(feature->GetGeometry()) : Ptr<GMP::GeometryC>();
  if (!shape) return false;
  MoveVertices(feature, *shape);
  return Write(feature->GetDatabase(), [&] { feature->SetGeometry(shape); });
}

bool LinesAreasManagerC::HasCorner(const ODM::DbFeatureRefC& feature, const ODM::DbTechnicalPointRefC& point) {
  const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
  const int first = curve->IsEmpty() ? 0 : curve->GetFromPoint()->GetID(), now = int(point.GetUniqueId());
  // Without corrections each sight takes the place of those before: the corner has moved there already.
  const bool isRough = point->GetCoordinateClass() == SDI::PositionC::CC_Navigated;
  const bool isOnceMore = (first != now || isRough) && HasOtherSight(point);
  bool hasIt = false;
  curve->MapPoints([&](const GMP::Point3DC& corner) {
    const int id = corner.GetID();
    const bool mayClose = id == first && isOnceMore && curve->GetSegmentCount() > 1;
    hasIt = hasIt || (!mayClose && IsCornerOf(corner, point));
    return true;
  });
  return hasIt;
}

ODM::DbAbstractPointRefC LinesAreasManagerC::GetFirstCorner(const ODM::DbFeatureRefC& feature) {
  ODM::DbDatabaseC& job = *feature->GetDatabase();
  const std::vector<uint32_t> points = ReadPoints(job, GetNumbers(feature));
  return points.empty() ? ODM::DbAbstractPointRefC() : job.Get<ODM::DbAbstractPointC>(points.front());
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
