#pragma once
#include "app/Registry.h"
#include "base/Std.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"

namespace CW {
struct RoadBusinessConfig {
  enum ProjectionTypeT { PT_Vertical = 1, PT_Perpendicular };

  struct RoadCfg {
    double WorkingCorridor = 200;  // metres beside the centreline; the tunnel has it too
    ProjectionTypeT ProjectionType = PT_Vertical;
  } Road;

  struct TunnelCfg {
    enum ProfileDefinitionT { TP_Vertical, TP_Perpendicular } ProfileDefinition = TP_Vertical;
  } Tunnel;
};

// A layer to choose. Without a chainage line: no name, and 0.
struct CWLayerData {
  uint32_t UniqueId = 0;
  StringC Name, CentrelineName;
  int CentrelineId = 0;
  double ChainageMin = 0, ChainageMax = 0;
  size_t StringlineCount = 0;
};

// How far along its line a chainage lies. One that an equation leaves out lies where that stands, one beyond an end
// there. NaN: the line has none
double FindDistance(const RCL::StringlineC&, double chainage);

// What road and tunnel have in common. Each object works in a context of its own, so several don't disturb each other,
// nor the screens of the library. Nothing here shows a message.
class BusinessBaseC : public ABL::BusinessI {
 public:
  virtual bool SetConfig(const RoadBusinessConfig&) = 0;
  virtual RoadBusinessConfig GetConfig() const = 0;
  std::vector<CWLayerData> LoadLayers();
  static void ReadLayers(std::vector<CWLayerData>&);  // of the context in force
  // 0: the layer that was chosen last in the job. The points that follow are compared with it, also
  // when another job comes into use; null: there is none, or it has no centreline
  virtual Ptr<RCL::LayerC> LoadLayer(uint32_t uniqueId, ABL::AppSystemInfoC::JobModeT);
  // The design at right angles to the centreline, in space; null: not there
  virtual Ptr<GMP::PolycurveC> CalculateCrossSection(const RCL::ChainageC&);
  SetoutModelC* GetSetoutModel();

 protected:
  // For constructors, with a scope of the context: the one method becomes the active one of a new configuration.
  // Settings and task (both null: none) are known under the ids of the configuration
  bool SetUp(std::unique_ptr<ConfigI>, const Ptr<GUI::ModelC>& settings, const Ptr<GUI::ModelC>& task);
  // With a scope of the context. Reads the design again when its job has changed. False: the loaded layer has gone
  bool UpdateLayer();
  // mutable: asking needs the context, too
  mutable ContextC m_context;

 private:
  StringC m_layerName;  // a design that comes again has other ids
};

// The configuration of a business object: one loader, one method.
class BusinessConfigC : public ConfigI {
 public:
  BusinessConfigC(uint32_t applId, std::unique_ptr<RCL::LoaderC>, std::unique_ptr<SetoutMethodI>,
                  std::array<ModelIdT, 2> modelIds);
  ~BusinessConfigC() override;
  RCL::LoaderC* GetLoader() override;
  uint32_t GetApplId() const override;
  SetoutMethodContainerC* GetSetoutMethodContainer() override;
  bool IsSetoutTypeAvailable(int setoutType) const override;
  uint32_t GetModelId(int kind) const override;

 private:
  uint32_t m_applId;
  int m_setoutType;
  std::array<ModelIdT, 2> m_modelIds;
  std::unique_ptr<RCL::LoaderC> m_loader;
  std::unique_ptr<SetoutMethodContainerC> m_methods;
};

// Stands where the screens have an instrument: points come from the caller.
class BusinessRoadModelC : public RoadModelC {
 public:
  BusinessRoadModelC() { m_isContinuous = true; }
  void AttachMeasurementObserver() override {}
  bool GetStationPosition(GMP::Point3DC&) const override { return false; }
  float GetTargetHeight() const override { return 0; }
  float GetVerticalOffset() const override { return 0; }
};

// Business 5000: how far points lie from the layer of a road.
class RoadBusinessC : public BusinessBaseC {
 public:
  RoadBusinessC();
  ~RoadBusinessC() override;
  bool SetConfig(const RoadBusinessConfig&) override;
  RoadBusinessConfig GetConfig() const override;
  // The values of the point, until the next one; ItemIdT says which there are. Null: no layer is loaded, or it has gone
  const SetoutModelC* CalculateProjection(const GMP::Point3DC&);
};
}

namespace CWT {
class DtmCreatorProgressI {
 public:
  virtual ~DtmCreatorProgressI();
  virtual bool ReportProgress(float percent, uint32_t triangles) = 0;  // false: stop
};

// Business 5001: how far points lie from the profile of a tunnel, and its surface.
class TunnelBusinessC : public CW::BusinessBaseC {
 public:
  enum StatusT { DTM_Made, DTM_OutOfMemory, DTM_DiskFull, DTM_NotMade, DTM_Stopped };

  struct CreationResult {
    StatusT Status = DTM_NotMade;
    double Chainage = 0;  // of the first profile
    StringC DtmJobName;   // the unique one
    ABL::AppSystemInfoC::eDevicesT DtmJobDevice = {};
    bool HasGaps = false;  // where the design has no profile, or none that can be computed
  };

  TunnelBusinessC();
  ~TunnelBusinessC() override;
  bool SetConfig(const CW::RoadBusinessConfig&) override;
  CW::RoadBusinessConfig GetConfig() const override;
  Ptr<RCL::LayerC> LoadLayer(uint32_t uniqueId, ABL::AppSystemInfoC::JobModeT) override;
  Ptr<GMP::PolycurveC> CalculateCrossSection(const RCL::ChainageC&) override;  // with all shifts of the task
  // The values of the point, until the next one: chainage (MVI_ActSta), offset and height from the axis
  // (MVI_ActHosPntCtl, MVI_ActVosPntCtl), distance from the profile, positive outside (MVI_ActProfileDiff), and the
  // nearest place on it (MVI_ProfilePoint3D). Null: no layer is loaded
  const CW::SetoutModelC* CalculateProjection(const GMP::Point3DC&, bool dropLineInfo = true);
  // The surface of the design as a terrain model in a job of its own, within 5 mm. One that was made of the same design
  // is used again. Equal chainages: the whole tunnel. Without a progress object it runs to its end
  CreationResult CreateDtm(DtmCreatorProgressI*, double begin, double end);
};
}
