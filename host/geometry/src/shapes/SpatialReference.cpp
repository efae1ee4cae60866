#include "geometry/Cvt.h"
#include "geometry/Types.h"

namespace GMP {
int SpatialReferenceC::GetDatumKind() const { return m_datumKind; }
int SpatialReferenceC::GetHeightKind() const { return m_heightKind; }
HRESULT SpatialReferenceC::SetHeightKind(int kind) {
  if (kind < 0 || kind > 2) return -1;
  m_heightKind = kind;
  return 0;
}
bool SpatialReferenceC::IsLocal() const { return m_datumKind == 1; }
Ptr<SpatialReferenceC> SpatialReferenceC::Clone() const {
  if (auto* p = dynamic_cast<const ProjectedCoordinateSystemC*>(this)) return new ProjectedCoordinateSystemC(*p);
  if (auto* g = dynamic_cast<const GeographicCoordinateSystemC*>(this)) return new GeographicCoordinateSystemC(*g);
  return new UnknownCoordinateSystemC(dynamic_cast<const UnknownCoordinateSystemC&>(*this));
}
Ptr<SpatialReferenceC> SpatialReferenceC::GetActive() {
  const auto definition = CVT::GetActiveDefinition();
  if (definition->kind == CVT::CoordSystemDefC::CST_None) return new UnknownCoordinateSystemC;
  return new ProjectedCoordinateSystemC(definition);
}
}
