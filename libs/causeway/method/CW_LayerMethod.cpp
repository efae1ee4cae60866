#include "causeway/method/CW_LayerMethod.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_PointLineCalc.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
using WizardT = ObjectWizardModelC;
constexpr int UNKNOWN_CHAINAGE = 3, NOT_STATIONED = 6;

WizardT* GetTask() { return ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }

ElementIdentityC GetIdentity(const Ptr<RCL::SectionNodeC>& node) {
  const auto made = PtrCast<CrossSectionNodeC>(node);
  return made ? made->GetIdentity() : ElementIdentityC();
}
// Undefined where there is no node
RCL::DoubleC GetOffset(const Ptr<RCL::SectionNodeC>& node) { return node ? node->GetOffset() : RCL::DoubleC(); }
RCL::DoubleC GetHeight(const Ptr<RCL::SectionNodeC>& node) { return node ? node->GetHeight() : RCL::DoubleC(); }

bool AppliesOffsets(const SetoutModelC& model) {
  return model.GetBool(MVI_ApplyDefOff) && model.GetBool(MVI_UseDefHos);
}
}

LayerSetoutMethodC::LayerSetoutMethodC(std::unique_ptr<InfoPageConfigC> infoPage, std::unique_ptr<MenuConfigC> extras)
    : SetoutMethodI(std::move(infoPage), std::move(extras)) {
  QTN_ASSERT(SetModel(new LayerModelC));
}
void LayerSetoutMethodC::Init() {
  m_edge = {};
  SetoutMethodI::Init();
}

LayerSetoutMethodC::EdgeS LayerSetoutMethodC::FindLayerEdge(const CrossSectionC& section, const RCL::DoubleC& offset,
                                                            const RCL::DoubleC& height,
                                                            RCL::SectionC::SearchT search) const {
  EdgeS found;
  Ptr<RCL::SectionEdgeC> edge, first, last;
  if (!section.FindEdge(offset, height, search, edge)) return found;
  section.GetEdge(0, first), section.GetEdge(section.GetEdgeCount() - 1, last);
  // Where the design goes on beyond the corridor, its slopes there are not known
  const RCL::DoubleC corridor = GetHzWorkingCorridor();
  if ((offset > corridor && last->GetToNode()->GetOffset() > corridor) ||
      (offset < -corridor && first->GetFromNode()->GetOffset() < -corridor)) {
    return found;
  }
  found.result = offset < first->GetFromNode()->GetOffset() ? ER_Left
                 : offset > last->GetToNode()->GetOffset()  ? ER_Right
                                                            : ER_Found;
  if (found.result == ER_Found || GetTask()->IsEndSlopeExpanded())
    found.left = edge->GetFromNode(), found.right = edge->GetToNode();
  return found;
}

LayerSetoutMethodC::EdgeS LayerSetoutMethodC::SelectLayerEdge(const CrossSectionC& section,
                                                              RCL::SectionC::SearchT search) {
  const SetoutModelC* model = GetSetoutModel();
  m_edge = FindLayerEdge(section, model->GetDouble(MVI_ActHosPntCtl), model->GetDouble(MVI_ActHgt), search);
  QTN_ASSERT(GetTask()->SetSelectedLine(GetIdentity(m_edge.left), WizardT::LINE_LftSlope));
  QTN_ASSERT(GetTask()->SetSelectedLine(GetIdentity(m_edge.right), WizardT::LINE_RgtSlope));
  return m_edge;
}

// Undefined beside the layer, unless the task extends it
RCL::DoubleC LayerSetoutMethodC::GetLayerHeight(const CrossSectionC& section, const RCL::DoubleC& offset) const {
  const EdgeS edge = FindLayerEdge(section, offset, {});
  return PointLineCalcC(GetOffset(edge.left), GetHeight(edge.left), GetOffset(edge.right), GetHeight(edge.right),
                        offset, 0.0)
      .GetDerivedValue11();
}

