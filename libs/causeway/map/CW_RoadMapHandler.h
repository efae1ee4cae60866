#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "map/MapCtrl.h"

namespace CW {
class RoadMapHandlerC {  // the design in the host's map
 public:
  enum MapStyleT { MS_ViewData, MS_Measurement };
  explicit RoadMapHandlerC(MapStyleT);
  virtual ~RoadMapHandlerC();
  OBS::SubjectC& GetMapTypeSubject();
  void SetGsvCtrl(GSV::GeospatialViewCtrlC*);
  void SetRoadJobDatabase(ODM::DbDatabaseC*);
  void SetupMap();
  void Fit();
  void SetCrossSectionCollection(ListT<CrossSectionC>*);
  bool IsDrawReversedXSec() const;  // in this order
  virtual void UpdateMap();
  virtual void OnChainageChecked(const RCL::ChainageC&);
  virtual void ConfigureGsv(GSV::GeospatialViewTypeT);

 protected:
  virtual void InitGsv();
  virtual void OnRoadConfigChanged(int, int);
  virtual void OnMapShown(int, int);
  virtual void OnGsvSelectionEventArrived(int, int);  // the data screens replace the next five
  virtual RCL::ChainageC GetChainage() const;
  virtual uint32_t GetSelectedLineId() const;
  virtual Ptr<RCL::LayerC> GetSelectedLayer() const;
  virtual size_t GetSelectedLayerIndex() const;
  virtual size_t GetLayerCount() const;
};
class StakeViewHelperC {  // set-out model -> the map's stake calculator
 public:
  explicit StakeViewHelperC(GSV::GeospatialViewCtrlC*);
  virtual ~StakeViewHelperC();
  virtual void Init();
  virtual void Draw();
  void Configure();
  CW_FLAG(Reverse)
  bool IsReverseKeyNeeded() const;

 protected:
  virtual int GetOrientationType() const = 0;
  virtual void ModifyStakeCalculatorResults();
};  // of the sensor: OrientateT
}
