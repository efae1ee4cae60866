#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_MethodData.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
using WizardT = ObjectWizardModelC;
constexpr double RIGHT = std::numbers::pi / 2, LINE_LENGTH = 10;

double GetDirection(const GMP::Point3DC& from, const GMP::Point3DC& to) {
  return std::atan2(to.GetY() - from.GetY(), to.GetX() - from.GetX());
}
}

// ---- Feet on lines

double SetoutMethodI::GetSeparation(const GMP::Point3DC& point, const RCL::Project3DResultC& foot) const {
  const double rise = foot.GetPoint().GetZ() - point.GetZ();
  return std::isnan(rise) ? rise : CW::GetSeparation(foot.GetOffset().GetDbl(), rise);
}

SetoutMethodI::FootT SetoutMethodI::Project(const RoadStringlineC& line, const GMP::Point3DC& point,
                                            ListT<RCL::Polyline3DInfoI>& infos, const RCL::DoubleC* reference) const {
  ListT<RCL::Project3DResultC> feet;
  line.Project3D(point, infos, feet);
  const auto getSeparation = [&](size_t i) {
    Ptr<RCL::Project3DResultC> foot;
    feet.GetItem(i, foot);
    return foot->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_None ? GetSeparation(point, *foot) : GMP::NaN();
  };
  for (size_t i = reference && reference->IsValid() ? feet.GetCount() : 1; i < feet.GetCount();) {
    const double before = getSeparation(i - 1), here = getSeparation(i);
    if (std::isnan(before) || std::isnan(here)) {
      ++i;
      continue;
    }
    const size_t dropped = here < before ? i - 1 : i;
    feet.RemoveItem(dropped);
    infos.RemoveItem(dropped);
  }
  GetClosestProjection(infos, feet, reference);
  FootT foot;
  feet.GetItem(0, foot);
  return foot ? foot : MakePtr<RCL::Project3DResultC>();
}

// Offsets are taken along a direction of the user's
bool SetoutMethodI::IsInDirectionMode() const {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  const SetoutModelC* model = GetSetoutModel();
  return (type == SO_Line || type == SO_ManualSlope || type == SO_LocalLine || type == SO_LocalSlope) &&
         model->GetBool(MVI_ApplyDefOff) && model->GetBool(MVI_ApplyOffAngle);
}

// Where the line in that direction meets the centreline; the offset counts along it
SetoutMethodI::FootT SetoutMethodI::ProjectInDirection(const RoadStringlineC& line, const GMP::Point3DC& point,
                                                       const RCL::DoubleC& reference, RCL::DoubleC& offset) {
  GMP::LineC way;
  ListT<RCL::Intersect3DResultC> crossings;
  Ptr<RCL::Intersect3DResultC> best, crossing;
  if (way.Create(point, GetSetoutModel()->GetDouble(MVI_DefDirAcross).GetDbl(), LINE_LENGTH) == 0)
    line.Intersect3D(way, m->infos, crossings);
  for (size_t i = 0; crossings.GetItem(i, crossing); ++i) {
    if (!best || (crossing->GetDistance2D() - reference).Abs() < (best->GetDistance2D() - reference).Abs())
      best = crossing;
  }
  if (!best) return MakePtr<RCL::Project3DResultC>();
  const GMP::Point3DC& met = best->GetPoint();
  offset = -best->GetOffset();  // it counts from the point
  return Project(line, GMP::Point3DC(met.GetX(), met.GetY(), point.GetZ()), m->infos, &reference);
}

