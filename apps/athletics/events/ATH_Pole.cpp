#include "events/ATH_Pole.h"

#include "geometry/Mat.h"
#include "gui/Message.h"
#include "measure/Sensor.h"
#include "survey/ATH_PoleMeas.h"

namespace ATH {
namespace {
enum StepIdT { MI_MeasGroundPlane = 1, MI_MeasBasePoints, MI_MeasBar };
constexpr int MSG_Resume = 8601, DID_GroundPlaneResultDlg = 2;
constexpr double NO_OFFSET = 0.001;

// With earth curvature and refraction, as the ground was measured: else a bar at 4.52 m reads 4.51.
double GetRise(double distance, double zenith) {
  TPI::CorrectionsC air;
  air.Get();
  double slope = distance / std::sin(zenith), reduced = distance, rise = 0;
  for (int i = 0; i < 2; ++i) {
    slope *= distance / reduced;
    MAT::ReduceDistance(slope, zenith, air, reduced, rise);
  }
  return rise;
}

std::string GetPointLines(const std::vector<GMPEx::Point>& points) {
  std::string lines;
  for (size_t i = 0; i < points.size(); ++i)
    lines += GetPlaceText("  Point " + std::to_string(i) + ": ", points[i], true);
  return lines;
}
}

bool PoleModelC::ComputeGroundPlane(const std::vector<GMPEx::Point>& p, double& deviation) {
  constexpr double flattest = 1e-3;  // height of the triangle over its longest side
  if (p.size() != 3) return false;
  const double area = (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[2].x - p[0].x) * (p[1].y - p[0].y);
  const double longest = std::max({p[0].Distance2DTo(p[1]), p[1].Distance2DTo(p[2]), p[2].Distance2DTo(p[0])});
  if (!(std::abs(area) > flattest * longest * longest)) return false;
  const auto [low, high] = std::minmax({p[0].z, p[1].z, p[2].z});
  deviation = high - low;
  GetConfig().Pole.GroundZ = 1;
  GetConfig().Pole.GroundD = -(p[0].z + p[1].z + p[2].z) / 3;
  return true;
}

bool PoleModelC::LogGround(const std::vector<GMPEx::Point>& points) const {
  return Log("\nGround plane measurement (" + GetTimeText() + "):\n" + GetPointLines(points));
}

bool PoleModelC::LogBasePoints() const {
  return Log("\n Crossbar base measurement (" + GetTimeText() + "):\n" +
             GetPointLines({GetConfig().Pole.Base1, GetConfig().Pole.Base2}));
}

GMPEx::Point PoleModelC::GetReferencePoint(const GMPEx::Point& station) const {
  const GMPEx::Point &a = GetConfig().Pole.Base1, &b = GetConfig().Pole.Base2;
  const double length = a.Distance2DTo(b);
  if (!GetConfig().Pole.HasBasePoints() || !(length > SAME_PLACE)) return {};
  const GMPEx::Point middle((a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2);
  if (std::abs(GetOffset()) < NO_OFFSET) return middle;
  const double across = std::abs(GetOffset()) / length, dx = (b.y - a.y) * across, dy = (a.x - b.x) * across;
  const GMPEx::Point one(middle.x + dx, middle.y + dy, middle.z), other(middle.x - dx, middle.y - dy, middle.z);
  return station.Distance2DTo(one) > station.Distance2DTo(other) ? one : other;
}

std::optional<PoleModelC::HeightT> PoleModelC::ComputeCrossBarHeight(const SightT& sight) const {
  constexpr double parallel = 1e-5, smallest = 1e-4;
  const GMPEx::Point bar = GetReferencePoint(sight.Axis);
  const double azimuth = GetConfig().Pole.Base1.AzimuthTo(GetConfig().Pole.Base2);
  const double nx = std::cos(azimuth), ny = -std::sin(azimuth);  // at right angles to the bar
  const double towards = nx * std::sin(sight.Azimuth) + ny * std::cos(sight.Azimuth);
  const double distance = (nx * (bar.x - sight.Axis.x) + ny * (bar.y - sight.Axis.y)) / towards;
  if (!GetConfig().Pole.IsMeasured || !(std::abs(towards) > parallel) || !(distance > 0)) return {};
  GMPEx::Point place = sight.Axis.Polar(distance, sight.Azimuth);
  place.z = sight.Axis.z + GetRise(distance, sight.Zenith);
  const double height = place.z - GetConfig().Pole.GetGroundHeight(), offset = place.Distance2DTo(bar);
  if (!std::isfinite(height)) return {};
  return HeightT{height < smallest ? 0 : height, offset < smallest ? 0 : offset, place};
}

PoleControllerC::PoleControllerC(AppConfigModelC* config)
    : EventControllerC(new PoleModelC(config), {.Title = Text(P_ATH_POLE_VAULT),
                                                .Question = Text(M_ATH_RESUM_POLE),
                                                .QuestionNumber = MSG_Resume,
                                                .Steps = {{L_ATH_VLT_MEAS_GROUND, L"PoleVault/MeasureGroundPlane"},
                                                          {L_ATH_VLT_MEAS_BASE, L"PoleVault/MeasureBasePoints"},
                                                          {L_ATH_VLT_MEAS_BAR, L"PoleVault/MeasureBar"}},
                                                .FreeSteps = MI_MeasGroundPlane}) {}

int PoleControllerC::GetLastStep() const {
  const PoleConfigModelC& pole = GetConfig().Pole;
  return !pole.IsMeasured ? MI_MeasGroundPlane : pole.HasBasePoints() ? MI_MeasBar : MI_MeasBasePoints;
}

void PoleControllerC::OnStep(int step) {
  using SeriesT = MeasurePointsControllerC::SeriesT;
  if (step == MI_MeasBar) return Show(step, std::make_unique<PoleMeasControllerC>(&GetPole()));
  const bool isGround = step == MI_MeasGroundPlane;
  if (isGround) {  // old uprights don't belong to a new ground
    GetConfig().Pole.IsMeasured = false;
    GetConfig().Pole.Base1 = GetConfig().Pole.Base2 = {};
  }
  const SeriesT series = isGround ? SeriesT{3, Text(T_ATH_VLT_GROUNPLANE), Text(L_ATH_VLT_AINGROUNDPLANE)}
                                  : SeriesT{2, Text(T_ATH_VLT_BASEPOINT), Text(L_ATH_VLT_AINBASEPOINT)};
  Show(step, std::make_unique<MeasurePointsControllerC>(&GetPole(), series));
}

void PoleControllerC::OnStepDone(int step) {
  if (step == MI_MeasBar) return;
  const auto points = GetPoints(step);
  if (step == MI_MeasGroundPlane) return OnGroundMeasured(points);
  if (points.size() != 2 || !(points[0].Distance2DTo(points[1]) > SAME_PLACE)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_ATH_UPRIGHTS_TOGETHER));
    return;
  }
  GetConfig().Pole.Base1 = points[0];
  GetConfig().Pole.Base2 = points[1];
  GetConfig().TakeStation();
  TellLog(GetPole().LogBasePoints());
}

