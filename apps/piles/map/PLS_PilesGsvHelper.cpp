#include "map/PLS_PilesGsvHelper.h"

#include "PLS_Texts.h"
#include "stakeout/Results.h"

namespace PLS {
namespace {
constexpr const char *CURRENT = "black", *OTHER = "grey";
constexpr double ARROW_LENGTH = 10;
}

PilesGsvHelperC::PilesGsvHelperC(ModelC& model, GSV::GeospatialViewCtrlC& map, unsigned show)
    : m_model(&model), m_map(map), m_allPiles(show & SHOW_AllPiles), m_noOtherPoints(show & SHOW_NoOtherPoints) {
  m_onShown.Attach(map.GetShownSubject());
  m_onTapped.Attach(map.GetSelection()->GetSubject());
  m_onModel.Attach(model.GetSubject());
}
PilesGsvHelperC::~PilesGsvHelperC() = default;

// From above the axis would cover the direction, and the axis that was measured.
void PilesGsvHelperC::OnShown(int, int view) {
  const bool hasHeights = view == GSV::GSV_Orbital || view == GSV::GSV_Camera;
  if (std::exchange(m_showsAxes, hasHeights) != hasHeights || !m_isDrawn) DrawAll();
}

void PilesGsvHelperC::OnTapped(int id, int type) {
  if (!m_allPiles || type != GSV::OT_Point || m_map.GetSelection()->GetCount(GSV::OT_Point) == 0) return;
  const GSV::ItemT tapped = m_map.GetSelection()->GetItem(GSV::OT_Point, 0);
  if (m_model->TakeDesignPoint(ABL::GetDesignAt(tapped.GetDatabase()->Get<ODM::DbTechnicalPointC>(uint32_t(id)))))
    ShowCurrent();
  else
    m_map.GetSelection()->Deselect({tapped.GetDatabase(), GSV::OT_Point, uint32_t(id)});
}

// Until the map has been seen there is nothing to keep up to date.
void PilesGsvHelperC::OnModel(int event, int value) {
  const auto id = uint32_t(value);
  if (!m_isDrawn) return;
  if (event == ME_CurrentPile) return ShowCurrent();
  if (id == 0) return DrawAll();
  const DesignPileC* pile = m_model->GetDesignPiles().Find(id);
  pile && (m_allPiles || id == m_current) ? Draw(*pile) : Remove(id);
  SetShownPoints();
}

void PilesGsvHelperC::DrawAll() {
  m_map.BeginUpdate();
  while (!m_items.empty()) Remove(m_items.begin()->first);
  m_isDrawn = true;
  if (m_allPiles)
    for (const DesignPileC& pile : m_model->GetDesignPiles().GetAll()) Draw(pile);
  ShowCurrent();
  m_map.EndUpdate();
}

void PilesGsvHelperC::ShowCurrent() {
  const DesignPileC& pile = m_model->GetDesignPile();
  const uint32_t former = std::exchange(m_current, pile.PointId);
  if (former != m_current) {
    const DesignPileC* other = m_allPiles ? m_model->GetDesignPiles().Find(former) : nullptr;
    other ? Draw(*other) : Remove(former);
  }
  Draw(pile);  // without a place: takes it away
  SetShownPoints();
  if (!pile.IsValid()) return;
  m_map.GetSelection()->SelectPoint(m_model->GetDesignJob(), m_current);
}

void PilesGsvHelperC::SetShownPoints() {
  if (!m_noOtherPoints) return;
  ODM::DbDatabaseC* job = m_model->GetDesignJob();
  if (job && m_map.GetViewingVolumeJob() != job) {  // another one was chosen in front of the map
    m_map.SetViewingVolumeJob(ABL::JobHelperRefC(job));
    m_map.SetJobs({job});
    m_map.ZoomAll();
  }
  std::vector<GSV::UniqueObjectIdT> points;
  for (const auto& [id, items] : m_items)
    if (id != ODM::NULL_ID) points.push_back({job, GSV::OT_Point, id});
  m_map.SetActiveObjects(points);
}

void PilesGsvHelperC::Draw(const DesignPileC& pile) {
  const uint32_t id = pile.PointId;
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
  show(items.arrow, arrow, GSV::LS_Dash);
  if (m_showsAxes && !axis.IsEmpty()) show(items.axis, axis, GSV::LS_Solid);
}

void PilesGsvHelperC::Remove(uint32_t id) {
  const auto found = m_items.find(id);
  if (found == m_items.end()) return;
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  for (const int item : {found->second.arrow, found->second.axis})
    if (data && item >= 0) data->RemoveAppData(item);
  m_items.erase(found);
}

// ---- an as-built check

void PilesGsvHelperC::Clear(std::vector<int>& items) {
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  for (const int item : std::exchange(items, {}))
    if (data && item >= 0) data->RemoveAppData(item);
}

void PilesGsvHelperC::DrawSection(const PileC& pile, bool base) {
  std::vector<int>& items = base ? m_base : m_top;
  Clear(items);
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  if (!data) return;
  for (const MeasuredPointC& point : pile.GetPoints())
    items.push_back(data->AddPoint(point.Position, GSV::SYM_MeasuredPoint, {}, GSV::ADF_None));
  const auto& contour = pile.GetContour();
  if (contour.empty()) return;
  items.push_back(data->AddPoint(pile.GetCentrePt(), GSV::SYM_ComputedPoint,
                                 Text(base ? V_PLS_PILE_BOTTOM : V_PLS_PILE_TOP), GSV::ADF_None));
  items.push_back(
      data->AddLine(GSV::CoordPntVecT(contour.begin(), contour.end()), GSV::LS_Solid, CURRENT, GSV::ADF_None));
}

void PilesGsvHelperC::DrawResults(const CheckC& check, bool ofBase) {
  Clear(m_results);
  const PileResultsC& results = check.Results;
  const SectionResultsC& section = ofBase ? results.BaseSection : results.TopSection;
  const GMP::Point3DC& centre = (ofBase ? check.Base : check.Top).GetCentrePt();
  GSV::AppDataManagerI* data = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  if (data && !results.Top.IsEmpty()) {
    if (!section.AxisPoint.IsEmpty()) {
      const GSV::CoordPntC way[] = {centre, section.FootPoint, section.AxisPoint};
      m_results.push_back(
          data->AddLine(GSV::CoordPntVecT(std::begin(way), std::end(way)), GSV::LS_Dot, OTHER, GSV::ADF_None));
      m_results.push_back(data->AddPoint(section.AxisPoint, GSV::SYM_StakeTarget, {}, GSV::ADF_None));
    }
    m_results.push_back(
        data->AddLine(GSV::CoordPntVecT(results.Base, results.Top), GSV::LS_Solid, CURRENT, GSV::ADF_None));
  }
  ShowDifferences(section, centre.GetZ());
}

void PilesGsvHelperC::ShowDifferences(const SectionResultsC& section, double height) {
  MAT::StakeCalcResultC shown;
  shown.SetDeltaLength(-section.LongitudinalDisplacement);
  shown.SetDeltaCross(-section.TransverseDisplacement);
  shown.SetGoInOut(-section.LongitudinalDisplacement);  // these two stand beside the arrow
  shown.SetGoLeftRight(-section.TransverseDisplacement);
  shown.SetDeltaHt(-section.HeightDisplacement);
  shown.SetMeasHeight(height);
  m_map.GetNavigationViewManager()->GetStakeCalculator()->SetResults(shown);
}

void SetUpPilesMap(GSV::GeospatialViewCtrlC& map, const ModelC& model, bool camera) {
  using Setup = GSV::GeospatialViewCtrlSetupHelperC;
  const auto setUp = camera ? Setup::SetupTemplate8 : Setup::SetupTemplate4;
  QTN_ASSERT(setUp(map, ABL::JobHelperRefC(model.GetDesignJob()), {}));
  map.GetSelection()->SetMultiSelectionMode(false);
  map.GetSelection()->SetSelectableTypes({GSV::OT_Point});
  map.SetVisibleTypes({GSV::OT_Point, GSV::OT_AppData});
}

PilesMapDialogC::PilesMapDialogC(ModelC& model)
    : m_piles(model, *GetGsvCtrl(), PilesGsvHelperC::SHOW_AllPiles | PilesGsvHelperC::SHOW_NoOtherPoints) {
  SetUpPilesMap(*GetGsvCtrl(), model);
}
}
