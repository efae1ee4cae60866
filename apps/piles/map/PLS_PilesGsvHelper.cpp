#include "map/PLS_PilesGsvHelper.h"

namespace PLS {
namespace {
constexpr const char *CURRENT = "black", *OTHER = "grey";
constexpr double ARROW_LENGTH = 10;
const auto DASHED = GSV::LineStyleT(1);
}

PilesGsvHelperC::PilesGsvHelperC(ModelC& model, GSV::GeospatialViewCtrlC& map, unsigned show)
    : m_model(&model), m_map(map), m_allPiles(show & SHOW_AllPiles), m_noOtherPoints(show & SHOW_NoOtherPoints) {
  m_onShown.Attach(map.GetShownSubject());
  m_onTapped.Attach(map.GetSelection()->GetSubject());
  m_onModel.Attach(model.GetSubject());
}
PilesGsvHelperC::~PilesGsvHelperC() = default;

void PilesGsvHelperC::OnShown(int, int) {
  if (!m_isDrawn) DrawAll();
}

void PilesGsvHelperC::OnTapped(int id, int type) {
  if (type != GSV::OT_Point || m_map.GetSelection()->GetCount(GSV::OT_Point) == 0) return;
  const GSV::ItemT tapped = m_map.GetSelection()->GetItem(GSV::OT_Point, 0);
  const DesignPileC* pile =
      tapped.GetDatabase() == m_model->GetDesignJob() ? m_model->FindDesignPile(uint32_t(id)) : nullptr;
  if (pile)
    m_model->SetDesignPile(DesignPileC(*pile));
  else
    m_map.GetSelection()->Deselect({tapped.GetDatabase(), GSV::OT_Point, uint32_t(id)});
}

// Until the map has been seen there is nothing to keep up to date.
void PilesGsvHelperC::OnModel(int event, int value) {
  const auto id = uint32_t(value);
  if (!m_isDrawn) return;
  if (event == ME_CurrentPile) return ShowCurrent();
  if (id == 0) return DrawAll();
  const DesignPileC* pile = m_model->FindDesignPile(id);
  pile && (m_allPiles || id == m_current) ? Draw(*pile) : Remove(id);
  SetShownPoints();
}

void PilesGsvHelperC::DrawAll() {
  m_map.BeginUpdate();
  while (!m_items.empty()) Remove(m_items.begin()->first);
  m_isDrawn = true;
  if (m_allPiles)
    for (const DesignPileC& pile : m_model->GetDesignPiles()) Draw(pile);
  ShowCurrent();
  m_map.EndUpdate();
}

void PilesGsvHelperC::ShowCurrent() {
  const DesignPileC& pile = m_model->GetDesignPile();
  const uint32_t former = std::exchange(m_current, pile.PointRef.GetUniqueId());
  if (former != m_current) {
    const DesignPileC* other = m_allPiles ? m_model->FindDesignPile(former) : nullptr;
    other ? Draw(*other) : Remove(former);
  }
  if (pile.IsValid()) Draw(pile);
  SetShownPoints();
  if (!pile.IsValid()) return;
  m_map.GetSelection()->SelectPoint(m_model->GetDesignJob(), m_current);
}

void PilesGsvHelperC::SetShownPoints() {
  if (!m_noOtherPoints) return;
  std::vector<GSV::UniqueObjectIdT> points;
  for (const auto& [id, items] : m_items) points.push_back({m_model->GetDesignJob(), GSV::OT_Point, id});
  m_map.SetActiveObjects(points);
}

void PilesGsvHelperC::Draw(const DesignPileC& pile) {
  const uint32_t id = pile.PointRef.GetUniqueId();
  const GMP::LineC axis = pile.GetPileLine(), arrow = pile.GetPlanArrow(ARROW_LENGTH);
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  if (!data || arrow.IsEmpty()) return Remove(id);
  const char* colour = id == m_current ? CURRENT : OTHER;
  const auto show = [&](int& item, const GMP::LineC& line, GSV::LineStyleT style) {
    const GSV::CoordPntVecT ends(*line.GetFromPoint(), *line.GetToPoint());
    if (item < 0)
      item = data->AddArrow(ends, style, GSV::AHP_End, colour);
    else
      data->UpdateAppData(item, ends, style, colour);
  };
  PileItemsS& items = m_items[id];
  show(items.arrow, arrow, DASHED);
  if (!axis.IsEmpty()) show(items.axis, axis, GSV::LS_Solid);
}

void PilesGsvHelperC::Remove(uint32_t id) {
  const auto found = m_items.find(id);
  if (found == m_items.end()) return;
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  for (const int item : {found->second.arrow, found->second.axis})
    if (data && item >= 0) data->RemoveAppData(item);
  m_items.erase(found);
}

void SetUpPilesMap(GSV::GeospatialViewCtrlC& map, const ModelC& model) {
  using Setup = GSV::GeospatialViewCtrlSetupHelperC;
  QTN_ASSERT(Setup::SetupTemplate4(map, ABL::JobHelperRefC(model.GetDesignJob()), {}));
  map.GetSelection()->SetSelectableTypes({GSV::OT_Point});
  map.SetVisibleTypes({GSV::OT_Point, GSV::OT_AppData});
}

PilesMapDialogC::PilesMapDialogC(ModelC& model)
    : m_piles(model, *GetGsvCtrl(), PilesGsvHelperC::SHOW_AllPiles | PilesGsvHelperC::SHOW_NoOtherPoints) {
  SetUpPilesMap(*GetGsvCtrl(), model);
}
}
