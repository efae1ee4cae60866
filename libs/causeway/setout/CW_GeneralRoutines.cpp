/*
 * Helpers that set-out code shares: they convert between grid and ground, work out directions,
 * check and choose cuts and feet, sign slopes, shift lines and fill inputs. Settings are read from
 * the configuration and model singletons at each call and not kept here, so a changed setting
 * counts from the next call on. One scale factor serves all conversions: ground lengths from the
 * settings are divided by it, and chainages on their way to the user are stretched from the start
 * of their range. Where a result can be missing, it is mostly set invalid first and filled in
 * late, so early returns leave no old value behind.
 */
#include "causeway/setout/CW_GeneralRoutines.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_PanelInfo.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Message.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
const ConfigT* GetConfig() { return ConfigContainerC::Instance()->GetActiveRoadConfigModel(); }
}

// ---- Grid and ground

RCL::DoubleC GetRoadScaleFactor() {
  const ConfigI* active = ConfigContainerC::Instance()->GetActiveConfig();
  const auto* config = dynamic_cast<ConfigT*>(ModelManagerC::Instance()->GetModel(MODEL_RoadConfig));
  // An active configuration of another application switches the scale off. Having no active one at
  // all does not, as long as the road model exists.
  if (!config || (active && active->GetApplId() != ODM::DbApplicationC::AT_Causeway)) return 1.0;
  bool apply = false;
  double factor = 1;
  config->GetItemVal(ConfigT::MI_bApplyScaleFactor, apply);
  config->GetItemVal(ConfigT::MI_dScaleFactor, factor);
  // GroundDistToGrid divides by this result, so a factor of zero or less counts as 1.
  return apply && factor > 0 ? factor : 1.0;
}
RCL::DoubleC GridDistToGround(const RCL::DoubleC& distance) { return distance * GetRoadScaleFactor(); }
RCL::DoubleC GroundDistToGrid(const RCL::DoubleC& distance) { return distance / GetRoadScaleFactor(); }
RCL::DoubleC GridChainToGround(const RCL::DoubleC& chainage, const RCL::DoubleC& start) {
  const RCL::DoubleC factor = GetRoadScaleFactor();
  // Only the part beyond the start is stretched, so the start itself keeps its chainage. With
  // factor 1.0002 and start 1000, 1500 becomes 500 * 1.0002 + 1000 = 1500.1. Without a valid start
  // the chainage comes back unscaled.
  return !start.IsValid() || factor == 1.0 ? chainage : (chainage - start) * factor + start;
}
RCL::DoubleC GroundChainToGrid(const RCL::DoubleC& chainage, const RCL::DoubleC& start) {
  const RCL::DoubleC factor = GetRoadScaleFactor();
  // Undoes GridChainToGround only if given the same start: 1500.1 with start 1000 and factor
  // 1.0002 leads back to 1500.
  return !start.IsValid() || factor == 1.0 ? chainage : (chainage - start) / factor + start;
}

RCL::DoubleC GetHzWorkingCorridor() {
  const ConfigT* config = GetConfig();
  double corridor = 0;
  // The setting is a ground length and is brought to the grid; the fallback of 10000 is returned
  // as it is.
  return config && config->GetItemVal(ConfigT::MI_dWorkingCorridor, corridor) ? GroundDistToGrid(corridor) : 10000.0;
}

PositioningInfoT GetPositioningInfo() {
  const auto toGrid = [](int item) { return GroundDistToGrid(GetSetting<double>(item)).GetDbl(); };
  // The values fill PositioningInfoT by position, so their order has to follow that of its fields.
  return {GetSetting<short>(ConfigT::MI_nAutoPositionType),
          GetSetting<double>(ConfigT::MI_dAutoPositLimit),
          GetSetting<double>(ConfigT::MI_dAutoPositHgtLimit),
          toGrid(ConfigT::MI_dAutoPositChainLimit),
          toGrid(ConfigT::MI_dAutoPositOffsetLimit),
          GetSetting<short>(ConfigT::MI_nAutoPositLayerOn),
          GetSetting<short>(ConfigT::MI_nAutoPositIterationsMax)};
}

