#pragma once
#include "config/MIG_ConfigModel.h"
#include "gui/Controller.h"
#include "model/MIG_Model.h"
#include "setup/MIG_Traverse.h"

namespace MIG {
// The differences of one set. Closes with EC_KEY_CONT when the user accepts them; leaving drops all measurements.
std::unique_ptr<GUI::ControllerC> MakeToleranceController(const TraverseC&, size_t set, const ConfigModelC&);

// The new pegs, and a map of them. F1 calls store and closes when that worked; else the page stays for another try.
// Closes with RESULT_PegsEdited when a peg of the setup was corrected or renamed above it: its numbers are outdated.
enum { RESULT_PegsEdited = 100 };
std::unique_ptr<GUI::ControllerC> MakeResultsController(const TraverseC&, const SetupT&, ModelC&,
                                                        std::function<bool()> store);
}
