#include "screens/Marks.h"

#include "Lines.h"
#include "app/AppSystemInfo.h"
#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "base/Queue.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "job/CoordSystem.h"
#include "job/NewPoint.h"
#include "measure/Backsight.h"
#include "measure/Setup.h"

namespace ABL {
using namespace Screens;
using TBL::STP::SetupHelperC;

// ---- marks of the office

namespace {
// Once a day is enough, also for the way back to the `former` one.
bool AskForPlace(const StringC& id, const StringC& job, const StringC& former, double away) {
  static std::set<StringC> refused;
  const auto ask = [&](const StringC& giver) { return Text(TXT_AskFromDataJob, id, giver, ShowLength(away)); };
  const bool isWanted = !refused.contains(ask(job)) && GUI::Ask(0, ask(job));
  refused.insert(ask(isWanted ? former : job));
  return isWanted;
}

// As the mark is to stand in the job.
struct TakenS {
  SetupHelperC::MarkS mark;
  StringC id;
  ODM::DbTechnicalPointRefC former;  // that it replaces
};

// One that the job has no place for. Control jobs may have it at several.
TakenS TakeNew(const StringC& id, const std::vector<SetupHelperC::MarkS>& marks) {
  TakenS taken{marks.front(), id, {}};
  for (const auto& mark : std::span(marks).subspan(1))
    if (mark.place.GetCoordinateClass() == SDI::PositionC::CC_Control &&
        AskForPlace(id, mark.job, taken.mark.job, SetupHelperC::GetDistance(taken.mark.place, mark.place)))
      taken.mark = mark;
  return taken;
}

// One that the job has at `here`. None: the office has corrected nothing, or the user keeps his.
std::optional<TakenS> TakeCorrected(const ODM::DbTechnicalPointRefC& own, SDI::PositionC here, const StringC& id,
                                    const std::vector<SetupHelperC::MarkS>& marks) {
  constexpr double same = 0.001, corrected = 1;  // further away another point may have that name
  if (!CVT::TryToLocalGrid(here, here)) return {};
  const auto isKnown = [&here](const SetupHelperC::MarkS& mark) {
    return mark.place.GetNumOfDimensions() <= here.GetNumOfDimensions() &&
           !(SetupHelperC::GetDistance(here, mark.place) > same);
  };
  const auto known = std::ranges::find_if(marks, isKnown);
  const SetupHelperC::MarkS former = known == marks.end() ? SetupHelperC::MarkS() : *known;
  const bool isDetail = here.GetCoordinateClass() >= SDI::PositionC::CC_Averaged;
  for (const auto& mark : marks) {
    const bool isOlder = mark.created < former.created;  // the office has replaced it
    if (isKnown(mark) || isOlder || mark.place.GetCoordinateClass() != SDI::PositionC::CC_Control) continue;
    TakenS taken{mark, id, own};
    const double away = SetupHelperC::GetDistance(here, mark.place);
    if (away >= corrected) taken.former = FindMark(*GetMeasJob(), {mark.job, id, mark.place}, taken.id);
    const bool losesHeight = mark.place.GetNumOfDimensions() < here.GetNumOfDimensions();
    if (taken.former == own ? losesHeight : !isDetail) continue;
    if (away > same && !AskForPlace(id, mark.job, former.job, away)) continue;  // else the height alone is new
    SetupHelperC::TakeOwnHeight(taken.id, taken.mark.place);  // it may have been levelled under that id
    return taken;
  }
  return {};
}
}

void TellOtherSystem(const StringC& id) {
  for (ODM::DbDatabaseC* job : SetupHelperC::GetJobsOfMarks()) {
    if (!ODM::HasOtherCoordSystem(*job) || job->FindTechnicalPoint(id, SDI::PositionC::CCF_Control).IsNull()) continue;
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(TXT_MarkOfOtherSystem, id, job->GetJob()->GetName()));
    return;
  }
}

bool MayUsePlacesOf(ODM::DbDatabaseC& job) {
  return !ODM::HasOtherCoordSystem(job) || GUI::Ask(0, Text(TXT_AskOtherSystem, job.GetJob()->GetName()));
}

void TellOtherSystemOf(ODM::DbDatabaseC* design) {
  if (!design || !ODM::HasOtherCoordSystem(*design)) return;
  const StringC text = Text(TXT_DesignOfOtherSystem, StringC(ODM::ReadCoordSystem(*design).name),
                            StringC(CVT::GetActiveDefinition()->name));
  static StringC told;  // once is enough, however often work with it begins
  if (std::exchange(told, text) == text) return;
  BSS::EventQueueC::Ui().Post([=] { GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, text); });
}

