#include "app/GivenPoints.h"

#include "app/Dependents.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "job/NewPoint.h"

namespace ABL {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
using PositionT = SDI::PositionC;

// An annotation that no page shows: a job finds points by these at once. Giver and id, then the place.
constexpr int NOTE = 10;
constexpr const char* NOTE_FIELD = "_an10";
constexpr double SAME = 0.001;  // metres, as a list shows them

StringC GetKey(const GivenPointS& given) { return given.giver + L"\n" + given.id; }
StringC Describe(const PositionT& p, int dimensions = 3) {  // a height that was not given is none of the note
  const std::string plan = StrFormatA("\n%.4f %.4f", p.GetOrd1(), p.GetOrd2());
  return StringC(dimensions == 2 ? plan : plan + StrFormatA(" %.4f", p.GetOrd3()));
}
// Empty: it is the surveyor's own.
StringC ReadNote(const PointT& point) {
  ODM::DbVariantC note;
  const ODM::DbGenericResultC* record = point->GetGenericResult();
  return record && record->GetField(NOTE_FIELD, note) ? note.GetString() : StringC();
}
StringC GetPlace(const StringC& note) { return note.Right(note.GetLength() - note.ReverseFind(L'\n')); }
bool IsCorrected(const PointT& point, const StringC& note) {
  return note.IsEmpty() || Describe(point->GetPosition()).Find(GetPlace(note)) != 0;
}

bool IsNear(const PointT& point, const PositionT& place, double limit) {
  PositionT known;
  if (!CVT::TryToLocalGrid(point->GetPosition(), known)) return true;
  return !(MAT::GetPlanDistance(known, place) >= limit);  // NaN: one has a height alone
}

bool LiesAt(const PointT& point, const PositionT& place) {  // with all that is given of it
  PositionT known;
  if (!CVT::TryToLocalGrid(point->GetPosition(), known) || known.GetNumOfDimensions() < place.GetNumOfDimensions())
    return false;
  const double rise = GMP::ToPoint(known).GetZ() - GMP::ToPoint(place).GetZ();
  return !(MAT::GetPlanDistance(known, place) > SAME) && !(std::abs(rise) > SAME);
}

// An app that gives points by itself, as plots have them, goes on with its own.
bool IsOfOtherApp(const PointT& point, const GivenPointS& given) {
  const ODM::DbApplicationRefC run = point->GetApplication();
  return run.IsValid() && !(run->GetName() == given.giver) && ReadNote(point).Find(run->GetName() + L"\n") == 0;
}

// What another job has given under that id, whatever it is called here.
PointT FindTaken(ODM::DbDatabaseC& job, const GivenPointS& given) {
  constexpr double corrected = 1;  // further away it is another mark
  ODM::DbTechPointAnnotationFilterC isGiven(NOTE, L"", 1);
  ODM::DbTechPointDistanceFilterC isNear(given.place, corrected);
  const ODM::DbTechnicalPointFilterListC filters{&isGiven, &isNear};
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters))
    if (ReadNote(point).Find(L"\n" + given.id + L"\n") >= 0 && !IsOfOtherApp(point, given)) return point;
  return {};
}
}

PointT FindGiven(ODM::DbDatabaseC& job, const GivenPointS& given) {
  ODM::DbTechPointAnnotationFilterC isGiven(NOTE, GetKey(given) + L"\n", 1);
  const ODM::DbTechnicalPointFilterListC filters{&isGiven};
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters)) return point;
  return {};
}

PointT FindMark(ODM::DbDatabaseC& job, const GivenPointS& given, StringC& id) {
  PointT mark = FindGiven(job, given);
  if (mark.IsNull()) mark = FindTaken(job, given);
  if (mark.IsValid()) return id = mark->GetPointId(), mark;
  id = FindFreeId(given.id, [&](const StringC& name) {
    mark = job.FindTechnicalPoint(name, PositionT::CCF_All);
    if (mark.IsValid() && mark->GetPosition().GetNumOfDimensions() < 2) mark = {};  // its height alone is known
    const bool isControl = mark.IsValid() && mark->GetCoordinateClass() == PositionT::CC_Control;
    return mark.IsValid() && !(isControl && IsNear(mark, given.place, SAME));  // the surveyor's own, else beside it
  });
  return mark;
}

bool IsKept(const PointT& point, const GivenPointS& given) {
  const bool hasPlan = point->GetPosition().GetNumOfDimensions() > 1, givesPlan = given.place.GetNumOfDimensions() > 1;
  if (hasPlan != givesPlan) return hasPlan;  // a height alone doesn't say where it lies
  return !LiesAt(point, given.place) && IsCorrected(point, ReadNote(point));
}

bool IsInDoubt(const PointT& point, const GivenPointS& given) {
  const StringC note = ReadNote(point);
  if (note.Find(given.giver + L"\n") != 0) return true;
  return IsCorrected(point, note) && !(GetPlace(note) == Describe(given.place, given.place.GetNumOfDimensions()));
}

PointT PutGiven(ODM::DbDatabaseC& job, const GivenPointS& given, PointT own) {
  PositionT place = given.place;
  const int dimensions = place.GetNumOfDimensions();
  if (own.IsNull()) {
    StringC id;
    own = FindMark(job, given, id);
    if (own.IsValid() && IsKept(own, given)) return own;
    if (own.IsNull()) own = ODM::CreateTechnicalPoint(job, id, {});
  }
  if (!LiesAt(own, place)) {
    if (dimensions == 2)  // a height that is known here stays
      place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), own->GetPosition().GetOrd3()});
    place.SetCoordinateClass(PositionT::CC_Control);
    MovePoint(own, place);
    if (given.run.IsValid()) own->SetApplication(given.run);
  }
  const StringC note = GetKey(given) + Describe(own->GetPosition(), dimensions);
  if (!(ReadNote(own) == note) && !IsOfOtherApp(own, given))
    own->GetGenericResult("", true)->SetField(NOTE_FIELD, ODM::DbVariantC(note));
  return own;
}

StringC FindFreeId(const StringC& id, const std::function<bool(const StringC&)>& isTaken) {
  StringC free = id;
  for (int n = 1; isTaken(free); ++n) {
    const StringC end = StringC::Formatted(L"_%d", n);
    free = id.Left(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE - end.GetLength()) + end;
  }
  return free;
}

PointT FindAt(ODM::DbDatabaseC& job, const PositionT& place, StringC& id) {
  constexpr double same = 0.1;  // a point that was measured again meanwhile
  PointT point;
  id = FindFreeId(id, [&](const StringC& name) {
    point = job.FindTechnicalPoint(name, PositionT::CCF_All);
    return point.IsValid() && !IsNear(point, place, same);
  });
  return point;
}

void MakeRoom(ODM::DbDatabaseC& job, const PositionT& place, const StringC& id) {
  const PointT point = job.FindTechnicalPoint(id, PositionT::CCF_All);
  if (!point.IsValid() || point->GetCoordinateClass() == PositionT::CC_Control) return;
  PositionT known;  // none: satellites have measured it, and the job has no grid
  if (CVT::TryToLocalGrid(point->GetPosition(), known) && IsNear(point, place, 1)) return;
  const StringC free = FindFreeId(id, [&](const StringC& name) { return job.FindPoint(name).IsValid(); });
  CorrectionC::Rename(point->GetAbstractPoint(), free);
}
}
