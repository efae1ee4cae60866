#include "causeway/task/CWT_TunnelObjectWizardModel.h"

#include "CW_Texts.h"
#include "base/Archive.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/task/CW_RoadTask.h"

namespace CWT {
using ModelT = TunnelObjectWizardModelC;
using RCL::DoubleC;

struct ModelT::ValuesS {
  struct ShiftS {
    bool Apply = false;
    TunnelShiftT Method = TSHIFT_Constant;
    double Begin = 0, End = 0;
    RCL::ChainageC ChainageBegin{0.0}, ChainageEnd{0.0};
  } Shift;
  struct RestS {
    bool ApplyJumboGuidance = false, CheckJumboPosition = false, JumboOption = false, ApplyReflectorRadius = false,
         ScanHandleOn = false, ScanIntervalPrec = false, ProfileFreeMode = false, UseDtmFilter = false;
    DoubleC JumboLength = 2.0, JumboLengthTolerance = 0.1, JumboDrillingLength = 1.0, ReflectorRadius = 0.25,
            ScanInterval = 0.5, ScanUnderBreakLimit, ScanOverBreakLimit;
    int ScanTask = 0, ScanMode = 1, ScanHandleType = 0;
    RCL::ChainageC DtmFilterChainageBegin, DtmFilterChainageEnd;
    // Other programs have the same settings
    DoubleC FurtherValueA = 1.0, FurtherValueC = 0.0, FurtherValueD = 0.01, FurtherValueE = 0.0;
    int FurtherValueB = 0;
    bool FurtherFlagF = false;
  } Rest;
};

ModelT::TunnelObjectWizardModelC() : m_values(new ValuesS), m_backup(new ValuesS) {}
ModelT::~TunnelObjectWizardModelC() = default;

void ModelT::Init(WizardDataT part) {
  ObjectWizardModelC::Init(part);
  if (part != WD_Shifts) m_values->Rest = {};
  if (part != WD_Task) m_values->Shift = {};
  *m_backup = *m_values;
}
void ModelT::InitTaskBackupData() {
  ObjectWizardModelC::InitTaskBackupData();
  *m_backup = *m_values;
}
void ModelT::RestoreTaskBackupValues() {
  ObjectWizardModelC::RestoreTaskBackupValues();
  *m_values = *m_backup;
}

// ---- Values

#define CWT_VALUE(T, N, FIELD)                         \
  T ModelT::Get##N() const { return m_values->FIELD; } \
  void ModelT::Set##N(const T& value) { m_values->FIELD = value; }
#define CWT_REST(T, N) CWT_VALUE(T, N, Rest.N)
#define CWT_FLAG(N)                                       \
  bool ModelT::Is##N() const { return m_values->Rest.N; } \
  void ModelT::Set##N(bool on) { m_values->Rest.N = on; }
CWT_VALUE(TunnelShiftT, ShiftTunnelMethod, Shift.Method)
CWT_VALUE(double, ShiftBeginTunnel, Shift.Begin)
CWT_VALUE(double, ShiftEndTunnel, Shift.End)
CWT_VALUE(RCL::ChainageC, ChainageBeginTunnel, Shift.ChainageBegin)
CWT_VALUE(RCL::ChainageC, ChainageEndTunnel, Shift.ChainageEnd)
CWT_REST(DoubleC, JumboLength)
CWT_REST(DoubleC, JumboLengthTolerance)
CWT_REST(DoubleC, JumboDrillingLength)
CWT_REST(DoubleC, ReflectorRadius)
CWT_REST(DoubleC, ScanInterval)
CWT_REST(DoubleC, ScanUnderBreakLimit)
CWT_REST(DoubleC, ScanOverBreakLimit)
CWT_REST(int, ScanTask)
CWT_REST(int, ScanMode)
CWT_REST(int, ScanHandleType)
CWT_REST(RCL::ChainageC, DtmFilterChainageBegin)
CWT_REST(RCL::ChainageC, DtmFilterChainageEnd)
CWT_REST(DoubleC, FurtherValueA)
CWT_REST(int, FurtherValueB)
CWT_REST(DoubleC, FurtherValueC)
CWT_REST(DoubleC, FurtherValueD)
CWT_REST(DoubleC, FurtherValueE)
CWT_FLAG(FurtherFlagF)
CWT_FLAG(ApplyJumboGuidance)
CWT_FLAG(CheckJumboPosition)
CWT_FLAG(JumboOption)
CWT_FLAG(ApplyReflectorRadius)
CWT_FLAG(ScanHandleOn)
CWT_FLAG(ScanIntervalPrec)
CWT_FLAG(UseDtmFilter)
#undef CWT_FLAG
#undef CWT_REST
#undef CWT_VALUE
bool ModelT::IsApplyShiftTunnel() const { return m_values->Shift.Apply; }
void ModelT::SetApplyShiftTunnel(bool on) { m_values->Shift.Apply = on; }
void ModelT::SetProfileFreeMode(bool on) { m_values->Rest.ProfileFreeMode = on; }
bool ModelT::IsProfileFreeMode() const {
  using JobsT = ABL::AppSystemInfoC;
  return m_values->Rest.ProfileFreeMode && JobsT::Instance()->GetJobDatabase(JobsT::JM_DtmJob);
}

bool ModelT::IsApplyPendularShift() const { return CW::GetSetting<bool>(CW::RoadConfigModelC::MI_ApplyPendularShift); }
bool ModelT::HasSelectedLayerProfiles() const {
  if (IsProfileFreeMode()) return true;
  const auto layer = GetSelectedLayer();
  int count = 0;
  for (size_t i = 0; const auto line = layer ? layer->GetStringline(i) : nullptr; ++i)
    count += bool(line->GetProfileCurve());
  return count >= 2;
}

// ---- Defaults

namespace {
constexpr unsigned APPL_ID = ODM::DbApplicationC::AT_Tunneling, KEY = 6, VERSION = 7;

// The values in the order of the archive
template <class RestT, class F>
bool VisitRest(RestT& v, F&& take) {
  return take(v.ApplyJumboGuidance) && take(v.JumboDrillingLength) && take(v.JumboLength) &&
         take(v.JumboLengthTolerance) && take(v.JumboOption) && take(v.ApplyReflectorRadius) &&
         take(v.ReflectorRadius) && take(v.ScanTask) && take(v.ScanInterval) && take(v.ScanHandleOn) &&
         take(v.ScanHandleType) && take(v.ScanMode) && take(v.FurtherValueA) && take(v.FurtherValueB) &&
         take(v.FurtherValueC) && take(v.FurtherValueD) && take(v.FurtherValueE) && take(v.FurtherFlagF) &&
         take(v.ScanUnderBreakLimit) && take(v.ScanOverBreakLimit) && take(v.ScanIntervalPrec) &&
         take(v.ProfileFreeMode) && take(v.UseDtmFilter);
}
}
bool ModelT::GetDefaultValuesFromConfigSet() {
  CPI::ConfigSetArchiveC archive(APPL_ID, KEY);
  unsigned long version = 0;
  ValuesS::RestS read = m_values->Rest;
  const auto take = [&]<class V>(V& value) {
    if constexpr (std::is_same_v<V, DoubleC>) {
      double real = 0;
      const bool isRead = archive.Read(real);
      value = real;  // NaN: none
      return isRead;
    } else if constexpr (std::is_same_v<V, int>) {
      short number = 0;
      const bool isRead = archive.Read(number);
      value = number;
      return isRead;
    } else {
      return archive.Read(value);
    }
  };
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != VERSION || !VisitRest(read, take))
    return false;
  for (DoubleC* value : {&read.FurtherValueC, &read.FurtherValueD})
    if (!value->IsValid()) *value = 0.0;
  m_values->Rest = read;
  return true;
}
bool ModelT::SetDefaultValuesToConfigSet() {
  CPI::ConfigSetArchiveC archive(APPL_ID, KEY);
  ValuesS::RestS values = m_values->Rest;
  values.ProfileFreeMode = IsProfileFreeMode();
  const auto take = [&]<class V>(const V& value) {
    if constexpr (std::is_same_v<V, DoubleC>)
      return archive.Write(value.GetDbl());
    else if constexpr (std::is_same_v<V, int>)
      return archive.Write(short(value));
    else
      return archive.Write(value);
  };
  return archive.SetVersionNumber(VERSION) && VisitRest(values, take) && archive.Store();
}

