#include "events/ATH_Throw.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/math/GMPEx_Circle.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "measure/Sensor.h"
#include "survey/ATH_Measure.h"
#include "survey/ATH_ThrowCentre.h"

namespace ATH {
namespace {
enum StepIdT { MI_MeasCentre = 1, MI_MeasCircle, MI_MeasEvent };
constexpr int MSG_Resume = 8603, DID_CircleResult = 2, CID_Stake = 56;

std::vector<EventControllerC::StepT> GetSteps(int event) {
  if (event == EV_Javelin)
    return {{L_ATH_EVENT_MEAS_CENTRE, L"Javelin/MeasureCentrePointJavelin"},
            {L_ATH_EVENT_MEAS_CIRCLE, L"Javelin/MeasureFoulLineJavelin"},
            {L_ATH_EVENT_MEAS_EVENT, L"Javelin/MeasureThrowJavelin"}};
  return {{L_ATH_EVENT_MEAS_CENTRE, L"DiscussHammerShotPutt/MeasureCentrePoint"},
          {L_ATH_EVENT_MEAS_CIRCLE, L"DiscussHammerShotPutt/MeasureFoulLineCircle"},
          {L_ATH_EVENT_MEAS_EVENT, L"DiscussHammerShotPutt/MeasureThrowCircle"}};
}

StringC GetEventTitle(int event) {
  constexpr std::array<TextTokenT, THROWS> titles = {P_ATH_THROW_DISCUS, P_ATH_THROW_HAMMER, P_ATH_THROW_SHOT_PUTT,
                                                     P_ATH_THROW_JAVELIN};
  return Text(titles.at(size_t(event - 1)));
}
}

double ThrowModelC::GetDistance(const GMPEx::Point& place) const {
  return place.Distance2DTo(GetCentre()) * GetGroundScale();
}

double ThrowModelC::ComputeMark(const GMPEx::Point& landing) const {
  return IsCentreMeasured() ? TruncateMark(GetDistance(landing) - GetRadius(), 4) : NO_MARK;
}

bool ThrowModelC::ComputeCircle(const std::vector<GMPEx::Point>& rim, GMPEx::Point& centre, double& radius) const {
  const double scale = GetGroundScale();
  if (GetEvent() == EV_Javelin) {
    constexpr int right = 0;  // of the way from the left end to the right one: behind the thrower
    const double inGrid = GetRadius() / scale;
    SDI::PositionC found = GMP::ToPosition(rim.at(0).ToGMP());
    if (rim.size() != 2 ||
        MAT::PointByTwoDistances(found, GMP::ToPosition(rim[0].ToGMP()), GMP::ToPosition(rim[1].ToGMP()), inGrid,
                                 inGrid, right) == MAT::MAT_NoSolution)
      return false;
    centre = GMPEx::Point(found.GetCoordinates());
    radius = GetRadius();
    return true;
  }
  std::vector<ZETA::Vector3T> points;
  for (const GMPEx::Point& p : rim) points.push_back({p.x, p.y, p.z});
  GMPEx::CircleFitT fit;
  if (!GMPEx::FitCircle(points, fit)) return false;
  centre = {fit.X, fit.Y, 0};
  for (const GMPEx::Point& p : rim) centre.z += p.z / double(rim.size());
  radius = fit.Radius * scale;
  return true;
}

bool ThrowModelC::LogCentre() const {
  return Log("\n\n" + GetEventName().ToUtf8() + " foul line measurement (" + GetTimeText() + "): \n" +
             GetPlaceText("  Centre Point: ", GetCentre()));
}

bool ThrowModelC::LogCheck(const GMPEx::Point& onRim) const {
  return Log(GetEventName().ToUtf8() + " foul line measurement Check( " + GetTimeText() + " ):\n" +
             StrFormatA(" Stored circle radius: \t %f \n Measured circle radius: \t %f \n", GetRadius(),
                        TruncateMark(GetDistance(onRim), 4)) +
             GetPlaceText(" Circle Centre Co-ordinates: ", GetCentre()) +
             GetPlaceText(" Check Points Co-ordinates: ", onRim));
}

bool ThrowModelC::LogCircle(const std::vector<GMPEx::Point>& rim) const {
  std::string text = GetEventName().ToUtf8() + " circle centre calculation ( " + GetTimeText() + " ):\n";
  for (size_t i = 0; i < rim.size(); ++i)
    text += GetPlaceText(" Point " + std::to_string(i + 1) + " Co-ordinates: ", rim[i]);
  return Log(text + GetPlaceText(" Circle Centre Co-ordinates: ", GetCentre()));
}

ThrowControllerC::ThrowControllerC(AppConfigModelC* config, int event)
    : EventControllerC(new ThrowModelC(config, event), {.Title = GetEventTitle(event),
                                                        .Question = Text(M_ATH_RESUM_THROWING),
                                                        .QuestionNumber = MSG_Resume,
                                                        .Steps = GetSteps(event),
                                                        .FreeSteps = MI_MeasCircle}) {}

int ThrowControllerC::GetLastStep() const { return GetThrow().IsCentreMeasured() ? MI_MeasEvent : MI_MeasCircle; }

void ThrowControllerC::OnStep(int step) {
  m_rim.clear();
  if (step == MI_MeasCentre) return Show(step, std::make_unique<ThrowCentreControllerC>(&GetThrow()));
  if (step == MI_MeasEvent) return Show(step, std::make_unique<MeasureControllerC>(&GetThrow()));
  const bool isArc = GetThrow().GetEvent() == EV_Javelin;
  const MeasurePointsControllerC::SeriesT series = {isArc ? 2U : 3U, Text(T_ATH_THR_FOULLINE_TITLE),
                                                    Text(isArc ? L_ATH_THR_AIM_ARC : L_ATH_HZJ_AIN_FOUL)};
  Show(step, std::make_unique<MeasurePointsControllerC>(&GetThrow(), series));
}

void ThrowControllerC::OnStepDone(int step) {
  if (step == MI_MeasCentre) return TakeSetup();
  if (step != MI_MeasCircle) return;
  m_rim = GetPoints(step);
  ShowCircle();
}

void ThrowControllerC::OnShown() {
  if (!m_rim.empty() && m_radius != GetThrow().GetRadius()) ShowCircle();
}

void ThrowControllerC::ShowCircle() {
  RemoveDialog(DID_CircleResult);
  m_radius = GetThrow().GetRadius();
  double radius = 0;
  if (!GetThrow().ComputeCircle(m_rim, m_centre, radius)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_ATH_UNABLE_CALC_CIRCLE));
    return;
  }
  auto result = std::make_unique<SetupResultDialogC>();
  result->SetTitle(GetEventTitle(GetThrow().GetEvent()));
  result->AddName(HostText(HOST_PointId), Text(L_ATH_PID_CENTRE));
  result->AddLength(Text(P_ATH_THR_R_STORED), GetThrow().GetRadius())->SetDecimalPlaces(RADIUS_DECIMALS);
  result->AddLength(Text(P_ATH_THR_R_MEAS), TruncateMark(radius, RADIUS_DECIMALS))->SetDecimalPlaces(RADIUS_DECIMALS);
  result->AddRemark(L_ATH_THR_STORE_INFO);
  result->SetFunctionKey(GUI::SHFK5, Text(K_ATH_STAKE), result.get());
  QTN_ASSERT(AddDialog(DID_CircleResult, std::move(result), true));
}

