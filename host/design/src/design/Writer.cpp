#include "design/Writer.h"

#include "design/Stored.h"

namespace RCL {
ODM::DbFeatureRefC WriterC::Add(const StringC& name, int kind, const Ptr<GMP::GeometryBaseC>& geometry) {
  constexpr int longest = 16;
  int& number = m_numbers[{kind, name}];
  StringC unique;
  do {
    const StringC ending = number > 0 ? StringC::Formatted(L"-%d", number + 1) : StringC();
    unique = name.Left(longest - ending.GetLength()) + ending;
    ++number;
  } while (unique.IsEmpty() || m_names.contains({kind, unique}) || !m_job.FindFeature(unique, 1u << kind).IsNull());
  m_names.insert({kind, unique});
  auto feature = m_job.Create<ODM::DbFeatureC>();
  feature->SetName(unique);
  feature->SetFeatureKind(kind);
  if (geometry) feature->SetGeometry(geometry);
  return feature;
}

ODM::DbFeatureRefC WriterC::AddLine(const StringC& name, const Ptr<GMP::Polyline3DC>& line,
                                    const ChainageDataS* chainage) {
  auto feature = Add(name, ODM::DbFeatureC::FK_Line3D, line);
  if (chainage) StoreChainageData(feature, *chainage);
  return feature;
}
ODM::DbFeatureRefC WriterC::AddProfileLine(const StringC& name, const GMP::PolycurveC& curve, double chainage) {
  const ChainageDataS data{chainage, {}, {}};
  auto feature = AddLine(name, MakePtr<GMP::Polyline3DC>(), &data);
  GMP::Polyline2DC stored;  // a bare curve comes back as its first path
  Ptr<GMP::PathC> path;
  for (int i = 0; curve.GetPath(i, path) == 0; ++i) stored.AddPath(*path);
  feature->SetBlob(PROFILE_BLOB, GMP::SaveGeometry(stored));
  return feature;
}
ODM::DbFeatureRefC WriterC::AddLayer(const StringC& name) { return Add(name, ODM::DbFeatureC::FK_RoadLayer, nullptr); }
void WriterC::AddMember(const ODM::DbFeatureRefC& layer, const ODM::DbFeatureRefC& line, int role) {
  auto member = m_job.Create<ODM::DbLayerMemberC>();
  member->SetLayer(layer), member->SetFeature(line);
  member->SetRole(role);
}
ODM::DbFeatureRefC WriterC::AddTerrain(const StringC& name, const Ptr<GMP::TerrainModelC>& terrain) {
  return Add(name, ODM::DbFeatureC::FK_TerrainModel, terrain);
}
}
