// Station setup and the checks that rest on a known point.
#include "measure/Setup.h"

#include <complex>

#include "Show.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Complaint.h"
#include "gui/Config.h"
#include "gui/ListCtrls.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"
#include "job/KeptPoint.h"
#include "job/NewPoint.h"
#include "measure/IdGenerator.h"
#include "measure/ScaleChange.h"
#include "measure/TblMeasurement.h"
#include "screens/Marks.h"
#include "screens/PointLines.h"
#include "survey/SurveyLines.h"
#include "system/Menus.h"

namespace ABL {
namespace {
using namespace Screens;
using SetupDataT = SDI::TPSSetupDataC;
using TBL::STP::SetupHelperC;
constexpr int SETUP_KIND = 1;
enum { DLG_Page = 1, CTRL_Point = 1 };

DataManagementPointCtrlC* AddPointLine(GUI::StandardDialogC& page, int id, const StringC& caption) {
  auto line = std::make_unique<StationPointCtrlC>();
  line->SetId(id);
  line->SetCaption(caption);
  line->SetPointRef(GetMarks(line->GetDatabase()).GetPointRef());
  return page.AddCtrl(std::move(line));
}

StringC ShowLength(double metres) { return GUI::Value2String(metres, LineT::IC_Distance, true); }

// Once a day is enough.
bool AskForPlace(const StringC& id, const StringC& job, double away) {
  static std::set<StringC> refused;
  const StringC question = Text(TXT_AskFromDataJob, id, job, ShowLength(away));
  const bool isWanted = !refused.contains(question) && GUI::Ask(0, question);
  if (!isWanted) refused.insert(question);
  return isWanted;
}

// As the mark is to stand in the job.
struct TakenS {
  SDI::PositionC place;
  StringC id;
  ODM::DbTechnicalPointRefC former;  // that it replaces
};

// One that the job has no place for. Control jobs may have it at several.
TakenS TakeNew(const StringC& id, const std::vector<SetupHelperC::MarkS>& marks) {
  TakenS taken{marks.front().place, id, {}};
  for (const auto& [place, job] : std::span(marks).subspan(1))
    if (place.GetCoordinateClass() == SDI::PositionC::CC_Control &&
        AskForPlace(id, job, SetupHelperC::GetDistance(taken.place, place)))
      taken.place = place;
  return taken;
}

// One that the job has at `here`. None: the office has corrected nothing, or the user keeps his.
std::optional<TakenS> TakeCorrected(const ODM::DbTechnicalPointRefC& own, SDI::PositionC here, const StringC& id,
                                    const std::vector<SetupHelperC::MarkS>& marks) {
  constexpr double same = 0.001, corrected = 1;  // further away is another point of that name
  TakenS taken{marks.front().place, id, own};
  SDI::PositionC& there = taken.place;
  if (!CVT::TryToLocalGrid(here, here) || there.GetCoordinateClass() != SDI::PositionC::CC_Control) return {};
  const auto isKnown = [&here](const SetupHelperC::MarkS& mark) {
    return mark.place.GetNumOfDimensions() <= here.GetNumOfDimensions() &&
           !(SetupHelperC::GetDistance(here, mark.place) > same);
  };
  if (std::ranges::any_of(marks, isKnown)) return {};  // of several jobs the user has chosen one
  const double away = SetupHelperC::GetDistance(here, there);
  const bool isOther = away >= corrected, isDetail = here.GetCoordinateClass() >= SDI::PositionC::CC_Averaged,
             losesHeight = there.GetNumOfDimensions() < here.GetNumOfDimensions();
  if (isOther ? !isDetail : losesHeight) return {};
  if (away > same && !AskForPlace(id, marks.front().job, away)) return {};  // else the height alone is new
  if (isOther) taken.former = SetupHelperC::FindAt(*GetMeasJob(), there, taken.id);
  SetupHelperC::TakeOwnHeight(taken.id, there);  // it may have been levelled under that id
  return taken;
}
}

StringC TakeFromDataJob(const StringC& id, const ODM::DbTechnicalPointRefC& own) {
  const auto marks = SetupHelperC::FindInDataJobs(id);
  if (marks.empty()) return id;
  SDI::PositionC here;
  // Of one that was levelled, or whose height was typed alone, the office knows where it lies.
  const bool hasPlace = DBCommonFunctionsC::GetPosition(own, here) &&
                        (here.GetNumOfDimensions() > 1 || marks.front().place.GetNumOfDimensions() == 1);
  std::optional<TakenS> taken = hasPlace ? TakeCorrected(own, here, id, marks) : TakeNew(id, marks);
  if (!taken) return id;
  taken->place.SetCoordinateClass(SDI::PositionC::CC_Control);
  ODM::DbDatabaseC* const job = GetMeasJob();
  const bool isWritten = WriteToJob(job, [&] {
    const auto& former = taken->former;
    const bool isGiven = former.IsValid() && former->GetCoordinateClass() == SDI::PositionC::CC_Control;
    SetupHelperC::MovePoint(isGiven ? former : ODM::CreateTechnicalPoint(*job, taken->id, {}), taken->place);
    return true;
  });
  return isWritten ? taken->id : id;
}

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

bool IsBacksightAimedAt(const StringC& station, const StringC& id, double azimuth, double distance, double seen,
                        const SDI::TPSMeasDataC& sight) {
  constexpr double tolerance = 0.5 * ZETA::PI / 200, sameDay = 0.5;  // days; the next morning the circle is another one
  const auto point = SetupHelperC::GetStationPoint();                // none: it was set up in the job of another site
  TPI::InstrumentSetupC now;
  const bool isSetAgain = now.Get() && point.IsValid() && point->GetPointId() == station &&
                          now.GetBacksightId() == id && BSS::ClockC::Instance().Now() - now.GetTime() < sameDay;
  if (!isSetAgain && !(sight.IsHorizontalDistValid() && IsAsFar(distance, sight.GetHorizontalDist()))) return true;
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
  GUI::ShowInfo(Text(TXT_StationSet, station, backsight, ShowLength(off), ShowLength(tooHigh)));
}

namespace {
void TakePole(const TPI::MeasConfigC& pole) {
  TPI::MeasConfigC now;
  now.Get();  // without an instrument, too: it has them when it is back
  now.SetReflector(pole.GetReflectorName());
  now.TakeOverReflectorHeights(pole);
  now.Activate();
}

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
}

// The keys show what they stand for: a quick Yes would be wrong for those who sight to tripods, a quick No for others.
bool FormerPoleC::AskFor(const std::vector<SDI::TPSMeasDataC>& sights) const {
  TPI::MeasConfigC now;
  now.Get();  // as above
  if (IsFixed(now, m_former)) TakePole(now = FindPole(sights, m_former));
  const auto describe = [](const TPI::MeasConfigC& config) {
    return config.GetReflectorName() + L", " + ShowLength(config.GetReflectorHeight());
  };
  if (describe(now) == describe(m_former)) return true;
  const bool isOtherHeight = ShowLength(now.GetReflectorHeight()) != ShowLength(m_former.GetReflectorHeight());
  const auto name = [&](const TPI::MeasConfigC& config) {
    return isOtherHeight ? ShowLength(config.GetReflectorHeight()) : config.GetReflectorName();
  };
  GUI::MessageDialogC box;
  box.SetType(GUI::MessageDialogC::MT_Question, 0);
  box.SetText(Text(TXT_AskPole, describe(m_former), describe(now)));
  box.SetFunctionKey(GUI::FK4, name(m_former), nullptr);
  box.SetFunctionKey(GUI::FK6, name(now), nullptr);
  if (box.DoModal() != GUI::FK6) TakePole(m_former);
  return true;
}

namespace {
bool FindMark(GUI::StandardDialogC& page, DataManagementPointCtrlC& line, SDI::PositionC& place) {
  line.SetPointId(TakeFromDataJob(line.GetPointId(), line.GetPointRef()));
  return FindPlace(page, line, place);
}

// A screen that measures towards known points and stores nothing by itself.
class KnownPointScreenC : public TBL::MeasuringT<GUI::ControllerC> {
 public:
  KnownPointScreenC() {
    SetSurveyModel(new TBL::SurveyModelC);
    SetModel(GetSurveyModel());
  }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    if (m_page) return;
    m_page = AddDialog(DLG_Page, std::make_unique<GUI::StandardDialogC>());
    Fill(*m_page);
  }
  void OnControllerActivated() override {  // also after the marks were measured by satellites
    if (TPI::Sensor()->IsConnected()) SystemStateC::Instance()->SetMeasSys(SystemStateC::MS_Tps);
    MeasuringT::OnControllerActivated();
  }
  bool Store() override {  // the end of the measuring key
    const bool isUsed = UseMeasurement();
    TPI::Sensor()->ResetDistance();
    FinishMeas();
    return isUsed;
  }

