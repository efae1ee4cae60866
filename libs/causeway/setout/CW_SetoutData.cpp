/*
 * Keeps the values of a set-out in groups, where an item number and a type lead to a value. Each
 * constructor registers its items with their type and starting value, and from then on the shared
 * getters and setters of SetoutGroupC look them up. Derived groups override single accessors where
 * a value is worked out on reading, such as a name taken from the active wizard model or an offset
 * that counts only when its switch is on. Lengths given on the ground stay as given and are
 * converted when read. Accessors report an item they don't know by returning false.
 */
#include "causeway/setout/CW_SetoutData.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
using WizardT = ObjectWizardModelC;

// Without an object the name is left as it was and the result is false, so callers must look at
// the result and not at the text.
template <class ObjectT>
bool TakeName(const ObjectT* object, StringC& name) {
  if (object) name = object->GetName();
  return object != nullptr;
}
bool TakeLineName(WizardT::LineT line, StringC& name) {
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task && TakeName(task->GetSelectedLine(line).Get(), name);
}

// Overload resolution prefers this function for DoubleC, and other types fall to the empty
// template below. That lets one getter macro serve each item type.
void ToGrid(RCL::DoubleC& length) { length = GroundDistToGrid(length); }
template <class T>
void ToGrid(T&) {}  // no length
}

// ---- All groups

#define CW_ITEM(T, N)                                   \
  bool SetoutGroupC::Set##N(int item, const T& value) { \
    T* const found = Find<T>(item);                     \
    if (found) *found = value, m_onGround.erase(item);  \
    return found != nullptr;                            \
  }
// Each setter finds an item only under the type it was registered with, so SetLong on a bool item
// changes nothing and returns false. A plain set also removes the ground mark, since the new value
// is taken as a grid length.
CW_ITEMS(CW_ITEM)
#undef CW_ITEM
#define CW_ITEM(T, N)                                                    \
  bool SetoutGroupC::Get##N(int item, T& value) const {                  \
    const T* const found = Find<T>(item);                                \
    if (found) value = *found;                                           \
    if (m_onGround.contains(item)) ToGrid(value);                        \
    return found || (m_hasTaskName && SetoutDataI::Get##N(item, value)); \
  }
CW_ITEMS(CW_ITEM)
#undef CW_ITEM
bool SetoutGroupC::SetOnGround(int item, const RCL::DoubleC& length) {
  // The order matters: SetoutGroupC::SetDouble removes the mark, and the insertion then puts it
  // back. The other way round, the ground length would be read as a grid length. If the item is
  // refused, no mark is set.
  return SetDouble(item, length) && m_onGround.insert(item).second;
}

// Tries the tables in the order of the tuple and stops at the first that keeps the item. A number
// registered under two types would be reset in the first one only.
bool SetoutGroupC::InitValue(int item) {
  m_onGround.erase(item);
  const auto reset = [item](auto& items) {
    // For an item below the first one the index wraps round to a huge number, so the test of item
    // < first has to stay in the condition. With first = 10, item 12 has index 2.
    const size_t i = size_t(item - items.first);
    if (item < items.first || i >= items.entries.size() || !items.entries[i].isKept) return false;
    items.entries[i].value = items.entries[i].initial;
    return true;
  };
  return std::apply([&](auto&... items) { return (reset(items) || ...); }, m_items);
}
// Writes to the entries directly and doesn't go through InitValue, so a derived group with a
// special rule there must override Init as well.
void SetoutGroupC::Init() {
  m_onGround.clear();
  const auto reset = [](auto& items) {
    for (auto& entry : items.entries) entry.value = entry.initial;
  };
  std::apply([&](auto&... items) { (reset(items), ...); }, m_items);
}

// ---- Line and centreline. Here and below, numbers without a name are what only applications use

