#include "ifc/SAU_IfcReferenceBuilder.h"

#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "ifc/SAU_IfcProfile.h"
#include "primitives/SAU_Cylinder.h"

namespace SAU {
namespace {
enum ProfileT { ePD_Circle = 5, ePD_CircleHollow, ePD_Ellipse };
enum ParameterT { ePP_Radius, ePP_WallThickness };

std::shared_ptr<ReferenceI> MakePipe(const Extrusion& axis, double radius, double innerRadius) {
  const auto pipe = innerRadius > 0 ? std::make_shared<HollowCylinder>(innerRadius) : std::make_shared<Cylinder>();
  pipe->AddPoint(axis.location, {});
  pipe->AddPoint(axis.location + axis.length * axis.direction, {});
  pipe->SetLength(0, radius);
  return pipe->Compute() ? pipe : nullptr;
}

std::shared_ptr<ReferenceI> MakeExtruded(const ABL::IfcProfileInstanceApiI& profile) {
  const ABL::ProfileDescriptionApiI* const description = profile.GetDescription();
  Extrusion axis{{}, profile.GetLocation(), profile.GetDirection(), profile.GetLength()};
  std::copy_n(profile.GetTransformation(), 16, &axis.toWorld.m[0][0]);
  if (!description || !axis.IsValid()) return nullptr;
  double radius = 0, wall = 0;
  const int type = description->GetType();
  if (type == ePD_Circle) return description->GetParameter(ePP_Radius, radius) ? MakePipe(axis, radius, 0) : nullptr;
  if (type == ePD_CircleHollow) {
    if (!description->GetParameter(ePP_Radius, radius) || !description->GetParameter(ePP_WallThickness, wall))
      return nullptr;
    return MakePipe(axis, radius, radius - wall);
  }
  std::vector<ProfileOutline> outlines;  // the outer one, then that of a hole
  for (const auto& corners : description->GetOutlines()) {
    const auto outline = ProfileOutline::Create(corners);
    if (!outline) return nullptr;
    outlines.push_back(*outline);
  }
  if (type == ePD_Ellipse || outlines.empty() || outlines.size() > 2) return nullptr;
  if (outlines.size() == 1) return std::make_shared<IfcProfile>(outlines[0], axis);
  return std::make_shared<IfcHollowProfile>(outlines[1], outlines[0], axis);
}
}

std::shared_ptr<ReferenceI> CreateIfcShape(ABL::IfcObjectApi& object) {
  const ABL::IfcElementApiI* const body = object.GetElement();
  if (!body) return nullptr;
  std::shared_ptr<ReferenceI> shape;
  ABL::IfcEngineI& engine = *ABL::InterfaceAccessorC::GetIfcEngine();
  if (engine.QueryProfile(object)) {
    const ABL::IfcProfileInstanceApiI* const profile = object.GetProfileInstance();
    if (profile) shape = MakeExtruded(*profile);
    if (profile && !shape)
      UTLEx::ThisAppC::Log().Write(3, "The profile of object %u is compared as triangles", object.GetUniqueId());
    engine.ReleaseProfile(object);
  }
  return shape ? shape : IfcMesh::Create(body->GetVertices(), body->GetFaces());
}

std::vector<ABL::IfcObjectApi*> FindIfcObjects(ABL::IfcNodeApiI& root) {
  std::vector<ABL::IfcObjectApi*> found;
  std::vector<ABL::IfcNodeApiI*> path{&root};
  bool isEntered = true;
  while (!path.empty()) {
    ABL::IfcNodeApiI* const child = isEntered ? path.back()->FirstChild() : path.back()->NextChild();
    isEntered = child != nullptr;
    if (!child) {
      path.pop_back();
      continue;
    }
    path.push_back(child);
    ABL::IfcObjectApi* const object = child->GetObject();
    const ABL::IfcElementApiI* const body = object ? object->GetElement() : nullptr;
    if (body && !body->GetVertices().empty()) found.push_back(object);
  }
  return found;
}
}