 protected:
  virtual void Fill(GUI::StandardDialogC&) = 0;
  virtual bool UseMeasurement() = 0;
  double GetMeasuredDistance() {
    const TPI::MeasDataC& data = GetSurveyModel()->GetMeasData();
    return data.IsHorizontalDistValid() ? data.GetHorizontalDist() : std::numeric_limits<double>::quiet_NaN();
  }
  GUI::StandardDialogC* m_page = nullptr;
};

// How far the measured place of a known point lies from its coordinates. The backsight can be taken as the new
// orientation.
class CheckPointC : public KnownPointScreenC {
 public:
  explicit CheckPointC(bool backsight = false) : m_isBacksight(backsight) {
    SetTitle(backsight ? HostText(HOST_CheckBacksight) : AppLibrariesC::GetName(CMD_FUNC_CHECK_PT_ID));
  }
  void OnControllerActivated() override {
    m_pole.Get();
    m_former = {};
    KnownPointScreenC::OnControllerActivated();
  }
  bool ConfirmClose(bool esc) override { return KnownPointScreenC::ConfirmClose(esc) && AskForPole(); }
  // Another prism was chosen for this target alone, and so was its height. Who has found a wrong prism on the pole
  // reads that it is in use again.
  void OnControllerClosed(int result) override {
    KnownPointScreenC::OnControllerClosed(result);
    if (!m_hasOtherPrism) return;
    TakePole(m_pole);
    GUI::ShowInfo(HostText(HOST_Reflector) + L": " + m_pole.GetReflectorName() + L", " +
                  ShowLength(m_pole.GetReflectorHeight()));
  }
  void UpdateDisplay(TBL::SurveyStateT state) override {
    MeasurementC::UpdateDisplay(state);
    RemoveFunctionKey(GUI::FK3);
    if (m_isBacksight) SetFunctionKey(GUI::FK4, HostText(HOST_ResetBacksight), this);
  }
  void OnF4Pressed() override {
    if (GUI::LockSetupCmdExecuteC::IsLocked()) return TellToCloseApps();  // an app beneath rests on the station
    TPI::InstrumentSetupC setup;
    const auto record = setup.Get() ? TBL::STP::CurrentRecordsC::GetSetup() : ODM::DbTPSInstrumentSetupRefC();
    const auto station = record.IsValid() ? record->GetStationPoint() : ODM::DbTechnicalPointRefC();
    if (!GetSurveyModel()->HasMeasData()) {
      GUI::ShowHostMessage(MESSAGE_MeasureFirst);
      return;
    }
    SDI::PositionC target;
    if (!FindMark(*m_page, *m_point, target)) return;
    double azimuth = 0, zenith = 0, slope = 0, plan = 0, height = 0;
    MAT::Inverse(azimuth, zenith, slope, plan, height, setup.GetStationPosition(), target);
    const GMP::Point3DC from = GMP::ToPoint(setup.GetStationPosition());
    const double measured = m_measured.HasPlan()  // also by the key Measure, which uses the distance up
                                ? std::hypot(m_measured.GetX() - from.GetX(), m_measured.GetY() - from.GetY())
                                : GetMeasuredDistance();
    if (!IsBacksightSeen(m_point->GetPointId(), plan, measured)) return;
    TBL::STP::StationSetupC newSetup;
    newSetup.SetMethod(SetupDataT::SM_KnownBacksight);
    newSetup.SetStation(station);
    newSetup.SetInstrumentHeight(setup.GetInstrumentHeight());
    newSetup.SetBacksightId(m_point->GetPointId());
    newSetup.SetMeasurement(GetSurveyModel()->GetMeasData());
    newSetup.SetAzimuth(azimuth);
    if (newSetup.Apply()) {
      AskForPole();
      Close(GUI::EC_KEY_CONT);
    } else {
      TBL::STP::StationSetupC::ShowLastError();
    }
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_point = AddPointLine(page, CTRL_Point, HostText(HOST_Point));
    if (m_station.Get()) m_point->SetPointId(m_station.GetBacksightId());
    constexpr int stationChanges = 5;
    m_onStation.Attach(TPI::Sensor()->GetSubject(stationChanges));
    constexpr int lines[] = {LINE_REFLECTOR_HEIGHT, LINE_REFLECTOR, LINE_HZ, LINE_V};
    AddSurveyLines(page, lines, GetSurveyModel());
    m_reflectorTyped.Attach(page.GetCtrlAs<LineT>(LINE_REFLECTOR_HEIGHT)->GetSubject());
    m_reflectorChosen.Attach(page.GetCtrlAs<LineT>(LINE_REFLECTOR)->GetSubject());
    const std::array<unsigned, 4> captions{HOST_DeltaEasting, HOST_DeltaNorthing, HOST_DeltaHeight, HOST_DeltaDistance};
    const auto [first, second] = GUI::InPlanOrder<size_t>(0, 1);
    for (const size_t i : {first, second, size_t(2), size_t(3)})
      m_results[i] = GUI::AddOutput(page, LineT::IC_Distance, HostText(captions[i]));
    GetSurveyModel()->SetPointId(Text(TXT_Check), false);
    m_pointChosen.Attach(m_point->GetSubject());
  }
  bool UseMeasurement() override {
    SDI::PositionC given;
    if (!FindMark(*m_page, *m_point, given)) return false;
    if (TakeMeasurement()) return true;
    GUI::Complain(*m_page, GUI::GetHostMessage(MESSAGE_MeasureFirst, 0));
    return false;
  }
  void OnDistMeasMethodEvent(int event, int operation) override {
    KnownPointScreenC::OnDistMeasMethodEvent(event, operation);
    constexpr int distance = 1;  // tells as much by itself
    if (event == OE_Success && operation == distance) TakeMeasurement();
    if (event == OE_Fail && operation == distance) Forget();  // what is left is the former target's direction
  }
  void OnReturned() override {
    KnownPointScreenC::OnReturned();
    if (!m_hasOtherPrism) {
      const double typed = m_pole.GetReflectorHeight();
      m_pole.Get();
      if (m_pole.GetReflectorHeight() != typed) m_former = {};  // it was raised in front
    }
    ShowDifferences();
  }

