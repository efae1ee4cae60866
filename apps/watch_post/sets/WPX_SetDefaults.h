#pragma once
#include "app/AppSystemInfo.h"
#include "sets/WPX_Sets.h"

// What new sets begin with: the settings of the set that was saved last. Nothing stored: those of a plain set.
namespace WPX {
MonitoringSet LoadMonitoringSetConfig();
bool StoreMonitoringSetConfig(const MonitoringSet&);

struct JobPlaceT {
  unsigned Device = ABL::AppSystemInfoC::eNone;
  StringC Name;  // of its database; empty: none
};
ResectionSet LoadResectionSetConfig(JobPlaceT* = nullptr);  // and the job that it was stored with
bool StoreResectionSetConfig(const ResectionSet&);          // with the job of the moment
}
