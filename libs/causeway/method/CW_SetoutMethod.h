#pragma once
#include "base/Std.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "map/Values.h"

namespace CW {
// Computes the values of its model from the measured point, for one kind of set-out. Derived classes give the model
// (SetModel) and their own part of the calculation.
class SetoutMethodI : public GUI::ModelHandlerC {
 public:
  SetoutMethodI(std::unique_ptr<InfoPageConfigC>, std::unique_ptr<MenuConfigC>);
  ~SetoutMethodI() override;
  SetoutModelC* GetSetoutModel() const;
  int GetSetoutType() const;
  InfoPageConfigC* GetInfoPageConfig() const;
  MenuConfigC* GetExtraMenuConfig() const;

  // ---- Calculation

  virtual void Init();          // warnings come again
  virtual void CalculateAll();  // projection, section, own results, guidance: all from the measured point
  // The point at the defined chainage; ResultT. Without the cached elements when they may have changed
  virtual int CalcDesignPoint(bool dropLineInfo) = 0;
  virtual int SetDefChainageToDefCoords();               // base: CW_NotOffered
  virtual bool CalcShifts(const RCL::ChainageC&) const;  // into the model; false: a shift has no value there
  // The alignment's values for any point, into any model
  virtual void CalculateBasicPointResults(const GMP::Point3DC&, SetoutModelC*);
  virtual bool CalcDefaultDefChainage(RCL::ChainageC&);  // where the instrument stands
  // A place beside the working line, and the direction across the centreline there (mathematical, to the right)
  virtual bool CalculateCogoPointAlongWorkingLine(const RCL::ChainageC&, const RCL::DoubleC& offset,
                                                  const RCL::DoubleC& height, bool alongSecondLine, GMP::Point3DC&,
                                                  RCL::DoubleC& direction);
  virtual bool CalcVectorToApplyMeasCoord(const GMP::Point3DC&, GMP::VectorC&, RCL::DoubleC*, RCL::DoubleC*);
  virtual void ModifyPlot();  // adds to the section what lies around the road
  void InvalidatePolyline3DInfo();
  ListT<RCL::Polyline3DInfoI>& GetPolyline3DInfoCollection();  // of the last projection

  // ---- While it is in use

  virtual bool Activate();  // calculates with each measurement. False: another kind of set-out is active
  virtual void Deactivate();
  virtual void OnRoadModelChanged(int event, int value);  // EventT
  virtual void IgnoreMessages(bool);                      // shows none, and asks nothing
  bool IsIgnoreMessages() const;
  void SetActiveViewType(GSV::GeospatialViewTypeT);
  bool IncDefChainage() const;
  bool DecDefChainage() const;
  bool SetDefChainageToCurrent() const;
  void OnManualHeightChanged();
  bool StoreRoadConfig();
  // Around the staking of one single point, which has settings of its own until another chainage is staked
  bool BackupSettingsOnStakePoint();     // false: another such point was staked before, and its backup stays
  bool RestoreSettingsExitStakePoint();  // false: there was no such point
  void KeepTyped(int item);              // of its settings: counts for the next ones, too

 protected:
  virtual void CalcMethodResults() = 0;
  // Where a line lies above itself the foot that is the least apart counts. NaN: heights are missing
  virtual double GetSeparation(const GMP::Point3DC&, const RCL::Project3DResultC& foot) const;
  virtual void CalculateAdditionalCLResults(const GMP::Point3DC& onCentreline, SetoutModelC*);
  virtual void HandleCutLayerResult();
  virtual void HandleProjToCtlResult(const Ptr<RCL::Project3DResultC>&);
  virtual void HandleChainageChange(RCL::ChainageC&, RCL::DoubleC& distance, const Ptr<RCL::Project3DResultC>&);
  virtual bool IsCheckLineExtensions() const;
  virtual bool GetChainageAlongCentreline(RCL::ChainageC&) const;  // false: it has none there
  void HandleShiftResult(bool isComputed);
  bool CalculateAlignment(SetoutModelC&);  // place on the centreline, sections and shifts. False: there is none
  bool CalcHeightOnDtm(const GMP::Point3DC&, RCL::DropResultC&, size_t dtm) const;

 private:
  struct DataS;
  struct ProjectionS;
  using FootT = Ptr<RCL::Project3DResultC>;
  FootT Project(const RoadStringlineC&, const GMP::Point3DC&, ListT<RCL::Polyline3DInfoI>&,
                const RCL::DoubleC* reference = nullptr) const;
  FootT ProjectInDirection(const RoadStringlineC&, const GMP::Point3DC&, const RCL::DoubleC& reference,
                           RCL::DoubleC& offset);
  bool IsInDirectionMode() const;
  RCL::DoubleC GetOffsetDirection(const RCL::DoubleC& definedDistance, const RCL::DoubleC& tangent);
  void CutSections(SetoutModelC&, const GMP::LineC&, const RCL::ChainageC&);
  void FillAlignmentResults(SetoutModelC&, const RoadStringlineC&, const FootT&, const RCL::DoubleC& height) const;

  void CalcHeightsOnDtms(const GMP::Point3DC&, SetoutModelC& target) const;
  struct LimitsS;
  std::optional<LimitsS> GetRoadLimits() const;
  void AddSurroundings(CrossSectionC&, const GMP::LineC& normal, const LimitsS&, bool withDtm) const;
  void AddCurrentTriangle(CrossSectionC&, const GMP::LineC& normal) const;

  void ProjectPointToSecondLine(const GMP::Point3DC&);
  void CheckLineExtensionResults(RoadStringlineC& centreline, const FootT&, RoadStringlineC* second,
                                 RoadStringlineC* first);
  void UpdateExtendStatus(RoadStringlineC&, RCL::ExtStatusT horizontal, RCL::ExtStatusT vertical) const;
  std::unique_ptr<DataS> m;
};

class SetoutMethodContainerC {
 public:
  virtual ~SetoutMethodContainerC();
  bool AddSetoutMethod(std::unique_ptr<SetoutMethodI>);  // false: there is one of this kind
  bool SetActiveSetoutMethod(int setoutType);            // ends the former one; the caller activates. 0: none
  uint16_t GetSetoutMethodCount() const;
  SetoutMethodI* GetSetoutMethodByIndex(uint16_t) const;
  SetoutMethodI* GetSetoutMethodById(int setoutType) const;
  SetoutMethodI* GetActiveSetoutMethod() const;

 private:
  std::vector<std::unique_ptr<SetoutMethodI>> m_methods;
  int m_active = 0;
};
}
