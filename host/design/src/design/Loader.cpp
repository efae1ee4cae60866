#include "base/Log.h"
#include "base/TestHost.h"
#include "design/Dtm.h"
#include "design/Layer.h"
#include "design/Stored.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace RCL {
namespace {
constexpr unsigned PLAIN_LINE = 8;
constexpr auto* LOG_CHANNEL = "Design";

class ReadingC {  // a read transaction, unless the caller has one
 public:
  explicit ReadingC(ODM::DbDatabaseC* job) : m_guard(job) {
    if (!ODM::DbTransactionC::Current()) m_guard.Begin(false);
  }

 private:
  ODM::DbTransactionC m_guard;
};

Ptr<GMP::Polyline3DC> GetLine(const ODM::DbFeatureC& feature) {
  const auto geometry = feature.GetGeometry();
  if (auto line = PtrCast<GMP::Polyline3DC>(geometry)) return line;
  const auto curve = PtrCast<GMP::PolycurveC>(geometry);
  if (!curve) return nullptr;
  auto line = MakePtr<GMP::Polyline3DC>();
  line->SetSpatialReference(curve->GetSpatialReference());
  Ptr<GMP::PathC> path;
  for (int i = 0; curve->GetPath(i, path) == 0; ++i) line->AddPath(*path);
  return line;
}

// The points of a job that its lines refer to stay loaded here: their vertices then take no query each.
struct IndexS {
  std::vector<ODM::DbTechnicalPointRefC> points;
  std::unique_ptr<OBS::ObserverC> atCommit;
};
IndexS& GetIndex() {
  static IndexS index;
  return index;
}
const bool s_reset = (BSS::TestHostC::AtReset([] { GetIndex() = {}; }), true);
}

std::vector<ODM::DbFeatureRefC> FindFeatures(ODM::DbDatabaseC& job, int kind) {
  std::vector<ODM::DbFeatureRefC> found;
  FeatureKindFilterC filter(kind);
  ODM::DbFeatureFilterListC filters{&filter};
  for (const auto& record : ODM::DbFeatureExtentC(job).Select(&filters)) found.push_back(record);
  return found;
}

bool IndexPointListBuilderC::CreateIndexPointList(ODM::DbDatabaseC* job) {
  IndexS& index = GetIndex();
  index = {};
  if (!job || !job->IsOpen()) return false;
  for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select()) {
    if (point.IsInDB()) point->GetPosition(), index.points.push_back(point);
  }
  index.atCommit = std::make_unique<OBS::ObserverC>([](int, int) { GetIndex().points.clear(); });
  index.atCommit->Attach(job->GetSubject());
  return true;
}

LoaderC::LoaderC() = default;
LoaderC::~LoaderC() = default;
LayerC* LoaderC::CreateLayer() const { return new LayerC; }
StringlineC* LoaderC::CreateStringline(unsigned) const { return new StringlineC; }
DoubleC LoaderC::GetChordLength() const { return {}; }

Ptr<StringlineC> LoaderC::LoadStringline(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature,
                                         unsigned flags) const {
  if (!job || !job->IsOpen() || !feature.IsInDB()) return nullptr;
  ReadingC reading(job);
  const auto polyline = GetLine(*feature);
  const auto profile = feature->GetBlob(PROFILE_BLOB);
  if (!polyline && profile.empty()) return nullptr;

  Ptr<StringlineC> line = CreateStringline(flags);
  if (!line) return nullptr;
  line->m_feature = feature;
  line->m_id = feature.GetUniqueId();
  line->m_name = feature->GetName();
  line->m_polyline = polyline ? polyline : MakePtr<GMP::Polyline3DC>();
  line->m_useExtensions = flags & PLAIN_LINE;
  if (flags & PLAIN_LINE) return line;

  auto chainage = std::make_shared<ChainageDataS>();
  line->m_hasChainage = LoadChainageData(feature, *chainage);
  if (line->m_hasChainage) line->m_chainage = chainage;
  line->m_chord = GetChordLength();
  StringlineDataAccessorC data;
  if (data.Attach(feature, false)) line->m_shift = data.GetChainageShift();
  if (profile.empty()) return line;
  line->m_profileCurve = PtrCast<GMP::PolycurveC>(GMP::LoadGeometry(profile.data(), profile.size()));
  return line->m_profileCurve ? line : nullptr;
}

Ptr<LayerC> LoaderC::LoadLayer(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature) const {
  if (!job || !job->IsOpen() || !feature.IsInDB()) return nullptr;
  ReadingC reading(job);
  Ptr<LayerC> layer = CreateLayer();
  if (!layer) return nullptr;
  layer->m_id = feature.GetUniqueId();
  layer->m_name = feature->GetName();

  LayerFilterC filter(layer->m_id);
  ODM::DbLayerMemberFilterListC filters{&filter};
  std::map<uint32_t, ODM::DbLayerMemberRefC> members;  // by the line's id
  for (const auto& record : ODM::DbLayerMemberExtentC(*job).Select(&filters))
    members.emplace(record->GetFeature().GetUniqueId(), record);
  for (const auto& [id, member] : members) {
    const auto line = LoadStringline(job, member->GetFeature(), 0);
    if (!line) return nullptr;  // without one of its lines the surface would be another one
    line->m_isIncluded = !(member->GetRole() & ODM::DbLayerMemberC::LR_LeftOut);
    line->m_isReference = member->GetRole() & ODM::DbLayerMemberC::LR_Reference;
    layer->AddStringline(line);
    if (member->GetRole() & ODM::DbLayerMemberC::LR_Centreline) layer->m_centrelineId = id;
  }
  return layer;
}

bool LoaderC::LoadLayers(ODM::DbDatabaseC* job, CollectionC<Ptr<LayerC>>& layers) const {
  layers.Clear();
  if (!job || !job->IsOpen()) return false;
  ReadingC reading(job);
  for (const auto& feature : FindFeatures(*job, ODM::DbFeatureC::FK_RoadLayer)) {
    const auto layer = LoadLayer(job, feature);
    if (layer)
      layers.Add(layer);
    else
      LOG::ChannelC::Get(LOG_CHANNEL).Write(LOG::Warning, "Layer %s can't be read", feature->GetName());
  }
  return true;
}

bool LoaderC::LoadDtms(ODM::DbDatabaseC* job, CollectionC<Ptr<DtmC>>& dtms) const {
  dtms.Clear();
  if (!job || !job->IsOpen()) return false;
  ReadingC reading(job);
  for (const auto& feature : FindFeatures(*job, ODM::DbFeatureC::FK_TerrainModel)) {
    const auto terrain = PtrCast<GMP::TerrainModelC>(feature->GetGeometry());
    if (!terrain) {
      LOG::ChannelC::Get(LOG_CHANNEL).Write(LOG::Warning, "Terrain model %s can't be read", feature->GetName());
      continue;
    }
    auto dtm = MakePtr<DtmC>(terrain);
    dtm->m_feature = feature;
    dtm->m_id = feature.GetUniqueId();
    dtm->m_name = feature->GetName();
    dtms.Add(dtm);
  }
  return true;
}
}
