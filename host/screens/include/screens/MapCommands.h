#pragma once
#include "base/Std.h"
#include "map/MapCtrl.h"

namespace ABL {
// base of the apps' own map entries; UTL::CommandI comes with it, once: nobody lists it again
class TapMapCommandC : public GSV::ContextMenuCommandI {
 public:
  explicit TapMapCommandC(GSV::GeospatialViewCtrlC* = nullptr);  // null: the map control that shows the entry
  void SetGsv(GSV::GeospatialViewCtrlC*) override;
  void SetTapPosition(const GMP::Point3DC&) override;

 protected:
  // the selection is null without a map
  GSV::GeospatialViewCtrlC* GetGsv() const;
  GSV::SelectionC* GetSelection() const;
  GMP::Point3DC GetTapPosition() const;

 private:
  GSV::GeospatialViewCtrlC *m_gsv, *m_shownBy = nullptr;
  GMP::Point3DC m_tap;
};

// Takes the selected object on which the menu was opened out of the selection.
class ClearSelectedObjectCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;

 private:
  std::optional<GSV::UniqueObjectIdT> FindPressed() const;
};

class ClearSelectedObjectsCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;
};

class ShowIfcLinesCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;
};

class HideIfcLinesCommandC : public TapMapCommandC {
 public:
  using TapMapCommandC::TapMapCommandC;
  bool CanExecute() override;
  bool Execute() override;
};

class MapCommandFactoryContainerC {
 public:
  static MapCommandFactoryContainerC* Instance();
  // null for an unknown id: the caller asserts and adds nothing
  std::unique_ptr<UTL::CommandI> CreateCommandObject(int id);
};
}
