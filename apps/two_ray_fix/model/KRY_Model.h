#pragma once
#include "app/Helpers.h"
#include "config/KRY_ConfigModel.h"
#include "measure/SurveyModel.h"
#include "model/KRY_Intersection.h"

namespace KRY {
enum ModelEventT { EV_DataChanged = 2000 };

// The survey model with the intersected points of the job. Every change is written to the job first: it is there and in
// memory, or in neither, and the user knows why.
class TwoRayFixModelC : public TBL::SurveyModelC {
 public:
  explicit TwoRayFixModelC(Ptr<ConfigModelC>);
  ~TwoRayFixModelC() override;

  const ConfigModelC& GetConfigModel() const { return *m_config; }
  IntersectionContainerC& GetIntersectContainer() { return m_container; }
  const IntersectInfoC* GetCurrent() const { return m_container.GetCurrent(); }
  void SetApplicationRef(const ODM::DbApplicationRefC& application) { m_application = application; }
  OBS::SubjectC& GetDataChangedNotifier() { return m_notifier; }
  void NotifyDataChanged() { m_notifier.Notify(EV_DataChanged); }
  void WriteLog() const;  // once the current point has a position

  void ReadJob();  // at the start, and after edits by others

  void Calculate(IntersectInfoC&) const;                     // and tells what could not be computed
  StringC GetToleranceWarning(const IntersectInfoC&) const;  // empty within the tolerances, or when they are not used
  static bool WriteToJob(const std::function<bool(ODM::DbDatabaseC&)>&);  // one transaction; false takes all of it back

  bool SwitchUse(const StringC& pointId, size_t observation, bool ObservationDataC::*angle);
  bool DeleteObservation(const StringC& pointId, size_t observation);  // with the last one the point goes
  bool MoveObservation(const StringC& pointId, size_t observation, const StringC& newId);
  bool DeletePoint(const StringC& pointId);
  bool RenamePoint(const StringC& pointId, const StringC& newId);

 private:
  IntersectInfoC GetCopy(const StringC& pointId) const;
  void CalculateAndWarn(IntersectInfoC&) const;
  void OnConfigNotify(int event, int);

  Ptr<ConfigModelC> m_config;
  IntersectionContainerC m_container;
  ODM::DbApplicationRefC m_application;
  OBS::SubjectC m_notifier;
  OBS::ObserverC m_configEvents;
};
}
