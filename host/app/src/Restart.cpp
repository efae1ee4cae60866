#include "app/Restart.h"

#include "SystemArchives.h"
#include "base/Archive.h"
#include "base/Queue.h"
#include "base/TestHost.h"

namespace ABL {
namespace {
bool s_isRequested = false;
[[maybe_unused]] const bool s_resets = (BSS::TestHostC::AtReset([] { s_isRequested = false; }), true);
}

bool RestartC::SetFirstApp(int appId) {
  CPI::SystemArchiveC archive(0, SAK_FirstApp);
  return archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION) && archive.Write(appId) && archive.Store();
}
int RestartC::GetFirstApp() {
  CPI::SystemArchiveC archive(0, SAK_FirstApp);
  int appId = 0;
  return archive.Open() && archive.Read(appId) ? appId : 0;
}
void RestartC::Request() {
  BSS::EventQueueC::Ui().Post([] { s_isRequested = true; });
}
bool RestartC::IsRequested() { return s_isRequested; }
}
