#pragma once
#include "DUX_Model.h"
#include "brannlib/jobs/ODMEx_DbJob.h"

namespace DUX {
// Makes the model's output job: a copy of the measuring job. Nothing is left of one that failed or was cancelled.
ODMEx::DbJob::ResultT CopyJob(ModelC&, GUIEx::ProgressI* = nullptr);
}
