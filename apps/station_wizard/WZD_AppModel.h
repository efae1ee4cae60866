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

  // ---- Prisms by number, in the order of measuring. Each keeps its number as long as it lives. The targets of the
  // resection are these prisms themselves: whatever the user changes over the results, he changes here

  const std::map<unsigned, std::shared_ptr<Reflector>>& GetReflectors() const { return m_reflectors; }
  unsigned GetNextNumber() const;
  std::shared_ptr<Reflector> AddReflector(const TPI::MeasDataC&, const SDI::PositionC& measured, bool byHand);
  void RemoveLastReflector();
  bool IsAlreadyMeasured(const SDI::PositionC&) const;  // within 0.15 m of one of them
  bool IsNearFirstReflector(const SDI::PositionC&) const;

  void DeleteImages();   // their pictures, when there is no station
  void ReleaseImages();  // of those that are no targets: they belong to the station alone

  // ---- The station

  // Compares the prisms with the known points of the job that knows most of them. Of equals that which fits clearly
  // better, else the first: later ones may have older copies of its marks, or those of a former coordinate system. Two
  // prisms, though, may fit by chance: when two jobs have them in different places, none is found. The measuring job
  // counts, too: the user may have chosen another to stake it out.
  // SR_Found: the resection has those that were found. They bear the names of their known points. Else it is as it was.
  TechnicalPointSearcher::ResultT LocateReflectors(std::vector<ODM::DbDatabaseC*>, GUIEx::ProgressI*);
  const ODM::DbErrorC* GetSearchError() const { return m_searcher.GetError(); }  // of SR_DbError
  void Calculate();                                                              // by the settings
  ResectionTargetList GetTargetsByHand();                                        // at which the user has aimed
  // Back from the results to the prisms: those that are no targets go.
  void KeepMatchedReflectors();

  // ---- Searches

  // After a new station: later searches pass over its prisms, or over none. False: the instrument did not take it.
  bool SetSFFilter() const;
  std::vector<TPI::PrismSearchConfigC::RegionC>& GetSFTargets() { return m_scanned; }  // of the last scan

 private:
  void ReduceSights();
  bool IsTarget(const std::shared_ptr<Reflector>&);
  void ShowReflectors();  // in the resection, for the map
  const Ptr<AppConfigModel> m_config;
  Resection m_computation;
  TechnicalPointSearcher m_searcher;
  std::map<unsigned, std::shared_ptr<Reflector>> m_reflectors;
  std::set<std::shared_ptr<ResectionTarget>> m_byHand;
  std::set<std::shared_ptr<Reflector>> m_found;  // which of them. The user has removed those that are no targets
  std::vector<TPI::PrismSearchConfigC::RegionC> m_scanned;
};
}
