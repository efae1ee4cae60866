#include <complex>

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "job/KeptPoint.h"
#include "job/NewPoint.h"
#include "job/SightedPoint.h"
#include "measure/IdGenerator.h"
#include "measure/ScaleChange.h"
#include "measure/Setup.h"
#include "survey/KnownPointScreen.h"
#include "survey/SurveyLines.h"

namespace ABL {
namespace {
using namespace Screens;
using SetupDataT = SDI::TPSSetupDataC;

// The instrument stands anywhere: its place comes from two or more known points. F1 measures one after the other, F5
// computes.
class ResectionC : public KnownPointScreenC {
 public:
  ResectionC() { SetTitle(Text(TXT_Resection)); }
  bool HoldsJob() const override { return !m_targets.empty(); }
  void UpdateDisplay(TBL::SurveyStateT state) override {
    MeasurementC::UpdateDisplay(state);
    RemoveFunctionKey(GUI::FK3);
    SetFunctionKey(GUI::FK5, Text(TXT_Compute), this);
  }
  bool ExecuteAll() override { return NoteSight(KnownPointScreenC::ExecuteAll()); }
  bool ExecuteStore() override { return NoteSight(KnownPointScreenC::ExecuteStore()); }
  void OnShown() override {
    for (TargetS& target : m_targets) {
      SDI::PositionC place;
      if (!DBCommonFunctionsC::GetPosition(target.point.Find(), place) || !CVT::TryToLocalGrid(place, place)) continue;
      TBL::STP::TakeFromMap(target.point.Get(), place);
      target.place = place;
    }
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
    m_target = AddPointLine(CTRL_Target, HostText(HOST_Point));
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
    if (!FindMark(*m_target, target)) return false;
    TBL::STP::TakeFromMap(m_target->GetPointRef(), target);
    if (isNextChosen) TakePole(*this, m_sightedConfig);
    const SDI::TPSMeasDataC sight = GetSurveyModel()->GetMeasData();
    if (IsWanted(sight)) m_targets.push_back({m_target->GetPointRef(), target, sight});
    m_count->GetValueInputCtrl()->SetValue(double(m_targets.size()));
    if (!isNextChosen) return ProposeTarget(), true;
    m_target->SetPointId(next);
    TakePole(*this, config);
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
    return m_formerPole->AskFor(sights);
  }
  StringC GetStationId() const { return m_stationId->GetStringInputCtrl()->GetString(); }
  // Distances are reduced where the instrument turns out to stand. Its marks tell that well enough for a start.
  std::optional<SolutionS> Compute() {
    const auto found = ComputeNear(m_targets.empty() ? SDI::PositionC() : m_targets.front().place);
    return found ? ComputeNear(found->station) : found;
  }
  // As the new station reads them. Scale and instrument height may have been corrected since they were measured.
  std::vector<SDI::TPSMeasDataC> ReduceSights(const SDI::PositionC& site, const TPI::CorrectionsC& corrections,
                                              double raised) {
    std::vector<SDI::TPSMeasDataC> sights;
    const double change = TPI::GetScaleChange(site);
    for (TargetS& target : m_targets) {
      if (target.sight.IsSlopeDistValid() && target.sight.IsVerticalAngleValid()) {
        double distance, rise;
        MAT::ReduceDistance(target.sight.GetSlopeDist(), target.sight.GetVAngle(), corrections, distance, rise);
        target.sight.SetHorizontalDist(distance * change);
      }
      sights.push_back(target.sight);
      sights.back().SetHeightDiff(target.sight.GetHeightDiff() + raised);
    }
    return sights;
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
    const auto sights = ReduceSights(site, corrections,
                                     double(found.setup.GetInstrumentHeight()) - double(former.GetInstrumentHeight()));
    std::vector<SDI::PositionC> places;
    for (const TargetS& target : m_targets) places.push_back(target.place);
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
      const double distance = MAT::GetPlanDistance(place, target.place);
      if (std::abs(distance - target.sight.GetHorizontalDist()) > 2 * TOLERANCE) return false;
      ++agreeing;
    }
    return agreeing > 1;  // one distance fits many points
  }
  // The next point of the list, else a mark that stands further up, else this one again.
  void ProposeTarget() {
    const auto isTarget = [this](const ODM::DbTechnicalPointRefC& point) {
      return !IsBaseOfReceiver(point) && !ODM::IsSightOfFreeStation(point) && !IsMeasured(point) &&
             !IsBelowInstrument(point);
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
      text += StringC(L"\n") + Text(TXT_StationMoved, ShowLength(MAT::GetPlanDistance(station, before)),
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
      newSetup.method = SetupDataT::SM_Resection;
      newSetup.station = ODM::CreateTechnicalPoint(*job, id, found.station);
      newSetup.instrumentHeight = found.setup.GetInstrumentHeight();
      newSetup.backsightId = last.point.GetId();
      newSetup.sight = last.sight;
      for (size_t i = 0; i + 1 < m_targets.size(); ++i)
        newSetup.others.emplace_back(m_targets[i].point.Get(), m_targets[i].sight);
      // The adjustment has found the turn from all targets: it is given through the last one.
      TPI::InstrumentSetupC former;
      former.Get();
      newSetup.azimuth = last.sight.GetAzimuth() + found.setup.GetHzOrientationCorr() - former.GetHzOrientationCorr();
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
  std::vector<TargetS> m_targets;
};
}

std::unique_ptr<GUI::ControllerC> Screens::MakeResection() { return std::make_unique<ResectionC>(); }
}
