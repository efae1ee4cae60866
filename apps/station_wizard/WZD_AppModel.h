#pragma once
#include "config/WZD_AppConfig.h"
#include "resection/WZD_ResectionResultsModel.h"
#include "resection/WZD_TechnicalPointSearcher.h"

namespace WZD {
// The prisms that were measured around the instrument, and the station that follows from them.
class AppModel : public ResectionResultsModel {
 public:
  explicit AppModel(Ptr<AppConfigModel>);
  AppConfigModel* GetConfigModel() const { return m_config.p; }

  // ---- Prisms, in the order of measuring. Each keeps its number "1", "2", ... as long as it lives

  const std::vector<std::shared_ptr<Reflector>>& GetReflectors() const { return m_reflectors; }
  unsigned GetNextNumber() const;
  std::shared_ptr<Reflector> AddReflector(const TPI::MeasDataC&, const SDI::PositionC& measured);
  void RemoveLastReflector();
  bool IsAlreadyMeasured(const SDI::PositionC&) const;  // within 0.15 m of one of them
  bool IsNearFirstReflector(const SDI::PositionC&) const;

  void DeleteImages();  // their pictures, when there is no station

  // ---- The station

  // SR_Found: the resection has the targets. They bear the names of their known points. Else it is as it was.
  TechnicalPointSearcher::ResultT LocateReflectors(ODM::DbDatabaseC*, GUIEx::ProgressI*);
  const ODM::DbErrorC* GetSearchError() const { return m_searcher.GetError(); }  // of SR_DbError
  void Calculate();                                                              // by the settings
  // Back from the results to the prisms: those without a target go. The others keep what the user has made of them.
  void KeepMatchedReflectors();

  // ---- Searches

  // After a new station: later searches pass over its prisms. False: the instrument did not take it.
  bool AddReflectorsToSFFilter() const;
  std::vector<TPI::PrismSearchConfigC::RegionC>& GetSFTargets() { return m_scanned; }  // of the last scan

 private:
  void SetSight(Reflector&, const SDI::TPSMeasDataC&) const;
  void TakeUsersChanges();
  bool IsUsed(const std::shared_ptr<ResectionTarget>&);  // false: the user has removed it from the results
  void ReduceDistances();
  void ShowReflectors();  // in the resection, for the map
  const Ptr<AppConfigModel> m_config;
  Resection m_computation;
  TechnicalPointSearcher m_searcher;
  std::vector<std::shared_ptr<Reflector>> m_reflectors;
  std::map<const Reflector*, std::shared_ptr<ResectionTarget>> m_targets;  // of the last search
  std::vector<TPI::PrismSearchConfigC::RegionC> m_scanned;
};
}
