#include "layers/SAU_CausewayLayer.h"

#include "causeway/business/CW_Factories.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "model/SAU_AppModel.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
namespace {
using InfoT = ABL::AppSystemInfoC;
const CW::BusinessFactoriesC s_factories;
enum BusinessT { BUSINESS_Road = 5000, BUSINESS_Tunnel = 5001 };

// The outline of the design at one place. Deviations are those of the layer itself.
class LayerSection : public Profiles {
 public:
  LayerSection(ChainsT chains, const Point& normal, std::shared_ptr<const ReferenceI> layer)
      : Profiles(std::move(chains), normal), m_layer(std::move(layer)) {}
  void Project(ProjectionData& data, const Point& point) const override { m_layer->Project(data, point); }

 private:
  std::shared_ptr<const ReferenceI> m_layer;
};
}

InfoT::JobModeT GetDesignJobMode(int kind) { return kind == RS_RoadLayer ? InfoT::JM_RoadJob : InfoT::JM_TunnelJob; }
ODM::DbDatabaseC* GetDesignJob(int kind) { return InfoT::Instance()->GetJobDatabase(GetDesignJobMode(kind)); }
std::shared_ptr<CW::BusinessBaseC> CreateLayerBusiness(int kind) {
  std::shared_ptr<ABL::BusinessI> business;
  ABL::BusinessContainerC::Instance()->GetBusiness(kind == RS_RoadLayer ? BUSINESS_Road : BUSINESS_Tunnel, business);
  return std::dynamic_pointer_cast<CW::BusinessBaseC>(business);
}

bool IsDesignOffered(int kind) { return GetDesignJob(kind) && CreateLayerBusiness(kind); }

Ptr<RCL::StringlineC> LoadCentreLine(int kind, uint32_t layerId) {
  const auto business = layerId > 0 ? CreateLayerBusiness(kind) : nullptr;
  const auto layer = business ? business->LoadLayer(layerId, GetDesignJobMode(kind)) : nullptr;
  return layer ? layer->GetCentreline() : nullptr;
}

// --- what road and tunnel share

CausewayLayer::CausewayLayer(std::shared_ptr<CW::BusinessBaseC> business, Ptr<RCL::LayerC> layer, int kind)
    : m_business(std::move(business)), m_layer(std::move(layer)) {
  if (ODM::DbDatabaseC* job = GetDesignJob(kind)) m_job = StringC(job->GetJob()->GetName());
}

void CausewayLayer::Apply(const AppConfigModel& settings) {
  CW::RoadBusinessConfig config = m_business->GetConfig();
  config.Road.WorkingCorridor = settings.GetReal(AppConfigModel::MI_WorkingCorridor);
  config.Tunnel.ProfileDefinition = settings.AreProfilesTilted() ? CW::RoadBusinessConfig::TunnelCfg::TP_Perpendicular
                                                                 : CW::RoadBusinessConfig::TunnelCfg::TP_Vertical;
  QTN_ASSERT(m_business->SetConfig(config));
}

bool CausewayLayer::IsParallel() const { return false; }
unsigned CausewayLayer::GetScalars() const { return SCALARS_Projection | SCALARS_Chainage; }
QTN::BoxS CausewayLayer::GetBox() const { return {{-HUGE_VAL, -HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL, HUGE_VAL}}; }
bool CausewayLayer::HasSections() const { return true; }
Ptr<RCL::StringlineC> CausewayLayer::GetAlignment() const { return m_layer->GetCentreline(); }

