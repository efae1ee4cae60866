#pragma once
#include "brannlib/survey/points/ABLEx_PointCatalogue.h"
#include "config/MIG_Restrict.h"
#include "model/MIG_Model.h"

namespace MIG {
// Begins the workflow of the model: which tolerances count, then the setup below a peg. Closes with EC_KEY_CONT when a
// setup is stored.
std::unique_ptr<GUI::ControllerC> MakeSetupMenuController(ModelC&, const UserRestrictModelC&, ABLEx::PointCatalogueI&);
// The peg above the instrument and how far below it the instrument stands; then the survey.
std::unique_ptr<GUI::ControllerC> MakeSetupInputController(ModelC&, const UserRestrictModelC&, ABLEx::PointCatalogueI&);
}
