#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "gui/Controller.h"

namespace ABL {
// Which measuring system is active: the total station or the GNSS receiver.
class SystemStateC {
 public:
  enum MeasSysT { MS_None = 0, MS_Gps = 1, MS_Tps = 2 };

  static constexpr uint16_t SS_MeasSys = 1;  // event of GetSubject()
  static SystemStateC* Instance();
  bool Query(int system) const;  // is this one active? MeasSysT
  bool Query1() const;           // GNSS; also the free function QuerySystemState()
  MeasSysT GetMeasSys() const;
  bool SetMeasSys(MeasSysT);  // false while locked; notifies after the change
  void GoBackTo(MeasSysT);    // that of the survey which is in front again: also while locked
  // The one in use last. While it is packed away, or its battery is changed, the other one stands in for it.
  void TakeOneThatIsThere();
  OBS::SubjectC& GetSubject();  // (SS_MeasSys, new value); (4000, 0) display masks changed

 private:
  void Take(MeasSysT);
  mutable std::optional<MeasSysT> m_measSys;
  OBS::SubjectC m_subject;
};

inline bool QuerySystemState() { return SystemStateC::Instance()->Query1(); }

// The measuring system cannot be changed while the application or controller that it was added to is in front.
class LockActiveMeasSysC : public GUI::ActivateListenerI {
 public:
  LockActiveMeasSysC();
  ~LockActiveMeasSysC() override;
  LockActiveMeasSysC(const LockActiveMeasSysC&) = delete;
  LockActiveMeasSysC& operator=(const LockActiveMeasSysC&) = delete;
  void OnActivated() override;
  void OnDeactivated() override;
  static bool IsLocked();

 private:
  bool m_inFront = false;
};

// A survey that may offer a key to go on with the other system.
class MeasSysControllerI {
 public:
  virtual ~MeasSysControllerI();
  void OfferMeasSysChange(bool);
  virtual bool IsMeasSysChangeOffered() const;  // true also when a selector names it

 private:
  bool m_offered = false;
};

// An owner's two surveys, one for each system. Member of the application or controller that owns them; they offer the
// key then.
class MeasSysSelectorC {
 public:
  MeasSysSelectorC(GUI::AppBaseC* owner, int gpsId, int tpsId);
  ~MeasSysSelectorC();
  MeasSysSelectorC(const MeasSysSelectorC&) = delete;
  MeasSysSelectorC& operator=(const MeasSysSelectorC&) = delete;

  // Before a survey is opened: the id that belongs to the system that is there; `otherwise` when none is active.
  int GetGnssTpsCtrl(int otherwise) const;
  // That controller closed with 1 because the user changed the system. The app then runs GetCtrlMeasSysNew.
  bool IsMeasSysChange(int closedId, int result) const;
  int GetCtrlMeasSysNew() const;
  bool Names(const MeasSysControllerI*) const;  // one of the two controllers is this one

 private:
  int GetCtrlOfActive(int otherwise) const;
  GUI::AppBaseC* m_owner;
  int m_gpsId, m_tpsId;
};

// The same for two surveys without a selector.
struct MeasSysUtilC {
  static bool SetupMeasSysChange(GUI::ControllerC* gps, GUI::ControllerC* tps);
};
}