StringC TakeFromDataJob(const StringC& id, const ODM::DbTechnicalPointRefC& own) {
  const auto marks = SetupHelperC::FindInDataJobs(id);
  if (marks.empty()) {
    if (own.IsNull()) TellOtherSystem(id);
    return id;
  }
  SDI::PositionC here;
  // Of one that was levelled, or whose height was typed alone, the office knows where it lies.
  const bool hasPlace = DBCommonFunctionsC::GetPosition(own, here) &&
                        (here.GetNumOfDimensions() > 1 || marks.front().place.GetNumOfDimensions() == 1);
  std::optional<TakenS> taken = hasPlace ? TakeCorrected(own, here, id, marks) : TakeNew(id, marks);
  if (!taken) return id;
  ODM::DbDatabaseC* const job = GetMeasJob();
  const bool isWritten = CorrectPoints(job, [&] {
    const auto& former = taken->former;
    const bool isGiven = former.IsValid() && former->GetCoordinateClass() == SDI::PositionC::CC_Control;
    PutGiven(*job, {taken->mark.job, id, taken->mark.place},
             isGiven ? former : ODM::CreateTechnicalPoint(*job, taken->id, {}));
    return true;
  });
  return isWritten ? taken->id : id;
}

// ---- does the backsight fit?

namespace {
// False also without a distance.
bool IsAsFar(double distance, double measured) {
  constexpr double tolerance = 0.05, scale = 0.001;  // a projection changes distances less
  return std::abs(measured - distance) <= tolerance + scale * distance;
}
}

bool IsBacksightSeen(const StringC& id, double distance, double measured) {
  constexpr double nearest = 0.1;
  if (distance < nearest) {
    GUI::ShowHostMessage(MESSAGE_BacksightOnStation);
    return false;
  }
  return std::isnan(measured) || IsAsFar(distance, measured) ||
         GUI::ShowHostMessage(MESSAGE_AskUseDirection, 0, id, ShowLength(std::abs(measured - distance))) ==
             GUI::MessageDialogC::MBR_Yes;
}

namespace {
bool MayLieElsewhere(const StringC& station, const StringC& backsight) {
  ODM::DbDatabaseC* const job = GetMeasJob();
  const auto find = [job](const StringC& id) { return job->FindTechnicalPoint(id, SDI::PositionC::CCF_All); };
  bool isGuessed = false;
  return job && TBL::STP::FindBacksight(find(station), find(backsight), &isGuessed).GetNumOfDimensions() > 0 &&
         isGuessed;
}
}

bool IsBacksightAimedAt(const StringC& station, const StringC& id, double azimuth, double distance, double seen,
                        const SDI::TPSMeasDataC& sight) {
  constexpr double tolerance = 0.5 * ZETA::PI / 200, sameDay = 0.5;  // days; the next morning the circle is another one
  const auto point = SetupHelperC::GetStationPoint();                // none: it was set up in the job of another site
  TPI::InstrumentSetupC now;
  const bool isSetAgain = now.Get() && point.IsValid() && point->GetPointId() == station &&
                          now.GetBacksightId() == id && BSS::ClockC::Instance().Now() - now.GetTime() < sameDay;
  const bool isMeasured = sight.IsHorizontalDistValid() && IsAsFar(distance, sight.GetHorizontalDist());
  if (!isMeasured && MayLieElsewhere(station, id) && !GUI::Ask(0, Text(TXT_AskUnmeasured, id))) return false;
  if (!isSetAgain && !isMeasured) return true;
  const double turn = std::abs(std::remainder(seen - (isSetAgain ? azimuth : sight.GetAzimuth()), 2 * ZETA::PI));
  return !(turn > tolerance) || GUI::Ask(0, Text(isSetAgain ? TXT_AskTurned : TXT_AskTurnedAway, id,
                                                 GUI::Value2String(turn, LineT::IC_Angle, true)));
}

bool AreHeightsRight(const StringC& id, double tooHigh, double instrument, double reflector) {
  constexpr double tolerance = 0.05;
  const bool isPlanOnly = instrument == 0 && reflector == 0;
  return isPlanOnly || !(std::abs(tooHigh) > tolerance) ||
         GUI::Ask(
             0, Text(TXT_AskHeights, id, ShowLength(std::abs(tooHigh)), ShowLength(instrument), ShowLength(reflector)));
}

