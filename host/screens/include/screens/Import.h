#pragma once

namespace ABL {
// CMD_IMPORT_XML. As with the choice of a job, one app may wait below that doesn't hold the present one.
bool ImportJob();
}
