#include "requests/PLF_PointImport.h"

#include "PLF_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/CoveredApps.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "job/Points.h"

namespace PLF {
namespace {
using P = SDI::PositionC;
constexpr int LONGEST_ID = 16, LONGEST_BEGINNING = 10;

bool IsImported(const P& position) {
  return position.GetCoordinateClass() == P::CC_Estimated && position.GetCoordinateSubClass() == P::CSC_User &&
         position.GetCoordinateSourcePos() == P::CSRC_Computed;
}

P MakePosition(const PointImportC::PointS& point) {
  auto position = P::InGrid(point.north, point.east, point.hasHeight ? point.height : SDI::NO_HEIGHT);
  position.SetCoordinateClass(P::CC_Estimated);
  position.SetCoordinateSubClass(P::CSC_User);
  position.SetCoordinateSourcePos(P::CSRC_Computed);
  position.SetCoordinateSourceHgt(point.hasHeight ? P::CSRC_Computed : P::CSRC_Null);
  return position;
}
}

std::optional<PointImportC::PointS> PointImportC::Parse(const std::string& text, bool withReplace) {
  const IO::TextRecordC fields(text, {.separators = L","});
  const int first = withReplace ? 2 : 1;
  PointS point;
  point.id = fields.GetText(0);
  double replaces = 0, flag = 0;
  const auto read = [&fields](int i, double& value) { return fields.GetNumber(i, value) == IO::TextRecordC::FT_Ok; };
  if (fields.GetCount() != first + 4 || point.id.IsEmpty() || point.id.GetLength() > LONGEST_ID) return {};
  if ((withReplace && !read(1, replaces)) || !read(first, flag) || !read(first + 1, point.north) ||
      !read(first + 2, point.east) || !read(first + 3, point.height))
    return {};
  point.replaces = replaces != 0;
  point.hasHeight = flag != 0;
  if (!ABLEx::IsPossible(MakePosition(point))) return {};
  return point;
}

// Counts on from the last number given, so that the same id a thousand times stays quick.
StringC PointImportC::MakeFree(const StringC& id) {
  if (!ABL::GetMeasJob()->FindPoint(id).IsValid()) return id;
  const StringC beginning = id.Left(LONGEST_BEGINNING);
  int& number = m_next.try_emplace(beginning.str(), 1).first->second;
  for (;; ++number) {
    const StringC next = beginning + StringC::Formatted(L"(%d)", number);
    if (!ABL::GetMeasJob()->FindPoint(next).IsValid()) return next;
  }
}

void PointImportC::StoreOne(PointS& point) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const ODM::DbTechnicalPointRefC former = job->FindTechnicalPoint(point.id, P::CCF_All);
  if (point.replaces && former.IsValid() && IsImported(former->GetPosition())) {
    ABL::MovePoint(former, MakePosition(point));
    return;
  }
  point.id = MakeFree(point.id);
  ODM::MeasuredPointS record;
  record.pointId = point.id;
  record.position = MakePosition(point);
  record.time = BSS::ClockC::Instance().Now();
  job->StoreMeasuredPoint(record);
}

bool PointImportC::Store(std::vector<PointS>& points) {
  bool isStored = false;
  ABL::EditBeneath(PLF_APP_ID, [&] {
    isStored = ABL::CorrectPoints(ABL::GetMeasJob(), [&] {
      for (PointS& point : points) StoreOne(point);
      return true;
    });
  });
  if (!isStored) return false;
  for (const PointS& point : points) UTLEx::ThisAppC::Log().Write(3, "Point %s stored.", point.id.ToUtf8());
  return true;
}
}
