#include "survey/CDT_PipeMap.h"

#include "CDT_Messages.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/TabbedController.h"
#include "item/CDT_Item.h"

namespace CDT {
namespace {
constexpr int CTM_Details = 770, CTL_Details = 140;
constexpr const char *PIPE_COLOUR = "black", *LINE_COLOUR = "darkorange";

// Two drawings of the same places are the same.
std::string MakeKey(const StringC& itemId, const std::vector<GSV::CoordPntC>& way) {
  std::string key = itemId.ToUtf8() + '\n';
  for (const auto& place : way)
    for (const double value : {place.GetNorthing(), place.GetEasting()})
      key.append(reinterpret_cast<const char*>(&value), sizeof value);
  return key;
}
}

class ItemDetailsCommandC : public ABL::TapMapCommandC {
 public:
  explicit ItemDetailsCommandC(std::unique_ptr<PipeMapC> pipes) : m_pipes(std::move(pipes)) {}
  bool CanExecute() override { return true; }
  bool Execute() override {
    const StringC selected = m_pipes->GetSelected();
    if (selected.IsEmpty())
      GUI::ShowInfo(Text(L_CDT_NOTHING_SELECTED));
    else
      m_pipes->m_showDetails(selected);
    return true;
  }

 private:
  std::unique_ptr<PipeMapC> m_pipes;
};

PipeMapC* PipeMapC::AddTo(GSV::GeospatialViewCtrlC& map, PipelineModelC& model, ShowT showDetails) {
  std::unique_ptr<PipeMapC> pipes(new PipeMapC(map, model, std::move(showDetails)));
  PipeMapC* added = pipes.get();
  auto command = std::make_unique<ItemDetailsCommandC>(std::move(pipes));
  QTN_ASSERT(ABLEx::GsvTool(&map).AddContextMenuCommand(std::move(command), Text(K_CDT_DETAILS), CTM_Details));
  return added;
}

PipeMapC::PipeMapC(GSV::GeospatialViewCtrlC& map, PipelineModelC& model, ShowT showDetails)
    : m_map(map), m_model(model), m_showDetails(std::move(showDetails)) {
  map.GetSelection()->SetSelectableTypes({GSV::OT_Point, GSV::OT_AppData});
  m_onSelection.Attach(map.GetSelection()->GetSubject());
  m_onShown.Attach(map.GetShownSubject());
  DrawReference();
}
GSV::AppDataManagerI* PipeMapC::GetDrawing() const { return m_map.GetViewAppDataManager(GSV::GSV_Plan); }

void PipeMapC::DrawReference() {
  const auto* line = m_model.GetGtkModel().GetReferenceGeometry();
  if (!line || !GetDrawing()) return;
  if (m_reference > 0) GetDrawing()->RemoveAppData(m_reference);
  const bool hasProfile = line->GetReferenceType() == GMP::GeometryBaseC::GT_Polyline3D;
  Ptr<GMP::PolycurveC> way;
  if (hasProfile)
    way = new GMP::Polyline3DC;
  else
    way = new GMP::Polyline2DC;
  if (QTN_ASSERT(line->FillPolyline(*way) == 0))
    m_reference = GetDrawing()->AddGeometry(*way, GSV::LS_Solid, LINE_COLOUR, {}, GSV::ADF_None);
}

// ---- pipes and bends

void PipeMapC::AddWelds(LinesT& lines) const {
  const WeldS* before = nullptr;
  for (const WeldS& weld : m_model.GetWelds().GetWelds()) {
    if (weld.section == 0) break;
    if (before && before->section == weld.section && before->place.HasPlan() && weld.place.HasPlan()) {
      const GSV::CoordPntVecT way(before->place, weld.place);
      const StringC& pipe = before->ahead.IsEmpty() ? weld.behind : before->ahead;
      lines.insert({MakeKey(pipe, way), {way, pipe, GSV::LS_DashDot}});
    }
    before = &weld;
  }
}

// Through the points of a bend, from the weld on one side to that on the other.
void PipeMapC::AddBends(LinesT& lines) const {
  std::unordered_map<std::wstring, const WeldS*> starts, ends;
  for (const WeldS& weld : m_model.GetWelds().GetWelds()) {
    starts.try_emplace(ATY::ToKey(weld.ahead), &weld);
    ends.try_emplace(ATY::ToKey(weld.behind), &weld);
  }
  const auto find = [](const auto& welds, const StringC& id) {
    const auto found = welds.find(ATY::ToKey(id));
    return found == welds.end() ? nullptr : found->second;
  };
  for (const auto& [id, points] : m_model.GetBends().GetAll()) {
    std::vector<GSV::CoordPntC> way;
    for (const SDI::PositionC& place : GetPlaces(points)) way.push_back(GMP::ToPoint(place));
    if (way.empty()) continue;
    const WeldS *start = find(starts, id), *end = find(ends, id);
    const auto distance = [](const WeldS& weld, const GSV::CoordPntC& place) {
      return std::hypot(weld.place.GetY() - place.GetNorthing(), weld.place.GetX() - place.GetEasting());
    };
    // The points may have been measured against the direction of the chain.
    const bool isReversed = start ? distance(*start, way.front()) > distance(*start, way.back())
                                  : end && distance(*end, way.front()) < distance(*end, way.back());
    if (isReversed) std::reverse(way.begin(), way.end());
    if (start && start->place.HasPlan()) way.insert(way.begin(), start->place);
    if (end && end->place.HasPlan()) way.push_back(end->place);
    if (way.size() > 1) lines.insert({MakeKey(id, way), {{way.begin(), way.end()}, id, GSV::LS_Dash}});
  }
}

void PipeMapC::Update() {
  GSV::AppDataManagerI* drawing = GetDrawing();
  if (!drawing) return;
  LinesT wanted;
  AddWelds(wanted);
  AddBends(wanted);
  drawing->BeginUpdate();
  std::erase_if(m_drawn, [&](const auto& drawn) {
    const bool isGone = !wanted.contains(drawn.first);
    if (isGone) drawing->RemoveAppData(drawn.second.first);
    return isGone;
  });
  for (const auto& [key, line] : wanted) {
    if (m_drawn.contains(key)) continue;
    const int id = drawing->AddLine(line.way, line.style, PIPE_COLOUR, GSV::ADF_Selectable);
    if (id > 0) m_drawn[key] = {id, line.itemId};
  }
  drawing->EndUpdate();
}

// ---- the measured position

void PipeMapC::HideFoot() {
  for (int* item : {&m_foot, &m_extension})
    if (const int id = std::exchange(*item, 0); id > 0 && GetDrawing()) GetDrawing()->RemoveAppData(id);
}

void PipeMapC::ShowFoot(const SDI::PositionC& grid, const PointResultS& result) {
  const auto* line = m_model.GetGtkModel().GetReferenceGeometry();
  GSV::AppDataManagerI* drawing = GetDrawing();
  if (!line || !drawing) return;
  const bool hasProfile = line->GetReferenceType() == GMP::GeometryBaseC::GT_Polyline3D;
  drawing->BeginUpdate();
  HideFoot();
  const GMP::Point3DC& foot = result.foot;
  if (!result.isOutside || !hasProfile)
    m_foot = drawing->AddLine({GMP::ToPoint(grid), foot}, GSV::LS_Dot, PIPE_COLOUR, GSV::ADF_NotInExtents);
  if (result.isOutside && !hasProfile) {
    const GMP::Point3DC &start = *line->GetStartPoint(), &end = *line->GetEndPoint();
    const auto& nearer = MAT::GetPlanDistance(start, foot) < MAT::GetPlanDistance(end, foot) ? start : end;
    m_extension = drawing->AddLine({foot, nearer}, GSV::LS_Dash, LINE_COLOUR, GSV::ADF_NotInExtents);
  }
  drawing->EndUpdate();
}

// ---- what is selected

void PipeMapC::OnShown(int, int) {
  DrawReference();
  Update();
  OnSelection(0, 0);
}
// The newest: on the map of a survey several can be.
StringC PipeMapC::GetSelected() const {
  const GSV::SelectionC& selection = *m_map.GetSelection();
  const auto item = selection.GetItem(selection.GetItemCount() - 1);
  if (item.GetObjectType() == GSV::OT_Point && item.GetDatabase() == m_model.GetDatabase()) {
    const PointT point = m_model.GetDatabase()->Get<ODM::DbTechnicalPointC>(item.GetUniqueId());
    return point.IsValid() ? ATY::GetItemId(point) : StringC();
  }
  for (const auto& [key, drawn] : m_drawn)
    if (item.GetObjectType() == GSV::OT_AppData && drawn.first == int(item.GetUniqueId())) return drawn.second;
  return {};
}
void PipeMapC::OnSelection(int, int) {
  const StringC selected = GetSelected();
  m_map.SetInfoText(selected);
  m_map.ShowInfoText(!selected.IsEmpty());
}

void ShowItemDetails(GUI::ControllerC* page, PipelineModelC& model, const StringC& itemId) {
  auto details = CreateItemDetails(model, itemId);
  if (!details || !page) return;
  auto* tabbed = dynamic_cast<GUI::TabbedControllerC*>(page->GetParent());
  GUI::ControllerC& screen = tabbed ? *tabbed : *page;
  if (QTN_ASSERT(screen.AddController(CTL_Details, std::move(details)))) screen.SetActiveController(CTL_Details);
}
}