Profiles::ChainsT CausewayLayer::GetCrossSection(const Point& point) const {
  constexpr double same = 1e-6;
  Profiles::ChainsT chains;
  const CW::SetoutModelC* const model = Calculate(point);
  const auto curve = model ? m_business->CalculateCrossSection(model->GetChainage(CW::MVI_ActSta)) : nullptr;
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; curve && i < curve->GetSegmentCount(); ++i) {
    if (curve->GetSegment(i, segment) != 0) continue;
    const Point from = ToPoint(*segment->GetFromPoint()), to = ToPoint(*segment->GetToPoint());
    if (chains.empty() || Length(chains.back().back() - from) > same) chains.push_back({from});
    const auto* bend = dynamic_cast<const GMP::MultipointCurveC*>(segment.Get());
    GMP::Point3DC between;
    for (int k = 0; bend && bend->GetPoint(k, between) == 0; ++k) chains.back().push_back(ToPoint(between));
    chains.back().push_back(to);
  }
  return chains;
}

std::shared_ptr<ReferenceI> CausewayLayer::GetSection(const Point& origin, const Point& normal, double) const {
  auto chains = GetCrossSection(origin);
  if (chains.empty()) return nullptr;
  return std::make_shared<LayerSection>(std::move(chains), normal, shared_from_this());
}

void CausewayLayer::SetChainage(ProjectionData& data, const CW::SetoutModelC& model) {
  data[ProjectionData::S_Chainage] = model.GetChainage(CW::MVI_ActSta).GetValue().GetDbl();
  data[ProjectionData::S_OffsetHz] = model.GetDouble(CW::MVI_ActHosPntCtl).GetDbl();
  data[ProjectionData::S_OffsetVt] = model.GetDouble(CW::MVI_ActVosPntCtl).GetDbl();
}

void CausewayLayer::StartXml(IO::XmlStreamWriterC& writer, const char* element) const {
  writer.StartElement(element).WriteAttribute("name", GetName()).WriteAttribute("qvbJobName", m_job);
}

// --- road

RoadLayer::RoadLayer(std::shared_ptr<CW::RoadBusinessC> road, Ptr<RCL::LayerC> layer, bool isPerpendicular)
    : CausewayLayer(road, std::move(layer), RS_RoadLayer),
      m_road(std::move(road)),
      m_isPerpendicular(isPerpendicular) {}

std::shared_ptr<RoadLayer> RoadLayer::Create(uint32_t layerId, CW::RoadBusinessConfig::ProjectionTypeT projection) {
  const auto road = std::dynamic_pointer_cast<CW::RoadBusinessC>(CreateLayerBusiness(RS_RoadLayer));
  if (!QTN_ASSERT(road) || layerId == 0) return nullptr;
  CW::RoadBusinessConfig config = road->GetConfig();
  config.Road.ProjectionType = projection;
  const auto layer = road->SetConfig(config) ? road->LoadLayer(layerId, InfoT::JM_RoadJob) : nullptr;
  const bool isPerpendicular = projection == CW::RoadBusinessConfig::PT_Perpendicular;
  return layer ? std::shared_ptr<RoadLayer>(new RoadLayer(road, layer, isPerpendicular)) : nullptr;
}

const CW::SetoutModelC* RoadLayer::Calculate(const Point& point) const {
  return m_road->CalculateProjection({point.x, point.y, point.z});
}

void RoadLayer::Project(ProjectionData& data, const Point& point) const {
  const CW::SetoutModelC* const model = Calculate(point);
  if (!model) return;
  SetChainage(data, *model);
  const auto get = [model](int item) { return model->GetDouble(item).GetDbl(); };
  const double distance = get(m_isPerpendicular ? CW::MVI_ActSosPnt : CW::MVI_ActVosPntLay);
  const Point foot{get(CW::MVI_DesEst), get(CW::MVI_DesNor), get(CW::MVI_DesHgt)};
  if (!std::isfinite(distance) || !IsFinite(foot)) return;
  data[ProjectionData::S_Distance] = distance;
  data.SetFoot(foot);
  data.Normal = {0, 0, 1};
}

void RoadLayer::WriteXml(IO::XmlStreamWriterC& writer) const {
  StartXml(writer, "RoadLayer");
  writer.WriteAttribute("projectionType", m_isPerpendicular ? "perpendicular" : "vertical").EndElement();
}
}
