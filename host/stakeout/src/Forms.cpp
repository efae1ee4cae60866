// The total-station and the satellite form: what each adds to the common stake-out.
#include "StakeState.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "stakeout/ConfigController.h"
#include "stakeout/Controller.h"

#include "STO_Texts.h"

namespace STO {
namespace {
template <class FormT>
void ShowDoubtfulMean(FormT& form) {
  ABL::AverageHelperC* average = form.GetMeasResults()->GetAverageHelper();
  if (!average || !average->IsOutOfLimit()) return;
  if (auto editor = form.CreatePntAverageController(nullptr))
    form.AddController(CTL_PointAveraging, std::move(editor), true);
}

constexpr int VERSION = 1, CTL_MeasStart = 201;

// A model that no app has named is the stake-out's own: its values are kept under the stake-out.
std::unique_ptr<GUI::ControllerC> Prepare(std::unique_ptr<ConfigControllerC> controller, ConfigModelC& model,
                                          int archiveKey) {
  const bool own = model.GetApplicationId() == 0;
  if (own) model.SetApplicationId(ODM::DbApplicationC::AT_Stakeout), model.SetArchiveVersion(VERSION);
  if (model.GetArchiveKey() < 0) model.SetArchiveKey(archiveKey);
  controller->SetModel(&model);
  if (own && !model.IsConfigLoaded()) controller->LoadConfigData();
  return controller;
}
}

namespace TPS {
TpsStakeoutControllerC::TpsStakeoutControllerC(TpsConfigModelC* config, TpsStakeoutModelC* model, bool hostDialog,
                                               bool hostConfig)
    : ContinuousMeasurementCrossApps(this) {
  if (!model) model = new TpsStakeoutModelC(config);
  SetUp(model, hostDialog, hostConfig);
  SetSurveyModel(model);
  GetIdGenerator()->SetNaming([this] { return NamePeg(); });
  AddGuardController(CTL_MeasStart, CreateMeasStartController());
}

TpsStakeoutModelC& TpsStakeoutControllerC::GetTpsModel() { return static_cast<TpsStakeoutModelC&>(*GetStakeModel()); }

void TpsStakeoutControllerC::StartMeasuring() {
  ActivateMeasurement();
  m_onAngles.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));
}
void TpsStakeoutControllerC::EndMeasuring(int result) {
  DeactivateMeasurement(result);
  m_onAngles.Detach();
}
bool TpsStakeoutControllerC::ConfirmClose(bool esc) {
  if (esc) GetSurveyModel()->SetQuickCode({});  // it was for this peg
  if (esc && IsMeasuring()) {                   // the first way back only ends the measurement
    StopMeas();
    HandleBeepNearPoint();
    return false;
  }
  return StakeoutControllerC::ConfirmClose(esc);
}

bool TpsStakeoutControllerC::IsSightToStore() const { return IsMeasuringPoint() && !IsStoring(); }
bool TpsStakeoutControllerC::Store() { return StoreStaked(); }
bool TpsStakeoutControllerC::IsBusy() {
  if (GetMeasState() == TBL::SS_Averaging) return true;
  if (ValidateMeasData()) return false;
  GUI::ShowHostMessage(MESSAGE_MeasureFirst);
  return true;
}
bool TpsStakeoutControllerC::NeedsSecondFace() {
  // The base then holds the first face of each pair.
  GetTpsModel().SetTwoFaceMode(GetTpsModel().GetConfigModel()->GetTwoFaces() ? 1 : 0);
  return IsWaitingForSecondFaceMeasTrigger() && TriggerSecondFace();
}
bool TpsStakeoutControllerC::ArmResults() { return PrepareStore(); }
void TpsStakeoutControllerC::EndMeasurement() {
  if (GetMeasState() != TBL::SS_Tracking) TPI::Sensor()->ResetDistance();
  FinishMeas();
}
void TpsStakeoutControllerC::HandlePointAveraging() { ShowDoubtfulMean(*this); }
ABL::MeasResultsC* TpsStakeoutControllerC::GetStoreResults() { return GetMeasResults(); }
ABL::IdGeneratorC* TpsStakeoutControllerC::GetStoreIds() { return GetIdGenerator(); }
ODM::DbApplicationRefC TpsStakeoutControllerC::MakeApplication() {
  return CreateApplication(L"Stakeout", ODM::DbApplicationC::AK_TPS, ODM::DbApplicationC::AT_Stakeout, VERSION);
}
bool TpsStakeoutControllerC::GetStation(GMP::Point3DC& out) const {
  TPI::InstrumentSetupC setup;
  setup.Get();
  out = GMP::ToPoint(setup.GetStationPosition());
  return out.HasPlan();
}
std::unique_ptr<StakeoutDialogC> TpsStakeoutControllerC::MakeDialog() {
  return std::make_unique<TpsStakeoutDialogC>(this, &GetTpsModel());
}
std::unique_ptr<GUI::ControllerC> TpsStakeoutControllerC::MakeConfig() {
  return Prepare(std::make_unique<TpsConfigControllerC>(), *GetStakeModel()->GetConfigModel(), 1);
}