void LayerSetoutMethodC::CalcMethodResults() {
  SetoutModelC* model = GetSetoutModel();
  const auto section = GetTask() && model ? model->GetSection() : nullptr;
  if (!QTN_ASSERT(section)) return;
  const EdgeS edge = SelectLayerEdge(*section);
  const RCL::DoubleC offset = model->GetDouble(MVI_ActHosPntCtl), height = model->GetDouble(MVI_ActHgt);
  const RCL::DoubleC shift = model->GetDouble(MVI_ShiftVert), stakeRise = model->GetDouble(MVI_DefVosStkRef);
  const RCL::DoubleC left = GetOffset(edge.left), right = GetOffset(edge.right);
  const RCL::DoubleC leftHeight = GetHeight(edge.left) + shift, rightHeight = GetHeight(edge.right) + shift;
  const PointLineCalcC layer(left, leftHeight, right, rightHeight, offset, height);

  RCL::DoubleC slope;
  ApplySlopeSignConvention(slope, layer.GetDerivedValue10(), offset, true);
  for (int item : {MVI_ActRatXsl, MVI_ActRatSlp}) model->SetDouble(item, slope);
  model->SetDouble(MVI_RefVos, GetHeight(edge.left) - model->GetDouble(MVI_ActHgtCtl));
  model->SetDouble(MVI_ActWidXsl, (left - right).Abs());
  model->SetDouble(MVI_ActHosPntStlLft, offset - left), model->SetDouble(MVI_ActVosPntStlLft, height - leftHeight);
  model->SetDouble(MVI_ActHosPntStlRht, offset - right), model->SetDouble(MVI_ActVosPntStlRht, height - rightHeight);
  model->SetDouble(MVI_ActSosPnt, layer.GetDerivedValue15());
  for (int item : {MVI_XslActHosPntXsl, MVI_ActHosPntLay}) model->SetDouble(item, layer.GetDerivedValue14());
  model->SetDouble(MVI_XslActVosPntXsl, layer.GetDerivedValue13());
  model->SetDouble(MVI_ActVosPntLay, -layer.GetDerivedValue13());
  const RCL::DoubleC layerHeight = layer.GetDerivedValue11();
  model->SetDouble(MVI_DesEst, model->GetDouble(MVI_ActEst));
  model->SetDouble(MVI_DesNor, model->GetDouble(MVI_ActNor));
  model->SetDouble(MVI_DesHgt, layerHeight);

  // What is to be reached: the defined offset, else where the point is
  const bool isManual = GetSetting<bool>(RoadConfigModelC::MI_bUseManualHeight), hasOffset = AppliesOffsets(*model);
  const RCL::DoubleC target = hasOffset ? model->GetDouble(MVI_DefHosStkRef) : offset;
  const RCL::DoubleC stakeOffset = hasOffset ? target + model->GetDouble(MVI_ShiftHoriz) : offset;
  model->SetDouble(MVI_OffsetToStake, stakeOffset);
  model->SetDouble(MVI_DelHosPntStk, hasOffset ? stakeOffset - offset : RCL::DoubleC());
  if (isManual && !model->GetDouble(MVI_ManHgt).IsValid()) {
    model->SetDouble(MVI_ManHgt, layerHeight - shift);  // the layer's height is the first proposal
    OnManualHeightChanged();
  }
  const RCL::DoubleC targetHeight = isManual    ? model->GetDouble(MVI_ManHgt) + shift
                                    : hasOffset ? GetLayerHeight(*section, target) + shift
                                                : layerHeight;
  if (isManual) model->SetDouble(MVI_DesHgt, targetHeight);
  model->SetDouble(MVI_StkHgt, targetHeight);
  model->SetDouble(MVI_DelVosPntStk, targetHeight + stakeRise - height);
  model->SetDouble(MVI_ToTargetHeight, model->GetDouble(MVI_DelVosPntStk));
  model->SetDouble(MVI_WayAcross, 0.0);

  const RCL::ChainageC defined = model->GetChainage(MVI_DefSta);
  if (ConfigContainerC::Instance()->IsCheckSetoutActive() || !defined.IsValid() || hasOffset) return;
  // Without a defined offset the stake keeps the one of the point. Beyond the end of the road the way back is shown,
  // too
  const bool hasPlace = edge.left || (edge.result == ER_None && GetTask()->IsEndSlopeExpanded());
  const auto centreline = GetTask()->GetSelectedLayer()->GetCentreline();
  RCL::DoubleC distance;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  GMP::Point3DC stake;
  if (hasPlace && centreline && centreline->GetDistance(defined, distance) &&
      centreline->Compute3D(distance, offset, 0.0, info, place)) {
    stake = place->GetPoint();
  }
  model->SetDouble(MVI_DefEst, stake.GetX()), model->SetDouble(MVI_DefNor, stake.GetY());
  model->SetDouble(MVI_DefHgt, hasPlace ? targetHeight + stakeRise : RCL::DoubleC());
  for (int item : {MVI_DefEst, MVI_DefNor, MVI_DefHgt}) model->Notify(item);
}

