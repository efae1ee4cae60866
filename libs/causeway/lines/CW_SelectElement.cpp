#include "causeway/lines/CW_SelectElement.h"

#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"

namespace CW {
namespace {
using ListC = SelectElementListC;
using WizardT = ObjectWizardModelC;

WizardT* GetTask() { return ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }
bool IsLocalLine() {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  return type == SO_LocalLine || type == SO_CheckLocalLine;
}
bool NeedsHeights() {
  static constexpr std::array PLAN{SO_Line,      SO_ManualSlope,      SO_LocalSlope,
                                   SO_CheckLine, SO_CheckManualSlope, SO_CheckLocalSlope};
  return std::find(PLAN.begin(), PLAN.end(), ConfigContainerC::Instance()->GetActiveSetoutType()) == PLAN.end();
}
Ptr<ListItemC> MakeItem(const ElementIdentityC& line, const StringC& name) {
  auto item = MakePtr<ListItemC>();
  item->Identity = line, item->Name = name;
  return item;
}
}

std::span<const WizardT::LineT> ListC::GetLines() const {
  static constexpr std::array LINES{WizardT::LINE_Mid,       WizardT::LINE_LftSlope,  WizardT::LINE_RgtSlope,
                                    WizardT::LINE_LftXSlope, WizardT::LINE_RgtXSlope, WizardT::LINE_LftCrown,
                                    WizardT::LINE_MidCrown,  WizardT::LINE_RgtCrown,  WizardT::LINE_2nd,
                                    WizardT::LINE_Centre};
  static constexpr std::array<size_t, 8> FIRST{0, 0, 1, 3, 5, 8, 9, 10};
  return std::span(LINES).subspan(FIRST[m_role], FIRST[m_role + 1u] - FIRST[m_role]);
}
std::optional<size_t> ListC::FindListItem(const ElementIdentityC& line) const {
  const auto found =
      std::find_if(m_items.begin(), m_items.end(), [&](const auto& item) { return item->Identity == line; });
  return found != m_items.end() ? std::optional(size_t(found - m_items.begin())) : std::nullopt;
}

SelectElementModelC::SelectElementModelC(std::initializer_list<RoleT> roles, bool keepsChoice)
    : m_keepsChoice(keepsChoice) {
  for (RoleT role : roles) m_lists.push_back(MakePtr<ListC>(role));
}
Ptr<ListC> SelectElementModelC::GetList(RoleT role) const {
  for (const auto& list : m_lists)
    if (list->GetRole() == role) return list;
  return nullptr;
}
Ptr<ListC> SelectElementModelC::GetListByIndex(size_t i) const { return i < m_lists.size() ? m_lists[i] : nullptr; }

RCL::ChainageC SelectElementModelC::GetPlotChainage() const {
  return m_keepsChoice ? m_chainage : GetTask() ? GetTask()->GetPlotChainage() : RCL::ChainageC();
}
void SelectElementModelC::SetPlotChainage(const RCL::ChainageC& chainage) {
  if (m_keepsChoice)
    m_chainage = chainage;
  else if (GetTask())
    GetTask()->SetPlotChainage(chainage);
}
ElementIdentityC SelectElementModelC::GetSelectedLineId(LineT line) const {
  if (m_keepsChoice) return m_lines.at(line);
  return QTN_ASSERT(GetTask()) ? GetTask()->GetSelectedLineId(line) : ElementIdentityC();
}
ElementIdentityC SelectElementModelC::GetSelectedLineIdForType(RoleT role) const {
  return GetSelectedLineId(role == ListC::ROLE_Crown ? WizardT::LINE_MidCrown : ListC(role).GetLines().front());
}
bool SelectElementModelC::SetSelectedLine(const ElementIdentityC& id, LineT line) {
  if (!m_keepsChoice) return QTN_ASSERT(GetTask()) && GetTask()->SetSelectedLine(id, line);
  m_lines.at(line) = id;
  return true;
}

void SelectElementModelC::Update(bool selectsDefaults) {
  if (!QTN_ASSERT(GetTask())) return;
  GetTask()->IntersectLayer();
  for (const auto& list : m_lists) {
    BuildList(*list);
    if (selectsDefaults) SelectDefaultLines(list->GetRole());
  }
}

void SelectElementModelC::BuildList(ListC& list) const {
  const auto layer = PtrCast<RoadLayerC>(GetTask()->GetSelectedLayer());
  const auto section = GetTask()->GetCrossSection();
  const bool isSingle = !list.IsPairOrTriple();
  list.ClearListItems();
  if (!layer) return;
  // What the user has left out of the layer isn't offered, but the centreline can be worked on
  const auto isOffered = [&](const ElementIdentityC& line, bool isIncluded) {
    const bool isCentre = isSingle && !IsLocalLine() && line.GetUniqueId() == layer->GetCentrelineId();
    return isIncluded || isCentre || list.GetRole() == ListC::ROLE_Centre || line.GetSourceData() == SRC_DataJob;
  };

  // Lines of other jobs come last, and the chosen one where the section doesn't meet it
  const auto addOthers = [&] {
    for (size_t i = 0; const auto line = isSingle ? layer->GetStringlineAdditional(i) : nullptr; ++i)
      if (!list.FindListItem(line->GetIdentity())) list.AddListItem(MakeItem(line->GetIdentity(), line->GetName()));
    const ElementIdentityC id = GetSelectedLineIdForType(list.GetRole());
    const auto chosen = isSingle ? layer->GetStringlineByIdentity(id) : nullptr;
    if (chosen && isOffered(id, chosen->IsIncluded()) && !list.FindListItem(id))
      list.AddListItem(MakeItem(id, chosen->GetName()));
  };
  if (!isSingle || (list.GetRole() == ListC::ROLE_Working && section && GetPlotChainage().IsValid())) {
    const RCL::DoubleC corridor = GetHzWorkingCorridor();
    const bool needsHeights = !isSingle && NeedsHeights();
    Ptr<RCL::SectionNodeC> any;
    for (size_t i = 0; section && section->GetNode(i, any); ++i) {
      const auto node = PtrCast<CrossSectionNodeC>(any);
      if (!node || HasStringlineCutFailed(any, needsHeights) ||
          (corridor.IsValid() && node->GetOffset().Abs() > corridor) ||
          !isOffered(node->GetIdentity(), node->IsIncluded())) {
        continue;
      }
      const auto item = MakeItem(node->GetIdentity(), node->GetName());
      item->Offset = node->GetOffset();
      if (!HasStringlineCutFailed(any, true)) item->Height = node->GetHeight();
      list.AddListItem(item);
    }
    return addOthers();
  }
  for (size_t i = 0; const auto any = layer->GetStringline(i); ++i)
    if (const auto line = PtrCast<RoadStringlineC>(any); line && isOffered(line->GetIdentity(), line->IsIncluded()))
      list.AddListItem(MakeItem(line->GetIdentity(), line->GetName()));
  addOthers();
}

bool SelectElementModelC::SelectDefaultLines(RoleT role) {
  const auto list = GetList(role);
  const auto layer = GetTask() ? GetTask()->GetSelectedLayer() : nullptr;
  if (!QTN_ASSERT(list) || !layer) return false;
  if (role == ListC::ROLE_Centre) return true;  // the layer has it

  const size_t before = list->IsTriple() ? 1 : 0, behind = list->IsPairOrTriple() ? 1 : 0;
  const auto isUsable = [&](std::optional<size_t> i) {
    return i && *i >= before && *i + behind < list->GetItemCount();
  };
  auto chosen = list->FindListItem(GetSelectedLineIdForType(role));
  if (!isUsable(chosen)) chosen = list->FindListItem({layer->GetCentrelineId(), SRC_RoadJob, nullptr});
  if (!isUsable(chosen)) {
    const auto getOffset = [&](size_t i) { return list->GetListItem(i)->Offset.Abs(); };
    chosen = before;
    for (size_t i = before; isUsable(i); ++i)
      if (getOffset(i).IsValid() && !(getOffset(*chosen) <= getOffset(i))) chosen = i;
  }

  const auto lines = list->GetLines();
  if (!isUsable(chosen)) {
    if (role != ListC::ROLE_Second)
      for (LineT line : lines) SetSelectedLine({}, line);
    return false;
  }
  bool hasChanged = false;
  for (size_t i = 0; i < lines.size(); ++i) {
    const ElementIdentityC id = list->GetListItem(*chosen - before + i)->Identity;
    hasChanged = hasChanged || !(GetSelectedLineId(lines[i]) == id);
    if (!SetSelectedLine(id, lines[i])) return false;
  }
  if (role != ListC::ROLE_Slope || m_keepsChoice || !hasChanged) return true;
  // The hinge is the line nearer to the centreline
  const RCL::DoubleC left = list->GetListItem(*chosen)->Offset, right = list->GetListItem(*chosen + 1)->Offset;
  if (left.Abs() < right.Abs() || (left.Abs() == right.Abs() && left > 0.0)) GetTask()->SetRefHingeLine(HINGE_Left);
  if (left.Abs() > right.Abs() || (left.Abs() == right.Abs() && left < 0.0)) GetTask()->SetRefHingeLine(HINGE_Right);
  return true;
}
}