// Results follow the telescope after a distance unless they are to be held.
bool TpsStakeoutControllerC::IsContinuousAngleUpdate() {
  return GetTpsModel().GetConfigModel()->GetAngleUpdate() == Yes;
}
bool TpsStakeoutControllerC::IsUpdateAllowed() {
  const bool isTracking = GetMeasState() == TBL::SS_Tracking;  // also a prism that is out of sight has no results
  return StakeoutControllerC::IsUpdateAllowed() && (isTracking || IsContinuousAngleUpdate() || IsDistanceMeasured());
}
void TpsStakeoutControllerC::OnDistanceGone() { RecomputeAndRefresh(); }
void TpsStakeoutControllerC::OnAngles(int, int) {
  if (GetTurned()) RecomputeAndRefresh();
}

std::optional<SDI::PositionC> TpsStakeoutControllerC::GetTurned() {
  constexpr double SAME_SIGHT = 0.002 * std::numbers::pi / 200;  // what aiming leaves
  const TBL::SurveyModelC& survey = *GetSurveyModel();
  if (!IsContinuousAngleUpdate() || IsStoring() || !IsActive() || GetActiveController()) return {};
  if (TPI::HasMotors()) return {};  // it turns to the next point by itself: the reflector is still at the former one
  SDI::PositionC place = survey.GetPosition();
  const TPI::MeasDataC& data = survey.GetMeasData();
  double hz = 0, v = 0;
  if (place.GetNumOfDimensions() < 2 || data.GetFaceKind() != TPI::Sensor()->GetFace() ||
      !TPI::Sensor()->GetAngles(hz, v))
    return {};
  const double turn = std::remainder(hz - data.GetHzAngle(), 2 * std::numbers::pi), before = data.GetVAngle();
  const double sine = std::abs(std::sin(before));
  if (std::hypot(turn * sine, v - before) < SAME_SIGHT || sine < 0.01) return place;
  const SDI::PositionC& station = survey.GetSetup().GetStationPosition();
  const double north = place.GetOrd1() - station.GetOrd1(), east = place.GetOrd2() - station.GetOrd2();
  const double stretch = std::abs(std::sin(v)) / sine;
  const double rise = std::hypot(north, east) / sine * (std::cos(v) - std::cos(before));
  const bool hasHeight = place.GetOrd3() > SDI::NO_HEIGHT;
  place.SetCoordinates({station.GetOrd1() + stretch * (north * std::cos(turn) - east * std::sin(turn)),
                        station.GetOrd2() + stretch * (north * std::sin(turn) + east * std::cos(turn)),
                        hasHeight ? place.GetOrd3() + rise : SDI::NO_HEIGHT});
  return place;
}

void TpsStakeoutControllerC::AutoPositTelescope() {
  const TpsConfigModelC& config = *GetTpsModel().GetConfigModel();
  bool use = true;
  GetTpsModel().Get("AutoPosUse", use);
  const bool can = TPI::Sensor()->IsConnected() && GetTarget().GetNumOfDimensions() > 1;  // else only the key says why
  if (use && can && config.GetEnableAutoPos() == Yes) TurnToPosit(config.GetAutoPos() == AP_3D);
}
void TpsStakeoutControllerC::TurnToPosit(bool height) {
  if (!CheckBeforeMeas()) return;
  CalcResults();  // a leaning pile is met where the reflector stood, not where the telescope points now
  const SDI::PositionC target = GetTarget();
  if (target.GetNumOfDimensions() < 2) {
    GUI::ShowHostMessage(GetStakeModel()->GetStakePt().IsValid() ? MESSAGE_NoPlanCoordinates : MESSAGE_NoSuchPoint);
    return;
  }
  TPI::InstrumentSetupC setup;
  double azimuth = 0, zenith = 0, slope = 0, plan = 0, difference = 0, hz = 0, v = 0;
  if (!setup.Get() || !TPI::Sensor()->GetAngles(hz, v)) return;
  const TPI::MeasConfigC settings = GetTpsModel().GetMeasConfig();
  if (MAT::Inverse(azimuth, zenith, slope, plan, difference, setup.GetStationPosition(), target, MAT::DK_Grid,
                   setup.GetInstrumentHeight(), settings.GetReflectorHeight()) == MAT::MAT_SamePoint)
    return;
  TPI::SensorC::ConvertToFace(1, hz, v);
  const bool level = height && target.GetOrd3() > SDI::NO_HEIGHT && !std::isnan(zenith);
  TBL::MeasMethodC turn;
  turn.Add(TBL::STEP_TurnToFace1);
  if (settings.GetATRMode() == TPI::MeasDataC::AM_Lock) turn.Add(TBL::STEP_FineAiming);
  m_turnWaits.reset();
  if (!StartMeas(turn, TPI::SensorC::AzimuthToHz(azimuth), level ? TPI::CorrectionsC::ZenithOnGround(zenith) : v,
                 false) &&
      IsMeasuring())
    m_turnWaits = height;
}
// The next point is chosen while the measurement that was stored is still under way.
void TpsStakeoutControllerC::OnTargetPointMeasFinished(int result) {
  TBL::MeasurementC::OnTargetPointMeasFinished(result);
  if (IsFirstFaceMeasured()) {  // the other face comes first
    if (GetStakePage()) GetStakePage()->SelectPointRef(GetStakeModel()->GetStakePt());
  } else if (result != TBL::MR_Ok) {  // else it follows the store, or the average that is shown after it
    TakeNextPoint();
  }
  if (const auto height = std::exchange(m_turnWaits, {})) TurnToPosit(*height);
}

void TpsStakeoutControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  TBL::MeasurementC::UpdateDisplay(state);
  SetMeasFunctionKeys(state);
  RefreshResultControls();  // a point that gets an individual id has a line for it
}
void TpsStakeoutControllerC::SetMeasFunctionKeys(TBL::SurveyStateT state) {
  const bool ready = state == TBL::SS_Ready;
  bool previous = false, turn = true;
  GetStakeModel()->Get("HideSHFK3", previous), GetStakeModel()->Get("AutoPosUse", turn);
  if (state == TBL::SS_Averaging) {
    SetFunctionKey(GUI::FK1, HostText(HOST_Stop), this);
    SetFunctionKey(GUI::FK2, HostText(HOST_Clear), this);
    RemoveFunctionKey(GUI::FK3);
  } else {
    SetFunctionKey(GUI::FK1, HostText(state == TBL::SS_Tracking ? HOST_Store : HOST_Measure), this);
    SetFunctionKey(GUI::FK2, HostText(ready ? HOST_Distance : HOST_Stop), this);
    SetFunctionKey(GUI::FK3, HostText(HOST_Store), this);
  }
  if (turn) SetFunctionKey(GUI::FK4, Text(STO_TurnThere), this, ready);
  if (!previous) SetFunctionKey(GUI::SHFK3, Text(STO_Previous), this);
  SetFunctionKey(GUI::SHFK4, Text(STO_Reverse), this);
  SetCommonKeys();
  RefreshFunctionKeys();
}
void TpsStakeoutControllerC::OnF1Pressed() {
  if (GetMeasState() == TBL::SS_Averaging) {
    StopMeas();
  } else {
    ExecuteAll();  // while tracking it stores
  }
}
void TpsStakeoutControllerC::OnF2Pressed() {
  if (GetMeasState() == TBL::SS_Ready) {
    StartDist();
  } else if (GetMeasState() == TBL::SS_Averaging) {
    RestartAveraging();
  } else {
    StopMeas();
    HandleBeepNearPoint();
  }
}
void TpsStakeoutControllerC::OnF3Pressed() { ExecuteStore(); }
void TpsStakeoutControllerC::OnF4Pressed() { TurnToPosit(true); }
void TpsStakeoutControllerC::OnSHF3Pressed() {
  if (StakePageDialogC* page = GetStakePage()) page->DecrementPointId();
}
}

