/*
 * Supplies the drawers for building references: whole objects, extruded profiles, triangle bodies
 * and several references taken as one. FindIfcDrawer chooses by the dynamic type, and the
 * static_casts in the drawers hold only because of that choice. An object hands over to the drawer
 * of its shape, a composite to those of its members.
 */
#include "ifc/SAU_IfcDrawers.h"

#include "ifc/SAU_IfcObject.h"
#include "ifc/SAU_IfcProfile.h"
#include "points/SAU_PointCloud.h"
#include "surfaces/SAU_ReferenceComposite.h"
#include "surfaces/SAU_SurfaceDrawers.h"

namespace SAU {
namespace {
// The map draws the objects themselves.
class ObjectDrawer : public ReferenceDrawer {
  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData& data,
            const Point& point) const override {
    const ReferenceI& shape = static_cast<const IfcObject&>(reference).GetShape();
    // The shape is passed on, not the object, since its drawer casts what it gets to its own type.
    GetDrawer(shape).Draw(canvas, shape, data, point);
  }
};

class ProfileDrawer : public ReferenceDrawer {
  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData& data, const Point&) const override {
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    const auto& profile = static_cast<const ExtrudedProfile&>(reference);
    // ExtrudedProfile stores this distance when it projects a point. Beyond an end it stores that
    // of the end, so the outline stays on the body. A hollow profile gives two outlines.
    for (const auto& outline : profile.GetOutlines(data[ProjectionData::S_DistAlongLine])) canvas.DrawLine(outline);
  }
};

class BodyDrawer : public ReferenceDrawer {
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    FindSurfaceDrawer(reference)->DrawModel(canvas, reference);
  }
  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData& data, const Point&) const override {
    std::array<Point, 3> corners;
    const auto& body = static_cast<const IfcMesh&>(reference);
    // Without the triangle there is nothing to draw, and no place for the arrow either.
    if (!QTN::isSuccess(body.GetSurface()->GetTriangle(data.Triangle, corners))) return;
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    canvas.DrawLine(corners, true);
    if (!canvas.Options.faceNormals) return;
    const Point middle = 1.0 / 3 * (corners[0] + corners[1] + corners[2]);
    canvas.SetStyle(GSV::LS_Solid, "#de4c8a");
    canvas.DrawArrow(middle, middle + canvas.Options.normalsSize * data.Normal);
  }
};

class CompositeDrawer : public ReferenceDrawer {
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    for (const auto& member : static_cast<const ReferenceComposite&>(reference).GetMembers()) {
      // A member can be null; the others are still drawn.
      if (member) GetDrawer(*member).DrawModel(canvas, *member);
    }
  }
};
}

const ReferenceDrawer* FindIfcDrawer(const ReferenceI& reference) {
  // Static, so that the pointers handed out stay valid after the call.
  static const ObjectDrawer object;
  static const ProfileDrawer profile;
  static const BodyDrawer body;
  static const CompositeDrawer composite;
  if (dynamic_cast<const IfcObject*>(&reference)) return &object;
  if (dynamic_cast<const ExtrudedProfile*>(&reference)) return &profile;
  if (dynamic_cast<const IfcMesh*>(&reference)) return &body;
  return dynamic_cast<const ReferenceComposite*>(&reference) ? &composite : nullptr;
}
}
