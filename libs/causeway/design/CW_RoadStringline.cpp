#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"

namespace CW {
namespace {
constexpr std::array ALIGNMENTS{RCL::ALN_Horizontal, RCL::ALN_Vertical};
}

double GetSeparation(double across, double rise) {
  const double aside = std::abs(across);
  return std::isnan(rise) ? aside : std::max(aside, 3 * std::abs(rise) - aside);
}

size_t RoadStringlineC::CutStringline(const GMP::LineC& plan, Ptr<RCL::SectionNodeC>& node) const {
  node.Reset();
  if (!GetPolyline() || GetPolyline()->GetPathCount() == 0) return 0;
  ListT<RCL::Polyline3DInfoI> infos;
  ListT<RCL::Intersect3DResultC> crossings;
  Intersect3D(plan, infos, crossings);
  Ptr<RCL::Intersect3DResultC> best, crossing;
  const double base = plan.GetFromPoint() ? plan.GetFromPoint()->GetZ() : GMP::NaN();
  const auto rank = [base](const RCL::Intersect3DResultC& result) {
    return std::pair(result.GetExtStatus(RCL::ALN_Horizontal) != RCL::EXT_None,
                     GetSeparation(result.GetOffset().GetDbl(), result.GetPoint().GetZ() - base));
  };
  size_t met = 0;
  for (size_t i = 0; crossings.GetItem(i, crossing); ++i) {
    if (crossing->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_None) ++met;
    if (!best || rank(*crossing) < rank(*best)) best = crossing;
  }
  const bool isOnLine = best && std::all_of(ALIGNMENTS.begin(), ALIGNMENTS.end(),
                                            [&](auto a) { return best->GetExtStatus(a) == RCL::EXT_None; });
  node = MakePtr<CrossSectionNodeC>(*this, best, isOnLine ? USE_Plain : USE_NotCut);
  return met;
}

void RoadStringlineC::HandleProjPtExtStatus(const Ptr<RCL::Project3DResultC>& foot) {
  if (!foot) return;
  const std::array status{foot->GetExtStatus(RCL::ALN_Horizontal), foot->GetExtStatus(RCL::ALN_Vertical)};

  // Gaps: once while measuring goes on, else each time
  const bool isContinuous = IsContinuousMeasureMode();
  std::array<bool, 2> tells{};
  for (auto a : ALIGNMENTS) {
    auto& extension = m_extensions[a];
    tells[a] = status[a] == RCL::EXT_InGap &&
               (!isContinuous || (extension.accepted != RCL::EXT_InGap && extension.told != RCL::EXT_InGap));
    if (tells[a]) extension.accepted = extension.told = RCL::EXT_InGap;
  }
  const SetoutMethodI* method = ConfigContainerC::Instance()->GetActiveSetoutMethod();
  if ((tells[0] || tells[1]) && !(method && method->IsIgnoreMessages())) {
    GenericMessageBox(6611,
                      tells[0] && tells[1] ? M_CW_IN_HZ_AND_VT_GAP_TOK
                      : tells[0]           ? M_CW_IN_HZ_GAP_TOK
                                           : M_CW_IN_VT_GAP_TOK,
                      2, 3);
  }

  const auto isKept = [&](RCL::AlignmentT a) {
    return status[a] == RCL::EXT_None || (IsBeyondEnd(status[a]) && IsBeyondEnd(m_extensions[a].accepted));
  };
  const bool isNowhere = status[0] == RCL::EXT_Invalid || status[0] == RCL::EXT_InGap;
  if (!isKept(RCL::ALN_Horizontal)) foot->ClearHorizontal(RCL::Result3DC::RS_Plan);
  if (isNowhere || !isKept(RCL::ALN_Vertical)) foot->ClearVertical(RCL::Result3DC::RS_Plan);
  constexpr auto SQUARE = RCL::Result3DC::RS_Perpendicular;  // extensions don't count there
  const bool isOnPlan = foot->GetExtStatus(RCL::ALN_Horizontal, SQUARE) == RCL::EXT_None;
  const bool isOnProfile = foot->GetExtStatus(RCL::ALN_Vertical, SQUARE) == RCL::EXT_None;
  if (!isOnPlan) foot->ClearHorizontal(SQUARE);
  if (!isOnProfile) foot->ClearVertical(SQUARE);
}

void RoadStringlineC::UseExtensions(bool on) {
  DeactivateExtStatus();
  StringlineC::UseExtensions(on);
}
bool RoadStringlineC::StoreChainageShift() {
  try {
    return StringlineC::StoreChainageShift();
  } catch (const ODM::DbErrorC&) {
    return false;
  }
}

void RoadStringlineC::SetSourceData(StringlineSourceT source, ODM::DbDatabaseC* database) {
  m_source = source, m_database = database;
}
ElementIdentityC RoadStringlineC::GetIdentity() const { return {GetUniqueId(), m_source, m_database.Get()}; }

RCL::ExtStatusT RoadStringlineC::GetHorizExtStatus() const { return m_extensions[RCL::ALN_Horizontal].accepted; }
RCL::ExtStatusT RoadStringlineC::GetVertExtStatus() const { return m_extensions[RCL::ALN_Vertical].accepted; }
void RoadStringlineC::ExtendLine(RCL::ExtStatusT horizontal, RCL::ExtStatusT vertical) {
  for (const auto& [alignment, status] : {std::pair(RCL::ALN_Horizontal, horizontal), {RCL::ALN_Vertical, vertical}})
    m_extensions[alignment].accepted = m_extensions[alignment].isRefused ? RCL::EXT_None : status;
}
void RoadStringlineC::RefuseExtension(RCL::AlignmentT a) { m_extensions[a].isRefused = true; }
void RoadStringlineC::DeactivateExtStatus() {
  for (auto& extension : m_extensions) extension.accepted = extension.told = RCL::EXT_None;
}
bool RoadStringlineC::HasChanged(RCL::AlignmentT a, RCL::ExtStatusT status) const {
  return status != m_extensions[a].accepted && status != m_extensions[a].told;
}
bool RoadStringlineC::HasBeenAsked(RCL::AlignmentT a, RCL::ExtStatusT status) {
  return status == RCL::EXT_None || std::exchange(m_extensions[a].isAsked, true);
}
bool RoadStringlineC::HasHorizExtStatusChanged(RCL::ExtStatusT status) const {
  return HasChanged(RCL::ALN_Horizontal, status);
}
bool RoadStringlineC::HasVertExtStatusChanged(RCL::ExtStatusT status) const {
  return HasChanged(RCL::ALN_Vertical, status);
}
bool RoadStringlineC::HasHorizExtensionQuestionBeenAsked(RCL::ExtStatusT status) {
  return HasBeenAsked(RCL::ALN_Horizontal, status);
}
bool RoadStringlineC::HasVertExtensionQuestionBeenAsked(RCL::ExtStatusT status) {
  return HasBeenAsked(RCL::ALN_Vertical, status);
}
}