// ---- Plane geometry

double CW_RectToPolar(double east1, double north1, double east2, double north2, double* direction, double* distance) {
  return RCL::RectToPolar(GMP::Point3DC(east1, north1), GMP::Point3DC(east2, north2), direction, distance);
}
RCL::DoubleC CW_RectToPolar(const RCL::DoubleC& east1, const RCL::DoubleC& north1, const RCL::DoubleC& east2,
                            const RCL::DoubleC& north2, RCL::DoubleC* direction, RCL::DoubleC* distance) {
  // Both results are reset before the inputs are checked. An output must therefore not be the same
  // object as an input, or that input would be invalid by then.
  if (direction) direction->SetInvalid();
  if (distance) distance->SetInvalid();
  if (!east1.IsValid() || !north1.IsValid() || !east2.IsValid() || !north2.IsValid()) return {};
  double angle = 0, length = 0;
  CW_RectToPolar(east1.GetDbl(), north1.GetDbl(), east2.GetDbl(), north2.GetDbl(), &angle, &length);
  if (direction) *direction = angle;
  if (distance) *distance = length;
  return length;
}
bool Inverse(const GMP::Point3DC& from, const GMP::Point3DC& to, RCL::DoubleC& direction, RCL::DoubleC& zenith) {
  direction.SetInvalid(), zenith.SetInvalid();
  if (!from.HasPlan() || !to.HasPlan()) return false;
  double angle = 0, distance = 0;
  // The direction runs from the second argument to the first, which is why `to` comes first.
  RCL::RectToPolar(to, from, &angle, &distance);
  // Points at the same place in plan have no direction. It stays invalid, yet the function answers
  // true, so callers must check the direction itself.
  if (distance > 0) direction = angle;
  const double rise = to.GetZ() - from.GetZ();
  // Counted from straight up: distance 1 and rise 1 give pi/4, rise -1 gives 3/4 pi. Both
  // comparisons are false for zero and for NaN, so either one ends at the level pi/2.
  zenith = rise > 0 || rise < 0 ? std::atan2(distance, rise) : std::numbers::pi / 2;
  return true;
}
RCL::DoubleC CW_GradeAbs(const RCL::DoubleC& grade) {
  QTN_ASSERT(grade.IsValid());
  // Angles beyond level are mirrored at pi/2: 2.0 becomes about 1.14, while 1.2 stays.
  return grade > std::numbers::pi / 2 ? std::numbers::pi - grade : grade;
}

// ---- Cuts and feet

namespace {
// A node counts if it has an offset and was cut on the line itself or on an extension of the
// accepted kind. Passing EXT_None as the accepted kind thus refuses all extensions. Height and
// vertical status matter only if heights are asked for.
bool IsCut(const Ptr<RCL::SectionNodeC>& node, RCL::ExtStatusT horizontal, RCL::ExtStatusT vertical, bool withHeights) {
  if (!node || !node->GetOffset().IsValid()) return false;
  const auto isAccepted = [&](RCL::AlignmentT alignment, RCL::ExtStatusT accepted) {
    const RCL::ExtStatusT status = node->GetExtStatus(alignment);
    return status == RCL::EXT_None || status == accepted;
  };
  return isAccepted(RCL::ALN_Horizontal, horizontal) &&
         (!withHeights || (node->GetHeight().IsValid() && isAccepted(RCL::ALN_Vertical, vertical)));
}
}
bool HasStringlineCutFailed(const Ptr<RCL::SectionNodeC>& node, bool withHeights) {
  return !IsCut(node, RCL::EXT_None, RCL::EXT_None, withHeights);
}
bool HasStringlineCutFailedIncludingExtensions(const Ptr<RCL::SectionNodeC>& node, const RoadStringlineC* line,
                                               bool withHeights) {
  // The line's own extension states say which extensions are accepted; without a line the cut
  // counts as failed.
  return !line || !IsCut(node, line->GetHorizExtStatus(), line->GetVertExtStatus(), withHeights);
}

