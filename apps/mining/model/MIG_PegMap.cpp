#include "model/MIG_PegMap.h"

#include "app/JobHelper.h"

namespace MIG {
BacksightLinesC::BacksightLinesC(ModelC& model, GSV::GeospatialViewCtrlC& map, bool onlyPegs)
    : m_model(&model), m_map(map), m_onlyPegs(onlyPegs) {
  m_onShown.Attach(map.GetShownSubject());
  m_onTapped.Attach(map.GetSelection()->GetSubject());
  m_onModel.Attach(model.GetSubject());
}

// Another peg may have been chosen in the table meanwhile.
void BacksightLinesC::OnShown(int, int) {
  OnTapped(0, 0);
  if (!m_isDrawn) DrawAll();
}

// Until the map has been seen there is nothing to keep up to date.
void BacksightLinesC::OnModel(int, int value) {
  if (!m_isDrawn) return;
  const auto id = uint32_t(value);
  if (id == 0) return DrawAll();
  const PegPointC* changed = m_model->GetPegs().Find(id);
  changed ? Draw(*changed) : Remove(id);
  for (const PegPointC& peg : m_model->GetPegs().GetAll())
    if (peg.BacksightId == id) Draw(peg);
  ShowPegs();
}

void BacksightLinesC::OnTapped(int, int) {
  const GSV::SelectionC& selection = *m_map.GetSelection();
  const uint32_t selected =
      selection.GetCount(GSV::OT_Point) > 0 ? selection.GetItem(GSV::OT_Point, 0).GetUniqueId() : ODM::NULL_ID;
  const uint32_t former = std::exchange(m_selected, selected);
  if (!m_isDrawn || former == selected) return;
  for (const uint32_t id : {former, selected})
    if (const PegPointC* peg = m_model->GetPegs().Find(id)) Draw(*peg);
}

void BacksightLinesC::DrawAll() {
  m_map.BeginUpdate();
  while (!m_lines.empty()) Remove(m_lines.begin()->first);
  m_isDrawn = true;
  for (const PegPointC& peg : m_model->GetPegs().GetAll()) Draw(peg);
  ShowPegs();
  m_map.EndUpdate();
}

void BacksightLinesC::Draw(const PegPointC& peg) {
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  PegPointC backsight;
  const bool hasLine = peg.IsValid2D() && m_model->GetBacksight(peg, backsight) && backsight.IsValid2D();
  if (!data || !hasLine) return Remove(peg.Id);
  const GSV::CoordPntVecT ends(peg.GetPosition(), backsight.GetPosition());
  const bool isSelected = peg.Id == m_selected;
  const GSV::LineStyleT style = isSelected ? GSV::LS_Solid : GSV::LS_Dash;
  const char* colour = isSelected ? "black" : "grey";
  const auto line = m_lines.find(peg.Id);
  if (line == m_lines.end())
    m_lines.emplace(peg.Id, data->AddLine(ends, style, colour, GSV::ADF_None));
  else
    data->UpdateAppData(line->second, ends, style, colour);
}

void BacksightLinesC::Remove(uint32_t id) {
  const auto line = m_lines.find(id);
  if (line == m_lines.end()) return;
  if (GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan)) data->RemoveAppData(line->second);
  m_lines.erase(line);
}

void BacksightLinesC::ShowPegs() {
  if (!m_onlyPegs) return;
  std::vector<GSV::UniqueObjectIdT> pegs;
  for (const PegPointC& peg : m_model->GetPegs().GetAll()) pegs.push_back({m_model->GetJob(), GSV::OT_Point, peg.Id});
  m_map.SetActiveObjects(pegs);
}

PegMapDialogC::PegMapDialogC(ModelC& model) : m_lines(model, *GetGsvCtrl(), true) {
  GSV::GeospatialViewCtrlC& map = *GetGsvCtrl();
  QTN_ASSERT(GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(map, ABL::JobHelperRefC(model.GetJob()), {}));
  map.GetSelection()->SetMultiSelectionMode(false);
  map.GetSelection()->SetSelectableTypes({GSV::OT_Point});
  map.SetVisibleTypes({GSV::OT_Point, GSV::OT_AppData});
}
}
