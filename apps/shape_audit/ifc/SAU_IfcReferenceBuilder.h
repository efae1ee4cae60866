#pragma once
#include "ifc/SAU_IfcObject.h"

namespace SAU {
// The most exact shape that is known of a building object: an extruded profile or a pipe, else its triangles. Null: it
// has no body.
std::shared_ptr<ReferenceI> CreateIfcShape(ABL::IfcObjectApi&);
// Those with a body, each before what it contains.
std::vector<ABL::IfcObjectApi*> FindIfcObjects(ABL::IfcNodeApiI& root);
}
