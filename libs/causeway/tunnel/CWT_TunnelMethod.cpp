#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "causeway/tunnel/CWT_Messages.h"
#include "causeway/tunnel/CWT_ShotDiagram.h"
#include "causeway/tunnel/CWT_TunnelCalc.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"

namespace CWT {
using MethodT = TunnelSetoutMethodI;

TunnelSetoutModelC* MethodT::GetTunnelModel() const { return dynamic_cast<TunnelSetoutModelC*>(GetModel()); }
Ptr<TunnelLayerC> MethodT::GetTunnelLayer() const {
  const CW::ObjectWizardModelC* task = CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task ? PtrCast<TunnelLayerC>(task->GetSelectedLayer()) : nullptr;
}
void MethodT::Init() {
  SetoutMethodI::Init();
  m_tells = true;
}

// ---- Shifts

bool MethodT::CalcPendularShift(const RCL::ChainageC& chainage) const {
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto* task =
      dynamic_cast<TunnelObjectWizardModelC*>(CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel());
  const auto layer = GetTunnelLayer();
  const auto axis = layer ? layer->GetCentreline() : nullptr;
  if (!QTN_ASSERT(model && task) || !axis) return false;
  model->SetDouble(CW::MVI_ActPendularShift, 0.0);
  RCL::DoubleC distance;
  if (!task->IsApplyPendularShift() || !axis->GetDistance(chainage, distance)) return false;
  const auto length = CW::GetSetting<double>(TunnelConfigModelC::MI_PendularLength);
  const RCL::DoubleC angle = layer->GetRotation(distance.GetDbl());
  if (angle.IsValid()) model->SetDouble(CW::MVI_ActPendularShift, -length * RCL::Tan(angle));
  return angle.IsValid();
}
bool MethodT::CalcShifts(const RCL::ChainageC& chainage) const {
  CalcPendularShift(chainage);
  return SetoutMethodI::CalcShifts(chainage);
}
bool MethodT::GetShiftedFrame(const RCL::ChainageC& chainage, ProfileFrameC& frame, const GMP::Point3DC& point) const {
  const auto layer = GetTunnelLayer();
  const TunnelSetoutModelC* model = GetTunnelModel();
  if (!layer || !model || !ProfileFrameC::Create(*layer, chainage, frame, point) || !CalcShifts(chainage)) return false;
  frame.Move((model->GetDouble(CW::MVI_ShiftHoriz) + model->GetDouble(CW::MVI_ActPendularShift)).GetDbl(),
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
  constexpr double SAGITTA = 0.005;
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
    if (!geometry || geometry->Densify(SAGITTA, places) != 0) {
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
  constexpr auto SQUARE = RCL::Result3DC::RS_Perpendicular;
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto layer = GetTunnelLayer();
  const auto axis = layer ? layer->GetCentreline() : nullptr;
  if (!QTN_ASSERT(model)) return;
  for (int item :
       {CW::MVI_ActHgtCtlPerp, CW::MVI_ActStaPlumb, CW::MVI_ActStaSquare, CW::MVI_DelStaPlumb, CW::MVI_DelStaSquare})
    model->InitValue(item);
  if (!axis || !foot) return;
  RCL::DoubleC squareDistance = foot->GetDistance(SQUARE), height = foot->GetPoint(SQUARE).GetZ();
  if (squareDistance.IsValid()) {
    // The host's foot is that of the unrolled axis; in curves the plane through the point lies a little aside
    const GMP::Point3DC point = model->GetPt3D(CW::MVI_MeasPoint);
    ProfileFrameC frame;
    double low = GMP::NaN(), high = GMP::NaN();  // at a corner the planes on both sides miss the point
    for (int round = 0; round < 50 && IsProfileSquare(); ++round) {
      if (!ProfileFrameC::Create(*layer, squareDistance.GetDbl(), frame)) {
        squareDistance.SetInvalid(), height.SetInvalid();
        break;
      }
      height = frame.ToSpace(0, 0).GetZ();
      const double before = frame.ToSection(point).GetZ();
      (before > 0 ? low : high) = squareDistance.GetDbl();
      squareDistance += before;
      if (!(std::abs(before) > 1e-6)) break;
      if (squareDistance <= low || squareDistance >= high) squareDistance = std::midpoint(low, high);
    }
  }
  RCL::ChainageC along, square, defined = model->GetChainage(CW::MVI_DefSta);
  RCL::DoubleC definedDistance;
  if (axis->GetChainage(along, distance)) model->SetChainage(CW::MVI_ActStaPlumb, along);
  if (axis->GetChainage(square, squareDistance)) model->SetChainage(CW::MVI_ActStaSquare, square);
  if (defined.IsValid() && GetChainageAlongCentreline(defined)) axis->GetDistance(defined, definedDistance);
  model->SetDouble(CW::MVI_ActHgtCtlPerp, height);
  model->SetDouble(CW::MVI_DelStaPlumb, definedDistance - distance);
  model->SetDouble(CW::MVI_DelStaSquare, definedDistance - squareDistance);
  if (IsProfileSquare()) chainage = square, distance = squareDistance;
}

// A ramp winds above itself: the profile tells in which turn a point lies
double MethodT::GetSeparation(const GMP::Point3DC& point, const RCL::Project3DResultC& foot) const {
  const auto layer = GetTunnelLayer();
  RCL::ChainageC chainage;
  CW::CrossSectionC section;
  ProfileFrameC frame;
  TunnelCalcC::FootS nearest;
  if (layer && layer->GetCentreline()->GetChainage(chainage, foot.GetDistance2D()) &&
      ProfileFrameC::Create(*layer, chainage, frame, point)) {
    layer->CutLayer({}, chainage, section);
    const GMP::Point3DC place = frame.ToSection(point);
    if (TunnelCalcC(section, *layer, {}).ProjectPoint(place.GetX(), place.GetY(), nearest) == TS_Ok)
      return std::abs(nearest.offset);
  }
  return SetoutMethodI::GetSeparation(point, foot);
}

int MethodT::CompareWithProfile(bool withPosition, std::optional<size_t> element) {
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto layer = GetTunnelLayer();
  if (!QTN_ASSERT(model)) return TS_BadInput;
  for (int item : {CW::MVI_ActDistAlongProfile, CW::MVI_ActProfileDiff, CW::MVI_ActElement, CW::MVI_ActElementFraction,
                   CW::MVI_ProfilePoint, CW::MVI_ActDistFromTop, CW::MVI_ActRotation, CW::MVI_ActHosRotPntCtl,
                   CW::MVI_ActVosRotPntCtl, CW::MVI_ProfilePoint3D})
    model->InitValue(item);
  const SectionT scaled = model->GetMeasuredCrossSectionScaled(), section = model->GetSection();
  scaled->SetEmpty();
  if (!layer || !section || !layer->HasProfiles()) return TS_NoProfile;
  if (layer->GetCutStatus() != TS_Ok) return layer->GetCutStatus();

  const RCL::ChainageC chainage = model->GetChainage(CW::MVI_ActSta);
  const RCL::DoubleC shift = GetTunnelShift(chainage);
  RCL::DoubleC distance;
  const GMP::Point3DC point = model->GetPt3D(CW::MVI_MeasPoint);
  ProfileFrameC frame, axis;
  if (!GetShiftedFrame(chainage, frame, point) || !ProfileFrameC::Create(*layer, chainage, axis, point) ||
      !layer->GetCentreline()->GetDistance(chainage, distance)) {
    return TS_NoPlace;
  }
  if (IsProfileSquare()) model->SetDouble(CW::MVI_ActSqrVosPntCtl, axis.ToSection(point).GetY());
  if (shift != 0.0 && !layer->ScaleSection(*section, shift, *scaled)) return TS_BadElement;
  const RCL::DoubleC rotation = layer->GetRotation(distance.GetDbl());
  model->SetDouble(CW::MVI_ActRotation, rotation);

  const TunnelCalcC calc(scaled->GetEdgeCount() > 0 ? *scaled : *section, *layer, rotation);
  const GMP::Point3DC place = frame.ToSection(point);
  TunnelCalcC::ActualS actual;
  const int status = withPosition ? calc.CalcActualValues(place.GetX(), place.GetY(), actual, element)
                                  : calc.ProjectPoint(place.GetX(), place.GetY(), actual, element);
  if (status != TS_Ok) return status;
  const GMP::Point3DC nearest = frame.ToSpace(actual.x, actual.y, place.GetZ()), fromAxis = axis.ToSection(nearest);
  model->SetDouble(CW::MVI_ActProfileDiff, actual.offset);
  model->SetPt3D(CW::MVI_ProfilePoint, {fromAxis.GetX(), fromAxis.GetY()});
  model->SetPt3D(CW::MVI_ProfilePoint3D, nearest);
  if (!withPosition) return TS_Ok;
  model->SetDouble(CW::MVI_ActDistAlongProfile, actual.along);
  model->SetLong(CW::MVI_ActElement, int(actual.element) + 1);
  model->SetDouble(CW::MVI_ActElementFraction, actual.percent / 100);
  model->SetDouble(CW::MVI_ActDistFromTop, actual.distanceFromTop);
  double across = 0, along = 0;
  if (calc.ProjectOnAxis(place.GetX(), place.GetY(), across, along) == TS_Ok)
    model->SetDouble(CW::MVI_ActHosRotPntCtl, across), model->SetDouble(CW::MVI_ActVosRotPntCtl, along);
  return TS_Ok;
}

int MethodT::CalculateTunnelResults() {
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto* stake = dynamic_cast<const StakeModelC*>(model);
  std::optional<size_t> element;
  if (stake && stake->GetBool(CW::MVI_ApplyDefOff) && stake->GetLong(SI_DefinedBy) == DB_Element)
    element = size_t(std::max(stake->GetLong(SI_Element), 1) - 1);
  const int status = CompareWithProfile(true, element);
  if (const auto layer = GetTunnelLayer(); layer && !layer->HasProfiles()) return TS_Ok;  // the axis alone is staked
  if (status != TS_Ok) {
    const SectionT section = model->GetSection();
    if (std::exchange(m_tells, false) && section) ShowCalcMessage(status, *section);
    return status;
  }
  m_tells = true;
  const auto* task =
      dynamic_cast<TunnelObjectWizardModelC*>(CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel());
  if (GetSetoutType() == CW::SO_CheckProfile && task && task->IsApplyReflectorRadius())  // its centre lies off the wall
    model->SetDouble(CW::MVI_ActProfileDiff, model->GetDouble(CW::MVI_ActProfileDiff) + task->GetReflectorRadius());
  return TS_Ok;
}

// The way from the point to the defined one, in the section
void MethodT::CalcMethodResults() {
  TunnelSetoutModelC* model = GetTunnelModel();
  if (!QTN_ASSERT(model)) return;
  const auto get = [model](int item) { return model->GetDouble(item); };
  const RCL::DoubleC axisHeight = get(IsProfileSquare() ? CW::MVI_ActHgtCtlPerp : CW::MVI_ActHgtCtl);
  const RCL::DoubleC across = get(CW::MVI_ShiftHoriz) + get(CW::MVI_ActPendularShift),
                     height = axisHeight + get(CW::MVI_ShiftVert);
  const auto* stake = dynamic_cast<const StakeModelC*>(model);
  const RCL::DoubleC jumbo = stake ? stake->GetDouble(SI_JumboOffset) : RCL::DoubleC();
  const RCL::DoubleC rise = get(CW::MVI_DefVosStkRef);
  model->SetDouble(CW::MVI_RefHos, across), model->SetDouble(CW::MVI_StkHgt, height);
  model->SetDouble(CW::MVI_DesHgt, height);
  const RCL::DoubleC target = across + (jumbo.IsValid() ? jumbo : get(CW::MVI_DefHosStkRef));
  model->SetDouble(CW::MVI_OffsetToStake, target);
  model->SetDouble(CW::MVI_HeightToStake, height + rise - get(CW::MVI_ActHgtCtl));
  model->SetDouble(CW::MVI_RefVos, height - get(CW::MVI_ActHgtCtl));
  model->SetDouble(CW::MVI_DelHosPntStk, target - get(CW::MVI_ActHosPntCtl));
  model->SetDouble(CW::MVI_ActHosPntRef, get(CW::MVI_ActHosPntCtl) - target);
  model->SetDouble(CW::MVI_ActVosPntRef, get(CW::MVI_ActHgt) - height - rise);
  const bool isDefined = model->GetChainage(CW::MVI_DefSta).IsValid() && get(CW::MVI_DefHgt).IsValid();
  const RCL::DoubleC toStake = (isDefined ? get(CW::MVI_DefHgt) : height + rise) - get(CW::MVI_ActHgt);
  for (int item : {CW::MVI_DelVosPntStk, CW::MVI_ToTargetHeight}) model->SetDouble(item, toStake);
  const RCL::DoubleC offset = isDefined ? across : target;  // without a chainage it is staked beside the point
  GMP::Point3DC design;
  if (const GMP::LineC line = model->GetLine(CW::MVI_SectionLine); !line.IsEmpty() && offset.IsValid())
    line.ComputePointAlongCurve(offset.GetDbl(), 0, design, GMP::LineC::eProjAlongCurve, GMP::LineC::eExtendBoth);
  model->SetDouble(CW::MVI_DesEst, design.GetX()), model->SetDouble(CW::MVI_DesNor, design.GetY());
  CalculateTunnelResults();
}

void MethodT::ModifyPlot() {
  const TunnelSetoutModelC* model = GetTunnelModel();
  const auto layer = GetTunnelLayer();
  const SectionT section = model ? model->GetSection() : nullptr;
  ProfileFrameC axis;
  RCL::DoubleC axisHeight;
  if (!section || !layer || !layer->HasProfiles()) return;
  section->RemoveAdditionalEdges();
  const GMP::Point3DC measured = model->GetPt3D(CW::MVI_MeasPoint);
  if (!ProfileFrameC::Create(*layer, model->GetChainage(CW::MVI_ActSta), axis, measured) ||
      layer->GetSectionReferenceHeight(*section, axisHeight) != TS_Ok) {
    return;
  }
  const RCL::DoubleC across = model->GetDouble(CW::MVI_ShiftHoriz) + model->GetDouble(CW::MVI_ActPendularShift),
                     up = model->GetDouble(CW::MVI_ShiftVert);
  const SectionT scaled = model->GetMeasuredCrossSectionScaled();
  const bool isMoved = scaled->GetEdgeCount() > 0 || across != 0.0 || up != 0.0;
  const auto node = [](const RCL::DoubleC& x, const RCL::DoubleC& y, CW::UsageTypeT usage) {
    return MakePtr<CW::CrossSectionNodeC>(x, y, usage);
  };
  const CW::CrossSectionC& profile = scaled->GetEdgeCount() > 0 ? *scaled : *section;
  const size_t nearest = size_t(model->GetLong(CW::MVI_ActElement)) - 1;
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; profile.GetEdge(i, edge); ++i) {
    auto* made = static_cast<CW::CrossSectionEdgeC*>(edge.Get());
    const CW::UsageTypeT usage = i == nearest ? CW::USE_Current : CW::USE_Profile;
    if (!isMoved) {
      made->SetUsageType(usage);
      continue;
    }
    const auto moved = [&](const Ptr<RCL::SectionNodeC>& end) {
      return node(end->GetOffset() + across, end->GetHeight() + up, usage);
    };
    section->AddAdditionalEdge(
        MakePtr<CW::CrossSectionEdgeC>(moved(edge->GetFromNode()), moved(edge->GetToNode()), usage, made->GetRadius()));
  }
  const GMP::Point3DC foot = model->GetPt3D(CW::MVI_ProfilePoint);
  const GMP::Point3DC point = axis.ToSection(measured);
  if (foot.IsEmpty() || !std::isfinite(point.GetX() + point.GetY())) return;
  section->AddAdditionalEdge(MakePtr<CW::CrossSectionEdgeC>(
      node(point.GetX(), axisHeight + point.GetY(), CW::USE_OffsetLine),
      node(foot.GetX(), axisHeight + foot.GetY(), CW::USE_OffsetLine), CW::USE_OffsetLine));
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
void InspectMethodC::CalcMethodResults() { CalculateTunnelResults(); }
int InspectMethodC::CalculateTunnelResults() { return CompareWithProfile(false); }
}
