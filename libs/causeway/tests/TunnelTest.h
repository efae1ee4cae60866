#pragma once
#include "CausewayTest.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"

namespace CWT {
// A tunnel job with a design written as text
class TunnelTest : public CW::CausewayTest {
 protected:
  TunnelTest() { New("Tube"); }
  void New(const char* name) { job = ABL::AblTestC::NewJob(name, ABL::AppSystemInfoC::JM_TunnelJob); }
  static bool Load(TunnelBusinessC& business, const wchar_t* name = L"Tube") {
    for (const auto& layer : business.LoadLayers())
      if (layer.Name == StringC(name))
        return bool(business.LoadLayer(layer.UniqueId, ABL::AppSystemInfoC::JM_TunnelJob));
    return false;
  }
  static double Measure(TunnelBusinessC& business, const GMP::Point3DC& point) {
    const auto* values = business.CalculateProjection(point);
    return values ? values->GetDouble(CW::MVI_ActProfileDiff).GetDbl() : GMP::NaN();
  }
  void UseCrossSlopes() {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    RCL::LayerDataAccessorC data;
    data.Attach(job->FindFeature(L"Tube", 1u << ODM::DbFeatureC::FK_RoadLayer));
    data.SetUseSuperElevation(true);
    transaction.Commit();
  }
};
}

namespace CWT {
// The library as an application holds it: settings and task in reach, and a method of its own
template <class MethodT>
class TunnelStageT {
 public:
  TunnelStageT() {
    auto config = std::make_unique<CW::BusinessConfigC>(
        ODM::DbApplicationC::AT_Tunneling, std::make_unique<TunnelLoaderC>(), std::make_unique<MethodT>(),
        std::array{CW::MODEL_TunnelConfiguration, CW::MODEL_TunnelObjectWizard});
    method = static_cast<MethodT*>(config->GetSetoutMethodContainer()->GetActiveSetoutMethod());
    CW::ConfigContainerC::Instance()->AddConfig(std::move(config));
    CW::ModelManagerC::Instance()->AddModel(CW::MODEL_TunnelConfiguration, settings);
    CW::ModelManagerC::Instance()->AddModel(CW::MODEL_TunnelObjectWizard, task);
    CW::ModelManagerC::Instance()->AddModel(CW::MODEL_Road, MakePtr<CW::BusinessRoadModelC>());
  }
  const TunnelLayerC& GetLayer() const { return static_cast<const TunnelLayerC&>(*task->GetSelectedLayer()); }
  double Measure(const GMP::Point3DC& point) const {
    method->GetSetoutModel()->SetPt3D(CW::MVI_MeasPoint, point);
    method->CalculateAll();
    return method->GetSetoutModel()->GetDouble(CW::MVI_ActProfileDiff).GetDbl();
  }

 private:
  CW::ContextC m_context;
  CW::ContextScopeC m_scope{m_context};

 public:
  Ptr<TunnelConfigModelC> settings = MakePtr<TunnelConfigModelC>();
  Ptr<TunnelObjectWizardModelC> task = MakePtr<TunnelObjectWizardModelC>();
  MethodT* method;
};
}
