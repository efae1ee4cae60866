#include "job/JobText.h"

#include "Sqlite.h"

namespace ODM {
void FailNext(int errorCode, int afterWrites) { SqliteC::FailNext(errorCode, afterWrites); }
}