RCL::DoubleC SetoutMethodI::GetOffsetDirection(const RCL::DoubleC& definedDistance, const RCL::DoubleC& tangent) {
  SetoutModelC* model = GetSetoutModel();
  if (!definedDistance.IsValid() || !IsInDirectionMode()) {
    if (tangent.IsValid()) model->InitValue(MVI_ActOffAngle);
    return tangent - RIGHT;
  }
  const RCL::DoubleC along = model->GetDouble(MVI_DefDirCtl);
  const GMP::Point3DC reference = model->GetPt3D(MVI_RefPoint), point = model->GetPt3D(MVI_MeasPoint);
  if (!along.IsValid() || !reference.HasPlan() || !point.HasPlan()) return {};
  double angle = along.GetDbl() - GetDirection(reference, point);    // clockwise, as seen from above
  angle -= std::numbers::pi * std::floor(angle / std::numbers::pi);  // the same on both sides of the road
  model->SetDouble(MVI_ActOffAngle, angle);
  return model->GetDouble(MVI_DefDirAcross);
}

// ---- The cycle

void SetoutMethodI::CalculateAll() {
  SetoutModelC* model = GetSetoutModel();
  if (!QTN_ASSERT(model && ConfigContainerC::Instance()->GetActiveRoadConfigModel())) return;
  const bool hasAlignment = ConfigContainerC::Instance()->GetActiveSetoutType() != SO_CheckDtm;
  if (hasAlignment && !CalculateAlignment(*model)) return;
  CalcMethodResults();
  CalcHeightsOnDtms(model->GetPt3D(MVI_MeasPoint), *model);
  if (!hasAlignment) return;
  model->CalcGuidanceValues();
  if (m->view == GSV::GSV_CrossSection) ModifyPlot();
}

bool SetoutMethodI::CalculateAlignment(SetoutModelC& model) {
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto layer = task ? task->GetSelectedLayer() : nullptr;
  const auto centreline = layer ? PtrCast<RoadStringlineC>(layer->GetCentreline()) : nullptr;
  if (!QTN_ASSERT(centreline)) return false;

  const GMP::Point3DC point = model.GetPt3D(MVI_MeasPoint);
  RCL::ChainageC defined = model.GetChainage(MVI_DefSta);
  RCL::DoubleC definedDistance;
  if (defined.IsValid() && GetChainageAlongCentreline(defined)) centreline->GetDistance(defined, definedDistance);

  m->infos.Clear();
  RCL::DoubleC alongDirection;
  FootT foot = !point.HasPlan() ? MakePtr<RCL::Project3DResultC>()
               : IsInDirectionMode() && model.GetDouble(MVI_DefDirAcross).IsValid() && definedDistance.IsValid()
                   ? ProjectInDirection(*centreline, point, definedDistance, alongDirection)
                   : Project(*centreline, point, m->infos, &definedDistance);

  // The section through the point
  const GMP::Point3DC base = foot->GetPoint();
  const RCL::DoubleC across = GetOffsetDirection(definedDistance, foot->GetDirection(RCL::ALN_Horizontal));
  GMP::LineC section;
  if (base.HasPlan() && across.IsValid()) QTN_ASSERT(section.Create(base, across.GetDbl(), LINE_LENGTH) == 0);
  model.SetLine(MVI_SectionLine, section);
  RCL::DoubleC distance = foot->GetDistance2D();
  RCL::ChainageC chainage;
  if (!centreline->GetChainage(chainage, distance)) chainage.SetInvalid();
  HandleChainageChange(chainage, distance, foot);
  CutSections(model, section, chainage);

  // Extensions, which the user accepts or not
  const auto first = PtrCast<RoadStringlineC>(task->GetSelectedLine(WizardT::LINE_Mid));
  const auto second =
      task->IsCalcProjToSecondLine() ? PtrCast<RoadStringlineC>(task->GetSelectedLine(WizardT::LINE_2nd)) : nullptr;
  if (GetSetting<bool>(ConfigT::MI_bExtendLine)) {
    const bool withLines = IsCheckLineExtensions();
    CheckLineExtensionResults(*centreline, foot, withLines ? second.Get() : nullptr, withLines ? first.Get() : nullptr);
  }
  centreline->HandleProjPtExtStatus(foot);

  if (!foot->GetPoint().HasPlan()) chainage.SetInvalid(), distance.SetInvalid();
  model.SetChainage(MVI_ActSta, chainage);
  model.SetDouble(MVI_DelSta, definedDistance - distance);
  FillAlignmentResults(model, *centreline, foot, point.GetZ());
  if (alongDirection.IsValid()) model.SetDouble(MVI_ActHosPntCtl, alongDirection);

  HandleProjToCtlResult(foot);
  if (task->IsCalcProjToSecondLine()) ProjectPointToSecondLine(point);
  if (point.HasPlan()) {
    HandleCutLayerResult();
    HandleShiftResult(CalcShifts(chainage));
  }
  return true;
}

