#include "CW_SlopeMethod.h"

#include "CW_Texts.h"
#include "app/Registry.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/measure/CW_CatchPointStory.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_PointLineCalc.h"
#include "causeway/setout/CW_Records.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Message.h"

namespace CW {
namespace {
enum { SLI_ToSlope = 140, SLI_AboveSlope, SLI_ToHinge = 143, SLI_AboveHinge, MVI_Across = 71, MVI_ToTargetHeight = 6 };

const ObjectWizardModelC& GetTask() { return *ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }

class SlopeInfoC : public InfoPageConfigC {
 public:
  SlopeInfoC() : InfoPageConfigC(SO_ManualSlope, L_CW_LIST_INFO_STAKE_MAN_SLOPE_TOK) {
    static constexpr std::array c_items{int(MVI_DelHosPntStk), int(MVI_DelVosPntStk), int(SLI_ToHinge),
                                        int(SLI_AboveHinge),   int(MVI_ActRatSlp),    int(MVI_ActSta),
                                        int(SLI_ToSlope),      int(SLI_AboveSlope),   int(MVI_ActHosPntCtl)};
    AddStakeOutInfoMaskItems();
    for (int item : c_items) AddInfoMaskItem(item, CW_APP_ID);
    AddInfoMaskItem(ABL::SMC_TYP_Separator, 0);
    AddInfoMaskItem(ABL::SMC_TYP_UnusedLine, 0);
    unsigned short line = 0;
    for (int item : {int(MVI_StkOutGoInOut), int(MVI_StkOutGoLftRgt), int(ABL::SMC_TYP_Separator)})
      SetDfltInfoLineId(line++, item);
    for (size_t i = 0; i < 6; ++i) SetDfltInfoLineId(line++, c_items[i]);
    LoadInfoMask();
  }
};

// From the alignment to the direction in which offsets count
RCL::DoubleC GetOffsetAngle(const SetoutModelC& model) {
  const bool isAskew =
      model.GetBool(MVI_ApplyDefOff) && model.GetBool(MVI_ApplyOffAngle) && model.GetChainage(MVI_DefSta).IsValid();
  return isAskew ? model.GetDouble(MVI_DefOffAngle) : RCL::DoubleC(std::numbers::pi / 2);
}

struct SlopeExtrasC : MenuConfigC {
  SlopeExtrasC() { AddItem({CMD_ManualSlope}), AddItem({CMD_CurrentChainage}); }
};

struct PlaceS {
  RCL::DoubleC Offset, Height;
};
// The slope in a section: from the hinge through a second point further out. Undefined where the design has none
struct SlopeS {
  PlaceS Hinge, Outer;
};

SlopeS FindSlope(const CrossSectionC& section, const SetoutModelC& model) {
  const uint32_t hingeLine = GetTask().GetSelectedLineId(ObjectWizardModelC::LINE_Mid).GetUniqueId();
  const RCL::DoubleC offset = model.GetDouble(MVI_ActHosPntCtl), height = model.GetDouble(MVI_ActHgt);
  const auto getPlace = [&](const RCL::SectionNodeC& node) {
    return PlaceS{node.GetOffset() + model.GetDouble(MVI_ShiftHoriz),
                  node.GetHeight() + model.GetDouble(MVI_ShiftVert)};
  };
  Ptr<RCL::SectionNodeC> node;
  size_t at = 0;
  while (section.GetNode(at, node) && node->GetId() != hingeLine) ++at;
  if (at == section.GetNodeCount() || HasStringlineCutFailed(node, true)) return {};
  SlopeS slope{getPlace(*node), {}};

  // Away from the centreline; from the centreline itself to where the rod stands
  const RCL::DoubleC side = node->GetOffset() != 0.0 ? node->GetOffset() : offset - slope.Hinge.Offset;
  const int out = side < 0.0 ? -1 : 1;
  const bool isCut = height > slope.Hinge.Height;
  if (const RCL::DoubleC ratio = model.GetDouble(isCut ? SLI_CutRatio : SLI_FillRatio); ratio.IsValid()) {
    const double steepness = CW_GradeAbs(ratio).GetDbl();  // at right angles to the road; askew the way is longer
    slope.Outer = {slope.Hinge.Offset + out * std::sin(steepness) / RCL::Sin(GetOffsetAngle(model)).Abs(),
                   slope.Hinge.Height + (isCut ? 1 : -1) * std::cos(steepness)};
    return slope;
  }
  for (size_t i = at + size_t(out); section.GetNode(i, node); i += size_t(out)) {  // below 0 there is none
    if (!node->IsInLayerSurface() || HasStringlineCutFailed(node, true)) continue;
    slope.Outer = getPlace(*node);
    const RCL::DoubleC rise = slope.Outer.Height - slope.Hinge.Height;
    if (rise * (height - slope.Hinge.Height) < 0.0) slope.Outer = {};  // it leads away from the ground
    break;
  }
  return slope;
}
}

// ---- What is stored

bool SlopeModelC::StorePointResult(const ODM::DbPointResultRefC& point) {
  ACS::DbPointsAccessorC record;
  return !point.IsNull() && record.Attach(point) && StoreCommonPointResult(record) && Store2ndDtmPointResult(point) &&
         (!GetTask().IsCalcProjToSecondLine() || Store2ndLinePointResult(point));
}
bool SlopeModelC::StoreApplSettings() {
  ACS::DbHeaderAccessorC header;
  return !GetDbApplication().IsNull() && header.AttachSettings(GetDbApplication()) && StoreCommonApplSettings(header);
}
void SlopeModelC::GetSetoutTypeName(ACS::DbHeaderAccessorC& header) const { header.SetSetoutType("Stake Slope"); }

// ---- Calculation

SlopeMethodC::SlopeMethodC() : SetoutMethodI(std::make_unique<SlopeInfoC>(), std::make_unique<SlopeExtrasC>()) {
  SetModel(new SlopeModelC);
}
void SlopeMethodC::Init() {
  m_isTold = false;
  SetoutMethodI::Init();
}

void SlopeMethodC::CalcMethodResults() {
  SetoutModelC& model = *GetSetoutModel();
  const auto section = model.GetSection();
  if (!QTN_ASSERT(section)) return;
  if (!model.GetPt3D(CPI_Point).IsEmpty()) return CalcWayToPeg(model);
  const RCL::DoubleC offset = model.GetDouble(MVI_ActHosPntCtl), height = model.GetDouble(MVI_ActHgt);
  const SlopeS slope = FindSlope(*section, model);
  // The stake can stand beside the catch point; the slope is looked for from there
  const PointLineCalcC line(slope.Hinge.Offset, slope.Hinge.Height, slope.Outer.Offset, slope.Outer.Height,
                            offset - model.GetDouble(MVI_DefHosStkRef), height - model.GetDouble(MVI_DefVosStkRef));
  const RCL::DoubleC &toStake = line.GetDerivedValue14(), &rise = line.GetDerivedValue13();
  RCL::DoubleC ratio;
  ApplySlopeSignConvention(ratio, line.GetDerivedValue10(), offset, true);
  model.SetDouble(MVI_ActRatSlp, ratio);
  model.SetDouble(SLI_ToHinge, offset - slope.Hinge.Offset);
  model.SetDouble(SLI_AboveHinge, height - slope.Hinge.Height);
  model.SetDouble(MVI_DelHosPntStk, toStake), model.SetDouble(SLI_ToSlope, -toStake);
  model.SetDouble(MVI_DelVosPntStk, rise), model.SetDouble(SLI_AboveSlope, -rise);
  model.SetDouble(MVI_ToTargetHeight, rise);
  model.SetDouble(MVI_OffsetToStake, offset + toStake);
  SetTarget(model);
  const bool isMissing = offset.IsValid() && height.IsValid() && !toStake.IsValid();
  if (isMissing && !m_isTold) GUI::ShowInfo(Text(M_CW_WARNING_6622_TOK));
  m_isTold = isMissing;
}

// Beside the catch point, which is the target, a peg is staked
void SlopeMethodC::CalcWayToPeg(SetoutModelC& model) const {
  const RCL::DoubleC rise = model.GetDouble(MVI_DefHgt) - model.GetDouble(MVI_ActHgt);
  model.SetDouble(MVI_DelHosPntStk, model.GetDouble(MVI_OffsetToStake) - model.GetDouble(MVI_ActHosPntCtl));
  model.SetDouble(MVI_DelVosPntStk, rise), model.SetDouble(MVI_ToTargetHeight, rise);
}

// In the section of the rod, and at the defined chainage
void SlopeMethodC::SetTarget(SetoutModelC& model) const {
  const RCL::DoubleC offset = model.GetDouble(MVI_OffsetToStake), height = model.GetDouble(MVI_ActHgt);
  GMP::Point3DC here, there;
  if (offset.IsValid()) {
    const GMP::LineC section = model.GetLine(MVI_SectionLine);
    if (section.ComputePointAlongCurve(offset.GetDbl(), 0, here, GMP::LineC::eProjAlongCurve,
                                       GMP::LineC::eExtendBoth) != 0) {
      here.SetEmpty();
    }
    const GMP::Point3DC base = model.GetPt3D(MVI_RefPoint);
    const RCL::DoubleC across = model.GetDouble(MVI_Across);
    if (model.GetChainage(MVI_DefSta).IsValid() && base.HasPlan())
      there = GMP::Point3DC((base.GetX() + offset * RCL::Cos(across)).GetDbl(),
                            (base.GetY() + offset * RCL::Sin(across)).GetDbl());
  }
  const auto store = [&](int east, int north, int heightItem, const GMP::Point3DC& point) {
    model.SetDouble(east, point.GetX()), model.SetDouble(north, point.GetY());
    model.SetDouble(heightItem, point.HasPlan() ? height : RCL::DoubleC());
  };
  store(MVI_DesEst, MVI_DesNor, MVI_DesHgt, here);
  store(MVI_DefEst, MVI_DefNor, MVI_DefHgt, there);
  for (int item : {int(MVI_DefEst), int(MVI_DefNor), int(MVI_DefHgt)}) model.Notify(item);
}

// The target itself comes with the next measurement
int SlopeMethodC::CalcDesignPoint(bool dropLineInfo) {
  SetoutModelC& model = *GetSetoutModel();
  if (dropLineInfo) InvalidatePolyline3DInfo();
  if (!model.GetPt3D(CPI_Point).IsEmpty()) return CW_OK;
  for (int item : {int(MVI_DefEst), int(MVI_DefNor), int(MVI_DefHgt), int(MVI_RefPoint)}) model.InitValue(item);
  const auto centreline = GetTask().GetSelectedLayer()->GetCentreline();
  RCL::DoubleC distance;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  if (!centreline->GetDistance(model.GetChainage(MVI_DefSta), distance) ||
      !centreline->Compute3D(distance, 0.0, 0.0, info, place) ||
      place->GetExtStatus(RCL::ALN_Horizontal) != RCL::EXT_None || !place->GetPoint().HasPlan()) {
    return CW_NoGeometry;
  }
  const RCL::DoubleC along = place->GetDirection(RCL::ALN_Horizontal);
  model.SetPt3D(MVI_RefPoint, place->GetPoint());
  model.SetDouble(MVI_DefDirCtl, along);
  model.SetDouble(MVI_Across, along - GetOffsetAngle(model));
  return CW_OK;
}
}
