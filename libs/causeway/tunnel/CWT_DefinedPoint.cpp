/*
 * Calculates the point to stake at the defined chainage and stores it in the model.
 * CalcDesignPoint leads: it cuts the layer, has the offsets within the section worked out, shifts
 * the profile frame and turns the offsets into coordinates. The steps hand their results on
 * through the model, so their order counts: the rotation must be stored before
 * CalculateDefinedOffsets, and the point before ApplyJumboGuidance, which reads and then replaces
 * it. ShowCalcMessage tells the user why an offset failed and puts a usable value into the model.
 */
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "causeway/tunnel/CWT_Messages.h"
#include "causeway/tunnel/CWT_ShotDiagram.h"
#include "causeway/tunnel/CWT_TunnelCalc.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"

namespace CWT {
using MethodT = TunnelSetoutMethodI;
// Reset before the calculation and notified after it, so that a failure doesn't leave the former
// point standing.
constexpr int DEFINED_ITEMS[] = {CW::MVI_DefEst, CW::MVI_DefNor, CW::MVI_DefHgt};

int MethodT::CalcDesignPoint(bool dropLineInfo) {
  TunnelSetoutModelC* model = GetTunnelModel();
  const auto layer = GetTunnelLayer();
  const auto axis = layer ? layer->GetCentreline() : nullptr;
  // Leaves before anything is reset or notified. From the definition of finish on, each return
  // goes through it.
  if (!QTN_ASSERT(model) || !axis) return TS_BadInput;
  if (dropLineInfo) InvalidatePolyline3DInfo();
  for (int item : DEFINED_ITEMS) model->InitValue(item);
  const auto finish = [&](int status) {
    for (int item : DEFINED_ITEMS) model->Notify(item);
    return status;
  };

  const RCL::ChainageC chainage = model->GetChainage(CW::MVI_DefSta);
  const SectionT section = model->GetCrossSection(), scaled = model->GetCrossSectionScaled();
  ProfileFrameC frame;
  RCL::DoubleC distance;
  // Emptied ahead of the first check that can fail, or a chainage without a place would keep the
  // section of the one before.
  section->SetEmpty(), scaled->SetEmpty();
  if (!axis->GetDistance(chainage, distance) || !ProfileFrameC::Create(*layer, chainage, frame))
    return finish(TS_NoPlace);
  model->SetDouble(CW::MVI_DefDirCtl, frame.GetDirection());
  layer->CutLayerScaled(chainage, *section, *scaled);
  // CalculateDefinedOffsets and ShowCalcMessage read this rotation back from the model for their
  // TunnelCalcC.
  model->SetDouble(CW::MVI_DefRotation, layer->GetRotation(distance.GetDbl()));

  if (auto* stake = dynamic_cast<StakeModelC*>(model)) {
    if (stake->GetBool(SI_UseDiagram)) {
      stake->GetShotDiagram().Generate();
      const auto point = stake->GetShotDiagram().GetCurrentPoint();
      if (!point) {  // nothing is staked, not the former one either
        for (int item : {CW::MVI_DefHosStkRef, CW::MVI_DefVosStkRef}) model->SetDouble(item, {});
        // No current shot point is no error: the status is good, but the coordinates stay reset.
        return finish(TS_Ok);
      }
      stake->ApplyShotPoint(*point);
    }
    // The scaled section goes first if it has edges. On failure the user sees a message and the
    // input may be corrected, yet this run still ends without a point; the corrected value counts
    // from the next calculation.
    const int status = CalculateDefinedOffsets(scaled->GetEdgeCount() > 0 ? *scaled : *section, false);
    if (status != TS_Ok) return finish(status);
  }

  // GetShiftedFrame leaves its shift in MVI_ActPendularShift, where the measured one is kept. So
  // the measured value is saved, the new one copied to MVI_DefPendularShift, and the measured one
  // put back before the result is handled.
  const RCL::DoubleC measuredShift = model->GetDouble(CW::MVI_ActPendularShift);
  const bool isShifted = GetShiftedFrame(chainage, frame);
  model->SetDouble(CW::MVI_DefPendularShift, model->GetDouble(CW::MVI_ActPendularShift));
  model->SetDouble(CW::MVI_ActPendularShift, measuredShift);
  HandleShiftResult(isShifted);
  if (!isShifted) return finish(TS_NoPlace);
  const GMP::Point3DC place =
      frame.ToSpace(model->GetDouble(CW::MVI_DefHosStkRef).GetDbl(), model->GetDouble(CW::MVI_DefVosStkRef).GetDbl());
  model->SetDouble(CW::MVI_DefEst, place.GetX()), model->SetDouble(CW::MVI_DefNor, place.GetY());
  model->SetDouble(CW::MVI_DefHgt, place.GetZ());
  // Comes after the three coordinates are stored, because the guidance starts from them.
  if (GetSetoutType() == CW::SO_Face) ApplyJumboGuidance(frame.GetDirection());
  return finish(TS_Ok);
}

int MethodT::CalculateDefinedOffsets(const CW::CrossSectionC& section, bool quiet) {
  auto* model = dynamic_cast<StakeModelC*>(GetTunnelModel());
  const auto layer = GetTunnelLayer();
  if (!model || !layer) return TS_BadInput;
  const int definedBy = model->GetLong(SI_DefinedBy);
  // With offsets switched off or another kind of definition, the two offsets already in the model
  // stay in force and the result is TS_Ok. The range check relies on DB_DistanceAlong being the
  // lowest of these kinds and DB_DistanceFromTop the highest.
  if (!model->GetBool(CW::MVI_ApplyDefOff) || definedBy < DB_DistanceAlong || definedBy > DB_DistanceFromTop)
    return TS_Ok;
  const TunnelCalcC calc(section, *layer, model->GetDouble(CW::MVI_DefRotation));
  const double offset = model->GetDouble(SI_ProfileOffset).GetDbl();
  double x = 0, y = 0;
  // Stays the result if the element number is below 1. The model counts elements from 1 and holds
  // a fraction, the calculation counts from 0 and takes a percentage: element 3 with 0.25 becomes
  // index 2 with 25.
  int status = TS_NoSuchElement;
  if (definedBy == DB_DistanceAlong)
    status = calc.CalcPointByDistAlong(model->GetDouble(SI_DistanceAlong).GetDbl(), offset, x, y);
  else if (definedBy == DB_DistanceFromTop)
    status = calc.CalcPointByDistFromTop(model->GetDouble(SI_DistanceFromTop).GetDbl(), offset, x, y);
  else if (model->GetLong(SI_Element) > 0)
    status = calc.CalcPointByElementPercent(size_t(model->GetLong(SI_Element) - 1),
                                            100 * model->GetDouble(SI_ElementFraction).GetDbl(), offset, x, y);
  if (status != TS_Ok) {
    if (!quiet) ShowCalcMessage(status, section);
    return status;
  }
  model->SetDouble(CW::MVI_DefHosStkRef, x), model->SetDouble(CW::MVI_DefVosStkRef, y);
  return TS_Ok;
}

// True only for TS_Ok, even if the input has been corrected. When messages are ignored, nothing is
// corrected either.
bool MethodT::ShowCalcMessage(int status, const CW::CrossSectionC& section) {
  if (status == TS_Ok || IsIgnoreMessages()) return status == TS_Ok;
  auto* stake = dynamic_cast<StakeModelC*>(GetTunnelModel());
  const auto layer = GetTunnelLayer();
  // Picks the setter by the type of the value, so an element number must be passed as int. It uses
  // the stake model unchecked; callers test for it first.
  const auto change = [stake](int item, auto value) {
    if constexpr (std::is_same_v<decltype(value), int>)
      stake->SetLong(item, value);
    else
      stake->SetDouble(item, value);
    stake->Notify(item);
  };
  if (!layer) return false;
  const TunnelCalcC calc(section, *layer, stake ? stake->GetDouble(CW::MVI_DefRotation) : RCL::DoubleC());
  switch (status) {
    case TS_NoProfile:
    case TS_NoElement:
    case TS_EmptyProfile:
    case TS_NoHeight:
      ShowMessage(MsgDefC(7010));
      break;
    case TS_CountsDiffer:
      ShowMessage(MsgDefC(7011));
      break;
    case TS_BeyondProfile: {
      // The nearest end of the profile: with a length of 18.5, a distance of 20 becomes 18.5 and
      // one of -2 becomes 0.
      const double most = stake && stake->GetDouble(SI_DistanceAlong) >= 0.0 ? calc.GetLength() : 0;
      ShowMessage(MsgDefC(7012, GUI::Value2String(most, GUI::ComboLineCtrlC::IC_Distance, true)));
      if (stake) change(SI_DistanceAlong, RCL::DoubleC(most));
      break;
    }
    case TS_NoSuchElement: {
      const int count = int(calc.GetElementCount());
      ShowMessage(MsgDefC(7009, L"1", StringC::Formatted(L"%d", count)));
      // The inner maximum keeps the limits in order for a section without elements. With eight
      // elements, 11 becomes 8 and 0 becomes 1.
      if (stake) change(SI_Element, std::clamp(stake->GetLong(SI_Element), 1, std::max(count, 1)));
      break;
    }
    case TS_NoTop:
      ShowMessage(MsgDefC(7017));
      break;
    case TS_BeyondTop: {
      double most = 0;
      ShowMessage(MsgDefC(7018));
      if (!stake) break;
      // Called for the limit it writes to its second argument, which then replaces the distance.
      calc.IsDistanceFromTopOutOfRange(stake->GetDouble(SI_DistanceFromTop).GetDbl(), most);
      change(SI_DistanceFromTop, RCL::DoubleC(most));
      break;
    }
    default:
      break;
  }
  return false;
}

// ---- The drilling rig

// The place beside the measured point on the line along which the rig drills through the defined point
bool MethodT::CalcJumboGuidancePoint(const RCL::DoubleC& tangent, GMP::Point3DC& point) const {
  const TunnelSetoutModelC* model = GetTunnelModel();
  const auto axis = GetTunnelLayer()->GetCentreline();
  RCL::DoubleC reference, measured;
  const GMP::Point3DC from = model->GetPt3D(CW::MVI_MeasPoint);
  const GMP::Point3DC defined(model->GetDouble(CW::MVI_DefEst).GetDbl(), model->GetDouble(CW::MVI_DefNor).GetDbl(),
                              model->GetDouble(CW::MVI_DefHgt).GetDbl());
  // Both chainages must lie on the centreline and both points need a plan position. The sum of the
  // heights is NaN as soon as one of them is, so one test covers both.
  if (!axis->GetDistance(model->GetChainage(SI_JumboChainage), reference) ||
      !axis->GetDistance(model->GetChainage(CW::MVI_ActSta), measured) || !from.HasPlan() || !defined.HasPlan() ||
      std::isnan(from.GetZ() + defined.GetZ())) {
    return false;
  }
  const bool hasAngles = model->GetBool(CW::MVI_ApplyDefOff);
  // Points from the defined point towards the side of the measured one: along the tangent if that
  // lies at or past the reference chainage, else turned by half a circle. Angles count
  // anticlockwise from X, so a positive jumbo angle turns the line clockwise.
  double direction = tangent.GetDbl() + (measured < reference ? std::numbers::pi : 0);
  if (hasAngles) direction -= model->GetDouble(SI_JumboAngle).GetDbl();
  // The result lies as far from the defined point in plan as the measured point does.
  const double length = CW::CW_RectToPolar(from.GetX(), from.GetY(), defined.GetX(), defined.GetY());
  const double elevation = hasAngles ? model->GetDouble(SI_JumboElevation).GetDbl() : 0;
  // A right angle or more has no usable tangent and gives no rise. Over a length of 10, an
  // elevation of 0.1 rad raises the point by about 1.003.
  const double rise = std::abs(elevation) < std::numbers::pi / 2 ? std::tan(elevation) * length : 0;
  point = GMP::Point3DC(defined.GetX() + length * std::cos(direction), defined.GetY() + length * std::sin(direction),
                        defined.GetZ() + rise);
  return true;
}

void MethodT::ApplyJumboGuidance(const RCL::DoubleC& tangent) {
  auto* model = dynamic_cast<StakeModelC*>(GetTunnelModel());
  const CW::ConfigContainerC* container = CW::ConfigContainerC::Instance();
  const auto* task = dynamic_cast<TunnelObjectWizardModelC*>(container->GetActiveObjectWizardModel());
  const auto guidance = CW::GetSetting<short>(TunnelConfigModelC::MI_nJumboGuidanceType);
  if (!model) return;
  // Reset before the conditions are tested, so no former offset remains when the guidance doesn't
  // apply. In that case the defined point stays as it was calculated.
  model->InitValue(SI_JumboOffset);
  GMP::Point3DC point;
  if (!task || !task->IsApplyJumboGuidance() || !task->IsJumboOption() || guidance != 1 ||
      !CalcJumboGuidancePoint(tangent, point)) {
    return;
  }
  model->SetDouble(CW::MVI_DefEst, point.GetX()), model->SetDouble(CW::MVI_DefNor, point.GetY());
  model->SetDouble(CW::MVI_DefHgt, point.GetZ());
  CW::ListT<RCL::Polyline3DInfoI> infos;
  CW::ListT<RCL::Project3DResultC> feet;
  Ptr<RCL::Project3DResultC> foot;
  GetTunnelLayer()->GetCentreline()->Project3D(point, infos, feet);
  // The foot is read from index 0 afterwards, so this has to come first. Without a foot the offset
  // stays reset.
  CW::GetClosestProjection(infos, feet, nullptr);
  if (feet.GetItem(0, foot)) model->SetDouble(SI_JumboOffset, foot->GetOffset());
}
}
