#include "CW_LineMethod.h"

#include "CW_Texts.h"
#include "app/Registry.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_Records.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
constexpr double LINE_LENGTH = 10;

const ObjectWizardModelC& GetTask() { return *ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }
bool UsesManualHeight() {
  bool isManual = false;
  ConfigContainerC::Instance()->GetActiveRoadConfigModel()->GetItemVal(RoadConfigModelC::MI_bUseManualHeight, isManual);
  return isManual;
}
// From the line to the stake. While sides are toggled it stands on the side of the rod
RCL::DoubleC GetStakeOffset(const SetoutModelC& model) {
  const RCL::DoubleC offset = model.GetDouble(MVI_DefHosStkRef);
  return model.GetBool(MVI_TogglesSide) && !model.GetBool(MVI_IsRight) ? -offset : offset;
}

class LineInfoC : public InfoPageConfigC {
 public:
  LineInfoC() : InfoPageConfigC(SO_Line, L_CW_LIST_INFO_STAKE_CHO_TOK) {
    static constexpr std::array ITEMS{int(MVI_StkOutGoInOut), int(MVI_StkOutGoLftRgt), int(ABL::SMC_TYP_Separator),
                                      int(MVI_DelVosPntStk),  int(MVI_ActHosPntRef),   int(MVI_ActVosPntRef),
                                      int(MVI_ActSta)};
    AddStakeOutInfoMaskItems();
    AddInfoMaskItem(ABL::SMC_TYP_Separator, 0);
    AddInfoMaskItem(ABL::SMC_TYP_UnusedLine, 0);
    for (int item :
         {MVI_DelHosPntStk, MVI_DelVosPntStk, MVI_ActHosPntRef, MVI_ActVosPntRef, MVI_ActSta, MVI_ActHosPntCtl}) {
      AddInfoMaskItem(item, CW_APP_ID);
    }
    for (unsigned short line = 0; line < ITEMS.size(); ++line) SetDfltInfoLineId(line, ITEMS[line]);
    LoadInfoMask();
  }
};
struct LineExtrasC : MenuConfigC {
  LineExtrasC() { AddItem({CMD_SinglePoint}), AddItem({CMD_CurrentChainage}); }
};
}

// ---- What is stored

bool LineModelC::StorePointResult(const ODM::DbPointResultRefC& point) {
  ACS::DbPointsAccessorC record;
  return !point.IsNull() && record.Attach(point) && StoreCommonPointResult(record) && Store2ndDtmPointResult(point) &&
         (!GetTask().IsCalcProjToSecondLine() || Store2ndLinePointResult(point));
}
bool LineModelC::StoreApplSettings() {
  ACS::DbHeaderAccessorC header;
  return !GetDbApplication().IsNull() && header.AttachSettings(GetDbApplication()) && StoreCommonApplSettings(header);
}
void LineModelC::GetSetoutTypeName(ACS::DbHeaderAccessorC& header) const {
  header.SetSetoutType(ConfigContainerC::Instance()->GetActiveSetoutType() == SO_Line ? "Stake Line" : "Stake Slope");
}

// ---- Places

LineMethodC::LineMethodC() : LineMethodC(std::make_unique<LineInfoC>(), std::make_unique<LineExtrasC>()) {}
LineMethodC::LineMethodC(std::unique_ptr<InfoPageConfigC> infoPage, std::unique_ptr<MenuConfigC> extras)
    : SetoutMethodI(std::move(infoPage), std::move(extras)) {
  SetModel(new LineModelC);
}