void ThrowControllerC::OnActiveDialogClosed(int id, int result) {
  EventControllerC::OnActiveDialogClosed(id, result);
  if (id != DID_CircleResult) return;
  const auto rim = std::exchange(m_rim, {});
  if (result == SetupResultDialogC::SR_Again) return OnStep(MI_MeasCircle);
  if (result != SetupResultDialogC::SR_Store && result != SetupResultDialogC::SR_Stake) return;
  GetThrow().SetCentre(m_centre);
  GetConfig().Store();
  TakeSetup();
  TellLog(GetThrow().LogCircle(rim));
  if (result == SetupResultDialogC::SR_Stake) StakeCentre();
}

void ThrowControllerC::StakeCentre() {
  auto stake = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_STAKE_POINT);
  auto* values = stake ? dynamic_cast<ABL::DataExchangeC*>(stake->GetModel()) : nullptr;
  if (!values) {
    GUI::ShowHostMessage(MESSAGE_AppNotStarted);
    return;
  }
  TPI::InstrumentSetupC station;
  station.Get();
  const SDI::CrsC system = GMP::ToPosition(m_centre.ToGMP()).GetCRS();
  values->Set("ManStake", true);
  values->Set("ManStore", false);
  values->Set("StoreClose", true);
  values->Set("MainTitle", Text(T_ATH_STAKE));
  values->Set("StkPos", true);
  values->Set("StkPosE", m_centre.x);
  values->Set("StkPosN", m_centre.y);
  values->Set("StkPosH", m_centre.z);
  values->Set("StkPosSysK", int(system.GetSystemKind()));
  values->Set("StkPosDatK", int(system.GetDatumKind()));
  values->Set("StkPosHtK", int(system.GetHeightKind()));
  values->Set("StnPos", true);
  values->Set("StnPosE", station.GetStationPosition().GetOrd2());
  values->Set("StnPosN", station.GetStationPosition().GetOrd1());
  values->Set("StnPosH", station.GetStationPosition().GetOrd3());
  values->Set("HideFK5", true);
  values->Set("HideSHFK3", true);
  values->Set("DtmUse", 0);
  Show(CID_Stake, std::move(stake));
}
}