void SetoutMethodI::CutSections(SetoutModelC& model, const GMP::LineC& line, const RCL::ChainageC& chainage) {
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  ListT<CrossSectionC>& sections = *model.GetSectionCollection();
  if (!IsSetoutType7or8Active())
    return CutLayers(task->GetLayers(), task->GetSelectedLayerIndex(), line, chainage, sections);
  // Lines on their own have no surface
  const auto layer = task->GetSelectedLayer();
  const auto section = MakePtr<CrossSectionC>();
  sections.Clear(), sections.Add(section);
  if (!layer) return;
  for (const auto& cut : {layer->GetCentreline(), task->GetSelectedLine(WizardT::LINE_2nd)}) {
    Ptr<RCL::SectionNodeC> node;
    if (const auto road = PtrCast<RoadStringlineC>(cut)) road->CutStringline(line, node);
    section->AddNode(node);
  }
}

// All that the foot on the centreline tells; also for points that were not measured
void SetoutMethodI::FillAlignmentResults(SetoutModelC& model, const RoadStringlineC& line, const FootT& foot,
                                         const RCL::DoubleC& height) const {
  constexpr auto SQUARE = RCL::Result3DC::RS_Perpendicular;
  const RCL::DoubleC lineHeight = foot->GetPoint().GetZ(), distance = foot->GetDistance2D();
  model.SetPt3D(MVI_CtlPoint, foot->GetPoint());
  model.SetDouble(MVI_ActHgtCtl, lineHeight);
  model.SetDouble(MVI_ActHosPntCtl, foot->GetOffset());
  model.SetDouble(MVI_ActVosPntCtl, height - lineHeight);
  model.SetDouble(MVI_ActVosPntCtlCF, height - lineHeight);
  model.SetDouble(MVI_ActTngCtl, foot->GetAzimuth());
  model.SetDouble(MVI_ActRatXslCtl, foot->GetZenithAngle());
  model.SetDouble(MVI_ActRadCtl, foot->GetRadius(RCL::ALN_Horizontal));
  model.SetLong(MVI_ActTypCtl,
                foot->GetPoint().HasPlan() ? foot->GetElementType(RCL::ALN_Horizontal) : RCL::ET_Undefined);
  model.SetDouble(MVI_ActSqrVosPntCtl, foot->GetOffset(SQUARE));
  for (int item :
       {MVI_DelStaNeaHzTng, MVI_DelStaNeaVtTng, MVI_ActVtlLenPntCtl, MVI_ActHgtEndVtlPnt, MVI_DelHgtEndVtlPnt})
    model.InitValue(item);

  Ptr<RCL::Polyline3DInfoI> info;
  if (!m->infos.GetItem(0, info) || !info || !distance.IsValid()) return;
  // To the nearer end of the element; positive when it lies ahead
  const auto toEnd = [&](RCL::AlignmentT alignment) {
    const RCL::DoubleC start = info->GetStart(alignment), length = info->GetLength(alignment);
    return distance > start + 0.5 * length ? start + length - distance : start - distance;
  };
  model.SetDouble(MVI_DelStaNeaHzTng, toEnd(RCL::ALN_Horizontal));
  if (!line.HasProfile()) return;
  model.SetDouble(MVI_DelStaNeaVtTng, toEnd(RCL::ALN_Vertical));
  RCL::ChainageInfoC chainages;
  if (line.GetChainageInfo(chainages))
    model.SetDouble(MVI_ActVtlLenPntCtl, foot->GetDistance(SQUARE) + chainages.GetStart());
  GMP::Point3DC from, to;
  if (!info->GetProfilePoints(from, to)) return;
  const RCL::DoubleC end = 2 * distance.GetDbl() > from.GetX() + to.GetX() ? to.GetY() : from.GetY();
  model.SetDouble(MVI_ActHgtEndVtlPnt, end);
  model.SetDouble(MVI_DelHgtEndVtlPnt, end - height);
}

