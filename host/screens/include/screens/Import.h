#pragma once

namespace ABL {
// CMD_IMPORT_XML from a page on which the user chooses the measuring job. The command alone is refused above any app,
// for that may hold the job; the app of such a page holds none yet.
bool ImportJob();
}