 private:
  bool TakeMeasurement() {
    const SDI::PositionC& measured = GetSurveyModel()->GetPosition();
    if (measured.GetNumOfDimensions() < 2) return false;
    m_measured = GMP::ToPoint(measured);
    m_reflectorHeight = GetSurveyModel()->GetMeasData().GetReflectorHeight();
    ShowDifferences();
    return true;
  }
  // Set up anew in front or beneath: what was measured before has other directions.
  void OnStation(int, int) {
    const TPI::InstrumentSetupC former = m_station;
    if (m_station.Get() && !m_station.IsSameStation(former)) Forget();
  }
  void Forget() {
    GetSurveyModel()->SetMeasData({});
    m_measured = {};
    ShowDifferences();
  }
  // A height that was typed for the same prism mends that of the pole, or belongs to a tripod.
  bool AskForPole() const { return m_hasOtherPrism || m_former.AskFor(); }
  // Of the pole that was measured already: its difference in height has told that the number was wrong.
  void OnReflectorTyped(int event, int) {
    if (event != GUI::CE_EditEnd) return;
    if (!m_hasOtherPrism) m_pole.Get();
    const double former = std::exchange(m_reflectorHeight, GetSurveyModel()->GetMeasConfig().GetReflectorHeight());
    m_measured.SetZ(m_measured.GetZ() + former - m_reflectorHeight);
    ShowDifferences();
  }
  void ShowDifferences() {
    GMP::Point3DC given;  // NaN: a benchmark has no plan
    if (const auto point = m_point->GetPointRef(); point.IsValid())
      DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, given, false);
    else
      given = GMP::ToPoint(SetupHelperC::FindInDataJob(m_point->GetPointId()));
    const double east = m_measured.GetX() - given.GetX(), north = m_measured.GetY() - given.GetY();
    const std::array values{east, north, m_measured.GetZ() - given.GetZ(), std::hypot(east, north)};
    for (size_t i = 0; i < values.size(); ++i) m_results[i]->GetValueInputCtrl()->SetValue(values[i]);
  }
  bool m_isBacksight, m_hasOtherPrism = false;
  TPI::MeasConfigC m_pole;  // what the survey measures
  FormerPoleC m_former;
  TPI::InstrumentSetupC m_station;
  GMP::Point3DC m_measured;
  double m_reflectorHeight = 0;  // of it
  DataManagementPointCtrlC* m_point = nullptr;
  std::array<LineT*, 4> m_results{};
  OBS::ObserverC m_pointChosen{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowDifferences();
  }};
  OBS::ObserverC m_reflectorChosen{[this](int event, int) {
    if (event != GUI::CE_SelectionChanged) return;
    const int chosen = m_page->GetCtrlAs<LineT>(LINE_REFLECTOR)->GetComboBoxInputCtrl()->GetSelectedId();
    m_hasOtherPrism = chosen != m_pole.GetReflector().GetId();
    if (!m_hasOtherPrism) TakePole(m_pole);  // with its height
    m_measured = {};                         // with the constant of another prism
    ShowDifferences();
  }};
  OBS::ObserverC m_onStation{this, &CheckPointC::OnStation}, m_reflectorTyped{this, &CheckPointC::OnReflectorTyped};
};
class CheckBacksightC : public CheckPointC {
 public:
  CheckBacksightC() : CheckPointC(true) {}
};