// ---- In the job

const char* ModelT::GetRoleNameAbbr(int setoutType) const {
  const bool isTunnel = setoutType == CW::SO_Face || setoutType == CW::SO_Profile ||
                        (setoutType >= CW::SO_CheckProfile && setoutType <= CW::SO_CheckProfile + 5);
  return QTN_ASSERT(isTunnel) ? "CWT" : "";
}
StringC ModelT::GetTaskTypeStr() const { return CW::Text(CW::V_CWT_TASK_TUNNEL_TOK); }

namespace {
constexpr int PROFILE_GENERATOR = 553;

// The fields of a task, in the order of its record; which ones depends on the kind of set-out
template <class ValuesT, class F>
void VisitFields(ValuesT& v, int setoutType, F&& take) {
  take("_ApplyShiftTun", v.Shift.Apply);
  take("_ShiftTunMethod", v.Shift.Method);
  take("_ShiftTunnel", v.Shift.Begin), take("_ShiftEndTunnel", v.Shift.End);
  take("_ChBegShfTunnel", v.Shift.ChainageBegin), take("_ChEndShfTunnel", v.Shift.ChainageEnd);
  auto& rest = v.Rest;
  if (setoutType == CW::SO_Face) {
    take("_ApplyJumboGuid", rest.ApplyJumboGuidance);
    take("_JumboLength", rest.JumboLength), take("_JumboLenghtTol", rest.JumboLengthTolerance);
    take("_JumboDriLength", rest.JumboDrillingLength), take("_CheckJumboPos", rest.CheckJumboPosition);
  }
  if (setoutType == CW::SO_CheckProfile)
    take("_ApplyReflRadius", rest.ApplyReflectorRadius), take("_ReflRadius", rest.ReflectorRadius);
  if (setoutType == CW::SO_Scan) {
    take("_ScanTask", rest.ScanTask), take("_ScanMode", rest.ScanMode), take("_ScanInterval", rest.ScanInterval);
    take("_ScanIntvalPrec", rest.ScanIntervalPrec), take("_ScanHandleOn", rest.ScanHandleOn);
    take("_ScanHandleT", rest.ScanHandleType);
  }
  if (setoutType == CW::SO_Scan || setoutType == PROFILE_GENERATOR)
    take("_ScanUnderBrkLim", rest.ScanUnderBreakLimit), take("_ScanOverBrkLim", rest.ScanOverBreakLimit);
}
}

