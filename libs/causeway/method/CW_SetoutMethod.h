#pragma once
#include "base/Std.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "map/Values.h"

namespace CW {
class SetoutMethodI : public GUI::ModelHandlerC {  // computes the values of its model
 public:
  SetoutMethodI(std::unique_ptr<InfoPageConfigC>, std::unique_ptr<MenuConfigC>);
  ~SetoutMethodI() override;
  SetoutModelC* GetSetoutModel() const;
  int GetSetoutType() const;
  InfoPageConfigC* GetInfoPageConfig() const;
  MenuConfigC* GetExtraMenuConfig() const;
  virtual void Init();
  virtual void CalculateAll();  // the cycle: projection, cut, own results, event 5001
  virtual int CalcDesignPoint(bool dropLineInfo) = 0;
  virtual int SetDefChainageToDefCoords();  // ResultT. The point at the defined chainage
  virtual bool Activate();
  virtual void Deactivate();
  virtual void OnRoadModelChanged(int event, int value);
  virtual void IgnoreMessages(bool);
  virtual void ModifyPlot();
  virtual bool CalcVectorToApplyMeasCoord(const GMP::Point3DC&, GMP::VectorC&, RCL::DoubleC*, RCL::DoubleC*);
  virtual bool CalcDefaultDefChainage(RCL::ChainageC&);
  virtual bool CalcShifts(const RCL::ChainageC&) const;
  virtual bool CalculateCogoPointAlongWorkingLine(const RCL::ChainageC&, const RCL::DoubleC& offset,
                                                  const RCL::DoubleC& height, bool, GMP::Point3DC&,
                                                  RCL::DoubleC& direction);
  bool IncDefChainage() const;
  bool DecDefChainage() const;
  bool SetDefChainageToCurrent() const;
  bool IsIgnoreMessages() const;
  bool StoreRoadConfig();
  ListT<RCL::Polyline3DInfoI>& GetPolyline3DInfoCollection();
  void SetActiveViewType(GSV::GeospatialViewTypeT);
  void InvalidatePolyline3DInfo();
  void OnManualHeightChanged();
  void BackupSettingsOnStakePoint();
  void RestoreSettingsExitStakePoint();

 protected:
  virtual void CalcMethodResults() = 0;
  virtual void CalculateBasicPointResults(const GMP::Point3DC&, SetoutModelC*);
  virtual void CalculateAdditionalCLResults(const GMP::Point3DC&, SetoutModelC*);
  virtual void HandleCutLayerResult();
  virtual void HandleProjToCtlResult(const Ptr<RCL::Project3DResultC>&);
  virtual void HandleChainageChange(RCL::ChainageC&, RCL::DoubleC& distance, const Ptr<RCL::Project3DResultC>&);
  virtual bool IsCheckLineExtensions() const;
  virtual bool GetChainageAlongCentreline(RCL::ChainageC&) const;

 private:
  struct DataS;
  std::unique_ptr<DataS> m;
};
class SetoutMethodContainerC {
 public:
  virtual ~SetoutMethodContainerC();
  bool AddSetoutMethod(std::unique_ptr<SetoutMethodI>);
  bool SetActiveSetoutMethod(int setoutType);
  uint16_t GetSetoutMethodCount() const;
  SetoutMethodI* GetSetoutMethodByIndex(uint16_t) const;
  SetoutMethodI* GetSetoutMethodById(int setoutType) const;
  SetoutMethodI* GetActiveSetoutMethod() const;
};
}