// The instrument stands on a known point and is turned by a backsight or by an azimuth that the user knows.
class KnownStationC : public KnownPointScreenC {
 public:
  KnownStationC() {
    SetTitle(Text(TXT_KnownStation));
    SetDistMandatory(false);
  }
  void UpdateDisplay(TBL::SurveyStateT state) override {
    MeasurementC::UpdateDisplay(state);
    if (state == TBL::SS_Ready) SetFunctionKey(GUI::FK3, HostText(HOST_Set), this);
  }
  void OnF3Pressed() override {  // the direction alone, to a spire
    m_sight = GetSurveyModel()->GetMeasData();
    ExecuteStore();
  }
  bool ConfirmClose(bool esc) override { return KnownPointScreenC::ConfirmClose(esc) && m_pole.AskFor(); }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_station = AddPointLine(page, CTRL_Station, HostText(HOST_StationId));
    while (IsBaseOfReceiver(m_station->GetPointRef()) && m_station->StepForward())
      ;
    if (const auto here = SetupHelperC::GetStationPoint(); here.IsValid()) m_station->SetPointRef(here);
    m_height = AddLine(page, CTRL_Height, HostText(HOST_InstrumentHeight), LineT::IC_Distance);
    m_method = AddLine(page, CTRL_Method, HostText(HOST_Method), LineT::IC_ComboBox);
    m_method->GetComboBoxInputCtrl()->AddItem(Text(TXT_ByBacksight), SetupDataT::SM_KnownBacksight);
    m_method->GetComboBoxInputCtrl()->AddItem(Text(TXT_ByAzimuth), SetupDataT::SM_KnownAzimuth);
    m_backsight = AddPointLine(page, CTRL_Backsight, Text(TXT_Backsight));
    m_azimuth = AddLine(page, CTRL_Azimuth, HostText(HOST_Azimuth), LineT::IC_Azimuth);
    constexpr int lines[] = {LINE_REFLECTOR_HEIGHT, LINE_REFLECTOR, LINE_HZ, LINE_SLOPE_DISTANCE};
    AddSurveyLines(page, lines, GetSurveyModel());
    m_methodChosen.Attach(m_method->GetSubject());
    m_stationChosen.Attach(m_station->GetSubject());
    m_proposed = m_backsight->GetPointId();
    ProposeBacksight();
    ShowMethod();
    GetSurveyModel()->SetPointId(Text(TXT_Backsight), false);
  }
  bool UseMeasurement() override {
    if (!m_page->ConfirmInput()) return false;
    SDI::PositionC station, backsight;
    double plan = std::numeric_limits<double>::quiet_NaN();
    if (!FindMark(*m_page, *m_station, station)) return false;
    double azimuth = m_azimuth->GetValueInputCtrl()->GetValue(), tooHigh = plan;
    const int method = m_method->GetComboBoxInputCtrl()->GetSelectedId();
    if (method == SetupDataT::SM_KnownBacksight) {
      if (!FindMark(*m_page, *m_backsight, backsight)) return false;
      double zenith = 0, slope = 0, height = 0;
      MAT::Inverse(azimuth, zenith, slope, plan, height, station, backsight);
      plan /= TPI::GetScaleChange(station);  // as the sight was reduced
      if (!IsBacksightSeen(m_backsight->GetPointId(), plan, GetMeasuredDistance())) return false;
      if (std::isnan(GetMeasuredDistance()) &&
          !IsBacksightAimedAt(m_station->GetPointId(), m_backsight->GetPointId(), azimuth, plan,
                              GetSurveyModel()->GetMeasData().GetAzimuth(), m_sight))
        return false;
      tooHigh = GetMeasuredHeight(station) - GMP::ToPoint(backsight).GetZ();
      if (!AreHeightsRight(m_backsight->GetPointId(), tooHigh, m_height->GetValueInputCtrl()->GetValue(),
                           double(GetSurveyModel()->GetMeasData().GetReflectorHeight())))
        return false;
    }
    TBL::STP::StationSetupC setup;
    setup.SetMethod(method);
    setup.SetStation(m_station->GetPointRef());
    setup.SetInstrumentHeight(float(m_height->GetValueInputCtrl()->GetValue()));
    setup.SetBacksightId(method == SetupDataT::SM_KnownBacksight ? m_backsight->GetPointId() : StringC());
    setup.SetMeasurement(GetSurveyModel()->GetMeasData());
    setup.SetAzimuth(azimuth);
    const double off = GetMeasuredDistance() - plan;
    if (!setup.Apply()) {
      TBL::STP::StationSetupC::ShowLastError();
      return false;
    }
    m_pole.AskFor();
    if (std::isnan(off))
      GUI::ShowInfo(HostText(HOST_StationAndOrientationSet));
    else
      TellStationSet(m_station->GetPointId(), m_backsight->GetPointId(), off, tooHigh);
    return Close(GUI::EC_KEY_CONT);
  }

 private:
  enum { CTRL_Station = 1, CTRL_Height, CTRL_Method, CTRL_Backsight, CTRL_Azimuth };
  // Of the backsight, from the station with the height that was typed for the instrument.
  double GetMeasuredHeight(const SDI::PositionC& station) {
    TPI::InstrumentSetupC former;  // the measurement was reduced with its height
    const TPI::MeasDataC& data = GetSurveyModel()->GetMeasData();
    if (!former.Get() || !data.IsSlopeDistValid()) return std::numeric_limits<double>::quiet_NaN();
    return GMP::ToPoint(station).GetZ() + data.GetHeightDiff() + m_height->GetValueInputCtrl()->GetValue() -
           double(former.GetInstrumentHeight());
  }
  void OnMethodChosen(int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowMethod();
  }
  void OnStationChosen(int event, int) {
    if (event == GUI::CE_SelectionChanged) ProposeBacksight();
  }
  // Who repeats the setup in force has mistyped a height, and sees the same point. Who has gone on sees that station.
  void ProposeBacksight() {
    TPI::InstrumentSetupC now;
    const auto last = SetupHelperC::GetStationPoint();
    if (m_backsight->GetPointId() == m_proposed && last.IsValid() && now.Get()) {
      const bool isSetAgain = last->GetPointId() == m_station->GetPointId();
      m_backsight->SetPointId(isSetAgain ? now.GetBacksightId() : last->GetPointId());
      if (m_backsight->GetPointRef().IsNull()) m_backsight->SetPointId(m_proposed);
    }
    StepToBacksight();
    m_proposed = m_backsight->GetPointId();
  }
  // The next point of the list, where it would be the station itself or no mark.
  void StepToBacksight() {
    const auto canBe = [this] {
      return m_backsight->GetPointId() != m_station->GetPointId() && !IsBaseOfReceiver(m_backsight->GetPointRef());
    };
    if (canBe()) return;
    while (m_backsight->StepForward())
      if (canBe()) return;
    while (m_backsight->StepBack())
      if (canBe()) return;
    m_backsight->SetPointId({});
  }
  void ShowMethod() {
    const bool byBacksight = m_method->GetComboBoxInputCtrl()->GetSelectedId() == SetupDataT::SM_KnownBacksight;
    m_backsight->SetHidden(!byBacksight);
    m_azimuth->SetHidden(byBacksight);
  }
  DataManagementPointCtrlC *m_station = nullptr, *m_backsight = nullptr;
  StringC m_proposed;         // backsight that the user has not chosen
  SDI::TPSMeasDataC m_sight;  // of the key Distance
  LineT *m_height = nullptr, *m_method = nullptr, *m_azimuth = nullptr;
  const FormerPoleC m_pole;
  OBS::ObserverC m_methodChosen{this, &KnownStationC::OnMethodChosen};
  OBS::ObserverC m_stationChosen{this, &KnownStationC::OnStationChosen};
};