void PoleControllerC::OnGroundMeasured(const std::vector<GMPEx::Point>& points) {
  double deviation = 0;
  if (!GetPole().ComputeGroundPlane(points, deviation)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_ATH_GROUND_IN_LINE));
    return;
  }
  auto result = std::make_unique<SetupResultDialogC>();
  result->SetTitle(Text(T_ATH_VLT_GROUNDRESULT));
  result->AddLength(Text(P_ATH_VLT_DEVIATIONMAXIMUN), deviation);
  result->AddRemark(L_ATH_VLT_SAVERESULT);
  result->AddRemark(L_ATH_VLT_REMEASURE);
  RemoveDialog(DID_GroundPlaneResultDlg);
  QTN_ASSERT(AddDialog(DID_GroundPlaneResultDlg, std::move(result), true));
  TellLog(GetPole().LogGround(points));
}

void PoleControllerC::OnActiveDialogClosed(int id, int result) {
  EventControllerC::OnActiveDialogClosed(id, result);
  if (id != DID_GroundPlaneResultDlg) return;
  if (result == SetupResultDialogC::SR_Again) return OnStep(MI_MeasGroundPlane);
  if (result != SetupResultDialogC::SR_Store) return;
  GetConfig().Pole.IsMeasured = true;
  GetConfig().Store();
  TakeSetup();
}
}
