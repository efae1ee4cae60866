#pragma once
#include "app/Registry.h"
#include "base/Std.h"
#include "causeway/config/CW_Config.h"

namespace CW {
struct RoadBusinessConfig {
  enum ProjectionTypeT { PT_Vertical = 1, PT_Perpendicular };
  struct RoadCfg {
    double WorkingCorridor = 200;
    ProjectionTypeT ProjectionType = PT_Vertical;
  } Road;
  struct TunnelCfg {
    enum ProfileDefinitionT { TP_Vertical, TP_Perpendicular } ProfileDefinition = TP_Vertical;
  } Tunnel;
};
struct CWLayerData {
  uint32_t UniqueId = 0;
  StringC Name, CentrelineName;
  int CentrelineId = 0;
  double ChainageMin = 0, ChainageMax = 0;
  size_t StringlineCount = 0;
};
class BusinessBaseC : public ABL::BusinessI {  // what both share
 public:
  virtual bool SetConfig(const RoadBusinessConfig&) = 0;
  virtual RoadBusinessConfig GetConfig() const = 0;
  std::vector<CWLayerData> LoadLayers();
  static void ReadLayers(std::vector<CWLayerData>&);
  Ptr<RCL::LayerC> LoadLayer(uint32_t uniqueId, ABL::AppSystemInfoC::JobModeT);
  Ptr<GMP::PolycurveC> CalculateCrossSection(const RCL::ChainageC&);
  SetoutModelC* GetSetoutModel();  // null: none. The layer is selected
 protected:
  ContextC m_context;
};
class RoadBusinessC : public BusinessBaseC {  // business 5000
 public:
  RoadBusinessC();
  ~RoadBusinessC() override;
  bool SetConfig(const RoadBusinessConfig&) override;
  RoadBusinessConfig GetConfig() const override;
  const SetoutModelC* CalculateProjection(const GMP::Point3DC&);
};
}
namespace CWT {
class DtmCreatorProgressI {
 public:
  virtual ~DtmCreatorProgressI();
  virtual bool ReportProgress(float percent, uint32_t triangles) = 0;
};                                                  // false: stop
class TunnelBusinessC : public CW::BusinessBaseC {  // business 5001
 public:
  enum StatusT { DTM_Made, DTM_NoJob, DTM_JobError, DTM_NotMade, DTM_Stopped };
  struct CreationResult {
    StatusT Status = DTM_NotMade;
    double Chainage = 0;
    StringC DtmJobName;
    ABL::AppSystemInfoC::eDevicesT DtmJobDevice = {};
  };  // chainage: of the first profile
  TunnelBusinessC();
  ~TunnelBusinessC() override;
  bool SetConfig(const CW::RoadBusinessConfig&) override;
  CW::RoadBusinessConfig GetConfig() const override;
  const CW::SetoutModelC* CalculateProjection(const GMP::Point3DC&, bool dropLineInfo);
  CreationResult CreateDtm(DtmCreatorProgressI*, double begin, double end);
};  // null: no progress. Equal chainages: the whole tunnel
}
namespace CW {
struct BusinessFactoriesC {
  ABL::BusinessFactoryC<RoadBusinessC, 5000> Road;
  ABL::BusinessFactoryC<CWT::TunnelBusinessC, 5001> Tunnel;
};
}  // one static object in each app library that uses them
