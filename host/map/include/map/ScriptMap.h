#pragma once
#include "base/Std.h"
#include "gui/Script.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"

namespace GSV {
// The map that a script has on its screen, used as a person would. Each call throws std::runtime_error with the reason
// when there is no map, or when a user could not do that now. The same in words: "map tap P7", "map choose 1011", "map
// png out.png".
class ScriptMapC {
 public:
  explicit ScriptMapC(GUI::ScriptC&);
  GeospatialViewCtrlC& Map() const;
  // of the view that shows
  std::vector<SceneItemS> Items(GeospatialViewTypeT) const;
  SceneItemS Find(const StringC& label) const;
  // fails when the object is hidden, inert or off screen
  void Tap(const StringC& label);
  void Tap(const UniqueObjectIdT&);
  void TapAt(double easting, double northing);
  std::vector<int> Menu(const StringC& label);  // long press on the object; ids of the offered entries
  void Choose(int id);                          // of the open menu
  void View(GeospatialViewTypeT);
  std::vector<ItemT> Selected() const;
  StringC Info() const;
  StringC Icon() const;
  void Png(const std::filesystem::path&) const;

 private:
  void Press(const SceneItemS&, bool longPress);
  [[noreturn]] void Fail(const std::string& reason) const;
  GUI::ScriptC* m_script;
};
}