RCL::DoubleC LineMethodC::GetOffsetAngle() const {
  const SetoutModelC& model = *GetSetoutModel();
  const bool isAskew =
      model.GetBool(MVI_ApplyDefOff) && model.GetBool(MVI_ApplyOffAngle) && model.GetChainage(MVI_DefSta).IsValid();
  return isAskew ? model.GetDouble(MVI_DefOffAngle) : RCL::DoubleC(std::numbers::pi / 2);
}
bool LineMethodC::FindStation() {
  SetoutModelC& model = *GetSetoutModel();
  model.InitValue(MVI_RefPoint);
  const auto centreline = GetTask().GetSelectedLayer()->GetCentreline();
  RCL::DoubleC distance;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  if (!centreline->GetDistance(model.GetChainage(MVI_DefSta), distance) ||
      !centreline->Compute3D(distance, 0.0, 0.0, info, place) ||
      place->GetExtStatus(RCL::ALN_Horizontal) != RCL::EXT_None || !place->GetPoint().HasPlan()) {
    return false;
  }
  const RCL::DoubleC along = place->GetDirection(RCL::ALN_Horizontal);
  model.SetPt3D(MVI_RefPoint, place->GetPoint());
  model.SetDouble(MVI_DefDirCtl, along), model.SetDouble(MVI_DefDirAcross, along - GetOffsetAngle());
  return true;
}
GMP::LineC LineMethodC::GetDefinedSection() const {
  const SetoutModelC& model = *GetSetoutModel();
  const GMP::Point3DC base = model.GetPt3D(MVI_RefPoint);
  GMP::LineC section;
  if (model.GetChainage(MVI_DefSta).IsValid() && base.HasPlan())
    QTN_ASSERT(section.Create(base, model.GetDouble(MVI_DefDirAcross).GetDbl(), LINE_LENGTH) == 0);
  return section;
}

LineMethodC::PlaceS LineMethodC::GetPlace(const Ptr<RCL::SectionNodeC>& node) const {
  const auto cut = PtrCast<CrossSectionNodeC>(node);
  const auto layer = PtrCast<RoadLayerC>(GetTask().GetSelectedLayer());
  const auto line =
      cut && layer ? PtrCast<RoadStringlineC>(layer->GetStringlineByIdentity(cut->GetIdentity())) : nullptr;
  if (HasStringlineCutFailedIncludingExtensions(node, line.Get(), false)) return {};
  const SetoutModelC& model = *GetSetoutModel();
  const bool hasHeight = !HasStringlineCutFailedIncludingExtensions(node, line.Get(), true);
  return {node->GetOffset() + model.GetDouble(MVI_ShiftHoriz),
          hasHeight ? node->GetHeight() + model.GetDouble(MVI_ShiftVert) : RCL::DoubleC()};
}
void LineMethodC::StorePlace(int eastItem, const GMP::LineC& section, const PlaceS& place) {
  SetoutModelC& model = *GetSetoutModel();
  GMP::Point3DC point;
  if (section.IsEmpty() || !place.Offset.IsValid() ||
      section.ComputePointAlongCurve(place.Offset.GetDbl(), 0, point, GMP::LineC::eProjAlongCurve,
                                     GMP::LineC::eExtendBoth) != 0) {
    point.SetEmpty();
  }
  model.SetDouble(eastItem, point.GetX()), model.SetDouble(eastItem + 1, point.GetY());
  model.SetDouble(eastItem + 2, point.HasPlan() ? place.Height : RCL::DoubleC());
  for (int item = eastItem; item < eastItem + 3; ++item) model.Notify(item);
}

// ---- Calculation

int LineMethodC::CalcDesignPoint(bool dropLineInfo) {
  constexpr int NOT_STATIONED = 6;
  SetoutModelC& model = *GetSetoutModel();
  const auto line = PtrCast<RoadStringlineC>(GetTask().GetSelectedLine(ObjectWizardModelC::LINE_Mid));
  if (dropLineInfo) InvalidatePolyline3DInfo();
  StorePlace(MVI_DefEst, {}, {});
  if (!FindStation() || !line) return CW_NoGeometry;
  Ptr<RCL::SectionNodeC> node;
  line->CutStringline(GetDefinedSection(), node);
  HandleShiftResult(CalcShifts(model.GetChainage(MVI_DefSta)));
  PlaceS stake = GetPlace(node);
  if (!stake.Offset.IsValid()) {
    model.SetStr(MVI_Message2, line->GetName());
    return NOT_STATIONED;
  }
  if (UsesManualHeight()) stake.Height = model.GetDouble(MVI_ManHgt) + model.GetDouble(MVI_ShiftVert);
  stake.Offset += GetStakeOffset(model), stake.Height += model.GetDouble(MVI_DefVosStkRef);
  StorePlace(MVI_DefEst, GetDefinedSection(), stake);
  return CW_OK;
}

