#pragma once
#include "app/AppSystemInfo.h"
#include "app/SystemState.h"
#include "gui/Controller.h"
#include "measure/IdGenerator.h"
#include "measure/MeasResults.h"

namespace ABL {
enum class ExistingT { Ask, Average, Overwrite };  // what becomes of an id that was measured before

// What both measuring bases have in common. The one activated last has the instrument; when it goes, the one beneath it
// again.
class MeasBaseC {
 public:
  virtual ~MeasBaseC();
  static MeasBaseC* GetTop();
  // Where no survey is open: this instrument, if it is there alone or was in use last.
  static void TakeIfThere(SystemStateC::MeasSysT);
  virtual SurveyModelC* GetModelOfBase() const = 0;
  virtual SystemStateC::MeasSysT GetSystemOfBase() const = 0;
  virtual void TakeInstrument() = 0;  // came to the top again
  virtual void LeaveInstrument() {}   // another one came above it
  virtual void CheckStation() {}      // an app or the main menu in front has gone
  virtual void RefreshKeys() = 0;     // an instrument was switched on or off
  virtual bool HoldsJob() const = 0;  // what it measures now is to be stored
  void Enter();
  void Leave();
  bool IsTop() const { return GetTop() == this; }
  bool IsInFront() const;  // no other app covers the one that it measures for

  IdGeneratorC* GetIdGenerator();  // of measured points
  void RenewPointId();             // the job is another one, or has more points

  static void SetStateOf(SurveyModelC& model, int state) { model.m_measState = state; }
  template <class ModelT>
  static void TellPosition(ModelT& model, int handle = 0) {
    model.GetPositionSubject().Notify(SE_MeasPosition, handle);
    model.NotifySurvey(SE_MeasPosition, handle);
  }
  static void Arm(MeasResultsC&, SurveyModelC&);
  static bool IsPointIdMissing(SurveyModelC*);  // tells the user, too

  // The keys of a survey that is ready for the next point: another kind of id, and the other instrument.
  void OfferKeysOfReady(GUI::ControllerC&, GUI::FunctionKeyI* owner, const MeasSysControllerI&) const;
  // The survey with the other instrument goes on with the id, the code and the notes that the user has chosen.
  void ChangeSystem(GUI::ControllerC*);
  void CloseAfterOnePoint(GUI::ControllerC*) const;  // where the survey model wants no more
  struct HandoverS {
    Ptr<SurveyModelC> model;
    StringC typedId;
  };
  static HandoverS TakeHandover();
  static void HandOver(HandoverS, GUI::ControllerC& closed);  // to the survey that opens when that one is closed

 private:
  SystemStateC::MeasSysT GetOtherSystem() const;  // than that of this survey, whatever is active meanwhile
  void TakeOver();
  void TakeJob();
  void OnJob(int role, int before);
  void OnAppClosed(int, int);
  void OnUncovered(int, int);
  std::unique_ptr<IdGeneratorC> m_generator;
  GUI::ApplicationC* m_app = nullptr;  // that it measures for
  ODM::DbDatabaseInfoC m_job;          // whose codes it has
  OBS::ObserverC m_onJob{this, &MeasBaseC::OnJob}, m_onAppClosed{this, &MeasBaseC::OnAppClosed},
      m_onUncovered{this, &MeasBaseC::OnUncovered}, m_onPower{[this](int, int) { RefreshKeys(); }};
};

ODM::DbCodeDescriptorRefC FindPointCode(ODM::DbDatabaseC&, const StringC& name);  // null: there is none
ODM::DbApplicationRefC CreateApplicationRecord(const StringC& name, int kind, int appId, int version);
std::unique_ptr<GUI::ControllerC> CreatePointEditor(SurveyModelC*);

// Before a point is stored. The id of a known point, as a station is one, stands for one place: asks, too, when the
// measured one lies elsewhere, beyond the limit of averages.
bool CheckPointId(const SurveyModelC&);

// The answer to "this id exists", kept from the check to the store.
ExistingT TakeAnswer(const StringC& id, const ODM::DbDatabaseC* job);
void KeepAnswer(const StringC& id, const ODM::DbDatabaseC* job, ExistingT);
}
