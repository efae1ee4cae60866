#include "map/KRY_MapView.h"

#include "KRY_Texts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"

namespace KRY {
namespace {
constexpr const char *COLOUR_Plain = "#50C0C0C0", *COLOUR_Inaccurate = "#FF0000", *COLOUR_Accurate = "#78BF4D";

const char* GetColour(const IntersectInfoC& point, const ConfigDataC& config) {
  if (!config.useTolerances || !point.TestStatus(ST_Position)) return COLOUR_Plain;
  return point.status & (ST_PositionInaccurate | ST_HeightInaccurate) ? COLOUR_Inaccurate : COLOUR_Accurate;
}

void SetUpMap(GSV::GeospatialViewCtrlC& map) {
  ABLEx::SurveyMapT options;
  options.Menu = 0;
  QTN_ASSERT(ABLEx::SetUpSurveyMap(map, options));
  ABLEx::GsvTool tool(&map);
  tool.AddContextMenuItem(ABL::CMD_TURN_TO_HERE, HostText(HOST_TurnToHere));
  tool.AddContextMenuItem(ABL::CMD_TURN_TO_POINT, HostText(HOST_TurnToPoint));
  tool.AddContextMenuItem(ABL::CMD_CLEAR_SELECTED_OBJECT, HostText(HOST_ClearSelectedObject));
}
}

IntersectionDrawingC::IntersectionDrawingC(GSV::GeospatialViewCtrlC& map, TwoRayFixModelC& model, ShownT shown)
    : m_map(map), m_model(model), m_shown(shown), m_modelEvents([this](int, int) { Redraw(); }) {
  SetUpMap(map);
  m_modelEvents.Attach(model.GetDataChangedNotifier());
  Redraw();
}

void IntersectionDrawingC::Redraw() {
  GSV::AppDataManagerI* manager = m_map.GetViewAppDataManager(GSV::GSV_Plan);
  if (!QTN_ASSERT(manager)) return;
  manager->BeginUpdate();
  manager->RemoveAll();
  if (m_shown == ShownT::AllPoints) {
    for (const IntersectInfoC& point : m_model.GetIntersectContainer().GetPoints()) Draw(point);
  } else if (const IntersectInfoC* current = m_model.GetCurrent()) {
    Draw(*current);
  }
  manager->EndUpdate();
}

void IntersectionDrawingC::Draw(const IntersectInfoC& point) {
  GSV::AppDataManagerI& manager = *m_map.GetViewAppDataManager(GSV::GSV_Plan);
  const char* colour = GetColour(point, m_model.GetConfigModel());
  const bool computed = point.TestStatus(ST_Position);
  for (const ObservationDataC& observation : point.observations) {
    if (observation.station.GetNumOfDimensions() < 2 || (!observation.useHz && !observation.useVt)) continue;
    const GSV::CoordPntC station = GMP::ToPoint(observation.station);
    if (computed) {
      manager.AddLine(GSV::CoordPntVecT(station, GMP::ToPoint(point.position)), GSV::LS_Solid, colour, GSV::ADF_None);
    } else {
      constexpr double LENGTH = 2;
      const double azimuth = observation.measurement.GetHzAngle();
      const GSV::CoordPntC ahead(station.GetNorthing() + LENGTH * std::cos(azimuth),
                                 station.GetEasting() + LENGTH * std::sin(azimuth), station.GetHeight());
      manager.AddRay(GSV::CoordPntVecT(station, ahead), GSV::LS_Solid, colour);
    }
    if (observation.setupId != m_model.GetSetup().GetStationId())  // the map itself shows the one in force
      manager.AddPoint(station, GSV::SYM_Station, observation.setupId, GSV::ADF_None);
  }
  if (computed) manager.AddPoint(GMP::ToPoint(point.position), GSV::SYM_ComputedPoint, point.pointId, GSV::ADF_None);
}

SurveyMapCtrlC::SurveyMapCtrlC(TwoRayFixModelC& model) : m_drawing(*this, model, ShownT::AllPoints) {}

MapViewDlgC::MapViewDlgC(TwoRayFixModelC& model)
    : m_model(model), m_drawing(*GetGsvCtrl(), model, ShownT::CurrentPoint) {}

void MapViewDlgC::OnShow() {  // the current point is another one with each choice in the list
  m_drawing.Redraw();
  const IntersectInfoC* current = m_model.GetCurrent();
  if (current && std::exchange(m_shownId, current->pointId) != current->pointId) GetGsvCtrl()->ZoomToAppData();
  GeospatialViewDialogC::OnShow();
}
}
