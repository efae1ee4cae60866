#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gui/Controller.h"

namespace ABL {
class SystemStateC {
 public:
  enum MeasSysT { MS_None = 0, MS_Gps = 1, MS_Tps = 2 };

  static constexpr uint16_t SS_MeasSys = 1;  // event of GetSubject(); apps compare with the constant
  static SystemStateC* Instance();           // never null (apps assert it)
  bool Query(int system) const;              // 1 GNSS is active, 2 total station is active
  bool Query1() const;                       // Query(1); also the free function QuerySystemState()
  // also the "context" of display masks. First value: CPI::SensorC::GetSensorKind()
  MeasSysT GetMeasSys() const;
  bool SetMeasSys(MeasSysT);    // false while locked; notifies after the change
  OBS::SubjectC& GetSubject();  // (SS_MeasSys, new value); (4000, 0) display masks changed

 private:
  mutable std::optional<MeasSysT> m_measSys;
  OBS::SubjectC m_subject;
};

inline bool QuerySystemState() { return SystemStateC::Instance()->Query1(); }
}

namespace ABL {
// SetMeasSys is refused while the owner that it was added to is in front
class LockActiveMeasSysC : public GUI::ActivateListenerI {
 public:
  LockActiveMeasSysC();
  ~LockActiveMeasSysC() override;
  void OnActivated() override;
  void OnDeactivated() override;
  LockActiveMeasSysC(const LockActiveMeasSysC&) = delete;
  LockActiveMeasSysC& operator=(const LockActiveMeasSysC&) = delete;
  static bool IsLocked();

 private:
  bool m_inFront = false;
};

// base of both measuring bases: does this survey offer the "change system" key?
class MeasSysControllerI {
 public:
  virtual ~MeasSysControllerI();
  void OfferMeasSysChange(bool);
  virtual bool IsMeasSysChangeOffered() const;

 private:
  // true also when a selector names it
  bool m_offered = false;
};

// an owner's two controllers, one for each system; a member of the application or controller
class MeasSysSelectorC {
 public:
  MeasSysSelectorC(GUI::AppBaseC* owner, int gpsId, int tpsId);
  // the id that belongs to the active system; `otherwise` when none is active
  int GetGnssTpsCtrl(int otherwise) const;
  // that controller closed with 1 because the user changed the system
  bool IsMeasSysChange(int closedId, int result) const;
  int GetCtrlMeasSysNew() const;  // the id for the new system: the app runs it
  ~MeasSysSelectorC();
  MeasSysSelectorC(const MeasSysSelectorC&) = delete;
  MeasSysSelectorC& operator=(const MeasSysSelectorC&) = delete;
  bool Names(const MeasSysControllerI*) const;  // one of the two controllers is this one

 private:
  GUI::AppBaseC* m_owner;
  int m_gpsId, m_tpsId;
};

// offers the key on both; DutchNormShared
struct MeasSysUtilC {
  static bool SetupMeasSysChange(GUI::ControllerC* gps, GUI::ControllerC* tps);
};
}
