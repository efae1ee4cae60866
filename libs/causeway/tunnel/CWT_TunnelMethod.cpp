#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "causeway/tunnel/CWT_TunnelCalc.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"

namespace CWT {
using MethodT = TunnelSetoutMethodI;

TunnelSetoutModelC* MethodT::GetTunnelModel() const { return dynamic_cast<TunnelSetoutModelC*>(GetModel()); }
Ptr<TunnelLayerC> MethodT::GetTunnelLayer() const {
  const CW::ObjectWizardModelC* task = CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task ? PtrCast<TunnelLayerC>(task->GetSelectedLayer()) : nullptr;
}
void MethodT::Init() { SetoutMethodI::Init(); }

// ---- Shifts

bool MethodT::CalcPendularShift(const RCL::ChainageC& chainage) const {
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto* task =
      dynamic_cast<TunnelObjectWizardModelC*>(CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel());
  const CW::RoadConfigModelC* config = CW::ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  const auto layer = GetTunnelLayer();
  const auto axis = layer ? layer->GetCentreline() : nullptr;
  if (!QTN_ASSERT(model && task && config) || !axis) return false;
  model->SetDouble(367, 0.0);
  RCL::DoubleC distance;
  double length = 0;
  if (!task->IsApplyPendularShift() || !axis->GetDistance(chainage, distance) ||
      !QTN_ASSERT(config->GetItemVal(TunnelConfigModelC::MI_PendularLength, length))) {
    return false;
  }
  const RCL::DoubleC angle = layer->GetRotation(distance.GetDbl());
  if (angle.IsValid()) model->SetDouble(367, -length * RCL::Tan(angle));
  return angle.IsValid();
}
bool MethodT::CalcShifts(const RCL::ChainageC& chainage) const {
  CalcPendularShift(chainage);
  return SetoutMethodI::CalcShifts(chainage);
}
bool MethodT::GetShiftedFrame(const RCL::ChainageC& chainage, ProfileFrameC& frame) const {
  const auto layer = GetTunnelLayer();
  const TunnelSetoutModelC* model = GetTunnelModel();
  if (!layer || !model || !ProfileFrameC::Create(*layer, chainage, frame) || !CalcShifts(chainage)) return false;
  frame.Move((model->GetDouble(CW::MVI_ShiftHoriz) + model->GetDouble(367)).GetDbl(),
             model->GetDouble(CW::MVI_ShiftVert).GetDbl());
  return true;
}

// ---- Places in space

bool MethodT::ComputeCoordFromCentreline(const RCL::ChainageC& chainage, const RCL::DoubleC& offset,
                                         const RCL::DoubleC& height, GMP::Point3DC& point) {
  point.SetEmpty();
  ProfileFrameC frame;
  if (!offset.IsValid() || !height.IsValid() || !GetShiftedFrame(chainage, frame)) return false;
  point = frame.ToSpace(offset.GetDbl(), height.GetDbl());
  return true;
}

bool MethodT::CreateProfilePolyline3D(const RCL::ChainageC& chainage) {
  constexpr double c_sagitta = 0.005;
  const auto layer = GetTunnelLayer();
  TunnelSetoutModelC* model = GetTunnelModel();
  if (!QTN_ASSERT(model)) return false;
  const auto polyline = model->GetProfilePolyline();
  polyline->SetEmpty();
  CW::CrossSectionC section, scaled;
  ProfileFrameC frame;
  RCL::DoubleC axisHeight;
  if (!layer || !layer->CutLayerScaled(chainage, section, scaled) || !GetShiftedFrame(chainage, frame) ||
      layer->GetSectionReferenceHeight(section, axisHeight) != TS_Ok) {
    return false;
  }
  const auto toSpace = [&](const GMP::Point3DC& place) {
    return frame.ToSpace(place.GetX(), place.GetY() - axisHeight.GetDbl());
  };
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; (scaled.GetEdgeCount() > 0 ? scaled : section).GetEdge(i, edge); ++i) {
    GMP::Point3DCollectionC places;
    const auto geometry = edge->GetGeometry();
    if (!geometry || geometry->Densify(c_sagitta, places) != 0) {
      polyline->SetEmpty();
      return false;
    }
    std::vector<GMP::Point3DC> points;
    GMP::Point3DC place;
    for (int k = 0; places.GetPoint(k, place) == 0; ++k) points.push_back(toSpace(place));
    if (points.size() == 2) {
      polyline->AddSegment(GMP::LineC(points[0], points[1]));
      continue;
    }
    GMP::MultipointCurveC curve;
    curve.SetFromPoint(points.front()), curve.SetToPoint(points.back());
    curve.AddPoints(int(points.size()) - 2, points.data() + 1);
    polyline->AddSegment(curve);
  }
  return !polyline->IsEmpty();
}

// ---- The measured point

