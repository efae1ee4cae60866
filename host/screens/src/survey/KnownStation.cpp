#include "app/HostNumbers.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "measure/ScaleChange.h"
#include "measure/Setup.h"
#include "survey/KnownPointScreen.h"
#include "survey/SurveyLines.h"

namespace ABL {
namespace {
using namespace Screens;
using SetupDataT = SDI::TPSSetupDataC;
using namespace TBL::STP;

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
  bool ConfirmClose(bool esc) override { return KnownPointScreenC::ConfirmClose(esc) && m_formerPole->AskFor(); }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    m_station = AddPointLine(CTRL_Station, HostText(HOST_StationId));
    while (IsBaseOfReceiver(m_station->GetPointRef()) && m_station->StepForward())
      ;
    if (const auto here = SetupHelperC::GetStationPoint(); here.IsValid()) m_station->SetPointRef(here);
    m_height = AddLine(page, CTRL_Height, HostText(HOST_InstrumentHeight), LineT::IC_Distance);
    m_method = AddLine(page, CTRL_Method, HostText(HOST_Method), LineT::IC_ComboBox);
    m_method->GetComboBoxInputCtrl()->AddItem(Text(TXT_ByBacksight), SetupDataT::SM_KnownBacksight);
    m_method->GetComboBoxInputCtrl()->AddItem(Text(TXT_ByAzimuth), SetupDataT::SM_KnownAzimuth);
    m_backsight = AddPointLine(CTRL_Backsight, Text(TXT_Backsight));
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
    SDI::PositionC station;
    if (!m_page->ConfirmInput() || !FindMark(*m_station, station)) return false;
    const auto sight = IsByBacksight() ? SightBacksight(station) : SightS{m_azimuth->GetValueInputCtrl()->GetValue()};
    if (!sight) return false;
    StationSetupC setup;
    setup.method = m_method->GetComboBoxInputCtrl()->GetSelectedId();
    setup.station = m_station->GetPointRef();
    setup.instrumentHeight = m_height->GetValueInputCtrl()->GetValue();
    setup.backsightId = IsByBacksight() ? m_backsight->GetPointId() : StringC();
    setup.sight = GetSurveyModel()->GetMeasData();
    setup.azimuth = sight->azimuth;
    if (!setup.Apply()) return StationSetupC::ShowLastError(), false;
    m_formerPole->AskFor();
    if (std::isnan(sight->off))
      GUI::ShowInfo(HostText(HOST_StationAndOrientationSet));
    else
      TellStationSet(m_station->GetPointId(), m_backsight->GetPointId(), sight->off, sight->tooHigh);
    return Close(GUI::EC_KEY_CONT);
  }

 private:
  enum { CTRL_Station = 1, CTRL_Height, CTRL_Method, CTRL_Backsight, CTRL_Azimuth };
  struct SightS {
    double azimuth, off = GMP::NaN(), tooHigh = GMP::NaN();  // from the coordinates of the backsight
  };
  // None: what was measured is not the backsight, and the user has read or said so.
  std::optional<SightS> SightBacksight(const SDI::PositionC& station) {
    SDI::PositionC backsight;
    if (!FindBacksight(m_station->GetPointRef(), *m_backsight, backsight)) return {};
    const StringC id = m_backsight->GetPointId();
    const TPI::MeasDataC& data = GetSurveyModel()->GetMeasData();
    const double measured = GetMeasuredDistance();
    double azimuth = 0, zenith = 0, slope = 0, plan = 0, height = 0;
    MAT::Inverse(azimuth, zenith, slope, plan, height, station, backsight);
    plan /= TPI::GetScaleChange(station);  // as the sight was reduced
    const double tooHigh = GetMeasuredHeight(station) - GMP::ToPoint(backsight).GetZ();
    const bool isRight =
        IsBacksightSeen(id, plan, measured) &&
        (!std::isnan(measured) ||
         IsBacksightAimedAt(m_station->GetPointId(), id, azimuth, plan, data.GetAzimuth(), m_sight)) &&
        AreHeightsRight(id, tooHigh, m_height->GetValueInputCtrl()->GetValue(), double(data.GetReflectorHeight()));
    return isRight ? std::optional(SightS{azimuth, measured - plan, tooHigh}) : std::nullopt;
  }
  // Of the backsight, from the station with the height that was typed for the instrument.
  double GetMeasuredHeight(const SDI::PositionC& station) {
    TPI::InstrumentSetupC former;  // the measurement was reduced with its height
    const TPI::MeasDataC& data = GetSurveyModel()->GetMeasData();
    if (!former.Get() || !data.IsSlopeDistValid()) return std::numeric_limits<double>::quiet_NaN();
    return GMP::ToPoint(station).GetZ() + data.GetHeightDiff() + m_height->GetValueInputCtrl()->GetValue() -
           double(former.GetInstrumentHeight());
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
  bool IsByBacksight() const {
    return m_method->GetComboBoxInputCtrl()->GetSelectedId() == SetupDataT::SM_KnownBacksight;
  }
  void ShowMethod() {
    m_backsight->SetHidden(!IsByBacksight());
    m_azimuth->SetHidden(IsByBacksight());
  }
  DataManagementPointCtrlC *m_station = nullptr, *m_backsight = nullptr;
  StringC m_proposed;         // backsight that the user has not chosen
  SDI::TPSMeasDataC m_sight;  // of the key Distance
  LineT *m_height = nullptr, *m_method = nullptr, *m_azimuth = nullptr;
  OBS::ObserverC m_methodChosen{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowMethod();
  }};
  OBS::ObserverC m_stationChosen{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ProposeBacksight();
  }};
};
}

std::unique_ptr<GUI::ControllerC> Screens::MakeKnownStation() { return std::make_unique<KnownStationC>(); }
}
