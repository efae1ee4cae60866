#include "design/Deviation.h"

#include <condition_variable>
#include <thread>

#include "design/Dtm.h"
#include "surface/Mesh.h"

namespace QTN {
ProjectionData::ProjectionData() { Scalars.fill(std::numeric_limits<double>::quiet_NaN()); }
ZETA::Vector3T ProjectionData::GetFoot() const {
  return {Scalars[S_ProjectionX], Scalars[S_ProjectionY], Scalars[S_ProjectionZ]};
}
void ProjectionData::SetFoot(const ZETA::Vector3T& foot) {
  Scalars[S_ProjectionX] = foot.x, Scalars[S_ProjectionY] = foot.y, Scalars[S_ProjectionZ] = foot.z;
}

ProjectorI::~ProjectorI() = default;
bool ProjectorI::IsParallel() const { return true; }

SurfaceProjectorC::SurfaceProjectorC(std::shared_ptr<Calculation3D::Surface> surface) : m_surface(std::move(surface)) {
  if (m_surface->m_mesh) m_surface->m_mesh->PrepareSearch();
}
void SurfaceProjectorC::Project(ProjectionData& data, const ZETA::Vector3T& point) const {
  const MeshC* mesh = m_surface->m_mesh.get();
  if (!mesh || mesh->GetTriangles().empty()) return;
  PointT foot;
  mesh->FindNearest(point, foot, data.Triangle);
  data.Normal = mesh->GetNormalAt(data.Triangle, foot);
  data[ProjectionData::S_Distance] = std::copysign(Length(point - foot), Dot(point - foot, data.Normal));
  data.SetFoot(foot);
}

// --- from distance to deviation

bool DeviationRulesS::IsWithin(double deviation) const { return deviation >= low && deviation <= high; }

namespace {
void ProjectOnAxis(ProjectionData& data, const ZETA::Vector3T& point, const RCL::StringlineC& axis) {
  RCL::CollectionC<Ptr<RCL::Polyline3DInfoI>> infos;
  RCL::CollectionC<Ptr<RCL::Project3DResultC>> results;
  data[ProjectionData::S_Chainage] = data[ProjectionData::S_OffsetHz] = data[ProjectionData::S_OffsetVt] = GMP::NaN();
  if (axis.Project3D(GMP::Point3DC(point.x, point.y, point.z), infos, results) == 0) return;
  RCL::SelectNearest(infos, results);
  Ptr<RCL::Project3DResultC> result;
  if (!results.GetItem(0, result) || !result) return;
  RCL::ChainageC chainage;
  if (!axis.GetChainage(chainage, result->GetDistance2D())) return;
  data[ProjectionData::S_Chainage] = chainage.GetValue().GetDbl();
  data[ProjectionData::S_OffsetHz] = result->GetOffset().GetDbl();
  data[ProjectionData::S_OffsetVt] = point.z - result->GetPoint().GetZ();
}

ProjectionData Compute(const ProjectorI& design, const ZETA::Vector3T& point, const DeviationRulesS& rules,
                       uint32_t nearby) {
  ProjectionData data;
  if (!std::isfinite(point.x + point.y + point.z)) return data;
  data.Triangle = nearby;
  design.Project(data, point);
  if (!data.IsValid()) {
    data.Triangle = UINT32_MAX;
    return data;
  }
  double& distance = data[ProjectionData::S_Distance];
  if (rules.invert) distance = -distance, data.Normal = -1 * data.Normal;
  if (rules.offset != 0) {
    constexpr double onIt = 1e-9;
    const PointT outward = std::abs(distance) > onIt ? 1 / distance * (point - data.GetFoot()) : data.Normal;
    distance -= rules.offset;
    data.SetFoot(point - distance * outward);
  }
  if (rules.axis) ProjectOnAxis(data, point, *rules.axis);
  return data;
}

// Points that follow each other lie near each other.
std::vector<uint32_t> SortAlongCurve(std::span<const ZETA::Vector3T> points) {
  BoxS box;
  for (const auto& point : points) {
    if (std::isfinite(point.x + point.y + point.z)) box.Add(point);
  }
  const PointT size = box.high - box.low;
  static constexpr double steps = (1 << 21) - 1;
  const double scale = steps / std::max({size.x, size.y, size.z, 1e-3});
  const auto spread = [](double at) {  // two free bits behind each
    auto bits = uint64_t(std::clamp(at, 0.0, steps));
    bits = (bits | bits << 32) & 0x1F00000000FFFFu;
    bits = (bits | bits << 16) & 0x1F0000FF0000FFu;
    bits = (bits | bits << 8) & 0x100F00F00F00F00Fu;
    bits = (bits | bits << 4) & 0x10C30C30C30C30C3u;
    return (bits | bits << 2) & 0x1249249249249249u;
  };
  std::vector<std::pair<uint64_t, uint32_t>> keys(points.size());
  for (uint32_t i = 0; i < points.size(); ++i) {
    const PointT at = scale * (points[i] - box.low);
    const bool isPlace = std::isfinite(at.x + at.y + at.z);
    keys[i] = {isPlace ? spread(at.x) | spread(at.y) << 1 | spread(at.z) << 2 : uint64_t(0), i};
  }
  std::sort(keys.begin(), keys.end());
  std::vector<uint32_t> order(points.size());
  std::transform(keys.begin(), keys.end(), order.begin(), [](const auto& key) { return key.second; });
  return order;
}
}

ProjectionData ComputeDeviation(const ProjectorI& design, const ZETA::Vector3T& point, const DeviationRulesS& rules) {
  return Compute(design, point, rules, UINT32_MAX);
}

ResultT ComputeDeviations(const ProjectorI& design, std::span<const ZETA::Vector3T> points,
                          const DeviationRulesS& rules, const std::function<void(size_t, const ProjectionData&)>& take,
                          Calculation3D::ProgressStateC* progress) try {
  constexpr size_t block = 4096;
  if (points.empty()) return RC3_Ok;
  const std::vector<uint32_t> order = SortAlongCurve(points);
  if (rules.axis) Compute(design, points[0], rules, UINT32_MAX);  // the line prepares itself with its first answer

  std::atomic<size_t> next = 0, done = 0;
  std::atomic<bool> isStopped = false, lacksMemory = false;
  const auto workOnBlock = [&] {
    const size_t from = next.fetch_add(block), to = std::min(from + block, points.size());
    if (from >= points.size() || isStopped) return false;
    try {
      uint32_t triangle = UINT32_MAX;
      for (size_t i = from; i < to; ++i) {
        const ProjectionData data = Compute(design, points[order[i]], rules, triangle);
        triangle = data.Triangle;
        take(order[i], data);
      }
    } catch (const std::bad_alloc&) {
      lacksMemory = isStopped = true;
    }
    done += to - from;
    return true;
  };
  const auto report = [&] {
    if (!progress) return;
    progress->OnProgress(double(done) / double(points.size()));
    if (progress->IsCancelled()) isStopped = true;
  };

  std::mutex mutex;
  std::condition_variable ended;
  size_t running = 0;
  {
    std::vector<std::jthread> threads;
    const size_t wanted = std::min<size_t>(std::thread::hardware_concurrency(), (points.size() - 1) / block);
    for (size_t i = 0; design.IsParallel() && i < wanted; ++i) {
      const std::lock_guard lock(mutex);
      try {
        threads.emplace_back([&] {
          while (workOnBlock()) {
          }
          const std::lock_guard ending(mutex);
          --running;
          ended.notify_one();
        });
        ++running;
      } catch (const std::system_error&) {
        break;  // no more threads than these
      }
    }
    if (threads.empty()) {
      do {
        report();
      } while (workOnBlock());
    }
    std::unique_lock lock(mutex);
    while (!ended.wait_for(lock, std::chrono::milliseconds(50), [&] { return running == 0; })) {
      lock.unlock();
      report();
      lock.lock();
    }
  }
  if (lacksMemory) return RC3_OutOfMemory;
  if (isStopped) return RC3_Cancelled;
  if (progress) progress->OnProgress(1);
  return RC3_Ok;
} catch (const std::bad_alloc&) {
  return RC3_OutOfMemory;
}
}
