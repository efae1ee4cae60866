#include "calculation/SAU_ReferenceI.h"

namespace SAU {
PrepareResultT ReferenceI::Prepare(const MeshSettings&, GUIEx::ProgressI*) { return PR_Ready; }
void ReferenceI::ClearMesh() {}
bool ReferenceI::IsMeshOld(const MeshSettings&) const { return false; }
std::function<void()> ReferenceI::KeepMesh() {
  return [] {};
}
bool ReferenceI::FollowPoints() { return false; }
uint32_t ReferenceI::GetTriangleCount() const { return 0; }
uint32_t ReferenceI::GetPointCount() const { return 0; }
const Mesh* ReferenceI::GetMesh() const { return nullptr; }
unsigned ReferenceI::GetScalars() const { return SCALARS_Projection; }
bool ReferenceI::HasSections() const { return false; }
std::shared_ptr<ReferenceI> ReferenceI::GetSection(const Point&, const Point&, double) const { return {}; }
bool ReferenceI::GetAxis(Point&, Point&) const { return false; }
Ptr<RCL::StringlineC> ReferenceI::GetAlignment() const { return {}; }
const ReferenceI& ReferenceI::GetMember(const ProjectionData&) const { return *this; }
double ReferenceI::GetRadius(const ProjectionData&) const { return GMP::NaN(); }
ReferenceI::ObjectS ReferenceI::GetObject() const { return {}; }
}
