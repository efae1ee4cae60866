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
StringC GetKey(const GivenPointS& given) { return given.giver + L"\n" + given.id; }
StringC Describe(const PositionT& p) {  // a height that was not given is none of the note
  const std::string plan = StrFormatA("\n%.4f %.4f", p.GetOrd1(), p.GetOrd2());
  return StringC(p.GetNumOfDimensions() == 2 ? plan : plan + StrFormatA(" %.4f", p.GetOrd3()));
}
StringC ReadNote(const PointT& point) {
  ODM::DbVariantC note;
  const ODM::DbGenericResultC* record = point->GetGenericResult();
  return record && record->GetField(NOTE_FIELD, note) ? note.GetString() : StringC();
}

bool IsNear(const PointT& point, const PositionT& place) {
  constexpr double same = 0.1;  // a point that was measured again meanwhile
  PositionT known;
  if (!CVT::TryToLocalGrid(point->GetPosition(), known)) return true;
  return !(MAT::GetPlanDistance(known, place) >= same);  // NaN: one has a height alone
}
}

PointT FindGiven(ODM::DbDatabaseC& job, const GivenPointS& given) {
  ODM::DbTechPointAnnotationFilterC isGiven(NOTE, GetKey(given) + L"\n", 1);
  const ODM::DbTechnicalPointFilterListC filters{&isGiven};
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(&filters)) return point;
  return {};
}

bool IsInDoubt(const PointT& point, const GivenPointS& given) {
  const StringC note = ReadNote(point), place = note.Right(note.GetLength() - note.ReverseFind(L'\n'));
  if (note.Find(given.giver + L"\n") != 0) return true;
  return Describe(point->GetPosition()).Find(place) != 0 && !(place == Describe(given.place));
}

PointT PutGiven(ODM::DbDatabaseC& job, const GivenPointS& given, PointT own) {
  PositionT place = given.place;
  if (own.IsNull() && (own = FindGiven(job, given)).IsValid() && IsInDoubt(own, given)) return own;
  if (own.IsNull()) {
    StringC id = given.id;
    const PointT known = FindAt(job, place, id);
    const int dimensions = known.IsValid() ? known->GetPosition().GetNumOfDimensions() : 0;
    const bool isControl = known.IsValid() && known->GetCoordinateClass() == PositionT::CC_Control;
    if (dimensions > (isControl ? 1 : place.GetNumOfDimensions())) return known;
    if (dimensions > 1)  // what was surveyed here stays where it lies
      id = FindFreeId(given.id, [&job](const StringC& name) { return job.FindPoint(name).IsValid(); });
    own = ODM::CreateTechnicalPoint(job, id, {});
  }
  const StringC note = GetKey(given) + Describe(place);
  if (ReadNote(own) == note) return own;
  if (place.GetNumOfDimensions() == 2)  // a height that is known here stays
    place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), own->GetPosition().GetOrd3()});
  place.SetCoordinateClass(PositionT::CC_Control);
  MovePoint(own, place);
  own->SetApplication(given.run);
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
  PointT point;
  id = FindFreeId(id, [&](const StringC& name) {
    point = job.FindTechnicalPoint(name, PositionT::CCF_All);
    return point.IsValid() && !IsNear(point, place);
  });
  return point;
}
}
