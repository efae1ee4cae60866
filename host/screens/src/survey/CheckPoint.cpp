#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "geometry/Mat.h"
#include "gui/Complaint.h"
#include "gui/Config.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "measure/Setup.h"
#include "survey/KnownPointScreen.h"
#include "survey/SurveyLines.h"

namespace ABL {
namespace {
using namespace Screens;
using namespace TBL::STP;

// How far the measured place of a known point lies from its coordinates.
class CheckPointC : public KnownPointScreenC {
 public:
  CheckPointC() { SetTitle(AppLibrariesC::GetName(CMD_FUNC_CHECK_PT_ID)); }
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
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_point = AddPointLine(1, HostText(HOST_Point));
    m_station.Get();
    m_point->SetPointId(m_station.GetBacksightId());
    if (m_point->GetPointRef().IsNull() && SetupHelperC::FindInDataJob(m_point->GetPointId()).GetNumOfDimensions() == 0)
      m_point->SetPointId({});  // it was only named, or nothing was sighted
    m_onStation.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Station));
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
    if (!FindMark(*m_point, given)) return false;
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
  void OnShown() override {
    TPI::MeasConfigC now;
    now.Get();
    if (!m_hasOtherPrism || m_formerPole->IsInUse()) m_pole = now;  // it was raised in front
    m_hasOtherPrism = now.GetReflectorName() != m_pole.GetReflectorName();
    ShowDifferences();
  }
  // A height that was typed for the same prism mends that of the pole, or belongs to a tripod, also where another prism
  // was chosen after it.
  bool AskForPole() {
    if (m_hasOtherPrism) TakePole(m_pole);
    m_formerPole->AskFor();
    m_pole.Get();
    return true;
  }
  DataManagementPointCtrlC* m_point = nullptr;
  GMP::Point3DC m_measured;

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
    m_station.Get();
    if (!m_station.IsSameStation(former)) Forget();
  }
  void Forget() {
    GetSurveyModel()->SetMeasData({});
    m_measured = {};
    ShowDifferences();
  }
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
    const auto point = m_point->GetPointRef();
    const auto seen =
        point.IsValid() ? TBL::STP::FindBacksight(SetupHelperC::GetStationPoint(), point) : SDI::PositionC();
    if (seen.GetNumOfDimensions() > 0)
      given = GMP::ToPoint(seen);
    else if (!point.IsValid())
      given = GMP::ToPoint(SetupHelperC::FindInDataJob(m_point->GetPointId()));
    else if (DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, given, false))
      given = {};  // in other coordinates than the station
    const double east = m_measured.GetX() - given.GetX(), north = m_measured.GetY() - given.GetY();
    const std::array values{east, north, m_measured.GetZ() - given.GetZ(), std::hypot(east, north)};
    for (size_t i = 0; i < values.size(); ++i) m_results[i]->GetValueInputCtrl()->SetValue(values[i]);
  }
  bool m_hasOtherPrism = false;
  TPI::MeasConfigC m_pole;  // what the survey measures
  TPI::InstrumentSetupC m_station;
  double m_reflectorHeight = 0;  // that m_measured was reduced with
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

// The backsight can be taken as the new orientation.
class CheckBacksightC : public CheckPointC {
 public:
  CheckBacksightC() { SetTitle(HostText(HOST_CheckBacksight)); }
  void UpdateDisplay(TBL::SurveyStateT state) override {
    CheckPointC::UpdateDisplay(state);
    SetFunctionKey(GUI::FK4, HostText(HOST_ResetBacksight), this);
  }
  void OnF4Pressed() override {
    if (GUI::LockSetupCmdExecuteC::IsLocked()) return TellToCloseApps();  // an app beneath rests on the station
    if (!GetSurveyModel()->HasMeasData()) return void(GUI::ShowHostMessage(MESSAGE_MeasureFirst));
    TPI::InstrumentSetupC setup;
    SDI::PositionC target;
    const auto record = setup.Get() ? CurrentRecordsC::GetSetup() : ODM::DbTPSInstrumentSetupRefC();
    const auto station = record.IsValid() ? record->GetStationPoint() : ODM::DbTechnicalPointRefC();
    if (!FindBacksight(station, *m_point, target)) return;
    double azimuth = 0, zenith = 0, slope = 0, plan = 0, height = 0;
    MAT::Inverse(azimuth, zenith, slope, plan, height, setup.GetStationPosition(), target);
    const GMP::Point3DC from = GMP::ToPoint(setup.GetStationPosition());
    const double measured = m_measured.HasPlan()  // also by the key Measure, which uses the distance up
                                ? MAT::GetPlanDistance(m_measured, from)
                                : GetMeasuredDistance();
    if (!IsBacksightSeen(m_point->GetPointId(), plan, measured)) return;
    StationSetupC newSetup;
    newSetup.method = SDI::TPSSetupDataC::SM_KnownBacksight;
    newSetup.station = station;
    newSetup.instrumentHeight = setup.GetInstrumentHeight();
    newSetup.backsightId = m_point->GetPointId();
    newSetup.sight = GetSurveyModel()->GetMeasData();
    newSetup.azimuth = azimuth;
    if (!newSetup.Apply()) return StationSetupC::ShowLastError();
    AskForPole();
    Close(GUI::EC_KEY_CONT);
  }
};

const ControllerFactoryC<CheckPointC, CTL_CHECK_POINT> s_check;
const ControllerFactoryC<CheckBacksightC, CTL_CHECK_BACKSIGHT> s_backsight;
}
}
