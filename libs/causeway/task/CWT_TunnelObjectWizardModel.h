#pragma once
#include "base/Std.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CWT {
enum TunnelShiftT { TSHIFT_Linear, TSHIFT_Constant };

// The task of a tunnel: that of a road, and what only tunnels have. Lengths in metres.
class TunnelObjectWizardModelC : public CW::ObjectWizardModelC {
 public:
  TunnelObjectWizardModelC();
  ~TunnelObjectWizardModelC() override;
  void Init(WizardDataT) override;
  void InitTaskBackupData() override;
  void RestoreTaskBackupValues() override;
  // What a new task begins with. False: nothing usable is stored, or it can't be stored
  bool GetDefaultValuesFromConfigSet();
  bool SetDefaultValuesToConfigSet();

  // ---- The profile moves outwards, from one chainage to another

  CW_FLAG(ApplyShiftTunnel)
  CW_GETSET(TunnelShiftT, ShiftTunnelMethod)
  CW_GETSET(double, ShiftBeginTunnel)
  CW_GETSET(double, ShiftEndTunnel)
  CW_GETSET(RCL::ChainageC, ChainageBeginTunnel)
  CW_GETSET(RCL::ChainageC, ChainageEndTunnel)
  bool IsApplyPendularShift() const;  // a setting: the profile hangs like a pendulum

  // ---- Drilling jumbo, reflector, scans

  CW_FLAG(ApplyJumboGuidance)
  CW_FLAG(CheckJumboPosition)
  CW_FLAG(JumboOption)
  CW_GETSET(RCL::DoubleC, JumboLength)
  CW_GETSET(RCL::DoubleC, JumboLengthTolerance)
  CW_GETSET(RCL::DoubleC, JumboDrillingLength)
  CW_FLAG(ApplyReflectorRadius)
  CW_GETSET(RCL::DoubleC, ReflectorRadius)
  CW_GETSET(int, ScanTask)
  CW_GETSET(int, ScanMode)
  CW_GETSET(int, ScanHandleType)
  CW_GETSET(RCL::DoubleC, ScanInterval)
  CW_FLAG(ScanHandleOn)
  CW_FLAG(ScanIntervalPrec)
  CW_GETSET(RCL::DoubleC, ScanUnderBreakLimit)
  CW_GETSET(RCL::DoubleC, ScanOverBreakLimit)

  // ---- Kept with the settings for other programs; this one doesn't read them

  CW_GETSET(RCL::DoubleC, FurtherValueA)
  CW_GETSET(int, FurtherValueB)
  CW_GETSET(RCL::DoubleC, FurtherValueC)
  CW_GETSET(RCL::DoubleC, FurtherValueD)
  CW_GETSET(RCL::DoubleC, FurtherValueE)
  CW_FLAG(FurtherFlagF)

  // ---- The layer

  bool HasSelectedLayerProfiles() const;  // or works without them
  CW_FLAG(ProfileFreeMode)                // only while there is a terrain job
  CW_FLAG(UseDtmFilter)
  CW_GETSET(RCL::ChainageC, DtmFilterChainageBegin)
  CW_GETSET(RCL::ChainageC, DtmFilterChainageEnd)

 protected:
  const char* GetRoleNameAbbr(int setoutType) const override;
  StringC GetTaskTypeStr() const override;
  void OnStoreTask(CW::DbRoadTaskAccessorC&) override;
  void OnLoadTask(CW::DbRoadTaskAccessorC&) override;

 private:
  struct ValuesS;
  std::unique_ptr<ValuesS> m_values, m_backup;
};
}
