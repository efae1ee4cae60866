#include "brannlib/survey/instrument/TBLEx_SetTarget.h"

#include "geometry/Mat.h"
#include "job/Measurement.h"

namespace TBLEx {
namespace {
std::vector<int> GetSteps(int face, SightHowT how) {
  using namespace TBL;
  const int turn = face == 2 ? STEP_TurnToFace2 : STEP_TurnToFace1;
  const int turnBack = face == 2 ? STEP_TurnToFace1 : STEP_TurnToFace2;
  if (how == SH_Turn) return {turn};
  if (how == SH_Measure) return {turn, STEP_Measure, STEP_Finish, STEP_Record};
  return {turn,         STEP_Measure,        STEP_TakeFirstFace, turnBack,
          STEP_Measure, STEP_TakeSecondFace, STEP_Finish,        STEP_Record};
}

// The point is stored and the model proposes the next id already.
bool IsStored(const TBL::SurveyModelC& model) {
  const auto stored = model.GetStoredMeasurement();
  if (!stored.IsValid() || !model.GetStoredPoint().IsValid()) return false;
  const SDI::TPSMeasDataC &written = stored->GetMeasData(), &last = model.GetMeasData();
  return written.GetHzAngle() == last.GetHzAngle() && written.GetVAngle() == last.GetVAngle();
}
}

SetTargetT TakeTarget(TBL::MeasurementC& measurement) {
  const TBL::SurveyModelC& model = *measurement.GetSurveyModel();
  SetTargetT target{model.GetPointId(), {}, model.GetTargetOffset()};
  measurement.UseSettings([&] { target.Config.Get(); });  // the model may have those of an app in front
  if (IsStored(model)) target.Id = model.GetStoredPoint()->GetPointId();
  TPI::MeasDataC sight = model.GetMeasData();
  MAT::ConvertToFace1(sight);
  if (sight.IsHorizontalAngleValid()) target.Hz = sight.GetHzAngle();
  if (sight.IsVerticalAngleValid()) target.V = sight.GetVAngle();
  return target;
}

SightStartT StartSight(TBL::MeasurementC& measurement, const SetTargetT& target, int face, SightHowT how,
                       bool unattended) {
  TBL::SurveyModelC* model = measurement.GetSurveyModel();
  if (!model || measurement.IsMeasuring()) return SS_Busy;
  measurement.UseSettings([&] { target.Config.Activate(); });
  model->SetTargetOffset(target.Offset);
  if (!target.Id.IsEmpty()) model->SetPointId(target.Id, false);
  if (TPI::Sensor()->IsConnected() && !TPI::HasMotors()) return SS_ByHand;

  TBL::MeasMethodC method;
  method.SetAutomatic(unattended);
  double v = target.V, unused;
  if (std::isnan(target.Hz)) {
    if (TPI::Sensor()->GetFace() == face) return SS_ByHand;
    method.Add(TBL::STEP_ChangeFace);
  } else {
    if (std::isnan(v)) {
      if (!TPI::Sensor()->GetAngles(unused, v)) return SS_Busy;
      TPI::SensorC::ConvertToFace(1, unused, v);
    }
    for (const int step : GetSteps(face, how)) method.Add(step);
  }
  return measurement.StartMeas(method, target.Hz, v, !unattended) ? SS_Started : SS_Busy;
}

bool IsInFace(TBL::MeasurementC& measurement, int face, const std::function<void()>& tell) {
  if (!TPI::Sensor()->IsConnected() || TPI::Sensor()->GetFace() == face) return true;
  TPI::HasMotors() ? void(measurement.StartMeas({TBL::STEP_ChangeFace})) : tell();
  return false;
}
}
