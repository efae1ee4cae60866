#pragma once
#include "design/Stringline.h"
#include "geometry/Plane.h"
#include "job/Database.h"

namespace RCL {
// Puts designs into a job, inside the caller's transaction. Names are cut to what a job takes and made unique among
// their kind.
class WriterC {
 public:
  explicit WriterC(ODM::DbDatabaseC& job) : m_job(job) {}
  ODM::DbFeatureRefC AddLine(const StringC& name, const Ptr<GMP::Polyline3DC>&, const ChainageDataS* = nullptr);
  ODM::DbFeatureRefC AddProfileLine(const StringC& name, const GMP::PolycurveC&, double chainage);  // of a tunnel
  ODM::DbFeatureRefC AddLayer(const StringC& name);
  void AddMember(const ODM::DbFeatureRefC& layer, const ODM::DbFeatureRefC& line, int role = 0);
  ODM::DbFeatureRefC AddTerrain(const StringC& name, const Ptr<GMP::TerrainModelC>&);

 private:
  ODM::DbFeatureRefC Add(const StringC& name, int kind, const Ptr<GMP::GeometryBaseC>&);
  ODM::DbDatabaseC& m_job;
  std::set<std::pair<int, StringC>> m_names;
  std::map<std::pair<int, StringC>, int> m_numbers;  // how many were tried: a layer of a drawing has thousands of lines
};
}