SetoutStringlineDataC::SetoutStringlineDataC() : SetoutGroupC(1) {
  // Ranges count on the item numbers between both ends being consecutive and of one type; a new
  // number put in between is registered silently.
  KeepRange<RCL::DoubleC>(MVI_RefHos, MVI_ShiftVert);
  // The defined angle starts as a right angle, pi / 2 = 1.5708 rad.
  Keep<RCL::DoubleC>({MVI_DefOffAngle}, std::numbers::pi / 2);
  Keep<RCL::DoubleC>({MVI_ActOffAngle});
  Keep<RCL::DoubleC>({MVI_ActVosPntRefCF});
  KeepRange<bool>(MVI_ApplyDefOff, MVI_TogglesSide);
  Keep<CrossingsT>({196});
  Keep<int32_t>({197});
  // KeepRange has already filled in the fixed starting values. This call is for the three items
  // whose start is set by InitValue. Inside a constructor it reaches the Init of this class, not
  // that of a class derived from it.
  Init();
}
// The use of the defined offset starts as false for the two layer types and as true for the
// others. It follows the type that is active at the time of the call, so a later change of type
// has no effect until the next reset.
bool SetoutStringlineDataC::InitValue(int item) {
  if (item == MVI_DefHosStkRef || item == MVI_DefVosStkRef) return SetDouble(item, 0.0);
  if (item != MVI_UseDefHos) return SetoutGroupC::InitValue(item);
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  return SetBool(MVI_UseDefHos, type != SO_Layer && type != SO_CheckLayer);
}
// The base has to go first, as it would overwrite the three special values with the plain ones.
void SetoutStringlineDataC::Init() {
  SetoutGroupC::Init();
  for (int item : {MVI_UseDefHos, MVI_DefHosStkRef, MVI_DefVosStkRef}) InitValue(item);
}
// The zero is put in on reading only. An offset of 2.5 reads as 0 while MVI_ApplyDefOff is off and
// as 2.5 again once it is on. The pointer needs no null test because the constructor registers the
// switch.
bool SetoutStringlineDataC::GetDouble(int item, RCL::DoubleC& value) const {
  if (!SetoutGroupC::GetDouble(item, value)) return false;
  if ((item == MVI_DefHosStkRef || item == MVI_DefVosStkRef) && !*Find<bool>(MVI_ApplyDefOff)) value = 0.0;
  return true;
}

SetoutCentrelineDataC::SetoutCentrelineDataC() : SetoutGroupC(2) {
  // Several ranges of one type share a table. Numbers in the gaps between them are not marked as
  // kept, so looking them up fails like any unknown item.
  Keep<RCL::ChainageC>({MVI_DefSta});
  KeepRange<RCL::ChainageC>(MVI_DefStaBase, MVI_ActSta);
  KeepRange<RCL::DoubleC>(MVI_DefStaInc, MVI_ActRatXslCtl);
  KeepRange<RCL::DoubleC>(MVI_ActSqrVosPntCtl, MVI_DefDirAcross);
  Keep<RCL::DoubleC>({MVI_ActVosPntCtlCF});
  Keep<RCL::DoubleC>({MVI_DefDirCtl});
  // Starts as undefined, one of the types for which StoreCommonPointResult writes neither type nor
  // radius.
  Keep<int32_t>({MVI_ActTypCtl}, RCL::ET_Undefined);
  KeepRange<GMP::Point3DC>(MVI_CtlPoint, MVI_CalcPoint);
  Keep<GMP::Point3DC>({MVI_RefPoint});
  Keep<GMP::LineC>({MVI_SectionLine});
}
// The corridor is asked for on each read, so a change of the setting shows at once.
bool SetoutCentrelineDataC::GetDouble(int item, RCL::DoubleC& value) const {
  if (item != MVI_Corridor) return SetoutGroupC::GetDouble(item, value);
  value = GetHzWorkingCorridor();
  return true;
}
// Without a task or a middle line this returns false and doesn't fall back on the base.
bool SetoutCentrelineDataC::GetStr(int item, StringC& value) const {
  return item == MVI_NamRef ? TakeLineName(WizardT::LINE_Mid, value) : SetoutGroupC::GetStr(item, value);
}

