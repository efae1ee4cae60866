#pragma once
#include "map/MapCtrl.h"

namespace ABL::Screens {
// What the map's menu does with the objects of drawings
bool HasDrawingObject(const GSV::SelectionC&);
bool CanImportDrawingObjects(const GSV::SelectionC&);  // texts and meshes are nothing that a job has
bool ImportDrawingObjects(const GSV::SelectionC&,
                          ODM::DbDatabaseC&);         // copies points, lines and areas, inside the caller's transaction
bool ShowDrawingObject(const GSV::SelectionC&);       // a page with its layer and place
bool HideDrawingLayers(GSV::GeospatialViewCtrlC&);    // of the selected objects
bool ManageDrawingLayers(GSV::GeospatialViewCtrlC&);  // a list with check marks
}
