#include "DrawingCommands.h"

#include "Form.h"
#include "SCREENS_Texts.h"
#include "Show.h"
#include "app/Points.h"
#include "base/HostTexts.h"
#include "design/Drawing.h"
#include "gui/Config.h"
#include "gui/ListCtrls.h"
#include "gui/TableDialog.h"
#include "job/Features.h"
#include "job/NewPoint.h"
#include "measure/IdGenerator.h"

namespace ABL::Screens {
namespace {
using DrawingT = RCL::DrawingC;

std::vector<const DrawingT::ItemS*> GetSelected(const GSV::SelectionC& selection) {
  std::vector<const DrawingT::ItemS*> items;
  for (int i = 0; i < selection.GetItemCount(); ++i) {
    const auto item = selection.GetItem(i);
    if (IsDrawingObject(item)) items.push_back(DrawingT::FindItem(item.GetUniqueId()));
  }
  return items;
}
bool CanImport(const DrawingT::ItemS* item) {
  return item->kind != DrawingT::DK_Text && item->kind != DrawingT::DK_Mesh;
}

std::vector<DrawingT::LayerS> GetLayers() {
  std::vector<DrawingT::LayerS> layers;
  for (const auto& drawing : DrawingT::GetAll())
    layers.insert(layers.end(), drawing->GetLayers().begin(), drawing->GetLayers().end());
  return layers;
}
void HideLayers(GSV::GeospatialViewCtrlC& map, const std::set<uint32_t>& layers) {
  DrawingT::HideLayers(layers);
  map.Invalidate();
}
DrawingT::LayerS GetLayer(uint32_t id) {
  for (const auto& layer : GetLayers()) {
    if (layer.id == id) return layer;
  }
  return {};
}

class LayerListC : public GUI::ControllerC {
 public:
  explicit LayerListC(GSV::GeospatialViewCtrlC& map) : m_map(map), m_layers(GetLayers()) {
    SetTitle(HostText(HOST_ManageLayers));
    m_list = AddDialog(1, std::make_unique<GUI::TableDialogC>())->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    m_list->AddCol(HostText(HOST_Layer), 0);
    m_list->SetCheckable(true);
    for (int row = 0; row < int(m_layers.size()); ++row) {
      m_list->AddRow(row);
      m_list->SetCellText(0, row, m_layers[size_t(row)].name);
      m_list->SetRowChecked(row, !DrawingT::GetHiddenLayers().contains(m_layers[size_t(row)].id));
    }
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override {
    std::set<uint32_t> hidden;
    for (int row = 0; row < int(m_layers.size()); ++row) {
      if (!m_list->IsRowChecked(row)) hidden.insert(m_layers[size_t(row)].id);
    }
    HideLayers(m_map, hidden);
    Close(GUI::EC_KEY_CONT);
  }

 private:
  GSV::GeospatialViewCtrlC& m_map;
  const std::vector<DrawingT::LayerS> m_layers;
  GUI::ListMultiColCtrlC* m_list;
};

class ObjectPageC : public FormC {
 public:
  explicit ObjectPageC(const DrawingT::ItemS& item)
      : FormC(HostText(HOST_ObjectInformation)), m_layer(GetLayer(item.layer).name), m_text(item.text) {
    m_place = item.extent.GetMin();
    if (const auto* curve = dynamic_cast<const GMP::CurveC*>(item.shape.Get())) m_place = *curve->GetFromPoint();
  }

 protected:
  void Fill(GUI::StandardDialogC& page) override {
    const auto text = [&](int caption, const StringC& value) {
      GUI::AddOutput(page, LineT::IC_String, HostText(caption))->GetStringInputCtrl()->SetString(value);
    };
    text(HOST_Layer, m_layer);
    if (!m_text.IsEmpty()) text(HOST_Name, m_text);
    const auto [first, second] =
        GUI::InPlanOrder(std::pair(HOST_Easting, m_place.GetX()), std::pair(HOST_Northing, m_place.GetY()));
    for (const auto& [caption, value] : {first, second, std::pair(HOST_Height, m_place.GetZ())})
      SetNumber(GUI::AddOutput(page, LineT::IC_Distance, HostText(caption)), value);
  }
  bool Take() override { return true; }

 private:
  StringC m_layer, m_text;
  GMP::VertexC m_place;  // of a line: where it begins
};
}

bool IsDrawingObject(const GSV::ItemT& item) {
  if (item.GetObjectType() < GSV::OT_CadPoint || item.GetObjectType() > GSV::OT_CadText) return false;
  const auto* object = DrawingT::FindItem(item.GetUniqueId());
  return object && !DrawingT::GetHiddenLayers().contains(object->layer);
}
bool CanImportDrawingObjects(const GSV::SelectionC& selection) {
  const auto items = GetSelected(selection);
  return std::any_of(items.begin(), items.end(), CanImport);
}

StringC FindFreeName(ODM::DbDatabaseC& job, const StringC& stem, int& number) {
  constexpr int longest = 16;
  StringC name;
  do {
    const StringC ending = number > 1 ? StringC::Formatted(L"-%d", number) : StringC();
    name = stem.Left(longest - ending.GetLength()) + ending;
    ++number;
  } while (name.IsEmpty() || !job.FindFeature(name, ~0u).IsNull());
  return name;
}

bool ImportDrawingObjects(const GSV::SelectionC& selection, ODM::DbDatabaseC& job) {
  Ptr<PointIdModelC> id = new PointIdModelC;
  IdGeneratorC ids(IdGeneratorC::GK_Design, id.p, &job);
  ids.Init();
  for (const auto* item : GetSelected(selection)) {
    if (!CanImport(item)) continue;
    if (item->kind != DrawingT::DK_Point) {
      int number = 1;
      const StringC name = FindFreeName(job, GetLayer(item->layer).brief, number);
      auto line = job.Create<ODM::DbFeatureC>();
      line->SetName(name);
      line->SetFeatureKind(item->kind == DrawingT::DK_Area ? ODM::DbFeatureC::FK_Area3D : ODM::DbFeatureC::FK_Line3D);
      line->SetGeometry(item->shape->Clone());
      continue;
    }
    StringC pointId;
    if (!ids.GetNextPointId(pointId)) return false;
    const auto& place = item->extent.GetMin();
    auto position = GMP::ToPosition(place);
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    ODM::CreateTechnicalPoint(job, pointId, position);
  }
  return true;
}

bool ShowDrawingObject(const GSV::ItemT& object) {
  const auto* item = DrawingT::FindItem(object.GetUniqueId());
  return item && Show(std::make_unique<ObjectPageC>(*item));
}
bool HideDrawingLayers(GSV::GeospatialViewCtrlC& map) {
  auto hidden = DrawingT::GetHiddenLayers();
  for (const auto* item : GetSelected(*map.GetSelection())) hidden.insert(item->layer);
  HideLayers(map, hidden);
  return true;
}
bool ManageDrawingLayers(GSV::GeospatialViewCtrlC& map) { return Show(std::make_unique<LayerListC>(map)); }
}
