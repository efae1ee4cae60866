#include "resection/WZD_ResectionMapController.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "geometry/Mat.h"
#include "map/AppData.h"

namespace WZD {
namespace {
constexpr int DLG_Map = 1, VIEW_Plan = 0;
constexpr const char *USED = "black", *UNUSED = "lightgray", *SIGHT = "#f7931e";

std::optional<GSV::CoordPntC> ToMap(const SDI::PositionC& position, double above = 0) {
  GMP::Point3DC point = GMP::ToPoint(position);
  if (!point.HasPlan()) return {};
  point.SetZ(point.GetZ() + above);
  return GSV::CoordPntC(point);
}

GSV::LineStyleT GetStyle(const ResectionTarget& target) {
  return target.GetUsage() == U_HzOnly ? GSV::LS_Dash : GSV::LS_Solid;
}
}

struct ResectionMapController::DrawingS {
  GSV::AppDataManagerI& data;
  const Resection& resection;
  ResectionTargetList& targets;
  explicit DrawingS(GSV::AppDataManagerI& to, Resection& from) : data(to), resection(from), targets(*from.Targets()) {
    data.BeginUpdate();
    data.RemoveAll();
  }
  ~DrawingS() { data.EndUpdate(); }
  DrawingS(const DrawingS&) = delete;
};

ResectionMapController::ResectionMapController(int mode, bool namesStations)
    : m_mode(mode), m_namesStations(namesStations) {
  auto* dialog = AddDialog(DLG_Map, std::make_unique<GSV::GeospatialViewDialogC>());
  if (!QTN_ASSERT(dialog)) return;
  m_map = dialog->GetGsvCtrl();
  const bool live = mode == MM_Prisms;
  const GSV::AppDataViewSetC views{{GSV::GSV_Plan, live, live, true}, {GSV::GSV_Orbital, live, live, true}};
  QTN_ASSERT(m_map->CreateAppDataManager(views));
  m_map->AddView(GSV::GSV_Plan, true);
  m_map->AddView(GSV::GSV_Orbital);
  m_map->SetViewingVolumeJob(ABL::JobHelperRefC());
  m_map->GetSelection()->SetMultiSelectionMode(false);
  m_map->GetSelection()->SetSelectableTypes({GSV::OT_AppData});

  ABLEx::GsvTool menu(m_map);
  for (const auto& [command, text] : {std::pair{ABL::CMD_CREATE_POINT_HERE, HOST_CreatePointHere},
                                      {ABL::CMD_TURN_TO_HERE, HOST_TurnToHere},
                                      {ABL::CMD_TURN_TO_POINT, HOST_TurnToPoint},
                                      {ABL::CMD_EDIT_POINT, HOST_EditPoint},
                                      {ABL::CMD_DELETE_POINT, HOST_DeletePoint},
                                      {ABL::CMD_DELETE_OBJECTS, HOST_DeleteObjects}}) {
    const bool turns = command == ABL::CMD_TURN_TO_HERE || command == ABL::CMD_TURN_TO_POINT;
    // The telescope turns as the station in force sees the map, and points are those of the new one.
    if (live ? command != ABL::CMD_CREATE_POINT_HERE : !turns) menu.AddContextMenuItem(command, HostText(text));
  }
  m_onShown.Attach(m_map->GetShownSubject());
  m_onTapped.Attach(m_map->GetSelection()->GetSubject());
  QTN_ASSERT(SetActiveDialog(DLG_Map, false));
}

ResectionResultsModel* ResectionMapController::GetResultsModel() const {
  return dynamic_cast<ResectionResultsModel*>(GetModel());
}

bool ResectionMapController::SetModel(GUI::ModelC* model) {
  auto* results = dynamic_cast<ResectionResultsModel*>(model);
  if (!QTN_ASSERT(results && results->GetResection()) || !ControllerC::SetModel(model)) return false;
  m_onResults.Detach();
  m_onResults.Attach(results->GetResultsSubject());
  return true;
}

void ResectionMapController::OnMapShown(int, int) {
  Refresh();
  if (!std::exchange(m_wasShown, true) && m_map) m_map->ZoomToAppData();
}

void ResectionMapController::Refresh() {
  const ResectionResultsModel* model = GetResultsModel();
  GSV::AppDataManagerI* data = m_map ? m_map->GetViewAppDataManager(VIEW_Plan) : nullptr;
  if (!QTN_ASSERT(model && model->GetResection() && data)) return;
  m_items.clear();
  {
    const DrawingS drawing(*data, *model->GetResection());
    if (m_mode == MM_Result && drawing.resection.Results()->IsPositionValid())
      DrawResult(drawing);
    else
      DrawPrisms(drawing);
  }
  Select(m_selected);
}

// From each station a line to each known point, and where the prism lies as that station sees it.
void ResectionMapController::DrawResult(const DrawingS& drawing) {
  const ResectionResults& results = *drawing.resection.Results();
  const double instrument = drawing.resection.GetSetupOld().GetInstrumentHeight();
  std::vector<GSV::CoordPntC> stations;
  for (const SDI::PositionC* station : {results.Station1(), results.Station2()})
    if (const auto place = ToMap(*station, instrument)) stations.push_back(*place);

  for (size_t i = 0; i < drawing.targets.Count(); ++i) {
    const auto target = drawing.targets.Get(i);
    const SDI::TPSMeasDataC& sight = target->GetMeasurement();
    const auto known = ToMap(target->GetControlPoint(), sight.GetReflectorHeight());
    if (!known) continue;
    const bool isUsed = target->GetUsage() != U_None;
    const bool isPointOnly = !isUsed && m_namesStations;
    for (const GSV::CoordPntC& station : stations)
      if (!isPointOnly)
        drawing.data.AddLine({station, *known}, GetStyle(*target), isUsed ? USED : UNUSED, GSV::ADF_None);
    m_items[drawing.data.AddPoint(*known, GSV::SYM_KnownPoint, target->GetName(), GSV::ADF_Selectable)] = target;
    if (isPointOnly) continue;

    const TPI::InstrumentSetupC& setup = drawing.resection.GetSetupComputed();
    SDI::PositionC seen;
    MAT::PolarPoint(seen, setup.GetStationPosition(), GetResultsModel()->GetNewSight(*target), 0, instrument);
    if (const auto prism = ToMap(seen, sight.GetReflectorHeight()))
      drawing.data.AddPoint(*prism, GSV::SYM_MeasuredPoint, {}, GSV::ADF_None);
  }
  for (size_t i = 0; i < stations.size(); ++i) {
    StringC label = m_namesStations ? GetResultsModel()->GetStationId() : StringC();
    if (!label.IsEmpty() && stations.size() > 1) label += StringC::Formatted(L"_%d", int(i) + 1);
    drawing.data.AddPoint(stations[i], GSV::SYM_Station, label, GSV::ADF_OnTop);
  }
}

void ResectionMapController::DrawPrisms(const DrawingS& drawing) {
  const TPI::InstrumentSetupC& setup = drawing.resection.GetSetupOld();
  const auto station = ToMap(setup.GetStationPosition(), setup.GetInstrumentHeight());
  for (size_t i = 0; i < drawing.targets.Count(); ++i) {
    const auto target = drawing.targets.Get(i);
    const auto prism = ToMap(target->GetMeasuredPoint(), target->GetMeasurement().GetReflectorHeight());
    const bool isUsed = target->GetUsage() != U_None;
    if (!prism || (!isUsed && !m_namesStations)) continue;
    m_items[drawing.data.AddPoint(*prism, GSV::SYM_Reflector, target->GetName(), GSV::ADF_Selectable)] = target;
    if (station && isUsed) drawing.data.AddLine({*station, *prism}, GetStyle(*target), SIGHT, GSV::ADF_None);
  }
}

const ResectionTarget* ResectionMapController::GetSelected() const {
  if (!m_map || m_map->GetSelection()->GetCount(GSV::OT_AppData) == 0) return nullptr;
  const auto found = m_items.find(int(m_map->GetSelection()->GetItem(GSV::OT_AppData, 0).GetUniqueId()));
  return found == m_items.end() ? nullptr : found->second.lock().get();
}

void ResectionMapController::Select(const ResectionTarget* target) {
  m_selected = target;
  if (!m_map || target == GetSelected()) return;
  m_map->GetSelection()->Clear();
  for (const auto& [item, drawn] : m_items)
    if (target && drawn.lock().get() == target) m_map->GetSelection()->SelectAppData(item);
}

void ResectionMapController::OnTapped(int, int) {
  m_selected = GetSelected();
  if (m_selected) m_tappedSubject.Notify(0, 0);
}
}
