#include "brannlib/run/UTLEx_StartLog.h"

#include "app/AppConfig.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace UTLEx {
void LogStart() {
  auto& log = ThisAppC::Log();
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(int(ThisAppC::Id()), version));
  log.Write(LOG::Detail, "==============   OnInitApplication    ==============");
  log.Write(LOG::Detail, "Version: %.15s", version.GetText(0));
  log.Write(LOG::Detail, "----------------------------------------------------");
}
}
