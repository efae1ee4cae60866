#include "map/ScriptMap.h"

#include "MapState.h"
#include "gui/BaseDialog.h"
#include "gui/TabbedDialog.h"

namespace GSV {
namespace {
GeospatialViewCtrlC* FindMap(const GUI::WidgetC* widget) {
  for (; widget; widget = widget->GetNextSibling()) {
    if (auto* map = dynamic_cast<GeospatialViewCtrlC*>(const_cast<GUI::WidgetC*>(widget))) return map;
    if (GeospatialViewCtrlC* map = FindMap(widget->GetFirstChild())) return map;
  }
  return nullptr;
}

GeospatialViewCtrlC* FindMap(const GUI::BaseDialogC* dialog) {
  if (const auto* tabbed = dynamic_cast<const GUI::TabbedDialogC*>(dialog)) {
    if (auto* map = dynamic_cast<GeospatialViewCtrlC*>(tabbed->GetMapCtrl())) return map;
    return tabbed->GetPageCount() > 0 ? FindMap(tabbed->GetPage(tabbed->GetActivePage())) : nullptr;
  }
  return dialog ? FindMap(dialog->GetFirstChild()) : nullptr;
}
}

ScriptMapC::ScriptMapC(GUI::ScriptC& script) : m_script(&script) {}

void ScriptMapC::Fail(const std::string& reason) const {
  throw std::runtime_error("map: " + reason + "\n" + m_script->Dump());
}

GeospatialViewCtrlC& ScriptMapC::Map() const {
  GeospatialViewCtrlC* map = FindMap(GUI::Screen().dialog);
  if (!map) Fail("there is none on the screen");
  return *map;
}
std::vector<SceneItemS> ScriptMapC::Items(GeospatialViewTypeT view) const { return Map().GetScene().GetItems(view); }
SceneItemS ScriptMapC::Find(const StringC& label) const {
  const std::vector<SceneItemS> items = Items(Map().GetViewType());
  const auto found = std::ranges::find(items, label, &SceneItemS::label);
  if (found == items.end()) Fail("nothing shown is called " + label.ToUtf8());
  return *found;
}

void ScriptMapC::Press(const SceneItemS& item, bool longPress) {
  GeospatialViewCtrlC& map = Map();
  MapStateC& state = MapStateC::Of(map);
  const std::string name = item.label.IsEmpty() ? std::to_string(item.objectId) : item.label.ToUtf8();
  std::optional<PixelS> at;
  for (const CoordPntC& p : item.points) {  // a corner of a line is on the line; the first one in the picture will do
    const auto pixel = state.GetView(map.GetViewType()).ToPixel(p);
    if (pixel && pixel->x >= 0 && pixel->y >= 0 && pixel->x < state.width && pixel->y < state.height) {
      at = pixel;
      break;
    }
  }
  if (!at) Fail(name + " is off the picture");
  const ItemT wanted(item.job, item.type, item.objectId);
  if (!longPress && !state.CanHit(wanted, *at)) Fail(name + " cannot be tapped: of another kind, pale, or covered");
  m_script->Invoke([&map, at, longPress] { map.OnTap(int(std::lround(at->x)), int(std::lround(at->y)), longPress); });
}
void ScriptMapC::Tap(const StringC& label) { Press(Find(label), false); }
void ScriptMapC::Tap(const UniqueObjectIdT& object) {
  for (const SceneItemS& item : Items(Map().GetViewType())) {
    if (item.job == object.pDatabase && item.type == object.eType && item.objectId == object.ulId)
      return Press(item, false);
  }
  Fail("object " + std::to_string(object.ulId) + " is not shown");
}
void ScriptMapC::TapAt(double easting, double northing) {
  GeospatialViewCtrlC& map = Map();
  const auto at = MapStateC::Of(map).GetView(map.GetViewType()).ToPixel({northing, easting, GMP::NaN()});
  if (!at) Fail("no such place in this view");
  m_script->Invoke([&map, at] { map.OnTap(int(std::lround(at->x)), int(std::lround(at->y)), false); });
}

std::vector<int> ScriptMapC::Menu(const StringC& label) {
  Press(Find(label), true);
  std::vector<int> ids;
  for (const auto& entry : Map().GetOpenMenu()) {
    if (!entry.separator) ids.push_back(entry.id);
  }
  return ids;
}
void ScriptMapC::Choose(int id) {
  GeospatialViewCtrlC& map = Map();
  const auto& entries = map.GetOpenMenu();
  const auto found = std::ranges::find_if(entries, [&](const auto& e) { return !e.separator && e.id == id; });
  if (found == entries.end()) Fail("the menu does not offer " + std::to_string(id));
  const auto index = static_cast<size_t>(found - entries.begin());
  m_script->Invoke([&map, index] { map.ChooseMenuEntry(index); });
}

void ScriptMapC::View(GeospatialViewTypeT view) {
  GeospatialViewCtrlC& map = Map();
  if (!map.HasView(view)) Fail("view " + std::to_string(view) + " is not offered");
  while (map.GetViewType() != view) m_script->Invoke([&map] { map.OnSHF2Pressed(); });
}
std::vector<ItemT> ScriptMapC::Selected() const {
  const SelectionC& selection = *Map().GetSelection();
  std::vector<ItemT> out;
  for (int i = 0; i < selection.GetItemCount(); ++i) out.push_back(selection.GetItem(i));
  return out;
}
StringC ScriptMapC::Info() const { return Map().GetScene().GetInfoText(); }
StringC ScriptMapC::Icon() const { return Map().GetScene().GetStatusIcon(); }
void ScriptMapC::Png(const std::filesystem::path& file) const {
  if (!RenderPng(Map(), file)) Fail(file.string() + " cannot be written");
}

namespace {
std::string RunWord(GUI::ScriptC& script, std::string_view line) {
  const size_t blank = std::min(line.find(' '), line.size());
  const std::string word(line.substr(0, blank)), rest(line.substr(std::min(blank + 1, line.size())));
  ScriptMapC map(script);
  std::string out;
  if (word == "tap") {
    map.Tap(StringC::FromUtf8(rest));
  } else if (word == "at") {  // map at 1007 2008: easting and northing, for what has no label
    char* end = nullptr;
    const double easting = std::strtod(rest.c_str(), &end);
    map.TapAt(easting, std::strtod(end, nullptr));
  } else if (word == "menu") {
    for (int id : map.Menu(StringC::FromUtf8(rest))) out += std::to_string(id) + "\n";
  } else if (word == "choose") {
    map.Choose(std::stoi(rest));
  } else if (word == "view") {
    map.View(static_cast<GeospatialViewTypeT>(std::stoi(rest)));
  } else if (word == "info") {
    out = map.Info().ToUtf8();
  } else if (word == "png") {
    map.Png(StringC::FromUtf8(rest).ToPath());
  } else {
    throw std::runtime_error("map: no such word: " + word);
  }
  if (!out.empty()) std::puts(out.c_str());
  return {};
}
const bool registered = (GUI::ScriptC::AddWord("map", RunWord), true);
}
}
