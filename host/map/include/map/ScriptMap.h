#pragma once
#include "base/Std.h"
#include "gui/Script.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"

namespace GSV {
// The map that a script has on its screen, used as a person would. Each call throws std::runtime_error with the reason
// when there is no map, or when a user could not do that now. The same in words: "map tap P7", "map menu P7" and "map
// info" print their answer, "map at 1007 2008" taps a place by easting and northing, "map choose 1011", "map view 2",
// "map png out.png".
class ScriptMapC {
 public:
  explicit ScriptMapC(GUI::ScriptC&);
  GeospatialViewCtrlC& Map() const;

  // ---- What shows

  std::vector<SceneItemS> Items(GeospatialViewTypeT) const;
  SceneItemS Find(const StringC& label) const;  // in the view that shows
  std::vector<ItemT> Selected() const;
  StringC Info() const;
  StringC Icon() const;
  void Png(const std::filesystem::path&) const;

  // ---- What a person does

  void Tap(const StringC& label);  // fails when the object is hidden, inert or off the picture
  void Tap(const UniqueObjectIdT&);
  void TapAt(double easting, double northing);
  std::vector<int> Menu(const StringC& label);  // long press on the object; ids of the offered entries
  void Choose(int id);                          // of the open menu
  void View(GeospatialViewTypeT);

 private:
  void Press(const SceneItemS&, bool longPress);
  [[noreturn]] void Fail(const std::string& reason) const;
  GUI::ScriptC* m_script;
};
}