size_t GetClosestProjection(ListT<RCL::Polyline3DInfoI>& infos, ListT<RCL::Project3DResultC>& results,
                            const RCL::DoubleC* reference) {
  // The two lists run in parallel, entry i of one belonging to entry i of the other. If their
  // lengths differ, no pair can be relied on and both are emptied.
  if (!QTN_ASSERT(infos.GetCount() == results.GetCount())) {
    infos.Clear(), results.Clear();
    return 0;
  }
  if (results.GetCount() < 2) return results.GetCount();
  if (!reference || !reference->IsValid()) return RCL::SelectNearest(infos, results);
  Ptr<RCL::Project3DResultC> best, result;
  Ptr<RCL::Polyline3DInfoI> info;
  size_t bestIndex = 0;
  for (size_t i = 0; results.GetItem(i, result); ++i) {
    if (!result) continue;
    // Strictly less, so the earlier foot wins a tie: with reference 10 and feet at 4, 12 and 8,
    // the one at 12 stays.
    if (!best || (result->GetDistance2D() - *reference).Abs() < (best->GetDistance2D() - *reference).Abs())
      best = result, bestIndex = i;
  }
  // The info has to be fetched before the lists are cleared; `best` already holds its result.
  infos.GetItem(bestIndex, info);
  infos.Clear(), results.Clear();
  infos.Add(info), results.Add(best);
  return 1;
}

// ---- Slopes and shifts

void ApplySlopeSignConvention(RCL::DoubleC& out, const RCL::DoubleC& value, const RCL::DoubleC& side, bool asAngle) {
  enum { SLOPESI_Math, SLOPESI_Rel, SLOPESI_RelFrom };
  const ConfigT* config = GetConfig();
  const RCL::DoubleC given = value;  // may be the same object as `out`
  short sign = -1;
  out.SetInvalid();
  if (!config || !QTN_ASSERT(config->GetItemVal(ConfigT::MI_nSlopeSignsType, sign))) return;
  // The mathematical sign needs no side. The other two kinds do, and without a valid one `out`
  // stays invalid.
  if (sign == SLOPESI_Math) out = given;
  if ((sign != SLOPESI_Rel && sign != SLOPESI_RelFrom) || !side.IsValid()) return;
  const bool isKept = sign == SLOPESI_Rel ? side < 0.0 : side > 0.0;
  // Turning the sign of an angle from the vertical means mirroring it at level, hence pi minus the
  // value: 1.5 becomes about 1.64. A ratio is just negated. With SLOPESI_Rel, 0.02 stays 0.02 at
  // offset -3 and becomes -0.02 at offset 3.
  out = isKept ? given : asAngle ? std::numbers::pi - given : -given;
}

