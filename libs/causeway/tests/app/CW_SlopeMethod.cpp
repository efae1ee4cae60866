#include "CW_SlopeMethod.h"

#include "CW_Texts.h"
#include "app/Registry.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/measure/CW_CatchPointStory.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_PointLineCalc.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Message.h"

namespace CW {
namespace {
const ObjectWizardModelC& GetTask() { return *ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }

class SlopeInfoC : public InfoPageConfigC {
 public:
  SlopeInfoC() : InfoPageConfigC(SO_ManualSlope, L_CW_LIST_INFO_STAKE_MAN_SLOPE_TOK) {
    static constexpr std::array ITEMS{MVI_DelHosPntStk, MVI_DelVosPntStk, MVI_ActHosPntHng,
                                      MVI_ActVosPntHng, MVI_ActRatSlp,    MVI_ActSta,
                                      MVI_ActHosPntSlp, MVI_ActVosPntSlp, MVI_ActHosPntCtl};
    AddStakeOutInfoMaskItems();
    for (int item : ITEMS) AddInfoMaskItem(item, CW_APP_ID);
    AddInfoMaskItem(ABL::SMC_TYP_Separator, 0);
    AddInfoMaskItem(ABL::SMC_TYP_UnusedLine, 0);
    unsigned short line = 0;
    for (int item : {int(MVI_StkOutGoInOut), int(MVI_StkOutGoLftRgt), int(ABL::SMC_TYP_Separator)})
      SetDfltInfoLineId(line++, item);
    for (size_t i = 0; i < 6; ++i) SetDfltInfoLineId(line++, ITEMS[i]);
    LoadInfoMask();
  }
};

struct SlopeExtrasC : MenuConfigC {
  SlopeExtrasC() { AddItem({CMD_ManualSlope}), AddItem({CMD_CurrentChainage}); }
};

}

SlopeMethodC::SlopeMethodC() : LineMethodC(std::make_unique<SlopeInfoC>(), std::make_unique<SlopeExtrasC>()) {}
void SlopeMethodC::Init() {
  m_isTold = false;
  LineMethodC::Init();
}

SlopeMethodC::SlopeS SlopeMethodC::FindSlope(const CrossSectionC& section) const {
  const SetoutModelC& model = *GetSetoutModel();
  const uint32_t hingeLine = GetTask().GetSelectedLineId(ObjectWizardModelC::LINE_Mid).GetUniqueId();
  const RCL::DoubleC offset = model.GetDouble(MVI_ActHosPntCtl), height = model.GetDouble(MVI_ActHgt);
  Ptr<RCL::SectionNodeC> node;
  size_t at = 0;
  while (section.GetNode(at, node) && node->GetId() != hingeLine) ++at;
  if (at == section.GetNodeCount()) return {};
  SlopeS slope{GetPlace(node), {}};

  // Away from the centreline; from the centreline itself to where the rod stands
  const RCL::DoubleC side = node->GetOffset() != 0.0 ? node->GetOffset() : offset - slope.Hinge.Offset;
  const int out = side < 0.0 ? -1 : 1;
  const bool isCut = height > slope.Hinge.Height;
  if (const RCL::DoubleC ratio = model.GetDouble(isCut ? MVI_ManSlpCutRatio : MVI_ManSlpFillRatio); ratio.IsValid()) {
    const double steepness = CW_GradeAbs(ratio).GetDbl();  // at right angles to the road; askew the way is longer
    slope.Outer = {slope.Hinge.Offset + out * std::sin(steepness) / RCL::Sin(GetOffsetAngle()).Abs(),
                   slope.Hinge.Height + (isCut ? 1 : -1) * std::cos(steepness)};
    return slope;
  }
  for (size_t i = at + size_t(out); section.GetNode(i, node); i += size_t(out)) {  // below 0 there is none
    const PlaceS outer = GetPlace(node);
    if (!node->IsInLayerSurface() || !outer.Height.IsValid()) continue;
    const RCL::DoubleC rise = outer.Height - slope.Hinge.Height;
    if (rise * (height - slope.Hinge.Height) >= 0.0) slope.Outer = outer;  // else it leads away from the ground
    break;
  }
  return slope;
}

void SlopeMethodC::CalcMethodResults() {
  SetoutModelC& model = *GetSetoutModel();
  const auto section = model.GetSection();
  if (!QTN_ASSERT(section)) return;
  if (!model.GetPt3D(CPI_Point).IsEmpty()) return CalcWayToPeg(model);
  const RCL::DoubleC offset = model.GetDouble(MVI_ActHosPntCtl), height = model.GetDouble(MVI_ActHgt);
  const SlopeS slope = FindSlope(*section);
  // The stake can stand beside the catch point; the slope is looked for from there
  const PointLineCalcC line(slope.Hinge.Offset, slope.Hinge.Height, slope.Outer.Offset, slope.Outer.Height,
                            offset - model.GetDouble(MVI_DefHosStkRef), height - model.GetDouble(MVI_DefVosStkRef));
  const RCL::DoubleC &toStake = line.GetDerivedValue14(), &rise = line.GetDerivedValue13();
  RCL::DoubleC ratio;
  ApplySlopeSignConvention(ratio, line.GetDerivedValue10(), offset, true);
  model.SetDouble(MVI_ActRatSlp, ratio);
  model.SetDouble(MVI_ActHosPntHng, offset - slope.Hinge.Offset);
  model.SetDouble(MVI_ActVosPntHng, height - slope.Hinge.Height);
  model.SetDouble(MVI_DelHosPntStk, toStake), model.SetDouble(MVI_ActHosPntSlp, -toStake);
  model.SetDouble(MVI_DelVosPntStk, rise), model.SetDouble(MVI_ActVosPntSlp, -rise);
  model.SetDouble(MVI_ToTargetHeight, rise);
  model.SetDouble(MVI_OffsetToStake, offset + toStake);
  const PlaceS target{offset + toStake, height};
  StorePlace(MVI_DesEst, model.GetLine(MVI_SectionLine), target);
  StorePlace(MVI_DefEst, GetDefinedSection(), target);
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

// The target itself comes with the next measurement
int SlopeMethodC::CalcDesignPoint(bool dropLineInfo) {
  if (dropLineInfo) InvalidatePolyline3DInfo();
  if (!GetSetoutModel()->GetPt3D(CPI_Point).IsEmpty()) return CW_OK;
  StorePlace(MVI_DefEst, {}, {});
  return FindStation() ? CW_OK : CW_NoGeometry;
}
int SlopeMethodC::SetDefChainageToDefCoords() { return CW_NotOffered; }
}
