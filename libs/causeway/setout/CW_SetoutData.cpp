#include "causeway/setout/CW_SetoutData.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
using WizardT = ObjectWizardModelC;

template <class ObjectT>
bool TakeName(const ObjectT* object, StringC& name) {
  if (object) name = object->GetName();
  return object != nullptr;
}
bool TakeLineName(WizardT::LineT line, StringC& name) {
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task && TakeName(task->GetSelectedLine(line).Get(), name);
}
}

// ---- All groups

#define CW_ITEM(T, N)                                   \
  bool SetoutGroupC::Set##N(int item, const T& value) { \
    T* const found = Find<T>(item);                     \
    if (found) *found = value;                          \
    return found != nullptr;                            \
  }
CW_ITEMS(CW_ITEM)
#undef CW_ITEM
#define CW_ITEM(T, N)                                                    \
  bool SetoutGroupC::Get##N(int item, T& value) const {                  \
    const T* const found = Find<T>(item);                                \
    if (found) value = *found;                                           \
    return found || (m_hasTaskName && SetoutDataI::Get##N(item, value)); \
  }
CW_ITEMS(CW_ITEM)
#undef CW_ITEM

bool SetoutGroupC::InitValue(int item) {
  const auto reset = [item](auto& items) {
    const size_t i = size_t(item - items.first);
    if (item < items.first || i >= items.entries.size() || !items.entries[i].isKept) return false;
    items.entries[i].value = items.entries[i].initial;
    return true;
  };
  return std::apply([&](auto&... items) { return (reset(items) || ...); }, m_items);
}
void SetoutGroupC::Init() {
  const auto reset = [](auto& items) {
    for (auto& entry : items.entries) entry.value = entry.initial;
  };
  std::apply([&](auto&... items) { (reset(items), ...); }, m_items);
}

// ---- Line and centreline

SetoutStringlineDataC::SetoutStringlineDataC() : SetoutGroupC(1) {
  Keep<RCL::DoubleC>(177, 187);
  Keep<RCL::DoubleC>(190, 190, std::numbers::pi / 2);
  Keep<RCL::DoubleC>(191, 191);
  Keep<RCL::DoubleC>(198, 198);
  Keep<bool>(192, 195);
  Keep<CrossingsT>(196, 196);
  Keep<int32_t>(197, 197);
  Init();
}
bool SetoutStringlineDataC::InitValue(int item) {
  if (item != 194) return SetoutGroupC::InitValue(item);
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  return SetBool(194, type != SO_Layer && type != SO_CheckLayer);
}
void SetoutStringlineDataC::Init() {
  SetoutGroupC::Init();
  InitValue(194);
  for (int item : {MVI_DefHosStkRef, MVI_DefVosStkRef}) SetDouble(item, 0.0);
}
bool SetoutStringlineDataC::GetDouble(int item, RCL::DoubleC& value) const {
  if (!SetoutGroupC::GetDouble(item, value)) return false;
  if ((item == MVI_DefHosStkRef || item == MVI_DefVosStkRef) && !*Find<bool>(MVI_ApplyDefOff)) value = 0.0;
  return true;
}

SetoutCentrelineDataC::SetoutCentrelineDataC() : SetoutGroupC(2) {
  Keep<RCL::ChainageC>(45, 45);
  Keep<RCL::ChainageC>(47, 49);
  Keep<RCL::DoubleC>(50, 62);
  Keep<RCL::DoubleC>(67, 71);
  Keep<RCL::DoubleC>(73, 73);
  Keep<RCL::DoubleC>(250, 250);
  Keep<int32_t>(63, 63, RCL::ET_Undefined);
  Keep<GMP::Point3DC>(64, 65);
  Keep<GMP::Point3DC>(72, 72);
  Keep<GMP::LineC>(66, 66);
}
bool SetoutCentrelineDataC::GetDouble(int item, RCL::DoubleC& value) const {
  if (item != 61) return SetoutGroupC::GetDouble(item, value);
  value = GetHzWorkingCorridor();
  return true;
}
bool SetoutCentrelineDataC::GetStr(int item, StringC& value) const {
  return item == 188 ? TakeLineName(WizardT::LINE_Mid, value) : SetoutGroupC::GetStr(item, value);
}