int LineMethodC::SetDefChainageToDefCoords() {
  SetoutModelC& model = *GetSetoutModel();
  LineModelC there;
  CalculateBasicPointResults({model.GetDouble(MVI_DefEst).GetDbl(), model.GetDouble(MVI_DefNor).GetDbl()}, &there);
  const RCL::ChainageC chainage = there.GetChainage(MVI_ActSta);
  if (!chainage.IsValid() ||
      !GetTask().IsChainageInValidRange(chainage.GetValue().GetDbl(), GetTask().GetSelectedLayerIndex()))
    return CW_NoGeometry;
  model.SetChainage(MVI_DefSta, chainage);
  model.SetBool(MVI_ApplyDefOff, true), model.SetBool(MVI_ApplyOffAngle, false), model.SetBool(MVI_TogglesSide, false);
  model.SetDouble(MVI_DefHosStkRef, there.GetDouble(MVI_ActHosPntRef)), model.SetDouble(MVI_DefVosStkRef, 0.0);
  return CW_OK;
}

void LineMethodC::CalcMethodResults() {
  SetoutModelC& model = *GetSetoutModel();
  const auto section = model.GetSection();
  if (!QTN_ASSERT(section)) return;
  ListT<RCL::SectionNodeC> nodes;
  Ptr<RCL::SectionNodeC> node;
  section->GetNodeCollect(GetTask().GetSelectedLineId(ObjectWizardModelC::LINE_Mid), nodes);
  nodes.GetItem(0, node);
  const PlaceS line = GetPlace(node);
  const RCL::DoubleC offset = model.GetDouble(MVI_ActHosPntCtl), height = model.GetDouble(MVI_ActHgt);
  model.SetDouble(MVI_RefHos, line.Offset), model.SetDouble(MVI_ActHosPntRef, offset - line.Offset);
  for (int item : {MVI_ActVosPntRef, MVI_ActVosPntRefCF}) model.SetDouble(item, height - line.Height);
  const bool isRight = !(offset < line.Offset);
  if (isRight != model.GetBool(MVI_IsRight)) {  // the stake may follow to the other side
    model.SetBool(MVI_IsRight, isRight);
    if (model.GetBool(MVI_TogglesSide) && model.GetChainage(MVI_DefSta).IsValid()) CalcDesignPoint(false);
  }

  const bool isManual = UsesManualHeight();
  if (isManual && !model.GetDouble(MVI_ManHgt).IsValid()) {  // the line's height is the first proposal
    model.SetDouble(MVI_ManHgt, line.Height - model.GetDouble(MVI_ShiftVert));
    OnManualHeightChanged();
  }
  const PlaceS stake{line.Offset + GetStakeOffset(model),
                     isManual ? model.GetDouble(MVI_ManHgt) + model.GetDouble(MVI_ShiftVert) : line.Height};
  model.SetDouble(MVI_OffsetToStake, stake.Offset), model.SetDouble(MVI_DelHosPntStk, stake.Offset - offset);
  model.SetDouble(MVI_StkHgt, stake.Height);
  for (int item : {MVI_DelVosPntStk, MVI_ToTargetHeight})
    model.SetDouble(item, stake.Height + model.GetDouble(MVI_DefVosStkRef) - height);
  StorePlace(MVI_DesEst, model.GetLine(MVI_SectionLine), stake);
}
}
