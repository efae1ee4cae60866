#include "survey/ATH_PoleMeas.h"

#include "app/HostNumbers.h"
#include "gui/ComboLine.h"
#include "gui/Inputs.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/TabbedDialog.h"
#include "map/ATH_Map.h"
#include "measure/SubControllers.h"
#include "survey/ATH_Measure.h"

namespace ATH {
namespace {
constexpr int DID_MeasureDlg = 1, CID_PositCtrl = 1, INTERVAL_MS = 250;
using LineT = GUI::ComboLineCtrlC;

std::optional<PoleModelC::SightT> GetSight() {
  double hz = 0, v = 0;
  TPI::InstrumentSetupC setup;
  if (!setup.Get() || !TPI::Sensor()->GetAngles(hz, v)) return {};
  TPI::SensorC::ConvertToFace(1, hz, v);
  GMPEx::Point axis(setup.GetStationPosition());
  if (std::isnan(axis.z)) axis.z = 0;  // as for the measured points
  axis.z += double(setup.GetInstrumentHeight());
  return PoleModelC::SightT{axis, TPI::SensorC::HzToAzimuth(hz), v};
}
}

class PoleMeasDialogC : public GUI::StandardDialogC {
 public:
  PoleMeasDialogC(PoleModelC& model, std::unique_ptr<LineT> athlete) : m_model(model) {
    athlete->SetId(ID_Athlete);
    athlete->SetCaption(Text(L_ATH_MEAS_ATHLETEID));
    AddCtrl(std::move(athlete));
    m_offset = Add(ID_Offset, P_ATH_VLT_MEAS_OFFSET, true);
    m_fromMiddle = Add(ID_FromMiddle, P_ATH_VLT_MEAS_HZOFFSET, false);
    m_height = Add(ID_Height, P_ATH_VLT_MEAS_HEIGHT, false);
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_ATH_VLT_AINCROSSBAR));
    QTN_ASSERT(Group(ID_Athlete, ID_Offset));
    QTN_ASSERT(Group(ID_FromMiddle, ID_Height));
    m_offset->SetValue(model.GetOffset());
    m_onOffset.Attach(GetCtrlAs<LineT>(ID_Offset)->GetSubject());
  }
  void Show(const std::optional<PoleModelC::HeightT>& height) {
    const int decimals = m_model.GetDecimals();
    m_height->SetDecimalPlaces(decimals);
    m_height->SetValue(height ? TruncateMark(height->Height, decimals) : GMP::NaN());
    m_fromMiddle->SetValue(height ? height->Offset : GMP::NaN());
  }

 private:
  enum LineIdT { ID_Athlete = 1, ID_Offset, ID_FromMiddle, ID_Height };
  GUI::EditValueCtrlC* Add(int id, TextTokenT caption, bool isInput) {
    auto* line = AddCtrl(std::make_unique<LineT>(LineT::IC_Distance));
    line->SetId(id);
    line->SetCaption(Text(caption));
    if (!isInput) line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    return line->GetDistanceInputCtrl();
  }
  PoleModelC& m_model;
  GUI::EditValueCtrlC *m_offset, *m_fromMiddle, *m_height;
  OBS::ObserverC m_onOffset{[this](int event, int) {
    if (event == GUI::CE_EditEnd) m_model.SetOffset(m_offset->IsEmpty() ? 0 : m_offset->GetValue());
  }};
};

PoleMeasControllerC::PoleMeasControllerC(PoleModelC* model) : MeasuringControllerC(model, L"1"), m_pole(*model) {
  auto dialog = std::make_unique<GUI::TabbedDialogC>();
  dialog->SetTitle(Text(T_ATH_VLT_MEAS));
  m_page =
      dialog->AddPage(std::make_unique<PoleMeasDialogC>(*model, CreateLine(ABL::LINE_POINT_ID)), Text(TT_ATH_MEASURE));
  m_map = dialog->SetMapCtrl(std::make_unique<GsvCtrlC>(model));
  QTN_ASSERT(AddDialog(DID_MeasureDlg, std::move(dialog), true));
  SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
  if (TPI::HasMotors()) SetFunctionKey(GUI::FK5, Text(K_ATH_POSIT), this);
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
  SetDistMandatory(false);  // the bar carries no reflector
  m_onTimer.Attach(m_timer.GetSubject());
}

void PoleMeasControllerC::OnControllerActivated() {
  MeasuringControllerC::OnControllerActivated();
  m_isUnsaved = true;  // the bar is there, and needs no distance
  m_timer.Start(INTERVAL_MS);
  if (HasFunctionKey(GUI::FK5)) OnF5Pressed();
}

void PoleMeasControllerC::OnControllerClosed(int result) {
  m_timer.Stop();
  MeasuringControllerC::OnControllerClosed(result);
}

std::optional<PoleModelC::HeightT> PoleMeasControllerC::Measure() const {
  const auto sight = GetSight();
  return sight ? m_pole.ComputeCrossBarHeight(*sight) : std::nullopt;
}

void PoleMeasControllerC::ShowHeight() {
  const auto height = Measure();
  m_page->Show(height);
  if (!height || !(height->Height > 0)) return;
  const double mark = TruncateMark(height->Height, 4);
  if (m_pole.GetState() != AppModelC::MS_Measuring && m_pole.GetShownMark().Mark == mark) return;
  m_pole.SetMark({}, -1, mark, height->Place);
  m_pole.SetState(AppModelC::MS_Ready);
}

void PoleMeasControllerC::OnF5Pressed() {
  if (!CheckSensor(true)) return;
  const auto sight = GetSight();
  const GMPEx::Point bar = sight ? m_pole.GetReferencePoint(sight->Axis) : GMPEx::Point();
  if (!std::isfinite(bar.x)) return;
  auto turn = std::make_unique<TBL::PositTelescopeControllerC>();
  turn->SetHz(TPI::SensorC::AzimuthToHz(sight->Axis.AzimuthTo(bar)));
  AddController(CID_PositCtrl, std::move(turn), true);
}

void PoleMeasControllerC::OnSHF2Pressed() { m_map->OnSHF2Pressed(); }

void PoleMeasControllerC::OnActiveControllerClosed(int id, int result) {
  if (id != CID_PositCtrl) return MeasuringControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}

bool PoleMeasControllerC::Store() {
  const auto height = Measure();
  if (!height || !(height->Height > 0)) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  if (!CheckAthleteId(*this)) return false;
  m_pole.SetMark(GetSurveyModel()->GetPointId(), BSS::ClockC::Instance().Now(), TruncateMark(height->Height, 4),
                 height->Place);
  m_pole.SetState(AppModelC::MS_Valid);
  bool isLogged = true;
  if (!SendAndLog(m_pole, Text(I_ATH_MEASURE_SEND_OK), isLogged)) return false;
  m_isUnsaved = false;
  const SDI::PositionC& station = GetSurveyModel()->GetSetup().GetStationPosition();
  GMPEx::Point bar = height->Place;
  if (station.GetNumOfDimensions() < 3) bar.z = GMP::NaN();
  SDI::PositionC place;
  place.GetCRS() = station.GetCRS();
  place.SetCoordinateClass(SDI::PositionC::CC_Measured);
  place.SetCoordinates(bar.ToSDI());
  GetSurveyModel()->SetPosition(place);
  StoreInJob(GetSurveyModel()->GetPointId());
  ProposeNextAthlete(*GetSurveyModel());
  TellLog(isLogged);
  return true;
}
}
