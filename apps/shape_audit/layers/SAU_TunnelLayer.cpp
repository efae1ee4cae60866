#include "layers/SAU_TunnelLayer.h"

#include "app/JobHelper.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "model/SAU_AppModel.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
namespace {
class SurfaceProgressC : public CWT::DtmCreatorProgressI {
 public:
  explicit SurfaceProgressC(GUIEx::ProgressI* progress) : m_progress(progress) {}
  bool ReportProgress(float percent, uint32_t triangles) override {
    if (m_progress) m_progress->UpdateProgress(percent);
    m_isTooLong = triangles > TunnelLayer::MOST_TRIANGLES;
    return !m_isTooLong && !IsCancelled();
  }
  bool IsTooLong() const { return m_isTooLong; }
  bool IsCancelled() const { return m_progress && m_progress->IsAborted(); }

 private:
  GUIEx::ProgressI* m_progress;
  bool m_isTooLong = false;
};
}

TunnelLayer::TunnelLayer(std::shared_ptr<CWT::TunnelBusinessC> tunnel, Ptr<RCL::LayerC> layer,
                         std::pair<double, double> range)
    : CausewayLayer(tunnel, std::move(layer), RS_TunnelLayer), m_tunnel(std::move(tunnel)), m_range(range) {
  const auto axis = GetAlignment();
  RCL::ChainageInfoC info;
  if (!axis->GetChainageInfo(info)) return;
  if (range.first <= info.GetMin() && range.second >= info.GetMax()) m_range = {};  // all of it, also if it counts anew
  if (range.first <= info.GetMin() || range.second >= info.GetMax()) return;
  const double from = CW::FindDistance(*axis, range.second), to = CW::FindDistance(*axis, range.first);
  if (from < to) m_across = {from, to};
}

std::shared_ptr<TunnelLayer> TunnelLayer::Create(uint32_t layerId, double from, double to) {
  const auto tunnel = std::dynamic_pointer_cast<CWT::TunnelBusinessC>(CreateLayerBusiness(RS_TunnelLayer));
  if (!QTN_ASSERT(tunnel) || layerId == 0) return nullptr;
  const auto layer = tunnel->LoadLayer(layerId, GetDesignJobMode(RS_TunnelLayer));
  return layer ? std::shared_ptr<TunnelLayer>(new TunnelLayer(tunnel, layer, std::minmax(from, to))) : nullptr;
}

void TunnelLayer::Apply(const AppConfigModel& settings) {
  CausewayLayer::Apply(settings);
  ClearMesh();
}

// --- surface. Without it the tunnel is not shown as triangles, and nothing else is missing.

PrepareResultT TunnelLayer::Prepare(const MeshSettings&, GUIEx::ProgressI* progress) {
  if (m_isPrepared) return PR_Ready;
  SurfaceProgressC watch(progress);
  const auto result = m_tunnel->CreateDtm(&watch, m_range.first, m_range.second);
  if (watch.IsTooLong()) return PR_TooLong;
  if (watch.IsCancelled()) return PR_Cancelled;
  m_isPrepared = true;
  ABL::JobHelperC job;
  RCL::CollectionC<Ptr<RCL::DtmC>> terrains;
  Ptr<RCL::DtmC> surface;
  if (result.Status == CWT::TunnelBusinessC::DTM_Made && job.Open(result.DtmJobName, result.DtmJobDevice) &&
      RCL::LoaderC().LoadDtms(job.GetDatabase(), terrains) && terrains.GetItem(0, surface) && surface)
    m_surface = Mesh::Create(*surface);
  if (!m_surface) UTLEx::ThisAppC::Log().Write(4, "The tunnel has no surface to show, state %d", int(result.Status));
  return PR_Ready;
}
void TunnelLayer::ClearMesh() {
  m_surface.reset();
  m_isPrepared = false;
}
std::function<void()> TunnelLayer::KeepMesh() {
  return [this, surface = m_surface, isPrepared = m_isPrepared] { m_surface = surface, m_isPrepared = isPrepared; };
}
uint32_t TunnelLayer::GetTriangleCount() const { return m_surface ? m_surface->GetTriangleCount() : 0; }

// --- deviations

const CW::SetoutModelC* TunnelLayer::Calculate(const Point& point) const {
  return m_tunnel->CalculateProjection({point.x, point.y, point.z});
}

void TunnelLayer::Project(ProjectionData& data, const Point& point) const {
  constexpr double onIt = 1e-6, sameChainage = 1e-6;
  const CW::SetoutModelC* const model = Calculate(point);
  if (!model) return;
  const double distance = model->GetDouble(CW::MVI_ActProfileDiff).GetDbl();
  const Point foot = ToPoint(model->GetPt3D(CW::MVI_ProfilePoint3D));
  SetChainage(data, *model);
  const double chainage = data[ProjectionData::S_Chainage];
  const bool isAll = m_range.second - m_range.first < sameChainage;
  bool isWithin = chainage > m_range.first - sameChainage && chainage < m_range.second + sameChainage;
  RCL::DoubleC place;
  if (m_across && GetAlignment()->GetDistance(model->GetChainage(CW::MVI_ActSta), place))
    isWithin = place > m_across->first - sameChainage && place < m_across->second + sameChainage;
  if (!std::isfinite(distance) || !IsFinite(foot) || !(isAll || isWithin)) return;
  data[ProjectionData::S_Distance] = distance;
  data.SetFoot(foot);
  data.Normal = std::abs(distance) > onIt ? 1 / distance * (point - foot) : GetOutward(foot);
}

// At right angles to the profile, away from its middle.
Point TunnelLayer::GetOutward(const Point& onProfile) const {
  const auto chains = GetCrossSection(onProfile);
  Point middle;
  double count = 0;
  for (const auto& chain : chains) {
    for (const Point& corner : chain) middle = middle + corner, ++count;
  }
  if (count == 0) return {0, 0, 1};
  middle = 1 / count * middle;
  ProjectionData data;
  Profiles(chains, Cross(chains[0][1] - chains[0][0], middle - chains[0][0])).Project(data, onProfile);
  return (Dot(data.Normal, onProfile - middle) < 0 ? -1 : 1) * data.Normal;
}

void TunnelLayer::WriteXml(IO::XmlStreamWriterC& writer) const {
  StartXml(writer, "TunnelLayer");
  writer.EndElement();
}
}
