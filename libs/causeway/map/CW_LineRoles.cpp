#include "causeway/map/CW_LineRoles.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Message.h"

namespace CW {
namespace {
using WizardT = ObjectWizardModelC;
using JobsT = ABL::AppSystemInfoC;
ConfigContainerC& GetContainer() { return *ConfigContainerC::Instance(); }
Ptr<RoadLayerC> GetLayer() {
  const WizardT* task = GetContainer().GetActiveObjectWizardModel();
  return task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr;
}

// What the set-out works on; null ids: no such line is chosen
std::vector<ElementIdentityC> GetWorkedLines() {
  const WizardT* task = GetContainer().GetActiveObjectWizardModel();
  const auto layer = GetLayer();
  const int type = GetContainer().GetActiveSetoutType();
  if (!task || !layer || type == SO_CheckDtm) return {};
  const bool isSurface = type == SO_Layer || type == SO_CheckLayer;
  if (isSurface || GetContainer().GetActiveJobMode() == JobsT::JM_TunnelJob) return {layer->GetChainageStringlineId()};
  std::vector<ElementIdentityC> lines;
  for (int kind = WizardT::LINE_Mid; kind < WizardT::LINE_Centre; ++kind) {
    const bool isXSlope = kind == WizardT::LINE_LftXSlope || kind == WizardT::LINE_RgtXSlope;
    if ((isXSlope && type != SO_XSlope && type != SO_CheckXSlope) ||
        (kind == WizardT::LINE_2nd && !task->IsCalcProjToSecondLine())) {
      continue;
    }
    lines.push_back(task->GetSelectedLineId(WizardT::LineT(kind)));
  }
  return lines;
}

bool IsMet(const CrossSectionC& section, const ElementIdentityC& line) {
  ListT<RCL::SectionNodeC> nodes;
  Ptr<RCL::SectionNodeC> node;
  section.GetNodeCollect(line, nodes);
  for (size_t i = 0; nodes.GetItem(i, node); ++i)
    if (!HasStringlineCutFailed(node, false)) return true;
  return false;
}
}

GMP::LineC GetTargetSection() {
  GMP::LineC section;
  const SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (const auto layer = GetLayer(); layer && QTN_ASSERT(model))
    GetSectionLine(*layer, model->GetChainage(MVI_DefSta), section);
  return section;
}
void MoveTarget(const GMP::LineC& former) {
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  RCL::ChainageC chainage;
  if (GetContainer().IsCheckSetoutActive()) return;
  if (!GetLayer()->FindChainage(former, chainage))
    GetContainer().GetActiveSetoutMethod()->CalcDefaultDefChainage(chainage);
  model->SetChainage(MVI_DefSta, chainage);
  model->Notify(MVI_DefSta);
}

LineRolesC::LineRolesC(GSV::GeospatialViewCtrlC& map, GSV::AppDataManagerI& items) : m_map(map), m_items(items) {}
bool LineRolesC::IsLineSetout() {
  const int type = GetContainer().GetActiveSetoutType();
  return type == SO_Line || type == SO_CheckLine;
}
bool LineRolesC::IsLocalLineSetout() {
  const int type = GetContainer().GetActiveSetoutType();
  return type == SO_LocalLine || type == SO_CheckLocalLine;
}

GSV::UniqueObjectIdT LineRolesC::GetObject(const ElementIdentityC& line) const {
  const StringlineSourceT source = line.GetSourceData();
  ODM::DbDatabaseC* job = line.GetSourceDatabase();
  if (!job) {
    job = source == SRC_RoadJob
              ? GetContainer().GetActiveJob()
              : JobsT::Instance()->GetJobDatabase(source == SRC_DataJob ? JobsT::JM_DataJob : JobsT::JM_MeasJob);
  }
  return {job, source == SRC_RoadJob ? GSV::OT_Stringline : GSV::OT_Line, line.GetUniqueId()};
}

void LineRolesC::Draw() {
  if (!IsLineSetout() && !IsLocalLineSetout()) return MarkLines();
  const WizardT* task = GetContainer().GetActiveObjectWizardModel();
  if (!QTN_ASSERT(task)) return;
  const ElementIdentityC none;
  bool isNew = DrawLine(m_centreline, IsLineSetout() ? task->GetSelectedLineId(WizardT::LINE_Centre) : none,
                        CENTRELINE_COLOUR, false);
  isNew |= DrawLine(m_workingLine, task->GetSelectedLineId(WizardT::LINE_Mid), WORKING_LINE_COLOUR, true);
  isNew |= DrawLine(m_secondLine, task->IsCalcProjToSecondLine() ? task->GetSelectedLineId(WizardT::LINE_2nd) : none,
                    "black", true);
  if (isNew) HideDrawnLines();
  const bool isDrawn = m_tapped == m_centreline.line || m_tapped == m_workingLine.line || m_tapped == m_secondLine.line;
  if (m_tapped.IsValid() && !isDrawn) m_map.GetSelection()->Select(GetObject(m_tapped));
}

void LineRolesC::MarkLines() {
  std::vector<ElementIdentityC> lines = GetWorkedLines();
  std::erase_if(lines, [](const auto& line) { return !line.IsValid(); });
  GSV::SelectionC& selection = *m_map.GetSelection();
  const auto isMarked = [&](const DrawnS& mark, const ElementIdentityC& line) {
    return mark.line == line && selection.IsSelected(GetObject(line));
  };
  if (std::equal(m_marked.begin(), m_marked.end(), lines.begin(), lines.end(), isMarked)) return;
  for (const DrawnS& mark : std::exchange(m_marked, {})) {
    selection.Deselect(GetObject(mark.line));
    if (mark.item >= 0) m_items.RemoveAppData(mark.item);
  }
  for (const ElementIdentityC& line : lines) {
    selection.Select(GetObject(line));
    m_marked.push_back({line, m_items.AddArrowOnObject(GetObject(line), GSV::AHP_End, 0, 2)});
  }
}

// ---- Single lines

bool LineRolesC::DrawLine(DrawnS& drawn, const ElementIdentityC& id, const char* colour, bool hasArrow) {
  constexpr double TOLERANCE = 0.01;
  const auto layer = GetLayer();
  const auto line = layer ? layer->GetStringlineByIdentity(id) : nullptr;
  const ElementIdentityC shown = line && m_map.IsTypeVisible(GetObject(id).eType) ? id : ElementIdentityC();
  if (shown == drawn.line && line == drawn.shape) return false;  // it takes its time with long lines
  if (drawn.item >= 0) m_items.RemoveAppData(drawn.item);
  drawn = {shown, -1, line};
  std::vector<std::vector<GMP::Point3DC>> parts;
  if (!shown.IsValid() || !RCL::Densify(*line, TOLERANCE, TOLERANCE, parts)) return true;
  GMP::Polyline3DC polyline;
  for (const auto& part : parts)
    for (size_t i = 1; i < part.size(); ++i) polyline.AddSegment(GMP::LineC(part[i - 1], part[i]));
  drawn.item = m_items.AddGeometry(polyline, GSV::LS_Solid, colour, line->GetName(), GSV::ADF_Selectable);
  if (hasArrow && drawn.item >= 0) m_items.AddArrowOnItem(drawn.item, GSV::AHP_End, 0, 2);  // goes with the line
  return true;
}

// The design must not draw over them, nor what the user has left out of the layer
void LineRolesC::HideDrawnLines() {
  std::vector<GSV::UniqueObjectIdT> hidden;
  const auto layer = GetLayer();
  for (size_t i = 0; const auto line = layer ? layer->GetStringline(i) : nullptr; ++i) {
    const bool isCentre = IsLineSetout() && line->GetUniqueId() == layer->GetCentrelineId();
    if (!line->IsIncluded() && !isCentre) hidden.push_back(GetObject({line->GetUniqueId(), SRC_RoadJob, nullptr}));
  }
  for (const DrawnS* drawn : {&m_centreline, &m_workingLine, &m_secondLine})
    if (drawn->item >= 0) hidden.push_back(GetObject(drawn->line));
  m_map.ClearHiddenObjects();
  m_map.HideObjects(hidden);
}

void LineRolesC::OnItemTapped(int id, GSV::ObjectTypeT type) {
  if (type == GSV::OT_Stringline) return TapLine({uint32_t(id), SRC_RoadJob, nullptr});
  ElementIdentityC tapped = type == GSV::OT_AppData ? m_tapped : ElementIdentityC();
  if (type == GSV::OT_Line) {
    GSV::SelectionC& selection = *m_map.GetSelection();
    const GSV::ItemT line = selection.GetItem(GSV::OT_Line, selection.GetCount(GSV::OT_Line) - 1);
    const bool isMeasured = line.GetDatabase() == ABL::GetMeasJob();
    tapped = {line.GetUniqueId(), isMeasured ? SRC_MeasJob : SRC_DataJob, line.GetDatabase()};
  }
  for (const DrawnS* drawn : {&m_centreline, &m_workingLine, &m_secondLine})
    if (type == GSV::OT_AppData && drawn->item == id) tapped = drawn->line;
  TapLine(tapped);
}
void LineRolesC::TapLine(const ElementIdentityC& line) {
  const auto layer = GetLayer();
  WizardT* task = GetContainer().GetActiveObjectWizardModel();
  if ((!IsLineSetout() && !IsLocalLineSetout()) || !layer || !QTN_ASSERT(task)) return;
  const ElementIdentityC former = std::exchange(m_tapped, line);
  if (!layer->GetStringlineByIdentity(line) && !layer->LoadStringlineFromJob(line)) m_tapped = {};
  // A line of another job stays in the layer only while it has a role
  const auto hasRole = [&](WizardT::LineT role) { return task->GetSelectedLineId(role) == former; };
  if (!(former == m_tapped) && former.GetSourceData() != SRC_RoadJob && !hasRole(WizardT::LINE_Mid) &&
      !hasRole(WizardT::LINE_2nd)) {
    layer->RemoveStringlineAdditional(former);
  }
}

bool LineRolesC::SetWorkingLine(const ElementIdentityC& id) {
  WizardT* task = GetContainer().GetActiveObjectWizardModel();
  const auto layer = GetLayer();
  const auto line = layer ? layer->GetStringlineByIdentity(id) : nullptr;
  if (!QTN_ASSERT(task) || !line || task->GetSelectedLineId(WizardT::LINE_Mid) == id) return false;
  task->IntersectLayer();
  const auto section = task->GetCrossSection();
  if (IsLineSetout() && section && !IsMet(*section, id)) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, CW_APP_ID, M_CW_CTRL_LINE_NOT_INTERSECTED_TOK,
                     GUI::MessageDialogC::MBR_Ok, -1, line->GetName());
    return false;
  }
  if (!task->SetSelectedLine(id, WizardT::LINE_Mid)) return false;
  if (IsLocalLineSetout()) {
    layer->SetChainageStringlineId(id);
    layer->SetCentrelineId(id.GetSourceData() == SRC_RoadJob ? id.GetUniqueId() : 0);
  }
  return true;
}
bool LineRolesC::SetTappedAsWorkingLine() {
  const GMP::LineC target = GetTargetSection();
  if (!SetWorkingLine(m_tapped)) return false;
  GetContainer().GetActiveSetoutMethod()->RestoreSettingsExitStakePoint();
  if (IsLocalLineSetout()) MoveTarget(target);
  GetLayer()->UpdateDefinedStation();
  return true;
}

bool LineRolesC::SetTappedAsCentreline() {
  WizardT* task = GetContainer().GetActiveObjectWizardModel();
  const auto layer = GetLayer();
  if (!QTN_ASSERT(task) || !layer) return false;
  const ElementIdentityC former = task->GetSelectedLineId(WizardT::LINE_Centre);
  if (former == m_tapped) return true;
  const auto old = layer->GetCentreline();
  const GMP::LineC target = GetTargetSection();
  if (!task->SetSelectedLine(m_tapped, WizardT::LINE_Centre)) return false;
  layer->SetChainageStringlineId(m_tapped);
  GetContainer().GetActiveSetoutMethod()->RestoreSettingsExitStakePoint();
  if (old && !old->IsIncluded()) {  // it was there only as the centreline
    for (WizardT::LineT role : {WizardT::LINE_Mid, WizardT::LINE_2nd})
      if (task->GetSelectedLineId(role) == former) task->SetSelectedLine(m_tapped, role);
  }
  MoveTarget(target);
  layer->UpdateDefinedStation();
  return true;
}
}