void TellStationSet(const StringC& station, const StringC& backsight, double off, double tooHigh) {
  GUI::ShowInfo(std::isnan(tooHigh) ? Text(TXT_StationSetInPlan, station, backsight, ShowLength(off))
                                    : Text(TXT_StationSet, station, backsight, ShowLength(off), ShowLength(tooHigh)));
}

// ---- the pole of the survey

void TakePole(const TPI::MeasConfigC& pole) {
  TPI::MeasConfigC now;
  now.Get();  // without an instrument, too: it has them when it is back
  now.SetReflector(pole.GetReflectorName());
  now.TakeOverReflectorHeights(pole);
  now.Activate();
}
void TakePole(TBL::MeasurementC& survey, const TPI::MeasConfigC& pole) {
  survey.UseSettings([&] {
    survey.GetSurveyModel()->SetReflector(pole.GetReflectorName());
    survey.GetSurveyModel()->SetReflectorHeight(pole.GetReflectorHeight());
  });
}

namespace {
// A foil, or a prism of its own at height 0: it is fixed to a wall, and nobody carries it to the next points. Those who
// work without heights have 0 on their pole, too.
bool IsFixed(const TPI::MeasConfigC& mark, const TPI::MeasConfigC& pole) {
  constexpr int foil = 7;
  if (mark.GetReflector().GetType() == foil) return pole.GetReflector().GetType() != foil;
  return !mark.GetReflector().IsNone() && mark.GetReflectorName() != pole.GetReflectorName() &&
         mark.GetReflectorHeight() == 0 && pole.GetReflectorHeight() > 0;
}

// It may have been raised for a mark before the one on the wall.
TPI::MeasConfigC FindPole(const std::vector<SDI::TPSMeasDataC>& sights, const TPI::MeasConfigC& former) {
  for (auto sight = sights.rbegin(); sight != sights.rend(); ++sight) {
    TPI::MeasConfigC pole = former;
    if (!pole.SetReflector(sight->GetReflectorName()) || pole.GetReflector().IsNone()) continue;
    pole.SetReflectorHeight(sight->GetReflectorHeight());
    if (!IsFixed(pole, former)) return pole;
  }
  return former;
}

StringC Describe(const TPI::MeasConfigC& pole) {
  return pole.GetReflectorName() + L", " + ShowLength(pole.GetReflectorHeight());
}

StringC ShowPrismHeight(TPI::MeasConfigC pole) {  // also while distances go to surfaces
  pole.SetEDMKind(SDI::TPSMeasDataC::EK_IR);
  return ShowLength(pole.GetReflectorHeight());
}
}

// Where only the prism was chosen, the height is still that of the mark.
void FormerPoleC::OnActivated() {
  TPI::MeasConfigC now;
  now.Get();
  if (ShowPrismHeight(now) != ShowPrismHeight(m_covered))
    m_former = now;
  else if (now.GetReflectorName() != m_covered.GetReflectorName() && !now.GetReflector().IsNone())
    m_former.SetReflector(now.GetReflector());
}
void FormerPoleC::OnDeactivated() { m_covered.Get(); }

bool FormerPoleC::IsInUse() const {
  TPI::MeasConfigC now;
  now.Get();
  return Describe(now) == Describe(m_former);
}

// The keys show what they stand for: a quick Yes would be wrong for those who sight to tripods, a quick No for others.
bool FormerPoleC::AskFor(const std::vector<SDI::TPSMeasDataC>& sights) const {
  TPI::MeasConfigC now;
  now.Get();  // as above
  if (IsFixed(now, m_former)) TakePole(now = FindPole(sights, m_former));
  if (IsInUse()) return true;
  const bool isOtherHeight = ShowLength(now.GetReflectorHeight()) != ShowLength(m_former.GetReflectorHeight());
  const auto name = [&](const TPI::MeasConfigC& config) {
    return isOtherHeight ? ShowLength(config.GetReflectorHeight()) : config.GetReflectorName();
  };
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Question, 0);
  box.SetText(Text(TXT_AskPole, Describe(m_former), Describe(now)));
  box.SetFunctionKey(GUI::FK4, name(m_former), nullptr);
  box.SetFunctionKey(GUI::FK6, name(now), nullptr);
  if (box.DoModal() != GUI::FK6) TakePole(m_former);
  return true;
}
}