int LayerSetoutMethodC::CalcDesignPoint(bool dropLineInfo) {
  SetoutModelC* model = GetSetoutModel();
  const auto layer = GetTask() ? PtrCast<RoadLayerC>(GetTask()->GetSelectedLayer()) : nullptr;
  const auto centreline = layer ? layer->GetCentreline() : nullptr;
  if (!QTN_ASSERT(model && centreline)) return CW_Missing;
  if (dropLineInfo) InvalidatePolyline3DInfo();
  const auto notify = [&] {
    for (int item : {MVI_DefEst, MVI_DefNor, MVI_DefHgt}) model->Notify(item);
  };

  const RCL::ChainageC defined = model->GetChainage(MVI_DefSta);
  const bool hasOffset = defined.IsValid() && AppliesOffsets(*model),
             isManual = GetSetting<bool>(RoadConfigModelC::MI_bUseManualHeight);
  for (int item : {MVI_DefEst, MVI_DefNor}) model->InitValue(item);
  if (!hasOffset || !isManual) model->InitValue(MVI_DefHgt);
  RCL::DoubleC distance;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  const bool isKnown = centreline->GetDistance(defined, distance);
  const bool isOnLine = isKnown && centreline->Compute3D(distance, 0.0, 0.0, info, place) &&
                        place->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_None && place->GetPoint().HasPlan();
  if (!hasOffset || !isOnLine) {
    notify();
    return isOnLine ? CW_OK : isKnown || hasOffset ? CW_NoGeometry : UNKNOWN_CHAINAGE;
  }

  const RCL::DoubleC along = place->GetDirection(RCL::ALN_Horizontal);
  const RCL::DoubleC across = along - std::numbers::pi / 2;
  GMP::LineC line;
  if (!across.IsValid() || line.Create(place->GetPoint(), across.GetDbl(), 1000) != 0) return CW_NoGeometry;
  model->SetDouble(MVI_DefDirCtl, along), model->SetDouble(MVI_DefDirAcross, across);
  const bool isShifted = CalcShifts(defined);
  HandleShiftResult(isShifted);
  const GMP::Point3DC& base = place->GetPoint();
  const auto at = [&](const RCL::DoubleC& offset) {
    return GMP::Point3DC((base.GetX() + offset * RCL::Cos(across)).GetDbl(),
                         (base.GetY() + offset * RCL::Sin(across)).GetDbl());
  };
  const RCL::DoubleC shift = model->GetDouble(MVI_ShiftHoriz), offset = model->GetDouble(MVI_DefHosStkRef);
  model->SetPt3D(MVI_RefPoint, isShifted ? at(shift) : GMP::Point3DC());
  const GMP::Point3DC stake = at(shift + offset);
  model->SetDouble(MVI_DefEst, stake.GetX()), model->SetDouble(MVI_DefNor, stake.GetY());
  if (!isManual) {
    CrossSectionC section;
    layer->CutLayer(line, defined, section);
    const EdgeS edge = FindLayerEdge(section, offset, {});
    for (const auto& [node, item] : {std::pair(edge.left, MVI_Message2), std::pair(edge.right, MVI_Message3)}) {
      if (!node || !HasStringlineCutFailed(node, true)) continue;
      model->SetStr(item, node->GetName());
      return NOT_STATIONED;
    }
    model->SetDouble(MVI_DefHgt, GetLayerHeight(section, offset) + model->GetDouble(MVI_ShiftVert) +
                                     model->GetDouble(MVI_DefVosStkRef));
  }
  notify();
  return CW_OK;
}

void LayerSetoutMethodC::HandleCutLayerResult() {  // the surface may end anywhere: that is no failure
  for (int item = MVI_Message1; item <= MVI_Message3; ++item) GetSetoutModel()->InitValue(item);
  SetoutMethodI::HandleCutLayerResult();
}

void LayerSetoutMethodC::ModifyPlot() {
  SetoutMethodI::ModifyPlot();
  SetoutModelC* model = GetSetoutModel();
  const auto section = model ? model->GetSection() : nullptr;
  if (!section || !m_edge.left || !m_edge.right) return;
  const RCL::DoubleC shift = model->GetDouble(MVI_ShiftVert);
  const auto shifted = [&](const Ptr<RCL::SectionNodeC>& node, UsageTypeT usage) {
    return MakePtr<CrossSectionNodeC>(node->GetOffset(), node->GetHeight() + shift, usage);
  };
  section->AddAdditionalEdge(
      MakePtr<CrossSectionEdgeC>(shifted(m_edge.left, USE_Current), shifted(m_edge.right, USE_Current), USE_Current));
  if (m_edge.result == ER_Found) return;
  const auto end =
      MakePtr<CrossSectionNodeC>(model->GetDouble(MVI_ActHosPntCtl), model->GetDouble(MVI_DesHgt), USE_OffsetLine);
  section->AddAdditionalEdge(MakePtr<CrossSectionEdgeC>(
      shifted(m_edge.result == ER_Left ? m_edge.left : m_edge.right, USE_OffsetLine), end, USE_OffsetLine));
}

