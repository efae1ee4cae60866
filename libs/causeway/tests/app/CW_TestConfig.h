#pragma once
#include "base/Std.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_PanelInfo.h"
#include "causeway/config/CW_RoadConfigController.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/tunnel/CWT_TunnelLayer.h"

namespace CW {
// What a road application gives the library: here the two methods for layers, and those for lines and slopes.
class RoadTestConfigC : public ConfigI {
 public:
  RoadTestConfigC();
  ~RoadTestConfigC() override;
  RCL::LoaderC* GetLoader() override { return &m_loader; }
  uint32_t GetApplId() const override { return ODM::DbApplicationC::AT_Causeway; }
  SetoutMethodContainerC* GetSetoutMethodContainer() override { return &m_methods; }
  bool IsSetoutTypeAvailable(int setoutType) const override { return m_methods.GetSetoutMethodById(setoutType); }
  uint32_t GetModelId(int kind) const override { return kind == 0 ? MODEL_RoadConfig : MODEL_ObjectWizard; }
  PanelInfoC* GetPanelInfo() override { return &m_panels; }
  PanelInfoViewEditC* GetPanelInfoViewEdit() override { return &m_dataPanels; }
  std::unique_ptr<GUI::ControllerC> CreateConfigurationController(int) override {
    return std::make_unique<RoadConfigControllerC>(RoadConfigControllerC::OPT_Chords);
  }

 protected:
  explicit RoadTestConfigC(std::vector<std::unique_ptr<SetoutMethodI>>);

 private:
  RoadLoaderC m_loader;
  SetoutMethodContainerC m_methods;
  PanelInfoC m_panels;
  PanelInfoViewEditC m_dataPanels;
};

// Its screens are called as their kind of set-out.
class TunnelPanelInfoC : public PanelInfoC {
 public:
  const StringC& GetTitle(int panelId) override;

 private:
  StringC m_name;
};

// A tunnel application: staking and checking a profile, and points on the face.
class TunnelTestConfigC : public RoadTestConfigC {
 public:
  TunnelTestConfigC();
  RCL::LoaderC* GetLoader() override { return &m_tunnelLoader; }
  uint32_t GetApplId() const override { return ODM::DbApplicationC::AT_Tunneling; }
  PanelInfoC* GetPanelInfo() override { return &m_tunnelPanels; }
  uint32_t GetModelId(int kind) const override {
    return kind == 0 ? MODEL_TunnelConfiguration : MODEL_TunnelObjectWizard;
  }

 private:
  CWT::TunnelLoaderC m_tunnelLoader;
  TunnelPanelInfoC m_tunnelPanels;
};

// Between the simulated total station and the set-out
class TpsRoadModelC : public RoadModelC {
 public:
  bool GetStationPosition(GMP::Point3DC&) const override;
  float GetTargetHeight() const override;
  float GetVerticalOffset() const override;

 protected:
  void OnMeasurementReceived(int event, int value) override;
};

// The same for the receiver, which has no station and never stops
class GpsRoadModelC : public RoadModelC {
 public:
  GpsRoadModelC() { m_isContinuous = true; }
  bool GetStationPosition(GMP::Point3DC&) const override { return false; }
  float GetTargetHeight() const override;
  float GetVerticalOffset() const override { return 0; }
};
}
