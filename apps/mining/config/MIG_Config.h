#pragma once
#include "config/MIG_ConfigModel.h"
#include "config/MIG_Restrict.h"

namespace MIG {
// What the settings are opened for.
enum ConfigModeT {
  CM_Settings,  // of the app: with the pages for aiming and reflector height
  CM_View,      // the tolerances in force
  CM_Select     // another profile
};

// Tolerances, aiming, reflector height. withSets: sets and the order of sights count in what the user does; oneSet: but
// only one set is measured.
std::unique_ptr<GUI::ControllerC> MakeConfigController(ConfigModelC&, const UserRestrictModelC&, ConfigModeT,
                                                       bool withSets = true, bool oneSet = false);
}