void MethodT::HandleChainageChange(RCL::ChainageC& chainage, RCL::DoubleC& distance,
                                   const Ptr<RCL::Project3DResultC>& foot) {
  constexpr auto c_square = RCL::Result3DC::RS_Perpendicular;
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto layer = GetTunnelLayer();
  const auto axis = layer ? layer->GetCentreline() : nullptr;
  if (!QTN_ASSERT(model)) return;
  for (int item : {int(CW::MVI_ActHgtCtlPerp), 362, 363, 364, 365}) model->InitValue(item);
  if (!axis || !foot) return;
  RCL::DoubleC squareDistance = foot->GetDistance(c_square), height = foot->GetPoint(c_square).GetZ();
  if (squareDistance.IsValid()) {
    // The host's foot is that of the unrolled axis; in curves the plane through the point lies a little aside
    const GMP::Point3DC point = model->GetPt3D(CW::MVI_MeasPoint);
    ProfileFrameC frame;
    for (int round = 0; round < 20 && IsProfileSquare(); ++round) {
      if (!ProfileFrameC::Create(*layer, squareDistance.GetDbl(), frame)) {
        squareDistance.SetInvalid();
        break;
      }
      const double before = frame.ToSection(point).GetZ();
      squareDistance += before;
      if (!(std::abs(before) > 1e-6)) break;
    }
  }
  RCL::ChainageC along, square, defined = model->GetChainage(CW::MVI_DefSta);
  RCL::DoubleC definedDistance;
  if (axis->GetChainage(along, distance)) model->SetChainage(362, along);
  if (axis->GetChainage(square, squareDistance)) model->SetChainage(363, square);
  if (defined.IsValid() && GetChainageAlongCentreline(defined)) axis->GetDistance(defined, definedDistance);
  model->SetDouble(CW::MVI_ActHgtCtlPerp, height);
  model->SetDouble(364, definedDistance - distance), model->SetDouble(365, definedDistance - squareDistance);
  if (IsProfileSquare()) chainage = square, distance = squareDistance;
}

void MethodT::CalcMethodResults() { CalculateTunnelResults(); }

int MethodT::CalculateTunnelResults() {
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto layer = GetTunnelLayer();
  if (!QTN_ASSERT(model)) return TS_BadInput;
  for (int item :
       {int(CW::MVI_ActProfileDiff), int(CW::MVI_ProfilePoint), int(CW::MVI_ProfilePoint3D), int(CW::MVI_ActRotation)})
    model->InitValue(item);
  const SectionT scaled = model->GetMeasuredCrossSectionScaled(), section = model->GetSection();
  scaled->SetEmpty();
  if (!layer || !section || !layer->HasProfiles()) return TS_NoProfile;
  if (layer->GetCutStatus() != TS_Ok) return layer->GetCutStatus();

  const RCL::ChainageC chainage = model->GetChainage(CW::MVI_ActSta);
  const RCL::DoubleC shift = GetTunnelShift(chainage);
  RCL::DoubleC distance;
  ProfileFrameC frame;
  if (!GetShiftedFrame(chainage, frame) || !layer->GetCentreline()->GetDistance(chainage, distance)) return TS_NoPlace;
  if (shift != 0.0 && !layer->ScaleSection(*section, shift, *scaled)) return TS_BadElement;
  const RCL::DoubleC rotation = layer->GetRotation(distance.GetDbl());
  model->SetDouble(CW::MVI_ActRotation, rotation);

  const TunnelCalcC calc(scaled->GetEdgeCount() > 0 ? *scaled : *section, *layer, rotation);
  const GMP::Point3DC place = frame.ToSection(model->GetPt3D(CW::MVI_MeasPoint));
  TunnelCalcC::FootS foot;
  if (const int status = calc.ProjectPoint(place.GetX(), place.GetY(), foot); status != TS_Ok) return status;
  const GMP::Point3DC nearest = frame.ToSpace(foot.x, foot.y, place.GetZ());
  ProfileFrameC axis;
  ProfileFrameC::Create(*layer, distance.GetDbl(), axis);
  const GMP::Point3DC fromAxis = axis.ToSection(nearest);
  model->SetDouble(CW::MVI_ActProfileDiff, foot.offset);
  model->SetPt3D(CW::MVI_ProfilePoint, {fromAxis.GetX(), fromAxis.GetY()});
  model->SetPt3D(CW::MVI_ProfilePoint3D, nearest);
  return TS_Ok;
}

// ---- Without a screen

InspectMethodC::InspectMethodC()
    : TunnelSetoutMethodI(std::make_unique<CW::InfoPageConfigC>(CW::SO_CheckProfile, CW::L_CWT_CHECK_PROFILE_TOK),
                          nullptr) {
  QTN_ASSERT(SetModel(new CheckModelC));
  IgnoreMessages(true);
}
void InspectMethodC::CalculateAll() {
  if (QTN_ASSERT(CW::ConfigContainerC::Instance()->GetActiveRoadConfigModel()) && CalculateAlignment(*GetSetoutModel()))
    CalcMethodResults();
}
}