// ---- Shifts and warnings

bool SetoutMethodI::CalcShifts(const RCL::ChainageC& at) const {
  SetoutModelC* model = GetSetoutModel();
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  if (!model || !task) return false;
  const auto shift = [&](bool applies, RCL::ChainageC begin, RCL::ChainageC end, bool horizontal) {
    RCL::DoubleC value = applies ? RCL::DoubleC() : 0.0;
    RCL::ChainageC chainage = at;
    if (applies && GetChainageAlongCentreline(chainage) && GetChainageAlongCentreline(begin) &&
        GetChainageAlongCentreline(end)) {
      CalcLineShift(chainage, begin, end, value, horizontal);
    }
    return value;
  };
  const RCL::DoubleC horizontal =
      shift(task->IsApplyShiftHoriz(), task->GetChainageBeginHoriz(), task->GetChainageEndHoriz(), true);
  const RCL::DoubleC vertical =
      shift(task->IsApplyShiftVert(), task->GetChainageBeginVert(), task->GetChainageEndVert(), false);
  model->SetDouble(MVI_ShiftHoriz, horizontal), model->SetDouble(MVI_ShiftVert, vertical);
  return horizontal.IsValid() && vertical.IsValid();
}

void SetoutMethodI::HandleShiftResult(bool isComputed) {
  if (IsIgnoreMessages()) return;
  if (!isComputed && !(IsContinuousMeasureMode() && m->isShiftTold)) GenericMessageBox(6616, M_CW_ERROR_6616_TOK, 2, 1);
  m->isShiftTold = !isComputed;
}
void SetoutMethodI::HandleProjToCtlResult(const Ptr<RCL::Project3DResultC>& foot) {
  if (!foot || foot->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_InGap || IsIgnoreMessages()) return;
  const RCL::DoubleC corridor = GetHzWorkingCorridor(), offset = foot->GetOffset();
  if (!corridor.IsValid() || !offset.IsValid()) return;
  const bool isOutside = offset.Abs() > corridor.Abs();
  if (isOutside && !(IsContinuousMeasureMode() && m->isCorridorTold))
    GenericMessageBox(6615, M_CW_ERROR_6615_TOK, 2, 0);
  m->isCorridorTold = isOutside;
}
void SetoutMethodI::HandleCutLayerResult() {
  const SetoutModelC* model = GetSetoutModel();
  if (IsIgnoreMessages() || !QTN_ASSERT(model)) return;
  const bool isCut = model->GetStr(MVI_Message1).IsEmpty() && model->GetStr(MVI_Message2).IsEmpty() &&
                     model->GetStr(MVI_Message3).IsEmpty();
  if (!isCut && !m->isCutTold) GenericMessageBox(6612, I_CW_OUTSIDE_SELECTED_LINE_TOK, 2, 1);
  m->isCutTold = !isCut;
}

// ---- Other points than the measured one

