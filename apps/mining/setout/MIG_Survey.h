#pragma once
#include "config/MIG_Restrict.h"
#include "model/MIG_Model.h"
#include "setout/MIG_GradeModel.h"

namespace MIG {
// Marks the slope of the drive: where each shot lies against it, and aiming until the spot is on it. The model has its
// line already.
std::unique_ptr<GUI::ControllerC> MakeGradesSurvey(ModelC&, const UserRestrictModelC&, Ptr<GradeModelC>);
// Stores points at an offset from the measured ones. Left and right need the drive of a stored setup.
std::unique_ptr<GUI::ControllerC> MakeOffsetsSurvey(ModelC&, const UserRestrictModelC&);
}