bool CalcLineShift(const RCL::ChainageC& chainage, const RCL::ChainageC& begin, const RCL::ChainageC& end,
                   RCL::DoubleC& out, bool horizontal) {
  out.SetInvalid();
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  if (!QTN_ASSERT(task)) return false;
  // A shift that is switched off is a valid result of zero, not a failure, and needs neither layer
  // nor centreline.
  if (horizontal ? !task->IsApplyShiftHoriz() : !task->IsApplyShiftVert()) {
    out = 0.0;
    return true;
  }
  const auto layer = task->GetSelectedLayer();
  const auto centreline = layer ? layer->GetCentreline() : nullptr;
  RCL::DoubleC at, from, to;
  // Positions are compared as distances along the centreline, because chainages can jump at
  // station equations. If one of the three can't be converted, there is no shift.
  if (!centreline || !centreline->GetDistance(chainage, at) || !centreline->GetDistance(begin, from) ||
      !centreline->GetDistance(end, to)) {
    return false;
  }
  const ShiftT shape = horizontal ? task->GetShiftHoriz() : task->GetShiftVert();
  const double first = horizontal ? task->GetShiftBeginHoriz() : task->GetShiftBeginVert();
  const double last = horizontal ? task->GetShiftEndHoriz() : task->GetShiftEndVert();
  if (at < from || at > to) {
    const BeforeAfterT outside = horizontal ? task->GetBeforeAfterHoriz() : task->GetBeforeAfterVert();
    // A constant shift has only its first value, so that one also holds beyond the end. Any
    // setting other than these two leaves `out` invalid and the answer false.
    if (outside == OUT_Holds) out = at < from || shape == SHIFT_Constant ? first : last;
    if (outside == OUT_Zero) out = 0.0;
    return out.IsValid();
  }
  const double length = (to - from).GetDbl(), rise = last - first;
  // A range without length would divide by zero; t = 0 then gives the first value.
  const double t = length > 0 ? (at - from).GetDbl() / length : 0;
  switch (shape) {
    case SHIFT_Linear:
      out = first + rise * t;
      break;
    case SHIFT_Constant:
      out = first;
      break;
    case SHIFT_Cubic:
      // The curve is flat at both ends, so the shifted line has no kink there. From 0 to 1, t =
      // 0.25 gives 0.0625 * 2.5 = 0.156.
      out = first + rise * t * t * (3 - 2 * t);
      break;
    case SHIFT_ReverseArcs: {  // two arcs of one radius, along the alignment at both ends
      // Without a rise the radius below would divide by zero.
      if (length <= 0 || rise == 0) {
        out = first;
        break;
      }
      // Chosen so that the arcs meet halfway at half the rise. Length 4 and rise 2 give radius 20
      // / 8 = 2.5; at the middle, along is 2 and away is 2.5 - 1.5 = 1.
      const double radius = (length * length + rise * rise) / (4 * std::abs(rise));
      // Counted from the nearer end, so one arc formula serves both halves; the second half is
      // taken off the last value.
      const double along = (t <= 0.5 ? t : 1 - t) * length;
      // When rise and length are equal, the radius is just half the length, and rounding could
      // push the root's argument below zero in the middle.
      const double away = std::copysign(radius - std::sqrt(std::max(0.0, radius * radius - along * along)), rise);
      out = t <= 0.5 ? first + away : last - away;
      break;
    }
  }
  return out.IsValid();
}

// ---- Questions, texts, places

bool IsSetoutType7or8Active() {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  return type == SO_LocalLine || type == SO_LocalSlope || type == SO_CheckLocalLine || type == SO_CheckLocalSlope;
}
bool IsContinuousMeasureMode() {
  const auto* road = dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road));
  return road && road->IsContinuousMeasureMode();
}

