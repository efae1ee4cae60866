#pragma once

namespace UTLEx {
// Writes that the app starts, and its version, into the app's log.
void LogStart();
}
