#pragma once
#include "design/Ifc.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
// A body, or some of its faces, as triangles.
class IfcMesh : public Mesh {
 public:
  // Null: there is no triangle, or one has corners that don't exist.
  static std::shared_ptr<IfcMesh> Create(const std::vector<Point>& vertices, const std::vector<uint32_t>& faces);
  void WriteXml(IO::XmlStreamWriterC&) const override;

 private:
  using Mesh::Mesh;
};

// A building object of the job, in the most exact shape that is known of it.
class IfcObject : public ReferenceI {
 public:
  // number: among the members of the reference, from 1. models: that it is from; null: it has no details
  IfcObject(const ABL::IfcObjectApi&, std::shared_ptr<ReferenceI> shape, uint32_t number,
            std::shared_ptr<ABL::IfcEngineI> models = {});
  void Project(ProjectionData&, const Point&) const override;
  unsigned GetScalars() const override;
  QTN::BoxS GetBox() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  bool HasSections() const override;
  std::shared_ptr<ReferenceI> GetSection(const Point& origin, const Point& normal, double size) const override;
  bool GetAxis(Point& from, Point& to) const override;
  double GetRadius(const ProjectionData&) const override;
  ObjectS GetObject() const override;
  const ReferenceI& GetShape() const { return *m_shape; }

 private:
  const ObjectS m_object;
  const uint32_t m_id, m_number;
  const std::shared_ptr<ReferenceI> m_shape;
  const std::shared_ptr<ABL::IfcEngineI> m_models;
  mutable std::shared_ptr<IfcMesh> m_body;  // for planes that cut a profile askew; made when one does
};
}