// The instrument stands anywhere: its place comes from two or more known points. F1 measures one after the other, F5
// computes.
class ResectionC : public KnownPointScreenC {
 public:
  ResectionC() { SetTitle(Text(TXT_Resection)); }
  bool HasTargets() const { return !m_targets.empty(); }
  void UpdateDisplay(TBL::SurveyStateT state) override {
    MeasurementC::UpdateDisplay(state);
    RemoveFunctionKey(GUI::FK3);
    SetFunctionKey(GUI::FK5, Text(TXT_Compute), this);
  }
  bool ExecuteAll() override { return NoteSight(KnownPointScreenC::ExecuteAll()); }
  bool ExecuteStore() override { return NoteSight(KnownPointScreenC::ExecuteStore()); }
  void OnReturned() override {
    KnownPointScreenC::OnReturned();
    ReadTargets();
  }
  bool ConfirmClose(bool esc) override {
    return KnownPointScreenC::ConfirmClose(esc) && (m_targets.empty() || GUI::Ask(0, Text(TXT_AskDropTargets))) &&
           AskForPole();
  }
  void OnF5Pressed() override {
    if (GetMeasState() != TBL::SS_Tracking && (IsSightComing() || IsMeasuring())) return;  // that target counts, too
    if (!m_page->ConfirmInput()) return;
    if (const auto solution = Compute(); solution && DoTargetsFit(*solution)) Apply(*solution);
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_stationId = AddLine(page, CTRL_Station, HostText(HOST_StationId), LineT::IC_String);
    m_stationId->GetStringInputCtrl()->SetCharsCountMax(PointIdModelC::MAX_ID);
    m_stationId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId);
    m_height = AddLine(page, CTRL_Height, HostText(HOST_InstrumentHeight), LineT::IC_Distance);
    m_target = AddPointLine(page, CTRL_Target, HostText(HOST_Point));
    m_target->SetEmptyAllowed(true);  // one is needed to measure, none to compute
    constexpr int lines[] = {LINE_REFLECTOR_HEIGHT, LINE_REFLECTOR, LINE_HZ, LINE_SLOPE_DISTANCE};
    AddSurveyLines(page, lines, GetSurveyModel());
    m_count = GUI::AddOutput(page, LineT::IC_Int, HostText(HOST_Targets));
    GetSurveyModel()->SetPointId(HostText(HOST_Targets), false);
  }
  bool UseMeasurement() override {
    const StringC next = m_target->GetPointId();
    const TPI::MeasConfigC config = GetSurveyModel()->GetMeasConfig();
    // While this one was under way, and maybe its reflector. One that had no name yet has got it.
    const bool isNextChosen = !m_sightedId.IsEmpty() && next != m_sightedId;
    if (isNextChosen) m_target->SetPointId(m_sightedId);
    SDI::PositionC target;
    if (!FindMark(*m_page, *m_target, target)) return false;
    if (isNextChosen) TakeReflector(m_sightedConfig);
    const SDI::TPSMeasDataC sight = GetSurveyModel()->GetMeasData();
    if (IsWanted(sight)) m_targets.push_back({m_target->GetPointRef(), target, sight});
    m_count->GetValueInputCtrl()->SetValue(double(m_targets.size()));
    if (!isNextChosen) return ProposeTarget(), true;
    m_target->SetPointId(next);
    TakeReflector(config);
    return true;
  }

 private:
  enum { CTRL_Station = 1, CTRL_Height, CTRL_Target };
  static constexpr double TOLERANCE = 0.05;  // metres that a target may lie off
  struct TargetS {
    ODM::KeptPointC point;
    SDI::PositionC place;
    SDI::TPSMeasDataC sight;
  };
  struct SolutionS {
    SDI::PositionC station;
    SetupDataT setup;
    std::vector<MAT::ResidualT> misses;  // how far each target lies off, marked: it doesn't fit to the others
  };
  bool NoteSight(bool isStarted) {
    if (isStarted) m_sightedId = m_target->GetPointId(), m_sightedConfig = GetSurveyModel()->GetMeasConfig();
    return isStarted;
  }
  void TakeReflector(const TPI::MeasConfigC& from) {
    GetSurveyModel()->SetReflector(from.GetReflectorName());
    GetSurveyModel()->SetReflectorHeight(from.GetReflectorHeight());
  }
  // Further sights to a target count with the first one. Where they see it elsewhere, one was to another target or had
  // a wrong reflector height: the user says which.
  bool IsWanted(const SDI::TPSMeasDataC& sight) {
    const StringC id = m_target->GetPointId();
    const auto getDistance = [&](const TargetS& former) {
      const std::complex<double> there = std::polar(former.sight.GetHorizontalDist(), former.sight.GetAzimuth()),
                                 here = std::polar(sight.GetHorizontalDist(), sight.GetAzimuth());
      return std::hypot(std::abs(here - there), sight.GetHeightDiff() - former.sight.GetHeightDiff());
    };
    const auto isElsewhere = [&](const TargetS& former) {
      const bool areDistances = former.sight.IsHorizontalDistValid() && sight.IsHorizontalDistValid();
      return areDistances && former.point.GetId() == id && getDistance(former) > 2 * TOLERANCE;
    };
    const auto former = std::ranges::find_if(m_targets, isElsewhere);
    if (former == m_targets.end()) return true;
    if (!GUI::Ask(0, Text(TXT_AskReplaceSight, id, ShowLength(getDistance(*former))))) return false;
    std::erase_if(m_targets, isElsewhere);
    return true;
  }
  bool AskForPole() const {
    std::vector<SDI::TPSMeasDataC> sights;
    for (const TargetS& target : m_targets) sights.push_back(target.sight);
    return m_pole.AskFor(sights);
  }
  StringC GetStationId() const {
    StringC id = m_stationId->GetStringInputCtrl()->GetString();
    id.Trim();  // "F1 " would be another point than F1
    return id;
  }
  // In front of this page one may have been corrected, renamed, or deleted and typed anew.
  void ReadTargets() {
    for (TargetS& target : m_targets) {
      SDI::PositionC place;
      if (DBCommonFunctionsC::GetPosition(target.point.Find(), place) && CVT::TryToLocalGrid(place, place))
        target.place = place;
    }
  }
  // Distances are reduced where the instrument turns out to stand. Its marks tell that well enough for a start.
  std::optional<SolutionS> Compute() {
    const auto found = ComputeNear(m_targets.empty() ? SDI::PositionC() : m_targets.front().place);
    return found ? ComputeNear(found->station) : found;
  }
  std::optional<SolutionS> ComputeNear(const SDI::PositionC& site) {
    constexpr unsigned positionAndOrientation = 3, robustFrom = 3;
    TPI::InstrumentSetupC former;
    TPI::CorrectionsC corrections;
    if (!former.Get() || !corrections.Get()) return {};
    SolutionS found{SDI::PositionC::InGrid(0, 0), former, {}}, other = found;
    found.setup.SetInstrumentHeight(float(m_height->GetValueInputCtrl()->GetValue()));
    found.station.SetCoordinateClass(SDI::PositionC::CC_Adjusted);
    found.station.SetCoordinateSubClass(SDI::PositionC::CSC_TPS);
    found.station.SetInstrumentGroup(SDI::PositionC::IG_TPS);
    found.station.SetCoordinateSourcePos(SDI::PositionC::CSRC_Resection);
    found.station.SetCoordinateSourceHgt(SDI::PositionC::CSRC_Resection);
    std::vector<SDI::PositionC> places;
    std::vector<SDI::TPSMeasDataC> sights;
    const double change = TPI::GetScaleChange(site);
    for (TargetS& target : m_targets) {
      if (target.sight.IsSlopeDistValid() && target.sight.IsVerticalAngleValid()) {
        double distance, rise;  // the scale may have been corrected since
        MAT::ReduceDistance(target.sight.GetSlopeDist(), target.sight.GetVAngle(), corrections, distance, rise);
        target.sight.SetHorizontalDist(distance * change);
      }
      places.push_back(target.place);
      sights.push_back(target.sight);
      // It was reduced with the instrument height that was in force while measuring.
      sights.back().SetHeightDiff(target.sight.GetHeightDiff() + double(found.setup.GetInstrumentHeight()) -
                                  double(former.GetInstrumentHeight()));
    }
    const auto count = uint16_t(m_targets.size());
    std::vector<MAT::ResidualT> directions, distances, heights(count);
    std::vector<double> east, otherEast, north, otherNorth;
    double scale = 1;
    const MAT::ResultT result =
        MAT::CalcFreeStation(found.station, other.station, found.setup, other.setup, directions, distances, east,
                             otherEast, north, otherNorth, scale, sights, places, count, corrections, former, TOLERANCE,
                             positionAndOrientation, count >= robustFrom);
    if (result != MAT::MAT_OneSolution) {
      GUI::ShowHostMessage(result == MAT::MAT_TwoSolutions ? MESSAGE_TwoSolutions : MESSAGE_NoPosition);
      return {};
    }
    MAT::TransferHeight(found.station, heights, sights, places, count, corrections, former, TOLERANCE,
                        count >= robustFrom);
    for (size_t i = 0; i < count; ++i)
      found.misses.push_back({std::hypot(east[i], north[i], heights[i].value),
                              uint16_t(directions[i].flag | distances[i].flag | heights[i].flag)});
    return found;
  }
  bool IsMeasured(const ODM::DbTechnicalPointRefC& point) const {
    return point.IsValid() && std::ranges::any_of(m_targets, [&](const auto& target) {
             return target.point.GetId() == point->GetPointId();
           });
  }
  // It lies as far from each target as was measured.
  bool IsBelowInstrument(const ODM::DbTechnicalPointRefC& point) const {
    SDI::PositionC place;
    if (!DBCommonFunctionsC::GetPosition(point, place) || !CVT::TryToLocalGrid(place, place)) return false;
    int agreeing = 0;
    for (const TargetS& target : m_targets) {
      if (!target.sight.IsHorizontalDistValid()) continue;
      const double distance =
          std::hypot(place.GetOrd1() - target.place.GetOrd1(), place.GetOrd2() - target.place.GetOrd2());
      if (std::abs(distance - target.sight.GetHorizontalDist()) > 2 * TOLERANCE) return false;
      ++agreeing;
    }
    return agreeing > 1;  // one distance fits many points
  }
  // The next point of the list, else a mark that stands further up, else this one again.
  void ProposeTarget() {
    const auto isTarget = [this](const ODM::DbTechnicalPointRefC& point) {
      return !IsBaseOfReceiver(point) && !IsMeasured(point) && !IsBelowInstrument(point);
    };
    const ODM::DbTechnicalPointRefC measured = m_target->GetPointRef();
    while (m_target->StepForward())
      if (isTarget(m_target->GetPointRef())) return;
    PointListIteratorC marks = GetMarks(m_target->GetDatabase());
    for (bool more = !marks.IsEmpty(); more; more = marks.Advance())
      if (const auto mark = marks.GetPointRef(); isTarget(mark)) return void(m_target->SetPointRef(mark));
    m_target->SetPointRef(measured);
  }
  // A target under the id of another one, or a wrong reflector height. It can be measured again. A bad target pulls the
  // station away from good ones: those that the computation has marked come first, the largest miss only without marks.
  bool DoTargetsFit(const SolutionS& found) {
    const auto worst = std::ranges::max_element(
        found.misses, {}, [](const MAT::ResidualT& miss) { return std::pair(miss.flag, miss.value); });
    if (!worst->flag && worst->value <= TOLERANCE) return IsStationWanted(found);
    const auto target = m_targets.begin() + (worst - found.misses.begin());
    const int answer = GUI::ShowHostMessage(MESSAGE_AskUseStation, 0, target->point.GetId(), ShowLength(worst->value));
    if (answer != GUI::MessageDialogC::MBR_No) return answer == GUI::MessageDialogC::MBR_Yes;
    m_target->SetPointId(target->point.GetId());
    m_targets.erase(target);
    m_count->GetValueInputCtrl()->SetValue(double(m_targets.size()));
    return false;
  }
  // Where it is, how far each target lies off, and what has moved since the last setup under the same id.
  bool IsStationWanted(const SolutionS& found) const {
    const SDI::PositionC& station = found.station;
    const StringC id = GetStationId();
    StringC targets;
    for (size_t i = 0; i < m_targets.size(); ++i)
      targets +=
          StringC(i > 0 ? L", " : L"") + m_targets[i].point.GetId() + StringC(L" ") + ShowLength(found.misses[i].value);
    StringC text = Text(TXT_StationFound, id, ShowLength(station.GetOrd2()), ShowLength(station.GetOrd1()),
                        ShowLength(GMP::ToPoint(station).GetZ())) +
                   StringC(L"\n") + Text(TXT_TargetsOff, targets);
    TPI::InstrumentSetupC former;
    if (former.Get() && former.GetStationId() == id) {
      const SDI::PositionC& before = former.GetStationPosition();
      const double turn =
          std::remainder(found.setup.GetHzOrientationCorr() - former.GetHzOrientationCorr(), 2 * ZETA::PI);
      text += StringC(L"\n") +
              Text(TXT_StationMoved,
                   ShowLength(std::hypot(station.GetOrd1() - before.GetOrd1(), station.GetOrd2() - before.GetOrd2())),
                   GUI::Value2String(std::abs(turn), LineT::IC_Angle, true));
    }
    return GUI::Ask(0, text + StringC(L"\n") + Text(TXT_AskStation));
  }
  void Apply(const SolutionS& found) {
    ODM::DbDatabaseC* job = GetMeasJob();
    const StringC id = GetStationId();
    if (!CheckPointId(id, SI_Any, job)) return;  // another point of that name would move
    bool isRefused = false;
    const bool isWritten = WriteToJob(job, [&] {
      const TargetS& last = m_targets.back();
      TBL::STP::StationSetupC newSetup;
      newSetup.SetMethod(SetupDataT::SM_Resection);
      newSetup.SetStation(ODM::CreateTechnicalPoint(*job, id, found.station));
      newSetup.SetInstrumentHeight(found.setup.GetInstrumentHeight());
      newSetup.SetBacksightId(last.point.GetId());
      newSetup.SetMeasurement(last.sight);
      for (size_t i = 0; i + 1 < m_targets.size(); ++i) newSetup.AddSight(m_targets[i].point.Get(), m_targets[i].sight);
      // The adjustment has found the turn from all targets: it is given through the last one.
      TPI::InstrumentSetupC former;
      former.Get();
      newSetup.SetAzimuth(last.sight.GetAzimuth() + found.setup.GetHzOrientationCorr() - former.GetHzOrientationCorr());
      isRefused = !newSetup.Apply();
      return !isRefused;
    });
    if (isRefused) TBL::STP::StationSetupC::ShowLastError();
    if (!isWritten) return;
    AskForPole();
    GUI::ShowInfo(HostText(found.station.GetNumOfDimensions() == 3 ? HOST_StationHeightAndOrientationSet
                                                                   : HOST_StationAndOrientationSet));
    Close(GUI::EC_KEY_CONT);
  }
  LineT *m_stationId = nullptr, *m_height = nullptr, *m_count = nullptr;
  DataManagementPointCtrlC* m_target = nullptr;
  StringC m_sightedId;  // when the key was pressed
  TPI::MeasConfigC m_sightedConfig;
  const FormerPoleC m_pole;
  std::vector<TargetS> m_targets;
};

