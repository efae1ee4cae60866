// Deletes points, and corners of lines with them.
#include "app/Deletion.h"

#include "ABL_Texts.h"
#include "app/Average.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "gui/Message.h"
#include "points/Corners.h"

namespace ABL {
namespace {
using PointT = ODM::DbTechnicalPointRefC;
using FunctionsT = DBCommonFunctionsC;

// A mean has its positions, and a levelled height those of its two faces.
std::vector<PointT> GetWithParts(const PointT& point) {
  const auto isLevelled = [](const PointT& one) {
    return one->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly;
  };
  std::vector<PointT> measured, means, levelled;
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    if (one->GetCoordinateClass() == SDI::PositionC::CC_Measured && !StandsByItself(one)) measured.push_back(one);
    if (one->GetCoordinateClass() == SDI::PositionC::CC_Averaged) means.push_back(one);
    if (isLevelled(one) && one->GetApplication() == point->GetApplication()) levelled.push_back(one);
  }
  if (isLevelled(point) && point->GetApplication().IsValid()) return levelled;
  const bool isMean = point->GetCoordinateClass() == SDI::PositionC::CC_Averaged;
  if (!isMean && !(measured.size() == 1 && measured.front() == point)) return {point};
  measured.insert(measured.end(), means.begin(), means.end());
  return measured;
}

// The newest measurement of theirs that is left, without one typed coordinates. A direction has no place to give.
PointT FindHeir(const std::vector<PointT>& points) {
  PointT heir;
  for (const auto& one : points.front()->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (std::ranges::find(points, one) == points.end() && one->GetPosition().GetNumOfDimensions() > 0 &&
        (heir.IsNull() || one->GetCoordinateClass() == SDI::PositionC::CC_Measured))
      heir = one;
  return heir;
}

// Coordinates for a point that had been measured, whatever was measured since.
bool IsCorrection(const PointT& typed) {
  if (typed->GetCoordinateClass() != SDI::PositionC::CC_Control) return false;
  for (const auto& one : typed->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (one->GetCoordinateClass() == SDI::PositionC::CC_Measured && one.GetUniqueId() < typed.GetUniqueId())
      return true;
  return false;
}

// Texts with @ are an app's names for the thing itself.
void HandOnNames(const std::vector<PointT>& points, const PointT& heir) {
  using NotesT = ODM::DbTechnicalPointGenResultAccessorC;
  NotesT notes(heir);
  for (const PointT& point : points)
    for (int i = 0; i < 4; ++i) {
      StringC name, own;
      NotesT(point).GetPointAnnotation(i, name);
      notes.GetPointAnnotation(i, own);
      if (name.Left(1) == L"@" && own.IsEmpty()) notes.SetPointAnnotation(i, name.c_str());
    }
}

std::vector<DeletionWatchT>& GetWatches() {
  static std::vector<DeletionWatchT> watches;
  return watches;
}

int Delete(std::vector<PointT> points, DeletionT answer) {
  if (std::ranges::any_of(points, [](const PointT& point) { return FunctionsT::IsUsedBySetup(point); }))
    return FunctionsT::OD_Refused;
  ODM::DbDatabaseC* job = points.front()->GetDatabase();
  const StringC id = points.front()->GetPointId();
  std::vector<std::function<void()>> followers;
  for (const auto& watch : GetWatches())
    if (auto follower = watch(points)) followers.push_back(std::move(follower));
  const bool isDone = CorrectPoints(job, [&] {
    CorrectionC correction(points.front()->GetAbstractPoint());
    const PointT heir = FindHeir(points);
    for (PointT& point : points) {
      if (answer == DeletionT::WithCorners)
        for (const auto& line : LinesAreasManagerC::GetWithCorner(point)) LinesAreasManagerC::RemoveCorner(line, point);
      else if (heir.IsNull() || !IsCorrection(point))
        LinesAreasManagerC::MoveCorners({point}, {});  // they stay where it lies now
      if (heir.IsNull()) point.Delete();
    }
    if (heir.IsValid()) {
      HandOnNames(points, heir);
      Replace(points, heir);
    }
    RenewMean(*job, id);
    correction.Follow();
    return true;
  });
  if (!isDone) return FunctionsT::OD_Refused;
  for (const auto& follow : followers) follow();
  return FunctionsT::OD_DeleteSuccess;
}
}

bool AddDeletionWatch(DeletionWatchT watch) {
  GetWatches().push_back(std::move(watch));
  return true;
}

DeletionT AskDeletion(const StringC& what, const std::vector<ODM::DbFeatureRefC>& lines, const StringC& question) {
  using BoxT = GUI::MessageDialogC;
  StringC text = question;
  if (text.IsEmpty()) text.Format(GUI::GetHostMessage(MESSAGE_AskDelete, 0), what);
  if (lines.empty())
    return GUI::ShowHostText(MESSAGE_AskDelete, text) == BoxT::MBR_Yes ? DeletionT::Yes : DeletionT::No;
  BoxT box;
  box.SetType(BoxT::MT_Question, MESSAGE_AskDelete);
  box.SetText(text + L"\n" + Text(TXT_IsCorner, ListNames(lines)));
  box.SetButtons(BoxT::MBR_Yes | BoxT::MBR_No);
  box.SetFunctionKey(GUI::FK1, Text(TXT_CornerToo), nullptr);
  const int answer = box.DoModal();
  return answer == GUI::FK1 ? DeletionT::WithCorners : answer == BoxT::MBR_Yes ? DeletionT::Yes : DeletionT::No;
}

int DeletePoint(const PointT& point, DeletionT answer) {
  if (!point.IsValid()) return FunctionsT::OD_NotFound;
  return answer == DeletionT::No ? int(FunctionsT::OD_Refused) : Delete(GetWithParts(point), answer);
}

int DBCommonFunctionsC::DeleteTechPoint(ODM::DbDatabaseC* job, uint32_t uniqueId, bool ask) {
  const auto point = job ? job->Get<ODM::DbTechnicalPointC>(uniqueId) : PointT();
  if (!point.IsValid()) return OD_NotFound;
  if (!ask) return Delete({point}, DeletionT::Yes);
  std::vector<ODM::DbFeatureRefC> lines;
  for (const PointT& one : GetWithParts(point)) {
    if (IsUsedBySetup(one, true)) return OD_Refused;
    for (const auto& line : LinesAreasManagerC::GetWithCorner(one))
      if (std::ranges::find(lines, line) == lines.end()) lines.push_back(line);
  }
  return DeletePoint(point, AskDeletion(point->GetPointId(), lines));
}
}