// ---- Without a screen

ShapeAuditSetoutMethod::ShapeAuditSetoutMethod() : LayerSetoutMethodC(std::make_unique<CheckLayerInfoPageConfigC>()) {}
void ShapeAuditSetoutMethod::SetPerpendicular(bool on) { m_isPerpendicular = on; }
bool ShapeAuditSetoutMethod::IsPerpendicular() const { return m_isPerpendicular; }
void ShapeAuditSetoutMethod::ModifyPlot() {}
void ShapeAuditSetoutMethod::HandleCutLayerResult() {}
void ShapeAuditSetoutMethod::HandleProjToCtlResult(const Ptr<RCL::Project3DResultC>&) {}
bool ShapeAuditSetoutMethod::IsCheckLineExtensions() const { return false; }

void ShapeAuditSetoutMethod::CalcMethodResults() {
  SetoutModelC* model = GetSetoutModel();
  const auto section = GetTask() && model ? model->GetSection() : nullptr;
  if (!QTN_ASSERT(section)) return;
  using SectionT = RCL::SectionC;
  const EdgeS edge = SelectLayerEdge(*section, m_isPerpendicular ? SectionT::SS_Perpendicular : SectionT::SS_Vertical);
  const PointLineCalcC layer(GetOffset(edge.left), GetHeight(edge.left), GetOffset(edge.right), GetHeight(edge.right),
                             model->GetDouble(MVI_ActHosPntCtl), model->GetDouble(MVI_ActHgt));
  model->SetDouble(MVI_ActVosPntLay, -layer.GetDerivedValue13());
  if (m_isPerpendicular) {
    CalcShortestWay(*model, *section, edge);
    return;
  }
  model->SetDouble(MVI_ActSosPnt, layer.GetDerivedValue15());
  model->SetDouble(MVI_DesEst, model->GetDouble(MVI_ActEst));
  model->SetDouble(MVI_DesNor, model->GetDouble(MVI_ActNor));
  model->SetDouble(MVI_DesHgt, layer.GetDerivedValue11());
}

void ShapeAuditSetoutMethod::CalcShortestWay(SetoutModelC& model, const CrossSectionC& section,
                                             const EdgeS& edge) const {
  for (int item : {MVI_DesEst, MVI_DesNor, MVI_DesHgt, MVI_ActSosPnt}) model.InitValue(item);
  if (!edge.left || !edge.right) return;
  const GMP::Point3DC &a = edge.left->GetBasePt(), &b = edge.right->GetBasePt(), p = model.GetPt3D(MVI_MeasPoint);
  const std::array way{b.GetX() - a.GetX(), b.GetY() - a.GetY(), b.GetZ() - a.GetZ()};
  const std::array toPoint{p.GetX() - a.GetX(), p.GetY() - a.GetY(), p.GetZ() - a.GetZ()};
  const double square = std::inner_product(way.begin(), way.end(), way.begin(), 0.0);
  double t = square < 1e-8 ? 0 : std::inner_product(way.begin(), way.end(), toPoint.begin(), 0.0) / square;

  // Only the outermost slopes go on beyond their ends, and no wall does
  Ptr<RCL::SectionEdgeC> first, last;
  section.GetEdge(0, first), section.GetEdge(section.GetEdgeCount() - 1, last);
  const double width = (edge.right->GetOffset() - edge.left->GetOffset()).GetDbl();
  const bool extends = width > 1e-5;
  if (t < 0 && !(extends && edge.left == first->GetFromNode())) t = 0;
  if (t > 1 && !(extends && edge.right == last->GetToNode())) t = 1;

  const GMP::Point3DC foot(a.GetX() + t * way[0], a.GetY() + t * way[1], a.GetZ() + t * way[2]);
  double distance = 0;
  if (!QTN_ASSERT(p.GetClosestDistance(foot, distance, GMP::GeometryC::e3D) == 0)) return;
  // Edges run from left to right: above the road lies what is to the left of their way, also beside an upright one. Two
  // meet at a corner: where that is nearest, the height of the layer tells.
  const RCL::DoubleC offset = model.GetDouble(MVI_ActHosPntCtl);
  const bool isBelow = t == 0 || t == 1 ? model.GetDouble(MVI_ActHgt) < GetLayerHeight(section, offset)
                                        : width * toPoint[2] < way[2] * (offset - edge.left->GetOffset()).GetDbl();
  model.SetDouble(MVI_DesEst, foot.GetX()), model.SetDouble(MVI_DesNor, foot.GetY());
  model.SetDouble(MVI_DesHgt, foot.GetZ());
  model.SetDouble(MVI_ActSosPnt, isBelow ? -distance : distance);
}
}