// ---- Points

SetoutCoordinateDataC::SetoutCoordinateDataC() : SetoutGroupC(3) {
  Keep<RCL::DoubleC>(80, 88);
  Keep<RCL::DoubleC>(90, 92);
  Keep<bool>(89, 89, true);
  Keep<GMP::Point3DC>(93, 93);
  Keep<GMP::Point3DC>(97, 97);
}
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
bool SetoutCoordinateDataC::InitValue(int item) {
  if (item >= MVI_ActEst && item <= MVI_ActHgt) return SetDouble(item, {});
  return item != MVI_LastPoint && SetoutGroupC::InitValue(item);
}
void SetoutCoordinateDataC::Init() {
  for (int item = 80; item <= 92; ++item) SetoutGroupC::InitValue(item);
}

SetoutBullseyeDataC::SetoutBullseyeDataC() : SetoutGroupC(4, false) {
  Keep<RCL::DoubleC>(1, 11);
  Keep<RCL::DoubleC>(13, 13);
  Keep<StringC>(12, 12);
}
SetoutInfoDataC::SetoutInfoDataC() : SetoutGroupC(4) { Keep<RCL::DoubleC>(14, 17); }

// ---- Terrain

SetoutDtmDataC::SetoutDtmDataC() : SetoutGroupC(5) { Keep<RCL::DoubleC>(22, 25); }
bool SetoutDtmDataC::GetStr(int item, StringC& value) const {
  if (item != 21) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto dtm = task ? task->GetSelectedDTM() : nullptr;
  if (dtm) value = dtm->GetDtmName();
  return bool(dtm);
}
Setout2ndDtmDataC::Setout2ndDtmDataC() : SetoutGroupC(6) {
  Keep<StringC>(26, 26);
  Keep<RCL::DoubleC>(27, 30);
  Keep<int32_t>(31, 31);
}
SetoutManDtmDataC::SetoutManDtmDataC() : SetoutGroupC(7) { Keep<RCL::DoubleC>(33, 36); }

// ---- Slopes, cross slopes, crown, layer

SetoutSlopeDataC::SetoutSlopeDataC() : SetoutGroupC(8) {
  Keep<RCL::DoubleC>(140, 157);
  for (int item : {162, 164, 171}) Keep<RCL::DoubleC>(item, item);
  Keep<RCL::DoubleC>(166, 168, 0.0);
  Keep<RCL::DoubleC>(283, 287);
  Keep<RCL::DoubleC>(289, 290);
  Keep<RCL::DoubleC>(292, 293);
  Keep<int32_t>(159, 160);
  Keep<int32_t>(169, 169, 1);
  for (int item : {158, 165, 170, 172}) Keep<bool>(item, item);
  for (int item : {161, 163}) Keep<bool>(item, item, true);
  Keep<GMP::Point3DC>(280, 280);
  Keep<StringC>(281, 281);
  for (int item : {282, 288, 291}) Keep<RCL::ChainageC>(item, item);
}
bool SetoutSlopeDataC::InitValue(int item) { return item != 162 && item != 164 && SetoutGroupC::InitValue(item); }
void SetoutSlopeDataC::Init() {
  const RCL::DoubleC cut = *Find<RCL::DoubleC>(162), fill = *Find<RCL::DoubleC>(164);
  SetoutGroupC::Init();
  SetDouble(162, cut), SetDouble(164, fill);
}
bool SetoutSlopeDataC::SetDouble(int item, const RCL::DoubleC& value) {
  return SetoutGroupC::SetDouble(item, item >= 166 && item <= 168 && !value.IsValid() ? RCL::DoubleC(0.0) : value);
}
bool SetoutSlopeDataC::GetStr(int item, StringC& value) const {
  if (item != 138 && item != 139) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task && TakeName(item == 138 ? task->GetSetoutStringline() : task->GetSecondStringline(), value);
}

