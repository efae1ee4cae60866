#include "model/GVM_ReferenceLine.h"

#include "app/Helpers.h"
#include "base/Ctt.h"

namespace GVM {
void ReferenceLineC::Init() {
  m_points = {};
  m_current = 1;
}

ReferenceLineC::RefLineErrT ReferenceLineC::Create() {
  std::array<GMP::Point3DC, 2> ends;
  try {
    for (size_t i = 0; i < ends.size(); ++i) {
      const auto& point = m_points[i].Find();
      if (!point.IsValid()) return RL_NotBuilt;
      if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, ends[i], false)) return RL_NotConverted;
    }
  } catch (const ODM::DbErrorC&) {
    return RL_NotBuilt;
  }
  const auto& [from, to] = ends;
  if (CTT::Equal(from.GetX(), to.GetX()) && CTT::Equal(from.GetY(), to.GetY())) {
    m_geometry.SetEmpty();
    return RL_NotBuilt;
  }
  return m_geometry.Create(from, to) < 0 ? RL_NotBuilt : RL_Ok;
}
}
