/*
 * Lets building objects serve as references. IfcObject adds an identity to a shape and leaves
 * projection, box, axis and radius to it. Sections need more, since a profile can be cut only at
 * right angles to its axis: for other planes GetSection turns to an IfcMesh of the object's body.
 * Further details for the XML are looked up in the engine by id when they are written.
 */
#include "ifc/SAU_IfcObject.h"

#include "ifc/SAU_IfcXml.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
// --- triangles

std::shared_ptr<IfcMesh> IfcMesh::Create(const std::vector<Point>& vertices, const std::vector<uint32_t>& faces) {
  auto surface = std::make_shared<HostSurfaceT>();
  uint32_t count = 0;
  if (!QTN::isSuccess(surface->SetTriangles(vertices, faces))) return nullptr;
  // The count stays 0 if this sets nothing, which leads to null as well.
  surface->GetNumberTriangles(count);
  return count > 0 ? std::shared_ptr<IfcMesh>(new IfcMesh(std::move(surface))) : nullptr;
}
void IfcMesh::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("IfcMesh").WriteAttribute("triangles", GetTriangleCount()).EndElement();
}

// --- object

IfcObject::IfcObject(const ABL::IfcObjectApi& object, std::shared_ptr<ReferenceI> shape, uint32_t number,
                     std::shared_ptr<ABL::IfcEngineI> models)
    : m_object{object.GetName(), object.GetClassName(), object.GetGlobalId()},
      m_id(object.GetUniqueId()),
      m_number(number),
      m_shape(std::move(shape)),
      m_models(std::move(models)) {}

void IfcObject::Project(ProjectionData& data, const Point& point) const { m_shape->Project(data, point); }
unsigned IfcObject::GetScalars() const { return m_shape->GetScalars(); }
QTN::BoxS IfcObject::GetBox() const { return m_shape->GetBox(); }
bool IfcObject::GetAxis(Point& from, Point& to) const { return m_shape->GetAxis(from, to); }
double IfcObject::GetRadius(const ProjectionData& data) const { return m_shape->GetRadius(data); }
ReferenceI::ObjectS IfcObject::GetObject() const { return m_object; }

bool IfcObject::HasSections() const { return true; }
std::shared_ptr<ReferenceI> IfcObject::GetSection(const Point& origin, const Point& normal, double size) const {
  constexpr double tolerance = 1e-3, parallel = 1e-4;
  const QTN::BoxS box = GetBox();
  const Point half = 0.5 * (box.high - box.low), middle = box.low + half;
  // Half the extent of the box along the normal. With half sizes 2, 1 and 0.5 and a normal along z
  // it is 0.5: a plane 0.6 from the middle misses the object, one at 0.5005 is still within the
  // tolerance.
  const double reach = std::abs(normal.x) * half.x + std::abs(normal.y) * half.y + std::abs(normal.z) * half.z;
  if (std::abs(Dot(middle - origin, normal)) > reach + tolerance) return nullptr;
  Point from, to;
  // For a unit normal this compares the sine of its angle to the axis with the limit, whichever
  // way the normal points. A shape without an axis cuts itself.
  const bool isAskew = m_shape->GetAxis(from, to) && Length(Cross(normal, to - from)) > parallel * Length(to - from);
  if (!isAskew) return m_shape->GetSection(origin, normal, size);
  // Once made, the mesh is used for later planes too. Without an engine there is no body to make
  // it from, and an askew plane gives null.
  if (const auto* body = m_body || !m_models ? nullptr : m_models->GetObject(m_id)->GetElement())
    m_body = IfcMesh::Create(body->GetVertices(), body->GetFaces());
  return m_body ? m_body->GetSection(origin, normal, size) : nullptr;
}

void IfcObject::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("IfcObject").WriteAttribute("id", m_number);
  writer.WriteAttribute("name", m_object.name).WriteAttribute("className", m_object.className);
  // Without an engine only the number, name and class name are written; the constructor has copied
  // the names.
  if (ABL::IfcObjectApi* object = m_models ? m_models->GetObject(m_id) : nullptr) {
    WriteElementType(writer, *m_models, *object, "");
    WriteAttributes(writer, *object);
    if (object->GetElement()) WriteBox(writer, *object->GetElement());
    WriteProfile(writer, *m_models, *object, {});
  }
  writer.EndElement();
}
}
