#pragma once
#include "map/MapCtrl.h"

namespace ABL::Screens {
// What the map's menu does with the selected objects of drawings.

bool IsDrawingObject(const GSV::ItemT&);  // of a drawing that is still there, on a layer that shows
// Points, lines and areas: texts and meshes are nothing that a job has.
bool CanImportDrawingObjects(const GSV::SelectionC&);
// The stem, or with a number behind it, so that no other line of the job has that name. Of several lines with one stem
// each begins with the number that the one before has left.
StringC FindFreeName(ODM::DbDatabaseC&, const StringC& stem, int& number);
// Copies them into the job, inside the caller's transaction.
bool ImportDrawingObjects(const GSV::SelectionC&, ODM::DbDatabaseC&);
// A page with layer and coordinates.
bool ShowDrawingObject(const GSV::ItemT&);
bool HideDrawingLayers(GSV::GeospatialViewCtrlC&);
// A list of all layers with check marks.
bool ManageDrawingLayers(GSV::GeospatialViewCtrlC&);
}
