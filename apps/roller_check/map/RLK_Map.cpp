#include "map/RLK_Map.h"

#include "RLK_Texts.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "gui/Message.h"

namespace RLK {
namespace {
enum MenuT { MENU_DeletePoint = 770, MENU_TurnToPoint = 771 };
constexpr int SYMBOL_SIZE = 12;

class DeletePointContextMenuC : public GSV::ContextMenuCommandI {
 public:
  DeletePointContextMenuC(ModelC& model, MapCtrlC& map, std::function<void()> changed)
      : m_model(model), m_map(map), m_changed(std::move(changed)) {}
  bool CanExecute() override {
    const auto id = m_map.GetSelectedFamily();
    LayerC* layer = m_model.GetSelectedLayer();
    return id && layer && layer->FindPointFamilyByUniqueId(*id)->GetPointAtLevel(layer->GetSelectedLevelIndex());
  }
  bool Execute() override {
    const auto id = m_map.GetSelectedFamily();
    if (!id || !GUI::Ask(0, Text(M_RLK_DELETE_POINT))) return false;
    if (!m_model.DeletePoint(*id)) return false;
    m_map.DrawLayer();
    m_changed();
    return true;
  }

 private:
  ModelC& m_model;
  MapCtrlC& m_map;
  std::function<void()> m_changed;
};

class PositTelescopeContextMenuC : public GSV::ContextMenuCommandI {
 public:
  PositTelescopeContextMenuC(ModelC& model, MapCtrlC& map, MapCtrlC::TurnToFn turnTo)
      : m_model(model), m_map(map), m_turnTo(std::move(turnTo)) {}
  bool CanExecute() override { return m_map.GetSelectedFamily().has_value(); }
  bool Execute() override {
    const auto id = m_map.GetSelectedFamily();
    if (!id) return false;
    const auto& points = m_model.GetSelectedLayer()->FindPointFamilyByUniqueId(*id)->points;
    PlaceC place = points.front().m_oPosition;
    place.height = points.back().m_oPosition.height;  // as high as the ground is now
    return m_turnTo(place);
  }

 private:
  ModelC& m_model;
  MapCtrlC& m_map;
  MapCtrlC::TurnToFn m_turnTo;
};
}

const char* GetPointColour(const ConfigModelC& config, const SettlementC& settlement, bool pale) {
  const bool ratio = config.Method == METHOD_Ratio;
  const double value = ratio ? settlement.ratio : settlement.heightDiff;
  const double tolerance = ratio ? config.RatioTolerance : config.HeightDiffTolerance;
  if (GMP::IsNAN(value)) return "#F7931E";
  if (std::abs(value) < 0.0001 || (value > -1 && value < tolerance)) return pale ? "#B9D6A7" : "#78BF4D";
  return pale ? "#FF9BAD" : "#FF0000";
}

MapCtrlC::MapCtrlC(ModelC* model, std::function<void()> changed, TurnToFn turnTo) : m_model(model) {
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*this, {.Menu = 0, .Selectable = GSV::ObjectTypeSetC{GSV::OT_AppData}}));
  ABLEx::GsvTool tool(this);
  tool.AddContextMenuCommand(std::make_unique<DeletePointContextMenuC>(*model, *this, std::move(changed)),
                             HostText(HOST_DeletePoint), MENU_DeletePoint);
  if (turnTo)
    tool.AddContextMenuCommand(std::make_unique<PositTelescopeContextMenuC>(*model, *this, std::move(turnTo)),
                               HostText(HOST_TurnToPoint), MENU_TurnToPoint);
  for (const auto& [command, text] : {std::pair(ABL::CMD_CREATE_POINT_HERE, HOST_CreatePointHere),
                                      {ABL::CMD_TURN_TO_HERE, HOST_TurnToHere},
                                      {ABL::CMD_CLEAR_SELECTED_OBJECT, HOST_ClearSelectedObject},
                                      {ABL::CMD_CLEAR_SELECTED_OBJECTS, HOST_ClearSelectedObjects}})
    tool.AddContextMenuItem(command, HostText(text));
}

std::optional<uint32_t> MapCtrlC::GetSelectedFamily() {
  LayerC* layer = m_model->GetSelectedLayer();
  const std::vector<GSV::ItemT>& pressed = GetPressedItems();
  if (!layer || (pressed.empty() && GetSelection()->GetCount(GSV::OT_AppData) != 1)) return {};
  const GSV::ItemT item = pressed.empty() ? GetSelection()->GetItem(GSV::OT_AppData, 0) : pressed.front();
  const PointFamilyC* family = layer->FindPointFamilyByMapId(int(item.GetUniqueId()));
  return family ? std::optional(family->uniqueId) : std::nullopt;
}

void MapCtrlC::Draw(PointFamilyC& family, const PointC& point, bool pale) {
  GSV::AppDataManagerI& items = *GetViewAppDataManager(GSV::GSV_Plan);
  const GSV::CoordPntC place(point.m_oPosition.north, point.m_oPosition.east, point.m_oPosition.height);
  const char* colour = GetPointColour(m_model->GetConfig(), point.settlement, pale);
  if (family.mapId < 0)
    family.mapId = items.AddPoint(place, SYMBOL_SIZE, colour, family.name, GSV::ADF_Selectable);
  else
    items.UpdateAppData(family.mapId, place, SYMBOL_SIZE, colour, family.name);
}

void MapCtrlC::DrawPointFamily(PointFamilyC& family) {
  const LayerC* layer = m_model->GetSelectedLayer();
  const PointC* point = layer ? family.GetPointAtLevel(layer->GetSelectedLevelIndex()) : nullptr;
  if (QTN_ASSERT(point)) Draw(family, *point, false);
}

void MapCtrlC::DrawLayer() {
  LayerC* layer = m_model->GetSelectedLayer();
  GSV::AppDataManagerI& items = *GetViewAppDataManager(GSV::GSV_Plan);
  items.BeginUpdate();
  items.RemoveAll();
  int level = layer ? layer->GetSelectedLevelIndex() : 0;
  if (layer && level > 0 && layer->CountPointFamiliesAtLevel(level) == 0) --level;
  for (size_t i = 0; layer && i < layer->families.size(); ++i) {
    PointFamilyC& family = layer->families[i];
    family.mapId = -1;
    const PointC* point = family.GetPointAtLevel(level);
    if (!point) point = family.GetPointAtLevel(0);
    if (point) Draw(family, *point, true);
  }
  items.EndUpdate();
}
}
