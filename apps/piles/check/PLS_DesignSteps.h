#pragma once
#include "check/PLS_CheckStep.h"

namespace PLS {
// The step that says which pile is checked: one of the job's design piles, or what is known of it when its position is
// not. Closes with EC_KEY_CONT, and then the model's current pile is the one.
std::unique_ptr<GUI::ControllerC> MakeDesignStep(CheckRunS&);
}
