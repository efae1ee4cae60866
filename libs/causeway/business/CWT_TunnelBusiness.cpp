#include "causeway/business/CW_Business.h"
#include "causeway/dtm/CWT_DtmCreator.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"

namespace CWT {
namespace {
CW::ObjectWizardModelC* GetTask() { return CW::ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }
TunnelSetoutMethodI* GetMethod() {
  return dynamic_cast<TunnelSetoutMethodI*>(CW::ConfigContainerC::Instance()->GetActiveSetoutMethod());
}
CW::RoadConfigModelC* GetSettings() { return CW::ConfigContainerC::Instance()->GetActiveRoadConfigModel(); }
}

TunnelBusinessC::TunnelBusinessC() {
  const CW::ContextScopeC scope(m_context);
  SetUp(std::make_unique<CW::BusinessConfigC>(ODM::DbApplicationC::AT_Tunneling, std::make_unique<TunnelLoaderC>(),
                                              std::make_unique<InspectMethodC>(),
                                              std::array{CW::MODEL_TunnelConfiguration, CW::MODEL_TunnelObjectWizard}),
        MakePtr<TunnelConfigModelC>(), MakePtr<TunnelObjectWizardModelC>());
}
TunnelBusinessC::~TunnelBusinessC() = default;

bool TunnelBusinessC::SetConfig(const CW::RoadBusinessConfig& config) {
  const CW::ContextScopeC scope(m_context);
  CW::RoadConfigModelC* settings = GetSettings();
  return QTN_ASSERT(settings) &&
         settings->SetItemVal(TunnelConfigModelC::MI_dWorkingCorridor, config.Road.WorkingCorridor) &&
         settings->SetItemVal(TunnelConfigModelC::MI_nTunnelProfileType, short(config.Tunnel.ProfileDefinition));
}
CW::RoadBusinessConfig TunnelBusinessC::GetConfig() const {
  const CW::ContextScopeC scope(m_context);
  CW::RoadBusinessConfig config;
  const CW::RoadConfigModelC* settings = GetSettings();
  if (!QTN_ASSERT(settings)) return config;
  settings->GetItemVal(TunnelConfigModelC::MI_dWorkingCorridor, config.Road.WorkingCorridor);
  using TunnelT = CW::RoadBusinessConfig::TunnelCfg;
  config.Tunnel.ProfileDefinition = IsProfileSquare() ? TunnelT::TP_Perpendicular : TunnelT::TP_Vertical;
  return config;
}

Ptr<RCL::LayerC> TunnelBusinessC::LoadLayer(uint32_t uniqueId, ABL::AppSystemInfoC::JobModeT mode) {
  const auto layer = PtrCast<TunnelLayerC>(BusinessBaseC::LoadLayer(uniqueId, mode));
  const CW::ContextScopeC scope(m_context);
  if (!layer || layer->GetProfileDirection() != 0) return layer;
  layer->DetermineProfileDirection();
  layer->StoreProfileDirection();
  GetTask()->GetLayerFromDb();  // the job has changed by that
  return GetTask()->GetSelectedLayer();
}

const CW::SetoutModelC* TunnelBusinessC::CalculateProjection(const GMP::Point3DC& point, bool dropLineInfo) {
  const CW::ContextScopeC scope(m_context);
  TunnelSetoutMethodI* method = GetMethod();
  if (!QTN_ASSERT(method) || !UpdateLayer()) return nullptr;
  if (dropLineInfo) method->InvalidatePolyline3DInfo();
  method->GetSetoutModel()->SetPt3D(CW::MVI_MeasPoint, point);
  method->CalculateAll();
  return method->GetSetoutModel();
}

Ptr<GMP::PolycurveC> TunnelBusinessC::CalculateCrossSection(const RCL::ChainageC& chainage) {
  const CW::ContextScopeC scope(m_context);
  TunnelSetoutMethodI* method = GetMethod();
  if (!QTN_ASSERT(method) || !chainage.IsValid() || !method->CreateProfilePolyline3D(chainage)) return nullptr;
  const auto* model = dynamic_cast<TunnelSetoutModelC*>(method->GetSetoutModel());
  return MakePtr<GMP::PolycurveC>(*model->GetProfilePolyline());
}

DtmCreatorProgressI::~DtmCreatorProgressI() = default;

TunnelBusinessC::CreationResult TunnelBusinessC::CreateDtm(DtmCreatorProgressI* progress, double begin, double end) {
  const CW::ContextScopeC scope(m_context);
  const TunnelSetoutMethodI* method = GetMethod();
  const auto layer = UpdateLayer() ? PtrCast<TunnelLayerC>(GetTask()->GetSelectedLayer()) : nullptr;
  if (!QTN_ASSERT(method) || !layer) return {};
  // The values of the last point stay
  CW::SetoutModelC& model = *method->GetSetoutModel();
  constexpr std::array SHIFTS{CW::MVI_ShiftHoriz, CW::MVI_ShiftVert, CW::MVI_ActPendularShift};
  std::array<RCL::DoubleC, SHIFTS.size()> kept;
  for (size_t i = 0; i < kept.size(); ++i) kept[i] = model.GetDouble(SHIFTS[i]);
  const auto result = DtmCreatorC({.Begin = begin, .End = end}).Create(*method, *layer, progress);
  for (size_t i = 0; i < kept.size(); ++i) model.SetDouble(SHIFTS[i], kept[i]);
  return result;
}
}
