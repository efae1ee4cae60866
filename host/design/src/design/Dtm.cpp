#include "design/Dtm.h"

#include "design/Stored.h"
#include "geometry/Mat.h"
#include "job/Transaction.h"

namespace RCL {
bool DropResultC::IsValid() const { return m_height.IsValid(); }
DoubleC DropResultC::GetHeight() const { return m_height; }
DoubleC DropResultC::GetFallDirection() const { return m_direction; }
DoubleC DropResultC::GetFallRatio() const { return m_ratio; }

DtmC::DtmC() : DtmC(MakePtr<GMP::TerrainModelC>()) {}
DtmC::DtmC(const Ptr<GMP::TerrainModelC>& terrain) : m_terrain(terrain) {}
const StringC& DtmC::GetDtmName() const { return m_name; }
uint32_t DtmC::GetUniqueId() const { return m_id; }
Ptr<GMP::TerrainModelC> DtmC::GetTerrainModel() const { return m_terrain; }
int DtmC::GetTriangleCount() const { return m_terrain ? m_terrain->GetTriangleCount() : 0; }
bool DtmC::GetTriangle(int i, GMP::TriangleC& out) const { return m_terrain && m_terrain->GetTriangle(i, out) == 0; }

bool DtmC::Drop(const GMP::Point3DC& point, DropResultC& result) {
  result = DropResultC();
  m_current = -1;
  GMP::TriangleC triangle{{}, {}, {}};
  int index = -1;
  if (!m_terrain || m_terrain->FindTriangle(point.GetX(), point.GetY(), index) != 0 || !GetTriangle(index, triangle))
    return false;
  const auto &a = triangle.GetPoint(0), &b = triangle.GetPoint(1), &c = triangle.GetPoint(2);
  const double ux = b.GetX() - a.GetX(), uy = b.GetY() - a.GetY(), uz = b.GetZ() - a.GetZ();
  const double vx = c.GetX() - a.GetX(), vy = c.GetY() - a.GetY(), vz = c.GetZ() - a.GetZ();
  const double area = ux * vy - uy * vx;
  const double riseX = (uz * vy - uy * vz) / area,
               riseY = (ux * vz - uz * vx) / area;  // a metre to the east, to the north
  m_current = index;
  result.m_height = a.GetZ() + riseX * (point.GetX() - a.GetX()) + riseY * (point.GetY() - a.GetY());
  const double slope = std::hypot(riseX, riseY);
  result.m_ratio = std::numbers::pi / 2 + std::atan(slope);
  if (slope < 1e-9) return true;
  double azimuth = std::atan2(-riseX, -riseY);
  MAT::AdjustAngle(azimuth);
  result.m_direction = azimuth;
  return true;
}
bool DtmC::GetCurrentTriangle(GMP::TriangleC& out) const {
  const bool isJobClosed = !m_feature.IsNull() && !m_feature.IsInDB();
  return !isJobClosed && m_current >= 0 && GetTriangle(m_current, out);
}

bool LoadTerrainModel(ODM::DbDatabaseC& job, Ptr<GMP::TerrainModelC>& terrain) {
  terrain.Reset();
  if (!job.IsOpen()) return false;
  const auto features = FindFeatures(job, ODM::DbFeatureC::FK_TerrainModel);
  if (features.empty()) return false;
  uint32_t selected = 0;
  SelectedLayerAccessorC(&job).LoadSelectedLayerId(selected);
  auto chosen =
      std::find_if(features.begin(), features.end(), [&](const auto& f) { return f.GetUniqueId() == selected; });
  if (chosen == features.end()) chosen = features.begin();
  terrain = PtrCast<GMP::TerrainModelC>((*chosen)->GetGeometry());
  return bool(terrain);
}

SelectedLayerAccessorC::SelectedLayerAccessorC(ODM::DbDatabaseC* job) : m_job(job) {}
bool SelectedLayerAccessorC::LoadSelectedLayerId(uint32_t& id) const {
  id = 0;
  long stored = 0;
  if (!m_job || !m_job->IsOpen() || !m_job->GetProperty(SELECTED_LAYER).ToLong(stored) || stored <= 0) return false;
  const auto feature = m_job->Get<ODM::DbFeatureC>(uint32_t(stored));
  if (!feature.IsInDB()) return false;  // deleted meanwhile
  id = uint32_t(stored);
  return true;
}
bool SelectedLayerAccessorC::LoadSelectedLayerName(StringC& name) const {
  uint32_t id = 0;
  name = LoadSelectedLayerId(id) ? m_job->Get<ODM::DbFeatureC>(id)->GetName() : StringC();
  return id != 0;
}
bool SelectedLayerAccessorC::StoreSelectedLayerId(uint32_t id) {
  if (!m_job || !m_job->IsOpen()) return false;
  ODM::DbTransactionC transaction(m_job);
  transaction.Begin();
  m_job->SetProperty(SELECTED_LAYER, std::to_string(id).c_str());
  transaction.Commit();
  return true;
}

// --- values beside the shapes

bool LayerDataAccessorC::GetUseSuperElevation() const {
  ODM::DbVariantC value;
  return ReadValue("_UseSuperElev", value) && value.GetBoolean();
}
void LayerDataAccessorC::SetUseSuperElevation(bool use) { StoreValue("_UseSuperElev", ODM::DbVariantC(use)); }
double StringlineDataAccessorC::GetChainageShift() const {
  ODM::DbVariantC value;
  const double shift = ReadValue("_StaShift", value) ? value.GetReal() : 0;
  return std::isfinite(shift) ? shift : 0;
}
void StringlineDataAccessorC::SetChainageShift(double shift) {
  StoreValue("_StaShift", ODM::DbVariantC(ODM::DbVariantC::VT_Real, shift, ODM::DbVariantC::U_Length));
}
}