// ---- Points

SetoutCoordinateDataC::SetoutCoordinateDataC() : SetoutGroupC(3) {
  KeepRange<RCL::DoubleC>(MVI_DefEst, MVI_ActDstDefPnt);
  KeepRange<RCL::DoubleC>(MVI_DesEst, MVI_DesHgt);
  Keep<bool>({MVI_IsRight}, true);
  Keep<GMP::Point3DC>({MVI_MeasPoint});
  Keep<GMP::Point3DC>({MVI_LastPoint});
}
// East, north and height map to X, Y and Z of the point, so item access and point access can't
// drift apart. This path skips the ground conversion.
bool SetoutCoordinateDataC::GetDouble(int item, RCL::DoubleC& value) const {
  if (item < MVI_ActEst || item > MVI_ActHgt) return SetoutGroupC::GetDouble(item, value);
  const GMP::Point3DC& point = *Find<GMP::Point3DC>(MVI_MeasPoint);
  value = item == MVI_ActEst ? point.GetX() : item == MVI_ActNor ? point.GetY() : point.GetZ();
  return true;
}
bool SetoutCoordinateDataC::SetDouble(int item, const RCL::DoubleC& value) {
  if (item < MVI_ActEst || item > MVI_ActHgt) return SetoutGroupC::SetDouble(item, value);
  GMP::Point3DC& point = *Find<GMP::Point3DC>(MVI_MeasPoint);
  if (item == MVI_ActEst) point.SetX(value.GetDbl());
  if (item == MVI_ActNor) point.SetY(value.GetDbl());
  if (item == MVI_ActHgt) point.SetZ(value.GetDbl());
  return true;
}
// MVI_LastPoint is refused with false, so it can be changed only by setting it.
bool SetoutCoordinateDataC::InitValue(int item) {
  if (item >= MVI_ActEst && item <= MVI_ActHgt) return SetDouble(item, {});
  return item != MVI_LastPoint && SetoutGroupC::InitValue(item);
}
// Names the base version on purpose: the virtual InitValue would also reset the coordinates inside
// the measured point. Items outside this range, such as MVI_LastPoint, are not reset.
void SetoutCoordinateDataC::Init() {
  for (int item = MVI_DefEst; item <= MVI_DesHgt; ++item) SetoutGroupC::InitValue(item);
}

// The false turns off the fallback to SetoutDataI, so an item this group doesn't keep fails at
// once.
SetoutBullseyeDataC::SetoutBullseyeDataC() : SetoutGroupC(4, false) {
  KeepRange<RCL::DoubleC>(MVI_WayAlong, MVI_MeasTime);
  Keep<RCL::DoubleC>({MVI_LastTime});
  Keep<StringC>({MVI_FacedName});
}
SetoutInfoDataC::SetoutInfoDataC() : SetoutGroupC(4) {
  KeepRange<RCL::DoubleC>(MVI_StkOutGoInOut, MVI_StkOutTurnLftRgt);
}

// ---- Terrain

SetoutDtmDataC::SetoutDtmDataC() : SetoutGroupC(5) { KeepRange<RCL::DoubleC>(MVI_ActHgtDtm, MVI_ActRatFlwDtm); }
// The name comes from the DTM selected in the task and isn't stored here. With no task or no
// selection the text stays as it was.
bool SetoutDtmDataC::GetStr(int item, StringC& value) const {
  if (item != MVI_NamDtm) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto dtm = task ? task->GetSelectedDTM() : nullptr;
  if (dtm) value = dtm->GetDtmName();
  return bool(dtm);
}
// Here the name is an ordinary kept value that somebody has to set, unlike that of the first DTM.
Setout2ndDtmDataC::Setout2ndDtmDataC() : SetoutGroupC(6) {
  Keep<StringC>({MVI_Nam2ndDtm});
  KeepRange<RCL::DoubleC>(MVI_ActHgt2ndDtm, MVI_ActRatFlw2ndDtm);
  Keep<int32_t>({MVI_Index2ndDtm});
}
SetoutManDtmDataC::SetoutManDtmDataC() : SetoutGroupC(7) {
  KeepRange<RCL::DoubleC>(MVI_ActHgtManDtm, MVI_ActRatFlwManDtm);
}

