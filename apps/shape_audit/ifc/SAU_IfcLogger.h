#pragma once
#include "map/MapCtrl.h"

namespace SAU {
// Writes all that is known of the building objects selected in a map, or of all of them, into "IfcLogger.xml" in the
// data folder.
class LogIfcCommand : public GSV::ContextMenuCommandI {
 public:
  explicit LogIfcCommand(GSV::GeospatialViewCtrlC*);
  bool Execute() override;

 private:
  GSV::GeospatialViewCtrlC* m_map;
};
}