// One of the two ways, or the choice between them.
class SetupChoiceC : public GUI::ControllerC {
 public:
  SetupChoiceC() {
    SetTitle(AppLibrariesC::GetName(CMD_FUNC_START_NEW_SETUP));
    auto* menu = AddDialog(DLG_Page, std::make_unique<GUI::GraphMenuDialogC>());
    menu->AddItem({}, {}, Text(TXT_KnownStation), {}, nullptr, CTL_Known);
    menu->AddItem({}, {}, Text(TXT_Resection), {}, nullptr, CTL_Resection);
    m_chosen.Attach(menu->GetSubject());
  }
  void OnActiveControllerClosed(int id, int result) override {
    GUI::ControllerC::OnActiveControllerClosed(id, result);
    RemoveController(id);
    if (result == GUI::EC_KEY_CONT) Close(result);
  }

 private:
  enum { CTL_Known = 1, CTL_Resection = 2 };
  void OnChosen(int, int id) {
    std::unique_ptr<GUI::ControllerC> way;
    if (id == CTL_Known) {
      way = std::make_unique<KnownStationC>();
    } else {
      way = std::make_unique<ResectionC>();
    }
    if (AddController(id, std::move(way))) SetActiveController(id, IsActive());
  }
  OBS::ObserverC m_chosen{this, &SetupChoiceC::OnChosen};
};