// ---- Slopes, cross slopes, crown, layer

SetoutSlopeDataC::SetoutSlopeDataC() : SetoutGroupC(8) {
  KeepRange<RCL::DoubleC>(MVI_ActHosPntSlp, MVI_LastOfSlope);
  Keep<RCL::DoubleC>({MVI_ManSlpCutRatio, MVI_ManSlpFillRatio, 171});
  KeepRange<RCL::DoubleC>(MVI_ManHngOffset, MVI_ManHngHgtDif, 0.0);
  KeepRange<RCL::DoubleC>(CPI_SlopeCutFill, CPI_SlopeRatio);
  // A peg takes three numbers in a row: its own holds a chainage, registered at the end of this
  // constructor, and the next two hold lengths.
  for (int peg : {CPI_1stPeg, CPI_2ndPeg}) KeepRange<RCL::DoubleC>(peg + 1, peg + 2);
  KeepRange<int32_t>(159, MVI_ManSlpDir);
  Keep<int32_t>({MVI_ManHngType}, 1);
  Keep<bool>({MVI_StakesRefPeg, MVI_StakesSurfacePeg, MVI_UsesManSlp, MVI_ApplyManHng});
  Keep<bool>({161, 163}, true);
  Keep<GMP::Point3DC>({CPI_Point});
  Keep<StringC>({CPI_HingeName});
  Keep<RCL::ChainageC>({CPI_Chainage, CPI_1stPeg, CPI_2ndPeg});
}
// Refuses the two ratios with false, so a reset item by item leaves them alone.
bool SetoutSlopeDataC::InitValue(int item) {
  return item != MVI_ManSlpCutRatio && item != MVI_ManSlpFillRatio && SetoutGroupC::InitValue(item);
}
// The base resets entries without asking InitValue, so the ratios are copied beforehand and put
// back afterwards. They must be copies; pointers would show the reset values.
void SetoutSlopeDataC::Init() {
  const RCL::DoubleC cut = *Find<RCL::DoubleC>(MVI_ManSlpCutRatio), fill = *Find<RCL::DoubleC>(MVI_ManSlpFillRatio);
  SetoutGroupC::Init();
  SetDouble(MVI_ManSlpCutRatio, cut), SetDouble(MVI_ManSlpFillRatio, fill);
}
// An invalid hinge offset or height difference is stored as 0.0, the same as its starting value.
// SetOnGround passes through here too, as SetDouble is virtual.
bool SetoutSlopeDataC::SetDouble(int item, const RCL::DoubleC& value) {
  return SetoutGroupC::SetDouble(
      item, item >= MVI_ManHngOffset && item <= MVI_ManHngHgtDif && !value.IsValid() ? RCL::DoubleC(0.0) : value);
}
bool SetoutSlopeDataC::GetStr(int item, StringC& value) const {
  if (item != MVI_NamHng && item != MVI_Nam2nd) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task && TakeName(item == MVI_NamHng ? task->GetSetoutStringline() : task->GetSecondStringline(), value);
}

