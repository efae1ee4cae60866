#include "job/Features.h"

#include "Core.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "job/Codes.h"
#include "job/Points.h"

namespace ODM {
void DbFeatureC::Visit(ColumnsC& v) {
  v("name", m_name), v("kind", m_kind), v.Link("application", m_application), v("is_closed", m_isClosed);
  m_display.Visit(v);
  v("geometry", m_geometry);
}
VIREO_LINK(DbFeatureC, Application, DbApplicationC, m_application)

bool DbFeatureC::IsClosed() const { return m_kind == FK_Area || m_kind == FK_Area3D || m_isClosed; }

Ptr<GMP::GeometryBaseC> DbFeatureC::GetGeometry() const {
  if (m_geometry.empty()) return nullptr;
  const auto geometry = GMP::LoadGeometry(m_geometry.data(), m_geometry.size());
  auto* shape = dynamic_cast<GMP::GeometryC*>(geometry.Get());
  if (!shape || !GetDatabase()) return geometry;
  shape->MapPoints([this](GMP::Point3DC& vertex) {
    const DbTechnicalPointRefC point = Link<DbTechnicalPointC>(uint32_t(std::max(vertex.GetID(), 0)));
    SDI::PositionC local;
    if (point.IsNull() || !CVT::TryToLocalGrid(point->GetPosition(), local)) return true;
    const GMP::Point3DC place = GMP::ToPoint(local);
    if (!place.HasPlan()) return true;
    vertex.SetX(place.GetX());
    vertex.SetY(place.GetY());
    vertex.SetZ(place.GetZ());
    return true;
  });
  return geometry;
}

void DbFeatureC::SetGeometry(const Ptr<GMP::GeometryBaseC>& geometry) {
  Change(m_geometry, geometry ? GMP::SaveGeometry(*geometry) : std::vector<std::byte>());
  const auto* curve = dynamic_cast<const GMP::PolycurveC*>(geometry.Get());
  m_isClosed = curve && curve->IsClosed();
}

FeatureNoteS::FeatureNoteS(const DbFeatureRefC& feature)
    : name(feature->GetName()),
      job(feature->GetDatabase()->GetJob()->GetName()),
      id(feature.GetUniqueId()),
      made(StringC::Formatted(L"%.8f", feature->GetDatabase()->GetJob()->GetCreated())) {}
FeatureNoteS::FeatureNoteS(const StringC& text) : name(text) {
  std::wistringstream in(text.str());
  uint32_t number = 0;
  std::wstring when, where, what;
  if (in >> number >> when && std::getline(in.ignore(), where, L'\t') && std::getline(in, what))
    id = number, made = when, job = where, name = what;
}
StringC FeatureNoteS::ToText() const { return id ? StringC::Formatted(L"%u\t%s\t%s\t%s", id, made, job, name) : name; }
int FeatureNoteS::Compare(const FeatureNoteS& found) const {
  if (!id) return name == found.name || name == found.name + L" (" + found.job + L")";
  const bool isOfJob = job == found.job, isSameJob = made == found.made;
  if (id == found.id && isSameJob) return isOfJob ? 3 : 2;
  return name == found.name && isOfJob && (!isSameJob || found.id > id);  // an older one was there beside it
}
DbFeatureRefC FeatureNoteS::FindIn(DbDatabaseC& in, unsigned kindMask) const {
  const auto same = in.Get<DbFeatureC>(id);
  if (same.IsValid() && !(same->GetStatus() & DbFeatureC::DELETED) && Compare(FeatureNoteS(same)) > 1) return same;
  const auto named = in.FindFeature(name, kindMask);
  return named.IsValid() && Compare(FeatureNoteS(named)) ? named : DbFeatureRefC();
}

SetC<DbCodeInstanceC> DbFeatureC::GetCodeInstances() const { return {*this, "t.owner_kind=3 AND t.owner=?1"}; }
SetC<DbLayerMemberC> DbFeatureC::GetLayerMemberships() const { return {*this, "t.feature=?1"}; }

std::vector<std::byte> DbFeatureC::GetBlob(const char* name) const {
  if (!GetDatabase()) return {};
  StatementC query(Hold()->core->Sql(), "SELECT data FROM feature_blob WHERE feature=? AND name=?");
  query.With(GetUniqueId(), std::string_view(name));
  if (!query.Step()) return {};
  const auto data = query.Blob(0);
  return {data.begin(), data.end()};
}

void DbFeatureC::SetBlob(const char* name, const std::vector<std::byte>& data) {
  if (!GetDatabase()) throw DbErrorC(DbErrorC::EC_NotFound, "Only a line that is in a job keeps data of its own");
  Touch();
  const auto core = Hold()->core;
  core->Flush();  // the line itself first
  if (data.empty())
    StatementC(core->Sql(), "DELETE FROM feature_blob WHERE feature=? AND name=?")
        .With(GetUniqueId(), std::string_view(name))
        .Run();
  else
    StatementC(core->Sql(), "INSERT OR REPLACE INTO feature_blob(feature, name, data) VALUES(?, ?, ?)")
        .With(GetUniqueId(), std::string_view(name), std::span<const std::byte>(data))
        .Run();
}

void DbLayerMemberC::Visit(ColumnsC& v) { v.Owner("layer", m_layer), v.Owner("feature", m_feature), v("role", m_role); }
VIREO_LINK(DbLayerMemberC, Layer, DbFeatureC, m_layer)
VIREO_LINK(DbLayerMemberC, Feature, DbFeatureC, m_feature)

void DbRoadSuperElevationC::Visit(ColumnsC& v) {
  v.Owner("feature", m_feature), v("chainage", m_chainage), v("slope_left", m_slopeLeft),
      v("slope_right", m_slopeRight);
  v("pivot_offset", m_pivotOffset), v("pivot_height", m_pivotHeight);
}
void DbRoadSuperElevationC::SetFeature(const DbFeatureRefC& feature) { SetLink(m_feature, feature); }
}
