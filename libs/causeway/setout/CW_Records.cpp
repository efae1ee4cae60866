/*
 * Copies the outcome of a set-out into database records: figures for a stored point, and job and
 * layer names for a header. The storing functions ask the set-out model for values by item number
 * and hand them to accessors, which wrap them as typed variants under text keys. Invalid figures
 * are dropped in RecordC::SetValue, so the storing code can pass most of them on without testing.
 * The active set-out type decides which optional fields a point gets.
 */
#include "causeway/setout/CW_Records.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/method/CW_LayerMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"

namespace CW {
namespace ACS {
using VariantT = ODM::DbVariantC;

// Accepts whole numbers as well as reals, so the byte fields behind GetCentreLineType and
// GetOffsetDirectionMethod can use it too. A key that can't be read gives 0, which a caller can't
// tell from a stored 0.
double RecordC::GetValue(const char* key) const {
  VariantT value;
  return !ReadValue(key, value)                      ? 0
         : value.GetValueType() == VariantT::VT_Real ? value.GetReal()
                                                     : double(value.GetLong());
}
// An invalid value leads to no call of StoreValue, so it doesn't clear what the key held before.
void RecordC::SetValue(const char* key, const RCL::DoubleC& value, int unit) {
  if (value.IsValid()) StoreValue(key, VariantT(VariantT::VT_Real, value.GetDbl(), unit));
}

std::string DbHeaderAccessorC::GetSetoutType() const {
  VariantT value;
  return ReadValue("_TaskType", value) ? value.GetASCIIString() : std::string();
}
void DbHeaderAccessorC::SetSetoutType(const char* type) { StoreValue("_TaskType", VariantT(type)); }

// Goes past GetValue because a missing factor must read as 1, which leaves lengths unchanged, and
// not as 0. GetReal needs no type check here, since the setter below stores a real.
double DbPointsAccessorC::GetRoadScaleFactor() const {
  VariantT value;
  return ReadValue("_RoadScaleFactor", value) ? value.GetReal() : 1;
}
void DbPointsAccessorC::SetRoadScaleFactor(const RCL::DoubleC& value) {
  SetValue("_RoadScaleFactor", value, ODM::DbVariantC::U_None);
}
// The field is one byte, so only the low eight bits are kept: 3 stays 3, but 258 would read back
// as 2.
void DbPointsAccessorC::SetCentreLineType(int type) {
  StoreValue("_CLineType", VariantT(VariantT::VT_UChar, type & 255));
}
void DbPointsAccessorC::SetOffsetDirectionMethod(int method) {
  StoreValue("_OffDirMethod", VariantT(VariantT::VT_UChar, method));
}
std::string DbPointsAccessorC::GetCutFill() const {
  VariantT value;
  return ReadValue("_CutFill", value) ? value.GetASCIIString() : std::string();
}
// Stores an empty text too, unlike the setters made by CW_TEXT_FIELD.
void DbPointsAccessorC::SetCutFill(const StringC& text) { StoreValue("_CutFill", VariantT(text.ToAscii().c_str())); }
}

// ---- What all kinds of set-out store

bool SetoutModelC::StoreCommonPointResult(ACS::DbPointsAccessorC& record) const {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  const auto isOneOf = [type](std::initializer_list<int> types) {
    return std::find(types.begin(), types.end(), type) != types.end();
  };
  record.SetCentreLineGrade(GetDouble(MVI_ActRatXslCtl));
  record.SetCentreLineHeight(GetDouble(MVI_ActHgtCtl));
  // An element without a usable type leaves both the type and the radius unwritten, and
  // GetCentreLineType then gives 0.
  if (const int element = GetLong(MVI_ActTypCtl);
      element != RCL::ET_None && element != RCL::ET_Undefined && element != RCL::ET_Unknown) {
    record.SetCentreLineType(element);
    if (element != RCL::ET_Straight && element != RCL::ET_Multipoint)
      record.SetCentreLineRadius(GetDouble(MVI_ActRadCtl));
  }
  record.SetCentreLineTangent(GetDouble(MVI_ActTngCtl));
  // A virtual call: DbLayerPointsAccessorC overrides this setter with an empty body, so a layer
  // record passed in here gets no increment.
  record.SetChainageIncrement(GetDouble(MVI_DefStaInc));
  record.SetCurrentChainage(GetChainage(MVI_ActSta).GetValue());
  record.SetDefinedChainage(GetChainage(MVI_DefSta).GetValue());
  record.SetDeltaChainage(GetDouble(MVI_DelSta));
  record.SetHeightDiffCentreLine(GetDouble(MVI_ActVosPntCtl));
  record.SetNearestTangentPoint(GetDouble(MVI_DelStaNeaHzTng));
  record.SetNearestVerticalTangentPoint(GetDouble(MVI_DelStaNeaVtTng));
  record.SetOffsetCentreLine(GetDouble(MVI_ActHosPntCtl));
  record.SetDeltaHeight(GetDouble(MVI_DelVosPntStk));
  record.SetDeltaOffset(GetDouble(MVI_DelHosPntStk));
  record.SetStakeHeightDiff(GetDouble(MVI_DefVosStkRef));
  record.SetStakeOffset(GetDouble(MVI_DefHosStkRef));
  record.SetActSqrVosPntCtl(GetDouble(MVI_ActSqrVosPntCtl));
  record.SetActVtlLenPntCtl(GetDouble(MVI_ActVtlLenPntCtl));
  record.SetActHgtEndVtlPnt(GetDouble(MVI_ActHgtEndVtlPnt));
  record.SetDelHgtEndVtlPnt(GetDouble(MVI_DelHgtEndVtlPnt));
  record.SetRoadScaleFactor(GetRoadScaleFactor());
  // The sign chooses the word: 0.15 and 0 give the fill text, -0.15 the cut text. Without a valid
  // height GetCutFill finds nothing and returns an empty text.
  if (const RCL::DoubleC fill = GetDouble(MVI_ToTargetHeight); fill.IsValid())
    record.SetCutFill(Text(fill >= 0.0 ? V_CW_FORMAT_MANAGER_FILL_TOK : V_CW_FORMAT_MANAGER_CUT_TOK));

  // Differences are measured minus defined, so a positive height means that the measured point
  // lies above the defined one. With 3 east, 4 north and 12 in height, the plan distance is 5 and
  // the 3D distance is hypot(5, 12) = 13.
  const RCL::DoubleC east = GetDouble(MVI_ActEst) - GetDouble(MVI_DefEst);
  const RCL::DoubleC north = GetDouble(MVI_ActNor) - GetDouble(MVI_DefNor);
  const RCL::DoubleC height = GetDouble(MVI_ActHgt) - GetDouble(MVI_DefHgt);
  const RCL::DoubleC plan = std::hypot(east.GetDbl(), north.GetDbl());
  record.SetDesignPointEasting(GetDouble(MVI_DefEst)), record.SetDesignPointNorthing(GetDouble(MVI_DefNor));
  record.SetDesignPointOrthoHeight(GetDouble(MVI_DefHgt));
  // The 1D difference keeps its sign, while the 2D and 3D ones are distances and lose it.
  record.SetStakeDiff1D(height), record.SetStakeDiff2D(plan);
  record.SetStakeDiff3D(std::hypot(plan.GetDbl(), height.GetDbl()));
  record.SetStakeDiffEasting(east), record.SetStakeDiffNorthing(north), record.SetStakeDiffHeight(height);
  record.SetCurrentDesignPointEasting(GetDouble(MVI_DesEst));
  record.SetCurrentDesignPointNorthing(GetDouble(MVI_DesNor));
  record.SetCurrentDesignPointHeight(GetDouble(MVI_DesHgt));
  record.SetDirToPoint(GetDouble(MVI_ActDirDefPnt)), record.SetDistToPoint(GetDouble(MVI_ActDstDefPnt));
  if (isOneOf({SO_Slope, SO_XSlope, SO_ManualSlope, SO_LocalSlope, SO_CheckSlope, SO_CheckXSlope, SO_CheckManualSlope,
               SO_CheckLocalSlope})) {
    record.SetSquareSlopeDist(GetDouble(MVI_SquareSlopeDist));
  }
  if (isOneOf({SO_Line, SO_ManualSlope, SO_LocalLine, SO_CheckLine, SO_CheckManualSlope, SO_CheckLocalLine})) {
    // Both switches must be on. The flag is stored as 1 or 0 and the angles go only with 1, so a
    // reader has to check GetOffsetDirectionMethod before taking an angle of 0 as a real one.
    const bool hasDirection = GetBool(MVI_ApplyDefOff) && GetBool(MVI_ApplyOffAngle);
    record.SetOffsetDirectionMethod(hasDirection);
    if (hasDirection) {
      record.SetDefinedOffsetAngleToAlignment(GetDouble(MVI_DefOffAngle));
      record.SetCurrentOffsetAngleToAlignment(GetDouble(MVI_ActOffAngle));
    }
  }
  return true;
}

// Having no active second DTM counts as success and is decided before the point is looked at, so a
// null point fails only when there is something to store.
bool SetoutModelC::Store2ndDtmPointResult(const ODM::DbPointResultRefC& point) const {
  if (!Get2ndDtmActive()) return true;
  ACS::Db2ndDTMPointsAccessorC record;
  if (point.IsNull() || !record.Attach(point)) return false;
  record.Set2ndDtmHeight(GetDouble(MVI_ActHgt2ndDtm)), record.Set2ndDtmHeightDiff(GetDouble(MVI_ActVosPnt2ndDtm));
  record.Set2ndDtmName(GetStr(MVI_Nam2ndDtm));
  record.Set2ndDtmFlDir(GetDouble(MVI_ActDirFlw2ndDtm)), record.Set2ndDtmFlRat(GetDouble(MVI_ActRatFlw2ndDtm));
  return true;
}
// Doesn't ask whether a second line is in use, so a null point gives false in every case. Defined
// offsets that don't apply arrive from Setout2ndLineDataC as valid zeros and are therefore written
// as 0.
bool SetoutModelC::Store2ndLinePointResult(const ODM::DbPointResultRefC& point) const {
  ACS::Db2ndLinePointsAccessorC record;
  if (point.IsNull() || !record.Attach(point)) return false;
  record.Set2ndLineName(GetStr(MVI_2ndLineName));
  record.Set2ndLineActChainage(GetChainage(MVI_2ndLineSta).GetValue());
  record.Set2ndLineActHzOffset(GetDouble(MVI_2ndLineHos)), record.Set2ndLineActVtOffset(GetDouble(MVI_2ndLineVos));
  record.Set2ndLineDefHzOffset(GetDouble(MVI_2ndLineDefHos));
  record.Set2ndLineDefVtOffset(GetDouble(MVI_2ndLineDefVos));
  return true;
}

bool SetoutModelC::StoreCommonApplSettings(ACS::DbHeaderAccessorC& header) const {
  using JobsT = ABL::AppSystemInfoC;
  // A mode without job info gives an empty name, which the text setters skip, so its key isn't
  // written.
  const auto getName = [](JobsT::JobModeT mode) {
    const auto* info = JobsT::Instance()->GetJobInfo(mode);
    return info ? info->GetJobName() : StringC();
  };
  const ConfigContainerC* container = ConfigContainerC::Instance();
  header.SetDtmJobName(getName(JobsT::JM_DtmJob));
  // The layer field serves two purposes: for a DTM check it carries the name of the DTM.
  header.SetLayerName(GetStr(container->GetActiveSetoutType() == SO_CheckDtm ? MVI_NamDtm : MVI_NamLay));
  header.SetCtrlJobName(getName(JobsT::JM_DataJob));
  // The walk ends at the first null, so a configuration behind a gap in the indexes would be
  // missed. Road, tunnel and rail job names are written only for applications met here.
  for (uint16_t i = 0; const ConfigI* config = container->GetConfigByIndex(i); ++i) {
    const uint32_t id = config->GetApplId();
    if (id == ODM::DbApplicationC::AT_Causeway) header.SetRoadJobName(getName(JobsT::JM_RoadJob));
    if (id == ODM::DbApplicationC::AT_Tunneling) header.SetTunnelJobName(getName(JobsT::JM_TunnelJob));
    if (id == ODM::DbApplicationC::AT_Rail) header.SetRailJobName(getName(JobsT::JM_RailJob));
  }
  GetSetoutTypeName(header);
  return true;
}
}