SetoutXSlopeDataC::SetoutXSlopeDataC() : SetoutGroupC(9) {
  Keep<RCL::DoubleC>({MVI_ActRatXsl});
  KeepRange<RCL::DoubleC>(MVI_XslActHosPntRef, MVI_ActWidXsl);
  KeepRange<RCL::DoubleC>(223, MVI_ActXslHgtDif);
  KeepRange<RCL::DoubleC>(255, 258);
  Keep<bool>({219});
  KeepRange<int32_t>(220, 222);
}
// The left and right names use the same item numbers as in the crown and layer groups but stand
// for other lines, so the answer depends on the group that is asked.
bool SetoutXSlopeDataC::GetStr(int item, StringC& value) const {
  if (item == MVI_NamStlLft) return TakeLineName(WizardT::LINE_LftXSlope, value);
  if (item == MVI_NamStlRht) return TakeLineName(WizardT::LINE_RgtXSlope, value);
  if (item != MVI_ActRefXsl) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
  if (!QTN_ASSERT(task && model)) return false;
  // When sides toggle, the side of the point decides: MVI_IsRight true gives the right text.
  // Otherwise the reference hinge of the task decides. Both flags are read through the model
  // because other groups keep them.
  const bool isLeft =
      model->GetBool(MVI_TogglesSide) ? !model->GetBool(MVI_IsRight) : task->GetRefHingeLine() == HINGE_Left;
  value = Text(isLeft ? P_CW_LEFT_TOK : P_CW_RIGHT_TOK);
  return true;
}

SetoutCrownDataC::SetoutCrownDataC() : SetoutGroupC(10) {
  Keep<StringC>({MVI_ActLirPntCrn});
  KeepRange<RCL::DoubleC>(MVI_ActRatXslCrnLft, MVI_ActWidXslRht);
}
bool SetoutCrownDataC::GetStr(int item, StringC& value) const {
  if (item == MVI_NamStlLft) return TakeLineName(WizardT::LINE_LftCrown, value);
  if (item == MVI_NamCrnStlMid) return TakeLineName(WizardT::LINE_MidCrown, value);
  if (item == MVI_NamStlRht) return TakeLineName(WizardT::LINE_RgtCrown, value);
  return SetoutGroupC::GetStr(item, value);
}

SetoutLayerDataC::SetoutLayerDataC() : SetoutGroupC(11) { KeepRange<RCL::DoubleC>(MVI_ActHosPntLay, MVI_ActVosPntLay); }
// MVI_NamLay is what StoreCommonApplSettings writes as the layer name, except in a DTM check. With
// no layer selected the result is false.
bool SetoutLayerDataC::GetStr(int item, StringC& value) const {
  if (item == MVI_NamStlLft) return TakeLineName(WizardT::LINE_LftSlope, value);
  if (item == MVI_NamStlRht) return TakeLineName(WizardT::LINE_RgtSlope, value);
  if (item != MVI_NamLay) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task && TakeName(task->GetSelectedLayer().Get(), value);
}

// ---- The others

SetoutErrorDataC::SetoutErrorDataC() : SetoutGroupC(12, false) { KeepRange<StringC>(MVI_Message1, MVI_Message3); }

SetoutBoxDataC::SetoutBoxDataC() : SetoutGroupC(13) {
  Keep<RCL::ChainageC>({237});
  KeepRange<RCL::DoubleC>(238, 244);
  Keep<bool>({245});
}

Setout2ndLineDataC::Setout2ndLineDataC() : SetoutGroupC(14) {
  Keep<StringC>({MVI_2ndLineName});
  Keep<RCL::ChainageC>({MVI_2ndLineSta});
  KeepRange<RCL::DoubleC>(MVI_2ndLineHos, MVI_2ndLineVos);
  Keep<GMP::Point3DC>({MVI_2ndLinePoint});
  // The explicit 0.0 gives the defined offsets a valid start, where a plain DoubleC would be used
  // otherwise.
  KeepRange<RCL::DoubleC>(MVI_2ndLineDefHos, MVI_2ndLineDefVos, 0.0);
  Keep<bool>({MVI_ApplyDefOff2ndLine});
}
// Follows the rule of SetoutStringlineDataC with a switch of its own, so the offsets of the two
// lines can be turned on separately and the stored figures survive being turned off.
bool Setout2ndLineDataC::GetDouble(int item, RCL::DoubleC& value) const {
  if (!SetoutGroupC::GetDouble(item, value)) return false;
  if ((item == MVI_2ndLineDefHos || item == MVI_2ndLineDefVos) && !*Find<bool>(MVI_ApplyDefOff2ndLine)) value = 0.0;
  return true;
}
}