bool GetSegmentTypeStr(int elementType, StringC& text) {
  static const std::map<int, unsigned> TOKENS{{0, HOST_Dashes},
                                              {1, V_CW_CTL_ELE_TYP_STRAIGHT_TOK},
                                              {2, V_CW_CTL_ELE_TYP_CIRCLE_TOK},
                                              {3, V_CW_CTL_ELE_TYP_CLOTHOID_IN_TOK},
                                              {4, V_CW_CTL_ELE_TYP_CLOTHOID_OUT_TOK},
                                              {5, V_CW_CTL_ELE_TYP_PART_CLOTH_IN_TOK},
                                              {6, V_CW_CTL_ELE_TYP_PART_CLOTH_OUT_TOK},
                                              {7, V_CW_CTL_ELE_TYP_CUBIC_IN_TOK},
                                              {8, V_CW_CTL_ELE_TYP_CUBIC_OUT_TOK},
                                              {9, V_CW_CTL_ELE_TYP_PART_CUBIC_IN_TOK},
                                              {10, V_CW_CTL_ELE_TYP_PART_CUBIC_OUT_TOK},
                                              {11, V_CW_CTL_ELE_TYP_MULTIPOINT_TOK},
                                              {12, V_CW_CTL_ELE_TYP_PARABOLA2_TOK},
                                              {13, V_CW_CTL_ELE_TYP_BLOSS_IN_TOK},
                                              {14, V_CW_CTL_ELE_TYP_BLOSS_OUT_TOK},
                                              {15, V_CW_CTL_ELE_TYP_PART_BLOSS_IN_TOK},
                                              {16, V_CW_CTL_ELE_TYP_PART_BLOSS_OUT_TOK},
                                              {1000, HOST_Dashes},
                                              {1001, V_CW_UNKNOWN_TOK}};
  const auto found = TOKENS.find(elementType);
  // A number that is not in the table asserts, answers false and leaves `text` as it was. 1001 is
  // in the table, so it succeeds with the text for unknown.
  return QTN_ASSERT(found != TOKENS.end()) && text.LoadTxt(CW_APP_ID, found->second);
}

StringC GetDialogTitleStr(int panelId) {
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  PanelInfoC* panels = config ? config->GetPanelInfo() : nullptr;
  return QTN_ASSERT(panels) ? panels->GetTitle(panelId) : StringC();
}

int GenericMessageBox(unsigned message, int token, int buttons, int type) {
  return GUI::ShowMessage(GUI::MessageDialogC::MessageTypeT(type), int(message), StringC(CW_APP_ID, unsigned(token)),
                          buttons);
}

RCL::DoubleC ChainageToGround(const RCL::StringlineC* line, const RCL::ChainageC& chainage) {
  // Tolerance at both ends of a range, so that rounding does not push a chainage on a limit out of
  // it.
  constexpr double SAME = 1e-6;
  RCL::ChainageInfoC info;
  RCL::DoubleC from, to;
  if (!line || !line->GetChainageInfo(info)) return chainage.GetValue();
  const auto holds = [&](size_t range) {
    return info.GetRange(range, from, to) && chainage.GetValue() >= from - SAME && chainage.GetValue() <= to + SAME;
  };
  // The range named by the scope goes first, since ranges around a station equation can share
  // values. Only if it does not hold the chainage is the first range that does taken.
  size_t range = size_t(chainage.GetScopeId());
  for (size_t i = 0; !holds(range) && i < info.GetRangeCount(); ++i)
    if (holds(i)) range = i;
  // The search leaves `from` at whichever range was tried last, so the chosen one is read again.
  // If it does not exist, the start of the line serves.
  if (!info.GetRange(range, from, to)) from = info.GetStart();
  return GridChainToGround(chainage.GetValue(), from);
}
bool SetChainageRanges(GUI::EditValueCtrlC& input, const RCL::StringlineC& line) {
  RCL::ChainageInfoC info;
  if (!line.GetChainageInfo(info)) return false;
  RCL::DoubleC from, to;
  for (size_t i = 0; info.GetRange(i, from, to); ++i) {
    // Each range is stretched from its own start: 1000 to 2000 with factor 1.001 becomes 1000 to
    // 2001. This matches how ChainageToGround counts.
    const double low = from.GetDbl(), high = GridChainToGround(to, from).GetDbl();
    if (i == 0) input.SetRangeStd(low, high);  // drops those of another layer
    QTN_ASSERT(input.AddRange(low, high));
  }
  return true;
}
bool SetChainageRanges(GUI::EditValueCtrlC& input, size_t layer) {
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto road = task ? PtrCast<RoadLayerC>(task->GetLayer(layer)) : nullptr;
  const auto line = road ? road->GetChainageStringline() : nullptr;
  // If the task, the road layer or its chainage line is missing, the input keeps the ranges it
  // had.
  return line && SetChainageRanges(input, *line);
}
}
