#pragma once
#include "calculation/SAU_ReferenceI.h"

namespace SAU {
// Several references as one: each point belongs to the nearest of them, and S_Member says which that is.
class ReferenceComposite : public ReferenceI {
 public:
  using MembersT = std::vector<std::shared_ptr<ReferenceI>>;
  explicit ReferenceComposite(MembersT);  // null ones keep their number and answer nothing
  void Project(ProjectionData&, const Point&) const override;
  bool IsParallel() const override;
  unsigned GetScalars() const override;
  QTN::BoxS GetBox() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  bool HasSections() const override;
  // The sections of all members, with the same numbers.
  std::shared_ptr<ReferenceI> GetSection(const Point& origin, const Point& normal, double size) const override;
  bool GetAxis(Point& from, Point& to) const override;  // of a single member
  const ReferenceI& GetMember(const ProjectionData&) const override;
  double GetRadius(const ProjectionData&) const override;
  const MembersT& GetMembers() const { return m_members; }

 protected:
  void WriteMembers(IO::XmlStreamWriterC&) const;

 private:
  MembersT m_members;
  std::vector<uint32_t> m_indexed;  // which of them the index knows
  std::optional<QTN::BoxIndexC> m_index;
  QTN::BoxS m_box;
};
}
