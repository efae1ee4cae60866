#pragma once
#include "map/MapCtrl.h"

namespace ABL::Screens {
// What the map's menu does with the selected objects of drawings.

bool IsDrawingObject(const GSV::ItemT&);  // of a drawing that is still there
// Points, lines and areas: texts and meshes are nothing that a job has.
bool CanImportDrawingObjects(const GSV::SelectionC&);
// Copies them into the job, inside the caller's transaction.
bool ImportDrawingObjects(const GSV::SelectionC&, ODM::DbDatabaseC&);
// A page with layer and coordinates.
bool ShowDrawingObject(const GSV::ItemT&);
bool HideDrawingLayers(GSV::GeospatialViewCtrlC&);
// A list of all layers with check marks.
bool ManageDrawingLayers(GSV::GeospatialViewCtrlC&);
}