void ModelT::OnStoreTask(CW::DbRoadTaskAccessorC& record) {
  using VariantT = ODM::DbVariantC;
  record.StoreValue("_TaskTypeTunnel", VariantT(VariantT::VT_UChar, HasSelectedLayerProfiles() ? 0 : 1));
  VisitFields(*m_values, CW::ConfigContainerC::Instance()->GetActiveSetoutType(),
              [&]<class V>(const char* key, const V& value) {
                if constexpr (std::is_same_v<V, bool>)
                  record.StoreValue(key, VariantT(value));
                else if constexpr (std::is_same_v<V, TunnelShiftT>)
                  record.StoreValue(key, VariantT(VariantT::VT_UChar, int(value)));
                else if constexpr (std::is_same_v<V, int>)
                  record.StoreValue(key, VariantT(VariantT::VT_Short, value));
                else if constexpr (std::is_same_v<V, RCL::ChainageC>)
                  record.SetNumber(key, value.GetValue().GetDbl(), VariantT::U_Length);
                else
                  record.SetNumber(key, DoubleC(value).GetDbl(), VariantT::U_Length);
              });
}
void ModelT::OnLoadTask(CW::DbRoadTaskAccessorC& record) {
  const ValuesS defaults;
  ValuesS& values = *m_values;
  values.Shift = defaults.Shift;
  const int setoutType = CW::ConfigContainerC::Instance()->GetActiveSetoutType();
  if (setoutType == CW::SO_Scan) {
    values.Rest.ScanTask = defaults.Rest.ScanTask, values.Rest.ScanMode = defaults.Rest.ScanMode;
    values.Rest.ScanHandleType = defaults.Rest.ScanHandleType;
  }
  VisitFields(values, setoutType, [&]<class V>(const char* key, V& value) {
    ODM::DbVariantC stored;
    if (!record.ReadValue(key, stored)) {
      if constexpr (std::is_same_v<V, DoubleC>) value.SetInvalid();  // no value is no field
      if constexpr (std::is_same_v<V, bool>) value = false;          // stored for another kind of set-out
      return;
    }
    if constexpr (std::is_same_v<V, bool>)
      value = stored.GetBoolean();
    else if constexpr (std::is_same_v<V, TunnelShiftT>)
      value = stored.GetLong() == TSHIFT_Linear ? TSHIFT_Linear : TSHIFT_Constant;
    else if constexpr (std::is_same_v<V, int>)
      value = int(stored.GetLong());
    else if constexpr (std::is_same_v<V, double>)
      value = std::isfinite(stored.GetReal()) ? stored.GetReal() : 0;
    else
      value = V(stored.GetReal());
  });
  if (!values.Rest.ScanInterval.IsValid()) values.Rest.ScanInterval = defaults.Rest.ScanInterval;
  *m_backup = values;
}
}