// The targets that a resection has measured are marks of their job.
class SetupAppC : public JobScreenC {
 public:
  using JobScreenC::JobScreenC;

 protected:
  bool HoldsJob() const override {
    for (const GUI::AppBaseC* owner = this; owner; owner = owner->GetActiveController()) {
      if (const auto* resection = dynamic_cast<const ResectionC*>(owner)) return resection->HasTargets();
    }
    return false;
  }
};

// Apps that rest on their station let no other one be set meanwhile.
StringC WhyNoSetup() {
  const bool isTaken = GUI::LockSetupCmdExecuteC::IsLocked() || GUI::AppMgntC::Instance()->IsRunning(APP_SETUP);
  return isTaken ? GUI::GetHostMessage(MESSAGE_CloseOtherApps, 0) : NeedsJob();
}

template <class ScreenT>
std::unique_ptr<FunctionCommandFactoryC> MakeSetupCommand(int number) {
  return std::make_unique<HostCommandC>(
      number,
      [number] {
        return GUI::AppMgntC::Instance()->SetActiveApp(std::make_unique<SetupAppC>(number, std::make_unique<ScreenT>),
                                                       APP_SETUP, number, SETUP_KIND);
      },
      WhyNoSetup);
}
const auto s_setup = MakeSetupCommand<SetupChoiceC>(CMD_FUNC_START_NEW_SETUP);
const auto s_known = MakeSetupCommand<KnownStationC>(CMD_SETUP_KNOWN_POINT);
const auto s_resection = MakeSetupCommand<ResectionC>(CMD_RESECTION);
const ControllerFactoryC<CheckPointC, CTL_CHECK_POINT> s_check;
const ControllerFactoryC<CheckBacksightC, CTL_CHECK_BACKSIGHT> s_backsight;
}
}