SetoutXSlopeDataC::SetoutXSlopeDataC() : SetoutGroupC(9) {
  Keep<RCL::DoubleC>(206, 206);
  Keep<RCL::DoubleC>(208, 218);
  Keep<RCL::DoubleC>(223, 224);
  Keep<RCL::DoubleC>(255, 258);
  Keep<bool>(219, 219);
  Keep<int32_t>(220, 222);
}
bool SetoutXSlopeDataC::GetStr(int item, StringC& value) const {
  if (item == MVI_NamStlLft) return TakeLineName(WizardT::LINE_LftXSlope, value);
  if (item == MVI_NamStlRht) return TakeLineName(WizardT::LINE_RgtXSlope, value);
  if (item != 207) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel();
  if (!QTN_ASSERT(task && model)) return false;
  const bool isLeft = model->GetBool(195) ? !model->GetBool(89) : task->GetRefHingeLine() == HINGE_Left;
  value = Text(isLeft ? P_CW_LEFT_TOK : P_CW_RIGHT_TOK);
  return true;
}

SetoutCrownDataC::SetoutCrownDataC() : SetoutGroupC(10) {
  Keep<StringC>(111, 111);
  Keep<RCL::DoubleC>(113, 124);
}
bool SetoutCrownDataC::GetStr(int item, StringC& value) const {
  if (item == MVI_NamStlLft) return TakeLineName(WizardT::LINE_LftCrown, value);
  if (item == 112) return TakeLineName(WizardT::LINE_MidCrown, value);
  if (item == MVI_NamStlRht) return TakeLineName(WizardT::LINE_RgtCrown, value);
  return SetoutGroupC::GetStr(item, value);
}

SetoutLayerDataC::SetoutLayerDataC() : SetoutGroupC(11) { Keep<RCL::DoubleC>(MVI_ActHosPntLay, MVI_ActVosPntLay); }
bool SetoutLayerDataC::GetStr(int item, StringC& value) const {
  if (item == MVI_NamStlLft) return TakeLineName(WizardT::LINE_LftSlope, value);
  if (item == MVI_NamStlRht) return TakeLineName(WizardT::LINE_RgtSlope, value);
  if (item != MVI_NamLay) return SetoutGroupC::GetStr(item, value);
  const WizardT* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task && TakeName(task->GetSelectedLayer().Get(), value);
}

// ---- The others

SetoutErrorDataC::SetoutErrorDataC() : SetoutGroupC(12, false) { Keep<StringC>(MVI_Message1, MVI_Message3); }

SetoutBoxDataC::SetoutBoxDataC() : SetoutGroupC(13) {
  Keep<RCL::ChainageC>(237, 237);
  Keep<RCL::DoubleC>(238, 244);
  Keep<bool>(245, 245);
}

Setout2ndLineDataC::Setout2ndLineDataC() : SetoutGroupC(14) {
  Keep<StringC>(265, 265);
  Keep<RCL::ChainageC>(266, 266);
  Keep<RCL::DoubleC>(267, 268);
  Keep<GMP::Point3DC>(269, 269);
  Keep<RCL::DoubleC>(270, 271, 0.0);
  Keep<bool>(MVI_ApplyDefOff2ndLine, MVI_ApplyDefOff2ndLine);
}
bool Setout2ndLineDataC::GetDouble(int item, RCL::DoubleC& value) const {
  if (!SetoutGroupC::GetDouble(item, value)) return false;
  if ((item == 270 || item == 271) && !*Find<bool>(MVI_ApplyDefOff2ndLine)) value = 0.0;
  return true;
}
}