void SetoutMethodI::CalculateBasicPointResults(const GMP::Point3DC& point, SetoutModelC* target) {
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto layer = task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr;
  const auto centreline = layer ? PtrCast<RoadStringlineC>(layer->GetCentreline()) : nullptr;
  if (!QTN_ASSERT(target)) return;
  target->SetPt3D(MVI_CalcPoint, point);
  target->SetDouble(MVI_ActEst, point.GetX()), target->SetDouble(MVI_ActNor, point.GetY());
  target->SetDouble(MVI_ActHgt, point.GetZ());
  if (!QTN_ASSERT(centreline)) return;

  ListT<RCL::Polyline3DInfoI> infos;
  std::swap(infos, m->infos);  // those of the measured point come back
  const FootT foot = Project(*centreline, point, m->infos);
  GMP::Point3DC onLine = foot->GetPoint();
  if (onLine.HasPlan()) {
    RCL::ChainageC chainage;
    if (centreline->GetChainage(chainage, foot->GetDistance2D())) target->SetChainage(MVI_ActSta, chainage);
    FillAlignmentResults(*target, *centreline, foot, point.GetZ());
    CalculateAdditionalCLResults(onLine, target);
    target->GetSectionCollection()->Clear();
    GMP::LineC line;
    if (line.Create(onLine, foot->GetDirection(RCL::ALN_Horizontal).GetDbl() - RIGHT, LINE_LENGTH) == 0) {
      auto section = MakePtr<CrossSectionC>();
      layer->CutLayer(line, chainage, *section);
      target->GetSectionCollection()->Add(section);
      target->SetLine(MVI_SectionLine, line);
    }
  }
  std::swap(infos, m->infos);

  if (const auto first = PtrCast<RoadStringlineC>(task->GetSelectedLine(WizardT::LINE_Mid))) {
    const FootT onFirst = first == centreline ? foot : Project(*first, point, infos = {});
    onLine = onFirst->GetPoint();
    target->SetDouble(MVI_ActHosPntRef, onFirst->GetOffset());
    for (int item : {MVI_ActVosPntRef, MVI_ActVosPntRefCF}) target->SetDouble(item, point.GetZ() - onLine.GetZ());
  }
  target->SetDouble(MVI_DesEst, onLine.GetX()), target->SetDouble(MVI_DesNor, onLine.GetY());
  target->SetDouble(MVI_DesHgt, onLine.GetZ());
  CalcHeightsOnDtms(point, *target);
}

bool SetoutMethodI::CalcDefaultDefChainage(RCL::ChainageC& chainage) {
  chainage.SetInvalid();
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto layer = task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr;
  const auto line = layer ? PtrCast<RoadStringlineC>(layer->GetChainageStringline()) : nullptr;
  const auto* road = dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road));
  GMP::Point3DC station;
  if (!QTN_ASSERT(line && road) || !road->GetStationPosition(station)) return false;
  ListT<RCL::Polyline3DInfoI> infos;
  const FootT foot = Project(*line, station, infos);
  return foot->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_None && line->GetChainage(chainage, foot->GetDistance2D());
}

bool SetoutMethodI::CalculateCogoPointAlongWorkingLine(const RCL::ChainageC& chainage, const RCL::DoubleC& offset,
                                                       const RCL::DoubleC& height, bool alongSecondLine,
                                                       GMP::Point3DC& point, RCL::DoubleC& direction) {
  point.SetEmpty(), direction.SetInvalid();
  if (alongSecondLine) return false;
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto layer = task ? task->GetSelectedLayer() : nullptr;
  const auto centreline = layer ? layer->GetCentreline() : nullptr;
  const auto first = task ? PtrCast<RoadStringlineC>(task->GetSelectedLine(WizardT::LINE_Mid)) : nullptr;
  RCL::DoubleC distance;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  if (!QTN_ASSERT(centreline && first) || !centreline->GetDistance(chainage, distance) ||
      !centreline->Compute3D(distance, 0.0, 0.0, info, place) || !place->GetDirection(RCL::ALN_Horizontal).IsValid()) {
    return false;
  }
  const double across = place->GetDirection(RCL::ALN_Horizontal).GetDbl() - RIGHT;
  GMP::LineC line;
  Ptr<RCL::SectionNodeC> node;
  if (line.Create(place->GetPoint(), across, LINE_LENGTH) != 0) return false;
  first->CutStringline(line, node);
  if (HasStringlineCutFailed(node, false)) return false;
  const double along = (node->GetOffset() + offset).GetDbl();
  const GMP::Point3DC& base = place->GetPoint();
  point = GMP::Point3DC(base.GetX() + along * std::cos(across), base.GetY() + along * std::sin(across),
                        (node->GetHeight() + height).GetDbl());
  direction = across;
  return point.HasPlan();
}
}
