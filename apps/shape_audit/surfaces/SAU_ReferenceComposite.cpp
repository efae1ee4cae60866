#include "surfaces/SAU_ReferenceComposite.h"

namespace SAU {
namespace {
// What a plane cuts of them. Its parts stand one after the other in the element of the caller.
class CompositeSection : public ReferenceComposite {
 public:
  using ReferenceComposite::ReferenceComposite;
  void WriteXml(IO::XmlStreamWriterC& writer) const override { WriteMembers(writer); }
};
}

ReferenceComposite::ReferenceComposite(MembersT members) : m_members(std::move(members)) {
  std::vector<QTN::BoxS> boxes;
  for (uint32_t i = 0; i < m_members.size(); ++i) {
    if (!m_members[i]) continue;
    const QTN::BoxS& box = boxes.emplace_back(m_members[i]->GetBox());
    m_indexed.push_back(i);
    m_box.Add(box.low), m_box.Add(box.high);
  }
  m_index.emplace(boxes);
}

void ReferenceComposite::Project(ProjectionData& data, const Point& point) const {
  double best = HUGE_VAL;
  uint32_t nearest = UINT32_MAX;
  m_index->FindNearest(point, [&](uint32_t i) {
    ProjectionData found;
    m_members[m_indexed[i]]->Project(found, point);
    const double distance = found[ProjectionData::S_Distance];
    if (distance * distance < best || (distance * distance == best && i < nearest)) {
      best = distance * distance, nearest = i, data = found;
      data[ProjectionData::S_Member] = m_indexed[i];
    }
    return best;
  });
}
bool ReferenceComposite::IsParallel() const {
  return std::all_of(m_indexed.begin(), m_indexed.end(), [this](uint32_t i) { return m_members[i]->IsParallel(); });
}

unsigned ReferenceComposite::GetScalars() const {
  unsigned scalars = SCALARS_Projection | 1u << ProjectionData::S_Member;
  for (const uint32_t i : m_indexed) scalars |= m_members[i]->GetScalars();
  return scalars;
}
QTN::BoxS ReferenceComposite::GetBox() const { return m_box; }
void ReferenceComposite::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("ReferenceComposite");
  WriteMembers(writer);
  writer.EndElement();
}
void ReferenceComposite::WriteMembers(IO::XmlStreamWriterC& writer) const {
  for (const uint32_t i : m_indexed) m_members[i]->WriteXml(writer);
}

bool ReferenceComposite::HasSections() const {
  return std::any_of(m_indexed.begin(), m_indexed.end(), [this](uint32_t i) { return m_members[i]->HasSections(); });
}
std::shared_ptr<ReferenceI> ReferenceComposite::GetSection(const Point& origin, const Point& normal,
                                                           double size) const {
  MembersT sections(m_members.size());
  for (const uint32_t i : m_indexed) sections[i] = m_members[i]->GetSection(origin, normal, size);
  if (std::all_of(sections.begin(), sections.end(), [](const auto& section) { return !section; })) return nullptr;
  return std::make_shared<CompositeSection>(std::move(sections));
}
bool ReferenceComposite::GetAxis(Point& from, Point& to) const {
  return m_members.size() == 1 && m_members[0] && m_members[0]->GetAxis(from, to);
}

const ReferenceI& ReferenceComposite::GetMember(const ProjectionData& data) const {
  const double member = data[ProjectionData::S_Member];
  if (!(member >= 0 && member < double(m_members.size())) || !m_members[size_t(member)]) return *this;
  return *m_members[size_t(member)];
}
double ReferenceComposite::GetRadius(const ProjectionData& data) const {
  const ReferenceI& member = GetMember(data);
  return &member == this ? GMP::NaN() : member.GetRadius(data);
}
}
