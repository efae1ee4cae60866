#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Message.h"
#include "gui/ValueText.h"

namespace CW {
namespace {
using BoxT = GUI::MessageDialogC;
constexpr double END_MARGIN = 1e-4, SAME_POINT = 1e-4, NUDGE = 1e-5;
constexpr int NOT_STATIONED = 6;  // a line has no node at the defined chainage

StringC GetChainageText(const RCL::StringlineC& line, const RCL::ChainageC& chainage) {
  return GUI::Value2String(ChainageToGround(&line, chainage).GetDbl(), GUI::ComboLineCtrlC::IC_Chainage, true);
}
void TellNotStationed(const SetoutModelC& model) {
  GUI::ShowMessage(BoxT::MT_Error, 6604, CW_APP_ID, M_CW_ERROR_6604_TOK, BoxT::MBR_Ok, -1, model.GetStr(MVI_Message1),
                   model.GetStr(MVI_Message2), model.GetStr(MVI_Message3));
}
bool IsInGap(const RCL::StringlineC& line, const RCL::ChainageC& chainage) {
  RCL::DoubleC distance;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  return line.GetDistance(chainage, distance) && line.Compute3D(distance, 0.0, 0.0, info, place) &&
         place->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_InGap;
}

// The next end of an element of the profile in that direction, past gaps; undefined at the end
RCL::DoubleC GetNextProfilePoint(const RCL::StringlineC& line, double distance, bool isForward) {
  if (!line.HasProfile()) return {};
  const double sign = isForward ? 1 : -1;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  const RCL::DoubleC end = line.GetEndDistance(RCL::ALN_Vertical), begin = end - line.GetLength(RCL::ALN_Vertical);
  if (isForward && distance < begin) return begin;
  if (!isForward && distance > end) return end;
  while (line.Compute3D(distance + sign * NUDGE, 0.0, 0.0, info, place)) {
    if (IsBeyondEnd(place->GetExtStatus(RCL::ALN_Horizontal))) return {};
    const RCL::DoubleC start = info->GetStart(RCL::ALN_Vertical);
    const RCL::DoubleC next = isForward ? start + info->GetLength(RCL::ALN_Vertical) : start;
    if (!next.IsValid() || sign * (next.GetDbl() - distance) <= 0) return {};
    distance = next.GetDbl();
    if (line.Compute3D(distance, 0.0, 0.0, info, place) && place->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_None &&
        place->GetExtStatus(RCL::ALN_Vertical) == RCL::EXT_None) {
      return distance;
    }
  }
  return {};
}
}

void TellChainageRange(const RCL::StringlineC& line) {
  RCL::ChainageInfoC info;
  if (!QTN_ASSERT(line.GetChainageInfo(info))) return;
  GUI::ShowMessage(BoxT::MT_Error, 6603, CW_APP_ID, M_CW_ERROR_6603_TOK, BoxT::MBR_Ok, -1,
                   GetChainageText(line, RCL::ChainageC(info.GetStart().GetDbl(), 0)),
                   GetChainageText(line, RCL::ChainageC(info.GetEnd().GetDbl(), int(info.GetRangeCount()) - 1)));
}

bool RoadLayerC::IncrementStation(RCL::ChainageC& chainage, const RCL::DoubleC& increment) const {
  using ConfigT = RoadConfigModelC;
  enum { TANGPNT_Hz = 1, TANGPNT_Vt = 2 };
  const SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
  const auto line = GetCentreline();
  if (!QTN_ASSERT(increment.IsValid() && chainage.IsValid() && model && line)) return false;
  if (increment == 0.0) return true;

  const bool isForward = increment > 0.0;
  const double length = line->GetEndDistance(RCL::ALN_Horizontal).GetDbl();
  RCL::DoubleC from, reference;
  if (!line->GetDistance(chainage, from) || (isForward ? length - from.GetDbl() : from.GetDbl()) < END_MARGIN)
    return false;
  // Without a grid of stations on this line one begins here
  if (!line->GetDistance(model->GetChainage(MVI_DefStaBase), reference)) reference = from;
  const double station = line->GetNextStation(from.GetDbl(), reference.GetDbl(), increment.GetDbl()).GetDbl();
  const auto isBefore = [isForward](double a, double b) { return isForward ? a < b : a > b; };

  const short kinds =
      GetSetting<bool>(ConfigT::MI_bShowTangentPoint) ? GetSetting<short>(ConfigT::MI_nTangentType) : short(0);
  double target = station;
  for (double at = from.GetDbl(); kinds & (TANGPNT_Hz | TANGPNT_Vt);) {
    RCL::DoubleC previous, next, plan, profile;
    if (kinds & TANGPNT_Hz) {
      line->GetTangentPoints(at, previous, next);
      plan = isForward ? next : previous;
    }
    if (kinds & TANGPNT_Vt) profile = GetNextProfilePoint(*line, at, isForward);
    const bool isPlan = plan.IsValid() && (!profile.IsValid() || !isBefore(profile.GetDbl(), plan.GetDbl()));
    const bool isBoth = (plan - profile).Abs() < SAME_POINT;
    const RCL::DoubleC point = isPlan ? plan : profile;
    if (!point.IsValid() || !isBefore(point.GetDbl(), station) || (point - station).Abs() < SAME_POINT) break;
    RCL::ChainageC there;
    if (!line->GetChainage(there, point)) break;
    const TextTokenT question = isBoth ? M_CW_INFO_6609_HT_VT_TOK : isPlan ? M_CW_INFO_6609_TOK : M_CW_INFO_6609_VT_TOK;
    if (GUI::Ask(6609, Text(question, GetChainageText(*line, there)))) {
      target = point.GetDbl();
      break;
    }
    at = isBoth ? (isBefore(plan.GetDbl(), profile.GetDbl()) ? profile : plan).GetDbl() : point.GetDbl();
  }
  return target > -END_MARGIN && target < length + END_MARGIN &&
         line->GetChainage(chainage, std::clamp(target, 0.0, length));
}

// A refused chainage leaves the target as it was
int RoadLayerC::TryStation(const RCL::ChainageC& chainage) const {
  ConfigContainerC* container = ConfigContainerC::Instance();
  SetoutModelC* model = container->GetActiveSetoutModel();
  SetoutMethodI* method = container->GetActiveSetoutMethod();
  const auto line = GetCentreline();
  if (!QTN_ASSERT(model && method && line)) return CW_Missing;
  const RCL::ChainageC former = model->GetChainage(MVI_DefSta);
  model->SetChainage(MVI_DefSta, chainage);
  int result = method->CalcDesignPoint(true);
  if (result == CW_OK && method->RestoreSettingsExitStakePoint()) result = method->CalcDesignPoint(true);
  if (result == CW_OK) {
    model->SetChainage(MVI_DefStaLast, chainage);
    if (auto* task = container->GetActiveObjectWizardModel()) task->SetPlotChainage(chainage);
  } else {
    if (result == NOT_STATIONED)
      TellNotStationed(*model);
    else if (IsInGap(*line, chainage))
      GenericMessageBox(6611, M_CW_IN_HZ_GAP_TOK, BoxT::MBR_Ok, BoxT::MT_Error);
    else if (result <= CW_NotOffered)  // the method has told of others
      TellChainageRange(*line);
    model->SetChainage(MVI_DefSta, former);
    method->CalcDesignPoint(true);
  }
  model->Notify(MVI_DefSta);
  return result;
}

int RoadLayerC::DefineStation(const RCL::ChainageC& chainage) const {
  const int result = TryStation(chainage);
  if (result == CW_OK) ConfigContainerC::Instance()->GetActiveSetoutModel()->SetChainage(MVI_DefStaBase, chainage);
  return result;
}

int RoadLayerC::IncrementDefinedStation() const { return StepDefinedStation(1); }
int RoadLayerC::DecrementDefinedStation() const { return StepDefinedStation(-1); }
int RoadLayerC::StepDefinedStation(int direction) const {
  const ConfigContainerC* container = ConfigContainerC::Instance();
  if (container->IsCheckSetoutActive()) return CW_OK;
  const SetoutModelC* model = container->GetActiveSetoutModel();
  const auto line = GetCentreline();
  if (!QTN_ASSERT(model && line)) return CW_Missing;
  RCL::ChainageC chainage = model->GetChainage(MVI_DefSta);
  if (IncrementStation(chainage, model->GetDouble(MVI_DefStaInc) * direction)) return TryStation(chainage);
  TellChainageRange(*line);
  return CW_NoGeometry;
}

bool RoadLayerC::EqualiseDefinedStation() const {
  const ConfigContainerC* container = ConfigContainerC::Instance();
  if (container->IsCheckSetoutActive()) return true;
  const SetoutModelC* model = container->GetActiveSetoutModel();
  SetoutMethodI* method = container->GetActiveSetoutMethod();
  if (!model || !method || model->GetPt3D(MVI_MeasPoint).IsEmpty()) return false;
  const auto line = GetChainageStringline();
  const RCL::ChainageC measured = model->GetChainage(MVI_ActSta);
  RCL::DoubleC distance;
  if (!QTN_ASSERT(line) || !line->GetDistance(measured, distance)) return false;
  if (distance < 0.0 || distance > line->GetEndDistance(RCL::ALN_Horizontal)) {
    TellChainageRange(*line);
    return false;
  }
  if (DefineStation(measured) != CW_OK) return false;
  method->OnRoadModelChanged(EV_Measured, 0);
  return true;
}

void RoadLayerC::UpdateDefinedStation() const {
  SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
  SetoutMethodI* method = ConfigContainerC::Instance()->GetActiveSetoutMethod();
  if (!QTN_ASSERT(model && method)) return;
  if (model->GetChainage(MVI_DefSta).IsValid()) {
    if (method->CalcDesignPoint(true) == NOT_STATIONED) TellNotStationed(*model);
  } else if (!ConfigContainerC::Instance()->IsCheckSetoutActive()) {  // the former target has gone with its chainage
    for (int item : {MVI_DefEst, MVI_DefNor, MVI_DefHgt, MVI_RefPoint}) model->InitValue(item);
  }
  method->OnManualHeightChanged();
  method->OnRoadModelChanged(EV_Measured, 0);
}
}
