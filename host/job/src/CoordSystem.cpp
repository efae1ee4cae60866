#include "job/CoordSystem.h"

#include "Core.h"

namespace ODM {
void DbParamC::SetValues(std::vector<double> values) {
  values.resize(m_values.size());
  m_values = std::move(values);
}

namespace {
template <class Base, class... T>
std::unique_ptr<Base> MakeParameter(int kind) {  // of the class whose kind it is
  std::unique_ptr<Base> made;
  const auto attempt = [&](auto parameter) {
    if (!made && parameter->GetKind() == kind) made = std::move(parameter);
  };
  (attempt(std::make_unique<T>()), ...);
  return made;
}

std::unique_ptr<DbProjectionParamC> MakeProjectionParameter(int kind) {
  return MakeParameter<DbProjectionParamC, DbTransverseMercatorPrjParamC, DbUtmPrjParamC, DbLambertPrjParamC,
                       DbCustomizedPrjParamC, DbObliqueMercatorPrjParamC, DbCassiniSoldnerPrjParamC,
                       DbMercatorPrjParamC, DbLambert2PrjParamC, DbPolarStereographicPrjParamC,
                       DbRectifiedSkewedOrthoPrjParamC, DbDoubleStereographicPrjParamC>(kind);
}
std::unique_ptr<DbTransformationParamC> MakeTransformationParameter(int kind) {
  return MakeParameter<DbTransformationParamC, DbHelmert3dTrfParamC, DbHelmert2dTrfParamC, DbAffine2dTrfParamC,
                       DbApprox1dTrfParamC, DbHybrid3dTrfParamC, DbAffineCol3dTrfParamC>(kind);
}

template <class T>
RefC<T> FindByName(DbDatabaseC& job, const StringC& name) {
  for (const auto& record : ExtentC<T>(job).Select())
    if (record->GetName() == name) return record;
  return RefC<T>();
}
template <class T>
RefC<T> FindOrCreate(DbDatabaseC& job, const StringC& name) {
  RefC<T> record = FindByName<T>(job, name);
  if (record.IsNull()) {
    record = job.Create<T>();
    record->SetName(name);
  }
  return record;
}
}

// ---------------------------------------------------------------- parts

void DbEllipsoidC::Visit(ColumnsC& v) { v("name", m_name), v("axis", m_axis), v("flattening", m_flattening); }
CVT::EllipsoidC DbEllipsoidC::GetDefinition() const { return {m_name.str(), m_axis, m_flattening}; }
void DbEllipsoidC::SetDefinition(const CVT::EllipsoidC& d) {
  Touch();
  m_name = d.name, m_axis = d.a, m_flattening = d.f;
}

void DbGeoidModelC::Visit(ColumnsC& v) {
  v("name", m_name), v("file", m_file), v("kind", m_kind), v("datum", m_datum), v("system", m_system),
      v("height_status", m_heightStatus);
}
CVT::GridModelC DbGeoidModelC::GetDefinition() const {
  return {m_name.str(), m_file.ToPath(), m_system, m_heightStatus};
}
void DbGeoidModelC::SetDefinition(const CVT::GridModelC& d) {
  Touch();
  m_name = d.name, m_file = StringC::FromPath(d.file), m_system = d.kind, m_heightStatus = d.status;
}

void DbGridShiftModelC::Visit(ColumnsC& v) { v("name", m_name), v("file", m_file), v("kind", m_kind); }
CVT::GridModelC DbGridShiftModelC::GetDefinition() const { return {m_name.str(), m_file.ToPath(), m_kind, 0}; }
void DbGridShiftModelC::SetDefinition(const CVT::GridModelC& d) {
  Touch();
  m_name = d.name, m_file = StringC::FromPath(d.file), m_kind = d.kind;
}

// ---------------------------------------------------------------- projection

DbProjectionC::DbProjectionC(const DbProjectionC& o)
    : DbObjectC(o), m_name(o.m_name), m_kind(o.m_kind), m_values(o.m_values) {}
DbProjectionC& DbProjectionC::operator=(const DbProjectionC& o) {
  DbObjectC::operator=(o);
  m_name = o.m_name, m_kind = o.m_kind, m_values = o.m_values;
  return *this;
}
void DbProjectionC::Visit(ColumnsC& v) { v("name", m_name), v("kind", m_kind), v("parameters", m_values); }
DbProjectionParamC* DbProjectionC::GetParameter() const {
  m_parameter = MakeProjectionParameter(m_kind);
  if (m_parameter) m_parameter->SetValues(UnpackNumbers<double>(m_values));
  return m_parameter.get();
}
void DbProjectionC::SetParameter(const DbProjectionParamC& parameter) {
  Change(m_values, PackNumbers(parameter.GetValues()));
  m_kind = parameter.GetKind();
}
CVT::ProjectionC DbProjectionC::GetDefinition() const {
  return {m_name.str(), m_kind, UnpackNumbers<double>(m_values)};
}
void DbProjectionC::SetDefinition(const CVT::ProjectionC& d) {
  Touch();
  m_name = d.name, m_kind = d.kind, m_values = PackNumbers(d.values);
}

// ---------------------------------------------------------------- transformation

DbTransformationC::DbTransformationC(const DbTransformationC& o)
    : DbObjectC(o),
      m_name(o.m_name),
      m_kind(o.m_kind),
      m_location(o.m_location),
      m_height(o.m_height),
      m_values(o.m_values) {}
DbTransformationC& DbTransformationC::operator=(const DbTransformationC& o) {
  DbObjectC::operator=(o);
  m_name = o.m_name, m_kind = o.m_kind, m_location = o.m_location, m_height = o.m_height, m_values = o.m_values;
  return *this;
}
void DbTransformationC::Visit(ColumnsC& v) {
  v("name", m_name), v("kind", m_kind), v.Link("location", m_location), v.Link("height", m_height),
      v("parameters", m_values);
}
DbTransformationParamC* DbTransformationC::GetParameter() const {
  m_parameter = MakeTransformationParameter(m_kind);
  if (m_parameter) m_parameter->SetValues(UnpackNumbers<double>(m_values));
  if (auto* hybrid = dynamic_cast<DbHybrid3dTrfParamC*>(m_parameter.get())) {
    hybrid->SetLocationTransformation(Link<DbTransformationC>(m_location));
    hybrid->SetHeightTransformation(Link<DbTransformationC>(m_height));
  }
  return m_parameter.get();
}
void DbTransformationC::SetParameter(const DbTransformationParamC& parameter) {
  Change(m_values, PackNumbers(parameter.GetValues()));
  m_kind = parameter.GetKind();
  if (const auto* hybrid = dynamic_cast<const DbHybrid3dTrfParamC*>(&parameter)) {
    SetLink(m_location, hybrid->GetLocationTransformation());
    SetLink(m_height, hybrid->GetHeightTransformation());
  }
}
SetC<DbMatchedPointC> DbTransformationC::GetControlPoints() const { return {*this, "t.transformation=?1"}; }

CVT::TransformationC DbTransformationC::GetDefinition() const {
  CVT::TransformationC d{m_name.str(), m_kind, UnpackNumbers<double>(m_values), {}};
  if (m_kind != 5) return d;
  for (const uint32_t part : {m_location, m_height})
    if (const DbTransformationRefC record = Link<DbTransformationC>(part); !record.IsNull() && record->m_kind != 5)
      d.parts.push_back(record->GetDefinition());
  return d;
}
void DbTransformationC::SetDefinition(const CVT::TransformationC& d) {
  Touch();
  m_name = d.name, m_kind = d.kind, m_values = PackNumbers(d.values);
}

void DbMatchedPointC::Visit(ColumnsC& v) {
  v.Owner("transformation", m_transformation), v("source_name", m_sourceName), v("destination_name", m_destinationName);
  for (auto [name, position] : {std::pair("source", &m_source), std::pair("destination", &m_destination)}) {
    auto bytes = ToBytes([&, p = position](ColumnsC& c) { p->Visit(c); });
    v(name, bytes);
    FromBytes(bytes, [&, p = position](ColumnsC& c) { p->Visit(c); });
  }
  v("residual_east", m_residuals[0]), v("residual_north", m_residuals[1]), v("residual_height", m_residuals[2]),
      v("usage", m_usage);
}
void DbMatchedPointC::SetTransformation(const DbTransformationRefC& transformation) {
  SetLink(m_transformation, transformation);
}

// ---------------------------------------------------------------- the whole system

void DbTransformationSetC::Visit(ColumnsC& v) {
  v("name", m_name), v("system_type", m_type), v("residuals", m_residuals);
  v.Link("ellipsoid", m_ellipsoid), v.Link("projection", m_projection), v.Link("geoid", m_geoid),
      v.Link("grid_shift", m_gridShift);
  v.Link("datum", m_datum), v.Link("projected", m_projected), v.Link("local", m_local);
}
VIREO_LINK(DbTransformationSetC, Ellipsoid, DbEllipsoidC, m_ellipsoid)
VIREO_LINK(DbTransformationSetC, Projection, DbProjectionC, m_projection)
VIREO_LINK(DbTransformationSetC, GeoidModel, DbGeoidModelC, m_geoid)
VIREO_LINK(DbTransformationSetC, GridShiftModel, DbGridShiftModelC, m_gridShift)
VIREO_LINK(DbTransformationSetC, DatumTransformation, DbTransformationC, m_datum)
VIREO_LINK(DbTransformationSetC, ProjectedTransformation, DbTransformationC, m_projected)
VIREO_LINK(DbTransformationSetC, LocalTransformation, DbTransformationC, m_local)

CVT::CoordSystemDefC DbTransformationSetC::GetDefinition() const {
  const auto read = [](auto& to, const auto& record) {
    if (!record.IsNull()) to = record->GetDefinition();
  };
  using DefinitionT = CVT::CoordSystemDefC;
  DefinitionT d{};
  d.name = m_name.str();
  if (m_type >= DefinitionT::CST_None && m_type <= DefinitionT::CST_WGS84) d.kind = DefinitionT::KindT(m_type);
  read(d.ellipsoid, GetEllipsoid());
  read(d.projection, GetProjection());
  read(d.datum, GetDatumTransformation());
  read(d.projected, GetProjectedTransformation());
  read(d.local, GetLocalTransformation());
  read(d.geoid, GetGeoidModel());
  read(d.gridShift, GetGridShiftModel());
  return d;
}

namespace {
template <class T, class D>
RefC<T> StorePart(DbDatabaseC& job, const std::optional<D>& definition) {
  if (!definition) return RefC<T>();
  const RefC<T> record = FindOrCreate<T>(job, definition->name);
  record->SetDefinition(*definition);
  if constexpr (std::is_same_v<T, DbTransformationC>) {
    if (auto* hybrid = dynamic_cast<DbHybrid3dTrfParamC*>(record->GetParameter());
        hybrid && definition->parts.size() == 2) {
      DbHybrid3dTrfParamC parameter = *hybrid;
      parameter.SetLocationTransformation(StorePart<T>(job, std::optional(definition->parts[0])));
      parameter.SetHeightTransformation(StorePart<T>(job, std::optional(definition->parts[1])));
      record->SetParameter(parameter);
    }
  }
  return record;
}
}

void DbTransformationSetC::SetDefinition(const CVT::CoordSystemDefC& d) {
  DbDatabaseC* job = GetDatabase();
  if (!job) throw DbErrorC(DbErrorC::EC_NotFound, "Only a coordinate system that is in a job can be taken apart");
  SetName(d.name);
  SetSystemType(d.kind);
  SetEllipsoid(StorePart<DbEllipsoidC>(*job, d.ellipsoid));
  SetProjection(StorePart<DbProjectionC>(*job, d.projection));
  SetDatumTransformation(StorePart<DbTransformationC>(*job, d.datum));
  SetProjectedTransformation(StorePart<DbTransformationC>(*job, d.projected));
  SetLocalTransformation(StorePart<DbTransformationC>(*job, d.local));
  SetGeoidModel(StorePart<DbGeoidModelC>(*job, d.geoid));
  SetGridShiftModel(StorePart<DbGridShiftModelC>(*job, d.gridShift));
}

namespace {
void CopyControlPoints(const DbTransformationRefC& from, const DbTransformationRefC& to) {
  if (from.IsNull() || to.IsNull()) return;
  IteratorC<DbMatchedPointC> it;
  to->GetControlPoints().Select(it);
  while (it.First()) it.Delete();
  from->GetControlPoints().Select(it);
  for (bool more = it.First(); more; more = it.Next()) to->GetDatabase()->Add(*it.GetCurrent())->SetTransformation(to);
}
}

CVT::CoordSystemDefC ReadCoordSystem(DbDatabaseC& job) {
  DbTransformationSetIteratorC systems;
  DbTransformationSetExtentC(job).Select(systems);
  if (!systems.First() || systems.GetCurrent().IsNull()) return {};
  CVT::CoordSystemDefC d = systems.GetCurrent()->GetDefinition();
  for (auto* model : {&d.geoid, &d.gridShift})
    if (*model) (*model)->file = job.GetPath().ToPath() / (*model)->file.filename();
  return d;
}

bool HasOtherCoordSystem(DbDatabaseC& job) {
  const CVT::CoordSystemDefC theirs = ReadCoordSystem(job), ours = *CVT::GetActiveDefinition();
  return !theirs.IsEmpty() && !ours.IsEmpty() && theirs.name != ours.name;
}

void CopyCoordSystem(const DbTransformationSetRefC& from, const DbTransformationSetRefC& to) {
  if (to == from) return;
  to->SetDefinition(from->GetDefinition());
  to->SetResidualDistribution(from->GetResidualDistribution());
  if (const auto geoid = from->GetGeoidModel(); !geoid.IsNull())
    *to->GetGeoidModel() = *geoid;  // more than its definition
  CopyControlPoints(from->GetDatumTransformation(), to->GetDatumTransformation());
  CopyControlPoints(from->GetProjectedTransformation(), to->GetProjectedTransformation());
  CopyControlPoints(from->GetLocalTransformation(), to->GetLocalTransformation());
}
}
