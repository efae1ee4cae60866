#pragma once
#include "calculation/SAU_ReferenceI.h"
#include "job/Application.h"
#include "job/Points.h"

namespace SAU {
// Within a write of the job: the deviation of a point as a record of its own, in the role "Projection". What was not
// computed has no field. app: whose record it is; null: "ShapeAuditResults", one a job.
bool StoreResult(const ODM::DbTechnicalPointRefC&, const ProjectionData&, const ReferenceI&,
                 ODM::DbApplicationRefC app = {});
// Building objects as codes, as far as the settings want it.
struct ObjectCodingS {
  bool asCode = false, guidAsInformation = false;
};
bool StoreObject(const ODM::DbTechnicalPointRefC&, const ReferenceI::ObjectS&, const ObjectCodingS&);
}
