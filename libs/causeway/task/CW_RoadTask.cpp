#include "causeway/task/CW_RoadTask.h"

#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_TaskData.h"

namespace CW {
namespace {
using VariantT = ODM::DbVariantC;
constexpr int NO_SCOPE = 0xFFFF;
constexpr std::array LINE_KEYS{"_SelectLineMid", "_SelectLine2nd", "_LineLftSlope", "_LineRgtSlope", "_LineLftXSlope",
                               "_LineRgtXSlope", "_LineLftCrown",  "_LineMidCrown", "_LineRgtCrown", "_Centreline"};

// The keys of a shift; beginning and end have their scope beside them
struct ShiftKeysS {
  const char *apply, *shape, *begin, *end, *beforeAfter, *chainageBegin, *scopeBegin, *chainageEnd, *scopeEnd;
};
constexpr ShiftKeysS HORIZ{"_ApplyShiftHoriz", "_ShiftHorz",       "_ShiftBeginHorz",
                           "_ShiftEndHorz",    "_BeforeAfterHorz", "_ChainageBegHorz",
                           "_ChngBegHzScope",  "_ChainageEndHorz", "_ChngEndHzScope"};
constexpr ShiftKeysS VERT{"_ApplyShiftVert", "_ShiftVert",       "_ShiftBeginVert",
                          "_ShiftEndVert",   "_BeforeAfterVert", "_ChainageBegVert",
                          "_ChngBegVtScope", "_ChainageEndVert", "_ChngEndVtScope"};
}

// ---- Fields

double DbRoadTaskAccessorC::ReadReal(const char* key, double initial) const {
  const double value = GetNumber(key);
  return std::isfinite(value) ? value : initial;
}
int DbRoadTaskAccessorC::ReadWhole(const char* key, int initial, int low, int high) const {
  VariantT value;
  if (!ReadValue(key, value)) return initial;
  const long whole = low < 0 ? long(int8_t(value.GetLong())) : value.GetLong();
  return whole >= low && whole <= high ? int(whole) : initial;
}
bool DbRoadTaskAccessorC::ReadFlag(const char* key, bool initial) const {
  VariantT value;
  return ReadValue(key, value) ? value.GetBoolean() : initial;
}
void DbRoadTaskAccessorC::WriteReal(const char* key, double value) { SetNumber(key, value); }
void DbRoadTaskAccessorC::WriteWhole(const char* key, int value) {
  StoreValue(key, VariantT(VariantT::VT_UChar, value & 255));
}
void DbRoadTaskAccessorC::WriteFlag(const char* key, bool value) { StoreValue(key, VariantT(value)); }

RCL::ChainageC DbRoadTaskAccessorC::ReadChainage(const char* key, const char* scopeKey) const {
  RCL::ChainageC chainage(GetNumber(key));
  VariantT scope;
  if (chainage.IsValid() && ReadValue(scopeKey, scope)) chainage.SetScopeId(int(scope.GetLong()));
  return chainage;
}
void DbRoadTaskAccessorC::WriteChainage(const char* key, const char* scopeKey, const RCL::ChainageC& chainage) {
  SetNumber(key, chainage.GetValue().GetDbl());
  const int scope = chainage.GetScopeId();
  StoreValue(scopeKey, VariantT(VariantT::VT_UShort, scope == RCL::SCOPE_None ? NO_SCOPE : scope));
}

uint32_t DbRoadTaskAccessorC::GetSelectedLine(ObjectWizardModelC::LineT line) const {
  VariantT id;
  return ReadValue(LINE_KEYS.at(line), id) ? uint32_t(id.GetULong()) : 0;
}
void DbRoadTaskAccessorC::SetSelectedLine(uint32_t id, ObjectWizardModelC::LineT line) {
  StoreValue(LINE_KEYS.at(line), VariantT(VariantT::VT_ULong, id));
}
uint32_t DbRoadTaskAccessorC::GetSelectedLayer() const {
  VariantT index;
  return ReadValue("_SelectedLayer", index) ? uint32_t(index.GetULong()) : 0;
}
void DbRoadTaskAccessorC::SetSelectedLayer(const uint32_t& index) {
  StoreValue("_SelectedLayer", VariantT(VariantT::VT_UShort, index));
}

RCL::ChainageC DbRoadTaskAccessorC::GetPlotChainage() const {
  return ReadFlag("_DefPlotStaValid", false) ? ReadChainage("_DefPlotSta", "_DefPlotStaSpeId") : RCL::ChainageC();
}
void DbRoadTaskAccessorC::SetPlotChainage(const RCL::ChainageC& chainage) {
  WriteFlag("_DefPlotStaValid", chainage.IsValid());
  WriteChainage("_DefPlotSta", "_DefPlotStaSpeId", chainage);
}
RCL::ChainageC DbRoadTaskAccessorC::GetDefSta() const {
  return ReadFlag("_DefStaValid", false) ? ReadChainage("_DefSta", "_DefStaScopeId") : RCL::ChainageC();
}
void DbRoadTaskAccessorC::SetDefSta(const RCL::ChainageC& chainage) {
  WriteFlag("_DefStaValid", chainage.IsValid());
  WriteChainage("_DefSta", "_DefStaScopeId", chainage);
}
RCL::DoubleC DbRoadTaskAccessorC::GetDefStaInc() const { return GetNumber("_DefStaInc"); }
void DbRoadTaskAccessorC::SetDefStaInc(const RCL::DoubleC& value) { SetNumber("_DefStaInc", value.GetDbl()); }
RCL::DoubleC DbRoadTaskAccessorC::GetDefHosStkRef() const { return GetNumber("_DefHosStkRef"); }
void DbRoadTaskAccessorC::SetDefHosStkRef(const RCL::DoubleC& value) { SetNumber("_DefHosStkRef", value.GetDbl()); }
RCL::DoubleC DbRoadTaskAccessorC::GetDefVosStkRef() const { return GetNumber("_DefVosStkRef"); }
void DbRoadTaskAccessorC::SetDefVosStkRef(const RCL::DoubleC& value) { SetNumber("_DefVosStkRef", value.GetDbl()); }

void DbRoadTaskAccessorC::StoreManualSlope(const SetoutModelC& model) {
  WriteWhole("_ManSlpDir", model.GetLong(MVI_ManSlpDir));
  WriteReal("_ManSlpCutRatio", model.GetDouble(MVI_ManSlpCutRatio).GetDbl());
  WriteReal("_ManSlpFillRatio", model.GetDouble(MVI_ManSlpFillRatio).GetDbl());
  WriteFlag("_ManSlpHngApply", model.GetBool(MVI_ApplyManHng));
  WriteWhole("_ManSlpHngType", model.GetLong(MVI_ManHngType));
  WriteReal("_ManSlpHngOff", model.GetDouble(MVI_ManHngOffset).GetDbl());
  WriteReal("_ManSlpHngHgt", model.GetDouble(MVI_ManHngHgt).GetDbl());
  WriteReal("_ManSlpHngHgtDif", model.GetDouble(MVI_ManHngHgtDif).GetDbl());
}
void DbRoadTaskAccessorC::LoadManualSlope(SetoutModelC& model) const {
  const double ratio = std::atan(2.0);
  model.SetLong(MVI_ManSlpDir, ReadWhole("_ManSlpDir", 0, 0, 127));
  model.SetDouble(MVI_ManSlpCutRatio, ReadReal("_ManSlpCutRatio", ratio));
  model.SetDouble(MVI_ManSlpFillRatio, ReadReal("_ManSlpFillRatio", ratio));
  model.SetBool(MVI_ApplyManHng, ReadFlag("_ManSlpHngApply", false));
  model.SetLong(MVI_ManHngType, ReadWhole("_ManSlpHngType", 0, 0, 127));
  model.SetDouble(MVI_ManHngOffset, ReadReal("_ManSlpHngOff", 0));
  model.SetDouble(MVI_ManHngHgt, ReadReal("_ManSlpHngHgt", 0));
  model.SetDouble(MVI_ManHngHgtDif, ReadReal("_ManSlpHngHgtDif", 0));
}
uint32_t DbRoadTaskAccessorC::GetManualSlopeHingeDtmLayer() const {
  VariantT index;
  return ReadValue("_ManSlpHngDtmLay", index) ? uint32_t(index.GetULong()) : 0;
}
void DbRoadTaskAccessorC::SetManualSlopeHingeDtmLayer(const uint32_t& index) {
  StoreValue("_ManSlpHngDtmLay", VariantT(VariantT::VT_UShort, index));
}

// ---- The whole task

void DbRoadTaskAccessorC::Store(const TaskDataS& task) {
  SetText("_TaskName", task.TaskName);
  SetText("_TaskDescrip1", task.TaskDescription1), SetText("_TaskDescrip2", task.TaskDescription2);
  SetText("_TaskCreator", task.TaskCreator);
  WriteFlag("_Proj2ndLine", task.CalcProjToSecondLine);
  StoreValue("_ShiftChainClId", VariantT(VariantT::VT_ULong, task.ShiftChainageCL));
  for (const auto& [keys, shift] : {std::pair(&HORIZ, &task.Horiz), std::pair(&VERT, &task.Vert)}) {
    WriteFlag(keys->apply, shift->Apply);
    WriteWhole(keys->shape, shift->Shape), WriteWhole(keys->beforeAfter, shift->BeforeAfter);
    WriteReal(keys->begin, shift->Begin), WriteReal(keys->end, shift->End);
    WriteChainage(keys->chainageBegin, keys->scopeBegin, shift->ChainageBegin);
    WriteChainage(keys->chainageEnd, keys->scopeEnd, shift->ChainageEnd);
  }
  WriteFlag("_ApplyAdvSlope", task.ApplyAdvancedSlope), WriteWhole("_SlopeMethod", task.SlopeMethod);
  WriteReal("_RailOvBattCut", task.RailOverBatterCut), WriteReal("_RailOvGrndCut", task.RailOverGroundCut);
  WriteReal("_RailOvBattFill", task.RailOverBatterFill), WriteReal("_RailOvGrndFill", task.RailOverGroundFill);
  WriteReal("_RefOffset", task.RefOffset), WriteReal("_TravellerHeight", task.TravellerHeight);
  WriteWhole("_RefHingeLine", task.RefHingeLine), WriteFlag("_ExpandEndSlope", task.ExpandEndSlope);
  for (size_t i = 0; i < task.Lines.size(); ++i) {  // a number alone would be another line's in the road job
    const bool isOfRoad = task.Lines[i].GetSourceData() == SRC_RoadJob;
    SetSelectedLine(isOfRoad ? task.Lines[i].GetUniqueId() : 0, ObjectWizardModelC::LineT(i));
  }
}

void DbRoadTaskAccessorC::Load(TaskDataS& task) const {
  task.TaskName = GetText("_TaskName");
  task.TaskDescription1 = GetText("_TaskDescrip1"), task.TaskDescription2 = GetText("_TaskDescrip2");
  task.TaskCreator = GetText("_TaskCreator");
  task.CalcProjToSecondLine = ReadFlag("_Proj2ndLine", false);
  VariantT id;
  task.ShiftChainageCL = ReadValue("_ShiftChainClId", id) ? uint32_t(id.GetULong()) : 0;
  for (const auto& [keys, shift] : {std::pair(&HORIZ, &task.Horiz), std::pair(&VERT, &task.Vert)}) {
    shift->Apply = ReadFlag(keys->apply, false);
    const int shape = ReadWhole(keys->shape, SHIFT_Constant, SHIFT_Linear, SHIFT_ReverseArcs);
    shift->Shape = shape == 3 ? SHIFT_Constant : ShiftT(shape);  // there is no such shape
    shift->BeforeAfter = BeforeAfterT(ReadWhole(keys->beforeAfter, OUT_Fails, OUT_Fails, OUT_Zero));
    shift->Begin = ReadReal(keys->begin, 0), shift->End = ReadReal(keys->end, 0);
    shift->ChainageBegin = ReadChainage(keys->chainageBegin, keys->scopeBegin);
    shift->ChainageEnd = ReadChainage(keys->chainageEnd, keys->scopeEnd);
  }
  task.ApplyAdvancedSlope = ReadFlag("_ApplyAdvSlope", false);
  task.SlopeMethod = ReadWhole("_SlopeMethod", 0, -1, 127);
  task.RailOverBatterCut = ReadReal("_RailOvBattCut", 0), task.RailOverGroundCut = ReadReal("_RailOvGrndCut", 0);
  task.RailOverBatterFill = ReadReal("_RailOvBattFill", 0), task.RailOverGroundFill = ReadReal("_RailOvGrndFill", 0);
  task.RefOffset = ReadReal("_RefOffset", 0), task.TravellerHeight = ReadReal("_TravellerHeight", 0);
  task.RefHingeLine = RefHingeLineT(ReadWhole("_RefHingeLine", HINGE_Left, HINGE_Left, HINGE_Right));
  task.ExpandEndSlope = ReadFlag("_ExpandEndSlope", false);
  for (size_t i = 0; i < task.Lines.size(); ++i)
    task.Lines[i] = {GetSelectedLine(ObjectWizardModelC::LineT(i)), SRC_RoadJob, nullptr};
}
}