namespace GPS {
GpsStakeoutControllerC::GpsStakeoutControllerC(StoGpsConfigModelC* config, StoGpsStakeoutModelC* model, bool hostDialog,
                                               bool hostConfig) {
  if (!model) model = new StoGpsStakeoutModelC(config);
  SetUp(model, hostDialog, hostConfig);
  SetSurveyModel(model);
  GetIdGenerator()->SetNaming([this] { return NamePeg(); });
}

void GpsStakeoutControllerC::StartMeasuring() {
  ActivateMeasurement();
  if (CVT::GetActiveDefinition()->IsEmpty()) GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoCoordinateSystem, 0));
}
void GpsStakeoutControllerC::EndMeasuring(int result) { DeactivateMeasurement(result); }
bool GpsStakeoutControllerC::ConfirmClose(bool esc) {
  if (esc) GetSurveyModel()->SetQuickCode({});
  if (esc && GetMeasState() != GBL::SS_Ready) {
    RefuseMeasurement();
    return false;
  }
  return StakeoutControllerC::ConfirmClose(esc);
}
bool GpsStakeoutControllerC::Store() { return StoreStaked(); }
bool GpsStakeoutControllerC::IsBusy() { return GetMeasState() == GBL::SS_Measuring; }
bool GpsStakeoutControllerC::ArmResults() { return PrepareStore(); }
void GpsStakeoutControllerC::EndMeasurement() { SetMeasState(GBL::SS_Ready); }
void GpsStakeoutControllerC::RefuseMeasurement() {  // else the next store would take the same position again
  AbortOccupation();
  SetMeasState(GBL::SS_Ready);
  TakeNextPoint();
}
void GpsStakeoutControllerC::HandlePointAveraging() { ShowDoubtfulMean(*this); }
ABL::MeasResultsC* GpsStakeoutControllerC::GetStoreResults() { return GetMeasResults(); }
ABL::IdGeneratorC* GpsStakeoutControllerC::GetStoreIds() { return GetIdGenerator(); }
ODM::DbApplicationRefC GpsStakeoutControllerC::MakeApplication() {
  return CreateApplication(L"Stakeout", ODM::DbApplicationC::AK_GPS, ODM::DbApplicationC::AT_Stakeout, VERSION);
}
bool GpsStakeoutControllerC::IsSightToStore() const { return GetMeasState() != GBL::SS_Ready && !IsStoring(); }
std::unique_ptr<StakeoutDialogC> GpsStakeoutControllerC::MakeDialog() {
  return std::make_unique<GpsStakeoutDialogC>(this, static_cast<StoGpsStakeoutModelC*>(GetStakeModel()));
}
std::unique_ptr<GUI::ControllerC> GpsStakeoutControllerC::MakeConfig() {
  return Prepare(std::make_unique<GpsConfigControllerC>(), *GetStakeModel()->GetConfigModel(), 2);
}

void GpsStakeoutControllerC::OnNearClicked() {
  const bool hasPosition = GetSurveyModel()->GetPosition().GetNumOfDimensions() >= 2;
  if (!SelectClosestPoint() && !hasPosition) GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_NoReceiverPosition, 0));
}
// The height of the place where the pole stands becomes the design height.
void GpsStakeoutControllerC::StakeElevation() {
  SDI::PositionC stake = GetStakeModel()->GetStakePos(), here;
  if (!GetMeasured(here) || !(here.GetOrd3() > SDI::NO_HEIGHT)) return;
  if (UsesDtmHeight()) RetrieveDtmLevel(here, true);
  stake.SetCoordinates({stake.GetOrd1(), stake.GetOrd2(), here.GetOrd3()});
  GetStakeModel()->SetStakePos(stake);
  RecomputeAndRefresh();
}

void GpsStakeoutControllerC::UpdateDisplay(GBL::SurveyStateT state) {
  GBL::MeasurementC::UpdateDisplay(state);
  SetMeasFunctionKeys(state);
  RefreshResultControls();  // a point that gets an individual id has a line for it
}
void GpsStakeoutControllerC::SetMeasFunctionKeys(GBL::SurveyStateT state) {
  static const std::map<int, int> CAPTIONS = {
      {GBL::SS_Ready, HOST_Measure}, {GBL::SS_Measuring, HOST_Stop}, {GBL::SS_Measured, HOST_Store}};
  SetFunctionKey(GUI::FK1, HostText(CAPTIONS.at(state)), this);
  GetKeyHandler()->SetKey(GUI::SHFK3, this);
  UpdateReverseKey();
  SetCommonKeys();
  RefreshFunctionKeys();
}
void GpsStakeoutControllerC::UpdateReverseKey() { SetFunctionKey(GUI::SHFK4, Text(STO_Reverse), this); }
void GpsStakeoutControllerC::OnF1Pressed() {
  const StringC noPosition = GUI::GetHostMessage(MESSAGE_NoReceiverPosition, 0);
  switch (GetMeasState()) {
    case GBL::SS_Ready:
      if (!IsPointIdEmpty() && !StartOccupation()) GUI::ShowInfo(noPosition);
      break;
    case GBL::SS_Measuring:
      if (!StopOccupation()) GUI::ShowInfo(noPosition);
      break;
    case GBL::SS_Measured:
      Store();
      break;
  }
}
void GpsStakeoutControllerC::OnSHF3Pressed() {
  GBL::KeyHandlerC* link = GetKeyHandler();
  if (link) link->IsOn() ? link->SwitchOff() : link->SwitchOn();
  RefreshFunctionKeys();
}
}
}
